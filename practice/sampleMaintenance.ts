/*
 * Describes past and pending work on the data of the environments: requests that change single
 * documents, and copies from one environment to another. Both kinds share who asked, for which
 * project and when, and add the fields of the shared types that they need. Times are given as
 * minutes before now, so the entries keep their age whenever the data is used. How far an entry
 * has got follows from which of the optional times and texts are present, as there is no status
 * field.
 */
import type { DataCopy } from '#shared/maintenance/copies';
import type { DataMaintenanceRequest } from '#shared/maintenance/requests';
import { stableId } from './ids';

/** Who asked for it and when; what was done since happened in the minutes named. */
interface Made {
  projectKey: string;
  by: string;
  /**
   * Counts backwards, so a smaller number is more recent. Later events of the same entry need
   * smaller values than this one.
   */
  minutesAgo: number;
  /**
   * Left out when the work was not carried out yet. A value of 6 * DAY - 12 beside a minutesAgo of
   * 6 * DAY means that it was applied 12 minutes after it was asked for.
   */
  appliedMinutesAgo?: number;
}

/**
 * rolledBackMinutesAgo makes sense only together with appliedMinutesAgo and has to be the smaller
 * of the two: 6 * DAY - 47 after 6 * DAY - 12 is a rollback 35 minutes after the change. The
 * operations differ in shape by op: an update carries fields and removeFields, a create carries
 * data, and a delete has the path alone.
 */
type SampleRequest = Made & { rolledBackMinutesAgo?: number } & Pick<
    DataMaintenanceRequest,
    'environment' | 'title' | 'purpose' | 'operations' | 'assistant' | 'issueId' | 'issueIdentifier'
  >;
/**
 * stoppedBy holds the reason why a copy broke off, as a text to read, and not a login as by does.
 * The entry that has it also has appliedMinutesAgo, because the copy had started before it
 * stopped.
 */
type SampleCopy = Made & { stoppedBy?: string } & Pick<
    DataCopy,
    | 'sourceEnvironment'
    | 'targetEnvironment'
    | 'mode'
    | 'scope'
    | 'includeAuth'
    | 'collections'
    | 'title'
    | 'execution'
    | 'issueId'
    | 'issueIdentifier'
  >;

/**
 * Minutes in a day, the unit of all the times here.
 */
const DAY = 1440;
/**
 * The ids behind this path follow the numbering in sampleDocuments, four to a name, and the titles
 * rely on it: deliveryRoutes/0005 is the first entry of the second route, and customers/0004 is
 * the fourth entry of the first customer. photoCategories/0013 is the last one that dev has, since
 * four names make 16 entries less a lag of 3. Reordering the names there would make these requests
 * touch other entries than their titles say.
 */
const MASTER = 'tavin-ERP-master/v0';
/**
 * Spread into entries that belong to no ticket. The two fields go together: both are null, or both
 * are set, and then the number inside the stableId text has to match the one in issueIdentifier.
 */
const noTicket = { issueId: null, issueIdentifier: null };

/** Oldest first, because each begins with the data that the one before left. */
export const sampleRequests: readonly SampleRequest[] = [
  {
    projectKey: 'pelorin',
    by: 'takumi',
    minutesAgo: 6 * DAY,
    appliedMinutesAgo: 6 * DAY - 12,
    rolledBackMinutesAgo: 6 * DAY - 47,
    environment: 'test',
    title: '市内B便を休止にする',
    purpose: '配送コースの統合を試すため。',
    operations: [
      { op: 'update', path: `${MASTER}/deliveryRoutes/0005`, fields: { isActive: false }, removeFields: [] },
    ],
    assistant: null,
    ...noTicket,
  },
  {
    projectKey: 'pelorin',
    by: 'takumi',
    minutesAgo: 2 * DAY + 90,
    appliedMinutesAgo: 2 * DAY + 55,
    environment: 'production',
    title: '仕入先の休業日を初期登録する',
    purpose: '休業日の項目を公開する前に、4社分を入れておきます。',
    operations: [
      { op: 'update', path: `${MASTER}/suppliers/0001`, fields: { closedDays: ['日', '祝'] }, removeFields: [] },
      { op: 'update', path: `${MASTER}/suppliers/0005`, fields: { closedDays: ['水', '日'] }, removeFields: [] },
      { op: 'create', path: `${MASTER}/holidays/obon`, data: { code: 'obon', name: 'お盆休み', isActive: true } },
    ],
    assistant: null,
    issueId: stableId('pelorin ticket 480'),
    issueIdentifier: 'PEL-480',
  },
  {
    projectKey: 'pelorin',
    by: 'mizuho',
    minutesAgo: 190,
    environment: 'production',
    title: '丸山青果の締め日と与信限度額を改める',
    purpose: '4月からの契約変更に合わせます。契約書は営業部で確認済みです。',
    operations: [
      {
        op: 'update',
        path: `${MASTER}/customers/0001`,
        fields: { closingDay: 31, creditLimit: 1_800_000, 'address.line': 'みなと通り8-15' },
        removeFields: ['sortOrder'],
      },
      { op: 'delete', path: `${MASTER}/customers/0004` },
    ],
    assistant: {
      instruction: '丸山青果の締め日を月末に、与信限度額を180万円にする。使っていない4番の枝番は消す',
      answer: '得意先 0001 の項目を3つ改め、0004 を削除する案です。',
    },
    ...noTicket,
  },
  {
    projectKey: 'fendral',
    by: 'minato',
    minutesAgo: DAY,
    environment: 'dev',
    title: '写真分類「完成」の並びを先頭にする',
    purpose: '',
    operations: [{ op: 'update', path: `${MASTER}/photoCategories/0013`, fields: { sortOrder: 1 }, removeFields: [] }],
    assistant: null,
    ...noTicket,
  },
];

/**
 * Oldest first as well, and the three cover different outcomes: one broke off, one was applied,
 * and one has not been applied yet. With the scope "collections" the paths name collections below
 * the root, while with "tree" they name the root documents themselves. Only the tree copy includes
 * the sign-in accounts and runs as async.
 */
export const sampleCopies: readonly SampleCopy[] = [
  {
    projectKey: 'pelorin',
    by: 'kaede',
    minutesAgo: 3 * DAY,
    appliedMinutesAgo: 3 * DAY - 8,
    stoppedBy: 'Firestoreの書き込み上限に達したため、途中で停止しました',
    sourceEnvironment: 'staging',
    targetEnvironment: 'test',
    mode: 'upsert',
    scope: 'collections',
    includeAuth: false,
    collections: [`${MASTER}/suppliers`, `${MASTER}/warehouses`],
    title: '仕入先と倉庫をテスト環境へそろえる',
    execution: 'sync',
    ...noTicket,
  },
  {
    projectKey: 'pelorin',
    by: 'takumi',
    minutesAgo: DAY + 60,
    appliedMinutesAgo: DAY + 41,
    sourceEnvironment: 'production',
    targetEnvironment: 'staging',
    mode: 'replace',
    scope: 'collections',
    includeAuth: false,
    collections: [`${MASTER}/items`, `${MASTER}/customers`, `${MASTER}/taxRates`],
    title: '本番の商品・得意先マスタでステージングを置き換える',
    execution: 'sync',
    issueId: stableId('pelorin ticket 480'),
    issueIdentifier: 'PEL-480',
  },
  {
    projectKey: 'pelorin',
    by: 'sota',
    minutesAgo: 42,
    sourceEnvironment: 'production',
    targetEnvironment: 'dev',
    mode: 'replace',
    scope: 'tree',
    includeAuth: true,
    collections: [MASTER, 'tavin-ERP-transaction/v0'],
    title: '不具合の再現のため、本番のデータを開発環境へ丸ごとコピーする',
    execution: 'async',
    ...noTicket,
  },
];
