/*
 * Runs the path, value, operation and copy schemas on small inputs and pins both the verdict and
 * the Japanese text that people read. Refusals mostly pass through problemsOf, which turns a
 * failed parse into its messages, so that a table can state the exact texts in order. The copy
 * cases spread one valid base and change what they are about. No state passes from one test to
 * another.
 */
import { describe, expect, it } from 'vitest';
import type { z } from '../lib/schema';
import { createCopyInputSchema, dataCopySchema, listCollectionsInputSchema } from './copies';
import { isCollectionPath, isDocumentPath, jsonValueSchema } from './documents';
import { environmentLabel } from './environments';
import { compactJson, dataOperationsSchema, describeOperation } from './operations';

/**
 * An accepted value gives an empty list, so one table can hold good and bad inputs alike.
 */
const problemsOf = (schema: z.ZodType, value: unknown): string[] =>
  schema.safeParse(value).error?.issues.map((issue) => issue.message) ?? [];

describe('paths', () => {
  // "a/" and 1498 letters make exactly 1500 characters, the longest path allowed; one letter more
  // is neither kind. The same goes for an empty segment: segmentsOf gives null, and the fallbacks
  // 1 and 0 make both answers false.
  it.each([
    ['a', false, true],
    ['a/b', true, false],
    ['a/b/c', false, true],
    ['', false, false],
    ['a//b', false, false],
    ['/a/b', false, false],
    ['a/b/', false, false],
    [`a/${'b'.repeat(1498)}`, true, false],
    [`a/${'b'.repeat(1499)}`, false, false],
  ])('tells documents from collections: %s', (path, document, collection) => {
    expect([isDocumentPath(path), isCollectionPath(path)]).toEqual([document, collection]);
  });
});

describe('values', () => {
  const typeProblem = '特殊型($type)は timestamp / reference / geopoint / bytes / integer の形式で指定してください';

  // Limits such as latitude 90 still count as valid. An object with `type` instead of `$type` is a
  // plain record, so its number passes.
  it.each([
    [{ $type: 'integer', value: '-12' }],
    [{ $type: 'timestamp', value: '2026-03-04T09:00:00+09:00' }],
    [{ $type: 'geopoint', latitude: 90, longitude: -180 }],
    [[{ type: 'integer', value: 12 }, null, { deep: [true, 1.5, 'text'] }]],
  ])('take %j', (value) => {
    expect(jsonValueSchema.parse(value)).toEqual(value);
  });

  // The forms are strict: an integer comes as text, a timestamp needs its offset, and a further
  // field such as `unit` is refused.
  it.each([
    [{ $type: 'integer', value: 12 }],
    [{ $type: 'integer', value: '12', unit: 'yen' }],
    [{ $type: 'timestamp', value: '2026-03-04T09:00:00' }],
    [{ $type: 'geopoint', latitude: 90.5, longitude: 0 }],
    [{ items: [{ price: { $type: 'decimal', value: '1' } }] }],
  ])('name the special forms where one is wrong: %j', (value) => {
    expect(problemsOf(jsonValueSchema, value)).toEqual([typeProblem]);
  });
});

describe('operations', () => {
  const remove = (path: string) => ({ op: 'delete', path });

  it('are told apart by the document, without the blanks around its path', () => {
    expect(dataOperationsSchema.parse([remove(' users/a ')])).toEqual([remove('users/a')]);
    expect(problemsOf(dataOperationsSchema, [remove('users/a'), remove(' users/a ')])).toEqual([
      '同じドキュメントへの操作は1件にまとめてください',
    ]);
  });

  // The 51 paths all differ, so the limit answers and not the rule against repeats.
  it.each([
    [[], '操作を1つ以上追加してください'],
    [Array.from({ length: 51 }, (_, index) => remove(`users/${index}`)), '操作は50件までです'],
    [[remove('users')], 'ドキュメントのパス(コレクション/ID の偶数段)を指定してください'],
    [[{ op: 'update', path: 'users/a' }], '更新するフィールドか削除するフィールドを1つ以上指定してください'],
    [[{ op: 'update', path: 'users/a', fields: { 名前: 1 } }], 'フィールド名はドット区切りの英数字で指定してください'],
    [
      [{ op: 'update', path: 'users/a', removeFields: ['a..b'] }],
      'フィールド名はドット区切りの英数字で指定してください',
    ],
  ])('say what is wrong in their own words (%#)', (operations, problem) => {
    expect(problemsOf(dataOperationsSchema, operations)).toEqual([problem]);
  });

  it('fit into a line', () => {
    // `as const` makes `removeFields` a readonly tuple; the spread below puts a mutable array in
    // its place.
    const update = { op: 'update', path: 'users/a', fields: { 'address.zip': '1' }, removeFields: ['fax'] } as const;
    expect(describeOperation({ ...update, removeFields: ['fax'] })).toBe(
      '一部更新 users/a: address.zip="1", fax を削除',
    );
    expect(describeOperation({ op: 'create', path: 'users/a', data: { a: 1, b: 2 } })).toBe('作成 users/a(2項目)');
    // The quotes count: 58 letters make 60 characters and stay whole, while 59 make 61 and are cut
    // to the opening quote, 56 letters and the ellipsis.
    expect(compactJson('x'.repeat(58))).toHaveLength(60);
    expect(compactJson('x'.repeat(59))).toBe(`"${'x'.repeat(56)}…`);
  });
});

describe('copies', () => {
  const copy = {
    teamName: 'PelorinTeam',
    sourceEnvironment: 'production',
    targetEnvironment: 'dev',
    mode: 'replace',
    collections: ['users'],
    title: 'コピー',
  };
  // `execution` defaults to sync, which a tree copy may not use, so it is named here.
  const tree = { ...copy, scope: 'tree', execution: 'async', collections: ['tavin-ERP-master/v0'] };

  // Messages come in the order in which superRefine adds them, execution before target. That case
  // copies from dev, because production on both sides would add a third message. " users" repeats
  // "users" since paths are trimmed before they are compared.
  it.each([
    [copy, []],
    [tree, []],
    [{ ...tree, includeAuth: true }, []],
    [{ ...copy, includeAuth: true }, ['Auth のコピーは丸ごとコピーのときだけ選べます']],
    [{ ...copy, collections: ['users', ' users'] }, ['同じコレクションが重複しています']],
    [{ ...copy, collections: [] }, ['コピーするコレクションを1つ以上選んでください']],
    [{ ...tree, collections: ['users'] }, ['丸ごとコピーはマスタ配下・トランザクション配下だけ指定できます']],
    [
      { ...tree, sourceEnvironment: 'dev', targetEnvironment: 'production', execution: 'sync' },
      ['丸ごとコピーは一括で実行してください', '丸ごとコピーは本番環境をコピー先に選べません'],
    ],
    [{ ...copy, targetEnvironment: 'production' }, ['コピー元とコピー先は別の環境にしてください']],
  ])('obey the rules of their scope (%#)', (input, problems) => {
    expect(problemsOf(createCopyInputSchema, input)).toEqual(problems);
  });

  it.each([
    ['', true],
    ['a/b', true],
    ['a', false],
    ['a//b/c', true],
  ])('list the collections of a document: "%s"', (parent, accepted) => {
    expect(listCollectionsInputSchema.safeParse({ teamName: 'a', environment: 'dev', parent }).success).toBe(accepted);
  });

  it('of older platforms can be read', () => {
    const counts = { toCreate: 0, toUpdate: 0, toDelete: 0, unchanged: 0 };
    // Leaves out the fields that have defaults, also those inside the preview. A field added to
    // the schema without a default would make this parse throw.
    const old = {
      ...{ id: 'a', projectKey: 'pelorin', sourceEnvironment: 'dev', targetEnvironment: 'test', mode: 'upsert' },
      ...{ collections: ['users'], title: 'コピー', issueId: null, issueIdentifier: null, requestedBy: 'u' },
      ...{ requestedByName: '佐藤', status: 'previewed', appliedAt: null, appliedBy: null, appliedByName: null },
      ...{ result: null, error: null, rollback: null, createdAt: '', updatedAt: '' },
      preview: { generatedAt: '', applicable: true, collections: [], totals: counts },
    };
    expect(dataCopySchema.parse(old)).toMatchObject({
      scope: 'collections',
      execution: 'sync',
      includeAuth: false,
      progress: null,
    });
  });
});

it('environments are named with the key that people type', () => {
  expect(environmentLabel('production')).toBe('本番 (production)');
});
