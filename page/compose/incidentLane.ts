import { create } from 'zustand';
import { quillmark } from '#bridge/page';
import type { IssueLabel } from '#shared/board/board';
import { INCIDENT_STATE_NAMES, isIncidentIssue } from '#shared/incidents/incidentLabels';
import {
  type CreatedIncident,
  type IncidentStartInput,
  type IncidentStartResult,
  UNCERTAIN_START,
} from '#shared/incidents/lane';
import { z } from '#shared/lib/schema';
import { readStoredRecord, writeStorage } from '../shell';

/** "uncertain": no answer came, and the lane may run. */
const outcomeSchema = z.enum(['started', 'refused', 'uncertain']);
type Outcome = z.infer<typeof outcomeSchema>;

const STORAGE_KEY = 'quillmark.incident-lanes.v1';
const LANES_KEPT = 50;
const lanesSchema = z.array(z.tuple([z.string(), outcomeSchema]));

interface IncidentLanes {
  /** What became of the lanes that were started from here, by ticket. A ticket's labels cannot tell. */
  outcomes: ReadonlyMap<string, Outcome>;
}
export const useIncidentLanes = create<IncidentLanes>()(() => ({
  outcomes: new Map(readStoredRecord(STORAGE_KEY, lanesSchema)),
}));

function remember(issueId: string, outcome: Outcome): void {
  const outcomes = new Map(useIncidentLanes.getState().outcomes);
  outcomes.delete(issueId);
  outcomes.set(issueId, outcome);
  useIncidentLanes.setState({ outcomes });
  // By the next start of the console, a lane that runs shows in the ticket itself.
  const kept = [...outcomes].filter(([, known]) => known !== 'started').slice(-LANES_KEPT);
  writeStorage(STORAGE_KEY, JSON.stringify(kept));
}

/** Has agents mend the ticket at once. */
export async function startIncidentLane(input: IncidentStartInput): Promise<IncidentStartResult> {
  const reply = await quillmark
    .startIncident(input)
    .catch(() => ({ ok: false as const, error: UNCERTAIN_START, uncertain: true }));
  remember(input.issueId, reply.ok ? 'started' : reply.uncertain ? 'uncertain' : 'refused');
  return reply;
}

/** For an incident whose lane the service has started with the ticket. */
export function rememberCreatedIncident({ issueId, incidentStarted, uncertain }: CreatedIncident): void {
  remember(issueId, incidentStarted ? 'started' : uncertain ? 'uncertain' : 'refused');
}

/**
 * How a ticket stands in the incident lane; null when nobody has put it there. An incident that is still
 * where it was filed may lack the agents that its labels promise.
 */
export function laneOf(
  labels: readonly IssueLabel[],
  stateName: string | undefined,
  outcome: Outcome | undefined,
): Outcome | null {
  const isIncident = isIncidentIssue(labels);
  const waits = stateName === undefined || INCIDENT_STATE_NAMES.includes(stateName);
  return isIncident && !waits ? 'started' : (outcome ?? (isIncident ? 'started' : null));
}
