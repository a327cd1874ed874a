import { seeded } from '../../../src/core/seeded';
import { mix, shade } from '../draw/ink';

// A stage in perspective, in metres: x to the right (0 is the middle), y up, z away from the viewer. Light falls from
// the upper left. Far things fade into the haze, and things nearer than 4.5 m are in the shade, so that every scene has
// three planes.

export const WIDTH = 1334;
export const HEIGHT = 750;

export type Point = [x: number, y: number, z: number];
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

export const pick = <T>(list: T[]): T => list[Math.floor(chance() * list.length)];
export const range = (from: number, to: number, step = 1): number[] =>
  Array.from({ length: Math.max(0, Math.ceil((to - from) / step - 1e-6)) }, (_, i) => from + i * step);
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
export const project = ([x, y, z]: Point): Flat => [WIDTH / 2 + x * scaleAt(z), 350 - (y - mood.eye) * scaleAt(z)];

export const wall =
  (z: number): Surface =>
  (u, v) => [u, v, z];
export const side =
  (x: number): Surface =>
  (u, v) => [x, v, u];
export const ground =
  (y: number): Surface =>
  (u, v) => [u, y, v];
/** The floor with its two directions exchanged, for planks. */
export const boards =
  (y: number): Surface =>
  (u, v) => [v, y, u];

export const outline = (on: Surface, points: Flat[]): string =>
  `M${points
    .map(([u, v]) =>
      project(on(u, v))
        .map((value) => value.toFixed(1))
        .join(' '),
    )
    .join('L')}Z`;
export const depthOf = (on: Surface, points: Flat[]): number =>
  points.reduce((sum, [u, v]) => sum + on(u, v)[2], 0) / points.length;

export function shape(on: Surface, points: Flat[], color: string, line = 1, ink = mood.ink): string {
  const z = depthOf(on, points);
  return `<path d="${outline(on, points)}" fill="${air(color, z)}" stroke="${air(ink, z)}" stroke-width="${((line * 15) / z).toFixed(2)}" stroke-linejoin="round"/>`;
}

export const rect = (left: number, right: number, low: number, high: number): Flat[] => [
  [left, low],
  [right, low],
  [right, high],
  [left, high],
];
export const ring = (u: number, v: number, radius: number, corners = 20): Flat[] =>
  range(0, corners).map((i) => [
    u + radius * Math.cos((i / corners) * 6.283),
    v + radius * Math.sin((i / corners) * 6.283),
  ]);

export function arch(left: number, right: number, low: number, high: number, pointed = false): Flat[] {
  const radius = (Math.abs(right - left) / 2) * (pointed ? 1.5 : 1);
  const bow = range(0, 17).map((i): Flat => {
    const t = -Math.cos((i / 16) * Math.PI);
    return [
      (left + right) / 2 + (t * (right - left)) / 2,
      high - radius + radius * (pointed ? (1 - Math.abs(t)) ** 0.62 : Math.sqrt(1 - t * t)),
    ];
  });
  return [[left, low], ...bow, [right, low]];
}

type Steps = [from: number, to: number, step: number];

/** Stones, tiles or planks. Only the share `some` of them is clearly visible, so that the surface looks calm. */
export function tiles(
  on: Surface,
  [u0, u1, stepU]: Steps,
  [v0, v1, stepV]: Steps,
  color: string,
  { some = 0.3, vary = 0.07, shift = 0.5 } = {},
): string {
  return each(range(v0, v1, stepV), (v, row) =>
    each(range(u0 - (row % 2) * shift * stepU, u1, stepU), (u) => {
      const seen = chance() < some;
      const stoneColor = seen ? shade(color, 1 + (chance() - 0.6) * 2 * vary) : color;
      return shape(
        on,
        rect(Math.max(u, u0), Math.min(u + stepU, u1), v, Math.min(v + stepV, v1)),
        stoneColor,
        seen ? 0.7 : 0.5,
        seen ? shade(color, 0.78) : color,
      );
    }),
  );
}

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
  const lid =
    top < mood.eye
      ? shape(ground(top), rect(x, right, z, z + depth), shade(color, 1.18), line)
      : y > mood.eye
        ? shape(ground(y), rect(x, right, z, z + depth), shade(color, 0.55), line)
        : '';
  const flank =
    x > 0
      ? shape(side(x), rect(z, z + depth, y, top), shade(color, 1.05), line)
      : right < 0
        ? shape(side(right), rect(z, z + depth, y, top), shade(color, 0.62), line)
        : '';
  return lid + flank + shape(wall(z), rect(x, right, y, top), shade(color, 0.88), line);
}

interface LatheOptions {
  top?: string;
  /** Lines around the body, each by its radius and height. */
  hoops?: Flat[];
  line?: number;
}

/** A round body. `profile` holds its radius and height at several points, from the bottom up. */
export function lathe(
  x: number,
  y: number,
  z: number,
  color: string,
  profile: Flat[],
  { top, hoops = [], line = 1 }: LatheOptions = {},
): string {
  const scale = scaleAt(z);
  const at = (radius: number, height: number, way: number) => {
    const [a, b] = project([x, y + height, z]);
    return `${(a + way * radius * scale).toFixed(1)} ${b.toFixed(1)}`;
  };
  const lie = (height: number) => (mood.eye - y - height) / z;
  const bow = (radius: number, height: number, up: number) =>
    `A${(radius * scale).toFixed(1)} ${(radius * scale * Math.abs(lie(height)) + 0.01).toFixed(1)} 0 0 ${up}`;
  const [r0, h0] = profile[0];
  const [r1, h1] = profile[profile.length - 1];
  const width = (line * 15) / z;
  const ink = air(mood.ink, z);
  const path = `M${profile.map(([radius, height]) => at(radius, height, -1)).join('L')}${bow(r1, h1, 1)} ${[...profile]
    .reverse()
    .map(([radius, height]) => at(radius, height, 1))
    .join('L')}${bow(r0, h0, lie(h0) > 0 ? 1 : 0)} ${at(r0, h0, -1)}Z`;
  const [cx, cy] = project([x, y + h1, z]);
  return (
    `<path d="${path}" fill="${air(color, z)}" stroke="${ink}" stroke-width="${width}" stroke-linejoin="round"/><path d="${path}" fill="url(#round)"/>` +
    each(
      hoops,
      ([radius, height]) =>
        `<path d="M${at(radius, height, -1)}${bow(radius, height, lie(height) > 0 ? 0 : 1)} ${at(radius, height, 1)}" fill="none" stroke="${ink}" stroke-width="${width * 1.6}"/>`,
    ) +
    (lie(h1) > 0
      ? `<ellipse cx="${cx}" cy="${cy}" rx="${r1 * scale}" ry="${r1 * scale * lie(h1)}" fill="${air(top ?? shade(color, 1.15), z)}" stroke="${ink}" stroke-width="${width}"/>`
      : '')
  );
}

export function dot(x: number, y: number, z: number, radius: number, color: string, flat = 1, ink = mood.ink): string {
  const [a, b] = project([x, y, z]);
  const size = radius * scaleAt(z);
  return `<ellipse cx="${a.toFixed(1)}" cy="${b.toFixed(1)}" rx="${size.toFixed(1)}" ry="${(size * flat).toFixed(1)}" fill="${air(color, z)}" stroke="${air(ink, z)}" stroke-width="${(10 / z).toFixed(2)}"/>`;
}
