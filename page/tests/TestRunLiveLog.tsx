/*
 * Shows a live snapshot of a run as counts, a meter, the current case, the latest finished ones
 * and the end of the log. Parts without data are left out, and without a snapshot there is only a
 * note to wait.
 */
import type { IntegrationLiveProgress } from '#shared/tests/records';
import { Meter } from '../kit';
import { livePercent } from './figures';

/**
 * Limits the list below to the first entries of `recent`.
 */
const RECENT_SHOWN = 5;

/** How far the run on a machine is. Null: nobody asked for its progress yet. */
export function TestRunLiveLog({ live }: { live: IntegrationLiveProgress | null }) {
  if (!live) {
    return (
      <p role="status" className="text-sm leading-relaxed text-mute">
        進捗を取得しています。テストが始まったばかりのときは少し待つと表示されます
      </p>
    );
  }
  // `completed` and `total` can be missing, in which case a dash takes their place.
  const { completed, total, current, recent, logTail } = live;
  // Null when no share can be given: the text then omits the percentage and the meter stands at 0.
  const percent = livePercent(live);
  // The list keys count from the end, so entries keep theirs when a new one is put in front. Three
  // names have the keys 3, 2, 1; with a fourth in front they are 4, 3, 2, 1. The number also keeps
  // equal names apart.
  return (
    <div className="flex flex-col gap-2 text-sm">
      <p className="tabular-nums">
        確認済み {completed ?? '-'} / {total ?? '-'}
        {percent !== null && ` (${percent}%)`}
      </p>
      <Meter label="テストの進み" value={percent ?? 0} />
      {current && <p className="font-semibold wrap-anywhere">いま確認中: {current}</p>}
      {recent.length > 0 && (
        <ul className="text-xs leading-relaxed text-mute">
          {recent.slice(0, RECENT_SHOWN).map((name, index) => (
            <li key={`${recent.length - index} ${name}`} className="wrap-anywhere">
              ✓ {name}
            </li>
          ))}
        </ul>
      )}
      {logTail && (
        <pre className="scroll-area max-h-48 rounded-lg border border-line bg-well p-3 font-mono text-xs wrap-anywhere whitespace-pre-wrap">
          {logTail}
        </pre>
      )}
    </div>
  );
}
