/*
 * Draws a meeting ticket as one large button with its state, project, labels, owner and dates.
 * MeetingIssueCard sets the state and project colours as CSS variables, which the nested parts
 * read, so Footer depends on being inside it. buildIssueCardView supplies the labels, priority and
 * owner data, and this code decides what is shown when some of it is absent. Opening a ticket is
 * left to the caller, which passes shown and opening back in.
 */
import clsx from 'clsx';
import {
  ArrowRight,
  Bot,
  CalendarDays,
  Circle,
  CircleCheck,
  CircleDashed,
  CircleX,
  Clock,
  Flag,
  type LucideIcon,
  NotebookPen,
  Tag,
  UserRound,
} from 'lucide-react';
import type { CSSProperties } from 'react';
import { ownEntry } from '#shared/lib/lookup';
import { MEETING_LABEL, type MeetingIssue } from '#shared/meetings/meetingIssues';
import { buildIssueCardView, MAX_LABELS } from '../board';
import { Chip, Spinner } from '../kit';
import { avatarColor, relativeTime, teamInitial } from '../shell';
import type { IssueViewProps } from './MeetingIssueViews';

/** Where the project's own colour of a state is not known. */
export const UNKNOWN_STATE_COLOR = '#7b83a3';
/**
 * Looked up by the type of a state and not by its name, which comes from the state or the issue.
 */
const STATE_LOOKS: Readonly<Record<string, { color: string; icon: LucideIcon }>> = {
  started: { color: '#d69a19', icon: Clock },
  completed: { color: '#22a079', icon: CircleCheck },
  canceled: { color: '#94a3b8', icon: CircleX },
  backlog: { color: UNKNOWN_STATE_COLOR, icon: CircleDashed },
  unstarted: { color: '#5c86d8', icon: Circle },
};
/**
 * Shares its colour with backlog but has the plain circle, as unstarted does.
 */
const UNKNOWN_STATE = { color: UNKNOWN_STATE_COLOR, icon: Circle };

/**
 * Used when the card view has no priority label of its own. A number found in neither place, such
 * as 0, gives undefined, and without any label the priority chip is left out.
 */
const LOWER_PRIORITIES: Readonly<Partial<Record<number, string>>> = { 3: '中', 4: '低' };
/**
 * Only 1 and 2 get a flag; other priorities show their chip without an icon.
 */
const FLAGS: Readonly<Partial<Record<number, string>>> = { 1: 'text-danger', 2: 'text-warning' };

/**
 * The time zone is fixed, so people see the same day wherever they are: 20:00 UTC on the 1st is
 * shown as the 2nd.
 */
const shortDate = new Intl.DateTimeFormat('ja-JP', { timeZone: 'Asia/Tokyo' });
/**
 * Must be asked before formatting, since Intl.DateTimeFormat throws a RangeError on an invalid
 * date.
 */
const isTime = (time: string) => !Number.isNaN(Date.parse(time));

/** Who has the ticket: people come before the project's agent. */
export function ownerOf(issue: MeetingIssue): { kind: 'person' | 'agent' | 'nobody'; text: string } {
  const { assignees, agentName } = buildIssueCardView(issue);
  // Repeated names are merged in their first order: A, B, A becomes A・B.
  if (assignees.length > 0) return { kind: 'person', text: [...new Set(assignees)].join('・') };
  // An empty agent name counts as nobody, just like a missing one.
  return agentName ? { kind: 'agent', text: agentName } : { kind: 'nobody', text: '未アサイン' };
}

/**
 * Sets --project itself, so it also works outside a card. The colour depends on the name alone,
 * and the initial is hidden from assistive technology because the full name follows.
 */
export const MeetingProjectBadge = ({ name }: { name: string }) => (
  <span
    style={{ '--project': avatarColor(name) } as CSSProperties}
    className="inline-flex h-5 max-w-full items-center gap-1.5 rounded-md border border-[color-mix(in_srgb,var(--project)_35%,transparent)] bg-[color-mix(in_srgb,var(--project)_10%,transparent)] pr-2 text-xs font-semibold"
  >
    <span
      aria-hidden
      className="flex h-full min-w-5 items-center justify-center rounded-l-[5px] bg-(--project) px-1 text-[10px] text-white"
    >
      {teamInitial(name)}
    </span>
    <span className="truncate">{name}</span>
  </span>
);

export function MeetingIssueCard({ issue, state, projectName, shown, opening, onOpen }: IssueViewProps) {
  // The project's state comes first and the type stored on the issue stands in for it; a type
  // without an entry falls back to UNKNOWN_STATE.
  const { color, icon: StateIcon } = ownEntry(STATE_LOOKS, state?.type ?? issue.stateType) ?? UNKNOWN_STATE;
  // The project's own state colour wins over the table's. The cast is needed because CSSProperties
  // does not know custom properties.
  const style = { '--state': state?.color ?? color, '--project': avatarColor(projectName) } as CSSProperties;
  // The contents are spans throughout, as HTML allows no block elements such as div inside a
  // button.
  return (
    <button
      type="button"
      aria-expanded={shown}
      onClick={() => onOpen(issue)}
      style={style}
      className={clsx(
        'theme-card theme-card-idle flex min-w-0 cursor-pointer flex-col overflow-clip p-0! text-left transition-[scale] duration-150 active:scale-[0.985]',
        'border-l-3! border-l-(--project)!',
        shown && 'outline-2 outline-offset-1 outline-accent',
      )}
    >
      <span className="flex w-full items-center gap-2 bg-[color-mix(in_srgb,var(--state)_12%,transparent)] px-3 py-2">
        <NotebookPen className="size-3.5 shrink-0 text-mute" aria-hidden />
        <span className="min-w-0 flex-1 truncate font-mono text-xs">{issue.identifier}</span>
        <span className="flex min-w-0 items-center gap-1 text-xs font-semibold">
          <StateIcon className="size-3.5 shrink-0 text-(--state)" aria-hidden />
          <span className="truncate">{state?.name ?? issue.stateName}</span>
        </span>
      </span>
      <span className="flex w-full flex-1 flex-col items-start gap-2 p-3">
        <MeetingProjectBadge name={projectName} />
        <span className="text-sm leading-normal font-semibold wrap-anywhere">{issue.title}</span>
        <Marks issue={issue} />
      </span>
      <Footer issue={issue} shown={shown} opening={opening} />
    </button>
  );
}

function Marks({ issue }: { issue: MeetingIssue }) {
  const view = buildIssueCardView(issue);
  const priority = view.priorityLabel ?? LOWER_PRIORITIES[issue.priority];
  const flag = FLAGS[issue.priority];
  // The meeting label is taken out because tickets here are expected to carry it; it comes back as
  // a chip when no other label is left, so the row is not empty.
  const labels = view.labels.filter(({ name }) => name !== MEETING_LABEL);
  // Labels beyond the limit are counted, with their names in the tooltip. If MAX_LABELS were 3,
  // five labels would give three chips and +2.
  const others = labels.slice(MAX_LABELS).map(({ name }) => name);
  return (
    <span className="flex max-w-full flex-wrap gap-1.5">
      {priority && (
        <Chip icon={flag && <Flag className={clsx('size-3 shrink-0', flag)} aria-hidden />}>優先度: {priority}</Chip>
      )}
      {labels.slice(0, MAX_LABELS).map(({ name, color }) => (
        <span key={name} title={name} className="flex max-w-40 min-w-0">
          <Chip color={color}>{name}</Chip>
        </span>
      ))}
      {labels.length === 0 && <Chip icon={<Tag className="size-3 shrink-0" aria-hidden />}>{MEETING_LABEL}</Chip>}
      {others.length > 0 && (
        <span title={others.join('・')}>
          <Chip>+{others.length}</Chip>
        </span>
      )}
    </span>
  );
}

function Footer({ issue, shown, opening }: Pick<IssueViewProps, 'issue' | 'shown' | 'opening'>) {
  // Several assignees share one avatar: its colour comes from the joined text and its letter from
  // the first name. Spreading the text splits by code point, so a character outside the basic
  // plane is not cut in half.
  const owner = ownerOf(issue);
  // The two dates fail differently: an unreadable createdAt reads 日付不明, while an unreadable
  // updatedAt is left out with its icon.
  const { createdAt, updatedAt } = issue;
  // opening takes precedence over shown, so a card that is still loading reads 読込中 with a spinner.
  // The arrow appears only when the card is neither opening nor shown.
  return (
    <span className="flex w-full flex-col gap-2 border-t border-line bg-[color-mix(in_srgb,var(--state)_5%,transparent)] px-3 py-2 text-xs">
      <span className="flex items-center gap-2">
        <span
          aria-hidden
          style={owner.kind === 'nobody' ? undefined : { background: avatarColor(owner.text) }}
          className={clsx(
            'flex size-7 shrink-0 items-center justify-center rounded-full font-bold',
            owner.kind === 'nobody' ? 'border border-dashed border-line text-mute' : 'text-white',
          )}
        >
          {owner.kind === 'person' && [...owner.text][0]}
          {owner.kind === 'agent' && <Bot className="size-4" />}
          {owner.kind === 'nobody' && <UserRound className="size-3.5" />}
        </span>
        <span className="min-w-0 flex-1">
          <span className="block text-mute">{owner.kind === 'agent' ? '実装エージェント' : '担当者'}</span>
          <span className="block truncate font-semibold">{owner.text}</span>
        </span>
        <span className="flex shrink-0 items-center gap-1 font-semibold text-accent">
          {opening ? '読込中' : shown ? '表示中' : '詳細'}
          {opening ? <Spinner className="size-3" /> : !shown && <ArrowRight className="size-3" aria-hidden />}
        </span>
      </span>
      <span className="flex flex-wrap gap-x-3 text-mute tabular-nums">
        <span className="flex items-center gap-1">
          <CalendarDays className="size-3" aria-hidden />
          起票日 {isTime(createdAt) ? shortDate.format(new Date(createdAt)) : '日付不明'}
        </span>
        {isTime(updatedAt) && (
          <span title={updatedAt} className="flex items-center gap-1">
            <Clock className="size-3" aria-hidden />
            更新 {relativeTime(updatedAt)}
          </span>
        )}
      </span>
    </span>
  );
}
