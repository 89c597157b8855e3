import { type BoardIssue, type BoardSnapshot, isAgentMemberId, isSamePerson } from '#shared/board/board';
import { needsHumanAction } from '#shared/board/labels';
import { HUMAN_ACTION_STATE_NAME } from '#shared/board/states';
import type { NotificationPayload } from '#shared/core/notification';
import type { NotifyPrefs } from '#shared/core/settings';

const URGENT = 1;

/** The name of a state, or an empty text for one that the board does not know. */
export const stateName = (snapshot: BoardSnapshot, stateId: string): string =>
  snapshot.states.find((state) => state.id === stateId)?.name ?? '';

/** Whether a ticket is this person's own. An agent never is, even under the same name. */
export function isIssueAssignedToUser(
  issue: BoardIssue,
  snapshot: BoardSnapshot,
  { userName }: { userName: string },
): boolean {
  if (!issue.assigneeId || isAgentMemberId(issue.assigneeId)) return false;
  const member = snapshot.members.find(({ id }) => id === issue.assigneeId);
  if (member?.isAgent) return false;
  return isSamePerson(issue.assigneeName, userName) || isSamePerson(member?.displayName, userName);
}

/** Whether a ticket waits for a person. */
const isHumanActionNeeded = (snapshot: BoardSnapshot, issue: BoardIssue): boolean =>
  needsHumanAction(issue) || stateName(snapshot, issue.stateId).includes(HUMAN_ACTION_STATE_NAME);

/** What the change from one snapshot of a project to the next tells this person. */
export function computeNotifications(
  prev: BoardSnapshot,
  next: BoardSnapshot,
  myName: string | null,
  prefs: NotifyPrefs,
): NotificationPayload[] {
  if (!prefs.enabled) return [];
  const known = new Map(prev.issues.map((issue) => [issue.id, issue]));
  const isMine = (snapshot: BoardSnapshot, issue: BoardIssue) =>
    myName !== null && isIssueAssignedToUser(issue, snapshot, { userName: myName });

  const ofIssue = (issue: BoardIssue): NotificationPayload[] => {
    const before = known.get(issue.id);
    const line = `${issue.identifier} ${issue.title}`;
    const notice = (title: string, body = line) => ({ title, body, issueId: issue.id });

    const notices = prefs.urgentNew && !before && issue.priority === URGENT ? [notice('🚨 緊急の起票')] : [];
    if (!isMine(next, issue)) return notices;
    if (prefs.newAssignment && !(before && isMine(prev, before))) notices.push(notice('👤 あなたが担当になりました'));
    if (!before) return notices;

    if (prefs.humanAction && isHumanActionNeeded(next, issue) && !isHumanActionNeeded(prev, before)) {
      notices.push(notice('⚠️ 対応が必要です'));
    } else if (prefs.statusChange && issue.stateId !== before.stateId) {
      const state = stateName(next, issue.stateId);
      notices.push(notice('🔄 ステータス変更', state ? `${line} → ${state}` : line));
    }
    return notices;
  };
  return next.issues.flatMap(ofIssue);
}
