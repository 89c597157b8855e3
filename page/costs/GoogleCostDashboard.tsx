/*
 * Shows the month's estimated Google Cloud costs, first as metric cards, then by product and by
 * project. The projects are grouped into products once per render; the total and the product cards
 * come from those groups, while the largest project and the project cards come from the ungrouped
 * list. Nothing is fetched or stored here.
 */
import { Boxes, Layers, ReceiptText, TrendingUp } from 'lucide-react';
import type { GcpProjectCost } from '#shared/costs/gcpCosts';
import { Card, Chip } from '../kit';
import { formatCostDollars } from './amounts';
import { GcpProjectCard } from './GcpProjectCard';
import { groupGcpProjects } from './gcpProjects';
import { DashboardHeading, EmptyDashboard, MetricCard, MetricRow, SectionCard } from './parts';

/** Of equal ones the first. */
const largestOf = (projects: readonly GcpProjectCost[]): GcpProjectCost | undefined =>
  projects
    .filter(({ estimatedDollars }) => estimatedDollars !== null)
    .toSorted((a, b) => (b.estimatedDollars ?? 0) - (a.estimatedDollars ?? 0))[0];

export function GoogleCostDashboard({ projects }: { projects: readonly GcpProjectCost[] }) {
  // One product may hold several projects, its environments. The product count can therefore be
  // lower than the project count next to it.
  const products = groupGcpProjects(projects);
  // A project without an estimate adds nothing to its group: estimates of 1, 2 and null make a
  // total of 3. The sum can thus be too low while some projects could not be read.
  const totalDollars = products.reduce((sum, product) => sum + product.totalDollars, 0);
  // Projects without an estimate are dropped before sorting, so an unread one is not presented as
  // the largest at zero dollars. If none has an estimate this is undefined and the card shows
  // dashes. The sort works on a copy, which leaves the order of the project cards below untouched.
  const largest = largestOf(projects);
  // The metric cards stay even when the list is empty, with zeros and dashes; only the two
  // sections below give way to the message about missing projects.
  return (
    <>
      <DashboardHeading
        eyebrow="CLOUD COST"
        title="Google Cloud"
        description="Cloud Monitoringの使用量に公開単価を掛けた月次推計"
        icon={<Boxes className="size-5" aria-hidden />}
        tone="google"
      />
      <MetricRow>
        <MetricCard
          tone="google"
          icon={<ReceiptText className="size-4" aria-hidden />}
          label="当月推計"
          value={`約${formatCostDollars(totalDollars)}`}
          note="無料枠・割引を含まない公開単価"
        />
        <MetricCard
          tone="google"
          icon={<Layers className="size-4" aria-hidden />}
          label="プロダクト"
          value={String(products.length)}
          note="PELORIN・FENDRAL・QTMなど"
        />
        <MetricCard
          tone="google"
          icon={<Boxes className="size-4" aria-hidden />}
          label="プロジェクト"
          value={String(projects.length)}
          note={`${projects.filter(({ ok }) => ok).length}件の使用量を取得済み`}
        />
        <MetricCard
          tone="google"
          icon={<TrendingUp className="size-4" aria-hidden />}
          label="最大プロジェクト"
          value={largest ? `約${formatCostDollars(largest.estimatedDollars ?? 0)}` : '--'}
          note={largest?.projectId ?? '取得データがありません'}
        />
      </MetricRow>
      {projects.length === 0 ? (
        <EmptyDashboard message="Google Cloudのプロジェクトが登録されていません" />
      ) : (
        <>
          <SectionCard title="プロダクト別" description="環境をプロダクト単位にまとめた当月推計">
            <ul className="grid gap-3 sm:grid-cols-2 min-[1000px]:grid-cols-3">
              {products.map((product) => (
                <li key={product.product}>
                  <Card className="flex h-full flex-col gap-2">
                    <p className="flex items-baseline gap-3 text-sm font-semibold">
                      <span className="min-w-0 flex-1 truncate">{product.product}</span>
                      <span className="tabular-nums">約{formatCostDollars(product.totalDollars)}</span>
                    </p>
                    <p className="text-xs text-mute">{product.projects.length}環境</p>
                    <div className="flex flex-wrap gap-1.5">
                      {product.projects.map(({ projectId }) => (
                        <Chip key={projectId}>{projectId}</Chip>
                      ))}
                    </div>
                  </Card>
                </li>
              ))}
            </ul>
          </SectionCard>
          <SectionCard
            title="プロジェクト"
            description="Firestore・Cloud Run・VM・Artifact Registryをプロジェクトごとに確認できます"
            aside={`${projects.length}件`}
          >
            <ul className="grid gap-3 min-[1000px]:grid-cols-2">
              {projects.map((cost) => (
                <li key={cost.projectId} className="min-w-0">
                  <GcpProjectCard cost={cost} />
                </li>
              ))}
            </ul>
          </SectionCard>
        </>
      )}
    </>
  );
}
