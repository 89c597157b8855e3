/*
 * Wraps one element so that hovering or focusing it shows a small text drawn in a portal above the
 * layers of the page. Each tooltip brings its own provider, so callers need none around them.
 */
import { Tooltip as Radix } from 'radix-ui';
import type { ReactElement, ReactNode } from 'react';
import { TOOLTIP_Z_INDEX } from './layers';

interface TooltipProps {
  text: ReactNode;
  side?: 'top' | 'right' | 'bottom' | 'left';
  /** One element that takes the pointer and the focus. */
  children: ReactElement;
}

/**
 * The child becomes the trigger itself through asChild, so it must accept the props and ref that
 * Radix merges into it.
 */
export function Tooltip({ text, side = 'top', children }: TooltipProps) {
  // With no text the child is returned bare, and no empty bubble can open.
  if (!text) return children;
  return (
    <Radix.Provider delayDuration={450}>
      <Radix.Root>
        <Radix.Trigger asChild>{children}</Radix.Trigger>
        <Radix.Portal>
          <Radix.Content
            side={side}
            sideOffset={6}
            collisionPadding={8}
            style={{ zIndex: TOOLTIP_Z_INDEX }}
            className="pointer-events-none max-w-80 animate-fade-in rounded-md bg-ink px-2 py-1 text-xs font-medium wrap-anywhere whitespace-pre-line text-bg shadow-pop"
          >
            {text}
          </Radix.Content>
        </Radix.Portal>
      </Radix.Root>
    </Radix.Provider>
  );
}
