/*
 * Simulates the points at which people intervene in an agent's work: deciding on a plan, asking
 * for advice, and sending a stuck ticket back. Plans and advice are seeded from samples when the
 * service is made, then kept per ticket. New advice waits among the studies until it has been
 * asked for often enough. A resume is checked against what the client last saw, remembered under
 * its request id, and answered by a comment and a change on the ticket. Nothing runs in the
 * background; later reads work out from the clock whether an agent has begun again.
 */
import { planDecisionSchema, type SharedPlan } from '#shared/implementation/plan';
import {
  type RescueAccepted,
  type RescuePreflight,
  rescueSubmissionSchema,
  type SharedRescue,
} from '#shared/implementation/rescue';
import { z } from '#shared/lib/schema';
import { site } from '#shared/site';
import { newId, stableId } from './ids';
import { withBareToken, withBearer } from './login';
import { sampleAdvice, samplePlans, usualAdvice } from './sampleImplementation';
import { envelope, json, type MakeService, Refusal, readJson } from './service';
import { change, identifierOf, projectOf, ticketFor, touch } from './tickets';
import type { Person, Ticket, World } from './world';

/** How long an agent takes to begin again. */
const START_MS = 5000;
/** A study of a ticket is done when its result is asked for this many times. */
const READS_UNTIL_DONE = 2;

const decisionSchema = z.strictObject({
  decision: planDecisionSchema,
  decidedBy: z.string().min(1),
  note: z.string().min(1).optional(),
});
const generationSchema = z.strictObject({ laps: z.int().min(0), force: z.boolean() });
/**
 * The ticket comes from the path of the request, so the body does not carry its id.
 */
const resumeSchema = rescueSubmissionSchema.omit({ issueId: true });

/**
 * Gives undefined when the project has no state with the ticket's stateId, so comparisons with a
 * name simply fail.
 */
const stateOf = (world: World, ticket: Ticket) =>
  projectOf(world, ticket).states.find(({ id }) => id === ticket.stateId)?.name;

/** Agents take the ticket up again; nobody is asked for anything any more. */
function handBack(world: World, ticket: Ticket, actor: Person | null) {
  const { labels, states } = projectOf(world, ticket);
  // Collects ids by the beginning of the label's name, so each label that starts with 要対応 is
  // removed, whatever follows.
  const asking = new Set(labels.filter(({ name }) => name.startsWith('要対応')).map(({ id }) => id));
  const labelIds = ticket.labelIds.filter((id) => !asking.has(id));
  const state = states.find(({ name }) => name === '未対応');
  // State and labels change together in one step. In a project without the state 未対応 neither
  // changes, and the ticket keeps its labels.
  if (state) change(world, ticket, { stateId: state.id, labelIds }, actor);
}

function say(world: World, ticket: Ticket, body: string) {
  // Has to come before the next line, which takes the comment's time from ticket.updatedAt as
  // touch leaves it.
  touch(world, ticket, { type: 'comment.created', payload: {}, actor: null });
  const written = { kind: 'comment', actorKind: 'agent', authorId: null, createdAt: ticket.updatedAt } as const;
  ticket.comments.push({ id: newId(), body, ...written });
}

/** Changes with what people and agents write, not with the ticket's place on the board. */
const revisionOf = ({ title, description, comments }: Ticket) =>
  stableId(JSON.stringify([title, description, comments.map(({ id }) => id)]));

const isStuck = (world: World, ticket: Ticket) => stateOf(world, ticket) === '要人間対応';

/** Where people step into the agents' work: plans, advice on stuck tickets, and the way back to them. */
export const implementation: MakeService = (world) => {
  const plans = new Map<string, SharedPlan>();
  const rescues = new Map<string, SharedRescue>();
  // Advice still being prepared, with the number of times it was asked for. It stays apart from
  // rescues so that the earlier advice remains visible meanwhile.
  const studies = new Map<string, { rescue: SharedRescue; reads: number }>();
  // Keyed by request id, not by ticket, because a repeat is recognised by that id. Entries are
  // never removed, since restartsOf counts them.
  const resumes = new Map<string, { accepted: RescueAccepted; ticketId: string; at: number }>();

  // The maps above must exist before this loop: planOf reaches executionOf and restartsOf, which
  // reads resumes. The functions below are hoisted declarations and can be called here already.
  for (const ticket of world.tickets.values()) {
    const identifier = identifierOf(world, ticket);
    // The generation id is derived from the ticket's id, so advice from the samples keeps its id
    // over a restart, unlike the random one of a requested study.
    if (identifier in sampleAdvice) rescues.set(ticket.id, study(ticket, '高梨匠', stableId(`${ticket.id} study`)));
    const plan = samplePlans[identifier];
    if (plan) plans.set(ticket.id, planOf(ticket, plan));
  }

  // Takes approvedBy out of the sample and turns it into a status: a login that belongs to
  // somebody makes the plan approved, a missing or unknown one leaves it pending.
  function planOf(ticket: Ticket, { approvedBy, ...plan }: (typeof samplePlans)[string]): SharedPlan {
    const person = [...world.people.values()].find(({ loginId }) => loginId === approvedBy);
    return {
      ...plan,
      issueId: ticket.id,
      identifier: identifierOf(world, ticket),
      executionId: executionOf(ticket).execution_id,
      status: person ? 'approved' : 'pending',
      createdAt: ticket.comments.at(0)?.createdAt ?? ticket.updatedAt,
      decidedAt: person ? ticket.updatedAt : null,
      decidedBy: person?.displayName ?? null,
      note: null,
    };
  }

  function study(ticket: Ticket, by: string, generationId: string): SharedRescue {
    const advice = sampleAdvice[identifierOf(world, ticket)] ?? usualAdvice(ticket.title);
    // The two texts go to the top level of the result, and whatever else the advice holds goes
    // into readiness.
    const { diagnosis, recommendation, ...readiness } = advice;
    return {
      issueId: ticket.id,
      laps: 1,
      diagnosis,
      recommendation,
      capturedAt: world.now().toISOString(),
      by,
      stale: false,
      readiness: { ...readiness, reviewed: true, sourceRevision: revisionOf(ticket), generationId },
    };
  }

  /** How often an agent has begun anew. */
  function restartsOf(ticket: Ticket): number {
    // A resume accepted at 12:00:00 counts as a restart from 12:00:05 on.
    const due = world.now().getTime() - START_MS;
    return [...resumes.values()].filter(({ ticketId, at }) => ticketId === ticket.id && at <= due).length;
  }

  function executionOf(ticket: Ticket): NonNullable<RescuePreflight['execution']> {
    // The number of restarts is part of the hashed name, so the id stays the same between reads
    // and changes once a resume has become due: `run 0` gives way to `run 1`.
    return {
      execution_id: stableId(`${ticket.id} run ${restartsOf(ticket)}`),
      status: isStuck(world, ticket) ? 'human_required' : 'running',
      error_code: null,
      updated_at: ticket.updatedAt,
      created_at: ticket.createdAt,
    };
  }

  // The snapshot that a client must send back to resume; resume builds it afresh and compares. A
  // ticket in any state but 要人間対応 has a blocker.
  function preflightOf(ticket: Ticket): Omit<RescuePreflight, 'confirmations'> {
    return {
      version: ticket.version,
      changeSeq: ticket.changeSeq,
      sourceRevision: revisionOf(ticket),
      execution: executionOf(ticket),
      blockers: isStuck(world, ticket) ? [] : ['チケットが「要人間対応」ではありません'],
    };
  }

  /** One request id starts one run, however often it arrives. */
  function resume(ticket: Ticket, viewer: Person, request: z.infer<typeof resumeSchema>): RescueAccepted {
    // Must come before the checks. The first request has already moved the ticket on, so a repeat
    // would be refused as outdated instead of getting the same answer.
    const known = resumes.get(request.requestId);
    if (known) return known.accepted;
    const now = preflightOf(ticket);
    const [blocker] = now.blockers;
    if (blocker) throw new Refusal(409, `再開できません: ${blocker}`);
    // Version, change number, execution and advice must all be the ones the client saw. If one has
    // moved on, the request is refused before anything is written.
    const isCurrent =
      request.version === now.version &&
      request.changeSeq === now.changeSeq &&
      request.executionId === now.execution?.execution_id &&
      request.generationId === rescues.get(ticket.id)?.readiness?.generationId;
    if (!isCurrent) throw new Refusal(409, 'チケットが更新されています。最新の内容を確認してください');

    // The execution named in the request is the one being left behind, hence its new name in the
    // answer.
    const { requestId, executionId: previousExecutionId, policy } = request;
    const accepted = { status: 'resume_requested', requestId, previousExecutionId } as const;
    resumes.set(requestId, { accepted, ticketId: ticket.id, at: world.now().getTime() });
    say(world, ticket, `📌 対応方針(Quillmark・${viewer.displayName}): ${policy}`);
    handBack(world, ticket, viewer);
    return accepted;
  }

  /** Agents take tickets up again only while somebody looks. */
  function beginWaiting(ticket: Ticket) {
    const begun = projectOf(world, ticket).states.find(({ name }) => name === '実装中');
    // Moves the ticket only if a restart is due and it still waits in 未対応, so a ticket that
    // somebody has meanwhile placed elsewhere stays there.
    if (begun && restartsOf(ticket) > 0 && stateOf(world, ticket) === '未対応') {
      change(world, ticket, { stateId: begun.id }, null);
    }
  }

  function decide(ticket: Ticket, { decision, decidedBy, note }: z.infer<typeof decisionSchema>): SharedPlan {
    const plan = plans.get(ticket.id);
    // Covers a missing plan as well, since undefined is not 'pending'. A plan that was decided
    // once cannot be decided again.
    if (plan?.status !== 'pending') throw new Refusal(409, '承認待ちの実装計画がありません');
    const isApproved = decision === 'approve';
    say(
      world,
      ticket,
      isApproved
        ? `実装計画を${decidedBy}さんが承認しました。実装を再開します。`
        : `実装計画を${decidedBy}さんが差し戻しました。\n\n理由: ${note}`,
    );
    // A rejection leaves the ticket's state and labels as they are; it gets the comment and
    // nothing more.
    if (isApproved) handBack(world, ticket, null);
    const status = isApproved ? 'approved' : 'rejected';
    // Builds a new object and replaces the entry, so a plan handed out earlier is not altered.
    const decided = { ...plan, status, note: note ?? null, decidedBy, decidedAt: world.now().toISOString() } as const;
    plans.set(ticket.id, decided);
    return decided;
  }

  return {
    host: site.PLATFORM_HOST,
    form: envelope,
    routes: {
      ...withBareToken(world, {
        'GET /api/issues/:id/plan': (request, viewer) =>
          json(200, { ok: true, plan: plans.get(ticketFor(world, viewer, request.param('id')).id) ?? null }),
        'POST /api/issues/:id/plan/decision': (request, viewer) => {
          const ticket = ticketFor(world, viewer, request.param('id'));
          return json(200, { ok: true, plan: decide(ticket, readJson(request, decisionSchema)) });
        },
        'GET /api/issues/:id/rescue': (request, viewer) => {
          const { id } = ticketFor(world, viewer, request.param('id'));
          const running = studies.get(id);
          // Counts the read as part of the test. The first read gives 1 and returns the earlier
          // advice or null; the second gives 2, moves the study to rescues and returns it in the
          // same reply.
          if (running && ++running.reads >= READS_UNTIL_DONE) {
            rescues.set(id, running.rescue);
            studies.delete(id);
          }
          return json(200, { ok: true, shared: rescues.get(id) ?? null });
        },
        'POST /api/issues/:id/rescue': (request, viewer) => {
          const ticket = ticketFor(world, viewer, request.param('id'));
          const { laps } = readJson(request, generationSchema);
          const runId = newId();
          // The advice is composed now, so its sourceRevision belongs to the ticket as it was at
          // the request, not at the later read. A second request replaces a study that is still
          // waiting and starts its count again.
          studies.set(ticket.id, { rescue: { ...study(ticket, viewer.displayName, runId), laps }, reads: 0 });
          return json(200, { ok: true, runId });
        },
      }),
      ...withBearer(world, {
        'GET /api/tickets/:id/rescue-resume': (request, viewer) => {
          const ticket = ticketFor(world, viewer, request.param('id'));
          beginWaiting(ticket);
          return preflightOf(ticket);
        },
        'POST /api/tickets/:id/rescue-resume': (request, viewer) =>
          resume(ticketFor(world, viewer, request.param('id')), viewer, readJson(request, resumeSchema)),
      }),
    },
  };
};
