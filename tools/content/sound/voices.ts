import { seeded } from '../../../src/core/seeded';
import {
  clang,
  drum,
  flute,
  harp,
  horn,
  noise,
  pitch,
  SAMPLE_RATE,
  withEcho,
  rush,
  silence,
  thud,
  type Track,
  addSound,
} from './synth';

// The voices of the heroes, made of nothing but waves: `speak` returns a short sentence without words, whose pitch and melody
// fit the hero.

const { sin, cos, exp, PI, min, max } = Math;

/** The properties of a hero that shape his voice. */
export interface Speaker {
  id: number;
  realm: number;
  job: number;
  sex: number;
  quality: number;
  /** The mouth of the hero's portrait, such as "happy04" or "sad03". Words of happy heroes end on a rising tone. */
  mouth: string;
}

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
function syllable(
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

/** A sound for the hero's job, played before the words. */
const JOB_SOUNDS: Record<number, (track: Track) => void> = {
  1: (track) => clang(track, 0, 0.12, 640, 13),
  2: (track) => [0, 0.08, 0.2].forEach((at) => thud(track, at, 0.3, 140, 0.08)),
  3: (track) => rush(track, 0, 0.16, 0.45, 1000, 2600, 3),
  4: (track) => harp(track, 0, 0.06, pitch('E3'), 0.3),
  5: (track) => rush(track, 0, 0.3, 0.1, 4200, 5200, 6),
};
/** Notes for the hero's realm, played after the words. */
const REALM_NOTES: Record<number, (track: Track, at: number, rises: boolean) => void> = {
  1: (track, at, rises) =>
    ['D5', 'G5', 'A5'].forEach((_, i, notes) => harp(track, at + i * 0.09, 0.2, pitch(notes[rises ? i : 2 - i]), 0.3)),
  2: (track, at, rises) => {
    horn(track, at, 0.12, pitch(rises ? 'G4' : 'D5'), 0.07);
    horn(track, at + 0.13, 0.3, pitch(rises ? 'D5' : 'G4'), 0.08);
  },
  3: (track, at, rises) => {
    drum(track, at, 0.2, 90);
    drum(track, at + 0.12, 0.26, 120);
    flute(track, at + 0.12, 0.26, pitch(rises ? 'A5' : 'Bb4'), 0.07);
  },
};

/** Values of `sex` and `job` in the looks of a hero. */
const WOMAN = 2;
const INFANTRY = 1;

/** The voice of a hero. Infantry has deeper voices, and heroes of high quality speak more slowly. */
function voiceOf({ job, sex, quality }: Speaker, between: (from: number, to: number) => number) {
  const isWoman = sex === WOMAN;
  return {
    hertz: (isWoman ? between(185, 250) : between(92, 150)) * (job === INFANTRY ? 0.9 : 1),
    mouthFactor: (isWoman ? 1.16 : 1) * between(0.94, 1.07),
    secondsPerSyllable: between(0.13, 0.19) * (quality > 4 ? 1.15 : 1),
  };
}

/** The pitch of each next syllable rises for happy heroes and falls for others, by this share of the first pitch. */
const HAPPY_STEP = 0.1;
const USUAL_STEP = -0.07;
/** What the pitch is multiplied by during a syllable. */
const RISING = 1.14;
const FALLING = 0.84;
const SECONDS_BETWEEN_SYLLABLES = 0.025;
/** Seconds from the beginning of the track to the first syllable, and from the last one to the end. */
const SECONDS_BEFORE_WORDS = 0.16;
const SECONDS_AFTER_WORDS = 0.75;
/** How much longer the last syllable is than the others. */
const LENGTH_OF_LAST = 1.7;

/**
 * Speaks two to four syllables in no real language, between the sound of the hero's job and the notes of his realm. Each
 * hero has his own voice, which depends only on him. `sentence` is the number of his sentence, from 0. The words of happy
 * heroes get higher, those of others lower.
 */
export function speak(speaker: Speaker, sentence: number): Track {
  let random = seeded(speaker.id);
  const between = (from: number, to: number) => from + (to - from) * random();
  const randomVowel = () => 'aeiou'[Math.floor(random() * 5)];
  const isHappy = speaker.mouth.startsWith('happy');
  const { hertz, mouthFactor, secondsPerSyllable } = voiceOf(speaker, between);
  // A hero's second sentence has the same voice, but different syllables.
  if (sentence) random = seeded(speaker.id * 10 + sentence);
  const stepToNextSyllable = isHappy ? HAPPY_STEP : USUAL_STEP;
  const syllables = 2 + Math.floor(random() * 3);
  const track = silence(2.4);
  JOB_SOUNDS[speaker.job]?.(track);
  let time = SECONDS_BEFORE_WORDS;
  let vowel = randomVowel();
  for (let i = 0; i < syllables; i++) {
    const isLast = i === syllables - 1;
    const nextVowel = randomVowel();
    const firstHertz = hertz * (1 + stepToNextSyllable * i) * between(0.94, 1.08);
    // The words of happy heroes end on a rising tone. The syllables before the last one go the other way.
    const isRising = isLast ? isHappy : !isHappy;
    const lastHertz = firstHertz * (isRising ? RISING : FALLING);
    const seconds = secondsPerSyllable * (isLast ? LENGTH_OF_LAST : between(0.8, 1.15));
    syllable(track, time, seconds, [firstHertz, lastHertz], [vowel, nextVowel], mouthFactor, 0.5);
    time += seconds + SECONDS_BETWEEN_SYLLABLES;
    vowel = nextVowel;
  }
  REALM_NOTES[speaker.realm]?.(track, time + 0.02, isHappy);
  return withSoftEnd(withEcho(track, 0.1), time + SECONDS_AFTER_WORDS);
}

/** The first `seconds` of a sound. Its last 0.15 seconds fade out. */
function withSoftEnd(track: Track, seconds: number): Track {
  const words = track.subarray(0, Math.round(seconds * SAMPLE_RATE));
  return words.map((value, i) => value * min(1, (words.length - i) / (SAMPLE_RATE * 0.15)));
}
