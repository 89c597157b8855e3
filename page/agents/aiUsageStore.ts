/*
 * Brings together figures from this computer, from other members and from the platform, and keeps
 * most of them in page storage as they change. Quick loading starts these reads side by side; each
 * result is merged into the current state on arrival, so the merge rules decide what shows, not
 * the order of replies. For Codex the reading with the later time wins; for Claude this computer's
 * own figures go before shared ones. The loading flags also act as locks against overlapping runs.
 * Order and registration actions come from their own modules and work on the same state.
 */
import { create } from 'zustand';
import { quillmark } from '#bridge/page';
import type { CloudflareAccountUsage } from '#shared/agents/accounts';
import type { ClaudeIdentities, ClaudeUsage, CodexUsage, SharedUsage } from '#shared/agents/usage';
import { type GithubBilling, pickNewerBilling } from '#shared/costs/githubBilling';
import { formatClock, orRefusal } from '../shell';
import { applyClaudeRows, type ClaudeAccounts } from './claudeAccounts';
import { applyCodexRows, type CodexAccounts, findCodexSlot, newerCodexUsage, ownUsage } from './codexAccounts';
import { codexOrderFromCloudflareAccounts, sameCodexOrder } from './codexOrder';
import { type CodexOrderStore, codexOrderActions } from './codexOrderActions';
import { type CodexRegistrationStore, codexRegistrationActions } from './codexRegistrationActions';
import { keepCopy, readCopies } from './usageCopies';

interface Figures extends ClaudeAccounts {
  /** The Claude account of this computer, or of the member's that shared it last. */
  claude: ClaudeUsage | null;
  /** That member; null when the figures are this computer's own. */
  claudeBy: string | null;
  /**
   * Keyed by organization id, which is how an account without an email finds its login.
   */
  claudeIdentities: ClaudeIdentities;
  codexAccounts: CodexAccounts;
  /** The Codex account of this computer. */
  codexLocal: CodexUsage | null;
  billing: GithubBilling | null;
  /**
   * Set when billing was refused, while the last known billing stays beside it; the next accepted
   * figure clears it.
   */
  billingError: string | null;
  claudeLoading: boolean;
  codexLoading: boolean;
  /** What came of the last request for a new measurement, when it brought none. */
  cloudflareRefreshNote: string | null;
}

interface FigureActions {
  /** Reads everything that is quick to have, and shares this computer's part where that is wanted. */
  loadQuick(shareUsage: boolean): Promise<void>;
  /** Measures all accounts anew. */
  refreshCodex(): Promise<void>;
  refreshBilling(): Promise<void>;
  loadCodexLocal(): Promise<void>;
  loadCloudflareUsage(): Promise<void>;
  applyCloudflareAccounts(rows: readonly CloudflareAccountUsage[]): void;
}

/**
 * What the AI accounts have left, for every view. A failure leaves a figure as it is: an old one says
 * more than none.
 */
interface AiUsageStore extends Figures, FigureActions, CodexOrderStore, CodexRegistrationStore {}

export const useAiUsageStore = create<AiUsageStore>()((set, get) => {
  // Read once, while the store is created. Later changes to storage do not flow back into the
  // state.
  const copies = readCopies();

  // Every later change to the slots passes through here, so that storage and state stay alike.
  function setCodexAccounts(codexAccounts: CodexAccounts) {
    keepCopy('codexAccounts', codexAccounts);
    set({ codexAccounts });
  }

  /** A computer that works with one of the accounts often knows more than the platform. */
  function overlayCodexUsage(reading: CodexUsage) {
    const { codexAccounts } = get();
    const slot = findCodexSlot(codexAccounts, reading.accountId);
    if (!slot) return;
    // ownUsage first drops a reading that belongs to an account registered in the slot earlier, so
    // such a leftover cannot outlast the new one by its date.
    const usage = newerCodexUsage(ownUsage(codexAccounts[slot]), reading);
    // newerCodexUsage hands back one of its two arguments, so identity tells which won. With a
    // kept reading of 10:00 and a local one of 10:05 the slot is written; at equal times the kept
    // one stays and nothing is written.
    if (usage === reading) setCodexAccounts({ ...codexAccounts, [slot]: { ...codexAccounts[slot], usage } });
  }

  function mergeClaudeIdentities(identities: ClaudeIdentities) {
    if (Object.keys(identities).length === 0) return;
    // An organization that is already known gets its whole entry replaced by the one that comes
    // last; the others stay.
    const claudeIdentities = { ...get().claudeIdentities, ...identities };
    keepCopy('claudeIdentities', claudeIdentities);
    set({ claudeIdentities });
  }

  function setBilling(billing: GithubBilling) {
    keepCopy('billing', billing);
    set({ billing, billingError: null });
  }

  async function loadShared(): Promise<SharedUsage | null> {
    const reply = await orRefusal(quillmark.getSharedUsage(), '');
    const shared = reply.ok ? reply.shared : null;
    if (!shared) return null;
    const billing = pickNewerBilling(get().billing, shared.billing);
    // Skips the write when the billing already held is still the one to show.
    if (billing && billing !== get().billing) setBilling(billing);
    for (const reading of Object.values(shared.codexUsages)) overlayCodexUsage(reading);
    mergeClaudeIdentities(shared.claudeIdentities);
    return shared;
  }

  async function loadClaudeIdentity() {
    const reply = await orRefusal(quillmark.getClaudeIdentity(), '');
    if (!reply.ok || !reply.identity) return;
    // The organization id becomes the key, and the rest of the login becomes the entry.
    const { organizationId, ...login } = reply.identity;
    mergeClaudeIdentities({ [organizationId]: { ...login, by: '', capturedAt: new Date().toISOString() } });
  }

  /** A computer that works with one of the automation's accounts always shares: the others rely on it. */
  function share(shareUsage: boolean) {
    const { codexAccounts, codexLocal } = get();
    // Nobody waits for the publishing, and a failure is dropped, so it cannot disturb the figures
    // on screen. Without a local Codex account no slot matches, and shareUsage alone decides.
    if (shareUsage || findCodexSlot(codexAccounts, codexLocal?.accountId)) quillmark.publishUsage().catch(() => {});
  }

  async function loadClaude(shareUsage: boolean, codexLocalRead: Promise<void>) {
    // Started before the own figures are asked for, so that a computer without them has lost no
    // time. It also merges billing, Codex readings and identities, which are wanted even when the
    // own figures arrive.
    const sharedRead = loadShared();
    loadClaudeIdentity();
    const reply = await orRefusal(quillmark.getClaudeUsage(), '');
    const own = reply.ok ? reply.usage : null;
    if (own) set({ claude: own, claudeBy: null });
    // share looks up codexLocal in the state, so the local reading must have landed first;
    // otherwise a computer that has to share could be missed.
    await codexLocalRead;
    share(shareUsage);
    if (own) return;
    const shared = await sharedRead;
    if (shared?.claude) set({ claude: shared.claude, claudeBy: shared.by });
  }

  async function remeasure() {
    const reply = await orRefusal(quillmark.refreshCloudflareAccountUsage(), '通信エラー');
    if (!reply.ok) {
      set({ cloudflareRefreshNote: `再計測できませんでした（${reply.error}）` });
      // The note is set first, then the platform's kept values are fetched, so a failed
      // measurement can still bring newer figures.
      await get().loadCloudflareUsage();
      return;
    }
    // Applied even when nothing was measured anew, since the reply carries the kept rows in that
    // case.
    get().applyCloudflareAccounts(reply.accounts);
    const { refreshed, nextRefreshAt } = reply;
    const kept = nextRefreshAt
      ? `直近5分以内に計測済みのため保存値を表示しています（次の再計測は ${formatClock(nextRefreshAt)} 以降）`
      : '保存値を表示しています（Worker側が再計測に未対応）';
    set({ cloudflareRefreshNote: refreshed ? null : kept });
  }

  return {
    ...copies,
    claude: null,
    claudeBy: null,
    codexLocal: null,
    billingError: null,
    claudeLoading: false,
    codexLoading: false,
    cloudflareRefreshNote: null,
    ...codexOrderActions(get, set),
    ...codexRegistrationActions(get, set, setCodexAccounts),

    loadQuick: async (shareUsage) => {
      // Both reads start before the check below, so a call during a running load still renews the
      // Codex and platform figures; just the Claude part is skipped.
      const codexLocalRead = get().loadCodexLocal();
      get().loadCloudflareUsage();
      if (get().claudeLoading) return;
      // No await stands between the check and this line, so two calls in a row cannot both get
      // past it.
      set({ claudeLoading: true });
      await loadClaude(shareUsage, codexLocalRead);
      set({ claudeLoading: false });
    },

    refreshCodex: async () => {
      if (get().codexLoading) return;
      set({ codexLoading: true });
      await Promise.all([get().loadCodexLocal(), remeasure()]);
      set({ codexLoading: false });
    },

    refreshBilling: async () => {
      const reply = await quillmark.getGithubBilling().catch(() => null);
      // A refusal sets the error. A call that throws gives null and changes neither the figure nor
      // the error.
      if (reply?.ok) setBilling(reply.billing);
      else if (reply) set({ billingError: reply.error });
    },

    loadCodexLocal: async () => {
      const reply = await orRefusal(quillmark.getCodexUsage(), '');
      if (!reply.ok) return;
      // A successful reply without usage clears the local account, while a failed one leaves it as
      // it was.
      set({ codexLocal: reply.usage });
      if (reply.usage) overlayCodexUsage(reply.usage);
    },

    loadCloudflareUsage: async () => {
      const reply = await orRefusal(quillmark.getCloudflareAccountUsage(), '');
      if (reply.ok) get().applyCloudflareAccounts(reply.accounts);
    },

    applyCloudflareAccounts: (rows) => {
      const { claudeMain, claudeFb1, claudeFb2, claudeFb3, claudeFb4, claudeOrder } = get();
      const claudeAccounts = applyClaudeRows(
        { claudeMain, claudeFb1, claudeFb2, claudeFb3, claudeFb4, claudeOrder },
        rows,
      );
      if (claudeAccounts) {
        keepCopy('claudeAccounts', claudeAccounts);
        set(claudeAccounts);
      }
      // Rows that tell of Claude alone leave the Codex slots and their order untouched.
      if (!rows.some(({ provider }) => provider === 'codex')) return;
      setCodexAccounts(applyCodexRows(get().codexAccounts, rows));
      const order = codexOrderFromCloudflareAccounts(rows);
      // While a save is under way the state holds an order that the platform may not know yet;
      // taking the platform's order now would make the cards jump back.
      if (order && !get().codexOrderSaving && !sameCodexOrder(order, get().codexOrder)) {
        keepCopy('codexOrder', order);
        set({ codexOrder: order });
      }
    },
  };
});
