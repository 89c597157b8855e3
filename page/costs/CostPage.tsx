/*
 * Loads all cost data when the page opens and hands each tab of the shell its share. Snapshot,
 * history and fixed costs live in the cost store, while the diagnostics are state of this page and
 * go down as a finished panel. Both the opening and the refresh button load the diagnostics only
 * after the costs have settled. The other loads run side by side, and each part shows its result
 * when it arrives.
 */
import { CircleDollarSign, RefreshCw } from 'lucide-react';
import { useEffect, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { AppSettings } from '#shared/core/settings';
import type { UsageDiagnostics } from '#shared/costs/usageDiagnostics';
import { useAiUsageStore } from '../agents';
import { Button, Notice, Page, PageHeading } from '../kit';
import { relativeTime, useNow } from '../shell';
import { CloudflareCostDashboard } from './CloudflareCostDashboard';
import { CostDashboardShell } from './CostDashboardShell';
import { CostSummary } from './CostSummary';
import { useCostStore } from './costStore';
import { GcpProjectsEditor } from './GcpProjectsEditor';
import { GithubCostDashboard } from './GithubCostDashboard';
import { GoogleCostDashboard } from './GoogleCostDashboard';
import { UsageDiagnosticsPanel } from './UsageDiagnosticsPanel';

/**
 * Keeps the last good summary next to the error of the latest try, so a failed reload can show
 * both.
 */
function useDiagnostics() {
  const [summary, setSummary] = useState<UsageDiagnostics | null>(null);
  const [loading, setLoading] = useState(false);
  const [error, setError] = useState<string | null>(null);

  async function load() {
    setLoading(true);
    // A rejected call and an empty answer both end as null, so `load` itself does not reject here
    // and always reaches the line that ends the loading state.
    const next = await quillmark.getUsageDiagnostics().catch(() => null);
    // On failure the older summary stays.
    if (next) setSummary(next);
    setError(next ? null : '診断ログを集計できませんでした');
    setLoading(false);
  }
  return { summary, loading, error, load };
}

/** What the team's services cost this month, and will have cost at its end. */
export function CostPage({ settings }: { settings: AppSettings }) {
  // `error` can be set while `snapshot` still holds earlier figures. The notice below then says
  // that these are the previous ones.
  const { snapshot, error, refresh } = useCostStore();
  const diagnostics = useDiagnostics();
  // Many parts tell how long ago something was.
  useNow();

  // The empty list runs this on mount only. The `load` of the first render stays good for later,
  // as it uses nothing but state setters, which never change.
  useEffect(() => {
    // `getState` reads the actions without subscribing, so the effect needs no dependency on them.
    const costs = useCostStore.getState();
    // A refresh adds to what the diagnostics sum up.
    costs.refreshIfStale().then(diagnostics.load);
    // None of these is awaited, so a slow refresh does not hold them up.
    costs.loadHistory();
    costs.loadFixedMonthlyCosts();
    const usage = useAiUsageStore.getState();
    usage.loadCodexLocal();
    usage.loadCloudflareUsage();
  }, []);

  // Before the first snapshot the three counts are 0, which the shell still shows as badges. The
  // summary gets no count and therefore no badge. Errors of a single service go to its own tab,
  // apart from the notice on top.
  return (
    <Page>
      <Heading onRefresh={() => refresh().then(diagnostics.load)} />
      {error !== null && (
        <Notice tone="danger">
          {error}
          {snapshot && '(表示は前回取得値)'}
        </Notice>
      )}
      <CostDashboardShell
        projectCounts={{
          cloudflare: snapshot?.cloudflare?.containerProjects.length ?? 0,
          google: snapshot?.gcpProjects.length ?? 0,
          github: snapshot?.github?.actionsByRepo.length ?? 0,
        }}
        summary={
          <CostSummary
            settings={settings}
            diagnostics={
              <UsageDiagnosticsPanel
                summary={diagnostics.summary}
                loading={diagnostics.loading}
                error={diagnostics.error}
                onReload={diagnostics.load}
              />
            }
          />
        }
        cloudflare={
          <CloudflareCostDashboard detail={snapshot?.cloudflare ?? null} error={snapshot?.cloudflareError ?? null} />
        }
        google={
          <>
            <GoogleCostDashboard projects={snapshot?.gcpProjects ?? []} />
            <GcpProjectsEditor projectIds={settings.gcpCostProjects} />
            <p className="text-xs text-mute">
              Google Cloudの金額は使用量（Cloud Monitoring・Artifact Registry）に公開単価を掛けた推計です。
              無料枠・割引は反映していないため、実際の請求はGoogle Cloudの課金レポートを確認してください。
            </p>
          </>
        }
        github={<GithubCostDashboard detail={snapshot?.github ?? null} error={snapshot?.githubError ?? null} />}
      />
    </Page>
  );
}

/**
 * Reads the store itself but takes the refresh from the page, which has the diagnostics to reload
 * afterwards.
 */
function Heading({ onRefresh }: { onRefresh(): void }) {
  // `loading` also locks the button, so a second refresh cannot be started from here while one
  // runs.
  const { snapshot, loading } = useCostStore();
  return (
    <PageHeading
      eyebrow="COST CONTROL"
      icon={<CircleDollarSign />}
      title="費用ダッシュボード"
      actions={
        <div className="flex shrink-0 flex-col items-end gap-1.5">
          <Button
            disabled={loading}
            onClick={onRefresh}
            icon={<RefreshCw className={loading ? 'size-3.5 animate-spin' : 'size-3.5'} aria-hidden />}
            className="min-w-44"
          >
            {loading ? '取得中…(5〜20秒)' : '最新に更新'}
          </Button>
          <p className="h-[1.5em] text-xs">
            {snapshot && (
              <>
                {relativeTime(snapshot.capturedAt)}取得
                <span className="text-mute">(GitHub/GCP: このMac・Cloudflare: D1)</span>
              </>
            )}
          </p>
        </div>
      }
    >
      サービス横断の総額と、プロジェクトごとの費用をひとつの画面で確認できます
    </PageHeading>
  );
}
