/*
 * Holds the fixed agent accounts of the practice world and the usage report that goes with them.
 * The account lists are constants with invented loads, while the report is built for a given
 * moment so that its capture time and billing month stay current. Ids come from names through one
 * helper per provider, which lets separate entries refer to the same account.
 */
import type { CloudflareAccountUsage } from '#shared/agents/accounts';
import type { SharedUsage } from '#shared/agents/usage';
import { stableId } from './ids';

/** Used shares at the first measurement. */
interface Used {
  /**
   * A percentage from 0 to 100, like the week's.
   */
  session: number;
  week: number;
}

interface ClaudeSample extends Used {
  slot: string;
  secretName: string;
  /**
   * Unique within the list and independent of the array's sequence. Here it follows the weekly
   * load downwards: orders 1 to 5 have used 92, 73, 64, 38 and 17 percent.
   */
  order: number;
  /** Null where the account's token does not tell: members' computers know it then. */
  email: string | null;
  organizationId: string;
  /**
   * Null means that there is no such figure for the account, which differs from zero percent used.
   */
  fablePercent: number | null;
}

/**
 * The fallback account without an email and an identity in the usage report pass the same name
 * here, so their ids match and the email can be looked up. Rename both together.
 */
const organisation = (name: string) => stableId(`claude organisation ${name}`);

export const sampleClaudeAccounts: readonly ClaudeSample[] = [
  {
    slot: 'claude-main',
    secretName: 'CLAUDE_CODE_OAUTH_TOKEN',
    order: 3,
    email: 'agents@tavinlab.example',
    organizationId: organisation('agents'),
    fablePercent: 21,
    session: 12,
    week: 64,
  },
  {
    slot: 'claude-fallback',
    secretName: 'CLAUDE_CODE_OAUTH_TOKEN_FALLBACK',
    order: 4,
    email: null,
    organizationId: organisation('takumi'),
    fablePercent: null,
    session: 0,
    week: 38,
  },
  {
    slot: 'claude-fallback-2',
    secretName: 'CLAUDE_CODE_OAUTH_TOKEN_FALLBACK2',
    order: 5,
    email: 'agents-2@tavinlab.example',
    organizationId: organisation('agents-2'),
    fablePercent: null,
    session: 0,
    week: 17,
  },
  {
    slot: 'claude-fallback-3',
    secretName: 'CLAUDE_CODE_OAUTH_TOKEN_FALLBACK3',
    order: 1,
    email: 'agents-3@tavinlab.example',
    organizationId: organisation('agents-3'),
    fablePercent: 88,
    session: 71,
    week: 92,
  },
  {
    slot: 'claude-fallback-4',
    secretName: 'CLAUDE_CODE_OAUTH_TOKEN_FALLBACK4',
    order: 2,
    email: 'agents-4@tavinlab.example',
    organizationId: organisation('agents-4'),
    fablePercent: 45,
    session: 46,
    week: 73,
  },
];

/**
 * An account of null goes with the unconfigured status, and its loads are then plain zeros.
 */
interface CodexSample extends Used {
  /** Whose credential is registered. */
  account: { email: string | null; accountId: string | null } | null;
  status: CloudflareAccountUsage['status'];
  creditsBalanceDollars: number | null;
}

const codexAccount = (name: string) => ({
  email: `${name}@tavinlab.example`,
  accountId: stableId(`codex account ${name}`),
});

/**
 * Covers the cases a display has to handle: a credit balance, no balance, a registered credential
 * that is refused, and an empty place.
 */
export const sampleCodexAccounts: readonly CodexSample[] = [
  { account: codexAccount('codex'), status: 'ok', creditsBalanceDollars: 12.5, session: 18, week: 57 },
  { account: codexAccount('codex-2'), status: 'ok', creditsBalanceDollars: null, session: 64, week: 31 },
  { account: codexAccount('codex-3'), status: 'unauthorized', creditsBalanceDollars: null, session: 0, week: 0 },
  { account: null, status: 'unconfigured', creditsBalanceDollars: null, session: 0, week: 0 },
];

/** Who signs in to Codex in the practice browser. */
export const practiceCodexAccount = codexAccount('codex-yobi');

/** The Claude account of whoever asks with a Claude login. */
export const practiceClaudeProfile = {
  account: { email: 'sagiri@tavinlab.example' },
  organization: { uuid: organisation('sagiri') },
};

/**
 * The reset texts are fixed and do not follow the given time; only the billing period and capture
 * times do. The month gets one added because JavaScript counts from zero, so January is sent as 1.
 */
export const sampleUsage = (now: Date): SharedUsage => {
  // Four minutes before the given time: 12:00 becomes 11:56. All parts of the report share this
  // one value.
  const capturedAt = new Date(now.getTime() - 4 * 60_000).toISOString();
  return {
    claude: {
      sessionPercent: 34,
      sessionResets: '7pm (Asia/Tokyo)',
      weekPercent: 58,
      weekResets: 'Jan 12 at 9am (Asia/Tokyo)',
    },
    billing: {
      org: 'tavinlab',
      year: now.getUTCFullYear(),
      month: now.getUTCMonth() + 1,
      budgetDollars: 400,
      spentDollars: 148.62,
      capturedAt,
    },
    codexUsages: {},
    claudeIdentities: {
      [organisation('takumi')]: {
        email: 'takumi@tavinlab.example',
        by: '高梨匠',
        capturedAt,
        fablePercent: 9.5,
        fableResetsAt: null,
      },
    },
    capturedAt,
    by: '高梨匠',
  };
};
