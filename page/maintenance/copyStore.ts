import { create } from 'zustand';
import { quillmark } from '#bridge/page';
import { createLatest } from '#shared/lib/async';
import type { CollectionEntry, CopyResult, CreateCopyInput, DataCopy } from '#shared/maintenance/copies';
import type { DataMaintenanceEnvironment } from '#shared/maintenance/environments';
import { draftsRecovered } from '../compose';
import { orRefusal } from '../shell';
import { type CopyEditorState, EMPTY_COPY_EDITOR, keepCopyWork, storedCopyWork } from './copyWork';
import { type ListStatus, type MaintenanceAction, withRecord } from './maintenanceStore';

const ACTION_FAILURES: Readonly<Record<MaintenanceAction, string>> = {
  create: 'コピーの作成に失敗しました',
  preview: 'プレビューの再作成に失敗しました',
  apply: '環境間コピーの適用に失敗しました',
  rollback: '環境間コピーの取り消しに失敗しました',
};

interface CopyAction {
  teamName: string;
  copyId: string;
  /** What was typed to confirm. Empty for a preview, which writes nothing. */
  confirmation: string;
}

interface DataCopyStore {
  /** Whose copies the list holds, and for whom the editor is filled in. */
  copiesTeam: string | null;
  /** The newest first. */
  copies: readonly DataCopy[];
  copiesStatus: ListStatus;
  copiesError: string | null;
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
  const lists = createLatest();
  const collectionReads = createLatest();

  /** Whoever reads collections for another place does not need the answer any more. */
  function dropCollectionRead() {
    collectionReads.invalidate();
    return { collectionsLoading: false, collectionsError: null };
  }

  function keep(teamName: string, copy: DataCopy) {
    if (get().copiesTeam === teamName) set(({ copies }) => ({ copies: withRecord(copies, copy) }));
  }

  /** One action at a time: the next one must see what this one has done. */
  async function act(kind: MaintenanceAction, teamName: string, call: () => Promise<CopyResult>): Promise<CopyResult> {
    if (get().busy !== null) return { ok: false, error: '別の処理を実行中です。完了までお待ちください' };
    set({ busy: kind });
    const reply = await orRefusal(call(), ACTION_FAILURES[kind]);
    if (reply.ok) keep(teamName, reply.copy);
    if (get().copiesTeam === teamName) lookAgain(teamName, reply.ok);
    set({ busy: null });
    return reply;
  }

  /** A list that was asked for before an action does not know of it; and who got no answer does not know what was done. */
  async function lookAgain(teamName: string, isKnown: boolean): Promise<void> {
    if (get().copiesStatus === 'loading') return get().loadCopies(teamName);
    const isLatest = lists.begin();
    if (isKnown) return;
    const reply = await quillmark.listDataCopies({ teamName }).catch(() => null);
    if (isLatest() && reply?.ok) set({ copies: reply.copies });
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

    loadCopies: async (teamName) => {
      const isLatest = lists.begin();
      const isOther = teamName !== get().copiesTeam;
      set({
        copiesTeam: teamName,
        copiesStatus: 'loading',
        copiesError: null,
        ...(isOther && { copies: [], selectedId: null, editor: storedCopyWork(teamName), ...dropCollectionRead() }),
      });
      const reply = await orRefusal(quillmark.listDataCopies({ teamName }), '環境間コピーの履歴を取得できません');
      if (!isLatest()) return;
      set(
        reply.ok
          ? { copies: reply.copies, copiesStatus: 'done' }
          : { copies: [], copiesStatus: 'error', copiesError: reply.error },
      );
    },

    loadCollections: async (teamName, environment, parent) => {
      const isLatest = collectionReads.begin();
      set({ collectionsLoading: true, collectionsError: null });
      const reply = await orRefusal(
        quillmark.listDataCopyCollections({ teamName, environment, parent }),
        'コレクション一覧を取得できません',
      );
      if (!isLatest()) return;
      set(({ collections }) => ({
        collectionsLoading: false,
        ...(reply.ok
          ? { collections: { ...collections, [collectionsKey(environment, parent, teamName)]: reply.collections } }
          : { collectionsError: reply.error }),
      }));
    },

    create: (input) => act('create', input.teamName, () => quillmark.createDataCopy(input)),
    preview: (action) => act('preview', action.teamName, () => quillmark.previewDataCopy(action)),
    apply: (action) => act('apply', action.teamName, () => quillmark.applyDataCopy(action)),
    rollback: (action) => act('rollback', action.teamName, () => quillmark.rollbackDataCopy(action)),

    refresh: async (teamName, copyId) => {
      const reply = await orRefusal(quillmark.getDataCopy({ teamName, copyId }), 'コピーの状態を取得できません');
      if (!reply.ok) return reply.error;
      const known = get().copies.find(({ id }) => id === copyId);
      // An answer that an action has overtaken would hide what the action began.
      const isOvertaken = known && Date.parse(reply.copy.updatedAt) < Date.parse(known.updatedAt);
      if (!isOvertaken) keep(teamName, reply.copy);
      return reply.warning;
    },

    setSelectedId: (selectedId) => set({ selectedId }),
    setEditor: (changes) =>
      set(({ editor }) => ({
        editor: { ...editor, ...changes },
        ...(('sourceEnvironment' in changes || 'parent' in changes) && dropCollectionRead()),
      })),
    resetEditor: () => set({ editor: EMPTY_COPY_EDITOR, ...dropCollectionRead() }),
  };
});

const { getState, setState, subscribe } = useDataCopyStore;

draftsRecovered.then(() => {
  const { copiesTeam, editor } = getState();
  if (copiesTeam !== null && editor === EMPTY_COPY_EDITOR) setState({ editor: storedCopyWork(copiesTeam) });
});

/** Written at once: the console may close with the next key. */
subscribe(({ copiesTeam, editor }, before) => {
  if (copiesTeam !== null && copiesTeam === before.copiesTeam && editor !== before.editor) {
    keepCopyWork(copiesTeam, editor);
  }
});
