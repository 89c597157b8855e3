import type { ReactNode } from 'react';
import type { AppSettings } from '#shared/core/settings';
import { detailPanelsSummary, SIDEBAR_WIDTH, useBoardStore, usePanelLayoutStore } from '../board';
import { WorkflowToggle } from '../operations';
import { type HistoryEntry, SyncStatus, UserAvatar, useWindowWidth } from '../shell';
import { NavHistoryControls } from './NavHistoryControls';
import { TeamSwitcher } from './TeamSwitcher';

/** What the project, its switch, the history and the buttons need beside each other. */
const LEAST_WIDTH = 680;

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
      <WorkflowToggle teamName={settings.teamName} actor={settings.userName} />
      <NavHistoryControls onNavigate={onNavigate} />
      {/* In a narrow header the line breaks, and only its end, with the buttons, is in sight. */}
      <div
        style={{ marginRight: useCoveredWidth() }}
        className="flex h-8 min-w-0 flex-1 flex-wrap content-end items-center justify-end gap-2.5 overflow-clip [overflow-clip-margin:8px]"
      >
        <BoardSync />
        <span className="flex h-8 items-center gap-2 rounded-full border border-line bg-surface pr-1 pl-1 min-[1100px]:pr-3">
          <UserAvatar name={settings.userName} self size={24} />
          <span className="max-w-32 truncate text-sm max-[1099px]:hidden">{settings.userName}</span>
        </span>
        <div className="flex items-center gap-2.5">{children}</div>
      </div>
    </header>
  );
}

/** Open tickets lie over the end of the header. People write new ones while they read those, so it makes way. */
function useCoveredWidth(): number {
  const covered = detailPanelsSummary(usePanelLayoutStore((store) => store.detailPanels))?.totalWidth ?? 0;
  return useWindowWidth() - SIDEBAR_WIDTH - covered < LEAST_WIDTH ? 0 : covered;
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
