/*
 * Checks aggregateUsageDiagnostics with hand-made log lines, without reading or writing a log. The
 * helpers build one line of each known kind, and the lines are passed out of order on purpose,
 * because the aggregation has to sort them itself.
 */
import { expect, test } from 'vitest';
import { aggregateUsageDiagnostics } from './usageDiagnostics';

/**
 * Both resetAt and used must be null for a call without any rate; otherwise remaining is derived
 * from used, so 15 used leaves 4985.
 */
const call = (minute: number, resetAt: number | null, used: number | null, more: object = {}) => ({
  kind: 'github-api',
  at: `2026-03-01T10:${minute}:00.000Z`,
  method: 'GET',
  path: '/user',
  status: 200,
  durationMs: 100,
  rate: resetAt === null && used === null ? null : { limit: 5000, remaining: 5000 - (used ?? 0), used, resetAt },
  ...more,
});
const summaryOf = (...lines: unknown[]) => aggregateUsageDiagnostics(lines);

test('calls count from the last reset of the rate limit, and the rest of its rise came from elsewhere', () => {
  // The latest reset is 2, which leaves the calls of minutes 12, 13 and 14; the one without a rate
  // drops out too. Their count rises from 10 to 15, so 5 were consumed. Two of these are the later
  // local calls, and 3 came from elsewhere.
  const { github } = summaryOf(
    call(14, 2, 15, { durationMs: 201 }),
    call(11, 1, 900),
    call(12, 2, 10),
    'no event',
    call(13, 2, 11, { path: '/repos', status: 404 }),
    call(15, null, null, { status: 0 }),
  );
  expect(github).toMatchObject({
    localRequests: 3,
    rateObservedConsumed: 5,
    unobservedRequests: 3,
    latestRemaining: 4985,
    latestLimit: 5000,
  });
  expect(github.endpoints).toEqual([
    { method: 'GET', path: '/user', count: 2, errors: 0, totalDurationMs: 301, averageDurationMs: 151 },
    { method: 'GET', path: '/repos', count: 1, errors: 1, totalDurationMs: 100, averageDurationMs: 100 },
  ]);
  // A count that falls from 20 to 18 is taken as no use, not as -2.
  expect(summaryOf(call(11, 1, 20), call(12, 1, 18)).github).toMatchObject({
    rateObservedConsumed: 0,
    unobservedRequests: 0,
  });
  expect(summaryOf(call(11, null, null, { status: 0 })).github).toMatchObject({
    localRequests: 1,
    rateObservedConsumed: null,
    endpoints: [{ errors: 1 }],
  });
});

const snapshot = (capturedAt: string, at: string, dollars: Record<string, number>) => ({
  kind: 'cost-snapshot',
  at,
  capturedAt,
  via: 'local',
  items: Object.entries(dollars).map(([key, amount]) => ({ key, label: key, scope: 'service', dollars: amount })),
});

test('costs grow since the snapshot before, or since the month began', () => {
  const first = snapshot('2026-03-30', 'a', { run: 5, vm: 9, disk: 0 });
  const second = snapshot('2026-03-31', 'b', { run: 7, vm: 8, disk: 0, new: 3 });
  const again = snapshot('2026-03-31', 'c', { run: 8, vm: 8, disk: 0, new: 3 });
  // The record written at 'c' replaces the one at 'b' for the same capture. Against the first
  // snapshot run grows by 8 - 5 = 3 and new by 3 - 0 = 3, while vm falls by 1 and is left out.
  const { cost } = summaryOf(second, again, first);
  expect(cost.current.map(({ key, dollars }) => [key, dollars])).toEqual([
    ['run', 8],
    ['vm', 8],
    ['new', 3],
  ]);
  expect(cost.increases.map(({ key, dollars }) => [key, dollars])).toEqual([
    ['run', 3],
    ['new', 3],
  ]);
  // April begins from nothing, so run counts with its full 1 and not as 1 - 7.
  const next = summaryOf(first, second, snapshot('2026-04-01', 'd', { run: 1 })).cost;
  expect(next).toMatchObject({ previousCapturedAt: '2026-03-31', increases: [{ key: 'run', dollars: 1 }] });
});

test('of each automation app the latest limit counts', () => {
  const app = (name: string, observedAt: string, used: number) => ({
    ...{ kind: 'app-rate-limit', at: observedAt, app: name, repo: 'r', limit: 100, used, remaining: 100 - used },
    ...{ resetAt: 1, observedAt },
  });
  // The older reading of app a comes last in the log and still must not replace the newer one.
  expect(summaryOf(app('b', '1', 1), app('a', '3', 3), app('a', '2', 2)).apps).toMatchObject([
    { app: 'a', used: 3 },
    { app: 'b', used: 1 },
  ]);
});
