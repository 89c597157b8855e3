import { isDeepStrictEqual } from 'node:util';
import type { DocumentData, JsonValue } from '#shared/maintenance/documents';
import type { DataMaintenanceEnvironment } from '#shared/maintenance/environments';
import type { DataOperation } from '#shared/maintenance/operations';
import type { PreviewEntry } from '#shared/maintenance/requests';
import { sampleDocuments, sampleSignIns } from './sampleDocuments';

/** Documents by their path, or people who sign in by their id. */
export type Entries = Map<string, DocumentData>;

export interface Database {
  documents: Entries;
  signIns: Entries;
}

export type OpenDatabase = (projectKey: string, environment: DataMaintenanceEnvironment) => Database;

/** The databases of all products and environments, filled when somebody first looks. */
export function createDatabases(): OpenDatabase {
  const opened = new Map<string, Database>();
  return (projectKey, environment) => {
    const name = `${projectKey}/${environment}`;
    const database = opened.get(name) ?? {
      documents: new Map(sampleDocuments(projectKey, environment)),
      signIns: new Map(sampleSignIns(environment)),
    };
    opened.set(name, database);
    return database;
  };
}

/** The collections directly beneath a document, or those of the database itself. */
export function collectionsIn({ documents }: Database, parent: string): { id: string; path: string }[] {
  const start = parent && `${parent}/`;
  const ids = new Set<string>();
  for (const path of documents.keys()) {
    if (path.startsWith(start)) ids.add(path.slice(start.length).split('/', 1)[0] ?? '');
  }
  return [...ids].sort().map((id) => ({ id, path: `${start}${id}` }));
}

/** Sets a field of a nested path, or removes it when there is no value. */
function setField(data: DocumentData, path: string, value?: JsonValue): void {
  const [name = '', ...rest] = path.split('.');
  if (rest.length === 0) {
    if (value === undefined) delete data[name];
    else data[name] = value;
    return;
  }
  const inner = data[name];
  const nested = typeof inner === 'object' && inner !== null && !Array.isArray(inner) ? inner : {};
  setField(nested, rest.join('.'), value);
  data[name] = nested;
}

function after(operation: DataOperation, before: DocumentData | undefined): DocumentData | null {
  if (operation.op === 'delete') return null;
  if (operation.op !== 'update') return operation.data;
  const data = structuredClone(before ?? {});
  for (const [field, value] of Object.entries(operation.fields)) setField(data, field, value);
  for (const field of operation.removeFields) setField(data, field);
  return data;
}

export const changedFields = (before: DocumentData = {}, changed: DocumentData = {}): string[] =>
  [...new Set([...Object.keys(before), ...Object.keys(changed)])].filter(
    (name) => !isDeepStrictEqual(before[name], changed[name]),
  );

/** What an operation would do to the data as it is now. */
export function previewOperation({ documents }: Database, operation: DataOperation, at: string): PreviewEntry {
  const before = documents.get(operation.path);
  const changed = after(operation, before);
  return {
    path: operation.path,
    op: operation.op,
    before: { exists: before !== undefined, data: before ?? null, updateTime: before ? at : null },
    after: changed,
    changedFields: changed ? changedFields(before, changed) : [],
  };
}

/** Why an operation cannot be done, if it cannot. */
export function problemOf({ op, path, before }: PreviewEntry): string[] {
  if (op === 'create') return before.exists ? [`${path} は既に存在します`] : [];
  return before.exists ? [] : [`${path} は存在しません`];
}

export interface Difference {
  source: Entries;
  target: Entries;
  create: string[];
  update: string[];
  remove: string[];
}

const only = (entries: Entries, belongs: (key: string) => boolean): Entries =>
  new Map([...entries].filter(([key]) => belongs(key)));

/** What a copy of the entries that belong to it would change at the target. */
export function compare(
  source: Entries,
  target: Entries,
  { belongs = () => true, removes }: { belongs?: (key: string) => boolean; removes: boolean },
): Difference {
  const [from, to] = [only(source, belongs), only(target, belongs)];
  return {
    source: from,
    target: to,
    create: [...from.keys()].filter((key) => !to.has(key)),
    update: [...from].filter(([key, data]) => to.has(key) && !isDeepStrictEqual(to.get(key), data)).map(([key]) => key),
    remove: removes ? [...to.keys()].filter((key) => !from.has(key)) : [],
  };
}

/** Copies the difference into the target and gives the function that takes it back. */
export function write(entries: Entries, { source, target, create, update, remove }: Difference): () => void {
  for (const key of [...create, ...update]) entries.set(key, source.get(key) ?? {});
  for (const key of remove) entries.delete(key);
  return () => {
    for (const key of create) entries.delete(key);
    for (const key of [...update, ...remove]) entries.set(key, target.get(key) ?? {});
  };
}
