/*
 * Keeps the console to one window and leaves the building of it to openWindow. A call to open
 * takes the place, waits for the previous browser's farewell and then lists the window. Once that
 * window has closed, forget unlists it, frees the place and sends allWindowsClosed.
 */
import { headless } from './browser';
import type { Window, WindowOptions, Windows } from './desktop';
import { menuAnswers } from './menu';
import { type LayerAnswers, type OpenWindow, openWindows } from './open-windows';
import { allWindowsClosed, ending } from './signals';
import { openWindow, prepareWindow } from './window';

/** The console has one window; it is taken from the moment somebody asks for it. */
let isTaken = false;
/** Resolves when the browser of the last window has stored its data, which the next one needs. */
let farewell: Promise<void> = Promise.resolve();

/** What the guards of the page report. */
const guardAnswers = ({ minWidth, minHeight, onCommand, onOpenAddress }: WindowOptions): LayerAnswers => ({
  'desktop:command': (command: 'back' | 'forward', window) => onCommand(command, window),
  'desktop:openAddress': (address: string, window) => onOpenAddress(address, window),
  'desktop:tooSmall': async (_, { browser, pageId }) => {
    const { windowId, bounds } = await browser.send('Browser.getWindowForTarget', { targetId: pageId });
    // A maximized, minimized or full-screen window is left alone.
    if (bounds.windowState !== 'normal') return;
    // Only the side that is too small grows: with a minimum of 800 by 600, a window of 700 by 650
    // becomes 800 by 650.
    const width = Math.max(bounds.width ?? 0, minWidth);
    const height = Math.max(bounds.height ?? 0, minHeight);
    await browser.send('Browser.setWindowBounds', { windowId, bounds: { width, height } });
  },
});

async function open(options: WindowOptions): Promise<Window> {
  if (isTaken) throw new Error('The console has one window at a time');
  // Set before the first await, so that two calls at once cannot both pass the check.
  isTaken = true;
  try {
    await farewell;
    const answers = { ...menuAnswers, ...guardAnswers(options) };
    const { window, closed } = await openWindow(options, answers);
    openWindows.push(window);
    void closed.then(() => forget(window));
    return window;
  } catch (error) {
    isTaken = false;
    throw error;
  }
}

function forget(window: OpenWindow): void {
  openWindows.splice(openWindows.indexOf(window), 1);
  isTaken = false;
  // Replaced in the same synchronous run that frees the place, so the next open waits for this
  // browser.
  farewell = window.close();
  void allWindowsClosed.send();
}

ending.on(async () => {
  await Promise.all(openWindows.map((window) => window.close()));
  await farewell;
});

export const windows: Windows = {
  headless,
  all: () => [...openWindows],
  prepare: prepareWindow,
  open,
};
