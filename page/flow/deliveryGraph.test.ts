/*
 * Checks how labels and states place tickets at the automation's steps, in which order they come
 * there, and how a state gets its icon and text.
 */
import { CodeXml, FlaskConical } from 'lucide-react';
import { expect, test } from 'vitest';
import { issue, label, numbers } from '../board/fixtures';
import { occupancyOf, routeOf, stageMeta } from './deliveryGraph';

/**
 * The name doubles as the id, so a ticket can be put in a state by name, and an unlisted name acts
 * as a state that no longer exists.
 */
const states = ['未対応', '実装中', 'レビュー中'].map((name, position) => ({
  id: name,
  name,
  type: 'started',
  position,
  color: '#000000',
}));

const ticket = (stateId: string, ...labels: string[]) => issue(1, { stateId, labels: labels.map(label) });

// In the second case the decided route is blank after trimming, so the search goes on to the
// requested one.
test('the route that was decided wins over the one that was asked for, and an empty one is none', () => {
  expect(routeOf(ticket('', '経路指定:新機能', '経路:調査'))).toBe('調査');
  expect(routeOf(ticket('', '経路: ', '経路指定: 軽微 '))).toBe('軽微');
  expect(routeOf(ticket('', 'バグ', '経路:'))).toBeNull();
});

// Nodes are expected in the order of the graph's keys, not of the labels. A route naming both 調査
// and 新機能 goes to investigate, which is tested first.
test.each<[state: string, labels: string[], nodes: string[]]>([
  ['未対応', [], ['route']],
  ['未対応', ['経路:バグ修正'], []],
  ['未対応', ['経路:調査と新機能'], ['investigate']],
  ['未対応', ['結合テストNG', '経路:軽微'], ['diffSafety', 'ngTriage']],
  ['実装中', ['経路:新機能'], ['plan']],
  ['実装中', [], []],
  ['レビュー中', ['経路:新機能'], ['review', 'aggregate']],
  ['なくなった状態', ['経路:新機能'], []],
])('a ticket in %s with the labels %j stands at %j', (state, labels, nodes) => {
  const occupancy = occupancyOf({ states, issues: [ticket(state, ...labels)] });
  expect([...occupancy].filter(([, issues]) => issues.length > 0).map(([key]) => key)).toEqual(nodes);
});

// Tickets 2 and 3 share the later date and keep their given order; ticket 1 is older and comes
// last.
test('the tickets of a step come newest first, and of one age in the order of the board', () => {
  const issues = ['2026-11-01', '2026-12-01', '2026-12-01'].map((updatedAt, index) => issue(index + 1, { updatedAt }));
  expect(numbers(occupancyOf({ states, issues }).get('route') ?? [])).toEqual([2, 3, 1]);
});

// 移行作業 has no entry by name, so its type decides; 見送り has neither and gets an empty description.
test('a state is shown by its name, else by its type', () => {
  expect(stageMeta({ name: '検証中', type: 'started' })).toEqual({ icon: FlaskConical, description: '動作をテスト中' });
  expect(stageMeta({ name: '移行作業', type: 'started' })).toEqual({ icon: CodeXml, description: '作業中' });
  expect(stageMeta({ name: '見送り', type: 'canceled' }).description).toBe('');
});
