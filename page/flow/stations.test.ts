/*
 * Checks the stations and their totals on a small board. The states are given out of order, and
 * the expected list shows them sorted and without the duplicate state.
 */
import { expect, test } from 'vitest';
import type { BoardIssue, WorkflowState } from '#shared/board/board';
import { flowFigures, flowStations, stationsByName } from './stations';

/**
 * Fixed, so that the 7 visible days do not depend on the clock: the ticket of 20 December is too
 * old, that of 30 December still counts.
 */
const NOW = Date.parse('2026-12-31T00:00:00Z');

const state = (name: string, type: string): WorkflowState => ({ id: name, name, type, position: 0, color: '#000000' });
const states = [
  state('完了', 'completed'),
  state('要人間対応', 'unstarted'),
  state('実装中', 'started'),
  state('未対応', 'unstarted'),
  state('Duplicate', 'duplicate'),
];
const ticket = (stateId: string, updatedAt = '2026-12-30T00:00:00Z') => ({ stateId, updatedAt }) as BoardIssue;

test('tells who moves the tickets on, and forgets what was done long ago', () => {
  const issues = [
    ...['実装中', '実装中', '要人間対応', '未対応', 'Duplicate', '完了'].map((name) => ticket(name)),
    ticket('完了', '2026-12-20T00:00:00Z'),
  ];
  const stations = flowStations({ states, issues }, 7, NOW);
  expect([...stationsByName(stations)].map(([name, { count, hasTickets }]) => [name, count, hasTickets])).toEqual([
    ['未対応', 1, false],
    ['要人間対応', 1, true],
    ['実装中', 2, true],
    ['完了', 1, false],
  ]);
  // The two tickets in progress and the one waiting for a person make 3; the open and completed
  // ones are not moving.
  expect(flowFigures(stations)).toEqual({ moving: 3, automatic: 2, waiting: 1 });
});
