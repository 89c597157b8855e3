import { createStore } from 'zustand';
import { quillmark } from '#bridge/page';
import {
  type RescueAccepted,
  type RescuePreflight,
  type RescueSubmission,
  rescueSubmissionSchema,
} from '#shared/implementation/rescue';
import { createLatest } from '#shared/lib/async';
import { Failure } from '#shared/lib/failure';
import { useBoardStore } from '../board';
import { writeDraft } from '../compose';
import { readStoredRecord } from '../shell';
import { createDraft } from './drafts';
import { blockersOf, EMPTY_DRAFT, resumeDraftSchema } from './resumeDecision';

export interface ResumeState {
  /** The conditions on which the person decides. */
  preflight: RescuePreflight | null;
  /** They are being read anew. */
  checking: boolean;
  checkError: string | null;
  sending: boolean;
  /** The request that was sent and of which nobody knows yet whether the server took it. */
  open: RescueSubmission | null;
  receipt: RescueAccepted | null;
  /** What became of the accepted request. */
  progress: string | null;
  error: string | null;
}

/** What the person has decided. */
type ResumeDecision = Pick<RescueSubmission, 'generationId' | 'policy' | 'answers' | 'fableEnabled'>;

const WATCH_MS = 5000;
/** An execution that only stands for a ticket's history from before there were any. */
const LEGACY_HISTORY = 'LEGACY_IMPORTED_HISTORY_ONLY';
const isSameState = (a: RescuePreflight, b: RescuePreflight) =>
  a.sourceRevision === b.sourceRevision &&
  a.changeSeq === b.changeSeq &&
  a.execution?.execution_id === b.execution?.execution_id;

/**
 * Sends an agent back to a ticket that it gave up. One request may start one run, so a request whose outcome is
 * unknown is kept, with its id, until the server has said what became of it; no other can be sent meanwhile.
 */
export function createResumeRequest(issueId: string) {
  const storageKey = `quillmark.resume-request.v1.${issueId}`;
  const store = createStore<ResumeState>()(() => ({
    preflight: null,
    checking: false,
    checkError: null,
    sending: false,
    open: readStoredRecord(storageKey, rescueSubmissionSchema),
    receipt: null,
    progress: null,
    error: null,
  }));
  const draft = createDraft(`quillmark.resume-draft.v1.${issueId}`, resumeDraftSchema, EMPTY_DRAFT);
  const checks = createLatest();

  async function readPreflight(): Promise<RescuePreflight> {
    const reply = await quillmark.prepareRescueResume(issueId);
    if (!reply.ok) throw new Failure(reply.error);
    return reply.data;
  }

  async function check(): Promise<void> {
    const isLatest = checks.begin();
    store.setState({ checking: true });
    try {
      const preflight = await readPreflight();
      if (isLatest()) store.setState({ preflight, checking: false, checkError: null });
    } catch (error) {
      const text = error instanceof Failure ? error.message : '再開条件を確認できませんでした';
      if (isLatest()) store.setState({ preflight: null, checking: false, checkError: `Error: ${text}` });
    }
  }

  async function submit(request: RescueSubmission, isRetry: boolean): Promise<void> {
    // Written down before anything is sent: the console may end at any moment.
    writeDraft(storageKey, JSON.stringify(request));
    let isOpen = true;
    const reply = await quillmark
      .submitRescueResume(request)
      .then((answer) => {
        // Without a word about it nothing was sent: that says nothing about a request that was sent before.
        isOpen = !answer.ok && (answer.uncertain ?? isRetry);
        return answer;
      })
      .finally(() => {
        if (!isOpen) writeDraft(storageKey, null);
        store.setState({ open: isOpen ? request : null });
      });
    if (!reply.ok) throw new Failure(reply.error);
    draft.setState(EMPTY_DRAFT, true);
    store.setState({ receipt: reply.data, progress: '再開要求を受け付けました。実行開始を確認しています。' });
    useBoardStore.getState().refreshAnew();
  }

  /** The only way to the server. A second press while one is under way does nothing. */
  async function once(work: () => Promise<void>, fallback: string): Promise<void> {
    if (store.getState().sending) return;
    store.setState({ sending: true, error: null });
    try {
      await work();
    } catch (error) {
      store.setState({ error: error instanceof Failure ? error.message : fallback });
    } finally {
      store.setState({ sending: false });
    }
  }

  async function send(decision: ResumeDecision): Promise<void> {
    const { preflight: shown, open, receipt } = store.getState();
    const execution = shown?.execution;
    if (!execution || open || receipt) return;
    await once(async () => {
      const fresh = await readPreflight();
      const blockers = blockersOf(fresh);
      if (blockers.length > 0 || !isSameState(shown, fresh)) {
        store.setState({ preflight: fresh });
        throw new Failure(blockers.join('\n') || '確認中にチケット・実行が変わりました。最新の内容を確認してください');
      }
      const request = {
        issueId,
        version: shown.version,
        changeSeq: shown.changeSeq,
        sourceRevision: shown.sourceRevision,
        executionId: execution.execution_id,
        executionUpdatedAt: execution.updated_at,
        ...decision,
        acknowledgeSideEffects: true,
        requestId: crypto.randomUUID(),
      } as const;
      await submit(request, false);
    }, '受付結果を確認できませんでした');
  }

  /** Asks for the outcome of the very same request. */
  async function retry(): Promise<void> {
    const { open } = store.getState();
    if (open) await once(() => submit(open, true), '受付結果を確認できません');
  }

  async function watchOnce({ previousExecutionId }: RescueAccepted): Promise<string> {
    try {
      const { execution } = await readPreflight();
      if (!execution || execution.execution_id === previousExecutionId || execution.error_code === LEGACY_HISTORY) {
        return '再開要求を受け付けました。新しい実行の開始はまだ確認できていません。実行状況・プロジェクトの稼働状態を確認してください。';
      }
      const { status, error_code } = execution;
      return `新しい実行を確認しました（${status}）${error_code ? `: ${error_code}` : ''}`;
    } catch {
      return '再開要求は受付済みですが、実行状況を取得できません。実行状況タブを確認してください。';
    }
  }

  /** Looks for the run that the accepted request starts, until the function returned is called. */
  function watch(receipt: RescueAccepted): () => void {
    let isWatched = true;
    const look = async () => {
      const progress = await watchOnce(receipt);
      if (isWatched) store.setState({ progress });
    };
    look();
    const timer = setInterval(look, WATCH_MS);
    return () => {
      isWatched = false;
      clearInterval(timer);
    };
  }

  /** Nobody looks any more: what is settled is forgotten, and the next request may be made. */
  function leave(): void {
    checks.invalidate();
    store.setState({ receipt: null, progress: null, error: null });
  }

  return { store, draft, check, send, retry, watch, leave };
}

const requests = new Map<string, ReturnType<typeof createResumeRequest>>();

export function resumeRequestOf(issueId: string) {
  const request = requests.get(issueId) ?? createResumeRequest(issueId);
  requests.set(issueId, request);
  return request;
}
