/*
 * Holds the sample table of project environments and the checks that stand before a change to
 * their data. requireWritable looks a pair up in DATA_TARGETS, and requireConfirmation compares
 * the environment's name with what the request's body repeats. Both return nothing when all is
 * well and throw a Refusal otherwise.
 */
import { z } from '#shared/lib/schema';
import { type DataMaintenanceTarget, titleSchema } from '#shared/maintenance/environments';
import { type Arrived, Refusal, readJson } from './service';

/**
 * An entry is connected and unlocked unless `more` says otherwise, as it is spread last.
 */
const target = (
  projectKey: string,
  environment: DataMaintenanceTarget['environment'],
  more: Partial<DataMaintenanceTarget> = {},
): DataMaintenanceTarget => ({ projectKey, environment, connected: true, productionLocked: false, ...more });

/** Which data the platform reaches, and where it refuses to write. */
export const DATA_TARGETS: readonly DataMaintenanceTarget[] = [
  target('pelorin', 'dev'),
  target('pelorin', 'test'),
  target('pelorin', 'staging'),
  target('pelorin', 'production'),
  target('fendral', 'dev'),
  target('fendral', 'test'),
  target('fendral', 'staging', { connected: false }),
  target('fendral', 'production', { productionLocked: true }),
  target('qtm', 'dev'),
  target('qtm', 'production', { productionLocked: true }),
  target('tavin-hr', 'dev'),
  target('tavin-hr', 'production', { connected: false }),
  target('morva', 'dev'),
];

/** Refuses what the console should not have offered. */
export function requireWritable(projectKey: string, environment: DataMaintenanceTarget['environment']): void {
  const found = DATA_TARGETS.find((entry) => entry.projectKey === projectKey && entry.environment === environment);
  // The lock goes first and an unlisted pair falls through to the next check: fendral's production
  // gives 403, while fendral's unconnected staging and morva's unlisted test both give 409.
  if (found?.productionLocked) throw new Refusal(403, '本番運用中のため、この環境のデータは変更できません');
  if (!found?.connected) throw new Refusal(409, 'この環境の鍵が登録されていません');
}

const confirmationSchema = z.strictObject({ confirmation: z.string() });

export function requireConfirmation(request: Arrived, environment: string): void {
  // The comparison is exact, so "Production" does not confirm "production".
  if (readJson(request, confirmationSchema).confirmation !== environment) {
    throw new Refusal(400, `確認のため環境名「${environment}」を入力してください`);
  }
}

/** What every new record comes with, requests and copies alike. */
export const ticketFieldsSchema = {
  title: titleSchema,
  issueId: z.string().nullable(),
  issueIdentifier: z.string().nullable(),
  requestedByName: z.string().min(1),
};
