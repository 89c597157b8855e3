import { expect, test } from 'vitest';
import { deploymentWith, entryWith, healthWith, projectWith, withErrors } from './fixtures';
import { answerOperationsQuestion, type KnownState, operationsContext } from './operationsAnswers';

const costs = {
  hasData: true,
  period: '2026年1月',
  total: 12.5,
  forecast: 1234.5,
  breakdown: [],
  partial: true,
};
const projects = [
  projectWith({
    id: 'pelorin',
    name: 'PelorinTeam',
    service: withErrors(3),
    deployment: deploymentWith({ activeAction: 'test', history: [entryWith(['devを再デプロイ'])] }),
  }),
  projectWith({
    id: 'pelorin-lab',
    name: 'Pelorin-Lab',
    service: withErrors(0),
    operations: healthWith({}),
    errors: ['デプロイ'],
  }),
];
const known: KnownState = { projects, costs, isStale: false, sourceIssues: [] };
const unread: KnownState = { ...known, projects: [], costs: { ...costs, total: null } };
const problems: KnownState = { ...known, isStale: true, sourceIssues: ['費用の取得に失敗しています。'] };

test.each<[string, KnownState, string | null]>([
  ['本番のエラーの原因は？', known, null],
  ['テストを止めてほしい', known, null],
  ['今日の天気は？', known, null],
  [
    '本番のエラーは？',
    known,
    '取得済みの情報では、PelorinTeamはエラー 3件。Pelorin-Labはエラー検出なし。直近1時間の本番ログが対象です。',
  ],
  ['pelorin-labで障害は？', known, '取得済みの情報では、Pelorin-Labはエラー検出なし。直近1時間の本番ログが対象です。'],
  [
    'pelorinのデプロイは？',
    known,
    '取得済みの情報では、PelorinTeamは、devが成功、testが反映中、stagingが履歴なし、本番が履歴なし。',
  ],
  [
    'stagingと本番のデプロイは？',
    known,
    '取得済みの情報では、PelorinTeamは、stagingが履歴なし、本番が履歴なし。Pelorin-Labは、stagingが未取得、本番が未取得。',
  ],
  [
    '本番の費用は？',
    known,
    '取得済みの情報では、全プロジェクト共通の2026年1月の費用は$12.50、月末見込みは$1,235です。固定費と推計を含みます。一部の費用は未取得です。',
  ],
  [
    'tavin dev opsに異常は？',
    problems,
    '前回取得した情報です。費用の取得に失敗しています。PelorinTeamは自動実行の状態は未確認。Pelorin-Labはデプロイを取得できません。',
  ],
  ['今月の費用は？', unread, '取得済みの情報では、費用は未取得です。'],
  ['デプロイの状況は？', unread, 'デプロイの情報を確認中です。'],
  ['tavin-dev-opsに異常は？', unread, 'tavin-dev-opsの状態はまだ確認できていません。'],
  ['本番のエラーは？', unread, '本番ログを確認中です。'],
])('%s', (question, state, answer) => {
  expect(answerOperationsQuestion(question, state)).toBe(answer);
});

test('an AI is told as much as fits', () => {
  const state = { costs, checkedAt: null, loading: true, error: null, costCapturedAt: undefined, costError: null };
  const told = JSON.parse(operationsContext({ ...state, projects }));
  expect(told.projects[0]).toMatchObject({ production: { label: 'エラー 3件' }, operations: 'unknown' });
  expect(operationsContext({ ...state, projects: Array(99).fill(projects[0]) })).toHaveLength(28_000);
});
