/*
 * Pins the input rules of three schemas by parsing small literals: which spec path a unit keeps,
 * which pool a machine falls into, and which message a refused campaign start shows first. Each
 * test spreads its variation over a valid base, so only the varied fields can cause the outcome.
 */
import { expect, test } from 'vitest';
import { startIntegrationCampaignInputSchema } from './campaigns';
import { integrationVmSchema } from './fleet';
import { testUnitSchema } from './records';

test('a spec in several files is named by its folder, unless a document is named too', () => {
  const unit = { id: 'orders', name: '受注', executor: 'llm' };
  const read = (spec: object) => testUnitSchema.parse({ ...unit, ...spec });
  expect(read({ specDir: 'docs/spec' })).toMatchObject({ specDoc: 'docs/spec', enabled: false, caseCount: null });
  // The match above ignores extra keys, so the removal of the folder field needs its own check.
  expect(read({ specDir: 'docs/spec' })).not.toHaveProperty('specDir');
  expect(read({ specDir: 'docs/spec', specDoc: 'docs/a.md' }).specDoc).toBe('docs/a.md');
});

// The fallback covers a missing pool as well as an unknown one.
test('a machine of a pool that is not known yet counts as one for tests', () => {
  const machine = { id: 1, name: 'runner-1', number: 1, os: 'Linux', state: 'idle', labels: [], job: null };
  expect(
    [{ pool: 'gpu' }, {}, { pool: 'deploy' }].map((pool) => integrationVmSchema.parse({ ...machine, ...pool }).pool),
  ).toEqual(['integration', 'integration', 'deploy']);
});

/**
 * Joined by commas these make 60,189 characters, just over the limit of 60,000. Halved, they make
 * 30,039 and 30,149, which pass singly but reach 61,089 once each selector gains its
 * three-character verdict prefix.
 */
const longCases = Array.from({ length: 300 }, (_, index) => `orders:${index}${'x'.repeat(190)}`);

test.each<[string, object, string | null]>([
  ['a plain start', { judgedOkCases: ['orders:3-1'], judgedNgCases: ['orders:3-2'] }, null],
  ['an address without encryption', { targetUrl: 'http://dev.example/' }, 'HTTPSの検証環境を指定してください'],
  ['a unit in capitals', { units: ['Orders'] }, 'テストユニットIDの形式が不正です'],
  ['a case with a comma', { judgedCases: ['orders:3,1'] }, 'ケースIDの形式が不正です'],
  [
    'a case that is both ok and not',
    { judgedOkCases: ['orders:3-1'], judgedNgCases: ['orders:3-1'] },
    'OK/NG判定が競合しています: orders:3-1',
  ],
  [
    'too long a list',
    { judgedNgCases: [...longCases, 'orders:y'] },
    '判定済みケースがGitHub Actionsの入力上限を超えています',
  ],
  [
    'two lists that are too long together',
    { judgedOkCases: longCases.slice(0, 150), judgedNgCases: longCases.slice(150) },
    '型付き判定済みケースがGitHub Actionsの入力上限を超えています',
  ],
])('a campaign start with %s', (_name, fields, problem) => {
  const read = startIntegrationCampaignInputSchema.safeParse({
    targetUrl: 'https://dev.example/',
    units: ['orders'],
    ...fields,
  });
  // An overlong list also breaks the combined limit, so the order of the checks decides which
  // message comes first.
  expect(read.error?.issues[0]?.message ?? null).toBe(problem);
});
