import { quillmark } from '#bridge/page';
import type { ActionsRunStatus } from '#shared/implementation/run';
import type { StartIntegrationCampaignInput } from '#shared/tests/campaigns';
import { orRefusal } from '../shell';
import type { ProjectScope } from './projectScope';
import type { TestStore } from './testStore';

/** The cases that a campaign is to run, and what is known about the others. */
interface CampaignTarget {
  units: string[];
  judgedCases: string[];
  judgedOkCases: string[];
  judgedNgCases: string[];
}

export interface CampaignActions {
  loadVms(): Promise<void>;
  loadItv2Progress(): Promise<void>;
  /** Reads the campaigns, and follows the one that was started and the one that is to stop. */
  loadCampaigns(): Promise<void>;
  /** One campaign runs at a time: nothing is sent while another is on its way or active. */
  startCampaign(targetUrl: string, target: CampaignTarget): Promise<void>;
  /** Starts the verdict ledger over, without the verdicts it holds. */
  resetLedger(targetUrl: string, target: CampaignTarget): Promise<void>;
  stopCampaign(campaignId: string): Promise<void>;
}

const startRequest = (
  teamName: string | null,
  targetUrl: string,
  { units, judgedCases, judgedOkCases, judgedNgCases }: CampaignTarget,
): StartIntegrationCampaignInput => ({
  teamName,
  targetUrl,
  units,
  judgedCases,
  judgedOkCases,
  judgedNgCases,
  unitsPerRun: 8,
  maxRuns: 30,
});

const STALE_SPECS = 'integration specs are stale';

/** What people are told when the run that was to launch a campaign has ended without success. */
export function campaignLaunchFailureMessage({ steps, conclusion }: ActionsRunStatus): string {
  const failed = steps.find((step) => step.status === 'completed' && step.conclusion === 'failure');
  if (failed?.name.toLowerCase().includes(STALE_SPECS)) {
    return '結合テスト仕様書が古いためEnforceを開始できませんでした。GitHub Actionsの「Spec Refresh」を実行し、完了後にこの画面の「定義を更新」を押してください。';
  }
  const end = conclusion === 'cancelled' ? 'キャンセル' : '失敗';
  return `Enforceの起動処理が${end}で終了しました。GitHubの実行結果を確認してください。`;
}

export function campaignActions(get: () => TestStore, { enterProject, load, change }: ProjectScope): CampaignActions {
  const loadItv2Progress = load({
    busy: 'itv2Loading',
    error: 'itv2Error',
    request: (teamName) => quillmark.getItv2Progress(teamName),
    show: ({ progress }) => ({ itv2: progress }),
    failed: 'v2進捗を取得できませんでした',
  });

  const isPendingIn = (campaigns: TestStore['campaigns']) =>
    campaigns.some(({ campaignId }) => campaignId === get().pendingCampaign?.campaignId);

  /** Why the campaign that people wait for will never be listed; null while it may still come. */
  async function launchFailure(campaigns: TestStore['campaigns']): Promise<Partial<TestStore> | null> {
    const { pendingCampaign } = get();
    if (!pendingCampaign?.runUrl || isPendingIn(campaigns)) return null;
    const reply = await orRefusal(quillmark.fetchRunStatus(pendingCampaign.runUrl), '');
    const hasFailed = reply.ok && reply.run.status === 'completed' && reply.run.conclusion !== 'success';
    // Meanwhile the ledger may have been started over, and nobody waits any more.
    if (!hasFailed || get().pendingCampaign !== pendingCampaign) return null;
    return { pendingCampaign: null, campaignStartError: campaignLaunchFailureMessage(reply.run) };
  }

  /** What a list of campaigns says about those that people started and stopped here. */
  function followCampaigns(campaigns: TestStore['campaigns']): Partial<TestStore> {
    const { pendingCampaign, campaignStartError, stopRequestedCampaignId } = get();
    const isListed = isPendingIn(campaigns);
    const hasActive = campaigns.some(({ status }) => status === 'active');
    const hasStopped = campaigns.some(
      ({ campaignId, status }) => campaignId === stopRequestedCampaignId && status !== 'active',
    );
    return {
      pendingCampaign: isListed ? null : pendingCampaign,
      campaignStartError: isListed || hasActive ? null : campaignStartError,
      ...(hasStopped && { stopRequestedCampaignId: null, campaignStopError: null }),
    };
  }

  const loadCampaigns = load({
    busy: 'campaignsLoading',
    error: 'campaignsError',
    request: (teamName) => quillmark.listTestCampaigns(teamName),
    show: async ({ campaigns }) => {
      const failure = await launchFailure(campaigns);
      return { campaigns, ...followCampaigns(campaigns), ...failure };
    },
    failed: 'Enforce進捗の取得に失敗しました',
  });

  return {
    loadItv2Progress,
    loadCampaigns,

    loadVms: load({
      busy: 'vmFleetLoading',
      error: 'vmFleetError',
      request: (teamName) => quillmark.listTestVms(teamName),
      show: ({ fleet }) => ({ vmFleet: fleet }),
      failed: 'VM一覧を取得できませんでした',
    }),

    startCampaign: async (targetUrl, target) => {
      enterProject();
      const { pendingCampaign, campaigns } = get();
      if (pendingCampaign || campaigns.some(({ status }) => status === 'active')) return;
      await change({
        busy: 'campaignStarting',
        error: 'campaignStartError',
        request: (teamName) => quillmark.startTestCampaign(startRequest(teamName, targetUrl, target)),
        done: ({ campaignId, runUrl }) => ({ pendingCampaign: { campaignId, runUrl, startedAt: Date.now() } }),
        failed: 'Enforceを開始できませんでした',
        next: [get().loadRuns, loadCampaigns, loadItv2Progress],
      });
    },

    resetLedger: (targetUrl, target) =>
      change({
        busy: 'campaignStarting',
        error: 'campaignStartError',
        request: (teamName) => quillmark.resetTestLedger(startRequest(teamName, targetUrl, target)),
        done: () => ({ pendingCampaign: null, stopRequestedCampaignId: null }),
        failed: '判定台帳をやり直せませんでした',
        next: [get().loadRuns, loadCampaigns, loadItv2Progress],
      }),

    stopCampaign: async (campaignId) => {
      enterProject();
      if (get().stopRequestedCampaignId === campaignId) return;
      await change({
        busy: 'campaignStopping',
        error: 'campaignStopError',
        request: (teamName) => quillmark.stopTestCampaign({ teamName, campaignId }),
        done: () => ({ stopRequestedCampaignId: campaignId }),
        failed: 'Enforceを停止できませんでした',
        next: [get().loadRuns, loadCampaigns, loadItv2Progress],
      });
    },
  };
}
