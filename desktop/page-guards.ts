import type { PageBridge } from './page-bridge';
import type { WindowColour } from './window-colour';

export interface PageSettings extends WindowColour {
  minWidth: number;
  minHeight: number;
}

/** The name of a pressed key with its modifiers, such as "Ctrl+Shift+I", as menus write it. */
export function keyName(event: KeyboardEvent): string {
  // On most keyboards the plus key needs Shift, on some it is read as "=".
  const key = event.key === '=' ? '+' : event.key.length === 1 ? event.key.toUpperCase() : event.key;
  const shift = event.shiftKey && key !== '+';
  const held = [event.ctrlKey && 'Ctrl', event.metaKey && 'Cmd', event.altKey && 'Alt', shift && 'Shift', key];
  return held.filter(Boolean).join('+');
}

/** Whether an event begins in something that people write in. */
export function isTextField(event: Event): boolean {
  const target = event.composedPath()[0];
  if (target instanceof HTMLInputElement) {
    return !/^(button|checkbox|color|file|image|radio|range|reset|submit)$/.test(target.type);
  }
  return target instanceof HTMLTextAreaElement || (target instanceof HTMLElement && target.isContentEditable);
}

/**
 * Runs in the page before any script of its own: keeps the console's page where it is, and keeps the browser's own
 * ways out of it. Listeners that must come before the page's own catch events on their way down; those that
 * leave the page the first word hear them on their way up.
 */
export function guardPage(
  bridge: PageBridge,
  settings: PageSettings,
  nameOf: typeof keyName,
  isWritten: typeof isTextField,
): void {
  const isOutside = (address: string) => !address.startsWith(`${location.origin}/`);
  const openOutside = (address: string) => {
    if (isOutside(address)) void bridge.request('desktop:openAddress', address);
  };

  navigation.addEventListener('navigate', (event) => {
    const { sameDocument, url } = event.destination;
    if (sameDocument || event.downloadRequest !== null || event.navigationType === 'reload') return;
    event.preventDefault();
    openOutside(url);
  });

  // New windows. A link that wants one is followed in this window instead, where the listener above meets it
  // unless the page has taken the click for itself.
  window.open = (address = '') => {
    openOutside(new URL(address, document.baseURI).href);
    return null;
  };
  const followLink = (event: MouseEvent) => {
    const isLink = (target: EventTarget): target is HTMLAnchorElement =>
      target instanceof HTMLAnchorElement && target.hasAttribute('href');
    const link = event.composedPath().find(isLink);
    if (!link || event.button > 1) return;
    if (event.button === 1 || event.ctrlKey || event.metaKey || event.shiftKey) {
      event.preventDefault();
      event.stopImmediatePropagation();
      openOutside(link.href);
    } else if (link.target) {
      const { target } = link;
      link.target = '_self';
      setTimeout(() => {
        link.target = target;
      });
    }
  };
  addEventListener('click', followLink, { capture: true });
  addEventListener('auxclick', followLink, { capture: true });

  // What is dropped on the page, and nobody in it wants, would open in the browser.
  const refuseDrop = (event: DragEvent) => {
    const drag = event.dataTransfer;
    if (event.defaultPrevented || !drag || (isWritten(event) && !drag.types.includes('Files'))) return;
    event.preventDefault();
    drag.dropEffect = 'none';
  };
  addEventListener('dragover', refuseDrop);
  addEventListener('drop', refuseDrop);

  // Each of these opens a window or dialog of the browser, or leaves the page.
  const isMac = navigator.platform.startsWith('Mac');
  const main = isMac ? 'Cmd' : 'Ctrl';
  const browserKeys = new Set([
    ...['N', 'T', 'U', 'J', 'H', 'P', 'S', 'O', 'D'].map((key) => `${main}+${key}`),
    ...['N', 'T', 'I', 'J', 'C', 'O', 'B', 'W', 'P', 'Delete'].map((key) => `${main}+Shift+${key}`),
    ...(isMac ? ['Cmd+Alt+I', 'Cmd+Alt+J', 'Cmd+Alt+U'] : ['Alt+ArrowLeft', 'Alt+ArrowRight', 'Alt+Home']),
    ...['F1', 'F7', 'F12', 'Shift+Escape'],
    ...['BrowserBack', 'BrowserForward', 'BrowserHome', 'BrowserSearch', 'BrowserFavorites'],
  ]);
  addEventListener(
    'keydown',
    (event) => {
      if (browserKeys.has(nameOf(event))) event.preventDefault();
    },
    { capture: true },
  );

  const command = (name: 'back' | 'forward') => void bridge.request('desktop:command', name);
  addEventListener(
    'mouseup',
    (event) => {
      if (event.button !== 3 && event.button !== 4) return;
      event.preventDefault();
      command(event.button === 3 ? 'back' : 'forward');
    },
    { capture: true },
  );

  // A swipe is one horizontal movement of the fingers over something that cannot scroll that way.
  const swipeLength = 250;
  const swipePauseMs = 200;
  let travelled = 0;
  let isSwipe = false;
  let lastWheel = 0;
  const scrollsSideways = (target: EventTarget) =>
    target instanceof Element &&
    target.scrollWidth > target.clientWidth &&
    /auto|scroll/.test(getComputedStyle(target).overflowX);
  addEventListener(
    'wheel',
    (event) => {
      if (event.timeStamp - lastWheel > swipePauseMs) {
        travelled = 0;
        isSwipe = !event.composedPath().some(scrollsSideways);
      }
      lastWheel = event.timeStamp;
      isSwipe &&= !event.shiftKey && !event.ctrlKey && Math.abs(event.deltaX) >= Math.abs(event.deltaY);
      travelled += event.deltaX;
      if (!isSwipe || Math.abs(travelled) < swipeLength) return;
      isSwipe = false;
      command(travelled < 0 ? 'back' : 'forward');
    },
    { capture: true, passive: true },
  );

  // The system knows no smallest size of this window: one that is drawn smaller grows back.
  addEventListener('resize', () => {
    if (outerWidth < settings.minWidth || outerHeight < settings.minHeight) void bridge.request('desktop:tooSmall');
  });
}
