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

interface PlanStore {
  /** By ticket. */
  entries: Readonly<Record<string, PlanEntry>>;
  /** Reads the ticket's plan. What is known stays in sight meanwhile, and when the reading fails. */
  load(ticket: TicketOfProject): Promise<void>;
  /** Gives the reason why the decision was not taken, or null. */
  decide(decision: DecidePlanInput): Promise<string | null>;
}

/** What agents mean to do, where they wait for a person to agree. Only projects on the platform have plans. */
export const usePlanStore = create<PlanStore>()((set, get) => {
  const put = (issueId: string, entry: PlanEntry) =>
    set(({ entries }) => ({ entries: { ...entries, [issueId]: entry } }));

  return {
    entries: {},

    load: async ({ issueId, teamName }) => {
      if (!isCloudflareNativeExecutionTeam(teamName)) return;
      const known = get().entries[issueId];
      const reply = await orRefusal(quillmark.getSharedPlan({ issueId, teamName }), '実装計画を取得できませんでした');
      // A decision that was taken meanwhile knows better.
      if (get().entries[issueId] !== known) return;
      put(issueId, reply.ok ? { plan: reply.plan, error: null } : { plan: known?.plan ?? null, error: reply.error });
    },

    decide: async (decision) => {
      const reply = await orRefusal(quillmark.decidePlan(decision), '実装計画の決定を送れませんでした');
      if (!reply.ok) return reply.error;
      put(decision.issueId, { plan: reply.plan, error: null });
      return null;
    },
  };
});
