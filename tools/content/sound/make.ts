import { join } from 'node:path';
import { writeWhole } from '../files';
import { EFFECTS } from './effects';
import { encodeMp3, withLoudness } from './mp3';
import { MUSIC, play } from './music';
import { SAMPLE_RATE } from './synth';
import { type Speaker, speak } from './voices';

/** Loudness in decibels below full scale. */
const MUSIC_LEVEL = -22;
const VOICE_LEVEL = -19;
const MUSIC_KBPS = 40;
const EFFECT_KBPS = 48;
/**
 * Seconds from the beginning of a piece of music that are repeated after its end, so that the client can loop it
 * without a gap.
 */
const OVERLAP = 0.5;
/** Loudness of effects by name, in decibels below full scale. Frequent sounds are softer. */
const LEVELS: [name: RegExp, decibels: number][] = [
  [/^other\/tap$/, -27],
  [/^hero\/(sword|spear|arrow|hit|block|fall)$/, -22],
  [/^building/, -20],
  [/./, -18],
];

/** Writes a piece from `MUSIC` as MP3, with its beginning repeated after its end. */
export function makeMusic(out: string, path: string, name: string): void {
  const track = withLoudness(play(MUSIC[name]), MUSIC_LEVEL);
  const withOverlap = new Float32Array(track.length + OVERLAP * SAMPLE_RATE);
  withOverlap.set(track);
  withOverlap.set(track.subarray(0, OVERLAP * SAMPLE_RATE), track.length);
  writeWhole(join(out, path), encodeMp3(withOverlap, MUSIC_KBPS));
}

/** Writes a sound from `EFFECTS` as MP3. */
export function makeEffect(out: string, path: string, name: string): void {
  const [, decibels] = LEVELS.find(([names]) => names.test(name))!;
  writeWhole(join(out, path), encodeMp3(withLoudness(EFFECTS[name](), decibels), EFFECT_KBPS));
}

/** Writes the words of a hero as MP3. */
export function makeVoice(out: string, path: string, speaker: Speaker): void {
  writeWhole(join(out, path), encodeMp3(withLoudness(speak(speaker), VOICE_LEVEL), EFFECT_KBPS));
}
