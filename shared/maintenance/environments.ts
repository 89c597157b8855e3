import { resultOf, trimmedText, z } from '../lib/schema';
import { QA_BASE_ENVIRONMENT_LABELS, qaBaseEnvironmentSchema } from '../voice/environments';

/** Customers' own databases are not maintained from the console: only the four environments of a project itself. */
export const dataMaintenanceEnvironmentSchema = qaBaseEnvironmentSchema;
export type DataMaintenanceEnvironment = z.infer<typeof dataMaintenanceEnvironmentSchema>;
export const DATA_MAINTENANCE_ENVIRONMENT_LABELS = QA_BASE_ENVIRONMENT_LABELS;

/** With its key, because that is what people type to confirm a write: 本番 (production). */
export const environmentLabel = (environment: DataMaintenanceEnvironment): string =>
  `${DATA_MAINTENANCE_ENVIRONMENT_LABELS[environment]} (${environment})`;

export const dataMaintenanceTargetSchema = z.object({
  projectKey: z.string(),
  environment: dataMaintenanceEnvironmentSchema,
  /** The platform can reach its data, which is enough to copy from it. */
  connected: z.boolean(),
  /** The platform refuses to write to it. Older platforms do not say so. */
  productionLocked: z.boolean().default(false),
});
export type DataMaintenanceTarget = z.infer<typeof dataMaintenanceTargetSchema>;

export const dataMaintenanceTargetsResultSchema = resultOf({ targets: z.array(dataMaintenanceTargetSchema) });

/** What the platform keeps of requests and copies alike. */
export const recordFields = {
  id: z.string(),
  projectKey: z.string(),
  title: z.string(),
  issueId: z.string().nullable(),
  issueIdentifier: z.string().nullable(),
  requestedBy: z.string(),
  requestedByName: z.string(),
  appliedAt: z.string().nullable(),
  appliedBy: z.string().nullable(),
  appliedByName: z.string().nullable(),
  /** Why the last step failed. */
  error: z.string().nullable(),
  createdAt: z.string(),
  updatedAt: z.string(),
  /** The console finds out while it lists: the platform knows nothing of tickets. */
  ticketDeleted: z.boolean().default(false),
};

/** What the inputs of requests and copies have in common. */
export const teamNameSchema = trimmedText(1, 50);
export const TITLE_MAX = 120;
export const PURPOSE_MAX = 2000;
export const titleSchema = trimmedText(1, TITLE_MAX, { short: 'タイトルを入力してください' });
export const purposeSchema = trimmedText(0, PURPOSE_MAX).default('');
/** What people typed to confirm. The platform compares it with the environment. */
export const confirmationSchema = trimmedText(0, 40).default('');

/** The records of a project: requests as well as copies. */
export const listRequestsInputSchema = z.object({ teamName: teamNameSchema });
export type ListRequestsInput = z.input<typeof listRequestsInputSchema>;
