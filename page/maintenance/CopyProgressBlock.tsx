/*
 * Shows the phase, amount done and estimated time of a running copy, with a bar that either fills
 * or just moves. All of it comes from the copy's progress record, and each part has a fallback for
 * when that record or its estimate is absent.
 */
import type { DataCopy } from '#shared/maintenance/copies';
import { Spinner } from '../kit';
import { COPY_STATUS_LABELS, PHASE_LABELS } from './copyLabels';
import { copyEtaFor, etaText, progressText } from './copyProgress';

/** How far a copy has come that the platform is working on. */
export function CopyProgressBlock({ copy }: { copy: DataCopy }) {
  const { id, status, progress } = copy;
  // Without progress there is no estimate either, and the heading falls back to the label of the
  // copy's status.
  const eta = progress && copyEtaFor(id, progress);
  const estimate = eta ? etaText(eta, progress.unit) : '';
  // Null is kept apart from 0: at 0 the bar is determinate and empty, while null shows the moving
  // bar and leaves out aria-valuenow, which marks the progress as indeterminate. At 40 the bar is
  // scaled to 0.4 of its width.
  const percent = eta?.percent ?? null;
  return (
    <section aria-label="進捗" className="mt-3 rounded-lg border border-info/35 bg-info/10 px-3 py-2.5">
      <div className="flex flex-wrap items-center gap-x-2 text-sm">
        <Spinner className="size-3.5 text-info" />
        <p className="min-w-0 flex-1 basis-60 wrap-anywhere">
          <span className="font-semibold">
            {progress ? PHASE_LABELS[progress.phase] : COPY_STATUS_LABELS[status]}を基盤で実行中
          </span>
          {progress?.currentCollection && (
            <span className="font-mono text-xs text-mute">({progress.currentCollection})</span>
          )}
        </p>
        {progress && <p className="tabular-nums">{progressText(progress)}</p>}
      </div>
      <div
        role="progressbar"
        aria-label="コピー処理の進捗"
        aria-valuemin={0}
        aria-valuemax={100}
        aria-valuenow={percent ?? undefined}
        aria-valuetext={estimate || undefined}
        className="my-2 h-2 overflow-hidden rounded-full bg-track"
      >
        {percent === null ? (
          <div className="copy-underway h-full w-1/3 rounded-full bg-info" />
        ) : (
          <div
            className="h-full origin-left rounded-full bg-info transition-transform duration-200 ease-out"
            style={{ transform: `scaleX(${percent / 100})` }}
          />
        )}
      </div>
      <div className="flex flex-wrap justify-between gap-x-4 text-xs text-mute">
        <p>他のページへ移動しても処理は続きます。5秒ごとに状態を確認しています。</p>
        <p className="tabular-nums">{estimate || '残り時間を計測中…'}</p>
      </div>
    </section>
  );
}
