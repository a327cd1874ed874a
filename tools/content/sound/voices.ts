import { seeded } from '../../../src/core/seeded';
import { SAMPLE_RATE, withEcho, silence, type Track } from './synth';
import { JOB_SOUNDS, REALM_NOTES } from './aroundWords';
import { syllable } from './syllable';

// The voices of the heroes, made of nothing but waves: `speak` returns a short sentence without words, whose pitch and melody
// fit the hero.

const { min } = Math;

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
