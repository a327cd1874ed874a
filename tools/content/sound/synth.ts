export const SAMPLE_RATE = 24000;
const { sin, cos, exp, PI, floor, min, max, round } = Math;

/** Samples of a sound, `SAMPLE_RATE` per second. */
export type Track = Float32Array;
export const silence = (seconds: number): Track => new Float32Array(round(seconds * SAMPLE_RATE));

const HALF_TONES: Record<string, number> = { C: 0, D: 2, E: 4, F: 5, G: 7, A: 9, B: 11 };

/** The frequency of a note such as "F#4", in hertz. */
export function pitch(note: string): number {
  const [, letter, sign, octave] = /^([A-G])([#b]?)(\d)$/.exec(note) ?? [];
  if (!letter) throw new Error(`"${note}" is no note`);
  const halfTones = HALF_TONES[letter] + (sign === '#' ? 1 : sign === 'b' ? -1 : 0) + 12 * (Number(octave) - 4) - 9;
  return 440 * 2 ** (halfTones / 12);
}

/** Returns random samples from -1 to 1. They are the same in every build. */
export function noise(seed: number): () => number {
  let state = seed;
  return () => {
    state = (Math.imul(state, 1664525) + 1013904223) | 0;
    return state / 2147483648;
  };
}

/**
 * Adds a sound to a track. What lasts beyond the end of the track continues at its beginning, so that music can be
 * looped.
 */
export function addSound(track: Track, at: number, seconds: number, voice: (t: number) => number): void {
  const start = round(at * SAMPLE_RATE);
  const count = floor(seconds * SAMPLE_RATE);
  for (let i = 0; i < count; i++) track[(start + i) % track.length] += voice(i / SAMPLE_RATE);
}

/**
 * The value of a tone with its overtones, whose angles are the multiples of `angle`. `volumes` holds their volumes, and
 * `damping` makes each of them weaker than the one before. `startAngle` is added to the angles of all of them.
 */
function overtones(angle: number, volumes: number[], damping = 1, startAngle = 0): number {
  const doubleCosine = 2 * cos(angle);
  let previousSine = sin(startAngle);
  let sine = sin(startAngle + angle);
  let dampedStrength = 1;
  let sum = 0;
  for (const volume of volumes) {
    sum += volume * dampedStrength * sine;
    dampedStrength *= damping;
    // Faster than `sin`: sin((n + 1) · a) = 2 · cos(a) · sin(n · a) − sin((n − 1) · a).
    const nextSine = doubleCosine * sine - previousSine;
    previousSine = sine;
    sine = nextSine;
  }
  return sum;
}

const fallingVolumes = (count: number, power: number) => Array.from({ length: count }, (_, i) => 1 / (i + 1) ** power);

/** Plays a note: when and how long in seconds, its frequency, and its volume from 0 to about 1. */
export type Instrument = (track: Track, at: number, seconds: number, hertz: number, loud: number) => void;

/** A plucked string: noise in a loop as long as one wave, which gets duller with every pass. */
export const harp: Instrument = (track, at, seconds, hertz, loud) => {
  // Smoothing delays the loop by half a sample. An all-pass filter adds the fraction of a sample that is still missing
  // for the pitch.
  const wavePeriod = SAMPLE_RATE / hertz - 0.5;
  const length = max(2, floor(wavePeriod - 0.1));
  const fraction = wavePeriod - length;
  const allPass = (1 - fraction) / (1 + fraction);
  const random = noise(round(hertz * 7));
  const string = Float32Array.from({ length }, () => random());
  for (let pass = 0; pass < 3; pass++)
    for (let i = 0; i < length; i++) string[i] = (string[i] + string[(i + 1) % length]) / 2;
  const mean = string.reduce((sum, value) => sum + value, 0) / length;
  const power = Math.sqrt(string.reduce((sum, value) => sum + (value - mean) ** 2, 0) / length);
  for (let i = 0; i < length; i++) string[i] = (string[i] - mean) / power;
  const damping = 0.9985 - min(0.006, 0.8 / hertz) * 0.3;
  let position = 0;
  let previousValue = 0;
  let previousInput = 0;
  let output = 0;
  const soundSeconds = min(seconds + 1.5, 3);
  addSound(track, at, soundSeconds, (t) => {
    const value = string[position];
    const smoothed = damping * 0.5 * (value + previousValue);
    previousValue = value;
    output = allPass * smoothed + previousInput - allPass * output;
    previousInput = smoothed;
    string[position] = output;
    position = (position + 1) % length;
    return loud * 0.5 * value * min(1, t * 260) * min(1, (soundSeconds - t) * 5);
  });
};

/** A flute: breath, and a soft tone with a vibrato of 5.2 waves per second. */
export const flute: Instrument = (track, at, seconds, hertz, loud) => {
  const breath = noise(round(hertz));
  let phase = 0;
  let breathNoise = 0;
  addSound(track, at, seconds + 0.12, (t) => {
    const envelope = min(1, t * 14) * (t < seconds ? 1 : max(0, 1 - (t - seconds) / 0.12));
    const vibrato = 1 + 0.0045 * sin(2 * PI * 5.2 * t) * min(1, t * 2.5);
    phase += (2 * PI * hertz * vibrato) / SAMPLE_RATE;
    breathNoise = breathNoise * 0.75 + breath() * 0.25;
    return (
      loud *
      envelope *
      (sin(phase) + 0.26 * sin(2 * phase) + 0.09 * sin(3 * phase) + 0.07 * breathNoise) *
      (0.92 + 0.08 * sin(2 * PI * 5.2 * t))
    );
  });
};

/** A horn. Its overtones begin later and end sooner than its lowest tone. */
export const horn: Instrument = (track, at, seconds, hertz, loud) => {
  const tones = fallingVolumes(7, 1).slice(0, floor((SAMPLE_RATE * 0.45) / hertz));
  addSound(track, at, seconds + 0.25, (t) => {
    const held = 1 - 0.15 * min(1, t, seconds);
    const envelope = min(1, t * 9) * held * (t < seconds ? 1 : 1 - (t - seconds) / 0.25);
    const angle = 2 * PI * hertz * t + 0.05 * sin(2 * PI * 5 * t);
    return loud * overtones(angle, tones, envelope ** 0.45) * envelope ** 1.95;
  });
};

/** Bowed strings: three at once, slightly out of tune. */
export const strings: Instrument = (track, at, seconds, hertz, loud) => {
  const tones = fallingVolumes(5, 1.6);
  addSound(track, at, seconds + 0.35, (t) => {
    const envelope = min(1, t * 3.2) * (t < seconds ? 1 : max(0, 1 - (t - seconds) / 0.35));
    let sum = 0;
    for (const detuning of [0.9975, 1, 1.0028])
      sum += overtones(2 * PI * hertz * detuning * t, tones, 1, detuning * 900);
    return loud * envelope * sum * 0.34;
  });
};

/** Short strokes of the bow, for the rhythm of a march. */
export const stroke: Instrument = (track, at, seconds, hertz, loud) => {
  const tones = fallingVolumes(8, 1.15);
  const soundSeconds = min(seconds, 0.22);
  addSound(track, at, soundSeconds, (t) => {
    const fadeOut = min(1, (soundSeconds - t) * 30);
    return loud * overtones(2 * PI * hertz * t, tones) * min(1, t * 90) * exp(-t * 13) * fadeOut;
  });
};

/** A bell. Its higher tones do not fit the lowest one, and fade sooner. */
export const bell: Instrument = (track, at, seconds, hertz, loud) => {
  addSound(
    track,
    at,
    seconds + 0.9,
    (t) =>
      loud *
      min(1, t * 400) *
      (sin(2 * PI * hertz * t) * exp(-t * 4.2) +
        0.4 * sin(2 * PI * hertz * 2.756 * t) * exp(-t * 8) +
        0.16 * sin(2 * PI * hertz * 5.4 * t) * exp(-t * 16)),
  );
};

/** A drum. Its tone begins high and falls quickly to `tone`, in hertz. */
export function drum(track: Track, at: number, loud: number, tone = 62): void {
  const skin = noise(7);
  let phase = 0;
  addSound(track, at, 0.6, (t) => {
    phase += (2 * PI * (tone + tone * 1.3 * exp(-t * 28))) / SAMPLE_RATE;
    return loud * (sin(phase) * exp(-t * 8) + 0.2 * skin() * exp(-t * 60)) * min(1, (0.6 - t) * 10);
  });
}

/** A tambourine: a short noise without its deep tones. */
export function rattle(track: Track, at: number, loud: number): void {
  const grain = noise(3);
  let previousGrain = 0;
  addSound(track, at, 0.12, (t) => {
    const currentGrain = grain();
    const highTones = currentGrain - previousGrain;
    previousGrain = currentGrain;
    return loud * highTones * exp(-t * 45);
  });
}

/** Highest frequency for `bandPass`, in hertz. */
const HIGHEST_FILTERED = SAMPLE_RATE * 0.3;

/**
 * Creates a filter, which is called for each sample of a sound: only frequencies near `hertz` remain. A larger
 * `sharpness` leaves fewer other frequencies. This is the usual state-variable filter.
 */
function bandPass(sharpness: number): (sample: number, hertz: number) => number {
  // The usual names of the three outputs: frequencies below `hertz`, near it and above it.
  let low = 0;
  let band = 0;
  return (sample, hertz) => {
    const tuning = 2 * sin((PI * hertz) / SAMPLE_RATE);
    low += tuning * band;
    const high = sample - low - band / sharpness;
    band += tuning * high;
    return band;
  };
}

/**
 * Noise that moves from one frequency to another: wind, blades, waves, fire. `from` and `to` are in hertz. A larger
 * `sharpness` leaves fewer other frequencies. `volumeAt` gives the volume at a time of the sound from 0 to 1.
 */
export function rush(
  track: Track,
  at: number,
  seconds: number,
  loud: number,
  from: number,
  to: number,
  sharpness = 3,
  volumeAt = (share: number) => sin(PI * share),
): void {
  // Sounds at different times get different noise.
  const seed = round(from + at * 100);
  const nextNoise = noise(seed);
  const filter = bandPass(sharpness);
  addSound(track, at, seconds, (t) => {
    const share = t / seconds;
    const hertz = from * (to / from) ** share;
    return loud * filter(nextNoise(), min(hertz, HIGHEST_FILTERED)) * volumeAt(share);
  });
}

/** A struck piece of metal: tones that fit no scale. The larger `damping`, the sooner they fade. */
export function clang(track: Track, at: number, loud: number, hertz: number, damping = 9): void {
  const seconds = 0.7;
  // The tones of the metal as multiples of `hertz`. Those that are too high for the sample rate are left out.
  const toneRatios = [1, 1.52, 2.14, 2.87, 3.73, 4.9].filter((ratio) => ratio * hertz < SAMPLE_RATE * 0.46);
  /** A tone of the metal. Higher ones are softer and fade sooner. */
  const toneAt = (t: number, ratio: number, i: number) => {
    const tone = sin(2 * PI * hertz * ratio * t + i);
    return (tone / (1 + i * 0.45)) * exp(-t * (damping + i * 5));
  };
  addSound(track, at, seconds, (t) => {
    const fadeIn = min(1, t * 1500);
    const fadeOut = min(1, (seconds - t) * 12);
    const sum = toneRatios.reduce((tones, ratio, i) => tones + toneAt(t, ratio, i), 0);
    return loud * fadeIn * sum * fadeOut;
  });
}

/**
 * A dull blow, such as a hammer on wood or a body that falls: a deep tone that falls to `tone` hertz, and soft noise.
 */
export function thud(track: Track, at: number, loud: number, tone = 90, seconds = 0.25): void {
  const nextNoise = noise(11);
  let phase = 0;
  let softNoise = 0;
  addSound(track, at, seconds, (t) => {
    // The tone begins an octave higher.
    const pitchFactor = 1 + exp(-t * 40);
    phase += (2 * PI * tone * pitchFactor) / SAMPLE_RATE;
    // Each value stays near the one before it, which removes the high tones of the noise.
    softNoise = softNoise * 0.8 + nextNoise() * 0.2;
    const fadingTone = sin(phase) * exp(-t * (4 / seconds));
    const fadingNoise = 0.9 * softNoise * exp(-t * 34);
    const fadeOut = min(1, (seconds - t) * 30);
    return loud * (fadingTone + fadingNoise) * fadeOut;
  });
}

/** A tone that glides from one frequency to another, in hertz. */
export const sweep = (track: Track, at: number, seconds: number, from: number, to: number, loud: number): void => {
  let phase = 0;
  addSound(track, at, seconds, (t) => {
    phase += (2 * PI * from * (to / from) ** (t / seconds)) / SAMPLE_RATE;
    return loud * (sin(phase) + 0.2 * sin(2 * phase)) * sin((PI * t) / seconds) ** 0.6;
  });
};

/** Adds the echo of a room. `share` is its volume. */
export function withEcho(track: Track, share: number): Track {
  const result = track.slice();
  for (const [delay, level] of [
    [0.031, 0.5],
    [0.053, 0.4],
    [0.089, 0.3],
    [0.137, 0.22],
    [0.211, 0.14],
  ]) {
    const delaySamples = round(delay * SAMPLE_RATE);
    // The echo of the end is heard at the beginning, since music repeats without a pause.
    for (let i = 0; i < track.length; i++)
      result[i] += share * level * track[(i - delaySamples + track.length) % track.length];
  }
  return result;
}

/** Seconds after which a wave comes back from the walls of the hall. No delay is a multiple of another one. */
const WALL_DELAYS = [0.0253, 0.0269, 0.029, 0.0307, 0.0322, 0.0338, 0.0353, 0.0367];
/** Seconds by which the waves are scattered afterwards, so that no single echo can be heard. */
const SCATTER_DELAYS = [0.0126, 0.01, 0.0077, 0.0051];
/** After these seconds the hall is silent again. */
const HALL_SECONDS = 1.5;

const powerOf = (track: Track): number => track.reduce((sum, value) => sum + value * value, 0);

/** Adds the sound of a large hall to a piece of music. `share` is its volume beside that of the instruments. */
export function inHall(track: Track, share: number): Track {
  const hall = new Float32Array(track.length);
  // Begins before the piece, because its end is still heard at the beginning of the next repetition.
  const before = HALL_SECONDS * SAMPLE_RATE;
  for (const delay of WALL_DELAYS) {
    const wall = new Float32Array(round(delay * SAMPLE_RATE));
    let deepTones = 0;
    let dulled = 0;
    for (let i = -before; i < track.length; i++) {
      const value = track[(i + track.length) % track.length];
      // Deep tones would only blur the others.
      deepTones += (value - deepTones) * 0.05;
      const place = (i + before) % wall.length;
      const returned = wall[place];
      dulled += (returned - dulled) * 0.7;
      wall[place] = value - deepTones + 0.84 * dulled;
      if (i >= 0) hall[i] += returned;
    }
  }
  for (const delay of SCATTER_DELAYS) {
    const scattered = new Float32Array(round(delay * SAMPLE_RATE));
    for (let i = 0; i < hall.length; i++) {
      const place = i % scattered.length;
      const returned = scattered[place];
      scattered[place] = hall[i] + 0.5 * returned;
      hall[i] = returned - hall[i];
    }
  }
  const volume = share * Math.sqrt(powerOf(track) / powerOf(hall));
  return track.map((value, i) => value + volume * hall[i]);
}

export const wave = { sin, cos, exp, PI };
