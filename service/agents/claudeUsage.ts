import type { ClaudeUsage } from '#shared/agents/usage';
import { Failure } from '#shared/lib/failure';
import { findInstalledTool, runInLoginShell } from '../core';

const CLAUDE_USAGE_TIMEOUT_MS = 60_000;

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
  if ((await findInstalledTool('claude')) === null) return null;
  const printed = await runInLoginShell('claude -p "/usage"', timeout);
  if (printed === null) throw new Failure('claudeの実行がタイムアウトしました');
  return parseClaudeUsage(printed);
}
