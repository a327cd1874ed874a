import { SAMPLE_RATE, type Track } from './synth';

const { tan, PI, log10, round, max } = Math;

/** Loudness is measured in blocks of this length, which overlap. Shorter sounds are heard as softer. */
const BLOCK_SECONDS = 0.4;
const STEP_SECONDS = 0.1;
/** Blocks that are softer than the mean by more than this are pauses and do not count. In decibels. */
const PAUSE_BELOW_MEAN = 10;
/** Added to the power of each sound, because the power 0 has no logarithm. */
const LEAST_POWER = 1e-12;
/** The same sound comes from both loudspeakers. The standard subtracts 0.691 from each measurement. */
const TWO_LOUDSPEAKERS = 10 * log10(2) - 0.691;

type Filter = { input: readonly [number, number, number]; output: readonly [number, number] };

/** Passes a sound through a filter of the second order. */
function filtered(track: Float64Array, { input: [b0, b1, b2], output: [a1, a2] }: Filter): Float64Array {
  const result = new Float64Array(track.length);
  for (let i = 0; i < track.length; i++) {
    const fromInput = b0 * track[i] + b1 * (track[i - 1] ?? 0) + b2 * (track[i - 2] ?? 0);
    result[i] = fromInput - a1 * (result[i - 1] ?? 0) - a2 * (result[i - 2] ?? 0);
  }
  return result;
}

/** The head amplifies tones above 1700 hertz by 4 decibels. */
function headFilter(): Filter {
  const tuning = tan((PI * 1681.974) / SAMPLE_RATE);
  const damping = tuning / 0.7071752;
  const high = 10 ** (3.999844 / 20);
  const middle = high ** 0.4996668;
  const whole = 1 + damping + tuning ** 2;
  return {
    input: [
      (high + middle * damping + tuning ** 2) / whole,
      (2 * (tuning ** 2 - high)) / whole,
      (high - middle * damping + tuning ** 2) / whole,
    ],
    output: [(2 * (tuning ** 2 - 1)) / whole, (1 - damping + tuning ** 2) / whole],
  };
}

/** The ear hardly hears very deep tones. */
function deepFilter(): Filter {
  const tuning = tan((PI * 38.13547) / SAMPLE_RATE);
  const damping = tuning / 0.500327;
  const whole = 1 + damping + tuning ** 2;
  return {
    input: [1, -2, 1],
    output: [(2 * (tuning ** 2 - 1)) / whole, (1 - damping + tuning ** 2) / whole],
  };
}

/** The mean power of each block of a sound, as the ear perceives it. */
function powersOf(track: Track): number[] {
  const blockLength = round(BLOCK_SECONDS * SAMPLE_RATE);
  const heard = new Float64Array(max(track.length, blockLength));
  heard.set(track);
  const weighted = filtered(filtered(heard, headFilter()), deepFilter());
  const powers: number[] = [];
  for (let start = 0; start + blockLength <= weighted.length; start += round(STEP_SECONDS * SAMPLE_RATE)) {
    const block = weighted.subarray(start, start + blockLength);
    powers.push(block.reduce((sum, value) => sum + value * value, 0) / blockLength);
  }
  return powers;
}

const meanOf = (values: readonly number[]) => values.reduce((sum, value) => sum + value, 0) / max(1, values.length);

/** The loudness that players perceive, in LUFS (decibels below full scale), measured by the standard ITU-R BS.1770. */
export function loudness(track: Track): number {
  const powers = powersOf(track);
  const leastCounted = meanOf(powers) / 10 ** (PAUSE_BELOW_MEAN / 10);
  const counted = powers.filter((power) => power > leastCounted);
  return 10 * log10(meanOf(counted) + LEAST_POWER) + TWO_LOUDSPEAKERS;
}
