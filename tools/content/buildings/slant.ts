import { COLORS } from '../draw/colors';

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

export const range = (count: number): number[] => Array.from({ length: Math.max(0, count) }, (_, i) => i);
/** The place of a point in the picture. */
export const project = (x: number, y: number, z = 0): Flat => [(x - y) * 0.866, (x + y) * 0.5 - z];
/** The point between `a` and `b`: `a` for the share 0, `b` for 1. */
export const interpolate = <T extends number[]>(a: T, b: T, share: number): T =>
  a.map((value, i) => value + (b[i] - value) * share) as T;
export const pointText = (point: Flat): string => point.map((value) => +value.toFixed(1)).join(' ');
export const outlinePath = (points: Flat[]): string => `M${points.map(pointText).join('L')}Z`;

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

/** Joins several parts to one, such as the rings of a dome. */
export function joined(list: Parts): Part {
  const parts = flatten(list);
  return {
    points: parts.flatMap((part) => part.points),
    shapes: parts.flatMap((part) => part.shapes ?? [part.points]),
    svg: parts.map((part) => part.svg).join(''),
  };
}

/** All parts of nested lists. */
export const flatten = (parts: Parts): Part[] => (Array.isArray(parts) ? parts.flatMap(flatten) : parts ? [parts] : []);
