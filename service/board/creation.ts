import { agentMemberId } from '#shared/board/board';
import type { CreateIssueInput } from '#shared/board/issue';
import { START_STATE_NAME } from '#shared/board/states';
import { readTicketTest } from '#shared/compose/ticketTest';
import { isSameProject } from '#shared/core/registry';
import { Failure } from '#shared/lib/failure';
import { loadSettings } from '../core';
import { readProjects } from './lookups';
import { readWorkflow } from './ticketServer';
import { createIssue } from './writes';

/** A ticket test goes straight to the project's agent, in the state from which its runs start. */
async function onAgentsRoad(token: string, input: CreateIssueInput): Promise<CreateIssueInput> {
  const project = (await readProjects(token)).find(({ projectKey }) => isSameProject(input.teamId, projectKey));
  if (!project) throw new Failure('起票先プロジェクトが見つかりません');
  const { states } = await readWorkflow(token, project.projectKey);
  const start = states.find((state) => state.name === START_STATE_NAME);
  if (!start) {
    throw new Failure('実行開始用の「未対応」ステータスがありません。チーム設定を標準に揃えてください');
  }
  return { ...input, stateId: start.id, assigneeId: null, delegateId: agentMemberId(project.projectKey) };
}

/** Creates a ticket in the name of this computer's user. */
export async function fileIssue(token: string, input: CreateIssueInput) {
  const settings = await loadSettings();
  if (!settings) throw new Failure('プロフィールで名前を設定してください');
  const asked = readTicketTest(input.body) ? await onAgentsRoad(token, input) : input;
  return createIssue(token, { ...asked, reporterName: settings.userName });
}
