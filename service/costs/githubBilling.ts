import { readFile } from 'node:fs/promises';
import { qaRepoFor } from '#shared/core/registry';
import type { AppSettings } from '#shared/core/settings';
import type { GithubCostDetail } from '#shared/costs/costSnapshot';
import type { GithubBilling, githubBillingResultSchema } from '#shared/costs/githubBilling';
import { Failure, failureText } from '#shared/lib/failure';
import { z } from '#shared/lib/schema';
import {
  api,
  dataPath,
  ghCliToken,
  githubApiError,
  isGithubRateLimitError,
  loadGhToken,
  parseGhAccounts,
  runGh,
  writeFileWhole,
} from '../core';

/** The organisation that owns the chosen project's reference repository, and pays for it. */
export const organisationOf = (settings: AppSettings | null): string | undefined =>
  (settings && qaRepoFor(settings, settings.teamName))?.split('/')[0];
export const NO_ORGANISATION = 'このプロジェクトの参照リポジトリが未設定です';

/**
 * Only administrators and billing managers of an organisation may read its costs. The stored token often
 * lacks that right while an account of the GitHub command-line tool has it, so each is tried in turn.
 */
interface TokenCandidate {
  /** Null for the stored token. */
  account: string | null;
  token: string;
}

const BILLING_PRODUCT = 'actions';
const MAX_GH_ACCOUNTS = 5;
export const BILLING_FAILED = '課金情報を取得できませんでした';

async function ghCandidates(): Promise<TokenCandidate[]> {
  const nothing = () => null;
  const accounts = parseGhAccounts((await runGh(['auth', 'status']).catch(nothing)) ?? '');
  const candidates: TokenCandidate[] = [];
  for (const account of accounts.slice(0, MAX_GH_ACCOUNTS)) {
    const token = await ghCliToken(account).catch(nothing);
    if (token) candidates.push({ account, token });
  }
  if (candidates.length > 0) return candidates;
  const token = await ghCliToken(null).catch(nothing);
  return token ? [{ account: null, token }] : [];
}

/** The account that could read the costs last time. */
const preferredAccountPath = () => dataPath('billing-account.json');
const preferredAccountSchema = z.object({ account: z.string().min(1) });

async function loadPreferredAccount(): Promise<string | null> {
  try {
    return preferredAccountSchema.parse(JSON.parse(await readFile(preferredAccountPath(), 'utf8'))).account;
  } catch {
    return null;
  }
}

/** The preferred account comes first. A token that two candidates share counts as the first one's. */
export function orderBillingTokenCandidates(
  candidates: readonly TokenCandidate[],
  preferred: string | null,
): TokenCandidate[] {
  const own = candidates.filter(({ token }, index) => candidates.findIndex((other) => other.token === token) === index);
  const isPreferred = ({ account }: TokenCandidate) => account !== null && account === preferred;
  return [...own.filter(isPreferred), ...own.filter((candidate) => !isPreferred(candidate))];
}

/** What the first token with the right to it reads. When none has it, a rate limit says when to try again. */
async function tryWithTokenCandidates<Value>(read: (token: string) => Promise<Value>): Promise<Value> {
  const stored = await loadGhToken();
  const candidates = [...(stored ? [{ account: null, token: stored }] : []), ...(await ghCandidates())];
  if (candidates.length === 0) throw new Failure('GitHubトークンが未設定です');
  const failures: unknown[] = [];
  for (const { account, token } of orderBillingTokenCandidates(candidates, await loadPreferredAccount())) {
    try {
      const value = await read(token);
      if (account) await writeFileWhole(preferredAccountPath(), JSON.stringify({ account })).catch(console.error);
      return value;
    } catch (error) {
      failures.push(error);
    }
  }
  throw failures.findLast(isGithubRateLimitError) ?? failures.at(-1);
}

async function fetchBillingJson(token: string, path: string): Promise<unknown> {
  const reply = await api(token, path);
  if ([401, 403, 429].includes(reply.status)) {
    const refusal = await githubApiError(reply, '課金情報の取得');
    if (isGithubRateLimitError(refusal)) throw refusal;
  }
  if ([401, 403, 404].includes(reply.status)) {
    throw new Failure('トークンに課金の閲覧権限がありません(組織のadmin/billing manager限定)');
  }
  if (!reply.ok) throw new Failure(`GitHub APIエラー(HTTP ${reply.status})`);
  return reply.json();
}

/** GitHub adds products and fields as it likes: what does not fit is left out. */
const listOf = <Schema extends z.ZodType>(schema: Schema) =>
  z
    .array(z.unknown())
    .catch([])
    .transform((items) => items.flatMap((item) => schema.safeParse(item).data ?? []));

const usageItemSchema = z.object({
  product: z.string(),
  /** After discounts. */
  netAmount: z.number(),
  /** Null for what the whole organisation used. */
  repositoryName: z.string().nullable().default(null),
});
type UsageItem = z.infer<typeof usageItemSchema>;
const usageReportSchema = z.object({ usageItems: listOf(usageItemSchema) });

const budgetSchema = z.object({
  budget_product_sku: z.string(),
  budget_scope: z.string(),
  budget_amount: z.number(),
});
const budgetListSchema = z.object({ budgets: listOf(budgetSchema) });

const billingPath = (org: string, part: string) => `/organizations/${encodeURIComponent(org)}/settings/billing/${part}`;

async function fetchUsageItems(token: string, org: string, now: Date) {
  const query = `year=${now.getUTCFullYear()}&month=${now.getUTCMonth() + 1}`;
  const report = await fetchBillingJson(token, billingPath(org, `usage?${query}`));
  return usageReportSchema.safeParse(report).data?.usageItems ?? [];
}

/** A budget that cannot be read is as good as none. */
async function fetchActionsBudget(token: string, org: string): Promise<number | null> {
  const list = await fetchBillingJson(token, billingPath(org, 'budgets')).catch(() => null);
  const budget = budgetListSchema
    .safeParse(list)
    .data?.budgets.find(
      (entry) => entry.budget_scope === 'organization' && entry.budget_product_sku === BILLING_PRODUCT,
    );
  return budget?.budget_amount ?? null;
}

const sumOf = (items: readonly UsageItem[]): number => items.reduce((sum, { netAmount }) => sum + netAmount, 0);
const actionsOf = (items: readonly UsageItem[]) => items.filter(({ product }) => product === BILLING_PRODUCT);

/** The amounts by name, the largest first. What has no name is left out. */
function sumsBy(items: readonly UsageItem[], nameOf: (item: UsageItem) => string | null): [string, number][] {
  const sums = new Map<string, number>();
  for (const item of items) {
    const name = nameOf(item);
    if (name !== null) sums.set(name, (sums.get(name) ?? 0) + item.netAmount);
  }
  return [...sums].sort(([, a], [, b]) => b - a);
}

const fetchUsageAndBudget = (token: string, org: string, now: Date) =>
  Promise.all([fetchUsageItems(token, org, now), fetchActionsBudget(token, org)]);

async function fetchGithubCostDetail(token: string, org: string, now: Date): Promise<GithubCostDetail> {
  const [items, budgetDollars] = await fetchUsageAndBudget(token, org, now);
  const actions = actionsOf(items);
  return {
    org,
    totalDollars: sumOf(items),
    actionsDollars: sumOf(actions),
    budgetDollars,
    byProduct: sumsBy(items, ({ product }) => product).map(([product, dollars]) => ({ product, dollars })),
    actionsByRepo: sumsBy(actions, (item) => item.repositoryName).map(([repositoryName, dollars]) => ({
      repositoryName,
      dollars,
    })),
  };
}

/** All that GitHub charges an organisation this month, read with whichever token may. */
export const fetchGithubCostDetailWithFallback = (org: string): Promise<GithubCostDetail> =>
  tryWithTokenCandidates((token) => fetchGithubCostDetail(token, org, new Date()));

async function fetchGithubBilling(token: string, org: string, now: Date): Promise<GithubBilling> {
  const [items, budgetDollars] = await fetchUsageAndBudget(token, org, now);
  return {
    org,
    year: now.getUTCFullYear(),
    month: now.getUTCMonth() + 1,
    budgetDollars,
    spentDollars: sumOf(actionsOf(items)),
    capturedAt: now.toISOString(),
  };
}

/** This month's GitHub Actions budget and charges of an organisation, read with whichever token may. */
export async function fetchGithubBillingWithFallback(org: string): Promise<z.infer<typeof githubBillingResultSchema>> {
  try {
    return { ok: true, billing: await tryWithTokenCandidates((token) => fetchGithubBilling(token, org, new Date())) };
  } catch (error) {
    return { ok: false, error: failureText(error, BILLING_FAILED) };
  }
}
