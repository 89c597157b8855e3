/*
 * Draws the navigation column: the project switcher on top, the page entries in a scrolling middle
 * and the app icon with update notices at the foot. The parent owns the current page and hears of
 * clicks through `onSelect`. The users entry depends on a permission that is polled for the chosen
 * project, while the update notices follow the shared update status.
 */
import clsx from 'clsx';
import { ArrowUp } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { AppSettings } from '#shared/core/settings';
import { createLatest } from '#shared/lib/async';
import appIcon from '../../assets/icon-64.png';
import { Popover, Tooltip } from '../kit';
import { isUpdatePending, type PageId, updateVersion, useUpdateStatus } from '../shell';
import { AboutPopover } from './AboutPopover';
import { BusyDot } from './BusyDot';
import { PAGES, type PageEntry } from './pages';
import { TeamSwitcher } from './TeamSwitcher';

/**
 * One minute between two checks; returning to the window asks at once, without waiting for the
 * timer.
 */
const ACCESS_CHECK_MS = 60_000;

/** Whether the login may manage users of the chosen project. Asked again and again: rights change elsewhere. */
function useCanManageUsers(teamName: string): boolean {
  // Starts as not allowed, so the users entry stays hidden until the server has confirmed the
  // right.
  const [allowed, setAllowed] = useState(false);
  useEffect(() => {
    const latest = createLatest();
    const check = async () => {
      // The timer, the focus event and the first call can overlap. Each check takes its own marker
      // before the request and consults it after the wait, so that a slow early reply does not
      // overwrite a newer one.
      const isLatest = latest.begin();
      // A rejected call becomes null, which the next line reads as not allowed. Losing the
      // connection therefore hides the entry until a later check succeeds.
      const reply = await quillmark.getUserManagementAccess().catch(() => null);
      if (isLatest()) setAllowed(reply?.ok === true && reply.data.allowed);
    };
    check();
    const timer = setInterval(check, ACCESS_CHECK_MS);
    window.addEventListener('focus', check);
    // Leaving out any of these would let the effect of the former project go on: the invalidation
    // covers a request still under way, the other two stop new ones.
    return () => {
      latest.invalidate();
      clearInterval(timer);
      // Needs the very same function that was registered, which is why `check` is created once per
      // effect run.
      window.removeEventListener('focus', check);
    };
  }, [teamName]);
  return allowed;
}

interface SidebarProps {
  page: PageId;
  onSelect(page: PageId): void;
  settings: AppSettings;
}

export function Sidebar({ page, onSelect, settings }: SidebarProps) {
  const canManageUsers = useCanManageUsers(settings.teamName);
  // Only the menu is filtered here. `page` is not touched, so if the users page is open when the
  // right is lost, no entry is marked as current.
  const shown = PAGES.filter((entry) => entry.id !== 'users' || canManageUsers);
  return (
    <nav
      aria-label="メインメニュー"
      className="theme-chrome relative flex w-21 shrink-0 flex-col items-center border-r border-line pt-4 pb-3"
    >
      <div
        aria-hidden
        className="pointer-events-none absolute inset-x-0 top-0 h-32 bg-radial-[at_50%_0%] from-glow to-transparent to-70%"
      />
      <TeamSwitcher settings={settings} />
      <div aria-hidden className="mt-3 h-px w-8 bg-line" />
      <p aria-hidden className="mt-2 font-mono text-[9px] tracking-widest text-mute uppercase">
        Navigate
      </p>
      <div className="mt-2 flex min-h-0 w-full flex-1 flex-col gap-1 overflow-y-auto overscroll-contain px-1 scrollbar-none [@media(height<=900px)]:gap-0.5">
        {shown.map((entry) => (
          <SidebarEntry key={entry.id} entry={entry} current={entry.id === page} onSelect={() => onSelect(entry.id)} />
        ))}
      </div>
      <SidebarFoot />
    </nav>
  );
}

interface SidebarEntryProps {
  entry: PageEntry;
  current: boolean;
  onSelect(): void;
}

function SidebarEntry({ entry: { id, label, icon: Icon }, current, onSelect }: SidebarEntryProps) {
  const button = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    // Brings the current entry into view when the page was changed from somewhere else, such as
    // the status bar. With 'nearest' an entry already fully visible does not move.
    if (current) button.current?.scrollIntoView({ block: 'nearest' });
  }, [current]);
  return (
    <button
      ref={button}
      type="button"
      aria-current={current ? 'page' : undefined}
      onClick={onSelect}
      className={clsx(
        'relative flex w-full shrink-0 cursor-pointer flex-col items-center gap-1 rounded-xl py-2 text-xs whitespace-nowrap [@media(height<=900px)]:gap-0 [@media(height<=900px)]:py-1',
        current ? 'bg-surface font-semibold text-accent' : 'text-mute hover:bg-hover hover:text-ink',
      )}
    >
      {current && <span aria-hidden className="absolute top-2 left-0 h-5 w-0.75 rounded-full bg-accent" />}
      <Icon
        aria-hidden
        className={clsx('size-5', current && 'animate-page-icon')}
        strokeWidth={current ? 2.25 : 1.75}
      />
      {label}
      <BusyDot page={id} />
    </button>
  );
}

/**
 * The update pill and the app icon share `aboutOpen`: both open the same popover, which is
 * anchored to the icon. The pill and the small dot appear only while an update is pending.
 */
function SidebarFoot() {
  const status = useUpdateStatus();
  const [aboutOpen, setAboutOpen] = useState(false);
  const pending = isUpdatePending(status);
  // Can be missing while an update is pending; the pill then shows a general word for a new
  // version instead of a number.
  const version = updateVersion(status);
  return (
    <div className="mt-2 flex flex-col items-center gap-2">
      {pending && (
        <Tooltip
          side="right"
          text={
            status.state === 'downloaded'
              ? '新しいバージョンの準備ができました。クリックして更新'
              : '新しいバージョンをダウンロード中です'
          }
        >
          <button
            type="button"
            onClick={() => setAboutOpen(true)}
            className="flex h-7 cursor-pointer items-center gap-1 rounded-full bg-accent px-2 text-xs font-semibold text-on-accent"
          >
            <ArrowUp className="size-3" aria-hidden />
            {version ? `v${version}` : '新版'}
          </button>
        </Tooltip>
      )}
      <Popover
        label="バージョン情報"
        side="right"
        align="end"
        open={aboutOpen}
        onOpenChange={setAboutOpen}
        className="w-80 [scrollbar-gutter:auto]"
        trigger={
          <button
            type="button"
            title="バージョン情報"
            className="relative cursor-pointer rounded-xl transition-transform hover:scale-105"
          >
            <img src={appIcon} alt="tavin-dev-ops" className="size-9" draggable={false} />
            {pending && <span className="absolute -top-0.5 -right-0.5 size-2.5 animate-pulse rounded-full bg-accent" />}
          </button>
        }
      >
        <AboutPopover />
      </Popover>
    </div>
  );
}
