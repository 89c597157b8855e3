import { workflowControlRepoFor } from '#shared/core/registry';
import type { AppSettings } from '#shared/core/settings';
import type { QaEnvironment } from '#shared/voice/environments';
import { type QaThread, repositoryOf } from './questionThreads';

/** What the questions of a thread are about. */
export interface QuestionTarget {
  teamName: string;
  environment: QaEnvironment | null;
  /** Null: nobody can answer. */
  repoSlug: string | null;
  /** The project has no repository of its own, so the general one answers. */
  isDefaultRepo: boolean;
}

export function targetOf(thread: QaThread, settings: AppSettings): QuestionTarget {
  const teamName = thread.teamName ?? settings.teamName;
  const repoSlug = thread.repoSlug ?? repositoryOf(settings, teamName);
  const isDefaultRepo =
    repoSlug !== null && repoSlug === settings.repoSlug && workflowControlRepoFor(settings, teamName) === null;
  return { teamName, environment: thread.environment, repoSlug, isDefaultRepo };
}
