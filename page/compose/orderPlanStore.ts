import { create } from 'zustand';
import { quillmark } from '#bridge/page';
import type { OrderPlan } from '#shared/compose/order';
import { createLatest } from '#shared/lib/async';

interface OrderPlanStore {
  /** The implementation order of the project that was asked for last. A failed reading leaves the former one. */
  plan: OrderPlan | null;
  status: 'idle' | 'loading' | 'done' | 'error';
  error: string | null;
  /** Reads the project's order, unless it is known or on its way. `force` reads it anew after a change. */
  load(teamName: string, force?: boolean): Promise<void>;
}

const reads = createLatest();
let project: string | undefined;

export const useOrderPlanStore = create<OrderPlanStore>()((set, get) => ({
  plan: null,
  status: 'idle',
  error: null,

  load: async (teamName, force = false) => {
    const isKnown = teamName === project && ['loading', 'done'].includes(get().status);
    if (isKnown && !force) return;
    const isLatest = reads.begin();
    if (teamName !== project) set({ plan: null });
    project = teamName;
    set({ status: 'loading', error: null });
    const reply = await quillmark
      .fetchOrderPlan({ teamName })
      .catch(() => ({ ok: false as const, error: '実行順の取得に失敗しました' }));
    if (!isLatest()) return;
    set(reply.ok ? { status: 'done', plan: reply.plan } : { status: 'error', error: reply.error });
  },
}));
