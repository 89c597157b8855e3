/*
 * Answers the usage, order and credential routes for the AI accounts from state held in one
 * closure. Usage is worked out at each request from the sample figures, the clock and a count of
 * measurements, which only a POST to the usage route moves on. Registering a credential replaces
 * one entry of `codex`, and saving an order replaces `order`; the next usage answer reflects both.
 * Rows are found by index, so positions in `codex` must match those in CODEX_SLOTS.
 */
import {
  type CloudflareAccountUsage,
  CODEX_SLOTS,
  codexCredentialInputSchema,
  codexSlotSchema,
} from '#shared/agents/accounts';
import { type CodexAccountOrder, codexOrderSaveInputSchema } from '#shared/agents/codexOrder';
import { z } from '#shared/lib/schema';
import { site } from '#shared/site';
import { withBareToken } from './login';
import { sampleClaudeAccounts, sampleCodexAccounts } from './sampleAccounts';
import { type Arrived, envelope, json, type MakeService, Refusal, readJson } from './service';

const HOUR_MS = 3_600_000;
/**
 * With this length, endOfWindow turns 7 hours after the epoch into 10 hours. A moment exactly on a
 * boundary gets the next one, so a reset lies later than the time asked about.
 */
const FIVE_HOURS_MS = 5 * HOUR_MS;
const WEEK_MS = 168 * HOUR_MS;
const MEASURE_PAUSE_MS = 300_000;

const credentialSchema = codexCredentialInputSchema.pick({ credential: true });
const registeredSchema = z.object({
  tokens: z.object({ id_token: z.string(), access_token: z.string(), account_id: z.string().nullable() }),
});
const orderSchema = codexOrderSaveInputSchema.extend({ provider: z.literal('codex'), updatedBy: z.string().min(1) });

/** All windows of a length end at the same moments. */
const endOfWindow = (at: number, length: number) => new Date((Math.floor(at / length) + 1) * length).toISOString();

/**
 * The email is read from the second dot-separated part of `id_token`, which is base64url JSON. A
 * token without that part leaves an empty text, on which JSON.parse throws, so it meets the same
 * refusal as broken JSON or a missing field.
 */
function readAccount(credential: string) {
  try {
    const { tokens } = registeredSchema.parse(JSON.parse(credential));
    const payload = JSON.parse(Buffer.from(tokens.id_token.split('.')[1] ?? '', 'base64url').toString('utf8'));
    return { email: z.object({ email: z.string() }).parse(payload).email, accountId: tokens.account_id };
  } catch {
    throw new Refusal(400, 'auth.jsonにCodexのログイン情報がありません');
  }
}

/** Keeps the credentials of the automation's AI accounts, their order, and what each has left. */
export const accounts: MakeService = (world) => {
  const now = () => world.now().getTime();
  const claude = sampleClaudeAccounts;
  // Copies the entries, so that register replaces them here and not in the shared samples. The
  // zero lets `measuredAt` win in codexRow until a slot is registered.
  const codex = sampleCodexAccounts.map((sample) => ({ ...sample, registeredAt: 0 }));
  // Further back than MEASURE_PAUSE_MS, so the first POST measures at once.
  let measuredAt = now() - 40 * 60_000;
  /** The automation works on, so each measurement finds more used. */
  let measurements = 0;
  let order: CodexAccountOrder | null = null;

  // The fuller window decides what remains. After 3 measurements, a session of 40 and a week of 90
  // become 46 and 93, which leaves 7. The cap at 100 keeps the remainder from going below zero.
  const windows = ({ session, week }: { session: number; week: number }) => {
    const sessionPercent = Math.min(100, session + 2 * measurements);
    const weekPercent = Math.min(100, week + measurements);
    return {
      remainingPercent: 100 - Math.max(sessionPercent, weekPercent),
      sessionPercent,
      sessionResetsAt: endOfWindow(now(), FIVE_HOURS_MS),
      weekPercent,
      weekResetsAt: endOfWindow(now(), WEEK_MS),
    };
  };
  const NO_WINDOWS = {
    remainingPercent: null,
    sessionPercent: null,
    sessionResetsAt: null,
    weekPercent: null,
    weekResetsAt: null,
  };

  const claudeRows = (): CloudflareAccountUsage[] =>
    claude.map(({ session, week, ...account }) => ({
      ...account,
      provider: 'claude',
      ...windows({ session, week }),
      fableResetsAt: account.fablePercent === null ? null : endOfWindow(now(), WEEK_MS),
      status: 'ok',
      unavailableUntil: null,
      capturedAt: new Date(measuredAt).toISOString(),
      error: null,
    }));

  const slotOrder = () => order?.slots ?? CODEX_SLOTS;
  // A slot without a sample gives null, and usage keeps that null in its list. Only a status of
  // 'ok' has window figures.
  const codexRow = (index: number): CloudflareAccountUsage | null => {
    const [slot, sample] = [CODEX_SLOTS[index], codex[index]];
    if (!slot || !sample) return null;
    const { account, status, creditsBalanceDollars, registeredAt } = sample;
    const measured = status === 'ok';
    return {
      slot,
      order: slotOrder().indexOf(slot) + 1,
      provider: 'codex',
      ...(measured ? windows(sample) : NO_WINDOWS),
      planType: measured ? 'team' : null,
      creditsBalanceDollars,
      status,
      unavailableUntil: null,
      capturedAt: account ? new Date(Math.max(measuredAt, registeredAt)).toISOString() : null,
      error: status === 'unauthorized' ? '401' : null,
      email: account?.email ?? null,
      accountId: account?.accountId ?? null,
      configured: account !== null,
    };
  };

  // Routes wrap this in an arrow, because a request passed as `more` would be spread into the
  // answer.
  const usage = (more: object = {}) => {
    const data = [...claudeRows(), ...CODEX_SLOTS.map((_, index) => codexRow(index))];
    return json(200, { ok: true, data, error: null, ...more });
  };

  function measure() {
    const next = measuredAt + MEASURE_PAUSE_MS;
    // Too early a call changes nothing and names the moment from which measuring works again.
    if (next > now()) return usage({ refreshed: false, nextRefreshAt: new Date(next).toISOString() });
    measuredAt = now();
    measurements += 1;
    return usage({ refreshed: true, nextRefreshAt: null });
  }

  function register(request: Arrived) {
    const slot = codexSlotSchema.safeParse(request.param('slot')).data;
    if (!slot) throw new Refusal(404, 'アカウントの枠が見つかりません');
    const account = readAccount(readJson(request, credentialSchema).credential);
    const index = CODEX_SLOTS.indexOf(slot);
    codex[index] = { account, status: 'ok', creditsBalanceDollars: null, session: 0, week: 6, registeredAt: now() };
    return { slot, ...account, usage: codexRow(index) };
  }

  function saveOrder(request: Arrived) {
    const { provider, slots, updatedBy, expectedUpdatedAt } = readJson(request, orderSchema);
    // The first save is taken whatever it expects. After that, `expectedUpdatedAt` must equal the
    // stored time, or the caller gets the current order back with a 409.
    if (order && order.updatedAt !== expectedUpdatedAt) {
      return json(409, { ok: false, data: { codex: order }, error: '先に並び替えられています' });
    }
    order = { provider, slots, updatedBy, updatedAt: world.now().toISOString() };
    return { codex: order };
  }

  return {
    host: site.PLATFORM_HOST,
    form: envelope,
    routes: withBareToken(world, {
      'GET /api/accounts/usage': () => usage(),
      'POST /api/accounts/usage': measure,
      'GET /api/accounts/order': () => ({ codex: order }),
      'PUT /api/accounts/order': saveOrder,
      'PUT /api/accounts/:slot/credential': register,
    }),
  };
};
