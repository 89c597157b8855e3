import { resultOf, trimmedText, z } from '../lib/schema';

/** A project's operation profile, shared by everybody who works on it. */
export const teamProfileSchema = z.object({
  inProduction: z.boolean(),
  autoMergeHumanVerified: z.boolean().default(true),
  note: z.string().trim().max(200).default(''),
  chatworkRoomId: z
    .string()
    .trim()
    .regex(/^\d{0,20}$/)
    .default(''),
  updatedAt: z.iso.datetime(),
  updatedBy: trimmedText(1, 30),
});
export type TeamProfile = z.infer<typeof teamProfileSchema>;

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
