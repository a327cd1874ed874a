import { COLORS, tone } from '../draw/colors';

// The slanted view of all buildings: x runs right and down, y left and down, z up; a plot is 100 by 100. Light comes from the left.

export type Point = [x: number, y: number, z: number];
export type Flat = [x: number, y: number];

/** A drawn part of a building. Its corners in space decide its place in the depth order, its outline and its shadow. */
export interface Part {
  points: Point[];
  svg: string;
  /** The corners of each single solid, if the part joins several solids. */
  shapes?: Point[][];
  /** The part has no outline and no shadow. */
  thin?: boolean;
  /** The part lies on the ground, below all others. */
  flat?: boolean;
}

/** A part, a list of parts, or nothing, so that a list can contain conditions. */
export type Parts = Part | false | 0 | '' | undefined | Parts[];

export interface Face {
  points: Point[];
  color?: string;
  /** Number of rows of tiles. */
  rows?: number;
}

export const range = (count: number): number[] => Array.from({ length: Math.max(0, count) }, (_, i) => i);
export const project = (x: number, y: number, z = 0): Flat => [(x - y) * 0.866, (x + y) * 0.5 - z];
export const interpolate = <T extends number[]>(a: T, b: T, share: number): T =>
  a.map((value, i) => value + (b[i] - value) * share) as T;
const pointText = (point: Flat): string => point.map((value) => +value.toFixed(1)).join(' ');
const outlinePath = (points: Flat[]): string => `M${points.map(pointText).join('L')}Z`;

/**
 * A number from 0 to 1 that looks random but is always the same for a seed. A building therefore looks the same in
 * every build.
 */
export function chance(seed: number): number {
  const value = Math.sin(seed * 127.1 + 11.7) * 43758.5;
  return value - Math.floor(value);
}

export const outlined = (points: Flat[], fill: string, width = 1, edge = COLORS.ink): string =>
  `<path d="${outlinePath(points)}" fill="${fill}" stroke="${edge}" stroke-width="${width}" stroke-linejoin="round"/>`;

/** The convex hull of the points. */
function hull(points: Flat[]): Flat[] {
  const sorted = [...points].sort((a, b) => a[0] - b[0] || a[1] - b[1]);
  const half = (side: Flat[]): Flat[] => {
    const kept: Flat[] = [];
    for (const point of side) {
      for (;;) {
        const [a, b] = kept.slice(-2);
        if (!b || (b[0] - a[0]) * (point[1] - a[1]) - (b[1] - a[1]) * (point[0] - a[0]) > 0) break;
        kept.pop();
      }
      kept.push(point);
    }
    return kept.slice(0, -1);
  };
  return [...half(sorted), ...half(sorted.reverse())];
}

/** Rows of tiles or stones on a face. */
function tiles([a, b, c, d = c]: Point[], rows: number, color: string): string {
  const at = (across: number, up: number): string =>
    pointText(project(...interpolate(interpolate(a, d, up), interpolate(b, c, up), across)));
  const count = Math.max(2, Math.round(Math.hypot(b[0] - a[0], b[1] - a[1], b[2] - a[2]) / 9));
  let path = '';
  for (const row of range(rows)) {
    if (row) path += `M${at(0, row / rows)}L${at(1, row / rows)}`;
    const shift = (row % 2) / 2;
    for (const tile of range(count))
      if (tile + shift)
        path += `M${at((tile + shift) / count, row / rows)}L${at((tile + shift) / count, (row + 0.6) / rows)}`;
  }
  return `<path d="${path}" stroke="${tone(color, 0.74)}" stroke-width=".9" fill="none"/>`;
}

interface SolidOptions {
  /** Whether the faces have no lines between them, as on round things. */
  smooth?: boolean;
  /** Whether the lines have the colour of the solid, as on rocks. */
  rough?: boolean;
  shapes?: Point[][];
  flat?: boolean;
}

/**
 * Draws a solid without hollows. Faces that look away are left out. The others are brighter the more they face the
 * light.
 */
export function solid(faces: (Point[] | Face)[], color: string, { smooth, rough, ...more }: SolidOptions = {}): Part {
  const allFaces = faces.map((face): Face => (Array.isArray(face) ? { points: face } : face));
  const points = allFaces.flatMap((face) => face.points);
  const middle = [0, 1, 2].map((axis) => points.reduce((sum, point) => sum + point[axis], 0) / points.length);
  let svg = '';
  for (const { points: corners, color: faceColor = color, rows } of allFaces) {
    const normal = [0, 1, 2].map((axis) => {
      const u = (axis + 1) % 3;
      const v = (axis + 2) % 3;
      return corners.reduce((sum, a, i) => {
        const b = corners[(i + 1) % corners.length];
        return sum + a[u] * b[v] - a[v] * b[u];
      }, 0);
    });
    const outward =
      normal.reduce((sum, value, axis) => sum + value * (corners[0][axis] - middle[axis]), 0) < 0 ? -1 : 1;
    const [x, y, z] = normal.map((value) => value / (outward * Math.hypot(...normal)));
    if (!(x + y + z > 0.02)) continue;
    const fill = tone(faceColor, 0.87 - 0.2 * x + 0.13 * y + 0.2 * z);
    const edge = smooth ? fill : rough ? tone(fill, 0.66) : COLORS.ink;
    svg +=
      outlined(
        corners.map((corner) => project(...corner)),
        fill,
        smooth ? 0.6 : 1.1,
        edge,
      ) + (rows ? tiles(corners, rows, fill) : '');
  }
  return { points, svg, ...more };
}

const SIDES = { left: '.866 .5 0 1', right: '.866 -.5 0 1', top: '.866 .5 -.866 .5', viewer: '1 0 0 1' };
export type Side = keyof typeof SIDES;

/**
 * Places a drawing on a wall, where u runs right and v down. The left wall is lit, and the right one is in the shade.
 * On the side "viewer", the drawing stands upright and faces the viewer.
 */
export const drawOnWall = (side: Side, point: Point, drawing = ''): string =>
  drawing && `<g transform="matrix(${SIDES[side]} ${pointText(project(...point))})">${drawing}</g>`;

/** A flat upright drawing, such as a person or a flag. */
export const card = (
  x: number,
  y: number,
  z: number,
  height: number,
  drawing: string,
  side: Side = 'viewer',
  width = 0,
): Part => ({
  points: [
    [x, y, z],
    [x + (side === 'left' ? width : 0), y - (side === 'right' ? width : 0), z + height],
  ],
  svg: drawOnWall(side, [x, y, z], drawing),
  thin: true,
});

const flatten = (parts: Parts): Part[] => (Array.isArray(parts) ? parts.flatMap(flatten) : parts ? [parts] : []);

/** Joins several parts to one, such as the rings of a dome. */
export function joined(list: Parts): Part {
  const parts = flatten(list);
  return {
    points: parts.flatMap((part) => part.points),
    shapes: parts.flatMap((part) => part.shapes ?? [part.points]),
    svg: parts.map((part) => part.svg).join(''),
  };
}

interface Placed {
  part: Part;
  low: number[];
  high: number[];
  /** Upper left and lower right corner of the rectangle around the part in the picture. */
  from: number[];
  to: number[];
}

/** The parts in the order in which they are drawn, from back to front. */
function sorted(parts: Part[]): Part[] {
  const placed = parts.map((part): Placed => {
    const flat = part.points.map((point) => project(...point));
    const room = part.thin ? 9 : 0;
    const bounds = (points: number[][], pick: (...values: number[]) => number, add: number) =>
      points[0].map((_, axis) => pick(...points.map((point) => point[axis])) + add);
    return {
      part,
      low: bounds(part.points, Math.min, 0),
      high: bounds(part.points, Math.max, 0),
      from: bounds(flat, Math.min, -room),
      to: bounds(flat, Math.max, room),
    };
  });
  const gap = (a: Placed, b: Placed) => Math.max(...a.high.map((value, axis) => b.low[axis] - value));
  const meet = (a: Placed, b: Placed) => a.from.every((from, axis) => from < b.to[axis] && b.from[axis] < a.to[axis]);
  const seen = new Set<Placed>();
  const order: Part[] = [];
  const put = (one: Placed): void => {
    if (seen.has(one)) return;
    seen.add(one);
    for (const other of placed)
      if (!seen.has(other) && meet(one, other) && gap(one, other) < 0 && gap(other, one) > gap(one, other)) put(other);
    order.push(one.part);
  };
  const nearness = ({ low: [x, y, z] }: Placed) => x + y + z;
  [...placed].sort((a, b) => nearness(a) - nearness(b)).forEach(put);
  return order;
}

const SHADOW_LENGTH = 60;

/** Draws a whole building. 0,0 is the upper corner of its plot. The picture must contain `DEFS` once. */
export function drawParts(list: Parts): string {
  const allParts = flatten(list);
  const parts = sorted(allParts.filter((part) => !part.flat));
  const silhouette = (part: Part, place: (point: Point) => Flat): string =>
    part.thin ? '' : (part.shapes ?? [part.points]).map((points) => outlinePath(hull(points.map(place)))).join('');
  const edge = (part: Part) => silhouette(part, (point) => project(...point));
  const shadow = (part: Part) =>
    silhouette(part, ([x, y, z]) => {
      const reach = Math.min(z, SHADOW_LENGTH);
      return project(x + reach * 0.46 + 1, y - reach * 0.14 + 1);
    });
  const ink = (path: string, width: number) =>
    path &&
    `<path d="${path}" fill="${COLORS.ink}" stroke="${COLORS.ink}" stroke-width="${width}" stroke-linejoin="round"/>`;
  const large = (part: Part) => {
    const columns = part.points.map((point) => project(...point)[0]);
    return Math.max(...columns) - Math.min(...columns) > 22;
  };
  return (
    allParts
      .filter((part) => part.flat)
      .map((part) => part.svg)
      .join('') +
    `<path fill="${COLORS.shade}" opacity=".34" filter="url(#soft)" d="${parts.map(shadow).join('')}"/>` +
    ink(parts.filter(large).map(edge).join(''), 3.8) +
    parts.map((part) => ink(edge(part), 2) + part.svg).join('')
  );
}

export const DEFS =
  '<defs><filter id="soft" x="-20%" y="-20%" width="140%" height="140%"><feGaussianBlur stdDeviation="1.8"/></filter>' +
  '<radialGradient id="glow"><stop offset="0" stop-color="#ffb640" stop-opacity=".8"/><stop offset="1" stop-color="#ff8a20" stop-opacity="0"/></radialGradient></defs>';
