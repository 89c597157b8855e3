import { createStore } from 'zustand';
import type { z } from '#shared/lib/schema';
import { writeDraft } from '../compose';
import { readStoredRecord } from '../shell';

/** What somebody writes waits here, whatever becomes of its screen, until it is `empty` again. */
export function createDraft<Schema extends z.ZodType>(key: string, schema: Schema, empty: z.output<Schema>) {
  const store = createStore<z.output<Schema>>()(() => readStoredRecord(key, schema) ?? empty);
  store.subscribe((draft) => writeDraft(key, draft === empty ? null : JSON.stringify(draft)));
  return store;
}
