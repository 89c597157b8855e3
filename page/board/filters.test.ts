import { expect, test } from 'vitest';
import { applyBoardFilter, type BoardFilter, EMPTY_BOARD_FILTER, isFilterActive, mergeIssues } from './filters';
import { board, issue, label, numbers } from './fixtures';

test.each<[Partial<BoardFilter>, number[]]>([
  [{ query: '  ' }, [1, 2, 3, 4]],
  [{ query: 'pel-1' }, [1]],
  [{ query: ' PDF ' }, [2, 3]],
  [{ query: 'エージェント' }, [3]],
  [{ assigneeId: 'none' }, [4]],
  [{ assigneeId: 'sakura' }, [1, 2]],
  [{ assigneeId: '7a0e' }, [3]],
  [{ assigneeId: 'takanashi' }, []],
  [{ labelName: 'pdf' }, [2]],
  [{ priority: 0, query: 'pdf' }, [2]],
])('the filter %j keeps %j', (fields, kept) => {
  const issues = [
    issue(1, { assigneeId: 'sakura', assigneeName: '佐倉' }),
    issue(2, { assigneeId: 'sakura', labels: [label('pdf')] }),
    issue(3, { title: '請求書のPdf', priority: 1, delegateId: 'agent:pelorin', delegateName: 'エージェント' }),
    issue(4),
  ];
  const filter = { ...EMPTY_BOARD_FILTER, ...fields };
  expect(numbers(applyBoardFilter(issues, filter, board(issues)))).toEqual(kept);
  expect(isFilterActive(filter)).toBe(kept.length < issues.length);
});

test('what a search found joins the board without doubling it', () => {
  expect(numbers(mergeIssues([issue(2), issue(1)], [issue(1), issue(3)]))).toEqual([2, 1, 3]);
});
