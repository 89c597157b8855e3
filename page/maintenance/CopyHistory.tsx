import clsx from 'clsx';
import { Plus } from 'lucide-react';
import type { DataCopy } from '#shared/maintenance/copies';
import { DATA_MAINTENANCE_ENVIRONMENT_LABELS } from '#shared/maintenance/environments';
import { Badge, Button, Loading, Notice } from '../kit';
import { COPY_STATUS_BADGE, COPY_STATUS_LABELS, treeCopyLabel } from './copyLabels';
import { exactTime } from './exactTime';
import type { ListStatus } from './maintenanceRecords';

interface CopyHistoryProps {
  copies: readonly DataCopy[];
  status: ListStatus;
  error: string | null;
  selectedId: string | null;
  onSelect(copyId: string): void;
  onNew(): void;
}

/** Every copy of a project, the newest first. */
export function CopyHistory({ copies, status, error, selectedId, onSelect, onNew }: CopyHistoryProps) {
  return (
    <section aria-label="環境間コピーの履歴" className="flex flex-col gap-3">
      <header className="flex items-center gap-2">
        <h3 className="flex-1 text-sm tabular-nums">コピー履歴({copies.length})</h3>
        <Button
          size="small"
          tone={selectedId === null ? 'accent' : 'plain'}
          icon={<Plus aria-hidden className="size-3.5" />}
          onClick={onNew}
        >
          新規コピー
        </Button>
      </header>
      {status === 'loading' && copies.length === 0 && <Loading />}
      {status === 'error' && <Notice tone="danger">{error}</Notice>}
      {status === 'done' && copies.length === 0 && (
        <p className="py-10 text-center text-sm text-mute">まだコピーはありません</p>
      )}
      <ul className="flex flex-col gap-2 empty:hidden">
        {copies.map((copy) => (
          <li key={copy.id}>
            <HistoryItem copy={copy} isSelected={copy.id === selectedId} onSelect={() => onSelect(copy.id)} />
          </li>
        ))}
      </ul>
    </section>
  );
}

function HistoryItem({ copy, isSelected, onSelect }: { copy: DataCopy; isSelected: boolean; onSelect(): void }) {
  const { status, sourceEnvironment, targetEnvironment, issueIdentifier, ticketDeleted } = copy;
  return (
    <button
      type="button"
      aria-current={isSelected || undefined}
      onClick={onSelect}
      className={clsx(
        'theme-card flex w-full cursor-pointer flex-col gap-1 px-3 py-2.5 text-left enabled:hover:border-accent disabled:cursor-default disabled:opacity-40',
        isSelected ? 'border-accent! bg-accent/10!' : 'theme-card-idle',
      )}
    >
      <span className="flex min-h-5 items-center gap-2 text-xs">
        <Badge tone={COPY_STATUS_BADGE[status]}>{COPY_STATUS_LABELS[status]}</Badge>
        <span className={targetEnvironment === 'production' ? 'text-warning' : 'text-mute'}>
          {DATA_MAINTENANCE_ENVIRONMENT_LABELS[sourceEnvironment]}→
          {DATA_MAINTENANCE_ENVIRONMENT_LABELS[targetEnvironment]}
        </span>
        {issueIdentifier !== null && (
          <span
            className={clsx(
              'ml-auto font-mono',
              ticketDeleted ? 'text-mute line-through' : 'font-semibold text-accent',
            )}
          >
            {issueIdentifier}
          </span>
        )}
      </span>
      <span className="text-sm font-semibold wrap-anywhere">{copy.title}</span>
      <span className="text-xs wrap-anywhere text-mute tabular-nums">
        {copy.requestedByName} ・ {exactTime(copy.createdAt)} ・{' '}
        {copy.scope === 'tree' ? treeCopyLabel(copy) : `${copy.collections.length}コレクション`}
      </span>
    </button>
  );
}
