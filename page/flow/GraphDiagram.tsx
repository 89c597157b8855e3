/*
 * Draws the delivery graph at a scale that fits its box, with view buttons above it and the legend
 * and the project's own states below. The scale depends on the room that the other parts leave,
 * and their height is known only after drawing, so the component draws, measures, and draws again
 * if the measure has changed. The graph props pass through to DeliveryGraphCanvas untouched, and
 * byName and onOpenTicket also feed the list of own states.
 */
import clsx from 'clsx';
import { GitBranch, Timer } from 'lucide-react';
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { useFitScale } from './canvasFit';
import { DeliveryGraphCanvas, type DeliveryGraphCanvasProps, type ExecutionBackend } from './DeliveryGraphCanvas';
import { TicketChips } from './DeliveryGraphNodes';
import { DeliveryGuide } from './DeliveryGuide';
import { CANCELED_STATE_NAME, DUPLICATE_STATE_NAME, H, LEGEND, MAX_SCALE, MIN_SCALE, POS, W } from './deliveryGraph';
import type { StationSummary } from './stations';

/**
 * The short text stands in the legend, the long one in its tooltip. The Record type makes the
 * compiler ask for an entry when a backend is added.
 */
const ENGINES: Record<ExecutionBackend, { short: string; long: string }> = {
  cloudflare: {
    short: 'Webhook受信・定期再確認・チケットごとのSandbox',
    long: 'Webhookで受信、定期的な再確認で欠落・停止を回収 / チケットごとのSandboxで実行',
  },
  github: {
    short: 'Webhook投入・15分ごとのreconcile・実装ランナー割り当て',
    long: 'Webhookで即時投入、15分ごとのreconcileが欠落・停止を回収 / プロジェクトの実装ランナーへチケット単位で割り当て',
  },
};

/**
 * The canvas's executionBackend is taken out and declared again as optional, because the diagram
 * fills in 'github' before it passes the value on.
 */
interface GraphDiagramProps extends Omit<DeliveryGraphCanvasProps, 'executionBackend'> {
  executionBackend?: ExecutionBackend;
  /** The room for the whole box; null while it is not measured. */
  fitHeight: number | null;
}

/** The way of the project's tickets from report to completion, with every ticket where it stands. */
export function GraphDiagram({ executionBackend = 'github', fitHeight, ...graph }: GraphDiagramProps) {
  const [fullSize, setFullSize] = useState(false);
  // Reaches the drawing as the data-motion attribute of the box. React writes booleans on data
  // attributes as text, so the attribute is there as "false" too, and a style has to match its
  // value, not its presence.
  const [motion, setMotion] = useState(true);
  // Zero until the first measurement. The layout effect sets it before the browser paints, so the
  // first guess is not seen.
  const [chromeHeight, setChromeHeight] = useState(0);
  const box = useRef<HTMLDivElement>(null);
  const area = useRef<HTMLDivElement>(null);
  // The canvas may use what is left of the room after its surroundings: with a fitHeight of 800
  // and 180 around the canvas, 620 remain. A null fitHeight is handed on as null and not turned
  // into a number, which would read as a real limit.
  const [container, fitScale] = useFitScale(W, MIN_SCALE, MAX_SCALE, {
    baseHeight: H,
    availableHeight: fitHeight === null ? null : fitHeight - chromeHeight,
  });
  // The scale is applied twice below. A CSS transform leaves the layout size as it was, so the
  // wrapper gets the scaled width and height itself, and the canvas inside is transformed to
  // match. With one of the two missing, the drawing would be cut off or leave a gap.
  const scale = fullSize ? 1 : fitScale;

  // What stands around the canvas changes with the width and the project's states, so each drawing measures it anew.
  useLayoutEffect(() => {
    // Without a dependency list this runs after every drawing. It settles because the setter gives
    // back the known value when little has changed, and React then has nothing new to draw.
    if (!box.current || !area.current) return;
    // The canvas area lies inside the box, so the difference is the height of everything around
    // it, gaps and padding included. With 180 known, a measured 181 is ignored and 182 is taken
    // over.
    const height = Math.max(0, box.current.offsetHeight - area.current.offsetHeight);
    // Both heights are rounded. What differs by that alone would set the scale trembling.
    setChromeHeight((known) => (Math.abs(height - known) > 1 ? height : known));
  });

  return (
    <div ref={box} data-motion={motion} className="theme-panel flex flex-col gap-2 p-2.5">
      {executionBackend === 'cloudflare' && <DeliveryGuide />}
      <div className="flex flex-wrap items-center gap-2">
        <p className="min-w-0 flex-1 text-xs text-mute">経路を左から右へ · チケット番号から詳細を開けます</p>
        <ViewButton pressed={!fullSize} onClick={() => setFullSize(false)}>
          全体表示
        </ViewButton>
        <ViewButton pressed={fullSize} onClick={() => setFullSize(true)}>
          拡大表示
        </ViewButton>
        <ViewButton pressed={motion} onClick={() => setMotion(!motion)}>
          アニメーション {motion ? 'ON' : 'OFF'}
        </ViewButton>
      </div>
      <div ref={container} className="overflow-x-auto overflow-y-hidden">
        <div
          ref={area}
          style={{ width: W * scale, height: H * scale }}
          className="relative mx-auto overflow-hidden rounded-card"
        >
          <div style={{ transform: `scale(${scale})` }} className="origin-top-left">
            <DeliveryGraphCanvas executionBackend={executionBackend} {...graph} />
          </div>
        </div>
      </div>
      <Legend engine={ENGINES[executionBackend]} />
      <OwnStations stations={ownStations(graph.byName)} onOpenTicket={graph.onOpenTicket} />
    </div>
  );
}

/**
 * The first two buttons share fullSize, so exactly one of them is pressed. The third turns motion
 * on and off by itself.
 */
interface ViewButtonProps {
  pressed: boolean;
  onClick(): void;
  children: ReactNode;
}

const ViewButton = ({ pressed, onClick, children }: ViewButtonProps) => (
  <button
    type="button"
    aria-pressed={pressed}
    onClick={onClick}
    className={clsx(
      'h-7 cursor-pointer rounded-control border px-3 text-xs font-semibold',
      pressed ? 'border-accent/40 bg-accent/10 text-ink' : 'border-line text-mute hover:text-ink',
    )}
  >
    {children}
  </button>
);

const LegendItem = ({ color, children }: { color: string; children: ReactNode }) => (
  <li className="flex items-center gap-1.5">
    <span className="h-1 w-5 rounded-full" style={{ background: color }} />
    {children}
  </li>
);

/**
 * The texts of LEGEND serve as keys, so they must differ from one another.
 */
const Legend = ({ engine }: { engine: { short: string; long: string } }) => (
  <div className="flex flex-wrap items-center justify-center gap-x-4 gap-y-1.5 text-xs text-mute">
    <ul className="contents">
      {LEGEND.map(([color, text]) => (
        <LegendItem key={text} color={color}>
          {text}
        </LegendItem>
      ))}
    </ul>
    <p
      title={`${engine.long}\nステータス・経路ラベルを共通フローに表示します。「未設定」はこのプロジェクトに存在しないステータスです`}
      className="flex items-center gap-1.5 rounded-full border border-line bg-well px-2.5 py-0.5"
    >
      <GitBranch aria-hidden className="size-3.5 text-accent" />
      <span className="font-semibold tracking-wide text-ink">GRAPH ENGINEERING v1</span>
      <Timer aria-hidden className="size-3.5" />
      {engine.short}
    </p>
  </div>
);

/** The states that only this project has. */
function ownStations(byName: ReadonlyMap<string, StationSummary>): StationSummary[] {
  // Names that the graph has a position for, plus the two endings, which are added by hand and so
  // stay out of the list of own states whether or not POS has them.
  const placed = new Set([...Object.keys(POS), CANCELED_STATE_NAME, DUPLICATE_STATE_NAME]);
  // Compares state names, not ids. A state that a project renames to something POS does not know
  // therefore moves from the graph to this list.
  return [...byName.values()].filter(({ state }) => !placed.has(state.name));
}

interface OwnStationsProps {
  stations: readonly StationSummary[];
  onOpenTicket(identifier: string): void;
}

/**
 * Used as the visible heading and as the label of the section.
 */
const OWN_STATIONS_NAME = 'プロジェクト固有のステータス';

/**
 * Gives false for an empty list, which React draws as nothing, so projects without own states get
 * no empty section or border.
 */
const OwnStations = ({ stations, onOpenTicket }: OwnStationsProps) =>
  stations.length > 0 && (
    <section aria-label={OWN_STATIONS_NAME} className="flex flex-wrap items-center gap-2 border-t border-line pt-2.5">
      <h3 className="text-xs">{OWN_STATIONS_NAME}</h3>
      <ul className="contents">
        {stations.map(({ state, count, issues }) => (
          <li
            key={state.id}
            aria-label={`${state.name} ${count}件`}
            className="flex items-center gap-1.5 rounded-full border border-line bg-surface py-1 pr-2 pl-2.5 text-xs"
          >
            <span className="size-2 rounded-full" style={{ background: state.color }} />
            {state.name}
            <span className="font-bold text-mute tabular-nums">{count}</span>
            <TicketChips tickets={issues} color={state.color} onOpenTicket={onOpenTicket} />
          </li>
        ))}
      </ul>
    </section>
  );
