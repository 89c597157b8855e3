/*
 * Shows one Google Cloud project: its name and environment, the estimated cost of the month, an
 * error if there is one, and the usage behind the estimate. The total comes ready with the
 * project, while `Usage` works out the amounts per service from the raw usage.
 */
import { Box } from 'lucide-react';
import { estimateGcpDollars, type GcpProjectCost, type GcpServiceUsage } from '#shared/costs/gcpCosts';
import { Badge, Card } from '../kit';
import { formatCostDollars, formatCount } from './amounts';
import { gcpEnvLabel } from './gcpProjects';
import { IconTile, RatioRow } from './parts';

/** What one Google Cloud project has used this month, and what that is worth. */
export function GcpProjectCard({ cost: { projectId, error, usage, estimatedDollars } }: { cost: GcpProjectCost }) {
  // Can be empty, and then there is no badge. Production gets the danger tone so that it stands
  // out from the other environments.
  const environment = gcpEnvLabel(projectId);
  // Amount, error and usage are checked one by one, so a project with an error still shows
  // whatever else is known. An estimate of 0 is shown, only null is left out.
  return (
    <Card className="flex h-full flex-col gap-3">
      <header className="flex items-start gap-3">
        <IconTile tone="google">
          <Box className="size-4" aria-hidden />
        </IconTile>
        <div className="min-w-0 flex-1">
          <h3 className="flex items-center gap-2 text-sm">
            <span className="truncate" title={projectId}>
              {projectId}
            </span>
            {environment && <Badge tone={environment === '本番' ? 'danger' : 'accent'}>{environment}</Badge>}
          </h3>
          <p className="text-xs text-mute">使用量×公開単価の推計(無料枠控除なし)</p>
        </div>
        {estimatedDollars !== null && (
          <span className="text-base font-bold tabular-nums">約{formatCostDollars(estimatedDollars)}</span>
        )}
      </header>
      {error !== null && <p className="rounded-lg bg-danger/8 px-3 py-2 text-xs wrap-anywhere text-danger">{error}</p>}
      {usage && <Usage usage={usage} />}
    </Card>
  );
}

function Usage({ usage }: { usage: GcpServiceUsage }) {
  const { firestoreDollars, runDollars, vmDollars, artifactDollars } = estimateGcpDollars(usage);
  // The scale belongs to this card alone. With 1, 4, 2 and 0.5 dollars Cloud Run sets it at 4, so
  // equal bars on two cards can mean different amounts.
  const most = Math.max(firestoreDollars, runDollars, vmDollars, artifactDollars);
  // Core hours appear only when there are some, whereas the stored size is always given. The
  // labels serve as keys and must differ.
  const rows = [
    { label: 'Firestore(読み書き)', dollars: firestoreDollars },
    { label: 'Cloud Run', dollars: runDollars },
    {
      label: 'VM(Compute Engine)',
      dollars: vmDollars,
      detail: usage.vmCoreHours > 0 ? `${formatCount(usage.vmCoreHours)}コア時間` : null,
    },
    {
      label: 'Artifact Registry(保存)',
      dollars: artifactDollars,
      detail: `${usage.artifactStorageGib.toFixed(1)} GiB`,
    },
  ];
  // These are plain counts, not dollars, and they are listed even at 0.
  const operations = [
    { label: '読み取り', count: usage.firestoreReads },
    { label: '書き込み', count: usage.firestoreWrites },
    { label: '削除', count: usage.firestoreDeletes },
  ];
  return (
    <>
      <div>
        {rows.map((row) => (
          <RatioRow key={row.label} {...row} maxDollars={most} tone="google" />
        ))}
      </div>
      <div className="border-t border-line pt-3 text-xs">
        <p className="mb-1.5 text-mute">Firestoreの当月使用量</p>
        <dl className="grid grid-cols-3 gap-2">
          {operations.map(({ label, count }) => (
            <div key={label} className="min-w-0 rounded-lg bg-hover px-2 py-1.5">
              <dt className="text-mute">{label}</dt>
              <dd className="font-semibold wrap-anywhere tabular-nums">{formatCount(count)}回</dd>
            </div>
          ))}
        </dl>
        <p className="mt-2 text-mute tabular-nums">
          Cloud Run: vCPU {formatCount(usage.runCpuSeconds)}秒 / リクエスト {formatCount(usage.runRequests)}回
        </p>
      </div>
    </>
  );
}
