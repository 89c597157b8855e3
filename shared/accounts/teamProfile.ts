/*
 * Describes a project's operation profile in three forms: as members share it, as it is sent for
 * saving, and as the platform stores it. The form for saving is derived from the shared one, so a
 * changed limit or default applies to both.
 */
import { resultOf, trimmedText, z } from '../lib/schema';

/** A project's operation profile, shared by everybody who works on it. */
export const teamProfileSchema = z.object({
  inProduction: z.boolean(),
  autoMergeHumanVerified: z.boolean().default(true),
  note: z.string().trim().max(200, '運用メモは200文字以内で入力してください').default(''),
  chatworkRoomId: z
    .string()
    .trim()
    .regex(/^\d{0,20}$/, 'ChatworkルームIDは数字だけで入力してください')
    .default(''),
  updatedAt: z.iso.datetime(),
  updatedBy: trimmedText(1, 30),
});
export type TeamProfile = z.infer<typeof teamProfileSchema>;

/**
 * The caller does not supply the time and the author. If they are sent all the same, they are
 * dropped without an error, because the object is not strict.
 */
export const saveTeamProfileInputSchema = teamProfileSchema.omit({ updatedAt: true, updatedBy: true }).extend({
  teamName: trimmedText(1, 50),
});
/**
 * The type before parsing, in which fields with a default may be absent: teamName and inProduction
 * suffice, and parsing adds autoMergeHumanVerified as true and an empty note and room ID.
 */
export type SaveTeamProfileInput = z.input<typeof saveTeamProfileInputSchema>;

/** The same profile as the platform stores it, without limits of its own. */
export const cloudflareOperationSchema = z.object({
  projectKey: z.string(),
  inProduction: z.boolean(),
  autoMergeHumanVerified: z.boolean().default(true),
  note: z.string(),
  chatworkRoomId: z.string().default(''),
  updatedAt: z.string(),
  updatedBy: z.string(),
});
export type CloudflareOperation = z.infer<typeof cloudflareOperationSchema>;

export const sharedTeamProfilesSchema = z.object({
  version: z.literal(1),
  /** By the project's display name. */
  teams: z.record(z.string(), teamProfileSchema),
});
export type SharedTeamProfiles = z.infer<typeof sharedTeamProfilesSchema>;

export const teamProfilesResultSchema = resultOf({
  shared: sharedTeamProfilesSchema,
});
export const teamProfileResultSchema = resultOf({
  profile: teamProfileSchema.nullable(),
});
