import type { MentionUser } from '#shared/board/issue';

/** The mention that somebody is typing. */
export interface MentionQuery {
  /** Where its "@" stands. */
  start: number;
  /** What follows the "@" up to the caret. */
  query: string;
}

/** The "@" has to stand at the start or after a blank: addresses such as "a@b" are no mentions. */
export function getMentionQuery(text: string, caret: number): MentionQuery | null {
  const typed = text.slice(0, caret).match(/(?:^|\s)@([^\s@]*)$/u);
  const query = typed?.[1];
  return query === undefined ? null : { start: caret - query.length - 1, query };
}

export function filterMentionUsers(users: readonly MentionUser[], query: string, limit = 6): MentionUser[] {
  const wanted = query.toLowerCase();
  const matches = ({ displayName, name }: MentionUser) =>
    displayName.toLowerCase().includes(wanted) || name.toLowerCase().includes(wanted);
  return users.filter(matches).slice(0, limit);
}

/** Puts the mention in the place of what was typed, with the caret behind it. */
export function applyMention(
  text: string,
  caret: number,
  start: number,
  { displayName }: Pick<MentionUser, 'displayName'>,
): { text: string; caret: number } {
  const before = `${text.slice(0, start)}@${displayName} `;
  return { text: before + text.slice(caret), caret: before.length };
}
