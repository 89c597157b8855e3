import { useState } from 'react';
import type { quillmark } from '#bridge/page';
import { orRefusal } from '../shell';

/** A change of a user, as people are asked about it. */
export interface AskedChange {
  title: string;
  message: string;
  call(): ReturnType<typeof quillmark.renameManagedUser>;
  /** What to do next. The drawer stays to say it; after other changes it closes. */
  notice?: string;
  confirmLabel?: string;
}

/** Nothing about a user changes unasked, and never two things at once. */
export function useUserChanges({ onChanged, onClose }: { onChanged(): void; onClose(): void }) {
  const [asked, setAsked] = useState<AskedChange | null>(null);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');
  const [notice, setNotice] = useState('');

  async function apply() {
    if (!asked) return;
    setBusy(true);
    setError('');
    setNotice('');
    const reply = await orRefusal(asked.call(), '変更できませんでした');
    setBusy(false);
    setAsked(null);
    if (!reply.ok) {
      setError(reply.error);
      return;
    }
    onChanged();
    if (asked.notice) setNotice(asked.notice);
    else onClose();
  }

  return { asked, ask: setAsked, cancel: () => setAsked(null), apply, busy, error, notice };
}
