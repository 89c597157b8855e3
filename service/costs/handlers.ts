/*
 * Binds the cost channels to the functions that load and save their data once registerCostHandlers
 * is called. Four channels carry their own failure text; the usage summary goes through handle
 * without one, so a rejection of its loader gets no text here.
 */
import { answer, handle } from '#bridge/service';
import { loadCostHistory } from './costHistory';
import { fetchCostSnapshotForCompanion } from './costSnapshot';
import { loadFixedMonthlyCosts, saveFixedMonthlyCosts } from './fixedMonthlyCosts';
import { loadUsageDiagnosticsSummary } from './usageDiagnostics';

export function registerCostHandlers(): void {
  answer('cost:snapshot', '費用を取得できませんでした', async () => ({
    snapshot: await fetchCostSnapshotForCompanion(),
  }));
  answer('cost:history', '履歴を読み込めませんでした', async () => ({ entries: await loadCostHistory() }));
  handle('diagnostics:usageSummary', loadUsageDiagnosticsSummary);
  answer('cost:fixed-monthly:get', '月額固定費を同期できませんでした', loadFixedMonthlyCosts);
  answer('cost:fixed-monthly:save', '月額固定費を共有保存できませんでした', saveFixedMonthlyCosts);
}
