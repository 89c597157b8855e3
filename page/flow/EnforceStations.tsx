/*
 * Puts the stations on the canvas and decides from the live figures what each one shows and
 * whether it is lit. Titles, places and most colours are constants, spread into a node first, with
 * metric and activity added at render time. The exported parts are siblings on the same canvas,
 * each placed absolutely, so none contains another even where a frame seems to surround stations.
 * Their coordinates must agree with the paths in EnforceEdges. The only action is the button for
 * failed cases, which hands the click up through onOpenNg.
 */
import clsx from 'clsx';
import {
  Archive,
  ArrowRight,
  Boxes,
  FlaskConical,
  GitBranch,
  Play,
  RefreshCw,
  Ticket,
  TriangleAlert,
  Wrench,
} from 'lucide-react';
import { Tooltip } from '../kit';
import { EnforceSystemNode, FinishedNode, ParallelNode, PrimaryNode, RemediationNode } from './EnforceNodes';
import {
  COLOR_CONTROL,
  COLOR_EXECUTION,
  COLOR_FIXED,
  COLOR_NG_LOOP,
  COLOR_RESULT,
  type EnforceFigures,
} from './enforceFigures';
import type { TestFlowStats } from './testFlow';
import { toned } from './toned';

/** What stands where in the campaign's diagram. */

interface StationsProps {
  /**
   * Figures already prepared for display, such as the texts for places, next to the pools whose
   * busy counts light a station.
   */
  figures: EnforceFigures;
  /**
   * Plain counts that are shown as they are or compared with zero. The list of failed cases is not
   * needed here.
   */
  stats: Omit<TestFlowStats, 'ngEntries'>;
}

/**
 * Here x is the left edge, while for the stations it is the middle. The first heading runs from 28
 * to 28 + 170 = 198, and the next starts at 215. Labels serve as keys and must be unique.
 */
const STAGES = [
  { x: 28, width: 170, label: '01 START', detail: 'request' },
  { x: 215, width: 285, label: '02 ORCHESTRATE', detail: 'control plane' },
  { x: 518, width: 270, label: '03 EXECUTE', detail: 'Cloudflare Sandbox' },
  { x: 806, width: 220, label: '04 RESULT', detail: 'canonical' },
  { x: 1044, width: 168, label: '05 OUTCOME', detail: 'canonical state' },
];

/**
 * Returns a bare array without a wrapper, so each heading is placed directly against the canvas.
 */
export const StageHeaders = () =>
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

/**
 * The x of 90 is also where the broad band in EnforceEdges begins, so moving this station means
 * moving the band.
 */
const START = { x: 90, title: 'テストを開始', detail: 'tavin-dev-ops', icon: Play, color: COLOR_CONTROL };
const PLAN = { x: 260, title: '実行を編成', detail: 'Cloudflare Worker', icon: GitBranch, color: COLOR_CONTROL };
const RUN = { x: 520, title: 'Sandboxで並列実行', detail: 'テスト用Sandbox', icon: Boxes, color: COLOR_EXECUTION };
const GATHER = { x: 870, title: '結果を集約', detail: 'D1集約・正準結果', icon: Archive, color: COLOR_RESULT };
/**
 * Carries no colour, unlike the others, because UsualWay picks it from the number of failures.
 */
const JUDGE = { x: 1040, title: '判定を確定', detail: 'OK / NG / 未確認', icon: FlaskConical };

/**
 * Each station is lit by its own condition. With ng at 0, JUDGE shows 0 in COLOR_RESULT and is
 * unlit; with ng at 3 it shows 3 in COLOR_NG_LOOP, and GATHER lights up with it. RUN is lit by a
 * busy pool or by running units, so either source alone is enough.
 */
export function UsualWay({ figures, stats, onOpenNg }: StationsProps & { onOpenNg(): void }) {
  // isPending drives START alone, which shows '…' instead of 'GO' meanwhile. isWorking lights the
  // orchestrator card.
  const { isPending, isWorking, testPool, testPlaces } = figures;
  const { runningRuns, runningUnits, ng } = stats;
  // The orchestrator card and the finished station render as plain blocks, so they stand outside
  // the list, which may hold only list items.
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
        active={isWorking}
      />
      <ul aria-label="通常のテスト経路">
        <PrimaryNode {...START} metric={isPending ? '…' : 'GO'} active={isPending} />
        <PrimaryNode {...PLAN} metric={runningRuns} active={runningRuns > 0} />
        <PrimaryNode {...RUN} metric={testPlaces} active={testPool.busy > 0 || runningUnits > 0}>
          <span className="sr-only">使用中 {testPool.busy}</span>
        </PrimaryNode>
        <PrimaryNode {...GATHER} metric="fan-in" active={ng > 0} />
        <PrimaryNode {...JUDGE} metric={ng} color={ng > 0 ? COLOR_NG_LOOP : COLOR_RESULT} active={ng > 0}>
          <NgButton count={ng} onClick={onOpenNg} />
        </PrimaryNode>
      </ul>
      <FinishedNode />
    </>
  );
}

/**
 * Rendered at a count of 0 too. It sets its own tone because the station around it has another
 * colour while nothing has failed. The invisible pseudo-element reaches past the border and
 * enlarges the clickable area without moving anything.
 */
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

/**
 * Has no z-index, so the frames lie below the edges at z-1 and the stations at z-2.
 */
const frameLook = 'absolute rounded-3xl border border-dashed border-(--tone)/45 bg-(--tone)/4';

/**
 * The y values are the middles of the cards and equal the heights at which the paths in
 * EnforceEdges arrive and leave. With x at 700 a card spans 630 to 770, the ends of those paths.
 */
const PARALLEL_STEPS = [
  { y: 205, title: 'ブラウザ操作', detail: '画面を操作', icon: Play },
  { y: 260, title: '仕様・AI判定', detail: '期待値と比較', icon: FlaskConical },
  { y: 315, title: '証跡を保存', detail: '画像・ログをR2へ', icon: Archive },
];

/**
 * The frame is only a backdrop. It spans 465 to 940, wide enough to lie behind the RUN tile, the
 * three steps and the GATHER tile, none of which are its children.
 */
export const Sandboxes = ({ maxParallel }: Pick<EnforceFigures, 'maxParallel'>) => (
  <>
    <div style={toned(COLOR_EXECUTION)} className={clsx(frameLook, 'top-[158px] left-[465px] h-[205px] w-[475px]')}>
      <p className="absolute top-1.5 left-[72px] flex items-center gap-1.5 text-xs leading-none font-semibold whitespace-nowrap text-(--tone-ink)">
        <Boxes aria-hidden className="size-3.5" />
        SANDBOX TEST · 最大{maxParallel}並列
      </p>
    </div>
    <ul aria-label="並列テスト処理">
      {PARALLEL_STEPS.map((step) => (
        <ParallelNode key={step.title} x={700} {...step} />
      ))}
    </ul>
  </>
);

/**
 * The loop runs from right to left, so this first step has the largest x. Stations are 220 apart
 * and 178 wide, which leaves 42 for each arrow: this card starts at 1030 - 89 = 941, and the next
 * one ends at 810 + 89 = 899.
 */
const REPORT = {
  x: 1030,
  title: 'チケットを自動起票',
  detail: '根本原因ごとに集約',
  icon: Ticket,
  color: COLOR_NG_LOOP,
};
const FIX = { x: 810, title: 'Sandboxで自動修正', detail: '実装用Sandbox', icon: Wrench, color: COLOR_NG_LOOP };
const MERGE = { x: 590, title: 'devへ反映', detail: '修正ブランチを反映', icon: GitBranch, color: COLOR_FIXED };
/**
 * The leftmost station, from which the edge climbs back to the left side of the RUN tile at 482,
 * 270 and closes the loop.
 */
const RECHECK = {
  x: 370,
  title: '修正済みを再確認',
  detail: 'dev反映後に再テスト',
  icon: RefreshCw,
  color: COLOR_FIXED,
};

/**
 * Filed and fixed counts come from stats, while the agents' places come from figures. MERGE and
 * RECHECK light up together, since both depend on fixed being above 0.
 */
export const FixLoop = ({ figures: { agentPool, agentPlaces }, stats: { filed, fixed } }: StationsProps) => (
  <section aria-label="NGから再確認まで">
    <div style={toned(COLOR_NG_LOOP)} className={clsx(frameLook, 'top-[376px] left-[270px] h-[126px] w-[861px]')} />
    <h3
      style={toned(COLOR_NG_LOOP)}
      className="absolute top-[386px] left-[290px] z-2 flex items-center gap-1.5 bg-[color-mix(in_srgb,var(--tone)_4%,var(--surface))] pr-1 text-xs leading-none text-(--tone-ink)"
    >
      <TriangleAlert aria-hidden className="size-3.5" />
      NGだけ修正ループへ
    </h3>
    <RemediationNode {...REPORT} metric={`${filed}件`} active={filed > 0} />
    <RemediationNode {...FIX} metric={agentPlaces} active={agentPool.busy > 0}>
      <span className="sr-only">使用中 {agentPool.busy}</span>
    </RemediationNode>
    <RemediationNode {...MERGE} metric="dev" active={fixed > 0} />
    <RemediationNode {...RECHECK} metric={`${fixed}件`} active={fixed > 0}>
      <span className="sr-only">「修正済みを再確認」を手動実行</span>
    </RemediationNode>
  </section>
);
