import type { PageBridge } from './page-bridge';
import type { isTextField, keyName } from './page-guards';

export interface DrawnItem {
  label: string;
  /** The item's shortcut, as `keyName` names it. */
  key?: string;
  /** Keys that the browser obeys by itself are only shown. */
  isBrowserKey?: boolean;
  isDisabled?: boolean;
}

export interface DrawnSection {
  label: string;
  /** Null stands for a line between two groups. */
  items: (DrawnItem | null)[];
  /** Whether it edits text: then text fields offer it too, in place of the browser's own menu. */
  isEditing: boolean;
}

/**
 * Draws the application menu above the page, and listens for its shortcuts. The window has no menu bar that we could
 * fill, so Alt or F10 opens this one, as in other programs that hide theirs. It never takes the focus: what the page
 * has open stays open, and the editing items work on the field that the user is in.
 */
export function drawMenu(bridge: PageBridge, nameOf: typeof keyName, isWritten: typeof isTextField): void {
  const style = new CSSStyleSheet();
  style.replaceSync(`
    :host {
      all: initial; position: fixed; inset: 0; width: auto; height: auto; color-scheme: inherit;
      --menu-surface: var(--surface-raised, Canvas); --menu-text: var(--text, CanvasText);
      --menu-border: var(--border, GrayText); --menu-accent: var(--accent, Highlight);
      color: var(--menu-text); font: 13px/1.5 var(--font-sans, system-ui); cursor: default; user-select: none;
    }
    .bar { display: flex; gap: 2px; padding: 4px 8px; background: var(--menu-surface);
      border-bottom: 1px solid var(--menu-border); }
    .section { position: relative; }
    .heading, .item { border-radius: 6px; padding: 4px 10px; white-space: nowrap; }
    .list { position: absolute; min-width: 220px; padding: 4px; background: var(--menu-surface); border: 1px solid var(--menu-border); border-radius: 8px;
      box-shadow: 0 8px 24px rgb(0 0 0 / 0.2); }
    .section .list { top: calc(100% + 4px); left: 0; }
    .item { display: flex; justify-content: space-between; gap: 32px; }
    .key { opacity: 0.65; }
    .line { height: 1px; margin: 4px 6px; background: var(--menu-border); }
    .disabled { opacity: 0.45; }
    .active { background: color-mix(in srgb, var(--menu-accent) 22%, transparent); }
  `);

  let sections: DrawnSection[] = [];
  const take = (given: unknown) => {
    sections = given as DrawnSection[];
  };
  void bridge.request('desktop:menu').then(take);
  bridge.listen('desktop:menu', take);

  const host = document.createElement('div');
  host.popover = 'manual';
  const root = host.attachShadow({ mode: 'open' });
  root.adoptedStyleSheets = [style];
  /** The open section and its active item; -1 where there is none. */
  let section = -1;
  let item = -1;
  const isOpen = () => section !== -1;
  /** Where the open section stands alone, without the bar. */
  let point: { x: number; y: number } | null = null;

  const add = (parent: ParentNode, classes: string, text = '') => {
    const element = document.createElement('div');
    element.className = classes;
    element.textContent = text;
    parent.append(element);
    return element;
  };

  const drawList = (parent: ParentNode, at: number) => {
    const list = add(parent, 'list');
    list.role = 'menu';
    sections[at]?.items.forEach((entry, index) => {
      if (!entry) {
        add(list, 'line');
        return;
      }
      const state = `${entry.isDisabled ? ' disabled' : ''}${index === item ? ' active' : ''}`;
      const row = add(list, `item${state}`, entry.label);
      row.role = 'menuitem';
      add(row, 'key', entry.key);
      row.onpointermove = () => index !== item && show(at, index);
      row.onclick = () => choose(at, index);
    });
    return list;
  };

  const draw = () => {
    root.replaceChildren();
    if (point) {
      const { style, offsetWidth, offsetHeight } = drawList(root, section);
      style.left = `${Math.max(0, Math.min(point.x, innerWidth - offsetWidth))}px`;
      style.top = `${Math.max(0, Math.min(point.y, innerHeight - offsetHeight))}px`;
      return;
    }
    const bar = add(root, 'bar');
    bar.role = 'menubar';
    sections.forEach(({ label }, at) => {
      const place = add(bar, 'section');
      const heading = add(place, at === section ? 'heading active' : 'heading', label);
      heading.role = 'menuitem';
      heading.onpointermove = () => at !== section && show(at);
      if (at === section) drawList(place, at);
    });
  };

  const show = (nextSection: number, nextItem = -1) => {
    section = nextSection;
    item = nextItem;
    if (!host.isConnected) {
      document.documentElement.append(host);
      host.showPopover();
    }
    draw();
  };
  const close = () => {
    section = -1;
    point = null;
    host.remove();
  };
  const choose = (at: number, index: number) => {
    if (!sections[at]?.items[index] || sections[at].items[index].isDisabled) return;
    close();
    void bridge.request('desktop:choose', [at, index]);
  };
  /** The next item in a direction that can be chosen. */
  const step = (direction: number) => {
    const items = sections[section]?.items ?? [];
    let next = item === -1 && direction === -1 ? items.length : item;
    do next += direction;
    while (items[next] === null || items[next]?.isDisabled);
    if (items[next]) show(section, next);
  };

  const keys: Record<string, () => void> = {
    ArrowLeft: () => !point && show((section + sections.length - 1) % sections.length),
    ArrowRight: () => !point && show((section + 1) % sections.length),
    ArrowDown: () => step(1),
    ArrowUp: () => step(-1),
    Enter: () => choose(section, item),
    ' ': () => choose(section, item),
    Escape: close,
  };

  // The page neither loses its focus to the menu nor hears what happens in it.
  host.addEventListener('pointerdown', (event) => {
    event.stopPropagation();
    if (event.composedPath()[0] === host) close();
  });
  host.addEventListener('mousedown', (event) => event.preventDefault());
  addEventListener('blur', () => isOpen() && close());

  // The browser's own menu would offer inspection, translation and the like.
  addEventListener('contextmenu', (event) => {
    if (event.defaultPrevented) return;
    event.preventDefault();
    const editing = sections.findIndex(({ isEditing }) => isEditing);
    if (editing === -1 || !isWritten(event)) return;
    point = event;
    show(editing);
  });

  const isMac = navigator.platform.startsWith('Mac');
  let isAltAlone = false;
  const takeKey = (event: KeyboardEvent) => {
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  addEventListener(
    'keydown',
    (event) => {
      // A dialog of the desktop layer lies above the page: its keys are none of the page's.
      if (event.target instanceof Element && event.target.closest('[data-desktop]')) {
        event.stopImmediatePropagation();
        return;
      }
      if (event.isComposing) return;
      isAltAlone = event.key === 'Alt' && !event.repeat && !isMac;
      if (event.key === 'F10' && sections.length > 0) {
        takeKey(event);
        if (isOpen()) close();
        else show(0);
      } else if (isOpen()) {
        takeKey(event);
        keys[event.key]?.();
      } else {
        const name = nameOf(event);
        sections.forEach(({ items }, at) => {
          const index = items.findIndex((entry) => entry?.key === name && !entry.isBrowserKey);
          if (index === -1) return;
          takeKey(event);
          choose(at, index);
        });
      }
    },
    { capture: true },
  );
  addEventListener(
    'keyup',
    (event) => {
      if (event.key !== 'Alt' || !isAltAlone || sections.length === 0) return;
      takeKey(event);
      if (isOpen()) close();
      else show(0);
    },
    { capture: true },
  );
  addEventListener('pointerdown', () => (isAltAlone = false), { capture: true });
}
