/*
 * Lists the recorded actions of a test beside its video and keeps the two in step in both
 * directions. The video's time comes in as `currentTime` and decides which step is highlighted;
 * pressing a step moves the player through the `video` ref. The component stores no position
 * itself, so the highlight follows once the caller passes the new time.
 */
import clsx from 'clsx';
import {
  Globe,
  Keyboard,
  ListChecks,
  type LucideIcon,
  MousePointerClick,
  PencilLine,
  Timer,
  TriangleAlert,
} from 'lucide-react';
import type { RefObject } from 'react';
import type { TraceAction } from '#shared/tests/evidence';
import { formatActionTime } from './evidenceText';

/**
 * The record type demands an icon for each kind, so adding a kind to `TraceAction` fails the type
 * check until it has one here.
 */
const ICONS: Readonly<Record<TraceAction['kind'], LucideIcon>> = {
  goto: Globe,
  fill: PencilLine,
  click: MousePointerClick,
  select: ListChecks,
  key: Keyboard,
  wait: Timer,
  error: TriangleAlert,
  http: TriangleAlert,
};

interface EvidenceTimelineProps {
  /**
   * Expected in order of time: the highlight takes the last entry already reached, which is the
   * latest step only in a sorted list.
   */
  actions: readonly TraceAction[];
  video: RefObject<HTMLVideoElement | null>;
  /** Where the video is, in seconds. Null before it has played. */
  currentTime: number | null;
}

/** What the tester did, step by step. A step brings the video to its moment. */
export function EvidenceTimeline({ actions, video, currentTime }: EvidenceTimelineProps) {
  // With steps at 0, 2 and 5 seconds, a time of 3 gives index 1. Of several steps at the same
  // moment the last wins. Before the first step, or with null, the result is -1 and no step is
  // marked.
  const current = currentTime === null ? -1 : actions.findLastIndex(({ at }) => at <= currentTime);

  function show(at: number) {
    // The ref is empty while no video is mounted; a press then does nothing.
    if (!video.current) return;
    video.current.currentTime = at;
    // `play` rejects when the browser refuses playback or a pause interrupts it. That is ignored,
    // since the jump to the moment has been made anyway.
    video.current.play().catch(() => {});
  }

  return (
    <ol className="flex flex-col">
      {actions.map(({ at, kind, text }, index) => {
        const Icon = ICONS[kind];
        // The highlight takes precedence over the red of failed steps, so a current error is shown
        // in the accent style.
        const isCurrent = index === current;
        return (
          <li key={index}>
            <button
              type="button"
              aria-current={isCurrent ? 'step' : undefined}
              onClick={() => show(at)}
              className={clsx(
                'flex min-h-7 w-full cursor-pointer items-start gap-2 rounded-md px-2 py-1 text-left text-xs -outline-offset-2',
                isCurrent ? 'bg-accent/15 font-semibold' : 'hover:bg-hover',
                !isCurrent && (kind === 'error' || kind === 'http') && 'text-danger',
              )}
            >
              <span className="w-8 shrink-0 pt-px text-right font-mono tabular-nums">{formatActionTime(at)}</span>
              <Icon aria-hidden className="mt-0.5 size-3.5 shrink-0" />
              <span className="min-w-0 wrap-anywhere">{text}</span>
            </button>
          </li>
        );
      })}
    </ol>
  );
}
