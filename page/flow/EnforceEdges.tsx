import { Arrowhead } from './Arrowhead';
import { COLOR_CONTROL, COLOR_EXECUTION, COLOR_FIXED, COLOR_NEXT, COLOR_NG_LOOP, COLOR_RESULT } from './enforceFigures';

/** The ways between the steps of a campaign, in the diagram's own units. */

interface Edge {
  path: string;
  color: string;
  dashed?: boolean;
}

const EDGES: readonly Edge[] = [
  // From the start through the orchestrator to the Sandboxes.
  { path: 'M128 248H222', color: COLOR_CONTROL },
  { path: 'M298 240C352 232 246 128 310 120', color: COLOR_CONTROL },
  { path: 'M510 120C536 120 520 160 520 206', color: COLOR_CONTROL },
  // The steps inside a Sandbox.
  { path: 'M558 232C600 232 588 205 630 205', color: COLOR_EXECUTION },
  { path: 'M558 248C596 248 592 260 630 260', color: COLOR_EXECUTION },
  { path: 'M558 264C606 264 582 315 630 315', color: COLOR_EXECUTION },
  { path: 'M770 205C808 205 794 238 832 238', color: COLOR_EXECUTION },
  { path: 'M770 260C804 260 798 250 832 250', color: COLOR_EXECUTION },
  { path: 'M770 315C814 315 788 262 832 262', color: COLOR_EXECUTION },
  // The verdict, and where it leads.
  { path: 'M908 248H1002', color: COLOR_RESULT },
  { path: 'M1078 248H1148', color: COLOR_FIXED },
  { path: 'M1040 207V92Q1040 72 1020 72H416Q410 72 410 78V82', color: COLOR_NEXT, dashed: true },
  // What failed is fixed and tested again.
  { path: 'M1040 344V353Q1040 358 1035 358T1030 363V410', color: COLOR_NG_LOOP },
  { path: 'M941 452H899', color: COLOR_NG_LOOP, dashed: true },
  { path: 'M721 452H679', color: COLOR_NG_LOOP, dashed: true },
  { path: 'M501 452H459', color: COLOR_NG_LOOP, dashed: true },
  {
    path: 'M370 416V367Q370 355 382 355H438Q450 355 450 343V282Q450 270 462 270H482',
    color: COLOR_FIXED,
    dashed: true,
  },
];

const EnforceGraphEdge = ({ path, color, dashed }: Edge) => (
  <path
    d={path}
    stroke={color}
    strokeDasharray={dashed ? '7 5' : undefined}
    markerEnd="url(#enforce-arrowhead)"
    className="fill-none stroke-2"
  />
);

/** All edges, over the broad band that the usual way follows. */
export const EnforceEdges = () => (
  <svg aria-hidden="true" viewBox="0 0 1240 560" className="absolute inset-0 z-1 size-full">
    <defs>
      <Arrowhead id="enforce-arrowhead" size={5.5} />
      <linearGradient id="enforce-spine" gradientUnits="userSpaceOnUse" x1="90" x2="1186">
        <stop stopColor={COLOR_CONTROL} stopOpacity="0.08" />
        <stop offset="0.55" stopColor={COLOR_EXECUTION} stopOpacity="0.13" />
        <stop offset="1" stopColor={COLOR_RESULT} stopOpacity="0.08" />
      </linearGradient>
    </defs>
    <path d="M90 248H1186" stroke="url(#enforce-spine)" strokeWidth="17" strokeLinecap="round" />
    {EDGES.map((edge) => (
      <EnforceGraphEdge key={edge.path} {...edge} />
    ))}
  </svg>
);
