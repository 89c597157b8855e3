/*
 * Shows one Claude account as a read-only card, with a bar for the five-hour window, one for the
 * week and, if known, one for Fable. What the measurement lacks is looked up in the identities
 * from members' logins.
 */
import type { ClaudeIdentities } from '#shared/agents/usage';
import { ClaudeIcon } from '../shell';
import { AccountCard } from './AccountCard';
import { type ClaudeAccountUsage, resolveClaudeAccountEmail, resolveClaudeFableLimit } from './claudeAccounts';
import { UsageBar } from './UsageBar';

interface ClaudeAccountCardProps {
  name: string;
  /**
   * Null leaves the bars out, and AccountCard shows its text for an unmeasured account instead.
   */
  usage: ClaudeAccountUsage | null;
  identities: ClaudeIdentities;
  priority: number | null;
}

export function ClaudeAccountCard({ name, usage, identities, priority }: ClaudeAccountCardProps) {
  // The account's own figure goes before the one from the identities; with neither this is null
  // and the third bar is left out.
  const fable = resolveClaudeFableLimit(usage, identities);
  return (
    <AccountCard
      icon={<ClaudeIcon />}
      name={name}
      priority={priority}
      accountLabel={resolveClaudeAccountEmail(usage, identities)}
      capturedAt={usage?.capturedAt ?? null}
      usage={
        usage && (
          <>
            <UsageBar label="5時間枠" usedPercent={usage.sessionPercent} resetsAt={usage.sessionResetsAt} />
            <UsageBar label="週間" usedPercent={usage.weekPercent} resetsAt={usage.weekResetsAt} />
            {fable && <UsageBar label="週間(Fable)" usedPercent={fable.percent} resetsAt={fable.resetsAt} />}
          </>
        )
      }
    />
  );
}
