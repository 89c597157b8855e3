import { create } from 'zustand';
import { quillmark } from '#bridge/page';
import { normalizedProjectName } from '#shared/core/registry';
import { createLatest } from '#shared/lib/async';
import {
  type DeploymentActionId,
  type DeploymentStartResult,
  type DeploymentStatus,
  deploymentActionById,
  platformHistoryId,
} from '#shared/operations/deployment';
import { useBoardStore } from '../board';
import { startDeploymentWithReport } from './deploymentReports';

const POLL_INTERVAL_MS = 10_000;

interface View {
  /** The project whose deployments are shown; null while the page is not. */
  teamName: string | null;
  /** The last one that could be read. */
  status: DeploymentStatus | null;
  /** Nothing has been answered yet. */
  loading: boolean;
  /** People have asked for the status. */
  refreshing: boolean;
  statusError: string | null;
  actionError: string | null;
  notice: string | null;
  /** A deployment of the dev environment that was started here and has not shown up yet. */
  acceptedDevId: string | null;
}

interface DeployStore extends View {
  /** Starts under way, by project. They go on when people leave the page, and keep others from starting meanwhile. */
  starting: Readonly<Record<string, DeploymentActionId>>;
  /** Keeps the project's status fresh until the returned function is called. */
  show(teamName: string): () => void;
  refresh(): Promise<void>;
  start(action: DeploymentActionId): Promise<void>;
}

const NOTHING: View = {
  teamName: null,
  status: null,
  loading: true,
  refreshing: false,
  statusError: null,
  actionError: null,
  notice: null,
  acceptedDevId: null,
};

const DEV_ACCEPTED = 'devの再デプロイを受け付けました';

type Outcome = Pick<View, 'actionError' | 'notice' | 'acceptedDevId'>;

function outcomeOf(reply: DeploymentStartResult | null): Outcome {
  if (!reply?.ok) {
    return { actionError: reply?.error ?? 'デプロイを開始できませんでした', notice: null, acceptedDevId: null };
  }
  const { action, startedDeployments, notice } = reply;
  const isDev = action === 'development';
  const acceptedDevId = (isDev && startedDeployments.find(({ environment }) => environment === 'dev')?.id) || null;
  const started = isDev
    ? DEV_ACCEPTED
    : `${deploymentActionById(action).title}を開始しました。Cloudflareで進行状況を追跡します`;
  // An accepted deployment has a line of its own.
  return { actionError: null, notice: notice || (acceptedDevId ? null : started), acceptedDevId };
}

function isVisible(id: string, { activeDeployments, history }: DeploymentStatus): boolean {
  return (
    activeDeployments.some(({ deploymentId }) => deploymentId === id) ||
    history.some((entry) => entry.id === platformHistoryId(id))
  );
}

export const useDeployStore = create<DeployStore>()((set, get) => {
  const latest = createLatest();
  let isReading = false;

  async function read(): Promise<void> {
    const { teamName } = get();
    if (teamName === null) return;
    const isLatest = latest.begin();
    isReading = true;
    const reply = await quillmark.getDeploymentStatus(teamName).catch(() => null);
    if (!isLatest()) return;
    isReading = false;
    set({ loading: false, refreshing: false });
    if (!reply?.ok) {
      set({ statusError: reply?.error ?? 'デプロイ状態を取得できませんでした' });
      return;
    }
    const { acceptedDevId } = get();
    const { status } = reply;
    set({
      status,
      statusError: null,
      acceptedDevId: acceptedDevId !== null && isVisible(acceptedDevId, status) ? null : acceptedDevId,
    });
  }

  return {
    ...NOTHING,
    starting: {},
    show: (teamName) => {
      set({ ...NOTHING, teamName });
      read();
      const timer = setInterval(() => {
        if (!isReading) read();
      }, POLL_INTERVAL_MS);
      return () => {
        clearInterval(timer);
        latest.invalidate();
        set(NOTHING);
      };
    },
    refresh: () => {
      set({ refreshing: true });
      return read();
    },
    start: async (action) => {
      const { teamName, starting } = get();
      if (teamName === null || starting[teamName]) return;
      set({
        starting: { ...starting, [teamName]: action },
        actionError: null,
        notice: `${deploymentActionById(action).title}の開始処理中です`,
      });
      const outcome = outcomeOf(await startDeploymentWithReport({ teamName, action }).catch(() => null));
      if (get().teamName === teamName) {
        set(outcome);
        // Also after a failure: part of the action may run all the same.
        await read();
      } else {
        tellElsewhere(teamName, outcome);
      }
      const { [teamName]: _, ...others } = get().starting;
      set({ starting: others });
    },
  };
});

/** People have left the page before the answer came. */
function tellElsewhere(teamName: string, { actionError, notice }: Outcome) {
  const project = normalizedProjectName(teamName);
  if (actionError !== null) useBoardStore.setState({ actionError: `${project}: ${actionError}` });
  else useBoardStore.getState().setNotice(`${project}: ${notice ?? DEV_ACCEPTED}`);
}
