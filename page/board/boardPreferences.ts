/*
 * Loads and saves the view mode, the hiding of empty columns, and each project's column order and
 * hidden columns. Every value goes through the shell's storage helpers under its own key. The
 * functions that toggle or arrange columns only return new arrays, so a caller has to save the
 * result itself.
 */
import type { WorkflowState } from '#shared/board/board';
import { z } from '#shared/lib/schema';
import { readStorage, readStoredRecord, writeStorage } from '../shell';

/** How people like their board, kept on this computer. */

export type ViewMode = 'board' | 'list';

const VIEW_MODE_KEY = 'quillmark.board-view-mode.v1';
const HIDE_EMPTY_KEY = 'quillmark.board-hide-empty.v1';
const columnOrderKey = (projectId: string) => `quillmark.board-column-order.v1.${projectId}`;
const hiddenColumnsKey = (projectId: string) => `quillmark.board-hidden-columns.v1.${projectId}`;

export const loadViewMode = (): ViewMode => (readStorage(VIEW_MODE_KEY) === 'list' ? 'list' : 'board');
export const saveViewMode = (mode: ViewMode): void => writeStorage(VIEW_MODE_KEY, mode);

/**
 * Only a stored '0' turns this off, so empty columns are hidden until somebody chooses otherwise.
 */
export const loadHideEmpty = (): boolean => readStorage(HIDE_EMPTY_KEY) !== '0';
export const saveHideEmpty = (hide: boolean): void => writeStorage(HIDE_EMPTY_KEY, hide ? '1' : '0');

const loadIds = (key: string): string[] => readStoredRecord(key, z.array(z.string())) ?? [];
const saveIds = (key: string, ids: readonly string[]) => writeStorage(key, JSON.stringify(ids));

export const loadColumnOrder = (projectId: string): string[] => loadIds(columnOrderKey(projectId));
export const saveColumnOrder = (projectId: string, ids: readonly string[]): void =>
  saveIds(columnOrderKey(projectId), ids);

export const loadHiddenColumns = (projectId: string): string[] => loadIds(hiddenColumnsKey(projectId));
export const saveHiddenColumns = (projectId: string, ids: readonly string[]): void =>
  saveIds(hiddenColumnsKey(projectId), ids);

export const toggleHiddenColumn = (hidden: readonly string[], stateId: string): string[] =>
  hidden.includes(stateId) ? hidden.filter((id) => id !== stateId) : [...hidden, stateId];

/** The states in the user's order. Those that are newer than the order follow as they stand. */
export function applyColumnOrder(states: readonly WorkflowState[], order: readonly string[]): WorkflowState[] {
  // An id without a matching state yields an empty array, which `flatMap` drops, so a saved order
  // may name states that are gone.
  const ordered = order.flatMap((id) => states.find((state) => state.id === id) ?? []);
  return [...ordered, ...states.filter((state) => !ordered.includes(state))];
}

/** The dragged column takes the target's place; those between move up. */
export function reorderColumns(ids: readonly string[], dragged: string, target: string): string[] {
  // The target's index is taken before the dragged id is removed. In a, b, c, d, dragging a onto c
  // inserts at 2 in b, c, d and gives b, c, a, d; dragging d onto b inserts at 1 and gives a, d,
  // b, c.
  const place = ids.indexOf(target);
  if (place < 0 || !ids.includes(dragged)) return [...ids];
  return ids.filter((id) => id !== dragged).toSpliced(place, 0, dragged);
}
