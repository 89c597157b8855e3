import type { ReactNode } from 'react';
import type { AppSettings } from '#shared/core/settings';
import { useBoardStore } from '../board';
import { type HistoryEntry, SyncStatus, UserAvatar } from '../shell';
import { NavHistoryControls } from './NavHistoryControls';
import { TeamSwitcher } from './TeamSwitcher';

interface HeaderProps {
  settings: AppSettings;
  onNavigate(entry: HistoryEntry): void;
  /** The buttons at the right end. */
  children?: ReactNode;
}

export function Header({ settings, onNavigate, children }: HeaderProps) {
  return (
    <header className="theme-chrome flex h-12 shrink-0 items-center gap-3 border-b border-line px-4">
      <p className="shrink-0 text-base font-bold select-none">
        tavin-<span className="bg-linear-to-r from-accent to-accent-strong bg-clip-text text-transparent">dev-ops</span>
      </p>
      <TeamSwitcher settings={settings} variant="topbar" />
      <NavHistoryControls onNavigate={onNavigate} />
      <div className="ml-auto flex min-w-0 items-center gap-2.5">
        <BoardSync />
        <span className="flex h-8 items-center gap-2 rounded-full border border-line bg-surface pr-1 pl-1 min-[1100px]:pr-3">
          <UserAvatar name={settings.userName} self className="size-6 text-xs" />
          <span className="max-w-32 truncate text-sm max-[1099px]:hidden">{settings.userName}</span>
        </span>
        {children}
      </div>
    </header>
  );
}

function BoardSync() {
  const syncStatus = useBoardStore((store) => store.syncStatus);
  const syncError = useBoardStore((store) => store.syncError);
  const lastSyncAt = useBoardStore((store) => store.lastSyncAt);
  return (
    <span className="flex h-8 items-center rounded-full border border-line bg-surface px-3">
      <SyncStatus syncStatus={syncStatus} syncError={syncError} lastSyncAt={lastSyncAt} />
    </span>
  );
}
