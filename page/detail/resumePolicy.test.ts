/*
 * Checks which wordings stop an agent and which let it go on, then how a policy is read from a
 * report and from ticket comments. The first two tables pull against each other: a pattern widened
 * for one can break a row of the other.
 */
import { expect, test } from 'vitest';
import { extractInvestigationRecommendation, holdPhraseIn, recordedPolicies } from './resumePolicy';

// The phrase is cut from the normalized text and ends where the pattern ends, so full-width ＰＯ
// returns as PO.
test.each([
  ['再開判定にはしません', '再開判定にはしません'],
  ['要人間対応を維持します', '要人間対応を維持'],
  ['「要人間対応」のステータスのまま', '要人間対応のステータスのまま'],
  ['要人間対応は解除しない', '要人間対応は解除しない'],
  ['**再開** \nしない', '再開しない'],
  ['再開は推奨できません', '再開は推奨できません'],
  ['作業の続きは指示しません', '作業の続きは指示しません'],
  ['実装には着手せず、待ってください', '実装には着手せず'],
  ['実装は見送ります', '実装は見送'],
  ['人間の判断が必要です', '人間の判断が必要'],
  ['ＰＯの決裁を仰ぐ', 'POの決裁を仰'],
  ['担当者の承認を待つ', '担当者の承認を待'],
  ['人が決める必要がある', '人が決める必要'],
  ['人に委ねる', '人に委ね'],
  ['未対応には戻さない', '未対応には戻さない'],
  ['決定事項を課題に追記してください', '決定事項を課題に追記'],
])('"%s" says not to go on', (policy, phrase) => {
  expect(holdPhraseIn(policy)).toBe(phrase);
});

// Near misses: the lookbehind before 人 spares 個人, and 担当者の承認 holds an agent back with 待 or 仰, not
// with 必要.
test.each([
  '',
  '実装を進めます',
  '要人間対応を維持しません',
  '要人間対応を継続する必要はありません',
  '人間の判断は必要ありません',
  '人が判断する必要はない',
  '人間の確認が必要な点は特になし',
  '個人の判断が必要',
  '担当者の承認が必要',
  '担当者の承認を待たず進める',
])('"%s" lets the agent go on', (policy) => {
  expect(holdPhraseIn(policy)).toBeNull();
});

// The last heading has 4 + 13 × 3 = 43 characters, over the limit of 40, so it is no heading.
test.each([
  ['## 推奨対応\n直す\n## 補足\n急ぎません', '直す\n## 補足\n急ぎません'],
  ['原因\n（2）**推奨対応**（案）\n\n直す', '直す'],
  ['## 推奨対応\n \n', null],
  [`推奨対応${'は長い'.repeat(13)}\n直す`, null],
])('of the report %j the recommendation is %j', (report, recommendation) => {
  expect(extractInvestigationRecommendation(report)).toBe(recommendation);
});

test('recorded policies are told apart from what people write, the newest first', () => {
  // The three in the middle drop out: no closing bracket with a colon, an empty name, and a
  // quotation mark before the pin.
  const comments = [
    ' 📌 対応方針(Quillmark・佐倉(経理)): 直す\n- 順に ',
    '📌 対応方針(Quillmark・高梨',
    '📌 対応方針(Quillmark・): 名前がない',
    '「📌 対応方針(Quillmark・高梨): 引用」',
    '📌 対応方針(Quillmark・高梨): 待たずに進める',
  ].map((body, index) => ({ id: '', authorName: '', createdAt: String(index), body }));
  expect(recordedPolicies(comments).map(({ by, policy }) => [by, policy])).toEqual([
    ['高梨', '待たずに進める'],
    ['佐倉(経理)', '直す\n- 順に'],
  ]);
});
