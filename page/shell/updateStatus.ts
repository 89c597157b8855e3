import { useEffect, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { UpdateStatus } from '#shared/core/updates';

/** The updater's status, followed for as long as the component is shown. `onPush` hears each news. */
export function useUpdateStatus(onPush?: () => void): UpdateStatus {
  const [status, setStatus] = useState<UpdateStatus>({ state: 'idle' });
  useEffect(() => {
    let isStale = false;
    quillmark.getUpdateStatus().then(
      (current) => !isStale && setStatus(current),
      () => {},
    );
    const unsubscribe = quillmark.onUpdateStatus((pushed) => {
      isStale = true;
      setStatus(pushed);
      onPush?.();
    });
    return () => {
      isStale = true;
      unsubscribe();
    };
  }, [onPush]);
  return status;
}

/** A newer version is being fetched, or ready. */
export const isUpdatePending = (status: UpdateStatus): boolean =>
  ['available', 'downloading', 'downloaded'].includes(status.state);

export const updateVersion = (status: UpdateStatus): string | undefined =>
  'version' in status ? status.version : undefined;
