import { ownEntry } from '#shared/lib/lookup';
import {
  type CopyMode,
  type CopyProgress,
  type CopyScope,
  type CopyStatus,
  type DataCopy,
  TREE_COPY_ROOT_LABELS,
} from '#shared/maintenance/copies';
import { DATA_MAINTENANCE_ENVIRONMENT_LABELS, type DataMaintenanceEnvironment } from '#shared/maintenance/environments';
import type { Tone } from '../kit';

export const COPY_STATUS_LABELS: Readonly<Record<CopyStatus, string>> = {
  previewing: 'プレビュー計算中',
  previewed: '承認待ち',
  applying: '適用中',
  applied: '適用済み',
  failed: '失敗',
  rolling_back: '取り消し中',
  rolled_back: '取り消し済み',
};
export const COPY_STATUS_BADGE: Readonly<Record<CopyStatus, Tone>> = {
  previewing: 'info',
  previewed: 'warning',
  applying: 'info',
  applied: 'success',
  failed: 'danger',
  rolling_back: 'info',
  rolled_back: 'neutral',
};

export const PHASE_LABELS: Readonly<Record<CopyProgress['phase'], string>> = {
  preview: 'プレビュー計算',
  apply: '適用',
  rollback: '取り消し',
};

/** What happens to a document, or to somebody who signs in. */
export const CHANGE_LABELS = { create: '作成', update: '更新', delete: '削除' } as const;
export const CHANGE_TEXT = { create: 'text-success', update: 'text-info', delete: 'text-danger' } as const;

const rootLabel = (root: string): string => ownEntry(TREE_COPY_ROOT_LABELS, root) ?? root;

export const copyTargetLabel = (scope: CopyScope, path: string): string =>
  scope === 'tree' ? `${rootLabel(path)}(サブコレクションを含む全件)` : path;

/** What a whole tree copy takes: 丸ごと(マスタ配下・トランザクション配下). */
export const treeCopyLabel = ({ collections }: DataCopy): string => `丸ごと(${collections.map(rootLabel).join('・')})`;

/** A mode in a word, where COPY_MODE_LABELS would say too much. */
export const SHORT_MODE_LABELS: Readonly<Record<CopyMode, string>> = {
  upsert: '上書き・追加',
  replace: '置き換え',
};

type Environment = DataMaintenanceEnvironment | null;
export interface Route {
  source: Environment;
  target: Environment;
}

/** Where a copy comes from and goes to, as far as it was chosen. */
export const routeLabels = ({ source, target }: Route) => ({
  from: source === null ? 'コピー元を選択' : DATA_MAINTENANCE_ENVIRONMENT_LABELS[source],
  to: target === null ? 'コピー先を選択' : DATA_MAINTENANCE_ENVIRONMENT_LABELS[target],
});
