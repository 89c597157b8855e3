/*
 * Shows a floating bar with the number of selected tickets, a hint and a button that calls
 * `onClear`. `usePresence` keeps it mounted for `EXIT_MS` after the count falls to 0; meanwhile it
 * wears its leaving class and is inert. The wider of the two reaches read from the panel layout
 * store sets its right edge.
 */
import clsx from 'clsx';
import { useState } from 'react';
import { Button } from '../kit';
import { EXIT_MS } from './exitingItems';
import { detailPanelsSummary, SIDEBAR_WIDTH, usePanelLayoutStore } from './panelLayout';
import { usePresence } from './SubIssues';

const HINT =
  'Ctrl+クリックで1枚ずつ / Shift+クリックで同じ列の範囲 / 右クリックで更新・削除 / ドラッグでまとめて移動 / Esc で解除';

/** How many tickets are selected, and what can be done with them. Beside drawers it keeps to the room they leave. */
export function SelectionBar({ count, onClear }: { count: number; onClear(): void }) {
  const present = usePresence(count > 0, EXIT_MS);
  const covered = usePanelLayoutStore(({ detailPanels, newTicketReach }) =>
    Math.max(newTicketReach, detailPanelsSummary(detailPanels)?.totalWidth ?? 0),
  );
  const [lastCount, setLastCount] = useState(count);
  // Keeps the last count above zero, so a bar that leaves after 3 tickets still reads 3, not 0.
  // Setting it during render avoids painting the old number, and the comparison keeps this from
  // looping.
  if (count > 0 && count !== lastCount) setLastCount(count);
  if (!present) return null;
  return (
    <div
      className="@container pointer-events-none fixed inset-x-0 bottom-10 z-30 flex justify-center px-2"
      style={covered > 0 ? { left: SIDEBAR_WIDTH, right: covered } : undefined}
    >
      <div
        role="status"
        inert={count === 0}
        className={clsx(
          'floating pointer-events-auto hidden min-w-0 flex-wrap items-center justify-center gap-x-3 gap-y-1 bg-surface px-2 py-2 text-sm @min-[120px]:flex @2xl:flex-nowrap',
          count > 0 ? 'animate-rise-in' : 'selection-bar-leaving',
        )}
      >
        <span className="shrink-0 pl-2 font-semibold tabular-nums">{lastCount} 件を選択中</span>
        <span className="hidden min-w-0 text-xs text-balance text-mute @2xl:inline">{HINT}</span>
        <Button size="small" onClick={onClear}>
          解除
        </Button>
      </div>
    </div>
  );
}
