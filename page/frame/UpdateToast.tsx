/*
 * Draws a floating card while an update is pending, from the status that useUpdateStatus gives.
 * The card follows the state: a short notice when the update is available, a bar while it
 * downloads, and a restart button once it is downloaded. Closing the card sets a local flag only,
 * and the callback handed to the hook clears that flag again.
 */
import { Download, RefreshCw, X } from 'lucide-react';
import { useCallback, useState } from 'react';
import { quillmark } from '#bridge/page';
import { Button, IconButton } from '../kit';
import { isUpdatePending, useUpdateStatus } from '../shell';

/** Tells that a new version is coming, and offers the restart once it is here. */
export function UpdateToast() {
  const [dismissed, setDismissed] = useState(false);
  const [installing, setInstalling] = useState(false);
  // The empty dependency list keeps this callback the same function across renders, so an effect
  // that depends on it has no cause to run again.
  const status = useUpdateStatus(useCallback(() => setDismissed(false), []));
  // This return has to stay below the hooks, since React needs them called in the same order on
  // each render.
  if (dismissed || !isUpdatePending(status)) return null;

  async function install() {
    setInstalling(true);
    // Only a rejected call clears the flag. After a success the button stays busy.
    await quillmark.installUpdate().catch(() => setInstalling(false));
  }

  const Icon = status.state === 'downloaded' ? RefreshCw : Download;
  return (
    <section
      aria-label="アップデート"
      className="fixed right-4 bottom-11 z-290 flex w-80 animate-rise-in items-start gap-3 rounded-xl border border-line bg-surface p-3.5 text-sm shadow-pop"
    >
      <Icon className="mt-0.5 size-4 shrink-0 text-accent" aria-hidden />
      <div className="min-w-0 flex-1">
        {status.state === 'available' && (
          <>
            <p className="font-semibold">新しいバージョンがあります</p>
            <p className="text-mute">v{status.version} を準備しています…</p>
          </>
        )}
        {status.state === 'downloading' && (
          <>
            <p className="font-semibold">アップデートを取得中…</p>
            <div className="mt-2 flex items-center gap-2">
              <div className="h-1.5 flex-1 overflow-hidden rounded-full bg-track">
                <div
                  className="h-full rounded-full bg-accent transition-[width] duration-200"
                  style={{ width: `${status.percent}%` }}
                />
              </div>
              <span className="w-9 text-right text-xs text-mute tabular-nums">{status.percent}%</span>
            </div>
          </>
        )}
        {status.state === 'downloaded' && (
          <>
            <p className="font-semibold">更新の準備ができました</p>
            <p className="text-mute">v{status.version} を適用するには再起動してください</p>
            <Button tone="accent" size="small" busy={installing} className="mt-2.5" onClick={install}>
              再起動して更新
            </Button>
          </>
        )}
      </div>
      <IconButton label="閉じる" onClick={() => setDismissed(true)} className="-mt-1 -mr-1.5">
        <X className="size-4" />
      </IconButton>
    </section>
  );
}
