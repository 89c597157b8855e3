import type { ClipboardEvent } from 'react';
import { create } from 'zustand';
import { z } from '#shared/lib/schema';
import { type QaEnvironment, qaEnvironmentSchema } from '#shared/voice/environments';
import { QA_MAX_IMAGES } from '#shared/voice/questions';
import { draftsRecovered, pastedPicture, uploadToTickets, writeDraft } from '../compose';
import { orRefusal, readStoredRecord } from '../shell';

/** A picture that was pasted into a question. */
interface DraftImage {
  /** Where the ticket server keeps it. */
  assetUrl: string;
  /** Its address on this computer, or the server's. */
  previewUrl: string;
}

/** A question that nobody has sent yet. */
export interface QuestionDraft {
  question: string;
  /** In the order in which they were pasted. */
  images: readonly DraftImage[];
  /** A picture is on its way to the ticket server. */
  uploading: boolean;
}

interface NewChat {
  open: boolean;
  /** Null until one was chosen. */
  team: string | null;
  environment: QaEnvironment | null;
}

interface QaDraftStore {
  /** By the thread that they are typed in, and the new chat's under its own key. */
  composers: Readonly<Record<string, QuestionDraft>>;
  newChat: NewChat;

  setComposerQuestion(key: string, question: string): void;
  removeComposerImage(key: string, assetUrl: string): void;
  clearComposer(key: string): void;
  /** Takes the draft along to another thread, unless one is waiting there already. */
  moveComposer(from: string, to: string): void;
  /** For a text field: a picture is uploaded, anything else is pasted as usual. `report` hears why one was refused. */
  pasteImage(key: string, event: ClipboardEvent, report: (error: string) => void): Promise<void>;

  openNewChat(defaultTeam: string): void;
  closeNewChat(): void;
  updateNewChat(choices: Pick<NewChat, 'team' | 'environment'>): void;
  /** Throws the new chat's draft away and closes it. */
  resetNewChat(): void;
}

export const NEW_CHAT_KEY = 'new-chat';
const EMPTY_COMPOSER_DRAFT: QuestionDraft = { question: '', images: [], uploading: false };
const EMPTY_NEW_CHAT: NewChat = { open: false, team: null, environment: null };

const QA_DRAFTS_KEY = 'quillmark.qa-drafts.v1';
const storedDraftsSchema = z.object({
  composers: z.record(z.string(), z.object({ question: z.string(), images: z.array(z.string()) })),
  newChat: z.object({ team: z.string().nullable(), environment: qaEnvironmentSchema.nullable().catch(null) }),
});

function storedDrafts(): Pick<QaDraftStore, 'composers' | 'newChat'> {
  const stored = readStoredRecord(QA_DRAFTS_KEY, storedDraftsSchema);
  const composers = Object.entries(stored?.composers ?? {}).map(([key, { question, images }]) => [
    key,
    { question, images: images.map((url) => ({ assetUrl: url, previewUrl: url })), uploading: false },
  ]);
  return { composers: Object.fromEntries(composers), newChat: { ...EMPTY_NEW_CHAT, ...stored?.newChat } };
}

function forgetPreviews(images: readonly DraftImage[]): void {
  for (const { previewUrl } of images) if (previewUrl.startsWith('blob:')) URL.revokeObjectURL(previewUrl);
}

export const useQaDraftStore = create<QaDraftStore>()((set, get) => {
  const change = (key: string, changed: (draft: QuestionDraft) => Partial<QuestionDraft>) =>
    set(({ composers }) => {
      const draft = composers[key] ?? EMPTY_COMPOSER_DRAFT;
      return { composers: { ...composers, [key]: { ...draft, ...changed(draft) } } };
    });

  return {
    ...storedDrafts(),

    setComposerQuestion: (key, question) => change(key, () => ({ question })),

    removeComposerImage: (key, assetUrl) =>
      change(key, ({ images }) => {
        forgetPreviews(images.filter((image) => image.assetUrl === assetUrl));
        return { images: images.filter((image) => image.assetUrl !== assetUrl) };
      }),

    clearComposer: (key) => {
      const { [key]: cleared, ...composers } = get().composers;
      if (!cleared) return;
      forgetPreviews(cleared.images);
      set({ composers });
    },

    moveComposer: (from, to) => {
      const { [from]: moved, ...composers } = get().composers;
      if (moved && !composers[to]?.question && !composers[to]?.images.length) {
        set({ composers: { ...composers, [to]: moved } });
      }
    },

    pasteImage: async (key, event, report) => {
      const { images, uploading } = get().composers[key] ?? EMPTY_COMPOSER_DRAFT;
      const picture = uploading ? null : pastedPicture(event);
      if (!picture) return;
      event.preventDefault();
      const file = picture.getAsFile();
      if (!file || images.length >= QA_MAX_IMAGES) return;
      change(key, () => ({ uploading: true }));
      const reply = await orRefusal(uploadToTickets(file), '画像のアップロードに失敗しました');
      // The draft may have been thrown away meanwhile.
      if (!get().composers[key]) return;
      change(key, (draft) => ({
        uploading: false,
        images: reply.ok
          ? [...draft.images, { assetUrl: reply.assetUrl, previewUrl: URL.createObjectURL(file) }]
          : draft.images,
      }));
      if (!reply.ok) report(reply.error);
    },

    openNewChat: (defaultTeam) =>
      set(({ newChat }) => ({ newChat: { ...newChat, open: true, team: newChat.team ?? defaultTeam } })),
    closeNewChat: () => set(({ newChat }) => ({ newChat: { ...newChat, open: false } })),
    updateNewChat: (choices) => set(({ newChat }) => ({ newChat: { ...newChat, ...choices } })),
    resetNewChat: () => {
      get().clearComposer(NEW_CHAT_KEY);
      set({ newChat: EMPTY_NEW_CHAT });
    },
  };
});

/** What a key's draft holds, also when there is none. */
export const useComposerDraft = (key: string): QuestionDraft =>
  useQaDraftStore(({ composers }) => composers[key] ?? EMPTY_COMPOSER_DRAFT);

const draftsAtStart = useQaDraftStore.getState();
draftsRecovered.then(() => {
  if (useQaDraftStore.getState() === draftsAtStart) useQaDraftStore.setState(storedDrafts());
});

/** Written at once: the console may close with the next key. */
useQaDraftStore.subscribe(({ composers, newChat: { team, environment } }) => {
  const kept = Object.entries(composers)
    .filter(([, { question, images }]) => question !== '' || images.length > 0)
    .map(([key, { question, images }]) => [key, { question, images: images.map(({ assetUrl }) => assetUrl) }]);
  const record = { composers: Object.fromEntries(kept), newChat: { team, environment } };
  writeDraft(QA_DRAFTS_KEY, kept.length > 0 || team !== null ? JSON.stringify(record) : null);
});
