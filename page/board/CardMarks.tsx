import clsx from 'clsx';
import {
  Bot,
  ChevronRight,
  ChevronsUp,
  Flame,
  GitBranch,
  ListTree,
  type LucideIcon,
  Sparkles,
  UserX,
} from 'lucide-react';
import type { CSSProperties, ReactNode } from 'react';
import type { IssueLabel } from '#shared/board/board';
import type { IncidentSeverity } from '#shared/incidents/incidentLabels';
import { isRecentlyUpdated, relativeTime } from '../shell';
import { cutOff, MAX_LABELS } from './cardView';

/*
 * The small marks of a ticket, the same on cards and in the list. There are many on a screen, so their
 * tooltips are the browser's own.
 */

interface MarkProps {
  /** The colour of the reason, as in board.css. */
  mark: string;
  icon?: LucideIcon;
  title?: string;
  /** Without a ground of its own, where several stand in a row. */
  plain?: boolean;
  children: ReactNode;
}

function Mark({ mark, icon: Icon, title, plain, children }: MarkProps) {
  return (
    <span data-mark={mark} title={title} className={clsx('card-mark', plain && 'card-mark-plain')}>
      {Icon && <Icon aria-hidden className="size-3 shrink-0" />}
      {children}
    </span>
  );
}

export const IncidentMark = ({ severity }: { severity: IncidentSeverity | null }) => (
  <Mark mark="incident">
    <span aria-hidden className="size-1.5 animate-pulse rounded-full bg-current" />
    {severity ?? 'INCIDENT'} 障害対応中
  </Mark>
);

export const SubMark = () => <Mark mark="neutral">SUB</Mark>;

export const FableMark = () => (
  <Mark mark="fable" icon={Sparkles} title="実装はClaude Fableが担当します">
    Fable
  </Mark>
);

export const SplitMark = () => (
  <Mark
    mark="split"
    icon={GitBranch}
    title="子チケットへ分割済み。親は実装されず、子がすべて完了すると自動で完了になります"
  >
    子待ち
  </Mark>
);

export function PriorityMark({ label }: { label: string }) {
  const urgent = label === '緊急';
  return (
    <Mark mark={urgent ? 'alert' : 'unassigned'} icon={urgent ? Flame : ChevronsUp}>
      {label}
    </Mark>
  );
}

export const AgentMark = ({ name }: { name: string }) => (
  <span
    role="img"
    aria-label={`実装エージェント: ${name}`}
    title={`実装エージェント: ${name}`}
    className="inline-flex min-w-0 items-center gap-1 text-xs text-mute"
  >
    <Bot aria-hidden className="size-3.5 shrink-0" />
    <span className={cutOff(name, 12)}>{name}</span>
  </span>
);

export const UnassignedMark = () => (
  <Mark plain mark="unassigned" icon={UserX}>
    未アサイン
  </Mark>
);

export const AgentMissingMark = () => (
  <Mark plain mark="agent-missing" icon={Bot}>
    エージェント未設定
  </Mark>
);

/** The first few labels, tinted with their own colours, and the number of the others. */
export function LabelChips({ labels }: { labels: readonly IssueLabel[] }) {
  const others = labels.length - MAX_LABELS;
  return (
    <>
      {labels.slice(0, MAX_LABELS).map(({ name, color }) => (
        <span key={name} className="label-chip" style={{ '--label': color } as CSSProperties}>
          <span className={cutOff(name, 14)}>{name}</span>
        </span>
      ))}
      {others > 0 && <span className="label-chip">+{others}</span>}
    </>
  );
}

interface SubIssueCountProps {
  count: number;
  /** Null: there is no list to open. */
  expanded: boolean | null;
  onToggle(): void;
}

/** The number of a ticket's sub-tickets, which opens their list. It neither selects nor drags its ticket. */
export function SubIssueCount({ count, expanded, onToggle }: SubIssueCountProps) {
  const hint = expanded === null ? '' : `。クリックで子チケットを${expanded ? '閉じる' : '開く'}`;
  return (
    <button
      type="button"
      data-mark="neutral"
      title={`親チケット(サブチケット${count}件)${hint}`}
      aria-expanded={expanded ?? undefined}
      onPointerDown={(event) => event.stopPropagation()}
      onMouseDown={(event) => event.stopPropagation()}
      onDoubleClick={(event) => event.stopPropagation()}
      onClick={(event) => {
        event.stopPropagation();
        if (expanded !== null) onToggle();
      }}
      className={clsx('card-mark', expanded === null ? 'cursor-default' : 'cursor-pointer hover:text-accent')}
    >
      <ListTree aria-hidden className="size-3" />
      {count}
      {expanded !== null && (
        <ChevronRight
          aria-hidden
          className={clsx('size-3 transition-transform duration-200', expanded && 'rotate-90')}
        />
      )}
    </button>
  );
}

/** How long ago the ticket changed. The page's clock may be older than the newest changes: those are just now. */
export function IssueAge({ updatedAt, now, className }: { updatedAt: string; now: number; className?: string }) {
  return (
    <span
      className={clsx('issue-age inline-flex shrink-0 items-center gap-1 text-xs text-mute tabular-nums', className)}
    >
      {relativeTime(updatedAt, Math.max(now, Date.parse(updatedAt)))}
    </span>
  );
}

/** A move is dated twice, by this computer and then by the server. That is one change. */
const SAME_CHANGE_MS = 15_000;

/** Flashes once over the card or row of a ticket that has just changed. */
export const ChangeFlash = ({ updatedAt }: { updatedAt: string }) =>
  isRecentlyUpdated(updatedAt) ? (
    <span key={Math.floor(Date.parse(updatedAt) / SAME_CHANGE_MS)} aria-hidden className="change-flash" />
  ) : null;
