/*
 * Holds the paired devices together with the state of loading and revoking them. Each revocation
 * ends with a fresh `load`, whether it succeeded or not, so the list follows the server's answer.
 */
import { useMemo, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { MobileDevice } from '#shared/companion/pairing';
import { createLatest } from '#shared/lib/async';
import { orRefusal } from '../shell';

/** The phones of this account. A failed look keeps those that are known. */
export function usePairedDevices() {
  // Null until the first load succeeds, which differs from an empty list: only the latter shows
  // that no device is paired.
  const [devices, setDevices] = useState<readonly MobileDevice[] | null>(null);
  const [loading, setLoading] = useState(false);
  const [loadError, setLoadError] = useState('');
  const [revokingId, setRevokingId] = useState<string | null>(null);
  const [revokeError, setRevokeError] = useState('');
  const looks = useMemo(createLatest, []);

  async function load(): Promise<void> {
    const isNewest = looks.begin();
    setLoading(true);
    const reply = await orRefusal(quillmark.listMobileDevices(), 'ペアリング済みの端末を読み込めませんでした');
    // A newer load has begun, so this reply is dropped, and that newer load clears `loading`
    // itself.
    if (!isNewest()) return;
    if (reply.ok) setDevices(reply.devices);
    setLoadError(reply.ok ? '' : reply.error);
    setLoading(false);
  }

  async function revoke(id: string): Promise<void> {
    setRevokingId(id);
    setRevokeError('');
    const reply = await orRefusal(quillmark.revokeMobileDevice(id), '端末を失効できませんでした');
    if (!reply.ok) setRevokeError(reply.error);
    setRevokingId(null);
    await load();
  }

  return { devices, loading, error: loadError || revokeError, revokingId, load, revoke };
}
