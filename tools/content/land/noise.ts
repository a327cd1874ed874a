import { seeded } from '../../../src/core/seeded';
import { clamp } from '../../../src/engine/clamp';

/** Smooth noise between about -1 and 1. With `period`, it repeats after that many units in both directions. */
export type Noise = (x: number, y: number, period?: number) => number;

const GRADIENTS = Array.from({ length: 16 }, (_, i) => [Math.cos((i * Math.PI) / 8), Math.sin((i * Math.PI) / 8)]);
const GRADIENT_X = Float64Array.from(GRADIENTS, ([x]) => x * 1.5);
const GRADIENT_Y = Float64Array.from(GRADIENTS, ([, y]) => y * 1.5);

/** Turns an even rise from 0 to 1 into one that begins and ends gently. */
const ease = (share: number): number => share * share * share * (share * (share * 6 - 15) + 10);
const mix = (from: number, to: number, share: number): number => from * (1 - share) + to * share;

/** The numbers from 0 to 255 in random order. */
function shuffledBytes(seed: number): Uint8Array {
  const random = seeded(seed);
  const shuffled = Uint8Array.from({ length: 256 }, (_, i) => i);
  for (let i = 255; i > 0; i--) {
    const other = Math.floor(random() * (i + 1));
    [shuffled[i], shuffled[other]] = [shuffled[other], shuffled[i]];
  }
  return shuffled;
}

/** Repeats a coordinate after `period`, also below 0. */
const wrap = (value: number, period: number) => (period ? ((value % period) + period) % period : value);

/**
 * Creates gradient noise (Perlin noise). The same seed always gives the same values. Each corner of a grid of whole
 * numbers has a random slope, and the value between the corners is a smooth mixture of the four slopes around it. With a
 * `period`, the noise repeats after this distance in both directions.
 */
export function makeNoise(seed: number): Noise {
  const shuffled = shuffledBytes(seed);
  /** A random number that is always the same for a corner. `& 255` keeps the index within the list. */
  const randomByteOf = (cornerX: number, cornerY: number): number =>
    shuffled[(shuffled[cornerX & 255] + cornerY) & 255];
  /** The value that the slope of a corner has at the distance dx, dy from this corner. */
  const valueOfSlope = (cornerX: number, cornerY: number, dx: number, dy: number): number => {
    const gradient = randomByteOf(cornerX, cornerY) % GRADIENTS.length;
    return GRADIENT_X[gradient] * dx + GRADIENT_Y[gradient] * dy;
  };
  return (x, y, period = 0) => {
    const left = Math.floor(x);
    const top = Math.floor(y);
    const dx = x - left;
    const dy = y - top;
    const x0 = wrap(left, period);
    const x1 = wrap(left + 1, period);
    const y0 = wrap(top, period);
    const y1 = wrap(top + 1, period);
    const across = ease(dx);
    const upper = mix(valueOfSlope(x0, y0, dx, dy), valueOfSlope(x1, y0, dx - 1, dy), across);
    const lower = mix(valueOfSlope(x0, y1, dx, dy - 1), valueOfSlope(x1, y1, dx - 1, dy - 1), across);
    return mix(upper, lower, ease(dy));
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
    // Highest where the noise changes its sign. The square makes the crest sharper.
    const crest = 1 - Math.abs(noise(x * scale, y * scale));
    const sharpCrest = crest * (crest * weight);
    // Finer crests appear only on coarser ones, so that valleys stay smooth.
    weight = clamp(sharpCrest * 1.6, 0, 1);
    sum += sharpCrest * strength;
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
