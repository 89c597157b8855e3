/*
 * Answers the questions that surround the board: which teams, people, agents and form choices
 * there are, and which tickets match a text. Team names become project keys through
 * `projectKeyFor`, the raw data comes from `callTicketsApi` or the ticket server helpers, and the
 * record helpers turn it into the shapes that the interface uses. Nothing is kept between calls,
 * so each one reads again. `readProjects` and `projectAgentOf` are exported for use elsewhere too.
 */
import {
  AGENT_DISPLAY_NAME,
  agentMemberId,
  type BoardIssue,
  type IssueFormOptions,
  type SearchIssuesInput,
  type TeamInfo,
} from '#shared/board/board';
import type { MentionUser } from '#shared/board/issue';
import { type ApiMember, type ApiProject, apiMeSchema, apiProjectSchema } from '#shared/board/wire';
import { projectKeyFor } from '#shared/core/registry';
import { z } from '#shared/lib/schema';
import { callTicketsApi } from '../core';
import { parentLookupOf, toBoardIssue, toTeamMembers } from './boardRecords';
import { listTickets, readWorkflow } from './ticketServer';

/**
 * The limits are text because they go straight into the query string.
 */
const SEARCH_ISSUE_LIMIT = '50';
const FORM_ISSUE_LIMIT = '150';

const readMe = (token: string) => callTicketsApi(token, 'GET', '/api/me', apiMeSchema);
export const readProjects = (token: string): Promise<ApiProject[]> =>
  callTicketsApi(token, 'GET', '/api/projects', z.array(apiProjectSchema));

/** Finds tickets of all periods by text. Digits alone also name a ticket of the project by its number. */
export async function searchTeamIssues(token: string, { teamName, query }: SearchIssuesInput): Promise<BoardIssue[]> {
  const projectKey = projectKeyFor(teamName);
  // With the prefix "PEL" the query "12" is also looked up as "PEL-12". Other text skips the
  // project list, and a project that is not in it leaves the prefix undefined, so only the text
  // search runs.
  const prefix = /^\d+$/.test(query)
    ? (await readProjects(token)).find((project) => project.projectKey === projectKey)?.prefix
    : null;
  const [byNumber, byText] = await Promise.all([
    prefix ? listTickets(token, projectKey, { q: `${prefix}-${query}`, limit: '1' }) : [],
    listTickets(token, projectKey, { q: query, limit: SEARCH_ISSUE_LIMIT }),
  ]);
  // A ticket found both ways appears once. A map keeps the place of the first insertion, so the
  // hit by number stays in front of the text hits.
  const found = new Map([...byNumber, ...byText].map((ticket) => [ticket.id, ticket]));
  // Knows only the tickets found, so a parent outside the result has no title to show.
  const parents = parentLookupOf(found.values());
  return Array.from(found.values(), (ticket) => toBoardIssue(ticket, parents));
}

/** Servers that leave names out of the project list give them with the workflow. */
async function nameOf(token: string, { projectKey, name }: ApiProject): Promise<string> {
  if (name?.trim()) return name.trim();
  // A failed read is swallowed on purpose: the project then goes by its key, and one unreadable
  // workflow does not spoil the whole list.
  const workflow = await readWorkflow(token, projectKey).catch(() => null);
  return workflow?.name?.trim() || projectKey;
}

export async function listTeams(token: string): Promise<TeamInfo[]> {
  const projects = await readProjects(token);
  // The names are fetched at the same time, but the result keeps the order of the project list.
  return Promise.all(projects.map(async (project) => ({ id: project.projectKey, name: await nameOf(token, project) })));
}

/** Every project has an agent, also when the server lists none. */
export function projectAgentOf(projectKey: string, members: readonly ApiMember[]): { id: string; name: string } {
  // Where several agents are listed, the first one counts.
  const agent = members.find((member) => member.kind === 'agent');
  return agent
    ? { id: agent.id, name: agent.displayName }
    : { id: agentMemberId(projectKey), name: AGENT_DISPLAY_NAME };
}

export async function fetchTeamAgent(token: string, teamName: string): Promise<{ id: string; name: string }> {
  const projectKey = projectKeyFor(teamName);
  return projectAgentOf(projectKey, (await readWorkflow(token, projectKey)).members);
}

export async function fetchIssueFormOptions(token: string, teamName: string): Promise<IssueFormOptions> {
  const projectKey = projectKeyFor(teamName);
  const [workflow, tickets] = await Promise.all([
    readWorkflow(token, projectKey),
    listTickets(token, projectKey, { limit: FORM_ISSUE_LIMIT }),
  ]);
  // Built from all tickets before duplicates are filtered out, so a child can still name a parent
  // that is itself a duplicate.
  const parents = parentLookupOf(tickets);
  return {
    teamId: projectKey,
    teamName: projectKey,
    states: workflow.states,
    labels: workflow.labels,
    members: toTeamMembers(projectKey, workflow.members),
    issues: tickets
      .filter((ticket) => ticket.state.type !== 'duplicate')
      .map((ticket) => toBoardIssue(ticket, parents)),
  };
}

/** The people of all projects of the login, each once. */
export async function fetchActiveUsers(token: string): Promise<MentionUser[]> {
  const { projects } = await readMe(token);
  // Unlike `listTeams`, this fails as a whole when a single workflow cannot be read.
  const workflows = await Promise.all(projects.map((project) => readWorkflow(token, project.projectKey)));
  const people = new Map<string, MentionUser>();
  for (const { id, displayName, kind } of workflows.flatMap((workflow) => workflow.members)) {
    // Agents are left out. Someone in two projects keeps the first place but takes the name from
    // the later project.
    if (kind === 'human') people.set(id, { id, name: displayName, displayName });
  }
  return [...people.values()];
}

const fetchCurrentUser = async (token: string) => (await readMe(token)).member;

/** The name of the token's member. Fails when the ticket server does not know the token. */
export const validateApiKey = async (token: string) => (await fetchCurrentUser(token)).displayName;
