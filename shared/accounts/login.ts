import { failedResultSchema, resultOf, simpleResultSchema, z } from '../lib/schema';
import { site } from '../site';

export const loginIdSchema = z
  .string()
  .trim()
  .toLowerCase()
  .regex(/^[a-z0-9][a-z0-9._-]{2,63}$/);

/** A new password. Passwords in use may be shorter: they were set under other rules. */
export const passwordSchema = z.string().min(12).max(128);

export const loginInputSchema = z.strictObject({
  loginId: loginIdSchema,
  password: z.string().min(1).max(128),
  newPassword: passwordSchema.optional(),
});
export type LoginInput = z.infer<typeof loginInputSchema>;

export const changePasswordInputSchema = z.strictObject({
  loginId: loginIdSchema.optional(),
  currentPassword: z.string().max(128).optional(),
  newPassword: passwordSchema,
});
export type ChangePasswordInput = z.infer<typeof changePasswordInputSchema>;

export const accountSchema = z.object({
  loginId: z.string(),
  displayName: z.string(),
  /** False for an account that has no password of its own yet. */
  hasPassword: z.boolean(),
});
export type Account = z.infer<typeof accountSchema>;

/** The text of a session's or a personal access token. */
export const accessTokenTextSchema = z.string().regex(new RegExp(`^${site.TOKEN_PREFIX}[A-Za-z0-9_-]{43}$`));

/** The ticket server's answer to a login or a password change. */
export const sessionSchema = z.discriminatedUnion('passwordChangeRequired', [
  z.object({ passwordChangeRequired: z.literal(true) }),
  z.object({
    passwordChangeRequired: z.literal(false),
    session: accessTokenTextSchema,
    viewerName: z.string(),
    loginId: z.string(),
    expiresAt: z.string(),
  }),
]);

export const loginResultSchema = z.discriminatedUnion('ok', [
  failedResultSchema,
  z.object({
    ok: z.literal(true),
    data: z.discriminatedUnion('passwordChangeRequired', [
      z.object({ passwordChangeRequired: z.literal(true) }),
      z.object({
        passwordChangeRequired: z.literal(false),
        viewerName: z.string(),
        loginId: z.string(),
      }),
    ]),
  }),
]);
export const accountResultSchema = resultOf({ data: accountSchema });
export const logoutResultSchema = simpleResultSchema;
export const savedStatusSchema = z.object({ saved: z.boolean() });
