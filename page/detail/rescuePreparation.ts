import { quillmark } from '#bridge/page';
import type { BoardIssue, BoardSnapshot } from '#shared/board/board';
import { HUMAN_ACTION_STATE_NAME } from '#shared/board/states';
import { boardEvents } from '../board';
import { buildRescueRequest, hasRescueData, useRescueStore } from './rescueStore';

/** Advice takes minutes to write, so it is begun before anybody opens the ticket. */
const MAX_CONCURRENT_GENERATIONS = 2;

interface Job {
  key: string;
  teamName: string;
  issue: BoardIssue;
  /** The ticket has just come to wait for a person. */
  isNew: boolean;
}

let waiting: Job[] = [];
let running = 0;
/** The tickets that wait or are being worked on. */
const inFlight = new Set<string>();

function prepareRescues(snapshot: BoardSnapshot, previous: BoardSnapshot | null): void {
  const stateId = snapshot.states.find(({ name }) => name === HUMAN_ACTION_STATE_NAME)?.id;
  const before = previous?.teamId === snapshot.teamId ? previous : null;
  const wasStuck = new Set(before?.issues.filter((issue) => issue.stateId === stateId).map(({ id }) => id));
  const { entries } = useRescueStore.getState();
  for (const issue of snapshot.issues) {
    if (issue.stateId !== stateId) continue;
    const key = `${snapshot.teamName}:${issue.id}`;
    const isKnown = issue.id in entries || inFlight.has(key);
    if (isKnown || hasRescueData(issue.id)) continue;
    enqueue({ key, teamName: snapshot.teamName, issue, isNew: before !== null && !wasStuck.has(issue.id) });
  }
  drain();
}

function enqueue(job: Job): void {
  inFlight.add(job.key);
  const firstOld = waiting.findIndex(({ isNew }) => !isNew);
  if (job.isNew && firstOld >= 0) waiting.splice(firstOld, 0, job);
  else waiting.push(job);
}

function drain(): void {
  while (running < MAX_CONCURRENT_GENERATIONS) {
    const job = waiting.shift();
    if (!job) return;
    running += 1;
    prepare(job)
      .catch(() => {
        // Whoever opens the ticket asks again.
      })
      .finally(() => {
        running -= 1;
        inFlight.delete(job.key);
        drain();
      });
  }
}

async function prepare({ teamName, issue }: Job): Promise<void> {
  const reply = await quillmark.fetchIssueDetail(issue.id);
  if (reply.ok) await useRescueStore.getState().ensure(buildRescueRequest(teamName, issue, reply.detail));
}

let unsubscribe = () => {};

/** Follows the board for as long as somebody is logged in. */
export const rescuePreparation = {
  start(): void {
    unsubscribe = boardEvents.snapshotReceived.subscribe(prepareRescues);
  },
  stop(): void {
    unsubscribe();
    for (const { key } of waiting) inFlight.delete(key);
    waiting = [];
  },
};
