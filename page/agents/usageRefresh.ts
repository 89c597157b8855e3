import { useSettingsStore } from '../shell';
import { useAiUsageStore } from './aiUsageStore';

const USAGE_REFRESH_INTERVAL_MS = 30 * 60_000;
/** The first look at the board comes before figures that change by the hour. */
const FIRST_REFRESH_MS = 3000;

function refreshUsage() {
  const { loadQuick, refreshBilling } = useAiUsageStore.getState();
  loadQuick(useSettingsStore.getState().settings?.shareUsage ?? false);
  refreshBilling();
}

/** For people who want to know now: the platform measures every account anew. */
export function remeasureUsage(): void {
  refreshUsage();
  useAiUsageStore.getState().refreshCodex();
}

let first: ReturnType<typeof setTimeout> | undefined;
let timer: ReturnType<typeof setInterval> | undefined;

/** Keeps the figures fresh while somebody is logged in. */
export const usageRefresh = {
  start() {
    first = setTimeout(refreshUsage, FIRST_REFRESH_MS);
    timer = setInterval(refreshUsage, USAGE_REFRESH_INTERVAL_MS);
  },
  stop() {
    clearTimeout(first);
    clearInterval(timer);
  },
};
