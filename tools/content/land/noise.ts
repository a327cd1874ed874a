import { seeded } from '../../../src/core/seeded';

/** Smooth noise between about -1 and 1. With `period`, it repeats after that many units in both directions. */
export type Noise = (x: number, y: number, period?: number) => number;

const GRADIENTS = Array.from({ length: 16 }, (_, i) => [Math.cos((i * Math.PI) / 8), Math.sin((i * Math.PI) / 8)]);
const GRADIENT_X = Float64Array.from(GRADIENTS, ([x]) => x * 1.5);
const GRADIENT_Y = Float64Array.from(GRADIENTS, ([, y]) => y * 1.5);

/**
 * Creates gradient noise (Perlin noise). The same seed always gives the same values. Each corner of a grid of whole
 * numbers has a random slope, and the value between the corners is a smooth mixture of the four slopes around it. With a
 * `period`, the noise repeats after this distance in both directions.
 */
export function makeNoise(seed: number): Noise {
  const random = seeded(seed);
  const shuffled = Uint8Array.from({ length: 256 }, (_, i) => i);
  for (let i = 255; i > 0; i--) {
    const other = Math.floor(random() * (i + 1));
    [shuffled[i], shuffled[other]] = [shuffled[other], shuffled[i]];
  }
  const wrap = (value: number, period: number) => (period ? ((value % period) + period) % period : value);
  const influenceOf = (atX: number, atY: number, dx: number, dy: number): number => {
    const gradient = shuffled[(shuffled[atX & 255] + atY) & 255] & 15;
    return GRADIENT_X[gradient] * dx + GRADIENT_Y[gradient] * dy;
  };
  return (x, y, period = 0) => {
    const left = Math.floor(x);
    const top = Math.floor(y);
    const fractionX = x - left;
    const fractionY = y - top;
    const x0 = wrap(left, period);
    const x1 = wrap(left + 1, period);
    const y0 = wrap(top, period);
    const y1 = wrap(top + 1, period);
    // Smoothed fractions, so that no edges are visible between the squares of the grid.
    const across = fractionX * fractionX * fractionX * (fractionX * (fractionX * 6 - 15) + 10);
    const down = fractionY * fractionY * fractionY * (fractionY * (fractionY * 6 - 15) + 10);
    const upper =
      influenceOf(x0, y0, fractionX, fractionY) * (1 - across) + influenceOf(x1, y0, fractionX - 1, fractionY) * across;
    const lower =
      influenceOf(x0, y1, fractionX, fractionY - 1) * (1 - across) +
      influenceOf(x1, y1, fractionX - 1, fractionY - 1) * across;
    return upper * (1 - down) + lower * down;
  };
}

/**
 * Noise in several octaves, each half as strong and twice as fine as the one before. With a `period`, the noise repeats
 * after this distance.
 */
export function clouds(noise: Noise, x: number, y: number, octaves: number, period = 0): number {
  let sum = 0;
  let strength = 0.5;
  let scale = 1;
  for (let i = 0; i < octaves; i++) {
    sum += strength * noise(x * scale, y * scale, period * scale);
    strength *= 0.5;
    scale *= 2;
  }
  return sum;
}

/** Noise with sharp crests and valleys between them, from 0 to about 1. */
export function ridges(noise: Noise, x: number, y: number, octaves: number): number {
  let sum = 0;
  let strength = 0.5;
  let scale = 1;
  let weight = 1;
  for (let i = 0; i < octaves; i++) {
    // Noise around 0 becomes a crest. Finer crests appear only on coarser ones, so that valleys stay smooth.
    let crest = 1 - Math.abs(noise(x * scale, y * scale));
    crest *= crest * weight;
    weight = Math.min(1, Math.max(0, crest * 1.6));
    sum += crest * strength;
    strength *= 0.5;
    scale *= 2.1;
  }
  return sum;
}

/** 0 below `from` and 1 above `to`, with a smooth curve between them. */
export function smooth(from: number, to: number, value: number): number {
  const share = Math.min(1, Math.max(0, (value - from) / (to - from)));
  return share * share * (3 - 2 * share);
}
