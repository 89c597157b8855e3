/*
 * Runs the deployments of one project: it shows the environment route, the running deployments,
 * the actions to choose from and the history. The deploy store holds the status, the errors and
 * the notices, and the components here read it either directly or through props. Choosing a card
 * only remembers the action, which opens the confirmation dialog, and confirming it calls the
 * store's start. The same list of shown deployments feeds the progress display and the decision
 * which actions are blocked, so the two cannot disagree.
 */
import { CircleAlert, Clock, GitBranch, RefreshCw, Rocket, Settings2 } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { cloudflareDeploymentProjectKeyFor, normalizedProjectName } from '#shared/core/registry';
import { type DeploymentActionId, type DeploymentStatus, deploymentActionById } from '#shared/operations/deployment';
import { Badge, Button, EmptyState, IconButton, Loading, Notice, Page, PageHeading, Panel } from '../kit';
import { GithubTokenPanel } from '../settings';
import { pressFeedback } from '../shell';
import { ActiveDeployments } from './ActiveDeployments';
import { DeployActionCard } from './DeployActionCard';
import { DeployBranchEditor } from './DeployBranchEditor';
import { DeploymentConfirmDialog } from './DeploymentConfirmDialog';
import { HistoryBadge, HistoryItem } from './DeploymentHistory';
import { useDeployStore } from './deployStore';
import { blockingActions, isActionDisabled, shownDeployments, visibleActions } from './deployView';
import { EnvironmentRail } from './EnvironmentRail';
import { useWorkflowControlStore } from './workflowControlStore';

/**
 * Attached in the capture phase of the page, so one handler sees the clicks on the buttons, links
 * and summaries inside it, even if a handler further down stops the event.
 */
const playPress = pressFeedback('button, a, summary', 0.98);

/** Where changes go from one environment to the next. Another project starts the page afresh. */
export const DeployPage = ({ teamName }: { teamName: string }) => <ProjectDeploys key={teamName} teamName={teamName} />;

function ProjectDeploys({ teamName }: { teamName: string }) {
  const { status, loading, statusError, actionError, notice, acceptedDevId, refresh, start } = useDeployStore();
  // Starts are kept per project, so a start that is under way for another project does not make
  // this page busy.
  const isStarting = useDeployStore(({ starting }) => starting[teamName] !== undefined);
  // The action that waits for an answer in the dialog, or null while no question is open. Nothing
  // has been sent to the store at this point.
  const [asked, setAsked] = useState<DeploymentActionId | null>(null);
  const [isEditingBranches, setIsEditingBranches] = useState(false);
  // Tells the store which project is on screen. What show returns becomes the effect's cleanup, so
  // it runs when the page goes away or the project changes.
  useEffect(() => useDeployStore.getState().show(teamName), [teamName]);

  // Wraps the errors, the token panel and the success notice. It stays mounted when it has no
  // content, so the ref is there as soon as a message arrives.
  const outcome = useRef<HTMLDivElement>(null);
  // The button that was pressed may stand far below what is said about it.
  useEffect(() => {
    // Waits until the start has ended, because the message is not final before that. With
    // "nearest", the page does not move if the message is already in view.
    if (!isStarting && (actionError ?? notice)) outcome.current?.scrollIntoView({ block: 'nearest' });
  }, [isStarting, actionError, notice]);

  // The platform decides the branches of the projects that it deploys.
  const isServerManaged = cloudflareDeploymentProjectKeyFor(teamName) !== null;
  // The accepted dev redeployment is passed in beside the status, so the list is worked out from
  // both and not from the status alone.
  const shown = shownDeployments(status, acceptedDevId);
  // The result of what the user just did goes before a failed status fetch, and one notice shows
  // whichever applies. The token panel looks at statusError itself, so it can appear below an
  // action error as well.
  const error = actionError ?? statusError;

  return (
    <Page onClickCapture={playPress}>
      <Heading teamName={teamName} />
      <Panel
        icon={<GitBranch className="size-4" aria-hidden />}
        title={<Title eyebrow="Environment rail">環境昇格ルート</Title>}
        actions={
          <>
            {isServerManaged ? (
              <span className="text-xs text-mute">環境ブランチはサーバーで管理</span>
            ) : (
              <Button
                size="small"
                icon={<Settings2 className="size-3.5" aria-hidden />}
                onClick={() => setIsEditingBranches(true)}
              >
                ブランチを設定
              </Button>
            )}
            <StatusPill status={status} loading={loading} />
          </>
        }
      >
        <EnvironmentRail branches={status?.branches} />
      </Panel>

      {acceptedDevId !== null && <Notice>devの再デプロイを受け付けました</Notice>}
      <ActiveDeployments deployments={shown} />
      <div ref={outcome} className="flex scroll-my-6 flex-col gap-4 empty:hidden">
        {error !== null && <Notice tone="danger">{error}</Notice>}
        {!isServerManaged && statusError?.includes('GitHubトークン') && (
          <Panel title="GitHub連携">
            <GithubTokenPanel
              compact
              onSaved={() => {
                // The failed status was fetched without a usable token, so it is fetched again now
                // that one is saved.
                refresh();
                // The header's switch was waiting for the token too.
                useWorkflowControlStore.getState().load(teamName, { quiet: true });
              }}
            />
          </Panel>
        )}
        {notice !== null && <Notice tone="success">{notice}</Notice>}
      </div>
      {status && status.missingLabels.length > 0 && (
        <Notice tone="warning">必要なラベルがありません: {status.missingLabels.join('、')}</Notice>
      )}

      <div className="grid items-start gap-4 min-[1121px]:grid-cols-[minmax(0,1fr)_22rem]">
        <Actions teamName={teamName} status={status} blocking={blockingActions(shown)} onSelect={setAsked} />
        <History status={status} loading={loading} />
      </div>
      {isEditingBranches && (
        <DeployBranchEditor
          teamName={teamName}
          detected={status?.branches}
          onClose={() => setIsEditingBranches(false)}
          onSaved={refresh}
        />
      )}
      {asked !== null && (
        <DeploymentConfirmDialog
          action={deploymentActionById(asked)}
          branches={status?.branches}
          projectName={normalizedProjectName(teamName)}
          busy={isStarting}
          onCancel={() => setAsked(null)}
          onConfirm={() => {
            // Closes the dialog before the start, so progress and errors show on the page itself.
            // The variable still holds the action from this render, so clearing the state does not
            // affect the call below.
            setAsked(null);
            start(asked);
          }}
        />
      )}
    </Page>
  );
}

/**
 * Places a small Latin caption after the Japanese panel title. The explicit space keeps the two
 * apart in the text that screen readers and copying get.
 */
const Title = ({ eyebrow, children }: { eyebrow: string; children: string }) => (
  <>
    {children}{' '}
    <span className="ml-1 font-sans text-[10px] font-semibold tracking-wider text-mute uppercase">{eyebrow}</span>
  </>
);

function Heading({ teamName }: { teamName: string }) {
  // A different flag from the loading one that the pill and the history use. It spins the icon and
  // blocks the button, so a refresh cannot be pressed twice while it runs.
  const refreshing = useDeployStore((store) => store.refreshing);
  return (
    <PageHeading
      eyebrow="Release control room"
      icon={<Rocket />}
      title="デプロイ"
      actions={
        <IconButton
          label="デプロイ状態を更新"
          size="medium"
          disabled={refreshing}
          onClick={() => useDeployStore.getState().refresh()}
        >
          <RefreshCw className={refreshing ? 'size-4 animate-spin' : 'size-4'} />
        </IconButton>
      }
    >
      {normalizedProjectName(teamName)}の変更を、確認しながら次の環境へ昇格します
    </PageHeading>
  );
}

/**
 * The order of the checks decides what is shown. Loading hides everything else, a running action
 * comes before readiness, and what is left is ready or needs a look at the settings. A status of
 * null after loading, as when the fetch failed, ends up in that last case.
 */
function StatusPill({ status, loading }: { status: DeploymentStatus | null; loading: boolean }) {
  if (loading) {
    return <Badge icon={<RefreshCw className="size-3 animate-spin" aria-hidden />}>同期中</Badge>;
  }
  if (status?.activeAction) {
    return (
      <Badge tone="accent" icon={<span className="size-1.5 animate-pulse rounded-full bg-accent" />}>
        実行中
      </Badge>
    );
  }
  return status?.ready ? (
    <Badge tone="success" icon={<Rocket className="size-3" aria-hidden />}>
      反映可能
    </Badge>
  ) : (
    <Badge tone="warning" icon={<CircleAlert className="size-3" aria-hidden />}>
      設定を確認
    </Badge>
  );
}

interface ActionsProps {
  teamName: string;
  status: DeploymentStatus | null;
  /**
   * Actions that the running deployments stand in the way of. If there are any, the panel also
   * says that the other environments can still be deployed to.
   */
  blocking: readonly DeploymentActionId[];
  onSelect(action: DeploymentActionId): void;
}

function Actions({ teamName, status, blocking, onSelect }: ActionsProps) {
  // Holds the id of the action that is starting, not just a flag. That way one card shows as busy,
  // while all of them learn through isStarting that a start is under way.
  const starting = useDeployStore((store) => store.starting[teamName]);
  const visible = visibleActions(status);
  // Builds the cards for one mode from the visible actions and keeps their order. Single and batch
  // actions go through the same code, so the rules for disabling are identical for both.
  const cards = (mode: 'single' | 'batch') =>
    visible
      .filter((action) => action.mode === mode)
      .map((action) => (
        <DeployActionCard
          key={action.id}
          action={action}
          branches={status?.branches}
          starting={starting === action.id}
          disabled={isActionDisabled(action.id, { status, blocking, isStarting: starting !== undefined })}
          onSelect={() => onSelect(action.id)}
        />
      ));
  // Built ahead of the markup because the divider and the second grid are left out when there are
  // no batch actions.
  const batches = cards('batch');
  return (
    <Panel
      icon={<Rocket className="size-4" aria-hidden />}
      title={<Title eyebrow="Promote">反映先を選ぶ</Title>}
      actions={blocking.length > 0 && <span className="text-xs text-mute">実行中の環境以外へは反映を開始できます</span>}
    >
      <div className="grid grid-cols-3 gap-3">{cards('single')}</div>
      {batches.length > 0 && (
        <>
          <p className="my-4 flex items-center gap-3 text-xs font-semibold text-mute before:h-px before:flex-1 before:bg-line after:h-px after:flex-1 after:bg-line">
            Multi-stage
          </p>
          <div className="grid grid-cols-2 gap-3">{batches}</div>
        </>
      )}
    </Panel>
  );
}

function History({ status, loading }: { status: DeploymentStatus | null; loading: boolean }) {
  // No status counts as an empty history. Known entries stay visible during a reload, and the
  // loading state appears just when there is nothing to show yet.
  const history = status?.history ?? [];
  // Taken as the newest entry, which relies on the history being sorted newest first. It is
  // undefined for an empty list, and the badge is then left out. The list compares by identity, so
  // exactly this entry gets the mark.
  const [latest] = history;
  return (
    <Panel
      icon={<Clock className="size-4" aria-hidden />}
      title={<Title eyebrow="Activity">反映履歴</Title>}
      actions={latest && <HistoryBadge kind={latest.kind} />}
      padded={false}
    >
      {history.length > 0 ? (
        <ol className="divide-y divide-line">
          {history.map((entry) => (
            <HistoryItem key={entry.id} entry={entry} latest={entry === latest} />
          ))}
        </ol>
      ) : loading ? (
        <Loading />
      ) : (
        <EmptyState icon={<Clock />} title="反映履歴はまだありません" />
      )}
    </Panel>
  );
}
