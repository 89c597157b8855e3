/*
 * Holds the application menu and carries out what is chosen from it. `menu.set` stores the name
 * and sections and sends a drawable form to the open windows, while a page can also ask for that
 * form itself. A choice comes back as a section and item position, which is looked up in the same
 * stored sections. An item either brings its own `run` or names a role, whose key and action come
 * from one table.
 */
import { execFile } from 'node:child_process';
import { app } from './app';
import type { ApplicationMenu, MenuItem, MenuRole, MenuSection } from './desktop';
import { type LayerAnswers, type OpenWindow, openWindows } from './open-windows';
import { showMessage } from './page-dialog';
import type { DrawnItem, DrawnSection } from './page-menu';
import { zoomPage } from './zoom';

const isMac = process.platform === 'darwin';
const main = isMac ? 'Cmd' : 'Ctrl';

interface Behaviour {
  key?: string;
  isBrowserKey?: boolean;
  /** Absent where the system has nothing of the kind. */
  run?: (window: OpenWindow) => unknown;
}

/** Text editing as the browser does it, in the field that has the focus. */
const edit = (command: string, key: string): Behaviour => ({
  key,
  isBrowserKey: true,
  // The event names no key, so the editing command alone decides what happens.
  run: ({ page }) => page.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [command] }),
});

type WindowState = 'minimized' | 'maximized' | 'fullscreen';

/** Goes into a state, or back out of it. The browser knows the way from one state to another only through "normal". */
async function toggle({ browser, pageId }: OpenWindow, windowState: WindowState): Promise<void> {
  const { windowId, bounds } = await browser.send('Browser.getWindowForTarget', { targetId: pageId });
  // Both checks use the state read at the start. From maximized to fullscreen, the window goes to
  // normal and then to fullscreen; if it is already fullscreen, only the first step runs and it
  // ends up normal.
  if (bounds.windowState !== 'normal') {
    await browser.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'normal' } });
  }
  if (bounds.windowState !== windowState) {
    await browser.send('Browser.setWindowBounds', { windowId, bounds: { windowState } });
  }
}

async function toggleDevTools({ browser, pageId }: OpenWindow): Promise<void> {
  // The empty filter entry matches targets of every type, so that the developer tools can be found
  // by their address.
  const { targetInfos } = await browser.send('Target.getTargets', { filter: [{}] });
  const open = targetInfos.find(({ url }) => url.startsWith('devtools://'));
  if (open) await browser.send('Target.closeTarget', { targetId: open.targetId });
  else await browser.send('Target.openDevTools', { targetId: pageId });
}

/** Asks macOS to show or hide the programs that `which` names. */
const setVisible = (which: string, visible: boolean) => () =>
  execFile('osascript', ['-e', `tell application "System Events" to set visible of ${which} to ${visible}`]);

const minimize = (window: OpenWindow) => toggle(window, 'minimized');
const focus = (window: OpenWindow) => window.focus();

/**
 * The type demands an entry for each role. One without `run` is drawn as disabled, and choosing it
 * does nothing. `applicationName` is declared further down, which works because `about` reads it
 * only when chosen, and so shows the latest name.
 */
const behaviours: Record<MenuRole, Behaviour> = {
  about: { run: (window) => showMessage(window, applicationName, `バージョン ${app.version}`) },
  hide: { key: isMac ? 'Cmd+H' : undefined, isBrowserKey: true, run: minimize },
  hideOthers: {
    key: isMac ? 'Cmd+Alt+H' : undefined,
    isBrowserKey: true,
    run: isMac ? setVisible('every process whose frontmost is false', false) : undefined,
  },
  unhide: { run: isMac ? setVisible('every process', true) : focus },
  quit: { key: `${main}+Q`, run: () => app.quit() },
  undo: edit('undo', `${main}+Z`),
  redo: edit('redo', `${main}+Shift+Z`),
  cut: edit('cut', `${main}+X`),
  copy: edit('copy', `${main}+C`),
  paste: edit('paste', `${main}+V`),
  selectAll: edit('selectAll', `${main}+A`),
  reload: { key: `${main}+R`, run: ({ page }) => page.send('Page.reload') },
  toggleDevTools: { key: isMac ? 'Cmd+Alt+I' : 'Ctrl+Shift+I', run: toggleDevTools },
  resetZoom: { key: `${main}+0`, isBrowserKey: true, run: (window) => zoomPage(window, 0) },
  zoomIn: { key: `${main}++`, isBrowserKey: true, run: (window) => zoomPage(window, 1) },
  zoomOut: { key: `${main}+-`, isBrowserKey: true, run: (window) => zoomPage(window, -1) },
  togglefullscreen: { key: isMac ? 'Ctrl+Cmd+F' : 'F11', run: (window) => toggle(window, 'fullscreen') },
  minimize: { key: `${main}+M`, run: minimize },
  zoom: { run: (window) => toggle(window, 'maximized') },
  close: { key: `${main}+W`, run: (window) => window.close() },
  front: { run: focus },
};

let applicationName = app.name;
let sections: MenuSection[] = [];

function drawnItem(item: MenuItem): DrawnItem | null {
  // A separator keeps its place as null, because the page answers with positions. In copy,
  // separator, paste, the last item must stay at index 2, or the choice would reach the wrong
  // item.
  if (item === 'separator') return null;
  if ('run' in item) return { label: item.label };
  const { key, isBrowserKey, run } = behaviours[item.role];
  return { label: item.label, key, isBrowserKey, isDisabled: !run };
}

/**
 * Built afresh from the stored sections on each call. A section counts as the editing one when it
 * holds the `selectAll` role, whatever its label says.
 */
const drawn = (): DrawnSection[] =>
  sections.map(({ label, items }) => ({
    label,
    items: items.map(drawnItem),
    isEditing: items.some((item) => typeof item === 'object' && 'role' in item && item.role === 'selectAll'),
  }));

/** What the drawn menu asks: its contents, and to do what has been chosen. */
export const menuAnswers: LayerAnswers = {
  'desktop:menu': drawn,
  'desktop:choose': async ([section, index]: [number, number], window) => {
    // The position comes from the page and may belong to a menu that has since been replaced, so
    // one that no longer exists is ignored.
    const item = sections[section]?.items[index];
    if (!item || item === 'separator') return;
    // An item's own `run` gets no window, whereas a role acts on the window in which it was
    // chosen.
    await ('run' in item ? item.run() : behaviours[item.role].run?.(window));
  },
};

export const menu: ApplicationMenu = {
  set(name, given) {
    applicationName = name;
    // The sections must be stored before `drawn` reads them. Windows opened later are not reached
    // by this loop and have to ask over `desktop:menu`.
    sections = given;
    for (const window of openWindows) window.send('desktop:menu', drawn());
  },
};
