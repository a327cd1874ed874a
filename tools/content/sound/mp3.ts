import { Mp3Encoder } from '@breezystack/lamejs';
import { SAMPLE_RATE, type Track } from './synth';

/** Samples per frame of an MP3 file. */
const BLOCK = 1152;

/** The loudness of a sound is measured in parts of this length. */
const PART_SECONDS = 0.05;
/** Parts with less than this share of the loudest part's power count as silent. */
const SILENT_SHARE = 0.1;
/** Added to the power of each sound, because the power 0 has no logarithm. */
const LEAST_POWER = 1e-12;

/** The mean power of each part of a sound. */
function powersOf(track: Track): number[] {
  const partLength = Math.round(SAMPLE_RATE * PART_SECONDS);
  const powers: number[] = [];
  for (let start = 0; start + partLength <= track.length; start += partLength) {
    let sum = 0;
    for (let i = start; i < start + partLength; i++) sum += track[i] * track[i];
    powers.push(sum / partLength);
  }
  return powers;
}

/** The perceived loudness of a sound: the mean power of its parts that are not silent, in decibels below full scale. */
export function loudness(track: Track): number {
  const powers = powersOf(track);
  const leastAudible = Math.max(...powers) * SILENT_SHARE;
  const audiblePowers = powers.filter((power) => power > leastAudible);
  const meanPower = audiblePowers.reduce((sum, power) => sum + power, 0) / Math.max(1, audiblePowers.length);
  return 10 * Math.log10(meanPower + LEAST_POWER);
}

/** Scales a sound to a loudness. High peaks are compressed instead of cut off. */
export function withLoudness(track: Track, decibels: number): Track {
  const factor = 10 ** ((decibels - loudness(track)) / 20);
  return track.map((value) => {
    const level = Math.abs(value * factor);
    const limited = level < 0.6 ? level : 0.6 + 0.36 * Math.tanh((level - 0.6) / 0.36);
    return Math.sign(value) * limited;
  });
}

/** Encodes a sound as an MP3 file with one channel. */
export function encodeMp3(track: Track, kbps: number): Buffer {
  const samples = Int16Array.from(track, (value) => 32767 * value);
  const encoder = new Mp3Encoder(1, SAMPLE_RATE, kbps);
  const parts: Uint8Array[] = [];
  for (let i = 0; i < samples.length; i += BLOCK) parts.push(encoder.encodeBuffer(samples.subarray(i, i + BLOCK)));
  parts.push(encoder.flush());
  // The encoder returns signed bytes, which `Buffer.concat` does not accept.
  return Buffer.concat(parts.map((part) => Buffer.from(part)));
}
