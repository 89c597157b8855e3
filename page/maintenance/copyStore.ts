/*
 * Holds the copies of one project, the collections to choose from and the copy being put together,
 * and passes the actions on to the platform. Reading the list and running actions is left to
 * `createRecords`, which sees this store through a small adapter. Collection reads are guarded
 * separately, so that only the latest one may answer. Below the store, a subscription writes each
 * change of the editor to storage, and `loadCopies` reads it back when the project changes.
 */
import { create } from 'zustand';
import { quillmark } from '#bridge/page';
import { createLatest } from '#shared/lib/async';
import type { CollectionEntry, CopyResult, CreateCopyInput, DataCopy } from '#shared/maintenance/copies';
import type { DataMaintenanceEnvironment } from '#shared/maintenance/environments';
import { draftsRecovered } from '../compose';
import { orRefusal } from '../shell';
import { type CopyEditorState, EMPTY_COPY_EDITOR, keepCopyWork, storedCopyWork } from './copyWork';
import { createRecords, type ListStatus, type MaintenanceAction } from './maintenanceRecords';

interface CopyAction {
  teamName: string;
  copyId: string;
  /** What was typed to confirm. Empty for a preview, which writes nothing. */
  confirmation: string;
}

/**
 * `collections` outlives a change of project, since its keys contain the team; the list, the
 * selection and the editor do not.
 */
interface DataCopyStore {
  /** Whose copies the list holds, and for whom the editor is filled in. */
  copiesTeam: string | null;
  /** The newest first. */
  copies: readonly DataCopy[];
  copiesStatus: ListStatus;
  copiesError: string | null;
  /**
   * The action that is under way, or null. It is one field for the whole store and not one for
   * each copy.
   */
  busy: MaintenanceAction | null;
  /** What was read so far, by `collectionsKey`. */
  collections: Readonly<Record<string, readonly CollectionEntry[]>>;
  collectionsLoading: boolean;
  collectionsError: string | null;
  /** The copy that is shown. */
  selectedId: string | null;
  editor: CopyEditorState;

  /** Another project brings along what was last written for it. */
  loadCopies(teamName: string): Promise<void>;
  loadCollections(teamName: string, environment: DataMaintenanceEnvironment, parent: string): Promise<void>;
  create(input: CreateCopyInput): Promise<CopyResult>;
  preview(action: CopyAction): Promise<CopyResult>;
  apply(action: CopyAction): Promise<CopyResult>;
  rollback(action: CopyAction): Promise<CopyResult>;
  /** Looks how far a copy in the background has come. Gives what people should know, if anything. */
  refresh(teamName: string, copyId: string): Promise<string | null>;
  setSelectedId(copyId: string | null): void;
  setEditor(editor: Partial<CopyEditorState>): void;
  resetEditor(): void;
}

/** Lists of different projects, environments and documents never mix. */
export const collectionsKey = (environment: DataMaintenanceEnvironment, parent: string, teamName: string): string =>
  JSON.stringify([teamName, environment, parent]);

export const useDataCopyStore = create<DataCopyStore>()((set, get) => {
  // The shared records code uses neutral names such as `items` and `team`. `get` and `set`
  // translate between them and the fields of this store, so the state exists once.
  const records = createRecords<DataCopy, Extract<CopyResult, { ok: true }>>({
    get: () => {
      const { copiesTeam: team, copies: items, copiesStatus: status, copiesError: error, busy } = get();
      return { team, items, status, error, busy };
    },
    set: ({ team, items, status, error, busy }) =>
      set({ copiesTeam: team, copies: items, copiesStatus: status, copiesError: error, busy }),
    list: async (teamName) => {
      const reply = await orRefusal(quillmark.listDataCopies({ teamName }), '環境間コピーの履歴を取得できません');
      return reply.ok ? { ok: true, items: reply.copies } : reply;
    },
    recordOf: ({ copy }) => copy,
    failures: {
      create: 'コピーの作成に失敗しました',
      preview: 'プレビューの再作成に失敗しました',
      apply: '環境間コピーの適用に失敗しました',
      rollback: '環境間コピーの取り消しに失敗しました',
    },
  });
  // Gives each read a way to ask whether a newer one has begun or the reads were dropped since.
  const collectionReads = createLatest();

  /** Whoever reads collections for another place does not need the answer any more. */
  function dropCollectionRead() {
    // The overtaken read returns without touching the state, so loading has to be ended here.
    // Otherwise it would stay on for good.
    collectionReads.invalidate();
    return { collectionsLoading: false, collectionsError: null };
  }

  return {
    copiesTeam: null,
    copies: [],
    copiesStatus: 'idle',
    copiesError: null,
    busy: null,
    collections: {},
    collectionsLoading: false,
    collectionsError: null,
    selectedId: null,
    editor: EMPTY_COPY_EDITOR,

    loadCopies: (teamName) => {
      if (teamName !== get().copiesTeam) {
        // Done before anything is awaited and in one `set`. The subscription below tells a change
        // of project from typing by seeing team and editor change together; in two steps a draft
        // could be written for the wrong project.
        set({
          copiesTeam: teamName,
          copies: [],
          selectedId: null,
          editor: storedCopyWork(teamName),
          ...dropCollectionRead(),
        });
      }
      // Also reached when the project is the same, so that calling it again reads the list anew.
      return records.load(teamName);
    },

    loadCollections: async (teamName, environment, parent) => {
      const isLatest = collectionReads.begin();
      set({ collectionsLoading: true, collectionsError: null });
      const reply = await orRefusal(
        quillmark.listDataCopyCollections({ teamName, environment, parent }),
        'コレクション一覧を取得できません',
      );
      // Whoever made this read outdated has already set the loading and error fields, so it must
      // leave them alone.
      if (!isLatest()) return;
      // Merges into the collections as they are now, not as they were before the wait. A failed
      // read keeps the lists that were read earlier and sets only the error.
      set(({ collections }) => ({
        collectionsLoading: false,
        ...(reply.ok
          ? { collections: { ...collections, [collectionsKey(environment, parent, teamName)]: reply.collections } }
          : { collectionsError: reply.error }),
      }));
    },

    // The request is wrapped in a function, here and in the next three, so it is sent only when
    // `records.act` calls it.
    create: (input) => records.act('create', input.teamName, () => quillmark.createDataCopy(input)),
    preview: (action) => records.act('preview', action.teamName, () => quillmark.previewDataCopy(action)),
    apply: (action) => records.act('apply', action.teamName, () => quillmark.applyDataCopy(action)),
    rollback: (action) => records.act('rollback', action.teamName, () => quillmark.rollbackDataCopy(action)),

    refresh: async (teamName, copyId) => {
      const reply = await orRefusal(quillmark.getDataCopy({ teamName, copyId }), 'コピーの状態を取得できません');
      if (!reply.ok) return reply.error;
      // Looked up after the answer came, because an action may have changed the copy during the
      // wait.
      const known = get().copies.find(({ id }) => id === copyId);
      // An answer that an action has overtaken would hide what the action began.
      const isOvertaken = known && Date.parse(reply.copy.updatedAt) < Date.parse(known.updatedAt);
      // If the known copy was updated at 10:05 and the answer says 10:04, the answer is dropped.
      // Equal times are kept, and so is a copy that the list does not hold yet.
      if (!isOvertaken) records.keep(teamName, reply.copy);
      return reply.warning;
    },

    setSelectedId: (selectedId) => set({ selectedId }),
    // What counts is that the field is named in `changes`, not that its value differs. A new title
    // leaves a running read alone.
    setEditor: (changes) =>
      set(({ editor }) => ({
        editor: { ...editor, ...changes },
        ...(('sourceEnvironment' in changes || 'parent' in changes) && dropCollectionRead()),
      })),
    // Has to be this very object and not a copy of it: `keepCopyWork` recognizes it by identity
    // and then removes the draft.
    resetEditor: () => set({ editor: EMPTY_COPY_EDITOR, ...dropCollectionRead() }),
  };
});

const { getState, setState, subscribe } = useDataCopyStore;

draftsRecovered.then(() => {
  const { copiesTeam, editor } = getState();
  // `setEditor` makes a new object each time, so this identity holds only while nothing was typed
  // or restored. Whatever has been written meanwhile is not replaced by the recovered draft.
  if (copiesTeam !== null && editor === EMPTY_COPY_EDITOR) setState({ editor: storedCopyWork(copiesTeam) });
});

/** Written at once: the console may close with the next key. */
subscribe(({ copiesTeam, editor }, before) => {
  // A changed team means that the editor was just read from storage, so there is nothing to write.
  // Changes to the list or to `busy` keep the same editor object and are passed over.
  if (copiesTeam !== null && copiesTeam === before.copiesTeam && editor !== before.editor) {
    keepCopyWork(copiesTeam, editor);
  }
});
