import { create } from 'zustand';
import { quillmark } from '#bridge/page';
import { firstProblem } from '#shared/lib/schema';
import { japanDate } from '#shared/meetings/meetingDays';
import {
  type MeetingActionSelection,
  type MeetingCreation,
  type MeetingDestinationKey,
  type MeetingPreview,
  meetingDateSchema,
  meetingDestinationKeySchema,
  meetingSourceUrlSchema,
} from '#shared/meetings/meetingImport';
import { useBoardStore } from '../board';
import { loadMeetingUrlHistory, rememberMeetingUrl } from './urlHistory';

interface MeetingSession {
  /** As typed. */
  meetingUrl: string;
  meetingUrlHistory: string[];
  meetingDate: string;
  preview: MeetingPreview | null;
  /** By to-do; empty while none is chosen. */
  assignments: Readonly<Record<string, MeetingDestinationKey | ''>>;
  selectedActionIds: ReadonlySet<string>;
  /** The request under way, while people may be on any page. */
  busy: 'preview' | 'create' | null;
  error: string | null;
  /** The last creation got no answer, and its tickets may exist. */
  uncertain: boolean;
  result: MeetingCreation | null;
}

interface MeetingImportStore extends MeetingSession {
  setMeetingUrl(value: string): void;
  setMeetingDate(value: string): void;
  previewMeeting(): Promise<void>;
  /** Back to the meeting's address and date. */
  resetPreview(): void;
  setAssignment(actionId: string, value: string): void;
  /** Gives every selected to-do the same destination. */
  assignAll(value: string): void;
  setActionSelected(actionId: string, selected: boolean): void;
  selectAll(selected: boolean): void;
  /** Whether there is something to confirm; the reason otherwise stands in `error`. */
  requestCreation(): boolean;
  /** Whether the tickets were created. */
  createIssues(): Promise<boolean>;
  resetSession(): void;
}

const NO_PREVIEW = {
  preview: null,
  assignments: {},
  selectedActionIds: new Set<string>(),
  error: null,
  uncertain: false,
  result: null,
};

const initialSession = (): MeetingSession => ({
  ...NO_PREVIEW,
  meetingUrl: '',
  meetingUrlHistory: loadMeetingUrlHistory(),
  meetingDate: japanDate(new Date(), -1),
  busy: null,
});

export const NO_DESTINATION = '選択したチケットの登録先を選択してください';

/** What is to be created, in the preview's order, or null while a destination is missing. */
export function selectedActions(session: MeetingSession): MeetingActionSelection[] | null {
  const { preview, assignments, selectedActionIds } = session;
  const selected = preview?.actions.filter(({ id }) => selectedActionIds.has(id));
  const complete = selected?.flatMap((action) => {
    const destinationKey = assignments[action.id];
    return destinationKey ? [{ ...action, destinationKey }] : [];
  });
  return complete && complete.length === selected?.length ? complete : null;
}

function suggestedAssignments({ actions, availableDestinations }: MeetingPreview): MeetingSession['assignments'] {
  const offered = (key: string) => availableDestinations.find((destination) => destination.key === key)?.key ?? '';
  return Object.fromEntries(actions.map((action) => [action.id, offered(action.suggestedDestinationKey)]));
}

/** One meeting on its way to tickets. It outlives the page. */
export const useMeetingImportStore = create<MeetingImportStore>()((set, get) => ({
  ...initialSession(),

  // What may have been created belongs to the meeting before.
  setMeetingUrl: (meetingUrl) => set({ meetingUrl, error: null, uncertain: false }),
  setMeetingDate: (meetingDate) => set({ meetingDate, error: null, uncertain: false }),

  previewMeeting: async () => {
    const { busy, meetingUrl: typed, meetingDate: date } = get();
    if (busy) return;
    const url = meetingSourceUrlSchema.safeParse(typed);
    const day = meetingDateSchema.safeParse(date);
    const problem = url.error ?? day.error;
    if (!url.success || !day.success) {
      set({ error: problem ? firstProblem(problem, '会議のURLを確認してください') : null });
      return;
    }
    const [meetingUrl, meetingDate] = [url.data, day.data];
    set({ meetingUrl, busy: 'preview', error: null, result: null });
    const reply = await quillmark
      .importMeetingIssues({ operation: 'preview', meetingUrl, meetingDate })
      .catch(() => null);
    if (reply?.success && reply.phase === 'preview') {
      set({
        busy: null,
        meetingUrlHistory: rememberMeetingUrl(reply.meetingUrl),
        preview: reply,
        assignments: suggestedAssignments(reply),
        selectedActionIds: new Set(reply.actions.map(({ id }) => id)),
      });
    } else {
      const error = reply?.success === false ? reply.error : '会議起票のプレビューを確認できませんでした';
      set({ busy: null, error });
    }
  },

  // The same meeting may be read again, and its tickets may still exist.
  resetPreview: () => set(({ uncertain }) => ({ ...NO_PREVIEW, uncertain })),

  setAssignment: (actionId, value) => {
    const { data: key } = meetingDestinationKeySchema.safeParse(value);
    if (key) set(({ assignments }) => ({ assignments: { ...assignments, [actionId]: key }, error: null }));
  },

  assignAll: (value) => {
    for (const actionId of get().selectedActionIds) get().setAssignment(actionId, value);
  },

  setActionSelected: (actionId, selected) => {
    const selectedActionIds = new Set(get().selectedActionIds);
    if (selected) selectedActionIds.add(actionId);
    else selectedActionIds.delete(actionId);
    set({ selectedActionIds, error: null });
  },

  selectAll: (selected) => {
    const actions = selected ? (get().preview?.actions ?? []) : [];
    set({ selectedActionIds: new Set(actions.map(({ id }) => id)), error: null });
  },

  requestCreation: () => {
    const isEmpty = get().selectedActionIds.size === 0;
    const error = isEmpty ? '起票する候補を1件以上選択してください' : selectedActions(get()) ? null : NO_DESTINATION;
    set({ error });
    return error === null;
  },

  createIssues: async () => {
    const { busy, preview, result } = get();
    // A second press must not create the same tickets again.
    if (busy || result) return false;
    const actions = selectedActions(get());
    if (!preview || !actions) {
      set({ error: NO_DESTINATION });
      return false;
    }
    set({ busy: 'create', error: null });
    const { previewToken, meetingUrl, meetingDate, meetingSpaceName } = preview;
    const reply = await quillmark
      .importMeetingIssues({ operation: 'create', previewToken, meetingUrl, meetingDate, meetingSpaceName, actions })
      .catch(() => null);
    const created = reply?.success && reply.phase === 'create' ? reply : null;
    if (created) {
      set({ busy: null, uncertain: false, result: created });
    } else if (reply?.success === false) {
      // A refusal says nothing about an attempt before it whose outcome is unknown.
      set(({ uncertain }) => ({ busy: null, error: reply.error, uncertain: uncertain || reply.uncertain }));
    } else {
      set({ busy: null, error: '会議起票の登録結果を確認できませんでした', uncertain: true });
    }
    if (created || get().uncertain) useBoardStore.getState().refreshAnew();
    return created !== null;
  },

  resetSession: () => set(initialSession()),
}));
