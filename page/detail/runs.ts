import { useEffect, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { IssueAttachment } from '#shared/board/issue';
import { githubRunIn } from '#shared/implementation/githubLinks';
import { type ActionsRunStatus, isCloudflareExecutionLogUrl, type RunStep } from '#shared/implementation/run';
import { orRefusal, POLL_INTERVAL_VISIBLE_MS } from '../shell';

const MINUTE_MS = 60_000;

/** The run to show for a ticket: the platform's own before all others, else the newest on GitHub. */
export function findLatestExecutionUrl(attachments: readonly Pick<IssueAttachment, 'url'>[]): string | null {
  const addresses = attachments.map(({ url }) => url);
  const onGithub = addresses.flatMap((url) => {
    const run = githubRunIn(url);
    return run ? [{ url, number: Number(run.number) }] : [];
  });
  const [newest] = onGithub.toSorted((a, b) => b.number - a.number);
  return addresses.find(isCloudflareExecutionLogUrl) ?? newest?.url ?? null;
}

interface RunReading {
  run: ActionsRunStatus | null;
  /** Why nothing is known of the run yet. */
  runError: string | null;
}

/** How the run goes, for as long as somebody watches. What is known stays while a reading fails. */
export function useRunStatus(runUrl: string | null): RunReading {
  const [run, setRun] = useState<ActionsRunStatus | null>(null);
  const [runError, setRunError] = useState<string | null>(null);
  useEffect(() => {
    setRunError(null);
    if (runUrl === null) {
      setRun(null);
      return;
    }
    let isWatched = true;
    const read = async () => {
      const reply = await orRefusal(quillmark.fetchRunStatus(runUrl), '実行状況を取得できませんでした');
      if (!isWatched) return;
      setRunError(reply.ok ? null : reply.error);
      if (!reply.ok) return;
      // A reading that brings nothing new draws nothing.
      setRun((shown) => (JSON.stringify(shown) === JSON.stringify(reply.run) ? shown : reply.run));
    };
    read();
    const timer = setInterval(read, POLL_INTERVAL_VISIBLE_MS);
    return () => {
      isWatched = false;
      clearInterval(timer);
    };
  }, [runUrl]);
  return { run, runError: run ? null : runError };
}

function minutesLabel(minutes: number): string {
  if (minutes < 1) return '1分未満';
  const [hours, rest] = [Math.floor(minutes / 60), minutes % 60];
  return `${hours > 0 ? `${hours}時間` : ''}${rest > 0 ? `${rest}分` : ''}`;
}

interface StepTiming {
  /** With the day, where it was not today. */
  start: string;
  duration: string | null;
}

/** When a step began and how long it took, or takes. Null where nobody tells. */
export function runStepTiming({ startedAt, finishedAt, status }: RunStep, now: number): StepTiming | null {
  const start = new Date(startedAt ?? '');
  if (Number.isNaN(start.getTime())) return null;
  const clock = start.toLocaleTimeString('ja-JP', { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' });
  const isToday = start.toDateString() === new Date(now).toDateString();
  const end = finishedAt ? Date.parse(finishedAt) : now;
  const length = minutesLabel(Math.max(0, Math.round((end - start.getTime()) / MINUTE_MS)));
  return {
    start: isToday ? clock : `${start.getMonth() + 1}/${start.getDate()} ${clock}`,
    duration: finishedAt ? length : status === 'in_progress' ? `経過 ${length}` : null,
  };
}
