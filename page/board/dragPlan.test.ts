/*
 * Checks what dropping a card leads to, a plain move, a question first or nothing, and then the
 * wording of the questions for moving and deleting.
 */
import { expect, test } from 'vitest';
import type { BoardIssue } from '#shared/board/board';
import { buildDeleteConfirmation, buildMoveConfirmation, planDragMove } from './dragPlan';
import { issue, numbers, stateNamed } from './fixtures';

const issues = [issue(1), issue(2, { stateId: '完了' }), issue(3, { stateId: '実装中' })];
// The last value of a row is the plan: 'move' for a move without a question, numbers for the
// tickets that a question lists, null for no move.
test.each<[string, number, number[], string, 'move' | number[] | null]>([
  ['onto its own column', 1, [], '未対応', null],
  ['onto another column', 1, [], '実装中', 'move'],
  ['onto a finished column', 1, [], '完了', [1]],
  ['onto the revert column', 1, [], 'リバート', [1]],
  ['past a selection it is not in', 1, [2, 3], '実装中', 'move'],
  ['as the only one selected', 1, [1], '実装中', 'move'],
  ['with the selection', 3, [3, 2, 1], '完了', [1, 3]],
  ['with a selection that is there already', 2, [2, 9], '完了', null],
])('a card dropped %s', (_name, dragged, checked, target, plan) => {
  // Rows count tickets from 1, the array from 0.
  const result = planDragMove({
    issue: issues[dragged - 1] as BoardIssue,
    target: stateNamed(target),
    checkedIds: new Set(checked.map((number) => `id-${number}`)),
    allIssues: issues,
  });
  // In the row with the selection, 3, 2 and 1 are checked but the question lists 1 and 3: ticket 2
  // is in that column already, and the order is that of the board, not of the selection.
  expect(result?.kind === 'confirm' ? numbers(result.issues) : (result?.kind ?? null)).toEqual(plan);
});

test('a question names the tickets it is about', () => {
  const twelve = Array.from({ length: 12 }, (_, index) => issue(index + 1));
  const move = buildMoveConfirmation({ stateName: '完了', issues: twelve });
  expect(move).toMatchObject({
    title: '12 件を「完了」へ移動しますか?',
    confirmLabel: '12 件を移動する',
    tone: 'default',
  });
  // Of twelve tickets the first eight are named, and the last line counts the other four.
  expect(move.message.split('\n').slice(-2)).toEqual(['PEL-8 題名8', 'ほか 4 件']);

  const revert = buildMoveConfirmation({ stateName: 'リバート', issues: [issue(1)] });
  expect(revert).toMatchObject({ confirmLabel: '巻き戻してキャンセルする', tone: 'danger' });
  // A single ticket ends the message, with no line that counts others.
  expect(revert.message).toMatch(/\n\nPEL-1 題名1$/);

  expect(buildDeleteConfirmation([issue(1)]).title).toBe('「PEL-1」を削除しますか?');
  expect(buildDeleteConfirmation(twelve).message.split('\n')).toHaveLength(14);
});
