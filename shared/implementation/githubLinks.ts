/** Something of a GitHub repository that an address names. */
interface GithubLink {
  /** Owner and name, joined by a slash. */
  slug: string;
  number: string;
}

const RUN_URL_PATTERN = /github\.com\/([\w.-]+\/[\w.-]+)\/actions\/runs\/(\d+)/;
export const PULL_URL_PATTERN = /github\.com\/([\w.-]+\/[\w.-]+)\/pull\/(\d+)/;

function find(pattern: RegExp, text: string): GithubLink | null {
  const [, slug, number] = text.match(pattern) ?? [];
  // Dots alone would lead a request to another path.
  const isRepository = slug?.split('/').every((name) => name !== '.' && name !== '..');
  return slug && number && isRepository ? { slug, number } : null;
}

/** Whatever stands before and after the link does not matter. */
export const githubRunIn = (text: string) => find(RUN_URL_PATTERN, text);
export const pullRequestIn = (text: string) => find(PULL_URL_PATTERN, text);
