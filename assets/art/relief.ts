import { type Colour, HEIGHT, step, WIDTH } from './canvas';

/** A solid body in front of a wall; x and y are points of the picture, z is the way towards the viewer. */
export interface Body {
  colour: Colour;
  /** The box that holds it: left, top, right, bottom. */
  bounds: readonly [number, number, number, number];
  /** How far a point is from its surface; below 0 inside. */
  distance: (x: number, y: number, z: number) => number;
}

/** Towards the light, at the upper left; everything lies below the top, and no shadow is longer than the reach. */
const sun = { x: -0.44, y: -0.56, z: 0.7 };
const TOP = 300;
const REACH = 400;
const TILE = 40;

const linear = (channel: number) => (channel / 255) ** 2.2;
/** Bright light is held back a little, so that pale clay keeps its form. */
const display = (light: number) =>
  255 * (light < 0.85 ? light : 0.85 + 0.18 * (1 - Math.exp((0.85 - light) / 0.18))) ** (1 / 2.2);

/** Lights bodies of clay in front of a wall, and answers with the colour of each point of the picture. */
export function relief(wall: Colour, bodies: readonly Body[]): (x: number, y: number) => Colour {
  const columns = Math.ceil(WIDTH / TILE) + 1;
  const near = Array.from({ length: columns * (Math.ceil(HEIGHT / TILE) + 1) }, (_, tile) => {
    const [x, y] = [(tile % columns) * TILE, Math.floor(tile / columns) * TILE];
    return bodies.filter(
      ({ bounds: [left, top, right, bottom] }) =>
        left < x + TILE + 110 && top < y + TILE + 110 && right > x - REACH * 0.7 && bottom > y - REACH * 0.8,
    );
  });

  /** The light on a point: direct, from the sky around, and mirrored; then the skin it falls on. */
  function lightAt(x: number, y: number, around: readonly Body[]) {
    let skin = wall;
    /** How far a point is from the nearest body, whose colour is noted. */
    const gap = (px: number, py: number, pz: number) => {
      // Hands leave nothing quite round or straight.
      const bx = px + 3.5 * Math.sin(py / 71 + pz / 90);
      const by = py + 3.5 * Math.sin(px / 83 + 1);
      let least = pz;
      skin = wall;
      for (const body of around) {
        const free = body.distance(bx, by, pz);
        if (free < least) [least, skin] = [free, body.colour];
      }
      return least;
    };

    let z = around.length ? TOP : 0;
    for (let count = 0; z > 0 && count < 90; count += 1) {
      const free = gap(x, y, z);
      z -= free * 0.9;
      if (free < 0.1) break;
    }

    const e = 0.8;
    const slope = [
      gap(x + e, y, z) - gap(x - e, y, z),
      gap(x, y + e, z) - gap(x, y - e, z),
      gap(x, y, z + e) - gap(x, y, z - e),
    ];
    const [nx = 0, ny = 0, nz = 1] = slope.map((part) => part / Math.hypot(...slope));

    let open = 1;
    for (let way = 6; around.length && open > 0 && way < REACH && z + way * sun.z < TOP; ) {
      const free = gap(x + nx * 2 + sun.x * way, y + ny * 2 + sun.y * way, z + nz * 2 + sun.z * way);
      open = Math.min(open, 0.5 + free / (0.75 * way));
      way += Math.min(26, Math.max(3, free * 0.7));
    }

    let air = 1;
    for (const way of [10, 28, 64, 110]) {
      air *= 1 - 0.28 * Math.max(0, 1 - gap(x + nx * way, y + ny * way, z + nz * way) / way);
    }

    const facing = nx * sun.x + ny * sun.y + nz * sun.z;
    gap(x, y, z); // The last look around notes the skin at the point itself.
    return {
      direct: Math.max(0, facing * 0.8 + 0.2) * step(0, 1, open),
      sky: (0.8 + 0.2 * nz - 0.1 * ny) * (0.25 + 0.75 * air),
      gleam: 0.05 * Math.max(0, 2 * facing * nz - sun.z) ** 9 * step(0, 1, open),
      skin,
    };
  }

  /** The wall where nothing is near has the wall's own colour. */
  const bare = lightAt(0, 0, []);
  const shadeAt = (x: number, y: number): Colour => {
    const around = near[Math.floor(Math.max(0, y) / TILE) * columns + Math.floor(Math.max(0, x) / TILE)] ?? [];
    if (around.length === 0) return wall;
    const { direct, sky, gleam, skin } = lightAt(x, y, around);
    const shade = (channel: 0 | 1 | 2, warmth: number) => {
      const light = (0.5 * warmth * direct) / bare.direct + ((1 - 0.5 * warmth) * sky) / bare.sky;
      return display(linear(skin[channel]) * light + gleam - bare.gleam);
    };
    return [shade(0, 1.04), shade(1, 1), shade(2, 0.95)];
  };

  const plain = Array.from({ length: HEIGHT + 1 }, (_, y) =>
    Array.from({ length: WIDTH + 1 }, (_, x) => shadeAt(x, y)),
  );
  const thirds = [-1, 0, 1].flatMap((down) => [-1, 0, 1].map((right) => [right / 3, down / 3] as const));

  /** Where neighbours differ an outline passes: nine finer points are averaged there. */
  return (x, y) => {
    const colour = plain[y]?.[x] ?? wall;
    const neighbours = [plain[y]?.[x + 1], plain[y + 1]?.[x], plain[y]?.[x - 1], plain[y - 1]?.[x]];
    const smooth = neighbours.every(
      (other = colour) => Math.abs(other[0] - colour[0]) + Math.abs(other[2] - colour[2]) < 9,
    );
    if (smooth) return colour;
    const finer = thirds.map(([right, down]) => shadeAt(x + right, y + down));
    const mean = (channel: 0 | 1 | 2) => finer.reduce((sum, point) => sum + point[channel], 0) / finer.length;
    return [mean(0), mean(1), mean(2)];
  };
}
