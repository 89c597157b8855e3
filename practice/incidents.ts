/*
 * Starts the mending of an incident by two ways, a platform route and a GitHub workflow dispatch.
 * Both end in mend, which labels the ticket, raises its priority and moves it to the state of
 * ongoing work. The platform route remembers which tickets it has started and refuses a second
 * start, while the dispatch keeps no record.
 */
import { incidentLabelSpecs, incidentSeveritySchema } from '#shared/incidents/incidentLabels';
import { z } from '#shared/lib/schema';
import { site } from '#shared/site';
import { BRANCHES, githubForm, withToken } from './github';
import { newId } from './ids';
import { withBareToken } from './login';
import { type Arrived, envelope, type MakeService, Refusal, Reply, readJson } from './service';
import { change, identifierOf, projectOf, ticketFor } from './tickets';
import type { Ticket, World } from './world';

const startSchema = z.strictObject({ severity: incidentSeveritySchema, actor: z.string().min(1) });
const dispatchSchema = z.strictObject({
  ref: z.string(),
  inputs: z.strictObject({
    issue_id: z.string(),
    identifier: z.string(),
    title: z.string(),
    description: z.string(),
    severity: incidentSeveritySchema,
  }),
});

/** An agent takes the ticket up at once, and the board shows it. */
function mend(world: World, ticket: Ticket, severity: z.infer<typeof incidentSeveritySchema>) {
  const { labels, states } = projectOf(world, ticket);
  // Adds missing labels to the project's own list. This has to happen before the ids are collected
  // below, because they are looked up in that same list.
  for (const spec of incidentLabelSpecs(severity)) {
    if (!labels.some(({ name }) => name === spec.name)) labels.push({ id: newId(), ...spec });
  }
  const names = incidentLabelSpecs(severity).map(({ name }) => name);
  const wanted = labels.filter(({ name }) => names.includes(name)).map(({ id }) => id);
  // A project without the state 実装中 keeps the ticket where it is; labels and priority change all
  // the same.
  const stateId = states.find(({ name }) => name === '実装中')?.id ?? ticket.stateId;
  // The set drops repeated ids: a ticket with label a that needs a and b ends up with a and b, so
  // mending twice adds nothing.
  change(world, ticket, { stateId, labelIds: [...new Set([...ticket.labelIds, ...wanted])], priority: 1 }, null);
}

/** The lane in which the platform's agents mend incidents. */
export const incidents: MakeService = (world) => {
  // Ids are added and not taken out, so each ticket can be started here once in the life of the
  // service.
  const running = new Set<string>();
  return {
    host: site.PLATFORM_HOST,
    form: envelope,
    routes: withBareToken(world, {
      'POST /api/issues/:id/incident': (request, viewer) => {
        const ticket = ticketFor(world, viewer, request.param('id'));
        const { severity } = readJson(request, startSchema);
        // Checked before mend, so a refused request leaves the ticket untouched.
        if (running.has(ticket.id)) throw new Refusal(409, 'このチケットの障害対応はすでに実行中です');
        running.add(ticket.id);
        mend(world, ticket, severity);
        return { status: 'started', executionId: newId(), identifier: identifierOf(world, ticket) };
      },
    }),
  };
};

/** The same lane as a workflow of the projects that have a repository of their own. */
export const githubIncidents: MakeService = (world) => {
  const branchesOf = (request: Arrived) => {
    const branches = BRANCHES[`${request.param('owner')}/${request.param('repo')}`];
    if (!branches) throw new Refusal(404, 'Not Found');
    return branches;
  };
  const workflow = '/repos/:owner/:repo/actions/workflows/linear-agent-incident.yml';
  return {
    host: 'api.github.com',
    form: githubForm,
    routes: {
      [`GET ${workflow}`]: withToken((request) => {
        branchesOf(request);
        return { id: 2, path: '.github/workflows/linear-agent-incident.yml', state: 'active' };
      }),
      [`POST ${workflow}/dispatches`]: withToken((request) => {
        const { inputs } = readJson(request, dispatchSchema);
        branchesOf(request);
        const ticket = world.tickets.get(inputs.issue_id);
        // A dispatch for an unknown ticket is accepted too and answers 204, but changes nothing.
        if (ticket) mend(world, ticket, inputs.severity);
        return new Reply(204);
      }),
    },
  };
};
