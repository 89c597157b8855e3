/*
 * Edits the notification preferences and offers a test message. Each switch saves at once through
 * `change`, without a separate save step. The test goes straight to the bridge and keeps its own
 * error, apart from the settings.
 */
import clsx from 'clsx';
import { BellRing } from 'lucide-react';
import { useState } from 'react';
import { quillmark } from '#bridge/page';
import type { NotifyPrefs } from '#shared/core/settings';
import { Button, Switch } from '../kit';
import type { SettingsForm } from './settingsForm';

/**
 * Leaves out `enabled`, because that is the main switch which turns this whole group on or off.
 */
const OCCASIONS: readonly { key: Exclude<keyof NotifyPrefs, 'enabled'>; label: string }[] = [
  { key: 'humanAction', label: '自分の担当が「要人間対応」になったとき' },
  { key: 'newAssignment', label: '自分が新しく担当になったとき' },
  { key: 'statusChange', label: '自分の担当のステータスが変わったとき' },
  { key: 'urgentNew', label: '緊急のIssueが起票されたとき(全体)' },
];

export function NotificationSettings({ settings: { userName, notifications }, change }: SettingsForm) {
  // Sends the complete preferences with one key replaced. Passing the changed key alone would
  // leave the others out of the new object. Turning off `enabled` thus keeps the choices below it
  // for later.
  const set = (key: keyof NotifyPrefs) => (value: boolean) =>
    change({ notifications: { ...notifications, [key]: value } });
  return (
    <div className="flex flex-col items-start gap-3">
      <p className="text-sm leading-relaxed text-mute">
        プロフィールの名前「{userName}
        」が担当するチケットを通知します。担当者名はプロフィールの名前と同じ表記にしてください。
      </p>
      <Switch checked={notifications.enabled} onChange={set('enabled')}>
        デスクトップ通知を有効にする
      </Switch>
      <fieldset
        disabled={!notifications.enabled}
        className={clsx('flex flex-col items-start border-l-2 border-line pl-4')}
      >
        {OCCASIONS.map(({ key, label }) => (
          <Switch key={key} checked={notifications[key]} onChange={set(key)}>
            {label}
          </Switch>
        ))}
      </fieldset>
      <TestNotification />
    </div>
  );
}

function TestNotification() {
  const [problem, setProblem] = useState<string | null>(null);

  async function send() {
    // Clears the last failure first; a success shows nothing here, since the notification itself
    // is the sign.
    setProblem(null);
    const reply = await quillmark
      .notify({ title: '🔔 テスト通知', body: 'tavin-dev-ops の通知は正常に届いています', issueId: '' })
      .catch(() => null);
    // `||` instead of `??` lets an empty error text fall back to the general message too; an empty
    // `problem` would show no alert at all.
    if (!reply?.ok) setProblem(reply?.error || '通知を表示できませんでした');
  }

  return (
    <div>
      <div className="flex flex-wrap items-center gap-3">
        <Button size="small" onClick={send} icon={<BellRing className="size-3.5" aria-hidden />}>
          テスト通知を送る
        </Button>
        <span className="text-xs text-mute">OSの通知が届くか確認できます(初回は許可ダイアログが出ます)</span>
      </div>
      {problem && (
        <p role="alert" className="mt-2 text-sm text-danger">
          {problem}
        </p>
      )}
    </div>
  );
}
