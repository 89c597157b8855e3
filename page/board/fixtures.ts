import type { BoardIssue, BoardSnapshot, TeamMember, WorkflowState } from '#shared/board/board';

/** A small board for the tests of its rules. A state's id is its name; ticket 1 is "PEL-1" with the id "id-1". */

const state = (name: string, type: string): WorkflowState => ({ id: name, name, type, position: 0, color: '' });
export const states = [
  state('未対応', 'unstarted'),
  state('要人間対応', 'unstarted'),
  state('実装中', 'started'),
  state('リバート', 'started'),
  state('完了', 'completed'),
  state('Duplicate', 'duplicate'),
];
export const stateNamed = (name: string) => states.find((entry) => entry.name === name) as WorkflowState;

export const issue = (number: number, fields: Partial<BoardIssue> = {}): BoardIssue => ({
  id: `id-${number}`,
  identifier: `PEL-${number}`,
  title: `題名${number}`,
  priority: 0,
  updatedAt: '2026-01-10T00:00:00.000Z',
  url: '',
  stateId: '未対応',
  assigneeId: null,
  assigneeName: null,
  labels: [],
  parentId: null,
  parentIdentifier: null,
  parentTitle: null,
  ...fields,
});

export const label = (name: string) => ({ id: name, name, color: '' });

const member = (id: string, displayName: string, isAgent = false): TeamMember => ({
  id,
  displayName,
  name: displayName,
  isAgent,
});

/** Which tickets, in their order. */
export const numbers = (issues: readonly BoardIssue[]) => issues.map(({ identifier }) => Number(identifier.slice(4)));

const members = [member('sakura', '佐倉'), member('takanashi', '高梨'), member('7a0e', '実装エージェント', true)];

export const board = (issues: BoardIssue[]): BoardSnapshot => ({
  teamId: 'pelorin',
  teamName: 'pelorin',
  fetchedAt: '',
  states,
  issues,
  labels: [],
  members,
});
