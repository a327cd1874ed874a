import { Mp3Encoder } from '@breezystack/lamejs';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { writeWhole } from './files';

const RATE = 32000;
const KBPS = 64;
const BLOCK = 1152;
const CACHE = '.cache/sounds.json';
const { sin, exp, PI, floor, max, min } = Math;

type Track = Float32Array;
const silence = (seconds: number): Track => new Float32Array(floor(seconds * RATE));
/** Half tones above the deep D. */
const pitch = (halfTones: number) => 73.42 * 2 ** (halfTones / 12);

/** Always the same noise: a build gives the same files. */
function noise(seed: number): () => number {
  let state = seed;
  return () => {
    state = (Math.imul(state, 1664525) + 1013904223) | 0;
    return state / 2147483648;
  };
}

/** Adds a voice; in a loop, what rings on after the end sounds at the beginning. */
function add(track: Track, at: number, seconds: number, voice: (t: number) => number): void {
  const start = floor(at * RATE);
  for (let i = 0, end = floor(seconds * RATE); i < end; i++) track[(start + i) % track.length] += voice(i / RATE);
}

function drum(track: Track, at: number, loud: number, tone = 58): void {
  const skin = noise(7);
  let phase = 0;
  add(track, at, 0.7, (t) => {
    phase += (2 * PI * (tone + tone * 1.3 * exp(-t * 28))) / RATE;
    return loud * (sin(phase) * exp(-t * 7) + 0.22 * skin() * exp(-t * 60));
  });
}

function rattle(track: Track, at: number, loud: number): void {
  const grain = noise(3);
  let last = 0;
  add(track, at, 0.12, (t) => {
    const next = grain();
    const high = next - last;
    last = next;
    return loud * high * exp(-t * 45);
  });
}

/** A horn: its higher tones come later and go sooner. */
function horn(track: Track, at: number, seconds: number, halfTones: number, loud: number): void {
  const base = pitch(halfTones);
  add(track, at, seconds + 0.3, (t) => {
    const level = min(1, t * 9) * (t < seconds ? 1 : max(0, 1 - (t - seconds) / 0.3));
    let sum = 0;
    for (let n = 1; n <= 7; n++) sum += (sin(2 * PI * base * n * t + 0.04 * n * sin(2 * PI * 5 * t)) / n) * level ** (0.5 + n * 0.45);
    return loud * sum * level;
  });
}

function drone(track: Track, halfTones: number, loud: number): void {
  const seconds = track.length / RATE;
  // Whole waves in the length of the loop, so that it has no seam.
  const whole = (hertz: number) => Math.round(hertz * seconds) / seconds;
  const [low, fifth, slow] = [whole(pitch(halfTones)), whole(pitch(halfTones + 7)), 2 / seconds];
  add(track, 0, seconds, (t) => loud * (sin(2 * PI * low * t) + 0.5 * sin(2 * PI * fifth * t) * (0.6 + 0.4 * sin(2 * PI * slow * t)) + 0.25 * sin(4 * PI * low * t)));
}

type Note = [beat: number, beats: number, halfTones: number];

/** Eight bars of drums under a slow call of horns. */
function march(perMinute: number, beats: string, call: Note[], key: number): Track {
  const beat = 60 / perMinute;
  const track = silence(32 * beat);
  drone(track, key, 0.1);
  for (let bar = 0; bar < 8; bar++) {
    [...beats].forEach((sign, step) => {
      const at = (bar * 4 + step / 4) * beat;
      if (sign === 'D') drum(track, at, 0.62);
      else if (sign === 'd') drum(track, at, 0.34, 74);
      else if (sign === 'x') rattle(track, at, 0.11);
    });
    if (bar % 4 === 3) for (const step of [12, 13, 14, 15]) drum(track, (bar * 4 + step / 4) * beat, 0.2 + 0.04 * (step - 11), 88);
  }
  for (const [at, long, tone] of call) horn(track, at * beat, long * beat * 0.92, key + tone, 0.085);
  return track;
}

const SOUNDS: Record<string, () => Track> = {
  301: () => march(92, 'D..xd.x.D.dxd.x.', [[0, 3, 24], [3, 1, 26], [4, 3, 27], [7, 1, 26], [8, 4, 24], [12, 3, 19], [16, 3, 24], [19, 1, 26], [20, 2, 27], [22, 2, 31], [24, 4, 29], [28, 3, 24]], 0),
  302: () => march(104, 'D.xxD.x.dxD.d.xx', [[0, 2, 24], [2, 2, 22], [4, 4, 19], [8, 2, 20], [10, 2, 22], [12, 3, 24], [16, 2, 27], [18, 2, 26], [20, 4, 22], [24, 2, 20], [26, 2, 22], [28, 3, 19]], 2),
  'other/win': () => {
    const track = silence(3);
    ([[0, 0.16, 24], [0.18, 0.16, 24], [0.36, 0.16, 28], [0.54, 1.5, 31], [0.54, 1.5, 36], [0.54, 1.5, 24]] as Note[]).forEach(([at, long, tone]) => horn(track, at, long, tone, 0.13));
    for (const at of [0, 0.18, 0.36, 0.54]) drum(track, at, 0.5);
    return track;
  },
  'other/lose': () => {
    const track = silence(3);
    ([[0, 0.5, 22], [0.55, 0.5, 20], [1.1, 1.4, 15], [1.1, 1.4, 12]] as Note[]).forEach(([at, long, tone]) => horn(track, at, long, tone, 0.13));
    for (const at of [0, 1.1]) drum(track, at, 0.55, 46);
    return track;
  },
};

function encode(track: Track): Buffer {
  const samples = Int16Array.from(track, (value) => 32767 * Math.tanh(value));
  const encoder = new Mp3Encoder(1, RATE, KBPS);
  const parts: Uint8Array[] = [];
  for (let i = 0; i < samples.length; i += BLOCK) parts.push(encoder.encodeBuffer(samples.subarray(i, i + BLOCK)));
  parts.push(encoder.flush());
  // The encoder's bytes have signs.
  return Buffer.concat(parts.map((part) => Buffer.from(part)));
}

/** Music and sounds, played by a few drums and horns; answers how many were made anew. */
export function buildSounds(out: string): number {
  const hash = createHash('sha1').update(readFileSync('tools/content/sounds.ts')).digest('hex');
  const paths = Object.keys(SOUNDS).map((name) => [name, join(out, `res/Audio/${name}.mp3`)] as const);
  if (existsSync(CACHE) && JSON.parse(readFileSync(CACHE, 'utf8')) === hash && paths.every(([, path]) => existsSync(path))) return 0;
  for (const [name, path] of paths) writeWhole(path, encode(SOUNDS[name]()));
  writeWhole(CACHE, JSON.stringify(hash));
  return paths.length;
}
