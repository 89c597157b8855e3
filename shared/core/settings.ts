/*
 * Defines the settings object, its nested parts and their defaults. Parsing fills in absent fields
 * that have a default, but a value that is present and invalid fails the whole parse: a speechRate
 * of 3 is rejected, not clamped. Branch overrides and notification choices are schemas of their
 * own that the main schema nests.
 */
import { COMPLETED_VISIBLE_DAYS, COMPLETED_VISIBLE_DAYS_MAX, TEAM_NAME } from '../board/board';
import { fixedMonthlyCostSchema } from '../costs/fixedMonthlyCost';
import { trimmedText, z } from '../lib/schema';
import { normalizeThemeId, THEME_IDS } from '../shell/themes';

/**
 * The schema accepts this number alone, so raising it makes settings stored under the old one fail
 * to parse.
 */
export const SETTINGS_VERSION = 1;
/**
 * Also limits the profile's display name. The message for long names spells out 30, so change both
 * together.
 */
export const NAME_MAX = 30;

/** Null: the branch of that environment is found from the repository's branch names. */
export const deployBranchNameSchema = z
  .string()
  .trim()
  .regex(/^[A-Za-z0-9_./-]{1,100}$/, 'ブランチ名に使えない文字が含まれています')
  .nullable()
  .default(null);

/**
 * An environment left out becomes null through the default; an empty string fails, since the
 * pattern needs at least one character.
 */
export const deployBranchOverridesSchema = z.object({
  dev: deployBranchNameSchema,
  test: deployBranchNameSchema,
  staging: deployBranchNameSchema,
  production: deployBranchNameSchema,
});
export type DeployBranchOverrides = z.infer<typeof deployBranchOverridesSchema>;

/**
 * No flag has a default: an object that lacks one fails instead of being completed from
 * DEFAULT_NOTIFY_PREFS, which stands in only when the whole object is absent.
 */
export const notifyPrefsSchema = z.object({
  enabled: z.boolean(),
  humanAction: z.boolean(),
  newAssignment: z.boolean(),
  statusChange: z.boolean(),
  urgentNew: z.boolean(),
});
export type NotifyPrefs = z.infer<typeof notifyPrefsSchema>;

export const DEFAULT_NOTIFY_PREFS: NotifyPrefs = {
  enabled: false,
  humanAction: true,
  newAssignment: true,
  statusChange: false,
  urgentNew: true,
};

/**
 * Every project is paired with every environment, giving twelve ids from "pelorin-dev" to
 * "qtm-production".
 */
const GCP_COST_PROJECTS = ['pelorin', 'fendral', 'qtm'].flatMap((project) =>
  ['dev', 'test', 'staging', 'production'].map((environment) => `${project}-${environment}`),
);

export const appSettingsSchema = z.object({
  version: z.literal(SETTINGS_VERSION),
  /** Decides which tickets count as the user's own, and is the reporter of tickets written here. */
  userName: trimmedText(1, NAME_MAX, {
    short: '名前を入力してください',
    long: '名前は30文字以内で入力してください',
  }),
  themeId: z.string().transform(normalizeThemeId).pipe(z.enum(THEME_IDS)),
  /** The chosen project: its name or its key. */
  teamName: trimmedText(1, 50).default(TEAM_NAME),
  completedVisibleDays: z.int().min(1).max(COMPLETED_VISIBLE_DAYS_MAX).default(COMPLETED_VISIBLE_DAYS),
  repoSlug: z.string().nullable().default(null),
  teamRepos: z.record(z.string(), z.string()).default({}),
  deployBranches: z.record(z.string(), deployBranchOverridesSchema).default({}),
  shareUsage: z.boolean().default(false),
  notifications: notifyPrefsSchema.default(DEFAULT_NOTIFY_PREFS),
  ticketStatusSpeech: z.boolean().default(true),
  deploymentSpeech: z.boolean().default(true),
  productionErrorSpeech: z.boolean().default(true),
  speechRate: z.number().min(0.5).max(2).default(1),
  gcpCostProjects: z.array(z.string().trim().min(1)).default(GCP_COST_PROJECTS),
  /** A copy for this computer; the list shared by all members is the master. */
  fixedMonthlyCosts: z.array(fixedMonthlyCostSchema).default([]),
  onboardingCompleted: z.boolean(),
});
export type AppSettings = z.infer<typeof appSettingsSchema>;
