import { shade } from '../draw/ink';
import { barrel, cauldron, chest, column, hoard, tent } from './furniture';
import { arm, banner, pennant, rack } from './hangings';
import { brazier, fire, glow, motes, shaft, torch } from './light';
import { bush, earth } from './earth';
import { ridge, sky } from './sky';
import { opening } from './windows';
import { beams, room } from './room';
import type { Place } from './scenes';
import {
  arch,
  both,
  box,
  chance,
  each,
  type Flat,
  ground,
  lathe,
  range,
  rect,
  shape,
  side,
  tiles,
  wall,
  type Surface,
} from './stage';

/** Draws a fir with three layers of branches, whose trunk stands on the ground at x, z. */
export const pine = (x: number, z: number, high: number, color: string) =>
  box(x - 0.04 * high, 0, z, 0.08 * high, 0.25 * high, 0.1, '#6a4a34') +
  each([0.16, 0.4, 0.64], (from, i) => {
    const half = high * (0.26 - i * 0.06);
    const top = high * Math.min(1, from + 0.42);
    const left: Flat[] = [
      [x - half, from * high],
      [x + half, from * high],
      [x, top],
    ];
    const dark: Flat[] = [
      [x + half * 0.2, from * high],
      [x + half, from * high],
      [x, top],
    ];
    return shape(wall(z), left, color) + shape(wall(z - 0.01), dark, shade(color, 0.82), 0);
  });

/** Draws a large hewn stone with a smaller one on it. */
const stone = (x: number, z: number, size: number, color: string) =>
  box(x, 0, z, size, size * 0.6, size * 0.7, color) + box(x + size * 0.2, size * 0.6, z, size * 0.5, 0.2, 0.4, color);

/** Colours of trees and bushes. */
export const GREENS = ['#4f7f5a', '#5c8c5c', '#3f7050', '#6a9460'];

/** Grass in front of two ranges of hills. */
const grassyHills = (): string =>
  sky('#8fb8b4', '#d4e0c0', '#f4ecc4') +
  ridge(350, 110, '#9cb4ac', 9) +
  ridge(376, 60, '#84a48c', 14) +
  earth('#8aa468', 30, true);

const sunbeamsBetweenTrees = (): string =>
  shaft(wall(17), -2.4, -1.4, 0, 6, { color: '#fff4c8', strength: 0.12 }) +
  shaft(wall(15), 1, 2.2, 0, 6, { color: '#fff4c8', strength: 0.12 });

const bushesBesideClearing = (sign: number): string =>
  bush(sign * 4.4, 0, 6.4, 0.6, '#5c8c54') + bush(sign * 5.6, 0, 5.6, 0.8, '#4a7a4c');

/** Eight rows of firs at both sides of a clearing, from the back to the front. */
const woodsAroundClearing = (): string =>
  each([26, 22, 18.5, 15.5, 13, 11, 9.2, 7.6], (z, row) =>
    both((sign) =>
      each(range(0, 7), (i) => {
        const x = sign * (2.6 + row * 0.16 + i * 1.5 + chance() * 0.7);
        return pine(x, z, 3.6 + chance() * 2.4, GREENS[(i + row) % 4]);
      }),
    ),
  );

/** A tree trunk on the ground, on which a spear and an axe lean. */
const trunkWithWeapons = (x: number, z: number): string =>
  box(x, 0, z, 1.9, 0.42, 0.42, '#7a5a3c') +
  arm(wall(z - 0.1), 'spear', x + 1.2, 0.3, 0.9, 0.24) +
  arm(wall(z - 0.1), 'axe', x + 0.5, 0.4, 0.8, -0.2);

/** A large window between two smaller ones, and the light that falls through the large one. */
const windowsWithMoonlight = (backWall: Surface, view: string): string =>
  opening(backWall, arch(-1.3, 1.3, 2.6, 7, true), view, '#b4b0cc', 3) +
  both((sign) => opening(backWall, arch(sign * 3.6 - 0.7, sign * 3.6 + 0.7, 3.4, 6.4, true), view, '#b4b0cc', 2)) +
  shaft(backWall, -1.2, 1.2, 2.6, 6.8, { color: '#dce0ff', strength: 0.16 });

const bannersBesideWindow = (backWall: Surface): string =>
  both((sign) => banner(backWall, sign * 2.2, 6.4, 0.8, 2.6, sign < 0 ? '#4c5ca0' : '#7c4c90'));

/** The view from the tower's windows. */
const nightlyMountains = (): string => sky('#2c3c78', '#7c88c0', '#e8c4b0') + ridge(380, 90, '#5c6490', 12);
const twoPairsOfColumns = (): string =>
  each([8.6, 11.4], (z) => both((sign) => column(sign * 4.1, z, 7.4, 0.36, '#a8a4c4')));
const weaponsOnWall = (rightWall: Surface): string => rack(rightWall, 8, 12, ['spear', 'sword', 'axe', 'sword']);
const dustInMoonlight = (): string => motes(45, '#d4d8ff', 0.7);

/** Eleven steps along the left wall, which rise towards the back. */
const stairs = (x: number, backWall: number): string =>
  each(range(0, 11).reverse(), (i) =>
    box(x, 0.3 * i, backWall - 0.8 - (10 - i) * 0.62, 1.7, 0.34, 0.64, i % 2 ? '#a6a2c0' : '#9894b4'),
  );

/** Backgrounds of windows that show open country and fortresses, for marches, hunts and sieges. */
export const WILDS: Record<string, Place> = {
  forest: {
    haze: '#a8c0a4',
    ink: '#22302c',
    eye: 2,
    far: 30,
    /** A clearing in a forest, with a tent, a fire, and weapons that lean on a tree trunk. */
    draw: () => [
      grassyHills(),
      woodsAroundClearing(),
      sunbeamsBetweenTrees(),
      tent(1.4, 13, 2.4, 2, '#b09a74'),
      fire(-0.6, 11, 0.8),
      both(bushesBesideClearing),
      trunkWithWeapons(-3.4, 7.8),
      motes(50, '#fff4c0', 0.6),
    ],
  },

  ruins: {
    haze: '#d8b894',
    ink: '#3a2a30',
    eye: 2,
    far: 30,
    /** An overgrown ruin in the evening, with a gate, broken columns and a little gold. */
    draw() {
      const rock = '#c8b498';
      /** The lower part of a column, `high` metres high. */
      const broken = (x: number, z: number, high: number) =>
        lathe(x, 0, z, rock, [
          [0.62, 0],
          [0.62, 0.25],
          [0.42, 0.4],
          [0.4, high],
        ]);
      return [
        sky('#7f8fc0', '#e0a898', '#fcd49c'),
        glow(3.4, 4.4, 24, 8, '#ffe4b0', 0.6),
        ridge(350, 130, '#a08ca4', 9),
        ridge(374, 60, '#9a7c80', 12),
        earth('#c4a87c', 30, true),
        tiles(ground(0.01), [-3, 3, 1.2], [6, 20, 1.1], '#cdb694', { visibleShare: 0.3, rowShift: 0 }),
        // the gate of the ruin, which still stands
        both((sign) => column(sign * 2.4, 19, 5.4, 0.5, rock)),
        box(-3.3, 5.4, 18.6, 6.6, 0.7, 1, '#d0bc9e'),
        shape(
          wall(18.5),
          [
            [-3.4, 6.1],
            [1.9, 6.1],
            [0.2, 7.3],
            [-0.9, 6.9],
          ],
          '#c4ae90',
        ),
        // two rows of columns, most of them broken
        each([16, 13, 10.2, 7.8], (z, i) =>
          both((sign) =>
            (i + sign) % 3 ? broken(sign * 4.6, z, 1.4 + chance() * 2.6) : column(sign * 4.6, z, 5.2, 0.42, rock),
          ),
        ),
        both((sign) => bush(sign * 5.9, 0, 12, 0.8, '#7c8c58') + bush(sign * 3.7, 0, 9, 0.45, '#8a9a5c')),
        each(
          [
            [-3.3, 11.6, 0.9],
            [2.6, 14.4, 1],
            [3.3, 6.9, 0.8],
            [-4.9, 6.2, 1.1],
          ],
          ([x, z, size]) => stone(x, z, size, rock),
        ),
        hoard(-2.6, 8.6, 1.5, 0.6),
        chest(2, 9.2, 1.1),
        both((sign) => torch(sign * 2.4, 2.6, 18.3)),
        motes(45, '#ffe0a8', 0.7),
      ];
    },
  },

  fortress: {
    haze: '#8c7894',
    ink: '#22182c',
    eye: 2,
    far: 30,
    /** The wall and the gate of a fortress at dusk, with the camp of its attackers in front. */
    draw() {
      const backWall = 20;
      const rock = '#8c8498';
      const turret = (x: number) =>
        lathe(x, 0, backWall - 0.8, rock, [
          [1.7, 0],
          [1.5, 0.8],
          [1.5, 7.2],
          [1.9, 7.6],
          [1.9, 8.4],
        ]) +
        each(range(-1.8, 1.9, 0.75), (u) => box(x + u - 0.2, 8.4, backWall - 1.6, 0.4, 0.5, 0.2, rock)) +
        box(x - 0.04, 8.4, backWall - 0.8, 0.08, 2.6, 0.08, '#4a3424') +
        pennant(x, 11, backWall - 0.8, 1.5, '#a8483c');
      return [
        sky('#2f2c54', '#8a5878', '#f0a478'),
        ridge(350, 150, '#6c5c80', 9),
        ridge(372, 70, '#584a68', 12),
        earth('#74685c', backWall),
        tiles(wall(backWall), [-18, 18, 1.2], [0, 5.6, 0.6], rock, { visibleShare: 0.3 }),
        // the battlements
        each(range(-18, 18, 1.2), (u) =>
          shape(wall(backWall - 0.05), rect(u, u + 0.7, 5.6, 6.3), shade(rock, 1.08), 0.8),
        ),
        opening(wall(backWall - 0.1), arch(-1.8, 1.8, 0, 4), sky('#2c2038', '#5c3c40'), '#a89cac', 5),
        both(
          (sign) =>
            turret(sign * 5.6) +
            torch(sign * 2.6, 3.2, backWall - 0.3) +
            banner(wall(backWall - 0.2), sign * 3.7, 5, 1, 2.5, '#8a3a38'),
        ),
        // the camp of the attackers in front of the wall: tents, stakes and fires
        each(
          [
            [-6.6, 14.6],
            [5.4, 15],
          ],
          ([x, z]) => tent(x, z, 2.6, 2.1, '#a08468'),
        ),
        each(range(-7.4, 7.5, 0.62), (x) =>
          Math.abs(x) < 1.5
            ? ''
            : shape(
                wall(10.5),
                [
                  [x, 0],
                  [x + 0.26, 0],
                  [x + 0.4, 1.3],
                  [x + 0.2, 1.75],
                  [x + 0.06, 1.3],
                ],
                '#7a5a42',
              ),
        ),
        fire(-3, 12.6, 0.9),
        fire(3.4, 13.4, 0.7),
        cauldron(4.4, 8),
        barrel(-4.6, 7.6),
        barrel(-5.3, 7.2),
        both((sign) => brazier(sign * 1.9, 9.6, 1.1)),
        motes(45, '#ffb078', 0.8),
      ];
    },
  },

  tower: {
    haze: '#8a86ac',
    ink: '#1e1c3a',
    eye: 2.6,
    far: 24,
    /**
     * A high room in a tower at night, with stairs along the left wall, seen from its floor. Lengths are in metres. Things
     * on the floor have their distance from the middle first, then that from the viewer.
     */
    draw() {
      const halfWidth = 5.6;
      const ceiling = 9;
      const backWall = 13;
      const distanceOfBeams = 3.2;
      const night = nightlyMountains();
      return [
        room({
          half: halfWidth,
          high: ceiling,
          deep: backWall,
          floor: '#6c688c',
          walls: '#8e8aac',
          visibleShare: 0.28,
        }),
        windowsWithMoonlight(wall(backWall), night),
        stairs(-halfWidth, backWall),
        twoPairsOfColumns(),
        beams(halfWidth, ceiling, backWall, '#4c4668', distanceOfBeams),
        bannersBesideWindow(wall(backWall - 0.1)),
        weaponsOnWall(side(halfWidth)),
        both((sign) => brazier(sign * 2.3, 9.8, 1.3)),
        chest(2.7, 7.4, 1.1),
        dustInMoonlight(),
      ];
    },
  },
};
