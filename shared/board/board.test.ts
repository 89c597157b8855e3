/*
 * Checks the board's rules for ordering states, choosing a new ticket's state and recognising an
 * agent, and the ticket rules for the reporter line and the upload limit. Two small helpers build
 * states and reduce lists to names, so that expectations show only the order.
 */
import { expect, test } from 'vitest';
import { creatableStates, defaultCreateState, isSameAgent, sortStates, type WorkflowState } from './board';
import { buildIssueDescription, MAX_UPLOAD_BYTES, parseReporterName, uploadFileInputSchema } from './issue';

/**
 * The name doubles as the id, and the position is 0 unless a test depends on it.
 */
const state = (name: string, type: string, position = 0): WorkflowState => ({
  id: name,
  name,
  type,
  position,
  color: '#000000',
});
const names = (states: readonly WorkflowState[]) => states.map(({ name }) => name);

test('the standard states stand first in their own order, the others follow by kind and position', () => {
  // The input is out of order on purpose. Plain objects inherit a property called "constructor",
  // so a careless lookup by name would take that state for a standard one.
  const states = [
    state('Duplicate', 'duplicate'),
    state('外部確認', 'someday'),
    state('キャンセル', 'canceled'),
    state('人間検証あり', 'started', 9),
    state('結合テスト実施中', 'started', 4),
    state('テストNG', 'unstarted'),
    state('完了', 'completed'),
    state('実装中', 'unstarted'),
    state('課題発生', 'backlog'),
    state('constructor', 'backlog'),
  ];
  // 実装中 comes second although its type here is unstarted, so the name outweighs the type. Among
  // the started states position 4 precedes 9, and the unknown type someday goes last.
  expect(names(sortStates(states))).toEqual([
    '課題発生',
    '実装中',
    '完了',
    'constructor',
    'テストNG',
    '結合テスト実施中',
    '人間検証あり',
    'キャンセル',
    'Duplicate',
    '外部確認',
  ]);
  expect(names(creatableStates(states))).not.toContain('Duplicate');
});

test('a new ticket starts in the first backlog state, wherever that stands', () => {
  const states = [state('未対応', 'unstarted'), state('アイデア', 'backlog', 2), state('受付', 'backlog', 1)];
  // Position 1 wins over 2, although 受付 stands last in the list. Without a backlog state another
  // one serves, but a duplicate state alone gives undefined.
  expect(defaultCreateState(states)?.name).toBe('受付');
  expect(defaultCreateState([state('対応中', 'started')])?.name).toBe('対応中');
  expect(defaultCreateState([state('重複', 'duplicate')])).toBeUndefined();
});

// A ticket may name its agent by ID or as "agent:" with the name, and either form has to match.
test.each([
  ['agent:pelorin', 'agent:pelorin', true],
  ['7a0e', 'agent:pelorin', true],
  ['7a0e', '7a0e', true],
  ['7a0e', 'agent:fendral', false],
  ['7a0e', null, false],
  ['7a0e', undefined, false],
])('agent %s of pelorin works on a ticket delegated to %s: %s', (agentId, delegateId, same) => {
  expect(isSameAgent('pelorin', agentId, delegateId)).toBe(same);
});

// The line may follow other text, but the closing parenthesis with the origin must stand on the
// same line. Parentheses within the name itself survive.
test.each([
  [buildIssueDescription('佐倉 さぎり', '\n本文\n'), '佐倉 さぎり'],
  [buildIssueDescription('佐倉(営業)', ' '), '佐倉(営業)'],
  ['前書き\n>起票者:  高梨 (Quillmark より登録)', '高梨'],
  ['> 起票者: 高梨(Tavin Corvel より登録)', '高梨'],
  ['> 起票者: 高梨', null],
  ['> 起票者: 高梨\n(Quillmark より登録)', null],
  [null, null],
])('the reporter of %j is %s', (description, name) => {
  expect(parseReporterName(description)).toBe(name);
});

test('a ticket text is the reporter line, an empty line and the trimmed text', () => {
  expect(buildIssueDescription('佐倉', '\n本文\n')).toBe('> 起票者: 佐倉(tavin-dev-ops より登録)\n\n本文');
  // A blank text leaves the reporter line alone, with no empty lines after it.
  expect(buildIssueDescription('佐倉', ' \n')).toBe('> 起票者: 佐倉(tavin-dev-ops より登録)');
});

test.each([
  [0, false],
  [1, true],
  [MAX_UPLOAD_BYTES - 1, true],
  [MAX_UPLOAD_BYTES, true],
  [MAX_UPLOAD_BYTES + 1, false],
])('a file of %d bytes is taken: %s', (size, taken) => {
  // The limit concerns the decoded bytes, not the longer base64 text. One byte and two bytes both
  // encode to four characters, so the length of the text alone cannot tell them apart.
  const data = Buffer.alloc(size, 'x').toString('base64');
  const read = uploadFileInputSchema.safeParse({ filename: 'a.bin', contentType: 'application/octet-stream', data });
  expect(read.success).toBe(taken);
  // An empty file is refused with the same message as one that is too large.
  if (!taken) expect(read.error?.issues[0]?.message).toBe('ファイルは10MB以内にしてください');
});
