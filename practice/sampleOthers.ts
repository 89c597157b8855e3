/*
 * Supplies the tickets of the five smaller projects as fixed lists and exports them in one table
 * by project key. Each list starts with a few tickets written out in full and continues with short
 * rows that briefly turns into the same type. Within a list the numbers fall by one from entry to
 * entry, without gaps. Ages are texts such as 21m, 3h or 2d counted back from now, and in these
 * lists no ticket was updated longer ago than it was created.
 */
import { ticketTestMarkdown } from '#shared/compose/ticketTest';
import { PLATFORM_ORIGIN } from '#shared/core/platform';
import { site } from '#shared/site';
import { briefly, type SampleTicket } from './sampleTicket';

/**
 * The short rows are read by position: number, title, state, age when created, age when updated,
 * reporter, labels and, in some, one more login. They carry no text, priority or comments, so a
 * ticket that needs these has to be written out in full. The test ticket gets its text from
 * ticketTestMarkdown; in the "goal" mode its steps stay empty and the goal says what to check.
 * Comments run from oldest to newest, and the last one has the same age as the update of its
 * ticket.
 */
const fendral: readonly SampleTicket[] = [
  {
    number: 288,
    title: '工事写真が撮影順に並ばない',
    state: '実装中',
    created: '2d',
    updated: '21m',
    reporter: 'minato',
    priority: 2,
    labels: ['バグ', '現場アプリ'],
    delegated: true,
    text: `
電波の届かない現場で撮った写真が、送信した順に並びます。黒板の番号と合わず、報告書を作るときに並べ直しています。

![image](https://${site.ATTACHMENT_HOST}/fendral/photo-order.png)

撮影時刻で並べ、同じ時刻なら撮影した番号で並べてください。`,
    comments: [['agent', '21m', '端末の時計がずれている場合に備え、撮影の通し番号も記録するようにします。']],
  },
  {
    number: 287,
    title: '日報の承認依頼が届かない現場がある',
    state: '要人間対応',
    created: '3d',
    updated: '3h',
    reporter: 'akane',
    priority: 1,
    labels: ['バグ', '要対応:インフラ障害'],
    delegated: true,
    text: '北関東の3現場で、昨日の夕方から承認依頼のメールが届いていません。',
    comments: [
      ['agent', '4h', 'メール送信の契約数を超えていました。上限の引き上げは管理画面から人が行う必要があります。'],
      ['takumi', '3h', '引き上げを申請しました。明日の朝に反映される見込みです。'],
    ],
  },
  {
    number: 286,
    title: '工程表を週単位で印刷する',
    state: 'レビュー中',
    created: '6d',
    updated: '1h',
    reporter: 'takumi',
    priority: 3,
    labels: ['機能追加'],
    delegated: true,
    pullRequest: 902,
    text: '職長会議で配るため、A3横1枚に2週間分を収めたいです。',
  },
  {
    number: 285,
    title: '協力会社は自社の日報だけを見られることを確かめる',
    state: 'テスト中',
    created: '7h',
    updated: '44m',
    reporter: 'akane',
    labels: ['テスト'],
    delegated: true,
    text: ticketTestMarkdown({
      version: 1,
      mode: 'goal',
      execution: 'test_and_fix',
      goal: '協力会社の利用者で入ったとき、他社の日報が一覧にも検索にも出ないこと。',
      kind: 'permission',
      environment: 'test',
      targetUrl: '',
      role: '協力会社の職長',
      preconditions: '',
      steps: [],
    }),
  },
  ...briefly([
    [284, '黒板の文字を写真から読み取る', '未対応', '8d', '2d', 'minato', ['機能追加', '現場アプリ'], 'minato'],
    [283, '現場の地図に資材置き場を示す', '未対応', '9d', '3d', 'takumi', ['機能追加']],
    [282, '写真の送信を夜間にまとめる', '検証中', '10d', '5h', 'minato', ['機能追加', '現場アプリ']],
    [281, '日報の天気が前日のままになる', '人間検証あり', '6d', '9h', 'akane', ['バグ', '人間検証あり'], 'akane'],
    [280, '工程の遅れを色で知らせる', '課題発生', '5d', '5d', 'haruka', ['機能追加'], 'haruka'],
    [279, '安全書類の期限が切れる前に知らせる', '課題発生', '12d', '7d', 'takumi', ['機能追加'], 'takumi'],
    [278, '図面の拡大がぼやける', '完了', '14d', '1d', 'minato', ['バグ', '現場アプリ']],
    [277, '職人の入退場をQRコードで記録する', '完了', '30d', '4d', 'takumi', ['機能追加']],
    [276, '写真の位置情報を消して共有する', '完了', '22d', '6d', 'akane', ['機能追加']],
    [275, '音声で日報を書く', 'キャンセル', '40d', '2d', 'haruka', ['調査'], 'haruka'],
  ]),
];

/**
 * waitsFor holds bare numbers, which refer to tickets in the same list: 163 waits for 164. The
 * figures in the text of 164 belong together, 287 + 98 + 27 = 412, and its comment repeats the 98.
 * The row about a closing day of 31 has the number that samplePlans uses behind the prefix QTM, so
 * renumbering it would separate the plan from its ticket.
 */
const qtm: readonly SampleTicket[] = [
  {
    number: 164,
    title: '旧VALMOから部品の代替品番を移す',
    state: '顧客確認中',
    created: '15d',
    updated: '4h',
    reporter: 'jun',
    priority: 2,
    labels: ['移行'],
    assignee: 'jun',
    text: `
代替品番 18,204件のうち、412件で移行先の品番が見つかりません。一覧をお客様に確認していただいています。

- 廃番で代替もなし: 287件
- 表記ゆれ(全角・半角): 98件
- 原因不明: 27件`,
    comments: [['jun', '4h', '表記ゆれの98件は、お客様から「自動で直してよい」と回答をいただきました。']],
  },
  {
    number: 163,
    title: '見積の掛率を部品の分類ごとに決める',
    state: '実装中',
    created: '7d',
    updated: '36m',
    reporter: 'kaede',
    priority: 2,
    labels: ['機能追加'],
    delegated: true,
    waitsFor: [164],
    text: '分類は3階層です。下の階層に掛率がなければ、上の階層のものを使います。',
  },
  ...briefly([
    [162, '注文請書の押印欄を3つにする', 'レビュー中', '6d', '2h', 'yui', ['機能追加']],
    [161, '品番検索でハイフンを無視する', '検証中', '8d', '6h', 'ren', ['機能追加']],
    [160, '受注残の一覧に納期回答の列を足す', '未対応', '10d', '1d', 'kaede', ['機能追加'], 'kaede'],
    [159, 'ミリとインチの部品が混ざって表示される', '未対応', '4d', '2d', 'yui', ['バグ'], 'yui'],
    [158, '仕入先の締日が31日だと翌月になる', '要人間対応', '9d', '7h', 'ren', ['バグ', '要対応:仕様不明']],
    [157, '旧システムの取引履歴を5年分移す', '課題発生', '20d', '8d', 'jun', ['移行'], 'jun'],
    [156, '図面番号から部品を探す', '完了', '18d', '2d', 'kaede', ['機能追加']],
    [155, '在庫の引当を納期順にする', '完了', '25d', '5d', 'ren', ['機能追加']],
    [154, '担当者の引き継ぎで見積も移す', '完了', '28d', '9d', 'yui', ['機能追加']],
    [153, '紙の注文書を写真で取り込む', 'キャンセル', '35d', '6d', 'jun', ['調査'], 'jun'],
  ]),
];

/**
 * The text of the first ticket is a Markdown task list with one item ticked and two open. Its
 * comment reports exactly the ticked item, so the two have to be changed together. The label for a
 * check by a person is already set while the ticket is still in progress, so labels and state have
 * to be read separately.
 */
const tavinHr: readonly SampleTicket[] = [
  {
    number: 97,
    title: '年末調整の申告を2025年分の様式に合わせる',
    state: '実装中',
    created: '11d',
    updated: '55m',
    reporter: 'haruka',
    priority: 1,
    labels: ['機能追加', '人間検証あり'],
    delegated: true,
    text: `
基礎控除の段階と、特定親族の特別控除が変わります。

- [x] 控除額の表を差し替える
- [ ] 申告画面に特定親族の欄を足す
- [ ] 昨年の申告から写す項目を見直す

締切は **11月14日** です。`,
    comments: [['agent', '55m', '控除額の表を差し替え、境目の金額をテストに加えました。']],
  },
  ...briefly([
    [96, '有給の残りを時間単位で示す', 'レビュー中', '9d', '3h', 'yui', ['機能追加']],
    [95, '打刻を忘れた日に知らせる', '未対応', '7d', '1d', 'akane', ['機能追加'], 'akane'],
    [94, '扶養の変更で健康保険の書類が出ない', '要人間対応', '5d', '10h', 'haruka', ['バグ', '要対応:仕様不明']],
    [93, '夜勤をまたぐ休憩の計算が合わない', '検証中', '6d', '4h', 'yui', ['バグ']],
    [92, '入社手続きの案内を英語でも送る', '未対応', '14d', '4d', 'haruka', ['機能追加'], 'haruka'],
    [91, '給与明細のPDFを3年分まとめて保存する', '課題発生', '4d', '4d', 'akane', ['機能追加'], 'akane'],
    [90, '退職者の打刻画面が開ける', '完了', '8d', '1d', 'yui', ['バグ']],
    [89, '通勤経路の変更を申請できるようにする', '完了', '24d', '3d', 'haruka', ['機能追加']],
    [88, '住民税の通知を取り込む', '完了', '31d', '6d', 'akane', ['機能追加']],
  ]),
];

/**
 * The first ticket is delegated although its state says that nobody has begun, and it has no
 * comments yet. Delegation therefore cannot be read from the state, nor the other way round.
 */
const morva: readonly SampleTicket[] = [
  {
    number: 73,
    title: '化粧品のロット番号から出荷先を追えるようにする',
    state: '未対応',
    created: '6d',
    updated: '5h',
    reporter: 'jun',
    priority: 2,
    labels: ['機能追加'],
    delegated: true,
    text: '回収が必要になったとき、30分以内に出荷先を一覧にできることが条件です。',
  },
  ...briefly([
    [72, '使用期限の近い商品から引き当てる', '実装中', '8d', '2h', 'sota', ['機能追加']],
    [71, 'サンプル品を売上に含めない', 'レビュー中', '5d', '6h', 'minato', ['バグ']],
    [70, '旧VALMOの得意先コードを残す', '検証中', '12d', '9h', 'jun', ['移行']],
    [69, '定期便の休止を画面から受け付ける', '未対応', '10d', '2d', 'minato', ['機能追加'], 'minato'],
    [68, '成分表示の改行が崩れる', '課題発生', '3d', '3d', 'sota', ['バグ'], 'sota'],
    [67, '返品の受付期限を商品ごとに変える', '課題発生', '9d', '8d', 'jun', ['機能追加'], 'jun'],
    [66, 'セット商品の在庫を部品から計算する', '完了', '20d', '1d', 'sota', ['機能追加']],
    [65, '請求先と納品先を分ける', '完了', '26d', '4d', 'jun', ['機能追加']],
    [64, '店舗ごとの発注単位をまとめて変える', '完了', '29d', '12d', 'minato', ['機能追加']],
  ]),
];

/**
 * This project has states that the other lists do not use, such as 受付, 作業中, 店舗で確認中 and 見送り, so
 * code that handles tickets cannot assume one set of states for all projects. Nothing is delegated
 * here and the comments come from people, with review remarks written as ordinary comments; two of
 * them concern the same file. Each attachment is a pair of a label and an address.
 */
const kioskLab: readonly SampleTicket[] = [
  {
    number: 31,
    title: '昼のピークに注文番号が飛ぶ',
    state: '作業中',
    created: '2d',
    updated: '1h',
    reporter: 'akane',
    priority: 1,
    labels: ['バグ', '店舗'],
    assignee: 'minato',
    text: '2台で同時に注文すると番号がひとつ飛び、呼び出しを待つお客様が混乱します。',
    comments: [
      ['sagiri', '9h', 'レビュー指摘: src/order/queue.ts の採番が2台で重なります。'],
      ['minato', '5h', '採番を注文の受付側に移しました。もう一度見てください。'],
      ['sagiri', '1h', 'レビュー指摘: src/order/queue.ts はまだ再起動の直後に番号が戻ります。'],
    ],
    attachments: [['呼び出し画面', `${PLATFORM_ORIGIN}/files/kiosk-lab/queue.png`]],
  },
  ...briefly([
    [
      30,
      '画面の高さを車いすの方に合わせる',
      '店舗で確認中',
      '12d',
      '5h',
      'minato',
      ['機能追加', 'ハードウェア'],
      'minato',
    ],
    [29, 'レシート用紙の残りを知らせる', '未対応', '6d', '1d', 'akane', ['機能追加', 'ハードウェア'], 'akane'],
    [28, '英語の品名が途中で切れる', '未対応', '5d', '2d', 'sagiri', ['バグ'], 'sagiri'],
    [27, '売り切れを厨房から切り替える', '受付', '3d', '3d', 'akane', ['機能追加', '店舗'], 'akane'],
    [26, '電子マネーの残高不足で固まる', '作業中', '4d', '8h', 'minato', ['バグ'], 'minato'],
    [25, 'トッピングの写真を大きくする', '受付', '8d', '8d', 'sagiri', ['機能追加'], 'sagiri'],
    [24, '閉店後に画面を暗くする', '完了', '15d', '2d', 'minato', ['機能追加', 'ハードウェア'], 'minato'],
    [23, '子ども向けのメニューを分ける', '完了', '19d', '5d', 'akane', ['機能追加', '店舗'], 'akane'],
    [22, '顔認証で注文履歴を出す', '見送り', '30d', '6d', 'minato', ['機能追加'], 'minato'],
  ]),
];

/**
 * The keys are project keys, not variable names, which matters for the two with a hyphen. Pelorin
 * is not in the table, because its tickets are exported on their own as pelorinTickets, so a
 * lookup with that key gives undefined. The key kiosk-lab has no master tables of its own in
 * sampleDocuments, unlike the other four.
 */
export const otherTickets: Readonly<Record<string, readonly SampleTicket[]>> = {
  fendral,
  qtm,
  'tavin-hr': tavinHr,
  morva,
  'kiosk-lab': kioskLab,
};
