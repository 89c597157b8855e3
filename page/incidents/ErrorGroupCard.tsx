/*
 * Renders one group of errors as a list item whose header button folds its details in and out. The
 * card keeps no state: the parent passes `open` and changes it in response to `onToggle`. The
 * header shows severity, service, HTTP statuses, title, count and last time; Details adds the
 * remaining facts, log samples and the ways to go further.
 */
import clsx from 'clsx';
import { ChevronRight, Siren } from 'lucide-react';
import type { CloudRunErrorGroup } from '#shared/incidents/cloudRunErrors';
import { Badge, Button, OutsideLink } from '../kit';
import { formatDayAndTime } from '../shell';

/** Worse than an error of one request. */
const SEVERE: ReadonlySet<string> = new Set(['CRITICAL', 'ALERT', 'EMERGENCY']);

/**
 * `open` and `onToggle` belong together: if the parent does not change `open` after a toggle, the
 * card stays as it was.
 */
interface ErrorGroupCardProps {
  group: CloudRunErrorGroup;
  open: boolean;
  onToggle(): void;
  /**
   * Called without arguments, so the parent has to know which group the card stands for.
   */
  onInvestigate(): void;
}

/** Errors of one kind. */
export function ErrorGroupCard({ group, open, onToggle, onInvestigate }: ErrorGroupCardProps) {
  const { service, title, severity, count, lastSeen, httpStatuses } = group;
  // Details is a sibling of the header button, not a child, because it contains a button and a
  // link, which may not be nested inside another button. It is mounted only while open, so folded
  // cards do not render their samples. The title is cut to one line, with the full text in its
  // tooltip.
  return (
    <li className="theme-card theme-card-idle overflow-clip p-0">
      <button
        type="button"
        aria-expanded={open}
        onClick={onToggle}
        className="flex w-full cursor-pointer items-center gap-3 px-3.5 py-2.5 text-left hover:bg-hover"
      >
        <ChevronRight
          aria-hidden
          className={clsx('size-4 shrink-0 text-mute transition-transform duration-150', open && 'rotate-90')}
        />
        <span className="min-w-0 flex-1">
          <span className="flex flex-wrap items-center gap-1.5">
            <Badge tone="danger" className={SEVERE.has(severity) ? 'bg-danger-fill! text-white!' : undefined}>
              {severity}
            </Badge>
            <span className="font-mono text-xs text-mute">{service}</span>
            {httpStatuses.map((status) => (
              <Badge key={status}>{status}</Badge>
            ))}
          </span>
          <span title={title} className="mt-1 block truncate text-sm font-semibold">
            {title}
          </span>
        </span>
        <span className="shrink-0 text-right tabular-nums">
          <span className="block text-base font-bold text-danger">{count.toLocaleString()}</span>
          <span className="block text-xs text-mute">{formatDayAndTime(lastSeen)}</span>
        </span>
      </button>
      {open && <Details group={group} onInvestigate={onInvestigate} />}
    </li>
  );
}

/**
 * Borrows its two props from the card's own type, so both signatures change together.
 */
function Details({ group, onInvestigate }: Pick<ErrorGroupCardProps, 'group' | 'onInvestigate'>) {
  const { firstSeen, lastSeen, paths, revisions, samples, consoleUrl } = group;
  // The two times are always present, while paths and revisions are added only when their lists
  // have entries, which avoids a label with nothing after it. With paths `/a` and `/b` and no
  // revisions, three facts remain, the last being `パス /a, /b`.
  const facts = [
    `最初 ${formatDayAndTime(firstSeen)}`,
    `最後 ${formatDayAndTime(lastSeen)}`,
    ...(paths.length > 0 ? [`パス ${paths.join(', ')}`] : []),
    ...(revisions.length > 0 ? [`リビジョン ${revisions.join(', ')}`] : []),
  ];
  // Samples use their index as key because two of them may share both time and text. Long samples
  // scroll inside their own box and keep their line breaks.
  return (
    <div className="flex flex-col gap-2.5 border-t border-line px-3.5 py-3">
      <p className="text-xs wrap-anywhere text-mute">{facts.join(' ／ ')}</p>
      {samples.map(({ timestamp, text }, index) => (
        <pre
          key={index}
          className="max-h-56 overflow-auto rounded-lg border border-line bg-well px-3 py-2 font-mono text-xs leading-relaxed wrap-anywhere whitespace-pre-wrap scrollbar-thin"
        >
          <span className="text-mute">{formatDayAndTime(timestamp)}</span> {text}
        </pre>
      ))}
      <div className="flex items-center gap-4">
        <Button tone="danger" size="small" icon={<Siren className="size-3.5" />} onClick={onInvestigate}>
          障害対応で調査
        </Button>
        <OutsideLink href={consoleUrl}>Cloud Console でログを見る</OutsideLink>
      </div>
    </div>
  );
}
