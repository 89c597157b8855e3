import { ownEntry } from '#shared/lib/lookup';
import type { IntegrationRunSummary, TestManifest } from '#shared/tests/records';
import { matchesQuery } from './search';

/** How the history of runs words and filters them. */

type Run = IntegrationRunSummary;

export type RunFilter = 'all' | 'running' | 'failed';

export const isRunning = ({ status }: Pick<Run, 'status'>): boolean => status !== 'completed';

const PASSES: Readonly<Record<RunFilter, (run: Run) => boolean>> = {
  all: () => true,
  running: isRunning,
  // Stopped runs too: they have not shown that anything works.
  failed: (run) => !isRunning(run) && run.conclusion !== null && run.conclusion !== 'success',
};

export const filterTestRuns = (
  runs: readonly Run[],
  query: string,
  filter: RunFilter,
  labelOf: (run: Run) => string,
): Run[] => runs.filter((run) => PASSES[filter](run) && matchesQuery(labelOf(run), query));

export const joinNames = (names: readonly string[]): string => names.join('・');

/** What was tested, in the names of the catalogue. */
export function scopeLabel({ scopes }: Pick<Run, 'scopes'>, manifest: TestManifest | null): string {
  const nameOf = (id: string) => manifest?.units.find((unit) => unit.id === id)?.name ?? id;
  return scopes.length > 0 ? joinNames(scopes.map(nameOf)) : '結合テスト';
}

const PREPARATION = '前提データ準備';
/** Such as "12ケース [M1-1〜M1-12]" at the end of a label. */
const CASES_IN_LABEL = /\d+ケース(?:\s\[[^\]]*\])?$/;

/** Which cases, or how many. */
export function runCaseText({ label, caseCount }: Run): string | null {
  if (!label) return null;
  if (label.startsWith(PREPARATION)) return PREPARATION;
  return label.trimEnd().match(CASES_IN_LABEL)?.[0] ?? (caseCount === undefined ? null : `${caseCount}ケース`);
}

const INFRA_FAILURE_LABELS: Readonly<Record<string, string>> = {
  sandbox_failed: 'サンドボックスが中断されました(デプロイや基盤の障害)',
  no_result: 'テスターが結果を残せませんでした',
  no_progress: 'テスターが判定に到達できませんでした',
  auth_exhausted: 'AIの利用枠切れで実行できませんでした',
  auth_invalid: 'AIの認証エラーで実行できませんでした',
  executor_error: 'テスターの実行エラー',
  catalog_failed: 'テスト定義(カタログ)の生成に失敗しました',
};

/** Why the run did not get to the end; null when it did, or nobody knows yet. */
export function runFailureReason({ outcome, status, conclusion }: Run): string | null {
  if (!outcome) return status === 'completed' && conclusion === 'cancelled' ? '停止または中断されました' : null;
  const { infraStatus, runStatus, failureSummary } = outcome;
  const infraFailure = ownEntry(INFRA_FAILURE_LABELS, infraStatus);
  if (infraFailure) return infraFailure;
  if (runStatus === 'timeout') return '持ち時間切れ(判定できた分は取り込み済み)';
  if (runStatus === 'cancelled') return '停止されました';
  return runStatus === 'failed' ? (failureSummary ?? '実行に失敗しました') : null;
}

export const runOriginLabel = ({ origin }: Run): string | null => (origin === 'manual' ? '取り直し・手動' : null);
