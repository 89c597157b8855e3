/*
 * Shows what the shared settings file will contain and has the bridge write it on request. The
 * dialog sends only the slug of the reference repository. The reply has three outcomes: an error
 * is shown in the dialog, a saved file is reported to the parent, and anything else leaves the
 * dialog open as it was.
 */
import { Download } from 'lucide-react';
import { useState } from 'react';
import { quillmark } from '#bridge/page';
import { SETUP_BUNDLE_FILENAME } from '#shared/accounts/setupBundle';
import { qaRepoFor } from '#shared/core/registry';
import type { AppSettings } from '#shared/core/settings';
import { Button, Dialog, Notice } from '../kit';
import { orRefusal } from '../shell';

interface ExportBundleModalProps {
  settings: AppSettings;
  onClose(): void;
  /** Called once the file lies where the user wants it. */
  onExported(): void;
}

/** Says what the file with the common settings will hold, before it is written. */
export function ExportBundleModal({ settings, onClose, onExported }: ExportBundleModalProps) {
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');
  // Null when the project has no such repository. The summary then says so in the ordinary font,
  // and the export can still be started with null.
  const repoSlug = qaRepoFor(settings, settings.teamName);

  async function exportSetup() {
    setBusy(true);
    // Removes the message of an earlier attempt, so that it does not stand beside the new one.
    setError('');
    const reply = await orRefusal(quillmark.exportBundle({ repoSlug }), '書き出しに失敗しました');
    setBusy(false);
    // A reply can be ok without a saved file; then there is neither an error nor a call to
    // `onExported`, and the user can try again.
    if (!reply.ok) setError(reply.error);
    else if (reply.saved) onExported();
  }

  return (
    <Dialog
      title="共通設定ファイルを書き出す"
      onClose={onClose}
      footer={
        <Button tone="accent" busy={busy} onClick={exportSetup} icon={<Download className="size-3.5" aria-hidden />}>
          書き出す
        </Button>
      }
    >
      <div className="flex flex-col gap-4 text-sm leading-relaxed">
        <p>
          プロジェクトと参照リポジトリの共通設定を、
          <span className="font-mono">{SETUP_BUNDLE_FILENAME}</span> にまとめます。
          パスワード・GitHubのトークンなどの認証情報は含まれません。
        </p>
        <dl className="divide-y divide-line rounded-card border border-line">
          <Entry label="最初に開くプロジェクト" value={settings.teamName} />
          <Entry label="参照リポジトリ" value={repoSlug ?? '未設定'} mono={repoSlug !== null} />
        </dl>
        <p className="text-mute">
          受け取ったメンバーは共通設定を読み込んだあと、自分のIDとパスワードでログインしてください。
          GitHub連携が必要な場合も、各自のアカウントで設定します。
        </p>
        {error && <Notice tone="danger">{error}</Notice>}
      </div>
    </Dialog>
  );
}

const Entry = ({ label, value, mono }: { label: string; value: string; mono?: boolean }) => (
  <div className="flex items-baseline justify-between gap-4 px-3 py-2">
    <dt className="shrink-0 text-xs text-mute">{label}</dt>
    <dd
      className={mono ? 'min-w-0 text-right font-mono wrap-anywhere' : 'min-w-0 text-right font-semibold wrap-anywhere'}
    >
      {value}
    </dd>
  </div>
);
