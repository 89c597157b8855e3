import type { TeamLabel, WorkflowState } from '#shared/board/board';
import { stableId } from './ids';

/** The states and labels that the automation works with. Most sample projects have all or most of them. */

const STATES: readonly SampleState[] = [
  ['課題発生', 'backlog', '#bec2c8'],
  ['未対応', 'unstarted', '#e2e2e2'],
  ['要人間対応', 'unstarted', '#eb5757'],
  ['実装中', 'started', '#f2c94c'],
  ['レビュー中', 'started', '#4cb782'],
  ['検証中', 'started', '#0f7488'],
  ['リバート', 'started', '#f2994a'],
  ['結合テスト実施中', 'started', '#0ea5e9'],
  ['テスト中', 'started', '#0ea5e9'],
  ['テストNG', 'unstarted', '#eb5757'],
  ['人間検証あり', 'started', '#f2994a'],
  ['完了', 'completed', '#5e6ad2'],
  ['キャンセル', 'canceled', '#95a2b3'],
  ['Duplicate', 'duplicate', '#95a2b3'],
];

const LABELS: Readonly<Record<string, string>> = {
  バグ: '#eb5757',
  機能追加: '#bb87fc',
  調査: '#5e6ad2',
  テスト: '#eb5757',
  test反映: '#4cb782',
  staging反映: '#f2c94c',
  本番反映: '#eb5757',
  stagingまで一括: '#5e6ad2',
  本番まで一括: '#bb87fc',
  AI実装: '#eb5757',
  Fable実装: '#7c3aed',
  人間実装: '#4ea7fc',
  人間検証あり: '#f2994a',
  '要対応:AI利用上限': '#e2a336',
  '要対応:Codex認証切れ': '#eb5757',
  '要対応:インフラ障害': '#4ea7fc',
  '要対応:ステート欠損': '#4ea7fc',
  '要対応:ステート破損': '#4ea7fc',
  '要対応:リトライ上限': '#eb5757',
  '要対応:レビュー裁定': '#4ea7fc',
  '要対応:仕様不明': '#eb5757',
  '要対応:仕様疑義': '#eb5757',
  '要対応:分割提案': '#4ea7fc',
  '要対応:削除承認': '#eb5757',
  '要対応:変更不要': '#eb5757',
  '要対応:外部状態競合': '#4ea7fc',
  '要対応:手動停止': '#4ea7fc',
  '要対応:検証不能': '#eb5757',
  '要対応:調査結果': '#eb5757',
  '判定:残骸': '#95a2b3',
  '判定:現役バグ疑い': '#eb5757',
  '判定:要確認': '#f2c94c',
  '判定:運用起因': '#4cb782',
  '自動検出:エラー': '#8a6ecf',
  '自動検出:探索': '#8a6ecf',
  '自動検出:監査': '#8a6ecf',
  '経路:バグ修正': '#4ea7fc',
  '経路:新機能': '#4ea7fc',
  '経路:調査': '#4ea7fc',
  '経路:軽微': '#4ea7fc',
  '経路指定:バグ修正': '#4ea7fc',
  '経路指定:新機能': '#4ea7fc',
  '経路指定:調査': '#4ea7fc',
  '経路指定:軽微': '#4ea7fc',
  'フェーズ:計画中': '#4ea7fc',
  'フェーズ:分割待ち': '#4ea7fc',
  結合テスト: '#26b5ce',
  結合テストNG: '#e5484d',
  テストから生成: '#4ea7fc',
  会議起票: '#5e6ad2',
  依存待ち: '#95a2b3',
  分割済み: '#5e6ad2',
  '自動化:停止要求': '#4ea7fc',
  データ保守: '#0ea5e9',
};

export type SampleState = readonly [name: string, type: string, color: string];

export const workflow = (
  projectKey: string,
  states: readonly SampleState[],
  labels: Readonly<Record<string, string>>,
) => ({
  states: states.map(
    ([name, type, color], index): WorkflowState => ({
      id: stableId(`${projectKey} state ${name}`),
      name,
      type,
      position: (index + 1) * 1000,
      color,
    }),
  ),
  labels: Object.entries(labels).map(
    ([name, color]): TeamLabel => ({ id: stableId(`${projectKey} label ${name}`), name, color }),
  ),
});

interface Differences {
  without?: string[];
  states?: SampleState[];
  labels?: Readonly<Record<string, string>>;
}

/** The standard workflow without what a project lacks, and with what is its own. */
export function standardWorkflow(projectKey: string, { without = [], states = [], labels = {} }: Differences = {}) {
  const has = (name: string) => !without.includes(name);
  return workflow(
    projectKey,
    [...STATES.filter(([name]) => has(name)), ...states],
    Object.fromEntries(Object.entries({ ...LABELS, ...labels }).filter(([name]) => has(name))),
  );
}
