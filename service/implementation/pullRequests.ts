/*
 * Turns the address of a pull request into its summary and changed files, read from GitHub's API.
 * The summary comes first, and its file count later tells whether the list is whole. The files
 * follow page by page, up to a fixed number of pages. An unrecognised address or a refused request
 * ends in a Failure, so no half-read result is returned.
 */
import { pullRequestIn } from '#shared/implementation/githubLinks';
import type { PrDiff, PrDiffFile } from '#shared/implementation/pullRequest';
import { Failure } from '#shared/lib/failure';
import { z } from '#shared/lib/schema';
import { api } from '../core';

const PR_FILES_MAX_PAGES = 3;
const FILES_PER_PAGE = 100;

const pullRequestSchema = z.object({
  number: z.number(),
  title: z.string(),
  html_url: z.string(),
  state: z.string(),
  merged: z.boolean(),
  additions: z.number(),
  deletions: z.number(),
  changed_files: z.number(),
});
const filesSchema = z.array(
  z.object({
    filename: z.string(),
    status: z.string(),
    additions: z.number(),
    deletions: z.number(),
    patch: z.string().nullish(),
    previous_filename: z.string().nullish(),
  }),
);

const REFUSALS: Readonly<Record<number, string>> = {
  403: 'トークンにPull Requestの読み取り権限がありません。GitHubトークンに「Pull requests: Read」権限を追加してください',
  404: 'PRが見つかりません。トークンのアクセス権を確認してください',
};

export async function fetchPrDiff(token: string, prUrl: string): Promise<PrDiff> {
  const link = pullRequestIn(prUrl);
  if (!link) throw new Failure('GitHubのPull Request URLではありません');
  const path = `/repos/${link.slug}/pulls/${link.number}`;
  const reply = await api(token, path);
  if (!reply.ok) throw new Failure(REFUSALS[reply.status] ?? `PR情報を取得できません(HTTP ${reply.status})`);
  const { html_url, changed_files, ...pullRequest } = pullRequestSchema.parse(await reply.json());
  const files = await fetchFiles(token, path);
  // Three pages of 100 hold 300 files at most: of 450 changed files the list has 300, and
  // truncated is true.
  return {
    ...pullRequest,
    htmlUrl: html_url,
    changedFiles: changed_files,
    files,
    truncated: files.length < changed_files,
  };
}

async function fetchFiles(token: string, path: string): Promise<PrDiffFile[]> {
  const files: PrDiffFile[] = [];
  for (let page = 1; page <= PR_FILES_MAX_PAGES; page += 1) {
    const reply = await api(token, `${path}/files?per_page=${FILES_PER_PAGE}&page=${page}`);
    if (!reply.ok) throw new Failure(`変更ファイルを取得できません(HTTP ${reply.status})`);
    const entries = filesSchema.parse(await reply.json());
    // GitHub can leave out the patch, as for binary files, and the former name where nothing was
    // renamed; both become null.
    for (const { patch = null, previous_filename = null, ...file } of entries) {
      files.push({ ...file, patch, previousFilename: previous_filename });
    }
    // A page that is not full is the last: 250 files come as 100, 100 and 50. Exactly 100 files
    // cost one more read, which comes back empty.
    if (entries.length < FILES_PER_PAGE) break;
  }
  return files;
}
