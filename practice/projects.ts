/*
 * Serves a project's settings and its board from the shared world, and writes changes straight
 * into the project found there. Both the workflow and the board reply are built from one
 * description of the project, to which the board adds a page of changed tickets. A reader follows
 * the board by sending the returned cursor back as the next position until no more pages are
 * announced.
 */
import { colorSchema } from '#shared/board/board';
import type { ApiBoard, ApiMember, ApiWorkflow } from '#shared/board/wire';
import { z } from '#shared/lib/schema';
import { site } from '#shared/site';
import { newId } from './ids';
import { listProjects, withBearer } from './login';
import { envelope, type MakeService, Refusal, readJson } from './service';
import { apiTicket, projectFor } from './tickets';
import type { Project, World } from './world';

const TICKETS_PER_PAGE = 200;

function membersOf(world: World, project: Project): ApiMember[] {
  // A membership whose person is not in the world yields an empty list, which flatMap drops, so
  // the reply has no gap.
  const humans = project.members.flatMap(({ personId, role }): ApiMember[] => {
    const person = world.people.get(personId);
    if (!person) return [];
    const { id, displayName, avatarVersion } = person;
    // Spreading a null version adds nothing, so the key is absent for people without a picture.
    return [{ id, displayName, kind: 'human', role, ...(avatarVersion && { avatarVersion }) }];
  });
  return project.agent ? [...humans, { ...project.agent, kind: 'agent', role: 'member' }] : humans;
}

const workflowOf = (world: World, project: Project): ApiWorkflow => ({
  projectKey: project.key,
  prefix: project.prefix,
  name: project.name,
  description: project.description,
  states: project.states,
  labels: project.labels,
  members: membersOf(world, project),
});

/** The tickets changed after a position, oldest change first; deletions are among them. */
function boardOf(world: World, project: Project, since: number): ApiBoard {
  // Ascending order is what makes paging work: the cursor is the last change sent, so everything
  // left over has a higher one.
  const changed = [...world.tickets.values()]
    .filter(({ projectKey, changeSeq }) => projectKey === project.key && changeSeq > since)
    .sort((a, b) => a.changeSeq - b.changeSeq);
  const page = changed.slice(0, TICKETS_PER_PAGE);
  // With 450 changes after the position, successive calls give 200, 200 and 50 tickets, and only
  // the last says that there are no more. An empty page hands the caller's own position back, so
  // it never moves backwards.
  return {
    ...workflowOf(world, project),
    tickets: page.map((ticket) => apiTicket(world, ticket, false)),
    cursor: page.at(-1)?.changeSeq ?? since,
    hasMore: changed.length > page.length,
  };
}

/**
 * Trimming comes before the length check, so a name of spaces alone is refused, and names that
 * differ only in outer spaces count as duplicates later.
 */
const name = z.string().trim().min(1).max(80);
const newLabelSchema = z.strictObject({ name, color: colorSchema });
const newStateSchema = z.strictObject({
  name,
  color: colorSchema,
  type: z.enum(['backlog', 'unstarted', 'started', 'completed', 'canceled', 'duplicate']),
  position: z.number(),
  description: z.string().max(200).optional(),
});
const projectChangeSchema = z.strictObject({
  name: z.string().trim().min(1).max(50),
  description: z.string().max(500),
});

export const projects: MakeService = (world) => {
  // Shared by labels and states. The name is compared within the given list only,
  // case-sensitively, and before the push, so a refused duplicate leaves the list untouched.
  const add = <Kept extends { id: string; name: string }>(entries: Kept[], entry: Omit<Kept, 'id'>): Kept => {
    const added = { id: newId(), ...entry } as Kept;
    if (entries.some((other) => other.name === added.name)) throw new Refusal(409, `「${added.name}」はすでにあります`);
    entries.push(added);
    return added;
  };

  return {
    host: site.PLATFORM_HOST,
    form: envelope,
    routes: withBearer(world, {
      'GET /api/projects': (_request, viewer) => listProjects(world, viewer),
      'PATCH /api/projects/:key': (request, viewer) => {
        const project = projectFor(world, viewer, request.param('key'));
        const { name, description } = readJson(request, projectChangeSchema);
        project.name = name;
        // The schema demands a string, so an empty one is how a description is cleared; it is
        // stored and returned as null.
        project.description = description || null;
        return { name, description: project.description };
      },
      'GET /api/projects/:key/workflow': (request, viewer) =>
        workflowOf(world, projectFor(world, viewer, request.param('key'))),
      'GET /api/projects/:key/board': (request, viewer) =>
        boardOf(world, projectFor(world, viewer, request.param('key')), Number(request.query.get('since') ?? 0)),
      'POST /api/projects/:key/labels': (request, viewer) =>
        add(projectFor(world, viewer, request.param('key')).labels, readJson(request, newLabelSchema)),
      'POST /api/projects/:key/states': (request, viewer) => {
        const { description, ...state } = readJson(request, newStateSchema);
        return add(projectFor(world, viewer, request.param('key')).states, state);
      },
    }),
  };
};
