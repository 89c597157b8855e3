/*
 * Lets people pick the source and target environments and explains why an option cannot be taken.
 * Both fields offer the same environments from the schema, but each adds its own suffixes and
 * disabled rules. The choices are controlled by the caller: a change is reported through onSource
 * or onTarget and returns as new props. A notice below repeats the most important consequence of
 * the current target.
 */
import clsx from 'clsx';
import { ArrowRight } from 'lucide-react';
import { isTreeCopyBlockedTarget, TREE_COPY_PRODUCTION_MESSAGE } from '#shared/maintenance/copies';
import {
  DATA_MAINTENANCE_ENVIRONMENT_LABELS,
  type DataMaintenanceEnvironment,
  type DataMaintenanceTarget,
  dataMaintenanceEnvironmentSchema,
} from '#shared/maintenance/environments';
import { Field, Notice, Panel, Select } from '../kit';
import { Marked } from './Marked';
import { StepHeading } from './StepHeading';
import {
  isMaintenanceTargetConnected,
  isMaintenanceTargetProductionLocked,
  PRODUCTION_LOCKED_MESSAGE,
} from './targets';

/**
 * Null stands for no choice yet.
 */
type Environment = DataMaintenanceEnvironment | null;

interface CopyRouteProps {
  projectKey: string;
  targets: readonly DataMaintenanceTarget[];
  source: Environment;
  target: Environment;
  /** A whole tree is copied, which production never takes. */
  isTree: boolean;
  onSource(environment: Environment): void;
  onTarget(environment: Environment): void;
}

/** Where a copy comes from and where it goes. */
export function CopyRoute({ projectKey, targets, source, target, isTree, onSource, onTarget }: CopyRouteProps) {
  // Applied to the target alone, so an environment locked against writing can still be chosen as a
  // source.
  const isLocked = (environment: Environment) => isMaintenanceTargetProductionLocked(projectKey, environment, targets);
  // A missing key adds a hint but does not disable the option, on either side.
  const missingKey = (environment: Environment) =>
    isMaintenanceTargetConnected(projectKey, environment, targets) ? '' : '（鍵未登録）';
  // The restriction exists just for tree copies; the same environment may be open to a copy of
  // single collections.
  const isBlocked = (environment: DataMaintenanceEnvironment) => isTree && isTreeCopyBlockedTarget(environment);

  // Gives one reason at most, the strongest first: blocked for trees, then locked, then a missing
  // key. The note that this environment is already the source is added after it. The notice below
  // the fields follows the same order, with the general production warning last, so a locked
  // production target is not also announced as writable.
  function targetSuffix(environment: DataMaintenanceEnvironment): string {
    if (isBlocked(environment)) return '（丸ごとコピーでは選べません）';
    return isLocked(environment) ? '（本番運用中のため禁止）' : missingKey(environment);
  }

  return (
    <Panel
      aria-label="コピーの経路"
      title={
        <StepHeading
          number="01"
          title="コピー元とコピー先"
          description="同じプロジェクトの、どの環境からどこへコピーするかを選びます。"
        />
      }
    >
      <div className="grid grid-cols-[1fr_auto_1fr] items-end gap-3">
        <EnvironmentField
          label="コピー元"
          mark="読み取り"
          name="コピー元の環境"
          value={source}
          onChange={onSource}
          options={dataMaintenanceEnvironmentSchema.options.map((environment) => ({
            environment,
            suffix: missingKey(environment) + (environment === target ? '（コピー先）' : ''),
            disabled: environment === target,
          }))}
        />
        <ArrowRight aria-label="から" className="mb-2 size-4 text-accent" />
        <EnvironmentField
          label="コピー先"
          mark="変更される環境"
          name="コピー先の環境"
          isWritten
          value={target}
          onChange={onTarget}
          options={dataMaintenanceEnvironmentSchema.options.map((environment) => ({
            environment,
            suffix: targetSuffix(environment) + (environment === source ? '（コピー元）' : ''),
            disabled: environment === source || isLocked(environment) || isBlocked(environment),
          }))}
        />
      </div>
      {target !== null && isBlocked(target) ? (
        <Notice tone="danger" className="mt-3">
          {TREE_COPY_PRODUCTION_MESSAGE}。
        </Notice>
      ) : isLocked(target) ? (
        <Notice tone="danger" className="mt-3">
          {PRODUCTION_LOCKED_MESSAGE}。コピー先には開発・テスト・ステージングを選んでください。
        </Notice>
      ) : (
        target === 'production' && (
          <Notice tone="warning" className="mt-3">
            コピー先は本番環境です。プレビューで差分を確認し、適用操作を行うと本番データが変更されます。
          </Notice>
        )
      )}
    </Panel>
  );
}

/**
 * Shared by both sides. The field knows nothing of the rules; the suffixes and disabled flags
 * arrive ready made.
 */
interface EnvironmentFieldProps {
  label: string;
  mark: string;
  /** For assistive technology. */
  name: string;
  /**
   * A value can be selected although its option is disabled, for instance when the scope changes
   * later, which is why the notices look at the target and not at the options.
   */
  value: Environment;
  /** What is chosen here will be changed. */
  isWritten?: boolean;
  /**
   * The suffix is printed directly after the environment's label, so it has to bring its own
   * brackets.
   */
  options: readonly { environment: DataMaintenanceEnvironment; suffix: string; disabled: boolean }[];
  onChange(environment: Environment): void;
}

/**
 * The select works with strings, so null is translated both ways. A value that the schema does not
 * accept, such as that of the first option, yields no data and is reported as null. The warning
 * colour needs both a written field and production; reading from production stays plain.
 */
const EnvironmentField = ({ label, mark, name, value, isWritten, options, onChange }: EnvironmentFieldProps) => (
  <Field label={<Marked mark={mark}>{label}</Marked>}>
    <Select
      aria-label={name}
      value={value ?? ''}
      onChange={(event) => onChange(dataMaintenanceEnvironmentSchema.safeParse(event.target.value).data ?? null)}
      className={clsx(isWritten && value === 'production' && 'border-warning! text-warning!')}
    >
      <option value="">環境を選択</option>
      {options.map(({ environment, suffix, disabled }) => (
        <option key={environment} value={environment} disabled={disabled}>
          {DATA_MAINTENANCE_ENVIRONMENT_LABELS[environment]}
          {suffix}
        </option>
      ))}
    </Select>
  </Field>
);
