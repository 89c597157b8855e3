/*
 * Keeps the state of the data maintenance page: the targets, the requests of one project, what is
 * selected, and the work in the editor and the AI assistant. Listing requests and acting on them
 * is left to createRecords, which sees this store through a pair of mapping functions and allows
 * one action at a time through the shared busy field. Unfinished work takes another path: a
 * subscription at the end stores it under its project, and setView brings it back when that
 * project is chosen again. Failed calls end as messages in the state or as refusals handed to the
 * caller.
 */
import { create } from 'zustand';
import { quillmark } from '#bridge/page';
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
import { createRecords, type ListStatus, type MaintenanceAction } from './maintenanceRecords';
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

interface MaintenanceView {
  kind: 'requests' | 'copies';
  /** Null until the page was opened for the first time. */
  teamName: string | null;
  environment: DataMaintenanceEnvironment | null;
  /** The request that is shown. */
  selectedId: string | null;
}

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

const TARGET_CHANGED = '対象が変わったため操作案は取り込んでいません。対象を確認し、もう一度作成してください。';

export const useDataMaintenanceStore = create<DataMaintenanceStore>()((set, get) => {
  const records = createRecords<DataMaintenanceRequest, Extract<RequestResult, { ok: true }>>({
    // This mapping and the one in set must cover the same five fields. Each change is spread over
    // what get returns and written back whole, so a field left out of either one would lose its
    // value.
    get: () => {
      const { requestsTeam: team, requests: items, requestsStatus: status, requestsError: error, busy } = get();
      return { team, items, status, error, busy };
    },
    set: ({ team, items, status, error, busy }) =>
      set({ requestsTeam: team, requests: items, requestsStatus: status, requestsError: error, busy }),
    // A refusal passes through unchanged; a good reply only has its requests renamed to items.
    list: async (teamName) => {
      const reply = await orRefusal(
        quillmark.listDataMaintenanceRequests({ teamName }),
        'データ保守の履歴を取得できません',
      );
      return reply.ok ? { ok: true, items: reply.requests } : reply;
    },
    recordOf: ({ request }) => request,
    failures: {
      create: '依頼の作成に失敗しました',
      preview: 'プレビューの再作成に失敗しました',
      apply: 'データ保守の適用に失敗しました',
      rollback: 'データ保守の取り消しに失敗しました',
    },
  });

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
      // A failed read leaves the targets of an earlier one in place and only adds the error. It
      // still counts as loaded, so waiting for the first read comes to an end.
      set({
        targetsLoaded: true,
        ...(reply.ok ? { targets: reply.targets, targetsError: null } : { targetsError: reply.error }),
      });
    },

    loadRequests: records.load,
    // The bridge call is handed over as a function, so nothing is sent when act refuses because
    // another action is running.
    create: (input) => records.act('create', input.teamName, () => quillmark.createDataMaintenanceRequest(input)),
    preview: (action) => records.act('preview', action.teamName, () => quillmark.previewDataMaintenanceRequest(action)),
    apply: (action) => records.act('apply', action.teamName, () => quillmark.applyDataMaintenanceRequest(action)),
    rollback: (action) =>
      records.act('rollback', action.teamName, () => quillmark.rollbackDataMaintenanceRequest(action)),

    setView: (changes) =>
      set(({ view }) => {
        const next = { ...view, ...changes };
        const isOtherProject = next.teamName !== view.teamName;
        // A selection belongs to one project and environment. Going from dev to production clears
        // it, unless the same call names a new selectedId.
        if (isOtherProject || next.environment !== view.environment) next.selectedId = changes.selectedId ?? null;
        // The stored work arrives in the same update as the new project, so the subscription below
        // files it under the right name. Without another project the spread adds nothing, and
        // editor and assistant stay as they are.
        return { view: next, ...(isOtherProject && next.teamName !== null && storedWork(next.teamName)) };
      }),
    setEditor: (changes) => set(({ editor }) => ({ editor: { ...editor, ...changes } })),
    // Without a seed this puts back the shared EMPTY_EDITOR object itself, which counts as
    // untouched in the recovery below.
    resetEditor: (seed) => set({ editor: seed ? editorFrom(seed) : EMPTY_EDITOR }),
    setAssistant: (changes) => set(({ assistant }) => ({ assistant: { ...assistant, ...changes } })),

    runAssistant: async (teamName, environment) => {
      // The view is remembered as it was before the wait, to be compared with the one that is open
      // when the answer comes.
      const { assistant, view: asked, setAssistant } = get();
      const instruction = assistant.instruction.trim();
      if (assistant.busy || instruction === '') return;
      // Set before the first await, so a second call made meanwhile stops at the check above. The
      // old answer goes too, and a refusal therefore leaves none behind.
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
      // Read again after the wait, because people can go on typing while the AI works. The draft
      // is merged into the editor as it is now, not as it was when asked.
      const { view, editor } = get();
      // A draft for dev must not fill the editor once production is selected. The answer is still
      // shown, so the work of the AI can be read.
      if (view.teamName !== asked.teamName || view.environment !== environment) {
        setAssistant({ busy: false, answer, answerOpen: true, message: { kind: 'error', text: TARGET_CHANGED } });
        return;
      }
      // The filled editor goes to its own part of the state; what remains of the outcome belongs
      // to the assistant.
      const { editor: filled, ...outcome } = takeDraft(answer, editor);
      set({ editor: filled });
      setAssistant({ busy: false, answer, ...outcome });
    },
  };
});

const { getState, setState, subscribe } = useDataMaintenanceStore;

// A project may have been opened before the drafts were recovered, so its stored work is looked up
// once more.
draftsRecovered.then(() => {
  const { view, editor, assistant } = getState();
  // Compared by identity, not by content: setEditor and setAssistant always make new objects, so
  // work that was begun meanwhile is not overwritten, even if it looks empty.
  const isUntouched = editor === EMPTY_EDITOR && assistant === EMPTY_ASSISTANT;
  if (view.teamName !== null && isUntouched) setState(storedWork(view.teamName));
});

/** Written at once: the console may close with the next key. */
subscribe(({ view, editor, assistant }, before) => {
  // Only the instruction and the answer of the assistant count here. Changes to busy, message or
  // answerOpen alone cause no write.
  const isSame =
    editor === before.editor &&
    assistant.instruction === before.assistant.instruction &&
    assistant.answer === before.assistant.answer;
  // Before a project is chosen there is no name to store the work under.
  if (view.teamName !== null && !isSame) keepWork(view.teamName, { editor, assistant });
});
