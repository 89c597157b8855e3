import { useEffect, useMemo } from 'react';
import type { BoardIssue, WorkflowState } from '#shared/board/board';
import type { IssueDetail } from '#shared/board/issue';
import { HUMAN_ACTION_STATE_NAME } from '#shared/board/states';
import type { SharedPlan } from '#shared/implementation/plan';
import type { ActionsRunStatus } from '#shared/implementation/run';
import { usePlanStore } from './planStore';
import { detectRecurringFinding, type RecurringFinding } from './recurringFinding';
import { buildRescueRequest, hasRescueData, useRescueStore } from './rescueStore';
import { findLatestExecutionUrl, useRunStatus } from './runs';

/** How the agent gets on with a ticket, and whether it needs somebody. */
export interface AgentWork {
  runUrl: string | null;
  run: ActionsRunStatus | null;
  /** Why nothing is known of the run yet. */
  runError: string | null;
  plan: SharedPlan | null;
  /** Why trying again will not help. */
  recurring: RecurringFinding | null;
  /** The ticket waits for a person. */
  isWaiting: boolean;
  /** The agent does not finish it alone, or once did not. */
  isStuck: boolean;
  isAdviceComing: boolean;
}

interface OpenTicket {
  issue: BoardIssue;
  detail: IssueDetail | null;
  states: readonly WorkflowState[];
  teamName: string;
}

/** Follows the agent's work for as long as the ticket is open, and has advice written where it is stuck. */
export function useAgentWork({ issue, detail, states, teamName }: OpenTicket): AgentWork {
  const issueId = issue.id;
  const runUrl = useMemo(() => detail && findLatestExecutionUrl(detail.attachments), [detail]);
  const { run, runError } = useRunStatus(runUrl);
  const recurring = useMemo(() => detail && detectRecurringFinding(detail.comments), [detail]);
  const plan = usePlanStore(({ entries }) => entries[issueId]?.plan) ?? null;
  const advice = useRescueStore(({ entries }) => entries[issueId]?.status);
  const isWaiting = states.find(({ id }) => id === issue.stateId)?.name === HUMAN_ACTION_STATE_NAME;
  const isStuck = isWaiting || recurring !== null || advice !== undefined || hasRescueData(issueId);

  // An agent that has stopped may have left a new plan.
  useEffect(() => {
    usePlanStore.getState().load({ issueId, teamName });
  }, [issueId, teamName, isWaiting]);
  const isAdviceComing = advice === 'loading';
  // Also when advice has come: the ticket may have changed while it was written.
  useEffect(() => {
    if (isStuck && detail && !isAdviceComing) {
      useRescueStore.getState().ensure(buildRescueRequest(teamName, issue, detail));
    }
  }, [isStuck, detail, issue, teamName, isAdviceComing]);

  return { runUrl, run, runError, plan, recurring, isWaiting, isStuck, isAdviceComing };
}
