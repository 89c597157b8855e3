import type { ClaudeIdentities, CodexUsage } from '#shared/agents/usage';
import {
  CLAUDE_ACCOUNTS,
  type ClaudeAccounts,
  remainingOf,
  resolveClaudeAccountEmail,
  shortAccountName,
} from '../agents';

const WEEK_MINUTES = 10_080;

/** The window that a Codex reading is about, or the empty text when the reading does not say. */
export function codexWindowLabel({ windowMinutes }: CodexUsage): string {
  if (windowMinutes >= WEEK_MINUTES) return 'wk';
  return windowMinutes >= 60 ? `${Math.round(windowMinutes / 60)}h` : '';
}

const named = (name: string, email: string | null) => (email ? `${name}(${email})` : name);

interface FleetSummary {
  /** A line for each account that was ever measured. */
  lines: string[];
  /** The account that runs out first. */
  lowest: { label: string; remaining: number } | null;
}

/** The automation's Claude accounts in a few words. The week decides where it is known. */
export function claudeFleetSummary(accounts: ClaudeAccounts, identities: ClaudeIdentities): FleetSummary {
  const summary: FleetSummary = { lines: [], lowest: null };
  CLAUDE_ACCOUNTS.forEach(({ field }, index) => {
    const usage = accounts[field];
    if (!usage) return;
    const label = shortAccountName(index);
    const session = usage.sessionPercent === null ? null : remainingOf(usage.sessionPercent);
    const week = usage.weekPercent === null ? null : remainingOf(usage.weekPercent);
    const parts = [session !== null && `5h 残${session}%`, week !== null && `週 残${week}%`].filter(Boolean);
    const email = resolveClaudeAccountEmail(usage, identities);
    summary.lines.push(`${named(label, email)}: ${parts.join(' · ') || '未計測'}`);
    const remaining = week ?? session;
    if (remaining !== null && remaining < (summary.lowest?.remaining ?? Number.POSITIVE_INFINITY)) {
      summary.lowest = { label, remaining };
    }
  });
  return summary;
}
