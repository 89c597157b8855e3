/*
 * Keeps the question threads and sends one question at a time over the bridge. A question is added
 * to its thread, the store turns busy, and the reply goes to that same thread by id, whichever one
 * is shown by then. The store's actions change threads through commit, which writes storage and
 * state together. Progress comes in through a separate listener. Storage is read on load and once
 * more after draftsRecovered, and a change in the settings store may fill in what older threads
 * lack.
 */
import { create } from 'zustand';
import { quillmark } from '#bridge/page';
import type { QaEnvironment } from '#shared/voice/environments';
import { type QaProgress, recentQaHistory } from '#shared/voice/questions';
import { draftsRecovered } from '../compose';
import { currentTeamName, orRefusal, useSettingsStore } from '../shell';
import {
  byUpdate,
  emptyThread,
  legacyThreadIdentity,
  loadQaThreads,
  NEW_THREAD_TITLE,
  type QaMessage,
  type QaThread,
  repositoryOf,
  saveQaThreads,
  threadTitleFrom,
} from './questionThreads';

interface QaChatStore {
  /** Never empty. */
  threads: readonly QaThread[];
  /** The thread that is shown and asked in. */
  activeThreadId: string;
  /** A question is being answered, while people may be on any page. */
  busy: boolean;
  /**
   * May differ from activeThreadId, since people can select another thread while they wait. Null
   * when idle.
   */
  busyThreadId: string | null;
  progress: QaProgress | null;
  /** When the question was sent, in milliseconds. */
  startedAt: number | null;

  /** Asks in the active thread; does nothing while another question is being answered. */
  ask(question: string, imageUrls: readonly string[]): Promise<void>;
  /** Tells in the active thread what went wrong. */
  pushError(text: string): void;
  /** Opens an empty thread for the project; does nothing while a question is being answered. */
  newThread(teamName: string | null, environment: QaEnvironment | null): void;
  selectThread(id: string): void;
  deleteThread(id: string): void;
}

/**
 * The cast holds only while activeThreadId names a thread in the list, so whoever commits has to
 * keep the two in step.
 */
export const activeThread = ({ threads, activeThreadId }: Pick<QaChatStore, 'threads' | 'activeThreadId'>): QaThread =>
  threads.find(({ id }) => id === activeThreadId) as QaThread;

const IDLE = { busy: false, busyThreadId: null, progress: null, startedAt: null };

/**
 * The thread of a first start. It follows the chosen project and is stored with its first question, but what
 * somebody typed in it before has to find it again.
 */
const firstThread = (): QaThread => ({
  ...emptyThread({ teamName: null, repoSlug: null, environment: null }),
  id: 'first',
});

/**
 * The repository is null as long as the settings have not arrived; addMessage looks it up again
 * with the first question.
 */
const targetFor = (teamName: string | null, environment: QaEnvironment | null = null) => ({
  teamName,
  repoSlug: repositoryOf(useSettingsStore.getState().settings, teamName),
  environment,
});

/**
 * The stored active id can be null, because saving drops the oldest threads. The last one is then
 * shown, which is the newest, as they are stored oldest first.
 */
function storedThreads(): Pick<QaChatStore, 'threads' | 'activeThreadId'> {
  const { threads, activeThreadId } = loadQaThreads();
  const shown = threads.find(({ id }) => id === activeThreadId) ?? threads.at(-1) ?? firstThread();
  return { threads: threads.length > 0 ? threads : [shown], activeThreadId: shown.id };
}

export const useQaChatStore = create<QaChatStore>()((set, get) => {
  // State keeps everything, while saveQaThreads leaves errors and the oldest entries out of what
  // it writes.
  function commit(threads: readonly QaThread[], activeThreadId = get().activeThreadId): void {
    saveQaThreads({ threads, activeThreadId });
    set({ threads, activeThreadId });
  }

  const change = (id: string, changed: (thread: QaThread) => Partial<QaThread>) =>
    get().threads.map((thread) => (thread.id === id ? { ...thread, ...changed(thread) } : thread));

  // Only a question settles title, repository and project, and only where they are still open. An
  // answer or an error adds its message and moves updatedAt.
  function addMessage(threadId: string, message: Omit<QaMessage, 'id' | 'at'>): void {
    const at = new Date().toISOString();
    commit(
      change(threadId, ({ messages, title, teamName, repoSlug }) => ({
        messages: [...messages, { id: crypto.randomUUID(), at, ...message }],
        updatedAt: at,
        ...(message.role === 'user' && {
          title: title === NEW_THREAD_TITLE ? threadTitleFrom(message.text) : title,
          repoSlug: repoSlug ?? targetFor(teamName).repoSlug,
          teamName: teamName ?? currentTeamName(),
        }),
      })),
    );
  }

  return {
    ...storedThreads(),
    ...IDLE,

    ask: async (question, imageUrls) => {
      // Nothing is awaited between this check and the set that turns busy on, so two calls cannot
      // both get through.
      if (get().busy) return;
      const { id, messages, teamName, environment } = activeThread(get());
      // These messages were read before the question is added, so it is not sent twice, once as
      // history and once as the question.
      const history = recentQaHistory(messages.filter(({ isError }) => !isError));
      addMessage(id, { role: 'user', text: question, imageUrls: [...imageUrls] });
      set({ busy: true, busyThreadId: id, progress: null, startedAt: Date.now() });
      const reply = await orRefusal(
        quillmark.askQuestion({
          question,
          history,
          imageUrls: [...imageUrls],
          includeTicketContext: true,
          teamName: teamName ?? currentTeamName(),
          environment,
        }),
        '回答の取得に失敗しました。もう一度お試しください',
      );
      // The id from the start of the call is used, not the active one. The thread still exists,
      // because deleteThread refuses the busy one.
      addMessage(
        id,
        reply.ok
          ? { role: 'assistant', text: reply.answer, warning: reply.pullWarning }
          : { role: 'assistant', text: reply.error, isError: true },
      );
      set(IDLE);
    },

    pushError: (text) => addMessage(get().activeThreadId, { role: 'assistant', text, isError: true }),

    newThread: (teamName, environment) => {
      const { busy, threads } = get();
      if (busy) return;
      const target = targetFor(teamName ?? currentTeamName(), environment);
      // A thread without messages is pointed at the new target instead of gaining an empty
      // neighbour. Its fresh updatedAt makes it count as the newest.
      const unused = threads.find(({ messages }) => messages.length === 0);
      if (unused) {
        const updatedAt = new Date().toISOString();
        commit(
          change(unused.id, () => ({ ...target, updatedAt })),
          unused.id,
        );
      } else {
        const thread = emptyThread(target);
        commit([...threads, thread], thread.id);
      }
    },

    selectThread: (id) => {
      const { threads } = get();
      // An unknown id is ignored, as activeThread would find nothing for it. The commit also
      // stores the choice for the next start.
      if (threads.some((thread) => thread.id === id)) commit(threads, id);
    },

    deleteThread: (id) => {
      const { threads, activeThreadId, busyThreadId } = get();
      if (id === busyThreadId) return;
      const others = threads.filter((thread) => thread.id !== id);
      // The swapped arguments sort newest first. With threads updated at 10:00 and 11:00 left
      // over, the one from 11:00 is shown. When none is left, the default supplies an empty
      // thread, so the list never runs out.
      const [newest = emptyThread(targetFor(currentTeamName()))] = others.toSorted((a, b) => byUpdate(b, a));
      commit(others.length > 0 ? others : [newest], id === activeThreadId ? newest.id : activeThreadId);
    },
  };
});

quillmark.onQaProgress((progress) => {
  // Progress that arrives after the answer is dropped; otherwise it would stay in the idle store
  // until the next question.
  if (useQaChatStore.getState().busy) useQaChatStore.setState({ progress });
});

const { threads: threadsAtStart } = useQaChatStore.getState();
draftsRecovered.then(() => {
  // Changing a thread makes a new array, so the same reference means that no message was added
  // since the load. Otherwise rereading would overwrite newer threads.
  if (useQaChatStore.getState().threads === threadsAtStart) useQaChatStore.setState(storedThreads());
});

/** Gives threads of earlier versions the project and the repository that they asked about, once the settings tell. */
function tagLegacyThreads(): void {
  const { settings } = useSettingsStore.getState();
  const identity = settings && legacyThreadIdentity(settings);
  // Empty threads are left alone, since their first question fills these fields in addMessage.
  const isUntagged = ({ messages, repoSlug, teamName }: QaThread) =>
    messages.length > 0 && (repoSlug === null || teamName === null);
  const { threads, activeThreadId } = useQaChatStore.getState();
  // Once everything is tagged this returns early, so later settings changes write nothing.
  if (!identity || !threads.some(isUntagged)) return;
  // Only the missing half is filled in, and updatedAt stays as it was, so tagging does not reorder
  // the threads.
  const tagged = threads.map((thread) =>
    isUntagged(thread)
      ? { ...thread, repoSlug: thread.repoSlug ?? identity.repoSlug, teamName: thread.teamName ?? identity.teamName }
      : thread,
  );
  saveQaThreads({ threads: tagged, activeThreadId });
  useQaChatStore.setState({ threads: tagged });
}
useSettingsStore.subscribe(tagLegacyThreads);
