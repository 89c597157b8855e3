import type { ReactNode } from 'react';
import { ResizeGrip } from '../kit';
import { useResizableWidth } from './resizableWidth';

/** The left side of a page that lists what its main area shows one of. People drag it as wide as they like. */
export function SidePane({ storageKey, children }: { storageKey: string; children: ReactNode }) {
  const { width, ...grip } = useResizableWidth({
    storageKey,
    defaultWidth: 292,
    minWidth: 248,
    maxRatio: 0.4,
    anchor: 'left',
  });
  return (
    <aside style={{ width }} className="theme-chrome relative flex shrink-0 flex-col border-r border-line">
      {children}
      <ResizeGrip edge="right" {...grip} />
    </aside>
  );
}
