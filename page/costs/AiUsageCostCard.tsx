/*
 * Shows how much of each Claude and Codex quota is left, folded under a header with the monthly
 * subscription cost. The usage store supplies the accounts, which become two lists of rows; each
 * row turns a used percentage into a remaining one and draws it as a meter. The cost comes from
 * the caller and is not derived from usage: at 0 the header has no amount and a hint asks for the
 * figure to be entered.
 */
import type { ReactNode } from 'react';
import type { CodexSlot } from '#shared/agents/accounts';
import {
  accountName,
  CLAUDE_ACCOUNTS,
  type CodexAccountState,
  codexSlotName,
  meterTone,
  Remaining,
  remainingOf,
  resetTime,
  resolveClaudeAccountEmail,
  useAiUsageStore,
} from '../agents';
import { Meter } from '../kit';
import { ClaudeIcon, formatLocalDateTime, OpenAiIcon, relativeTime } from '../shell';
import { AccordionCard } from './AccordionCard';
import { formatCostDollars } from './amounts';

/**
 * A null, undefined or empty address gives the name alone, without empty brackets.
 */
const nameWithEmail = (name: string, email: string | null | undefined) => (email ? `${name}（${email}）` : name);

/**
 * The store keeps Codex states by slot. The row carries the slot along because the list needs it
 * for the React key and the account's name.
 */
interface CodexRow extends CodexAccountState {
  slot: CodexSlot;
}

/**
 * Picks the line under a Codex bar. Usage of 100 or more gives the limit message without a tone,
 * which the bar draws in the warning colour; usage of 40 gives no note; missing usage gives the
 * account's reason in red.
 */
function noteOf({ usage, reason }: CodexRow): Pick<MiniUsageBarProps, 'note' | 'noteTone'> {
  if (usage && usage.usedPercent >= 100) {
    // Without a usable reset time the note still says that the limit is reached, just not until
    // when.
    const reset = resetTime(usage.resetsAt);
    return { note: reset ? `上限到達・リセット ${formatLocalDateTime(reset)}` : '上限到達' };
  }
  return usage ? {} : { note: reason, noteTone: 'red' };
}

/** What the subscriptions have left that the automation works with, beside what they cost. */
export function AiUsageCostCard({ fixedTotalDollars }: { fixedTotalDollars: number }) {
  const store = useAiUsageStore();
  const { codexAccounts, codexOrder, claudeIdentities } = store;
  // Keeps one entry per account, also where usage is missing: the rows below find field and name
  // by index, so dropping gaps here would put usage under the wrong account.
  const claude = CLAUDE_ACCOUNTS.map(({ field }) => store[field]);
  // The order matters: it gives the rows their numbers, and its first entry is the main account in
  // the header.
  const codex: CodexRow[] = codexOrder.map((slot) => ({ slot, ...codexAccounts[slot] }));
  // Undefined when there is no Codex account or the first has no usage; the header then shows
  // dashes in place of a percentage.
  const main = codex[0]?.usage;
  // One time stands for the whole card: that of the first account with usage, Claude before Codex,
  // which need not be the latest. With no usage at all the line is left out.
  const capturedAt = [...claude, ...codex.map(({ usage }) => usage)].find((usage) => usage)?.capturedAt;
  return (
    <AccordionCard
      icon={<ClaudeIcon />}
      tone="ai"
      title="Claude Code / Codex"
      summary={[
        'Claude 5アカウント',
        'Codex 4アカウント',
        `Codex主アカウント ${main ? `残${remainingOf(main.usedPercent)}%` : '--%'}`,
        '定額サブスク(金額は下の固定費に入力)',
      ]}
      amount={fixedTotalDollars > 0 ? `${formatCostDollars(fixedTotalDollars)}/月` : null}
    >
      <div className="grid gap-6 xl:grid-cols-2">
        <Quotas icon={<ClaudeIcon />} title="Claude Code（5アカウント）" aside="週間枠">
          {claude.map((usage, index) => (
            <MiniUsageBar
              key={CLAUDE_ACCOUNTS[index]?.field}
              label={nameWithEmail(accountName(index), resolveClaudeAccountEmail(usage, claudeIdentities))}
              usedPercent={usage?.weekPercent ?? null}
            />
          ))}
        </Quotas>
        <Quotas icon={<OpenAiIcon />} title="Codex（4アカウント）" aside="フォールバック順">
          {codex.map((row, index) => (
            <MiniUsageBar
              key={row.slot}
              label={nameWithEmail(
                `${index + 1}. ${codexSlotName(row.slot, codexOrder)}`,
                row.email ?? row.usage?.email,
              )}
              usedPercent={row.usage?.usedPercent ?? null}
              title={
                row.usage && [`${relativeTime(row.usage.capturedAt)}取得`, row.usage.email].filter(Boolean).join(' / ')
              }
              {...noteOf(row)}
            />
          ))}
        </Quotas>
      </div>
      {fixedTotalDollars === 0 && (
        <p className="mt-4 text-xs text-mute">サブスク額を下の「月額固定費」に入力すると月間予想へ反映されます</p>
      )}
      {capturedAt && <p className="mt-4 text-right text-xs text-mute">{relativeTime(capturedAt)}取得</p>}
    </AccordionCard>
  );
}

interface QuotasProps {
  icon: ReactNode;
  title: string;
  aside: string;
  children: ReactNode;
}

const Quotas = ({ icon, title, aside, children }: QuotasProps) => (
  <section aria-label={title} className="flex min-w-0 flex-col gap-3">
    <header className="flex items-center gap-2">
      {icon}
      <h3 className="flex-1 text-sm">{title}</h3>
      <span className="text-xs text-mute">{aside}</span>
    </header>
    {children}
  </section>
);

interface MiniUsageBarProps {
  label: string;
  /** Null when nothing was measured. */
  usedPercent: number | null;
  /**
   * Null, undefined and an empty text all draw no line.
   */
  note?: string | null;
  /**
   * Only red is told apart, so leaving the tone out looks the same as amber.
   */
  noteTone?: 'amber' | 'red';
  title?: string | null;
}

function MiniUsageBar({ label, usedPercent, note, noteTone, title }: MiniUsageBarProps) {
  // Compares with null because 0 is a real measurement: an unused quota gets a meter, and only an
  // unmeasured one gets dashes and a bare track.
  const remaining = usedPercent === null ? null : remainingOf(usedPercent);
  return (
    <div title={title ?? undefined} className="flex flex-col gap-1">
      <p className="flex items-baseline gap-3 text-xs">
        <span className="min-w-0 flex-1 truncate">{label}</span>
        {remaining === null ? <span className="text-mute">--%</span> : <Remaining percent={remaining} />}
      </p>
      {remaining === null ? (
        <div className="h-1.5 rounded-full bg-track" />
      ) : (
        <Meter label={`${label}の残り`} value={remaining} tone={meterTone(remaining)} least={0.02} />
      )}
      {note && <p className={`text-xs ${noteTone === 'red' ? 'text-danger' : 'text-warning'}`}>{note}</p>}
    </div>
  );
}
