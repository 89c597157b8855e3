import { Failure } from '../lib/failure';
import { z } from '../lib/schema';
import { targetUrlSchema } from '../tests/records';

/**
 * A ticket test is a ticket that has the project's AI agent test the product. Its definition travels in
 * the ticket's text as one block: a description to read, and a copy in a fence for the console.
 */

const text = (max: number) => z.string().max(max);

/** What forms and drafts hold: well formed, but not necessarily complete. */
export const ticketTestDraftSchema = z.object({
  version: z.literal(1),
  /** Absent in tests written before there were goals: "steps". */
  mode: z.enum(['goal', 'steps']).optional(),
  /** Absent: "test_only". */
  execution: z.enum(['test_only', 'test_and_fix']).optional(),
  /** What is to be confirmed, and what counts as passing. */
  goal: text(2000).optional(),
  kind: z.enum(['display', 'save', 'search', 'permission', 'custom']),
  environment: z.enum(['test', 'development', 'preview']),
  targetUrl: text(2000),
  role: text(100),
  preconditions: text(2000),
  steps: z.array(z.object({ action: text(1000), expected: text(1000) })).max(15),
});
export type TicketTestDraft = z.infer<typeof ticketTestDraftSchema>;

const isGoalTest = (test: Pick<TicketTestDraft, 'mode'>) => test.mode === 'goal';
const isBlank = (value: string | undefined) => !value?.trim();

type Problem = [path: (string | number)[], message: string];

function targetUrlProblems({ targetUrl }: TicketTestDraft): Problem[] {
  const checked = targetUrlSchema.safeParse(targetUrl);
  return checked.success ? [] : [[['targetUrl'], checked.error.issues[0]?.message ?? '']];
}

function goalProblems(test: TicketTestDraft): Problem[] {
  return [
    ...(isBlank(test.goal) ? [[['goal'], '確認したいことを入力してください'] satisfies Problem] : []),
    ...(isBlank(test.targetUrl) ? [] : targetUrlProblems(test)),
  ];
}

function stepsProblems(test: TicketTestDraft): Problem[] {
  const required: [value: string, ...Problem][] = [
    [test.role, ['role'], '利用者の権限を指定してください'],
    [test.preconditions, ['preconditions'], '事前条件を入力してください（不要なら「なし」）'],
    [test.steps.length > 0 ? 'あり' : '', ['steps'], '手順を1件以上入力してください'],
    ...test.steps.flatMap(({ action, expected }, index): typeof required => [
      [action, ['steps', index, 'action'], '操作内容を入力してください'],
      [expected, ['steps', index, 'expected'], '期待結果を入力してください'],
    ]),
  ];
  const missing = required.filter(([value]) => isBlank(value)).map(([, ...problem]) => problem);
  return [...targetUrlProblems(test), ...missing];
}

/** A complete test. Callers show the first problem. */
export const ticketTestSchema = ticketTestDraftSchema.superRefine((test, context) => {
  for (const [path, message] of isGoalTest(test) ? goalProblems(test) : stepsProblems(test)) {
    context.addIssue({ code: 'custom', path, message });
  }
});
export type TicketTest = z.infer<typeof ticketTestSchema>;

/** In the order in which forms offer them. */
export const TEST_KINDS: Readonly<Record<TicketTest['kind'], string>> = {
  display: '表示確認',
  save: '入力・保存',
  search: '検索・絞り込み',
  permission: '権限の確認',
  custom: '自由に作成',
};
export const TEST_ENVIRONMENTS: Readonly<Record<TicketTest['environment'], string>> = {
  test: 'テスト環境',
  development: '開発環境',
  preview: 'プレビュー環境',
};

/** The states that a ticket test passes through besides the usual ones. */
export const TICKET_TEST_STATES = [
  {
    name: 'テスト中',
    type: 'started',
    color: '#0ea5e9',
    description: 'チケットに登録したテストを実行・再実行中',
  },
  {
    name: 'テストNG',
    type: 'unstarted',
    color: '#eb5757',
    description: 'テストでNGを確認。テストのみはここで停止し、修正モードは修正後に再テストする',
  },
] as const;

export const emptyTicketTest = (): TicketTestDraft => ({
  version: 1,
  mode: 'goal',
  execution: 'test_only',
  goal: '',
  kind: 'display',
  environment: 'test',
  targetUrl: '',
  role: '',
  preconditions: '',
  steps: [{ action: '対象画面を開く', expected: '' }],
});

/** How the agent is to act on the outcome. */
const ticketTestExecutionPolicy = ({ execution }: Pick<TicketTest, 'execution'>): string =>
  execution === 'test_and_fix'
    ? 'テストして修正・再テスト：テスト中 → OKなら完了。NGならテストNG → 修正 → テスト中へ戻り、同じ合格条件で再テストする。OKを証跡で確認するまで完了にしない。認証・環境不備や判定不能は不具合と決めつけず、要人間対応で停止する。'
    : 'テストのみ：テスト中 → OKなら完了、NGならテストNGで停止する。ソースコードを修正しない。認証・環境不備や判定不能は要人間対応で停止する。';

const GOAL_TEST_POLICY = [
  '確認したい最終結果だけを合否の基準とする。明示された条件は守り、指定のない金額・明細の値などを追加の合否条件にしない。',
  '必要な画面遷移・操作手順・入力値は、対象アプリの仕様と画面に合わせて補う。金額や明細は整合するテスト用の値を使い、採用した値と操作を結果に記録する。',
  '作成のテストでは、この実行で作成された成果物が保存され、一覧・詳細・出力などで確認できた場合にOKとする。既存の成果物があるだけ、保存ボタンを押しただけではOKにしない。',
  '実際の画面・保存結果などの証跡で最終結果を確認する。確認できない、ログインできない、必要な設定がない場合は未判定とし、成功したと推測しない。',
  '対象は選択したプロジェクトの指定環境のみ。URL未指定時はその環境の登録済みURLを使い、接続先や認証情報を推測しない。実送信・請求・決済・既存データの削除など、目的外の操作は行わない。',
];

/** Keeps what somebody typed from opening a fence or a comment of its own. */
const escaped = (typed: string) =>
  typed.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;').replaceAll('`', '&#96;');

const escapedOr = (typed: string, fallback: string) => escaped(typed.trim()) || fallback;

const goalLines = (test: TicketTest): string[] => [
  '### 確認したいこと・合格条件',
  escapedOr(test.goal ?? '', ''),
  '',
  `- 環境：${TEST_ENVIRONMENTS[test.environment]}`,
  `- 対象URL：${escapedOr(test.targetUrl, '選択プロジェクトの環境設定を使用')}`,
  `- 利用者・権限：${escapedOr(test.role, '環境に設定されたテスト用ユーザー')}`,
  '',
  '### 補足・守ってほしい条件',
  escapedOr(test.preconditions, '指定なし'),
  '',
  '### AIに任せる範囲と判定方法',
  ...GOAL_TEST_POLICY.map((rule) => `- ${rule}`),
];

const stepsLines = (test: TicketTest): string[] => [
  `- 種類：${TEST_KINDS[test.kind]}`,
  `- 環境：${TEST_ENVIRONMENTS[test.environment]}`,
  `- 対象URL：${escaped(test.targetUrl)}`,
  `- 利用者・権限：${escaped(test.role)}`,
  '',
  '### 事前条件',
  escaped(test.preconditions),
  '',
  '### 操作手順と期待結果',
  ...test.steps.flatMap(({ action, expected }, index) => [
    '',
    `${index + 1}. ${escaped(action)}`,
    `   期待結果：${escaped(expected)}`,
  ]),
];

/** The copy for the console, in JSON's own escapes: it can hold neither a fence nor a comment mark. */
function definitionJson(test: TicketTest): string {
  const registered: TicketTest = isGoalTest(test)
    ? { ...test, kind: 'custom', steps: [] }
    : { ...test, goal: undefined };
  return JSON.stringify(registered, null, 2).replaceAll('<', '\\u003c').replaceAll('`', '\\u0060');
}

const START = '<!-- quillmark-test:start -->';
const END = '<!-- quillmark-test:end -->';
const FENCE = '```quillmark-test';

/** The block of a complete test; an incomplete one fails with the validation's problems. */
export function ticketTestMarkdown(input: TicketTestDraft): string {
  const test = ticketTestSchema.parse(input);
  return [
    START,
    '## テスト内容',
    '',
    '### 実行方法',
    ticketTestExecutionPolicy(test),
    '',
    ...(isGoalTest(test) ? goalLines(test) : stepsLines(test)),
    '',
    '<details>',
    '<summary>テスト定義データ</summary>',
    '',
    FENCE,
    definitionJson(test),
    '```',
    '</details>',
    END,
  ].join('\n');
}

/** Puts the test in the place of the block that the text has, or after the text when it has none. */
export function updateTicketTestBody(body: string, test: TicketTestDraft): string {
  const block = ticketTestMarkdown(test);
  const start = body.indexOf(START);
  const end = start < 0 ? -1 : body.indexOf(END, start);
  if (end < 0) return `${body.trim()}\n\n${block}`.trim();
  return body.slice(0, start) + block + body.slice(end + END.length);
}

/** How long the text of a new ticket may be. */
export const BODY_MAX = 10_000;

/** The text of a new ticket, with its test if it has one. */
export function prepareTicketTestBody(body: string, test: TicketTestDraft | null): string {
  const prepared = test ? updateTicketTestBody(body, test) : body;
  if (prepared.length > BODY_MAX) throw new Failure('本文が10,000文字を超えます。手順や補足を短くしてください');
  return prepared;
}

/** Whether a ticket's text presents the ticket as a ticket test, valid or not. */
export const holdsTicketTest = (description: string): boolean => description.includes(FENCE);

/** The test in a ticket's text; none when there is no block, more than one, or one that is not a complete test. */
export function readTicketTest(description: string): TicketTest | null {
  const [block, ...others] = description.matchAll(/```quillmark-test\s*\n([\s\S]*?)\n```/g);
  if (!block?.[1] || others.length > 0) return null;
  try {
    return ticketTestSchema.parse(JSON.parse(block[1]));
  } catch {
    return null;
  }
}
