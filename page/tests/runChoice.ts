import { z } from '#shared/lib/schema';
import type { TestManifest, TestUnit } from '#shared/tests/records';
import { readStoredRecord, writeStorage } from '../shell';

const TEST_SELECTED_SCOPES_KEY = 'quillmark.test-scopes.v1';

/** The units that people ran last. */
export const loadSelectedScopes = (): string[] => readStoredRecord(TEST_SELECTED_SCOPES_KEY, z.array(z.string())) ?? [];

export const saveSelectedScopes = (scopes: readonly string[]): void =>
  writeStorage(TEST_SELECTED_SCOPES_KEY, JSON.stringify(scopes));

/** What is ticked at first: the units of the last time, or else all that need no AI. */
export function firstSelection({ units }: Pick<TestManifest, 'units'>, stored: readonly string[]): Set<string> {
  const idsOf = (passes: (unit: TestUnit) => boolean) =>
    units.filter((unit) => unit.enabled && passes(unit)).map(({ id }) => id);
  const again = idsOf(({ id }) => stored.includes(id));
  return new Set(again.length > 0 ? again : idsOf(({ executor }) => executor === 'playwright'));
}

/** The address as the run takes it, or null when it is none. */
export function targetUrlOf(text: string): string | null {
  const url = text.trim();
  return /^https?:\/\/./.test(url) ? url.replace(/\/$/, '') : null;
}
