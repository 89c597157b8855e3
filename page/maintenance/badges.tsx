/*
 * Turns a request's status, an operation's kind and an environment into small badges. The colours
 * are chosen here, while the texts come from label tables kept elsewhere.
 */
import { DATA_MAINTENANCE_ENVIRONMENT_LABELS, type DataMaintenanceEnvironment } from '#shared/maintenance/environments';
import { OPERATION_LABELS, type OperationKind } from '#shared/maintenance/operations';
import type { RequestStatus } from '#shared/maintenance/requests';
import { Badge, type Tone } from '../kit';
import { REQUEST_STATUS_LABELS } from './maintenanceStore';

/**
 * Typed over every status, so a new one does not compile until it has a tone.
 */
const STATUS_BADGE: Readonly<Record<RequestStatus, Tone>> = {
  previewed: 'warning',
  applied: 'success',
  failed: 'danger',
  rolled_back: 'neutral',
};
export const StatusBadge = ({ status }: { status: RequestStatus }) => (
  <Badge tone={STATUS_BADGE[status]}>{REQUEST_STATUS_LABELS[status]}</Badge>
);

/**
 * Classes instead of tones; the trailing exclamation mark makes them important in Tailwind, so
 * they win over the colours of the badge itself.
 */
const OP_BADGE: Readonly<Record<OperationKind, string>> = {
  create: 'border-success/35! bg-success/10! text-success!',
  update: 'border-info/35! bg-info/10! text-info!',
  replace: 'border-violet/35! bg-violet/10! text-violet!',
  delete: 'border-danger/35! bg-danger/10! text-danger!',
};
export const OperationBadge = ({ op }: { op: OperationKind }) => (
  <Badge className={OP_BADGE[op]}>{OPERATION_LABELS[op]}</Badge>
);

interface EnvironmentBadgeProps {
  environment: DataMaintenanceEnvironment;
  /** With the key that people type to confirm. */
  withKey?: boolean;
}
/**
 * Only production stands out in the warning tone. With withKey the raw key follows the label, as
 * in " (production)".
 */
export const EnvironmentBadge = ({ environment, withKey }: EnvironmentBadgeProps) => (
  <Badge tone={environment === 'production' ? 'warning' : 'neutral'}>
    {DATA_MAINTENANCE_ENVIRONMENT_LABELS[environment]}
    {withKey && ` (${environment})`}
  </Badge>
);
