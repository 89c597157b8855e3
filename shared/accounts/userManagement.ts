/*
 * Defines the data exchanged when users are managed: pages of users, their tokens, the input of
 * each change and the results. The rules for login IDs, new passwords and token texts come from
 * the login module, so they are the same here as at login. Inputs are strict objects that refuse
 * unknown fields, while answers are plain objects that drop them, so a server that sends an
 * additional field does not break its readers.
 */
import { resultOf, trimmedText, z } from '../lib/schema';
import { accessTokenTextSchema, loginIdSchema, passwordSchema } from './login';

/** What the ticket server knows of its users, as somebody who manages them sees it. It decides every right. */

const projectKeySchema = z.string().regex(/^[a-z][a-z0-9-]{0,23}$/);
const userIdSchema = z.uuid();

/**
 * A role holds within one project. The system administrator is not a role but a separate flag on
 * the user.
 */
export const managedRoleSchema = z.enum(['admin', 'member']);
export type ManagedRole = z.infer<typeof managedRoleSchema>;

/** Whether, and for which projects, the login may manage users. */
export const userManagementAccessSchema = z.object({
  allowed: z.boolean(),
  projects: z.array(projectKeySchema),
  isSystemAdmin: z.boolean().default(false),
});

/**
 * Roles stand beside their project keys, so one user can be admin in one project and member in
 * another.
 */
export const managedUserSchema = z.object({
  id: userIdSchema,
  displayName: z.string(),
  loginId: z.string(),
  projects: z.array(z.object({ projectKey: projectKeySchema, role: managedRoleSchema })),
  /** Whether the viewer may change the name, the login ID and the password, and delete the user. */
  canManageCredentials: z.boolean(),
  isSystemAdmin: z.boolean().default(false),
});
export type ManagedUser = z.infer<typeof managedUserSchema>;

/** How many users the server lists at once. */
export const DIRECTORY_PAGE_SIZE = 50;
/**
 * The limit for the search text in listManagedUsersInputSchema.
 */
export const DIRECTORY_SEARCH_MAX = 100;

export const managedDirectorySchema = z.object({
  viewerId: z.string(),
  /** Those that the viewer may manage. */
  projects: z.array(projectKeySchema),
  users: z.array(managedUserSchema),
  hasMore: z.boolean(),
  viewerIsSystemAdmin: z.boolean().default(false),
});
export type ManagedDirectory = z.infer<typeof managedDirectorySchema>;

/**
 * An empty projectScope passes as well and is not the same as an absent one, so test for
 * undefined, not for length. The times are plain strings whose format is not checked here.
 */
export const managedTokenSchema = z.object({
  /** Absent: the token reaches all projects of its user. */
  projectScope: z.array(projectKeySchema).optional(),
  id: z.uuid(),
  kind: z.enum(['personal', 'mobile', 'service']),
  label: z.string().nullable(),
  createdAt: z.string(),
  lastUsedAt: z.string().nullable(),
  expiresAt: z.string().nullable(),
  revokedAt: z.string().nullable(),
  /** The token of this very call. */
  current: z.boolean(),
});
export const managedTokensSchema = z.object({
  tokens: z.array(managedTokenSchema),
  /** Where the next page begins; null on the last one. */
  nextCursor: z.string().nullable(),
});

/** The token's text is given only in this reply. */
export const issuedUserTokenSchema = z.object({
  projectScope: z.array(projectKeySchema).optional(),
  id: z.uuid(),
  token: accessTokenTextSchema,
  label: z.string(),
  createdAt: z.string(),
  expiresAt: z.string(),
});

/**
 * Both fields are required. The search has a maximum but no minimum, so an empty text passes; the
 * offset must be a whole number.
 */
export const listManagedUsersInputSchema = z.strictObject({
  search: z.string().max(DIRECTORY_SEARCH_MAX),
  offset: z.int().min(0).max(1_000_000),
});
export type ListManagedUsersInput = z.infer<typeof listManagedUsersInputSchema>;

/**
 * The one role goes with all listed projects. Repeated keys are refused by comparing sizes: the
 * same key twice makes a set of 1 against a length of 2.
 */
export const addManagedUserInputSchema = z.strictObject({
  displayName: trimmedText(1, 30),
  loginId: loginIdSchema,
  projectKeys: z
    .array(projectKeySchema)
    .min(1)
    .max(100)
    .refine((keys) => new Set(keys).size === keys.length),
  role: managedRoleSchema,
});
export type AddManagedUserInput = z.infer<typeof addManagedUserInputSchema>;

export const renameManagedUserInputSchema = z.strictObject({ userId: userIdSchema, displayName: trimmedText(1, 30) });
export type RenameManagedUserInput = z.infer<typeof renameManagedUserInputSchema>;

export const deleteManagedUserInputSchema = z.strictObject({ userId: userIdSchema });
export type DeleteManagedUserInput = z.infer<typeof deleteManagedUserInputSchema>;

/**
 * Follows the rule for new passwords, 12 to 128 characters, not the looser one with which a login
 * accepts existing passwords.
 */
export const resetPasswordInputSchema = z.strictObject({ userId: userIdSchema, password: passwordSchema });
export type ResetPasswordInput = z.infer<typeof resetPasswordInputSchema>;

/**
 * Parsing trims the login ID and turns it into lower case before checking it, so " Abc " becomes
 * "abc". Work with the parsed value, not with what was typed.
 */
export const setLoginIdInputSchema = z.strictObject({ userId: userIdSchema, loginId: loginIdSchema });
export type SetLoginIdInput = z.infer<typeof setLoginIdInputSchema>;

/**
 * The role may be null but not absent, so a forgotten field is an error and does not end a
 * membership.
 */
export const membershipChangeSchema = z.strictObject({
  userId: userIdSchema,
  projectKey: projectKeySchema,
  /** Null ends the membership. */
  role: managedRoleSchema.nullable(),
});
export type MembershipChange = z.infer<typeof membershipChangeSchema>;

/**
 * Carries the wanted state, not a toggle, so sending the same change twice asks for the same
 * thing.
 */
export const systemRoleChangeSchema = z.strictObject({ userId: userIdSchema, systemAdmin: z.boolean() });
export type SystemRoleChange = z.infer<typeof systemRoleChangeSchema>;

/**
 * `before` is left out for the first page. It does not accept null, so a nextCursor of null has to
 * end the paging and cannot be passed on.
 */
export const managedTokensInputSchema = z.strictObject({ userId: userIdSchema, before: z.uuid().optional() });
export type ManagedTokensInput = z.infer<typeof managedTokensInputSchema>;

/**
 * Only these three numbers pass: 60 is refused, and so is the string "30".
 */
export const issueManagedTokenInputSchema = z.strictObject({
  userId: userIdSchema,
  label: trimmedText(1, 80),
  days: z.literal([30, 90, 365]),
});
export type IssueManagedTokenInput = z.infer<typeof issueManagedTokenInputSchema>;

export const revokeManagedTokenInputSchema = z.strictObject({ userId: userIdSchema, tokenId: z.uuid() });
export type RevokeManagedTokenInput = z.infer<typeof revokeManagedTokenInputSchema>;

export const managedTokenSaveInputSchema = z.strictObject({ token: accessTokenTextSchema });
export type ManagedTokenSaveInput = z.infer<typeof managedTokenSaveInputSchema>;

export const accessResultSchema = resultOf({ data: userManagementAccessSchema });
export const directoryResultSchema = resultOf({ data: managedDirectorySchema });
export const addUserResultSchema = resultOf({ data: managedUserSchema });
/**
 * The data may be absent and has no known shape, so a caller has to check it before using it.
 */
export const managementActionResultSchema = resultOf({ data: z.unknown().optional() });
export const managedTokensResultSchema = resultOf({ data: managedTokensSchema });
export const issuedTokenResultSchema = resultOf({ data: issuedUserTokenSchema });
export const tokenSavedResultSchema = resultOf({ data: z.object({ saved: z.boolean() }) });
