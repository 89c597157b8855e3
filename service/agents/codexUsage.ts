import { open, readdir, readFile, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import type { CodexUsage } from '#shared/agents/usage';
import { parseJson } from '#shared/lib/json';
import { type CodexIdentity, readCodexCredentialIdentity } from './codexCredential';

/** The Codex tool writes what its account has left into the logs of its sessions, one JSON value a line. */

const TAIL_BYTES = 300_000;
const MAX_FILES = 6;

interface SessionFile {
  path: string;
  /** Milliseconds since 1970. */
  modifiedAt: number;
}

const codexPath = (name: string) => join(homedir(), '.codex', name);

async function sessionFilesIn(folder: string): Promise<SessionFile[]> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => []);
  const files: SessionFile[] = [];
  for (const entry of entries) {
    const path = join(folder, entry.name);
    if (entry.isDirectory()) files.push(...(await sessionFilesIn(path)));
    else if (entry.isFile() && path.endsWith('.jsonl')) {
      const file = await stat(path).catch(() => null);
      if (file) files.push({ path, modifiedAt: file.mtimeMs });
    }
  }
  return files;
}

/** Sessions grow long; what counts stands at their end. */
async function readTail(path: string): Promise<string> {
  const file = await open(path);
  try {
    const { size } = await file.stat();
    const length = Math.min(size, TAIL_BYTES);
    const { buffer, bytesRead } = await file.read(Buffer.alloc(length), 0, length, size - length);
    return buffer.toString('utf8', 0, bytesRead);
  } finally {
    await file.close();
  }
}

type Json = Record<string, unknown>;
const isObject = (value: unknown): value is Json => typeof value === 'object' && value !== null;

/** Versions of the tool put the limits at different depths. */
function findRateLimits(value: unknown): Json | null {
  if (!isObject(value)) return null;
  if (isObject(value.rate_limits)) return value.rate_limits;
  for (const member of Object.values(value)) {
    const found = findRateLimits(member);
    if (found) return found;
  }
  return null;
}

/** Some versions write numbers as text. */
const finite = (value: unknown): number | null => {
  const number = value === undefined ? Number.NaN : Number(value);
  return Number.isFinite(number) ? number : null;
};
const textOrNull = (value: unknown) => (typeof value === 'string' ? value : null);

function readLine(line: string, modifiedAt: number): Omit<CodexUsage, keyof CodexIdentity> | null {
  const entry = parseJson(line);
  const limits = findRateLimits(entry);
  if (!isObject(entry) || !isObject(limits?.primary)) return null;
  const { primary, credits } = limits;
  const usedPercent = finite(primary.used_percent);
  const resetsAt = finite(primary.resets_at);
  if (usedPercent === null || resetsAt === null) return null;
  return {
    usedPercent,
    windowMinutes: finite(primary.window_minutes) ?? 0,
    resetsAt,
    planType: textOrNull(limits.plan_type),
    limitName: textOrNull(limits.limit_name),
    capturedAt: textOrNull(entry.timestamp) ?? new Date(modifiedAt).toISOString(),
    creditsBalanceDollars: isObject(credits) ? finite(credits.balance) : null,
  };
}

/** The newest reading of the Codex account that this computer works with, or null. */
export async function readCodexUsage(): Promise<CodexUsage | null> {
  const account = readCodexCredentialIdentity(await readFile(codexPath('auth.json'), 'utf8').catch(() => ''));
  const files = await sessionFilesIn(codexPath('sessions'));
  files.sort((a, b) => b.modifiedAt - a.modifiedAt);
  for (const { path, modifiedAt } of files.slice(0, MAX_FILES)) {
    const tail = await readTail(path).catch(() => '');
    const lines = tail.split('\n').filter((line) => line.includes('"rate_limits"'));
    for (const line of lines.reverse()) {
      const usage = readLine(line, modifiedAt);
      if (usage) return { ...usage, ...account };
    }
  }
  return null;
}
