import { usageRefresh } from '../agents';
import { useBoardStore } from '../board';
import { rescuePreparation } from '../detail';
import { productionErrorReports, projectHealthSchedule, projectNotifications } from '../incidents';
import { deploymentReports } from '../operations';
import { ticketReports } from '../voice';

/** What runs while somebody is logged in, in the order in which it starts. */
const BACKGROUND_WORK: readonly { start(): void; stop(): void }[] = [
  ticketReports,
  rescuePreparation,
  { start: () => useBoardStore.getState().startPolling(), stop: () => useBoardStore.getState().stopPolling() },
  deploymentReports,
  usageRefresh,
];

/** What reads all projects, for people who look at one: it begins once their board has had time to come. */
const WIDE_WORK: typeof BACKGROUND_WORK = [projectNotifications, productionErrorReports, projectHealthSchedule];
const FIRST_LOOK_MS = 3000;

/** Starts it all and gives the way to stop it. */
export function runInBackground(): () => void {
  for (const work of BACKGROUND_WORK) work.start();
  const timer = setTimeout(() => {
    for (const work of WIDE_WORK) work.start();
  }, FIRST_LOOK_MS);
  return () => {
    clearTimeout(timer);
    for (const work of [...BACKGROUND_WORK, ...WIDE_WORK]) work.stop();
  };
}
