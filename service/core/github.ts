import { Failure } from '#shared/lib/failure';
import { fetchOutside, type OutsideRequest, type Response } from './outside';
import { recordGithubApiDiagnostic } from './usageLog';

const API = 'https://api.github.com';
const QA_PREFERRED_BRANCH = 'dev';

/** One call of GitHub's REST API. An error status is an answer like any other; only silence fails. */
export async function api(token: string, path: string, init: OutsideRequest = {}): Promise<Response> {
  const started = performance.now();
  const record = (reply?: Response) =>
    recordGithubApiDiagnostic({
      method: init.method ?? 'GET',
      path,
      status: reply?.status ?? 0,
      durationMs: performance.now() - started,
      headers: reply?.headers,
    });
  const headers = {
    Authorization: `Bearer ${token}`,
    Accept: 'application/vnd.github+json',
    'X-GitHub-Api-Version': '2022-11-28',
    ...(init.headers as Record<string, string> | undefined),
  };
  try {
    const reply = await fetchOutside(`${API}${path}`, { ...init, headers });
    record(reply);
    return reply;
  } catch (cause) {
    record();
    throw new Failure('GitHubに接続できません。ネットワークを確認してください', { cause });
  }
}

/** Fails when the token cannot read the repository, given as its owner and name joined by a slash. */
export async function validateGhToken(token: string, slug: string): Promise<void> {
  const reply = await api(token, `/repos/${slug}`);
  if (reply.status === 401) throw new Failure('トークンが無効です');
  if (reply.status === 404) {
    throw new Failure(`トークンで ${slug} にアクセスできません。トークンの対象リポジトリを確認してください`);
  }
  if (!reply.ok) throw new Failure(`GitHub APIエラー(HTTP ${reply.status})`);
}

/** The branch that work starts from: "dev" where the repository has one. */
export async function resolveRef(token: string, slug: string, defaultBranch: string): Promise<string> {
  const reply = await api(token, `/repos/${slug}/branches/${QA_PREFERRED_BRANCH}`);
  return reply.ok ? QA_PREFERRED_BRANCH : defaultBranch;
}
