import { useLayoutEffect, useMemo, useSyncExternalStore } from 'react';
import { isFieldsOwnEscape } from './keys';

/**
 * Where things float above the page, from the lowest to the highest, each with the stack level at which
 * its kind begins. Of one kind, what was opened later lies above.
 */
const LEVELS = {
  /** The page itself: it hears Escape when nothing floats above it. */
  page: 0,
  drawer: 40,
  activeDrawer: 60,
  newTicketDrawer: 80,
  /** Dialogs, menus and popovers. */
  front: 200,
  lightbox: 400,
};
export type LayerLevel = keyof typeof LEVELS;

/** Toasts and tooltips take no keys, so they are no layers: they only lie above them. */
export const TOAST_Z_INDEX = 300;
export const TOOLTIP_Z_INDEX = 500;

interface Layer {
  level: LayerLevel;
  /** Counts up with every layer that opens. */
  order: number;
  /** Absent: the layer refuses the key, and nothing under it gets it. */
  onEscape?: () => void;
}

const isAbove = (a: Layer, b: Layer) => LEVELS[a.level] - LEVELS[b.level] || a.order - b.order;

/** Knows what lies on top, and gives Escape to that alone. */
export function createLayerStack() {
  const open = new Set<Layer>();
  const listeners = new Set<() => void>();
  let opened = 0;

  function notify() {
    for (const listener of listeners) listener();
  }

  return {
    create(level: LayerLevel): Layer {
      opened += 1;
      return { level, order: opened };
    },
    add(layer: Layer): () => void {
      open.add(layer);
      notify();
      return () => {
        open.delete(layer);
        notify();
      };
    },
    zIndexOf(layer: Layer): number {
      const below = [...open].filter((other) => other.level === layer.level && other.order < layer.order);
      return LEVELS[layer.level] + below.length;
    },
    /** For every key press on the window, before any other handler sees it. */
    handleKey(event: KeyboardEvent): void {
      if (event.key !== 'Escape') return;
      if (isFieldsOwnEscape(event)) {
        event.stopImmediatePropagation();
        return;
      }
      const top = [...open].toSorted(isAbove).at(-1);
      if (!top) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      // A key held down closes one layer, not all of them.
      if (!event.repeat) top.onEscape?.();
    },
    subscribe(listener: () => void): () => void {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}

const stack = createLayerStack();
if (typeof window !== 'undefined') window.addEventListener('keydown', stack.handleKey, { capture: true });

interface LayerOptions {
  level?: LayerLevel;
  open?: boolean;
  onEscape?: () => void;
}

/**
 * Makes a component a layer for as long as it is `open`, and gives the z-index to draw it at. Everything
 * that Escape may close registers here, also a field's list of suggestions or an edit in place; nobody
 * listens for the key elsewhere.
 */
export function useLayer({ level = 'front', open = true, onEscape }: LayerOptions): number {
  // The order is taken while drawing: a dialog inside a drawer draws after it, but mounts before it.
  const layer = useMemo(() => (open ? stack.create(level) : null), [open, level]);
  useLayoutEffect(() => {
    if (layer) layer.onEscape = onEscape;
  }, [layer, onEscape]);
  useLayoutEffect(() => (layer ? stack.add(layer) : undefined), [layer]);
  return useSyncExternalStore(stack.subscribe, () => (layer ? stack.zIndexOf(layer) : 0));
}
