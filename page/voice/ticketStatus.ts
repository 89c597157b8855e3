import type { BoardIssue, BoardSnapshot } from '#shared/board/board';
import type { AppSettings } from '#shared/core/settings';
import { isIssueAssignedToUser, stateName } from '../board';
import { toSpeakableText } from './speakableText';

const TITLE_MAX = 24;

/** The first words of a title are enough to know a ticket by ear. */
const shortTitle = (title: string) =>
  [...toSpeakableText(title).replace(/\s+/g, ' ')].slice(0, TITLE_MAX).join('').trim();

export const ticketStatusSpeechText = (identifier: string, title: string, state: string): string =>
  [identifier, shortTitle(title), `${state}になりました`]
    .filter((part) => part !== '')
    .join('。')
    .concat('。');

export const TICKET_STATUS_SPEECH_PREVIEW = ticketStatusSpeechText('PEL-123', 'ログイン画面の表示を修正', '実装中');

type Settings = Pick<AppSettings, 'userName' | 'ticketStatusSpeech'>;

/** Remembers each project's last board and tells in sentences what has become of the user's tickets since. */
export function createTicketStatusTracker() {
  const recorded = new Map<string, BoardSnapshot>();

  function observe(snapshot: BoardSnapshot, settings: Settings | null): string[] {
    const before = recorded.get(snapshot.teamId);
    recorded.set(snapshot.teamId, snapshot);
    if (!before || !settings?.ticketStatusSpeech) return [];
    const stateBefore = new Map(before.issues.map(({ id, stateId }) => [id, stateId]));
    return snapshot.issues
      .filter(({ id, stateId }) => stateBefore.has(id) && stateBefore.get(id) !== stateId)
      .filter((issue) => isIssueAssignedToUser(issue, snapshot, settings))
      .flatMap(({ identifier, title, stateId }) => {
        const state = stateName(snapshot, stateId);
        return state ? [ticketStatusSpeechText(identifier, title, state)] : [];
      });
  }

  return {
    observe,
    snapshotFor: (teamId: string) => recorded.get(teamId),
    reset: () => recorded.clear(),
    /** A change of the user's own, told once it is confirmed: the refresh that shows it too has nothing new. */
    confirmMove(
      before: BoardSnapshot,
      issueId: string,
      stateId: string,
      settings: Settings | null,
      changed = before.issues.find(({ id }) => id === issueId),
    ): string[] {
      const known = recorded.get(before.teamId);
      if (!known) return [];
      const moved = (issue: BoardIssue) => (issue.id === issueId ? { ...(changed ?? issue), stateId } : issue);
      return observe({ ...known, issues: known.issues.map(moved) }, settings);
    },
  };
}
