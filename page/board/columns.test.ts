/*
 * Checks which tickets a column keeps and in what order, and how sub-tickets are sorted under
 * their parent.
 */
import { expect, test } from 'vitest';
import { issuesForState, subIssuesByParent } from './columns';
import { issue, numbers, stateNamed, states } from './fixtures';

test('finished columns keep a ticket for exactly the days asked, open ones for ever', () => {
  const now = Date.parse('2026-01-10T00:00:00.000Z');
  const done = { stateId: '完了' };
  const issues = [
    issue(1, { ...done, updatedAt: '2026-01-03T00:00:00.000Z' }),
    issue(2, { ...done, updatedAt: '2026-01-02T23:59:59.999Z' }),
    issue(3, { ...done, updatedAt: '2026-01-09T00:00:00.000Z' }),
    issue(4, { updatedAt: '2020-01-01T00:00:00.000Z' }),
  ];
  const [open, finished] = [stateNamed('未対応'), stateNamed('完了')];
  // Seven days before now is 3 January at midnight: ticket 1 stands exactly on the limit and
  // stays, ticket 2 is a millisecond older and goes.
  expect(numbers(issuesForState(issues, finished, now))).toEqual([3, 1]);
  // An eighth day moves the limit to 2 January at midnight, which lets ticket 2 back in.
  expect(numbers(issuesForState(issues, finished, now, false, 8))).toEqual([3, 1, 2]);
  expect(numbers(issuesForState(issues, finished, now, true))).toEqual([3, 1, 2]);
  expect(numbers(issuesForState(issues, open, now))).toEqual([4]);
});

test('sub-tickets stand in the order of the columns, then by number; unknown states come last', () => {
  const child = (number: number, stateId: string) => issue(number, { stateId, parentId: 'id-1' });
  const issues = [
    issue(1),
    child(12, '未対応'),
    child(4, '消えた状態'),
    child(3, 'Duplicate'),
    child(9, '未対応'),
    child(2, '完了'),
  ];
  const children = subIssuesByParent(issues, states).get('id-1') ?? [];
  // 9 comes before 12 because numbers are compared as numbers, not as text; ticket 4's unknown
  // state places it after every known one.
  expect(numbers(children.map((entry) => entry.issue))).toEqual([9, 12, 2, 3, 4]);
  expect(children.at(-1)?.state).toBeNull();
});
