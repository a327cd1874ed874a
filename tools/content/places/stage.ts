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

/** The SVG path around a shape on a surface. */
export const outline = (surface: Surface, points: Flat[]): string =>
  `M${points
    .map(([u, v]) =>
      project(surface(u, v))
        .map((value) => value.toFixed(1))
        .join(' '),
    )
    .join('L')}Z`;
/** The mean distance of a shape from the viewer. */
export const depthOf = (surface: Surface, points: Flat[]): number =>
  points.reduce((sum, [u, v]) => sum + surface(u, v)[2], 0) / points.length;

/**
 * Draws a shape on a wall or a floor, with its outline. `color` and outline fade with the distance. `lineWidth` is the
 * width of the outline: 1 is the usual width, 0 means no outline.
 */
export function shape(surface: Surface, points: Flat[], color: string, lineWidth = 1, ink = mood.ink): string {
  const z = depthOf(surface, points);
  return `<path d="${outline(surface, points)}" fill="${air(color, z)}" stroke="${air(ink, z)}" stroke-width="${((lineWidth * 15) / z).toFixed(2)}" stroke-linejoin="round"/>`;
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

/** The corners of a door or window between `left` and `right` whose top is round or, with `pointed`, a Gothic arch. */
export function arch(left: number, right: number, low: number, high: number, pointed = false): Flat[] {
  const archHeight = (Math.abs(right - left) / 2) * (pointed ? 1.5 : 1);
  const curvedTop = range(0, 17).map((i): Flat => {
    const across = -Math.cos((i / 16) * Math.PI);
    return [
      (left + right) / 2 + (across * (right - left)) / 2,
      high - archHeight + archHeight * (pointed ? (1 - Math.abs(across)) ** 0.62 : Math.sqrt(1 - across * across)),
    ];
  });
  return [[left, low], ...curvedTop, [right, low]];
}

type Steps = [from: number, to: number, step: number];

/**
 * Covers a surface with stones, tiles or planks. Only the share `some` of them is clearly visible, so that the surface
 * looks calm. `vary` is how much their colours differ. Every second row is shifted by the share `shift` of a stone.
 */
export function tiles(
  on: Surface,
  [start, end, stoneWidth]: Steps,
  [bottom, top, stoneHeight]: Steps,
  color: string,
  { some: visibleShare = 0.3, vary: contrast = 0.07, shift: rowShift = 0.5 } = {},
): string {
  return each(range(bottom, top, stoneHeight), (low, row) =>
    each(range(start - (row % 2) * rowShift * stoneWidth, end, stoneWidth), (left) => {
      const isVisible = chance() < visibleShare;
      const stoneColor = isVisible ? shade(color, 1 + (chance() - 0.6) * 2 * contrast) : color;
      return shape(
        on,
        rect(Math.max(left, start), Math.min(left + stoneWidth, end), low, Math.min(low + stoneHeight, top)),
        stoneColor,
        isVisible ? 0.7 : 0.5,
        isVisible ? shade(color, 0.78) : color,
      );
    }),
  );
}

/**
 * Draws a box whose left lower front corner is at x, y, z. Only the sides that the viewer sees are drawn: the front,
 * the top or the bottom, and the side that faces the middle of the stage.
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
  const isBelowEyes = top < mood.eye;
  const isAboveEyes = y > mood.eye;
  const isAtRight = x > 0;
  const isAtLeft = right < 0;
  let topOrBottom = '';
  if (isBelowEyes) topOrBottom = shape(ground(top), rect(x, right, z, z + depth), shade(color, 1.18), line);
  else if (isAboveEyes) topOrBottom = shape(ground(y), rect(x, right, z, z + depth), shade(color, 0.55), line);
  let flank = '';
  if (isAtRight) flank = shape(side(x), rect(z, z + depth, y, top), shade(color, 1.05), line);
  else if (isAtLeft) flank = shape(side(right), rect(z, z + depth, y, top), shade(color, 0.62), line);
  return topOrBottom + flank + shape(wall(z), rect(x, right, y, top), shade(color, 0.88), line);
}

interface LatheOptions {
  /** Colour of the upper end, such as the wine in a jug. */
  top?: string;
  /** Lines around the body, each by its radius and height. */
  hoops?: Flat[];
  line?: number;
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
  { top, hoops = [], line = 1 }: LatheOptions = {},
): string {
  const scale = scaleAt(z);
  const edgePoint = (radius: number, height: number, side: number) => {
    const [middleX, pointY] = project([x, y + height, z]);
    return `${(middleX + side * radius * scale).toFixed(1)} ${pointY.toFixed(1)}`;
  };
  // How much of a level ring the viewer sees, as height by width. Negative for a ring above his eyes.
  const flatness = (height: number) => (mood.eye - y - height) / z;
  /** Half of a level ring, as a piece of a path. With `sweep` 1 the path turns clockwise, with 0 the other way round. */
  const halfRing = (radius: number, height: number, sweep: number) =>
    `A${(radius * scale).toFixed(1)} ${(radius * scale * Math.abs(flatness(height)) + 0.01).toFixed(1)} 0 0 ${sweep}`;
  const [bottomRadius, bottom] = profile[0];
  const [topRadius, height] = profile[profile.length - 1];
  const width = (line * 15) / z;
  const ink = air(mood.ink, z);
  // The outline runs up the left side, over the top, down the right side, and back along the foot.
  const leftSide = profile.map(([radius, up]) => edgePoint(radius, up, -1)).join('L');
  const rightSide = profile.map(([radius, up]) => edgePoint(radius, up, 1));
  const foot = halfRing(bottomRadius, bottom, flatness(bottom) > 0 ? 1 : 0);
  const path = `M${leftSide}${halfRing(topRadius, height, 1)} ${rightSide.toReversed().join('L')}${foot} ${edgePoint(bottomRadius, bottom, -1)}Z`;
  const [topX, topY] = project([x, y + height, z]);
  const isTopVisible = flatness(height) > 0;
  return (
    `<path d="${path}" fill="${air(color, z)}" stroke="${ink}" stroke-width="${width}" stroke-linejoin="round"/><path d="${path}" fill="url(#round)"/>` +
    each(
      hoops,
      ([radius, height]) =>
        `<path d="M${edgePoint(radius, height, -1)}${halfRing(radius, height, flatness(height) > 0 ? 0 : 1)} ${edgePoint(radius, height, 1)}" fill="none" stroke="${ink}" stroke-width="${width * 1.6}"/>`,
    ) +
    (isTopVisible
      ? `<ellipse cx="${topX}" cy="${topY}" rx="${topRadius * scale}" ry="${topRadius * scale * flatness(height)}" fill="${air(top ?? shade(color, 1.15), z)}" stroke="${ink}" stroke-width="${width}"/>`
      : '')
  );
}

/**
 * Draws a ball around x, y, z. `flatness` is its height by its width, such as 0.45 for a coin that lies on the ground.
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
  const size = radius * scaleAt(z);
  return `<ellipse cx="${centreX.toFixed(1)}" cy="${centreY.toFixed(1)}" rx="${size.toFixed(1)}" ry="${(size * flatness).toFixed(1)}" fill="${air(color, z)}" stroke="${air(ink, z)}" stroke-width="${(10 / z).toFixed(2)}"/>`;
}
