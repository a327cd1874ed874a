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
  tileRows?: number;
}

export const range = (count: number): number[] => Array.from({ length: Math.max(0, count) }, (_, i) => i);
/** The place of a point in the picture. */
export const project = (x: number, y: number, z = 0): Flat => [(x - y) * 0.866, (x + y) * 0.5 - z];
/** The point between `a` and `b`: `a` for the share 0, `b` for 1. */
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

/** Whether the line from `a` over `b` to `c` turns right at `b`, as an outline does that is drawn clockwise. */
const turnsRight = (a: Flat, b: Flat, c: Flat) => (b[0] - a[0]) * (c[1] - a[1]) - (b[1] - a[1]) * (c[0] - a[0]) > 0;

/** Half of the convex hull, through sorted points. The last point is left out: the other half begins there. */
function halfHull(sortedPoints: Flat[]): Flat[] {
  const outline: Flat[] = [];
  for (const point of sortedPoints) {
    // Removes points at which the outline would bend inwards.
    while (outline.length > 1 && !turnsRight(outline.at(-2)!, outline.at(-1)!, point)) outline.pop();
    outline.push(point);
  }
  return outline.slice(0, -1);
}

/** The convex hull of the points, which is the shortest outline around all of them. */
function hull(points: Flat[]): Flat[] {
  const leftToRight = [...points].sort((a, b) => a[0] - b[0] || a[1] - b[1]);
  const upperHalf = halfHull(leftToRight);
  const lowerHalf = halfHull([...leftToRight].reverse());
  return [...upperHalf, ...lowerHalf];
}

const TILE_WIDTH = 9;
/** Length of the line between two tiles of a row, as a share of the row's height. */
const SIDE_LINE_LENGTH = 0.6;

/**
 * Draws the tiles of a roof as lines: a long one below each row, and a short one at the left of each tile. Every second
 * row is shifted by half a tile. A face with three corners ends in a point.
 */
function tiles([leftFoot, rightFoot, rightTop, leftTop = rightTop]: Point[], rows: number, color: string): string {
  /** A point of the face in the picture. `across` is 0 at the left and 1 at the right, `up` 0 at the foot and 1 at the top. */
  const at = ([across, up]: Flat): string => {
    const leftEnd = interpolate(leftFoot, leftTop, up);
    const rightEnd = interpolate(rightFoot, rightTop, up);
    return pointText(project(...interpolate(leftEnd, rightEnd, across)));
  };
  const line = (from: Flat, to: Flat): string => `M${at(from)}L${at(to)}`;
  const lowerEdge = Math.hypot(...rightFoot.map((value, axis) => value - leftFoot[axis]));
  const tilesPerRow = Math.max(2, Math.round(lowerEdge / TILE_WIDTH));
  let path = '';
  for (const row of range(rows)) {
    const footOfRow = row / rows;
    const topOfSideLines = (row + SIDE_LINE_LENGTH) / rows;
    // Lines at the very edge of the face would double its outline.
    if (row > 0) path += line([0, footOfRow], [1, footOfRow]);
    const shift = row % 2 ? 0.5 : 0;
    for (const tile of range(tilesPerRow)) {
      const leftOfTile = (tile + shift) / tilesPerRow;
      if (leftOfTile > 0) path += line([leftOfTile, footOfRow], [leftOfTile, topOfSideLines]);
    }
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

/** A vector that is perpendicular to a face, by Newell's method: its parts are the areas seen along the three axes. */
function normalOf(corners: Point[]): number[] {
  /** Twice the area of the face as it is seen along an axis. Negative if it is seen from behind. */
  const areaAlong = (axis: number) => {
    const [u, v] = [(axis + 1) % 3, (axis + 2) % 3];
    return corners.reduce((sum, corner, i) => {
      const next = corners[(i + 1) % corners.length];
      return sum + corner[u] * next[v] - corner[v] * next[u];
    }, 0);
  };
  return [0, 1, 2].map(areaAlong);
}

const dotProduct = (a: number[], b: number[]): number => a.reduce((sum, value, axis) => sum + value * b[axis], 0);

/** The direction in which a face of a solid looks, away from the `middle` of the solid. Its length is 1. */
function outwardNormal(corners: Point[], middle: number[]): number[] {
  const normal = normalOf(corners);
  const fromMiddleToFace = corners[0].map((value, axis) => value - middle[axis]);
  const pointsInward = dotProduct(normal, fromMiddleToFace) < 0;
  const length = Math.hypot(...normal);
  return normal.map((value) => (pointsInward ? -value : value) / length);
}

/** Brightness of a face that looks in this direction. Tops are the brightest, and the right walls are in the shade. */
const brightness = (x: number, y: number, z: number) => 0.87 - 0.2 * x + 0.13 * y + 0.2 * z;

/** Colour and width of the lines around a face. A smooth solid has no visible lines. */
function edgeOf(fill: string, { smooth, rough }: SolidOptions): [color: string, width: number] {
  if (smooth) return [fill, 0.6];
  return [rough ? tone(fill, 0.66) : COLORS.ink, 1.1];
}

/** Below this value, the viewer sees a face so far from the side that only its edge would be visible. */
const NARROWEST_FACE = 0.02;

/**
 * Draws a solid without hollows. Faces that look away are left out. The others are brighter the more they face the
 * light.
 */
export function solid(faces: (Point[] | Face)[], color: string, { smooth, rough, ...more }: SolidOptions = {}): Part {
  const allFaces = faces.map((face): Face => (Array.isArray(face) ? { points: face } : face));
  const points = allFaces.flatMap((face) => face.points);
  const middle = [0, 1, 2].map((axis) => points.reduce((sum, point) => sum + point[axis], 0) / points.length);
  let svg = '';
  for (const { points: corners, color: faceColor = color, tileRows } of allFaces) {
    const [x, y, z] = outwardNormal(corners, middle);
    // The viewer looks from the direction 1,1,1.
    const facesViewer = x + y + z > NARROWEST_FACE;
    if (!facesViewer) continue;
    const fill = tone(faceColor, brightness(x, y, z));
    const [edgeColor, edgeWidth] = edgeOf(fill, { smooth, rough });
    const outline = corners.map((corner) => project(...corner));
    svg += outlined(outline, fill, edgeWidth, edgeColor);
    if (tileRows) svg += tiles(corners, tileRows, fill);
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

/**
 * A flat upright drawing of the given `height`, such as a person or a flag. 0,0 of the drawing is placed at `x`, `y` and
 * `z`. On a wall, the drawing begins there and is `width` wide.
 */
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
  /** The box around the part in space. */
  space: Bounds;
  /** The rectangle around the part in the picture. */
  picture: Bounds;
}

/** Lowest and highest coordinate on each axis. */
interface Bounds {
  low: number[];
  high: number[];
}

function boundsOf(points: number[][], margin = 0): Bounds {
  const valuesByAxis = points[0].map((_, axis) => points.map((point) => point[axis]));
  return {
    low: valuesByAxis.map((values) => Math.min(...values) - margin),
    high: valuesByAxis.map((values) => Math.max(...values) + margin),
  };
}

/** Room for drawings that reach over the corners of a thin part, such as the arms of a person. */
const MARGIN_OF_THIN_PARTS = 9;

/** The room that a part takes up in space and in the picture, which decide what it hides. */
function placePart(part: Part): Placed {
  const pointsInPicture = part.points.map((point) => project(...point));
  return {
    part,
    space: boundsOf(part.points),
    picture: boundsOf(pointsInPicture, part.thin ? MARGIN_OF_THIN_PARTS : 0),
  };
}

/** How far `front` begins in front of the end of `back`. Negative if the two overlap on all axes. */
const leadOf = ({ space: front }: Placed, { space: back }: Placed) =>
  Math.max(...back.high.map((backEnd, axis) => front.low[axis] - backEnd));
const overlapInPicture = ({ picture: a }: Placed, { picture: b }: Placed) =>
  a.low.every((low, axis) => low < b.high[axis] && b.low[axis] < a.high[axis]);
/** Whether `front` hides a part of `back`. If they overlap in space, the one that leads more is in front. */
const hides = (front: Placed, back: Placed) =>
  overlapInPicture(front, back) && leadOf(back, front) < 0 && leadOf(front, back) > leadOf(back, front);

/** The parts in the order in which they are drawn, from back to front. */
function sortByDepth(parts: Part[]): Part[] {
  const placedParts = parts.map(placePart);
  const nearness = ({ space: { low } }: Placed) => low[0] + low[1] + low[2];
  const fromFarToNear = [...placedParts].sort((a, b) => nearness(a) - nearness(b));
  const visited = new Set<Placed>();
  const order: Part[] = [];
  /** Adds a part to the order, but first all parts of which it hides something. */
  const add = (front: Placed): void => {
    if (visited.has(front)) return;
    visited.add(front);
    for (const back of placedParts) if (hides(front, back)) add(back);
    order.push(front.part);
  };
  fromFarToNear.forEach(add);
  return order;
}

/** Higher points cast no longer shadow, so that the shadow of a tower stays in the picture. */
const SHADOW_LENGTH = 60;
/** Width in the picture from which a part gets a thicker outline. */
const WIDE = 22;

/** The outline of a part, after `place` has put its corners into the picture. Thin parts have none. */
const silhouette = (part: Part, place: (point: Point) => Flat): string =>
  part.thin ? '' : (part.shapes ?? [part.points]).map((points) => outlinePath(hull(points.map(place)))).join('');
const outlineOf = (part: Part) => silhouette(part, (point) => project(...point));
/** The shadow of a part on the ground. The light comes from the left. */
const shadowOf = (part: Part) =>
  silhouette(part, ([x, y, z]) => {
    const reach = Math.min(z, SHADOW_LENGTH);
    return project(x + reach * 0.46 + 1, y - reach * 0.14 + 1);
  });
const ink = (path: string, width: number) =>
  path &&
  `<path d="${path}" fill="${COLORS.ink}" stroke="${COLORS.ink}" stroke-width="${width}" stroke-linejoin="round"/>`;
function isWide(part: Part): boolean {
  const columns = part.points.map((point) => project(...point)[0]);
  return Math.max(...columns) - Math.min(...columns) > WIDE;
}

/** Draws a whole building. 0,0 is the upper corner of its plot. The picture must contain `DEFS` once. */
export function drawParts(list: Parts): string {
  const allParts = flatten(list);
  const ground = allParts.filter((part) => part.flat);
  const parts = sortByDepth(allParts.filter((part) => !part.flat));
  // From below to above: the ground, the shadow, a thick outline around the building, and its parts with thin outlines.
  return (
    ground.map((part) => part.svg).join('') +
    `<path fill="${COLORS.shade}" opacity=".34" filter="url(#soft)" d="${parts.map(shadowOf).join('')}"/>` +
    ink(parts.filter(isWide).map(outlineOf).join(''), 3.8) +
    parts.map((part) => ink(outlineOf(part), 2) + part.svg).join('')
  );
}

/** The soft edge of shadows and the light of windows and fires, which the drawings refer to. */
export const DEFS =
  '<defs><filter id="soft" x="-20%" y="-20%" width="140%" height="140%"><feGaussianBlur stdDeviation="1.8"/></filter>' +
  '<radialGradient id="glow"><stop offset="0" stop-color="#ffb640" stop-opacity=".8"/><stop offset="1" stop-color="#ff8a20" stop-opacity="0"/></radialGradient></defs>';
