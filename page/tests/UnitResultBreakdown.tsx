/*
 * Draws the counts of a unit's verdicts as one small pill of icons and numbers. The icons are
 * hidden from screen readers, which get the same counts as a sentence in the label instead.
 * Nothing is summed or checked here, so the caller has to pass counts that don't overlap.
 */
import clsx from 'clsx';
import { CircleCheck, CircleQuestionMark, CircleX } from 'lucide-react';

/** The cases of a unit by verdict. Together they are all of them. */
interface UnitResultBreakdownProps {
  ok: number;
  ng: number;
  unknown: number;
  deferred: number;
  remaining: number;
}

const partLook = 'inline-flex items-center gap-0.5';

export function UnitResultBreakdown({ ok, ng, unknown, deferred, remaining }: UnitResultBreakdownProps) {
  // The deferred part is left out at zero, here as in the pill. With ok 3, ng 1, unknown 0,
  // deferred 0 and remaining 2 the label has four parts and no mention of 自動テスト対象外.
  const label = [
    `現在の判定内訳: OK ${ok}件`,
    `NG ${ng}件`,
    `判定できず ${unknown}件`,
    ...(deferred > 0 ? [`自動テスト対象外 ${deferred}件`] : []),
    `未完了 ${remaining}件`,
  ].join('、');
  return (
    <span
      role="img"
      aria-label={label}
      title="現在の排他的な判定結果です。各件数と未完了を合計すると全件数になります"
      className="inline-flex h-6 shrink-0 items-center gap-2 rounded-full border border-line bg-surface px-2.5 font-mono text-xs whitespace-nowrap text-mute tabular-nums"
    >
      <span className={clsx(partLook, 'text-success')}>
        <CircleCheck aria-hidden className="size-3" />
        {ok}
      </span>
      <span className={clsx(partLook, ng > 0 && 'font-bold text-danger')}>
        <CircleX aria-hidden className="size-3" />
        {ng}
      </span>
      <span className={clsx(partLook, unknown > 0 && 'text-warning')}>
        <CircleQuestionMark aria-hidden className="size-3" />
        {unknown}
      </span>
      {deferred > 0 && <span title="自動テスト対象外">対象外{deferred}</span>}
      <span title="未完了（要再テスト・再テスト中・未実施）" className={clsx(remaining > 0 && 'text-info')}>
        未完了{remaining}
      </span>
    </span>
  );
}
