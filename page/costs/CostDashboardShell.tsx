/*
 * Shows one of four cost panels below a sticky row of tabs and lets mouse and keyboard move
 * between them. A click or a key press ends in `choose`, which stores the new tab together with
 * the direction of the move. The render that follows mounts a fresh panel, because the panel is
 * keyed by its tab, and two layout effects then run before the browser paints: one moves the
 * indicator behind the tab, the other brings a scrolled panel back to its start.
 */
import clsx from 'clsx';
import { Boxes, Cloud, GitBranch, LayoutDashboard, type LucideIcon } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useLayoutEffect, useRef, useState } from 'react';

type TabId = 'summary' | 'cloudflare' | 'google' | 'github';

/**
 * The order here is the order on screen, the path of the arrow keys and the measure for forward
 * and backward.
 */
const dashboardTabs: readonly { id: TabId; label: string; icon: LucideIcon }[] = [
  { id: 'summary', label: 'サマリー', icon: LayoutDashboard },
  { id: 'cloudflare', label: 'Cloudflare', icon: Cloud },
  { id: 'google', label: 'Google', icon: Boxes },
  { id: 'github', label: 'GitHub', icon: GitBranch },
];
const LAST = dashboardTabs.length - 1;

const placeOf = (id: TabId) => dashboardTabs.findIndex((tab) => tab.id === id);
/**
 * `moveByKey` and `Indicator` look the buttons up in the whole document by these ids, so only one
 * shell may be mounted at a time.
 */
const tabElementId = (id: TabId) => `cost-tab-${id}`;
const panelElementId = (id: TabId) => `cost-panel-${id}`;

/** Where a key leads from a tab, around the ends; undefined for all other keys. */
const destinationOf = (key: string, from: number): number | undefined =>
  ({ ArrowRight: from === LAST ? 0 : from + 1, ArrowLeft: from === 0 ? LAST : from - 1, Home: 0, End: LAST })[key];

/**
 * A new id in `TabId` becomes a required prop here, but nothing forces a matching entry in
 * `dashboardTabs`.
 */
interface CostDashboardShellProps extends Record<TabId, ReactNode> {
  /**
   * A missing count leaves the badge out, while 0 is shown as a badge.
   */
  projectCounts?: Partial<Record<TabId, number>>;
}

/** The same month seen from four sides. Only the chosen one is there at any time. */
export function CostDashboardShell({ projectCounts = {}, ...contents }: CostDashboardShellProps) {
  // Both values share one state so that a panel never appears with the direction of an earlier
  // move.
  const [{ active, direction }, setView] = useState<{ active: TabId; direction: 'forward' | 'backward' }>({
    active: 'summary',
    direction: 'forward',
  });

  const tabs = useRef<HTMLDivElement>(null);
  const panel = useRef<HTMLDivElement>(null);
  // People who have scrolled down read the next panel from its beginning.
  useLayoutEffect(() => {
    // The panel's top lies above this edge only when it has slid under the sticky row.
    // `scroll-mt-16` on the panel then keeps room for the row when it is scrolled into view.
    const end = tabs.current?.getBoundingClientRect().bottom ?? 0;
    if (panel.current && panel.current.getBoundingClientRect().top < end) panel.current.scrollIntoView();
  }, [active]);

  function choose(id: TabId) {
    // Going from Google (2) to Cloudflare (1) is backward. Without the check, a click on the open
    // tab would turn the direction to backward, as its place is not greater than itself.
    if (id !== active) setView({ active: id, direction: placeOf(id) > placeOf(active) ? 'forward' : 'backward' });
  }

  function moveByKey(event: KeyboardEvent, from: number) {
    // Other keys fall through to index -1, which holds no tab, so they keep their normal effect.
    const target = dashboardTabs[destinationOf(event.key, from) ?? -1];
    if (!target) return;
    // The browser would otherwise also scroll for these keys.
    event.preventDefault();
    choose(target.id);
    // All four buttons stay mounted, so the target can take focus at once, even while its
    // `tabIndex` is still -1.
    document.getElementById(tabElementId(target.id))?.focus();
  }

  return (
    <>
      <div ref={tabs} className="sticky top-0 z-10 rounded-panel border border-line bg-surface p-1 shadow-control">
        <div role="tablist" aria-label="費用の表示軸" className="relative grid grid-cols-2 gap-1 sm:grid-cols-4">
          <Indicator active={active} />
          {dashboardTabs.map(({ id, label, icon: Icon }, index) => (
            <button
              key={id}
              type="button"
              role="tab"
              id={tabElementId(id)}
              aria-selected={id === active}
              aria-controls={panelElementId(id)}
              tabIndex={id === active ? 0 : -1}
              onClick={() => choose(id)}
              onKeyDown={(event) => moveByKey(event, index)}
              className={clsx(
                'relative flex h-9 cursor-pointer items-center justify-center gap-2 rounded-control text-sm font-semibold',
                id === active ? 'text-accent' : 'text-mute hover:text-ink',
              )}
            >
              <Icon className="size-4" aria-hidden />
              {label}
              {projectCounts[id] !== undefined && (
                <span className="min-w-5 rounded-full bg-hover px-1.5 text-xs tabular-nums">{projectCounts[id]}</span>
              )}
            </button>
          ))}
        </div>
      </div>
      <div
        key={active}
        ref={panel}
        role="tabpanel"
        id={panelElementId(active)}
        aria-labelledby={tabElementId(active)}
        data-direction={direction}
        className="cost-panel flex min-w-0 scroll-mt-16 flex-col gap-4"
      >
        {contents[active]}
      </div>
    </>
  );
}

/** Lies behind the chosen tab and slides to the next one. */
function Indicator({ active }: { active: TabId }) {
  const indicator = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const { current } = indicator;
    // Layout effects run after the DOM is in place, so the button is found even on the first
    // render.
    const tab = document.getElementById(tabElementId(active));
    if (!current || !tab) return;
    const follow = () => {
      // The offsets count from the tab list, the nearest positioned ancestor, where the indicator
      // also has its origin.
      const { offsetLeft, offsetTop, offsetWidth, offsetHeight } = tab;
      Object.assign(current.style, {
        transform: `translate(${offsetLeft}px, ${offsetTop}px)`,
        width: `${offsetWidth}px`,
        height: `${offsetHeight}px`,
      });
    };
    follow();
    // Tabs change size with the window, without any render here.
    const observer = new ResizeObserver(follow);
    observer.observe(tab);
    // A tab left behind would otherwise pull the indicator back on its next resize.
    return () => observer.disconnect();
  }, [active]);
  return (
    <div
      ref={indicator}
      aria-hidden
      className="absolute top-0 left-0 rounded-control bg-accent/12 transition-[transform,width,height] duration-320 ease-out"
    />
  );
}
