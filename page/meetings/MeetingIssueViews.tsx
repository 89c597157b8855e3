/*
 * Shows the tickets grouped by day, each day under a header that folds it, as cards or as compact
 * rows. The entries are grouped anew on each render, while the mode and the folding come from view
 * preferences. Whether a day is closed follows from a general setting plus overrides for single
 * days, and both the day headers and the button for all days work by changing these two. Each day
 * picks the component for its tickets by mode and gives it the same props, so cards and rows are
 * interchangeable.
 */
import clsx from 'clsx';
import { ArrowRight, CalendarDays, ChevronDown, LayoutGrid, List, UserRound } from 'lucide-react';
import { type CSSProperties, useId } from 'react';
import type { MeetingIssue } from '#shared/meetings/meetingIssues';
import { Button, Card, Fold, Segmented } from '../kit';
import { avatarColor } from '../shell';
import { type DayGroup, groupMeetingDays } from './dayGroups';
import { MeetingIssueCard, MeetingProjectBadge, ownerOf, UNKNOWN_STATE_COLOR } from './MeetingIssueCard';
import type { MeetingEntry } from './meetingList';
import { useMeetingViewPreference } from './viewPreferences';

interface MeetingIssueViewsProps {
  entries: readonly MeetingEntry[];
  /**
   * Also goes into the key under which a day's folding is kept, and names the project of tickets
   * that carry no teamName.
   */
  projectLabel: string;
  /** The ticket in the drawer. */
  shownId: string | null;
  /** The ticket whose drawer is on its way. */
  openingId: string | null;
  onOpen(issue: MeetingIssue): void;
}

/**
 * The literal types kept by "as const" let the values serve as the mode, which is 'cards' or
 * 'list'.
 */
const MODES = [
  { value: 'cards', icon: LayoutGrid, text: 'カード' },
  { value: 'list', icon: List, text: 'リスト' },
] as const;
const MODE_OPTIONS = MODES.map(({ value, icon: Icon, text }) => ({
  value,
  label: (
    <>
      <Icon className="size-3.5" aria-hidden />
      {text}
    </>
  ),
}));

/** The tickets day by day, as cards or as rows. */
export function MeetingIssueViews(props: MeetingIssueViewsProps) {
  const [mode, setMode] = useMeetingViewPreference('mode');
  const [collapsed, setCollapsed] = useMeetingViewPreference('collapsed');
  // Holds only the days that people toggled since the last use of the button for all days; true
  // means closed.
  const [overrides, setOverrides] = useMeetingViewPreference('overrides');
  const groups = groupMeetingDays(props.entries);
  // The label keeps projects apart: folding a date in one project leaves the same date in another
  // as it was.
  const keyOf = ({ day }: DayGroup) => `${props.projectLabel}:${day}`;
  // An override wins even when it is false, hence ?? and not ||. With collapsed true and an
  // override of false for one day, that day is open and the others are closed.
  const isClosed = (group: DayGroup) => overrides[keyOf(group)] ?? collapsed;
  // every() is true for an empty list, so without the length check a list with no days would count
  // as closed.
  const allClosed = groups.length > 0 && groups.every(isClosed);

  return (
    <div className="flex flex-col gap-3">
      <Card className="flex flex-wrap items-center justify-between gap-3 py-2!">
        <Segmented label="チケットの表示形式" value={mode} onChange={setMode} options={MODE_OPTIONS} />
        <div className="flex items-center gap-2 text-xs text-mute">
          起票日ごと・日本時間
          <Button
            size="small"
            tone="quiet"
            disabled={groups.length === 0}
            onClick={() => {
              // With even one day open, the button closes all; only when all are closed does it
              // open them.
              setCollapsed(!allClosed);
              // Overrides left in place would win over the new general setting, and those days
              // would not follow the button.
              setOverrides({});
            }}
          >
            {allClosed ? 'すべて開く' : 'すべて閉じる'}
          </Button>
        </div>
      </Card>
      {groups.map((group) => (
        <Day
          key={keyOf(group)}
          {...props}
          group={group}
          mode={mode}
          closed={isClosed(group)}
          onToggle={() => setOverrides((before) => ({ ...before, [keyOf(group)]: !isClosed(group) }))}
        />
      ))}
    </div>
  );
}

interface DayProps extends MeetingIssueViewsProps {
  group: DayGroup;
  mode: 'cards' | 'list';
  closed: boolean;
  onToggle(): void;
}

function Day({ group, mode, closed, onToggle, projectLabel, shownId, openingId, onOpen }: DayProps) {
  // A day is text such as "2024-05-01", shown as "2024/05/01". An empty day is falsy and shows the
  // label for an unknown date instead.
  const { day, entries } = group;
  // Links the header's aria-controls to the folded content, with an id of its own for each day on
  // the page.
  const contentId = useId();
  // The type of the matched state comes first; the one stored with the ticket counts only where no
  // state, or no type, was found.
  const completed = entries.filter(({ issue, state }) => (state?.type ?? issue.stateType) === 'completed').length;
  // Both components have to accept IssueViewProps, since the same props are spread into either.
  const View = mode === 'cards' ? MeetingIssueCard : IssueRow;
  return (
    <section>
      <button
        type="button"
        aria-expanded={!closed}
        aria-controls={contentId}
        onClick={onToggle}
        className="flex w-full cursor-pointer items-center gap-3 rounded-card border border-line bg-surface px-3.5 py-1.5 text-left hover:border-accent"
      >
        <CalendarDays className="size-4 shrink-0 text-accent" aria-hidden />
        <span className="min-w-0 flex-1">
          <span className="block text-sm font-semibold tabular-nums">{day.replaceAll('-', '/') || '日付不明'}</span>
          <span className="text-xs text-mute tabular-nums">
            チケット {entries.length}件 · 完了 {completed}件
          </span>
        </span>
        <ChevronDown
          aria-hidden
          className={clsx('size-4 text-mute transition-transform duration-200', closed && '-rotate-90')}
        />
      </button>
      <Fold
        id={contentId}
        open={!closed}
        className={clsx(
          '[transition:grid-template-rows_.22s_ease-out,opacity_.18s_ease-out] motion-reduce:transition-none',
          closed && 'opacity-0',
        )}
      >
        <div
          className={clsx(
            'grid py-2',
            mode === 'cards' ? 'gap-3 min-[900px]:grid-cols-2 min-[1250px]:grid-cols-3' : 'gap-1.5',
          )}
        >
          {entries.map((entry) => (
            <View
              key={entry.issue.id}
              {...entry}
              projectName={entry.issue.teamName ?? projectLabel}
              shown={entry.issue.id === shownId}
              opening={entry.issue.id === openingId}
              onOpen={onOpen}
            />
          ))}
        </div>
      </Fold>
    </section>
  );
}

/**
 * What a card or a row gets: the entry's own fields plus what the day works out by comparing ids
 * and falling back to the project label.
 */
export interface IssueViewProps extends MeetingEntry {
  projectName: string;
  shown: boolean;
  opening: boolean;
  onOpen(issue: MeetingIssue): void;
}

/**
 * The whole row is one button. Its aria-expanded carries more than the meaning for screen readers:
 * the background of the opened ticket is styled by it too.
 */
function IssueRow({ issue, state, projectName, shown, opening, onOpen }: IssueViewProps) {
  // Handed to the styles as the custom property --state, which colours the dot and, at 10 percent,
  // the hovered or opened row. CSSProperties does not know custom properties, hence the cast
  // below.
  const color = state?.color ?? UNKNOWN_STATE_COLOR;
  return (
    <button
      type="button"
      aria-expanded={shown}
      onClick={() => onOpen(issue)}
      style={{ '--state': color, '--project': avatarColor(projectName) } as CSSProperties}
      className={clsx(
        'grid w-full min-w-0 cursor-pointer grid-cols-[8.5rem_minmax(0,1fr)_auto] items-center gap-x-4 gap-y-1 rounded-lg border border-line border-l-3 border-l-(--project) bg-surface px-3 py-2 text-left text-sm',
        'hover:bg-[color-mix(in_srgb,var(--state)_10%,var(--surface))] aria-expanded:bg-[color-mix(in_srgb,var(--state)_10%,var(--surface))]',
      )}
    >
      <span className="flex min-w-0 flex-col items-start gap-0.5">
        <MeetingProjectBadge name={projectName} />
        <span className="font-mono text-xs text-mute">{issue.identifier}</span>
      </span>
      <span className="min-w-0 wrap-anywhere">{issue.title}</span>
      <span className="flex items-center gap-4 text-xs">
        <span className="flex w-24 items-center gap-1.5">
          <span className="size-2 shrink-0 rounded-full bg-(--state)" />
          <span className="truncate">{state?.name ?? issue.stateName}</span>
        </span>
        <span className="flex w-28 items-center gap-1.5 text-mute">
          <UserRound className="size-3.5 shrink-0" aria-hidden />
          <span className="truncate">{ownerOf(issue).text}</span>
        </span>
        <span className="flex w-14 items-center justify-end gap-1 font-semibold text-accent">
          {opening ? '読込中' : '詳細'}
          <ArrowRight className="size-3" aria-hidden />
        </span>
      </span>
    </button>
  );
}
