import { create } from 'zustand';
import { quillmark } from '#bridge/page';
import type { FindingIssue } from '#shared/board/finding';
import { createCache } from '#shared/lib/async';
import type { IntegrationRunSummary } from '#shared/tests/records';
import { currentTeamName, orRefusal } from '../shell';
import { type CampaignActions, campaignActions } from './campaignActions';
import { createProjectScope } from './projectScope';
import { emptyProject, initialWindowData, isRunOf, type OwnRun, type ProjectData, type WindowData } from './testState';

export interface RunRequest {
  /** Unit ids. */
  scopes: string[];
  /** Their names, in the same order. */
  scopeNames: string[];
  targetUrl: string;
  /** Case ids, or a unit id followed by ":*"; all cases when left out. */
  cases?: string[];
}

interface RunActions {
  /** Reads the catalogue, then the runs. Call it first after a change of project. */
  loadManifest(): Promise<void>;
  loadRuns(): Promise<void>;
  /** Starts tests and waits for their result, which may take half an hour. */
  run(request: RunRequest): Promise<void>;
  select(requestId: string | null): void;
  clearRunError(): void;
  /** Reads the result of a run that has ended, unless it is known or could not be read before. */
  ensureResult(run: IntegrationRunSummary): Promise<void>;
  /** For people who want a result that could not be read after all. */
  retryResult(run: IntegrationRunSummary): Promise<void>;
  pollLive(run: IntegrationRunSummary): Promise<void>;
  cancelRun(run: IntegrationRunSummary): Promise<void>;
  cancelAllRuns(): Promise<void>;
  loadFindingIssues(): Promise<void>;
}

/** The test centre of the chosen project, as every page sees it. No action throws; pages decide when to load. */
export interface TestStore extends ProjectData, WindowData, RunActions, CampaignActions {}

const without = <Value>(record: Readonly<Record<string, Value>>, key: string): Record<string, Value> =>
  Object.fromEntries(Object.entries(record).filter(([other]) => other !== key));

/** The first ticket of each case counts. */
const byCase = (issues: readonly FindingIssue[]): Record<string, FindingIssue> =>
  Object.fromEntries(issues.toReversed().map((issue) => [issue.caseId, issue]));

export const useIntegrationTestStore = create<TestStore>()((set, get) => {
  const scope = createProjectScope(get, set);

  const loadRuns = scope.load({
    busy: 'runsLoading',
    error: 'runsError',
    request: (teamName) =>
      quillmark.listTestRuns({
        teamName,
        unitIds: (get().manifest?.units ?? []).filter(({ enabled }) => enabled).map(({ id }) => id),
      }),
    show: ({ runs }) => ({ ghRuns: runs, ghRunsLoaded: true }),
    failed: '実行一覧の取得に失敗しました',
  });

  /** Requests in flight, by run: however often a page asks, one is enough. */
  const resultsUnderway = new Set<string>();
  const liveUnderway = new Set<string>();

  async function once(underway: Set<string>, requestId: string, work: () => Promise<void>): Promise<void> {
    if (underway.has(requestId)) return;
    underway.add(requestId);
    await work();
    underway.delete(requestId);
  }

  const setOwnRun = (requestId: string, run: OwnRun) =>
    set(({ myRuns }) => ({ myRuns: { ...myRuns, [requestId]: run } }));

  const findings = createCache(0, async (teamName: string) => {
    const reply = await orRefusal(quillmark.listFindingIssues(teamName), '');
    if (reply.ok && scope.isShown(teamName)) {
      set({ findingIssues: byCase(reply.issues), findingIssuesLoaded: true });
    }
  });

  quillmark.onTestProgress((progress) => {
    const run = progress.requestId ? get().myRuns[progress.requestId] : undefined;
    if (progress.requestId && run) setOwnRun(progress.requestId, { ...run, progress });
  });

  return {
    ...emptyProject,
    ...initialWindowData,
    ...campaignActions(get, scope),

    loadManifest: scope.load({
      busy: 'manifestLoading',
      error: 'manifestError',
      request: (teamName) => quillmark.fetchTestManifest(teamName),
      // Results that could not be read are asked for again: a lost connection must not pass for a test that never ran.
      show: ({ manifest, warning }) => ({ manifest, manifestWarning: warning, resultErrors: {} }),
      refused: { manifest: null, manifestWarning: null },
      failed: 'テスト定義の取得に失敗しました',
      next: [loadRuns],
    }),
    loadRuns,

    run: async ({ scopes, scopeNames, targetUrl, cases = [] }) => {
      if (scopes.length === 0) return;
      const teamName = currentTeamName();
      const isBusy = Object.values(get().myRuns).some(
        (run) => isRunOf(run, teamName) && run.scopes.some((id) => scopes.includes(id)),
      );
      if (isBusy) {
        set({ lastRunError: '選択したユニットのテストが実行中です。完了を待ってください' });
        return;
      }
      const requestId = crypto.randomUUID();
      setOwnRun(requestId, { scopes, scopeNames, progress: null, startedAt: Date.now(), teamName });
      set({ lastRunError: null, selectedRequestId: requestId });
      const reply = await orRefusal(
        quillmark.runIntegrationTest({ scopes, targetUrl, teamName, cases, requestId }),
        'テスト結果の取得に失敗しました。もう一度お試しください',
      );
      const { results, cancelRequestedRunIds } = get();
      if (reply.ok) set({ results: { ...results, [requestId]: reply } });
      else if (!cancelRequestedRunIds[requestId]) set({ lastRunError: reply.error });
      // Pages show the run from here until the history lists it as ended: in between it would vanish under people.
      await loadRuns();
      set(({ myRuns }) => ({ myRuns: without(myRuns, requestId) }));
    },

    select: (requestId) => set({ selectedRequestId: requestId }),
    clearRunError: () => set({ lastRunError: null }),

    ensureResult: async ({ runId, requestId }) => {
      if (get().results[requestId] || get().resultErrors[requestId] !== undefined) return;
      await once(resultsUnderway, requestId, async () => {
        const request = { runId, requestId, teamName: currentTeamName() };
        const reply = await orRefusal(quillmark.fetchTestRunResult(request), '結果の取得に失敗しました');
        set(({ results, resultErrors }) =>
          reply.ok
            ? { results: { ...results, [requestId]: reply } }
            : { resultErrors: { ...resultErrors, [requestId]: reply.error } },
        );
      });
    },

    retryResult: (run) => {
      set(({ resultErrors }) => ({ resultErrors: without(resultErrors, run.requestId) }));
      return get().ensureResult(run);
    },

    pollLive: ({ runId, requestId }) =>
      once(liveUnderway, requestId, async () => {
        const request = { runId, requestId, teamName: currentTeamName() };
        const reply = await orRefusal(quillmark.fetchTestLive(request), '');
        if (reply.ok) set(({ liveByRequest }) => ({ liveByRequest: { ...liveByRequest, [requestId]: reply.live } }));
      }),

    cancelRun: async ({ status, runId, requestId }) => {
      if (status === 'completed' || get().cancelRequestedRunIds[requestId]) return;
      const teamName = scope.enterProject();
      set(({ cancelRunErrors, cancelRequestedRunIds }) => ({
        cancelRunErrors: without(cancelRunErrors, requestId),
        cancelRequestedRunIds: { ...cancelRequestedRunIds, [requestId]: true },
      }));
      const reply = await orRefusal(
        quillmark.cancelTestRun({ teamName, runId, requestId }),
        '通常テストを停止できませんでした',
      );
      if (!scope.isShown(teamName)) return;
      if (reply.ok) {
        loadRuns();
        return;
      }
      set(({ cancelRunErrors, cancelRequestedRunIds }) => ({
        cancelRunErrors: { ...cancelRunErrors, [requestId]: reply.error },
        cancelRequestedRunIds: without(cancelRequestedRunIds, requestId),
      }));
    },

    cancelAllRuns: () =>
      scope.change({
        busy: 'cancelAllRunsBusy',
        error: 'cancelAllRunsError',
        request: (teamName) => quillmark.cancelAllTestRuns({ teamName }),
        done: ({ cancelled, dispatchingStopped }) => ({ cancelAllRunsLast: { cancelled, dispatchingStopped } }),
        failed: '実行中のテストを停止できませんでした',
        next: [loadRuns, get().loadVms, get().loadItv2Progress],
      }),

    loadFindingIssues: async () => {
      const teamName = scope.enterProject();
      if (teamName) await findings.get(teamName);
    },
  };
});
