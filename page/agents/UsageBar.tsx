/*
 * Turns the used share of one quota into what is left, shown as a number and a meter in the same
 * tone, with the reset time below. Unmeasured quotas keep the same layout with dashes and an empty
 * track.
 */
import { Meter } from '../kit';
import { formatLocalDateTime, relativeTime } from '../shell';
import { meterTone, remainingOf } from './figures';
import { Remaining } from './Remaining';

interface UsageBarProps {
  label: string;
  /**
   * Null means not measured, which differs from 0, a full quota.
   */
  usedPercent: number | null;
  resetsAt: string | null;
}

/** What is left of one quota, and when it is whole again. */
export function UsageBar({ label, usedPercent, resetsAt }: UsageBarProps) {
  // 69.5 percent used gives 31 left, for example. The tone is taken from this rounded figure, so
  // colour and number agree.
  const remaining = usedPercent === null ? null : remainingOf(usedPercent);
  return (
    <div className="flex flex-col gap-1">
      <div className="flex items-baseline justify-between gap-2 text-xs">
        <span className="text-mute">{label}</span>
        {remaining === null ? (
          <span className="text-mute">--%</span>
        ) : (
          <Remaining percent={remaining} className="text-sm font-semibold" />
        )}
      </div>
      {remaining === null ? (
        <div className="h-1.5 rounded-full bg-track" />
      ) : (
        <Meter label={`${label}の残り`} value={remaining} tone={meterTone(remaining)} least={0.02} />
      )}
      <p className="text-xs text-mute tabular-nums">
        {resetsAt ? `リセット: ${formatLocalDateTime(resetsAt)}（${relativeTime(resetsAt)}）` : 'リセット時期不明'}
      </p>
    </div>
  );
}
