import { execFile } from 'node:child_process';
import { access } from 'node:fs/promises';
import { Failure, failureText } from '#shared/lib/failure';
import { practiceTool } from './tools';

/** Desktop starts often lack the search path of the user's shell. */
const GH_CANDIDATES = ['/opt/homebrew/bin/gh', '/usr/local/bin/gh', '/usr/bin/gh'];
const GH_TIMEOUT_MS = 10_000;
const TOKEN = /^(gh[pousr]_|github_pat_)[A-Za-z0-9_]+$/;

async function resolveGhPath(): Promise<string> {
  const practice = practiceTool('gh');
  if (practice) return practice;
  for (const path of GH_CANDIDATES) {
    const exists = await access(path).then(
      () => true,
      () => false,
    );
    if (exists) return path;
  }
  return 'gh';
}

/** What the GitHub command-line tool prints. It reports logins on either stream, also when it fails. */
export async function runGh(args: string[]): Promise<string> {
  const path = await resolveGhPath();
  return new Promise((resolve, reject) => {
    execFile(path, args, { timeout: GH_TIMEOUT_MS }, (error, output, errorOutput) => {
      const printed = `${output}\n${errorOutput}`;
      if (!error) resolve(printed);
      else if (error.code === 'ENOENT') {
        reject(new Failure('gh コマンドが見つかりません。GitHub CLI をインストールしてください'));
      } else if (printed.trim()) resolve(printed.trim());
      else reject(new Failure('gh コマンドを実行できませんでした'));
    });
  });
}

export function parseGhAccounts(output: string): string[] {
  const logins = output.matchAll(/Logged in to github\.com (?:account|as) ([A-Za-z0-9-]+)/g);
  return [...new Set([...logins].map((login) => login[1] ?? ''))];
}

/** The token of an account of the tool, or of the one that it uses now; null when it gives none. */
export async function ghCliToken(account: string | null, gh = runGh): Promise<string | null> {
  const printed = await gh(['auth', 'token', ...(account ? ['--user', account] : [])]);
  const token = printed.trim().split('\n')[0]?.trim() ?? '';
  return TOKEN.test(token) ? token : null;
}

/** The first account of the tool, in its own order, whose token passes `validate`. */
export async function findGhCliToken(
  validate: (token: string) => Promise<void>,
  gh = runGh,
): Promise<{ token: string; account: string | null }> {
  const accounts: (string | null)[] = parseGhAccounts(await gh(['auth', 'status']));
  let refusal = '';
  for (const account of accounts.length > 0 ? accounts : [null]) {
    const token = await ghCliToken(account, gh);
    if (!token) {
      refusal = 'gh CLI からトークンを取得できませんでした。`gh auth login` でログインしてください';
      continue;
    }
    try {
      await validate(token);
      return { token, account };
    } catch (error) {
      refusal = failureText(error, 'トークンを検証できませんでした');
    }
  }
  throw new Failure(refusal);
}
