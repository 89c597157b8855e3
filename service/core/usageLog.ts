import { appendFile, mkdir, rename, stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import { createChain } from '#shared/lib/async';
import { dataPath } from './files';

/**
 * A local log of the console's use of outside services, one JSON event a line. An event never holds a
 * token, a body or a query value.
 */
const MAX_LOG_BYTES = 5 * 1024 * 1024;

export const usageLogPath = () => dataPath('diagnostics', 'external-usage.jsonl');

const writeQueue = createChain();

/** GitHub's rate limit as the reply's headers state it; null when they say nothing about it. */
function githubRateDiagnostic(headers: Headers) {
  const rate = {
    resource: headers.get('x-ratelimit-resource'),
    limit: headerNumber(headers, 'x-ratelimit-limit'),
    remaining: headerNumber(headers, 'x-ratelimit-remaining'),
    used: headerNumber(headers, 'x-ratelimit-used'),
    resetAt: headerNumber(headers, 'x-ratelimit-reset'),
  };
  return Object.values(rate).some((value) => value !== null) ? rate : null;
}

function headerNumber(headers: Headers, name: string): number | null {
  const text = headers.get(name);
  const number = text ? Number(text) : Number.NaN;
  return Number.isFinite(number) ? number : null;
}

/** Calls of one endpoint get one path: numbers and hashes become ":id", and queries lose their values. */
export function normalizeGithubApiPath(path: string): string {
  const { pathname, searchParams } = new URL(path, 'https://api.github.com');
  const segments = pathname.split('/').map((segment) => (/^(\d+|[0-9a-f]{32,})$/i.test(segment) ? ':id' : segment));
  const names = [...new Set(searchParams.keys())].sort().join('&');
  return segments.join('/') + (names && `?${names}`);
}

async function rotateIfNeeded(path: string): Promise<void> {
  const size = await stat(path).then(
    (file) => file.size,
    () => 0,
  );
  if (size >= MAX_LOG_BYTES) await rename(path, `${path}.1`);
}

/** Appends the event later, after those before it. A failure loses this one event and nothing else. */
function enqueue(event: object): void {
  writeQueue(async () => {
    const path = usageLogPath();
    await mkdir(dirname(path), { recursive: true });
    await rotateIfNeeded(path);
    await appendFile(path, `${JSON.stringify(event)}\n`, { mode: 0o600 });
  }).catch((error) => console.warn('[usage-diagnostics] ログ保存に失敗しました', error));
}

interface GithubCall {
  method: string;
  path: string;
  /** 0 when no reply arrived. */
  status: number;
  durationMs: number;
  headers?: Headers;
}

export function recordGithubApiDiagnostic({ method, path, status, durationMs, headers }: GithubCall): void {
  enqueue({
    kind: 'github-api',
    at: new Date().toISOString(),
    method: method.toUpperCase(),
    path: normalizeGithubApiPath(path),
    status,
    durationMs: Math.max(0, Math.round(durationMs)),
    rate: headers ? githubRateDiagnostic(headers) : null,
  });
}
