/*
 * Lets the user choose the project and, where asked for, the environment to work on, and tells
 * what access there is to it. The choice belongs to the parent and is reported through onChange,
 * while the list of targets comes from the maintenance store and is loaded from here if it isn't
 * there yet. From both, accessTo works out one of three levels, which then drives the option
 * texts, the badge and the status line alike.
 */
import clsx from 'clsx';
import { Database, ShieldAlert, ShieldCheck } from 'lucide-react';
import { useEffect, useId } from 'react';
import { cloudflareQaProjectKeyFor } from '#shared/core/registry';
import type { AppSettings } from '#shared/core/settings';
import {
  DATA_MAINTENANCE_ENVIRONMENT_LABELS,
  type DataMaintenanceEnvironment,
  dataMaintenanceEnvironmentSchema,
} from '#shared/maintenance/environments';
import { Badge, Select, type Tone } from '../kit';
import { projectOptionsFor, useTeams } from '../voice';
import { useDataMaintenanceStore } from './maintenanceStore';
import {
  isMaintenanceTargetConnected,
  isMaintenanceTargetProductionLocked,
  PRODUCTION_LOCKED_MESSAGE,
} from './targets';

interface MaintenanceTargetSelectorProps {
  settings: Pick<AppSettings, 'teamName'>;
  teamName: string;
  /**
   * Null while none is chosen. Picking the empty option leads back here: its value fails the
   * schema's safeParse, the missing data becomes null, and onChange reports that.
   */
  environment: DataMaintenanceEnvironment | null;
  disabled: boolean;
  /** False: only the project is chosen here. */
  showEnvironment?: boolean;
  /** Another project starts without an environment. */
  onChange(teamName: string, environment: DataMaintenanceEnvironment | null): void;
}

/**
 * How far an environment can be written to: 'locked' is barred because production is in use,
 * 'connected' can be written to, and 'none' has no key registered.
 */
type Access = 'locked' | 'connected' | 'none';

/**
 * Added to the label of each environment, so that its access can be read before it is chosen.
 * Options with 'locked' are disabled as well, while those with 'none' can still be picked and are
 * explained in the status line.
 */
const OPTION_SUFFIXES: Readonly<Record<Access, string>> = {
  locked: '（本番運用中のため禁止）',
  connected: '（書き込み可）',
  none: '（鍵未登録）',
};

/** Whose data is changed, and whether it may be. */
export function MaintenanceTargetSelector(props: MaintenanceTargetSelectorProps) {
  // showEnvironment is true unless the caller says otherwise. With false, the status line is left
  // out too, except when loading the targets failed.
  const { settings, teamName, environment, disabled, showEnvironment = true, onChange } = props;
  const targets = useDataMaintenanceStore((store) => store.targets);
  const targetsLoaded = useDataMaintenanceStore((store) => store.targetsLoaded);
  const targetsError = useDataMaintenanceStore((store) => store.targetsError);
  const { loadTargets } = useDataMaintenanceStore.getState();
  useEffect(() => {
    // Skipped when the store already has the targets, for instance after coming back to the page.
    // The effect depends on targetsLoaded, so a failed load that leaves the flag false isn't
    // repeated in a loop.
    if (!targetsLoaded) loadTargets();
  }, [targetsLoaded, loadTargets]);
  const teams = useTeams();
  const statusId = useId();

  const projectKey = cloudflareQaProjectKeyFor(teamName);
  // Works for the chosen environment and for each option of the list, always within the current
  // project. The lock is tested first and wins: an environment that is both locked and connected
  // is 'locked'.
  function accessTo(candidate: DataMaintenanceEnvironment | null): Access {
    if (isMaintenanceTargetProductionLocked(projectKey, candidate, targets)) return 'locked';
    return isMaintenanceTargetConnected(projectKey, candidate, targets) ? 'connected' : 'none';
  }
  const access = accessTo(environment);
  // Turns the select, the icon and the status line to the warning look, whatever the access is.
  const isProduction = environment === 'production';
  const StatusIcon = isProduction ? ShieldAlert : ShieldCheck;

  return (
    <section aria-label="データ保守の対象" className="theme-panel px-4 py-3">
      <div className="flex flex-wrap items-center gap-x-5 gap-y-2">
        <h2 className="flex items-center gap-2 text-sm">
          <Database aria-hidden className="size-4 text-accent" />
          対象プロジェクト
        </h2>
        <Select
          aria-label="データ保守の対象プロジェクト"
          aria-describedby={statusId}
          disabled={disabled}
          value={teamName}
          onChange={(event) => onChange(event.target.value, null)}
          className="max-w-60 flex-1 basis-40"
        >
          {projectOptionsFor(teamName, { ...settings, teamRepos: {} }, teams).map(({ name, label }) => {
            // Projects without a key stay in the list, marked as （対象外）, but can't be chosen.
            const isMaintained = cloudflareQaProjectKeyFor(name) !== null;
            return (
              <option key={name} value={name} disabled={!isMaintained}>
                {isMaintained ? label : `${label}（対象外）`}
              </option>
            );
          })}
        </Select>
        {showEnvironment && (
          <>
            <span aria-hidden className="-mr-2 text-xs font-semibold text-mute">
              変更する環境
            </span>
            <Select
              aria-label="データ保守の対象環境"
              aria-describedby={statusId}
              disabled={disabled}
              value={environment ?? ''}
              onChange={(event) =>
                onChange(teamName, dataMaintenanceEnvironmentSchema.safeParse(event.target.value).data ?? null)
              }
              className={clsx('max-w-60 flex-1 basis-40', isProduction && 'border-warning! text-warning!')}
            >
              <option value="">環境を選択</option>
              {dataMaintenanceEnvironmentSchema.options.map((option) => (
                <option key={option} value={option} disabled={accessTo(option) === 'locked'}>
                  {DATA_MAINTENANCE_ENVIRONMENT_LABELS[option]}
                  {OPTION_SUFFIXES[accessTo(option)]}
                </option>
              ))}
            </Select>
            {environment !== null && <AccessBadge access={access} isProduction={isProduction} />}
          </>
        )}
      </div>
      {(showEnvironment || targetsError !== null) && (
        <p
          id={statusId}
          className={clsx('mt-2 flex items-start gap-1.5 text-xs', isProduction ? 'text-warning' : 'text-mute')}
        >
          <StatusIcon aria-hidden className="mt-px size-3.5 shrink-0" />
          {targetsError === null ? statusText(environment, access) : `接続状況を確認できません: ${targetsError}`}
        </p>
      )}
    </section>
  );
}

/**
 * Names the access in a few words, and is shown only once an environment is chosen. Production
 * matters in the last case alone: 'connected' gives a warning there and a success elsewhere, while
 * 'locked' and 'none' look the same for each environment.
 */
function AccessBadge({ access, isProduction }: { access: Access; isProduction: boolean }) {
  const [tone, text]: [Tone, string] =
    access === 'locked'
      ? ['danger', '本番のデータ保守 禁止']
      : access === 'none'
        ? ['neutral', '書き込み鍵 未登録']
        : isProduction
          ? ['warning', '本番に書き込み可能']
          : ['success', '書き込み可能'];
  return <Badge tone={tone}>{text}</Badge>;
}

/**
 * Picks the sentence under the selects, and is used only when the targets have no error. The order
 * of the checks matters: without an environment the access says nothing useful, so that case
 * returns first, and the last return can rely on the access being 'connected'.
 */
function statusText(environment: DataMaintenanceEnvironment | null, access: Access): string {
  if (environment === null) {
    return '環境を選ぶと、その環境専用の書き込みサービスアカウント(Cloudflare側で保管)で操作します。';
  }
  if (access === 'locked') {
    return `${PRODUCTION_LOCKED_MESSAGE}。修正が必要な場合は、開発・テスト環境で手順を確かめたうえで運用担当に依頼してください。`;
  }
  if (access === 'none') {
    return 'この環境の書き込み鍵は未登録です。基盤側でサービスアカウントの鍵を登録すると使えます。';
  }
  // Production has a text of its own because applying a change there asks for the word
  // "production" to be typed.
  return environment === 'production'
    ? '本番データを直接変更します。プレビューを確認し、適用時に「production」の入力が必要です。'
    : '変更前にプレビューで差分を確認し、適用後もスナップショットから取り消せます。';
}
