import type { IssueComment } from '#shared/board/issue';

/**
 * A policy goes to an agent as its instructions. One that in substance says "wait for a person" would send the agent
 * back to work with the order to stop, so such texts are told apart here and never sent.
 */

/** A person, but not the end of a longer word such as 個人. */
const HUMAN = '(?<![\\u4E00-\\u9FAF々〆])(?:人間|人)';
const DECIDER = '(?:担当者|プロダクトオーナー|PO)';
const HUMAN_ACTION = '(?:判断|決定|判定|意思決定|決裁|承認|選択|確認|対応)';
const HUMAN_JUDGMENT = '(?:判断|意思決定|決裁)';
/** Unless the text goes on to say that it is not needed after all. */
const NOT_NEEDED_SUFFIX =
  '(?!(?:な|とする)?(?:点|こと|事項|もの|箇所)?(?:は|も|が|:)?(?:特に)?(?:ありません|ない|なし|無い|無し|なく)|では?(?:ありません|ない))';
const AWAIT_DECISION = '(?:待(?!たず|たない|たなく|つ必要)|仰(?!がず|がない|がなく|ぐ必要))';
const NEEDS_DECISION = `(?:が|を|は|も)?(?:必要${NOT_NEEDED_SUFFIX}|${AWAIT_DECISION}|要す|不可欠)`;
const NOT_KEEP_SUFFIX = '(?!(?:せ|し)?(?:ず|ない|ません)|する必要(?:は|も)?(?:ありません|ない))';
const WAITING_STATE = '要人間対応(?:の状態|のステータス|ステータス|状態)?';

/** In the order in which they are tried: the first that occurs names the phrase. */
const HOLD_PATTERNS = [
  '再開判定には?(?:しません|しない)',
  `${WAITING_STATE}(?:を|は|で|に|の|として)?(?:維持|継続|続け|据え置|据置|保持|保留|のまま|まま|に留め|に止め|にとどめ|で止め|で待)${NOT_KEEP_SUFFIX}`,
  `${WAITING_STATE}[をは]?解除は?(?:し|せ|でき)?(?:ません|ない|ず)`,
  '再開(?:は|を|も|が|について|には)?(?:指示|実施|実行|依頼|許可)?(?:し|せ|でき|行わ|行い|おこなわ|おこない|させ|致し|いたし)?(?:ません|ない|ず)',
  '再開[はをも]?(?:見送|保留|中止|停止|差し控|控え|不要|推奨(?:し|でき)?(?:ません|ない)|すべきでは?(?:ありません|ない))',
  '(?:実装|作業|再開)[^。]{0,8}?指示[はを]?(?:し|いたし|致し|出し|出さ|行い|行わ)?(?:ません|ない|せず|ず)',
  '実装(?:は|を|に|には|へ)?(?:進め|行い|行わ|着手し|着手せ|開始し|開始せ|再開し|再開せ)(?:ません|ない|ず)',
  '実装[はを]?(?:見送|保留|中止|差し控|控え)',
  `${HUMAN}(?:の|による|側の|側で|で)${HUMAN_ACTION}${NEEDS_DECISION}`,
  `${DECIDER}(?:の|による)${HUMAN_JUDGMENT}${NEEDS_DECISION}`,
  `${DECIDER}(?:の|による)(?:承認|確認|回答)を?${AWAIT_DECISION}`,
  `${HUMAN}が(?:判断|決定|決め|選択|選ぶ|承認|確認|対応)(?:する|る)?必要${NOT_NEEDED_SUFFIX}`,
  `${HUMAN}(?:の(?:判断|決定|意思決定))?に委ね`,
  '未対応[へに]は?戻(?:さない|しません|さず|せません)',
  // The platform's own text when it could not write any advice.
  '決定事項を課題[へに](?:明記|記載|追記)',
].map((pattern) => new RegExp(pattern, 'u'));

/** Line breaks, Markdown and quotation marks do not split a phrase. */
const normalizeForJudge = (text: string): string =>
  text.normalize('NFKC').replace(/[\s*_`~>#「」『』"'“”\u2060\uFEFF]|[\u200B-\u200D]/g, '');

/** The phrase in which a policy says not to go on, or null when an agent can follow it. */
export function holdPhraseIn(policy: string): string | null {
  const text = normalizeForJudge(policy);
  for (const pattern of HOLD_PATTERNS) {
    const [phrase] = text.match(pattern) ?? [];
    if (phrase) return phrase;
  }
  return null;
}

const INVESTIGATION_REPORT_MARKER = '🔎 調査結果';
const RECOMMENDATION_HEADING = /^[#*\s\d.．、()（）-]*推奨対応/;
const HEADING_MAX = 40;

/** The newest comment in which an agent reports on a study of the ticket. */
export const latestInvestigationReport = (comments: readonly IssueComment[]): IssueComment | undefined =>
  comments.findLast(({ body }) => body.includes(INVESTIGATION_REPORT_MARKER));

/** What a report says under its heading of recommendations, to its end. */
export function extractInvestigationRecommendation(report: string): string | null {
  const lines = report.split('\n');
  const heading = lines.findIndex((line) => {
    const text = line.trim();
    return text.length <= HEADING_MAX && RECOMMENDATION_HEADING.test(text);
  });
  const text = lines
    .slice(heading + 1)
    .join('\n')
    .trim();
  return heading >= 0 && text ? text : null;
}

const POLICY_COMMENT = /^📌 対応方針\(Quillmark・(.*?)\):(.*)$/su;

export interface RecordedPolicy {
  by: string;
  policy: string;
  createdAt: string;
}

/** The policies with which people sent agents back to the ticket, newest first. The ticket server notes them. */
export const recordedPolicies = (comments: readonly IssueComment[]): RecordedPolicy[] =>
  comments
    .flatMap(({ body, createdAt }) => {
      const [, by = '', policy = ''] = body.trim().match(POLICY_COMMENT) ?? [];
      return by.trim() && policy.trim() ? [{ by: by.trim(), policy: policy.trim(), createdAt }] : [];
    })
    .toReversed();
