/** What the test centre knows of the products under test: their units, and the cases that each unit's spec lists. */

export interface TestCase {
  /** Unlike elsewhere the numbers go on from unit to unit, so that a finding ticket's case is clear without its unit. */
  id: string;
  name: string;
  steps: string;
  expected: string;
  /**
   * Null for a stale case too, so null alone does not mean that the last result still holds;
   * `isStale` has to be read with it. The two never occur together, because a row has one place
   * for either.
   */
  trouble: Trouble | null;
  /** The code of its screen has changed since its last run. */
  isStale: boolean;
}

/** Why a case does not pass: it fails, it can't be judged, or it is left to people from the start. */
type Trouble = readonly [verdict: 'ng' | 'unknown' | 'deferred', ...notes: string[]];

/**
 * The full form of a unit, which `catalogue` derives from the shorter `UnitRow`.
 */
export interface TestUnit {
  /**
   * Unique within a project only: 'reports' is a unit of both pelorin and fendral.
   */
  id: string;
  name: string;
  description: string;
  /**
   * Also decides whether the unit has extra cases: 'llm' units get them, 'playwright' units get an
   * empty list.
   */
  executor: 'playwright' | 'llm';
  /**
   * False for a unit in preparation, which stays in the list all the same.
   */
  enabled: boolean;
  /**
   * Derived from the id, so 'orders' becomes '/orders'; renaming the id moves the route with it.
   */
  route: string;
  /** The documents of its spec, by file name; with more than one the spec is a folder. */
  documents: Record<string, TestCase[]>;
  /** What the AI tester checks of its own accord. */
  extraCases: TestCase[];
}

/**
 * The fourth place is left out for a case without trouble. It holds either the word 'stale' or a
 * verdict with its notes, and `toCase` sorts the two into separate fields.
 */
type CaseRow = readonly [name: string, steps: string, expected: string, trouble?: Trouble | 'stale'];
interface UnitRow {
  id: string;
  name: string;
  description: string;
  /** "llm" unless given. */
  executor?: TestUnit['executor'];
  /**
   * The type allows no `false`: leaving the field out is how a unit is enabled.
   */
  isInPreparation?: true;
  /**
   * The order of documents and of their rows sets the case numbers. An empty object is allowed and
   * uses up no number.
   */
  cases: Record<string, readonly CaseRow[]>;
}

/**
 * The same rows serve each 'llm' unit, so their ids, CRUD-1 to CRUD-4, repeat from unit to unit
 * and identify a case only together with its unit. They take no TC number.
 */
const EXTRA_CASES = [
  ['一覧を表示する', '画面を開く', '一覧が表示され、エラーが出ない'],
  ['新しく登録する', '必須の項目だけを入れて登録する', '登録した内容が一覧に表示される'],
  ['内容を変更する', '登録したものを開き、名前を変えて保存する', '変えた名前が一覧に表示される'],
  ['削除する', '登録したものを削除する', '一覧から消え、検索しても出ない'],
] as const;

/**
 * Turns a row into a case. 'stale' must be told apart before the fallback to null, or the bare
 * word would end up in `trouble`, where readers expect a tuple. A row with ['ng', ...] keeps its
 * tuple and is not stale; a row of three gets null and false.
 */
const toCase = (id: string, [name, steps, expected, trouble]: CaseRow): TestCase => ({
  id,
  name,
  steps,
  expected,
  trouble: trouble === 'stale' ? null : (trouble ?? null),
  isStale: trouble === 'stale',
});

/**
 * Fills in what the rows leave out: executor, route, enabled flag, case ids and extra cases. It
 * takes all units of a project in one call, since the numbering runs through them and starts over
 * with the next call.
 */
function catalogue(rows: readonly UnitRow[]): TestUnit[] {
  // Lives outside the loop over units, so numbers carry on: the 13 cases of pelorin's orders take
  // TC-001 to TC-013, and customers goes on with TC-014.
  let count = 0;
  // Each call uses up a number, so it must run exactly once per row and in row order. Padding only
  // fills up to three digits and cuts nothing: 7 gives TC-007, 1000 would give TC-1000.
  const nextId = () => `TC-${String(++count).padStart(3, '0')}`;
  return rows.map(({ id, name, description, executor = 'llm', isInPreparation, cases }) => ({
    id,
    name,
    description,
    executor,
    enabled: !isInPreparation,
    route: `/${id}`,
    documents: Object.fromEntries(
      Object.entries(cases).map(([document, list]) => [document, list.map((row) => toCase(nextId(), row))]),
    ),
    extraCases: executor === 'llm' ? EXTRA_CASES.map((row, index) => toCase(`CRUD-${index + 1}`, row)) : [],
  }));
}

/**
 * Put new cases at the very end to keep the existing ids: a row added further up shifts the number
 * of each case after it, in later units too. Within a unit the documents count in the order
 * written, so in reports the first document holds TC-045 to TC-047 and the second TC-048 and
 * TC-049. The last unit has no documents and adds nothing to the count.
 */
const pelorin: readonly UnitRow[] = [
  {
    id: 'orders',
    name: '受注管理',
    description: '得意先からの注文を登録し、出荷へ渡すまでを確かめます',
    cases: {
      'orders.md': [
        ['受注を1件登録する', '得意先と商品を選び、数量を入れて登録する', '受注一覧の先頭に表示される'],
        ['得意先ごとの単価が入る', '単価表のある得意先を選んで商品を加える', '単価表の単価が入る'],
        ['明細を10行登録する', '商品を10行加えて登録する', '10行とも保存され、合計が合う'],
        ['受注を複製する', '既存の受注で「複製」を押す', '明細が写り、配送日は空になる'],
        ['備考が出荷指示に渡る', '備考を入れて登録し、出荷指示を開く', '同じ備考が表示される'],
        ['締め時刻を過ぎた受注は翌日になる', '便の締め時刻のあとに登録する', '配送日が翌営業日になる', 'stale'],
        ['数量が1未満の行は登録できない', '数量に0を入れて登録する', '「1以上で入力してください」と表示される'],
        ['与信枠を超えると知らせる', '与信枠を超える金額の明細を入れる', '登録前に警告が表示される', 'stale'],
        ['受注を取り消す', '出荷前の受注で「取消」を押す', '状態が「取消」になり、引当が戻る'],
        ['出荷済みの受注は取り消せない', '出荷済みの受注を開く', '「取消」が押せない'],
        ['受注日で絞り込む', '受注日に今週を指定する', '今週の受注だけが並ぶ'],
        ['得意先名で検索する', '「青果」で検索する', '名前に青果を含む得意先の受注だけが並ぶ'],
        ['CSVに書き出す', '一覧で「CSV出力」を押す', '表示中の受注だけが書き出される'],
      ],
    },
  },
  {
    id: 'customers',
    name: '得意先マスタ',
    description: '得意先の登録と、住所・請求先・休業日の扱いを確かめます',
    cases: {
      'customers.md': [
        ['郵便番号から住所を補う', '郵便番号を入れる', '住所欄に市区町村まで入る'],
        ['ハイフンなしの郵便番号でも補う', '7桁の数字だけで郵便番号を入れる', '住所欄に市区町村まで入る'],
        ['請求先を別に決める', '請求先に本社を選んで保存する', '請求書の宛名が本社になる'],
        ['同じコードは登録できない', '使用中の得意先コードで登録する', '「使われています」と表示される'],
        ['休業日を登録する', '毎週水曜を休業日にする', '配送日に水曜が選べない', 'stale'],
        ['取引停止の得意先は受注で選べない', '取引停止にしてから受注を登録する', '得意先の候補に出ない'],
      ],
    },
  },
  {
    id: 'inventory',
    name: '在庫管理',
    description: '入出庫と引当が在庫数に正しく表れることを確かめます',
    cases: {
      'inventory.md': [
        ['入荷で在庫が増える', '入荷を10個登録する', '在庫が10個増える'],
        ['引当で有効在庫が減る', '受注を登録する', '実在庫は変わらず、有効在庫だけが減る'],
        ['倉庫間で移動する', '本店倉庫から東倉庫へ5個移す', '両方の在庫が5個ずつ変わる'],
        [
          '棚卸の差異を反映する',
          '実数を入れて棚卸を確定する',
          '在庫が実数に合い、差異の履歴が残る',
          ['unknown', '棚卸の確定に30分ほどかかり、時間内に結果を確かめられませんでした'],
        ],
        ['賞味期限の近い順に引き当てる', '期限の違う在庫がある商品を受注する', '期限の近いロットから引き当たる'],
        ['安全在庫を下回ると知らせる', '安全在庫を下回る受注を登録する', '発注の候補に表示される'],
        ['在庫の履歴をたどる', '在庫の履歴を開く', '入出庫が新しい順に並び、合計が今の在庫に合う'],
      ],
    },
  },
  {
    id: 'shipping',
    name: '出荷・配送',
    description: '出荷指示から配送便への割り当て、送り状までを確かめます',
    cases: {
      'shipping.md': [
        ['出荷指示を作る', '当日の受注から出荷指示を作る', '便ごとにまとまって表示される'],
        [
          '同じ便の伝票を1枚にまとめる',
          '同じ便・同じ得意先の受注を2件出荷する',
          '納品書が1枚になる',
          [
            'ng',
            '再現手順: 便名の末尾に空白がある受注と、ない受注を1件ずつ出荷する',
            '期待値: 納品書が1枚にまとまる',
            '実測値: 納品書が2枚に分かれる',
          ],
        ],
        ['便を変更する', '出荷指示の便を「市内B」に変える', '締め時刻と並び順が変わる'],
        ['一部だけ出荷する', '10個のうち6個を出荷する', '残り4個が出荷待ちに残る'],
        [
          '送り状を運送会社へ渡す',
          '送り状データを送信する',
          '運送会社の画面に表示される',
          ['deferred', '運送会社のシステムにつながる検証環境がありません'],
        ],
        ['出荷を取り消す', '出荷済みの指示を取り消す', '在庫と受注の状態が戻る'],
      ],
    },
  },
  {
    id: 'billing',
    name: '請求・入金',
    description: '締め処理、請求書の金額、入金の消込を確かめます',
    cases: {
      'billing.md': [
        ['月末で締める', '当月の締め処理を実行する', '出荷済みの受注だけが請求に入る'],
        ['消費税を税率ごとに計算する', '8%と10%の商品を請求する', '税率ごとの小計と税額が表示される'],
        ['締め直す', '締め済みの請求に受注を加えて締め直す', '請求番号は変わらず、金額だけが変わる'],
        [
          '値引きを明細に分ける',
          '請求書全体に値引きを入れる',
          '税率ごとに按分される',
          [
            'ng',
            '再現手順: 8%の商品300円と10%の商品700円に、100円の値引きを入れる',
            '期待値: 値引きが30円と70円に分かれる',
            '実測値: 値引きがすべて10%の側に入る',
          ],
        ],
        ['入金を請求に割り当てる', '振込1件を請求1件に割り当てる', '請求の残高が0になる'],
        [
          '銀行の振込データを取り込む',
          '前日の振込データを取り込む',
          '入金一覧に並ぶ',
          ['deferred', '銀行が渡す振込データがないと確かめられません'],
        ],
        ['督促の対象を一覧にする', '期日を過ぎた請求を開く', '遅れた日数の多い順に並ぶ'],
      ],
    },
  },
  {
    id: 'purchases',
    name: '発注・入荷',
    description: '仕入先への発注から、入荷の検品までを確かめます',
    cases: {
      'purchases.md': [
        ['発注の候補を作る', '安全在庫を下回った商品で候補を作る', '仕入先ごとにまとまる'],
        ['発注書を送る', '発注を確定する', '仕入先の宛先で発注書が作られる'],
        ['入荷を検品する', '10個のうち1個を不良にする', '9個が在庫に入り、1個が返品待ちになる'],
        ['入荷予定日を変える', '入荷予定日を翌週に変える', 'カレンダーの翌週に表示される'],
        ['仕入単価の変更を記録する', '仕入単価を変えて発注する', '変更の前後と日付が履歴に残る'],
      ],
    },
  },
  {
    id: 'reports',
    name: '帳票出力',
    description: '請求書・納品書などのPDFが崩れずに出ることを確かめます',
    executor: 'playwright',
    cases: {
      '01-請求書.md': [
        ['請求書を1枚に収める', '明細5行の請求書を出力する', 'A4縦1枚に収まる'],
        ['請求書の宛名に敬称をつける', '担当者のいない得意先で出力する', '「御中」がつく'],
        ['明細が多いと次の頁へ続く', '明細40行の請求書を出力する', '2頁目にも見出しがつく'],
      ],
      '02-納品書.md': [
        ['納品書に金額を載せない', '金額なしを選んで出力する', '単価と金額の欄がない'],
        ['控えを続けて印刷する', '控えありを選んで出力する', '納品書のあとに控えが出る'],
      ],
    },
  },
  {
    id: 'signin',
    name: 'ログインと権限',
    description: 'ログイン、権限ごとに見える画面、操作の記録を確かめます',
    executor: 'playwright',
    cases: {
      'signin.md': [
        ['正しいパスワードで入る', 'IDとパスワードを入れる', '受注一覧が表示される'],
        ['5回まちがえると待たされる', 'パスワードを5回まちがえる', '「15分後にお試しください」と表示される'],
        ['倉庫担当には請求が見えない', '倉庫担当で入る', 'メニューに請求がない'],
        ['請求の画面を直接開いても断る', '倉庫担当で請求のURLを開く', '「権限がありません」と表示される'],
      ],
    },
  },
  {
    id: 'mobile-stock',
    name: '倉庫モバイル',
    description: '端末のバーコード読み取りと棚卸。テスト用の端末を用意しています',
    isInPreparation: true,
    cases: {},
  },
];

/**
 * Numbered apart from pelorin, from TC-001 again, so a case id is unique only within its project.
 * The three units of 4, 4 and 3 cases end at TC-011.
 */
const fendral: readonly UnitRow[] = [
  {
    id: 'photos',
    name: '写真台帳',
    description: '現場で撮った写真の取り込みと、台帳への整理を確かめます',
    cases: {
      'photos.md': [
        ['写真を台帳に加える', '写真を3枚選んで加える', '台帳に3枚並ぶ'],
        [
          '撮影順に並べる',
          '別々の端末で撮った写真を加える',
          '撮影した時刻の順に並ぶ',
          ['ng', '期待値: 撮影時刻の順に並ぶ', '実測値: 送信が終わった順に並ぶ'],
        ],
        ['黒板の文字で探す', '「基礎配筋」で検索する', '黒板に基礎配筋とある写真が並ぶ'],
        ['台帳をPDFにする', '台帳で「PDF」を押す', '1頁に3枚ずつ、説明とともに並ぶ'],
      ],
    },
  },
  {
    id: 'reports',
    name: '日報',
    description: '職長の日報の提出から、監督の承認までを確かめます',
    cases: {
      'reports.md': [
        ['日報を提出する', '作業内容と人数を入れて提出する', '監督の承認待ちに表示される'],
        ['前日の日報を写す', '「前日から写す」を押す', '作業内容が写り、日付は今日になる'],
        ['承認を差し戻す', '理由を入れて差し戻す', '職長の画面に理由が表示される', 'stale'],
        ['他社の日報は見えない', '協力会社の職長で一覧を開く', '自社の日報だけが並ぶ'],
      ],
    },
  },
  {
    id: 'schedule',
    name: '工程表',
    description: '工程の登録と、遅れの見え方を確かめます',
    executor: 'playwright',
    cases: {
      'schedule.md': [
        ['工程を加える', '開始日と日数を入れる', '工程表に帯が表示される'],
        ['前の工程が延びると後ろも動く', '前の工程を2日延ばす', '続く工程が2日後ろへ動く'],
        ['週単位で印刷する', '「週」を選んで印刷する', 'A3横1枚に2週間分が収まる'],
      ],
    },
  },
];

/** Read anew for each world: spec fixes change the cases. */
export const sampleTests = (): Record<string, TestUnit[]> => ({
  pelorin: catalogue(pelorin),
  fendral: catalogue(fendral),
});

/**
 * Joins the documents in their written order, which keeps the cases in ascending number. A unit
 * without documents gives an empty list.
 */
export const specCasesOf = (unit: TestUnit): TestCase[] => Object.values(unit.documents).flat();
/**
 * Spec cases come first, then the extra ones: 13 + 4 = 17 for pelorin's orders, 5 + 0 for its
 * reports. A unit in preparation is not left out, so mobile-stock still gives its 4 extra cases.
 * The list is new on each call, but the case objects in it are the unit's own.
 */
export const casesOf = (unit: TestUnit): TestCase[] => [...specCasesOf(unit), ...unit.extraCases];
