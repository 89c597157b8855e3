import type { IssueFormOptions } from '#shared/board/board';
import { defaultIssueLabelIds } from '#shared/board/labels';
import { configuredAgentForTeam, useTeamProfilesStore } from '../shell';
import type { IssueDraft } from './issueDraft';

/** What a new ticket takes from its project. None of it means anything in another one. */
export interface ProjectChoices {
  kindLabelId: string | null;
  assigneeId: string | null;
  /** The project's own agent takes the ticket. */
  agentEnabled: boolean;
  parentId: string | null;
  labelIds: readonly string[];
}

export const defaultChoices = ({ teamName, labels }: IssueFormOptions): ProjectChoices => ({
  kindLabelId: null,
  assigneeId: null,
  agentEnabled: false,
  parentId: null,
  labelIds: defaultIssueLabelIds(labels, useTeamProfilesStore.getState().isInProduction(teamName)),
});

/**
 * The choices of a draft, as far as the project still offers them: what the form cannot show it must not send.
 * Old drafts name the project's agent as the person in charge.
 */
export function restoredChoices(draft: IssueDraft, options: IssueFormOptions): ProjectChoices {
  const { teamName, labels, members, issues } = options;
  const offered = <Id extends string | null>(list: readonly { id: string }[], id: Id) =>
    list.some((entry) => entry.id === id) ? id : null;
  const agent = configuredAgentForTeam(teamName, members);
  return {
    kindLabelId: offered(labels, draft.kindLabelId),
    assigneeId: offered(
      members.filter((member) => !member.isAgent),
      draft.assigneeId,
    ),
    agentEnabled: draft.agentEnabled || (agent !== undefined && agent.id === draft.assigneeId),
    parentId: offered(issues, draft.parentId),
    labelIds: draft.labelIds.filter((id) => offered(labels, id)),
  };
}
