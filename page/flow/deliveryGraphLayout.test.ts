/*
 * Checks the drawing of the delivery graph by geometry alone. States with their captions, system
 * nodes, perspectives, the terminal and edge labels become named boxes. One test compares boxes
 * with boxes, the other compares sampled points of the edges with boxes. Collisions are collected
 * as strings and held against an empty list, so a failure names what collides.
 */
import { expect, test } from 'vitest';
import { POS, type Point } from './deliveryGraph';
import {
  EDGES,
  NODE_SIZE,
  PERSPECTIVE_POS,
  PERSPECTIVE_SIZE,
  STATE_WIDTH,
  SYSTEM_POS,
  TERMINAL_POS,
  TERMINAL_SIZE,
  TILE,
} from './deliveryGraphLayout';

interface Box {
  name: string;
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/**
 * The point is the centre: the terminal, 154 by 72 around (1490, 452), spans 1413 to 1567 across
 * and 416 to 488 down.
 */
const around = (name: string, { x, y }: Point, { width, height }: { width: number; height: number }): Box => ({
  name,
  left: x - width / 2,
  top: y - height / 2,
  right: x + width / 2,
  bottom: y + height / 2,
});

/** The name, the description and two rows of tickets under a state's tile. */
const CAPTION_HEIGHT = 72;
const COMPACT = ['diffSafety', 'aggregate'];

const nodes: Box[] = [
  ...Object.entries(POS).flatMap(([name, at]) => [
    around(name, at, { width: TILE, height: TILE }),
    around(
      `${name} (text)`,
      { x: at.x, y: at.y + TILE / 2 + CAPTION_HEIGHT / 2 },
      { width: STATE_WIDTH, height: CAPTION_HEIGHT },
    ),
  ]),
  ...Object.entries(SYSTEM_POS).map(([name, at]) =>
    around(name, at, COMPACT.includes(name) ? NODE_SIZE.compact : NODE_SIZE.normal),
  ),
  ...PERSPECTIVE_POS.map((at, index) => around(`perspective ${index}`, at, PERSPECTIVE_SIZE)),
  around('terminal', TERMINAL_POS, TERMINAL_SIZE),
];

/** As wide as the text is drawn: 12 pixels for a full-width character, 7 for another. */
const textWidth = (text: string) => [...text].reduce((sum, char) => sum + (char > '\u2fff' ? 12 : 7), 12);

/**
 * The course stays with the box so that an edge can later be told from its own label. Without a
 * set width the text decides: the 14 characters of "split approval" give 14 × 7 + 12 = 110.
 */
const labels = EDGES.flatMap(({ label, course }) =>
  label
    ? [
        {
          course,
          ...around(label.text, label.at, {
            width: label.width ?? textWidth(label.text),
            height: label.width ? 34 : 19,
          }),
        },
      ]
    : [],
);

/** Points of a path, some two pixels apart. */
function pointsOn(course: string): Point[] {
  // Outlasts a single command, since a curve starts where the one before it ended.
  let at: Point = { x: 0, y: 0 };
  return [...course.matchAll(/([MLQC])([^MLQC]+)/g)].flatMap(([, command, text = '']) => {
    const numbers = text.split(' ').map(Number);
    const controls = [at];
    for (let i = 0; i < numbers.length; i += 2) controls.push({ x: numbers[i] ?? 0, y: numbers[i + 1] ?? 0 });
    at = controls.at(-1) ?? at;
    if (command === 'M') return [];
    return Array.from({ length: 400 }, (_, step) => onCurve(controls, step / 399));
  });
}

/**
 * Moves neighbouring points towards each other by the share t until one is left. For (0, 0), (10,
 * 0), (10, 10) and t = 0.5 that gives (5, 0) and (10, 5), then (7.5, 2.5).
 */
function onCurve(controls: readonly Point[], t: number): Point {
  const [first = { x: 0, y: 0 }, ...others] = controls;
  if (others.length === 0) return first;
  const closer = others.map((to, index) => {
    const from = controls[index] ?? to;
    return { x: from.x + (to.x - from.x) * t, y: from.y + (to.y - from.y) * t };
  });
  return onCurve(closer, t);
}

const holds = (box: Box, { x, y }: Point) => x > box.left && x < box.right && y > box.top && y < box.bottom;
const overlap = (a: Box, b: Box) => a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
/**
 * When a list is compared with itself, just later places count, so no box meets itself and no pair
 * is reported twice.
 */
const pairs = <A extends Box, B extends Box>(some: readonly A[], others: readonly B[]) =>
  some.flatMap((a, index) =>
    others
      .filter((b, place) => (Object.is(some, others) ? place > index : true) && overlap(a, b))
      .map((b) => `${a.name} / ${b.name}`),
  );

test('nothing in the delivery graph covers anything else', () => {
  expect(pairs(nodes, nodes)).toEqual([]);
  expect(pairs(labels, nodes)).toEqual([]);
  expect(pairs(labels, labels)).toEqual([]);
});

test('no edge runs through a node or under the label of another', () => {
  const collisions = EDGES.flatMap(({ course }) => {
    const points = pointsOn(course);
    // An edge may run under its own label, which sits on it.
    const boxes = [...nodes, ...labels.filter((label) => label.course !== course)];
    return boxes.filter((box) => points.some((point) => holds(box, point))).map(({ name }) => `${name}: ${course}`);
  });
  expect(collisions).toEqual([]);
});
