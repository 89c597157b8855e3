/*
 * Draws one ticket as a button that hands its issue to onOpen when pressed. The issue itself is
 * there from the start, while detail may come later, so the card has to make sense without it:
 * laps count as zero, the finding is left out and the last line says that the state is being
 * fetched. The lap count is used twice, for the look of the whole card in cardLook and for the
 * chip in Laps, and both compare it with MAX_LAPS.
 */
import clsx from 'clsx';
import { MessageCircle, RefreshCw, TriangleAlert, Wrench } from 'lucide-react';
import type { BoardIssue } from '#shared/board/board';
import { needsHumanAction } from '#shared/board/labels';
import { MAX_LAPS } from '#shared/board/states';
import type { RecurringFinding } from '../detail';
import { relativeTime } from '../shell';
import type { FlowTicketDetail } from './flowDetails';

interface FlowTicketCardProps {
  issue: BoardIssue;
  /** Absent until it has been read. */
  detail?: FlowTicketDetail;
  now: number;
  onOpen(issue: BoardIssue): void;
  selected?: boolean;
}

/**
 * Selection outranks the rest, so a selected card shows neither wear nor danger. Otherwise
 * background and border are chosen apart from each other: a ticket with MAX_LAPS laps that also
 * needs a human gets the warning background with the danger border, and one that merely needs a
 * human keeps the plain background.
 */
function cardLook(issue: BoardIssue, laps: number, selected: boolean): string {
  if (selected) return 'border-accent bg-[color-mix(in_srgb,var(--accent)_9%,var(--surface))] ring-2 ring-accent/40';
  const isWorn = laps >= MAX_LAPS;
  return clsx(
    isWorn ? 'bg-[color-mix(in_srgb,var(--warning)_9%,var(--surface))]' : 'bg-surface',
    needsHumanAction(issue)
      ? 'border-danger shadow-[0_0_12px] shadow-danger/30'
      : isWorn
        ? 'border-warning'
        : 'border-line',
  );
}

/** A ticket on its way: how often it was tried, what reviews keep finding, and the last word about it. */
export function FlowTicketCard({ issue, detail, now, onOpen, selected = false }: FlowTicketCardProps) {
  // Zero stands for both "not read yet" and "not tried yet". Either way the lap chip is left out.
  const laps = detail?.laps ?? 0;
  return (
    <button
      type="button"
      aria-pressed={selected}
      onClick={() => onOpen(issue)}
      className={clsx(
        'flex w-full cursor-pointer flex-col gap-1.5 rounded-card border px-3 py-2.5 text-left transition-[translate,box-shadow] duration-150',
        'hover:-translate-y-0.5 hover:shadow-[0_0_16px] hover:shadow-glow',
        cardLook(issue, laps, selected),
      )}
    >
      <span className="flex w-full flex-wrap items-center gap-x-2 text-xs text-mute">
        <span className="font-mono">{issue.identifier}</span>
        {laps > 0 && <Laps laps={laps} />}
        <span className="ml-auto tabular-nums">{relativeTime(issue.updatedAt, now)}</span>
      </span>
      <span className="line-clamp-2 text-sm leading-snug font-bold wrap-anywhere">{issue.title}</span>
      {detail?.recurring && <Finding finding={detail.recurring} />}
      <span className="flex w-full items-start gap-1.5 border-t border-line pt-1.5 text-xs text-mute">
        <MessageCircle aria-hidden className="mt-0.5 size-3 shrink-0" />
        <LastWord detail={detail} />
      </span>
    </button>
  );
}

/**
 * The chip turns to danger at the same count at which cardLook treats the card as worn, so change
 * both conditions together.
 */
const Laps = ({ laps }: { laps: number }) => (
  <span
    title={`実装に入った回数(自動リトライは既定${MAX_LAPS}周で停止)`}
    className={clsx(
      'flex items-center gap-1 rounded-full px-1.5 font-semibold',
      laps >= MAX_LAPS ? 'bg-danger/12 text-danger' : 'bg-accent/12 text-accent',
    )}
  >
    <RefreshCw aria-hidden className="size-2.5" />
    {laps}周目
  </span>
);

/**
 * The tooltip gives the rounds and the file for both kinds. The visible text names the rounds just
 * for findings other than 'workflow', since for those the repetition is the message.
 */
function Finding({ finding: { kind, rounds, file } }: { finding: RecurringFinding }) {
  const isWorkflow = kind === 'workflow';
  const Icon = isWorkflow ? Wrench : TriangleAlert;
  return (
    <span
      title={`同じ指摘が${rounds}回繰り返されています(${file})`}
      className={clsx(
        'flex w-full items-start gap-1.5 rounded-md px-2 py-1 text-xs font-semibold',
        isWorkflow ? 'bg-violet/12 text-violet' : 'bg-warning/12 text-warning',
      )}
    >
      <Icon aria-hidden className="mt-0.5 size-3 shrink-0" />
      {isWorkflow ? 'ワークフロー要修正(ループでは直りません)' : `同じ指摘が${rounds}回・要人間対応`}
    </span>
  );
}

/**
 * A missing detail and a detail without a comment are different answers: the first still pulses as
 * loading, the second states that nothing was reported.
 */
function LastWord({ detail }: Pick<FlowTicketCardProps, 'detail'>) {
  if (!detail) return <span className="animate-pulse">状況を取得中…</span>;
  if (!detail.latestComment) return <span>まだ報告はありません</span>;
  return (
    <span className="line-clamp-2 min-w-0 break-all">
      <b className="text-ink">{detail.latestComment.authorName}</b> · {detail.summary}
    </span>
  );
}
