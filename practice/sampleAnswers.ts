/*
 * Picks a canned Markdown answer by looking for words in the question, then fills in the project's
 * name and related tickets where the template has room for them. Marked requests for an incident
 * report or a maintenance draft are settled first; the remaining questions fall to a guide, an
 * investigation or a state report. Estimate breakdowns are separate: they copy the first estimate
 * number found in the text, such as Q-102, above fixed rows whose amounts add up to 57,360.
 */
import type { Project, Ticket } from './world';

/** What the platform's agent finds out. The texts follow the question, the project and its tickets. */

export interface Question {
  /**
   * Supplies the prefix of ticket numbers and, in the state report, the name in the headline.
   */
  project: Project;
  /**
   * Decides which template is used; its wording is not quoted in the answer.
   */
  text: string;
  /**
   * Only the number matters, since the pictures themselves are not looked at.
   */
  imageCount: number;
  /** Tickets that speak of the same thing. */
  tickets: readonly Ticket[];
  /** The environment whose data was looked at. */
  environment: string | null;
}

/**
 * Gives one list item per ticket, such as "- **ABC-12** title", in the order received. No tickets
 * give an empty string, so the heading above it stays with nothing below.
 */
const ticketLines = ({ project, tickets }: Question) =>
  tickets.map(({ number, title }) => `- **${project.prefix}-${number}** ${title}`).join('\n');

/**
 * The red frame lies 6 units outside the blue button on each side: x 464 against 470, width 102
 * against 90. Move the two together, and the pointer line with them.
 */
const DIAGRAM = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 600 250" width="600" font-family="sans-serif" font-size="13">
  <rect width="600" height="250" fill="#f5f7fb"/>
  <rect x="20" y="20" width="560" height="210" rx="8" fill="#fff" stroke="#cbd5e1"/>
  <rect x="20" y="20" width="110" height="210" rx="8" fill="#e8edf5"/>
  <g fill="#475569"><text x="38" y="54">ホーム</text><text x="38" y="84" font-weight="bold">一覧</text><text x="38" y="114">集計</text></g>
  <text x="150" y="54" font-size="16" fill="#1e293b">一覧</text>
  <rect x="470" y="36" width="90" height="28" rx="6" fill="#2563eb"/><text x="489" y="55" fill="#fff">新規登録</text>
  <g fill="#eef2f7"><rect x="150" y="84" width="410" height="26"/><rect x="150" y="118" width="410" height="26"/><rect x="150" y="152" width="410" height="26"/></g>
  <rect x="464" y="30" width="102" height="40" rx="8" fill="none" stroke="#dc2626" stroke-width="3"/>
  <path d="M420 200 L500 76" stroke="#dc2626" stroke-width="2"/>
  <text x="360" y="216" fill="#dc2626" font-weight="bold">ここを押す</text>
</svg>`;

/**
 * The drawing sits in a fenced block marked svg, so a reader can render it instead of showing its
 * source. The backticks are escaped because the text is itself a template literal.
 */
const guide = (question: Question) => `**一覧画面の右上にある「新規登録」から始めます。**

1. 左のメニューで「一覧」を開く
2. 右上の **新規登録** を押す
3. 必須の項目を入力して「保存」を押す

\`\`\`svg
${DIAGRAM}
\`\`\`

入力の途中で別の画面へ移っても、下書きが残ります。

根拠: \`apps/web/src/features/list/ListPage.tsx\`(\`openEditor\`)

関連するチケット:
${ticketLines(question)}`;

const investigation = (question: Question) => `**保存の直後に一覧を読み直していないことが原因と考えられます(推測)。**

- 保存の処理は成功していますが、画面は読み込み時の値を表示し続けます
- 再読み込みすると正しい値になります

\`\`\`ts
await saveRecord(record);
// 一覧の再取得が呼ばれていない
closeEditor();
\`\`\`

根拠: \`apps/web/src/features/list/useRecords.ts\`(\`saveRecord\`)

同じ現象に触れているチケット:
${ticketLines(question)}`;

const state = (question: Question) => `**${question.project.name}では、基本の機能まで実装済みです。**

| 項目 | 状態 | 根拠 |
|---|---|---|
| 登録・変更 | 実装済み | \`apps/api/src/records/write.ts\` |
| 絞り込みと並べ替え | 実装済み | \`apps/web/src/features/list/filters.ts\` |
| CSVでの一括登録 | 未実装 | 該当する処理がありません |

### チケット上の仕様

${ticketLines(question)}

### 実装の現状

一括登録だけがチケットの内容に追いついていません。画面にもまだボタンがありません。`;

/** An incident report asks for these headings, and for the ticket at the end. */
const incidentReport = (question: Question) => `## 障害の整理

- 受注一覧の「確定」を押すとエラーになり、受注を確定できません
- 同じ条件の受注を扱う全員に影響します。データの破損は確認できません

## 原因の調査

**確度: 高** 数量が空の明細を合計に含めているため、保存の前に例外が発生します。

\`\`\`ts
const total = lines.reduce((sum, line) => sum + line.quantity.value, 0);
\`\`\`

根拠: \`apps/api/src/orders/confirm.ts\`(\`confirmOrder\`)

## 対応方法

### 暫定対応

数量が空の明細を削除してから確定します。

### 恒久対応

1. 数量が空の明細を入力エラーとして画面に示す
2. \`confirmOrder\` で空の数量を合計に含めない
3. 空の明細がある受注のテストを追加する

## 確認事項

同じ現象に触れているチケットがあります。

${ticketLines(question)}

\`\`\`incident-ticket
{"title":"数量が空の明細がある受注を確定できない","severity":"P0","summary":"数量が空の明細を合計する処理で例外が発生しています。空の明細を除いて確定できるようにします。"}
\`\`\``;

/** A draft of operations, on documents that every sample product has. */
const maintenanceDraft = `**休業日マスタを確認し、夏季休業の2件を変更する案を作りました。**

- \`tavin-ERP-master/v0/holidays/0005\` は登録済みのため、名称と表示順だけを変更します
- 予備日は未登録のため、新しく作成します

表示順の付け直しが必要かどうかは、担当の方の判断が必要です。今回の案には含めていません。

\`\`\`data-maintenance
{"title":"夏季休業の予備日を追加","summary":"夏季休業の名称を改め、予備日を追加します。表示順の付け直しは判断待ちです。","operations":[{"op":"update","path":"tavin-ERP-master/v0/holidays/0005","fields":{"name":"夏季休業(全社)","sortOrder":45},"removeFields":[]},{"op":"create","path":"tavin-ERP-master/v0/holidays/summer-reserve","data":{"code":"summer-reserve","name":"夏季休業 予備日","isActive":true,"from":{"$type":"timestamp","value":"2026-08-17T00:00:00.000Z"}}}]}
\`\`\``;

/**
 * This and the maintenance marker are matched literally, brackets included, anywhere in the text.
 * Whatever composes such requests has to use exactly these characters.
 */
const INCIDENT_WORDS = '【障害対応の調査依頼】';
const MAINTENANCE_WORDS = '【データ保守の操作案作成】';
/**
 * Without the global flag, test keeps no position between calls, so these shared patterns give the
 * same result each time.
 */
const GUIDE_WORDS = /使い方|操作|手順|ボタン|図解|どこ/;
const TROUBLE_WORDS = /なぜ|どうして|原因|エラー|不具合|おかしい|できない/;

/**
 * The first match wins. The incident and maintenance texts return early, without the notes on
 * images and data, so their machine-readable block stays at the very end.
 */
export function answerTo(question: Question): string {
  const { text, imageCount, environment } = question;
  if (text.includes(INCIDENT_WORDS)) return incidentReport(question);
  if (text.includes(MAINTENANCE_WORDS)) return maintenanceDraft;
  // Guide words outrank trouble words: a question with both ボタン and エラー gets the guide. With
  // neither, the state report is the fallback.
  const answer = GUIDE_WORDS.test(text) ? guide : TROUBLE_WORDS.test(text) ? investigation : state;
  // Absent notes contribute no element, so no stray blank lines arise. Two images and the
  // environment "dev" give three parts: the image note, the answer and a quoted line about the
  // data.
  return [
    ...(imageCount > 0 ? [`添付の画像${imageCount}枚を確認しました。`] : []),
    answer(question),
    ...(environment ? [`> ${environment} の実データを読み取り専用で確認しました。`] : []),
  ].join('\n\n');
}

/** The items of one estimate, straight from the data. */
export const breakdownOf = (text: string): string => `**見積 ${text.match(/Q[\s\-ー－]*\d+/i)?.[0] ?? ''} の内訳**

| 商品 | 数量 | 単価 | 金額 |
|---|--:|--:|--:|
| 冷凍むきえび 1kg | 12 | 1,480 | 17,760 |
| 国産若鶏もも 2kg | 20 | 1,920 | 38,400 |
| 配送料 | 1 | 1,200 | 1,200 |
| **小計** | | | **57,360** |`;
