/*
 * Lays out the data maintenance page: the target at the top, and below it the workspace of the
 * chosen tab, either single requests or copies between environments. The view in the maintenance
 * store holds tab, project and environment, and from it the page builds one context that both
 * workspace hooks share. Each hook returns a Workspace whose heading, content and history the page
 * draws without knowing which kind it is. Running work in either store locks tabs, target and
 * refresh, so that the target can't change under it.
 */
import clsx from 'clsx';
import { ArrowLeft, Check, DatabaseZap, History, RefreshCw } from 'lucide-react';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { cloudflareQaProjectKeyFor, normalizedProjectName } from '#shared/core/registry';
import type { AppSettings } from '#shared/core/settings';
import { Button, Fields, IconButton, Notice, Page, PageHeading, Tabs } from '../kit';
import { pressFeedback } from '../shell';
import { useDataCopyStore } from './copyStore';
import { useCopyWorkspace } from './copyWorkspace';
import { MaintenanceHistoryDrawer } from './MaintenanceHistoryDrawer';
import { MaintenanceTargetSelector } from './MaintenanceTargetSelector';
import { useDataMaintenanceStore } from './maintenanceStore';
import { useRecordTicket } from './recordTicket';
import { useReports } from './reports';
import { useRequestWorkspace } from './requestWorkspace';
import { WorkSteps } from './WorkSteps';
import type { Workspace } from './workspace';

/**
 * The values serve as the kind in the stored view and as the keys of the workspaces object in
 * MaintenancePage, so a new tab needs an entry there too.
 */
const TABS = [
  { value: 'requests', name: '個別の操作', description: 'データの追加・修正・削除' },
  { value: 'copies', name: '環境間コピー', description: 'マスタなどを別の環境へコピー' },
] as const;

/**
 * Built once outside the component and attached in the capture phase, so it runs before the click
 * handlers of the controls inside. The selector covers buttons, and labels that wrap a radio
 * button or a checkbox.
 */
const clickFeedback = pressFeedback('button, label:has(input:is([type=radio], [type=checkbox]))', 0.985);

/** Changes the real data of a project: always with a preview first, and with a way back. */
export function MaintenancePage({ settings }: { settings: AppSettings }) {
  const view = useDataMaintenanceStore((store) => store.view);
  // A draft being made by the assistant counts as a change in progress just as a request does, so
  // it locks the page too.
  const isChanging = useDataMaintenanceStore(({ busy, assistant }) => busy !== null || assistant.busy);
  const isCopying = useDataCopyStore(({ busy }) => busy !== null);
  const { setView } = useDataMaintenanceStore.getState();
  const { kind, environment } = view;
  // Until the effect below has stored a project, the one from the settings stands in, so the first
  // render already has a name to work with.
  const teamName = view.teamName ?? settings.teamName;
  // Null for a project that isn't registered. The page then shows a notice in place of the
  // workspace, and a refresh loads the targets alone.
  const projectKey = cloudflareQaProjectKeyFor(teamName);
  // One flag for both kinds of work: a running copy also blocks the target of the requests tab,
  // because the two tabs share project and environment.
  const locked = isChanging || isCopying;

  const { reports, toasts } = useReports();
  const { drawer, openTicketFor } = useRecordTicket(teamName, reports.fail);
  const context = { teamName, projectKey, environment, locked, reports, openTicketFor };
  // Both hooks run on each render, whichever tab is shown, since React needs the same hooks in the
  // same order. Only the result for the current kind is drawn.
  const workspaces = { requests: useRequestWorkspace(context), copies: useCopyWorkspace(context) };
  const workspace = workspaces[kind];

  // From the first visit on the page stays with its project, whichever the rest of the console shows.
  useEffect(() => {
    // Writes only while the store has no project. After that a change of settings.teamName runs
    // the effect again but leaves the stored project alone.
    if (view.teamName === null) setView({ teamName: settings.teamName });
  }, [view.teamName, settings.teamName, setView]);

  const page = useRef<HTMLElement>(null);
  // Undefined while the input screen is shown. Opening an entry, leaving it or going from one to
  // another changes this value, which triggers the scroll below.
  const shownId = workspace.shown?.id;
  // Whatever is shown next begins at its top.
  useLayoutEffect(() => {
    // A layout effect runs before the browser paints, so the new content isn't seen for a moment
    // at the old scroll position.
    page.current?.scrollTo(0, 0);
  }, [kind, shownId]);

  return (
    <Page ref={page} aria-label="データ保守" onClickCapture={clickFeedback} className="scroll-pt-16">
      <PageHeading
        eyebrow="Data maintenance"
        icon={<DatabaseZap />}
        title="データ保守"
        actions={
          <>
            <WorkHistory teamName={teamName} kind={kind} workspace={workspace} locked={locked} />
            <RefreshButton teamName={teamName} projectKey={projectKey} locked={locked} />
          </>
        }
      >
        データの修正や環境間のコピーを、変更前後の差分から確認。
      </PageHeading>
      <Tabs
        label="データ保守の種類"
        value={kind}
        onChange={(chosen) => setView({ kind: chosen })}
        tabs={TABS.map(({ value, name, description }) => ({
          value,
          disabled: locked,
          icon: value === kind && <Check aria-hidden className="size-4" />,
          label: (
            <>
              {name} <span className="text-xs font-normal text-mute">{description}</span>
            </>
          ),
        }))}
        ofPage
      >
        <div className="flex flex-col gap-4">
          <MaintenanceTargetSelector
            settings={settings}
            teamName={teamName}
            environment={environment}
            showEnvironment={kind === 'requests'}
            disabled={locked}
            onChange={(chosen, target) => !locked && setView({ teamName: chosen, environment: target })}
          />
          {projectKey === null ? (
            <Notice tone="warning">このプロジェクトはCloudflare基盤に未登録のため、データ保守を使えません</Notice>
          ) : (
            <>
              <WorkspaceHead workspace={workspace} locked={locked} />
              {workspace.missingBecause !== null && (
                <Notice tone="danger">選択していた内容を表示できません: {workspace.missingBecause}</Notice>
              )}
              {workspace.content}
            </>
          )}
        </div>
      </Tabs>
      {drawer}
      {toasts}
    </Page>
  );
}

interface WorkHistoryProps {
  teamName: string;
  /**
   * Derived from TABS, so that the lookup of the tab's name below stays in step with the list.
   */
  kind: (typeof TABS)[number]['value'];
  workspace: Workspace;
  locked: boolean;
}

function WorkHistory({ teamName, kind, workspace, locked }: WorkHistoryProps) {
  // The drawer is mounted only while this is true, so workspace.history isn't called until someone
  // opens it.
  const [isOpen, setIsOpen] = useState(false);
  // Goes to the drawer and also to workspace.history, so that the list itself can close the
  // drawer, for instance once an entry has been picked.
  const close = () => setIsOpen(false);
  const name = TABS.find(({ value }) => value === kind)?.name;
  return (
    <>
      <Button
        aria-label="作業履歴を開く"
        icon={<History aria-hidden className="size-3.5" />}
        onClick={() => setIsOpen(true)}
      >
        作業履歴 <span className="tabular-nums">{workspace.historyCount}</span>
      </Button>
      {isOpen && (
        <MaintenanceHistoryDrawer description={`${normalizedProjectName(teamName)} · ${name}`} onClose={close}>
          <Fields busy={locked} className="min-w-0">
            {workspace.history(close)}
          </Fields>
        </MaintenanceHistoryDrawer>
      )}
    </>
  );
}

interface RefreshButtonProps {
  teamName: string;
  projectKey: string | null;
  locked: boolean;
}

function RefreshButton({ teamName, projectKey, locked }: RefreshButtonProps) {
  const isLoadingRequests = useDataMaintenanceStore((store) => store.requestsStatus === 'loading');
  const isLoadingCopies = useDataCopyStore((store) => store.copiesStatus === 'loading');
  // One button reloads both kinds, so loading in either store spins the icon and keeps the button
  // disabled until both are through.
  const isLoading = isLoadingRequests || isLoadingCopies;

  // Reads the actions at the time of the click. The calls aren't awaited: the loading flags above
  // report their progress.
  function refresh() {
    const { loadTargets, loadRequests } = useDataMaintenanceStore.getState();
    loadTargets(true);
    // The targets are reloaded before this check, so an unregistered project still gets them.
    // Requests and copies are loaded for registered projects alone.
    if (projectKey === null) return;
    loadRequests(teamName);
    useDataCopyStore.getState().loadCopies(teamName);
  }
  return (
    <IconButton label="データ保守の状態を更新" size="medium" disabled={isLoading || locked} onClick={refresh}>
      <RefreshCw className={clsx('size-4', isLoading && 'animate-spin')} />
    </IconButton>
  );
}

/**
 * Heads the workspace with its title, its note and the step the work has reached. With nothing
 * shown the step is 0, an entry that is shown but not done gives 1, and one with isDone gives 2.
 * The way back exists only while an entry is shown, and it is disabled while work is running.
 */
function WorkspaceHead({ workspace: { heading, note, shown }, locked }: { workspace: Workspace; locked: boolean }) {
  return (
    <header className="theme-page-heading mt-2 flex w-full flex-col">
      <h2 className="text-lg wrap-anywhere">{heading}</h2>
      <div className="flex min-h-7 flex-wrap items-center gap-x-4 gap-y-2">
        <p className="min-w-0 flex-1 basis-56 text-xs text-mute">{note}</p>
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
      </div>
      {locked && (
        <p role="status" className="mt-1 text-xs text-warning">
          処理中のため、対象の変更は完了後に行えます。
        </p>
      )}
    </header>
  );
}
