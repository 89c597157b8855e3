/*
 * Shows whether a GitHub token is stored and lets the user type one or take it over from the gh
 * CLI. Both ways run through `act`, which allows one at a time, shows the outcome and reads the
 * stored state again after a success. The badge therefore follows what the bridge reports, not
 * what the form believes it has saved.
 */
import clsx from 'clsx';
import { Check, Download } from 'lucide-react';
import { type SubmitEvent, useCallback, useEffect, useState } from 'react';
import { quillmark } from '#bridge/page';
import { Badge, Button, Spinner, TextField } from '../kit';

interface GithubTokenPanelProps {
  /** Tighter, for use beside other content. */
  compact?: boolean;
  /** After each token that was stored. */
  onSaved?(): void;
}

const ACTIONS = {
  save: { call: quillmark.saveGhToken, done: 'GitHubトークンを保存しました' },
  cli: { call: quillmark.importGhTokenFromCli, done: 'gh CLI のトークンを取り込みました' },
};

/** Whether this computer has a GitHub token, and the ways to give it one. The token itself is never shown. */
export function GithubTokenPanel({ compact, onSaved }: GithubTokenPanelProps) {
  // Null until the first answer, which shows a spinner in place of the badge.
  const [saved, setSaved] = useState<boolean | null>(null);
  const [token, setToken] = useState('');
  // Names the action under way: its own button turns busy and the other one is disabled.
  const [running, setRunning] = useState<keyof typeof ACTIONS | null>(null);
  const [outcome, setOutcome] = useState<{ error?: string; done?: string }>({});

  const readStatus = useCallback(async () => {
    // A failed reading counts as no token, so the spinner ends either way and this function does
    // not reject.
    setSaved((await quillmark.ghTokenStatus().catch(() => null))?.saved ?? false);
  }, []);
  useEffect(() => {
    readStatus();
  }, [readStatus]);

  async function act(kind: keyof typeof ACTIONS) {
    // Pressing Enter submits the form without a click on the button, so the check for a running
    // action belongs here as well.
    if (running) return;
    if (kind === 'save' && !token.trim()) {
      setOutcome({ error: 'トークンを入力してください' });
      return;
    }
    const { call, done } = ACTIONS[kind];
    setRunning(kind);
    setOutcome({});
    const reply = await call(token.trim()).catch(() => null);
    setRunning(null);
    // A rejected call has become null and gets the general text. The typed token stays in the
    // field for another try.
    if (!reply?.ok) {
      setOutcome({ error: reply?.error ?? 'GitHubトークンを保存できませんでした' });
      return;
    }
    // Cleared only after a success, so the secret does not linger in the page's state.
    setToken('');
    setOutcome({ done });
    // Awaited before `onSaved`, so the stored state has been read again by the time the parent
    // reacts.
    await readStatus();
    onSaved?.();
  }

  return (
    <form
      onSubmit={(event: SubmitEvent) => {
        event.preventDefault();
        act('save');
      }}
      className={clsx('flex flex-col', compact ? 'gap-2' : 'gap-3')}
    >
      <h3 className="flex items-center gap-2 text-sm font-semibold">
        GitHubトークン
        {saved === null ? (
          <Spinner />
        ) : (
          <Badge tone={saved ? 'success' : 'neutral'}>{saved ? '保存済み' : '未設定'}</Badge>
        )}
      </h3>
      <div className="flex flex-wrap items-center gap-2">
        <TextField
          type="password"
          aria-label="GitHubトークン"
          autoComplete="off"
          placeholder={saved ? '差し替える場合のみ入力' : 'github_pat_...'}
          value={token}
          onChange={(event) => setToken(event.target.value)}
          className="w-72"
        />
        <Button type="submit" busy={running === 'save'} disabled={running === 'cli'}>
          保存
        </Button>
        <Button
          busy={running === 'cli'}
          disabled={running === 'save'}
          onClick={() => act('cli')}
          icon={<Download className="size-3.5" aria-hidden />}
        >
          gh CLI から取り込む
        </Button>
      </div>
      <p className="text-xs leading-relaxed text-mute">
        必要権限: Contents「Read and write」/ Actions「Read and write」。gh CLI
        から取り込むと、このプロジェクトのリポジトリにアクセスできるアカウントを自動で選びます
      </p>
      {outcome.error && (
        <p role="alert" className="text-sm text-danger">
          {outcome.error}
        </p>
      )}
      {outcome.done && (
        <p role="status" className="flex items-center gap-1 text-sm text-success">
          <Check className="size-4" aria-hidden />
          {outcome.done}
        </p>
      )}
    </form>
  );
}
