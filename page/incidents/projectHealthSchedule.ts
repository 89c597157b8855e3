import type { AppSettings } from '#shared/core/settings';
import { useSettingsStore } from '../shell';
import { projectNames } from './projectHealthLoader';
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
function commentWhenDue(): boolean {
  const { settings } = useSettingsStore.getState();
  const { checking, commentSnapshot, lastCommentAttemptAt, generateDailyComment } =
    useProjectHealthCheckStore.getState();
  const isDue = [commentSnapshot?.commentedAt ?? null, lastCommentAttemptAt].every((time) =>
    shouldRunDailyProjectComment(time),
  );
  if (!settings || checking || !isDue) return false;
  generateDailyComment(settings);
  return true;
}

function checkHealth(): void {
  const { settings } = useSettingsStore.getState();
  const { checking, snapshot, refreshHealth } = useProjectHealthCheckStore.getState();
  if (settings && !checking) refreshHealth(settings, snapshot ? 'poll' : 'initial');
}

let timers: ReturnType<typeof setInterval>[] = [];
let unsubscribe = () => {};

function stopTimers(): void {
  for (const timer of timers) clearInterval(timer);
}

function startTimers(): void {
  stopTimers();
  if (!commentWhenDue()) checkHealth();
  timers = [
    setInterval(checkHealth, PROJECT_HEALTH_POLL_MS),
    setInterval(commentWhenDue, PROJECT_COMMENT_SCHEDULER_TICK_MS),
  ];
}

/** All that a check takes from the settings. Another theme is no reason to ask about every project. */
const projectsIn = (settings: AppSettings | null) => settings && projectNames(settings, []).join('\n');

/** Checks the health of all projects every few minutes, and assesses their delivery once a day. */
export const projectHealthSchedule = {
  start(): void {
    const { hydrated, hydrate } = useProjectHealthCheckStore.getState();
    if (!hydrated) hydrate();
    startTimers();
    unsubscribe = useSettingsStore.subscribe(({ settings }, before) => {
      if (projectsIn(settings) !== projectsIn(before.settings)) startTimers();
    });
  },
  stop(): void {
    unsubscribe();
    stopTimers();
  },
};
