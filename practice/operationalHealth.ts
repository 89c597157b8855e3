/*
 * Reports the state of a project's automation loop by laying live ticket counts over fixed
 * samples. A request is matched to a sample and to one of the viewer's projects, and is refused if
 * either is missing. The samples hold ages in minutes, which are turned into timestamps against
 * the world's clock when asked. A healthy loop with delegated tickets in progress is reported as
 * running, with its wording replaced.
 */
import { configuredRepositoryForTeam } from '#shared/core/registry';
import type { OperationalHealth, OperationalIncident } from '#shared/incidents/operationalHealth';
import { site } from '#shared/site';
import { projectsOf, withBareToken } from './login';
import { envelope, type MakeService, Refusal } from './service';
import type { World } from './world';

const MINUTE_MS = 60_000;

interface SampleHealth {
  /** Of a loop in which nothing runs at the moment. */
  status: 'healthy' | 'danger' | 'unknown';
  /**
   * Label and detail are shown as they stand, except while the loop counts as running.
   */
  label: string;
  detail: string;
  /**
   * `run` becomes the end of the run's address and `minutesAgo` the time of the incident; the
   * other fields are passed on unchanged.
   */
  incidents?: readonly (Pick<OperationalIncident, 'kind' | 'title' | 'detail'> & { run: number; minutesAgo: number })[];
  progressMinutesAgo: number;
  /**
   * Null means that the project has no deployments: `supported` turns false, and `pendingChanges`
   * becomes null whatever the sample says.
   */
  deployedMinutesAgo: number | null;
  /**
   * Left out, it counts as false, provided that there are deployments at all.
   */
  pendingChanges?: boolean;
  failedDeployments?: number;
  testedMinutesAgo: number | null;
  failedTests?: number;
  /**
   * Left out or zero, it also leaves the time of the latest recovery null.
   */
  recovered?: number;
}

/**
 * Keyed by project key. A project without an entry gets a 404, even for its own members.
 */
const SAMPLES: Readonly<Record<string, SampleHealth>> = {
  pelorin: {
    status: 'healthy',
    label: '正常',
    detail: '実装・テスト・デプロイが予定どおり進んでいます',
    progressMinutesAgo: 6,
    deployedMinutesAgo: 38,
    testedMinutesAgo: 52,
    recovered: 2,
  },
  fendral: {
    status: 'danger',
    label: 'デプロイ停滞',
    detail: 'マージ済みの変更が、2回続けてdevへ反映できていません',
    incidents: [
      {
        kind: 'deployment_stalled',
        title: 'devへのデプロイが2回続けて失敗しています',
        detail: '写真変換サービスのビルドが、依存パッケージの取得で止まっています',
        run: 18264403,
        minutesAgo: 41,
      },
      {
        kind: 'workflow_failure',
        title: '夜間の依存更新が失敗しました',
        detail: 'ロックファイルの競合を自動で解消できませんでした',
        run: 18260177,
        minutesAgo: 465,
      },
    ],
    progressMinutesAgo: 41,
    deployedMinutesAgo: 95,
    pendingChanges: true,
    failedDeployments: 2,
    testedMinutesAgo: 130,
  },
  qtm: {
    status: 'danger',
    label: 'テスト停滞',
    detail: '結合テストが3回続けて最後まで進んでいません',
    incidents: [
      {
        kind: 'tests_stalled',
        title: '結合テストが3回続けて中断しました',
        detail: 'テスト用の見積データを用意する段階で時間切れになっています',
        run: 18259920,
        minutesAgo: 74,
      },
    ],
    progressMinutesAgo: 74,
    deployedMinutesAgo: 400,
    testedMinutesAgo: 74,
    failedTests: 3,
  },
  'tavin-hr': {
    status: 'healthy',
    label: '正常',
    detail: '新しい依頼を待っています',
    progressMinutesAgo: 640,
    deployedMinutesAgo: 820,
    testedMinutesAgo: 790,
  },
  morva: {
    status: 'unknown',
    label: '未確認',
    detail: '自動化ループの実行記録がまだありません',
    progressMinutesAgo: 3 * 1440,
    deployedMinutesAgo: null,
    testedMinutesAgo: null,
  },
};

/** How many of the project's tickets the agent works on. */
function runningTickets(world: World, projectKey: string): number {
  // Tickets refer to states by id, so the name has to be resolved within the project first. An
  // unknown project has no such states and thus counts zero.
  const states = world.projects.get(projectKey)?.states.filter(({ name }) => name === '実装中') ?? [];
  return [...world.tickets.values()].filter(
    (ticket) =>
      ticket.projectKey === projectKey && ticket.aiDelegated && states.some(({ id }) => id === ticket.stateId),
  ).length;
}

/** Judges how each project's automation loop is doing. */
export const operationalHealth: MakeService = (world) => ({
  host: site.PLATFORM_HOST,
  form: envelope,
  routes: withBareToken(world, {
    'GET /api/quillmark/projects/:key/operations-health': (request, viewer): Omit<OperationalHealth, 'teamName'> => {
      const key = request.param('key');
      const sample = SAMPLES[key];
      const project = projectsOf(world, viewer).find((own) => own.project.key === key)?.project;
      // A missing sample and a project that is not the viewer's give the same answer.
      if (!sample || !project) throw new Refusal(404, '自動化ループの記録がありません');
      // Read once, so that all times in one answer agree: pelorin's last test lies exactly 52
      // minutes before `checkedAt`.
      const now = world.now().getTime();
      const ago = (minutes: number) => new Date(now - minutes * MINUTE_MS).toISOString();
      const agoOrNull = (minutes: number | null) => (minutes === null ? null : ago(minutes));
      // The configured repository goes by the project's name, the fallback by its key. The links
      // to the incidents' runs are built on the result.
      const repository = configuredRepositoryForTeam(project.name) ?? `tavinlab/${key}`;
      const activeRuns = runningTickets(world, key);
      // Trouble outranks activity: pelorin with two such tickets turns from healthy to running and
      // says so with the number 2, while fendral stays at danger and merely reports its count in
      // `activeRuns`.
      const isRunning = sample.status === 'healthy' && activeRuns > 0;
      return {
        repository,
        status: isRunning ? 'running' : sample.status,
        label: isRunning ? '稼働中' : sample.label,
        detail: isRunning ? `${activeRuns}件を自動で実装しています` : sample.detail,
        incidents: (sample.incidents ?? []).map(({ run, minutesAgo, ...incident }) => ({
          ...incident,
          runUrl: `https://github.com/${repository}/actions/runs/${run}`,
          occurredAt: ago(minutesAgo),
        })),
        checkedAt: ago(0),
        activeRuns,
        lastProgressAt: ago(sample.progressMinutesAgo),
        deployment: {
          supported: sample.deployedMinutesAgo !== null,
          pendingChanges: sample.deployedMinutesAgo === null ? null : (sample.pendingChanges ?? false),
          lastSuccessAt: agoOrNull(sample.deployedMinutesAgo),
          failuresAfterSuccess: sample.failedDeployments ?? 0,
        },
        tests: {
          lastRunAt: agoOrNull(sample.testedMinutesAgo),
          activeRuns: 0,
          consecutiveFailures: sample.failedTests ?? 0,
        },
        recoveredInterruptions: {
          count: sample.recovered ?? 0,
          latestAt: sample.recovered ? ago(190) : null,
        },
      };
    },
  }),
});
