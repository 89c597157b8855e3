/*
 * Turns a refused GitHub reply into an error that carries a kind, a Japanese text for the user
 * and, for rate limits, a retry time. githubApiError reads the body's message once, lowercases it,
 * and then tests headers, phrases and status from the most specific reason to the most general.
 * The first match wins, so the order of the checks is part of the behaviour. Callers that only
 * care about limits ask isGithubRateLimitError.
 */
import { Failure } from '#shared/lib/failure';
import type { Response } from './outside';

type Kind = 'rate-limit' | 'sso' | 'approval' | 'ip-allow-list' | 'authentication' | 'permission' | 'unknown';

/** A refusal by GitHub, with a text that says what the user can do about it. */
export class GithubApiResponseError extends Failure {
  override name = 'GithubApiResponseError';
  constructor(
    message: string,
    readonly status: number,
    readonly kind: Kind,
    /** When a retry makes sense, as far as GitHub says so. */
    readonly retryAt?: Date,
  ) {
    super(message);
  }
}

export const isGithubRateLimitError = (error: unknown): boolean =>
  error instanceof GithubApiResponseError && error.kind === 'rate-limit';

/** The text in the reply's body, or the empty text. Leaves the body to be read by others. */
async function githubMessage(response: Response): Promise<string> {
  // The reply must come in with its body unread, because clone throws on a used one. A body that
  // is not JSON, such as an HTML error page, becomes null here.
  const body = await response
    .clone()
    .json()
    .catch(() => null);
  const message = (body as { message?: unknown } | null)?.message;
  return typeof message === 'string' ? message : '';
}

function rateLimitReset(response: Response): Date | undefined {
  // An absent header gives Number(null), which is 0, so the check for more than 0 also covers
  // absence. The header counts in seconds and Date in milliseconds, hence the factor 1000.
  const reset = Number(response.headers.get('x-ratelimit-reset'));
  if (Number.isFinite(reset) && reset > 0) return new Date(reset * 1000);
  // Understands only the form in seconds: "60" means a minute from now, while a date or a word
  // becomes NaN and leaves the time undefined.
  const seconds = Number(response.headers.get('retry-after'));
  if (Number.isFinite(seconds) && seconds > 0) return new Date(Date.now() + seconds * 1000);
  return undefined;
}

function retryGuide(retryAt: Date | undefined): string {
  if (!retryAt) return 'しばらく待ってから再試行してください';
  // Hour and minute only, padded to two digits, such as 09:05; the day is not told.
  const time = retryAt.toLocaleTimeString('ja-JP', { hour: '2-digit', minute: '2-digit' });
  return `${time}以降に再試行してください`;
}

/** The organisation in a header such as "required; url=https://github.com/orgs/acme/sso?…". */
const ssoOrganisation = (header: string) => /https:\/\/github\.com\/orgs\/([^/?#\s]+)\/sso/i.exec(header)?.[1] ?? '';

/** Says why GitHub refused. `action` names the operation in Japanese, such as "課金情報の取得". */
export async function githubApiError(response: Response, action: string): Promise<GithubApiResponseError> {
  const { status, headers } = response;
  const message = (await githubMessage(response)).toLowerCase();
  const says = (...phrases: string[]) => phrases.some((phrase) => message.includes(phrase));
  const refusal = (kind: Kind, text: string) => new GithubApiResponseError(text, status, kind);

  // Must come before the checks for 401 and 403, since GitHub also answers 403 when a limit is
  // reached, and the user would then be told to look at permissions.
  const isLimited = status === 429 || headers.get('x-ratelimit-remaining') === '0' || headers.has('retry-after');
  if (isLimited || says('rate limit', 'secondary rate', 'abuse detection')) {
    const retryAt = rateLimitReset(response);
    const text = `GitHub API利用上限に達しました。${retryGuide(retryAt)}`;
    return new GithubApiResponseError(text, status, 'rate-limit', retryAt);
  }
  const sso = headers.get('x-github-sso');
  if (sso || says('saml', 'sso')) {
    const organisation = ssoOrganisation(sso ?? '');
    // The blank after the name is added only when there is a name: "acme" gives "GitHub組織 acme
    // のSSO…", no name gives "GitHub組織 のSSO…" with a single blank.
    const named = `GitHub組織 ${organisation}${organisation && ' '}`;
    return refusal('sso', `${named}のSSO認証が必要です。トークンの「Configure SSO」を許可してください`);
  }
  if (says('pending approval', 'must be approved', 'awaiting approval')) {
    const text = 'GitHubトークンが組織管理者の承認待ちです。Fine-grained tokenの承認を依頼してください';
    return refusal('approval', text);
  }
  if (says('ip allow list')) {
    const text = 'GitHub組織のIP許可リストによりアクセスが拒否されました。許可済みネットワークから再試行してください';
    return refusal('ip-allow-list', text);
  }
  // By now no header or phrase has told a closer reason, so the bare status decides.
  if (status === 401) {
    return refusal('authentication', 'GitHubトークンが無効または期限切れです。設定ページで更新してください');
  }
  if (status === 403) {
    const text = `GitHubから${action}へのアクセスを拒否されました。トークンの対象リポジトリと必要権限を確認してください`;
    return refusal('permission', text);
  }
  return refusal('unknown', `${action}に失敗しました(HTTP ${status})`);
}
