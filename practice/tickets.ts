/*
 * Serves the tickets of a project's board: searching, creating, reading, changing, deleting,
 * commenting and linking blockers. Handlers find the project or ticket through projectFor or
 * ticketFor, which refuse what the viewer may not see, then change the shared world in place and
 * answer in wire form. Writes pass through touch, which moves the project's change counter and
 * adds an event. Edits and deletions also compare the ticket's version, so a stale client gets a
 * conflict instead of overwriting newer work.
 */
import type { ApiTicket, ApiTicketDetail, RelatedTicket } from '#shared/board/wire';
import { z } from '#shared/lib/schema';
import { site } from '#shared/site';
import { newId } from './ids';
import { projectsOf, withBearer } from './login';
import { type Arrived, envelope, type MakeService, Refusal, readJson } from './service';
import type { Person, Project, Ticket, World } from './world';

const CONFLICT = 'ほかの人が先に更新しました。読み直してから、もう一度お試しください';

/**
 * An unknown id gives null just as a null id does. Only id and name are copied, which keeps
 * passwords out of ticket answers.
 */
const refOf = (world: World, personId: string | null) => {
  const person = personId === null ? undefined : world.people.get(personId);
  return person ? { id: person.id, displayName: person.displayName } : null;
};

/**
 * The cast holds only while a ticket's projectKey names a project in the world; create takes the
 * key from the project it is given.
 */
export const projectOf = (world: World, ticket: Ticket) => world.projects.get(ticket.projectKey) as Project;
const stateOf = (project: Project, id: string) => project.states.find((state) => state.id === id);
export const identifierOf = (world: World, ticket: Ticket) => `${projectOf(world, ticket).prefix}-${ticket.number}`;

/** A ticket as the server tells it. Lists leave the text out unless they are asked for it. */
export function apiTicket(world: World, ticket: Ticket, withText: boolean): ApiTicket {
  // Whatever stays in own goes to the client, so a new field of Ticket is sent out unless it is
  // taken out here.
  const { stateId, labelIds, assigneeId, creatorId, comments, events, attachments, ...own } = ticket;
  const project = projectOf(world, ticket);
  const { id = stateId, name = '', type = '' } = stateOf(project, stateId) ?? {};
  return {
    ...own,
    identifier: identifierOf(world, ticket),
    description: withText ? own.description : null,
    state: { id, name, type },
    labels: project.labels.filter((label) => labelIds.includes(label.id)),
    assignee: refOf(world, assigneeId),
    creator: refOf(world, creatorId),
  };
}

function apiTicketDetail(world: World, ticket: Ticket): ApiTicketDetail {
  // The first argument is the end this ticket must hold, the second the end to report. If A waits
  // for B, A finds B with ('blockedId', 'blockerId') and B finds A with the two swapped.
  const related = (side: 'blockerId' | 'blockedId', other: 'blockerId' | 'blockedId'): RelatedTicket[] =>
    [...world.relations.values()].flatMap((relation) => {
      const found = relation[side] === ticket.id ? world.tickets.get(relation[other]) : undefined;
      // Deleting a ticket leaves its relations in place, so a deleted end is dropped here.
      if (!found || found.deletedAt) return [];
      const { id, identifier, title, state } = apiTicket(world, found, false);
      return [{ relationId: relation.id, id, identifier, title, stateName: state.name, stateType: state.type }];
    });
  return {
    ...apiTicket(world, ticket, true),
    comments: ticket.comments.map(({ authorId, ...comment }) => ({ ...comment, author: refOf(world, authorId) })),
    events: ticket.events,
    blockers: related('blockedId', 'blockerId'),
    blocking: related('blockerId', 'blockedId'),
    attachments: ticket.attachments,
  };
}

export function projectFor(world: World, viewer: Person, key: string): Project {
  const found = projectsOf(world, viewer).find(({ project }) => project.key === key);
  if (!found) throw new Refusal(404, 'プロジェクトが見つからないか、見る権限がありません');
  return found.project;
}

/** A ticket by its id or its identifier. */
export function ticketFor(world: World, viewer: Person, name: string): Ticket {
  const ticket =
    world.tickets.get(name) ?? [...world.tickets.values()].find((entry) => identifierOf(world, entry) === name);
  if (!ticket || ticket.deletedAt) throw new Refusal(404, 'チケットが見つかりません');
  // Called only for its refusal: without it, knowing an id would be enough to reach a ticket of a
  // foreign project.
  projectFor(world, viewer, ticket.projectKey);
  return ticket;
}

/** Marks a ticket as changed, so that board reads report it, and notes who did what. */
export function touch(
  world: World,
  ticket: Ticket,
  event: { type: string; payload: unknown; actor: Person | null },
): void {
  const now = world.now().toISOString();
  ticket.updatedAt = now;
  // The counter moves first, so from 41 both the project and the ticket end at 42. The ticket
  // touched last has the highest number, which search sorts by.
  ticket.changeSeq = ++projectOf(world, ticket).changeSeq;
  // The numbering starts at 1 and rests on events never being removed. A null actor is recorded as
  // the agent, under the name of the project's agent if it has one.
  ticket.events.push({
    seq: ticket.events.length + 1,
    type: event.type,
    actorKind: event.actor ? 'human' : 'agent',
    actorName: event.actor?.displayName ?? projectOf(world, ticket).agent?.displayName ?? null,
    payload: event.payload,
    createdAt: now,
  });
}

const fields = {
  title: z.string().trim().min(1).max(200),
  description: z.string().max(20_000).nullable(),
  stateId: z.string(),
  priority: z.int().min(0).max(4),
  labelIds: z.array(z.string()),
  assigneeId: z.string().nullable(),
  parentId: z.string().nullable(),
  aiDelegated: z.boolean(),
};
const newTicketSchema = z.strictObject({ ...fields, reporterName: z.string().trim().min(1).max(30).nullable() });
const changesSchema = z.strictObject(fields).partial();
const patchSchema = changesSchema.extend({ version: z.int().positive() });
type Changes = z.infer<typeof changesSchema>;

/** Refuses what does not belong to the project. */
function check(world: World, project: Project, changes: Changes, ticket?: Ticket) {
  const { stateId, labelIds = [], assigneeId, parentId } = changes;
  if (stateId !== undefined && !stateOf(project, stateId)) throw new Refusal(400, 'ステータスが見つかりません');
  if (labelIds.some((id) => !project.labels.some((label) => label.id === id))) {
    throw new Refusal(400, 'ラベルが見つかりません');
  }
  if (assigneeId && !project.members.some(({ personId }) => personId === assigneeId)) {
    throw new Refusal(400, '担当者がプロジェクトのメンバーではありません');
  }
  const parent = parentId ? world.tickets.get(parentId) : undefined;
  // A parent that does not exist fails the project comparison too, since its key is undefined. On
  // creation there is no ticket yet, so the test against being one's own parent cannot hold.
  if (parentId && (parent?.projectKey !== project.key || parent.deletedAt || parent === ticket)) {
    throw new Refusal(400, '親チケットが見つかりません');
  }
}

/** The times of completion and cancellation follow the state. */
function stampState(world: World, ticket: Ticket) {
  const type = stateOf(projectOf(world, ticket), ticket.stateId)?.type;
  const now = world.now().toISOString();
  // The first time is kept while the type stays the same, so moving between two completed states
  // changes nothing. Leaving clears it, and coming back takes a new time.
  ticket.completedAt = type === 'completed' ? (ticket.completedAt ?? now) : null;
  ticket.canceledAt = type === 'canceled' ? (ticket.canceledAt ?? now) : null;
}

export function create(world: World, project: Project, viewer: Person, input: z.infer<typeof newTicketSchema>): Ticket {
  // Runs before the number is taken, so refused input uses up no ticket number.
  check(world, project, input);
  const now = world.now().toISOString();
  const ticket: Ticket = {
    ...input,
    id: newId(),
    projectKey: project.key,
    number: ++project.lastNumber,
    creatorId: viewer.id,
    version: 1,
    changeSeq: 0,
    createdAt: now,
    updatedAt: now,
    completedAt: null,
    canceledAt: null,
    deletedAt: null,
    comments: [],
    events: [],
    attachments: [],
  };
  world.tickets.set(ticket.id, ticket);
  stampState(world, ticket);
  touch(world, ticket, {
    type: 'issue.created',
    payload: { state: nameOfState(project, input.stateId) },
    actor: viewer,
  });
  return ticket;
}

const nameOfState = (project: Project, id: string) => stateOf(project, id)?.name ?? null;

export function change(world: World, ticket: Ticket, changes: Changes, actor: Person | null) {
  const project = projectOf(world, ticket);
  check(world, project, changes, ticket);
  const given = Object.entries(changes) as [keyof Changes, unknown][];
  // Compared as JSON so that arrays count by content: ['a', 'b'] equals a fresh copy of itself but
  // not ['b', 'a'].
  const changed = given.filter(([key, value]) => JSON.stringify(ticket[key]) !== JSON.stringify(value));
  // Sending values the ticket already has leaves its version, change position and events alone.
  if (changed.length === 0) return;
  // Must be built before the assignment below overwrites the old values. States are told by name,
  // not by id.
  const told = changed.map(([key, value]) =>
    key === 'stateId'
      ? ['state', { from: nameOfState(project, ticket.stateId), to: nameOfState(project, String(value)) }]
      : [key, { from: ticket[key], to: value }],
  );
  Object.assign(ticket, Object.fromEntries(changed));
  // Only field changes raise the version. Comments and blockers go through touch alone, so they do
  // not make somebody's open edit stale.
  ticket.version += 1;
  stampState(world, ticket);
  touch(world, ticket, { type: 'issue.changed', payload: { changes: Object.fromEntries(told) }, actor });
}

function search(world: World, project: Project, { query }: Arrived): ApiTicket[] {
  const words = (query.get('q') ?? '').trim().toLowerCase();
  const label = query.get('label');
  // Absent, zero or non-numeric input gives 50, and 500 is cut to 200.
  const limit = Math.min(Number(query.get('limit') ?? 50) || 50, 200);
  const offset = Number(query.get('offset') ?? 0) || 0;
  // An identifier must match whole, so ab-7 does not find AB-70 by it, while title and description
  // match on any part. The label arrives as a name and is matched to the ids of this project's
  // labels.
  return [...world.tickets.values()]
    .filter(({ projectKey, deletedAt }) => projectKey === project.key && !deletedAt)
    .filter(
      (ticket) =>
        !words ||
        identifierOf(world, ticket).toLowerCase() === words ||
        `${ticket.title}\n${ticket.description ?? ''}`.toLowerCase().includes(words),
    )
    .filter(({ labelIds }) => !label || project.labels.some(({ id, name }) => name === label && labelIds.includes(id)))
    .sort((a, b) => b.changeSeq - a.changeSeq)
    .slice(offset, offset + limit)
    .map((ticket) => apiTicket(world, ticket, query.get('description') === '1'));
}

export const tickets: MakeService = (world) => ({
  host: site.PLATFORM_HOST,
  form: envelope,
  routes: withBearer(world, {
    'GET /api/projects/:key/tickets': (request, viewer) =>
      search(world, projectFor(world, viewer, request.param('key')), request),
    'POST /api/projects/:key/tickets': (request, viewer) => {
      const project = projectFor(world, viewer, request.param('key'));
      return apiTicket(world, create(world, project, viewer, readJson(request, newTicketSchema)), true);
    },
    'GET /api/tickets/:id': (request, viewer) => apiTicketDetail(world, ticketFor(world, viewer, request.param('id'))),
    'PATCH /api/tickets/:id': (request, viewer) => {
      const ticket = ticketFor(world, viewer, request.param('id'));
      const { version, ...changes } = readJson(request, patchSchema);
      // Two clients read version 3: the first change makes it 4, and the second, still sending 3,
      // is refused.
      if (version !== ticket.version) throw new Refusal(409, CONFLICT);
      change(world, ticket, changes, viewer);
      return apiTicket(world, ticket, true);
    },
    'DELETE /api/tickets/:id': (request, viewer) => {
      const ticket = ticketFor(world, viewer, request.param('id'));
      // A missing version becomes 0, which cannot match a created ticket, as those start at 1.
      if (Number(request.query.get('version')) !== ticket.version) throw new Refusal(409, CONFLICT);
      touch(world, ticket, { type: 'issue.deleted', payload: {}, actor: viewer });
      // The record stays in the world; ticketFor, search and the blocker lists pass over it. The
      // time is the one touch has just set.
      ticket.deletedAt = ticket.updatedAt;
      return { deleted: true };
    },
    'POST /api/tickets/:id/comments': (request, viewer) => {
      const ticket = ticketFor(world, viewer, request.param('id'));
      const { body } = readJson(request, commentSchema);
      // Comes first because the comment takes its createdAt from the updatedAt set here.
      touch(world, ticket, { type: 'comment.created', payload: {}, actor: viewer });
      const comment = { id: newId(), body, kind: 'comment', actorKind: 'human', createdAt: ticket.updatedAt } as const;
      ticket.comments.push({ ...comment, authorId: viewer.id });
      return { ...comment, author: refOf(world, viewer.id) };
    },
    'POST /api/tickets/:id/blockers': (request, viewer) => {
      const ticket = ticketFor(world, viewer, request.param('id'));
      const blocker = ticketFor(world, viewer, readJson(request, blockerSchema).blocker);
      if (blocker === ticket) throw new Refusal(400, '自分自身を依存先にはできません');
      // If A already waits for B, naming A as a blocker of B is refused. The test for the ticket
      // itself stands apart because waitsFor looks only at stored relations.
      if (waitsFor(world, blocker.id, ticket.id)) throw new Refusal(409, '依存関係が循環します');
      const relation = { id: newId(), blockedId: ticket.id, blockerId: blocker.id };
      world.relations.set(relation.id, relation);
      touch(world, ticket, { type: 'relation.created', payload: {}, actor: viewer });
      return { relationId: relation.id };
    },
    'DELETE /api/relations/:id': (request, viewer) => {
      const relation = world.relations.get(request.param('id'));
      if (!relation) throw new Refusal(404, '依存関係が見つかりません');
      const ticket = ticketFor(world, viewer, relation.blockedId);
      world.relations.delete(relation.id);
      touch(world, ticket, { type: 'relation.deleted', payload: {}, actor: viewer });
      return { deleted: true };
    },
  }),
});

const commentSchema = z.strictObject({ body: z.string().min(1).max(10_000) });
const blockerSchema = z.strictObject({ blocker: z.string() });

/** Whether one ticket waits for another, directly or through others. */
function waitsFor(world: World, ticketId: string, blockerId: string, seen = new Set<string>()): boolean {
  // The set is shared by the whole recursion: a ticket reached by two paths is searched once, and
  // a loop in the data still ends.
  if (seen.has(ticketId)) return false;
  seen.add(ticketId);
  return [...world.relations.values()].some(
    (relation) =>
      relation.blockedId === ticketId &&
      (relation.blockerId === blockerId || waitsFor(world, relation.blockerId, blockerId, seen)),
  );
}
