/*
 * Shows a form that changes the login ID and password, and a logout button that asks for
 * confirmation first. The account is read on mount and the form appears once that read has
 * succeeded, so a failed read leaves the error text and the logout button. Saving and logging out
 * both go through one runner, which handles the busy flag, the error and the notice. Bridge
 * replies carry an ok flag; a refusal is thrown as an error so that it ends in the same place as a
 * failed call.
 */
import { LogOut } from 'lucide-react';
import { type SubmitEvent, useEffect, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { Account } from '#shared/accounts/login';
import { useBoardStore } from '../board';
import { Button, ConfirmDialog, Field, Fields, TextField } from '../kit';
import { managementErrorText, useConnectionStore, usePasswords } from '../shell';

/** The user's own login: its ID, its password, and its end. */
export function PasswordSettings() {
  // Null until the read succeeds. The form isn't rendered while it is null, and save returns
  // early.
  const [account, setAccount] = useState<Account | null>(null);
  const [loginId, setLoginId] = useState('');
  const { passwords, passwordField, clearPasswords } = usePasswords('currentPassword', 'newPassword', 'confirmation');
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');
  const [notice, setNotice] = useState('');
  // True from the press on the logout button until the dialog is cancelled or the attempt ends.
  // Together with busy it tells which job is running: the save button shows progress only while
  // this is false.
  const [leaving, setLeaving] = useState(false);

  // Leaving the page before the reply arrives clears isOpen, so a late answer changes no state.
  useEffect(() => {
    let isOpen = true;
    readAccount().then(
      (read) => {
        if (!isOpen) return;
        setAccount(read);
        setLoginId(read.loginId);
      },
      (failure) => isOpen && setError(managementErrorText(failure, 'アカウントを取得できませんでした')),
    );
    return () => {
      isOpen = false;
    };
  }, []);

  /** One thing at a time; what goes wrong is said under the form. */
  async function run(fallback: string, work: () => Promise<void>) {
    if (busy) return;
    setBusy(true);
    // Both messages are cleared before the work starts, so an old success text doesn't stand next
    // to a new error.
    setError('');
    setNotice('');
    try {
      await work();
    } catch (failure) {
      // The failure ends here and isn't thrown on. That is why save can call run without awaiting
      // it, and why logout goes on to its last line after a failure too.
      setError(managementErrorText(failure, fallback));
    } finally {
      setBusy(false);
    }
  }

  function save(event: SubmitEvent) {
    event.preventDefault();
    if (!account) return;
    const { currentPassword, newPassword, confirmation } = passwords;
    // Checked before run, so a mismatch sends nothing and the typed passwords stay in their
    // fields.
    if (newPassword !== confirmation) {
      setError('確認用のパスワードが一致しません');
      return;
    }
    run('パスワードを保存できませんでした', async () => {
      // The current password goes along only if the account has one. Spreading false adds no key,
      // so an account without a password sends just the ID and the new password.
      const reply = await quillmark.changePassword({
        loginId: loginId.trim(),
        newPassword,
        ...(account.hasPassword && { currentPassword }),
      });
      if (!reply.ok) throw new Error(reply.error);
      // An accepted change that still demands a new password counts as a failure: the connection
      // isn't marked as authenticated and the fields aren't cleared.
      if (reply.data.passwordChangeRequired) throw new Error('もう一度ログインしてください');
      useConnectionStore.getState().setAuthenticated();
      // With hasPassword set to true, the field for the current password appears for the next
      // change even if it was absent for this one.
      setAccount({ ...account, loginId: reply.data.loginId, hasPassword: true });
      setLoginId(reply.data.loginId);
      clearPasswords();
      setNotice('パスワードを保存しました');
    });
  }

  async function logout() {
    await run('ログアウトできませんでした', async () => {
      const reply = await quillmark.logout();
      if (!reply.ok) throw new Error(reply.error);
      // Reached only after an accepted logout. A refusal throws above, so the board and the
      // connection state stay as they were.
      useBoardStore.getState().reset();
      useConnectionStore.getState().setUnauthenticated();
    });
    // Closes the dialog after success and failure alike; a failure's text then stands on the page.
    setLeaving(false);
  }

  return (
    <div className="flex flex-col gap-4">
      <p className="text-sm leading-relaxed text-mute">
        ログインIDと、自分のパスワードを設定できます。パスワードを変更すると、他の端末はログインし直す必要があります。
      </p>
      {account && (
        <form onSubmit={save}>
          <Fields busy={busy} className="grid min-w-0 gap-4 min-[1000px]:grid-cols-2">
            <Field label="ログインID">
              <TextField
                required
                minLength={3}
                maxLength={64}
                pattern="[A-Za-z0-9][A-Za-z0-9._\-]{2,63}"
                autoCapitalize="none"
                spellCheck={false}
                autoComplete="username"
                value={loginId}
                onChange={(event) => setLoginId(event.target.value)}
              />
            </Field>
            {account.hasPassword && (
              <Field label="現在のパスワード">
                <TextField {...passwordField('currentPassword')} autoComplete="current-password" />
              </Field>
            )}
            <Field label="新しいパスワード">
              <TextField {...passwordField('newPassword')} minLength={12} autoComplete="new-password" />
            </Field>
            <Field label="新しいパスワード（確認）">
              <TextField {...passwordField('confirmation')} minLength={12} autoComplete="new-password" />
            </Field>
            <p className="text-xs leading-relaxed text-mute min-[1000px]:col-span-2">
              IDは半角英数字・ピリオド・ハイフン・アンダースコアで3〜64文字、パスワードは12〜128文字です。
            </p>
            <Button type="submit" busy={busy && !leaving} className="justify-self-start">
              {busy && !leaving ? '保存中…' : 'パスワードを保存'}
            </Button>
          </Fields>
        </form>
      )}
      {error && (
        <p role="alert" className="text-sm text-danger">
          {error}
        </p>
      )}
      {notice && (
        <p role="status" className="text-sm text-success">
          {notice}
        </p>
      )}
      <div className="border-t border-line pt-4">
        <Button disabled={busy} onClick={() => setLeaving(true)} icon={<LogOut className="size-3.5" aria-hidden />}>
          ログアウト
        </Button>
      </div>
      {leaving && (
        <ConfirmDialog
          title="ログアウトしますか？"
          message={
            account?.hasPassword === false
              ? 'まだパスワードが未設定です。先にIDとパスワードを設定してください。いまログアウトすると、再ログインには管理者による初期パスワードの設定が必要です。'
              : 'この端末のログインを終了します。チケットや共通設定は残ります。'
          }
          confirmLabel="ログアウト"
          tone="default"
          busy={busy}
          onConfirm={logout}
          onCancel={() => setLeaving(false)}
        />
      )}
    </div>
  );
}

/**
 * Turns a refused reply into a rejection, so the effect handles a refusal and a broken call in one
 * branch.
 */
async function readAccount(): Promise<Account> {
  const reply = await quillmark.getAccount();
  if (!reply.ok) throw new Error(reply.error);
  return reply.data;
}
