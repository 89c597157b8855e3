/*
 * Serves the pause switch of each project and the merges that wait for a person. Nothing runs in
 * the background: a release or a preview deployment only stores its start time, and holdOf
 * compares that with the clock whenever somebody asks. The handlers change the very state object
 * that holdOf keeps in `held`, so the next request sees the change. Both maps live as long as the
 * service made here.
 */
import { HUMAN_VERIFY_LABEL_NAME } from '#shared/board/labels';
import { z } from '#shared/lib/schema';
import { type HumanMergePending, PREVIEW_REDEPLOY_PENDING_ERROR } from '#shared/operations/humanMerge';
import { workflowControlActionSchema } from '#shared/operations/workflowControl';
import { site } from '#shared/site';
import { newId, stableId } from './ids';
import { withBareToken } from './login';
import { type Arrived, envelope, type MakeService, Refusal, readJson } from './service';
import { identifierOf, projectFor, ticketFor } from './tickets';
import type { Person, Project, Ticket } from './world';

/** How long a merge takes, and a preview. */
const MERGE_MS = 25_000;
/**
 * A preview counts as ready from exactly this age on, while a merge still shows as merging at
 * exactly MERGE_MS.
 */
const PREVIEW_MS = 30_000;

const switchSchema = z.strictObject({ action: workflowControlActionSchema, actor: z.string().min(1) });
const releaseSchema = z.strictObject({ confirm: z.literal(true), actor: z.string().min(1) });

/**
 * Kept by ticket id and changed in place by the routes.
 */
interface Held {
  /** Null until somebody releases the merge. */
  releasedAt: number | null;
  /**
   * When the latest preview deployment began, not when it is ready.
   */
  previewAt: number;
}

/** The switch of each project's automation, and the finished changes that it holds back for people. */
export const automation: MakeService = (world) => {
  const switches = new Map<string, { mode: 'running' | 'paused'; updatedAt: string; updatedBy: string }>();
  const held = new Map<string, Held>();
  const now = () => world.now().getTime();
  const opened = now();

  const stateOf = (project: Project, { stateId }: Ticket) => project.states.find(({ id }) => id === stateId)?.name;

  // A project whose switch was never used counts as running, with no time or name. `targetMode`
  // equals `mode` because a switch takes effect at once.
  function controlOf(project: Project) {
    const { mode, updatedAt, updatedBy } = switches.get(project.key) ?? {
      mode: 'running',
      updatedAt: null,
      updatedBy: null,
    };
    // Pausing leaves these tickets alone, so the count can stay above zero while the mode is
    // 'paused'.
    const running = [...world.tickets.values()].filter(
      (ticket) => ticket.projectKey === project.key && ticket.aiDelegated && stateOf(project, ticket) === '実装中',
    );
    const message = mode === 'paused' ? '停止中・実行中の処理は完了まで動きます' : '';
    return {
      mode,
      targetMode: mode,
      phase: 'complete',
      message,
      runningExecutions: running.length,
      updatedAt,
      updatedBy,
    };
  }

  function ticketOf(request: Arrived, viewer: Person): Ticket {
    const ticket = ticketFor(world, viewer, request.param('identifier'));
    // The identifier alone finds the ticket, so this refuses one that is asked for under another
    // project's key.
    if (ticket.projectKey !== request.param('key')) throw new Refusal(404, 'チケットが見つかりません');
    return ticket;
  }

  // The number picks one of three preview slots: tickets 7 and 10 both get slot 2. The preview
  // route builds `slotProjectKey` with the same formula, and the two must stay alike.
  const previewOf = (ticket: Ticket) =>
    `https://${ticket.projectKey}-preview-${(ticket.number % 3) + 1}.run.tavinlab.example/`;

  /** Null when nothing of the ticket waits, also after its merge has come through. */
  function holdOf(ticket: Ticket): { state: Held; pending: HumanMergePending } | null {
    const project = world.projects.get(ticket.projectKey) as Project;
    const pullRequestUrl = ticket.attachments.find(({ url }) => url?.includes('/pull/'))?.url;
    // A ticket waits only while it is in this state and has an attachment whose address contains
    // '/pull/'.
    if (stateOf(project, ticket) !== HUMAN_VERIFY_LABEL_NAME || !pullRequestUrl) return null;
    // The first look creates the entry, dated so that its preview is already ready.
    const state = held.get(ticket.id) ?? { releasedAt: null, previewAt: opened - PREVIEW_MS };
    held.set(ticket.id, state);
    // The entry stays in the map after the merge. Deleting it would make the next look create a
    // fresh one that waits for release again.
    if (state.releasedAt !== null && now() - state.releasedAt > MERGE_MS) return null;
    const isPreviewReady = now() - state.previewAt >= PREVIEW_MS;
    const headSha = stableId(`${ticket.id} head`).replaceAll('-', '');
    return {
      state,
      pending: {
        executionId: stableId(`${ticket.id} run 0`),
        identifier: identifierOf(world, ticket),
        phase: state.releasedAt === null ? 'pending' : 'merging',
        current: true,
        pullRequestUrl,
        pullRequestNumber: Number(pullRequestUrl.split('/').at(-1)),
        headSha,
        branch: `agent/${identifierOf(world, ticket).toLowerCase()}`,
        baseBranch: 'dev',
        previewUrl: previewOf(ticket),
        previewVersion: isPreviewReady ? headSha.slice(0, 7) : null,
        previewError: isPreviewReady ? null : PREVIEW_REDEPLOY_PENDING_ERROR,
        requestedAt: ticket.updatedAt,
      },
    };
  }

  // For routes that change something. The GET route calls holdOf itself and answers with undefined
  // when nothing waits.
  function requireHold(ticket: Ticket) {
    const hold = holdOf(ticket);
    if (!hold) throw new Refusal(409, 'マージ待ちの変更がありません');
    return hold;
  }

  return {
    host: site.PLATFORM_HOST,
    form: envelope,
    routes: withBareToken(world, {
      'GET /api/quillmark/projects/:key/workflow-control': (request, viewer) =>
        controlOf(projectFor(world, viewer, request.param('key'))),
      'PUT /api/quillmark/projects/:key/workflow-control': (request, viewer) => {
        const project = projectFor(world, viewer, request.param('key'));
        const { action, actor } = readJson(request, switchSchema);
        const mode = action === 'pause' ? 'paused' : 'running';
        switches.set(project.key, { mode, updatedAt: world.now().toISOString(), updatedBy: actor });
        return controlOf(project);
      },
      'GET /api/quillmark/projects/:key/issues/:identifier/human-merge': (request, viewer) =>
        holdOf(ticketOf(request, viewer))?.pending,
      'POST /api/quillmark/projects/:key/issues/:identifier/human-merge': (request, viewer) => {
        readJson(request, releaseSchema);
        const { state } = requireHold(ticketOf(request, viewer));
        // A second release keeps the first start time, so it doesn't prolong the merge.
        if (state.releasedAt !== null) return { outcome: 'already-running' };
        state.releasedAt = now();
        return { outcome: 'started', workflowId: newId() };
      },
      'POST /api/quillmark/projects/:key/issues/:identifier/human-merge/preview': (request, viewer) => {
        const ticket = ticketOf(request, viewer);
        const { state, pending } = requireHold(ticket);
        // For the next PREVIEW_MS, holdOf reports no preview version and the pending error
        // instead.
        state.previewAt = now();
        return {
          identifier: pending.identifier,
          executionId: pending.executionId,
          slotProjectKey: `${ticket.projectKey}-preview-${(ticket.number % 3) + 1}`,
          previewUrl: pending.previewUrl,
          evictedIdentifier: null,
        };
      },
    }),
  };
};
