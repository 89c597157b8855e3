import { CircleCheck, Plus, RefreshCw, Smartphone } from 'lucide-react';
import { useEffect, useEffectEvent, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { MobilePairing } from '#shared/companion/pairing';
import { Button, Dialog, Eyebrow, Notice, Spinner } from '../kit';
import { formatClock, orRefusal } from '../shell';
import { PairedDeviceList } from './PairedDeviceList';
import { usePairedDevices } from './pairedDevices';

/** What stands in the place of the QR code. */
type Offer =
  | { state: 'making' }
  | { state: 'open'; pairing: MobilePairing }
  | { state: 'taken' }
  | { state: 'failed'; error: string };

/** Pairs phones with this console, one QR code each, and removes them again. */
export function MobilePairingModal({ onClose }: { onClose(): void }) {
  const [offer, setOffer] = useState<Offer>({ state: 'making' });
  /** The tokens that no phone took: those of replaced codes may still stand in the list. */
  const [untaken, setUntaken] = useState<readonly string[]>([]);
  const { load, devices, ...paired } = usePairedDevices();

  async function makeOffer() {
    setOffer({ state: 'making' });
    const reply = await orRefusal(quillmark.createMobilePairing(), '端末連携QRを作成できませんでした');
    setOffer(reply.ok ? { state: 'open', pairing: reply } : { state: 'failed', error: reply.error });
    if (reply.ok) setUntaken((ids) => [...ids, reply.tokenId]);
  }

  const start = useEffectEvent(() => {
    makeOffer();
    load();
  });
  const greet = useEffectEvent(() => {
    // While a new code is being made, a phone may still take the one before.
    setOffer((current) => (current.state === 'making' ? current : { state: 'taken' }));
    setUntaken((ids) => ids.slice(0, -1));
    load();
  });
  useEffect(() => {
    start();
    const stopListening = quillmark.onMobilePairingClaimed(greet);
    return () => {
      stopListening();
      quillmark.cancelMobilePairing().catch(() => {});
    };
  }, []);

  const making = offer.state === 'making';
  const taken = offer.state === 'taken';
  return (
    <Dialog
      title={
        <>
          <Eyebrow>MOBILE PAIRING</Eyebrow>
          <span className="flex items-center gap-2">
            <Smartphone className="size-4.5 text-accent" aria-hidden />
            iPhone・iPadを連携
          </span>
        </>
      }
      width="medium"
      onClose={onClose}
      footer={
        <Button
          busy={making}
          onClick={makeOffer}
          icon={taken ? <Plus className="size-3.5" aria-hidden /> : <RefreshCw className="size-3.5" aria-hidden />}
        >
          {taken ? '別の端末を追加' : 'QRを更新'}
        </Button>
      }
    >
      <div className="flex flex-col gap-5">
        <p className="text-sm leading-relaxed text-mute">
          MacとiPhone・iPadを同じWi-Fiへ接続し、追加する端末のアプリでQRを読み取ってください。
          台数制限なく追加でき、すでに連携した端末もそのまま使えます。
          QRは1台ごとに発行し、端末ごとのログイン情報を暗号化して引き継ぎます。
        </p>
        <OfferPanel offer={offer} />
        <PairedDeviceList {...paired} devices={devices?.filter(({ id }) => !untaken.includes(id)) ?? null} />
      </div>
    </Dialog>
  );
}

/** As high in every state, so that nothing below it moves. */
const OfferPanel = ({ offer }: { offer: Offer }) => (
  <div className="flex h-71 items-center justify-center rounded-card border border-line bg-raised p-4">
    <div key={offer.state} className="flex min-w-0 animate-fade-in items-center justify-center gap-4">
      {offer.state === 'making' && <Spinner className="size-6 text-mute" />}
      {offer.state === 'taken' && (
        <div role="status" className="flex flex-col items-center gap-1 text-center">
          <CircleCheck className="mb-1 size-9 text-success" aria-hidden />
          <p className="text-base font-semibold">端末を連携しました</p>
          <p className="text-sm text-mute">別のiPhone・iPadも追加できます。</p>
        </div>
      )}
      {offer.state === 'open' && (
        <>
          <img
            src={offer.pairing.qrDataUrl}
            alt="iPhone・iPad端末連携QRコード"
            width={250}
            height={250}
            className="shrink-0 rounded-lg"
          />
          <PairingFacts {...offer.pairing} />
        </>
      )}
      {offer.state === 'failed' && <Notice tone="danger">{offer.error}</Notice>}
    </div>
  </div>
);

const PairingFacts = ({ userName, projectName, expiresAt, standaloneEnabled }: MobilePairing) => (
  <div className="flex min-w-0 flex-1 flex-col gap-3 text-sm leading-relaxed">
    <dl className="flex flex-col gap-2">
      <Fact label="連携するユーザー" value={userName} />
      <Fact label="プロジェクト" value={projectName} />
    </dl>
    <p className="text-xs text-warning">
      {formatClock(new Date(expiresAt * 1000).toISOString())}まで有効です。QRを第三者に見せないでください。
    </p>
    {standaloneEnabled ? (
      <p className="text-xs text-success">連携後はMacを閉じてもVM・費用を取得できます。</p>
    ) : (
      <p className="text-xs text-warning">
        GitHubトークンまたはチーム別リポジトリが未設定のため、VM・費用の単体取得は有効になりません。
      </p>
    )}
  </div>
);

const Fact = ({ label, value }: { label: string; value: string }) => (
  <div>
    <dt className="text-xs text-mute">{label}</dt>
    <dd className="line-clamp-2 font-semibold wrap-anywhere">{value}</dd>
  </div>
);
