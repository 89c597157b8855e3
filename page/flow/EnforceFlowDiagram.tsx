/*
 * Draws the campaign on a canvas of fixed size and scales that canvas as a whole to the room there
 * is. On each render enforceFigures condenses the sources and the number of running runs into one
 * figures object, which feeds the header, the stations and the footer. The raw stats go beside it
 * to UsualWay and FixLoop, and a click on the failed cases comes back through onOpenNg. Edges,
 * stations and labels are separate layers that meet only because they use the same coordinates.
 */
import clsx from 'clsx';
import { GitBranch } from 'lucide-react';
import type { ReactNode } from 'react';
import { Eyebrow, Tooltip } from '../kit';
import { ProgressBar } from '../tests';
import { useFitScale } from './canvasFit';
import { EnforceEdges } from './EnforceEdges';
import { FixLoop, Sandboxes, StageHeaders, UsualWay } from './EnforceStations';
import {
  COLOR_CONTROL,
  COLOR_EXECUTION,
  COLOR_NEXT,
  COLOR_NG_LOOP,
  COLOR_RESULT,
  type EnforceFigures,
  type EnforceSources,
  enforceFigures,
} from './enforceFigures';
import type { TestFlowStats } from './testFlow';
import { toned } from './toned';

/** The diagram's own units: everything in it is placed by them. */
const WIDTH = 1240;
/**
 * WIDTH and HEIGHT must match the viewBox "0 0 1240 560" in EnforceEdges. The svg fills the
 * canvas, so with other numbers its paths would be scaled or shifted away from the stations they
 * join.
 */
const HEIGHT = 560;
/**
 * At this scale the canvas takes 1240 × 0.72 = 892.8 by 560 × 0.72 = 403.2 pixels. In a narrower
 * area the surrounding box scrolls sideways.
 */
const MIN_SCALE = 0.72;

interface EnforceFlowDiagramProps extends EnforceSources {
  /**
   * The list of failed cases is left out because the diagram needs only counts. Whoever supplies
   * onOpenNg shows the list.
   */
  stats: Omit<TestFlowStats, 'ngEntries'>;
  /** Shows the failed cases. */
  onOpenNg(): void;
}

/** How a campaign tests the whole product by itself, and what its stations are doing now. */
export function EnforceFlowDiagram({ stats, onOpenNg, ...sources }: EnforceFlowDiagramProps) {
  // After stats and onOpenNg are taken out, the rest of the props is exactly what EnforceSources
  // declares. A prop added to this component must be taken out as well, or it ends up among the
  // sources.
  const figures = enforceFigures(sources, stats.runningRuns);
  // The ref belongs on the scrolling box, whose size does not depend on the scale. The scale is
  // then used twice below, once for the room taken and once for the drawing.
  const [scrollArea, scale] = useFitScale(WIDTH, MIN_SCALE, 1);
  // CSS scaling does not change the room an element takes in the layout, so the outer box gets the
  // scaled size and the inner one keeps 1240 by 560 and shrinks from its top left corner. At 0.8
  // the outer box is 992 by 448. The inner box isolates its stacking order: edges lie at z-1,
  // stations at z-2 and path labels at z-3, without competing with the rest of the page.
  return (
    <section aria-label="結合テストの実行フロー" className="theme-panel min-w-0 overflow-clip">
      <Header figures={figures} error={sources.campaignError} />
      <div ref={scrollArea} className="enforce-grid overflow-x-auto overscroll-x-contain">
        <div style={{ width: WIDTH * scale, height: HEIGHT * scale }} className="relative mx-auto overflow-clip">
          <div
            data-motion={figures.isWorking}
            style={{ width: WIDTH, height: HEIGHT, scale }}
            className="absolute top-0 left-0 isolate origin-top-left"
          >
            <StageHeaders />
            <EnforceEdges />
            <UsualWay figures={figures} stats={stats} onOpenNg={onOpenNg} />
            <Sandboxes maxParallel={figures.maxParallel} />
            <FixLoop figures={figures} stats={stats} />
            <EnforcePathLabel x={567} y={136} color={COLOR_EXECUTION} text="空き枠へ割り当て" />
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

interface FigureProps {
  figures: EnforceFigures;
}

/**
 * The status becomes a tab stop only when there is an error, so that the tooltip's text can be
 * reached by keyboard. Without an error it stays out of the tab order. The dot pulses by
 * status.active, which is separate from the motion flag on the canvas.
 */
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
              <span aria-hidden className={clsx('size-2 rounded-full bg-(--tone)', status.active && 'animate-pulse')} />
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

/**
 * One colour sets the whole chip: the border is that tone at 35% and the fill at 7%. The value
 * never wraps, so a long one widens the chip beyond its minimum of 108 pixels.
 */
const SummaryChip = ({ label, value, color }: { label: string; value: string; color: string }) => (
  <div
    style={toned(color)}
    className="min-w-[108px] rounded-lg border border-(--tone)/35 bg-(--tone)/7 px-2.5 py-1 text-(--tone-ink)"
  >
    <dt className="text-[10px] leading-tight font-semibold tracking-[0.14em]">{label}</dt>
    <dd className="font-mono text-sm leading-tight font-bold whitespace-nowrap tabular-nums">{value}</dd>
  </div>
);

interface EnforcePathLabelProps {
  /**
   * The middle of the label, which is shifted left by half its own width. The label at 955 is
   * centred on the edge from 908 to 1002, as (908 + 1002) / 2 = 955.
   */
  x: number;
  /**
   * The upper edge of the label, not its middle. The label at 59 thus sits over the dashed line
   * that runs at 72.
   */
  y: number;
  color: string;
  text: string;
}

/** What an edge stands for. */
const EnforcePathLabel = ({ x, y, color, text }: EnforcePathLabelProps) => (
  <span
    style={{ left: x, top: y, ...toned(color) }}
    className="absolute z-3 -translate-x-1/2 rounded-full border border-(--tone)/55 bg-surface px-1.5 py-1 text-xs leading-none font-bold whitespace-nowrap text-(--tone-ink)"
  >
    {text}
  </span>
);

/**
 * The printed percentage and the bar use the same progress value and cannot differ. The bar takes
 * the colour of the header's status, so both change together.
 */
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

/**
 * The colours are the constants that EnforceEdges draws with, so a changed constant reaches both.
 * Whether a line is dashed is written down separately in each place and has to be kept in step by
 * hand. The texts serve as keys and must be unique.
 */
const LEGENDS = [
  { color: COLOR_CONTROL, text: '起動・編成' },
  { color: COLOR_EXECUTION, text: 'Sandbox並列実行' },
  { color: COLOR_RESULT, text: '結果集約' },
  { color: COLOR_NG_LOOP, text: 'NG修正ループ', dashed: true },
  { color: COLOR_NEXT, text: '次周回', dashed: true },
];

/**
 * Stands outside the scaled canvas, so the legend keeps its text size and wraps when the diagram
 * shrinks or scrolls.
 */
const Legends = () => (
  <ul className="flex flex-wrap justify-center gap-2 border-t border-line px-4 py-3">
    {LEGENDS.map((legend) => (
      <Legend key={legend.text} {...legend} />
    ))}
  </ul>
);

/**
 * The sample line is the top border of an empty span, which is why it can switch to dashed with
 * one class. It is hidden from screen readers, which get the text alone.
 */
const Legend = ({ color, text, dashed = false }: { color: string; text: string; dashed?: boolean }) => (
  <li className="flex h-6 items-center gap-2 rounded-full border border-line px-2.5 text-xs text-mute">
    <span aria-hidden style={{ borderColor: color }} className={clsx('w-5 border-t-2', dashed && 'border-dashed')} />
    {text}
  </li>
);
