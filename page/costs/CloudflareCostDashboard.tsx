/*
 * Shows a stored snapshot of Cloudflare costs: totals, estimated shares of the container projects,
 * amounts by product, a daily chart and the monthly plans. Without a snapshot it stops at an empty
 * page with a link to the provider's dashboard. The amounts arrive finished in the snapshot; the
 * code here only formats them and finds the largest of a list, against which that list's bars are
 * drawn. ContainerProjects does the same for the projects with a scale of its own.
 */
import { ChartColumn, Cloud, Gauge, Layers, ReceiptText, Wallet } from 'lucide-react';
import type { CloudflareCostDetail } from '#shared/costs/costSnapshot';
import { ownEntry } from '#shared/lib/lookup';
import { site } from '#shared/site';
import { Card, Notice } from '../kit';
import { formatLocalDateTime } from '../shell';
import { formatCostDollars, formatCount } from './amounts';
import { DailyCostBarChart } from './DailyCostBarChart';
import {
  CostBar,
  DashboardHeading,
  EmptyDashboard,
  ExternalDashboardLink,
  MetricCard,
  MetricRow,
  RatioRow,
  SectionCard,
} from './parts';

/**
 * Display names by project key. A project missing here still appears, under its key, so an entry
 * is needed only where the name should differ.
 */
const cloudflareProjectLabels: Readonly<Record<string, string>> = {
  fendral: 'FENDRAL',
  pelorin: 'PELORIN',
  qtm: 'QTM',
  morva: 'モルヴァ',
  'tavin-hr': 'TavinHR',
  unclassified: '未分類',
};
/**
 * For example, 'tavin-hr' gives TavinHR, while a key without an entry, such as 'demo', comes back
 * as 'demo'.
 */
const cloudflareProjectLabel = (projectKey: string): string =>
  ownEntry(cloudflareProjectLabels, projectKey) ?? projectKey;

/** A page of the account, or the front page without one. */
const cloudflareDashboardUrl = (accountId: string | null, path = ''): string =>
  `${new URL(site.CLOUDFLARE_DASHBOARD_URL).origin}/${accountId ? `${accountId}/` : ''}${path}`;

/**
 * Shared by the empty and the filled page, which each add their own description and links. The
 * const assertion keeps the tone a literal type; without it the property would widen to string.
 */
const heading = {
  eyebrow: 'EDGE COST',
  title: 'Cloudflare',
  icon: <Cloud className="size-5" aria-hidden />,
  tone: 'cloudflare' as const,
};

interface CloudflareCostDashboardProps {
  /**
   * Null when there is no snapshot to show.
   */
  detail: CloudflareCostDetail | null;
  /**
   * May come together with a detail. It then stands as a notice above the figures and does not
   * replace them; without a detail it goes to the empty page.
   */
  error: string | null;
}

export function CloudflareCostDashboard({ detail, error }: CloudflareCostDashboardProps) {
  // Has to come before the fields of the detail are read. No account is known here, so the link is
  // built with null and leads to the dashboard's front page.
  if (!detail) {
    return (
      <>
        <DashboardHeading
          {...heading}
          description="D1に保存された請求スナップショット"
          actions={
            <ExternalDashboardLink
              primary
              href={cloudflareDashboardUrl(null)}
              label="Cloudflareダッシュボード"
              title="Cloudflareのダッシュボードを開く"
            />
          }
        />
        <EmptyDashboard message="Cloudflareの費用データがありません" error={error} />
      </>
    );
  }
  // The account id becomes the first part of the link's path: id 'abc' with 'billing' gives the
  // configured origin followed by /abc/billing. Any path in the configured address is dropped,
  // since only its origin is used.
  const { accountId, accountName, byProduct, subscriptions, containerProjects, dailyUsage } = detail;
  // Common scale of the product bars: amounts of 12, 3 and 1 give 12. The extra 0 covers an empty
  // list, for which Math.max would otherwise return -Infinity.
  const mostOfProducts = Math.max(...byProduct.map(({ dollars }) => dollars), 0);
  // Total, usage and plan amounts are shown as the snapshot holds them and are not added up from
  // the lists, so a change to a list does not move the cards; only the counts follow the lists. An
  // empty daily list gets a sentence in place of the chart, and the plans section disappears when
  // there are no plans.
  return (
    <>
      <DashboardHeading
        {...heading}
        description={`${accountName}・D1保存 ${formatLocalDateTime(detail.capturedAt)}`}
        actions={
          <>
            <ExternalDashboardLink
              href={cloudflareDashboardUrl(accountId, 'billing')}
              label="請求"
              title={`Cloudflareの請求ページを開く(${accountName})`}
            />
            <ExternalDashboardLink
              primary
              href={cloudflareDashboardUrl(accountId, 'workers-and-pages')}
              label="Cloudflareダッシュボード"
              title={`CloudflareのWorkers & Pagesを開く(${accountName})`}
            />
          </>
        }
      />
      {error !== null && <Notice tone="danger">{error}</Notice>}
      <MetricRow>
        <MetricCard
          tone="cloudflare"
          icon={<ReceiptText className="size-4" aria-hidden />}
          label="当月合計"
          value={formatCostDollars(detail.totalDollars)}
          note="従量課金と有効な月額プラン"
        />
        <MetricCard
          tone="cloudflare"
          icon={<Gauge className="size-4" aria-hidden />}
          label="従量課金"
          value={formatCostDollars(detail.usageDollars)}
          note={`${byProduct.length}プロダクトの請求実額`}
        />
        <MetricCard
          tone="cloudflare"
          icon={<Wallet className="size-4" aria-hidden />}
          label="月額プラン"
          value={formatCostDollars(detail.subscriptionDollars)}
          note={`${subscriptions.length}件を月額換算`}
        />
        <MetricCard
          tone="cloudflare"
          icon={<Layers className="size-4" aria-hidden />}
          label="プロジェクト"
          value={String(containerProjects.length)}
          note="Containers費用の推計割り当て"
        />
      </MetricRow>
      <div className="grid items-start gap-4 min-[1000px]:grid-cols-[minmax(0,2fr)_minmax(0,1fr)]">
        <ContainerProjects detail={detail} />
        <SectionCard title="プロダクト別" description="請求期間内の従量課金実額">
          {byProduct.map(({ product, dollars }) => (
            <RatioRow key={product} label={product} dollars={dollars} maxDollars={mostOfProducts} tone="cloudflare" />
          ))}
        </SectionCard>
      </div>
      <SectionCard
        title="日次推移"
        description="Containersの請求実額を日付別の使用量比率で按分しています"
        aside={<ChartColumn className="size-4" aria-hidden />}
      >
        {dailyUsage.length > 0 ? (
          <DailyCostBarChart bars={dailyUsage} />
        ) : (
          <p className="text-sm text-mute">日次データはまだありません</p>
        )}
      </SectionCard>
      {subscriptions.length > 0 && (
        <SectionCard title="有効なプラン" description="月末予想へ満額で加算する月額固定費">
          <ul className="divide-y divide-line">
            {subscriptions.map(({ name, dollars }) => (
              <li key={name} className="flex justify-between gap-4 py-2 text-sm">
                <span className="min-w-0 wrap-anywhere">{name}</span>
                <span className="font-semibold tabular-nums">{formatCostDollars(dollars)}/月</span>
              </li>
            ))}
          </ul>
        </SectionCard>
      )}
    </>
  );
}

/**
 * Lists the container projects with their estimated share of the bill. The error is printed below
 * the list and does not replace it, so projects that did arrive stay visible beside the message.
 */
function ContainerProjects({ detail: { containerProjects, containerProjectError } }: { detail: CloudflareCostDetail }) {
  // Separate from the product scale, so bar lengths compare only within this list: with projects
  // at 8 and 2, both are measured against 8. The 0 again covers an empty list.
  const most = Math.max(...containerProjects.map(({ dollars }) => dollars), 0);
  return (
    <SectionCard
      title="プロジェクト別"
      description="Containers請求実額をCPU・メモリ・ディスク・通信量の比率で按分した推計"
      aside={`${containerProjects.length}件`}
    >
      {containerProjects.length === 0 && <p className="text-sm text-mute">プロジェクト別データはまだありません</p>}
      <ul className="grid gap-3 sm:grid-cols-2">
        {containerProjects.map((project) => {
          // Used for both the heading and the bar's label. The raw key is printed under the
          // heading as well, so a project without a display name shows its key twice.
          const label = cloudflareProjectLabel(project.projectKey);
          // The project key is also the React key and must be unique in the snapshot. The usage
          // figures under the bar are there to read beside the amount, which is not computed from
          // them here. Traffic is rounded to two decimals, so 0.004 GB reads as 0.00.
          return (
            <li key={project.projectKey}>
              <Card className="flex flex-col gap-2">
                <div className="flex items-start gap-3">
                  <p className="min-w-0 flex-1 text-sm font-semibold wrap-anywhere">
                    {label}
                    <span className="block font-mono text-xs font-normal text-mute">{project.projectKey}</span>
                  </p>
                  <span className="font-semibold tabular-nums">{formatCostDollars(project.dollars)}</span>
                </div>
                <CostBar label={label} dollars={project.dollars} maxDollars={most} tone="cloudflare" />
                <ul className="grid grid-cols-2 gap-x-3 text-xs text-mute tabular-nums">
                  <li>CPU {formatCount(project.cpuTimeSeconds)}秒</li>
                  <li>メモリ {formatCount(project.memoryGibSeconds)} GiB秒</li>
                  <li>ディスク {formatCount(project.diskGbSeconds)} GB秒</li>
                  <li>通信 {project.egressGb.toFixed(2)} GB</li>
                </ul>
              </Card>
            </li>
          );
        })}
      </ul>
      {containerProjectError !== null && <p className="mt-3 text-xs text-danger">{containerProjectError}</p>}
    </SectionCard>
  );
}
