import {
  COLOR_FORWARD,
  COLOR_HUMAN,
  COLOR_INTERNAL,
  COLOR_MUTED,
  COLOR_NG,
  COLOR_PLAN,
  COLOR_RETRY,
  COLOR_REVERT,
  COLOR_REVIEW,
  type Point,
} from './deliveryGraph';

/** Where things stand in the delivery graph, and how its edges run between them. A test watches that nothing collides. */

export const NODE_SIZE = { normal: { width: 152, height: 70 }, compact: { width: 130, height: 58 } } as const;
export const PERSPECTIVE_SIZE = { width: 130, height: 48 };
/** A state: its tile, and the column below it with the name and the tickets. */
export const TILE = 76;
export const STATE_WIDTH = 126;

export const SYSTEM_POS = {
  route: { x: 386, y: 304 },
  plan: { x: 573, y: 126 },
  diffSafety: { x: 551, y: 225 },
  investigate: { x: 573, y: 432 },
  reproduce: { x: 505, y: 650 },
  triage: { x: 700, y: 650 },
  aggregate: { x: 1243, y: 304 },
} as const satisfies Record<string, Point>;

export const PERSPECTIVE_POS = [
  { x: 1089, y: 222 },
  { x: 1089, y: 304 },
  { x: 1089, y: 386 },
] as const satisfies readonly Point[];

export const REVIEW_FRAME = { left: 992, top: 132, width: 328, height: 344 };
/** Its top edge lies at 416, as high as the tickets of the state above allow. */
export const TERMINAL_POS: Point = { x: 1490, y: 452 };
export const TERMINAL_SIZE = { width: 154, height: 72 };

export interface Edge {
  /** A path of the canvas, made of absolute M, L, Q and C alone. */
  course: string;
  color?: string;
  dashed?: boolean;
  opacity?: number;
  arrowless?: boolean;
  /** Crosses edges that were drawn before, and interrupts them so that it reads as a bridge. */
  bridge?: boolean;
  /** Drawn only where the project has a state that ends tickets without a result. */
  terminal?: boolean;
  label?: { text: string; at: Point; width?: number };
}

/** Straight lines through the points, with round corners. */
export function bend(radius: number, ...points: readonly (readonly [x: number, y: number])[]): string {
  const parts = points.map(([x, y], index) => {
    const [before, after] = [points[index - 1], points[index + 1]];
    if (!before) return `M${x} ${y}`;
    if (!after) return `L${x} ${y}`;
    /** The point from which the corner is rounded, on the way to a neighbour. */
    const towards = ([nextX, nextY]: readonly [number, number]) => {
      const length = Math.hypot(nextX - x, nextY - y);
      const share = Math.min(radius, length / 2) / length;
      return `${Number((x + (nextX - x) * share).toFixed(1))} ${Number((y + (nextY - y) * share).toFixed(1))}`;
    };
    return `L${towards(before)}Q${x} ${y} ${towards(after)}`;
  });
  return parts.join('');
}

/** In the order in which they are drawn. */
export const EDGES: readonly Edge[] = [
  // From intake along the main row to the implementation.
  { course: 'M123 304L187 304', color: COLOR_FORWARD },
  { course: 'M269 304L307 304', color: COLOR_INTERNAL },
  {
    course: 'M464 304C520 304 528 322 580 322C632 322 640 304 697 304',
    color: COLOR_INTERNAL,
    label: { text: 'バグ修正', at: { x: 580, y: 322 } },
  },
  // New features are planned, small changes checked.
  {
    course: bend(30, [340, 267], [340, 118], [494, 118]),
    color: COLOR_PLAN,
    label: { text: '新機能', at: { x: 412, y: 118 } },
  },
  {
    course: bend(30, [651, 126], [712, 126], [712, 263]),
    color: COLOR_PLAN,
    label: { text: 'child graph / blocks', at: { x: 696, y: 196 }, width: 84 },
  },
  { course: 'M374 267C374 238 404 225 440 225L483 225', color: COLOR_INTERNAL, dashed: true },
  { course: 'M618 236C664 236 648 286 697 286', color: COLOR_INTERNAL, dashed: true },
  // Investigations end with a person.
  {
    course: bend(30, [327, 341], [327, 432], [494, 432]),
    color: COLOR_INTERNAL,
    label: { text: '調査', at: { x: 416, y: 432 } },
  },
  { course: 'M651 446C676 446 668 472 704 472L800 472C846 472 866 480 889 505', color: COLOR_HUMAN },
  // The parallel review, and the way to completion.
  { course: 'M779 304L875 304', color: COLOR_FORWARD },
  { course: 'M957 304C994 304 984 222 1021 222', color: COLOR_REVIEW },
  { course: 'M957 304L1021 304', color: COLOR_REVIEW },
  { course: 'M957 304C994 304 984 386 1021 386', color: COLOR_REVIEW },
  { course: 'M1156 222C1188 222 1202 238 1202 272', color: COLOR_REVIEW },
  { course: 'M1156 304L1175 304', color: COLOR_REVIEW },
  { course: 'M1156 386C1188 386 1202 370 1202 336', color: COLOR_REVIEW },
  { course: 'M1310 304L1334 304', color: COLOR_REVIEW },
  { course: 'M1416 304L1479 304', color: COLOR_FORWARD },
  // What was found goes back to the implementation.
  {
    course: bend(30, [1262, 273], [1262, 110], [764, 110], [764, 263]),
    color: COLOR_RETRY,
    dashed: true,
    label: { text: 'findings → implement', at: { x: 960, y: 110 } },
  },
  {
    course: bend(30, [1375, 263], [1375, 78], [742, 78], [742, 263]),
    color: COLOR_RETRY,
    dashed: true,
    label: { text: 'verify NG → implement', at: { x: 1100, y: 78 } },
  },
  // To people, and back from them.
  { course: 'M779 326C812 326 822 345 822 385C822 462 936 428 936 505', color: COLOR_HUMAN, dashed: true },
  {
    course: bend(30, [879, 550], [351, 550], [351, 343]),
    bridge: true,
    color: COLOR_HUMAN,
    dashed: true,
    label: { text: '補足・承認後にresume', at: { x: 560, y: 550 } },
  },
  { course: 'M1560 322C1586 326 1592 342 1592 372L1592 470C1592 530 1500 536 1417 536', color: COLOR_REVERT },
  {
    course: 'M1334 546L961 546',
    color: COLOR_REVERT,
    dashed: true,
    label: { text: 'revert後はキャンセル(衝突時のみ人へ)', at: { x: 1150, y: 546 } },
  },
  {
    course: bend(20, [495, 146], [469, 146], [469, 526], [879, 526]),
    color: COLOR_HUMAN,
    dashed: true,
    opacity: 0.6,
    label: { text: 'split approval', at: { x: 752, y: 526 } },
  },
  {
    course: bend(24, [961, 566], [1004, 566], [1004, 692], [1490, 692], [1490, 491]),
    bridge: true,
    color: COLOR_MUTED,
    dashed: true,
    opacity: 0.55,
    terminal: true,
  },
  // Failed integration tests: reproduced, judged, and handed on.
  {
    course: bend(30, [327, 402], [327, 650], [426, 650]),
    color: COLOR_NG,
    label: { text: '結合テストNG', at: { x: 327, y: 594 } },
  },
  { course: 'M583 650L621 650', color: COLOR_NG, label: { text: 'NG再現', at: { x: 602, y: 626 }, width: 35 } },
  {
    course: 'M662 613L662 360C662 336 672 324 697 323',
    color: COLOR_NG,
    label: { text: '実装で直す / 仕様書修正', at: { x: 662, y: 581 } },
  },
  {
    course: bend(24, [778, 650], [822, 650], [822, 572], [879, 572]),
    color: COLOR_HUMAN,
    dashed: true,
    label: { text: '不明', at: { x: 822, y: 612 } },
  },
  {
    course: `${bend(24, [452, 687], [452, 738], [1130, 738], [1130, 692])}M700 687L700 738`,
    color: COLOR_MUTED,
    dashed: true,
    opacity: 0.55,
    arrowless: true,
    terminal: true,
    label: { text: '再現せず / テスト側の不備 → キャンセル(動画は削除)', at: { x: 920, y: 738 } },
  },
];

/** Where the way of failed tests leaves that of investigations. */
export const NG_START: Point = { x: 327, y: 402 };
/** Where what needs no change joins the way to the end. */
export const NG_END: Point = { x: 1130, y: 692 };
