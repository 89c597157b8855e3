/*
 * Shapes a member's profile as it is read and the name entered for it; the strict input schema
 * rejects every key but displayName.
 */
import { resultOf, trimmedText, z } from '../lib/schema';
import { NAME_MAX } from './settings';

export const profileSchema = z.object({
  memberId: z.uuid(),
  displayName: z.string(),
  /** Null: no picture. */
  avatarVersion: z.uuid().nullable(),
});
export type Profile = z.infer<typeof profileSchema>;

export const profileNameInputSchema = z.strictObject({
  displayName: trimmedText(1, NAME_MAX),
});
export const profileResultSchema = resultOf({ data: profileSchema });
