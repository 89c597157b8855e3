/*
 * Puts the state of all projects on one page: production, deployments, costs and platform, with a
 * voice assistant above them. Project data comes from one overview object that the page reads once
 * and passes to the heading and the panels, while cost data comes from a separate store. The page
 * reduces both to a cost summary, a list of source problems and a staleness flag. These feed the
 * panels and the answers of the assistant, so what is spoken and what is shown rest on the same
 * values. Clicks on a project go back up through the callbacks with the page to open.
 */
import { Clock, House, RefreshCw } from 'lucide-react';
import type { TeamInfo } from '#shared/board/board';
import type { AppSettings } from '#shared/core/settings';
import { useCostStore } from '../costs';
import { Button, Notice, Page, PageHeading } from '../kit';
import { formatLocalDateTime, type PageId, relativeTime, useNow } from '../shell';
import { CostPanel } from './CostPanel';
import { DeploymentsPanel } from './DeploymentsPanel';
import { OperationsVoice } from './OperationsVoice';
import { LoadingStatus } from './OverviewParts';
import { answerOperationsQuestion, operationsContext } from './operationsAnswers';
import { costSummary } from './overviewSignals';
import { OVERVIEW_REFRESH_INTERVAL, type OverviewStore, useOverview } from './overviewStore';
import { PlatformPanel } from './PlatformPanel';
import { ProductionPanel } from './ProductionPanel';
import type { AnswerSource } from './voiceAssistant';

interface DashboardPageProps {
  settings: AppSettings;
  onOpenSettings(): void;
  onOpenCost(): void;
  /** Shows a page of the project, which becomes the chosen one. */
  onOpenProjectPage(project: TeamInfo, page: PageId): void;
}

/** How all projects stand: the first thing that people see in the morning. */
export function DashboardPage({ settings, onOpenSettings, onOpenCost, onOpenProjectPage }: DashboardPageProps) {
  const now = useNow();
  const overview = useOverview(now);
  const { projects, checkedAt, loading, error, usageError } = overview;
  const { snapshot, fixedMonthlyCosts, error: costError, fixedMonthlyCostsError } = useCostStore();
  // Fixed costs come from the cost store once it has them. Until then, or when that load fails
  // without an earlier result, the copy in the settings stands in, so the summary still has fixed
  // costs to count.
  const costs = costSummary(snapshot, fixedMonthlyCosts?.costs ?? settings.fixedMonthlyCosts);
  // Each entry is either a sentence or false, and the filter drops the false ones. With a failed
  // usage fetch and nothing else wrong, the list holds just the sentence about the AI quota. An
  // empty list means that no source reported an error.
  const sourceIssues = [
    error !== null && 'プロジェクト一覧の更新に失敗しています。',
    usageError !== null && 'AI利用枠の取得に失敗しています。',
    costError !== null && '費用の取得に失敗しています。',
    fixedMonthlyCostsError !== null && '共通の固定費を取得できません。',
  ].filter((issue) => issue !== false);
  // Data that was never fetched does not count as old, since there is no time to measure from. The
  // comparison is strict, so data exactly one interval old still passes as current.
  const isOld = checkedAt !== null && now - Date.parse(checkedAt) > OVERVIEW_REFRESH_INTERVAL;
  // Staleness is narrower than the list of issues: a failed usage or fixed cost fetch adds a
  // sentence there but does not mark the answers as stale.
  const isStale = error !== null || isOld || costError !== null;
  const source: AnswerSource = {
    // Both functions close over the values of this render, so a question is answered from what the
    // page shows at that moment. This one gets the digested flag and sentences, the context below
    // gets the raw errors and times.
    answer: (question) => answerOperationsQuestion(question, { projects, costs, isStale, sourceIssues }),
    context: () =>
      operationsContext({
        projects,
        checkedAt,
        loading,
        error,
        costs,
        costCapturedAt: snapshot?.capturedAt,
        costError,
      }),
  };

  return (
    <Page>
      <Heading overview={overview} />
      {error !== null && (
        <Notice tone="danger">更新に失敗しました。表示済みの情報は前回取得時点のものです。{error}</Notice>
      )}
      <OperationsVoice source={source} onOpenSettings={onOpenSettings} />
      <div className="overview-line -my-2.5 flex h-4.5">
        {loading && projects.length > 0 && (
          <LoadingStatus
            label={
              checkedAt === null
                ? '取得できたプロジェクトから表示しています。残りを確認中…'
                : '表示中の情報を残して、最新の状態に更新しています'
            }
          />
        )}
      </div>
      <div className="grid gap-4 min-[1101px]:grid-cols-[minmax(0,1.3fr)_minmax(0,1fr)]">
        <div className="flex min-w-0 flex-col gap-4">
          <ProductionPanel overview={overview} onOpen={(project) => onOpenProjectPage(project, 'monitor')} />
          <DeploymentsPanel overview={overview} onOpen={(project) => onOpenProjectPage(project, 'deploy')} />
        </div>
        <div className="flex min-w-0 flex-col gap-4">
          <CostPanel summary={costs} onOpenCost={onOpenCost} />
          <PlatformPanel
            overview={overview}
            sourceIssues={sourceIssues}
            onOpen={(project) => onOpenProjectPage(project, 'monitor')}
            onOpenSettings={onOpenSettings}
          />
        </div>
      </div>
      <footer className="overview-line flex flex-wrap justify-between gap-x-6 text-xs text-mute tabular-nums">
        <span>TAVIN DEV OPS • {projects.length} PROJECTS</span>
        <span>{checkedAt ? formatLocalDateTime(checkedAt) : '最終取得時刻 未確認'} · 1時間ごとに自動更新</span>
      </footer>
    </Page>
  );
}

/**
 * The button stays busy while either the overview or one of the two cost loads is running, so the
 * label returns to its idle text when all of them are done. Before the first fetch there is no
 * time to show, and a waiting text takes its place.
 */
function Heading({ overview: { checkedAt, loading, refresh } }: { overview: OverviewStore }) {
  const areCostsLoading = useCostStore((store) => store.loading || store.fixedMonthlyCostsLoading);
  const isRefreshing = loading || areCostsLoading;
  return (
    <PageHeading
      eyebrow="TAVIN DEV OPS / OPERATIONS"
      icon={<House />}
      title="運用のいまを、ひと目に。"
      actions={
        <>
          <span className="flex items-center gap-1.5 text-xs text-mute">
            <Clock className="size-3.5" aria-hidden />
            {checkedAt ? `${relativeTime(checkedAt)}に取得` : 'データを確認中'}
          </span>
          <Button
            aria-label="ダッシュボードを更新"
            busy={isRefreshing}
            icon={<RefreshCw className="size-3.5" aria-hidden />}
            onClick={refresh}
            className="w-24"
          >
            {isRefreshing ? '確認中' : '更新'}
          </Button>
        </>
      }
    >
      本番環境から開発基盤まで。全プロジェクトの状況をまとめて確認。
    </PageHeading>
  );
}
