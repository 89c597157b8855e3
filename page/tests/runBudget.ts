import type { TestUnit } from '#shared/tests/records';

/** Minutes that the AI-tested units of one run share on GitHub Actions. */
const LLM_PHASE_BUDGET_MINUTES = 80;
const LLM_UNIT_MAX_MINUTES = 45;
/** With less for each unit, cases remain undecided. */
const LLM_UNIT_WARN_MINUTES = 15;
const CLOUDFLARE_LLM_UNIT_MAX_MINUTES = 50;
/** AI-tested units that the test centre runs at once. */
export const CLOUDFLARE_TEST_CONCURRENCY = 6;

type Units = readonly Pick<TestUnit, 'executor'>[];

const countAiTested = (units: Units) => units.filter(({ executor }) => executor === 'llm').length;

/** What an AI-tested unit gets on GitHub Actions; null when there is none. */
function llmMinutesPerUnit(units: Units): number | null {
  const count = countAiTested(units);
  if (count === 0) return null;
  return Math.min(LLM_UNIT_MAX_MINUTES, Math.max(1, Math.floor(LLM_PHASE_BUDGET_MINUTES / count)));
}

/** How long the chosen units may take, for the dialog that starts them. */
export function runBudgetNotice(units: Units, useCloudflareTestCenter: boolean): { text: string; warn: boolean } {
  const minutes = llmMinutesPerUnit(units);
  if (minutes === null) {
    const text = useCloudflareTestCenter ? 'Cloudflareで実行します' : 'GitHub Actions上で実行します';
    return { text: `${text}(数分〜十数分)`, warn: false };
  }
  if (useCloudflareTestCenter) {
    const limits = `最大${CLOUDFLARE_LLM_UNIT_MAX_MINUTES}分・最大${CLOUDFLARE_TEST_CONCURRENCY}並列`;
    return { text: `AI実行ユニットはCloudflareで1件あたり${limits}で実行します(選択数で按分されません)`, warn: false };
  }
  return minutes < LLM_UNIT_WARN_MINUTES
    ? {
        text: `AI実行ユニットが多く、1件あたり約${minutes}分しか取れません(未確認のまま終わるケースが増えます)`,
        warn: true,
      }
    : { text: `AI実行ユニットを1件あたり最大${minutes}分で順に実行します`, warn: false };
}
