import { Mp3Encoder } from '@breezystack/lamejs';
import { SAMPLE_RATE, type Track } from './synth';

/** Samples per frame of an MP3 file. */
const BLOCK = 1152;

/** The perceived loudness of a sound: the mean power of its parts that are not silent, in decibels below full scale. */
export function loudness(track: Track): number {
  const windowLength = Math.round(SAMPLE_RATE * 0.05);
  const powers: number[] = [];
  for (let start = 0; start + windowLength <= track.length; start += windowLength) {
    let sum = 0;
    for (let i = start; i < start + windowLength; i++) sum += track[i] * track[i];
    powers.push(sum / windowLength);
  }
  const loudPowers = powers.filter((power) => power > Math.max(...powers) * 0.1);
  return 10 * Math.log10(loudPowers.reduce((sum, power) => sum + power, 0) / Math.max(1, loudPowers.length) + 1e-12);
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
