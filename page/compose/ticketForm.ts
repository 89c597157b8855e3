import { createStore, type StoreApi } from 'zustand';
import { quillmark } from '#bridge/page';
import { type BoardSnapshot, defaultCreateState, type IssueFormOptions, type TeamInfo } from '#shared/board/board';
import type { TicketTestDraft } from '#shared/compose/ticketTest';
import type { IncidentSeverity } from '#shared/incidents/incidentLabels';
import type { IncidentStartResult } from '#shared/incidents/lane';
import { type Attachments, createAttachments } from './attachmentUpload';
import { clearIssueDraft, type IssueDraft, isEmptyIssueDraft, loadIssueDraft, saveIssueDraft } from './issueDraft';
import { defaultChoices, type ProjectChoices, restoredChoices } from './projectChoices';
import { submitTicket } from './submission';
import { withLabelToggled } from './ticketRules';

/** A new ticket while somebody writes it, whatever becomes of the dialog that shows it. */
export interface TicketForm extends ProjectChoices {
  /** The project that the ticket is for, as it was when it was chosen. */
  options: IssueFormOptions;
  optionsLoading: boolean;
  optionsError: string | null;
  /** Every project there is; empty until the list has arrived. */
  teams: readonly TeamInfo[];
  reporter: string;
  stateId: string | null;
  title: string;
  body: string;
  formMode: 'normal' | 'test';
  ticketTest: TicketTestDraft | null;
  priority: number;
  /** Set: the ticket is an incident. */
  incidentSeverity: IncidentSeverity | null;
  /** Names of labels that the ticket is to have and that the project lacks so far. */
  wantedLabels: readonly string[];
  readonly files: Attachments;
  uploading: boolean;
  uploadError: string | null;
  /** The form began with what was written before. */
  restored: boolean;
  /** A dialog shows the form. */
  shown: boolean;
  busy: boolean;
  /** The ticket exists, and the form has nothing left to do. */
  created: boolean;
  /** What became of the incident lane, once the ticket of an incident exists. */
  incidentStart: IncidentStartResult | null;
  error: string | null;

  change(fields: Partial<TicketForm>): void;
  changeBody(change: (body: string) => string): void;
  /** Gives the ticket the label of this name or takes it away. */
  toggleLabel(name: string): void;
  /** Writes the ticket to another project. What belonged to the former one goes back to the beginning. */
  changeTeam(teamId: string): Promise<void>;
  /** Throws away what was written. */
  discardDraft(): void;
  /** Gives the new ticket's identifier; or null, when `error` says why there is none. */
  submit(): Promise<string | null>;
}
export type TicketFormStore = StoreApi<TicketForm>;

const EMPTY = {
  title: '',
  body: '',
  formMode: 'normal',
  ticketTest: null,
  priority: 0,
  incidentSeverity: null,
} as const;

/** Forms that still wait for an answer. A dialog that opens meanwhile shows them again, in place of a second copy. */
const atWork = new Map<string, TicketFormStore>();
const isAtWork = ({ busy, uploading, optionsLoading, created }: TicketForm) =>
  (busy || uploading || optionsLoading) && !created;

export const openTicketForm = (snapshot: BoardSnapshot, reporter: string): TicketFormStore =>
  atWork.get(snapshot.teamId) ?? createTicketForm(snapshot, reporter);

function createTicketForm(snapshot: BoardSnapshot, reporter: string): TicketFormStore {
  const { teamId: boardTeamId, teamName, states, labels, members, issues } = snapshot;
  const board: IssueFormOptions = { teamId: boardTeamId, teamName, states, labels, members, issues };
  const draft = loadIssueDraft(boardTeamId);
  const files = createAttachments(draft?.attachments);

  const form: TicketFormStore = createStore<TicketForm>()((set, get) => ({
    options: board,
    optionsLoading: false,
    optionsError: null,
    teams: [],
    reporter,
    stateId: defaultCreateState(states)?.id ?? null,
    ...EMPTY,
    ...(draft && {
      title: draft.title,
      body: draft.body,
      ticketTest: draft.ticketTest ?? null,
      priority: draft.priority,
      incidentSeverity: draft.incidentSeverity,
    }),
    ...(draft ? restoredChoices(draft, board) : defaultChoices(board)),
    wantedLabels: [],
    files,
    uploading: false,
    uploadError: null,
    restored: draft !== null,
    shown: false,
    busy: false,
    created: false,
    incidentStart: null,
    error: null,

    change: set,
    changeBody: (change) => set(({ body }) => ({ body: change(body) })),
    toggleLabel: (name) => set((state) => withLabelToggled(state, name)),

    changeTeam: async (teamId) => {
      if (get().optionsLoading || teamId === get().options.teamId) return;
      set({ optionsLoading: true, optionsError: null });
      const refused = { ok: false as const, error: 'プロジェクトの情報を取得できませんでした' };
      const reply = await quillmark.fetchIssueFormOptions(teamId).catch(() => refused);
      set({ optionsLoading: false });
      if (!reply.ok) {
        set({ optionsError: reply.error });
        return;
      }
      const { options } = reply;
      set({ options, stateId: defaultCreateState(options.states)?.id ?? null, ...defaultChoices(options) });
    },

    discardDraft: () => {
      files.clear();
      set({ ...EMPTY, ...defaultChoices(get().options), restored: false, error: null });
    },

    submit: () => submitTicket(form, () => clearIssueDraft(boardTeamId)),
  }));

  /** The draft belongs to the board's project: what was chosen in another one would name nothing there. */
  function currentDraft(): IssueDraft {
    const fields = form.getState();
    const choices = fields.options.teamId === boardTeamId ? fields : defaultChoices(board);
    return {
      reporter: fields.reporter,
      title: fields.title,
      body: fields.body,
      ticketTest: fields.ticketTest,
      formMode: fields.formMode,
      kindLabelId: choices.kindLabelId,
      assigneeId: choices.assigneeId,
      agentEnabled: choices.agentEnabled,
      parentId: choices.parentId,
      assigneeLabelIds: [],
      labelIds: [...choices.labelIds],
      incidentSeverity: fields.incidentSeverity,
      priority: fields.priority,
      attachments: files.store.getState().attachments.map(({ assetUrl, name, kind }) => ({ assetUrl, name, kind })),
    };
  }

  let kept = '';

  /**
   * Writes at once: the window may close with the next key. What is as it was is not written again: the form may
   * hear a late answer after its dialog has closed, when the next one has gone on with the draft.
   */
  function keep(): void {
    if (form.getState().busy) return;
    const written = currentDraft();
    const text = JSON.stringify(written);
    if (text === kept) return;
    kept = text;
    if (isEmptyIssueDraft(written, reporter, defaultChoices(board).labelIds)) clearIssueDraft(boardTeamId);
    else saveIssueDraft(boardTeamId, written);
  }

  keep();
  form.subscribe((state) => {
    if (isAtWork(state)) atWork.set(boardTeamId, form);
    else if (atWork.get(boardTeamId) === form) atWork.delete(boardTeamId);
    keep();
  });
  files.store.subscribe(({ uploadCount, uploadError }) => form.setState({ uploading: uploadCount > 0, uploadError }));

  quillmark.listTeams().then(
    (reply) => reply.ok && form.setState({ teams: reply.teams }),
    () => {},
  );
  return form;
}
