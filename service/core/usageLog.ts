import { appendFile, mkdir, readFile, rename, stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import { createChain } from '#shared/lib/async';
import { parseJson } from '#shared/lib/json';
import { dataPath } from './files';

/**
 * A local log of the console's use of outside services, one JSON event a line. An event never holds a
 * token, a body or a query value.
 */
const MAX_LOG_BYTES = 5 * 1024 * 1024;
/** Of each of the two files, the latest. */
const MAX_LOADED_EVENTS = 20_000;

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
export function recordUsageEvent(event: object): void {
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
  recordUsageEvent({
    kind: 'github-api',
    at: new Date().toISOString(),
    method: method.toUpperCase(),
    path: normalizeGithubApiPath(path),
    status,
    durationMs: Math.max(0, Math.round(durationMs)),
    rate: headers ? githubRateDiagnostic(headers) : null,
  });
}

async function readEventsFrom(path: string): Promise<unknown[]> {
  const text = await readFile(path, 'utf8').catch((error) => {
    if (error.code === 'ENOENT') return '';
    throw error;
  });
  return text
    .split('\n')
    .filter((line) => line !== '')
    .slice(-MAX_LOADED_EVENTS)
    .map(parseJson)
    .filter((event) => event !== undefined);
}

/** Everything recorded before this call, as far as it can be read, in the order in which it was written. */
export const loadUsageEvents = (): Promise<unknown[]> =>
  writeQueue(async () => {
    const path = usageLogPath();
    return [...(await readEventsFrom(`${path}.1`)), ...(await readEventsFrom(path))];
  });
