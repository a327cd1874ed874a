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

/** One syllable: a breath, then a tone that changes its pitch and its vowel. */
function syllable(
  track: Track,
  at: number,
  seconds: number,
  [from, to]: readonly [number, number],
  vowels: readonly [string, string],
  mouth: number,
  loud: number,
): void {
  const air = noise(Math.round(from * 10));
  const [first, second] = vowels.map((vowel) => VOWELS[vowel]);
  const rings = first.map(() => [0, 0]);
  let phase = 0;
  rush(track, max(0, at - 0.03), 0.05, loud * 0.5, 2600 * mouth, 1500 * mouth, 2);
  addSound(track, at, seconds, (t) => {
    const share = t / seconds;
    phase = (phase + ((from + (to - from) * share) * (1 + 0.012 * sin(2 * PI * 5.5 * t))) / SAMPLE_RATE) % 1;
    // The air flow rises slowly in each wave and stops at once, which makes the tone sound like a voice.
    const open = phase / 0.62;
    const source = (open < 1 ? 2 * open - 3 * open * open : 0) + air() * 0.08;
    let sum = 0;
    for (let i = 0; i < rings.length; i++) {
      const hertz = (first[i] + (second[i] - first[i]) * share) * mouth;
      const keep = exp((-PI * (70 + 40 * i)) / SAMPLE_RATE);
      const [last, before] = rings[i];
      const next =
        (1 - keep) * 2 * source + 2 * keep * cos((2 * PI * hertz) / SAMPLE_RATE) * last - keep * keep * before;
      rings[i][1] = last;
      rings[i][0] = next;
      sum += RESONANCE_VOLUMES[i] * next;
    }
    return loud * sum * min(1, t * 45) * min(1, (seconds - t) * 16);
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

/** A few words in no real language. The sound depends only on the hero, so each hero has his own voice. */
export function speak({ id, realm, job, sex, quality, mouth }: Speaker): Track {
  const random = seeded(id);
  const between = (from: number, to: number) => from + (to - from) * random();
  const rises = mouth.startsWith('happy');
  const tone = (sex === 2 ? between(185, 250) : between(92, 150)) * (job === 1 ? 0.9 : 1);
  const throat = (sex === 2 ? 1.16 : 1) * between(0.94, 1.07);
  const pace = between(0.13, 0.19) * (quality > 4 ? 1.15 : 1);
  const syllables = 2 + Math.floor(random() * 3);
  const track = silence(2.4);
  JOB_SOUNDS[job]?.(track);
  let at = 0.16;
  let vowel = 'aeiou'[Math.floor(random() * 5)];
  for (let i = 0; i < syllables; i++) {
    const isLast = i === syllables - 1;
    const next = 'aeiou'[Math.floor(random() * 5)];
    const step = tone * (1 + (rises ? 0.1 : -0.07) * i) * between(0.94, 1.08);
    const long = pace * (isLast ? 1.7 : between(0.8, 1.15));
    syllable(track, at, long, [step, step * (isLast === rises ? 1.14 : 0.84)], [vowel, next], throat, 0.5);
    at += long + 0.025;
    vowel = next;
  }
  REALM_NOTES[realm]?.(track, at + 0.02, rises);
  const spoken = withEcho(track, 0.1).subarray(0, Math.round((at + 0.75) * SAMPLE_RATE));
  return spoken.map((value, i) => value * min(1, (spoken.length - i) / (SAMPLE_RATE * 0.15)));
}
