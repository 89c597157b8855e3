/*
 * Shows the error logs of a project's Cloud Run services, grouped by kind, for a chosen
 * environment and period. The monitor hook loads the data and keeps it fresh; the toolbar changes
 * what is asked for, and the findings show the groups, a setup guide or a plain notice, depending
 * on the state of the reply. From a group, the user can go on to an investigation: the group is
 * turned into a report, offered to the incident store, and the incident page is opened.
 */
import clsx from 'clsx';
import { Activity, RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { normalizedProjectName } from '#shared/core/registry';
import {
  CLOUD_RUN_ERROR_HOURS,
  type CloudRunErrorGroup,
  type CloudRunErrorHours,
  type CloudRunErrorsView,
} from '#shared/incidents/cloudRunErrors';
import { QA_ENVIRONMENT_LABELS } from '#shared/voice/environments';
import { useBoardStore } from '../board';
import { Button, Loading, Notice, OutsideLink, Page, PageHeading, Segmented } from '../kit';
import { ErrorGroupCard } from './ErrorGroupCard';
import { ErrorSummary } from './ErrorSummary';
import { useErrorMonitor } from './errorMonitor';
import { buildIncidentReportFromCloudRunError } from './errorReport';
import { useIncidentStore } from './incidentStore';

/**
 * Keyed by the type of the periods, so a period added there without a label here does not compile.
 */
const WINDOW_LABELS: Readonly<Record<CloudRunErrorHours, string>> = {
  1: '1時間',
  6: '6時間',
  24: '24時間',
  72: '3日',
  168: '7日',
};

interface MonitorPageProps {
  teamName: string;
  onOpenIncident(): void;
}

interface Period {
  hours: CloudRunErrorHours;
  setHours(hours: CloudRunErrorHours): void;
}

/** What the project's services have logged as errors. Another project starts afresh, with the same period. */
export function MonitorPage(props: MonitorPageProps) {
  // The period is held above the keyed component. A new project name remounts what is below, which
  // drops the old view, error and chosen environment, while the period stays.
  const [hours, setHours] = useState<CloudRunErrorHours>(24);
  return <ProjectMonitor key={props.teamName} {...props} hours={hours} setHours={setHours} />;
}

/**
 * Empty when nothing is loaded or the reply names no environment, so it can be put straight into a
 * text.
 */
const labelOf = (view: CloudRunErrorsView | null) => (view?.environment ? QA_ENVIRONMENT_LABELS[view.environment] : '');

function ProjectMonitor({ teamName, onOpenIncident, hours, setHours }: MonitorPageProps & Period) {
  const monitor = useErrorMonitor(teamName, hours);
  const { view, loading, error } = monitor;

  function investigate(group: CloudRunErrorGroup) {
    // The label and environment come from the view, because the groups on screen belong to it. The
    // monitor's own environment may already be the one just pressed, whose errors are still
    // loading.
    const report = buildIncidentReportFromCloudRunError(group, labelOf(view));
    const isTaken = useIncidentStore
      .getState()
      .takeReport({ teamName, environment: view?.environment ?? null, report });
    // A refused report leaves a message on the board's store, and the incident page opens all the
    // same.
    if (!isTaken) useBoardStore.setState({ actionError: '別の障害に対応中です。終わってから調査してください' });
    onOpenIncident();
  }

  // A failed refresh does not clear the view, so an error can stand above the older findings. The
  // loading sign is for the first load only; later ones show in the spinning button.
  return (
    <Page>
      <PageHeading eyebrow="Monitoring" icon={<Activity />} title="監視">
        {normalizedProjectName(teamName)} の Cloud Run で記録された ERROR 以上のログ（5xx
        の応答を含む）を、同じ種類ごとにまとめて表示します。 画面を開いている間は5分ごとに更新します。
      </PageHeading>
      <Toolbar {...monitor} hours={hours} setHours={setHours} />
      {error !== null && <Notice tone="danger">{error}</Notice>}
      {!view && loading && <Loading />}
      {view && <Findings view={view} onInvestigate={investigate} />}
    </Page>
  );
}

function Toolbar(props: ReturnType<typeof useErrorMonitor> & Period) {
  // The segmented control deals in strings. The chosen period is therefore looked up among the
  // offered ones, '24' giving back 24, and a string that matches none keeps the current period.
  const { view, environment, hours, loading, chooseEnvironment, setHours, reload } = props;
  return (
    <div className="theme-panel flex flex-wrap items-center gap-x-4 gap-y-2 px-4 py-2.5">
      {view && view.environments.length > 0 && (
        <Segmented
          label="環境"
          value={environment ?? ''}
          onChange={(chosen) => chosen && chooseEnvironment(chosen)}
          options={view.environments.map(({ environment: id, connected }) => ({
            value: id,
            label: (
              <>
                <span
                  title={connected ? '接続済み' : '未接続'}
                  className={clsx('size-2 rounded-full', connected ? 'bg-success' : 'border border-mute')}
                />
                {QA_ENVIRONMENT_LABELS[id]}
              </>
            ),
          }))}
        />
      )}
      <Segmented
        label="期間"
        value={String(hours)}
        onChange={(chosen) => setHours(CLOUD_RUN_ERROR_HOURS.find((offered) => String(offered) === chosen) ?? hours)}
        options={CLOUD_RUN_ERROR_HOURS.map((offered) => ({ value: String(offered), label: WINDOW_LABELS[offered] }))}
      />
      <div className="ml-auto flex items-center gap-4">
        {view?.report && <OutsideLink href={view.report.consoleUrl}>Cloud Console</OutsideLink>}
        <Button
          size="small"
          aria-label="再読み込み"
          title="再読み込み"
          icon={<RefreshCw className={clsx('size-3.5', loading && 'animate-spin')} />}
          disabled={loading}
          onClick={reload}
        >
          {/* In the smallest window all of this still stands in one row. */}
          <span className="max-[1079px]:hidden">再読み込み</span>
        </Button>
      </div>
    </div>
  );
}

interface FindingsProps {
  view: CloudRunErrorsView;
  onInvestigate(group: CloudRunErrorGroup): void;
}

function Findings({ view, onInvestigate }: FindingsProps) {
  // One group is open at a time. It is remembered by key and not by position, so it stays open
  // when a refresh reorders the list.
  const [openKey, setOpenKey] = useState<string | null>(null);
  const { state, report } = view;
  if (state === 'unsupported') {
    return <Notice>このプロジェクト（環境）は Cloud Run の監視先として登録されていません。</Notice>;
  }
  // An unsupported project has had its own notice by now; what remains is a state that an
  // administrator can change.
  if (state !== 'ok') return <SetupGuide view={view} />;
  if (!report) return null;
  return (
    <>
      <ErrorSummary report={report} />
      {report.groups.length === 0 ? (
        <Notice tone="success">この期間にエラーはありません</Notice>
      ) : (
        <ul className="flex flex-col gap-2">
          {report.groups.map((group) => (
            <ErrorGroupCard
              key={group.key}
              group={group}
              open={group.key === openKey}
              onToggle={() => setOpenKey(group.key === openKey ? null : group.key)}
              onInvestigate={() => onInvestigate(group)}
            />
          ))}
        </ul>
      )}
    </>
  );
}

/** What an administrator has to do before the logs can be read. */
function SetupGuide({ view }: { view: CloudRunErrorsView }) {
  const { state, setup } = view;
  if (!setup) return null;
  // When access is forbidden, only the role is asked for. Any other state that gets here lists
  // both steps, the role and then the key.
  const isForbidden = state === 'forbidden';
  return (
    <Notice tone="warning">
      <p className="font-semibold">
        {labelOf(view)}環境の Cloud Logging {isForbidden ? 'を読む権限がありません。' : 'が未接続です。'}
      </p>
      <ol className="mt-1.5 list-decimal space-y-1 pl-5 whitespace-normal text-ink">
        <li>
          GCPプロジェクト <code className="font-mono">{setup.gcpProjectId}</code> のサービスアカウント{' '}
          <code className="font-mono">{setup.serviceAccountEmail}</code>{' '}
          に「ログ閲覧者（roles/logging.viewer）」を付与する
        </li>
        {!isForbidden && (
          <li>
            そのサービスアカウントの鍵（JSON）を Worker の secret <code className="font-mono">{setup.secretName}</code>{' '}
            に登録する （質問機能の実データ参照と同じ鍵です）
          </li>
        )}
      </ol>
    </Notice>
  );
}
