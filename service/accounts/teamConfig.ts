/*
 * Answers the channels for reading a project's settings, creating states and labels, and changing
 * its name and description. Each handler demands the stored key first, then checks its input,
 * turns the given team into a project key and only then calls the server. Reading joins two
 * replies, the workflow and the board's tickets, into one object. Batches go through a common loop
 * that gathers successes and failures, so one refused item does not fail the call.
 */
import { answer } from '#bridge/service';
import {
  type BatchCreateResult,
  createLabelsInputSchema,
  createStatesInputSchema,
  projectProfileSchema,
  type TeamConfig,
  type TeamMemberInfo,
  updateTeamInputSchema,
} from '#shared/accounts/teamConfig';
import type { ApiMember } from '#shared/board/wire';
import { avatarUrl } from '#shared/core/platform';
import { projectKeyFor } from '#shared/core/registry';
import { Failure, failureText, parseInput } from '#shared/lib/failure';
import { trimmedText, z } from '#shared/lib/schema';
import { createLabel, projectAgentOf, projectPath, readBoardTickets, readWorkflow } from '../board';
import { callTicketsApi, requireApiKey } from '../core';
import { registerTeamProfileHandlers } from './teamProfile';

const UNKNOWN = '不明なエラーが発生しました';

function memberInfo({ id, displayName, avatarVersion }: ApiMember): TeamMemberInfo {
  const picture = avatarUrl(id, avatarVersion);
  // The picture is spread in only when there is an address, so a member without one has no
  // `avatarUrl` property at all.
  return { id, displayName, name: displayName, active: true, ...(picture && { avatarUrl: picture }) };
}

async function fetchTeamConfig(token: string, teamName: string): Promise<TeamConfig> {
  const projectKey = projectKeyFor(teamName);
  // The two reads do not depend on each other and run side by side. If either fails, the whole
  // configuration fails; no half-filled one is returned.
  const [workflow, board] = await Promise.all([readWorkflow(token, projectKey), readBoardTickets(token, projectKey)]);
  const { prefix, name, description, states, labels, members } = workflow;
  return {
    id: projectKey,
    key: prefix,
    name: name || projectKey,
    description: description ?? null,
    issueCount: board.tickets.length,
    states,
    labels,
    members: members.filter(({ kind }) => kind === 'human').map(memberInfo),
    agent: projectAgentOf(projectKey, members),
    gitAutomations: [],
    fetchedAt: new Date().toISOString(),
  };
}

/** Creates one thing after the other. What fails is named, with its reason, and does not keep the rest back. */
async function createEach<Item extends { name: string }>(
  items: readonly Item[],
  create: (item: Item) => Promise<unknown>,
) {
  // The type is taken from the successful batch result without its `ok`, so this shape follows the
  // shared one.
  const outcome: Omit<Extract<BatchCreateResult, { ok: true }>, 'ok'> = { created: [], failed: [] };
  for (const item of items) {
    try {
      // Awaited inside the loop, so requests go out one at a time and both lists keep the order of
      // the input.
      await create(item);
      outcome.created.push(item.name);
    } catch (error) {
      outcome.failed.push({ name: item.name, error: failureText(error, '不明なエラー') });
    }
  }
  return outcome;
}

async function createStates(input: unknown) {
  const token = await requireApiKey();
  // Input that does not fit the schema throws here, before the loop, and refuses the whole batch
  // rather than single items.
  const { teamId, states } = createStatesInputSchema.parse(input);
  const path = projectPath(projectKeyFor(teamId), '/states');
  return createEach(states, async (state) => {
    // Thrown inside the callback on purpose: it becomes the reason for this one state, and the
    // others are still created.
    if (state.type === 'triage') throw new Failure('tavin-dev-ops には受付箱(triage)の状態が無いため作れません');
    await callTicketsApi(token, 'POST', path, z.unknown(), { json: state });
  });
}

async function createLabels(input: unknown) {
  const token = await requireApiKey();
  const { teamId, labels } = createLabelsInputSchema.parse(input);
  return createEach(labels, (label) => createLabel(token, { teamId, ...label }));
}

async function updateTeam(input: unknown) {
  const token = await requireApiKey();
  // `teamId` only chooses the path; what remains is the body of the request.
  const { teamId, ...json } = updateTeamInputSchema.parse(input);
  return callTicketsApi(token, 'PATCH', projectPath(projectKeyFor(teamId), ''), projectProfileSchema, { json });
}

/**
 * Ends in an error whatever it is given, hence `never`. The login and the id are still checked
 * first, so those errors take precedence.
 */
async function deleteGitAutomation(input: unknown): Promise<never> {
  await requireApiKey();
  parseInput(z.string().min(1), input, 'Git自動化のIDが不正です');
  throw new Failure('tavin-dev-ops にはGit自動化がありません(状態を動かすのは実行基盤だけです)');
}

/** A project's own settings. Whoever is not logged in learns that first, whatever they sent. */
export function registerTeamConfigHandlers(): void {
  answer('team:config', UNKNOWN, async (input) => {
    // The key must be awaited on its own line before the input is parsed, or a blank name would be
    // reported ahead of the missing login.
    const token = await requireApiKey();
    return { config: await fetchTeamConfig(token, parseInput(trimmedText(1, 50), input, 'チーム名が不正です')) };
  });
  answer('team:createStates', UNKNOWN, createStates);
  answer('team:createLabels', UNKNOWN, createLabels);
  answer('team:deleteGitAutomation', UNKNOWN, deleteGitAutomation);
  answer('team:update', UNKNOWN, updateTeam);
  // Brings the profile channels along, so registering the project's settings is enough for both.
  registerTeamProfileHandlers();
}
