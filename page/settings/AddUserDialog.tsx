/*
 * Shows the drawer that collects a name, a login ID, projects and a role, and sends them over the
 * bridge as one request. The fields live in local state, while the parent owns `open` and learns
 * of the new user through `onAdded`. A refusal is shown inside the form, with everything typed
 * still in place. While the request runs, the fields are marked busy and the drawer does not
 * close.
 */
import { UserPlus } from 'lucide-react';
import { type SubmitEvent, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { ManagedRole, ManagedUser } from '#shared/accounts/userManagement';
import { Button, Checkbox, Field, Fields, Notice, TextField } from '../kit';
import { orRefusal } from '../shell';
import { ManagementDialog } from './ManagementDialog';
import { RoleSelect } from './managedRoles';

/** What the browser lets people submit as a login ID. The server keeps it in small letters. */
export const loginIdField = {
  required: true,
  minLength: 3,
  maxLength: 64,
  pattern: '[A-Za-z0-9][A-Za-z0-9._\\-]{2,63}',
  autoComplete: 'off',
  autoCapitalize: 'none',
  spellCheck: false,
};

interface AddUserDialogProps {
  /** Those that the viewer may manage. */
  projects: readonly string[];
  /**
   * Turning this false only starts the slide out; the parent should keep the component mounted
   * until `onExited`, or the movement is cut short.
   */
  open: boolean;
  onClose(): void;
  onExited(): void;
  onAdded(user: ManagedUser): void;
}

/** The first of two steps: who it is, and where they take part. The second one gives them a password. */
export function AddUserDialog({ projects, open, onClose, onExited, onAdded }: AddUserDialogProps) {
  const [displayName, setDisplayName] = useState('');
  const [loginId, setLoginId] = useState('');
  const [projectKeys, setProjectKeys] = useState<readonly string[]>([]);
  const [role, setRole] = useState<ManagedRole>('member');
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');
  // Checks only that nothing is missing. The shape of the login ID is left to the browser through
  // `loginIdField`: `ab` passes here, but the pattern wants at least three characters, so the
  // browser holds the submit back.
  const canSubmit = displayName.trim() !== '' && loginId.trim() !== '' && projectKeys.length > 0;

  async function add(event: SubmitEvent) {
    event.preventDefault();
    if (!canSubmit || busy) return;
    setBusy(true);
    setError('');
    // Name and ID are trimmed only on the way out, so the fields keep exactly what was typed.
    const reply = await orRefusal(
      quillmark.addManagedUser({
        displayName: displayName.trim(),
        loginId: loginId.trim(),
        projectKeys: [...projectKeys],
        role,
      }),
      'ユーザーを追加できませんでした',
    );
    setBusy(false);
    // Success neither clears nor closes the form; moving on to the next step is up to the parent.
    if (reply.ok) onAdded(reply.data);
    else setError(reply.error);
  }

  // Takes the key first and returns the handler for that checkbox. With `a` chosen, ticking `b`
  // gives `a, b`, and unticking `a` then leaves `b`.
  const choose = (key: string) => (isChosen: boolean) =>
    setProjectKeys(isChosen ? [...projectKeys, key] : projectKeys.filter((other) => other !== key));

  // `busy || onClose()` ignores the close button and Esc during a request, so its answer still
  // finds the form that asked.
  return (
    <ManagementDialog title="ユーザーを追加" open={open} onClose={() => busy || onClose()} onExited={onExited}>
      <Steps />
      <form onSubmit={add}>
        <Fields busy={busy} className="flex min-w-0 flex-col gap-4">
          <Field label="名前">
            <TextField
              required
              maxLength={30}
              placeholder="例：佐倉さぎり"
              value={displayName}
              onChange={(event) => setDisplayName(event.target.value)}
            />
          </Field>
          <Field
            label="ユーザーID"
            hint="IDは半角英数字・._-で3〜64文字、先頭は英数字です。大文字と小文字は区別しません。"
          >
            <TextField
              {...loginIdField}
              placeholder="例：sagiri"
              value={loginId}
              onChange={(event) => setLoginId(event.target.value)}
            />
          </Field>
          <fieldset className="min-w-0">
            <legend className="mb-1.5 flex w-full items-center justify-between text-xs font-semibold text-mute">
              参加プロジェクト <span className="font-normal">{projectKeys.length}件選択</span>
            </legend>
            <div className="grid grid-cols-2 gap-x-4 rounded-card border border-line px-3 py-2">
              {projects.map((key) => (
                <Checkbox
                  key={key}
                  aria-label={`${key} に参加`}
                  checked={projectKeys.includes(key)}
                  onChange={choose(key)}
                >
                  {key}
                </Checkbox>
              ))}
            </div>
          </fieldset>
          <Field label="追加する権限">
            <RoleSelect value={role} onChange={setRole} className="w-48" />
          </Field>
          <Notice>既存のIDの場合は参加プロジェクトだけを追加します。登録済みの名前・権限は上書きしません。</Notice>
          {error && <Notice tone="danger">{error}</Notice>}
        </Fields>
        <div className="mt-5 flex justify-end gap-2">
          <Button disabled={busy} onClick={onClose}>
            キャンセル
          </Button>
          <Button
            type="submit"
            tone="accent"
            busy={busy}
            disabled={!canSubmit && !busy}
            icon={<UserPlus className="size-3.5" aria-hidden />}
          >
            ユーザーを追加
          </Button>
        </div>
      </form>
    </ManagementDialog>
  );
}

/**
 * Fixed markup for the first step; it takes no state, so the marked step does not move. The
 * connecting line is hidden from screen readers.
 */
const Steps = () => (
  <ol className="mb-5 flex items-center gap-3 text-sm">
    <li aria-current="step" className="flex items-center gap-2 font-semibold">
      <span className="flex size-6 items-center justify-center rounded-full bg-accent text-xs text-on-accent">1</span>
      ユーザーを追加
    </li>
    <li aria-hidden className="h-px w-8 bg-line" />
    <li className="flex items-center gap-2 text-mute">
      <span className="flex size-6 items-center justify-center rounded-full border border-line text-xs">2</span>
      初期パスワードを設定
    </li>
  </ol>
);
