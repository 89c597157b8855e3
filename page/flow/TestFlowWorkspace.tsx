/*
 * Shows the test flow of one project from a store shared with the test pages, and starts the loads
 * that fill that store. The refresh hook is set up first; then the manifest, its owner and its
 * error decide between a waiting card, an error card and the flow. Picking a run selects it in the
 * store before the test centre opens, while the spec being viewed is state of this component
 * alone.
 */
import { TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import type { FindingIssue } from '#shared/board/finding';
import type { AppSettings } from '#shared/core/settings';
import type { TestUnit } from '#shared/tests/records';
import { Button, Card, EmptyState, Spinner } from '../kit';
import { SpecViewerModal, useIntegrationTestStore, useRefresh } from '../tests';
import { TestFlowView } from './TestFlowView';

const REFRESH_MS = 15_000;
const FINDINGS_MS = 30_000;

interface TestFlowWorkspaceProps {
  settings: AppSettings;
  onOpenTestCenter(): void;
  /** Null: tickets can't be opened from here. */
  onOpenIssue: ((issue: FindingIssue) => void) | null;
}

/** The flow of the chosen project's tests, kept fresh for as long as it is shown. */
export function TestFlowWorkspace({ settings, onOpenTestCenter, onOpenIssue }: TestFlowWorkspaceProps) {
  const { teamName } = settings;
  useTestFlowRefresh(settings);
  // Until the store has changed to the project, what it holds is another's.
  const isOwn = useIntegrationTestStore((store) => store.dataTeamName === teamName);
  const manifest = useIntegrationTestStore((store) => store.manifest);
  const error = useIntegrationTestStore((store) => store.manifestError);
  const loading = useIntegrationTestStore((store) => store.manifestLoading);
  const [specUnit, setSpecUnit] = useState<TestUnit | null>(null);

  // An error is shown only if it is this project's own and no load is under way; until then the
  // waiting card stands in. A manifest that is already held wins over a later error, so a failed
  // refresh doesn't take the flow off the screen.
  if (!isOwn || !manifest) return isOwn && error !== null && !loading ? <Failed error={error} /> : <Preparing />;
  return (
    <>
      <TestFlowView
        manifest={manifest}
        settings={settings}
        onSelectRun={(requestId) => {
          useIntegrationTestStore.getState().select(requestId);
          onOpenTestCenter();
        }}
        onOpenSpec={setSpecUnit}
        onOpenIssue={onOpenIssue}
      />
      {specUnit && <SpecViewerModal unit={specUnit} teamName={teamName} onClose={() => setSpecUnit(null)} />}
    </>
  );
}

function useTestFlowRefresh({ teamName, teamRepos, repoSlug }: AppSettings): void {
  // A string compares by content, so settings that are rebuilt with equal values still give the
  // same key.
  const project = JSON.stringify([teamName, teamRepos, repoSlug]);
  const { loadManifest, loadRuns, loadCampaigns, loadFindingIssues, loadVms } = useIntegrationTestStore.getState();
  useRefresh(project, REFRESH_MS, {
    atOnce: () => {
      // The runs follow the catalogue.
      loadManifest();
      loadCampaigns();
      loadFindingIssues();
      loadVms();
    },
    // The manifest isn't asked for again in these rounds, and the findings come at their own
    // slower pace below.
    again: () => {
      loadRuns();
      loadCampaigns();
      loadVms();
    },
    evenHidden: true,
  });
  // This has no first load of its own, because the call above already makes it.
  useRefresh(project, FINDINGS_MS, { again: loadFindingIssues, evenHidden: true });
}

const Preparing = () => (
  <Card role="status" className="mx-auto my-10 w-full max-w-lg">
    <EmptyState icon={<Spinner className="size-7" />} title="テストフローを準備中">
      Enforce・Sandbox・実行結果を同期しています
    </EmptyState>
  </Card>
);

const Failed = ({ error }: { error: string }) => (
  <Card role="alert" className="mx-auto my-10 w-full max-w-lg">
    <EmptyState
      icon={<TriangleAlert aria-hidden className="text-warning" />}
      title="テストフローを読み込めませんでした"
      action={<Button onClick={useIntegrationTestStore.getState().loadManifest}>再読み込み</Button>}
    >
      {error}
    </EmptyState>
  </Card>
);
