/*
 * Checks the log of outside calls from both ends: how a path is normalised, and what real calls of
 * the GitHub client leave in the file. Events are written after the call has returned, so the
 * tests poll the file instead of reading it once.
 */
import { open, readdir, readFile, stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import { expect, test } from 'vitest';
import { startTestProfile } from '../../practice/testProfile';
import { api } from './github';
import { normalizeGithubApiPath, usageLogPath } from './usageLog';

const { practice } = await startTestProfile();
const events = async (path = usageLogPath()) =>
  (await readFile(path, 'utf8'))
    .trimEnd()
    .split('\n')
    .map((line) => JSON.parse(line));

// The hash is 13 × 3 + 1 = 40 hex digits, above the minimum of 32. `r2` stays, since a segment
// must consist of digits entirely. Query names are sorted and listed once, so the second `year`
// disappears.
test.each([
  ['/repos/o/r/actions/runs/123/jobs?per_page=10', '/repos/o/r/actions/runs/:id/jobs?per_page'],
  ['/billing?year=2&month=1&year=3', '/billing?month&year'],
  [`/repos/o/r/commits/${'aB3'.repeat(13)}f`, '/repos/o/r/commits/:id'],
  ['/repos/o/r2/branches/dev', '/repos/o/r2/branches/dev'],
])('%s is recorded as %s', (path, recorded) => {
  expect(normalizeGithubApiPath(path)).toBe(recorded);
});

test('every GitHub call is recorded without its secrets, and a full log makes room', async () => {
  // `many` is not a number, so the limit is recorded as null while the other values stay.
  const headers = { 'x-ratelimit-used': '12', 'x-ratelimit-reset': '1700000000', 'x-ratelimit-limit': 'many' };
  practice.trouble({ match: '/repos/o/r', reply: { status: 403, headers } });
  // Meant for the second call: the first gets the 403, this one gets no reply and is recorded with
  // status 0.
  practice.trouble({ match: '/repos/o/r', drop: 'request' });
  await api('gho_secret', '/repos/o/r?page=7');
  await expect(api('gho_secret', '/repos/o/r')).rejects.toThrow('GitHubに接続できません');

  await expect.poll(() => events()).toHaveLength(2);
  const [refused, unreachable] = await events();
  expect(refused).toMatchObject({
    kind: 'github-api',
    method: 'GET',
    path: '/repos/o/r?page',
    status: 403,
    rate: { used: 12, resetAt: 1_700_000_000, limit: null },
  });
  expect(unreachable).toMatchObject({ status: 0, rate: null });
  expect(await readFile(usageLogPath(), 'utf8')).not.toContain('gho_secret');
  expect((await stat(usageLogPath())).mode & 0o777).toBe(0o600);

  const log = await open(usageLogPath(), 'r+');
  // Truncating to a greater length extends the file, here to exactly the size at which the next
  // write moves it aside.
  await log.truncate(5 * 1024 * 1024);
  await log.close();
  await api('token', '/user');
  // The list must have this one event, so the two earlier ones are no longer in the current file.
  await expect.poll(() => events()).toMatchObject([{ path: '/user' }]);
  // The current log and the one moved to `.1`.
  expect(await readdir(dirname(usageLogPath()))).toHaveLength(2);
});
