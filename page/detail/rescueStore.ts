import { create } from 'zustand';
import { quillmark } from '#bridge/page';
import type { BoardIssue } from '#shared/board/board';
import type { IssueDetail } from '#shared/board/issue';
import { countImplementationLaps } from '#shared/board/states';
import { isCloudflareNativeExecutionTeam } from '#shared/core/registry';
import type { RescueReadiness, SharedRescue } from '#shared/implementation/rescue';
import { z } from '#shared/lib/schema';
import { readStoredRecord, writeStorage } from '../shell';
import { buildStuckTicketQuestion, parseRescueAnswer, type StuckTicket } from './rescueQuestion';

/** What advice about a stuck ticket is made from. */
interface RescueRequest extends StuckTicket {
  /** Requests with the same key describe the same content. */
  sourceKey: string;
  teamName: string;
  issueId: string;
}

export function buildRescueRequest(teamName: string, issue: BoardIssue, detail: IssueDetail): RescueRequest {
  const { updatedAt, description, labels, comments, stateChanges } = detail;
  const source = [teamName, issue.id, issue.title, issue.stateId, updatedAt, description, labels, comments];
  return {
    sourceKey: JSON.stringify(source),
    teamName,
    issueId: issue.id,
    identifier: issue.identifier,
    title: issue.title,
    description,
    laps: countImplementationLaps(stateChanges),
    recentComments: comments.toReversed(),
  };
}

export interface RescueEntry {
  /** The content that advice was last asked for. */
  sourceKey: string;
  status: 'loading' | 'done' | 'error';
  /** Why the ticket is stuck. */
  diagnosis: string | null;
  recommendation: string | null;
  /** The fallback is one text for every ticket. */
  source: 'ai' | 'fallback';
  /** Who had it written. */
  by: string | null;
  error: string | null;
  /** How often an agent had begun when it was written. */
  laps: number;
  /** When the work on it began, in milliseconds. */
  startedAt: number;
  readiness?: RescueReadiness;
  stale?: boolean;
}

const FALLBACK_RECOMMENDATION =
  '推奨対応の生成結果を確認できませんでした。説明と最新コメントにある未確定の仕様・承認・権限を確認し、再生成してください。対象範囲の縮小や状態変更だけでは再開可能と判断しません';

/** What this computer remembers of earlier advice. */
const storedRescueSchema = z.object({
  diagnosis: z.string().nullable().default(null),
  recommendation: z.string(),
  laps: z.number(),
  by: z.string().nullable().default(null),
});
type StoredRescue = z.infer<typeof storedRescueSchema>;

const storageKey = (issueId: string) => `quillmark.rescue-recs.v2.${issueId}`;
const readCache = (issueId: string) => readStoredRecord(storageKey(issueId), storedRescueSchema);
const writeCache = (issueId: string, rescue: StoredRescue) =>
  writeStorage(storageKey(issueId), JSON.stringify(storedRescueSchema.parse(rescue)));

/** Whether there ever was advice about the ticket on this computer. */
export const hasRescueData = (issueId: string): boolean => readCache(issueId) !== null;

interface RescueStore {
  /** By ticket. */
  entries: Readonly<Record<string, RescueEntry>>;
  /**
   * Sees to it that there is advice on the ticket as it stands. Does nothing where the content is the same, nor while
   * advice is on its way: whoever watches the ticket calls again then.
   */
  ensure(request: RescueRequest): Promise<void>;
  /** Has new advice written, whatever there is. */
  regenerate(request: RescueRequest): void;
}

export const useRescueStore = create<RescueStore>()((set, get) => {
  const entryOf = (issueId: string) => get().entries[issueId];

  function put({ issueId, sourceKey, laps }: RescueRequest, fields: Partial<RescueEntry>): RescueEntry {
    const entry: RescueEntry = {
      sourceKey,
      status: 'done',
      diagnosis: null,
      recommendation: null,
      source: 'ai',
      by: null,
      error: null,
      laps,
      startedAt: Date.now(),
      ...fields,
    };
    set(({ entries }) => ({ entries: { ...entries, [issueId]: entry } }));
    return entry;
  }

  function keep(request: RescueRequest, rescue: StoredRescue & Pick<SharedRescue, 'readiness' | 'stale'>): void {
    writeCache(request.issueId, rescue);
    const { diagnosis, recommendation, laps, by, readiness, stale } = rescue;
    put(request, { diagnosis, recommendation, laps, by, readiness, stale });
  }

  async function generate(request: RescueRequest, force: boolean): Promise<void> {
    put(request, { status: 'loading' });
    const outcome = await write(request, force).catch(() => 'AI生成に失敗しました。定型案を表示しています');
    if (typeof outcome !== 'string') keep(request, outcome);
    else {
      const recommendation = FALLBACK_RECOMMENDATION;
      put(request, { status: 'error', source: 'fallback', recommendation, error: outcome });
    }
  }

  return {
    entries: {},

    ensure: async (request) => {
      const { issueId, teamName, sourceKey } = request;
      const known = entryOf(issueId);
      // A comment on the ticket neither drops the advice that is on its way nor has more of it written.
      if (known?.sourceKey === sourceKey || known?.status === 'loading') return;
      const cached = isCloudflareNativeExecutionTeam(teamName) ? null : readCache(issueId);
      if (cached) {
        put(request, { ...cached, stale: true });
        return;
      }
      // Advice that is being read stays where it is while the platform is asked whether it has newer.
      const mine = put(request, known?.status === 'done' ? { ...known, sourceKey } : { status: 'loading' });
      const reply = await quillmark.getSharedRescue({ issueId, teamName }).catch(() => null);
      // Newer content, or the wish for new advice, has taken its place.
      if (entryOf(issueId) !== mine) return;
      if (reply?.ok && reply.shared) keep(request, reply.shared);
      else await generate(request, false);
    },

    regenerate: (request) => {
      if (entryOf(request.issueId)?.status !== 'loading') generate(request, true);
    },
  };
});

/** New advice, or why there is none. */
const write = (request: RescueRequest, force: boolean) =>
  isCloudflareNativeExecutionTeam(request.teamName) ? writeOnPlatform(request, force) : writeHere(request);

async function writeOnPlatform({ teamName, issueId, laps }: RescueRequest, force: boolean) {
  const reply = await quillmark.generateCloudflareRescue({ teamName, issueId, laps, force });
  if (!reply.ok) return `CloudflareでのAI生成に失敗しました: ${reply.error}`;
  return reply.shared ?? 'Cloudflareで推奨対応を生成できませんでした';
}

async function writeHere(request: RescueRequest) {
  const { teamName, issueId, laps } = request;
  const question = buildStuckTicketQuestion(request);
  const reply = await quillmark.askQuestion({ question, teamName, reportProgress: false });
  if (!reply.ok) return `AI生成に失敗しました: ${reply.error}。定型案を表示しています`;
  const parts = parseRescueAnswer(reply.answer);
  if (!parts) return 'AIの回答を読み取れませんでした。定型案を表示しています';
  quillmark.publishRescue({ teamName, issueId, laps, ...parts }).catch(() => {});
  return { ...parts, laps, by: null, stale: true };
}
