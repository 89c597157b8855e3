/*
 * Covers three helpers with plain values and no page: the choice of the run address, the wording
 * of a step's times, and the file that keeps coming back in reviews. The time is passed in as a
 * fixed now, so the expected labels do not shift with the clock.
 */
import { expect, test } from 'vitest';
import { PLATFORM_ORIGIN } from '#shared/core/platform';
import { detectRecurringFinding } from './recurringFinding';
import { findLatestExecutionUrl, runStepTiming } from './runs';

const github = (number: number) => `https://github.com/tavinlab/pelorin/actions/runs/${number}/job/1`;
const log = `${PLATFORM_ORIGIN}/api/issues/a-1/execution-log?signature=`;

// Run numbers compare as numbers; as text, 99 would beat 100. A log address without its signature
// or over plain http does not count, which leaves run 7.
test.each([
  [[github(99), github(100)], github(100)],
  [[github(100), log], log],
  [[github(7), log.replace('?signature=', ''), log.replace('https:', 'http:')], github(7)],
  [['https://example.com/'], null],
])('of %j the run is %s', (urls, found) => {
  expect(findLatestExecutionUrl(urls.map((url) => ({ url })))).toBe(found);
});

/**
 * Built from local parts because runStepTiming also formats in local time.
 */
const now = new Date(2026, 0, 10, 12, 0).getTime();
const before = (seconds: number) => new Date(now - seconds * 1000).toISOString();
const step = { name: '実装', status: 'in_progress', conclusion: null };

// Minutes are rounded: 29 s is 0.48 and becomes 0, 30 s is 0.5 and becomes 1. An end 90 s before
// the start would be negative and is raised to 0.
test.each([
  [{ startedAt: before(29) }, { start: '11:59', duration: '経過 1分未満' }],
  [{ startedAt: before(30) }, { start: '11:59', duration: '経過 1分' }],
  [
    { startedAt: before(3660), finishedAt: before(0) },
    { start: '10:59', duration: '1時間1分' },
  ],
  [
    { startedAt: before(3600), finishedAt: before(0) },
    { start: '11:00', duration: '1時間' },
  ],
  [
    { startedAt: before(0), finishedAt: before(90) },
    { start: '12:00', duration: '1分未満' },
  ],
  [
    { startedAt: before(86_400), status: 'queued' },
    { start: '1/9 12:00', duration: null },
  ],
  [{}, null],
])('the step with %j shows %j', (fields, timing) => {
  expect(runStepTiming({ ...step, ...fields }, now)).toEqual(timing);
});

const review = (text: string) => `レビュー結果: ${text}`;
const workflow = '.github/workflows/deploy.yml';

// A file counts once per review, and texts without the review wording do not count. In the last
// row the workflow wins with 2 rounds although src/a.ts has 3.
test.each([
  [[review('src/a.ts と src/a.ts')], null],
  [['src/a.ts', 'src/a.ts', review('src/a.ts')], null],
  [[review('src/a.ts'), `レビュー指摘 ${review('`src/a.ts`')}`], { kind: 'general', rounds: 2, file: 'src/a.ts' }],
  [
    [review(`src/a.ts ${workflow}`), review(`src/a.ts ${workflow}`), review('src/a.ts')],
    { kind: 'workflow', rounds: 2, file: workflow },
  ],
])('the reviews %j recur as %j', (bodies, finding) => {
  expect(detectRecurringFinding(bodies.map((body) => ({ body })))).toEqual(finding);
});
