import { isAgentMemberId, type TeamMember } from '#shared/board/board';
import { normalizedProjectName } from '#shared/core/registry';
import { ownEntry } from '#shared/lib/lookup';

/** The implementation agents of the built-in projects, for boards that list no agent of their own. */
const PROJECT_AGENT_NAMES: Readonly<Record<string, string>> = {
  'モルヴァ 新VALMO': 'MORVA 自動実装エージェント',
  TavinHR: 'TavinHR 自動実装エージェント',
  'QTM 新VALMO': 'QTM 自動実装エージェント',
  PelorinTeam: 'PELORIN 自動実装エージェント',
  FendralTeam: 'FENDRAL 自動実装エージェント',
};

/** The member who implements a project's tickets. Of several own agents none is taken: the choice would be a guess. */
export function configuredAgentForTeam(project: string, members: readonly TeamMember[]): TeamMember | undefined {
  const agents = members.filter((member) => member.isAgent);
  const own = agents.filter((member) => isAgentMemberId(member.id));
  if (own.length > 0) return own.length === 1 ? own[0] : undefined;
  const agentName = ownEntry(PROJECT_AGENT_NAMES, normalizedProjectName(project));
  return agentName ? agents.find((member) => normalizedProjectName(member.name) === agentName) : undefined;
}
