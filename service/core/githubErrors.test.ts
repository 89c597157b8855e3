/*
 * Feeds hand-built undici replies to githubApiError, with no network in between. Each table row
 * gives a status, headers and a body, and expects a kind and a piece of the Japanese text. The
 * last test measures the retry moment that is counted from now.
 */
import { Response } from 'undici';
import { expect, test } from 'vitest';
import { githubApiError, isGithubRateLimitError } from './githubErrors';

const SSO = { 'x-github-sso': 'required; url=https://github.com/orgs/acme/sso?authorization_request=A' };
const says = (message: string) => JSON.stringify({ message });
/**
 * Built from local date parts because the guide prints local time, so 09:05 comes out in whatever
 * time zone the test runs.
 */
const nine = new Date(2026, 0, 2, 9, 5);
const reset = (date: Date) => ({ 'x-ratelimit-reset': String(date.getTime() / 1000) });

// Some rows pin what is easily lost: "soon" is no number, yet the mere presence of retry-after
// makes a rate limit, only without a time. "<html>" is not JSON, so no phrase can match and the
// status 403 decides.
test.each([
  [403, { 'x-ratelimit-remaining': '0' }, '', 'rate-limit', 'しばらく待ってから再試行してください'],
  [403, { 'retry-after': 'soon' }, '', 'rate-limit', 'しばらく待ってから再試行してください'],
  [403, {}, says('You have exceeded a Secondary Rate limit'), 'rate-limit', '利用上限に達しました'],
  [429, reset(nine), '', 'rate-limit', '09:05以降に再試行してください'],
  [403, SSO, '', 'sso', 'GitHub組織 acme のSSO認証が必要です'],
  [403, {}, says('Resource protected by organization SAML enforcement'), 'sso', 'GitHub組織 のSSO認証が必要です'],
  [403, {}, says('Your token is pending approval'), 'approval', '承認待ちです'],
  [403, {}, says('your IP allow list forbids this'), 'ip-allow-list', 'IP許可リスト'],
  [401, {}, says('Bad credentials'), 'authentication', '無効または期限切れです'],
  [403, {}, '<html>', 'permission', 'GitHubから課金情報の取得へのアクセスを拒否されました'],
  [500, {}, '', 'unknown', '課金情報の取得に失敗しました(HTTP 500)'],
])('status %i with %o and %s is %s', async (status, headers, body, kind, text) => {
  const response = new Response(body, { status, headers: headers as Record<string, string> });
  const error = await githubApiError(response, '課金情報の取得');
  expect(error).toMatchObject({ status, kind });
  expect(error.message).toContain(text);
  expect(isGithubRateLimitError(error)).toBe(kind === 'rate-limit');
  // Fails if the classification has used up the body itself and not a clone of it.
  expect(await response.text()).toBe(body);
});

test('a rate limit without a moment of its own ends after the given seconds', async () => {
  const headers = { 'x-ratelimit-reset': '0', 'retry-after': '60' };
  const { retryAt } = await githubApiError(new Response('', { status: 429, headers }), '取得');
  // A reset of "0" counts as absent, so the 60 seconds apply; two seconds of slack cover the time
  // the call takes.
  expect(Math.abs((retryAt?.getTime() ?? 0) - Date.now() - 60_000)).toBeLessThan(2000);
});
