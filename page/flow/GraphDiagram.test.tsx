/*
 * Renders the diagram to a string and checks its tooltips and aria labels, with no browser
 * involved. The helpers build a small board, from which draw derives both the stations and the
 * occupancy, so the two agree. Static rendering runs no effects, so nothing is measured here.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import type { BoardSnapshot } from '#shared/board/board';
import { issue, label } from '../board/fixtures';
import { occupancyOf } from './deliveryGraph';
import { GraphDiagram } from './GraphDiagram';
import { flowStations, stationsByName } from './stations';

/**
 * The name doubles as the id, which lets a ticket point to its state by name.
 */
const stateOf = (name: string, type = 'started') => ({ id: name, name, type, position: 0, color: '#4cb782' });

const ticket = (number: number, stateId: string, ...labels: string[]) =>
  issue(number, { stateId, labels: labels.map(label) });

const draw = (board: Pick<BoardSnapshot, 'states' | 'issues'>) =>
  renderToStaticMarkup(
    <GraphDiagram
      byName={stationsByName(flowStations(board, 7))}
      occupancy={occupancyOf(board)}
      executionBackend="cloudflare"
      fitHeight={null}
      onOpenTicket={() => {}}
    />,
  );

test('the graph shows the first tickets of each place, says why they stand there, and names the others', () => {
  // Each of the five tickets stands in two places, its route and its state, so it turns up twice
  // in the tooltips.
  const issues = [1, 2, 3, 4, 5].map((number) => ticket(number, '実装中', '経路:新機能'));
  const html = draw({ states: [stateOf('実装中')], issues });
  const tooltips = [...html.matchAll(/title="(PEL-[^"]+)"/g)].map(([, text]) => text);
  // The route has room for two tickets and the state for three. The others share one tooltip
  // without a reason: three lines for the route, two for the state.
  expect(tooltips).toEqual([
    'PEL-1 題名1\n(経路が「新機能」のチケット)',
    'PEL-2 題名2\n(経路が「新機能」のチケット)',
    'PEL-3 題名3\nPEL-4 題名4\nPEL-5 題名5',
    'PEL-1 題名1\n(「実装中」のチケット)',
    'PEL-2 題名2\n(「実装中」のチケット)',
    'PEL-3 題名3\n(「実装中」のチケット)',
    'PEL-4 題名4\nPEL-5 題名5',
  ]);
});

test('the graph marks the states that a project lacks, adds its own, and ends tickets only where it can', () => {
  const html = draw({ states: [stateOf('実装中'), stateOf('移行作業')], issues: [ticket(1, '移行作業')] });
  expect(html).toContain('aria-label="検証中 未設定"');
  expect(html).toContain('aria-label="移行作業 1件"');
  expect(html).not.toContain('TERMINAL');
  expect(html).not.toContain('再現せず');

  // A canceled state brings the ending into the drawing, yet it does not count as one of the
  // project's own.
  const ending = draw({ states: [stateOf('キャンセル', 'canceled')], issues: [] });
  expect(ending).toContain('TERMINAL');
  expect(ending).toContain('再現せず');
  expect(ending).not.toContain('プロジェクト固有のステータス');
});
