/*
 * Draws the head of the board: title and figures above, and below them the search, the three
 * filter selects, the number of matches and the switches for the layout. It keeps no state of its
 * own. Each control hands a change back to the owner, and the new value returns through the props.
 * The search and the selects share one BoardFilter: each sends a whole new filter in which its own
 * field is replaced, so the other fields survive. The reset button sends EMPTY_BOARD_FILTER
 * instead.
 */
import clsx from 'clsx';
import { CircleDashed, Columns3, EyeOff, LayoutGrid, List, type LucideIcon, TriangleAlert, X } from 'lucide-react';
import { memo, type ReactNode, type RefObject } from 'react';
import type { BoardSnapshot } from '#shared/board/board';
import { Badge, Button, PaneHeading, SearchField, Segmented, Select, Spinner, Switch } from '../kit';
import { ProductionBadge } from '../shell';
import type { ViewMode } from './boardPreferences';
import { ColumnPicker, type ColumnPickerProps } from './ColumnPicker';
import { type BoardFilter, EMPTY_BOARD_FILTER, isFilterActive, NOBODY, PRIORITY_OPTIONS } from './filters';

interface BoardFilterBarProps {
  snapshot: BoardSnapshot;
  filter: BoardFilter;
  /**
   * Takes the complete next filter, not a change to merge. A caller that passes only the altered
   * field would drop the others.
   */
  onChange(filter: BoardFilter): void;
  /**
   * Seen only while a filter is active and the search over all periods is not running; until that
   * ends, a progress text stands in its place.
   */
  matchCount: number;
  /** The search over all periods is under way. */
  remoteSearching: boolean;
  /**
   * Handed on to the search input, so that code outside the bar can reach the field, for instance
   * to focus it.
   */
  searchInputRef: RefObject<HTMLInputElement | null>;
  viewMode: ViewMode;
  onViewModeChange(mode: ViewMode): void;
  hideEmpty: boolean;
  onHideEmptyChange(hide: boolean): void;
  /**
   * Passed through whole to ColumnPicker; the bar itself reads nothing from it.
   */
  columnPicker: ColumnPickerProps;
  activeIssueCount: number;
  /**
   * Above zero it turns its chip to the danger tone; at zero the chip stays in place but is
   * neutral.
   */
  humanActionCount: number;
}

/** The head of the board: what it shows, and how. */
export function BoardFilterBar(props: BoardFilterBarProps) {
  const { snapshot, filter, onChange, activeIssueCount, humanActionCount } = props;
  // The members and labels go to FilterSelects as two separate props, not as the snapshot. A new
  // snapshot that still carries the same two arrays then leaves the memoized selects alone,
  // provided filter and onChange are also the same.
  return (
    <header className="flex shrink-0 flex-col gap-3 px-3 pt-4 pb-3">
      <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
        <PaneHeading
          className="theme-page-heading"
          eyebrow="DELIVERY BOARD"
          icon={<LayoutGrid />}
          title={
            <>
              進行状況を俯瞰
              <ProductionBadge teamName={snapshot.teamName} />
            </>
          }
        />
        <div className="flex items-center gap-2">
          <MetricChip icon={CircleDashed} label="進行中" value={activeIssueCount} tone="accent" />
          <MetricChip
            icon={TriangleAlert}
            label="要対応"
            value={humanActionCount}
            tone={humanActionCount > 0 ? 'danger' : 'neutral'}
          />
          <ColumnPicker {...props.columnPicker} />
        </div>
      </div>
      <div className="board-filters flex flex-wrap items-center gap-2">
        <SearchField
          label="ボードを検索"
          placeholder="ID・タイトル・担当者で検索 (⌘F)"
          clearLabel="検索語をクリア"
          className="max-w-72 grow-20 basis-44"
          inputRef={props.searchInputRef}
          query={filter.query}
          onChange={(query) => onChange({ ...filter, query })}
        />
        <FilterSelects members={snapshot.members} labels={snapshot.labels} filter={filter} onChange={onChange} />
        {/* Its room is kept: the field must not shrink under somebody who types in it. */}
        <div className="flex w-50 items-center justify-end gap-1" role="status">
          {isFilterActive(filter) && (
            <>
              <Badge tone="accent" icon={props.remoteSearching && <Spinner className="size-3" />}>
                {props.remoteSearching ? '全期間を検索中…' : `${props.matchCount}件`}
              </Badge>
              <Button
                tone="quiet"
                size="small"
                icon={<X aria-hidden className="size-3.5" />}
                onClick={() => onChange(EMPTY_BOARD_FILTER)}
              >
                解除
              </Button>
            </>
          )}
        </div>
        <div className="ml-auto flex items-center gap-3">
          <Segmented
            label="表示の形"
            value={props.viewMode}
            onChange={props.onViewModeChange}
            options={[
              { value: 'board', label: <ModeLabel icon={Columns3}>ボード</ModeLabel> },
              { value: 'list', label: <ModeLabel icon={List}>リスト</ModeLabel> },
            ]}
          />
          <Switch checked={props.hideEmpty} onChange={props.onHideEmptyChange}>
            <span className="flex items-center gap-1.5 text-xs leading-5">
              <EyeOff aria-hidden className="size-3.5" />
              空の列を隠す
            </span>
          </Switch>
        </div>
      </div>
    </header>
  );
}

/**
 * Gives both layout options the same icon size and spares the options array the repeated markup.
 * The fragment adds no element of its own, so icon and text are laid out directly by the control
 * around them.
 */
const ModeLabel = ({ icon: Icon, children }: { icon: LucideIcon; children: ReactNode }) => (
  <>
    <Icon aria-hidden className="size-3.5" />
    {children}
  </>
);

interface MetricChipProps {
  icon: LucideIcon;
  label: string;
  value: number;
  tone: 'accent' | 'danger' | 'neutral';
}

/**
 * Looked up by the tone of a MetricChip, so a tone added to MetricChipProps needs its entry here
 * as well. The classes cover only border and text; the chip sets the background itself.
 */
const metricTones = {
  accent: 'border-accent/35 text-accent',
  danger: 'border-danger/40 text-danger',
  neutral: 'border-line text-mute',
};

/**
 * The number has a minimum width, is aligned right and uses digits of equal width, so the chip
 * does not change its size when a count goes from 8 to 9.
 */
function MetricChip({ icon: Icon, label, value, tone }: MetricChipProps) {
  return (
    <span
      className={clsx(
        'flex h-8 items-center gap-1.5 rounded-control border bg-surface px-3 text-xs whitespace-nowrap',
        metricTones[tone],
      )}
    >
      <Icon aria-hidden className="size-3.5" />
      {label}
      <b className="min-w-4 text-right tabular-nums">{value}</b>
    </span>
  );
}

/**
 * Filter and callback are compared by identity by the memo below. An onChange created anew on each
 * render of the owner would make the selects draw each time.
 */
interface FilterSelectsProps extends Pick<BoardSnapshot, 'members' | 'labels'> {
  filter: BoardFilter;
  onChange(filter: BoardFilter): void;
}

/** Apart from the bar, which is drawn with each change of the tickets: the lists can be long. */
const FilterSelects = memo(function FilterSelects({ members, labels, filter, onChange }: FilterSelectsProps) {
  // Agents are listed by name and people by displayName, while the value is the member's id in
  // both cases. Two members with the same label therefore remain separate choices.
  const people = members.map((member) => ({
    value: member.id,
    label: member.isAgent ? member.name : member.displayName,
  }));
  // A select deals only in strings, so the empty string stands for "no filter" and is turned back
  // into null on the way out. Priorities make the trip as text: 2 becomes '2' and then 2 again,
  // and a 0 would survive too, since '0' is a non-empty string and counts as true. Labels are
  // matched by name, not by id.
  return (
    <>
      <FilterSelect
        name="担当者"
        value={filter.assigneeId ?? ''}
        onChange={(value) => onChange({ ...filter, assigneeId: value || null })}
        options={[{ value: '', label: '担当者: 全員' }, { value: NOBODY, label: '担当者なし' }, ...people]}
      />
      <FilterSelect
        name="優先度"
        value={filter.priority === null ? '' : String(filter.priority)}
        onChange={(value) => onChange({ ...filter, priority: value ? Number(value) : null })}
        options={[
          { value: '', label: '優先度: 全て' },
          ...PRIORITY_OPTIONS.map(({ value, label }) => ({ value: String(value), label })),
        ]}
      />
      <FilterSelect
        name="ラベル"
        value={filter.labelName ?? ''}
        onChange={(value) => onChange({ ...filter, labelName: value || null })}
        options={[{ value: '', label: 'ラベル: 全て' }, ...labels.map(({ name }) => ({ value: name, label: name }))]}
      />
    </>
  );
});

/**
 * The option values serve as React keys too, so they must differ within one select.
 */
interface FilterSelectProps {
  name: string;
  value: string;
  onChange(value: string): void;
  options: readonly { value: string; label: string }[];
}

/**
 * A non-empty value means that this filter is set, and the select then gets the accent border;
 * otherwise its text is muted. This relies on the callers using the empty string for their "all"
 * option.
 */
function FilterSelect({ name, value, onChange, options }: FilterSelectProps) {
  return (
    <Select
      aria-label={name}
      value={value}
      onChange={(event) => onChange(event.target.value)}
      className={clsx('max-w-44 grow basis-28', value ? 'border-accent' : 'text-mute')}
    >
      {options.map((option) => (
        <option key={option.value} value={option.value}>
          {option.label}
        </option>
      ))}
    </Select>
  );
}
