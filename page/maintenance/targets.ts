import type { DataMaintenanceEnvironment, DataMaintenanceTarget } from '#shared/maintenance/environments';

/** What the platform lets the console do with the data of a project's environment. */

export const PRODUCTION_LOCKED_MESSAGE = '本番環境のデータは tavin-dev-ops からは変更できません';

type TargetTest = (
  projectKey: string | null,
  environment: DataMaintenanceEnvironment | null,
  targets: readonly DataMaintenanceTarget[],
) => boolean;

const someTarget =
  (flag: 'connected' | 'productionLocked'): TargetTest =>
  (projectKey, environment, targets) =>
    targets.some((target) => target.projectKey === projectKey && target.environment === environment && target[flag]);

/** Its data can be read. */
export const isMaintenanceTargetConnected = someTarget('connected');
/** Its customers work with it, and nobody changes it from here. */
export const isMaintenanceTargetProductionLocked = someTarget('productionLocked');
export const isMaintenanceTargetWritable: TargetTest = (...target) =>
  isMaintenanceTargetConnected(...target) && !isMaintenanceTargetProductionLocked(...target);

/** What people type before data is written: the environment's key. */
export const confirmationTextFor = (environment: DataMaintenanceEnvironment): string => environment;
