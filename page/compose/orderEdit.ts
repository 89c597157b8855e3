/*
 * Keeps the edited order of one project apart from the shared plan until it is saved. A reading
 * splits the plan into the panes, changes replace panes or mode, and a save sends the identifiers
 * in pane order together with the mode. After a successful save the shared plan store reads the
 * project anew.
 */
import { createStore } from 'zustand';
import { quillmark } from '#bridge/page';
import type { OrderExecutionMode } from '#shared/compose/order';
import { useOrderPlanStore } from './orderPlanStore';
import { type OrderPanes, partitionByQueue, sortIssuesByPriority } from './orderRules';

interface OrderEdit extends OrderPanes {
  mode: OrderExecutionMode;
  /** Only an order that was read can be changed: saving replaces the whole of it. */
  status: 'loading' | 'failed' | 'ready';
  saving: boolean;
  changed: boolean;
  error: string | null;

  read(): Promise<void>;
  change(fields: OrderPanes | { mode: OrderExecutionMode }): void;
  /** False when `error` says why it is not saved. */
  save(): Promise<boolean>;
}

/** A project's implementation order while the dialog changes it. */
export const createOrderEdit = (teamName: string) =>
  createStore<OrderEdit>()((set, get) => ({
    ordered: [],
    pool: [],
    mode: 'serial',
    status: 'loading',
    saving: false,
    changed: false,
    error: null,

    read: async () => {
      // Leaving "ready" also blocks saving until the answer is there.
      set({ status: 'loading', error: null });
      const reply = await quillmark
        .fetchOrderPlan({ teamName })
        .catch(() => ({ ok: false as const, error: 'チケットの取得に失敗しました' }));
      if (!reply.ok) {
        set({ status: 'failed', error: reply.error });
        return;
      }
      const { issues, queue, mode } = reply.plan;
      const { inQueue, waiting } = partitionByQueue(issues, queue);
      set({ status: 'ready', ordered: inQueue, pool: sortIssuesByPriority(waiting), mode, changed: false });
    },

    // The status is not looked at here; it is `save` that refuses an order that was not read.
    change: (fields) => set({ ...fields, changed: true }),

    save: async () => {
      const { saving, status, ordered, mode } = get();
      if (saving || status !== 'ready') return false;
      // Set before the first wait, so a second call made meanwhile returns false and sends
      // nothing.
      set({ saving: true, error: null });
      const orderedIdentifiers = ordered.map(({ identifier }) => identifier);
      const reply = await quillmark
        .applyOrder({ teamName, orderedIdentifiers, mode })
        .catch(() => ({ ok: false as const, error: '優先実装の保存に失敗しました' }));
      set({ saving: false, error: reply.ok ? null : reply.error });
      // Without `true` a plan already loaded for this project would count as known and keep the
      // old queue. Nobody waits for this reading, so its failure does not alter the result of the
      // save.
      if (reply.ok) useOrderPlanStore.getState().load(teamName, true);
      return reply.ok;
    },
  }));
