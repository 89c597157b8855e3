/*
 * Frames the current page and decides what fills it: the page itself, a loading sign or an error
 * with a retry button. The decision combines the page's entry in the registry with the board
 * store, since some pages need a board snapshot to render and others do not.
 */
import type { ReactNode } from 'react';
import { useBoardStore } from '../board';
import { Button, EmptyState, Loading } from '../kit';
import type { PageId } from '../shell';
import { type Frame, pageEntry } from './pages';

/** The page area. Each change of page mounts the new one afresh. */
export function PageSurface({ pageKey, children }: { pageKey: PageId; children: ReactNode }) {
  return (
    <main className="theme-canvas relative min-h-0 flex-1 overflow-hidden">
      <div key={pageKey} className="h-full animate-fade-in">
        {children}
      </div>
    </main>
  );
}

export function PageContent({ page, frame }: { page: PageId; frame: Frame }) {
  const snapshot = useBoardStore((store) => store.snapshot);
  // True only if there has never been a snapshot to fall back on. A sync that fails later leaves
  // the last snapshot, and thus the page, on screen.
  const hasFailed = useBoardStore((store) => store.snapshot === null && store.syncError !== null);
  const entry = pageEntry(page);
  if (!entry) return null;
  // Pages off the board render without a snapshot; those marked `needsServer` give way only once
  // the sync has failed, not while it is still running.
  if (!entry.onBoard) return entry.needsServer && hasFailed ? <BoardPending /> : entry.render(frame);
  return snapshot ? entry.render(frame, snapshot) : <BoardPending />;
}

function BoardPending() {
  // Goes by the status rather than the error text, so the loading sign returns as soon as a retry
  // takes the status away from 'error'.
  const failed = useBoardStore((store) => store.syncStatus === 'error');
  const syncError = useBoardStore((store) => store.syncError);
  const refresh = useBoardStore((store) => store.refresh);
  if (!failed) return <Loading className="h-full" />;
  return (
    <EmptyState
      className="h-full"
      title={
        <span role="alert" className="text-danger">
          {syncError}
        </span>
      }
      action={<Button onClick={refresh}>再試行</Button>}
    />
  );
}
