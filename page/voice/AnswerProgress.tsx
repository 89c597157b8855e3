/*
 * Shows the stages of an answer in the making as a list, with the time it has taken so far. The
 * stage in the progress is looked up in the shared order of stages: those before it get a check
 * mark, it gets a spinner and the later ones a dot. The labels depend on where the answer is made,
 * while the order of stages is the same for both.
 */
import clsx from 'clsx';
import { Bot, Check, Dot } from 'lucide-react';
import { QA_STAGES, type QaProgress } from '#shared/voice/questions';
import { Spinner } from '../kit';
import { avatarColor, useNow } from '../shell';

/**
 * Being a full record, it makes a new stage without a label fail to compile in both tables.
 */
type StageLabels = Readonly<Record<QaProgress['stage'], string>>;

const QA_STAGE_LABELS: StageLabels = {
  dispatch: '質問を送信',
  queued: 'GitHub Actionsの起動を待機',
  running: 'CODEXが最新コードを読んで回答を作成',
  download: '回答を受信',
};
const CLOUDFLARE_QA_STAGE_LABELS: StageLabels = {
  dispatch: 'Cloudflareへ質問を送信',
  queued: 'Cloudflare Sandboxの起動を待機',
  running: 'Cloudflare上でAIがコードを読んで回答を作成',
  download: 'Cloudflareから回答を受信',
};

/** Whoever answers questions. */
export const AnswererMark = () => (
  <span
    style={{ background: avatarColor('CODEX') }}
    className="flex size-7 shrink-0 items-center justify-center rounded-full text-white"
  >
    <Bot aria-hidden className="size-4" />
  </span>
);

/** Minutes and seconds, such as "1:05". */
export function elapsedTime(startedAt: number, now: number): string {
  // Rounded to whole seconds before it is split, so 65,400 ms become 65 and then "1:05". A start
  // later than now counts as 0 instead of giving a negative time.
  const seconds = Math.max(0, Math.round((now - startedAt) / 1000));
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}

interface AnswerProgressProps {
  title?: string;
  /** Null before the first news. */
  progress: QaProgress | null;
  /** In milliseconds. */
  startedAt: number | null;
}

/** How far an answer has come that takes minutes. */
export function AnswerProgress({ title = '回答を作成しています', progress, startedAt }: AnswerProgressProps) {
  const now = useNow(1000);
  // Before the first news the backend isn't known, and the general labels are used.
  const labels = progress?.backend === 'cloudflare' ? CLOUDFLARE_QA_STAGE_LABELS : QA_STAGE_LABELS;
  // Infinity equals no index, so without progress no stage is the current one. Yet each index is
  // below it, which is why "done" further down also asks whether there is progress.
  const current = progress ? QA_STAGES.indexOf(progress.stage) : Number.POSITIVE_INFINITY;
  return (
    <div role="status" className="flex items-start gap-2.5">
      <AnswererMark />
      <div className="theme-card theme-card-idle w-full max-w-md px-4 py-3">
        <p className="flex items-center gap-2 text-sm font-semibold">
          <span className="flex-1">{title}</span>
          {startedAt !== null && (
            <span aria-hidden className="text-xs font-normal text-mute tabular-nums">
              {elapsedTime(startedAt, now)}
            </span>
          )}
        </p>
        <ol className="mt-2 flex flex-col gap-1">
          {QA_STAGES.map((stage, index) => (
            <li
              key={stage}
              aria-current={index === current ? 'step' : undefined}
              className={clsx('flex items-center gap-2 text-xs', index === current ? 'text-ink' : 'text-mute')}
            >
              <StageIcon done={progress !== null && index < current} current={index === current} />
              {labels[stage]}
            </li>
          ))}
        </ol>
      </div>
    </div>
  );
}

/**
 * Done is asked first, then current. A stage that is neither is still to come and gets the dot.
 */
function StageIcon({ done, current }: { done: boolean; current: boolean }) {
  if (done) return <Check aria-hidden className="size-3.5 text-success" />;
  return current ? <Spinner className="size-3.5 text-accent" /> : <Dot aria-hidden className="size-3.5" />;
}
