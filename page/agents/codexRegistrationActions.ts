/*
 * Registers a credential for a Codex slot in one of three ways, which differ just in the bridge
 * call that they make. All go through one routine that locks, calls, notes the outcome and
 * unlocks. An accepted reply updates the slot at once, then its usage if the reply brought any,
 * and finally starts a fresh read of the platform's accounts.
 */
import { quillmark } from '#bridge/page';
import type { CloudflareAccountUsage, CodexReloginResult, CodexSlot } from '#shared/agents/accounts';
import { orRefusal } from '../shell';
import type { CodexAccounts } from './codexAccounts';

export interface CodexRegistrationStore {
  /** The slot that is about to get a credential. One at a time. */
  codexReloginSlot: CodexSlot | null;
  /** What became of the last registration. */
  codexReloginNote: string | null;
  /** Each is true once the slot has the new credential. */
  reloginCodex(slot: CodexSlot): Promise<boolean>;
  registerCodexCredential(slot: CodexSlot, credential: string): Promise<boolean>;
  pickCodexCredentialFile(slot: CodexSlot): Promise<boolean>;
}

/**
 * The part of the full store that registration needs besides its own fields.
 */
interface Accounts extends CodexRegistrationStore {
  codexAccounts: CodexAccounts;
  loadCloudflareUsage(): Promise<void>;
  applyCloudflareAccounts(rows: readonly CloudflareAccountUsage[]): void;
}

export function codexRegistrationActions(
  get: () => Accounts,
  set: (state: Partial<CodexRegistrationStore>) => void,
  setCodexAccounts: (accounts: CodexAccounts) => void,
): CodexRegistrationStore {
  function accept(slot: CodexSlot, { email, accountId, usage }: Extract<CodexReloginResult, { ok: true }>) {
    const { codexAccounts, applyCloudflareAccounts, loadCloudflareUsage } = get();
    const state = codexAccounts[slot];
    // Must come before the usage is applied: this writes from the snapshot taken above and would
    // undo a newer slot. It also puts the new account id in place, by which the merge drops a
    // reading of the former account.
    setCodexAccounts({
      ...codexAccounts,
      [slot]: {
        ...state,
        reason: null,
        email: email ?? state.email,
        accountId: accountId ?? state.accountId,
        configured: true,
      },
    });
    if (usage) applyCloudflareAccounts([usage]);
    const later = usage ? '' : '（使用率は次の再計測で反映されます）';
    set({ codexReloginNote: `${email ?? slot} の認証を登録しました${later}` });
    loadCloudflareUsage();
  }

  async function register(slot: CodexSlot, operation: string, call: () => Promise<CodexReloginResult>) {
    // The check and the lock run without an await between them, so a second registration for any
    // slot gets false and leaves the running one's note alone.
    if (get().codexReloginSlot) return false;
    set({ codexReloginSlot: slot, codexReloginNote: null });
    const reply = await orRefusal(call(), `${operation}に失敗しました（通信エラー）`);
    // A canceled registration falls through both branches: the note stays null, as cleared above,
    // and the caller gets false.
    if (!reply.ok) set({ codexReloginNote: reply.error });
    else if (!reply.canceled) accept(slot, reply);
    set({ codexReloginSlot: null });
    return reply.ok && !reply.canceled;
  }

  const FILE = 'auth.jsonの登録';
  return {
    codexReloginSlot: null,
    codexReloginNote: null,
    // The request is passed as a function, so nothing is sent when the lock refuses it.
    reloginCodex: (slot) => register(slot, '再ログイン', () => quillmark.reloginCodex({ slot })),
    registerCodexCredential: (slot, credential) =>
      register(slot, FILE, () => quillmark.registerCodexCredential({ slot, credential })),
    pickCodexCredentialFile: (slot) => register(slot, FILE, () => quillmark.pickCodexCredentialFile({ slot })),
  };
}
