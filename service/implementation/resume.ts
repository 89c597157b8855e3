/*
 * Starts a workflow on a repository's default branch through GitHub's API. Each step needs the one
 * before: the repository names its default branch, resolveRef turns that into the ref, and the
 * dispatch carries it together with a fresh request id.
 */
import { randomUUID } from 'node:crypto';
import { Failure } from '#shared/lib/failure';
import { z } from '#shared/lib/schema';
import { api, resolveRef } from '../core';

const RESUME_WORKFLOW_FILE = 'resume.yml';

const repositorySchema = z.object({ default_branch: z.string() });

/** Starts the workflow that takes a ticket up again, in a repository whose agents work on GitHub. */
export async function triggerResume(token: string, slug: string, identifier: string): Promise<void> {
  const repository = await api(token, `/repos/${slug}`);
  if (!repository.ok) throw new Failure(`リポジトリ ${slug} にアクセスできません(HTTP ${repository.status})`);
  const { default_branch } = repositorySchema.parse(await repository.json());
  const ref = await resolveRef(token, slug, default_branch);
  const reply = await api(token, `/repos/${slug}/actions/workflows/${RESUME_WORKFLOW_FILE}/dispatches`, {
    method: 'POST',
    body: JSON.stringify({ ref, inputs: { identifier, request_id: randomUUID() } }),
  });
  // The repository could be read a moment ago, so a 404 is put down to the workflow file.
  if (reply.status === 404) throw new Failure(`リポジトリに ${RESUME_WORKFLOW_FILE} がありません`);
  // A 204 means that the dispatch was accepted; it says nothing of how the run ends.
  if (reply.status !== 204) throw new Failure(`再開の起動に失敗しました(HTTP ${reply.status})`);
}
