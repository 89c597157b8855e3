import type { IssueAttachment, IssueComment } from '#shared/board/issue';
import { PULL_URL_PATTERN } from '#shared/implementation/githubLinks';

const EVERY_PULL_URL = new RegExp(PULL_URL_PATTERN, 'g');
const EVERY_PULL_NUMBER = /PR:?\s*#(\d+)/g;

/** Exactly one of the two is set. */
export interface PullRequestRef {
  prUrl: string | null;
  prNumber: number | null;
}

/** The newest pull request that a ticket's attachments and comments name: by address, else by number alone. */
export function findPullRequestRef(
  attachments: readonly Pick<IssueAttachment, 'url'>[],
  comments: readonly Pick<IssueComment, 'body'>[],
): PullRequestRef | undefined {
  const links = [
    ...attachments.map(({ url }) => url.match(PULL_URL_PATTERN)),
    ...comments.flatMap(({ body }) => [...body.matchAll(EVERY_PULL_URL)]),
  ].flatMap((match) => (match ? [{ prUrl: `https://${match[0]}`, number: Number(match[2]) }] : []));
  const [newest] = links.toSorted((a, b) => b.number - a.number);
  if (newest) return { prUrl: newest.prUrl, prNumber: null };

  const numbers = comments.flatMap(({ body }) =>
    [...body.matchAll(EVERY_PULL_NUMBER)].map((match) => Number(match[1])),
  );
  return numbers.length > 0 ? { prUrl: null, prNumber: Math.max(...numbers) } : undefined;
}
