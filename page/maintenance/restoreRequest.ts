/*
 * Derives the operations and the title of a new request that undoes an earlier one, from the state
 * its preview recorded before the change. Nothing is written here; the result serves as the seed
 * of an editor.
 */
import { TITLE_MAX } from '#shared/maintenance/environments';
import type { DataOperation } from '#shared/maintenance/operations';
import type { DataMaintenanceRequest, PreviewEntry } from '#shared/maintenance/requests';

/** The operations that bring the documents of a request back to what its preview found. */
export const buildRestoreOperations = ({ preview }: DataMaintenanceRequest): DataOperation[] =>
  preview.entries.flatMap((entry) => restoringOperation(entry) ?? []);

/**
 * A document that was absent is deleted, a deleted one is created again, and any other is replaced
 * with its earlier data. Deleting what was absent needs no undoing and gives null, which the
 * caller drops.
 */
function restoringOperation({ path, op, before }: PreviewEntry): DataOperation | null {
  const isGone = op === 'delete';
  if (!before.exists) return isGone ? null : { op: 'delete', path };
  return before.data && { op: isGone ? 'create' : 'replace', path, data: before.data };
}

export function restoreRequestTitle({ title, issueIdentifier }: DataMaintenanceRequest): string {
  const origin = issueIdentifier === null ? '' : `(${issueIdentifier} の適用前へ)`;
  // The cut is made at the end, so an overlong title loses its origin first and keeps the 【復元】
  // mark.
  return `【復元】${title}${origin}`.slice(0, TITLE_MAX);
}
