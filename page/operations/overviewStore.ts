import { useEffect } from 'react';
import { create } from 'zustand';
import { quillmark } from '#bridge/page';
import type { TeamInfo } from '#shared/board/board';
import { storedProjectName } from '#shared/core/registry';
import type { CloudRunErrorsView } from '#shared/incidents/cloudRunErrors';
import type { OperationalHealth } from '#shared/incidents/operationalHealth';
import { createLatest } from '#shared/lib/async';
import type { DeploymentStatus } from '#shared/operations/deployment';
import { useAiUsageStore } from '../agents';
import { useCostStore } from '../costs';
import { orRefusal, readStorage, useProfileStore, writeStorage } from '../shell';

/** How a project stands. What could not be read is null. */
export interface ProjectOverview extends TeamInfo {
  deployment: DeploymentStatus | null;
  /** Its automation. */
  operations: OperationalHealth | null;
  /** The errors of its production environment in the last hour. */
  service: CloudRunErrorsView | null;
  /** What could not be read, by name. */
  errors: readonly string[];
  checkedAt: string;
}

interface Overview {
  /** All that there are, also those that are not read yet. */
  teams: readonly TeamInfo[];
  /** Those that have been read, in the same order. */
  projects: readonly ProjectOverview[];
  loading: boolean;
  /** Why the last refresh failed. */
  error: string | null;
  /** Why the AI accounts could not be read. */
  usageError: string | null;
  /** When all projects had been read. */
  checkedAt: string | null;
  /** When the last refresh ended, well or badly. */
  lastAttemptAt: number | null;
}

export interface OverviewStore extends Overview {
  /** Reads everything anew, one project after the other; each shows as soon as it is read. */
  refresh(): Promise<void>;
  reset(): void;
}

export const OVERVIEW_REFRESH_INTERVAL = 60 * 60_000;

/** Not one project has been read yet, and that is about to change: reading begins once the member is known. */
export function useIsFirstReading({ projects, loading, lastAttemptAt }: Overview): boolean {
  const isMemberUnreadable = useProfileStore(({ profile, error }) => profile === null && error !== '');
  return projects.length === 0 && (loading || (lastAttemptAt === null && !isMemberUnreadable));
}

/** The projects that the refresh under way has still to bring. */
export const unreadTeams = ({ teams, projects }: Overview): TeamInfo[] =>
  teams.filter(({ id }) => projects.every((project) => project.id !== id));

const PROJECT_COUNT_KEY = 'quillmark.overview-projects.v1';

/** For how many projects a panel keeps room before it knows them: nothing jumps when they come. */
export const expectedProjects = ({ teams }: Overview): number =>
  teams.length || Number(readStorage(PROJECT_COUNT_KEY)) || 3;

const NOTHING: Overview = {
  teams: [],
  projects: [],
  loading: false,
  error: null,
  usageError: null,
  checkedAt: null,
  lastAttemptAt: null,
};

const SOURCES = { deployment: 'デプロイ', operations: 'AI稼働', service: '本番ログ' };

async function readProject(team: TeamInfo): Promise<ProjectOverview> {
  const teamName = storedProjectName(team);
  const [deployment, operations, service] = await Promise.all([
    orRefusal(quillmark.getDeploymentStatus(teamName), ''),
    orRefusal(quillmark.getOperationalHealth(teamName), ''),
    orRefusal(quillmark.getCloudRunErrors({ teamName, environment: 'production', hours: 1 }), ''),
  ]);
  const replies = { deployment, operations, service };
  return {
    ...team,
    deployment: deployment.ok ? deployment.status : null,
    operations: operations.ok ? operations.health : null,
    service: service.ok ? service.view : null,
    errors: (['deployment', 'operations', 'service'] as const)
      .filter((source) => !replies[source].ok)
      .map((source) => SOURCES[source]),
    checkedAt: new Date().toISOString(),
  };
}

export const useOverviewStore = create<OverviewStore>()((set, get) => {
  const latest = createLatest();

  async function readUsage(isLatest: () => boolean): Promise<void> {
    const reply = await orRefusal(quillmark.getCloudflareAccountUsage(), 'AI利用枠を取得できませんでした');
    if (!isLatest()) return;
    set({ usageError: reply.ok ? null : reply.error });
    if (reply.ok) useAiUsageStore.getState().applyCloudflareAccounts(reply.accounts);
  }

  async function readProjects(isLatest: () => boolean): Promise<void> {
    const list = await orRefusal(quillmark.listTeams(), 'プロジェクト情報を取得できませんでした');
    if (!isLatest()) return;
    if (!list.ok) {
      set({ error: list.error });
      return;
    }
    const teams = list.teams.map(({ id, name }) => ({ id, name: name.trim() || id }));
    writeStorage(PROJECT_COUNT_KEY, String(teams.length));
    const known = new Map(get().projects.map((project) => [project.id, project]));
    const show = () => set({ teams, projects: teams.flatMap(({ id }) => known.get(id) ?? []) });
    show();
    for (const team of teams) {
      const project = await readProject(team);
      if (!isLatest()) return;
      known.set(team.id, project);
      show();
    }
    set({ error: null, checkedAt: new Date().toISOString() });
  }

  return {
    ...NOTHING,
    refresh: async () => {
      if (get().loading) return;
      const isLatest = latest.begin();
      set({ loading: true });
      const costs = useCostStore.getState();
      await Promise.all([costs.refresh(), costs.loadFixedMonthlyCosts(), readUsage(isLatest), readProjects(isLatest)]);
      if (isLatest()) set({ loading: false, lastAttemptAt: Date.now() });
    },
    reset: () => {
      latest.invalidate();
      set(NOTHING);
    },
  };
});

useProfileStore.subscribe(({ profile }, { profile: before }) => {
  if (profile?.memberId !== before?.memberId) useOverviewStore.getState().reset();
});

/**
 * Keeps the overview fresh while it is shown. The caller's clock tells when it has grown old: a timer of an
 * hour would stand still while the computer sleeps, and people would begin the day with yesterday's state.
 */
export function useOverview(now: number): OverviewStore {
  const overview = useOverviewStore();
  const { loading, lastAttemptAt, refresh } = overview;
  const isSignedIn = useProfileStore(({ profile }) => profile !== null);
  const isDue = lastAttemptAt === null || now - lastAttemptAt >= OVERVIEW_REFRESH_INTERVAL;
  useEffect(() => {
    if (isSignedIn && isDue && !loading) refresh();
  }, [isSignedIn, isDue, loading, refresh]);
  useEffect(() => {
    // A console that started without a network would otherwise wait up to a minute for its member.
    const { profile, error, load } = useProfileStore.getState();
    if (!profile && error) load();
  }, []);
  return overview;
}
