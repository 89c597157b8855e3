/*
 * Calls the cost handlers by their channel names and checks what they return, what they keep in
 * the profile folder and what they send to the platform. Three things are covered: the cost
 * snapshot, its daily history and the team's list of fixed monthly costs. The tests share one
 * profile and run in order. The first needs it without settings or tokens, and the second adds the
 * tokens to the settings that the first has saved.
 */
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { CostHistoryEntry } from '#shared/costs/costHistory';
import { call, startTestProfile } from '../../practice/testProfile';
import { loadSettings, saveApiKey, saveGhToken, saveSettings } from '../core';
import { appendCostHistory, loadCostHistory } from './costHistory';
import { registerCostHandlers } from './handlers';

const { folder, practice } = await startTestProfile();
registerCostHandlers();
const settings = {
  version: 1,
  userName: '佐倉さぎり',
  themeId: 'light',
  onboardingCompleted: true,
  gcpCostProjects: ['qtm-dev'],
};
/**
 * Matches a part of "METHOD url", so the start of a path is enough.
 */
const sent = (line: string) => practice.requests.filter(({ method, url }) => `${method} ${url}`.includes(line));

test('nothing is kept or shared of a snapshot that no source has told anything for', async () => {
  expect(await call('cost:snapshot')).toEqual({ ok: false, error: '設定が未完了です' });
  // With settings in place the call gets as far as the sources, and the error then names each
  // one's reason.
  await saveSettings(settings);
  const gcloud = 'gcloud CLIにログインしていません(ターミナルで gcloud auth login を実行してください)';
  expect(await call('cost:snapshot')).toEqual({
    ok: false,
    error: `GitHub: GitHubトークンが未設定です / GCP: ${gcloud} / Cloudflare: トークンが未設定です`,
  });
  expect(await call('cost:history')).toEqual({ ok: true, entries: [] });
  expect(sent('cost-snapshot')).toEqual([]);
});

test('a snapshot tells what could be read, becomes the entry of its day and is shared', async () => {
  await saveGhToken('ghp_stored');
  await saveApiKey(practice.logins[0]?.token ?? '');
  // All four add up to 10 and the three of actions to 7. The last one has no repository, so it
  // counts in both sums but is missing from actionsByRepo, which adds up to 5.
  const usageItems = [
    { product: 'copilot', netAmount: 3 },
    { product: 'actions', netAmount: 1, repositoryName: 'a' },
    { product: 'actions', netAmount: 4, repositoryName: 'b' },
    { product: 'actions', netAmount: 2 },
  ];
  practice.trouble({ match: '/billing/usage', body: JSON.stringify({ usageItems }) });
  practice.trouble({ match: '/api/costs/cloudflare', reply: { status: 200, error: '集計中です' } });
  // The snapshot must still reach the caller when sharing it fails.
  practice.trouble({ match: 'PUT /api/quillmark/cost-snapshot', drop: 'request' });
  const { snapshot } = await call('cost:snapshot');
  expect(snapshot).toMatchObject({
    github: {
      totalDollars: 10,
      actionsDollars: 7,
      budgetDollars: 400,
      byProduct: [
        { product: 'actions', dollars: 7 },
        { product: 'copilot', dollars: 3 },
      ],
      actionsByRepo: [
        { repositoryName: 'b', dollars: 4 },
        { repositoryName: 'a', dollars: 1 },
      ],
    },
    cloudflare: null,
    cloudflareError: '集計中です',
    gcpProjects: [{ projectId: 'qtm-dev', ok: false }],
  });
  const date = snapshot.capturedAt.slice(0, 10);
  // The only Google Cloud project could not be read, so its dollars are null and the total is
  // GitHub's 10 alone.
  expect(await loadCostHistory()).toEqual([{ date, githubDollars: 10, gcpDollars: null, totalDollars: 10 }]);

  // An answer that claims success but carries no data is reported as invalid, not as zero cost.
  practice.trouble({ match: '/api/costs/cloudflare', body: '{"ok":true}' });
  expect(await call('cost:snapshot')).toMatchObject({
    snapshot: { cloudflareError: 'Cloudflare費用APIの応答が不正です（HTTP 200）' },
  });
  const last = await call('cost:snapshot');
  expect(last.snapshot.cloudflare?.accountName).toBe('タヴィン開発基盤');
  expect(sent('PUT /api/quillmark/cost-snapshot').at(-1)?.body).toEqual(last.snapshot);
  // Three snapshots were taken, and each replaced the entry of the same day.
  expect(await loadCostHistory()).toHaveLength(1);

  const { cost } = await call('diagnostics:usageSummary');
  expect(cost.latestCapturedAt).toBe(last.snapshot.capturedAt);
  expect(cost.current.map(({ key }) => key)).toContain('github:repo:pelorin');
});

test('the history keeps the latest ninety days, and what it cannot read', async () => {
  const path = join(folder, 'cost-history.json');
  // A version that the reader does not accept. The content must be moved aside, not overwritten by
  // the first new entry.
  await writeFile(path, '{"version":2}');
  const entry = (day: number): CostHistoryEntry => ({
    date: new Date(Date.UTC(2026, 0, day)).toISOString().slice(0, 10),
    githubDollars: day,
    gcpDollars: null,
    totalDollars: day,
  });
  // Ninety-one days, the latest first, so the history has to sort them itself.
  const days = Array.from({ length: 91 }, (_, index) => entry(91 - index));
  // Appended all at once: if two appends read the same old file, one of the days would be missing
  // below.
  await Promise.all(days.map(appendCostHistory));
  const kept = await loadCostHistory();
  expect(kept).toHaveLength(90);
  // Day 1 is the one too many. Day 91 of 2026 is 1 April, after 31 + 28 + 31 days.
  expect([kept[0]?.date, kept.at(-1)?.date]).toEqual(['2026-01-02', '2026-04-01']);
  expect(await readFile(`${path}.unreadable`, 'utf8')).toBe('{"version":2}');
});

const shared = 'GET /api/quillmark/fixed-monthly-costs';
/**
 * Success with null data means that the team has no list yet, which differs from a list without
 * entries.
 */
const nothingShared = { match: shared, body: '{"ok":true,"data":null,"error":null}' };

test("the team's list replaces this computer's copy, and is made from it where there is none", async () => {
  practice.trouble(nothingShared);
  // Neither side has costs, so the empty local list is returned and nothing is sent.
  expect(await call('cost:fixed-monthly:get')).toMatchObject({ ok: true, source: 'local', shared: { costs: [] } });
  expect(sent('PUT /api/quillmark/fixed')).toEqual([]);

  expect(await call('cost:fixed-monthly:get')).toMatchObject({ ok: true, source: 'shared' });
  // The three entries come from the platform's list and have been copied into the settings.
  expect((await loadSettings())?.fixedMonthlyCosts).toHaveLength(3);

  const own = [{ label: 'Claude Max', dollars: 100 }];
  await saveSettings({ ...settings, fixedMonthlyCosts: own });
  practice.trouble(nothingShared);
  // Now this computer has a list and the platform none, so the local one is uploaded under the
  // user's name.
  expect(await call('cost:fixed-monthly:get')).toMatchObject({ source: 'migrated', shared: { costs: own } });
  expect(sent('PUT /api/quillmark/fixed').at(-1)?.body).toMatchObject({ costs: own, updatedBy: '佐倉さぎり' });
});

test('a saved list undoes nothing that was changed meanwhile, and is not undone by an older read', async () => {
  // A blank label is refused while the input is parsed, before the save joins the queue.
  expect(await call('cost:fixed-monthly:save', [{ label: ' ', dollars: 1 }])).toMatchObject({ ok: false });
  // Holds back the answer to the read, so that the save is requested while the read is still under
  // way.
  const letGo = practice.hold(shared);
  const read = call('cost:fixed-monthly:get');
  const saved = call('cost:fixed-monthly:save', [{ label: ' 監視 ', dollars: 0 }]);
  // A null status shows that the request has arrived and is waiting. Changing the settings sooner
  // could come before the read has loaded them.
  await expect.poll(() => sent(shared).at(-1)?.status).toBeNull();
  // The read still holds the settings from before this change. It may write back the costs alone,
  // or the new team name would be lost.
  await saveSettings({ ...settings, teamName: 'FendralTeam' });
  letGo();
  await read;
  // The label is trimmed and zero dollars are allowed. The save ran after the read, so its list is
  // the one that stays.
  expect(await saved).toMatchObject({ source: 'saved', shared: { costs: [{ label: '監視', dollars: 0 }] } });
  expect(await loadSettings()).toMatchObject({
    teamName: 'FendralTeam',
    fixedMonthlyCosts: [{ label: '監視', dollars: 0 }],
  });
});
