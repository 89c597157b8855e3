/*
 * Draws a button that tells how many states the board shows as columns, and behind it a popover
 * with one line per state to hide or show it. The choice itself is held by the owner: a click on a
 * line only hands the state's id to onToggle, and the tick changes once a new hiddenIds comes in.
 * The only state kept here is whether the popover is open.
 */
import clsx from 'clsx';
import { Check, Columns3, Eye, EyeOff } from 'lucide-react';
import { useState } from 'react';
import type { WorkflowState } from '#shared/board/board';
import { Button, Popover } from '../kit';
import { StateDot } from './BulkActionMenu';
import { VisiblePeriod } from './Column';
import { isRecentOnlyState } from './columns';

export interface ColumnPickerProps {
  /**
   * The lines follow the order of this array, and its length is the second number on the button,
   * hidden states included.
   */
  states: readonly WorkflowState[];
  /**
   * A state is shown unless its id is in here, so one that the set has not met yet starts out
   * visible. The size alone decides whether the button is accented and whether the show-all button
   * can be pressed.
   */
  hiddenIds: ReadonlySet<string>;
  /** How many tickets each column would show. */
  counts: ReadonlyMap<string, number>;
  /**
   * The first number on the button, taken as given and not worked out from hiddenIds: 5 with seven
   * states reads 5/7.
   */
  visibleCount: number;
  onToggle(stateId: string): void;
  onShowAll(): void;
}

/** Which states the board shows as columns. */
export function ColumnPicker({ states, hiddenIds, counts, visibleCount, onToggle, onShowAll }: ColumnPickerProps) {
  // Held here instead of inside the popover because the trigger's colour needs it too: it is
  // accented while the popover is open, and stays so after closing if a state is hidden.
  const [open, setOpen] = useState(false);
  return (
    <Popover
      label="表示するステータス"
      align="end"
      padded={false}
      className="w-64"
      open={open}
      onOpenChange={setOpen}
      trigger={
        <button
          type="button"
          title="クリックすると表示するステータスを選べます"
          className={clsx(
            'flex h-8 cursor-pointer items-center gap-1.5 rounded-control border px-3 text-xs',
            open || hiddenIds.size > 0
              ? 'border-accent/60 bg-accent/10 text-accent'
              : 'border-line bg-surface text-ink hover:border-accent',
          )}
        >
          <Columns3 aria-hidden className="size-3.5" />
          表示列
          <b className="tabular-nums">
            {visibleCount}/{states.length}
          </b>
        </button>
      }
    >
      <div className="flex items-center justify-between border-b border-line py-1.5 pr-1.5 pl-3">
        <h2 className="text-xs font-semibold">表示するステータス</h2>
        <Button
          tone="quiet"
          size="small"
          disabled={hiddenIds.size === 0}
          onClick={onShowAll}
          icon={<Eye aria-hidden className="size-3.5" />}
        >
          すべて表示
        </Button>
      </div>
      <ul className="scroll-area max-h-80 p-1.5">
        {states.map((state) => (
          <li key={state.id}>
            <ColumnLine
              state={state}
              shown={!hiddenIds.has(state.id)}
              count={counts.get(state.id) ?? 0}
              onToggle={() => onToggle(state.id)}
            />
          </li>
        ))}
      </ul>
    </Popover>
  );
}

interface ColumnLineProps {
  state: WorkflowState;
  shown: boolean;
  count: number;
  onToggle(): void;
}

function ColumnLine({ state, shown, count, onToggle }: ColumnLineProps) {
  // The crossed-out eye is made invisible on a shown line instead of being left out. It keeps its
  // width that way, so the counts stay in one column whichever lines are ticked.
  return (
    // biome-ignore lint/a11y/useSemanticElements: the whole line is the target
    <button
      type="button"
      role="checkbox"
      aria-checked={shown}
      onClick={onToggle}
      className="flex min-h-8 w-full cursor-pointer items-center gap-2 rounded-md px-2 text-left text-sm hover:bg-hover"
    >
      <span
        className={clsx(
          'flex size-4 shrink-0 items-center justify-center rounded border',
          shown ? 'border-accent bg-accent text-on-accent' : 'border-mute',
        )}
      >
        {shown && <Check aria-hidden className="size-3" strokeWidth={3} />}
      </span>
      <StateDot color={state.color} />
      <span className="flex min-w-0 flex-1 items-baseline gap-1.5">
        <span className={clsx('truncate', !shown && 'text-mute')}>{state.name}</span>
        {isRecentOnlyState(state) && <VisiblePeriod stateName={state.name} />}
      </span>
      <span className="shrink-0 text-xs text-mute tabular-nums">{count}</span>
      <EyeOff aria-hidden className={clsx('size-3.5 shrink-0 text-mute', shown && 'invisible')} />
    </button>
  );
}
