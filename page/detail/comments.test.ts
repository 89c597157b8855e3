/*
 * Pins down which comments count as system notices, how a comment shortens to one line, and which
 * of several is the latest.
 */
import { expect, test } from 'vitest';
import { commentSummary, isSystemNoticeComment, latestCommentOf } from './comments';

// Author names match without regard to case or outer spaces. The body must match within its first
// line, and "without" does not pass for the whole word "with".
test.each([
  ['GitHub ', 'THIS comment thread is synced to a corresponding GitHub issue.', true],
  ['高梨', 'This comment thread is synced to a corresponding GitHub issue.', false],
  ['github', 'This comment thread is synced to a corresponding page.\nGitHub issue', false],
  ['Linear', ' This thread is for an agent session with Codex', true],
  ['linear', 'This thread is for an agent session without end', false],
])('a comment by %o that reads %o is a notice of the system: %o', (authorName, body, expected) => {
  expect(isSystemNoticeComment({ authorName, body })).toBe(expected);
});

// Only leading signs go, so the closing asterisks stay. Exactly 80 characters fit; the 81st
// becomes an ellipsis.
test.each([
  ['\n## 調査の結果\n本文', '調査の結果'],
  ['> - **太字** の項目', '太字** の項目'],
  ['---\n\n', ''],
  ['あ'.repeat(80), 'あ'.repeat(80)],
  ['あ'.repeat(81), `${'あ'.repeat(80)}…`],
])('%o reads in one line as %o', (body, expected) => {
  expect(commentSummary(body)).toBe(expected);
});

test('of two comments of the same moment the first is the latest', () => {
  const at = (id: string, createdAt: string) => ({ id, createdAt, body: '', authorName: '' });
  const comments = [at('a', '2026-01-01'), at('b', '2026-01-03'), at('c', '2026-01-03'), at('d', '2026-01-02')];
  expect(latestCommentOf(comments)?.id).toBe('b');
  expect(latestCommentOf([])).toBeNull();
});
