import { TEAM_NAME } from '#shared/board/board';
import { qaRepoFor } from '#shared/core/registry';
import type { AppSettings } from '#shared/core/settings';
import { z } from '#shared/lib/schema';
import { qaEnvironmentLabel, qaEnvironmentSchema } from '#shared/voice/environments';
import { writeDraft } from '../compose';
import { readStoredRecord } from '../shell';

export const NEW_THREAD_TITLE = '新しいチャット';
const TITLE_MAX = 24;

const QA_THREADS_KEY = 'quillmark.qa-threads.v2';
const QA_THREADS_LIMIT = 50;
const QA_HISTORY_LIMIT = 200;
/** Where earlier versions kept their one conversation. It stays there. */
const QA_HISTORY_KEY = 'quillmark.qa-history.v1';

const storedQaMessageSchema = z.object({
  id: z.string(),
  role: z.enum(['user', 'assistant']),
  text: z.string(),
  /** A caution about the answer. */
  warning: z.string().nullable().optional(),
  /** Where the ticket server keeps the pictures of a question. */
  imageUrls: z.array(z.string()).optional(),
  at: z.string(),
});
export interface QaMessage extends z.infer<typeof storedQaMessageSchema> {
  /** Told until the page closes, and neither stored nor sent along with later questions. */
  isError?: true;
}

const qaThreadSchema = z.object({
  id: z.string(),
  title: z.string(),
  messages: z.array(storedQaMessageSchema),
  /** What the thread asks about; null until its first question settles it. */
  repoSlug: z.string().nullable().default(null),
  teamName: z.string().nullable().default(null),
  /** Whose real data it asks about. Null, also for one that was retired: code only. */
  environment: qaEnvironmentSchema.nullable().default(null).catch(null),
  createdAt: z.string(),
  updatedAt: z.string(),
});
export interface QaThread extends z.infer<typeof qaThreadSchema> {
  messages: QaMessage[];
}

const threadsStorageSchema = z.object({
  version: z.literal(2),
  threads: z.array(qaThreadSchema),
  activeThreadId: z.string().nullable(),
});
const legacyStorageSchema = z.object({
  version: z.literal(1),
  messages: z.array(storedQaMessageSchema.extend({ id: z.number() })).min(1),
});

interface QaThreads {
  threads: readonly QaThread[];
  activeThreadId: string | null;
}

export const emptyThread = (target: Pick<QaThread, 'teamName' | 'repoSlug' | 'environment'>): QaThread => {
  const now = new Date().toISOString();
  return { id: crypto.randomUUID(), title: NEW_THREAD_TITLE, messages: [], ...target, createdAt: now, updatedAt: now };
};

export function threadTitleFrom(text: string): string {
  const line = text.trim().replace(/\s+/g, ' ');
  return line.length > TITLE_MAX ? `${line.slice(0, TITLE_MAX)}…` : line;
}

function migrateLegacy(): QaThread | null {
  const messages = readStoredRecord(QA_HISTORY_KEY, legacyStorageSchema)?.messages;
  const [first, last] = [messages?.[0], messages?.at(-1)];
  if (!messages || !first || !last) return null;
  return {
    ...emptyThread({ teamName: null, repoSlug: null, environment: null }),
    title: threadTitleFrom(messages.find(({ role }) => role === 'user')?.text ?? '過去の質問'),
    messages: messages.map((message) => ({ ...message, id: String(message.id) })),
    createdAt: first.at,
    updatedAt: last.at,
  };
}

export function loadQaThreads(): QaThreads {
  const stored = readStoredRecord(QA_THREADS_KEY, threadsStorageSchema);
  if (stored) return stored;
  const thread = migrateLegacy();
  if (!thread) return { threads: [], activeThreadId: null };
  const migrated = { threads: [thread], activeThreadId: thread.id };
  saveQaThreads(migrated);
  return migrated;
}

/** Keeps the newest threads and of each the newest messages; the page itself goes on with all of them. */
export function saveQaThreads({ threads, activeThreadId }: QaThreads): void {
  const kept = threads
    .toSorted(byUpdate)
    .slice(-QA_THREADS_LIMIT)
    .map((thread) => ({
      ...thread,
      messages: thread.messages.filter(({ isError }) => !isError).slice(-QA_HISTORY_LIMIT),
    }));
  const record: z.input<typeof threadsStorageSchema> = {
    version: 2,
    threads: kept,
    activeThreadId: kept.some(({ id }) => id === activeThreadId) ? activeThreadId : null,
  };
  writeDraft(QA_THREADS_KEY, JSON.stringify(record));
}

/** Oldest first. */
export const byUpdate = (a: QaThread, b: QaThread): number =>
  a.updatedAt < b.updatedAt ? -1 : Number(a.updatedAt > b.updatedAt);

/** What threads from before there were several projects have asked about. */
export function legacyThreadIdentity({ repoSlug, teamRepos }: Pick<AppSettings, 'repoSlug' | 'teamRepos'>) {
  if (repoSlug === null) return null;
  const [teamName = TEAM_NAME] = Object.entries(teamRepos).find(([, slug]) => slug === repoSlug) ?? [];
  return { repoSlug, teamName };
}

/** The threads in whose title, project, repository or environment the text occurs. */
export function filterQaThreads(threads: readonly QaThread[], query: string): readonly QaThread[] {
  const wanted = query.trim().toLocaleLowerCase();
  if (wanted === '') return threads;
  return threads.filter(({ title, teamName, repoSlug, environment }) =>
    [title, teamName, repoSlug, qaEnvironmentLabel(environment)].join('\n').toLocaleLowerCase().includes(wanted),
  );
}

/** The project under which a thread is listed. */
export const threadProjectName = ({ teamName, repoSlug }: QaThread, chosen: string): string =>
  teamName ?? (repoSlug === null ? chosen : repoSlug.slice(repoSlug.indexOf('/') + 1));

/** The repository that answers a project's questions. */
export const repositoryOf = (settings: AppSettings | null, teamName: string | null): string | null =>
  settings && qaRepoFor(settings, teamName ?? settings.teamName);
