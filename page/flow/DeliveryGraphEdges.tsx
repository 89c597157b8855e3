/*
 * Draws the connections of the delivery graph in one SVG the size of the canvas, and their labels
 * as HTML laid over it. One filtered list of edges feeds both, so a label cannot remain without
 * its line. Edges are painted in the order of the layout table, which matters where one crosses
 * another.
 */
import clsx from 'clsx';
import type { ReactNode } from 'react';
import { Arrowhead } from './Arrowhead';
import { COLOR_FORWARD, COLOR_INTERNAL, COLOR_MUTED, COLOR_REVIEW, H, POS, type Point, W } from './deliveryGraph';
import { EDGES, type Edge, NG_END, NG_START } from './deliveryGraphLayout';
import { toned } from './toned';

/**
 * Paints the edge's own course first in the background colour, so that lines drawn earlier seem to
 * pass beneath it. At 9 wide under a line of 2.25 it clears about 3.4 units on either side. An
 * edge that comes later in EDGES is not interrupted.
 */
const BridgeGap = ({ course }: Pick<Edge, 'course'>) => (
  <path d={course} fill="none" stroke="var(--surface)" strokeWidth="9" />
);

/**
 * The marker is found by the id given to Arrowhead in the defs below, so both must change
 * together. Its size counts in line widths: 5 times 2.25 makes a head of 11.25 units.
 */
function GraphEdge({ course, color = COLOR_FORWARD, dashed = false, opacity = 0.88, arrowless = false }: Edge) {
  return (
    <path
      d={course}
      fill="none"
      stroke={color}
      strokeWidth="2.25"
      strokeLinecap="round"
      strokeLinejoin="round"
      opacity={opacity}
      markerEnd={arrowless ? undefined : 'url(#delivery-arrowhead)'}
      className={clsx(dashed && 'delivery-flowing')}
    />
  );
}

interface PathLabelProps {
  /**
   * The middle of the label, not its corner: the negative translate moves the box back by half its
   * own size, whatever the text's length.
   */
  at: Point;
  color: string;
  /** Breaks the text where the edge has little room. */
  width?: number;
  children: ReactNode;
}

/** What an edge stands for, on the edge. */
const PathLabel = ({ at, color, width, children }: PathLabelProps) => (
  <span
    style={{ left: at.x, top: at.y, width, ...toned(color) }}
    className={clsx(
      width ? 'px-0.5' : 'px-1.5 whitespace-nowrap',
      'absolute -translate-1/2 rounded-md border border-(--tone)/45 bg-[color-mix(in_srgb,var(--tone)_8%,var(--surface))] py-px text-center text-[12px] leading-[15px] font-semibold text-(--tone-ink)',
    )}
  >
    {children}
  </span>
);

/** All edges with their labels, over the broad band that marks the main row. */
export function DeliveryGraphEdges({ terminal }: { terminal: boolean }) {
  const edges = EDGES.filter((edge) => terminal || !edge.terminal);
  // The broad band is purely horizontal, so its bounding box has no height, and a gradient
  // measured by that box would not be painted; hence userSpaceOnUse with the x of the first and
  // last state. Course and label text serve as React keys, so two edges must not share either.
  return (
    <>
      <svg aria-hidden="true" viewBox={`0 0 ${W} ${H}`} className="delivery-edges absolute inset-0 size-full">
        <defs>
          <Arrowhead id="delivery-arrowhead" size={5} />
          <linearGradient id="delivery-spine" gradientUnits="userSpaceOnUse" x1={POS.課題発生.x} x2={POS.完了.x}>
            <stop stopColor={COLOR_FORWARD} />
            <stop offset="0.68" stopColor={COLOR_REVIEW} />
            <stop offset="1" stopColor={COLOR_FORWARD} />
          </linearGradient>
        </defs>
        <path
          d={`M${POS.課題発生.x} ${POS.課題発生.y}H${POS.完了.x}`}
          stroke="url(#delivery-spine)"
          strokeWidth="18"
          strokeLinecap="round"
          opacity="0.12"
        />
        {edges.map((edge) => (
          <g key={edge.course}>
            {edge.bridge && <BridgeGap course={edge.course} />}
            <GraphEdge {...edge} />
          </g>
        ))}
        <circle cx={NG_START.x} cy={NG_START.y} r="4.5" fill={COLOR_INTERNAL} />
        {terminal && <circle cx={NG_END.x} cy={NG_END.y} r="4.5" fill={COLOR_MUTED} />}
      </svg>
      {edges.map(
        ({ label, color = COLOR_FORWARD }) =>
          label && (
            <PathLabel key={label.text} color={color} at={label.at} width={label.width}>
              {label.text}
            </PathLabel>
          ),
      )}
    </>
  );
}
