import { shade } from '../draw/ink';
import {
  air,
  chance,
  depthOf,
  each,
  type Flat,
  ground,
  mood,
  nextName,
  outline,
  project,
  range,
  rect,
  ring,
  scaleAt,
  shape,
  type Surface,
  tiles,
  wall,
} from './stage';

// Sky, mountains and ground are drawn directly on the picture, wider than the stage, for wide screens.
const SKY_LEFT = -200;
const SKY_WIDTH = 1734;
const HORIZON = 540;

export function sky(...colors: string[]): string {
  const id = nextName();
  return `<linearGradient id="${id}" x2="0" y2="1">${each(colors, (color, i) => `<stop offset="${i / (colors.length - 1)}" stop-color="${color}"/>`)}</linearGradient><rect x="${SKY_LEFT}" width="${SKY_WIDTH}" height="${HORIZON}" fill="url(#${id})"/>`;
}

/** Mountains with a light and a dark flank. */
export function ridge(foot: number, height: number, color: string, count = 7, snow?: string): string {
  const order = range(0, count + 1)
    .map((i) => ({ i, luck: chance() }))
    .sort((a, b) => a.luck - b.luck);
  return (
    each(order, ({ i }) => {
      const half = (SKY_WIDTH / count) * (0.75 + chance() * 0.3);
      const x = SKY_LEFT + (SKY_WIDTH / count) * (i + (chance() - 0.5) * 0.5);
      const high = height * (0.55 + chance() * 0.45);
      const line = (points: Flat[]) =>
        `M${points.map(([a, b]) => `${(x + a * half).toFixed(0)} ${(foot - b * high).toFixed(0)}`).join('L')}Z`;
      const flank: Flat[] = [
        [0, 1],
        [0.25, 0.7],
        [0.5, 0.48],
        [0.8, 0.18],
        [0.46, 0.3],
        [0.36, 0.16],
        [0.2, 0.44],
        [0.08, 0.3],
        [0.1, 0.62],
      ];
      const cap: Flat[] = [
        [0, 1],
        [-0.2, 0.72],
        [-0.1, 0.76],
        [-0.04, 0.66],
        [0.06, 0.76],
        [0.12, 0.7],
        [0.2, 0.76],
      ];
      return `<path d="${line([
        [-1, 0],
        [-0.45, 0.5],
        [-0.3, 0.58],
        [0, 1],
        [0.25, 0.7],
        [0.5, 0.48],
        [1, 0],
      ])}" fill="${color}"/><path d="${line(flank)}" fill="${shade(color, 0.86)}"/>${snow ? `<path d="${line(cap)}" fill="${snow}"/>` : ''}`;
    }) + `<rect x="${SKY_LEFT}" y="${foot - 1}" width="${SKY_WIDTH}" height="${HORIZON - foot}" fill="${color}"/>`
  );
}

/** A window or a door in a wall, with the view through it. */
export function opening(on: Surface, points: Flat[], view: string, trim = '#b8a88c', bars = 0): string {
  const path = outline(on, points);
  const z = depthOf(on, points);
  const id = nextName();
  const door = points[0][1] < 0.05;
  const line = (color: string, width: number) =>
    `<path d="${door ? path.slice(0, -1) : path}" fill="none" stroke="${air(color, z)}" stroke-width="${width * scaleAt(z)}" stroke-linejoin="round"/>`;
  const us = points.map(([u]) => u);
  const vs = points.map(([, v]) => v);
  const left = Math.min(...us);
  const right = Math.max(...us);
  const low = Math.min(...vs);
  const high = Math.max(...vs);
  const upright = each(range(1, bars), (i) => {
    const u = left + ((right - left) * i) / bars;
    return shape(on, rect(u - 0.03, u + 0.03, low, high), '#5a4636', 0.4);
  });
  const across = bars
    ? each(range(low + 0.8, high, 0.8), (v) => shape(on, rect(left, right, v - 0.025, v + 0.025), '#5a4636', 0.4))
    : '';
  return `${line(mood.ink, 0.36)}${line(trim, 0.3)}<clipPath id="${id}"><path d="${path}"/></clipPath><g clip-path="url(#${id})">${view}${upright}${across}</g>${line(mood.ink, 0.05)}`;
}

/** Open ground up to the horizon, with patches and tufts. */
export function earth(color: string, far: number, grass = false): string {
  const patches = each(range(0, 46), () => {
    const z = 5 + chance() ** 1.6 * (far - 7);
    const x = (chance() - 0.5) * z * 2;
    const radius = 0.4 + chance() * 1.1;
    return shape(
      ground(0),
      ring(x, z, radius, 14).map(([u, v]): Flat => [x + (u - x) * 1.8, v]),
      shade(color, 0.95 + chance() * 0.08),
      0,
    );
  });
  const tufts = each(range(0, grass ? 90 : 40), () => {
    const z = 5 + chance() * far * 0.5;
    const x = (chance() - 0.5) * z * 1.9;
    const h = grass ? 0.1 : 0.05;
    return shape(
      wall(z),
      [
        [x - 0.09, 0],
        [x - 0.07, h],
        [x - 0.01, h * 0.4],
        [x + 0.02, h * 1.3],
        [x + 0.05, h * 0.4],
        [x + 0.09, h * 0.9],
        [x + 0.1, 0],
      ],
      shade(color, 0.78),
      0,
    );
  });
  return tiles(ground(0), [-40, 40, 80], [2.2 * mood.eye, far, 0.5], color, { some: 0 }) + patches + tufts;
}

export const bush = (x: number, y: number, z: number, radius: number, color: string): string =>
  each(
    [
      [-0.7, 0.1],
      [0.7, 0.1],
      [0, 0.35],
      [-0.35, 0.75],
      [0.4, 0.7],
      [0.05, 1.1],
    ],
    ([a, b]) => {
      const [u, v] = project([x + a * radius, y + b * radius, z]);
      const size = radius * 0.62 * scaleAt(z);
      return `<circle cx="${u}" cy="${v}" r="${size}" fill="${air(color, z)}" stroke="${air(mood.ink, z)}" stroke-width="${15 / z}"/><circle cx="${u - size * 0.2}" cy="${v - size * 0.25}" r="${size * 0.6}" fill="${air(shade(color, 1.16), z)}"/>`;
    },
  );
