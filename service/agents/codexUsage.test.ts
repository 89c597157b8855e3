import { mkdir, mkdtemp, rm, utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { readCodexUsage } from './codexUsage';

let home: string;
beforeEach(async () => {
  home = await mkdtemp(join(tmpdir(), 'codex-'));
  process.env.HOME = home;
});
afterEach(() => rm(home, { recursive: true }));

const payload = (value: object) => `head.${Buffer.from(JSON.stringify(value)).toString('base64url')}.signature`;
const window = (used: unknown) => ({ used_percent: used, window_minutes: 300, resets_at: 1_800_000_000 });
const limits = (used: unknown) => ({ primary: window(used) });

/** A session's log that was written so many minutes ago. */
async function session(minutesAgo: number, ...lines: (object | string)[]) {
  const path = join(home, '.codex/sessions/2026/01', `${minutesAgo}.jsonl`);
  await mkdir(dirname(path), { recursive: true });
  const text = lines.map((line) => (typeof line === 'string' ? line : JSON.stringify(line))).join('\n');
  await writeFile(path, `${text}\n`);
  const time = new Date(Date.UTC(2026, 0, 5, 12) - minutesAgo * 60_000);
  await utimes(path, time, time);
}

test('without logs there is no reading', async () => {
  expect(await readCodexUsage()).toBeNull();
});

test('the last usable line of the newest log that has one counts, and the login says whose it is', async () => {
  await session(1, { type: 'message', text: '"rate_limits"' });
  await session(
    2,
    { rate_limits: limits(10) },
    {
      timestamp: '2026-01-05T11:00:00Z',
      payload: { rate_limits: { ...limits('37.5'), credits: { balance: '4' }, plan_type: 'pro' } },
    },
    { rate_limits: { primary: null } },
    { rate_limits: { primary: { resets_at: 1 } } },
    '{"rate_limits": cut off',
  );
  await session(3, { rate_limits: limits(90) });
  const tokens = { account_id: 'account', id_token: payload({ email: 'a@example.com' }) };
  await writeFile(join(home, '.codex/auth.json'), JSON.stringify({ tokens }));

  expect(await readCodexUsage()).toEqual({
    usedPercent: 37.5,
    windowMinutes: 300,
    resetsAt: 1_800_000_000,
    planType: 'pro',
    limitName: null,
    capturedAt: '2026-01-05T11:00:00Z',
    email: 'a@example.com',
    accountId: 'account',
    creditsBalanceDollars: 4,
  });
});

test('long logs are read from their end, and only the newest six', async () => {
  await session(9, { rate_limits: limits(1) });
  for (const minutesAgo of [1, 2, 3, 4, 5]) await session(minutesAgo, {});
  const filling = 'x'.repeat(400_000);
  await session(6, { rate_limits: limits(5) }, { filling });
  expect(await readCodexUsage()).toBeNull();

  await session(6, { filling }, { rate_limits: limits(5) });
  expect(await readCodexUsage()).toMatchObject({
    usedPercent: 5,
    capturedAt: '2026-01-05T11:54:00.000Z',
    email: null,
    accountId: null,
    creditsBalanceDollars: null,
  });
});
