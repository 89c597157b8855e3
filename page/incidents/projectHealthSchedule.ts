import type { AppSettings } from '#shared/core/settings';
import { useSettingsStore } from '../shell';
import { useProjectHealthCheckStore } from './projectHealthStore';

const PROJECT_HEALTH_POLL_MS = 300_000;
const PROJECT_COMMENT_SCHEDULER_TICK_MS = 60_000;
/** In the morning, before people plan their day. */
const DAILY_PROJECT_COMMENT_HOUR = 8;

const dailyBoundary = (now: Date): Date => new Date(new Date(now).setHours(DAILY_PROJECT_COMMENT_HOUR, 0, 0, 0));

/** Whether today's assessment is due, given the time of the last one. */
export function shouldRunDailyProjectComment(lastAt: string | null, now = new Date()): boolean {
  const boundary = dailyBoundary(now);
  const isDone = Date.parse(lastAt ?? '') >= boundary.getTime();
  return now >= boundary && !isDone;
}

/** True when it started a check. */
function commentWhenDue(settings: AppSettings): boolean {
  const { checking, commentSnapshot, lastCommentAttemptAt, generateDailyComment } =
    useProjectHealthCheckStore.getState();
  const isDue = [commentSnapshot?.commentedAt ?? null, lastCommentAttemptAt].every((time) =>
    shouldRunDailyProjectComment(time),
  );
  if (checking || !isDue) return false;
  generateDailyComment(settings);
  return true;
}

function checkHealth(settings: AppSettings): void {
  const { checking, snapshot, refreshHealth } = useProjectHealthCheckStore.getState();
  if (!checking) refreshHealth(settings, snapshot ? 'poll' : 'initial');
}

let timers: ReturnType<typeof setInterval>[] = [];
let unsubscribe = () => {};

function stopTimers(): void {
  for (const timer of timers) clearInterval(timer);
  timers = [];
}

function schedule(settings: AppSettings | null): void {
  stopTimers();
  if (!settings) return;
  if (!commentWhenDue(settings)) checkHealth(settings);
  timers = [
    setInterval(checkHealth, PROJECT_HEALTH_POLL_MS, settings),
    setInterval(commentWhenDue, PROJECT_COMMENT_SCHEDULER_TICK_MS, settings),
  ];
}

/** Checks the health of all projects every few minutes, and assesses their delivery once a day. */
export const projectHealthSchedule = {
  start(): void {
    const { hydrated, hydrate } = useProjectHealthCheckStore.getState();
    if (!hydrated) hydrate();
    schedule(useSettingsStore.getState().settings);
    unsubscribe = useSettingsStore.subscribe(({ settings }, before) => {
      if (settings !== before.settings) schedule(settings);
    });
  },
  stop(): void {
    unsubscribe();
    stopTimers();
  },
};
