/*
 * Holds the fixed tables of a project's workflow: its states with their descriptions, its labels
 * by group, and the choices and captions for state types and colours. The two states of ticket
 * tests come from their own module, so their names, types, colours and descriptions have a single
 * source. The ids of the label groups form the type that the colour table has to cover, and the
 * flat list of labels is built from both when the module loads. Names link the tables, so a state
 * must be renamed in its list and in its description together.
 */
import { TICKET_TEST_STATES } from '../compose/ticketTest';
import type { StateType } from './teamConfig';

/**
 * The states and labels that the automation and the console expect in every project. They know them by
 * name alone.
 */

export interface StandardState {
  /**
   * Also the key under which STANDARD_STATE_DESCRIPTIONS holds the state's text.
   */
  name: string;
  type: StateType;
  color: string;
  /** Its place: the states of ticket tests came in between the others. */
  order: number;
}

/**
 * Taken by position: the first entry becomes the state at 7.1 and the second the one at 7.2, so
 * reordering the imported list would swap their places.
 */
const [TESTING, TEST_FAILED] = TICKET_TEST_STATES;

/**
 * The fractions 7.1 and 7.2 sort after 7 and before 8, so the states that follow keep their whole
 * numbers.
 */
export const STANDARD_STATES: readonly StandardState[] = [
  { order: 0, name: '課題発生', type: 'backlog', color: '#bec2c8' },
  { order: 1, name: '未対応', type: 'unstarted', color: '#e2e2e2' },
  { order: 2, name: '要人間対応', type: 'unstarted', color: '#eb5757' },
  { order: 3, name: '実装中', type: 'started', color: '#f2c94c' },
  { order: 4, name: 'レビュー中', type: 'started', color: '#4cb782' },
  { order: 5, name: '検証中', type: 'started', color: '#0f7488' },
  { order: 6, name: 'リバート', type: 'started', color: '#f2994a' },
  { order: 7, name: '結合テスト実施中', type: 'started', color: '#0ea5e9' },
  { order: 7.1, name: TESTING.name, type: TESTING.type, color: TESTING.color },
  { order: 7.2, name: TEST_FAILED.name, type: TEST_FAILED.type, color: TEST_FAILED.color },
  { order: 8, name: '人間検証あり', type: 'started', color: '#f2994a' },
  { order: 9, name: '完了', type: 'completed', color: '#5e6ad2' },
  { order: 10, name: 'キャンセル', type: 'canceled', color: '#95a2b3' },
  { order: 11, name: 'Duplicate', type: 'duplicate', color: '#95a2b3' },
];

/**
 * The keys must equal the names in STANDARD_STATES. The type accepts any string as a key, so the
 * compiler does not notice a missing or misspelt one.
 */
export const STANDARD_STATE_DESCRIPTIONS: Readonly<Record<string, string>> = {
  課題発生: '起票直後の受付列。アプリからの新規Issueはここに入る',
  未対応: '対応待ち。自動実装パイプラインの投入口',
  要人間対応: '自動処理が止まり、人間の判断を待っている',
  実装中: '実装エージェントが作業中',
  レビュー中: 'PRのレビュー中',
  検証中: '検証エージェントが動作確認中',
  リバート: '人がここへ動かすと、マージ済みの変更をdevから打ち消してキャンセルにする',
  結合テスト実施中: '結合テストセンターで実行中',
  [TESTING.name]: TESTING.description,
  [TEST_FAILED.name]: TEST_FAILED.description,
  人間検証あり: '機械検証を通過し、人間の検証待ち',
  完了: '検証を通過した',
  キャンセル: '対応しないと決めた',
  Duplicate: '重複として閉じた',
};

/**
 * The order here is also the order of the groups in STANDARD_LABELS. `as const` keeps the ids as
 * literal types; without it LabelGroupId would be plain string and the table of labels could lack
 * a group unnoticed.
 */
export const LABEL_GROUPS = [
  { id: 'kind', title: '種別', description: '起票フォームで選ぶチケットの種類' },
  { id: 'trigger', title: '環境反映トリガー', description: '付けるとマージ・デプロイが動く' },
  { id: 'implementation', title: '実装方式', description: '誰が実装・検証するかの指定' },
  { id: 'needsHuman', title: '要対応', description: '自動処理が止まった理由。人間のアクション待ち' },
  { id: 'verdict', title: '判定', description: '結合テストNGの原因分類' },
  { id: 'autoDetect', title: '自動検出', description: '監視・監査で自動起票されたチケット' },
  { id: 'route', title: '経路', description: '実装エージェントの処理経路(自動判定と手動指定)' },
  { id: 'phase', title: 'フェーズ', description: '大きなチケットの計画・分割の段階' },
  { id: 'integrationTest', title: '結合テスト', description: 'テストセンターとの連携' },
  { id: 'operation', title: '運用', description: '起票元や依存関係などの運用ラベル' },
] as const;
type LabelGroupId = (typeof LABEL_GROUPS)[number]['id'];

export interface StandardLabel {
  name: string;
  color: string;
  group: LabelGroupId;
}

/**
 * Maps each label's name to its colour, group by group. A group added to LABEL_GROUPS does not
 * compile until it has an entry here. Nothing stops the same name from standing in two groups,
 * which would put it into STANDARD_LABELS twice. 人間検証あり is both a label here and the name of a
 * state.
 */
const LABELS_BY_GROUP: Readonly<Record<LabelGroupId, Readonly<Record<string, string>>>> = {
  kind: { バグ: '#eb5757', 機能追加: '#bb87fc', 調査: '#5e6ad2', テスト: '#eb5757' },
  trigger: {
    test反映: '#4cb782',
    staging反映: '#f2c94c',
    本番反映: '#eb5757',
    stagingまで一括: '#5e6ad2',
    本番まで一括: '#bb87fc',
  },
  implementation: { AI実装: '#eb5757', Fable実装: '#7c3aed', 人間実装: '#4ea7fc', 人間検証あり: '#f2994a' },
  needsHuman: {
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
  },
  verdict: {
    '判定:残骸': '#95a2b3',
    '判定:現役バグ疑い': '#eb5757',
    '判定:要確認': '#f2c94c',
    '判定:運用起因': '#4cb782',
  },
  autoDetect: { '自動検出:エラー': '#8a6ecf', '自動検出:探索': '#8a6ecf', '自動検出:監査': '#8a6ecf' },
  route: {
    '経路:バグ修正': '#4ea7fc',
    '経路:新機能': '#4ea7fc',
    '経路:調査': '#4ea7fc',
    '経路:軽微': '#4ea7fc',
    '経路指定:バグ修正': '#4ea7fc',
    '経路指定:新機能': '#4ea7fc',
    '経路指定:調査': '#4ea7fc',
    '経路指定:軽微': '#4ea7fc',
  },
  phase: { 'フェーズ:計画中': '#4ea7fc', 'フェーズ:分割待ち': '#4ea7fc' },
  integrationTest: { 結合テスト: '#26b5ce', 結合テストNG: '#e5484d', テストから生成: '#4ea7fc' },
  operation: {
    会議起票: '#5e6ad2',
    依存待ち: '#95a2b3',
    分割済み: '#5e6ad2',
    '自動化:停止要求': '#4ea7fc',
    データ保守: '#0ea5e9',
  },
};

/**
 * Groups come in the order of LABEL_GROUPS, and labels in the order in which they are written. The
 * group `kind` gives four entries, beginning with name バグ, colour #eb5757 and group kind, and the
 * five of `trigger` follow. A name made of digits alone would jump to the front of its group,
 * because objects list integer keys first.
 */
export const STANDARD_LABELS: readonly StandardLabel[] = LABEL_GROUPS.flatMap(({ id }) =>
  Object.entries(LABELS_BY_GROUP[id]).map(([name, color]) => ({ name, color, group: id })),
);

/** What people may choose for a state of their own. */
export const CREATABLE_STATE_TYPES = [
  { type: 'backlog', label: '受付', hint: '起票直後・未整理' },
  { type: 'unstarted', label: '未着手', hint: '対応待ち' },
  { type: 'started', label: '進行中', hint: '作業中の列' },
  { type: 'completed', label: '完了', hint: '終わった' },
  { type: 'canceled', label: '中止', hint: '対応しない' },
] as const satisfies readonly { type: StateType; label: string; hint: string }[];

export const PRESET_COLORS: readonly string[] = [
  '#95a2b3',
  '#5e6ad2',
  '#4ea7fc',
  '#0ea5e9',
  '#26b5ce',
  '#4cb782',
  '#f2c94c',
  '#e2a336',
  '#f2994a',
  '#eb5757',
  '#e5484d',
  '#bb87fc',
  '#7c3aed',
  '#6e7a87',
];

/**
 * Also covers triage and duplicate, which CREATABLE_STATE_TYPES leaves out. The five types in both
 * tables have the same captions, so a change of wording belongs in both.
 */
export const TYPE_LABELS: Readonly<Record<string, string>> = {
  triage: 'トリアージ',
  backlog: '受付',
  unstarted: '未着手',
  started: '進行中',
  completed: '完了',
  canceled: '中止',
  duplicate: '重複',
};
