/*
 * Checks which token ends up reading an organisation's GitHub costs. The stored token and that of
 * a gh account compete, while prepared replies refuse one or the other. The steps of the second
 * test build on each other: the stored token, the installed gh script and the remembered account
 * stay in place for the reads that follow.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestProfile } from '../../practice/testProfile';
import { saveGhToken } from '../core';
import { fetchGithubBillingWithFallback, orderBillingTokenCandidates } from './githubBilling';

const { folder, practice, installProgram } = await startTestProfile();

const read = () => fetchGithubBillingWithFallback('tavinlab');
const usage = 'GET /organizations/tavinlab/settings/billing/usage';
/**
 * The question mark keeps the budget requests out, which go to another path.
 */
const tokensTried = () =>
  practice.requests.filter(({ url }) => url.includes('/usage?')).map(({ headers }) => headers.authorization);

test('the account that could read last time comes first, and no token is tried twice', () => {
  const candidate = (account: string | null, token: string) => ({ account, token });
  const [stored, a, b] = [candidate(null, 's'), candidate('a', 's'), candidate('b', 'b')];
  expect(orderBillingTokenCandidates([stored, a, b], 'b')).toEqual([b, stored]);
  // The stored token and account a share the token "s", and the first of the two is kept. The
  // preference for a then matches nothing, so the order stays as it was.
  expect(orderBillingTokenCandidates([stored, a, b], 'a')).toEqual([stored, b]);
});

test('whichever token has the right reads the costs, and is remembered', async () => {
  await installProgram('gh', 'exit 1');
  expect(await read()).toEqual({ ok: false, error: 'GitHubトークンが未設定です' });

  await saveGhToken('ghp_stored');
  await installProgram(
    'gh',
    `case "$*" in
      "auth status") echo "Logged in to github.com account admin (keyring)" ;;
      "auth token --user admin") echo gho_admin ;;
    esac`,
  );
  const limited = { status: 403, error: 'rate limit' };
  practice.trouble({ match: usage, reply: limited });
  // The stored token meets the rate limit and admin's the 404. The limit is reported although it
  // came first, since it tells the user that waiting helps.
  practice.trouble({ match: usage, reply: { status: 404 } });
  expect(await read()).toEqual({ ok: false, error: expect.stringContaining('GitHub API利用上限に達しました') });

  practice.trouble({ match: usage, reply: { status: 403 } });
  // An unreadable budget gives null and does not fail the read.
  const end = practice.trouble({ match: '/billing/budgets', times: 9, reply: { status: 404 } });
  expect(await read()).toMatchObject({ ok: true, billing: { org: 'tavinlab', budgetDollars: null } });
  end();
  expect(await readFile(join(folder, 'billing-account.json'), 'utf8')).toBe('{"account":"admin"}');

  const items = [
    { product: 'actions', netAmount: 20.5 },
    { product: 'actions', netAmount: 1, repositoryName: 'a' },
    { product: 'copilot', netAmount: 100 },
    { product: 'new', price: 3 },
  ];
  practice.trouble({ match: usage, body: JSON.stringify({ usageItems: items }) });
  // Actions alone count: 20.5 + 1 = 21.5. The copilot item is another product, and the last item
  // is dropped because it has no netAmount.
  expect(await read()).toMatchObject({ ok: true, billing: { budgetDollars: 400, spentDollars: 21.5 } });
  // The remembered account went first and succeeded, so the stored token was not asked again.
  expect(tokensTried().at(-1)).toBe('Bearer gho_admin');
});
