import { quillmark } from '#bridge/page';
import type { BoardIssue, BoardSnapshot } from '#shared/board/board';
import type { AppSettings } from '#shared/core/settings';
import { boardEvents, computeNotifications } from '../board';
import { useSettingsStore } from '../shell';
import { createReportSpeech } from './speechReports';
import { createTicketStatusTracker, TICKET_STATUS_SPEECH_PREVIEW } from './ticketStatus';

const tracker = createTicketStatusTracker();
const speech = createReportSpeech();
/** Stands for a project of which nothing is recorded. Each reset brings a new one. */
let unseenRevision = {};

/**
 * Changes whenever a board of the project is recorded. Whoever reads boards in the background drops one
 * that took so long that a newer one has been reported meanwhile.
 */
export const ticketNotificationRevision = (teamId: string): object => tracker.snapshotFor(teamId) ?? unseenRevision;

/** Tells people what a board that was just read brings. The first one of a project only sets the record. */
export function reportTicketStatusChanges(snapshot: BoardSnapshot): void {
  reportDesktopChanges(tracker.snapshotFor(snapshot.teamId), snapshot);
  speech.push(tracker.observe(snapshot, useSettingsStore.getState().settings));
}

/** Tells people of a change that they made here themselves, once the ticket server has confirmed it. */
function reportConfirmedTicketMove(
  before: BoardSnapshot,
  issueId: string,
  stateId: string,
  changed?: BoardIssue,
): void {
  const { settings } = useSettingsStore.getState();
  if (!settings) return;
  const older = tracker.snapshotFor(before.teamId);
  const sentences = tracker.confirmMove(before, issueId, stateId, settings, changed);
  const newer = tracker.snapshotFor(before.teamId);
  if (newer) reportDesktopChanges(older, newer);
  speech.push(sentences);
}

/** Every project's next board only sets the record again. */
export function resetTicketNotifications(): void {
  tracker.reset();
  unseenRevision = {};
  speech.clear();
}

export function previewTicketStatusSpeech(): void {
  if (useSettingsStore.getState().settings?.ticketStatusSpeech) speech.push([TICKET_STATUS_SPEECH_PREVIEW]);
}

function reportDesktopChanges(older: BoardSnapshot | undefined, newer: BoardSnapshot): void {
  const { settings } = useSettingsStore.getState();
  if (!older || !settings) return;
  for (const notice of computeNotifications(older, newer, settings.userName, settings.notifications)) {
    const identifier = newer.issues.find(({ id }) => id === notice.issueId)?.identifier;
    // A notice that the system does not show is no reason to disturb anybody.
    quillmark.notify({ ...notice, identifier }).catch(() => {});
  }
}

/** Whether people want to hear or see what becomes of tickets. */
export const isReportingTickets = (settings: AppSettings | null) =>
  Boolean(settings?.ticketStatusSpeech || settings?.notifications.enabled);

useSettingsStore.subscribe(({ settings }, { settings: before }) => {
  // What happened to another person, or while nobody wanted to know, is not told afterwards.
  const isNewListener =
    settings?.userName !== before?.userName || (isReportingTickets(settings) && !isReportingTickets(before));
  if (isNewListener) resetTicketNotifications();
  else if (!settings?.ticketStatusSpeech) speech.clear();
});

let subscriptions: (() => void)[] = [];

/** Follows the board for as long as somebody is logged in. */
export const ticketReports = {
  start(): void {
    subscriptions = [
      boardEvents.snapshotReceived.subscribe(reportTicketStatusChanges),
      boardEvents.moveConfirmed.subscribe(({ before, issueId, stateId, changed }) =>
        reportConfirmedTicketMove(before, issueId, stateId, changed),
      ),
    ];
  },
  stop(): void {
    for (const unsubscribe of subscriptions) unsubscribe();
    resetTicketNotifications();
  },
};
