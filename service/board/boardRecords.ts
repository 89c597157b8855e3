import { AGENT_DISPLAY_NAME, agentMemberId, type BoardIssue, type TeamMember, ticketUrl } from '#shared/board/board';
import type { ApiMember, ApiTicket } from '#shared/board/wire';
import { avatarUrl } from '#shared/core/platform';

type ParentLookup = ReadonlyMap<string, Pick<ApiTicket, 'identifier' | 'title'>>;

const NO_PARENTS: ParentLookup = new Map();

export const parentLookupOf = (tickets: Iterable<ApiTicket>): ParentLookup =>
  new Map(Array.from(tickets, (ticket) => [ticket.id, ticket]));

/** The ticket server's ticket as the board shows it. A parent outside the lookup keeps only its id. */
export function toBoardIssue(ticket: ApiTicket, parents = NO_PARENTS): BoardIssue {
  const parent = ticket.parentId === null ? undefined : parents.get(ticket.parentId);
  return {
    id: ticket.id,
    identifier: ticket.identifier,
    title: ticket.title,
    priority: ticket.priority,
    updatedAt: ticket.updatedAt,
    url: ticketUrl(ticket.identifier),
    stateId: ticket.state.id,
    assigneeId: ticket.assignee?.id ?? null,
    assigneeName: ticket.assignee?.displayName ?? null,
    ...delegationOf(ticket),
    labels: ticket.labels.map(({ name, color }) => ({ name, color })),
    parentId: ticket.parentId,
    parentIdentifier: parent?.identifier ?? null,
    parentTitle: parent?.title ?? null,
  };
}

/** The agent on a ticket goes by its virtual member id, whatever id the project's member list gives it. */
export const delegationOf = (ticket: Pick<ApiTicket, 'aiDelegated' | 'projectKey'>) =>
  ticket.aiDelegated
    ? { delegateId: agentMemberId(ticket.projectKey), delegateName: AGENT_DISPLAY_NAME }
    : { delegateId: null, delegateName: null };

const japanese = new Intl.Collator('ja');

/** The people by name, then the project's agent, which stands here even when the server lists none. */
export function toTeamMembers(projectKey: string, members: readonly ApiMember[]): TeamMember[] {
  const people = members.filter((member) => member.kind === 'human');
  const agents = members.filter((member) => member.kind === 'agent');
  const byName = (a: ApiMember, b: ApiMember) => japanese.compare(a.displayName, b.displayName);
  const listed = [...people.toSorted(byName), ...agents.toSorted(byName)].map((member) => {
    const avatar = avatarUrl(member.id, member.avatarVersion);
    return {
      id: member.id,
      displayName: member.displayName,
      name: member.displayName,
      isAgent: member.kind === 'agent',
      ...(avatar && { avatarUrl: avatar }),
    };
  });
  if (agents.length > 0) return listed;
  const virtualAgent = {
    id: agentMemberId(projectKey),
    displayName: AGENT_DISPLAY_NAME,
    name: AGENT_DISPLAY_NAME,
    isAgent: true,
  };
  return [...listed, virtualAgent];
}
