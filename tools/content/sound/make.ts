import { join } from 'node:path';
import { writeWhole } from '../files';
import { EFFECTS } from './effects';
import { encodeMp3, withLoudness } from './mp3';
import { MUSIC, play } from './music';
import { SAMPLE_RATE } from './synth';
import { type Speaker, speak } from './voices';

/**
 * Loudness of each sound in LUFS, by folder and name; the first fitting line counts. Battles start up to thirty sounds a
 * second, and their sum must leave room for the heroes' words. Frequent sounds of windows are softer than rare ones.
 */
const LEVELS: [name: RegExp, lufs: number][] = [
  [/^30[12]$/, -19],
  [/^[a-z]+$/, -21],
  [/^hero\/(sword|spear|arrow|hit|block|fall)$/, -33],
  [/^hero/, -29],
  [/^other\/tap$/, -34],
  [/^other\/(harvest|reward|notice|announce|refused|build|drums|hooves|war)$/, -25],
  [/^building/, -23],
  [/./, -22],
];
const levelOf = (name: string) => LEVELS.find(([names]) => names.test(name))![1];
/** Loudness of the heroes' words in LUFS. */
const VOICE_LEVEL = -17;

/** The encoder makes sounds with fewer kilobits a second nearly silent. */
const MUSIC_KBPS = 40;
const EFFECT_KBPS = 48;
/**
 * Seconds from the beginning of a piece of music that are repeated after its end, so that the client can loop it
 * without a gap.
 */
const OVERLAP = 0.5;
/** Seconds in which a piece fades in when it starts. Repetitions skip this part. */
const FADE_IN = 0.1;

/** Writes a piece from `MUSIC` as MP3, with its beginning repeated after its end. */
export function makeMusic(out: string, path: string, name: string): void {
  const track = withLoudness(play(MUSIC[name]), levelOf(name));
  const withOverlap = new Float32Array(track.length + OVERLAP * SAMPLE_RATE);
  withOverlap.set(track);
  withOverlap.set(track.subarray(0, OVERLAP * SAMPLE_RATE), track.length);
  for (let i = 0; i < FADE_IN * SAMPLE_RATE; i++) withOverlap[i] *= i / (FADE_IN * SAMPLE_RATE);
  writeWhole(join(out, path), encodeMp3(withOverlap, MUSIC_KBPS));
}

/** Writes a sound from `EFFECTS` as MP3. */
export function makeEffect(out: string, path: string, name: string): void {
  writeWhole(join(out, path), encodeMp3(withLoudness(EFFECTS[name](), levelOf(name)), EFFECT_KBPS));
}

/** Writes a sentence of a hero as MP3. */
export function makeVoice(out: string, path: string, speaker: Speaker, sentence: number): void {
  writeWhole(join(out, path), encodeMp3(withLoudness(speak(speaker, sentence), VOICE_LEVEL), EFFECT_KBPS));
}
