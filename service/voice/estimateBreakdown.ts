/*
 * A short question for the items of one estimate needs no agent: the platform answers it from the real data.
 * What might ask for a reason instead must not be taken for one.
 */

/** "Q-123" in its spellings, but neither the end of "FAQ123" nor the beginning of a longer number. */
const ESTIMATE_NUMBER_PATTERN = /(?<![A-Za-z0-9])[Qq]\s*[-ー－]?\s*([0-9]{1,12})(?![0-9])/g;
const FULL_NUMBER_LENGTH = 8;
const BREAKDOWN_KEYWORD_PATTERN = /内訳|明細|小計|合計|金額|商品|実データ/;
const INVESTIGATION_KEYWORD_PATTERN =
  /なぜ|何故|どうして|原因|理由|不具合|バグ|エラー|おかしい|崩れ|ずれ|合わない|違う|違い|修正|直し|直す|仕様|実装|コード|処理|計算|ロジック|仕組み|動作|挙動|再現/;
/** What may stand around the number. */
const BREAKDOWN_REQUEST_MAX_LENGTH = 40;

export function isEstimateBreakdownRequest(question: string): boolean {
  const numbers = [...question.matchAll(ESTIMATE_NUMBER_PATTERN)].map(([, digits = '']) =>
    digits.padStart(FULL_NUMBER_LENGTH, '0'),
  );
  const rest = question.replace(ESTIMATE_NUMBER_PATTERN, '').replace(/\s/g, '');
  return (
    new Set(numbers).size === 1 &&
    BREAKDOWN_KEYWORD_PATTERN.test(question) &&
    !INVESTIGATION_KEYWORD_PATTERN.test(question) &&
    rest.length <= BREAKDOWN_REQUEST_MAX_LENGTH
  );
}
