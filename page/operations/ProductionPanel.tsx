/*
 * Shows the production errors of each project, ordered by their number, beneath a total over all
 * of them. Everything rests on productionReport, which gives a project's report or nothing; the
 * total, the order, the small bar chart and the error groups each ask it or receive its result. A
 * project without a report is kept apart from one with zero errors throughout, since nothing was
 * read there. Teams still unread follow the projects as placeholder rows, and a press on a row
 * unfolds its error groups and the link to the project.
 */
import clsx from 'clsx';
import { ChevronDown, ShieldCheck } from 'lucide-react';
import { useState } from 'react';
import type { CloudRunErrorReport } from '#shared/incidents/cloudRunErrors';
import { Badge, EmptyState } from '../kit';
import { relativeTime } from '../shell';
import { Link, LoadingRow, OverviewLoading, OverviewPanel, SignalBadge, signalLook } from './OverviewParts';
import { productionReport, serviceSignal } from './overviewSignals';
import {
  expectedProjects,
  type OverviewStore,
  type ProjectOverview,
  unreadTeams,
  useIsFirstReading,
} from './overviewStore';
import { useSlidingRows } from './slidingRows';

/**
 * The chart takes this many buckets from the end of the report's list.
 */
const SHOWN_BUCKETS = 24;
const SHOWN_GROUPS = 3;
/**
 * In percent of the chart's height. At 24 px that is about one pixel, so a bucket without errors
 * still leaves a visible base line.
 */
const LEAST_PERCENT = 4;

/** Where most errors are comes first, and what nobody watches last. */
const inProductionOrder = (projects: readonly ProjectOverview[]) =>
  projects.toSorted((a, b) => (productionReport(b)?.total ?? -1) - (productionReport(a)?.total ?? -1));

interface ProductionPanelProps {
  overview: OverviewStore;
  onOpen(project: ProjectOverview): void;
}

export function ProductionPanel({ overview, onOpen }: ProductionPanelProps) {
  const { projects, loading } = overview;
  // Sorting makes a new array, so the store's list keeps its order. A missing report counts as -1
  // and therefore falls behind a real zero: totals of 0, none and 5 come out as 5, 0, none.
  const ordered = inProductionOrder(projects);
  // The ids are joined into one string because strings compare by value. It stays equal from
  // render to render until a project comes, goes or changes place, whereas a fresh array would
  // look different every time.
  const rows = useSlidingRows(ordered.map(({ id }) => id).join());
  return (
    <OverviewPanel
      title="本番環境のエラー"
      label="01 / PRODUCTION"
      icon={<ShieldCheck className="size-4" aria-hidden />}
      action={<Badge>直近1時間</Badge>}
      loading={loading}
      note="本番ログの集計です。未取得・未接続の環境は件数に含みません。"
    >
      {useIsFirstReading(overview) ? (
        <OverviewLoading kind="production" label="本番ログを確認しています…" rows={expectedProjects(overview)} />
      ) : (
        <>
          <Totals overview={overview} />
          <div ref={rows} className="relative">
            {ordered.map((project) => (
              <ProductionRow key={project.id} project={project} onOpen={() => onOpen(project)} />
            ))}
            {unreadTeams(overview).map(({ id, name }) => (
              <LoadingRow key={id} kind="production" name={name} />
            ))}
          </div>
          {projects.length === 0 && <EmptyState title="プロジェクト情報は未取得です" />}
        </>
      )}
    </OverviewPanel>
  );
}

function Totals({ overview: { projects, loading } }: { overview: OverviewStore }) {
  // Projects without a report drop out here, which is why the line on the right can read 3 / 5:
  // three reports among five projects.
  const reports = projects.flatMap((project) => productionReport(project) ?? []);
  // The sum starts at 0 even when there are no reports, so the display checks the number of
  // reports first and shows a dash then; a 0 would claim that the logs had been read.
  const total = reports.reduce((sum, report) => sum + report.total, 0);
  // One truncated report is enough to make the sum a lower bound. A truncated 500 and a complete
  // 20 are shown as "520+".
  const more = reports.some(({ truncated }) => truncated) ? '+' : '';
  return (
    <div className="flex h-14 items-center justify-between gap-4 px-4">
      <p className="flex items-baseline gap-1.5 text-sm">
        <strong className={clsx('text-2xl leading-none tabular-nums', total > 0 && 'text-danger')}>
          {reports.length > 0 ? `${total.toLocaleString()}${more}` : '—'}
        </strong>
        件のエラー
      </p>
      <p className="text-right text-xs tabular-nums">
        <span className="font-semibold">{reports.filter((report) => report.total > 0).length}プロジェクトで検出</span>
        <span className="block text-mute">
          {reports.length} / {projects.length}プロジェクトを取得{loading && ' · 確認中'}
        </span>
      </p>
    </div>
  );
}

/**
 * The tile shows the first two characters of the name in capitals, "PE" for "pelorin". The name is
 * spread into code points first, so a character made of two UTF-16 units is not cut in half.
 */
function ProductionRow({ project, onOpen }: { project: ProjectOverview; onOpen(): void }) {
  // Each row unfolds on its own. As rows are keyed by project id, an open one stays open when the
  // order changes.
  const [open, setOpen] = useState(false);
  const report = productionReport(project);
  const { label, tone, detail } = serviceSignal(project);
  // aria-controls takes a list of ids separated by spaces, so a space in the name would break the
  // link to the region. Encoding turns "my app" into "production-my%20app".
  const region = `production-${encodeURIComponent(project.name)}`;
  return (
    <div className="border-t border-line">
      <button
        type="button"
        aria-expanded={open}
        aria-controls={region}
        onClick={() => setOpen(!open)}
        className="flex h-11 w-full cursor-pointer items-center gap-3 px-4 text-left -outline-offset-2 hover:bg-hover"
      >
        <span
          aria-hidden
          className={clsx(
            'flex size-7 shrink-0 items-center justify-center rounded-lg text-[10px] font-bold',
            signalLook(tone),
          )}
        >
          {[...project.name].slice(0, 2).join('').toUpperCase()}
        </span>
        <span className="min-w-0 flex-1">
          <span title={project.name} className="block truncate text-sm leading-tight font-semibold">
            {project.name}
          </span>
          <span className="block text-xs text-mute">
            {report ? `確認 ${relativeTime(report.checkedAt)}` : '本番ログ 未確認'}
          </span>
        </span>
        {report && <Buckets report={report} />}
        <span title={detail} className="flex w-26 shrink-0 justify-end">
          <SignalBadge tone={tone}>{label}</SignalBadge>
        </span>
        <ChevronDown
          className={clsx('size-4 shrink-0 text-mute transition-transform duration-150', open && 'rotate-180')}
          aria-hidden
        />
      </button>
      <div id={region} inert={!open} hidden={!open} className="animate-fade-in px-4 pb-2 pl-14">
        <ErrorGroups project={project} />
        <Link onOpen={onOpen}>本番ログを確認</Link>
      </div>
    </div>
  );
}

function Buckets({ report: { buckets } }: { report: CloudRunErrorReport }) {
  // The highest count sets the full height, and the 1 prevents a division by zero when all buckets
  // are empty or there are none. Counts of 0, 2 and 8 give 4%, 25% and 100%. The peak is taken
  // over all buckets, including those too old to be drawn, so the tallest visible bar may stay
  // below full height.
  const peak = Math.max(1, ...buckets.map(({ count }) => count));
  return (
    <span aria-hidden className="flex h-6 w-24 shrink-0 items-end gap-px max-[600px]:hidden">
      {buckets.slice(-SHOWN_BUCKETS).map(({ start, count }) => (
        <span
          key={start}
          style={{ height: `${Math.max(LEAST_PERCENT, (count / peak) * 100)}%` }}
          className={clsx('flex-1 rounded-[1px]', count > 0 ? 'bg-danger' : 'bg-track')}
        />
      ))}
    </span>
  );
}

function ErrorGroups({ project }: { project: ProjectOverview }) {
  const report = productionReport(project);
  // Takes the first groups in the order the report has them; nothing is sorted here.
  const groups = report?.groups.slice(0, SHOWN_GROUPS) ?? [];
  // An empty list has two meanings that must not be mixed up: a report without groups says that no
  // errors were found, while a missing report says only that nothing was read.
  if (groups.length === 0) {
    return (
      <p className="text-xs text-mute">
        {report
          ? '取得した時間帯にエラーは検出されていません。'
          : 'ログは未取得です。監視画面で接続状態を確認できます。'}
      </p>
    );
  }
  return (
    <ul>
      {groups.map(({ key, count, title, lastSeen, service }) => (
        <li key={key} className="flex gap-3 py-1 text-xs">
          <span className="w-10 shrink-0 text-right font-semibold text-danger tabular-nums">{count}件</span>
          <span className="min-w-0 flex-1">
            <span className="line-clamp-2 wrap-anywhere">{title}</span>
            <span className="text-mute">
              {relativeTime(lastSeen)} · {service}
            </span>
          </span>
        </li>
      ))}
    </ul>
  );
}
