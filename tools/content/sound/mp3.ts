import { Mp3Encoder } from '@breezystack/lamejs';
import { loudness } from './loudness';
import { SAMPLE_RATE, type Track } from './synth';

/** Samples per frame of an MP3 file. */
const BLOCK = 1152;

/** Scales a sound to a loudness in LUFS. High peaks are compressed instead of cut off. */
export function withLoudness(track: Track, lufs: number): Track {
  const factor = 10 ** ((lufs - loudness(track)) / 20);
  return track.map((value) => {
    const level = Math.abs(value * factor);
    const limited = level < 0.45 ? level : 0.45 + 0.25 * Math.tanh((level - 0.45) / 0.25);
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
