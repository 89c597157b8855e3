import { usageRefresh } from '../agents';
import { useBoardStore } from '../board';
import { rescuePreparation } from '../detail';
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

/** Starts it all and gives the way to stop it. */
export function runInBackground(): () => void {
  for (const work of BACKGROUND_WORK) work.start();
  return () => {
    for (const work of BACKGROUND_WORK) work.stop();
  };
}
