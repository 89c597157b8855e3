/*
 * Asks for confirmation and then has the bridge erase the settings on this computer. Confirming
 * closes the dialog at once, so progress shows on the button, and a failure goes to the page's
 * error.
 */
import { RotateCcw } from 'lucide-react';
import { useState } from 'react';
import { quillmark } from '#bridge/page';
import { Button, ConfirmDialog } from '../kit';
import type { SettingsForm } from './settingsForm';

/** Takes this computer back to before the first login. */
export function ResetSettings({ setPageError }: SettingsForm) {
  const [asking, setAsking] = useState(false);
  const [resetting, setResetting] = useState(false);

  async function reset() {
    setAsking(false);
    setResetting(true);
    setPageError(null);
    // A rejected call becomes null and takes the same path as a refusal. Null has no error text,
    // so the general message is shown; an empty error text leads to that message too.
    const reply = await quillmark.resetApp().catch(() => null);
    // After a success the console restarts, and the button stays as it is until then.
    if (reply?.ok) return;
    setPageError(reply?.error || '初期化に失敗しました');
    // Only a failure gets this far, and it frees the button for another try.
    setResetting(false);
  }

  return (
    <div className="flex flex-col items-start gap-3">
      <Button
        tone="danger"
        busy={resetting}
        onClick={() => setAsking(true)}
        icon={<RotateCcw className="size-3.5" aria-hidden />}
      >
        すべての設定を初期化する
      </Button>
      <p className="text-xs leading-relaxed text-mute">
        消去対象: 名前・テーマ・通知設定 / tavin-dev-ops のログイン情報・GitHubトークン(Keychain) /
        質問履歴・推奨対応キャッシュなどのローカルデータ。実行後はアプリが再起動し、
        初回セットアップからやり直しになります
      </p>
      {asking && (
        <ConfirmDialog
          title="すべての設定を初期化しますか?"
          message={
            '名前・テーマ・通知設定・tavin-dev-ops のログイン情報・GitHubトークン・ローカルデータをすべて消去し、アプリを再起動します。\n\nチケットやチーム共有データには影響しません。再設定には自分のIDとパスワードが必要です。共通設定ファイルには認証情報は含まれません。'
          }
          confirmLabel="初期化する"
          tone="danger"
          onConfirm={reset}
          onCancel={() => setAsking(false)}
        />
      )}
    </div>
  );
}
