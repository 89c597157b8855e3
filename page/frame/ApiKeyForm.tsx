/*
 * Logs the user in with ID and password, and has them choose a new password when the server
 * demands it. Both modes share one form and one submit handler: the first reply may switch
 * `mustChange` on, and the next submit then sends the old password again together with the new
 * one. A login that succeeds ends in the connection store, which is told the viewer's name. Errors
 * from the server and from the bridge take the same path to the message below the form.
 */
import { KeyRound } from 'lucide-react';
import { type SubmitEvent, useRef, useState } from 'react';
import { quillmark } from '#bridge/page';
import { Button, Field, Fields, TextField } from '../kit';
import { managementErrorText, useConnectionStore, usePasswords } from '../shell';

/** ID and password; in a second mode, which the server asks for at a first login, the user's own new password. */
export function ApiKeyForm() {
  const [loginId, setLoginId] = useState('');
  // All three passwords live here and not in their inputs, so the first one survives when its
  // field gives way to the two new ones.
  const { passwords, passwordField, clearPasswords } = usePasswords('password', 'newPassword', 'confirmation');
  const [mustChange, setMustChange] = useState(false);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');
  const idField = useRef<HTMLInputElement>(null);

  async function connect(event: SubmitEvent) {
    event.preventDefault();
    if (busy) return;
    // Compared before anything is sent, since the confirmation itself never goes to the server.
    if (mustChange && passwords.newPassword !== passwords.confirmation) {
      setError('確認用のパスワードが一致しません');
      return;
    }
    setBusy(true);
    setError('');
    try {
      // The ID is trimmed but the password isn't, as blanks may belong to it. While `mustChange`
      // is false the spread adds nothing, so `newPassword` is absent from the request, not
      // undefined.
      const reply = await quillmark.login({
        loginId: loginId.trim(),
        password: passwords.password,
        ...(mustChange && { newPassword: passwords.newPassword }),
      });
      // Thrown so that a refusal and a broken call are worded in one place, the catch below.
      if (!reply.ok) throw new Error(reply.error);
      // The reply is ok, yet nobody is logged in so far: the passwords must stay, because the next
      // submit needs the initial one again.
      if (reply.data.passwordChangeRequired) {
        setMustChange(true);
      } else {
        // Cleared only after a full login; after an error the entries stay for another try.
        clearPasswords();
        useConnectionStore.getState().setAuthenticated(reply.data.viewerName);
      }
    } catch (failure) {
      setError(managementErrorText(failure, 'ログインできませんでした'));
    } finally {
      // Runs after success, refusal and a demanded change alike, so the form can be submitted
      // again.
      setBusy(false);
    }
  }

  // Leaves the second mode without asking the server. The ID keeps its text and becomes editable
  // again, while all the passwords go.
  function startOver() {
    setMustChange(false);
    clearPasswords();
    setError('');
    // The ID field is mounted in both modes, and a read-only input can take focus, so this needn't
    // wait for the next render.
    idField.current?.focus();
  }

  return (
    <form onSubmit={connect}>
      <Fields busy={busy} className="flex min-w-0 flex-col gap-4">
        <Field label="ユーザーID">
          <TextField
            ref={idField}
            required
            autoFocus
            minLength={3}
            maxLength={64}
            autoCapitalize="none"
            spellCheck={false}
            autoComplete="username"
            placeholder="例：sagiri"
            readOnly={mustChange}
            value={loginId}
            onChange={(event) => setLoginId(event.target.value)}
          />
        </Field>
        {mustChange ? (
          <div className="animate-pop-in flex flex-col gap-4 rounded-card border border-line bg-surface p-5">
            <div>
              <p className="text-sm font-semibold">自分のパスワードを設定してください</p>
              <p className="mt-1 text-xs leading-5 text-mute">
                初期パスワードとは違う、12〜128文字のパスワードに変更します。
              </p>
            </div>
            <Field label="新しいパスワード">
              <TextField {...passwordField('newPassword')} autoFocus minLength={12} autoComplete="new-password" />
            </Field>
            <Field label="新しいパスワード（確認）">
              <TextField {...passwordField('confirmation')} minLength={12} autoComplete="new-password" />
            </Field>
          </div>
        ) : (
          <Field label="パスワード">
            <TextField {...passwordField('password')} autoComplete="current-password" />
          </Field>
        )}
        <div className="flex flex-wrap items-center gap-3">
          <Button
            type="submit"
            tone="accent"
            busy={busy}
            disabled={!loginId.trim() || !passwords.password}
            icon={<KeyRound className="size-3.5" aria-hidden />}
          >
            {busy ? '確認中…' : mustChange ? '設定してログイン' : 'ログイン'}
          </Button>
          {mustChange && (
            <Button tone="quiet" onClick={startOver}>
              別のIDでログイン
            </Button>
          )}
        </div>
      </Fields>
      {error && (
        <p role="alert" className="mt-4 text-sm text-danger">
          {error}
        </p>
      )}
      <p className="mt-6 text-xs leading-6 text-mute">
        管理者から受け取ったIDと初期パスワードでログインします。パスワードを忘れた場合は管理者に再設定を依頼してください。
      </p>
    </form>
  );
}
