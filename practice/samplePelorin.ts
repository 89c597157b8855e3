/*
 * Supplies the tickets of the largest project, built from four lists: current work, tickets that
 * wait, closed ones and ideas for later. Most are written out in full, with texts that cover many
 * kinds of Markdown such as tables, task lists, quotes, code fences, an inline SVG and HTML
 * comments. Tickets refer to each other by bare number through parent and waitsFor, so a number
 * cannot be changed alone. Several numbers also appear behind the prefix PEL in sampleAdvice and
 * samplePlans, whose texts retell the same story as the comments here.
 */
import { ticketTestMarkdown } from '#shared/compose/ticketTest';
import { PLATFORM_ORIGIN } from '#shared/core/platform';
import { site } from '#shared/site';
import { briefly, type SampleTicket } from './sampleTicket';

/**
 * Gives a Markdown image and adds the .png itself, so the name is passed without an ending. The
 * name goes into the address as it is, without encoding, and should therefore hold only characters
 * that an address allows. Where the image follows a sentence in a one-line text, the caller has to
 * put a blank line before it to make it a paragraph of its own. Attachments do not use this
 * helper, as they need the bare address and a label.
 */
const picture = (name: string) => `![image](${PLATFORM_ORIGIN}/files/pelorin/${name}.png)`;

/** What the team is busy with: newest first. */
const current: readonly SampleTicket[] = [
  {
    number: 520,
    title: '受注登録が503で失敗する',
    state: '実装中',
    created: '46m',
    updated: '2m',
    reporter: 'mizuho',
    priority: 1,
    labels: ['バグ', '障害対応', '障害:P1'],
    delegated: true,
    text: `
午前10時ごろから、受注の登録ボタンを押すと「サービスが一時的に利用できません」と表示されます。

- 影響: 3社(丸山青果、北浜水産、ミナト食品)
- 頻度: 5回に1回ほど
- 回避策: 時間をおいて再送すると通る

再送で **二重登録** になっていないかも、あわせて見てください。`,
    comments: [
      ['agent', '31m', '接続プールの枯渇を確認しました。在庫引当の長い処理が接続を握ったままになっています。'],
      ['mizuho', '24m', '3社には再送をお願いする連絡を済ませました。二重登録は今のところ見つかっていません。'],
      ['agent', '9m', '在庫引当を別の接続に分けました。テストが通りしだいレビューへ出します。'],
    ],
  },
  {
    number: 519,
    title: 'PDFの宛名に「御中」と「様」が両方つく',
    state: '課題発生',
    created: '1h',
    updated: '1h',
    reporter: 'sagiri',
    labels: ['バグ', '帳票'],
    text: '担当者名が入っている得意先の請求書で、「株式会社ミナト食品 御中 三浦様」となります。担当者がいるときは会社名に「御中」をつけないでください。',
  },
  {
    number: 518,
    title: '配送便の締め時刻を曜日ごとに変えたい',
    state: '課題発生',
    created: '3h',
    updated: '2h',
    reporter: 'haruka',
    labels: ['機能追加', '顧客要望'],
    text: `
土曜だけ締めが11時になる便があり、いまは毎週手で直しています。

| 便 | 平日 | 土曜 |
|---|---|---|
| 市内A | 14:00 | 11:00 |
| 市内B | 15:30 | なし |
| 県外 | 12:00 | 11:00 |

祝日は土曜と同じ扱いで構いません。`,
  },
  {
    number: 517,
    title: '請求書の締め直しを取り消せるか確認する',
    state: 'テスト中',
    created: '5h',
    updated: '26m',
    reporter: 'sota',
    priority: 3,
    labels: ['テスト'],
    delegated: true,
    text: ticketTestMarkdown({
      version: 1,
      mode: 'goal',
      execution: 'test_only',
      goal: '締め済みの請求書を締め直したあと、取り消して元の金額に戻せること。',
      kind: 'custom',
      environment: 'test',
      targetUrl: site.TEST_TARGET_URL,
      role: '経理担当',
      preconditions: '本番の得意先データは使わない',
      steps: [],
    }),
    comments: [['agent', '26m', 'テスト用の得意先「テスト商事」で請求書を作成しました。締め直しの操作に進みます。']],
  },
  {
    number: 516,
    title: '商品マスタの検索結果を保存して表示する',
    state: 'テストNG',
    created: '1d',
    updated: '4h',
    reporter: 'kaede',
    priority: 2,
    labels: ['テスト'],
    delegated: true,
    text: ticketTestMarkdown({
      version: 1,
      mode: 'steps',
      execution: 'test_and_fix',
      kind: 'search',
      environment: 'development',
      targetUrl: `${site.TEST_TARGET_URL}products`,
      role: '一般利用者',
      preconditions: '商品が20件以上登録されている',
      steps: [
        { action: '商品マスタを開き、「トマト」で検索する', expected: '品名にトマトを含む商品だけが並ぶ' },
        { action: '「この条件を保存」を押し、名前をつける', expected: '保存した条件が左の一覧に出る' },
        { action: '画面を開き直し、保存した条件を選ぶ', expected: '同じ検索結果が表示される' },
      ],
    }),
    comments: [
      [
        'agent',
        '4h',
        '手順3でNGです。保存した条件を選ぶと、検索語が空のまま全件が表示されます。画面の記録を添付しました。',
      ],
    ],
    attachments: [['手順3の画面', `${PLATFORM_ORIGIN}/files/pelorin/saved-search-ng.png`]],
  },
  {
    number: 515,
    title: '入金消込で同じ振込が2件の請求に割り当てられる',
    state: '要人間対応',
    created: '2d',
    updated: '38m',
    reporter: 'mizuho',
    priority: 1,
    labels: ['バグ', '要対応:仕様疑義', '経路:バグ修正'],
    delegated: true,
    pullRequest: 1846,
    text: `
振込名義が同じ得意先で、1件の入金が2件の請求書に消し込まれました。

## 再現手順

1. 「北浜水産」と「北浜水産 加工部」の請求書を同じ金額で作る
2. 名義「キタハマスイサン」の入金を1件取り込む
3. 自動消込を実行する

**期待**: 候補として2件を示し、どちらにするかを人が選ぶ
**実際**: 両方が「入金済み」になる`,
    comments: [
      [
        'agent',
        '5h',
        '金額と名義が両方一致する請求が複数あるときの扱いが、仕様書の2か所で食い違っています。\n\n- `docs/receipts.md`: 古い請求から自動で消し込む\n- `docs/invoices.md`: 自動では消し込まない',
      ],
      ['agent', '4h', 'どちらの仕様が正しいか決められないため、作業を止めました。方針を決めてください。'],
      ['mizuho', '38m', '@高梨匠 経理の運用はどちらでしたか？'],
    ],
  },
  {
    number: 514,
    title: '棚卸入力をバーコードリーダーだけで進められるようにする',
    state: '実装中',
    created: '4d',
    updated: '7m',
    reporter: 'ren',
    priority: 2,
    labels: ['機能追加', 'モバイル', 'Fable実装', '経路:新機能'],
    delegated: true,
    text: `
倉庫では手袋をしているため、画面に触らずに入力を終えたいという要望です。

- 商品を読む → 数量欄へ移る
- 数量のバーコード(1〜50のカード)を読む → 次の商品へ
- まちがえたら「取消」カードを読む

読み取りのたびに音で結果を知らせてください。`,
    comments: [
      ['agent', '3h', '実装計画を作りました。入力の状態を3つ(商品待ち・数量待ち・確認)に分けます。'],
      ['ren', '2h', '確認はなくて大丈夫です。まちがいは取消カードで戻します。'],
      ['agent', '7m', '承知しました。確認の状態を外し、読み取り音を加えています。'],
    ],
  },
  {
    number: 513,
    title: '受注一覧を担当者で絞り込みたい',
    state: '未対応',
    created: '5d',
    updated: '1d',
    reporter: 'takumi',
    priority: 3,
    labels: ['機能追加'],
    assignee: 'sagiri',
    waitsFor: [512],
    text: '朝礼で自分の担当分だけを見たいです。最後に選んだ担当者を覚えておいてください。',
  },
  {
    number: 512,
    title: '請求書PDFの明細が2ページ目で欠ける',
    state: '実装中',
    created: '3d',
    updated: '12m',
    reporter: 'sagiri',
    priority: 2,
    labels: ['バグ', '帳票'],
    delegated: true,
    text: `
明細が31行を超える請求書で、2ページ目の先頭行が印刷されません。

${picture('invoice-page-2')}

1. 明細が32行以上ある請求書を開く
2. 「PDFで保存」を押す
3. 2ページ目の先頭を見る

合計金額は正しいため、**お客様が差額に気づきにくい**点が心配です。`,
    comments: [
      ['agent', '2h', '改ページの位置を、見出し行の高さを引かずに計算していました。'],
      ['agent', '40m', '修正してテストを追加します。32行、64行、65行の請求書で確かめます。'],
    ],
  },
  {
    number: 511,
    title: '見積書から受注へ変換すると備考が消える',
    state: 'レビュー中',
    created: '4d',
    updated: '52m',
    reporter: 'haruka',
    priority: 2,
    labels: ['バグ', '経路:バグ修正'],
    delegated: true,
    pullRequest: 1844,
    text: '変換した受注の備考欄が空になります。配送の注意書きが現場に伝わらず、再配達が2件ありました。',
    comments: [
      [
        'agent',
        '3h',
        '変換時に写す項目の一覧から備考が漏れていました。一覧を型から作るように改め、今後の漏れも防ぎます。',
      ],
    ],
  },
  {
    number: 510,
    title: '得意先ごとの単価表をCSVで一括更新する',
    state: 'レビュー中',
    created: '6d',
    updated: '2h',
    reporter: 'mizuho',
    priority: 3,
    labels: ['機能追加', '顧客要望', '人間検証あり', '経路:新機能'],
    delegated: true,
    pullRequest: 1841,
    text: `
毎月1日に約400件の単価を手で直しています。CSVで取り込めるようにしてください。

~~~csv
得意先コード,商品コード,単価,適用開始日
C0012,TM-1001,198,2025-04-01
C0012,TM-1002,248,2025-04-01
~~~

- まちがいのある行は取り込まず、行番号と理由を示す
- 取り込む前に、変わる件数を確かめられる
- 適用開始日が過去の行は断る`,
    comments: [
      ['agent', '5h', 'レビュー結果: 適用開始日の判定が利用者の時差に左右されます。`src/prices/import.ts`'],
      ['agent', '2h', '日本時間で判定するように直しました。'],
    ],
  },
  {
    number: 509,
    title: '在庫照会の応答を1秒以内にする',
    state: '検証中',
    created: '8d',
    updated: '19m',
    reporter: 'takumi',
    priority: 2,
    labels: ['調査', '経路:調査'],
    delegated: true,
    pullRequest: 1839,
    text: `
商品が2万件を超える得意先で、在庫照会に4〜6秒かかります。

~~~svg
<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 360 150" font-family="sans-serif" font-size="12">
  <rect width="360" height="150" fill="#f7f8fa"/>
  <g fill="#5e6ad2"><rect x="90" y="24" width="230" height="18" rx="4"/><rect x="90" y="62" width="64" height="18" rx="4"/><rect x="90" y="100" width="20" height="18" rx="4"/></g>
  <g fill="#333"><text x="20" y="38">在庫集計</text><text x="20" y="76">単価計算</text><text x="20" y="114">画面描画</text></g>
  <g fill="#fff"><text x="280" y="38">4.1秒</text></g><g fill="#333"><text x="160" y="76">0.9秒</text><text x="116" y="114">0.2秒</text></g>
</svg>
~~~

在庫集計を前もって計算しておく方針でよさそうです。`,
    comments: [['agent', '19m', '商品3万件で0.6秒になりました。検証環境で数値を比べています。']],
  },
  {
    number: 508,
    title: '出荷指示を送ったあとに配送先を変更できてしまう',
    state: '人間検証あり',
    created: '7d',
    updated: '3h',
    reporter: 'ren',
    priority: 2,
    labels: ['バグ', '人間検証あり'],
    assignee: 'sagiri',
    delegated: true,
    pullRequest: 1836,
    text: '倉庫が出荷したあとに画面で配送先を変えると、送り状と食い違います。送信後は変更できないようにし、理由を示してください。',
    comments: [
      [
        'agent',
        '3h',
        'プレビュー環境に反映しました。受注の詳細画面で、送信済みの配送先が編集できないことを確かめてください。',
      ],
    ],
  },
  {
    number: 507,
    title: '納品書の控えをまとめて印刷する',
    state: '人間検証あり',
    created: '9d',
    updated: '1d',
    reporter: 'kaede',
    priority: 3,
    labels: ['機能追加', '帳票', '人間検証あり'],
    assignee: 'kaede',
    delegated: true,
    pullRequest: 1833,
    text: '1日分の納品書の控えを、配送便ごとに1つのPDFにまとめて印刷したいです。',
  },
  {
    number: 506,
    title: 'ログイン直後に前の会社の在庫が一瞬見える',
    state: '要人間対応',
    created: '3d',
    updated: '6h',
    reporter: 'sota',
    priority: 1,
    labels: ['バグ', '要対応:検証不能'],
    delegated: true,
    text: `
会社を切り替えて入り直すと、前の会社の在庫が0.5秒ほど表示されます。録画では確認できましたが、手元では10回に1回ほどです。

> 他社の情報が見えることになるため、優先してください。`,
    comments: [
      ['agent', '7h', 'レビュー指摘: 切替時に古い応答を捨てる処理がありません。`src/session/switch.ts`'],
      [
        'agent',
        '6h',
        '検証環境では会社を切り替えられる利用者がなく、直ったことを確かめられません。テスト用の利用者を用意してください。',
      ],
    ],
  },
  {
    number: 505,
    title: '発注提案に季節の変動を取り入れる',
    state: '未対応',
    created: '12d',
    updated: '2d',
    reporter: 'mizuho',
    priority: 3,
    labels: ['機能追加', '分割済み'],
    text: `
いまの提案は直近4週の平均だけを見ているため、お盆と年末に足りなくなります。

次の3つに分けて進めます。

- [x] 過去2年の出荷数を週ごとに集計する
- [ ] 季節の係数を求める
- [ ] 提案画面に理由を表示する`,
  },
  {
    number: 504,
    title: '過去2年の出荷数を週ごとに集計する',
    state: '完了',
    created: '12d',
    updated: '3d',
    reporter: 'mizuho',
    parent: 505,
    priority: 3,
    labels: ['機能追加'],
    delegated: true,
    pullRequest: 1829,
  },
  {
    number: 503,
    title: '商品ごとに季節の係数を求める',
    state: '実装中',
    created: '12d',
    updated: '1h',
    reporter: 'mizuho',
    parent: 505,
    priority: 3,
    labels: ['機能追加'],
    delegated: true,
    waitsFor: [504],
    text: '欠品していた週は集計から除いてください。出荷数が少なく出てしまうためです。',
  },
  {
    number: 502,
    title: '発注提案の画面に理由を表示する',
    state: '未対応',
    created: '12d',
    updated: '4d',
    reporter: 'mizuho',
    parent: 505,
    priority: 4,
    labels: ['機能追加', '依存待ち'],
    waitsFor: [503],
    text: '「昨年の同じ週は1.8倍でした」のように、ひと言で理由がわかるとうれしいです。',
  },
  {
    number: 501,
    title: '得意先を削除しても請求書の控えから名前が消えないようにする',
    state: '未対応',
    created: '6d',
    updated: '5h',
    reporter: 'kaede',
    priority: 2,
    labels: ['バグ'],
    delegated: true,
    text: '取引が終わった得意先を削除すると、過去の請求書の宛名が空欄になります。税務調査で困るため、発行したときの名前を残してください。',
  },
];

/** Waiting their turn, or put aside. */
const waiting: readonly SampleTicket[] = [
  {
    number: 500,
    title: '軽減税率の対象になる商品とならない商品がひとつの請求書に混ざるとき、端数の処理を税率ごとに1回だけにする',
    state: '未対応',
    created: '9d',
    updated: '3d',
    reporter: 'mizuho',
    priority: 2,
    labels: ['バグ', '帳票', '顧客要望'],
    text: '明細ごとに四捨五入しているため、合計が1円ずれます。税率ごとに合計してから一度だけ処理してください。',
  },
  {
    number: 499,
    title: 'InvoiceDocumentRendererPageBreakCalculatorTest が時々失敗する',
    state: '未対応',
    created: '10d',
    updated: '4d',
    reporter: 'sota',
    priority: 4,
    labels: ['バグ', '自動検出:エラー', '判定:要確認'],
    text: '月末にだけ失敗します。テストの中で今日の日付を使っているようです。',
  },
  {
    number: 498,
    title: 'ラベルの多いチケットの例',
    state: '未対応',
    created: '14d',
    updated: '5d',
    reporter: 'sagiri',
    labels: [
      'バグ',
      '機能追加',
      '調査',
      '帳票',
      'モバイル',
      '顧客要望',
      '会議起票',
      '人間検証あり',
      'Fable実装',
      '自動検出:監査',
      '判定:現役バグ疑い',
      '経路指定:調査',
    ],
    text: 'ラベルを整理するための仮のチケットです。片づいたら閉じます。',
  },
  {
    number: 497,
    title: '操作履歴を得意先の担当者にも見せるか決める',
    state: '課題発生',
    created: '4d',
    updated: '4d',
    reporter: 'mizuho',
    labels: ['調査', '会議起票'],
    text: '定例で出た話です。誰がいつ単価を変えたかを得意先にも見せるかどうか、営業と相談して決めます。',
  },
  {
    number: 496,
    title: 'スマートフォンで受注入力の数量欄が隠れる',
    state: '課題発生',
    created: '2d',
    updated: '2d',
    reporter: 'haruka',
    priority: 3,
    labels: ['バグ', 'モバイル'],
    text: `キーボードが出ると、数量欄が下に隠れます。${'\n\n'}${picture('order-mobile')}`,
  },
  {
    number: 495,
    title: '返品伝票に理由コードを追加する',
    state: '課題発生',
    created: '3d',
    updated: '3d',
    reporter: 'ren',
    labels: ['機能追加', '担当:岸本(物流センター)'],
    text: '破損・誤配送・品質・その他の4つで足ります。月末に理由ごとの件数を出したいです。',
  },
  {
    number: 494,
    title: '深夜の在庫更新が終わったら通知する',
    state: '未対応',
    created: '8d',
    updated: '6d',
    reporter: 'takumi',
    priority: 4,
    labels: ['機能追加'],
    assignee: 'takumi',
  },
  {
    number: 493,
    title: '権限のない利用者にも「削除」ボタンが見える',
    state: '未対応',
    created: '11d',
    updated: '7d',
    reporter: 'kaede',
    priority: 3,
    labels: ['バグ'],
    assignee: 'sota',
    text: '押すと断られるので実害はありませんが、問い合わせが続いています。',
  },
  {
    number: 492,
    title: '締め処理の途中で画面を閉じると二重に締まる',
    state: '要人間対応',
    created: '10d',
    updated: '1d',
    reporter: 'mizuho',
    priority: 2,
    labels: ['バグ', '要対応:レビュー裁定'],
    delegated: true,
    pullRequest: 1831,
    path: ['課題発生', '未対応', '実装中', 'レビュー中', '実装中', 'レビュー中', '実装中', 'レビュー中'],
    text: '締め処理が終わる前に画面を閉じて開き直すと、もう一度締めが走ります。',
    comments: [
      ['agent', '4d', 'レビュー結果: 処理中の印を残す前に応答を返しています。`src/closing/run.ts`'],
      ['agent', '3d', '印を先に残すように直しました。'],
      ['agent', '2d', 'レビュー結果: 途中で落ちると印が残り続けます。`src/closing/run.ts`'],
      ['agent', '1d', '同じ箇所への指摘が続いています。期限つきの印にするか、処理を分けるかを決めてください。'],
    ],
  },
  {
    number: 491,
    title: '倉庫間の移動を取り消せるようにする',
    state: 'リバート',
    created: '16d',
    updated: '2h',
    reporter: 'ren',
    priority: 2,
    labels: ['機能追加'],
    delegated: true,
    pullRequest: 1822,
    text: '移動のあとに出荷した分があると、取り消したときに在庫が負になることがわかりました。いったん戻します。',
  },
  {
    number: 490,
    title: '受注から請求までの流れを通しで確かめる',
    state: '結合テスト実施中',
    created: '2d',
    updated: '33m',
    reporter: 'sota',
    labels: ['テスト', '結合テスト'],
    delegated: true,
  },
  {
    number: 489,
    title: '得意先マスタ: 郵便番号から住所が入らない',
    state: '検証中',
    created: '5d',
    updated: '5h',
    reporter: 'haruka',
    priority: 3,
    labels: ['バグ', '結合テストNG', '経路:バグ修正'],
    delegated: true,
    pullRequest: 1840,
    text: `
<!-- itv2-finding: customers-address-lookup -->

検出ケース: customers/TC-014, TC-015

## 検出内容

- 郵便番号を入れても住所欄が空のまま
- ハイフンなしの7桁では「見つかりません」と表示される

## テストケース

### customers:TC-014 郵便番号から住所を補う

- 仕様書: \`docs/spec/customers.md\`

### customers:TC-015 ハイフンなしの郵便番号でも補う

- 仕様書: \`docs/spec/customers.md\``,
  },
  {
    number: 488,
    title: '受注入力: 数量0のまま登録できる',
    state: '未対応',
    created: '5d',
    updated: '5d',
    reporter: 'sota',
    priority: 3,
    labels: ['バグ', '結合テストNG'],
    text: `
<!-- itv2-finding: orders-zero-quantity -->

検出ケース: orders/TC-007

## 検出内容

- 数量に0を入れて登録すると、0個の受注ができる

## テストケース

### orders:TC-007 数量が1未満の行は登録できない

- 仕様書: \`docs/spec/orders.md\``,
  },
  {
    number: 487,
    title: '与信枠を超えた受注を止める',
    state: 'レビュー中',
    created: '13d',
    updated: '8h',
    reporter: 'mizuho',
    priority: 2,
    labels: ['機能追加'],
    assignee: 'takumi',
    pullRequest: 1838,
    text: '枠を超えたら登録はできるが出荷できない、という扱いにします。営業の責任者が解除できます。',
    comments: [['takumi', '8h', '解除の履歴も残すようにしました。レビューをお願いします。']],
    attachments: [['CI #4821', 'https://github.com/tavinlab/pelorin/actions/runs/17482093311']],
  },
  {
    number: 486,
    title: 'メール通知の差出人名を会社ごとに変える',
    state: '未対応',
    created: '18d',
    updated: '9d',
    reporter: 'haruka',
    priority: 4,
    labels: ['機能追加', '顧客要望', '経路指定:軽微'],
  },
  {
    number: 485,
    title: '取り込みに失敗した受注メールを一覧で見たい',
    state: '未対応',
    created: '20d',
    updated: '10d',
    reporter: 'takumi',
    priority: 3,
    labels: ['機能追加'],
  },
  {
    number: 484,
    title: '古い端末で棚卸画面が真っ白になる',
    state: '課題発生',
    created: '7d',
    updated: '6d',
    reporter: 'ren',
    priority: 3,
    labels: ['バグ', 'モバイル', '要対応:調査結果'],
    comments: [['agent', '6d', '調査の結果、対象は2019年製の端末だけでした。買い替えるか対応するかを決めてください。']],
  },
];

/** Finished or dropped; the oldest no longer show on the board. */
const closed = [
  {
    number: 482,
    title: '在庫管理: 入出庫の履歴が古い順に並ぶ',
    state: '完了',
    created: '5d',
    updated: '5h',
    reporter: 'sota',
    priority: 3,
    labels: ['バグ', '結合テストNG'],
    delegated: true,
    pullRequest: 1841,
    text: `
<!-- itv2-finding: inventory-history-order -->

検出ケース: inventory/TC-026

## 検出内容

- 在庫の履歴を開くと、いちばん古い入出庫が先頭に表示される

## テストケース

### inventory:TC-026 在庫の履歴をたどる

- 仕様書: \`docs/spec/inventory.md\``,
  },
  ...briefly([
    [483, '請求書の発行日を月末に固定する', '完了', '15d', '7h', 'mizuho', ['機能追加', '帳票']],
    [481, '受注の複製で配送日も写してしまう', '完了', '8d', '1d', 'haruka', ['バグ']],
    [480, '仕入先マスタに休業日を登録する', '完了', '21d', '2d', 'takumi', ['機能追加']],
    [479, '見積書の有効期限を30日にそろえる', '完了', '13d', '2d', 'kaede', ['機能追加', '帳票'], 'kaede'],
    [478, 'CSV出力の文字化けを直す', '完了', '11d', '4d', 'sota', ['バグ']],
    [477, '入荷予定をカレンダーで見る', '完了', '30d', '5d', 'ren', ['機能追加']],
    [476, 'ダッシュボードの売上が前日のままになる', '完了', '12d', '6d', 'mizuho', ['バグ', '障害対応', '障害:P0']],
    [475, '配送便の並び順を変えられるようにする', '完了', '40d', '12d', 'haruka', ['機能追加']],
    [474, '単価の履歴を3年分残す', '完了', '55d', '20d', 'kaede', ['機能追加']],
    [473, '棚番をまとめて印刷する', '完了', '70d', '33d', 'ren', ['機能追加', '帳票'], 'ren'],
    [472, '得意先の並びを五十音順にする', '完了', '90d', '61d', 'sagiri', ['機能追加']],
    [471, 'FAX受注の自動読み取り', 'キャンセル', '45d', '3d', 'takumi', ['調査']],
    [470, '請求書に地図を載せる', 'キャンセル', '33d', '5d', 'haruka', ['機能追加'], 'haruka'],
    [469, '受注一覧を担当者で絞りたい', 'Duplicate', '4d', '4d', 'ren', ['機能追加'], 'ren'],
    [468, '旧APIの利用を止める', '完了', '120d', '88d', 'sota', ['調査']],
  ]),
];

/**
 * Tickets that nobody has touched for two weeks or more: the last update lies 14 to 30 days back.
 * They are still open, in one of two early states, although their numbers are lower than those of
 * the closed tickets. Every row ends with the optional login, which here is the same as the
 * reporter.
 */
const someday = briefly([
  [467, '得意先ポータルに納品予定を出す', '未対応', '50d', '14d', 'mizuho', ['機能追加', '顧客要望'], 'mizuho'],
  [466, '在庫の評価方法を移動平均に変える', '未対応', '48d', '15d', 'kaede', ['調査'], 'kaede'],
  [465, '棚卸の差異に写真を添える', '未対応', '47d', '16d', 'ren', ['機能追加', 'モバイル'], 'ren'],
  [464, '受注メールの件名を会社ごとに変える', '未対応', '44d', '18d', 'haruka', ['機能追加'], 'haruka'],
  [463, '数量の単位をケースとバラで切り替える', '課題発生', '41d', '21d', 'ren', ['機能追加'], 'ren'],
  [462, '画面の文字を大きくする設定', '課題発生', '39d', '25d', 'sagiri', ['機能追加'], 'sagiri'],
  [461, '祝日表を毎年取り込む', '課題発生', '36d', '30d', 'sota', ['調査'], 'sota'],
]);

/**
 * Joins the lists without sorting, 20 + 17 + 16 + 7 = 60 tickets with the numbers 461 to 520, each
 * used once. The order is nearly but not strictly by falling number: 482 is written out in full
 * and so stands before 483, which is a short row. Code that needs the order of numbers has to
 * sort. A link can also point forward, as 513 waits for 512, which comes later in the list, so
 * links can be resolved only once all the tickets are known.
 */
export const pelorinTickets: readonly SampleTicket[] = [...current, ...waiting, ...closed, ...someday];
