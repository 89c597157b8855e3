/*
 * Turns what is known of a campaign and of the machines into the texts, colours and numbers of the
 * diagram. The status, the labels and the places are worked out by pure functions, and
 * enforceFigures joins them into one object. Null sources mean that something is unread or absent,
 * and they lead to dashes or fallback values. A pending start takes precedence over the campaign
 * that is on show.
 */
import type { IntegrationCampaign } from '#shared/tests/campaigns';
import type { IntegrationVmFleet } from '#shared/tests/fleet';
import { CLOUDFLARE_TEST_CONCURRENCY, testPoolCounts } from '../tests';

/** What the diagram of a campaign says, and in which colours. */

export const COLOR_CONTROL = 'var(--accent)';
export const COLOR_EXECUTION = '#3b82f6';
export const COLOR_RESULT = '#8b5cf6';
export const COLOR_NEXT = '#f59e0b';
export const COLOR_NG_LOOP = '#ef4444';
export const COLOR_FIXED = '#10b981';
const COLOR_IDLE = 'var(--text-muted)';

/**
 * Applies while a start is pending and there is no campaign whose maximum could be shown.
 */
const DEFAULT_MAX_RUNS = 30;

interface CampaignStatus {
  label: string;
  color: string;
  active: boolean;
}

/**
 * Keyed by the status type, so a new status does not compile until it has an entry here.
 */
const STATUS: Readonly<Record<IntegrationCampaign['status'], CampaignStatus>> = {
  active: { label: '自動実行中', color: COLOR_CONTROL, active: true },
  completed: { label: '完了', color: COLOR_FIXED, active: false },
  stopped: { label: '停止', color: COLOR_IDLE, active: false },
  aborted: { label: '異常終了', color: COLOR_NG_LOOP, active: false },
};

/**
 * The order of the checks is the precedence: pending start, error, known campaign, loading.
 * Loading comes last so that a campaign already on show keeps its status during a refresh.
 */
export function campaignStatus(
  campaign: Pick<IntegrationCampaign, 'status'> | null,
  pendingCampaignId: string | null,
  loading: boolean,
  error: string | null,
): CampaignStatus {
  if (pendingCampaignId !== null) return { label: '起動準備中', color: COLOR_NEXT, active: true };
  if (error !== null) return { label: '取得失敗', color: COLOR_NG_LOOP, active: false };
  if (campaign) return STATUS[campaign.status];
  return loading
    ? { label: '状態取得中', color: COLOR_NEXT, active: true }
    : { label: '待機中', color: COLOR_IDLE, active: false };
}

/** The places for machines that implement tickets; free ones may have no machine yet. */
export function agentPoolStats(fleet: IntegrationVmFleet | null): ReturnType<typeof testPoolCounts> {
  const machines = fleet?.vms.filter(({ pool }) => pool === 'agent') ?? [];
  const busy = machines.filter(({ state }) => state === 'busy').length;
  const offline = machines.filter(({ state }) => state === 'offline').length;
  // Busy and offline machines take up places even beyond the reserved number, which keeps idle
  // from going below zero. With 2 reserved, 3 busy and 1 offline the capacity is 4 and idle is 0.
  const capacity = fleet?.pools ? Math.max(fleet.pools.agent.capacity, busy + offline) : machines.length;
  return { capacity, busy, idle: capacity - busy - offline };
}

export interface EnforceSources {
  /** The active campaign, else the newest. */
  campaign: IntegrationCampaign | null;
  /** A start that the platform accepted and does not list yet. */
  pendingCampaignId: string | null;
  campaignLoading: boolean;
  /**
   * Just its being null or not matters here; the text itself does not reach the figures.
   */
  campaignError: string | null;
  fleet: IntegrationVmFleet | null;
  fleetLoading: boolean;
  fleetError: string | null;
}

/**
 * An error or a running refresh is told even when an earlier fleet is still at hand.
 */
function fleetStatus({ fleet, fleetLoading, fleetError }: EnforceSources): string {
  if (fleetError !== null) return 'Sandbox取得失敗';
  if (fleetLoading) return 'Sandbox更新中';
  return fleet ? 'Sandbox最新' : 'Sandbox未取得';
}

export type EnforceFigures = ReturnType<typeof enforceFigures>;

/**
 * The running runs are counted by the caller. They stand in the run label when there is neither a
 * pending start nor a campaign, and they make the diagram working even if the status is not
 * active.
 */
export function enforceFigures(sources: EnforceSources, runningRuns: number) {
  const { campaign, pendingCampaignId, campaignLoading, campaignError, fleet } = sources;
  const isPending = pendingCampaignId !== null;
  // While a start is pending, the campaign on show belongs to an earlier one.
  const current = isPending ? null : campaign;
  const [testPool, agentPool] = [testPoolCounts(fleet), agentPoolStats(fleet)];
  const testCapacity = fleet?.pools?.integration.capacity ?? CLOUDFLARE_TEST_CONCURRENCY;
  // A dash keeps an unread fleet apart from one that was read and has no places, which reads 0/0枠.
  const placesOf = ({ busy, capacity }: typeof testPool) => (fleet ? `${busy}/${capacity}枠` : '—');

  function roundLabel(): string {
    if (campaignError !== null) return '状態不明';
    // Round 0 reads as waiting, just like no campaign.
    return current?.round ? `第${current.round}周` : '待機中';
  }
  function runLabel(): string {
    // Uses the earlier campaign on purpose, since its maximum is the best known figure for the
    // next one.
    if (isPending) return `0 / ${campaign?.maxRuns ?? DEFAULT_MAX_RUNS} run`;
    return current ? `${current.runCount} / ${current.maxRuns} run` : `${runningRuns} 実行中`;
  }

  const status = campaignStatus(campaign, pendingCampaignId, campaignLoading, campaignError);
  return {
    status,
    isPending,
    isWorking: status.active || runningRuns > 0,
    roundLabel: roundLabel(),
    runLabel: runLabel(),
    maxParallel: Math.min(current?.unitsPerRun ?? testCapacity, testCapacity),
    progress: current?.progressPercent ?? 0,
    caseLine: current ? `${current.processedCases} / ${current.totalCases} ケース` : 'キャンペーン未開始',
    testPool,
    testPlaces: placesOf(testPool),
    agentPool,
    agentPlaces: placesOf(agentPool),
    fleetStatus: fleetStatus(sources),
    freePlaces: fleet ? `空き枠 テスト ${testPool.idle} / 実装 ${agentPool.idle}` : '空き枠 未取得',
  };
}
