/*
 * Lets people pick the project and the environment that a question refers to, and tells whether
 * real data is connected for that pair. The choice is held by the caller: both values come in as
 * props and go out together through onChange. The project list is fetched on mount, the
 * connectable targets come from a shared store, and both fall back to what the settings and the
 * registry know. Connection state is derived from project key, environment and targets on each
 * render, and drives badge, option labels and status text.
 */
import clsx from 'clsx';
import { Database, ShieldCheck } from 'lucide-react';
import { type ReactNode, useEffect, useId, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { TeamInfo } from '#shared/board/board';
import { cloudflareQaProjectKeyFor, qaRepoFor } from '#shared/core/registry';
import type { AppSettings } from '#shared/core/settings';
import {
  isQaProductionEnvironment,
  isQaRealDataConnected,
  type QaEnvironment,
  qaEnvironmentLabel,
  qaEnvironmentSchema,
} from '#shared/voice/environments';
import { Badge, Select } from '../kit';
import { projectOptionsFor, qaEnvironmentOptionsFor, useQaDataTargetsStore } from './dataTargets';

interface QaTargetSelectorProps {
  settings: AppSettings;
  teamName: string;
  /** Null: the question is answered from code and pictures alone. */
  environment: QaEnvironment | null;
  disabled: boolean;
  /**
   * Gets both values on each change. Picking another project passes null for the environment,
   * because some environments belong to certain projects and the old one might not exist there.
   */
  onChange(teamName: string, environment: QaEnvironment | null): void;
  className?: string;
}

/** The ticket server's projects; none while nobody knows them. */
export function useTeams(): readonly TeamInfo[] {
  // Stays empty while the request runs, when the reply is not ok and when the call fails. The
  // selector remains usable, since projectOptionsFor adds the chosen project and those from
  // settings and registry.
  const [teams, setTeams] = useState<readonly TeamInfo[]>([]);
  useEffect(() => {
    // Guards against a reply that arrives after unmounting. The request itself is not cancelled,
    // its result is just dropped.
    let isShown = true;
    quillmark.listTeams().then(
      (reply) => isShown && reply.ok && setTeams(reply.teams),
      () => {},
    );
    return () => {
      isShown = false;
    };
  }, []);
  return teams;
}

/** The project that a question is about, and whose real data it may look at. */
export function QaTargetSelector(props: QaTargetSelectorProps) {
  const { settings, teamName, environment, disabled, onChange, className } = props;
  const teams = useTeams();
  const { targets, loaded, load } = useQaDataTargetsStore();
  useEffect(() => {
    // The store sets loaded after a failed read as well, so a failure does not make this effect
    // ask again and again. Once one selector has loaded the targets, those mounted later reuse
    // them.
    if (!loaded) load();
  }, [loaded, load]);
  // Ties both selects to the status text below, so screen readers announce the connection state
  // along with the control.
  const statusId = useId();

  const projectKey = cloudflareQaProjectKeyFor(teamName);
  // Takes the environment as an argument because it serves twice: for the current choice, and for
  // each option that may carry the "実データ接続あり" suffix.
  const isConnected = (candidate: QaEnvironment | null) => isQaRealDataConnected(projectKey, candidate, targets);
  const connected = isConnected(environment);
  const isProduction = isQaProductionEnvironment(environment);

  function chooseEnvironment(value: string) {
    // A select yields plain strings, so the value is checked against the schema; data is undefined
    // when it does not fit.
    const chosen = qaEnvironmentSchema.safeParse(value).data;
    // The empty string is the code-only option and becomes null. "dev" is passed on as "dev",
    // while a value that is neither empty nor in the schema changes nothing.
    if (chosen || value === '') onChange(teamName, chosen ?? null);
  }

  return (
    <section aria-label="質問の参照先" className={clsx('@container flex flex-col gap-2', className)}>
      <div className="flex items-center gap-2">
        <Database aria-hidden className="size-3.5 text-accent" />
        <span className="flex-1 text-xs font-semibold">データ参照先</span>
        <Badge tone={connected ? 'success' : 'neutral'}>{connected ? '読み取り専用で接続' : '実データ未接続'}</Badge>
      </div>
      <div className="grid gap-2 @md:grid-cols-2 @md:gap-4">
        <Choice label="プロジェクト">
          <Select
            aria-label="質問対象のプロジェクト"
            aria-describedby={statusId}
            disabled={disabled}
            value={teamName}
            onChange={(event) => onChange(event.target.value, null)}
          >
            {projectOptionsFor(teamName, settings, teams).map(({ name, label }) => {
              // A project without a repository cannot be asked about. It stays on the list,
              // disabled and marked, so that people see why they cannot pick it.
              const isAnswerable = qaRepoFor(settings, name) !== null;
              return (
                <option key={name} value={name} disabled={!isAnswerable}>
                  {isAnswerable ? label : `${label}（参照先未設定）`}
                </option>
              );
            })}
          </Select>
        </Choice>
        <Choice label="環境">
          <Select
            aria-label="実データの参照環境"
            aria-describedby={statusId}
            disabled={disabled}
            value={environment ?? ''}
            onChange={(event) => chooseEnvironment(event.target.value)}
            className={clsx(isProduction && 'border-warning! text-warning!')}
          >
            <option value="">コードのみ（実データなし）</option>
            {qaEnvironmentOptionsFor(projectKey, targets, environment).map((option) => (
              <option key={option} value={option}>
                {qaEnvironmentLabel(option)}
                {isConnected(option) && '（実データ接続あり）'}
              </option>
            ))}
          </Select>
        </Choice>
      </div>
      <div id={statusId} className="text-xs text-mute">
        <p className="flex items-start gap-1.5">
          <ShieldCheck aria-hidden className="mt-0.5 size-3 shrink-0" />
          {statusText(environment, connected)}
        </p>
        {isProduction && <p className="pl-4.5 text-warning">選択だけでは本番データへの接続や更新は行いません。</p>}
      </div>
    </section>
  );
}

const Choice = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="flex min-w-0 items-center gap-2">
    <span aria-hidden className="shrink-0 text-xs font-semibold text-mute">
      {label}
    </span>
    {children}
  </div>
);

/**
 * The order of the checks counts: the last sentence is meant for an environment that was chosen
 * but has no connection, so the connected case and the code-only case must be gone by then.
 */
function statusText(environment: QaEnvironment | null, connected: boolean): string {
  if (connected) return '資格情報はCloudflareで安全に共有され、必要最小限の実データだけを読み取り専用で参照します。';
  if (environment === null) return '実データには接続せず、コード・画像だけを参照して回答します。';
  return 'このプロジェクト・環境の実データ接続は未完了です。現在はコード・画像のみで回答します。';
}
