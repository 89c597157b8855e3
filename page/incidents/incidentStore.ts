import type { ClipboardEvent } from 'react';
import { create } from 'zustand';
import { quillmark } from '#bridge/page';
import { incidentSeveritySchema } from '#shared/incidents/incidentLabels';
import { incidentAnalysisSchema, incidentInvestigateInputSchema } from '#shared/incidents/investigation';
import { createdIncidentSchema } from '#shared/incidents/lane';
import { z } from '#shared/lib/schema';
import { qaEnvironmentSchema } from '#shared/voice/environments';
import { QA_MAX_IMAGES, type QaProgress } from '#shared/voice/questions';
import { useBoardStore } from '../board';
import { draftsRecovered, pastedPicture, rememberCreatedIncident, uploadToTickets, writeDraft } from '../compose';
import { orRefusal, readStoredRecord } from '../shell';
import { buildIncidentTicketBody, fallbackIncidentTitle } from './incidentTicket';

const inputSchema = z.object({
  /** Null: the chosen project, until somebody writes. */
  teamName: z.string().nullable(),
  environment: qaEnvironmentSchema.nullable().catch(null),
  report: z.string(),
  /** `previewUrl` is the picture's address on this computer, or the server's. */
  images: z.array(z.object({ assetUrl: z.string(), previewUrl: z.string() })),
  severity: incidentSeveritySchema,
});
type IncidentInput = z.infer<typeof inputSchema>;

/** One incident, from the first word about it to its ticket. It outlives the page and the console. */
const incidentSchema = z.object({
  input: inputSchema,
  /** Markdown. */
  answer: z.string().nullable(),
  analysis: incidentAnalysisSchema.nullable(),
  /** What the answer is about, whatever people write meanwhile. */
  investigated: incidentInvestigateInputSchema.nullable(),
  draft: z.object({ title: z.string(), body: z.string() }),
  /** The ticket is being issued. */
  creating: z.boolean(),
  created: createdIncidentSchema.nullable(),
});
type Incident = z.infer<typeof incidentSchema>;

interface IncidentStore extends Incident {
  uploading: boolean;
  uploadError: string | null;
  /** An investigation is under way, while people may be on any page. */
  busy: boolean;
  progress: QaProgress | null;
  /** When it began, in milliseconds. */
  startedAt: number | null;
  error: string | null;
  createError: string | null;

  setInput(fields: Partial<IncidentInput>): void;
  /** Adds what the console itself has noticed to the report. False: another incident is being worked on. */
  takeReport(found: Pick<IncidentInput, 'teamName' | 'environment' | 'report'>): boolean;
  removeImage(assetUrl: string): void;
  /** For the report's field: a picture is uploaded, anything else is pasted as usual. */
  pasteImage(event: ClipboardEvent): Promise<void>;
  setDraft(fields: Partial<Incident['draft']>): void;
  investigate(teamName: string): Promise<void>;
  createTicket(): Promise<void>;
  /** Makes room for the next incident, of the same project. */
  reset(): void;
}

const EMPTY_INCIDENT_INPUT: IncidentInput = {
  teamName: null,
  environment: null,
  report: '',
  images: [],
  severity: 'P1',
};
const EMPTY_DRAFT = { title: '', body: '' };
const NOTHING_FOUND = {
  answer: null,
  analysis: null,
  investigated: null,
  error: null,
  created: null,
  createError: null,
};
const IDLE = { busy: false, progress: null, startedAt: null };

const STORAGE_KEY = 'quillmark.incident.v1';
const UNCERTAIN_TICKET = '障害対応チケットを発行できたか確認できません。ボードを確認してから、もう一度お試しください';

/** What was kept of the incident. A console that ended while it issued the ticket does not know whether it did. */
export function storedIncident(): Incident & Pick<IncidentStore, 'createError'> {
  const incident = readStoredRecord(STORAGE_KEY, incidentSchema);
  if (!incident) return { input: EMPTY_INCIDENT_INPUT, draft: EMPTY_DRAFT, creating: false, ...NOTHING_FOUND };
  return { ...incident, creating: false, createError: incident.creating ? UNCERTAIN_TICKET : null };
}

function forgetPreviews(images: IncidentInput['images']): void {
  for (const { previewUrl } of images) if (previewUrl.startsWith('blob:')) URL.revokeObjectURL(previewUrl);
}

/** What was reported stays as it is, for the investigation or the ticket that is made of it. */
export const isLocked = ({ busy, creating, created }: IncidentStore): boolean => busy || creating || created !== null;

export const useIncidentStore = create<IncidentStore>()((set, get) => ({
  ...IDLE,
  uploading: false,
  uploadError: null,
  error: null,
  ...storedIncident(),

  setInput: (fields) => set(({ input }) => ({ input: { ...input, ...fields } })),

  takeReport: ({ report, ...target }) => {
    if (get().busy || get().creating) return false;
    if (get().created) get().reset();
    const written = get().input.report.trimEnd();
    // What somebody has typed stays, and the same error is added once.
    const whole = written.includes(report) ? written : [written, report].filter(Boolean).join('\n\n');
    get().setInput({ ...target, report: whole });
    return true;
  },

  removeImage: (assetUrl) => {
    const { images } = get().input;
    forgetPreviews(images.filter((image) => image.assetUrl === assetUrl));
    get().setInput({ images: images.filter((image) => image.assetUrl !== assetUrl) });
  },

  pasteImage: async (event) => {
    const { uploading, input } = get();
    const picture = isLocked(get()) || uploading ? null : pastedPicture(event);
    if (!picture) return;
    event.preventDefault();
    const file = picture.getAsFile();
    if (!file) return;
    if (input.images.length >= QA_MAX_IMAGES) {
      set({ uploadError: `画像は${QA_MAX_IMAGES}枚までです` });
      return;
    }
    set({ uploading: true, uploadError: null });
    const reply = await orRefusal(uploadToTickets(file), '画像のアップロードに失敗しました');
    set({ uploading: false, uploadError: reply.ok ? null : reply.error });
    if (!reply.ok) return;
    const image = { assetUrl: reply.assetUrl, previewUrl: URL.createObjectURL(file) };
    get().setInput({ images: [...get().input.images, image] });
  },

  setDraft: (fields) => set(({ draft }) => ({ draft: { ...draft, ...fields } })),

  investigate: async (teamName) => {
    const { input } = get();
    const report = input.report.trim();
    if (isLocked(get()) || report === '') return;
    const { environment, images } = input;
    const asked = { teamName, report, imageUrls: images.map(({ assetUrl }) => assetUrl), environment };
    set({ ...NOTHING_FOUND, busy: true, progress: null, startedAt: Date.now() });
    const reply = await orRefusal(
      quillmark.investigateIncident(asked),
      '障害の調査に失敗しました。もう一度お試しください',
    );
    if (!reply.ok) {
      set({ ...IDLE, error: reply.error });
      return;
    }
    const { answer, analysis } = reply;
    // The severity that was found is a proposal, and so is the ticket.
    if (analysis) get().setInput({ severity: analysis.severity });
    const title = analysis?.title ?? fallbackIncidentTitle(report);
    set({
      ...IDLE,
      answer,
      analysis,
      investigated: asked,
      draft: { title, body: buildIncidentTicketBody(asked, answer) },
    });
  },

  createTicket: async () => {
    const { creating, created, investigated, draft, input } = get();
    if (creating || created || !investigated) return;
    const title = draft.title.trim();
    if (title === '') {
      set({ createError: 'チケットの題名を入力してください' });
      return;
    }
    set({ creating: true, createError: null });
    const { teamName } = investigated;
    const reply = await orRefusal(
      quillmark.createIncidentTicket({ teamName, title, body: draft.body, severity: input.severity }),
      UNCERTAIN_TICKET,
    );
    // Also after a failure: the ticket may exist, and people are sent to the board to see.
    useBoardStore.getState().refreshAnew();
    if (!reply.ok) {
      set({ creating: false, createError: reply.error });
      return;
    }
    const { ok: _, ...ticket } = reply;
    rememberCreatedIncident(ticket);
    set({ creating: false, created: ticket });
  },

  reset: () => {
    const { busy, creating, input } = get();
    if (busy || creating) return;
    forgetPreviews(input.images);
    set({
      ...NOTHING_FOUND,
      input: { ...EMPTY_INCIDENT_INPUT, teamName: input.teamName },
      draft: EMPTY_DRAFT,
      uploadError: null,
    });
  },
}));

quillmark.onIncidentProgress((progress) => {
  if (useIncidentStore.getState().busy) useIncidentStore.setState({ progress });
});

const { input: inputAtStart } = useIncidentStore.getState();
draftsRecovered.then(() => {
  if (useIncidentStore.getState().input === inputAtStart) useIncidentStore.setState(storedIncident());
});

/** Written at once: the console may close with the next key. */
useIncidentStore.subscribe((state, before) => {
  const keys = Object.keys(incidentSchema.shape) as (keyof Incident)[];
  if (keys.every((key) => state[key] === before[key])) return;
  const { report, images } = state.input;
  const isEmpty = report === '' && images.length === 0 && state.answer === null;
  const kept = images.map(({ assetUrl }) => ({ assetUrl, previewUrl: assetUrl }));
  const incident = incidentSchema.parse({ ...state, input: { ...state.input, images: kept } });
  writeDraft(STORAGE_KEY, isEmpty ? null : JSON.stringify(incident));
});
