import { clang, drum, flute, harp, horn, pitch, rush, thud, type Track } from './synth';

// What is heard before and after the words of a hero.

/** A sound for the hero's job, played before the words. */
export const JOB_SOUNDS: Record<number, (track: Track) => void> = {
  1: (track) => clang(track, 0, 0.12, 640, 13),
  2: (track) => [0, 0.08, 0.2].forEach((at) => thud(track, at, 0.3, 140, 0.08)),
  3: (track) => rush(track, 0, 0.16, 0.45, 1000, 2600, 3),
  4: (track) => harp(track, 0, 0.06, pitch('E3'), 0.3),
  5: (track) => rush(track, 0, 0.3, 0.1, 4200, 5200, 6),
};
/** Notes for the hero's realm, played after the words. */
export const REALM_NOTES: Record<number, (track: Track, at: number, rises: boolean) => void> = {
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
