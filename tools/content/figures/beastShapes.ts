/*
 * Holds the measures, colours and SVG outlines from which `beast` in beasts.ts draws each mount.
 * All paths share one system of coordinates with the ground at y = 40, and the joints there are
 * fixed: heads turn around (14, 4) and tails around (-25, 0). A new shape therefore has to place
 * its neck and tail at these points.
 */
import { GOLD, INK, part, stroke, tone, turn } from './drawing';

// The shapes and colours of the four-legged beasts.

/** A four-legged beast that looks to the right. `neck`, `body`, `tail` and `mane` are SVG paths. */
export interface Beast {
  /**
   * Used unless the dress brings a `hide` colour. Legs on the far side get a darker shade of it.
   */
  coat: string;
  /**
   * For hooves, mane and tail, except that a ram's tail takes `coat`. A `hide` colour replaces
   * this too, by a shade of itself.
   */
  dark: string;
  /** Horizontal places of the rear and of the front legs. */
  hips: [rear: number, front: number];
  /** Length of each of the two bones of a leg. */
  boneLength: number;
  legWidth: number;
  /** The place of a rider's hips. */
  seat: [x: number, y: number];
  /**
   * Drawn twice: with an outline behind the body, then without one in front, to hide the seam.
   */
  neck: string;
  body: string;
  tail: string;
  mane: string;
  /**
   * Drawn over neck and mane, and turned with them. It gets no colours, so those in it stay the
   * same under any `hide`.
   */
  face: () => string;
}

/**
 * The keys are the names given to `beast`, which compares them with 'horse' and 'ram' to choose
 * the saddlecloth and the woollen tail.
 */
export const beasts: Record<string, Beast> = {
  horse: {
    coat: '#8a5c3a',
    dark: '#3a281c',
    hips: [-19, 18],
    boneLength: 13.3,
    legWidth: 6.4,
    seat: [-3, -7],
    neck: 'M4 2 C14 -8 17 -24 26 -31 L27 -39 L32 -32 C39 -28 44 -20 48 -14 C50 -8 45 -5 41 -7 C37 -9 34 -12 31 -12 C30 -4 30 4 24 12Z',
    body: 'M-28 6 C-29 -6 -18 -8 -8 -5 C2 -3 8 -6 16 -5 C27 -2 29 8 24 15 C18 19 8 15 -2 16 C-10 17 -20 20 -25 15 C-28 12 -28 9 -28 6Z',
    tail: 'M-25 -2 C-38 -4 -43 12 -38 28 C-32 22 -27 14 -23 6Z',
    mane: 'M8 -4 C9 -18 16 -33 28 -38 L27 -31 C22 -25 20 -12 16 -3Z',
    face: () =>
      stroke('M36 -23.5 v3', INK, 3) +
      tone('M36.4 -24 h1.2 v1.2 h-1.2Z', '#fff', 0.9) +
      tone('M39 -9 C40 -15 45 -16 48 -13 C49 -8 45 -6 41 -7Z', '#000', 0.16) +
      stroke('M44.5 -12.5 l1.4 .6', INK, 2.2) +
      stroke('M41 -7.5 L44.5 -8.4', INK, 1.3, 0.8),
  },
  ram: {
    coat: '#e3d8c0',
    dark: '#6b5647',
    hips: [-19, 17],
    boneLength: 12,
    legWidth: 8,
    seat: [-4, -9],
    neck: 'M6 4 C8 -14 18 -26 28 -27 C38 -27 46 -16 47 -8 C46 -2 40 -1 36 -4 C32 2 30 8 24 14Z',
    body: 'M-28 8 C-34 2 -30 -6 -24 -6 C-22 -12 -12 -13 -8 -9 C-4 -13 6 -13 9 -9 C16 -13 25 -8 25 -2 C31 2 30 12 24 14 C22 21 12 21 8 17 C3 22 -7 22 -10 17 C-16 22 -25 20 -25 15 C-30 15 -31 11 -28 8Z',
    tail: 'M-27 2 C-36 0 -37 8 -33 12 C-30 12 -27 10 -25 8Z',
    mane: '',
    // Later parts cover earlier ones, so the horn comes after the muzzle and its grooves come
    // last.
    face: () =>
      part('M36 -16 C40 -14 47 -10 47 -6 C45 -1 40 -2 36 -5Z', '#6b5647') +
      stroke('M35 -15 v2.5', INK, 3) +
      part('M29 -22 C14 -32 4 -14 14 -5 C22 1 30 -5 27 -11 C25 -15 19 -14 20 -10 C14 -14 20 -22 27 -17Z', '#c99f5c') +
      stroke('M17 -21 L20 -17 M12 -14 L16 -12 M16 -5 L18 -9', INK, 1.4),
  },
  wolf: {
    coat: '#5d6270',
    dark: '#343844',
    hips: [-18, 16],
    boneLength: 12.5,
    legWidth: 6.5,
    seat: [-3, -6],
    neck: 'M0 2 C6 -10 14 -20 24 -22 L23 -32 L31 -24 C38 -22 46 -17 52 -13 L50 -8 L38 -6 L48 -3 L44 1 C38 3 32 1 28 8 L18 14Z',
    body: 'M-27 8 C-29 -2 -20 -6 -12 -6 L-8 -11 L-4 -7 L1 -14 L5 -8 L12 -15 L15 -7 C27 -4 28 10 22 17 C14 20 8 12 -2 12 C-10 12 -18 18 -24 15Z',
    tail: 'M-24 0 C-34 -12 -46 -10 -52 -2 C-46 -2 -46 4 -50 8 C-40 12 -30 10 -23 8Z',
    mane: 'M2 -2 L4 -14 L9 -11 L12 -21 L17 -17 L24 -28 L25 -20 C18 -14 14 -6 14 4Z',
    face: () =>
      stroke('M35 -16 L39 -14', '#ffd84a', 3.2) + part('M41 -7 L43 -3 L45 -8Z M47 -9 L48 -5 L50 -9Z', '#fff6dd'),
  },
};
beasts.boar = {
  coat: '#70503a',
  dark: '#33241a',
  hips: [-18, 17],
  boneLength: 11,
  legWidth: 8,
  seat: [-4, -12],
  neck: 'M2 6 C4 -16 16 -26 28 -23 L32 -31 L36 -21 C43 -16 49 -10 55 -5 L56 3 L48 6 L36 6 C32 12 26 16 18 17Z',
  body: 'M-30 8 C-33 -8 -20 -15 -6 -18 C8 -21 22 -14 26 -4 C28 8 22 18 8 18 C-8 20 -26 20 -29 14Z',
  tail: 'M-28 -2 C-37 -7 -40 3 -34 4 C-30 5 -30 1 -33 0Z',
  mane: 'M-14 -13 L-11 -23 L-6 -16 L-1 -26 L4 -18 L10 -28 L14 -19 L21 -29 L23 -18 L16 -8 L0 -9Z',
  face: () =>
    stroke('M37 -13 L41 -11', '#ffd84a', 3.2) +
    part('M44 3 C52 2 55 -8 50 -15 C50 -7 46 -4 40 -3Z', '#fff6dd') +
    stroke('M53 -2 v2', INK, 2.6),
};
// Must come after the wolf is defined, since its shape is copied here. The colours follow the
// spread, or the wolf's would replace them.
beasts['wolf king'] = {
  ...beasts.wolf,
  coat: '#8b93a6',
  dark: '#474d5e',
  // The wolf's face with a crown over it, tilted by 14 degrees around (28, -22).
  face: () =>
    beasts.wolf.face() +
    turn(
      14,
      28,
      -22,
      part('M18 -24 L16 -38 L23 -31 L28 -41 L33 -31 L40 -38 L38 -24Z', GOLD) + stroke('M28 -29 v1', '#c0483a', 4),
    ),
};
