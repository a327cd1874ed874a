import type { SKRSContext2D } from '@napi-rs/canvas';
import { COLORS } from '../draw/colors';
import { type Spot, trace } from './lines';
import type { Season } from './palettes';

/** Draws two small waves side by side on the water. */
export function drawWaves(context: SKRSContext2D, x: number, y: number, size: number): void {
  context.strokeStyle = 'rgba(214, 232, 232, .5)';
  context.lineWidth = 1.8;
  context.lineCap = 'round';
  context.beginPath();
  context.moveTo(x - 9 * size, y);
  context.quadraticCurveTo(x - 4.5 * size, y - 6 * size, x, y);
  context.quadraticCurveTo(x + 4.5 * size, y - 6 * size, x + 9 * size, y);
  context.stroke();
}

const STONES: Record<Season, string> = { summer: '#b5a88f', autumn: '#b5a88f', winter: '#dfe4ea', desert: '#d3a878' };

/** Draws a stone that lies on the ground at x, y. */
export function drawStone(context: SKRSContext2D, x: number, y: number, size: number, season: Season): void {
  const points: Spot[] = [
    [-6, 0],
    [-4.5, -5],
    [0, -7],
    [5, -4.5],
    [6.5, 0],
  ].map(([u, v]) => [x + u * size, y + v * size]);
  trace(context, [...points, points[0]]);
  context.fillStyle = STONES[season];
  context.strokeStyle = COLORS.ink;
  context.lineWidth = 1.1;
  context.fill();
  context.stroke();
}

/** What is on open land: tufts of grass, or dunes and snowdrifts with a crest and a shaded side. */
export const GROUND_MARKS: Record<Season, { tuft: string } | { crest: string; shade: string }> = {
  summer: { tuft: 'rgba(92, 108, 50, .6)' },
  autumn: { tuft: 'rgba(134, 88, 36, .6)' },
  winter: { crest: 'rgba(132, 150, 178, .7)', shade: 'rgba(150, 170, 200, .35)' },
  desert: { crest: 'rgba(160, 108, 56, .7)', shade: 'rgba(190, 130, 70, .35)' },
};
/** Dunes are wider than tufts, so there are fewer of them. */
export const SHARE_OF_DUNES = 0.4;

/** Draws three blades of grass. */
export function drawTuft(context: SKRSContext2D, x: number, y: number, size: number, color: string): void {
  context.strokeStyle = color;
  context.lineWidth = 1.5 * size;
  context.lineCap = 'round';
  context.beginPath();
  for (const [lean, height] of [
    [-3.6, 4],
    [0.3, 6.4],
    [3.8, 3.6],
  ]) {
    context.moveTo(x + lean * 0.4 * size, y);
    context.quadraticCurveTo(x + lean * 0.5 * size, y - height * 0.6 * size, x + lean * size, y - height * size);
  }
  context.stroke();
}

/** Draws a dune or a snowdrift: a bent crest with its shaded side below. */
export function drawDune(
  context: SKRSContext2D,
  x: number,
  y: number,
  size: number,
  crest: string,
  shade: string,
): void {
  const traceCrest = () => {
    context.beginPath();
    context.moveTo(x - 24 * size, y + 3 * size);
    context.bezierCurveTo(x - 12 * size, y - 8 * size, x + 2 * size, y - 9 * size, x + 24 * size, y + 2 * size);
  };
  traceCrest();
  context.bezierCurveTo(x + 10 * size, y + 1 * size, x - 4 * size, y - 1 * size, x - 24 * size, y + 3 * size);
  context.fillStyle = shade;
  context.fill();
  traceCrest();
  context.strokeStyle = crest;
  context.lineWidth = 1.3;
  context.lineCap = 'round';
  context.stroke();
}
