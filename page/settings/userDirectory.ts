import { useEffect, useEffectEvent, useState } from 'react';
import { quillmark } from '#bridge/page';
import { DIRECTORY_PAGE_SIZE, type ManagedDirectory } from '#shared/accounts/userManagement';
import { orRefusal } from '../shell';

/** People type on: the directory is searched when they pause. */
const SEARCH_DELAY_MS = 250;

const FIRST_PAGE = { search: '', offset: 0 };

/** One page of the users that the login may see. Without the right to see them, or a reply, there is none. */
export function useUserDirectory(onFailure: () => void) {
  const [request, setRequest] = useState(FIRST_PAGE);
  const [directory, setDirectory] = useState<ManagedDirectory | null>(null);
  const [loading, setLoading] = useState(true);
  const [error, setError] = useState<string | null>(null);

  const fail = useEffectEvent(onFailure);

  // Every new request record, also one that asks the same again, starts a load and makes the former one late.
  useEffect(() => {
    let isLatest = true;
    const load = async () => {
      setLoading(true);
      setError(null);
      const reply = await orRefusal(quillmark.listManagedUsers(request), 'ユーザー一覧を読み込めませんでした');
      if (!isLatest) return;
      setDirectory(reply.ok ? reply.data : null);
      if (!reply.ok) {
        setError(reply.error);
        fail();
      }
      setLoading(false);
    };
    const timer = setTimeout(load, request.search ? SEARCH_DELAY_MS : 0);
    return () => {
      isLatest = false;
      clearTimeout(timer);
    };
  }, [request]);

  return {
    ...request,
    directory,
    loading,
    error,
    reload: () => setRequest({ ...request }),
    find: (search: string) => setRequest({ ...FIRST_PAGE, search }),
    turn: (pages: 1 | -1) =>
      setRequest({ ...request, offset: Math.max(0, request.offset + pages * DIRECTORY_PAGE_SIZE) }),
  };
}
