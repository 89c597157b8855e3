interface ArrowheadProps {
  id: string;
  /** In widths of the edge. */
  size: number;
}

/** The end of a diagram's edges: one for all, in the colour of each. */
export const Arrowhead = ({ id, size }: ArrowheadProps) => (
  <marker id={id} viewBox="0 0 10 10" refX="8.6" refY="5" markerWidth={size} markerHeight={size} orient="auto">
    <path
      d="M3 1 8.6 5 3 9"
      fill="none"
      stroke="context-stroke"
      strokeWidth="2"
      strokeLinecap="round"
      strokeLinejoin="round"
    />
  </marker>
);
