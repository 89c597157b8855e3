import { create } from 'zustand';
import { quillmark } from '#bridge/page';
import { createLatest } from '#shared/lib/async';

interface ConnectionStore {
  /** Whether a usable login is stored; null until the first answer. */
  keySaved: boolean | null;
  /** The name that the last login gave: the wizard's first suggestion. */
  viewerName: string | null;
  check(): Promise<void>;
  setAuthenticated(viewerName?: string): void;
  setUnauthenticated(): void;
}

/** A login or logout makes every check that was already running void. */
const latest = createLatest();

export const useConnectionStore = create<ConnectionStore>()((set) => ({
  keySaved: null,
  viewerName: null,
  check: async () => {
    const isLatest = latest.begin();
    const saved = await quillmark.authStatus().then(
      (reply) => reply.saved,
      () => false,
    );
    if (isLatest()) set(saved ? { keySaved: true } : { keySaved: false, viewerName: null });
  },
  setAuthenticated: (viewerName) => {
    latest.invalidate();
    set(viewerName ? { keySaved: true, viewerName } : { keySaved: true });
  },
  setUnauthenticated: () => {
    latest.invalidate();
    set({ keySaved: false, viewerName: null });
  },
}));
