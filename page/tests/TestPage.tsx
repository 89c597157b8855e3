/*
 * Puts the test centre together: the pane with the runs and tabs at the left, the main area beside
 * it, and the dialogs and the ticket drawer on top. The store holds the catalogue, the runs and
 * the selected request, while this page keeps the chosen view and which dialog is open. A selected
 * run takes the main area; without one it shows the view of the chosen tab, or why the catalogue
 * isn't there. Choosing a tab clears the selection, which leads back from a run to the views.
 */
import { CircleX, FlaskConical, Settings, X } from 'lucide-react';
import { useState } from 'react';
import type { AppSettings } from '#shared/core/settings';
import type { TestUnit } from '#shared/tests/records';
import { useTicketDrawer } from '../detail';
import { Button, Card, EmptyState, IconButton, Loading, Notice } from '../kit';
import { type HomeViewId, ShownView, START_VIEW, TestCenterTabs } from './homeViews';
import { RunTestModal } from './RunTestModal';
import { useTestRefresh } from './refresh';
import { useActiveUnitIds, useRunSelection } from './runSelection';
import { SelectedRunView } from './SelectedRunView';
import { SpecViewerModal } from './SpecViewerModal';
import { TestPane } from './TestPane';
import { useIntegrationTestStore } from './testStore';

interface TestPageProps {
  settings: AppSettings;
  onOpenSettings(): void;
}

/** The test centre of the chosen project: its runs at the left, and beside them one run or a view of all tests. */
export function TestPage({ settings, onOpenSettings }: TestPageProps) {
  const { teamName } = settings;
  const manifest = useIntegrationTestStore((store) => store.manifest);
  const manifestError = useIntegrationTestStore((store) => store.manifestError);
  // Reduced to a yes or no, so a refresh of the list doesn't by itself redraw the page through
  // this value.
  const hasRuns = useIntegrationTestStore((store) => store.ghRuns.length > 0);
  const selectedId = useIntegrationTestStore((store) => store.selectedRequestId);
  const selection = useRunSelection(teamName);
  const activeUnitIds = useActiveUnitIds(teamName);
  // Stays as it was while a run is shown, so clearing the selection brings back the view that was
  // open before.
  const [homeView, setHomeView] = useState<HomeViewId>(START_VIEW);
  const [isChoosingTests, setChoosingTests] = useState(false);
  // One dialog serves both the run and the views; null means closed.
  const [specUnit, setSpecUnit] = useState<TestUnit | null>(null);
  const ticket = useTicketDrawer();
  // Stands before the early return below, as hooks must run in the same order on each render. The
  // refresh therefore stays mounted under the setup notice too.
  useTestRefresh(settings, selection);

  // The notice replaces the page only when there is nothing to show at all. With a catalogue or
  // some runs at hand, the page stays usable despite the error.
  if (manifestError !== null && !manifest && !hasRuns) {
    return <SetupNotice teamName={teamName} error={manifestError} onOpenSettings={onOpenSettings} />;
  }
  // Actions are taken from the store without subscribing to it, as they are called and not
  // displayed.
  const { select, run } = useIntegrationTestStore.getState();
  const home = {
    settings,
    activeUnitIds,
    onSelectRun: select,
    onOpenSpec: setSpecUnit,
    onOpenIssue: ticket.open,
  };
  // A missing manifest makes `onRun` null, which disables the run button in the pane. The `key` on
  // the main area changes with the run or the view, so each one is mounted afresh, with its own
  // scroll position and the fade-in.
  return (
    <div className="flex h-full">
      <TestPane teamName={teamName} onRun={manifest && (() => setChoosingTests(true))}>
        <TestCenterTabs
          value={selectedId === null ? homeView : null}
          onChange={(view) => {
            // Both steps are needed. While a run is selected no tab is marked, so pressing the tab
            // of the remembered view changes nothing here, and it is `select(null)` that brings
            // the view back.
            setHomeView(view);
            select(null);
          }}
        />
      </TestPane>
      <div className="flex min-w-0 flex-1 flex-col">
        <RunError />
        <div key={selectedId ?? homeView} className="scroll-area min-h-0 flex-1 animate-fade-in">
          {selection.own || selection.listed ? (
            <SelectedRunView selection={selection} onOpenSpec={setSpecUnit} />
          ) : manifest ? (
            <ShownView id={homeView} manifest={manifest} {...home} />
          ) : manifestError === null ? (
            <Loading label="テスト定義を読み込み中…" className="h-full" />
          ) : (
            <MissingCatalogue error={manifestError} />
          )}
        </div>
      </div>
      {isChoosingTests && manifest && (
        <RunTestModal
          manifest={manifest}
          teamName={teamName}
          activeUnitIds={activeUnitIds}
          onClose={() => setChoosingTests(false)}
          onRun={(request) => {
            // The dialog goes away before the run starts. If the run fails, the message appears in
            // `RunError` above the main area and not in the dialog.
            setChoosingTests(false);
            run(request);
          }}
        />
      )}
      {specUnit && <SpecViewerModal unit={specUnit} teamName={teamName} onClose={() => setSpecUnit(null)} />}
      {ticket.drawer}
    </div>
  );
}

/**
 * Stands in for a view when the catalogue failed to load but runs are listed. Without runs, the
 * setup notice has already taken the whole page.
 */
function MissingCatalogue({ error }: { error: string }) {
  // Shows on the button that a load is under way.
  const isLoading = useIntegrationTestStore((store) => store.manifestLoading);
  return (
    <div className="flex min-h-full items-center justify-center p-6">
      <Card role="alert">
        <EmptyState
          icon={<CircleX aria-hidden className="text-danger" />}
          title="テスト定義を取得できませんでした"
          action={
            <Button busy={isLoading} onClick={useIntegrationTestStore.getState().loadManifest}>
              再試行
            </Button>
          }
        >
          {error}
        </EmptyState>
      </Card>
    </div>
  );
}

/** Why the last run that was started here gave no result. */
function RunError() {
  // Lies outside the keyed area, so the message stays while the user moves between runs and views,
  // until the store's value is cleared.
  const error = useIntegrationTestStore((store) => store.lastRunError);
  if (!error) return null;
  return (
    <Notice
      tone="danger"
      className="mx-6 mt-4 shrink-0"
      action={
        <IconButton
          label="エラーを閉じる"
          onClick={useIntegrationTestStore.getState().clearRunError}
          className="-my-1 -mr-1.5"
        >
          <X className="size-4" />
        </IconButton>
      }
    >
      {error}
    </Notice>
  );
}

/**
 * The error is shown beneath the instructions, as the cause may be something other than a missing
 * setting.
 */
interface SetupNoticeProps {
  teamName: string;
  error: string;
  onOpenSettings(): void;
}

/** For a project whose tests the console can't find. */
const SetupNotice = ({ teamName, error, onOpenSettings }: SetupNoticeProps) => (
  <div className="flex h-full items-center justify-center p-6">
    <Card>
      <EmptyState
        icon={<FlaskConical aria-hidden />}
        title="結合テスト"
        action={
          <Button icon={<Settings aria-hidden className="size-3.5" />} onClick={onOpenSettings}>
            設定でリポジトリを指定する
          </Button>
        }
      >
        <p>
          プラットフォームのテストセンターで対象プロダクトを動かし、画面が正しく表示され、操作できることを確かめるページです。
          プロジェクト「{teamName}」で利用するには、設定でこのプロジェクトの
          参照リポジトリと共有トークンを指定してください。
        </p>
        <p role="alert" className="mt-2 text-warning wrap-anywhere">
          {error}
        </p>
      </EmptyState>
    </Card>
  </div>
);
