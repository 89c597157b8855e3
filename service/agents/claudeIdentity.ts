import { execFile } from 'node:child_process';
import { readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { ClaudeIdentity } from '#shared/agents/usage';
import { createCache } from '#shared/lib/async';
import { parseJson } from '#shared/lib/json';
import { z } from '#shared/lib/schema';
import { site } from '#shared/site';
import { fetchOutside, practiceTool } from '../core';

/** The Claude tool keeps its login in the keychain on macOS and in a file elsewhere. It is only read. */
async function readCredentialsJson(): Promise<string> {
  if (process.platform === 'darwin') {
    const words = ['find-generic-password', '-s', 'Claude Code-credentials', '-w'];
    const found = await promisify(execFile)(practiceTool('security') ?? 'security', words).catch(() => null);
    if (found?.stdout.trim()) return found.stdout;
  }
  return readFile(join(homedir(), '.claude', '.credentials.json'), 'utf8').catch(() => '');
}

const credentialsSchema = z.object({
  claudeAiOauth: z.object({
    accessToken: z.string().min(1),
    /** Milliseconds since 1970. */
    expiresAt: z.number().optional(),
  }),
});

async function readLocalAccessToken(): Promise<string | null> {
  const credentials = credentialsSchema.safeParse(parseJson(await readCredentialsJson()));
  if (!credentials.success) return null;
  const { accessToken, expiresAt = Infinity } = credentials.data.claudeAiOauth;
  return expiresAt < Date.now() ? null : accessToken;
}

/** An answer of the account service as its record; null when it refuses, says something else, or says nothing. */
async function ask<Schema extends z.ZodType>(
  token: string,
  path: string,
  schema: Schema,
): Promise<z.output<Schema> | null> {
  try {
    const reply = await fetchOutside(`${site.CLAUDE_API_ORIGIN}${path}`, {
      headers: {
        authorization: `Bearer ${token}`,
        'anthropic-beta': 'oauth-2025-04-20',
        'content-type': 'application/json',
      },
    });
    return reply.ok ? schema.parse(await reply.json()) : null;
  } catch {
    return null;
  }
}

const claudeProfileSchema = z.object({
  account: z.object({ email: z.string().min(1) }),
  organization: z.object({ uuid: z.string().min(1) }),
});

/** Limits of other kinds have other fields, so each field is read for itself. */
const limitSchema = z.object({
  group: z.string().nullable().catch(null),
  percent: z.number().nullable().catch(null),
  resets_at: z.string().nullable().catch(null),
  scope: z.object({ model: z.object({ display_name: z.string() }) }),
});
const claudeLimitsSchema = z.object({ limits: z.array(z.unknown()) });

type FableLimit = Pick<ClaudeIdentity, 'fablePercent' | 'fableResetsAt'>;

/** Finds the separate limit of the model "Fable", the weekly one first, in what the usage service answers. */
export function readClaudeFableLimit(body: unknown): FableLimit {
  const limits = (claudeLimitsSchema.safeParse(body).data?.limits ?? [])
    .flatMap((limit) => limitSchema.safeParse(limit).data ?? [])
    .filter(({ scope }) => scope.model.display_name.toLowerCase().includes('fable'));
  const limit = limits.find(({ group }) => group === 'weekly') ?? limits[0];
  const percent = limit?.percent ?? null;
  return {
    fablePercent: percent === null ? null : Math.min(Math.max(Math.round(percent * 10) / 10, 0), 100),
    fableResetsAt: limit?.resets_at ?? null,
  };
}

async function fetchIdentity(): Promise<ClaudeIdentity | null> {
  const token = await readLocalAccessToken();
  const profile = token && (await ask(token, '/api/oauth/profile', claudeProfileSchema));
  if (!profile) return null;
  return {
    email: profile.account.email,
    organizationId: profile.organization.uuid,
    ...readClaudeFableLimit(await ask(token, '/api/oauth/usage', z.unknown())),
  };
}

const HOUR_MS = 3_600_000;
/** Somebody who is not logged in may be soon. */
const ABSENT_MS = 300_000;

const identities = createCache((identity: ClaudeIdentity | null) => (identity ? HOUR_MS : ABSENT_MS), fetchIdentity);

/** The Claude account that this computer is logged in to, or null. Never fails. */
export const readClaudeIdentity = (): Promise<ClaudeIdentity | null> => identities.get(undefined);
