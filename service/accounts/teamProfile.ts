/*
 * Reads and saves the operation profiles that a team shares through the Cloudflare platform. A
 * team name is first turned into a registered project key and then into a path, so an unregistered
 * team is refused without a request. Records from reads and saves alike pass through one
 * conversion that tidies time and author before the page gets them. A single read reports its
 * error, while the read of all projects logs it and goes on.
 */
import { answer } from '#bridge/service';
import {
  type CloudflareOperation,
  cloudflareOperationSchema,
  type SharedTeamProfiles,
  saveTeamProfileInputSchema,
  type TeamProfile,
  teamProfileSchema,
} from '#shared/accounts/teamProfile';
import { cloudflareDeploymentProjectKeyFor, cloudflareDeploymentTeams } from '#shared/core/registry';
import { Failure, failureText, parseInput } from '#shared/lib/failure';
import { trimmedText } from '#shared/lib/schema';
import { loadSettings, requestCloudflareSharedState, requireApiKey, sharedStateProjectPath } from '../core';

const UNKNOWN = '不明なエラーが発生しました';

const operationPath = (projectKey: string) =>
  sharedStateProjectPath(projectKey, 'operation', 'Cloudflare基盤のプロジェクト指定が不正です');

function projectKeyOf(teamName: string): string {
  const key = cloudflareDeploymentProjectKeyFor(teamName);
  if (key) return key;
  throw new Failure(`「${teamName}」はCloudflare基盤に未登録のため、運用プロファイルを共有できません`);
}

function teamProfileOf(record: CloudflareOperation): TeamProfile {
  const updatedAt = new Date(record.updatedAt);
  // The two tidied fields come after the spread so that they replace the raw ones. '2026-01-02
  // 03:04Z' becomes '2026-01-02T03:04:00.000Z'; a time that cannot be parsed stays as it is,
  // because `toISOString` would throw on it.
  return teamProfileSchema.parse({
    ...record,
    updatedAt: Number.isNaN(updatedAt.getTime()) ? record.updatedAt : updatedAt.toISOString(),
    updatedBy: record.updatedBy.trim() || '不明',
  });
}

async function fetchProfile(token: string, projectKey: string): Promise<TeamProfile | null> {
  const path = operationPath(projectKey);
  const record = await requestCloudflareSharedState(token, path, cloudflareOperationSchema.nullable());
  // Null means that the project has no profile yet, and it is passed on as such.
  return record && teamProfileOf(record);
}

/** The profiles of all projects that have one. A project whose profile cannot be read is left out. */
async function fetchAllProfiles(token: string): Promise<SharedTeamProfiles> {
  // Each project catches its own error, so `Promise.all` does not reject and the reads can run
  // side by side.
  const read = cloudflareDeploymentTeams().map(async ({ teamName, projectKey }) => {
    try {
      return [teamName, await fetchProfile(token, projectKey)] as const;
    } catch (error) {
      const reason = failureText(error, UNKNOWN);
      console.warn(`[teamProfile] Cloudflare基盤から運用プロファイルを読めませんでした(${teamName}): ${reason}`);
      return [teamName, null] as const;
    }
  });
  // Drops both kinds of null, the project without a profile and the one whose read failed; the
  // caller cannot tell them apart.
  const found = (await Promise.all(read)).filter((entry): entry is readonly [string, TeamProfile] => entry[1] !== null);
  return { version: 1, teams: Object.fromEntries(found) };
}

async function profile(input: unknown) {
  const teamName = parseInput(trimmedText(1, 50), input, 'チーム名が不正です');
  const token = await requireApiKey();
  return { profile: await fetchProfile(token, projectKeyOf(teamName)) };
}

async function profiles() {
  // The login is demanded once, outside the reads for single projects, so a missing one fails the
  // call instead of yielding an empty list.
  return { shared: await fetchAllProfiles(await requireApiKey()) };
}

async function saveProfile(input: unknown) {
  const { teamName, ...fields } = saveTeamProfileInputSchema.parse(input);
  const settings = await loadSettings();
  // The settings supply the saver's name, so nothing can be saved before they exist.
  if (!settings) throw new Failure('設定が未完了です');
  const token = await requireApiKey();
  const path = operationPath(projectKeyOf(teamName));
  // The author is set last and comes from the local settings, not from the page's input.
  const body = { ...fields, updatedBy: settings.userName };
  // Unlike a read, a save does not accept null: the platform must answer with the stored record,
  // and that record is returned rather than the input.
  const stored = await requestCloudflareSharedState(token, path, cloudflareOperationSchema, { method: 'PUT', body });
  return { profile: teamProfileOf(stored) };
}

export function registerTeamProfileHandlers(): void {
  answer('team:profile', UNKNOWN, profile);
  answer('team:profiles', UNKNOWN, profiles);
  answer('team:saveProfile', UNKNOWN, saveProfile);
}
