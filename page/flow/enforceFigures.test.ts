/*
 * Checks the figures of the campaign diagram against small hand-made sources. The builders send
 * campaigns and fleets through the shared schemas, so the sources have the shape that the real
 * data must have. The tests then cover the precedence of the status, the counting of places, the
 * limit on parallel units, and what is shown while a start is pending or nothing has been read.
 */
import { expect, test } from 'vitest';
import { integrationCampaignSummarySchema } from '#shared/tests/campaigns';
import { type IntegrationVm, integrationVmFleetSchema } from '#shared/tests/fleet';
import { agentPoolStats, campaignStatus, type EnforceSources, enforceFigures } from './enforceFigures';

/**
 * The changes are spread last, so they override the defaults before the schema checks the whole.
 */
const campaign = (changes: object = {}) =>
  integrationCampaignSummarySchema.parse({
    campaignId: 'itv2-1',
    mode: 'enforce',
    status: 'active',
    stopReason: null,
    seq: 1,
    updatedAt: '2026-01-05T00:00:00Z',
    round: 3,
    runCount: 4,
    maxRuns: 20,
    unitsPerRun: 8,
    currentRequestId: null,
    currentScopes: [],
    totalCases: 80,
    processedCases: 60,
    remainingCases: 20,
    okCases: 60,
    ngCases: 0,
    unknownCases: 0,
    deferredCases: 0,
    progressPercent: 75,
    targetOrigin: '',
    firebaseProjectId: '',
    runUrl: null,
    ...changes,
  });
/**
 * Without a capacity the pools are null, which stands for a fleet whose reserved places are
 * unknown. The ids start again at 0 in each pool, so the name tells machines apart.
 */
const fleet = (states: Partial<Record<IntegrationVm['pool'], IntegrationVm['state'][]>>, capacity?: number) =>
  integrationVmFleetSchema.parse({
    fetchedAt: '2026-01-05T00:00:00Z',
    jobDetailsComplete: true,
    summary: { total: 0, busy: 0, idle: 0, offline: 0 },
    pools:
      capacity === undefined
        ? null
        : { integration: { capacity, busy: 0 }, agent: { capacity, busy: 0 }, deploy: { busy: 0 } },
    vms: Object.entries(states).flatMap(([pool, machines]) =>
      machines.map((state, id) => ({
        id,
        name: `${pool}-${id}`,
        number: null,
        pool,
        os: 'Linux',
        state,
        labels: [],
        job: null,
      })),
    ),
  });
const nothing: EnforceSources = {
  campaign: null,
  pendingCampaignId: null,
  campaignLoading: false,
  campaignError: null,
  fleet: null,
  fleetLoading: false,
  fleetError: null,
};
/**
 * Two running runs are passed throughout, which is where "2 実行中" comes from below.
 */
const figures = (changes: Partial<EnforceSources>) => enforceFigures({ ...nothing, ...changes }, 2);

// The first rows set several sources at once to fix their order: a pending start beats an error,
// and an error beats the campaign that is already known.
test.each<[string, boolean, Parameters<typeof campaignStatus>]>([
  ['起動準備中', true, [{ status: 'completed' }, 'itv2-2', true, '接続できません']],
  ['取得失敗', false, [{ status: 'active' }, null, true, '接続できません']],
  ['状態取得中', true, [null, null, true, null]],
  ['待機中', false, [null, null, false, null]],
  ['自動実行中', true, [{ status: 'active' }, null, true, null]],
  ['完了', false, [{ status: 'completed' }, null, false, null]],
  ['停止', false, [{ status: 'stopped' }, null, false, null]],
  ['異常終了', false, [{ status: 'aborted' }, null, false, null]],
])('the campaign reads "%s"', (label, active, sources) => {
  expect(campaignStatus(...sources)).toMatchObject({ label, active });
});

test('places count at least the machines that are there', () => {
  // Three busy machines and one offline exceed the 2 reserved places, so the capacity rises to 4
  // and no place is idle. Without pools the capacity is the number of machines.
  const machines = fleet({ agent: ['busy', 'busy', 'busy', 'offline'], integration: ['busy'] }, 2);
  expect(agentPoolStats(machines)).toEqual({ capacity: 4, busy: 3, idle: 0 });
  expect(agentPoolStats(fleet({ agent: ['busy', 'idle'] }))).toEqual({ capacity: 2, busy: 1, idle: 1 });
  expect(figures({ fleet: machines })).toMatchObject({ testPlaces: '1/2枠', freePlaces: '空き枠 テスト 1 / 実装 0' });
});

// The campaign wants 8 units per run, so 10 places still give 8. A capacity of 0 is kept as 0, and
// just a missing one falls back to the default.
test.each([
  [6, 6],
  [10, 8],
  [0, 0],
  [undefined, 6],
])('of %s reserved places a campaign uses %i at once', (capacity, maxParallel) => {
  expect(figures({ campaign: campaign(), fleet: fleet({}, capacity) }).maxParallel).toBe(maxParallel);
});

test('a start that is not listed yet hides the figures of the campaign before it', () => {
  const shown = { roundLabel: '第3周', runLabel: '4 / 20 run', progress: 75, caseLine: '60 / 80 ケース' };
  expect(figures({ campaign: campaign() })).toMatchObject(shown);
  // Its 2 units per run must not limit the pending start, which is why 6 parallel units are
  // expected. The maximum of 20 runs is still taken from it.
  const earlier = campaign({ status: 'completed', unitsPerRun: 2 });
  expect(figures({ campaign: earlier, pendingCampaignId: 'itv2-2' })).toMatchObject({
    roundLabel: '待機中',
    runLabel: '0 / 20 run',
    progress: 0,
    caseLine: 'キャンペーン未開始',
    maxParallel: 6,
  });
  expect(figures({ campaignError: '接続できません', campaign: campaign() })).toMatchObject({
    ...shown,
    roundLabel: '状態不明',
  });
});

test('what nobody has read yet is said, not guessed', () => {
  const unread = { runLabel: '2 実行中', testPlaces: '—', agentPlaces: '—', freePlaces: '空き枠 未取得' };
  expect(figures({})).toMatchObject({ ...unread, fleetStatus: 'Sandbox未取得' });
  expect(figures({ fleetLoading: true }).fleetStatus).toBe('Sandbox更新中');
  // An error wins over loading and over a fleet that was read earlier.
  expect(figures({ fleetLoading: true, fleetError: '失敗', fleet: fleet({}) }).fleetStatus).toBe('Sandbox取得失敗');
  expect(figures({ fleet: fleet({}) }).fleetStatus).toBe('Sandbox最新');
});
