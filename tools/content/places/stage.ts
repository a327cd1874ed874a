import { seeded } from '../../../src/core/seeded';
import { mix, shade } from '../draw/ink';

// A stage in perspective, in metres: x to the right (0 is the middle), y up, z away from the viewer. Light falls from
// the upper left. Far things fade into the haze, and things nearer than 4.5 m are in the shade, so that every scene has
// three planes.

export const WIDTH = 1334;
export const HEIGHT = 750;

/** A point of the stage, in metres. */
export type Point = [x: number, y: number, z: number];
/** A position on a wall or a floor, in metres: `u` along it, `v` upwards or away from the viewer. */
export type Flat = [u: number, v: number];
/** Converts a position on a wall or a floor into a point of the stage. */
export type Surface = (u: number, v: number) => Point;

export interface Mood {
  haze: string;
  ink: string;
  /** Height of the viewer's eyes, in metres. */
  eye: number;
  /** Distance at which the haze is thick, in metres. */
  far: number;
}

export let mood: Mood = { haze: '#888888', ink: '#222222', eye: 1.9, far: 26 };
/** Returns the next random number from 0 to below 1. */
export let chance = seeded(1);
let lastName = 0;

/** Begins a new picture. The same seed always gives the same picture. */
export function setStage(next: Mood, seed: number): void {
  mood = next;
  chance = seeded(seed);
  lastName = 0;
}

/** A new id for a gradient or a clipping path. */
export const nextName = (): string => `p${lastName++}`;

/** Returns a random member of a list. */
export const pick = <T>(list: T[]): T => list[Math.floor(chance() * list.length)];
/** The numbers from `from` to below `to`. */
export const range = (from: number, to: number, step = 1): number[] =>
  Array.from({ length: Math.max(0, Math.ceil((to - from) / step - 1e-6)) }, (_, i) => from + i * step);
/** Draws something for each member of a list, in its order. Later drawings cover earlier ones. */
export const each = <T>(list: readonly T[], draw: (one: T, i: number) => string): string => list.map(draw).join('');
/** Draws the left (-1) and the right (1) thing of a pair. */
export const both = (draw: (side: number) => string): string => draw(-1) + draw(1);

/** The colour of a thing at depth `z`: with shade when it is near, with haze when it is far. */
export const air = (color: string, z: number): string =>
  z < 4.5
    ? mix(color, mood.ink, Math.min(0.8, (4.5 - z) * 0.9))
    : mix(color, mood.haze, Math.min(0.8, (z - 5) / mood.far));
/** Pixels per metre at a depth. */
export const scaleAt = (z: number): number => 900 / z;
/** The pixel of the picture that shows a point of the stage. */
export const project = ([x, y, z]: Point): Flat => [WIDTH / 2 + x * scaleAt(z), 350 - (y - mood.eye) * scaleAt(z)];

/** A wall that faces the viewer, at depth `z`. */
export const wall =
  (z: number): Surface =>
  (u, v) => [u, v, z];
/** A side wall, which runs away from the viewer at `x`. Its first direction is the depth. */
export const side =
  (x: number): Surface =>
  (u, v) => [x, v, u];
/** A floor or another level surface at the height `y`. */
export const ground =
  (y: number): Surface =>
  (u, v) => [u, y, v];
/** The floor with its two directions exchanged, for planks. */
export const boards =
  (y: number): Surface =>
  (u, v) => [v, y, u];

/** Width in pixels of the usual outline of a thing, if it is one metre away. */
const OUTLINE_WIDTH = 15;

/** The SVG path around points of the stage. */
export const pathAround = (points: Point[]): string =>
  `M${points
    .map((point) =>
      project(point)
        .map((value) => value.toFixed(1))
        .join(' '),
    )
    .join('L')}Z`;
/** The SVG path around a shape on a surface. */
export const outline = (surface: Surface, points: Flat[]): string => pathAround(points.map(([u, v]) => surface(u, v)));
/** The mean distance of a shape from the viewer. */
export const depthOf = (surface: Surface, points: Flat[]): number =>
  points.reduce((sum, [u, v]) => sum + surface(u, v)[2], 0) / points.length;

/**
 * Draws a shape on a wall or a floor, with its outline. `color` and outline fade with the distance. `lineWidth` is the
 * width of the outline: 1 is the usual width, 0 means no outline.
 */
export function shape(surface: Surface, points: Flat[], color: string, lineWidth = 1, ink = mood.ink): string {
  const z = depthOf(surface, points);
  return `<path d="${outline(surface, points)}" fill="${air(color, z)}" stroke="${air(ink, z)}" stroke-width="${((lineWidth * OUTLINE_WIDTH) / z).toFixed(2)}" stroke-linejoin="round"/>`;
}

export const rect = (left: number, right: number, low: number, high: number): Flat[] => [
  [left, low],
  [right, low],
  [right, high],
  [left, high],
];
/** The corners of a regular polygon that looks like a circle around u, v. */
export const ring = (u: number, v: number, radius: number, corners = 20): Flat[] =>
  range(0, corners).map((i) => [
    u + radius * Math.cos((i / corners) * 6.283),
    v + radius * Math.sin((i / corners) * 6.283),
  ]);

/** The height of an arch, as a share of its greatest one. `across` goes from -1 at the left end to 1 at the right one. */
const archHeightAt = (across: number, isPointed: boolean): number =>
  isPointed ? (1 - Math.abs(across)) ** 0.62 : Math.sqrt(1 - across * across);

/** The corners of a door or window between `left` and `right` whose top is round or, with `isPointed`, a Gothic arch. */
export function arch(left: number, right: number, low: number, high: number, isPointed = false): Flat[] {
  const middle = (left + right) / 2;
  const halfWidth = Math.abs(right - left) / 2;
  const archHeight = isPointed ? halfWidth * 1.5 : halfWidth;
  const archFoot = high - archHeight;
  const pieces = 16;
  const curvedTop = range(0, pieces + 1).map((i): Flat => {
    // From -1 to 1. The steps are smaller at both ends, where the arch is steep.
    const across = -Math.cos((i / pieces) * Math.PI);
    return [middle + (across * (right - left)) / 2, archFoot + archHeight * archHeightAt(across, isPointed)];
  });
  return [[left, low], ...curvedTop, [right, low]];
}

type Steps = [from: number, to: number, step: number];

interface TileOptions {
  /** The share of stones that are clearly visible. With few of them, the surface looks calm. */
  visibleShare?: number;
  /** How much the colours of the visible stones differ. */
  contrast?: number;
  /** The share of a stone by which every second row is shifted. */
  rowShift?: number;
}

/** Draws a stone of a wall or floor. If it is not clearly visible, its edge has the colour of the whole surface. */
function drawStone(surface: Surface, corners: Flat[], color: string, visibleShare: number, contrast: number): string {
  const isVisible = chance() < visibleShare;
  if (!isVisible) return shape(surface, corners, color, 0.5, color);
  const stoneColor = shade(color, 1 + (chance() - 0.6) * 2 * contrast);
  return shape(surface, corners, stoneColor, 0.7, shade(color, 0.78));
}

/** Covers a surface with stones, tiles or planks, which are cut off at its edges. */
export function tiles(
  surface: Surface,
  [start, end, stoneWidth]: Steps,
  [bottom, top, stoneHeight]: Steps,
  color: string,
  { visibleShare = 0.3, contrast = 0.07, rowShift = 0.5 }: TileOptions = {},
): string {
  return each(range(bottom, top, stoneHeight), (low, row) => {
    const high = Math.min(low + stoneHeight, top);
    const isShifted = row % 2 === 1;
    const rowStart = isShifted ? start - rowShift * stoneWidth : start;
    return each(range(rowStart, end, stoneWidth), (left) => {
      const corners = rect(Math.max(left, start), Math.min(left + stoneWidth, end), low, high);
      return drawStone(surface, corners, color, visibleShare, contrast);
    });
  });
}

/** How bright the sides of a box are. Light falls from the upper left. */
const BOX_LIGHT = { top: 1.18, leftSide: 1.05, front: 0.88, rightSide: 0.62, bottom: 0.55 };

/**
 * Draws a box whose left lower front corner is at x, y, z. Only the sides that the viewer sees are drawn: the front,
 * the top or the bottom, and the side that faces the middle of the stage, where he stands.
 */
export function box(
  x: number,
  y: number,
  z: number,
  width: number,
  height: number,
  depth: number,
  color: string,
  line = 1,
): string {
  const right = x + width;
  const top = y + height;
  const draw = (surface: Surface, corners: Flat[], light: number) => shape(surface, corners, shade(color, light), line);
  /** Draws the top or the bottom, which lies at the height `levelY`. */
  const drawLevel = (levelY: number, light: number) => draw(ground(levelY), rect(x, right, z, z + depth), light);
  /** Draws the left or the right side, which is at `sideX`. */
  const drawSide = (sideX: number, light: number) => draw(side(sideX), rect(z, z + depth, y, top), light);
  const isTopVisible = top < mood.eye;
  const isBottomVisible = y > mood.eye;
  // The left side of a box at the right faces the viewer, and the other way round.
  const isLeftSideVisible = x > 0;
  const isRightSideVisible = right < 0;
  return [
    isTopVisible ? drawLevel(top, BOX_LIGHT.top) : '',
    isBottomVisible ? drawLevel(y, BOX_LIGHT.bottom) : '',
    isLeftSideVisible ? drawSide(x, BOX_LIGHT.leftSide) : '',
    isRightSideVisible ? drawSide(right, BOX_LIGHT.rightSide) : '',
    draw(wall(z), rect(x, right, y, top), BOX_LIGHT.front),
  ].join('');
}

interface LatheOptions {
  /** Colour of the upper end, such as the wine in a jug. */
  top?: string;
  /** Lines around the body, each by its radius and height. */
  hoops?: Flat[];
  line?: number;
}

/** The ends of a ring. */
const LEFT = -1;
const RIGHT = 1;

/** Level rings around an upright line at x, z, as the viewer sees them. Heights are counted from `y`. */
class Rings {
  private readonly scale: number;

  constructor(
    private readonly x: number,
    private readonly y: number,
    private readonly z: number,
  ) {
    this.scale = scaleAt(z);
  }

  /** The height of a ring by its width. Negative for a ring above the viewer's eyes, which he sees from below. */
  flatness(height: number): number {
    return (mood.eye - this.y - height) / this.z;
  }

  /** The `LEFT` or `RIGHT` end of a ring, for a path. */
  end(radius: number, height: number, side: number): string {
    const [middleX, pointY] = project([this.x, this.y + height, this.z]);
    return `${(middleX + side * radius * this.scale).toFixed(1)} ${pointY.toFixed(1)}`;
  }

  /** Continues a path along the upper or lower half of a ring, to its `LEFT` or `RIGHT` end. */
  half(radius: number, height: number, isUpper: boolean, toSide: number): string {
    const width = (radius * this.scale).toFixed(1);
    const halfHeight = (radius * this.scale * Math.abs(this.flatness(height)) + 0.01).toFixed(1);
    const isClockwise = isUpper === (toSide === RIGHT);
    return `A${width} ${halfHeight} 0 0 ${isClockwise ? 1 : 0} ${this.end(radius, height, toSide)}`;
  }

  /** Continues a path along the half that is nearer to the viewer. */
  nearHalf(radius: number, height: number, toSide: number): string {
    const isAboveEyes = this.flatness(height) <= 0;
    return this.half(radius, height, isAboveEyes, toSide);
  }

  /** The path of the half that is nearer to the viewer, from the left to the right. */
  front(radius: number, height: number): string {
    return `M${this.end(radius, height, LEFT)}${this.nearHalf(radius, height, RIGHT)}`;
  }

  /** The whole ring as attributes of an ellipse. */
  ellipse(radius: number, height: number): string {
    const [middleX, middleY] = project([this.x, this.y + height, this.z]);
    const width = radius * this.scale;
    return `cx="${middleX}" cy="${middleY}" rx="${width}" ry="${width * this.flatness(height)}"`;
  }
}

/** The outline of a round body: up its left side, over its upper end, down its right side, and back along its foot. */
function outlineOfBody(rings: Rings, profile: Flat[]): string {
  const [footRadius, foot] = profile[0];
  const [topRadius, top] = profile[profile.length - 1];
  const leftSide = profile.map(([radius, height]) => rings.end(radius, height, LEFT));
  const rightSide = profile.slice(0, -1).map(([radius, height]) => rings.end(radius, height, RIGHT));
  const overTop = rings.half(topRadius, top, true, RIGHT);
  return `M${leftSide.join('L')}${[overTop, ...rightSide.toReversed()].join('L')}${rings.nearHalf(footRadius, foot, LEFT)}Z`;
}

/**
 * Draws a round upright body such as a column or a jug, with the middle of its foot at x, y, z. `profile` holds its
 * radius and height at several points, from the bottom up.
 */
export function lathe(
  x: number,
  y: number,
  z: number,
  color: string,
  profile: Flat[],
  { top: topColor = shade(color, 1.15), hoops = [], line: lineScale = 1 }: LatheOptions = {},
): string {
  const rings = new Rings(x, y, z);
  const path = outlineOfBody(rings, profile);
  const lineWidth = (lineScale * OUTLINE_WIDTH) / z;
  // Colours fade with the distance.
  const ink = air(mood.ink, z);
  const body = `<path d="${path}" fill="${air(color, z)}" stroke="${ink}" stroke-width="${lineWidth}" stroke-linejoin="round"/>`;
  const roundShade = `<path d="${path}" fill="url(#round)"/>`;
  const drawnHoops = each(
    hoops,
    (hoop) => `<path d="${rings.front(...hoop)}" fill="none" stroke="${ink}" stroke-width="${lineWidth * 1.6}"/>`,
  );
  const [topRadius, topHeight] = profile[profile.length - 1];
  const isTopVisible = rings.flatness(topHeight) > 0;
  const upperEnd = isTopVisible
    ? `<ellipse ${rings.ellipse(topRadius, topHeight)} fill="${air(topColor, z)}" stroke="${ink}" stroke-width="${lineWidth}"/>`
    : '';
  return body + roundShade + drawnHoops + upperEnd;
}

/**
 * Draws a ball around x, y, z. `flatness` is its height by its width, such as 0.45 for a coin that lies on the ground.
 * Far balls are smaller, and their colours fade into the haze.
 */
export function dot(
  x: number,
  y: number,
  z: number,
  radius: number,
  color: string,
  flatness = 1,
  ink = mood.ink,
): string {
  const [centreX, centreY] = project([x, y, z]);
  const width = radius * scaleAt(z);
  const lineWidth = 10 / z;
  return `<ellipse cx="${centreX.toFixed(1)}" cy="${centreY.toFixed(1)}" rx="${width.toFixed(1)}" ry="${(width * flatness).toFixed(1)}" fill="${air(color, z)}" stroke="${air(ink, z)}" stroke-width="${lineWidth.toFixed(2)}"/>`;
}
