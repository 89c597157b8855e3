/*
 * Wraps the kit's dialog so that its size comes from a resize hook and its title carries an icon.
 * The hook supplies both the current size and the pointer handler, which the grip drawn in the
 * corner starts. A long title is cut off, with the full text as its tooltip.
 */
import type { LucideIcon } from 'lucide-react';
import type { ComponentProps } from 'react';
import { Dialog } from '../kit';
import { type ResizableSize, useResizableModalSize } from '../shell';

/**
 * `title` is narrowed to a string because it also serves as the tooltip, and `size` is left out
 * because the hook owns it.
 */
interface ResizableDialogProps extends ResizableSize, Omit<ComponentProps<typeof Dialog>, 'title' | 'size'> {
  icon: LucideIcon;
  title: string;
}

/** A dialog that people pull to the size they like at its lower right corner. */
export function ResizableDialog(props: ResizableDialogProps) {
  // The sizing props are taken out here so that they go to the hook and don't reach `Dialog` with
  // the rest.
  const { icon: Icon, title, storageKey, defaultSize, minWidth, minHeight, children, ...dialog } = props;
  const { size, startResize } = useResizableModalSize({ storageKey, defaultSize, minWidth, minHeight });
  return (
    <Dialog
      title={
        <span className="flex items-center gap-2">
          <Icon aria-hidden className="size-4 shrink-0 text-accent" />
          <span title={title} className="min-w-0 truncate">
            {title}
          </span>
        </span>
      }
      size={size}
      {...dialog}
    >
      {children}
      <svg
        aria-hidden="true"
        viewBox="0 0 20 20"
        onPointerDown={startResize}
        className="absolute right-0.5 bottom-0.5 size-5 cursor-nwse-resize touch-none stroke-mute hover:stroke-accent"
      >
        <title>ドラッグで大きさを変更</title>
        <path d="M16 5 5 16M16 11l-5 5" fill="none" strokeWidth="1.5" strokeLinecap="round" pointerEvents="none" />
        <rect width="20" height="20" fill="transparent" stroke="none" />
      </svg>
    </Dialog>
  );
}
