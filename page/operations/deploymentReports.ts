import { quillmark } from '#bridge/page';
import { normalizedProjectName } from '#shared/core/registry';
import { createLatest } from '#shared/lib/async';
import {
  type DeploymentHistory,
  type DeploymentStartInput,
  type DeploymentStartResult,
  type Environment,
  platformHistoryId,
  type StartedDeployment,
} from '#shared/operations/deployment';
import { useProfileStore, useSettingsStore } from '../shell';
import { createReportSpeech } from '../voice';

const ENVIRONMENT_NAMES: Readonly<Record<Environment, string>> = {
  dev: '開発環境',
  test: 'テスト環境',
  staging: 'ステージング環境',
  production: '本番環境',
};
const MAX_TRACKING_MS = 24 * 3_600_000;
const POLL_MS = 10_000;

/** The deployments of one start. They are reported together. */
interface Followed {
  team: string;
  runs: StartedDeployment[];
  results: Map<string, DeploymentHistory>;
  addedAt: number;
}

export function createDeploymentSpeechTracker() {
  let followed: Followed[] = [];

  /** What to say of a start, or null while it is on its way. */
  function reportOf({ team, runs, results }: Followed): string | null {
    const project = normalizedProjectName(team);
    const failed = runs.find(({ id }) => {
      const kind = results.get(id)?.kind;
      return kind !== undefined && kind !== 'success' && kind !== 'skipped';
    });
    if (failed) {
      const place = ENVIRONMENT_NAMES[failed.environment];
      return `${project}の${place}へのデプロイが完了しませんでした。デプロイ画面で結果を確認してください。`;
    }
    const last = runs.at(-1);
    if (!last || runs.some(({ id }) => !results.has(id))) return null;
    return `${project}の${ENVIRONMENT_NAMES[last.environment]}へのデプロイが完了しました。`;
  }

  return {
    track(team: string, started: readonly StartedDeployment[], now = Date.now()): void {
      const known = new Set(followed.filter((entry) => entry.team === team).flatMap(({ runs }) => runs.map(idOf)));
      const runs = started.filter(({ id }) => !known.has(id) && known.add(id));
      if (runs.length > 0) followed.push({ team, runs, results: new Map(), addedAt: now });
    },
    /** The projects that are worth asking about. */
    teams(now = Date.now()): string[] {
      followed = followed.filter(({ addedAt }) => now - addedAt <= MAX_TRACKING_MS);
      return [...new Set(followed.map(({ team }) => team))];
    },
    /** What a project's history says of its starts, the newest first. */
    observe(team: string, history: readonly DeploymentHistory[]): string[] {
      const told = new Set<Followed>();
      const reports = followed
        .filter((entry) => entry.team === team)
        .toReversed()
        .flatMap((entry) => {
          for (const { id } of entry.runs) {
            const result = history.find((finished) => finished.id === platformHistoryId(id));
            if (result) entry.results.set(id, result);
          }
          const report = reportOf(entry);
          if (report === null) return [];
          told.add(entry);
          return [report];
        });
      followed = followed.filter((entry) => !told.has(entry));
      return reports;
    },
    reset(): void {
      followed = [];
    },
  };
}

const idOf = ({ id }: StartedDeployment) => id;

const tracker = createDeploymentSpeechTracker();
const speech = createReportSpeech();
/** What was begun before a reset has no effect after it. */
const latest = createLatest();
let isCurrent = latest.begin();
let isReading = false;
let timer: ReturnType<typeof setInterval> | undefined;

const isWanted = () => useSettingsStore.getState().settings?.deploymentSpeech === true;
const listener = () => (isWanted() ? (useProfileStore.getState().profile?.memberId ?? null) : null);

/** Starts a deployment. Whoever does so hears how it ended, wherever in the console they are by then. */
export async function startDeploymentWithReport(input: DeploymentStartInput): Promise<DeploymentStartResult> {
  const [before, isStillCurrent] = [listener(), isCurrent];
  const reply = await quillmark.startDeployment(input);
  if (before !== null && listener() === before && isStillCurrent()) {
    tracker.track(input.teamName, reply.startedDeployments);
    refreshDeploymentReports();
  }
  return reply;
}

async function refreshDeploymentReports(): Promise<void> {
  if (isReading || listener() === null) return;
  isReading = true;
  const isStillCurrent = isCurrent;
  for (const team of tracker.teams()) {
    const reply = await quillmark.getDeploymentStatus(team).catch(() => null);
    if (!isStillCurrent()) return;
    if (reply?.ok) speech.push(tracker.observe(team, reply.status.history));
  }
  isReading = false;
}

function resetDeploymentReports(): void {
  isCurrent = latest.begin();
  isReading = false;
  tracker.reset();
  speech.clear();
}

useProfileStore.subscribe(({ profile }, { profile: before }) => {
  if (profile?.memberId !== before?.memberId) resetDeploymentReports();
});
useSettingsStore.subscribe(() => {
  if (!isWanted()) resetDeploymentReports();
});

/** Follows what people have started for as long as they are logged in. */
export const deploymentReports = {
  start(): void {
    timer ??= setInterval(refreshDeploymentReports, POLL_MS);
  },
  stop(): void {
    clearInterval(timer);
    timer = undefined;
    resetDeploymentReports();
  },
};
