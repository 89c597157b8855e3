import type { ApiTicket } from '#shared/board/wire';

/** A ticket as the ticket server tells it, for the tests of what is made of it. Its id is its identifier. */
export const apiTicket = (
  number: number,
  { type = 'started', ...fields }: Partial<ApiTicket> & { type?: string } = {},
): ApiTicket => ({
  id: `PEL-${number}`,
  projectKey: 'pelorin',
  number,
  identifier: `PEL-${number}`,
  title: `題名${number}`,
  description: null,
  state: { id: type, name: type, type },
  priority: 0,
  labels: [],
  assignee: null,
  aiDelegated: false,
  parentId: null,
  creator: null,
  reporterName: null,
  version: 1,
  changeSeq: number,
  createdAt: '2026-01-01T00:00:00.000Z',
  updatedAt: '2026-01-01T00:00:00.000Z',
  completedAt: null,
  canceledAt: null,
  deletedAt: null,
  ...fields,
});
