import clsx from 'clsx';
import { useState } from 'react';
import { Button } from '../kit';
import { EXIT_MS } from './exitingItems';
import { usePresence } from './SubIssues';

const HINT =
  'Ctrl+クリックで1枚ずつ / Shift+クリックで同じ列の範囲 / 右クリックで更新・削除 / ドラッグでまとめて移動 / Esc で解除';

/** How many tickets are selected, and what can be done with them. */
export function SelectionBar({ count, onClear }: { count: number; onClear(): void }) {
  const present = usePresence(count > 0, EXIT_MS);
  const [lastCount, setLastCount] = useState(count);
  if (count > 0 && count !== lastCount) setLastCount(count);
  if (!present) return null;
  return (
    <div className="pointer-events-none fixed inset-x-0 bottom-10 z-30 flex justify-center px-4">
      <div
        role="status"
        inert={count === 0}
        className={clsx(
          'floating pointer-events-auto flex min-w-0 items-center gap-3 bg-surface py-2 pr-2 pl-4 text-sm',
          count > 0 ? 'animate-rise-in' : 'selection-bar-leaving',
        )}
      >
        <span className="shrink-0 font-semibold tabular-nums">{lastCount} 件を選択中</span>
        <span className="min-w-0 text-xs text-balance text-mute">{HINT}</span>
        <Button size="small" onClick={onClear}>
          解除
        </Button>
      </div>
    </div>
  );
}
