import { resultOf, z } from '../lib/schema';

/** The file with which members hand each other a project's common settings. It holds no credentials. */
export const SETUP_BUNDLE_FILENAME = 'tavin-dev-ops-setup.json';

const commonSettingsShape = {
  /** The reference repository of projects that have none of their own. */
  repoSlug: z.string().nullable(),
  teamRepos: z.record(z.string(), z.string()).default({}),
  /** The project that opens first. */
  teamName: z.string().trim().min(1),
};

export const sharedSetupSchema = z.object({
  kind: z.literal('tavin-dev-ops-setup'),
  version: z.literal(2),
  ...commonSettingsShape,
});
type SharedSetup = z.infer<typeof sharedSetupSchema>;

/** Earlier consoles wrote this form. */
const legacySetupSchema = z
  .object({ kind: z.literal('quillmark-setup'), version: z.literal(1), ...commonSettingsShape })
  .transform((setup): SharedSetup => ({ ...setup, kind: 'tavin-dev-ops-setup', version: 2 }));

export const setupBundleSchema = z.union([sharedSetupSchema, legacySetupSchema]);

export const bundleExportInputSchema = z.strictObject({ repoSlug: z.string().nullable() });
export type BundleExportInput = z.infer<typeof bundleExportInputSchema>;

/** `saved` is false when the user chose no place for the file. */
export const bundleExportResultSchema = resultOf({ saved: z.boolean() });
export const bundleImportResultSchema = resultOf({
  canceled: z.boolean(),
  teamName: z.string().nullable(),
  repoSlug: z.string().nullable(),
  teamRepos: z.record(z.string(), z.string()).default({}),
});
