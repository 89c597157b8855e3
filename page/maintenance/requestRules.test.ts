/*
 * Checks the rules behind maintenance requests as plain functions, with no store, page or service
 * involved. It follows an operation through its forms: drafted in an AI answer, typed as a row,
 * taken back after it was applied, and shown as marked lines of a document. Most expectations
 * compare whole values or exact messages, so a changed wording in the code fails here as well. The
 * tests share only small builders and no state, so their order does not matter.
 */
import { describe, expect, test } from 'vitest';
import type { DataOperation } from '#shared/maintenance/operations';
import { dataMaintenanceRequestSchema } from '#shared/maintenance/requests';
import { documentLines } from './documentLines';
import { buildDraftPrompt, parseDraftAnswer } from './draftRequest';
import { buildOperation, newOperationRow, rowsFromOperations } from './operationRows';
import { requestStepReport } from './requestSteps';
import { buildRestoreOperations, restoreRequestTitle } from './restoreRequest';

/**
 * Text around the block and a blank after the tag are there on purpose, since an answer may have
 * both. A string goes in as it stands, which lets a case hold broken JSON; other content is
 * stringified.
 */
const block = (content: unknown, tag = 'data-maintenance') =>
  `調べました。\n\`\`\`${tag} \n${typeof content === 'string' ? content : JSON.stringify(content)}\n\`\`\`\n以上です。`;
const create = (id: number) => ({ op: 'create', path: `items/${id}`, data: { id } });
const numbers = (count: number) => Array.from({ length: count }, (_, index) => index);

describe('an answer with a draft', () => {
  // Null stands for an answer without a draft block, an error for a block that was found but is of
  // no use. In the second case the closing fence follows the JSON on the same line, so no block is
  // found.
  test.each([
    ['no block', '変更は不要です。', null],
    ['a block that does not end on a line of its own', '```data-maintenance\n{}```', null],
    ['no JSON', block('{title:}'), { error: /^操作案のJSONを読み取れませんでした$/ }],
    [
      'a title that is too long',
      block({ title: 'あ'.repeat(121), operations: [create(1)] }),
      { error: /^操作案の形式が不正です/ },
    ],
    ['nothing settled', block({ operations: [] }), { error: /\(確定した操作が含まれていません\)$/ }],
    [
      'nothing valid',
      block({ operations: [{ op: 'delete', path: 'items' }] }),
      { error: /\(items: ドキュメントのパス/ },
    ],
  ])('gives nothing to take when it holds %s', (_, answer, expected) => {
    const read = parseDraftAnswer(answer);
    if (expected === null) expect(read).toBeNull();
    else expect(read).toEqual({ error: expect.stringMatching(expected.error) });
  });

  test('gives its valid operations, one for each document, and says what is wrong with the others', () => {
    // Seven invalid ones: six bare strings, and an update that names no field to set or remove.
    const invalid = [...numbers(6).map(() => 'x'), { op: 'update', path: 'items/9' }];
    // Nine are offered in all. Both creates are valid but share a path, and their data differs to
    // show that the first one stays. One is kept and 8 are skipped.
    const operations = [...invalid, create(1), { ...create(1), data: {} }];
    // The json block comes first and is valid, yet the block with the draft's own tag must win.
    const answer = `${block({ operations: [create(5)] }, 'json')}\n${block({ operations })}`;
    const draft = parseDraftAnswer(answer);
    expect(draft).toMatchObject({ title: 'AIの操作案', summary: '', operations: [create(1)], skipped: 8 });
    // All seven invalid operations have a reason, but the list is cut to five.
    expect(draft).toHaveProperty('skippedReasons.length', 5);
    // A bare string has no path to be named by, so its position counted from one stands in.
    expect(draft).toHaveProperty('skippedReasons.0', expect.stringMatching(/^#1: ./));

    // All 60 are valid and have paths of their own, so the ten beyond the limit are skipped
    // without a reason. This is also the case where a json block serves because no other is there.
    const many = parseDraftAnswer(block({ title: ' 題名 ', operations: numbers(60).map(create) }, 'json'));
    expect(many).toMatchObject({ title: '題名', skipped: 10, skippedReasons: [] });
    expect(many).toHaveProperty('operations.length', 50);
  });

  test('is asked for in a form that can be taken', () => {
    const prompt = buildDraftPrompt({ teamName: 'TavinHR', environment: 'production', instruction: '直して' });
    expect(prompt).toMatch(/^【データ保守の操作案作成】対象: TavinHR \/ 本番環境\n/);
    expect(prompt).toMatch(/【利用者の依頼】\n直して$/);
    // Fills the sample block of the prompt with a real operation and reads the prompt as if it
    // were an answer. This ties the tag and the keys that the AI is told to use to what the parser
    // accepts.
    const filledIn = prompt.replace('[...]', JSON.stringify([create(1)]));
    expect(parseDraftAnswer(filledIn)).toMatchObject({ title: '短い題名', operations: [create(1)] });
  });
});

describe('an operation as it is typed', () => {
  // The default path has blanks around it while the expected one has none, so the cases that use
  // it also check the trimming.
  const build = (op: DataOperation['op'], payloadText: string, path = ' items/1 ') =>
    buildOperation(newOperationRow({ op, path, payloadText }));

  test.each<[DataOperation['op'], string, Partial<DataOperation>]>([
    ['update', '{"name":"花"}', { fields: { name: '花' }, removeFields: [] }],
    ['update', '{"removeFields":["a.b"]}', { fields: {}, removeFields: ['a.b'] }],
    ['create', ' ', { data: {} }],
    ['delete', '{"left": "over"', {}],
  ])('%s of %s is built', (op, payload, expected) => {
    // An update takes a bare object as its fields, but one with a removeFields key as the whole
    // change. The JSON of the delete is broken and still does no harm, because a delete never
    // reads its payload.
    expect(build(op, payload)).toEqual({ operation: { op, path: 'items/1', ...expected } });
  });

  test.each<[DataOperation['op'], string, string, string]>([
    ['update', 'items/1', '', 'items/1: 更新するフィールドか削除するフィールドを1つ以上指定してください'],
    ['replace', ' ', '{', '(パス未入力): JSONを読み取れません'],
    ['replace', 'items', '{}', 'items: ドキュメントのパス(コレクション/ID の偶数段)を指定してください'],
    ['delete', 'items', '', 'ドキュメントのパス(コレクション/ID の偶数段)を指定してください'],
  ])('%s of "%s" with "%s" is refused', (op, path, payload, error) => {
    expect(build(op, payload, path)).toEqual({ error });
  });

  test('keeps whole numbers that JavaScript would round', () => {
    // The id lies beyond 9007199254740991, the largest integer that a number holds safely, so it
    // has to become a tagged string. The same digits inside quotes stay text, 1e20 stays a number,
    // and the last value sits exactly on the negative limit.
    const payload =
      '{"id": 12345678901234567891, "text": "12345678901234567891", "size": 1e20, "safe": -9007199254740991}';
    expect(build('create', payload)).toHaveProperty('operation.data', {
      id: { $type: 'integer', value: '12345678901234567891' },
      text: '12345678901234567891',
      size: 1e20,
      safe: -9007199254740991,
    });
  });

  test('comes back the same from the rows that show it', () => {
    const operations: DataOperation[] = [
      { op: 'create', path: 'items/1', data: { at: { $type: 'timestamp', value: '2026-01-01T00:00:00.000Z' } } },
      { op: 'update', path: 'items/2', fields: { 'a.b': [1, null] }, removeFields: ['c'] },
      { op: 'delete', path: 'items/3' },
    ];
    const rows = rowsFromOperations(operations);
    // Each operation goes to text and back through the parser, so the tagged timestamp, the dotted
    // field name and the null must all survive.
    expect(rows.map(buildOperation)).toEqual(operations.map((operation) => ({ operation })));
    expect(new Set(rows.map(({ key }) => key)).size).toBe(3);
  });
});

test('a request is taken back by operations that bring each document to what its preview found', () => {
  // What the preview found decides how a document is restored: this one existed with data, the
  // next one did not exist.
  const known = { exists: true, data: { name: '前' }, updateTime: null };
  const missing = { exists: false, data: null, updateTime: null };
  const entry = (op: DataOperation['op'], path: string, before: typeof known | typeof missing) => ({
    op,
    path,
    before,
    after: null,
  });
  const time = '2026-01-05T00:03:07.000Z';
  const request = dataMaintenanceRequestSchema.parse({
    id: '1',
    projectKey: 'pelorin',
    environment: 'dev',
    title: '題'.repeat(110),
    issueId: 'ticket',
    issueIdentifier: 'PEL-9',
    requestedBy: 'user',
    requestedByName: '佐倉さぎり',
    operations: [],
    preview: {
      generatedAt: time,
      applicable: true,
      entries: [
        entry('create', 'items/new', missing),
        entry('update', 'items/changed', known),
        entry('delete', 'items/gone', known),
        entry('delete', 'items/never', missing),
        entry('replace', 'items/unknown', { ...missing, exists: true }),
      ],
    },
    status: 'applied',
    appliedAt: time,
    appliedBy: null,
    appliedByName: null,
    result: null,
    error: null,
    rollback: null,
    createdAt: time,
    updatedAt: time,
  });
  // Five entries give three operations. What was created is deleted, what was changed gets its old
  // data back, and what was deleted is created again. The delete of a missing document has nothing
  // to undo, and the last entry existed but has no data to put back.
  expect(buildRestoreOperations(request)).toEqual([
    { op: 'delete', path: 'items/new' },
    { op: 'replace', path: 'items/changed', data: { name: '前' } },
    { op: 'create', path: 'items/gone', data: { name: '前' } },
  ]);
  // The title of 110 characters would come to 127 with the 4 in front and the 13 behind, so it has
  // to be shortened to 120.
  expect(restoreRequestTitle(request)).toHaveLength(120);
  expect(restoreRequestTitle({ ...request, title: '花' })).toBe('【復元】花(PEL-9 の適用前へ)');
});

test('a request that was not taken back is not told as if it were', () => {
  const error = '適用後に変更されています';
  // The status is still applied after a rollback, so the step counts as failed and the error is
  // its text.
  expect(requestStepReport('rollback', { status: 'applied', error })).toEqual({ isFailed: true, text: error });
});

test('a document is shown as its JSON, with the lines marked that its other side lacks', () => {
  // The two sides order their fields differently, also inside place, so a comparison by position
  // would mark far too much. The empty object and the nested list cover the one-line and the deep
  // forms.
  const before = { name: '花', tags: ['a', 'b'], place: { row: 1, shelf: 2 }, none: {}, gone: [{ deep: true }] };
  const after = { place: { shelf: 3, row: 1 }, tags: ['a', 'b', 'c'], name: '花', none: {} };
  const changed = (lines: ReturnType<typeof documentLines>) =>
    lines.filter((line) => line.changed).map(({ text }) => text.trim());
  const [left, right] = [documentLines(before, after), documentLines(after, before)];
  // The lines must join to exactly what JSON.stringify gives with an indent of two, commas
  // included.
  expect(left.map(({ text }) => text).join('\n')).toBe(JSON.stringify(before, null, 2));
  // Nothing on the other side matches gone, so its brackets are marked along with its content. The
  // place braces are not, because both sides have an object there and only shelf differs.
  expect(changed(left)).toEqual(['"shelf": 2', '"gone": [', '{', '"deep": true', '}', ']']);
  // Commas are added after the comparison: "b" is followed by one only on this side and is still
  // not marked.
  expect(changed(right)).toEqual(['"shelf": 3,', '"c"']);
});
