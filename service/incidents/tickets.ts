/*
 * Files an incident on the board and then starts its response lane. The token, the reporter's name
 * and the lane's prerequisites are checked before the ticket is created. A start that fails after
 * that is returned as a warning together with the ticket, so the caller still learns what was
 * filed.
 */
import {
  ASSIGNEE_LABEL_COLOR,
  type IssueFormOptions,
  type IssueLabel,
  isSamePerson,
  toAssigneeLabelName,
} from '#shared/board/board';
import { INCIDENT_ISSUE_PRIORITY, incidentCreateState, incidentLabelSpecs } from '#shared/incidents/incidentLabels';
import type { CreatedIncident, IncidentTicketInput } from '#shared/incidents/lane';
import { Failure, failureText } from '#shared/lib/failure';
import { createIssue, createLabel, fetchIssueFormOptions } from '../board';
import { loadSettings, requireApiKey } from '../core';
import { prepareIncidentResponse, startIncidentResponse } from './lane';
import { UncertainStart } from './uncertainStart';

/** Files an incident in the name of this computer's user and has agents mend it at once. */
export async function createIncidentTicket(input: IncidentTicketInput): Promise<CreatedIncident> {
  const { teamName, title, body: description, severity } = input;
  const token = await requireApiKey('トークンが未設定です。設定ページで指定してください');
  const reporter = (await loadSettings())?.userName.trim();
  if (!reporter) throw new Failure('プロフィールで名前を設定してください');
  // Has to come before the filing: nothing here takes a ticket back once it exists.
  await prepareIncidentResponse(teamName);
  const { id: issueId, identifier, url } = await fileIncident(token, reporter, input);

  const created = { issueId, identifier, url };
  // The ticket exists from here on. An error thrown now would hide its identifier and invite
  // filing it twice.
  try {
    await startIncidentResponse({ teamName, issueId, identifier, title, description, severity });
    return { ...created, incidentStarted: true, warning: null, uncertain: false };
  } catch (error) {
    const warning = failureText(error, '障害対応レーンを開始できませんでした');
    // `uncertain` tells a start that may have worked from one that did not, such as a refusal.
    return { ...created, incidentStarted: false, warning, uncertain: error instanceof UncertainStart };
  }
}

async function fileIncident(token: string, reporter: string, { teamName, title, body, severity }: IncidentTicketInput) {
  const project = await fetchIssueFormOptions(token, teamName);
  const state = incidentCreateState(project.states);
  // Checked before any label is created, so a project without a fitting state is left as it was.
  if (!state) {
    throw new Failure(
      '障害対応は「課題発生」または「未対応」から起票します。プロジェクトのステータスを確認してください',
    );
  }
  const assigneeId = memberCalled(reporter, project);
  const labels = incidentLabelSpecs(severity);
  // Who cannot be named as a member is named by a label.
  if (!assigneeId) labels.push({ name: toAssigneeLabelName(reporter), color: ASSIGNEE_LABEL_COLOR });
  // The labels are resolved while the arguments are built, so they exist before the ticket that
  // refers to them.
  return createIssue(token, {
    teamId: project.teamId,
    stateId: state.id,
    reporterName: reporter,
    title,
    body,
    labelIds: await ensureLabels(token, project, labels),
    priority: INCIDENT_ISSUE_PRIORITY,
    assigneeId,
  });
}

/** The member of that name, if there is exactly one. */
function memberCalled(name: string, { members }: IssueFormOptions): string | null {
  // Agents do not count as members here. Two people of the same name give null, and the caller
  // then uses a label instead of picking one of them.
  const found = members.filter(({ isAgent, displayName }) => !isAgent && isSamePerson(displayName, name));
  return found.length === 1 ? (found[0]?.id ?? null) : null;
}

async function ensureLabels(token: string, { teamId, labels }: IssueFormOptions, wanted: readonly IssueLabel[]) {
  const ids: string[] = [];
  for (const { name, color } of wanted) {
    // Names are compared exactly. Missing labels are created one after another, and the ids keep
    // the order of `wanted`.
    const label = labels.find((known) => known.name === name) ?? (await createLabel(token, { teamId, name, color }));
    ids.push(label.id);
  }
  return ids;
}
