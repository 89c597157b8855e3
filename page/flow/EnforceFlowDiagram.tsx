import clsx from 'clsx';
import {
  Archive,
  ArrowRight,
  Boxes,
  Circle,
  FlaskConical,
  GitBranch,
  Play,
  RefreshCw,
  Ticket,
  TriangleAlert,
  Wrench,
} from 'lucide-react';
import type { ReactNode } from 'react';
import { Eyebrow, Tooltip } from '../kit';
import { ProgressBar } from '../tests';
import { useFitScale } from './canvasFit';
import { EnforceEdges } from './EnforceEdges';
import { EnforceSystemNode, FinishedNode, ParallelNode, PrimaryNode, RemediationNode } from './EnforceNodes';
import {
  COLOR_CONTROL,
  COLOR_EXECUTION,
  COLOR_FIXED,
  COLOR_NEXT,
  COLOR_NG_LOOP,
  COLOR_RESULT,
  type EnforceSources,
  enforceFigures,
} from './enforceFigures';
import type { TestFlowStats } from './testFlow';
import { toned } from './toned';

/** The diagram's own units: everything in it is placed by them. */
const WIDTH = 1240;
const HEIGHT = 560;
const MIN_SCALE = 0.72;

interface EnforceFlowDiagramProps extends EnforceSources {
  stats: Omit<TestFlowStats, 'ngEntries'>;
  /** Shows the failed cases. */
  onOpenNg(): void;
}

/** How a campaign tests the whole product by itself, and what its stations are doing now. */
export function EnforceFlowDiagram({ stats, onOpenNg, ...sources }: EnforceFlowDiagramProps) {
  const figures = enforceFigures(sources, stats.runningRuns);
  const [scrollArea, scale] = useFitScale(WIDTH, MIN_SCALE, 1);
  return (
    <section aria-label="結合テストの実行フロー" className="theme-panel min-w-0 overflow-clip">
      <Header figures={figures} error={sources.campaignError} />
      <div ref={scrollArea} className="enforce-grid overflow-x-auto overscroll-x-contain">
        <div style={{ width: WIDTH * scale, height: HEIGHT * scale }} className="relative mx-auto overflow-clip">
          <div
            style={{ width: WIDTH, height: HEIGHT, scale }}
            className="absolute top-0 left-0 isolate origin-top-left"
          >
            <StageHeaders />
            <EnforceEdges />
            <UsualWay figures={figures} stats={stats} onOpenNg={onOpenNg} />
            <Sandboxes maxParallel={figures.maxParallel} />
            <FixLoop figures={figures} stats={stats} />
            <EnforcePathLabel x={555} y={136} color={COLOR_EXECUTION} text="空き枠へ割り当て" />
            <EnforcePathLabel x={955} y={222} color={COLOR_RESULT} text="判定結果を反映" />
            <EnforcePathLabel x={725} y={59} color={COLOR_NEXT} text="未実施は次周回" />
            <Footer figures={figures} />
          </div>
        </div>
      </div>
      <Legends />
    </section>
  );
}

type Figures = ReturnType<typeof enforceFigures>;
interface FigureProps {
  figures: Figures;
}
type StatProps = FigureProps & Pick<EnforceFlowDiagramProps, 'stats'>;

function Header({ figures, error }: FigureProps & { error: string | null }) {
  const { status, roundLabel, runLabel, maxParallel } = figures;
  return (
    <header className="theme-panel-heading flex flex-wrap items-center gap-x-4 gap-y-2 border-b border-line px-4 py-3">
      <span className="flex size-9 shrink-0 items-center justify-center rounded-xl bg-accent/12 text-accent">
        <GitBranch aria-hidden className="size-4.5" />
      </span>
      <div className="min-w-0 flex-1 basis-72">
        <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
          <Eyebrow>TEST EXECUTION GRAPH</Eyebrow>
          <Tooltip text={error}>
            <span
              role="status"
              tabIndex={error === null ? undefined : 0}
              style={toned(status.color)}
              className="flex h-5 items-center gap-1.5 rounded-full border border-(--tone)/45 bg-(--tone)/10 px-2 text-xs leading-none font-semibold text-(--tone-ink)"
            >
              <Circle
                aria-hidden
                className={clsx('size-2 fill-(--tone) stroke-none', status.active && 'animate-pulse')}
              />
              {status.label}
            </span>
          </Tooltip>
        </div>
        <p className="text-sm text-mute">通常経路とNG修正ループを一枚のグラフで追跡</p>
      </div>
      <dl className="flex flex-wrap gap-2">
        <SummaryChip label="ROUND" value={roundLabel} color={COLOR_CONTROL} />
        <SummaryChip label="RUN" value={runLabel} color={COLOR_EXECUTION} />
        <SummaryChip label="PARALLEL" value={`最大${maxParallel}並列`} color={COLOR_RESULT} />
      </dl>
    </header>
  );
}

const SummaryChip = ({ label, value, color }: { label: string; value: string; color: string }) => (
  <div
    style={toned(color)}
    className="min-w-[108px] rounded-lg border border-(--tone)/35 bg-(--tone)/7 px-2.5 py-1 text-(--tone-ink)"
  >
    <dt className="text-[10px] leading-tight font-semibold tracking-[0.14em]">{label}</dt>
    <dd className="font-mono text-sm leading-tight font-bold whitespace-nowrap tabular-nums">{value}</dd>
  </div>
);

const STAGES = [
  { x: 28, width: 170, label: '01 START', detail: 'request' },
  { x: 215, width: 285, label: '02 ORCHESTRATE', detail: 'control plane' },
  { x: 518, width: 270, label: '03 EXECUTE', detail: 'Cloudflare Sandbox' },
  { x: 806, width: 220, label: '04 RESULT', detail: 'canonical' },
  { x: 1044, width: 168, label: '05 OUTCOME', detail: 'canonical state' },
];

const StageHeaders = () =>
  STAGES.map(({ x, width, label, detail }) => (
    <p
      key={label}
      style={{ left: x, width }}
      className="absolute top-4 flex items-baseline justify-between gap-2 border-b border-line pb-0.5 whitespace-nowrap"
    >
      <span className="font-mono text-xs font-bold text-accent">{label}</span>
      <span className="text-[10px] text-mute">{detail}</span>
    </p>
  ));

function UsualWay({ figures, stats, onOpenNg }: StatProps & Pick<EnforceFlowDiagramProps, 'onOpenNg'>) {
  const { isPending, status, testPool, testPlaces } = figures;
  const { runningRuns, runningUnits, ng, fixed } = stats;
  const hasVerdicts = ng > 0 || fixed > 0;
  return (
    <>
      <EnforceSystemNode
        x={410}
        y={120}
        title="全自動テスト Enforce"
        detail="未実施ケースを編成"
        badge="orchestrator"
        icon={GitBranch}
        color={COLOR_CONTROL}
        active={status.active || runningRuns > 0}
      />
      <ul aria-label="通常のテスト経路">
        <PrimaryNode
          x={90}
          y={248}
          title="テストを開始"
          detail="tavin-dev-ops"
          metric={isPending ? '…' : 'GO'}
          icon={Play}
          color={COLOR_CONTROL}
          active={isPending}
        />
        <PrimaryNode
          x={260}
          y={248}
          title="実行を編成"
          detail="Cloudflare Worker"
          metric={runningRuns}
          icon={GitBranch}
          color={COLOR_CONTROL}
          active={runningRuns > 0}
        />
        <PrimaryNode
          x={520}
          y={248}
          title="Sandboxで並列実行"
          detail="テスト用Sandbox"
          metric={testPlaces}
          icon={Boxes}
          color={COLOR_EXECUTION}
          active={testPool.busy > 0 || runningUnits > 0}
        >
          <span className="sr-only">使用中 {testPool.busy}</span>
        </PrimaryNode>
        <PrimaryNode
          x={870}
          y={248}
          title="結果を集約"
          detail="D1集約・正準結果"
          metric="fan-in"
          icon={Archive}
          color={COLOR_RESULT}
          active={hasVerdicts}
        />
        <PrimaryNode
          x={1040}
          y={248}
          title="判定を確定"
          detail="OK / NG / 未確認"
          metric={ng}
          icon={FlaskConical}
          color={ng > 0 ? COLOR_NG_LOOP : COLOR_RESULT}
          active={hasVerdicts}
        >
          <NgButton count={ng} onClick={onOpenNg} />
        </PrimaryNode>
      </ul>
      <FinishedNode />
    </>
  );
}

const NgButton = ({ count, onClick }: { count: number; onClick(): void }) => (
  <Tooltip text="クリックでNGケースの内訳を表示" side="bottom">
    <button
      type="button"
      aria-label={`NG ${count}件の内訳を開く`}
      onClick={onClick}
      style={toned(COLOR_NG_LOOP)}
      className="relative mt-0.5 flex h-6 cursor-pointer items-center gap-1 rounded-full border border-(--tone)/55 bg-surface px-2.5 text-xs leading-none font-bold text-(--tone-ink) tabular-nums before:absolute before:-inset-1.5 hover:bg-[color-mix(in_srgb,var(--tone)_14%,var(--surface))]"
    >
      NG {count}件 <ArrowRight aria-hidden className="size-3" />
    </button>
  </Tooltip>
);

const frameLook = 'absolute rounded-3xl border border-dashed border-(--tone)/45 bg-(--tone)/4';

const Sandboxes = ({ maxParallel }: Pick<Figures, 'maxParallel'>) => (
  <>
    <div style={toned(COLOR_EXECUTION)} className={clsx(frameLook, 'top-[158px] left-[465px] h-[205px] w-[475px]')}>
      <p className="absolute top-1.5 left-[72px] flex items-center gap-1.5 text-xs leading-none font-semibold whitespace-nowrap text-(--tone-ink)">
        <Boxes aria-hidden className="size-3.5" />
        SANDBOX TEST · 最大{maxParallel}並列
      </p>
    </div>
    <ul aria-label="並列テスト処理">
      <ParallelNode x={700} y={205} title="ブラウザ操作" detail="画面を操作" icon={Play} />
      <ParallelNode x={700} y={260} title="仕様・AI判定" detail="期待値と比較" icon={FlaskConical} />
      <ParallelNode x={700} y={315} title="証跡を保存" detail="画像・ログをR2へ" icon={Archive} />
    </ul>
  </>
);

const FixLoop = ({ figures: { agentPool, agentPlaces }, stats: { filed, fixed } }: StatProps) => (
  <section aria-label="NGから再確認まで">
    <div style={toned(COLOR_NG_LOOP)} className={clsx(frameLook, 'top-[376px] left-[270px] h-[126px] w-[861px]')} />
    <h3
      style={toned(COLOR_NG_LOOP)}
      className="absolute top-[386px] left-[290px] z-2 flex items-center gap-1.5 bg-[color-mix(in_srgb,var(--tone)_4%,var(--surface))] pr-1 text-xs leading-none text-(--tone-ink)"
    >
      <TriangleAlert aria-hidden className="size-3.5" />
      NGだけ修正ループへ
    </h3>
    <RemediationNode
      x={1030}
      title="チケットを自動起票"
      detail="根本原因ごとに集約"
      metric={`${filed}件`}
      icon={Ticket}
      color={COLOR_NG_LOOP}
      active={filed > 0}
    />
    <RemediationNode
      x={810}
      title="Sandboxで自動修正"
      detail="実装用Sandbox"
      metric={agentPlaces}
      icon={Wrench}
      color={COLOR_NG_LOOP}
      active={agentPool.busy > 0}
    >
      <span className="sr-only">使用中 {agentPool.busy}</span>
    </RemediationNode>
    <RemediationNode
      x={590}
      title="devへ反映"
      detail="修正ブランチを反映"
      metric="dev"
      icon={GitBranch}
      color={COLOR_FIXED}
      active={fixed > 0}
    />
    <RemediationNode
      x={370}
      title="修正済みを再確認"
      detail="dev反映後に再テスト"
      metric={`${fixed}件`}
      icon={RefreshCw}
      color={COLOR_FIXED}
      active={fixed > 0}
    >
      <span className="sr-only">「修正済みを再確認」を手動実行</span>
    </RemediationNode>
  </section>
);

interface EnforcePathLabelProps {
  x: number;
  y: number;
  color: string;
  text: string;
}

/** What an edge stands for. */
const EnforcePathLabel = ({ x, y, color, text }: EnforcePathLabelProps) => (
  <span
    style={{ left: x, top: y, ...toned(color) }}
    className="absolute z-3 -translate-x-1/2 rounded-full border border-(--tone)/55 bg-surface px-2 py-1 text-xs leading-none font-bold whitespace-nowrap text-(--tone-ink)"
  >
    {text}
  </span>
);

const Footer = ({ figures: { status, progress, caseLine, fleetStatus, freePlaces } }: FigureProps) => (
  <div className="absolute inset-x-8 bottom-4 flex items-end gap-2">
    <div style={toned(status.color)} className="min-w-0 flex-1">
      <p className="flex justify-between text-xs leading-tight font-semibold tabular-nums">
        <span>{caseLine}</span>
        <span>{progress}%</span>
      </p>
      <ProgressBar
        label="Enforceキャンペーン進捗"
        percent={progress}
        fill="bg-(--tone) duration-700!"
        className="mt-1 h-1.5!"
      />
    </div>
    <Pill className="w-27">{fleetStatus}</Pill>
    <Pill className="min-w-36">{freePlaces}</Pill>
  </div>
);

/** As wide as its longest text, so that the bar beside it keeps its length. */
const Pill = ({ className, children }: { className: string; children: ReactNode }) => (
  <span
    className={clsx(
      'flex h-5 items-center justify-center rounded-full border border-line bg-surface px-2 text-xs leading-none whitespace-nowrap text-mute tabular-nums',
      className,
    )}
  >
    {children}
  </span>
);

const LEGENDS = [
  { color: COLOR_CONTROL, text: '起動・編成' },
  { color: COLOR_EXECUTION, text: 'Sandbox並列実行' },
  { color: COLOR_RESULT, text: '結果集約' },
  { color: COLOR_NG_LOOP, text: 'NG修正ループ', dashed: true },
  { color: COLOR_NEXT, text: '次周回', dashed: true },
];

const Legends = () => (
  <ul className="flex flex-wrap justify-center gap-2 border-t border-line px-4 py-3">
    {LEGENDS.map((legend) => (
      <Legend key={legend.text} {...legend} />
    ))}
  </ul>
);

const Legend = ({ color, text, dashed = false }: { color: string; text: string; dashed?: boolean }) => (
  <li className="flex h-6 items-center gap-2 rounded-full border border-line px-2.5 text-xs text-mute">
    <span aria-hidden style={{ borderColor: color }} className={clsx('w-5 border-t-2', dashed && 'border-dashed')} />
    {text}
  </li>
);
