/*
 * Renders a list of maintenance records under a heading with their count, a button for starting a
 * new one, and a loading, error or empty message. It is generic over the record type: the caller
 * passes the wording plus two functions, badges and extent, for the parts that differ by kind.
 * Selection is not held here; a click reports the id through onSelect, and the highlight follows
 * selectedId when it comes back as a prop.
 */
import clsx from 'clsx';
import { Plus } from 'lucide-react';
import type { ReactNode } from 'react';
import type { z } from '#shared/lib/schema';
import type { recordFields } from '#shared/maintenance/environments';
import { Button, Loading, Notice } from '../kit';
import { exactTime } from './exactTime';
import type { ListStatus } from './maintenanceRecords';
import { TicketLink } from './TicketLink';

/** The records of a project, and what people do with the list. */
export interface HistoryProps<Item> {
  /**
   * Shown in the order given. Nothing here sorts, so the caller must pass the newest first.
   */
  records: readonly Item[];
  status: ListStatus;
  error: string | null;
  /**
   * Null means no record is selected, and the button for a new one is then drawn in the accent
   * tone as the current choice.
   */
  selectedId: string | null;
  onSelect(id: string): void;
  /**
   * Decides where the ticket goes. Without it the identifier is plain text inside the card button;
   * with it the ticket is laid over the card's top right corner, and the badge row gets right
   * padding so the two do not overlap.
   */
  onOpenTicket?(id: string): void;
  onNew(): void;
}

interface RecordHistoryProps<Item> extends HistoryProps<Item> {
  label: string;
  title: string;
  newLabel: string;
  /** Said when nothing was done yet. */
  emptyText: string;
  /** How a record stands, and where it writes. */
  badges(record: Item): ReactNode;
  /** How much it is about. */
  extent(record: Item): string;
}

/**
 * The least a record must have to be listed. It is inferred from the shared field schema, so a
 * change there reaches this list through the type checker.
 */
type ListedRecord = z.infer<z.ZodObject<typeof recordFields>>;

/** Everything of its kind that was done in a project, the newest first. */
export function RecordHistory<Item extends ListedRecord>(props: RecordHistoryProps<Item>) {
  // Records already held stay visible whatever the status says: loading with 3 records shows the 3
  // cards and no loading sign, and an error notice stands above them.
  const { records, status, error, selectedId, onSelect, onOpenTicket, onNew } = props;
  return (
    <section aria-label={props.label} className="flex flex-col gap-3">
      <header className="flex items-center gap-2">
        <h3 className="flex-1 text-sm tabular-nums">
          {props.title}({records.length})
        </h3>
        <Button
          size="small"
          tone={selectedId === null ? 'accent' : 'plain'}
          icon={<Plus aria-hidden className="size-3.5" />}
          onClick={onNew}
        >
          {props.newLabel}
        </Button>
      </header>
      {status === 'loading' && records.length === 0 && <Loading />}
      {status === 'error' && <Notice tone="danger">{error}</Notice>}
      {status === 'done' && records.length === 0 && (
        <p className="py-10 text-center text-sm text-mute">{props.emptyText}</p>
      )}
      <ul className="flex flex-col gap-2 empty:hidden">
        {records.map((record) => (
          <li key={record.id} className="relative">
            <button
              type="button"
              aria-current={record.id === selectedId || undefined}
              onClick={() => onSelect(record.id)}
              className={clsx(
                'theme-card flex w-full cursor-pointer flex-col gap-1 px-3 py-2.5 text-left enabled:hover:border-accent disabled:cursor-default disabled:opacity-40',
                record.id === selectedId ? 'border-accent! bg-accent/10!' : 'theme-card-idle',
              )}
            >
              <span className={clsx('flex min-h-5 items-center gap-1.5 text-xs', onOpenTicket && 'pr-24')}>
                {props.badges(record)}
                {!onOpenTicket && <Ticket record={record} className="ml-auto" />}
              </span>
              <span className="text-sm font-semibold wrap-anywhere">{record.title}</span>
              <span className="text-xs wrap-anywhere text-mute tabular-nums">
                {record.requestedByName} ・ {exactTime(record.createdAt)} ・ {props.extent(record)}
              </span>
            </button>
            {/* A button of its own, which no other button can hold. */}
            {onOpenTicket && (
              <Ticket record={record} onOpen={() => onOpenTicket(record.id)} className="absolute top-2.5 right-3" />
            )}
          </li>
        ))}
      </ul>
    </section>
  );
}

interface TicketProps {
  record: ListedRecord;
  onOpen?: () => void;
  className: string;
}

/**
 * Renders nothing for a record without a ticket. The rest of the props, onOpen and className, go
 * on to TicketLink, which ignores onOpen once a deleted text is given.
 */
const Ticket = ({ record: { issueIdentifier, ticketDeleted }, ...link }: TicketProps) =>
  issueIdentifier !== null && (
    <TicketLink identifier={issueIdentifier} deletedText={ticketDeleted ? 'チケット削除済み' : undefined} {...link} />
  );
