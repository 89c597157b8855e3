import { spawn } from 'node:child_process';
import type { ClaudeUsage } from '#shared/agents/usage';
import { Failure } from '#shared/lib/failure';

const CLAUDE_USAGE_TIMEOUT_MS = 60_000;

/** Desktop starts often lack the search path of the user's shell, so a login shell looks for the tool. */
const loginShell = () => (process.platform === 'darwin' ? '/bin/zsh' : process.env.SHELL || '/bin/sh');

/** What the Claude tool prints about its account, whatever its exit status. */
function askTool(timeout: number): Promise<string> {
  return new Promise((resolve, reject) => {
    // In a process group of its own, so that the time limit ends the tool together with the shell.
    const shell = spawn(loginShell(), ['-lc', 'claude -p "/usage"'], {
      stdio: ['ignore', 'pipe', 'ignore'],
      detached: true,
    });
    const timer = setTimeout(() => {
      if (shell.pid) process.kill(-shell.pid, 'SIGKILL');
      reject(new Failure('claudeの実行がタイムアウトしました'));
    }, timeout);
    let output = '';
    shell.stdout.setEncoding('utf8').on('data', (text) => {
      output += text;
    });
    shell.once('error', (error) => {
      clearTimeout(timer);
      reject(error);
    });
    shell.once('close', () => {
      clearTimeout(timer);
      resolve(output);
    });
  });
}

/** Such as "Current session: 42% used · resets 7pm (Asia/Tokyo)". */
const WINDOW = String.raw`\s*(\d+)%\s*used(?:\s*·\s*resets\s*(.*))?`;
const SESSION = new RegExp(`Current session:${WINDOW}`);
const WEEK = new RegExp(`Current week \\(all models\\):${WINDOW}`);

/** Null when the text tells of no window: the tool is missing, nobody is logged in, or it says something else. */
export function parseClaudeUsage(output: string): ClaudeUsage | null {
  const [session, week] = [SESSION.exec(output), WEEK.exec(output)];
  if (!session && !week) return null;
  return {
    sessionPercent: session && Number(session[1]),
    sessionResets: session?.[2]?.trim() || null,
    weekPercent: week && Number(week[1]),
    weekResets: week?.[2]?.trim() || null,
  };
}

/** The usage of the Claude account that this computer is logged in to. */
export async function readClaudeUsage(timeout = CLAUDE_USAGE_TIMEOUT_MS): Promise<ClaudeUsage | null> {
  return parseClaudeUsage(await askTool(timeout));
}
