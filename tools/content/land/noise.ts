import { seeded } from '../../../src/core/seeded';

/** Smooth noise between about -1 and 1. With `period`, it repeats after that many units in both directions. */
export type Noise = (x: number, y: number, period?: number) => number;

const GRADIENTS = Array.from({ length: 16 }, (_, i) => [Math.cos((i * Math.PI) / 8), Math.sin((i * Math.PI) / 8)]);
const GRADIENT_X = Float64Array.from(GRADIENTS, ([x]) => x * 1.5);
const GRADIENT_Y = Float64Array.from(GRADIENTS, ([, y]) => y * 1.5);

export function makeNoise(seed: number): Noise {
  const random = seeded(seed);
  const order = Uint8Array.from({ length: 256 }, (_, i) => i);
  for (let i = 255; i > 0; i--) {
    const other = Math.floor(random() * (i + 1));
    [order[i], order[other]] = [order[other], order[i]];
  }
  const wrap = (value: number, period: number) => (period ? ((value % period) + period) % period : value);
  const corner = (atX: number, atY: number, dx: number, dy: number): number => {
    const gradient = order[(order[atX & 255] + atY) & 255] & 15;
    return GRADIENT_X[gradient] * dx + GRADIENT_Y[gradient] * dy;
  };
  return (x, y, period = 0) => {
    const left = Math.floor(x);
    const top = Math.floor(y);
    const u = x - left;
    const v = y - top;
    const x0 = wrap(left, period);
    const x1 = wrap(left + 1, period);
    const y0 = wrap(top, period);
    const y1 = wrap(top + 1, period);
    const across = u * u * u * (u * (u * 6 - 15) + 10);
    const down = v * v * v * (v * (v * 6 - 15) + 10);
    const upper = corner(x0, y0, u, v) * (1 - across) + corner(x1, y0, u - 1, v) * across;
    const lower = corner(x0, y1, u, v - 1) * (1 - across) + corner(x1, y1, u - 1, v - 1) * across;
    return upper * (1 - down) + lower * down;
  };
}

/** Noise in several octaves, each half as strong and twice as fine as the one before. */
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
