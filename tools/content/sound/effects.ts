/*
 * Builds short sound effects by layering synth instruments on one track. The table holds
 * functions, so nothing is rendered until a caller such as `makeEffect` calls an entry, and each
 * call renders anew. A call takes a silent track with spare room, lets the entry's callback write
 * into it, adds the echo, then cuts the result to length and fades it out. `withLoudness` later
 * scales the whole to a level looked up by name, so volumes here mainly balance the parts of one
 * sound against each other.
 */
import {
  bell,
  clang,
  drum,
  flute,
  harp,
  horn,
  noise,
  pitch,
  SAMPLE_RATE,
  rattle,
  withEcho,
  rush,
  silence,
  strings,
  sweep,
  thud,
  type Track,
  wave,
} from './synth';

// `at` is the time of a sound in seconds. A `volume` goes from 0 to about 1.

const { exp } = wave;
/** Creates a sound of a given length. `echo` is the volume of its echo. */
const sound =
  (seconds: number, addSounds: (track: Track) => void, echo = 0.12): (() => Track) =>
  () => {
    // The track is longer than the sound: what lasts beyond the end would otherwise continue at the beginning.
    const track = silence(seconds + 4);
    // The callback's result is ignored, so it has to write into this very track. Its times count
    // from the start of the sound.
    addSounds(track);
    // The echo is computed on the long track and cut afterwards, so it never lengthens a sound. An
    // `echo` of 0 skips that step. In a sound of 0.14 seconds the fade below begins at 0.08.
    const heard = (echo ? withEcho(track, echo) : track).subarray(0, Math.round(seconds * SAMPLE_RATE));
    // The last 0.06 seconds fade out: a sudden end would click.
    return heard.map((value, i) => value * Math.min(1, (heard.length - i) / (SAMPLE_RATE * 0.06)));
  };
/** Plays notes such as "G5 - D6" from the beginning. "-" is a rest. */
const playNotes = (
  track: Track,
  notes: string,
  secondsPerNote: number,
  instrument: typeof bell,
  volume: number,
  seconds = secondsPerNote,
): void =>
  notes
    .split(' ')
    .forEach((note, i) => note !== '-' && instrument(track, i * secondsPerNote, seconds, pitch(note), volume));
/** Plays a sound `count` times, every `distance` seconds. */
const repeatSound = (start: number, count: number, distance: number, playAt: (at: number, i: number) => void): void => {
  // Start 0.1, count 4 and distance 0.09 give the times 0.1, 0.19, 0.28 and 0.37. The index goes
  // along so that callers can vary pitch or volume.
  for (let i = 0; i < count; i++) playAt(start + i * distance, i);
};

/**
 * Two strokes 45 milliseconds apart, the second softer and about 1.3 times as high. `pitchFactor`
 * multiplies both, so the interval between them stays the same.
 */
const coin = (track: Track, at: number, volume: number, pitchFactor = 1) => {
  clang(track, at, volume, 2100 * pitchFactor, 13);
  clang(track, at + 0.045, volume * 0.7, 2740 * pitchFactor, 16);
};
const hammer = (track: Track, at: number, volume: number) => {
  thud(track, at, volume * 0.9, 130, 0.16);
  rush(track, at, 0.05, volume * 0.5, 1800, 900, 2);
};
/**
 * The clang starts at 0.13, before the rush of 0.16 seconds is over, so that both join into one
 * stroke. `hertz` changes the clang only, which tells two strokes in a row apart.
 */
const sword = (track: Track, at: number, volume: number, hertz = 880) => {
  rush(track, at, 0.16, volume * 0.8, 900, 3600, 4);
  clang(track, at + 0.13, volume * 0.42, hertz, 12);
};

/** Sounds by folder and name. */
export const EFFECTS: Record<string, () => Track> = {
  // Sounds of windows and buttons
  'other/tap': sound(
    0.14,
    (track) => {
      thud(track, 0, 0.34, 240, 0.07);
      harp(track, 0.004, 0.05, pitch('D6'), 0.1);
    },
    0,
  ),
  'other/refused': sound(0.4, (track) => playNotes(track, 'E4 C4', 0.11, harp, 0.5, 0.1)),
  'other/notice': sound(0.8, (track) => playNotes(track, 'A5 D6', 0.1, bell, 0.3, 0.2)),
  'other/announce': sound(1.6, (track) => playNotes(track, 'D4 A4 D5', 0.16, horn, 0.2, 0.4)),
  'other/reward': sound(1.3, (track) => {
    playNotes(track, 'G5 B5 D6 G6', 0.075, bell, 0.26, 0.25);
    // The coins climb in pitch by the factors 1, 1.06, 1.12 and 1.18 while the bells still play.
    repeatSound(0.1, 4, 0.09, (at, i) => coin(track, at, 0.1, 1 + i * 0.06));
  }),
  'other/levelup': sound(1.7, (track) => {
    playNotes(track, 'C5 E5 G5 C6', 0.09, harp, 0.5, 0.4);
    for (const note of ['C4', 'E4', 'G4']) strings(track, 0.3, 0.8, pitch(note), 0.15);
    // The harp's four notes start 0.09 seconds apart, so 0.36 is where a fifth would come. The
    // bell takes that place as the top of the run.
    bell(track, 0.36, 0.4, pitch('G6'), 0.16);
  }),
  'other/star': sound(1.4, (track) => playNotes(track, 'E5 G#5 B5 E6 G#6', 0.06, bell, 0.3, 0.4), 0.25),
  'other/rank': sound(1.9, (track) => {
    // The rest takes up a step like a note, so C5 starts at 0.36. Four steps of 0.12 seconds end
    // at 0.48, where the chord and the second drum enter; a new tempo means moving those too.
    playNotes(track, 'G4 - G4 C5', 0.12, horn, 0.2, 0.22);
    for (const note of ['E4', 'G4', 'C5']) horn(track, 0.48, 0.7, pitch(note), 0.11);
    drum(track, 0, 0.4);
    drum(track, 0.48, 0.6);
  }),
  'other/harvest': sound(0.9, (track) => {
    rush(track, 0, 0.4, 0.4, 2400, 900, 1.4);
    // The pitch factor runs 1, 1.08, 1.16 and then starts over, so five coins do not form a plain
    // scale.
    repeatSound(0.12, 5, 0.07, (at, i) => coin(track, at, 0.12, 1 + (i % 3) * 0.08));
  }),
  'other/build': sound(1.3, (track) => {
    repeatSound(0, 4, 0.24, (at, i) => hammer(track, at, i % 2 ? 0.5 : 0.7));
    rush(track, 0.5, 0.4, 0.2, 500, 300, 1.5);
  }),
  'other/built': sound(1.9, (track) => {
    repeatSound(0, 2, 0.16, (at) => hammer(track, at, 0.6));
    // Three rests hold the harp back until 0.33, after both hammer blows at 0 and 0.16. Its last
    // note falls at 0.55, together with the horns.
    playNotes(track, '- - - C5 E5 G5', 0.11, harp, 0.55, 0.5);
    for (const note of ['C4', 'G4']) horn(track, 0.55, 0.6, pitch(note), 0.13);
  }),
  'other/draw': sound(
    1.9,
    (track) => {
      sweep(track, 0, 0.5, 220, 880, 0.16);
      rush(track, 0, 0.5, 0.3, 500, 4200, 3);
      // Four rests of 0.11 seconds put the first bell at 0.44, just before the rising sweep and
      // rush end at 0.5.
      playNotes(track, '- - - - D5 F#5 A5 D6', 0.11, bell, 0.28, 0.6);
      for (const note of ['D4', 'F#4', 'A4']) strings(track, 0.45, 0.9, pitch(note), 0.16);
    },
    0.25,
  ),
  'other/march': sound(1.5, (track) => {
    repeatSound(0, 4, 0.2, (at, i) => drum(track, at, i === 3 ? 0.7 : 0.45));
    horn(track, 0.2, 0.3, pitch('D4'), 0.16);
    horn(track, 0.55, 0.6, pitch('A4'), 0.16);
  }),
  'other/war': sound(1.4, (track) => {
    sword(track, 0, 0.7);
    sword(track, 0.28, 0.6, 740);
    horn(track, 0.3, 0.8, pitch('D4'), 0.17);
  }),
  'other/taken': sound(2.6, (track) => {
    playNotes(track, 'C4 C4 E4 G4', 0.16, horn, 0.2, 0.16);
    for (const note of ['E4', 'G4', 'C5']) horn(track, 0.64, 1.2, pitch(note), 0.13);
    // Beats at 0, 0.16, 0.32 and 0.48 go with the four horn notes, and the fifth at 0.64 with the
    // chord.
    repeatSound(0, 5, 0.16, (at) => drum(track, at, 0.42));
  }),
  'other/turn': sound(1.5, (track) => playNotes(track, 'A4 E4 C4', 0.22, horn, 0.2, 0.24)),
  'other/win': sound(
    3,
    (track) => {
      playNotes(track, 'G4 G4 G4', 0.16, horn, 0.2, 0.14);
      for (const note of ['C4', 'G4', 'C5', 'E5']) horn(track, 0.48, 1.5, pitch(note), 0.14);
      // The three rests match the three horn calls, so the harp begins at 0.48 with the chord and
      // the last drum beat.
      playNotes(track, '- - - C5 E5 G5 C6', 0.16, harp, 0.5, 0.6);
      repeatSound(0, 4, 0.16, (at) => drum(track, at, 0.5));
    },
    0.25,
  ),
  'other/lose': sound(
    3,
    (track) => {
      playNotes(track, 'E4 D4 A3', 0.5, horn, 0.22, 0.46);
      // The strings and the second drum wait for 1 second, when the horn reaches its third and
      // last note.
      for (const note of ['A2', 'E3', 'C4']) strings(track, 1, 1.3, pitch(note), 0.2);
      drum(track, 0, 0.45, 48);
      drum(track, 1, 0.5, 48);
    },
    0.25,
  ),

  // Sounds of weapons and skills
  'hero/sword': sound(0.7, (track) => sword(track, 0, 0.8)),
  'hero/cuts': sound(0.8, (track) => {
    sword(track, 0, 0.7, 940);
    sword(track, 0.13, 0.7, 760);
  }),
  'hero/sweep': sound(0.9, (track) => {
    rush(track, 0, 0.42, 1, 380, 1900, 2.5);
    clang(track, 0.2, 0.16, 700, 12);
    thud(track, 0.24, 0.6, 80, 0.3);
  }),
  'hero/rend': sound(0.6, (track) => {
    repeatSound(0, 3, 0.07, (at) => rush(track, at, 0.13, 0.8, 2600, 800, 1.8, (share) => (1 - share) ** 1.5));
    thud(track, 0.1, 0.5, 110, 0.2);
  }),
  'hero/spear': sound(0.5, (track) => {
    rush(track, 0, 0.14, 0.7, 1200, 2600, 3);
    thud(track, 0.11, 0.6, 110, 0.2);
  }),
  'hero/arrow': sound(0.5, (track) => {
    harp(track, 0, 0.06, pitch('E3'), 0.5);
    // The shape drops quickly: 1 at share 0, about 0.11 at one half and 0 at the end. The thud at
    // 0.3 comes just before the rush ends at 0.31.
    rush(track, 0.03, 0.28, 0.6, 3600, 1500, 6, (share) => exp(-share * 3) * (1 - share));
    thud(track, 0.3, 0.35, 170, 0.1);
  }),
  'hero/hit': sound(
    0.35,
    (track) => {
      thud(track, 0, 0.85, 105, 0.2);
      rush(track, 0, 0.07, 0.5, 1500, 700, 1.5);
    },
    0.08,
  ),
  'hero/block': sound(0.6, (track) => {
    clang(track, 0, 0.4, 620, 11);
    thud(track, 0, 0.5, 150, 0.12);
  }),
  'hero/fall': sound(0.8, (track) => {
    rush(track, 0, 0.22, 0.35, 700, 260, 1.6);
    thud(track, 0.2, 0.8, 70, 0.3);
    rattle(track, 0.27, 0.16);
  }),
  'hero/fire': sound(1.2, (track) => {
    // The shape rises during the first ninth, about 0.1 seconds, up to 0.89, and then falls evenly
    // to 0.
    rush(track, 0, 0.9, 1.1, 260, 900, 1.1, (share) => Math.min(1, share * 9) * (1 - share));
    thud(track, 0.05, 0.7, 60, 0.4);
    const spark = noise(5);
    // `Math.abs` turns each random shift into a delay, so no spark comes before its place in the
    // steps of 0.07 seconds.
    repeatSound(0.15, 9, 0.07, (at) => rush(track, at + Math.abs(spark()) * 0.03, 0.025, 0.5, 3200, 2000, 3));
  }),
  'hero/frost': sound(
    1.1,
    (track) => {
      rush(track, 0, 0.5, 0.4, 5200, 2400, 5);
      playNotes(track, 'E6 B5 G#6 B6', 0.055, bell, 0.24, 0.3);
    },
    0.2,
  ),
  'hero/thunder': sound(1.4, (track) => {
    rush(track, 0, 0.09, 1.3, 5000, 900, 1);
    // This part overlaps the first burst, which lasts until 0.09. Its squared shape is down to a
    // quarter halfway through and leaves a long, soft end.
    rush(track, 0.04, 1.2, 1.3, 320, 90, 0.9, (share) => (1 - share) ** 2);
  }),
  'hero/heal': sound(
    1.3,
    (track) => {
      playNotes(track, 'D5 F#5 A5 D6', 0.09, flute, 0.2, 0.3);
      for (const note of ['D4', 'A4']) strings(track, 0.1, 0.8, pitch(note), 0.16);
    },
    0.25,
  ),
  'hero/sand': sound(1.3, (track) => {
    // The sine is 0 at both ends and 1 in the middle, so the rush swells until 0.6 seconds and
    // dies away without a hard edge.
    rush(track, 0, 1.2, 1, 500, 1900, 1.6, (share) => Math.sin(Math.PI * share) ** 1.4);
    repeatSound(0.2, 6, 0.12, (at) => rattle(track, at, 0.08));
  }),
  'hero/omen': sound(
    1.6,
    (track) => {
      for (const note of ['D4', 'F#4', 'A4', 'D5']) horn(track, 0, 0.7, pitch(note), 0.1);
      bell(track, 0.1, 0.8, pitch('D6'), 0.2);
      drum(track, 0, 0.6);
    },
    0.25,
  ),
  'hero/power': sound(1.2, (track) => {
    sweep(track, 0, 0.42, 150, 620, 0.3);
    rush(track, 0, 0.45, 0.5, 400, 3000, 2.5);
    // Chord and drum enter at 0.4, shortly before the sweep ends at 0.42 and the rush at 0.45, so
    // no gap opens between rise and impact.
    for (const note of ['D4', 'A4', 'D5']) horn(track, 0.4, 0.4, pitch(note), 0.12);
    drum(track, 0.4, 0.6);
  }),
  'other/drums': sound(2, (track) =>
    repeatSound(0, 8, 0.25, (at, i) => drum(track, at, i % 4 ? 0.45 : 0.75, i % 4 ? 78 : 58)),
  ),
  'other/hooves': sound(1.2, (track) =>
    repeatSound(0, 9, 0.13, (at, i) => thud(track, at, i % 3 ? 0.4 : 0.6, i % 3 ? 150 : 110, 0.09)),
  ),

  // Sounds of the home city's buildings
  'building/hall': sound(1.4, (track) => playNotes(track, 'G4 C5', 0.2, horn, 0.22, 0.35)),
  'building/academy': sound(1.2, (track) => playNotes(track, 'C5 D5 G5', 0.13, harp, 0.55, 0.4)),
  'building/barracks': sound(1, (track) => {
    repeatSound(0, 2, 0.28, (at) => sword(track, at, 0.55, 820));
    // 0.56 is the third step of the strokes at 0 and 0.28, so the drum keeps their rhythm.
    drum(track, 0.56, 0.5);
  }),
  'building/coins': sound(0.7, (track) => repeatSound(0, 5, 0.08, (at, i) => coin(track, at, 0.2, 1 + (i % 3) * 0.07))),
  'building/temple': sound(2, (track) => playNotes(track, 'D5', 0.1, bell, 0.5, 1), 0.3),
  'building/arena': sound(1.3, (track) => {
    rush(track, 0, 1.1, 0.8, 700, 1100, 1, (share) => Math.sin(Math.PI * share) ** 2);
    drum(track, 0.1, 0.6);
  }),
  'building/tavern': sound(1.3, (track) => {
    playNotes(track, 'G4 B4 D5 B4 G5', 0.11, harp, 0.5, 0.2);
    clang(track, 0.55, 0.16, 1500, 12);
  }),
  'building/smithy': sound(1.1, (track) =>
    repeatSound(0, 3, 0.27, (at, i) => {
      // The third and last stroke is louder than the two before it.
      clang(track, at, i === 2 ? 0.4 : 0.3, 980, 8);
      thud(track, at, 0.35, 170, 0.1);
    }),
  ),
  'building/market': sound(1.1, (track) => {
    playNotes(track, 'E5 G5 E5', 0.12, flute, 0.2, 0.12);
    repeatSound(0.3, 3, 0.09, (at, i) => coin(track, at, 0.14, 1 + i * 0.06));
  }),
  'building/festival': sound(1.2, (track) => {
    playNotes(track, 'A5 F#5 A5 D6', 0.12, flute, 0.2, 0.12);
    // The rattles share the flute's step of 0.12 seconds; the last two, at 0.48 and 0.6, follow
    // after its fourth note has begun.
    repeatSound(0, 6, 0.12, (at) => rattle(track, at, 0.2));
  }),
  'building/goods': sound(0.8, (track) => {
    thud(track, 0, 0.6, 100, 0.2);
    thud(track, 0.24, 0.5, 125, 0.18);
  }),
  'building/farm': sound(0.9, (track) => {
    rush(track, 0, 0.35, 0.6, 2600, 1400, 1.6);
    rush(track, 0.36, 0.35, 0.6, 2300, 1200, 1.6);
  }),
  'building/wood': sound(0.9, (track) =>
    repeatSound(0, 2, 0.38, (at) => {
      thud(track, at, 0.8, 210, 0.14);
      rush(track, at, 0.06, 0.5, 1600, 800, 1.6);
    }),
  ),
  'building/stone': sound(1, (track) =>
    repeatSound(0, 3, 0.28, (at) => {
      clang(track, at, 0.16, 1750, 22);
      rush(track, at, 0.07, 0.6, 2600, 1100, 1.4);
    }),
  ),
};
