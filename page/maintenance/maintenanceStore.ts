import { create } from 'zustand';
import { quillmark } from '#bridge/page';
import { createLatest } from '#shared/lib/async';
import type { DataMaintenanceEnvironment, DataMaintenanceTarget } from '#shared/maintenance/environments';
import type {
  CreateRequestInput,
  DataMaintenanceRequest,
  RequestResult,
  RequestStatus,
} from '#shared/maintenance/requests';
import { draftsRecovered } from '../compose';
import { orRefusal } from '../shell';
import { buildDraftPrompt } from './draftRequest';
import {
  type AssistantState,
  EMPTY_ASSISTANT,
  EMPTY_EDITOR,
  editorFrom,
  keepWork,
  type RequestEditorState,
  type RequestSeed,
  storedWork,
  takeDraft,
} from './requestWork';

export const REQUEST_STATUS_LABELS: Readonly<Record<RequestStatus, string>> = {
  previewed: '承認待ち',
  applied: '適用済み',
  failed: '失敗',
  rolled_back: '取り消し済み',
};

export interface MaintenanceView {
  kind: 'requests' | 'copies';
  /** Null until the page was opened for the first time. */
  teamName: string | null;
  environment: DataMaintenanceEnvironment | null;
  /** The request that is shown. */
  selectedId: string | null;
}

export type ListStatus = 'idle' | 'loading' | 'done' | 'error';

const ACTION_FAILURES = {
  create: '依頼の作成に失敗しました',
  preview: 'プレビューの再作成に失敗しました',
  apply: 'データ保守の適用に失敗しました',
  rollback: 'データ保守の取り消しに失敗しました',
};
/** What is being done to a request, or a copy. */
export type MaintenanceAction = keyof typeof ACTION_FAILURES;

interface RequestAction {
  teamName: string;
  requestId: string;
  /** What was typed to confirm. Empty for a preview, which writes nothing. */
  confirmation: string;
}

interface DataMaintenanceStore {
  /** Of all projects and environments. */
  targets: readonly DataMaintenanceTarget[];
  /** The first read has finished, well or badly. */
  targetsLoaded: boolean;
  targetsError: string | null;
  /** Whose requests the list holds. */
  requestsTeam: string | null;
  /** The newest first. */
  requests: readonly DataMaintenanceRequest[];
  requestsStatus: ListStatus;
  requestsError: string | null;
  busy: MaintenanceAction | null;
  view: MaintenanceView;
  editor: RequestEditorState;
  assistant: AssistantState;

  loadTargets(force?: boolean): Promise<void>;
  loadRequests(teamName: string): Promise<void>;
  create(input: CreateRequestInput): Promise<RequestResult>;
  preview(action: RequestAction): Promise<RequestResult>;
  apply(action: RequestAction): Promise<RequestResult>;
  rollback(action: RequestAction): Promise<RequestResult>;
  /** Another target hides the request that is shown, and another project brings along what was last written for it. */
  setView(view: Partial<MaintenanceView>): void;
  setEditor(editor: Partial<RequestEditorState>): void;
  resetEditor(seed?: RequestSeed): void;
  setAssistant(assistant: Partial<AssistantState>): void;
  /** Lets the AI look at the real data and draft operations for what the instruction asks. */
  runAssistant(teamName: string, environment: DataMaintenanceEnvironment): Promise<void>;
}

const BUSY = '別の処理を実行中です。完了までお待ちください';
const TARGET_CHANGED = '対象が変わったため操作案は取り込んでいません。対象を確認し、もう一度作成してください。';

/** With the record as it is now, the newest first. */
export const withRecord = <Item extends { id: string; createdAt: string }>(items: readonly Item[], changed: Item) =>
  [changed, ...items.filter(({ id }) => id !== changed.id)].toSorted((a, b) => b.createdAt.localeCompare(a.createdAt));

export const useDataMaintenanceStore = create<DataMaintenanceStore>()((set, get) => {
  const lists = createLatest();

  /** One action at a time: the next one must see what this one has done. */
  async function act(
    kind: MaintenanceAction,
    teamName: string,
    call: () => Promise<RequestResult>,
  ): Promise<RequestResult> {
    if (get().busy !== null) return { ok: false, error: BUSY };
    set({ busy: kind });
    const reply = await orRefusal(call(), ACTION_FAILURES[kind]);
    if (get().requestsTeam === teamName) {
      if (reply.ok) set(({ requests }) => ({ requests: withRecord(requests, reply.request) }));
      lookAgain(teamName, reply.ok);
    }
    set({ busy: null });
    return reply;
  }

  /** A list that was asked for before an action does not know of it; and who got no answer does not know what was done. */
  async function lookAgain(teamName: string, isKnown: boolean): Promise<void> {
    if (get().requestsStatus === 'loading') return get().loadRequests(teamName);
    const isLatest = lists.begin();
    if (isKnown) return;
    const reply = await quillmark.listDataMaintenanceRequests({ teamName }).catch(() => null);
    if (isLatest() && reply?.ok) set({ requests: reply.requests });
  }

  return {
    targets: [],
    targetsLoaded: false,
    targetsError: null,
    requestsTeam: null,
    requests: [],
    requestsStatus: 'idle',
    requestsError: null,
    busy: null,
    view: { kind: 'requests', teamName: null, environment: null, selectedId: null },
    editor: EMPTY_EDITOR,
    assistant: EMPTY_ASSISTANT,

    loadTargets: async (force = false) => {
      const reply = await orRefusal(quillmark.fetchDataMaintenanceTargets(force), 'データ保守の接続先を取得できません');
      set({
        targetsLoaded: true,
        ...(reply.ok ? { targets: reply.targets, targetsError: null } : { targetsError: reply.error }),
      });
    },

    loadRequests: async (teamName) => {
      const isLatest = lists.begin();
      set(({ requests, requestsTeam }) => ({
        requestsTeam: teamName,
        requests: requestsTeam === teamName ? requests : [],
        requestsStatus: 'loading',
        requestsError: null,
      }));
      const reply = await orRefusal(
        quillmark.listDataMaintenanceRequests({ teamName }),
        'データ保守の履歴を取得できません',
      );
      if (!isLatest()) return;
      set(
        reply.ok
          ? { requests: reply.requests, requestsStatus: 'done' }
          : { requests: [], requestsStatus: 'error', requestsError: reply.error },
      );
    },

    create: (input) => act('create', input.teamName, () => quillmark.createDataMaintenanceRequest(input)),
    preview: (action) => act('preview', action.teamName, () => quillmark.previewDataMaintenanceRequest(action)),
    apply: (action) => act('apply', action.teamName, () => quillmark.applyDataMaintenanceRequest(action)),
    rollback: (action) => act('rollback', action.teamName, () => quillmark.rollbackDataMaintenanceRequest(action)),

    setView: (changes) =>
      set(({ view }) => {
        const next = { ...view, ...changes };
        const isOtherProject = next.teamName !== view.teamName;
        if (isOtherProject || next.environment !== view.environment) next.selectedId = changes.selectedId ?? null;
        return { view: next, ...(isOtherProject && next.teamName !== null && storedWork(next.teamName)) };
      }),
    setEditor: (changes) => set(({ editor }) => ({ editor: { ...editor, ...changes } })),
    resetEditor: (seed) => set({ editor: seed ? editorFrom(seed) : EMPTY_EDITOR }),
    setAssistant: (changes) => set(({ assistant }) => ({ assistant: { ...assistant, ...changes } })),

    runAssistant: async (teamName, environment) => {
      const { assistant, view: asked, setAssistant } = get();
      const instruction = assistant.instruction.trim();
      if (assistant.busy || instruction === '') return;
      setAssistant({ busy: true, message: null, answer: null });
      const reply = await orRefusal(
        quillmark.askQuestion({
          question: buildDraftPrompt({ teamName, environment, instruction }),
          imageUrls: [],
          includeTicketContext: false,
          teamName,
          environment,
          reportProgress: false,
          deterministicDataAnswer: false,
        }),
        '操作案の作成に失敗しました',
      );
      if (!reply.ok) {
        setAssistant({ busy: false, message: { kind: 'error', text: reply.error } });
        return;
      }
      const { answer } = reply;
      const { view, editor } = get();
      if (view.teamName !== asked.teamName || view.environment !== environment) {
        setAssistant({ busy: false, answer, answerOpen: true, message: { kind: 'error', text: TARGET_CHANGED } });
        return;
      }
      const { editor: filled, ...outcome } = takeDraft(answer, editor);
      set({ editor: filled });
      setAssistant({ busy: false, answer, ...outcome });
    },
  };
});

const { getState, setState, subscribe } = useDataMaintenanceStore;

draftsRecovered.then(() => {
  const { view, editor, assistant } = getState();
  const isUntouched = editor === EMPTY_EDITOR && assistant === EMPTY_ASSISTANT;
  if (view.teamName !== null && isUntouched) setState(storedWork(view.teamName));
});

/** Written at once: the console may close with the next key. */
subscribe(({ view, editor, assistant }, before) => {
  const isSame =
    editor === before.editor &&
    assistant.instruction === before.assistant.instruction &&
    assistant.answer === before.assistant.answer;
  if (view.teamName !== null && !isSame) keepWork(view.teamName, { editor, assistant });
});
