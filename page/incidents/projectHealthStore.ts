/*
 * Holds the latest health check and the latest daily assessment, in memory and in storage. Both
 * actions pass through startCheck, which admits one run at a time, and share check, which loads
 * the projects and publishes the snapshot; the daily action then derives its comment record from
 * the same result. Failures end up as text in the state instead of rejecting, so callers may leave
 * the promise unawaited. Call hydrate before the first check, as it replaces both snapshots with
 * what storage holds.
 */
import { create } from 'zustand';
import type { AppSettings } from '#shared/core/settings';
import {
  type ProjectHealthSnapshot,
  type ProjectHealthTrigger,
  type ProjectManagerCommentSnapshot,
  projectHealthSnapshotSchema,
  projectManagerCommentSnapshotSchema,
} from '#shared/incidents/projectHealth';
import { managementErrorText, readStoredRecord, writeStorage } from '../shell';
import { loadProjects } from './projectHealthLoader';

/**
 * Each record has its own key, so one that fails its schema does not take the other with it.
 */
export const PROJECT_HEALTH_STORAGE_KEY = 'quillmark:project-health-snapshot:v3';
export const PROJECT_MANAGER_COMMENT_STORAGE_KEY = 'quillmark:project-manager-comment-snapshot:v3';

interface ProjectHealthCheckStore {
  /** The last check of all projects. */
  snapshot: ProjectHealthSnapshot | null;
  /** The last daily assessment. */
  commentSnapshot: ProjectManagerCommentSnapshot | null;
  /** Whether the records of earlier sessions have been read. */
  hydrated: boolean;
  checking: boolean;
  /** The check under way makes the daily assessment, too. */
  commenting: boolean;
  error: string | null;
  commentError: string | null;
  lastHealthAttemptAt: string | null;
  /**
   * Set when an attempt starts and kept when it fails, which is what stops the scheduler from
   * retrying every minute. It is not stored, so a new session may try again.
   */
  lastCommentAttemptAt: string | null;
  hydrate(): void;
  /** Whoever asks for a check while one is running, of either kind, waits for that one. */
  refreshHealth(settings: AppSettings, trigger: ProjectHealthTrigger): Promise<void>;
  generateDailyComment(settings: AppSettings, trigger?: ProjectHealthTrigger): Promise<void>;
}

const errorMessage = (error: unknown) => managementErrorText(error, 'プロジェクトの確認に失敗しました');

export const useProjectHealthCheckStore = create<ProjectHealthCheckStore>()((set) => {
  // Kept outside the state because it is the lock itself; checking and commenting only mirror it
  // for readers.
  let activeCheck: Promise<void> | null = null;

  function startCheck(check: () => Promise<void>): Promise<void> {
    // While a check is active its promise is returned and the new callback is never called, so
    // that caller's settings and trigger are ignored. The finally handler runs asynchronously,
    // after the assignment, so it cannot clear the lock too early.
    activeCheck ??= check().finally(() => {
      activeCheck = null;
      set({ checking: false, commenting: false });
    });
    return activeCheck;
  }

  /** Reads all projects and keeps what was found. */
  async function check(settings: AppSettings, trigger: ProjectHealthTrigger, withAssessment: boolean) {
    // Throws when the project list is refused, before anything is written, so the previous
    // snapshot survives in state and storage.
    const projects = await loadProjects(settings, withAssessment);
    const snapshot: ProjectHealthSnapshot = { version: 1, checkedAt: new Date().toISOString(), trigger, projects };
    writeStorage(PROJECT_HEALTH_STORAGE_KEY, JSON.stringify(snapshot));
    set({ snapshot, error: null });
    return snapshot;
  }

  return {
    snapshot: null,
    commentSnapshot: null,
    hydrated: false,
    checking: false,
    commenting: false,
    error: null,
    commentError: null,
    lastHealthAttemptAt: null,
    lastCommentAttemptAt: null,

    hydrate: () =>
      set({
        snapshot: readStoredRecord(PROJECT_HEALTH_STORAGE_KEY, projectHealthSnapshotSchema),
        commentSnapshot: readStoredRecord(PROJECT_MANAGER_COMMENT_STORAGE_KEY, projectManagerCommentSnapshotSchema),
        hydrated: true,
      }),

    refreshHealth: (settings, trigger) =>
      startCheck(async () => {
        // Runs synchronously within the call, so a scheduler tick right afterwards already sees
        // checking as true. An earlier commentError is left standing.
        set({ checking: true, error: null, lastHealthAttemptAt: new Date().toISOString() });
        try {
          await check(settings, trigger, false);
        } catch (error) {
          set({ error: errorMessage(error) });
        }
      }),

    generateDailyComment: (settings, trigger = 'scheduled') =>
      startCheck(async () => {
        const startedAt = new Date().toISOString();
        set({ checking: true, commenting: true, error: null, commentError: null });
        set({ lastHealthAttemptAt: startedAt, lastCommentAttemptAt: startedAt });
        try {
          const { checkedAt, projects } = await check(settings, trigger, true);
          // Reuses the time of the health snapshot, so both records of one run carry the same
          // checkedAt value. Projects without an assessment are left out.
          const commentSnapshot: ProjectManagerCommentSnapshot = {
            version: 1,
            commentedAt: checkedAt,
            projects: projects.flatMap(({ teamName, management }) =>
              management ? [{ teamName, assessment: management }] : [],
            ),
          };
          writeStorage(PROJECT_MANAGER_COMMENT_STORAGE_KEY, JSON.stringify(commentSnapshot));
          set({ commentSnapshot, commentError: null });
        } catch (error) {
          const message = errorMessage(error);
          // A failed daily run is a failed health check too, so both messages are set; the earlier
          // commentSnapshot stays.
          set({ error: message, commentError: message });
        }
      }),
  };
});
