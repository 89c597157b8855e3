/*
 * Gathers the concerns of all projects and the dashboard's own reading problems into one verdict,
 * with the single entries listed below it. A concern travels together with its project, so that a
 * press on it can open that project; a reading problem belongs to no project and leads to the
 * settings instead. Everything is worked out anew from the store's data at each render. The only
 * state kept here is whether the surplus concerns are unfolded.
 */
import clsx from 'clsx';
import { Activity, ArrowUpRight, CircleCheck, type LucideIcon, Radio, Server, TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import { Button } from '../kit';
import { Link, OverviewLoading, OverviewPanel } from './OverviewParts';
import { isAutomationKnown, type OverviewConcern, platformConcerns } from './overviewSignals';
import { type OverviewStore, type ProjectOverview, useIsFirstReading } from './overviewStore';

/**
 * Concerns beyond this number wait behind a button: of 5, three are shown and the button offers
 * the other 2. Reading problems are not limited by it.
 */
const SHOWN_CONCERNS = 3;

interface PlatformPanelProps {
  overview: OverviewStore;
  /** What the dashboard itself could not read. */
  sourceIssues: readonly string[];
  onOpen(project: ProjectOverview): void;
  onOpenSettings(): void;
}

export function PlatformPanel({ overview, sourceIssues, onOpen, onOpenSettings }: PlatformPanelProps) {
  const { projects, loading } = overview;
  // A project without concerns adds nothing, one with two adds two entries. Each keeps its
  // project, which the list needs for the name and for onOpen.
  const concerns = projects.flatMap((project) => platformConcerns(project).map((concern) => ({ project, concern })));
  const known = projects.filter(isAutomationKnown).length;
  // Taken as the remainder, so known and unknown always add up to the number of projects.
  const unknown = projects.length - known;
  return (
    <OverviewPanel
      title="tavin-dev-opsのエラー状況"
      label="05 / PLATFORM HEALTH"
      icon={<Server className="size-4" aria-hidden />}
      action={<Link onOpen={onOpenSettings}>設定</Link>}
      loading={loading}
      note="全プロジェクトの自動実行と、この画面のデータ取得で検出した異常を表示します。"
    >
      {useIsFirstReading(overview) ? (
        <OverviewLoading kind="platform" label="稼働状態を確認しています…" />
      ) : (
        <div className="flex flex-col gap-2 px-4 pt-3">
          <Verdict problems={concerns.length + sourceIssues.length} known={known} unknown={unknown} loading={loading} />
          <p className="flex items-center gap-1.5 text-xs text-mute tabular-nums">
            <Activity className="size-3.5" aria-hidden />
            <b className="text-ink">{known}</b>プロジェクト確認済み
            <b className="ml-2 text-ink">{unknown}</b>未確認
          </p>
          {sourceIssues.map((issue) => (
            <p key={issue} className="flex items-center gap-2 text-xs">
              <TriangleAlert className="size-3.5 shrink-0 text-warning" aria-hidden />
              <span className="min-w-0 flex-1">{issue}</span>
              <Link onOpen={onOpenSettings}>設定</Link>
            </p>
          ))}
          <Concerns concerns={concerns} onOpen={onOpen} />
          {concerns.length + sourceIssues.length === 0 && (
            <p className="py-2 text-xs text-mute">
              {projects.length === 0
                ? 'データを確認中です。'
                : unknown > 0
                  ? '一部の自動実行の状態は未確認です。'
                  : '自動実行の失敗や、データ取得の問題があればここに表示します。'}
            </p>
          )}
        </div>
      )}
    </OverviewPanel>
  );
}

interface VerdictProps {
  /**
   * The sum of project concerns and reading problems, so a dashboard that cannot read its sources
   * does not get the all-clear even if no project reports anything.
   */
  problems: number;
  known: number;
  unknown: number;
  loading: boolean;
}

/**
 * The order of the checks is the order of importance. Problems already found are reported even
 * while loading goes on; loading comes next, so that no verdict is given on half the data.
 */
function verdictOf({ problems, known, unknown, loading }: VerdictProps): { look: string; title: string } {
  if (problems > 0) return { look: 'signal-check', title: `${problems}件の確認が必要です` };
  if (loading) return { look: 'signal-muted', title: '稼働状態を確認しています' };
  // Success needs at least one known project and no unknown one. With 4 known and 1 unknown the
  // verdict stays muted, and so it does with no projects at all, where unknown is 0 but known is 0
  // as well.
  return known > 0 && unknown === 0
    ? { look: 'signal-success', title: '確認した範囲に異常はありません' }
    : { look: 'signal-muted', title: '一部の稼働状態は未確認です' };
}

function Verdict(props: VerdictProps) {
  const { look, title } = verdictOf(props);
  const Icon: LucideIcon = props.problems > 0 ? TriangleAlert : props.known > 0 ? CircleCheck : Radio;
  return (
    <div className={clsx('signal flex items-center gap-3 rounded-xl px-3 py-2', look)}>
      <Icon className="size-5 shrink-0" aria-hidden />
      <div>
        <p className="text-sm font-bold">{title}</p>
        <p className="text-xs">同期・データ取得・自動実行を確認</p>
      </div>
    </div>
  );
}

interface ProjectConcern {
  project: ProjectOverview;
  concern: OverviewConcern;
}

interface ConcernsProps {
  concerns: readonly ProjectConcern[];
  onOpen(project: ProjectOverview): void;
}

/**
 * The surplus stays in the page while folded, so aria-controls has an element to point to; inert
 * and hidden keep it out of sight and out of the tab order. Its id is fixed, so only one Concerns
 * may be on the page at a time.
 */
function Concerns({ concerns, onOpen }: ConcernsProps) {
  // Lives as long as the component, so fresh data from the store does not fold an opened list.
  const [open, setOpen] = useState(false);
  // A slice that starts past the end is empty, so with three concerns or fewer there is neither a
  // second list nor a button.
  const rest = concerns.slice(SHOWN_CONCERNS);
  return (
    <>
      <ConcernList concerns={concerns.slice(0, SHOWN_CONCERNS)} onOpen={onOpen} />
      {rest.length > 0 && (
        <>
          <div id="more-concerns" inert={!open} hidden={!open} className="animate-fade-in">
            <ConcernList concerns={rest} onOpen={onOpen} />
          </div>
          <Button
            tone="quiet"
            size="small"
            aria-expanded={open}
            aria-controls="more-concerns"
            onClick={() => setOpen(!open)}
            className="self-start"
          >
            {open ? '少なく表示' : `ほか${rest.length}件を表示`}
          </Button>
        </>
      )}
    </>
  );
}

/**
 * Serves both the shown part and the surplus. The index is enough as a key because an entry holds
 * no state that could end up with another concern.
 */
const ConcernList = ({ concerns, onOpen }: ConcernsProps) => (
  <ul className="-mx-2">
    {concerns.map(({ project, concern: { title, detail } }, index) => (
      <li key={index}>
        <button
          type="button"
          onClick={() => onOpen(project)}
          className="flex w-full cursor-pointer items-start gap-2 rounded-md px-2 py-1.5 text-left text-xs hover:bg-hover"
        >
          <span aria-hidden className="mt-1.5 size-1.5 shrink-0 rounded-full bg-danger" />
          <span className="min-w-0 flex-1">
            <span className="text-mute">{project.name}</span> <b>{title}</b>
            <span className="line-clamp-2 text-mute">{detail}</span>
          </span>
          <ArrowUpRight className="mt-0.5 size-3.5 shrink-0 text-mute" aria-hidden />
        </button>
      </li>
    ))}
  </ul>
);
