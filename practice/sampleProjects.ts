/*
 * Lists the sample projects, each put together from its own texts, the result of a workflow
 * helper, a member list, an agent and counters at zero. Members are written as login IDs and
 * turned into the same person ids that samplePeople.ts derives, with no check here that such a
 * person exists. The states and labels matter beyond this list: planting a ticket looks them up by
 * exact name and throws when one is missing.
 */
import { agentMemberId } from '#shared/board/board';
import { stableId } from './ids';
import { standardWorkflow, workflow } from './sampleWorkflow';
import type { Project } from './world';

/**
 * Spread into the labels of more than one project, so a name or colour changed here changes in
 * each of them.
 */
const INCIDENT_LABELS = { 障害対応: '#ef4444', '障害:P0': '#dc2626', '障害:P1': '#f97316' };

/** The first login ID is the project's administrator. */
const members = (loginIds: string): Project['members'] =>
  loginIds
    .split(' ')
    .map((loginId, index) => ({ personId: stableId(`person ${loginId}`), role: index === 0 ? 'admin' : 'member' }));

/**
 * The id is made from the key alone, so a new display name leaves it unchanged.
 */
const agent = (key: string, displayName: string) => ({ id: agentMemberId(key), displayName });

/**
 * Spreading copies the two numbers into each project, so raising `changeSeq` on one leaves the
 * others at 0.
 */
const counters = { changeSeq: 0, lastNumber: 0 };

/**
 * Login IDs in a member list are split at single spaces: 'minato sagiri akane' gives minato as
 * admin and two members, and a double space would add a member with an empty login ID.
 */
export const sampleProjects: readonly Project[] = [
  {
    key: 'pelorin',
    prefix: 'PEL',
    name: 'PelorinTeam',
    description: '食品卸の受発注・在庫・請求をひとつにまとめるクラウドサービス。',
    ...standardWorkflow('pelorin', {
      labels: {
        ...INCIDENT_LABELS,
        レビューなしでマージ: '#f59e0b',
        顧客要望: '#0ea5e9',
        帳票: '#6e7a87',
        モバイル: '#26b5ce',
        '担当:岸本(物流センター)': '#6e7a87',
      },
    }),
    members: members('sagiri mizuho asahi takumi kaede sota haruka ren'),
    agent: agent('pelorin', 'PELORIN 自動実装エージェント'),
    ...counters,
  },
  {
    key: 'fendral',
    prefix: 'FEN',
    name: 'FendralTeam',
    description: '工事現場の写真・日報・工程を扱う施工管理サービス。',
    ...standardWorkflow('fendral', { labels: { ...INCIDENT_LABELS, 現場アプリ: '#4cb782' } }),
    members: members('takumi sagiri minato akane haruka asahi'),
    agent: agent('fendral', 'FENDRAL 自動実装エージェント'),
    ...counters,
  },
  {
    key: 'qtm',
    prefix: 'QTM',
    name: 'QTM 新VALMO',
    description: '機械部品商社向けの販売管理。旧VALMOからの移行中。',
    ...standardWorkflow('qtm', {
      without: ['テスト中', 'テストNG', '判定:残骸', '判定:運用起因', 'データ保守'],
      states: [['顧客確認中', 'started', '#bb87fc']],
      labels: { 移行: '#e2a336' },
    }),
    members: members('jun sagiri kaede yui ren'),
    agent: agent('qtm', 'QTM 自動実装エージェント'),
    ...counters,
  },
  {
    key: 'tavin-hr',
    prefix: 'HR',
    name: 'TavinHR',
    description: '勤怠・給与・入退社手続きの社内システム。',
    ...standardWorkflow('tavin-hr'),
    members: members('haruka sagiri yui akane'),
    // An agent that joined before agents had identifiers of their own.
    agent: { id: stableId('agent tavin-hr'), displayName: 'TavinHR 自動実装エージェント' },
    ...counters,
  },
  {
    key: 'morva',
    prefix: 'MOR',
    name: 'モルヴァ 新VALMO',
    description: null,
    ...standardWorkflow('morva', {
      without: ['結合テスト', '結合テストNG', 'テストから生成'],
      labels: { 移行: '#e2a336' },
    }),
    members: members('jun sagiri minato sota'),
    agent: agent('morva', 'MORVA 自動実装エージェント'),
    ...counters,
  },
  {
    key: 'kiosk-lab',
    prefix: 'KSK',
    name: '店頭キオスク',
    description: '店頭のタッチパネル注文機。実証実験中。',
    ...workflow(
      'kiosk-lab',
      [
        ['受付', 'backlog', '#bec2c8'],
        ['未対応', 'unstarted', '#e2e2e2'],
        ['作業中', 'started', '#f2c94c'],
        ['店舗で確認中', 'started', '#26b5ce'],
        ['完了', 'completed', '#5e6ad2'],
        ['見送り', 'canceled', '#95a2b3'],
      ],
      { バグ: '#eb5757', 機能追加: '#bb87fc', 店舗: '#26b5ce', ハードウェア: '#6e7a87' },
    ),
    members: members('minato sagiri akane'),
    agent: null,
    ...counters,
  },
];
