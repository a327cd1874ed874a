/*
 * Builds five scenes as lists of SVG markup, one `draw` per scene, from the helpers for surfaces,
 * furniture, light and landscape. Points lie on surfaces: `wall(z)` takes x and height, `side(x)`
 * takes depth and height, and `ground(y)` takes x and depth. Later entries of a list cover earlier
 * ones, so the lists run broadly from the sky to the things in front, and moving an entry can hide
 * it or let it hide others. Measures and colours named inside a `draw` belong to that scene alone.
 * Crowds, stars, ridges and papers take random values while they are built.
 */
import { shade } from '../draw/ink';
import { barrel, cauldron, pawn, table, tent, urn } from './furniture';
import { arm, banner, pennant, rack, scrolls, shelf } from './hangings';
import { brazier, candle, fire, glow, motes, shaft, torch } from './light';
import { earth } from './earth';
import { ridge, sky } from './sky';
import { opening } from './windows';
import { beams, room } from './room';
import {
  arch,
  both,
  box,
  chance,
  dot,
  each,
  type Flat,
  ground,
  lathe,
  pick,
  range,
  rect,
  ring,
  shape,
  side,
  type Surface,
  tiles,
  wall,
} from './stage';
import type { Place } from './scenes';

/** Places of soldiers. `Place` explains the values. */
export const SOLDIER_PLACES: Record<string, Place> = {
  warroom: {
    haze: '#7188a6',
    ink: '#1c2038',
    eye: 3.5,
    far: 24,
    /** A hall in which officers plan a war: a large table with a map and wooden soldiers, seen from above. */
    draw() {
      // `halfWidth` places the side walls at x -6.6 and 6.6, and `backWall` is the depth that the
      // windows, banners and beams start from, so changing it moves them together. The side
      // windows, the racks and the table have depths of their own and stay where they are.
      // `ceiling` equals `halfWidth` but is a separate measure; the tallest window ends at 6,
      // which leaves 0.6 above it. `red` and `blue` colour the banners only, as the pawns have
      // their own two shades.
      const halfWidth = 6.6,
        ceiling = 6.6,
        backWall = 13.5,
        red = '#93413c',
        blue = '#39598c',
        sea = '#9fb4b4';
      // The view is built once and the same string goes into all five windows, so each gets the
      // same mountains; calling `ridge` per window would give each its own random ones. The nearer
      // ridge comes second because its land, from y 409 down, must cover the lower part of the
      // first. `land` lays a shape of x and depth pairs at height 1.01, a hair above height 1,
      // where the pawns and candles stand.
      const view =
          sky('#5f86b8', '#e8c4a4', '#f6d8a4') +
          ridge(370, 110, '#8797b8', 15, '#f2f2f2') +
          ridge(410, 60, '#5f7890', 17),
        land = (pts: Flat[], c: string) => shape(ground(1.01), pts, c, 0.6, '#7a6248');
      // The table must come before the map, and the map before the pawns. The table runs from x
      // -3.7 to 3.7 and from depth 6.2 to 10, and the parchment stays inside it with a margin.
      // Each mountain on the map is a triangle with a darker one over its right half: for [-2.4,
      // 8] the base runs from -2.6 to -2.2 and the peak is at depth 8.35. Pawns are listed from
      // depth 8.5 to 7.5, so that nearer ones cover farther ones. A negative `sign` gives the left
      // side and blue pawns, matching the blue banners at negative x.
      return [
        room({
          half: halfWidth,
          high: ceiling,
          deep: backWall,
          floor: '#6a5648',
          walls: '#8791a0',
          roof: '#5a4a40',
          wood: true,
        }),
        each([-3.7, 0, 3.7], (x) =>
          opening(wall(backWall), arch(x - 1.05, x + 1.05, 2.2, 5.7, true), view, '#a8aeb6', 3),
        ),
        each([-5.7, -1.85, 1.85, 5.7], (x) => banner(wall(backWall - 0.1), x, 5.5, 0.9, 2.5, x < 0 ? blue : red)),
        each(
          [12, 9.4],
          (z) =>
            opening(side(-halfWidth), arch(z - 0.7, z + 0.7, 3, 6, true), view, '#8c929c', 2) +
            shaft(side(-halfWidth), z - 0.6, z + 0.6, 3.1, 5.6, { color: '#f0dcc0', strength: 0.16 }),
        ),
        rack(side(-halfWidth), 8, 12.6, ['spear', 'sword', 'axe', 'sword', 'spear', 'sword']),
        shelf(side(halfWidth), 8, 12.6, 0.2, 3.4, 4, scrolls),
        beams(halfWidth, ceiling, backWall, '#5a4636', 3),
        // the map table: parchment, sea, a river, mountains, and small wooden soldiers of both sides
        table(-3.7, 6.2, 7.4, 3.8, '#80583a', 0.9),
        land(
          [
            [-3.3, 6.5],
            [-1, 6.42],
            [1.2, 6.5],
            [3.3, 6.45],
            [3.35, 8],
            [3.25, 9.7],
            [0.5, 9.78],
            [-2, 9.7],
            [-3.35, 9.75],
            [-3.28, 8],
          ],
          '#d9c79c',
        ),
        land(
          [
            [-3.2, 8.9],
            [-2.5, 8.7],
            [-2, 9.1],
            [-1.2, 8.9],
            [-0.9, 9.3],
            [-1.2, 9.72],
            [-3.2, 9.7],
          ],
          sea,
        ),
        land(
          [
            [3.2, 6.6],
            [2.1, 6.6],
            [1.9, 6.9],
            [2.4, 7.2],
            [2.3, 7.6],
            [3.25, 7.8],
          ],
          sea,
        ),
        land(
          [
            [-0.9, 9.2],
            [0.1, 8.7],
            [0.3, 8.1],
            [1.2, 7.6],
            [2, 7],
            [2.05, 7.08],
            [1.25, 7.7],
            [0.4, 8.18],
            [0.2, 8.78],
            [-0.85, 9.3],
          ],
          sea,
        ),
        each(
          [
            [-2.4, 8],
            [-2, 7.8],
            [-1.7, 8.1],
            [1.6, 8.8],
            [2, 9],
            [2.4, 8.7],
            [0.2, 7.1],
          ],
          ([x, z]) =>
            land(
              [
                [x - 0.2, z],
                [x, z + 0.35],
                [x + 0.2, z],
              ],
              '#b89f74',
            ) +
            land(
              [
                [x, z + 0.35],
                [x + 0.2, z],
                [x + 0.02, z],
              ],
              '#94805e',
            ),
        ),
        both(
          (sign) =>
            candle(sign * 3.5, 1, 9.6) +
            each(
              [
                [3, 8.5],
                [2.6, 8],
                [3, 7.5],
              ],
              ([x, z]) => pawn(sign * x, 1, z, sign < 0 ? '#4a70a8' : '#b04a40'),
            ) +
            brazier(sign * 5.3, 9.8, 1.5),
        ),
      ];
    },
  },
  arena: {
    haze: '#dcb07c',
    ink: '#3a2218',
    eye: 2.6,
    far: 34,
    /** An arena, seen from its sand: a round wall with gates, five rows of spectators, and flags. */
    draw() {
      // `arenaRadius` is both the radius of the wall around the sand and the scale that turns a
      // distance along it into an angle. `halfWall` is how far the walls run to each side of the
      // middle: 18 / 10.5 is about 1.71 radians, or 98 degrees, so the arc is slightly more than a
      // half circle and its ends come forward to a depth of about 11.5. `folk` uses `blue`, which
      // therefore has to be declared before it.
      const arenaRadius = 10.5,
        halfWall = 18,
        red = '#a8483c',
        blue = '#5c7c9c',
        folk = ['#b0584a', blue, '#e0c890', '#7f8f60', '#c89a54'];
      // The circle has its centre at x 0 and depth 13, and u 0 is its farthest point. With u 10
      // and r 10.5 the angle is 0.952, which gives x 8.55 and depth 19.09. The angle depends on
      // `arenaRadius` and not on `r`, so equal u values line up in all rows, while shapes get
      // wider on larger circles: at r 15.1 one unit of u is about 1.44 long.
      const bowl =
        (r: number): Surface =>
        (u, v) => [Math.sin(u / arenaRadius) * r, v, 13 + Math.cos(u / arenaRadius) * r]; // a round wall: u runs along it
      // `u` is the left edge and `y` the level of the seat. The body narrows from 0.34 to 0.26 at
      // a height of 0.36. The head is centred above it with a radius of 0.14, so it starts at 0.32
      // and overlaps the shoulders by 0.04, which leaves no gap at the neck. The colour of the
      // clothes is picked anew on each call.
      const person = (r: number, u: number, y: number) =>
        shape(
          bowl(r),
          [
            [u, y],
            [u + 0.34, y],
            [u + 0.3, y + 0.36],
            [u + 0.04, y + 0.36],
          ],
          pick(folk),
          0,
        ) + shape(bowl(r), ring(u + 0.17, y + 0.46, 0.14, 10), '#e0b48c', 0);
      // Details on a round wall use a slightly smaller radius than the wall, which brings them
      // towards the viewer: windows at 15 on the wall of 15.1, and at the gates the dark arch at
      // 10.45 with its bars at 10.4. The bars stand from -1 to 1 around the middle of a gate,
      // inside its half width of 1.3. The wall around the sand has to follow the spectators, as it
      // hides the foot of the lowest row. The posts with banners at depth 4 come last but for the
      // dust.
      return [
        sky('#6fb0d0', '#c0dcd4', '#f6e2b0'),
        ridge(330, 90, '#b8b4a0', 10),
        earth('#dcb880', 25),
        // the outer wall with its windows, battlements and flags
        tiles(bowl(arenaRadius + 4.6), [-halfWall, halfWall, 1], [4, 7.4, 0.7], '#cca87c'),
        each(range(-halfWall, halfWall, 1.7), (u) =>
          shape(bowl(arenaRadius + 4.5), arch(u + 0.3, u + 1.4, 4.6, 6.9), '#7c5a48', 0.7),
        ),
        each(range(-halfWall, halfWall), (u) =>
          shape(bowl(arenaRadius + 4.6), rect(u, u + 0.6, 7.4, 7.9), '#d8b888', 0.6),
        ),
        each([-12, -7.4, -2.6, 2.6, 7.4, 12], (u, i) => {
          // `box` and `pennant` need a point in the scene and not a surface, so the surface is
          // called directly to turn u into x and depth. For u -12 this gives about x -13.74 and
          // depth 19.27. The height is skipped because the poles start at the top of the wall.
          const [x, , z] = bowl(arenaRadius + 4.6)(u, 0);
          // The pole starts at 7.4, where the wall ends, and is 2.2 high, so the pennant belongs
          // at 9.6; these three numbers must change together. Colours alternate from red at the
          // left end, so flags at opposite places, such as -12 and 12, differ in colour.
          return box(x, 7.4, z, 0.08, 2.2, 0.08, '#6a4a34') + pennant(x, 9.6, z, 1.3, i % 2 ? blue : red);
        }),
        // five rows of spectators, the highest and farthest first
        each([4, 3, 2, 1, 0], (i) => {
          // Each row lies 0.8 farther out and 0.5 higher than the one before it: row 0 has radius
          // 11 and height 2.3, row 4 has 14.2 and 4.3. The outer wall starts at 4, below the top
          // of row 4, so the two overlap in height.
          const r = arenaRadius + 0.5 + i * 0.8,
            y = 2.3 + i * 0.5;
          // The front of a row reaches from `y - 0.5` to `y`, exactly the rise between rows, so it
          // begins at the level where the row below ends. A seat gets a person only when
          // `chance()` is below 0.72 and otherwise adds an empty string. Seats are 0.47 apart and
          // a body is 0.34 wide, which keeps neighbours from touching.
          return (
            tiles(bowl(r), [-halfWall, halfWall, 1.4], [y - 0.5, y, 0.5], i % 2 ? '#b8946c' : '#c8a278', {
              visibleShare: 0.1,
            }) + each(range(-halfWall, halfWall, 0.47), (u) => (chance() < 0.72 ? person(r + 0.3, u, y) : ''))
          );
        }),
        // the wall around the sand, with three barred gates
        tiles(bowl(arenaRadius), [-halfWall, halfWall, 1.2], [0, 2.2, 0.55], '#c89e70'),
        tiles(bowl(arenaRadius - 0.1), [-halfWall, halfWall, 1], [2.2, 2.45, 0.25], '#e0c090', { visibleShare: 1 }),
        each(
          [-10, 0, 10],
          (u) =>
            shape(bowl(arenaRadius - 0.05), arch(u - 1.3, u + 1.3, 0, 2), '#4a2e24') +
            each(range(-1, 1.1, 0.4), (b) =>
              shape(bowl(arenaRadius - 0.1), rect(u + b - 0.05, u + b + 0.05, 0, 1.55), '#8a7460', 0.4),
            ),
        ),
        each([-13.5, -6.5, -3.4, 3.4, 6.5, 13.5], (u, i) =>
          banner(bowl(arenaRadius - 0.15), u, 2.1, 1, 1.7, i % 2 ? blue : red),
        ),
        both(
          (sign) =>
            barrel(sign * 5.2, 7.2) +
            both((a) => arm(wall(7.2), a > 0 ? 'spear' : 'axe', sign * 5.2 + a * 0.12, 0.88, 0.8, a * 0.12)) +
            box(sign * 3.25 - 0.1, 0, 4, 0.2, 7, 0.2, '#6a4a34') +
            banner(wall(3.95), sign * 3.25, 3.4, 0.8, 1.8, red),
        ),
        motes(40, '#fff0c8'),
      ];
    },
  },
  camp: {
    haze: '#40588c',
    ink: '#0e1430',
    eye: 2.1,
    far: 30,
    /** A camp at night behind a palisade: tents, fires, a cauldron and barrels below the moon. */
    draw() {
      // Stars and moon are placed in pixels of the picture, but the glow behind the moon in scene
      // units, so moving the moon means changing both. Stars reach down to y 290 while the first
      // ridge can rise to y 180, so the ridges must come later to cover the low ones. Stakes
      // closer than 1.4 to the middle are left out, which opens the gate between the posts at -1.7
      // and 1.7. The spears tilt by `-a * 0.66`: 0.33 at the left end and -0.26 at the right, so
      // they lean opposite ways.
      return [
        sky('#141d3c', '#2c3c66', '#5f6a90'),
        // stars
        each(
          range(0, 130),
          () =>
            `<circle cx="${-180 + chance() * 1694}" cy="${chance() * 290}" r="${0.5 + chance() * 1.3}" fill="#e8ecf8" opacity="${0.3 + chance() * 0.6}"/>`,
        ),
        glow(-5.2, 6.8, 20, 6, '#c8d4ff', 0.5),
        // the moon
        '<path d="M440 110a31 31 0 1 0 24 46a28 28 0 0 1 -24 -46Z" fill="#e8e8dc"/>',
        ridge(350, 170, '#4c5a84', 8, '#a8b4d0'),
        ridge(368, 90, '#3c4a70', 10),
        ridge(385, 40, '#2f4052', 18),
        earth('#56684e', 32, true),
        // the palisade, with a gate in its middle
        each(range(-13, 13, 0.5), (x) =>
          Math.abs(x) < 1.4
            ? ''
            : shape(
                wall(24),
                [
                  [x, 0],
                  [x + 0.42, 0],
                  [x + 0.42, 1.9],
                  [x + 0.21, 2.3],
                  [x, 1.9],
                ],
                '#5a4636',
                0.8,
              ),
        ),
        both((sign) => box(sign * 1.7 - 0.2, 0, 23.8, 0.4, 3.2, 0.4, '#5a4636') + torch(sign * 1.7, 3, 23.6)),
        each(
          [
            [-8.5, 20],
            [6, 20.5],
            [-5, 18.5],
            [3.2, 18],
          ],
          ([x, z]) => tent(x, z, 2.2, 1.9, '#8a8474'),
        ),
        each(
          [
            [-7.2, 13.5],
            [5, 13.8],
          ],
          ([x, z]) => tent(x, z, 2.6, 2.3, '#a08c6c'),
        ),
        tent(-7, 8.6, 3.2, 2.9, '#b09a74'),
        tent(4.1, 8.8, 3.2, 2.9, '#7c8aa4'),
        fire(3.3, 14, 0.7),
        fire(-2.9, 11.5, 0.9),
        each([-0.5, -0.2, 0.1, 0.4], (a) => arm(wall(9.6), 'spear', 3.3 + a, 0, 1, -a * 0.66)),
        cauldron(-3.4, 7.6),
        // the poles above the cauldron
        both((sign) =>
          shape(
            wall(7.5),
            [
              [-3.4 + sign * 0.75, 0],
              [-3.4 + sign * 0.8, 0],
              [-3.38, 1.7],
              [-3.42, 1.7],
            ],
            '#4a3424',
          ),
        ),
        barrel(3.6, 7.4),
        barrel(4.2, 7.1),
        box(3, 0, 7, 0.5, 0.4, 0.5, '#7a5434'),
        both(
          (sign) =>
            box(sign * 3.1 - 0.04, 0, 4, 0.08, 4, 0.08, '#4a3424') +
            banner(wall(4), sign * 3.1, 3.4, 0.8, 1.7, '#7c3a3c'),
        ),
        motes(40, '#ffb860', 0.8),
      ];
    },
  },
  armoury: {
    haze: '#9a8468',
    ink: '#221a1c',
    eye: 2,
    far: 26,
    /** An armoury with weapon racks along its sides and six suits of armour beside a carpet. */
    draw() {
      // The four windows share this one `view` and so the same mountains. `backWall` is also the
      // far end of the carpet. `red` serves the banner and the plumes of the left row. In `armour`
      // below, all the flat pieces lie at the same depth, so only their order decides what covers
      // what: the shaded half follows the breastplate, and visor and plume follow the helmet.
      const halfWidth = 6.4,
        ceiling = 5.6,
        backWall = 15,
        red = '#8c2f34',
        view = sky('#9cc0cc', '#e8dcb4', '#f2d59c') + ridge(360, 90, '#93a4a8', 12, '#f0ece0');
      /**
       * A suit of armour on a stand: the stand, the breastplate and its shaded half, the helmet, its visor and plume.
       */
      const armour = (x: number, z: number, metal: string, plume: string) =>
        lathe(x, 0, z, '#6a4830', [
          [0.34, 0],
          [0.08, 0.1],
          [0.06, 1.1],
        ]) +
        shape(
          wall(z),
          [
            [x - 0.42, 1.75],
            [x - 0.2, 1.9],
            [x + 0.2, 1.9],
            [x + 0.42, 1.75],
            [x + 0.3, 1.1],
            [x + 0.34, 0.75],
            [x - 0.34, 0.75],
            [x - 0.3, 1.1],
          ],
          metal,
        ) +
        shape(
          wall(z),
          [
            [x + 0.08, 1.86],
            [x + 0.2, 1.9],
            [x + 0.42, 1.75],
            [x + 0.3, 1.1],
            [x + 0.34, 0.75],
            [x + 0.1, 0.75],
          ],
          shade(metal, 0.78),
          0,
        ) +
        shape(
          wall(z),
          [
            [x - 0.19, 1.98],
            [x - 0.22, 2.24],
            [x - 0.14, 2.42],
            [x + 0.14, 2.42],
            [x + 0.22, 2.24],
            [x + 0.19, 1.98],
          ],
          metal,
        ) +
        shape(
          wall(z),
          [
            [x - 0.15, 2.24],
            [x + 0.15, 2.24],
            [x + 0.15, 2.17],
            [x + 0.03, 2.15],
            [x + 0.03, 2],
            [x - 0.03, 2],
            [x - 0.03, 2.15],
            [x - 0.15, 2.17],
          ],
          '#2a2226',
          0,
        ) +
        shape(
          wall(z),
          [
            [x - 0.06, 2.24],
            [x - 0.1, 2.6],
            [x, 2.8],
            [x + 0.1, 2.6],
            [x + 0.06, 2.24],
          ],
          plume,
          0.8,
        );
      // The shield hangs 0.15 before the back wall and the banner 0.1, so the shield is in front.
      // The gold borders lie at 0.02 above the carpet at 0.01. The suits go from the farthest pair
      // to the nearest, and `i` picks the metal from two lists in shifted order, so that the two
      // suits of a pair differ. Each list needs one entry per depth: a fourth depth without a
      // fourth metal would pass undefined to `armour`.
      return [
        room({ half: halfWidth, high: ceiling, deep: backWall, floor: '#8a7460', walls: '#a8967c', roof: '#5e4434' }),
        each([-3.2, 3.2], (x) => opening(wall(backWall), arch(x - 0.9, x + 0.9, 2, 4.9), view, '#c0ae8c', 3)),
        banner(wall(backWall - 0.1), 0, 5, 1.7, 3.3, red),
        arm(wall(backWall - 0.15), 'shield', 0, 1.1, 1.2),
        each(
          [12.8, 9.8],
          (z) =>
            opening(side(-halfWidth), arch(z - 0.7, z + 0.7, 3, 5), view, '#9c8c74', 2) +
            shaft(side(-halfWidth), z - 0.6, z + 0.6, 3.1, 4.9, { strength: 0.24 }),
        ),
        rack(side(-halfWidth), 7.6, 13.8, ['spear', 'sword', 'axe', 'spear', 'sword', 'axe', 'spear', 'sword']),
        rack(side(halfWidth), 7.6, 13.8, ['sword', 'axe', 'sword', 'spear', 'axe', 'sword', 'spear', 'axe']),
        beams(halfWidth, ceiling, backWall, '#5e4434', 3),
        shape(ground(0.01), rect(-1.2, 1.2, 4.6, backWall), '#7c3436'),
        both((sign) => shape(ground(0.02), rect(sign * 1.1, sign * 0.97, 4.6, backWall), '#cfa254', 0.4)),
        each(
          [12.6, 9.4, 6.8],
          (z, i) =>
            armour(-3.6, z, ['#b8c2cc', '#c8a458', '#9aa8b8'][i], red) +
            armour(3.6, z, ['#c8a458', '#9aa8b8', '#b8c2cc'][i], '#39598c'),
        ),
        both((sign) => brazier(sign * 2.1, 11, 1.2) + barrel(sign * 3.1, 3.9)),
        motes(40, '#ffe8b8', 0.6),
      ];
    },
  },
  courtyard: {
    haze: '#c8b890',
    ink: '#3a2a24',
    eye: 1.9,
    far: 30,
    /** The courtyard of a castle with a notice board at the left and a well at the right. */
    draw() {
      // Everything fixed to the castle wall takes its depth from `backWall` less a small step:
      // battlements 0.05, gate 0.1, banners 0.2, turrets 0.6 and their roofs 0.7. A larger step is
      // nearer to the viewer, so keep this order when changing one.
      const backWall = 19,
        red = '#a8483c',
        blue = '#47698f';
      // The pairs of the profile are radius and height: the tower tapers from 1.25 to 1.1 and
      // widens to 1.35 at the top. The roof starts at 6.2, below the rim at 6.3, and is 1.6 wide
      // to each side, so it hides the rim and juts out by 0.25. The darker triangle shares its tip
      // and right corner and shades that side.
      const turret = (x: number) =>
        lathe(x, 0, backWall - 0.6, '#cdbb98', [
          [1.25, 0],
          [1.1, 0.6],
          [1.1, 5.4],
          [1.35, 5.7],
          [1.35, 6.3],
        ]) +
        shape(
          wall(backWall - 0.7),
          [
            [x - 1.6, 6.2],
            [x + 1.6, 6.2],
            [x, 8.9],
          ],
          '#4f6f96',
        ) +
        shape(
          wall(backWall - 0.7),
          [
            [x + 0.2, 6.2],
            [x + 1.6, 6.2],
            [x, 8.9],
          ],
          '#3f5a7c',
          0,
        ) +
        pennant(x, 9.6, backWall - 0.7, 1, red);
      /** A sheet of paper on the notice board, with its left upper corner at x, y. */
      const note = (x: number, y: number, w: number, h: number) =>
        shape(
          wall(8.9),
          [
            [x, y],
            [x + w, y + 0.03],
            [x + w - 0.02, y - h],
            [x + 0.02, y - h + 0.02],
          ],
          pick(['#f0e4c0', '#e8d8ac', '#f4ecd2']),
          0.6,
        ) + dot(x + w / 2, y - 0.06, 8.85, 0.035, red);
      // The gate has a sky and a ridge of its own, and its arch ends at 3.7, below the wall's top
      // at 4.4. The posts of the notice board are centred at -5.85 and -2.35, so the board from
      // -5.75 to -2.45 fits exactly between them. Papers lie at depth 8.9 before the board at 9,
      // and their pins at 8.85. The posts of the well stand on its rim at 0.9 and end at 2.5, so
      // the roof, starting at 2.4, covers their tops.
      return [
        sky('#79b2cc', '#c6dcd6', '#f4e2b4'),
        ridge(350, 150, '#a9b9c0', 9, '#f4f4ee'),
        ridge(372, 70, '#8fa684', 12),
        tiles(ground(0), [-16, 16, 1.4], [4, backWall, 1.1], '#cbb994', { visibleShare: 0.34 }),
        tiles(wall(backWall), [-18, 18, 1.1], [0, 4.4, 0.55], '#c9b792', { visibleShare: 0.24 }),
        each(range(-18, 18, 1.1), (u) => shape(wall(backWall - 0.05), rect(u, u + 0.65, 4.4, 5), '#d2c19e', 0.8)),
        opening(
          wall(backWall - 0.1),
          arch(-1.7, 1.7, 0, 3.7),
          sky('#a8c8cc', '#e4dcb8') + ridge(370, 60, '#97a98c', 11),
          '#e0d0ac',
        ),
        both(
          (sign) => banner(wall(backWall - 0.2), sign * 2.9, 4.1, 1, 2.3, sign < 0 ? blue : red) + turret(sign * 6.6),
        ),
        // the notice board with the tasks of the day
        both((sign) => box(-4.1 + sign * 1.75 - 0.1, 0, 9, 0.2, 3.2, 0.2, '#6a4628')),
        box(-5.75, 1, 9, 3.3, 1.9, 0.12, '#8a5e38'),
        shape(
          wall(8.9),
          [
            [-6.1, 2.95],
            [-2.1, 2.95],
            [-2.5, 3.45],
            [-5.7, 3.45],
          ],
          '#9a4438',
        ),
        each(
          [
            [-5.5, 2.75, 0.7, 0.8],
            [-4.6, 2.7, 0.6, 0.6],
            [-3.8, 2.78, 0.85, 0.9],
            [-5.45, 1.8, 0.8, 0.65],
            [-4.45, 1.95, 0.5, 0.75],
            [-3.7, 1.75, 0.7, 0.6],
          ],
          ([x, y, w, h]) => note(x, y, w, h),
        ),
        // the well with its roof
        lathe(
          4.1,
          0,
          10,
          '#b8ab90',
          [
            [1, 0],
            [1, 0.9],
          ],
          { top: '#6f9fb4', hoops: [[1, 0.45]] },
        ),
        both((sign) => box(4.1 + sign * 0.95 - 0.08, 0.9, 10, 0.16, 1.6, 0.16, '#6a4628')),
        shape(
          wall(9.9),
          [
            [2.8, 2.4],
            [5.4, 2.4],
            [4.1, 3.4],
          ],
          '#a0503c',
        ),
        both((sign) => urn(sign * 3.2, 4.1)),
        barrel(5.9, 8.2),
        barrel(6.7, 7.9),
        motes(30, '#fff4d8'),
      ];
    },
  },
};
