/*
 * Generates the contents of a project's database, and its sign-in records, as pairs of path or id
 * and data, yielded one at a time. One number per environment, its lag, drives the differences: a
 * higher lag means fewer master entries and orders, more entries with old values, and fewer people
 * who can sign in. sampleDocuments walks the master tables, lets masterEntry build each entry, and
 * then hands over to transactions. Values are computed from the running index, with no randomness
 * and no clock, so two environments can be compared entry by entry.
 */
import { MASTER_ROOT, TRANSACTION_ROOT } from '#shared/maintenance/copies';
import type { DocumentData } from '#shared/maintenance/documents';
import type { DataMaintenanceEnvironment } from '#shared/maintenance/environments';
import { stableId } from './ids';
import { samplePeople } from './samplePeople';

/** The Firestore data of the sample products. Every environment holds the same business, as it stood some time ago. */

/** How far an environment lags behind the real business. */
const LAG: Readonly<Record<DataMaintenanceEnvironment, number>> = { production: 0, staging: 1, test: 2, dev: 3 };

/**
 * Keys are collection names and go straight into the document path. The position of a name fixes
 * its ids, since each name fills four consecutive ones: the second tax rate takes 0005 to 0008,
 * and masterEntry refers to taxRates/0005. Putting a new name anywhere but at the end moves the
 * ids of all names after it.
 */
const COMMON_MASTERS: Readonly<Record<string, readonly string[]>> = {
  approvalFlows: ['標準(上長のみ)', '購買申請(10万円以上)', '値引き申請'],
  bankAccounts: ['みずなら銀行 本店営業部', '海辺信用金庫 港支店'],
  calendars: ['本社カレンダー', '倉庫カレンダー', '工場カレンダー'],
  departments: ['営業部', '物流部', '購買部', '経理部', '情報システム室'],
  employees: samplePeople.map(({ displayName }) => displayName),
  holidays: ['年末年始', '夏季休業', '創立記念日'],
  mailTemplates: ['受付のお知らせ', '発送のお知らせ', 'お支払いのお願い', 'パスワードの再設定'],
  numbering: ['受注番号', '出荷番号', '請求番号', '見積番号'],
  paymentTerms: ['月末締め翌月末払い', '20日締め翌月20日払い', '都度払い', '前払い'],
  permissions: ['管理者', '責任者', '担当者', '閲覧のみ'],
  printTemplates: ['請求書(標準)', '請求書(適格請求書)', '納品書', '見積書', 'ピッキングリスト'],
  taxRates: ['標準税率 10%', '軽減税率 8%', '非課税', '対象外'],
  units: ['個', '箱', 'ケース', '本', '袋', 'kg', 'm', '式'],
};

/**
 * Tables that a single project has on top of the common ones, by project key. They are spread
 * after COMMON_MASTERS, so a collection named in both would take its names from here. The position
 * of a name decides its ids here as well.
 */
const OWN_MASTERS: Readonly<Record<string, Readonly<Record<string, readonly string[]>>>> = {
  pelorin: {
    customers: [
      '丸山青果',
      '北浜水産',
      'ミナト食品',
      'あおぞら食堂',
      'ベーカリー麦の穂',
      '松風旅館',
      '港南給食センター',
    ],
    deliveryRoutes: ['市内A便', '市内B便', '県外便', '早朝便'],
    items: [
      'ホールトマト缶 400g',
      '国産小麦粉 25kg',
      '冷凍むきえび 1kg',
      'オリーブ油 5L',
      '北海道バター 450g',
      '有機にんじん 10kg',
      '業務用マヨネーズ 1kg',
      'だし昆布 500g',
      '冷凍ほうれん草 500g',
      '米酢 1.8L',
      '乾燥わかめ 200g',
      'あらびきこしょう 100g',
    ],
    suppliers: ['南洋トレーディング', '北の牧場', '瀬戸内海産', '山根製粉'],
    temperatureZones: ['常温', '冷蔵', '冷凍'],
    warehouses: ['港倉庫', '内陸センター', '冷凍棟'],
  },
  fendral: {
    contractors: ['三枝工務店', '東和設備', '大川電設', '木暮塗装'],
    photoCategories: ['着工前', '施工状況', '配筋検査', '完成'],
    sites: ['駅前再開発 A棟', '中央橋補修', '第二小学校 体育館', '海岸通り集合住宅'],
    workTypes: ['土工', '型枠', '鉄筋', '電気', '内装'],
  },
  qtm: {
    customers: ['東都精機', '片桐製作所', 'ヤマセ工業', '新栄機械'],
    items: [
      '深溝玉軸受 6204ZZ',
      'タイミングベルト S5M',
      '空圧シリンダ φ40',
      '六角穴付ボルト M8×30',
      'オイルシール TC25',
    ],
    makers: ['日昇ベアリング', 'アサヒ空圧', '関東ねじ'],
    substituteItems: ['6204ZZ → 6204DDU', 'S5M → HTD5M'],
  },
  'tavin-hr': {
    allowances: ['通勤手当', '住宅手当', '役職手当'],
    leaveTypes: ['年次有給休暇', '夏季休暇', '慶弔休暇', '看護休暇'],
    offices: ['本社', '大阪支店', '福岡営業所'],
    workRules: ['標準勤務', '時差勤務', '短時間勤務'],
  },
  morva: {
    customers: ['株式会社ホシノ', '中村商事', '有限会社かもめ'],
    items: ['梱包テープ 48mm', '緩衝材ロール', '段ボール箱 120サイズ', 'ラベル用紙 A4'],
    warehouses: ['本社倉庫', '外部委託倉庫'],
  },
};

/** Names come again with a number, as in real master data. */
const ENTRIES_PER_NAME = 4;

/**
 * Builds a tagged plain object instead of a Date, in the same $type and value form as the
 * reference in taxRate. Date.UTC carries surplus days over into later months, so large day numbers
 * such as the 200 and up in masterEntry, or the index of an order, still give a valid time.
 */
const timestamp = (day: number) => ({
  $type: 'timestamp',
  value: new Date(Date.UTC(2025, 0, 6 + day, 1, 30)).toISOString(),
});

/**
 * Builds one entry from its zero-based index; the same index gives the same code and name in every
 * environment, and only values that depend on isOld differ. With lag 0 nothing is old, with lag 1
 * indexes 0, 5, 10 and so on are, and with lag 3 three entries out of five.
 */
function masterEntry(collection: string, name: string, index: number, lag: number): DocumentData {
  // What was changed since an environment got its data is still the old way there.
  const isOld = index % 5 < lag;
  // Position of the name in its list, used here as a day offset. Index 5 gives round 1, so its
  // updatedAt is day 1 when old and day 201 otherwise; current entries therefore carry a later
  // time than old ones.
  const round = Math.floor(index / ENTRIES_PER_NAME);
  // Index 5 gets code 0006, the second name with " (2)" after it, and sortOrder 60. Every eleventh
  // entry is inactive unless it is old: index 10 is inactive in production but still active in
  // staging, where 10 % 5 is below the lag of 1.
  const common = {
    code: String(index + 1).padStart(4, '0'),
    name: index % ENTRIES_PER_NAME === 0 ? name : `${name} (${(index % ENTRIES_PER_NAME) + 1})`,
    isActive: isOld || index % 11 !== 10,
    sortOrder: (index + 1) * 10,
    updatedAt: timestamp(isOld ? round : 200 + round),
  };
  // Old items cost 30 less, which shows up as a price change between environments: index 1 costs
  // 380 + 137 = 517 in production and 487 in test. The tax reference points at id 0005, the first
  // entry of the second name in taxRates, so it depends on the order of that list.
  if (collection === 'items') {
    return {
      ...common,
      price: 380 + ((index * 137) % 4200) - (isOld ? 30 : 0),
      taxRate: { $type: 'reference', value: `${MASTER_ROOT}/taxRates/0005` },
      tags: index % 3 === 0 ? ['定番', '値上げ対象'] : ['定番'],
    };
  }
  if (collection === 'customers' || collection === 'suppliers') {
    // The credit limit runs from 500,000 to 2,500,000 in steps of 250,000. Index 1 gives 7 % 9 = 7
    // steps, so 2,250,000. It does not depend on isOld, whereas closingDay does.
    return {
      ...common,
      closingDay: isOld ? 31 : 20,
      creditLimit: 500_000 + ((index * 7) % 9) * 250_000,
      address: { zip: `220-${String(1000 + index)}`, city: '横浜市西区', line: `みなと通り${index + 1}-2` },
    };
  }
  return common;
}

const ORDERS = 900;

/**
 * Yields each order directly before its two lines and, where there is one, its invoice. The order
 * count is divided by 1 + lag: 900 in production, then 450, 300 and 225. Numbering starts at the
 * same value everywhere, so an environment that lags holds the first part of the same series.
 */
function* transactions(lag: number): Generator<readonly [string, DocumentData]> {
  const count = Math.round(ORDERS / (1 + lag));
  for (let index = 0; index < count; index += 1) {
    const number = `R-${String(240_001 + index)}`;
    const path = `${TRANSACTION_ROOT}/orders/${number}`;
    // True for the last 39 orders, in production indexes 861 to 899. Because it is measured from
    // the end of the list, an order still open in staging can be shipped in production.
    const isOpen = index > count - 40;
    yield [
      path,
      {
        number,
        customer: `${MASTER_ROOT}/customers/0001`,
        status: isOpen ? '受付' : '出荷済み',
        orderedAt: timestamp(index),
      },
    ];
    for (const line of [1, 2]) {
      yield [`${path}/lines/${line}`, { item: `${MASTER_ROOT}/items/000${line}`, quantity: ((index + line) % 12) + 1 }];
    }
    // Open orders get no invoice, and of the shipped ones every third does. The invoice reuses the
    // digits of its order number behind another prefix. Its total comes from the index alone, for
    // example 4000 + 1839 = 5839 for index 3, and is not the sum of the lines.
    if (!isOpen && index % 3 === 0) {
      yield [
        `${TRANSACTION_ROOT}/invoices/B-${240_001 + index}`,
        { order: number, total: 4000 + ((index * 613) % 90_000) },
      ];
    }
  }
}

/**
 * The two root documents and the settings come first, then the master tables, and the transactions
 * last. As a generator it does nothing until it is iterated, and each call starts from the
 * beginning.
 */
export function* sampleDocuments(
  projectKey: string,
  environment: DataMaintenanceEnvironment,
): Generator<readonly [string, DocumentData]> {
  const lag = LAG[environment];
  yield [MASTER_ROOT, { schemaVersion: 12 }];
  yield [TRANSACTION_ROOT, { schemaVersion: 8 }];
  yield ['systemSettings/general', { timeZone: 'Asia/Tokyo', maintenanceMode: false, release: `2025.${12 - lag}` }];
  yield ['systemSettings/notifications', { mail: true, senderName: '受付窓口' }];
  // A project key without tables of its own gives undefined here, and spreading that adds nothing,
  // so such a project has only the common tables.
  for (const [collection, names] of Object.entries({ ...COMMON_MASTERS, ...OWN_MASTERS[projectKey] })) {
    // The last entries are missing where the environment lags, as if they had been added since:
    // four names make 16 entries in production and 13 in dev.
    const count = names.length * ENTRIES_PER_NAME - lag;
    for (let index = 0; index < count; index += 1) {
      // The index stays below names.length * ENTRIES_PER_NAME, so the lookup finds a name and the
      // empty fallback only satisfies the type.
      const name = names[Math.floor(index / ENTRIES_PER_NAME)] ?? '';
      // Must be formed like the code field in masterEntry, so that the id of a document and its
      // code agree.
      const id = String(index + 1).padStart(4, '0');
      yield [`${MASTER_ROOT}/${collection}/${id}`, masterEntry(collection, name, index, lag)];
    }
    // One extra entry per collection that exists in dev alone. Its id lies outside the numbered
    // series, so it cannot collide with a generated one, and it has neither sortOrder nor
    // updatedAt.
    if (environment === 'dev') {
      yield [
        `${MASTER_ROOT}/${collection}/test-01`,
        { code: 'test-01', name: '動作確認用(消してよい)', isActive: true },
      ];
    }
  }
  yield* transactions(lag);
}

/** Who can sign in to a product: everybody at work, and in development somebody to try things with. */
export function* sampleSignIns(environment: DataMaintenanceEnvironment): Generator<readonly [string, DocumentData]> {
  // Drops people from the front of the list, one for each step of lag: nobody is missing in
  // production, the first three are in dev.
  const people = samplePeople.slice(LAG[environment]);
  for (const { loginId, displayName } of people) {
    yield [stableId(`sign-in ${loginId}`), { email: `${loginId}@example.jp`, displayName }];
  }
  // Added after the people and not taken from samplePeople, so the list of employees in the master
  // data does not contain this account.
  if (environment === 'dev') yield [stableId('sign-in tester'), { email: 'tester@example.jp', displayName: '確認用' }];
}
