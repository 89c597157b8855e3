/*
 * Renders single entries of the deployment history and the badge for how a deployment ended. One
 * table maps each kind to its text, tone and icon, and both the badge and the list item read from
 * it, so they agree on the look. An entry's note is split into prose and a build log, and the log
 * stays folded until someone opens it.
 */
import clsx from 'clsx';
import { Check, Clock, X } from 'lucide-react';
import type { DeploymentHistory, DeploymentHistoryKind } from '#shared/operations/deployment';
import { Badge, OutsideLink } from '../kit';
import { formatDayAndTime } from '../shell';
import { LogBlock } from './ActiveDeployments';
import { historyLink, splitNote } from './deployView';

/**
 * Skipped and timed out entries share a look, as do conflicts and failures, so the badge text is
 * what tells them apart. The const assertion keeps the tones as literal types, which lets them
 * index iconLooks below. A new tone here needs an entry there.
 */
const KINDS = {
  success: { badge: 'SUCCESS', tone: 'success', Icon: Check },
  skipped: { badge: 'SKIPPED', tone: 'warning', Icon: Clock },
  timeout: { badge: 'TIMEOUT', tone: 'warning', Icon: Clock },
  conflict: { badge: 'CONFLICT', tone: 'danger', Icon: X },
  'deploy-failed': { badge: 'FAILED', tone: 'danger', Icon: X },
} as const;

const CATEGORIES = { app: 'アプリの配信', firebase: 'Firebase設定の配備', workflow: '配備ワークフロー' };

/**
 * The class names are written out in full because Tailwind finds them by scanning the source text.
 * Names put together from the tone at runtime would get no styles.
 */
const iconLooks = {
  success: 'bg-success/12 text-success',
  warning: 'bg-warning/12 text-warning',
  danger: 'bg-danger/12 text-danger',
};

export const HistoryBadge = ({ kind }: { kind: DeploymentHistoryKind }) => (
  <Badge tone={KINDS[kind].tone}>{KINDS[kind].badge}</Badge>
);

export function HistoryItem({ entry, latest }: { entry: DeploymentHistory; latest: boolean }) {
  const { kind, title, category, steps, note, createdAt, url } = entry;
  const { Icon, tone, badge } = KINDS[kind];
  // The name and label of the link are derived from the address. Without an address, or when no
  // link comes back for it, the entry shows just its time.
  const link = url === null ? null : historyLink(url);
  return (
    <li className="flex gap-2.5 px-4 py-3">
      <span className={clsx('flex size-6 shrink-0 items-center justify-center rounded-full', iconLooks[tone])}>
        <Icon className="size-3.5" role="img" aria-label={badge} />
      </span>
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-2">
          <p title={title} className="min-w-0 truncate text-sm font-semibold">
            {title}
          </p>
          {latest && <span className="text-[10px] font-bold tracking-wider text-accent">LATEST</span>}
        </div>
        {category && <p className="text-xs text-mute">{CATEGORIES[category]}</p>}
        <p className="mt-1 flex flex-wrap gap-1">
          {steps.map((step) => (
            <span key={step} className="rounded-sm bg-hover px-1.5 py-0.5 font-mono text-[10px] wrap-anywhere">
              {step}
            </span>
          ))}
        </p>
        {note !== null && <HistoryNote note={note} />}
        <p className="mt-1 flex items-center justify-between gap-2 text-xs text-mute tabular-nums">
          <time dateTime={createdAt}>{formatDayAndTime(createdAt)}</time>
          {url !== null && link && (
            <OutsideLink href={url} name={link.name}>
              {link.label}
            </OutsideLink>
          )}
        </p>
      </div>
    </li>
  );
}

/**
 * Either part can be missing: empty text leaves out the paragraph, and a null log leaves out the
 * fold. Line breaks in the text are kept, and long unbroken strings wrap instead of widening the
 * narrow column.
 */
function HistoryNote({ note }: { note: string }) {
  const { text, log } = splitNote(note);
  return (
    <div className="mt-1 text-xs leading-relaxed text-mute">
      {text && <p className="wrap-anywhere whitespace-pre-wrap">{text}</p>}
      {log !== null && (
        <details>
          <summary className="flex min-h-7 cursor-pointer items-center font-semibold text-accent">
            ビルドログ末尾を表示
          </summary>
          <LogBlock label="ビルドログ末尾" className="max-h-48">
            {log}
          </LogBlock>
        </details>
      )}
    </div>
  );
}
