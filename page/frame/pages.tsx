import {
  Activity,
  CircleDollarSign,
  DatabaseZap,
  FlaskConical,
  House,
  LayoutGrid,
  type LucideIcon,
  MessageCircleQuestionMark,
  NotebookPen,
  Rocket,
  Settings,
  Siren,
  UserRoundCog,
  UsersRound,
  Workflow,
} from 'lucide-react';
import type { ReactNode } from 'react';
import type { BoardIssue, BoardSnapshot, TeamInfo } from '#shared/board/board';
import type { AppSettings } from '#shared/core/settings';
import { Board } from '../board';
import { CostPage } from '../costs';
import { DetailPanel } from '../detail';
import { FlowPage } from '../flow';
import { IncidentPage, MonitorPage } from '../incidents';
import { MaintenancePage } from '../maintenance';
import { MeetingImportPage } from '../meetings';
import { DashboardPage, DeployPage } from '../operations';
import { SettingsPage, TeamSettingsPage, UserManagementPage } from '../settings';
import type { PageId } from '../shell';
import { TestPage } from '../tests';
import { QAPage } from '../voice';

/** What the main layout gives the page that it shows. */
export interface Frame {
  settings: AppSettings;
  openPage(id: PageId): void;
  /** Shows the ticket on the board. */
  openIssue(issue: BoardIssue): void;
  /** Shows a page of another project, which becomes the chosen one. */
  openProjectPage(project: TeamInfo, id: PageId): void;
}

interface PageRow {
  id: PageId;
  /** Under the icon in the sidebar. */
  label: string;
  /** In the navigation history, when it differs from the label. */
  title?: string;
  icon: LucideIcon;
}

/**
 * A page either stands on the project's board, and waits for it, or needs nothing but the frame. One that has
 * nothing to say without the ticket server gives way when not even the board can be read.
 */
export type PageEntry = PageRow &
  (
    | { onBoard: true; render(frame: Frame, snapshot: BoardSnapshot): ReactNode }
    | { onBoard?: false; needsServer?: boolean; render(frame: Frame): ReactNode }
  );

/** The pages that exist, in the sidebar's order. The console opens on the first. */
export const PAGES: readonly PageEntry[] = [
  {
    id: 'dashboard',
    label: 'ホーム',
    icon: House,
    needsServer: true,
    render: ({ settings, openPage, openProjectPage }) => (
      <DashboardPage
        settings={settings}
        onOpenSettings={() => openPage('settings')}
        onOpenCost={() => openPage('cost')}
        onOpenProjectPage={openProjectPage}
      />
    ),
  },
  {
    id: 'board',
    label: 'ボード',
    icon: LayoutGrid,
    onBoard: true,
    render: (_, snapshot) => <Board snapshot={snapshot} DetailPanel={DetailPanel} />,
  },
  {
    id: 'flow',
    label: 'フロー',
    icon: Workflow,
    onBoard: true,
    render: ({ settings, openPage, openIssue }, snapshot) => (
      <FlowPage
        snapshot={snapshot}
        settings={settings}
        onOpenTestCenter={() => openPage('test')}
        onOpenIssue={openIssue}
      />
    ),
  },
  {
    id: 'qa',
    label: '質問',
    icon: MessageCircleQuestionMark,
    render: ({ settings, openPage }) => <QAPage settings={settings} onOpenSettings={() => openPage('settings')} />,
  },
  {
    id: 'test',
    label: 'テスト',
    icon: FlaskConical,
    render: ({ settings, openPage }) => <TestPage settings={settings} onOpenSettings={() => openPage('settings')} />,
  },
  {
    id: 'deploy',
    label: 'デプロイ',
    icon: Rocket,
    render: ({ settings }) => <DeployPage teamName={settings.teamName} />,
  },
  {
    id: 'incident',
    label: '障害対応',
    icon: Siren,
    render: ({ settings, openPage }) => (
      <IncidentPage settings={settings} onOpenSettings={() => openPage('settings')} />
    ),
  },
  {
    id: 'monitor',
    label: '監視',
    icon: Activity,
    render: ({ settings, openPage }) => (
      <MonitorPage teamName={settings.teamName} onOpenIncident={() => openPage('incident')} />
    ),
  },
  {
    id: 'maintenance',
    label: 'データ保守',
    icon: DatabaseZap,
    render: ({ settings }) => <MaintenancePage settings={settings} />,
  },
  {
    id: 'meeting',
    label: '会議起票',
    icon: NotebookPen,
    render: ({ settings }) => <MeetingImportPage teamName={settings.teamName} />,
  },
  {
    id: 'team',
    label: 'チーム',
    title: 'チーム設定',
    icon: UsersRound,
    render: ({ settings }) => <TeamSettingsPage key={settings.teamName} settings={settings} />,
  },
  { id: 'users', label: 'ユーザー管理', icon: UserRoundCog, render: () => <UserManagementPage /> },
  { id: 'settings', label: '設定', icon: Settings, render: ({ settings }) => <SettingsPage settings={settings} /> },
  { id: 'cost', label: '費用', icon: CircleDollarSign, render: ({ settings }) => <CostPage settings={settings} /> },
];

export const pageEntry = (id: PageId): PageEntry | undefined => PAGES.find((page) => page.id === id);
