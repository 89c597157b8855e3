import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestProfile } from '../../practice/testProfile';
import { readClaudeFableLimit, readClaudeIdentity } from './claudeIdentity';

const { practice, moveHome } = await startTestProfile();

test('an expired login is not used', async () => {
  const folder = join(await moveHome(), '.claude');
  await mkdir(folder);
  const credentials = { claudeAiOauth: { accessToken: 'old', expiresAt: Date.now() - 1 } };
  await writeFile(join(folder, '.credentials.json'), JSON.stringify(credentials));
  expect(await readClaudeIdentity()).toBeNull();
  expect(practice.requests).toEqual([]);
});

const limit = (name: string, percent: unknown, group = 'weekly') => ({
  group,
  percent,
  resets_at: '2026-01-12T00:00:00Z',
  scope: { model: { display_name: name } },
});

test.each([
  [[limit('Claude FABLE 5', 42.26)], 42.3],
  [[limit('Fable', 100.4)], 100],
  [[limit('Fable', -2)], 0],
  [[limit('Fable', '7')], null],
  [[limit('Fable', 1, 'session'), limit('Fable', 2)], 2],
  [[limit('Fable', 1, 'session'), limit('Fable', 3, 'monthly')], 1],
  [[limit('Other', 9), { group: 'weekly', percent: 8, scope: null }, null], null],
])('of the limits %o, the one for Fable is used up by %s', (limits, fablePercent) => {
  expect(readClaudeFableLimit({ limits }).fablePercent).toBe(fablePercent);
});
