/*
 * Answers three requests about a ticket's held change: its status, its release and a new preview.
 * Each input is parsed into a project key and an identifier, which form the path for a call to the
 * shared state with the saved API key. Teams without a project key get an empty status but a
 * Failure for the two actions.
 */
import { answer } from '#bridge/service';
import { cloudflareDeploymentProjectKeyFor } from '#shared/core/registry';
import { Failure, parseInput } from '#shared/lib/failure';
import {
  humanMergePendingSchema,
  humanMergePreviewSchema,
  humanMergeRunSchema,
  humanMergeStatusInputSchema,
} from '#shared/operations/humanMerge';
import { loadSettings, requestCloudflareSharedState, requireApiKey, sharedStateProjectPath } from '../core';

const FAILED = '不明なエラーが発生しました';

function ticketOf(input: unknown): { projectKey: string | null; identifier: string } {
  const { teamName, identifier } = parseInput(humanMergeStatusInputSchema, input, 'チケットの指定が不正です');
  return { projectKey: cloudflareDeploymentProjectKeyFor(teamName), identifier };
}

const pathOf = (projectKey: string, identifier: string) =>
  sharedStateProjectPath(projectKey, `issues/${identifier}/human-merge`, 'Cloudflare基盤のプロジェクト指定が不正です');

/**
 * Run before requireApiKey by both actions, so a wrong ticket or team is reported even when no key
 * is saved.
 */
function releasablePath(input: unknown): string {
  const { projectKey, identifier } = ticketOf(input);
  if (projectKey === null) throw new Failure('このチームはCloudflare配信の対象外です');
  return pathOf(projectKey, identifier);
}

/** Finished changes that the platform holds back until a person merges them. */
export function registerHumanMergeHandlers(): void {
  answer('humanMerge:status', FAILED, async (input) => {
    const { projectKey, identifier } = ticketOf(input);
    // Returns before the key is required, so such teams need no token to see that nothing is
    // pending.
    if (projectKey === null) return { pending: null };
    const path = pathOf(projectKey, identifier);
    return {
      pending: await requestCloudflareSharedState(await requireApiKey(), path, humanMergePendingSchema.nullable()),
    };
  });

  answer('humanMerge:run', FAILED, async (input) => {
    const path = releasablePath(input);
    const token = await requireApiKey();
    // The || also covers a name made up of spaces, which trim turns into an empty string.
    const actor = (await loadSettings())?.userName.trim() || 'tavin-dev-ops';
    const { outcome, workflowId = null } = await requestCloudflareSharedState(token, path, humanMergeRunSchema, {
      method: 'POST',
      body: { confirm: true, actor },
    });
    // A missing workflowId was defaulted to null above, so the caller finds the field in either
    // case.
    return { outcome, workflowId };
  });

  answer('humanMerge:redeployPreview', FAILED, async (input) => {
    const path = `${releasablePath(input)}/preview`;
    return requestCloudflareSharedState(await requireApiKey(), path, humanMergePreviewSchema, {
      method: 'POST',
      body: {},
    });
  });
}
