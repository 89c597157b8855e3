/*
 * Checks what text the live view shows for different states of a run. Each row changes a few props
 * of one usual run, renders it to static markup without a browser, and strips the tags. The
 * remaining text must contain some parts and lack others.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import type { IntegrationLiveProgress } from '#shared/tests/records';
import { RunLiveView } from './RunLiveView';

/**
 * One of three cases is done, which the first row expects as 33%.
 */
const live: IntegrationLiveProgress = { completed: 1, total: 3, current: null, recent: [] };
/**
 * The 75 seconds should read as 1:15, and `startedByOther` brings the note about another member.
 */
const usual: Parameters<typeof RunLiveView>[0] = {
  scopeLabel: '受注',
  live,
  stage: null,
  elapsedSec: 75,
  runUrl: null,
  startedByOther: true,
  onStop: null,
};
/** What people read, without a blank between the parts. */
const textOf = (fields: Partial<typeof usual>) =>
  renderToStaticMarkup(<RunLiveView {...usual} {...fields} />).replace(/<[^>]*>/g, '');

// The columns are the name, the changed props, the texts that must appear and those that must not.
// Percentage, count and time touch in the expected strings because the tags between them are gone.
// Spreading 'abcdef' gives six names, of which five may show.
test.each<[string, Partial<typeof usual>, string[], string[]]>([
  ['some cases done', {}, ['33%1 / 3 件1:15', '(他のメンバーが実行中)'], ['確認済み', '進捗ログ', 'テストを停止']],
  ['nothing known', { live: null, elapsedSec: 0 }, ['テスト環境を準備しています…', '…0:00'], ['%', '件']],
  ['no cases', { live: { ...live, completed: 0, total: 0 } }, ['…0 / 0 件'], ['%']],
  ['more done than there are', { live: { ...live, completed: 9 } }, ['100%9 / 3 件'], []],
  ['a queue', { live: null, stage: 'queued' }, ['いま確認しているテスト実行環境の起動を待機対象'], []],
  ['a blank log', { live: { ...live, logTail: ' \n' } }, [], ['進捗ログ']],
  ['six names', { live: { ...live, recent: [...'abcdef'] } }, ['(新しい順)abcde'], ['abcdef']],
  ['a page of its own', { runUrl: 'https://example.com/run/1' }, ['実行ログを見る'], []],
  ['no page of its own', { runUrl: 'https://example.com/api/test/projects/a/runs/1' }, [], ['実行ログを見る']],
  ['a stop that failed', { stopError: '停止できません' }, ['停止できません'], ['テストを停止']],
])('a run with %s', (_, fields, shown, absent) => {
  const text = textOf(fields);
  for (const part of shown) expect(text).toContain(part);
  for (const part of absent) expect(text).not.toContain(part);
});
