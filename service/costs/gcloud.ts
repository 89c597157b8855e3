import { spawn } from 'node:child_process';
import { parseJson } from '#shared/lib/json';
import { z } from '#shared/lib/schema';
import { findInstalledTool, practiceTool } from '../core';

/** What Google's command-line tool knows: who is logged in on this computer, and what they may see. */

const GCLOUD_TIMEOUT_MS = 20_000;
const GIB = 1024 ** 3;

/** What the tool prints, or null when it is missing, fails or takes too long. */
export async function runGcloud(args: string[], timeout = GCLOUD_TIMEOUT_MS): Promise<string | null> {
  const path = practiceTool('gcloud') ?? (await findInstalledTool('gcloud').catch(() => null));
  if (path === null) return null;
  return new Promise((resolve) => {
    // In a process group of its own: the tool is a script, and the time limit must end what it has started too.
    const tool = spawn(path, args, {
      env: { ...process.env, CLOUDSDK_PYTHON: '/usr/bin/python3' },
      stdio: ['ignore', 'pipe', 'ignore'],
      detached: true,
    });
    const timer = setTimeout(() => tool.pid && process.kill(-tool.pid, 'SIGKILL'), timeout);
    let output = '';
    tool.stdout.setEncoding('utf8').on('data', (text: string) => {
      output += text;
    });
    tool.once('error', () => resolve(null));
    tool.once('close', (code) => {
      clearTimeout(timer);
      resolve(code === 0 ? output : null);
    });
  });
}

/** The tool may print notices before its answer. */
export const parseGcloudJson = (output: string | null): unknown => parseJson(output?.replace(/^[^[{]*/, '') ?? '');

export interface GcloudAccount {
  account: string;
  /** The one that the tool uses now. */
  active: boolean;
}

const accountSchema = z
  .object({ account: z.string().min(1), status: z.unknown() })
  .transform(({ account, status }): GcloudAccount => ({ account, active: status === 'ACTIVE' }));

export async function listGcloudAccounts(): Promise<GcloudAccount[]> {
  const rows = parseGcloudJson(await runGcloud(['auth', 'list', '--format=json']));
  return Array.isArray(rows) ? rows.flatMap((row) => accountSchema.safeParse(row).data ?? []) : [];
}

const isAccountName = (text: string) => /^[\w@.-]+$/.test(text);
const isProjectId = (text: string) => /^[a-z0-9-]+$/.test(text);

async function mintAccessToken(account: string): Promise<string | null> {
  if (!isAccountName(account)) return null;
  const printed = await runGcloud(['auth', 'print-access-token', `--account=${account}`]);
  return printed?.trim().split('\n').at(-1)?.trim() || null;
}

export type TokenMinter = (account: string) => Promise<string | null>;

/** Projects that are read together share the tokens, and the failures to get one. */
export function createTokenMinter(): TokenMinter {
  const tokens = new Map<string, Promise<string | null>>();
  return (account) => {
    const token = tokens.get(account) ?? mintAccessToken(account);
    tokens.set(account, token);
    return token;
  };
}

const repositorySchema = z.object({ sizeBytes: z.coerce.number().catch(0) }).catch({ sizeBytes: 0 });

async function fetchArtifactStorageGib(projectId: string, account: string): Promise<number | null> {
  if (!isProjectId(projectId) || !isAccountName(account)) return null;
  const scope = [`--project=${projectId}`, `--account=${account}`];
  const rows = parseGcloudJson(await runGcloud(['artifacts', 'repositories', 'list', ...scope, '--format=json']));
  if (!Array.isArray(rows)) return null;
  return rows.reduce((sum, row) => sum + repositorySchema.parse(row).sizeBytes, 0) / GIB;
}

/** What a project's container images take, as the first of the accounts sees it that may. */
export async function fetchArtifactGibAcross(projectId: string, accounts: readonly string[]): Promise<number> {
  for (const account of accounts) {
    const size = await fetchArtifactStorageGib(projectId, account);
    if (size !== null) return size;
  }
  return 0;
}
