import { create } from 'zustand';
import { quillmark } from '#bridge/page';
import type { CostHistoryEntry } from '#shared/costs/costHistory';
import { type CostSnapshot, costSnapshotSchema } from '#shared/costs/costSnapshot';
import type {
  FixedMonthlyCost,
  FixedMonthlyCostsResult,
  SharedFixedMonthlyCosts,
} from '#shared/costs/fixedMonthlyCost';
import { orRefusal, readStoredRecord, writeStorage } from '../shell';

type FixedCostsSource = Extract<FixedMonthlyCostsResult, { ok: true }>['source'];

interface CostStore {
  /** The last one that could be read; it outlives the console. */
  snapshot: CostSnapshot | null;
  /** Oldest first. */
  history: readonly CostHistoryEntry[];
  /** Why the last refresh brought nothing. */
  error: string | null;
  loading: boolean;
  /** The team's list; null until it could be read. */
  fixedMonthlyCosts: SharedFixedMonthlyCosts | null;
  fixedMonthlyCostsSource: FixedCostsSource | null;
  fixedMonthlyCostsError: string | null;
  fixedMonthlyCostsLoading: boolean;
  fixedMonthlyCostsSaving: boolean;
  /** Reads every source anew, which takes seconds. One refresh runs at a time. */
  refresh(): Promise<void>;
  refreshIfStale(): Promise<void>;
  loadHistory(): Promise<void>;
  loadFixedMonthlyCosts(): Promise<void>;
  /** Puts the whole new list in place of the team's; whether it was stored. */
  saveFixedMonthlyCosts(costs: readonly FixedMonthlyCost[]): Promise<boolean>;
}

const COST_CACHE_KEY = 'quillmark.cost-snapshot.v2';
const AUTO_REFRESH_AGE_MS = 60 * 60_000;

/** A snapshot without the platform's own costs is worth another try. */
const isStale = (snapshot: CostSnapshot | null): boolean =>
  !snapshot || snapshot.cloudflareError !== null || Date.now() - Date.parse(snapshot.capturedAt) > AUTO_REFRESH_AGE_MS;

export const useCostStore = create<CostStore>()((set, get) => {
  function takeFixedCosts(reply: FixedMonthlyCostsResult): boolean {
    if (reply.ok) {
      const { shared, source } = reply;
      set({ fixedMonthlyCosts: shared, fixedMonthlyCostsSource: source, fixedMonthlyCostsError: null });
    } else {
      set({ fixedMonthlyCostsError: reply.error });
    }
    return reply.ok;
  }

  return {
    snapshot: readStoredRecord(COST_CACHE_KEY, costSnapshotSchema),
    history: [],
    error: null,
    loading: false,
    fixedMonthlyCosts: null,
    fixedMonthlyCostsSource: null,
    fixedMonthlyCostsError: null,
    fixedMonthlyCostsLoading: false,
    fixedMonthlyCostsSaving: false,

    refresh: async () => {
      if (get().loading) return;
      set({ loading: true });
      const reply = await orRefusal(quillmark.getCostSnapshot(), '費用情報を取得できませんでした');
      if (!reply.ok) {
        set({ loading: false, error: reply.error });
        return;
      }
      writeStorage(COST_CACHE_KEY, JSON.stringify(reply.snapshot));
      set({ loading: false, error: null, snapshot: reply.snapshot });
      // The snapshot is this day's entry now.
      get().loadHistory();
    },

    refreshIfStale: async () => {
      if (isStale(get().snapshot)) await get().refresh();
    },

    loadHistory: async () => {
      const reply = await orRefusal(quillmark.getCostHistory(), '');
      if (reply.ok) set({ history: reply.entries });
    },

    loadFixedMonthlyCosts: async () => {
      if (get().fixedMonthlyCostsLoading) return;
      set({ fixedMonthlyCostsLoading: true });
      const failed = '月額固定費の共有データを読み込めませんでした';
      takeFixedCosts(await orRefusal(quillmark.getSharedFixedMonthlyCosts(), failed));
      set({ fixedMonthlyCostsLoading: false });
    },

    saveFixedMonthlyCosts: async (costs) => {
      if (get().fixedMonthlyCostsSaving) return false;
      set({ fixedMonthlyCostsSaving: true });
      const failed = '月額固定費を共有保存できませんでした';
      const saved = takeFixedCosts(await orRefusal(quillmark.saveSharedFixedMonthlyCosts(costs), failed));
      set({ fixedMonthlyCostsSaving: false });
      return saved;
    },
  };
});
