import { noise, SAMPLE_RATE, rush, type Track, addSound } from './synth';

// A sung syllable: the air flow of a voice, in which the mouth strengthens the frequencies of a vowel.

const { sin, cos, exp, PI, min, max } = Math;

/** Frequencies at which the mouth resonates for each vowel, in hertz. */
const VOWELS: Record<string, readonly number[]> = {
  a: [730, 1090, 2440],
  e: [530, 1840, 2480],
  i: [300, 2190, 2950],
  o: [520, 860, 2410],
  u: [320, 890, 2240],
};
/** The three resonances of a vowel, from the lowest. Higher ones are softer and less sharp. */
const RESONANCES = [
  { volume: 1, width: 70 },
  { volume: 0.55, width: 110 },
  { volume: 0.25, width: 150 },
].map(({ volume, width }) => ({ volume, keptShare: exp((-PI * width) / SAMPLE_RATE) }));

/** Strengthens one frequency in a sample of the air flow, and returns the next sample of the sound. */
type Resonator = (airFlow: number, hertz: number) => number;

/**
 * Creates a resonator, as the mouth has one for each frequency of a vowel. `keptShare` is the share of the vibration that
 * is left after a sample: the larger, the longer the frequency resounds.
 */
function createResonator(keptShare: number): Resonator {
  let previous = 0;
  let secondPrevious = 0;
  return (airFlow, hertz) => {
    const anglePerSample = (2 * PI * hertz) / SAMPLE_RATE;
    // The usual formula of a resonator with two poles: the last two values continue the vibration, which fades, and the
    // air flow keeps it going.
    const fromAirFlow = (1 - keptShare) * 2 * airFlow;
    const fromPrevious = 2 * keptShare * cos(anglePerSample) * previous;
    const fromSecondPrevious = keptShare * keptShare * secondPrevious;
    secondPrevious = previous;
    previous = fromAirFlow + fromPrevious - fromSecondPrevious;
    return previous;
  };
}

const interpolate = (from: number, to: number, share: number): number => from + (to - from) * share;

/** A voice trembles by a little more than one percent, 5.5 times a second. */
const vibratoAt = (t: number): number => 1 + 0.012 * sin(2 * PI * 5.5 * t);

/** The short breath before a syllable that begins at `at`. */
function addBreath(track: Track, at: number, mouthFactor: number, volume: number): void {
  rush(track, max(0, at - 0.03), 0.05, volume * 0.5, 2600 * mouthFactor, 1500 * mouthFactor, 2);
}

/**
 * The air flow of a voice at a moment of one wave, from 0 to below 1. The flow rises slowly and stops at once, which
 * makes the tone sound like a voice.
 */
function airFlowAt(phase: number): number {
  const openShare = phase / 0.62;
  return openShare < 1 ? 2 * openShare - 3 * openShare * openShare : 0;
}

/** The next sample of a vowel: the mouth strengthens the three frequencies `vowel` in the air flow. */
const throughMouth = (resonators: readonly Resonator[], airFlow: number, vowel: readonly number[]): number =>
  RESONANCES.reduce((sum, { volume }, i) => sum + volume * resonators[i](airFlow, vowel[i]), 0);

/**
 * Adds one syllable: a breath, then a tone whose pitch moves between two frequencies, and whose sound moves from one
 * vowel to another. `mouthFactor` multiplies the frequencies of the vowels: a smaller mouth has higher ones.
 */
export function syllable(
  track: Track,
  at: number,
  seconds: number,
  [from, to]: readonly [number, number],
  vowels: readonly [string, string],
  mouthFactor: number,
  volume: number,
): void {
  const seed = Math.round(from * 10);
  const hiss = noise(seed);
  const [firstVowel, secondVowel] = vowels.map((vowel) => VOWELS[vowel]);
  const resonators = RESONANCES.map(({ keptShare }) => createResonator(keptShare));
  let phase = 0;
  addBreath(track, at, mouthFactor, volume);
  addSound(track, at, seconds, (t) => {
    const share = t / seconds;
    const toneHertz = interpolate(from, to, share) * vibratoAt(t);
    phase = (phase + toneHertz / SAMPLE_RATE) % 1;
    const airFlow = airFlowAt(phase) + hiss() * 0.08;
    const vowel = firstVowel.map((hertz, i) => interpolate(hertz, secondVowel[i], share) * mouthFactor);
    const sound = throughMouth(resonators, airFlow, vowel);
    const fadeIn = min(1, t * 45);
    const fadeOut = min(1, (seconds - t) * 16);
    return volume * sound * fadeIn * fadeOut;
  });
}
