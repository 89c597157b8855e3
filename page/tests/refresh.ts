import { useEffect, useEffectEvent } from 'react';
import type { AppSettings } from '#shared/core/settings';
import { isRunning } from './runHistory';
import type { RunSelection } from './runSelection';
import { type TestStore, useIntegrationTestStore } from './testStore';

const REFRESH_MS = 30_000;
const LIVE_MS = 15_000;
const LAUNCH_MS = 10_000;

interface Refresh {
  /** Done at the start, whether people see the window or not. */
  atOnce?(): unknown;
  again(): unknown;
  /** Goes on while nobody sees the window. */
  evenHidden?: boolean;
}

/** Keeps something fresh for as long as it is shown. Another subject starts afresh; null is nothing to refresh. */
export function useRefresh(subject: unknown, interval: number, { atOnce, again, evenHidden = false }: Refresh): void {
  const begin = useEffectEvent(() => atOnce?.());
  const goOn = useEffectEvent(() => {
    if (evenHidden || !document.hidden) again();
  });
  useEffect(() => {
    if (subject === null) return;
    begin();
    const timer = setInterval(() => goOn(), interval);
    return () => clearInterval(timer);
  }, [subject, interval]);
}

/** A subject that is the same for as long as its parts are. */
const subjectOf = (...parts: unknown[]) => JSON.stringify(parts);

export const activeCampaign = ({ campaigns }: Pick<TestStore, 'campaigns'>) =>
  campaigns.find(({ status }) => status === 'active');

/** Everything that the test page reads again and again. Its views read the store alone. */
export function useTestRefresh({ teamName, teamRepos, repoSlug }: AppSettings, { own, listed }: RunSelection): void {
  const campaign = useIntegrationTestStore(activeCampaign);
  const campaignRun = useIntegrationTestStore((store) =>
    store.ghRuns.find(({ requestId }) => requestId === campaign?.currentRequestId),
  );
  const launchingId = useIntegrationTestStore((store) => store.pendingCampaign?.campaignId ?? null);
  const actions = useIntegrationTestStore.getState();

  const refresh = () => {
    actions.loadCampaigns();
    actions.loadItv2Progress();
    actions.loadFindingIssues();
  };
  useRefresh(subjectOf(teamName, teamRepos, repoSlug), REFRESH_MS, {
    atOnce: () => {
      // The runs follow the catalogue.
      actions.loadManifest();
      refresh();
    },
    again: () => {
      // A catalogue that could not be read at first, perhaps for want of a connection, is still missed.
      if (useIntegrationTestStore.getState().manifest) actions.loadRuns();
      else actions.loadManifest();
      refresh();
    },
  });

  // Each reading of the history brings a new record of the run, and so its newest progress.
  useRefresh(listed && !own && isRunning(listed) ? listed : null, LIVE_MS, {
    atOnce: () => listed && actions.pollLive(listed),
    again: async () => {
      if (listed) await actions.pollLive(listed);
      actions.loadRuns();
    },
  });

  const followCampaign = async () => {
    await (campaignRun && isRunning(campaignRun) ? actions.pollLive(campaignRun) : actions.loadRuns());
    actions.loadCampaigns();
  };
  useRefresh(
    campaign
      ? subjectOf(campaign.campaignId, campaign.currentRequestId, campaignRun?.runId, campaignRun?.status)
      : null,
    REFRESH_MS,
    { atOnce: followCampaign, again: followCampaign },
  );

  useRefresh(launchingId, LAUNCH_MS, {
    again: () => {
      actions.loadCampaigns();
      actions.loadRuns();
    },
    evenHidden: true,
  });

  useEffect(() => {
    if (listed && !isRunning(listed) && listed.conclusion !== 'cancelled') {
      useIntegrationTestStore.getState().ensureResult(listed);
    }
  }, [listed]);
}
