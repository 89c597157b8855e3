/*
 * Connects the bridge's pairing requests to the functions that fulfil them, each with its own
 * failure text.
 */
import { answer, push } from '#bridge/service';
import { listMobileDevices, revokeMobileDevice } from './devices';
import { cancelMobilePairing, createMobilePairing } from './pairing';

export function registerMobilePairingHandlers(): void {
  // The claim comes after this answer, when a phone takes the credentials, so it is pushed to the
  // caller separately.
  answer('mobilePairing:create', '端末連携QRを作成できませんでした', (_input, caller) =>
    createMobilePairing(() => push(caller, 'mobilePairing:claimed')),
  );
  answer('mobilePairing:cancel', '端末連携を取り消せませんでした', cancelMobilePairing);
  answer('mobilePairing:listDevices', 'ペアリング済みの端末を読み込めませんでした', async () => ({
    devices: await listMobileDevices(),
  }));
  answer('mobilePairing:revokeDevice', '端末を失効できませんでした', revokeMobileDevice);
}
