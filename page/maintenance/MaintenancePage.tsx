import clsx from 'clsx';
import { ArrowLeft, DatabaseZap, History, RefreshCw } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { cloudflareQaProjectKeyFor } from '#shared/core/registry';
import type { AppSettings } from '#shared/core/settings';
import type { DataMaintenanceEnvironment } from '#shared/maintenance/environments';
import { Button, Fields, IconButton, Notice, Page, PageHeading } from '../kit';
import { MaintenanceHistoryDrawer } from './MaintenanceHistoryDrawer';
import { MaintenanceTargetSelector } from './MaintenanceTargetSelector';
import { useDataMaintenanceStore } from './maintenanceStore';
import { useRecordTicket } from './recordTicket';
import { useReports } from './reports';
import { useRequestWorkspace } from './requestWorkspace';
import { WorkSteps } from './WorkSteps';
import type { Workspace } from './workspace';

/** Changes the real data of a project: always with a preview first, and a way back. */
export function MaintenancePage({ settings }: { settings: AppSettings }) {
  const { view, busy, assistant, requestsStatus, setView, loadTargets, loadRequests } = useDataMaintenanceStore();
  const teamName = view.teamName ?? settings.teamName;
  const projectKey = cloudflareQaProjectKeyFor(teamName);
  const [isHistoryOpen, setIsHistoryOpen] = useState(false);
  const page = useRef<HTMLElement>(null);
  const { reports, toasts } = useReports();
  const { drawer, openTicketFor } = useRecordTicket(teamName, reports.fail);

  // From the first visit on the page stays with its project, whichever the rest of the console shows.
  useEffect(() => {
    if (view.teamName === null) setView({ teamName: settings.teamName });
  }, [view.teamName, settings.teamName, setView]);

  const locked = busy !== null || assistant.busy;
  const workspace = useRequestWorkspace({
    teamName,
    projectKey,
    environment: view.environment,
    locked,
    reports,
    openTicketFor,
    onCreated: () => page.current?.scrollTo(0, 0),
  });

  function changeTarget(chosenTeam: string, environment: DataMaintenanceEnvironment | null) {
    if (locked) return;
    const isSame = chosenTeam === teamName && environment === view.environment;
    setView({ teamName: chosenTeam, environment, ...(!isSame && { selectedId: null }) });
  }

  const isLoading = requestsStatus === 'loading';
  return (
    <Page ref={page} aria-label="データ保守">
      <PageHeading
        eyebrow="Data maintenance"
        icon={<DatabaseZap />}
        title="データ保守"
        actions={
          <>
            <Button
              aria-label="作業履歴を開く"
              icon={<History aria-hidden className="size-3.5" />}
              onClick={() => setIsHistoryOpen(true)}
            >
              作業履歴 <span className="tabular-nums">{workspace.historyCount}</span>
            </Button>
            <IconButton
              label="データ保守の状態を更新"
              size="medium"
              disabled={isLoading || locked}
              onClick={() => {
                loadTargets(true);
                if (projectKey !== null) loadRequests(teamName);
              }}
            >
              <RefreshCw className={clsx('size-4', isLoading && 'animate-spin')} />
            </IconButton>
          </>
        }
      >
        データの修正や環境間のコピーを、変更前後の差分から確認。
      </PageHeading>
      <MaintenanceTargetSelector
        settings={settings}
        teamName={teamName}
        environment={view.environment}
        disabled={locked}
        onChange={changeTarget}
      />
      <WorkspaceHead workspace={workspace} locked={locked} />
      {projectKey === null ? (
        <Notice tone="warning">このプロジェクトはCloudflare基盤に未登録のため、データ保守を使えません</Notice>
      ) : (
        workspace.content
      )}
      {isHistoryOpen && (
        <MaintenanceHistoryDrawer description={`${teamName} · 個別の操作`} onClose={() => setIsHistoryOpen(false)}>
          <Fields busy={locked} className="min-w-0">
            {workspace.history(() => setIsHistoryOpen(false))}
          </Fields>
        </MaintenanceHistoryDrawer>
      )}
      {drawer}
      {toasts}
    </Page>
  );
}

function WorkspaceHead({ workspace, locked }: { workspace: Workspace; locked: boolean }) {
  const { heading, note, shown } = workspace;
  return (
    <header className="theme-page-heading mt-2 flex flex-wrap items-end gap-x-6 gap-y-3">
      <div className="min-w-0 flex-1 basis-80">
        <h2 className="text-lg wrap-anywhere">{heading}</h2>
        <p className="text-xs text-mute">{note}</p>
      </div>
      <WorkSteps current={!shown ? 0 : shown.isDone ? 2 : 1} />
      {shown && (
        <Button
          size="small"
          icon={<ArrowLeft aria-hidden className="size-3.5" />}
          disabled={locked}
          onClick={shown.leave}
        >
          入力画面に戻る
        </Button>
      )}
      {locked && (
        <p role="status" className="basis-full text-xs text-warning">
          処理中のため、対象の変更は完了後に行えます。
        </p>
      )}
    </header>
  );
}
