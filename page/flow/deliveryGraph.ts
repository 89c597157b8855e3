import {
  CircleCheck,
  ClipboardList,
  CodeXml,
  FlaskConical,
  Inbox,
  type LucideIcon,
  SearchCode,
  Undo2,
  User,
} from 'lucide-react';
import { type BoardIssue, type BoardSnapshot, byUpdatedDesc, type WorkflowState } from '#shared/board/board';
import { isIntegrationNgIssue } from '#shared/board/finding';

/** What the delivery graph is made of, and which tickets stand at the automation's own steps. */

/** The canvas. Every place in the graph is a point of it. */
export const W = 1600;
export const H = 770;
export const MIN_SCALE = 0.62;
export const MAX_SCALE = 1.12;
/** Tickets shown at a state before the rest is summed up. */
export const MAX_CHIPS = 3;

export interface Point {
  x: number;
  y: number;
}

/** The states that have a place of their own: the main row from intake to completion, people and reverts below it. */
export const POS = {
  課題発生: { x: 82, y: 304 },
  未対応: { x: 228, y: 304 },
  実装中: { x: 738, y: 304 },
  レビュー中: { x: 916, y: 304 },
  検証中: { x: 1375, y: 304 },
  完了: { x: 1520, y: 304 },
  要人間対応: { x: 920, y: 546 },
  リバート: { x: 1375, y: 546 },
} as const satisfies Record<string, Point>;

/** These end a ticket without a result, and share a box. */
export const CANCELED_STATE_NAME = 'キャンセル';
export const DUPLICATE_STATE_NAME = 'Duplicate';

export const COLOR_FORWARD = 'var(--accent)';
export const COLOR_INTERNAL = '#0ea5a4';
export const COLOR_PLAN = '#8b5cf6';
export const COLOR_REVIEW = '#22c55e';
export const COLOR_RETRY = '#f59e0b';
export const COLOR_HUMAN = '#ef4444';
export const COLOR_REVERT = '#a78bfa';
export const COLOR_NG = '#d946ef';
export const COLOR_MUTED = 'var(--text-muted)';

export const LEGEND = [
  [COLOR_FORWARD, 'ステータス遷移'],
  [COLOR_INTERNAL, '内部グラフノード'],
  [COLOR_REVIEW, '並列実行・fan-in'],
  [COLOR_RETRY, 'feedback edge'],
  [COLOR_HUMAN, 'human-in-the-loop'],
  [COLOR_NG, '結合テストNG(再現チェック→判定)'],
] as const;

interface StageMeta {
  icon: LucideIcon;
  description: string;
}

const BY_NAME = new Map<string, StageMeta>([
  ['課題発生', { icon: Inbox, description: '起票を受付' }],
  ['未対応', { icon: ClipboardList, description: '着手待ち' }],
  ['要人間対応', { icon: User, description: '人の対応が必要' }],
  ['実装中', { icon: CodeXml, description: 'コードを作成中' }],
  ['レビュー中', { icon: SearchCode, description: '内容をチェック中' }],
  ['検証中', { icon: FlaskConical, description: '動作をテスト中' }],
  ['リバート', { icon: Undo2, description: 'マージ済み変更を打ち消し中' }],
  ['完了', { icon: CircleCheck, description: '対応済み' }],
]);

const BY_TYPE = new Map<string, StageMeta>([
  ['triage', { icon: Inbox, description: '受付' }],
  ['backlog', { icon: Inbox, description: '受付' }],
  ['unstarted', { icon: ClipboardList, description: '待機中' }],
  ['started', { icon: CodeXml, description: '作業中' }],
  ['completed', { icon: CircleCheck, description: '対応済み' }],
]);

export const stageMeta = ({ name, type }: Pick<WorkflowState, 'name' | 'type'>): StageMeta =>
  BY_NAME.get(name) ?? BY_TYPE.get(type) ?? { icon: ClipboardList, description: '' };

/** The automation's own steps that tickets are shown at. */
const NODE_KEYS = ['route', 'plan', 'diffSafety', 'investigate', 'ngTriage', 'review', 'aggregate'] as const;
export type GraphNodeKey = (typeof NODE_KEYS)[number];
export type Occupancy = ReadonlyMap<GraphNodeKey, readonly BoardIssue[]>;

/** What the automation decided, and what a person asked for beforehand. */
const ROUTE_LABEL_PREFIX = '経路:';
const ROUTE_HINT_LABEL_PREFIX = '経路指定:';

export function routeOf({ labels }: Pick<BoardIssue, 'labels'>): string | null {
  for (const prefix of [ROUTE_LABEL_PREFIX, ROUTE_HINT_LABEL_PREFIX]) {
    const route = labels
      .find(({ name }) => name.startsWith(prefix))
      ?.name.slice(prefix.length)
      .trim();
    if (route) return route;
  }
  return null;
}

/** Null for routes that lead straight to the implementation, as that of a bug fix does. */
function nodeOfRoute(route: string): GraphNodeKey | null {
  if (route.includes('調査')) return 'investigate';
  if (route.includes('新機能')) return 'plan';
  if (route.includes('軽微')) return 'diffSafety';
  return null;
}

function isAtNode(key: GraphNodeKey, issue: BoardIssue, stateName: string | undefined): boolean {
  if (key === 'review' || key === 'aggregate') return stateName === 'レビュー中';
  if (key === 'ngTriage') return stateName === '未対応' && isIntegrationNgIssue(issue);
  const route = routeOf(issue);
  if (key === 'route') return stateName === '未対応' && !route && !isIntegrationNgIssue(issue);
  return (stateName === '未対応' || stateName === '実装中') && route !== null && nodeOfRoute(route) === key;
}

interface TicketsInput {
  issues: readonly BoardIssue[];
  stateNameById: ReadonlyMap<string, string>;
}

/** Newest first. A ticket may stand at several steps at once. */
const ticketsAtNode = (key: GraphNodeKey, { issues, stateNameById }: TicketsInput): BoardIssue[] =>
  issues.filter((issue) => isAtNode(key, issue, stateNameById.get(issue.stateId))).sort(byUpdatedDesc);

/** The tickets at each of the automation's steps. */
export function occupancyOf({ issues, states }: Pick<BoardSnapshot, 'issues' | 'states'>): Occupancy {
  const stateNameById = new Map(states.map(({ id, name }) => [id, name]));
  return new Map(NODE_KEYS.map((key) => [key, ticketsAtNode(key, { issues, stateNameById })]));
}
