/*
 * Lists the devices paired with the account and lets the user revoke one after a confirmation. The
 * list, the flags and `revoke` come in as props from `usePairedDevices`; the one state held here
 * is the device that the dialog asks about. A row's button sets that device, and confirming closes
 * the dialog and hands its id to `revoke`. While a revocation runs, its row shows a busy button
 * and the buttons of the other rows are disabled.
 */
import { useState } from 'react';
import type { MobileDevice } from '#shared/companion/pairing';
import { Badge, Button, ConfirmDialog, Notice, Spinner } from '../kit';
import { formatLocalDateTime } from '../shell';
import type { usePairedDevices } from './pairedDevices';

/**
 * A missing label, an empty one and one of spaces alone all give the placeholder, while "  Phone "
 * is shown as "Phone".
 */
const deviceLabel = ({ label }: MobileDevice) => label?.trim() || '(ラベルなし)';

/**
 * A time that is null or can't be parsed becomes a dash, so the formatter is called only with a
 * time that `Date.parse` understands.
 */
const formatDeviceTime = (time: string | null) =>
  time === null || Number.isNaN(Date.parse(time)) ? '—' : formatLocalDateTime(time);

/**
 * Leaves out `load`, so whoever calls the hook has to start the first load.
 */
type PairedDeviceListProps = Omit<ReturnType<typeof usePairedDevices>, 'load'>;

export function PairedDeviceList({ devices, loading, error, revokingId, revoke }: PairedDeviceListProps) {
  // Null keeps the dialog closed. The whole device is held, not just its id, because the dialog's
  // text needs the label.
  const [asked, setAsked] = useState<MobileDevice | null>(null);

  return (
    <section aria-labelledby="paired-devices" className="flex flex-col gap-2">
      <header className="flex h-5 items-center gap-2">
        <h3 id="paired-devices" className="text-sm">
          ペアリング済みの端末
        </h3>
        {devices && (
          <Badge>
            <span className="sr-only">連携済み端末数 </span>
            {devices.length}台
          </Badge>
        )}
        {loading && <Spinner className="size-3.5 text-mute" />}
      </header>
      {/* As high whatever it holds, so that the dialog stays where it is. */}
      <div className="flex h-44 flex-col gap-2">
        {error && <Notice tone="danger">{error}</Notice>}
        {devices?.length === 0 && !error && (
          <p className="flex flex-1 items-center justify-center rounded-card border border-dashed border-line text-sm text-mute">
            まだ連携した端末はありません。
          </p>
        )}
        {devices && devices.length > 0 && (
          <ul className="scroll-area min-h-0 divide-y divide-line rounded-card border border-line">
            {devices.map((device) => (
              <li key={device.id} className="flex items-center gap-3 py-2 pr-1 pl-3">
                <div className="min-w-0 flex-1">
                  <p className="truncate text-sm font-semibold">{deviceLabel(device)}</p>
                  <p className="text-xs text-mute tabular-nums">
                    連携 {formatDeviceTime(device.createdAt)} ・ 最終利用 {formatDeviceTime(device.lastUsedAt)}
                  </p>
                </div>
                <Button
                  size="small"
                  aria-label={`${deviceLabel(device)}を失効`}
                  busy={revokingId === device.id}
                  disabled={revokingId !== null && revokingId !== device.id}
                  className="w-20"
                  onClick={() => setAsked(device)}
                >
                  {revokingId === device.id ? '失効中…' : '失効'}
                </Button>
              </li>
            ))}
          </ul>
        )}
      </div>
      {asked && (
        <ConfirmDialog
          title="この端末を失効させますか?"
          message={`「${deviceLabel(asked)}」はこれ以降 tavin-dev-ops に接続できなくなります。\n\nもう一度使うには、QRを読み取り直してください。`}
          confirmLabel="失効する"
          tone="danger"
          onConfirm={() => {
            // `asked` is a constant of this render, so its id is still there for the next line
            // after the state is cleared.
            setAsked(null);
            revoke(asked.id);
          }}
          onCancel={() => setAsked(null)}
        />
      )}
    </section>
  );
}
