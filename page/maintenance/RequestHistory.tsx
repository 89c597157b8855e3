import clsx from 'clsx';
import { Plus } from 'lucide-react';
import type { DataMaintenanceRequest } from '#shared/maintenance/requests';
import { Button, Loading, Notice } from '../kit';
import { EnvironmentBadge, StatusBadge } from './badges';
import { exactTime } from './exactTime';
import type { ListStatus } from './maintenanceRecords';
import { TicketLink } from './TicketLink';

interface RequestHistoryProps {
  requests: readonly DataMaintenanceRequest[];
  status: ListStatus;
  error: string | null;
  selectedId: string | null;
  onSelect(requestId: string): void;
  onOpenTicket?(requestId: string): void;
  onNew(): void;
}

/** Every request of a project, the newest first. */
export function RequestHistory(props: RequestHistoryProps) {
  const { requests, status, error, selectedId, onSelect, onOpenTicket, onNew } = props;
  return (
    <section aria-label="依頼の履歴" className="flex flex-col gap-3">
      <header className="flex items-center gap-2">
        <h3 className="flex-1 text-sm tabular-nums">履歴({requests.length})</h3>
        <Button
          size="small"
          tone={selectedId === null ? 'accent' : 'plain'}
          icon={<Plus aria-hidden className="size-3.5" />}
          onClick={onNew}
        >
          新規依頼
        </Button>
      </header>
      {status === 'loading' && requests.length === 0 && <Loading />}
      {status === 'error' && <Notice tone="danger">{error}</Notice>}
      {status === 'done' && requests.length === 0 && (
        <p className="py-10 text-center text-sm text-mute">まだ依頼はありません</p>
      )}
      <ul className="flex flex-col gap-2 empty:hidden">
        {requests.map((request) => (
          <HistoryItem
            key={request.id}
            request={request}
            isSelected={request.id === selectedId}
            onSelect={() => onSelect(request.id)}
            onOpenTicket={onOpenTicket && (() => onOpenTicket(request.id))}
          />
        ))}
      </ul>
    </section>
  );
}

interface HistoryItemProps {
  request: DataMaintenanceRequest;
  isSelected: boolean;
  onSelect(): void;
  onOpenTicket?: () => void;
}

function HistoryItem({ request, isSelected, onSelect, onOpenTicket }: HistoryItemProps) {
  const { status, environment, issueIdentifier, ticketDeleted, title, requestedByName, createdAt, operations } =
    request;
  return (
    <li className="relative">
      <button
        type="button"
        aria-current={isSelected || undefined}
        onClick={onSelect}
        className={clsx(
          'theme-card flex w-full cursor-pointer flex-col gap-1 px-3 py-2.5 text-left enabled:hover:border-accent disabled:cursor-default disabled:opacity-40',
          isSelected ? 'border-accent! bg-accent/10!' : 'theme-card-idle',
        )}
      >
        {/* The ticket stands in the free room at the right: a button of its own. */}
        <span className="flex min-h-5 gap-1.5 pr-24">
          <StatusBadge status={status} />
          <EnvironmentBadge environment={environment} />
        </span>
        <span className="text-sm font-semibold wrap-anywhere">{title}</span>
        <span className="text-xs wrap-anywhere text-mute tabular-nums">
          {requestedByName} ・ {exactTime(createdAt)} ・ {operations.length}操作
        </span>
      </button>
      {issueIdentifier !== null && (
        <TicketLink
          identifier={issueIdentifier}
          deletedText={ticketDeleted ? 'チケット削除済み' : undefined}
          onOpen={onOpenTicket}
          className="absolute top-2.5 right-3"
        />
      )}
    </li>
  );
}
