import { expect, test } from 'vitest';
import type { ApiTicketDetail } from '#shared/board/wire';
import { toIssueDetail } from './detail';
import { apiTicket } from './fixtures';

const createdAt = '2026-01-01T00:00:00.000Z';
const detailOf = (fields: Partial<ApiTicketDetail>) =>
  toIssueDetail({
    ...apiTicket(1),
    comments: [],
    events: [],
    blockers: [],
    blocking: [],
    attachments: [],
    ...fields,
  });

test('a comment names its author; what the server notes between the comments is left out', () => {
  const comment = { body: '', kind: 'comment', actorKind: 'human', author: null, createdAt } as const;
  const { comments } = detailOf({
    comments: [
      { ...comment, id: '1', author: { id: 'sakura', displayName: '佐倉' } },
      { ...comment, id: '2', actorKind: 'agent' },
      { ...comment, id: '3', kind: 'activity' },
      { ...comment, id: '4' },
    ],
  });
  expect(comments.map(({ id, authorName }) => [id, authorName])).toEqual([
    ['1', '佐倉'],
    ['2', 'tavin-dev-ops エージェント'],
    ['4', '不明'],
  ]);
});

const creator = { id: 'miura', displayName: '三浦' };
const description = '> 起票者: 高梨(Quillmark より登録)';
test.each<[Partial<ApiTicketDetail>, string | null]>([
  [{ reporterName: '佐倉', description, creator }, '佐倉'],
  [{ description, creator }, '高梨'],
  [{ description: '本文', creator }, '三浦'],
  [{}, null],
])('the reporter of %j is %s', (fields, name) => {
  expect(detailOf(fields).creatorName).toBe(name);
});

test('what blocks a ticket is told from what it blocks, and attachments need an address', () => {
  const related = (id: string) => ({ relationId: id, id, identifier: id, title: '', stateName: '', stateType: '' });
  const detail = detailOf({
    blockers: [related('PEL-2')],
    blocking: [related('PEL-3')],
    attachments: [
      { id: '1', kind: 'file', title: '下書き', url: null },
      { id: '2', kind: 'link', title: null, url: 'https://example.com' },
    ],
  });
  expect([detail.blockers, detail.blocking].map(([item]) => item?.identifier)).toEqual(['PEL-2', 'PEL-3']);
  expect(detail.attachments).toEqual([{ id: '2', title: 'https://example.com', url: 'https://example.com' }]);
});
