import { quillmark } from '#bridge/page';
import type { CodexSlot } from '#shared/agents/accounts';
import { CODEX_ORDER_CONFLICT, type CodexAccountOrder } from '#shared/agents/codexOrder';
import { orRefusal } from '../shell';
import { normalizeCodexOrder, sameCodexOrder } from './codexOrder';
import { keepCopy } from './usageCopies';

export interface CodexOrderStore {
  codexOrder: CodexSlot[];
  /** Who changed the order last, and when. */
  codexOrderMeta: Pick<CodexAccountOrder, 'updatedAt' | 'updatedBy'> | null;
  codexOrderSaving: boolean;
  /** Whether the platform keeps an order; null until it was asked. */
  codexOrderSupported: boolean | null;
  codexOrderNote: string | null;
  loadCodexOrder(): Promise<void>;
  /** Shows the new order at once, and the old one again when it could not be saved. True once it is. */
  saveCodexOrder(slots: readonly CodexSlot[]): Promise<boolean>;
}

export function codexOrderActions(
  get: () => CodexOrderStore,
  set: (state: Partial<CodexOrderStore>) => void,
): Omit<CodexOrderStore, 'codexOrder'> {
  function apply(order: CodexAccountOrder | null) {
    const codexOrder = normalizeCodexOrder(order?.slots ?? []);
    keepCopy('codexOrder', codexOrder);
    const codexOrderMeta = order && { updatedAt: order.updatedAt, updatedBy: order.updatedBy };
    set({ codexOrder, codexOrderMeta, codexOrderSupported: true, codexOrderNote: null });
  }

  async function load(): Promise<void> {
    const reply = await orRefusal(quillmark.getCodexOrder(), '通信エラー');
    if (reply.ok) apply(reply.order);
    else set({ codexOrderSupported: false, codexOrderNote: `並び順を取得できません（${reply.error}）` });
  }

  /** Why the cards jumped back stays to be read after the newer order has come. */
  async function loadNewerOrder(): Promise<void> {
    await load();
    if (!get().codexOrderNote) set({ codexOrderNote: CODEX_ORDER_CONFLICT });
  }

  return {
    codexOrderMeta: null,
    codexOrderSaving: false,
    codexOrderSupported: null,
    codexOrderNote: null,
    loadCodexOrder: load,

    saveCodexOrder: async (slots) => {
      const { codexOrder: previous, codexOrderMeta, codexOrderSaving } = get();
      const codexOrder = normalizeCodexOrder(slots);
      if (codexOrderSaving || sameCodexOrder(codexOrder, previous)) return false;
      set({ codexOrder, codexOrderSaving: true, codexOrderNote: null });
      const reply = await orRefusal(
        quillmark.saveCodexOrder({ slots: codexOrder, expectedUpdatedAt: codexOrderMeta?.updatedAt ?? null }),
        '並び順を保存できませんでした（通信エラー）',
      );
      set({ codexOrderSaving: false });
      if (reply.ok) {
        apply(reply.order);
        return true;
      }
      set({ codexOrder: previous, codexOrderNote: reply.error });
      if (reply.error === CODEX_ORDER_CONFLICT) loadNewerOrder();
      return false;
    },
  };
}
