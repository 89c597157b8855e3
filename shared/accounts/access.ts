import { resultOf, z } from '../lib/schema';

/** Whether, and for which projects, the login may manage users. */
export const userManagementAccessSchema = z.object({
  allowed: z.boolean(),
  projects: z.array(z.string()),
  isSystemAdmin: z.boolean().default(false),
});
export const accessResultSchema = resultOf({
  data: userManagementAccessSchema,
});
