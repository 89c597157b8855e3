/*
 * Runs the cost reading from the account list to the priced rows, with a small shell script
 * installed as gcloud and prepared replies to the HTTP requests. The script logs its arguments to
 * a file and practice.requests holds the web requests, so the tests can check which accounts were
 * asked and how often. Both logs outlive a single test, so counts are taken from a filtered part
 * or as a difference.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { startTestProfile } from '../../practice/testProfile';
import { parseGcloudJson, runGcloud } from './gcloud';
import { fetchAllGcpCosts, orderGcpAccounts } from './gcpCosts';
import { fetchMetricSum } from './monitoring';

const { folder, practice, installProgram } = await startTestProfile();

const OWNER = 'owner@pelorin-dev.iam.gserviceaccount.com';
/**
 * The last name has a space and a semicolon, which isAccountName refuses. No token is minted for
 * it, so at most two of the three accounts reach the web.
 */
const accounts = [
  { account: 'a@tavinlab.example', status: 'ACTIVE' },
  { account: OWNER, status: '' },
  { account: 'b; touch /tmp/x', status: '' },
];
/** Two gibibytes of images; every account's token names it. */
beforeEach(() =>
  installProgram(
    'gcloud',
    `echo "$*" >> '${folder}/commands'
    case "$*" in
      "auth list"*) echo 'Updates are available.'; echo '${JSON.stringify(accounts)}' ;;
      "auth print-access-token"*) echo "token-of-$3" ;;
      "artifacts"*) echo '[{"sizeBytes": "1073741824"}, {"sizeBytes": 1073741824}, {"sizeBytes": "?"}]' ;;
    esac`,
  ),
);
/**
 * One line for each run of the tool, with its arguments joined by spaces.
 */
const commands = async () => (await readFile(join(folder, 'commands'), 'utf8')).trim().split('\n');
const queries = () => practice.requests.filter(({ host }) => host === 'monitoring.googleapis.com');
const now = new Date('2026-03-11T00:00:00Z');

test('a project is read with the first account that may, which comes first the next time', async () => {
  // Refuses the first question of the project's own service account, which ranks ahead of the
  // active login.
  practice.trouble({ match: /pelorin-dev.*read_count/, reply: { status: 403 } });
  const [dev, odd] = await fetchAllGcpCosts(['pelorin-dev', 'Pelorin'], now);
  // Text and number give one GiB each, and the size "?" counts as 0, so the sum is 2.
  expect(dev).toMatchObject({ projectId: 'pelorin-dev', ok: true, error: null, usage: { artifactStorageGib: 2 } });
  // The capital letter fails isProjectId, so the storage stays 0 without a run of the tool, while
  // the metrics are still read.
  expect(odd).toMatchObject({ ok: true, usage: { artifactStorageGib: 0 } });
  const tokens = queries().flatMap(({ url, headers }) => (url.includes('pelorin-dev') ? headers.authorization : []));
  expect(tokens.slice(0, 2)).toEqual([
    `Bearer token-of---account=${OWNER}`,
    'Bearer token-of---account=a@tavinlab.example',
  ]);
  // One question alone, and nine more after it.
  expect(tokens).toHaveLength(1 + 9);

  const remembered = JSON.parse(await readFile(join(folder, 'gcp-accounts.json'), 'utf8'));
  expect(remembered.accounts['pelorin-dev']).toBe('a@tavinlab.example');
  // Both projects use the active account, yet its token is printed once, because they share a
  // minter. The order of the runs may vary, hence the sorting.
  const printed = (await commands()).filter((line) => line.includes('print-access-token'));
  expect(printed.toSorted()).toEqual([
    'auth print-access-token --account=a@tavinlab.example',
    `auth print-access-token --account=${OWNER}`,
  ]);
});

test('accounts are tried by how likely they are let in', () => {
  const known = ['x', 'y', 'z', OWNER].map((account) => ({ account, active: account === 'z' }));
  expect(orderGcpAccounts(known, 'pelorin-dev', 'y')).toEqual(['y', OWNER, 'z', 'x']);
  // The service account of pelorin-dev does not belong to pelorin, so it ranks with the rest, and
  // equals keep the order of the list.
  expect(orderGcpAccounts(known, 'pelorin', null)).toEqual(['z', 'x', 'y', OWNER]);
});

const disabled = JSON.stringify({ error: { details: [{ '@type': 'help' }, { reason: 'SERVICE_DISABLED' }] } });
// The number is how many accounts are asked: 1 where another account would not help, 2 where it
// might have access.
test.each([
  [403, disabled, 1, 'Cloud Monitoring APIが無効です(プロジェクト qtm で有効化が必要です)'],
  [500, '<html>', 1, 'Cloud Monitoring APIエラー(HTTP 500)'],
  [401, '{}', 2, 'gcloudの認証が失効しています(ターミナルで gcloud auth login を実行してください)'],
  [404, '{}', 2, 'プロジェクト qtm の閲覧権限がありません'],
])('after a %i %s, %i accounts have been tried', async (status, body, tried, error) => {
  const before = queries().length;
  // Enough repeats for each account to meet the same reply.
  const end = practice.trouble({ match: '/projects/qtm/', times: 99, reply: { status }, body });
  const [row] = await fetchAllGcpCosts(['qtm'], now);
  expect(row).toMatchObject({ ok: false, usage: null, estimatedDollars: null });
  expect(row?.error).toContain(error);
  end();
  expect(queries().length - before).toBe(tried);
});

test('a counter is summed over the whole month, whatever form its values have', async () => {
  const points = [{ value: { int64Value: '12' } }, { value: { doubleValue: 0.5 } }, { value: {} }, {}];
  const body = JSON.stringify({ timeSeries: [{ points }, { metric: {} }, { points: points.slice(0, 1) }] });
  practice.trouble({ match: '/timeSeries', reply: { status: 200 }, body });
  // The first series gives 12 + 0.5, the one without points nothing and the last 12, which makes
  // 24.5. Thirty seconds into the month the period is still 60s.
  expect(await fetchMetricSum('t', 'qtm', 'a/b', new Date('2026-03-01T00:00:30Z'))).toBe(24.5);
  const { searchParams } = new URL(queries().at(-1)?.url ?? '', 'http://host');
  expect(Object.fromEntries(searchParams)).toMatchObject({
    filter: 'metric.type="a/b"',
    'interval.startTime': '2026-03-01T00:00:00.000Z',
    'aggregation.alignmentPeriod': '60s',
  });
});

test('a tool that is missing, fails or hangs says nothing', async () => {
  expect(parseGcloudJson('none')).toBeUndefined();
  // The output is valid JSON, but the exit code decides.
  await installProgram('gcloud', 'echo []; exit 1');
  expect(await runGcloud([])).toBeNull();
  // What the tool starts would keep its output open.
  await installProgram('gcloud', 'sleep 30 & wait');
  expect(await runGcloud([], 200)).toBeNull();
});
