/*
 * Describes poses purely as data, in two layers that add up: a weapon's stance gives the base
 * joints, and the key frames of a move give offsets from it. A weapon name leads to its stance
 * and, through `strikes`, to the name of a move, which is then a key of `moves`. These tables are
 * linked by plain strings, so the compiler does not notice a misspelled or missing name. Within
 * each move the key times rise between 0 and 1, and a joint that a key leaves out has no offset
 * listed there. Only `fall` has a key at time 1, so it ends away from the stance.
 */
import type { Key, Moment } from './joints';

// The movements of small figures, except for walking: stances and key frames.

/** The joints of a standing figure, by weapon. */
export const stances: Record<string, Moment> = {
  sword: { handX: -9, handY: -4, aim: -26, farHandX: 16, farHandY: -10 },
  axe: { handX: -9, handY: -3, aim: -52, farHandX: 16, farHandY: -10 },
  club: { handX: -10, handY: -2, aim: -24, farHandX: 15, farHandY: -2 },
  spear: { handX: 15, handY: -8, aim: 17, farHandX: 13, farHandY: -9 },
  lance: { handX: 14, handY: -7, aim: 27, farHandX: 15, farHandY: -8 },
  bow: { handX: 8, handY: -11, aim: 16, farHandX: 20, farHandY: -10 },
  staff: { handX: 18, handY: -11, aim: 8, farHandX: 10, farHandY: -4 },
  gun: { handX: 6, handY: -7, aim: 88, farHandX: 19, farHandY: -8 },
  siege: { aim: -70 },
  bite: {},
};
/**
 * Shared by `thrust` and `ride`, so a change here alters both, and it must stand above `moves`,
 * which reads it while being built. Each key needs `x` and `lean`, because `ride` halves them and
 * a missing one would become NaN. The second key turns from x 8, lean 12, aim 66 into x 4, lean 6,
 * aim 54; hands, head and step stay the same. With the stances added, a spear aims at 17 + 66 = 83
 * and a lance at 27 + 54 = 81, both nearly level. The last two keys are almost equal, which keeps
 * the weapon extended from 0.46 to 0.62.
 */
const thrust: Key[] = [
  [0.3, { x: -5, lean: -8, handX: -22, handY: -6, aim: 68, head: 4 }],
  [0.46, { x: 8, lean: 12, handX: 9, handY: -11, aim: 66, step: 10 }],
  [0.62, { x: 8, lean: 12, handX: 7, handY: -10, aim: 66, step: 10 }],
];
/** Moves as key frames, relative to the stance. A move begins and ends in the stance, except for the fall. */
export const moves: Record<string, Key[]> = {
  stand: [[0.5, { y: 1, handY: 1.4, farHandY: 1.2, head: 1.5, aim: 1.5 }]],
  slash: [
    [0.3, { x: -4, lean: -10, handX: 0, handY: -33, aim: -30, farHandX: 2, head: 4 }],
    [0.44, { x: 7, lean: 9, handX: 30, handY: -21, aim: 92, step: 10 }],
    [0.6, { x: 8, lean: 17, handX: 23, handY: 4, aim: 150, farHandX: -6, step: 10 }],
    [0.74, { x: 7, lean: 13, handX: 21, handY: 4, aim: 146, farHandX: -4, step: 10 }],
  ],
  thrust,
  ride: thrust.map(([t, k]) => [t, { ...k, x: k.x! / 2, lean: k.lean! / 2, aim: 54 }]),
  shoot: [
    [0.12, { handX: 6, handY: -6, aim: -4, farHandX: 6, farHandY: -8, hold: 1 }],
    [0.42, { x: -2, lean: -5, handX: -14, handY: -7, aim: 2, farHandX: 6, farHandY: -8, hold: 1 }],
    [0.5, { x: -2, lean: -5, handX: -14, handY: -7, aim: 2, farHandX: 6, farHandY: -8, hold: 1 }],
    [0.52, { x: 1, handX: -19, handY: -8, aim: 8, farHandX: 6, farHandY: -9 }],
    [0.66, { x: 1, lean: 2, handX: -16, handY: -9, aim: 6, farHandX: 4, farHandY: -8 }],
    [0.84, { handX: -14, handY: -14, aim: 0, farHandX: 1, farHandY: -2 }],
  ],
  fire: [
    [0.25, { handX: -2, handY: -8, aim: -1, farHandY: -8, head: 3 }],
    [0.42, { handX: -2, handY: -8, aim: -1, farHandY: -8, head: 3 }],
    [0.5, { x: -4, lean: -9, handX: -7, handY: -10, aim: -16, farHandX: -4, farHandY: -12 }],
    [0.7, { x: -2, lean: -3, handX: -3, handY: -6, aim: -4, farHandY: -6 }],
  ],
  cast: [
    [0.35, { y: -1, lean: -7, handX: -5, handY: -24, aim: -8, farHandX: 5, farHandY: -16, head: -6, glow: 0.7 }],
    [0.55, { x: 5, lean: 9, handX: 5, handY: -13, aim: 34, farHandX: 11, farHandY: -20, step: 8, glow: 1 }],
    [0.75, { x: 5, lean: 7, handX: 5, handY: -12, aim: 32, farHandX: 11, farHandY: -19, step: 8, glow: 0.6 }],
  ],
  bite: [
    [0.3, { x: -10, lean: -12, head: -6 }],
    [0.48, { x: 22, lean: 20, hop: 9, open: 1 }],
    [0.62, { x: 22, lean: 10, head: 8 }],
    [0.75, { x: 14, lean: 4 }],
  ],
  siege: [
    [0.25, { aim: -9 }],
    [0.4, { aim: 84 }],
    [0.48, { aim: 74 }],
    [0.56, { aim: 80 }],
    [0.7, { aim: 76 }],
  ],
  hit: [
    [0.2, { x: -8, lean: -20, head: -14, handX: -4, handY: -9, aim: -30, farHandX: -2, farHandY: -10, step: -4 }],
    [0.45, { x: -7, lean: -12, head: 8, handX: -3, handY: -3, aim: -12, step: -4 }],
  ],
  fall: [
    [0.25, { x: -6, lean: -18, head: -12, handY: -14, farHandY: -14, aim: -30 }],
    [0.55, { y: 6, lean: -12, head: -8, handX: -2, handY: -24, farHandY: -16, aim: -60, roll: -48 }],
    [0.75, { lean: -3, roll: -90, handX: 0, handY: -16, farHandY: -5, aim: -66, head: 6 }],
    [0.85, { lean: 2, roll: -84, handX: 0, handY: -12, farHandY: -3, aim: -66 }],
    [1, { roll: -90, handX: 0, handY: -14, farHandY: 0, aim: -66 }],
  ],
  cheer: [
    [0.2, { y: 3, handY: -12, farHandY: -4 }],
    [0.4, { y: -7, lean: -6, head: -10, handX: 0, handY: -36, aim: -8, farHandY: -24, hop: 7 }],
    [0.6, { y: 2, lean: -4, head: -8, handY: -32, aim: 12, farHandY: -20 }],
    [0.8, { y: -5, lean: -6, head: -10, handY: -36, aim: -8, farHandY: -24, hop: 5 }],
  ],
};
/** The move with which a weapon strikes. All others slash. */
export const strikes: Record<string, string> = {
  bow: 'shoot',
  spear: 'thrust',
  lance: 'ride',
  staff: 'cast',
  gun: 'fire',
  siege: 'siege',
  bite: 'bite',
};
