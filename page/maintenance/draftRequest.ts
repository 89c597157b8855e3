/*
 * Writes the prompt that asks an AI for Firestore operations, and turns the text of its answer
 * into a draft that the editor can take. The prompt and the reader share the fence tag and the
 * limit on operations, so changing either constant moves both sides together. Reading narrows step
 * by step: a fenced block, its JSON, the loose outer shape, then each operation by itself. A fault
 * in the outer steps costs the whole draft, while a bad operation costs only itself.
 */
import { firstProblem } from '#shared/lib/schema';
import { DATA_MAINTENANCE_ENVIRONMENT_LABELS, type DataMaintenanceEnvironment } from '#shared/maintenance/environments';
import { type DataOperation, dataOperationSchema, MAX_OPERATIONS } from '#shared/maintenance/operations';
import { looseDraftSchema } from '#shared/maintenance/requests';
import { isRecord, parseDocumentJson } from './documentJson';

/** What the AI is asked for when it drafts a request, and how its answer is read. */

/** Marks the block of an answer that holds the draft. */
const DRAFT_FENCE = 'data-maintenance';
const MAX_SKIPPED_REASONS = 5;

interface DraftRequest {
  teamName: string;
  environment: DataMaintenanceEnvironment;
  instruction: string;
}

export const buildDraftPrompt = ({ teamName, environment, instruction }: DraftRequest): string =>
  `【データ保守の操作案作成】対象: ${teamName} / ${DATA_MAINTENANCE_ENVIRONMENT_LABELS[environment]}環境

利用者は、末尾の依頼にあるデータ変更を行いたいと考えています。提供されているFirestore照会ツールで現在のデータ構造と対象ドキュメントを確認し、必要なFirestore操作をJSONで提案してください。
データを推測で作らないでください。フィールド名・型・値の書き方は、既存のドキュメントに合わせてください。
パスはデータベースのルートからの相対パスで書いてください。例: tavin-ERP-master/v0/facility-master/abc123

操作(op)は create / update / replace / delete の4種類だけです。1つの操作は1つのドキュメントが対象です。
- {"op":"create","path":"col/doc","data":{...}} 存在しないドキュメントを作る
- {"op":"update","path":"col/doc","fields":{"a.b":1},"removeFields":["x"]} 一部の項目だけ変える
- {"op":"replace","path":"col/doc","data":{...}} ドキュメント全体を置き換える
- {"op":"delete","path":"col/doc"} ドキュメントを消す
値は確定した具体値だけを書く。"<serverTimestamp>" のような仮の値や、ルール・方針の説明は書かない。
特殊な値: 日時は {"$type":"timestamp","value":"2026-01-01T00:00:00.000Z"}(UTC・ミリ秒付きのISO 8601)、参照は {"$type":"reference","value":"col/doc"} と書く。
同じドキュメントへの操作は1件にまとめる。

照会の進め方(時間切れを防ぐため必ず守る):
- 実行時間は合計25分以内。コレクション全体を読まない。条件(where)と50件以下のlimitを付け、該当しそうなドキュメントだけを読む。
- 最初に listCollections とコード内のモデル定義で対象のコレクションとフィールド名を確定し、その後で範囲を絞って照会する。
- 対象が多いときは代表例を確認し、確定できたものを operations に入れ、残りは summary で説明する。

出力の決まり(必ず守る):
1. 調査結果や判断が必要な点(表記統一の方針、復元できない値など)は、ブロックの外に文章で書く。
2. 回答の最後に、次の形のブロックをちょうど1つ置く。キーは title / summary / operations だけ。operations には上の4種類の操作だけを入れ、独自のキー(id, type, status, scope, candidates など)を加えない。
3. 対象が${MAX_OPERATIONS}件を超えるときは、確定できる最初の${MAX_OPERATIONS}件を operations に入れ、残りの件数と探し方を summary に書く。
4. 判断待ちの変更は operations に入れず、summary で選択肢として示す。確定できるものがなければ operations は空の配列にする。
\`\`\`${DRAFT_FENCE}
{"title":"短い題名","summary":"何をどう変えるかの説明(残件・判断待ちも含む)","operations":[...]}
\`\`\`

【利用者の依頼】
${instruction}`;

interface RequestDraft {
  title: string;
  summary: string;
  /**
   * At least one, at most MAX_OPERATIONS, and no two for the same path.
   */
  operations: DataOperation[];
  /** How many operations of the answer are left out. */
  skipped: number;
  /** Of the first ones that no rule allows. */
  skippedReasons: string[];
}

/**
 * The content of the first block with this tag. Blanks may follow the tag, but the closing fence
 * must start a line of its own, so a fence right behind the JSON does not end the block. The tag
 * goes into the pattern unescaped and must hold no special characters.
 */
const blockOf = (answer: string, tag: string): string | undefined =>
  new RegExp(`\`\`\`${tag}[^\\S\\n]*\\n([\\s\\S]*?)\\n\`\`\``).exec(answer)?.[1];

/** The draft that an answer holds, why it is of no use, or null when there is none. */
export function parseDraftAnswer(answer: string): RequestDraft | { error: string } | null {
  // The whole answer is searched for the draft's own tag first, so an earlier json block does not
  // win over it.
  const block = blockOf(answer, DRAFT_FENCE) ?? blockOf(answer, 'json');
  if (block === undefined) return null;
  const value = parseDocumentJson(block);
  if (value === undefined) return { error: '操作案のJSONを読み取れませんでした' };
  const loose = looseDraftSchema.safeParse(value).data;
  if (!loose) return { error: '操作案の形式が不正です(title / summary / operations のオブジェクトが必要です)' };

  const { title = 'AIの操作案', summary = '', operations: offered = [] } = loose;
  const byPath = new Map<string, DataOperation>();
  const reasons: string[] = [];
  offered.forEach((candidate, index) => {
    const read = dataOperationSchema.safeParse(candidate);
    if (!read.success) reasons.push(`${nameOf(candidate, index)}: ${firstProblem(read.error, '形式が不正です')}`);
    else if (!byPath.has(read.data.path)) byPath.set(read.data.path, read.data);
  });
  // A Map keeps the order of insertion, so the first operation for a path stays, in the order of
  // the answer.
  const operations = [...byPath.values()].slice(0, MAX_OPERATIONS);
  if (operations.length === 0) {
    return { error: `取り込める操作がありませんでした(${reasons[0] ?? '確定した操作が含まれていません'})` };
  }
  const skippedReasons = reasons.slice(0, MAX_SKIPPED_REASONS);
  // Skipped counts invalid operations, repeated paths and those beyond the limit, but only invalid
  // ones have reasons. With 60 valid operations and a limit of 50, it is 10 without a reason.
  return { title, summary, operations, skipped: offered.length - operations.length, skippedReasons };
}

const nameOf = (candidate: unknown, index: number): string =>
  isRecord(candidate) && typeof candidate.path === 'string' ? candidate.path : `#${index + 1}`;
