import { quillmark } from '#bridge/page';
import { isSameProject } from '#shared/core/registry';
import type { AppSettings } from '#shared/core/settings';
import { createPasses, mapWithConcurrency } from '#shared/lib/async';
import { pollInterval, useSettingsStore } from '../shell';
import { isReportingTickets, reportTicketStatusChanges, ticketNotificationRevision } from '../voice';

const PROJECT_LIST_TTL_MS = 60_000;
const CONCURRENCY = 3;

/** By their keys. */
let projects: readonly string[] = [];
let projectsReadAt = Number.NEGATIVE_INFINITY;
const passes = createPasses();

/** A list that cannot be read leaves the one before, and is asked for again by the next pass. */
async function refreshProjectList(isCurrent: () => boolean): Promise<void> {
  if (Date.now() - projectsReadAt < PROJECT_LIST_TTL_MS) return;
  const reply = await quillmark.listTeams().catch(() => null);
  if (!isCurrent() || !reply?.ok) return;
  projects = reply.teams.map(({ id }) => id);
  projectsReadAt = Date.now();
}

/** The board's own polling tells of the chosen project. */
const isChosen = (project: string) => isSameProject(useSettingsStore.getState().settings?.teamName ?? '', project);

async function reportProject(project: string, isCurrent: () => boolean): Promise<void> {
  if (!isCurrent() || isChosen(project)) return;
  const revision = ticketNotificationRevision(project);
  const completedVisibleDays = useSettingsStore.getState().settings?.completedVisibleDays;
  const reply = await quillmark.fetchBoard(project, { completedVisibleDays }).catch(() => null);
  // Meanwhile somebody else may have reported a newer board.
  if (!isCurrent() || isChosen(project) || ticketNotificationRevision(project) !== revision) return;
  if (reply?.ok && reply.snapshot.teamId === project) reportTicketStatusChanges(reply.snapshot);
}

/** Reads the boards of all other projects and tells what has changed there. */
async function refreshProjectNotifications(): Promise<void> {
  if (!isReportingTickets(useSettingsStore.getState().settings)) return;
  await passes.run(async (isCurrent) => {
    await refreshProjectList(isCurrent);
    await mapWithConcurrency(projects, CONCURRENCY, (project) => reportProject(project, isCurrent));
  });
}

let timer: ReturnType<typeof setInterval> | undefined;
let unsubscribe = () => {};

function armTimer(): void {
  clearInterval(timer);
  timer = setInterval(refreshProjectNotifications, pollInterval());
}

function followVisibility(): void {
  armTimer();
  if (document.visibilityState === 'visible') refreshProjectNotifications();
}

function followSettings({ settings }: { settings: AppSettings | null }, before: { settings: AppSettings | null }) {
  const isOtherListener =
    settings?.userName !== before.settings?.userName ||
    isReportingTickets(settings) !== isReportingTickets(before.settings);
  if (isOtherListener) passes.abandon();
  if (isOtherListener || settings?.teamName !== before.settings?.teamName) refreshProjectNotifications();
}

/** Keeps people informed about the tickets of the projects that they do not have on screen. */
export const projectNotifications = {
  start(): void {
    if (timer !== undefined) return;
    armTimer();
    document.addEventListener('visibilitychange', followVisibility);
    unsubscribe = useSettingsStore.subscribe(followSettings);
    refreshProjectNotifications();
  },
  stop(): void {
    clearInterval(timer);
    timer = undefined;
    document.removeEventListener('visibilitychange', followVisibility);
    unsubscribe();
    passes.abandon();
    projects = [];
    projectsReadAt = Number.NEGATIVE_INFINITY;
  },
};
