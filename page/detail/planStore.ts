import { create } from 'zustand';
import { quillmark } from '#bridge/page';
import { isCloudflareNativeExecutionTeam } from '#shared/core/registry';
import type { DecidePlanInput, SharedPlan, TicketOfProject } from '#shared/implementation/plan';
import { orRefusal } from '../shell';

interface PlanEntry {
  /** Null while the ticket has none. */
  plan: SharedPlan | null;
  /** Why the plan that is shown may be out of date. */
  error: string | null;
}

/** A decision that is on its way, or why the last one was not taken. */
interface Deciding {
  sending: boolean;
  error: string | null;
}

interface PlanStore {
  /** By ticket. */
  entries: Readonly<Record<string, PlanEntry>>;
  /** By ticket. A decision goes on when people leave its tab, and keeps a second one from being sent. */
  deciding: Readonly<Record<string, Deciding>>;
  /** Reads the ticket's plan. What is known stays in sight meanwhile, and when the reading fails. */
  load(ticket: TicketOfProject): Promise<void>;
  /** Whether the decision was taken. */
  decide(decision: DecidePlanInput): Promise<boolean>;
}

const DECIDED = { approve: 'approved', reject: 'rejected' } as const;

/** What agents mean to do, where they wait for a person to agree. Only projects on the platform have plans. */
export const usePlanStore = create<PlanStore>()((set, get) => {
  const put = (issueId: string, entry: PlanEntry) =>
    set(({ entries }) => ({ entries: { ...entries, [issueId]: entry } }));

  const setDeciding = (issueId: string, deciding: Deciding) =>
    set((store) => ({ deciding: { ...store.deciding, [issueId]: deciding } }));

  return {
    entries: {},
    deciding: {},

    load: async ({ issueId, teamName }) => {
      if (!isCloudflareNativeExecutionTeam(teamName)) return;
      const known = get().entries[issueId];
      const reply = await orRefusal(quillmark.getSharedPlan({ issueId, teamName }), '実装計画を取得できませんでした');
      // A decision that was taken meanwhile knows better.
      if (get().entries[issueId] !== known) return;
      put(issueId, reply.ok ? { plan: reply.plan, error: null } : { plan: known?.plan ?? null, error: reply.error });
    },

    decide: async (decision) => {
      const { issueId, teamName } = decision;
      if (get().deciding[issueId]?.sending) return false;
      setDeciding(issueId, { sending: true, error: null });
      const reply = await orRefusal(quillmark.decidePlan(decision), '実装計画の決定を送れませんでした');
      // The platform may have taken a decision although its answer got lost.
      if (reply.ok) put(issueId, { plan: reply.plan, error: null });
      else await get().load({ issueId, teamName });
      const isTaken = reply.ok || get().entries[issueId]?.plan?.status === DECIDED[decision.decision];
      setDeciding(issueId, { sending: false, error: reply.ok || isTaken ? null : reply.error });
      return isTaken;
    },
  };
});
