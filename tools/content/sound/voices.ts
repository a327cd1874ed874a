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
const RESONANCE_VOLUMES = [1, 0.55, 0.25];

/** Strengthens the air flow around one frequency of a vowel. `lastValues` holds the last two results. */
function resonate(lastValues: number[], airFlow: number, hertz: number, damping: number): number {
  const [previous, secondPrevious] = lastValues;
  const next =
    (1 - damping) * 2 * airFlow +
    2 * damping * cos((2 * PI * hertz) / SAMPLE_RATE) * previous -
    damping * damping * secondPrevious;
  lastValues[1] = previous;
  lastValues[0] = next;
  return next;
}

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
  const breath = noise(Math.round(from * 10));
  const [firstVowel, secondVowel] = vowels.map((vowel) => VOWELS[vowel]);
  // The last two values of each resonator.
  const resonators = firstVowel.map(() => [0, 0]);
  let phase = 0;
  rush(track, max(0, at - 0.03), 0.05, volume * 0.5, 2600 * mouthFactor, 1500 * mouthFactor, 2);
  addSound(track, at, seconds, (t) => {
    const share = t / seconds;
    phase = (phase + ((from + (to - from) * share) * (1 + 0.012 * sin(2 * PI * 5.5 * t))) / SAMPLE_RATE) % 1;
    // The air flow rises slowly in each wave and stops at once, which makes the tone sound like a voice.
    const openShare = phase / 0.62;
    const airFlow = (openShare < 1 ? 2 * openShare - 3 * openShare * openShare : 0) + breath() * 0.08;
    let sum = 0;
    for (let i = 0; i < resonators.length; i++) {
      const hertz = (firstVowel[i] + (secondVowel[i] - firstVowel[i]) * share) * mouthFactor;
      const damping = exp((-PI * (70 + 40 * i)) / SAMPLE_RATE);
      sum += RESONANCE_VOLUMES[i] * resonate(resonators[i], airFlow, hertz, damping);
    }
    return volume * sum * min(1, t * 45) * min(1, (seconds - t) * 16);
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

/**
 * Speaks two to four syllables in no real language, between the sound of the hero's job and the notes of his realm. The
 * sound depends only on the hero, so each hero has his own voice. The words of happy heroes get higher, those of others
 * lower.
 */
export function speak({ id, realm, job, sex, quality, mouth }: Speaker): Track {
  const random = seeded(id);
  const between = (from: number, to: number) => from + (to - from) * random();
  const isHappy = mouth.startsWith('happy');
  const isWoman = sex === 2;
  // Infantry has deeper voices, and heroes of high quality speak more slowly.
  const isInfantry = job === 1;
  const voiceHertz = (isWoman ? between(185, 250) : between(92, 150)) * (isInfantry ? 0.9 : 1);
  const mouthFactor = (isWoman ? 1.16 : 1) * between(0.94, 1.07);
  const secondsPerSyllable = between(0.13, 0.19) * (quality > 4 ? 1.15 : 1);
  const syllables = 2 + Math.floor(random() * 3);
  const track = silence(2.4);
  JOB_SOUNDS[job]?.(track);
  let time = 0.16;
  let vowel = 'aeiou'[Math.floor(random() * 5)];
  for (let i = 0; i < syllables; i++) {
    const isLast = i === syllables - 1;
    const nextVowel = 'aeiou'[Math.floor(random() * 5)];
    const syllableHertz = voiceHertz * (1 + (isHappy ? 0.1 : -0.07) * i) * between(0.94, 1.08);
    // The last syllable of a happy hero rises and those before it fall. Other heroes speak the other way round.
    const pitchChange = isLast === isHappy ? 1.14 : 0.84;
    const seconds = secondsPerSyllable * (isLast ? 1.7 : between(0.8, 1.15));
    syllable(track, time, seconds, [syllableHertz, syllableHertz * pitchChange], [vowel, nextVowel], mouthFactor, 0.5);
    time += seconds + 0.025;
    vowel = nextVowel;
  }
  REALM_NOTES[realm]?.(track, time + 0.02, isHappy);
  const words = withEcho(track, 0.1).subarray(0, Math.round((time + 0.75) * SAMPLE_RATE));
  // The last 0.15 seconds fade out.
  return words.map((value, i) => value * min(1, (words.length - i) / (SAMPLE_RATE * 0.15)));
}
