/*
 * Turns a level and a banner colour into the nested list of parts of one building, which is the
 * form that `drawParts` takes. `drawParts` sorts the parts that are not flat by depth, so these
 * lists need not run from back to front. `byLevel` picks sizes and colours, while conditions such
 * as `level > 1 &&` add whole parts and otherwise leave `false` in the list. Levels must start at
 * 1, because level 0 would make `byLevel` read index -1 and give undefined. `COUNTRYSIDE` is
 * spread first, so an entry here replaces one of the same name there.
 */
import { COLORS, tone } from '../draw/colors';
import { COUNTRYSIDE } from './countryside';
import { card, type Parts, range } from './slant';
import { ball, box, cone, dome, flag, gable, house, pave, rock, round, stairs, tower } from './solids';
import {
  barrel,
  bowl,
  bush,
  cart,
  chimney,
  coins,
  crane,
  crate,
  fence,
  fire,
  folk,
  log,
  logs,
  pavilion,
  pillars,
  sack,
  scaffold,
  smoke,
  stakes,
  stall,
  tent,
  tree,
} from './things';
import {
  anvil,
  brazier,
  catapult,
  cauldron,
  chest,
  cut,
  dummy,
  emblem,
  fountain,
  globe,
  mill,
  mine,
  mugSign,
  observatory,
  pennants,
  saw,
  scarecrow,
  sign,
  signs,
  spears,
  statue,
  swordRack,
  wheat,
  winch,
  worker,
} from './trades';
import { arch, cloth, door, pane, shape, shield, stroke, swords, windows } from './walls';

/** The value for a level. The last one is also used for all higher levels. */
const byLevel = <T>(level: number, ...values: T[]): T => values[Math.min(level, values.length) - 1];
/**
 * Places each further guard 9 more along x and 2 less along y, so that the row runs slightly
 * aslant. Three guards from 60, 90 stand at 60, 90, then 69, 88, then 78, 86. Callers pass the
 * level as `count`, so the row keeps growing above level 3, unlike values from `byLevel`.
 */
const guards = (count: number, x: number, y: number, banner: string) =>
  range(count).map((i) => folk(x + i * 9, y - i * 2, banner, true));
/** An open forge with its fire, as a drawing for a wall. `u` is the distance from the left corner of the wall. */
const forge = (u: number) =>
  `<circle cx="${u + 12}" cy="-9" r="24" fill="url(#glow)"/>` +
  arch(u, 0, 24, 18, '#e8602a') +
  shape(`M${u + 4} 0q0 -9 5 -12q0 5 3 5q2 -4 1 -7q7 6 7 14Z`, '#ffd766', 0.8);
/** A wooden gate of a storehouse, as a drawing for a wall. */
const gate = (u: number, width = 22, height = 18) =>
  shape(`M${u} 0v${-height}h${width}v${height}Z`, COLORS.beam) +
  stroke(`M${u} 0l${width / 2} ${-height}l${width / 2} ${height}M${u + width / 2} 0v${-height}`, COLORS.wood, 1.5);
/** A barred window, as a drawing for a wall. */
const bars = (u: number) =>
  arch(u, 9, 8, 11, '#3a2d3c') + stroke(`M${u + 2.6} -9v-10M${u + 5.4} -9v-10`, COLORS.stone, 1);

/** A mine with its smelter. `ore` and `stone` are the colours of the ore and of the mountain. */
const mineWithSmelter = (level: number, banner: string, ore: string, stone: string): Parts => [
  pave('#a5927c'),
  rock(38, 26, 32, byLevel(level, 34, 42, 50), stone),
  rock(14, 46, 13, 20, stone),
  mine(24, 52, ore),
  house(66, 18, 28, byLevel(level, 28, 34), byLevel(level, 16, 20, 26), {
    wall: COLORS.dark,
    make: 'brick',
    roof: COLORS.slate,
    left: forge(2),
  }),
  chimney(80, 20, byLevel(level, 24, 30, 38), byLevel(level, 16, 22, 26), COLORS.dark, 10, (x, y, z) =>
    smoke(x, y, z, '#7b7078'),
  ),
  range(byLevel(level, 2, 4, 6)).map((i) => box(62 + (i % 3) * 10, 74 + Math.floor(i / 3) * 8, 0, 9, 6, 4, ore)),
  level > 1 && range(3).map((i) => box(64 + i * 10, 75, 4, 9, 6, 4, ore)),
  level > 2 && flag(94, 60, 0, banner, 40),
  worker(62, 94, banner, 'pick'),
];

/** The buildings of the home city, by level (1 to 3) and by the colour of the owner's banner. */
export const HOME_BUILDINGS = {
  ...COUNTRYSIDE,
  'great hall': (level: number, banner: string): Parts => {
    // The hall and its porch share these two values, so that they change material together. `wall`
    // has two values, so levels 2 and 3 both get stone: for level 3 the index is min(3, 2) - 1 =
    // 1. `roof` has a value of its own for each of the three levels.
    const wall = byLevel(level, COLORS.wood, COLORS.stone),
      roof = byLevel(level, COLORS.thatch, COLORS.red, COLORS.blue);
    // The pieces join along y: the hall runs from 16 to 62, the porch from 62 to 76, and the
    // stairs begin at 76. Moving one means moving those in front of it. The flag's heights 50, 60
    // and 68 follow the wall height plus the roof height of 34, which gives 54, 62 and 70, so they
    // must change with the walls. The 0 in the tower's `byLevel` only fills the place of level 1,
    // where the condition leaves the tower out.
    return [
      pave(COLORS.sand),
      house(14, 16, 72, 46, byLevel(level, 20, 28, 36), {
        wall,
        roof,
        roofHeight: 34,
        make: byLevel(level, 'plank', 'brick'),
        trim: byLevel(level, COLORS.beam, COLORS.beam, COLORS.gold),
        left: windows(2, 5, 8, 9) + windows(2, 56, 8, 9),
        right: windows(3, 8, 13, 10),
      }),
      house(34, 62, 30, 14, byLevel(level, 18, 24, 30), {
        axis: 'y',
        wall,
        roof,
        roofHeight: 18,
        trim: COLORS.gold,
        left: door(8, 14, 18),
        gable: shield(15, 6, banner),
      }),
      stairs(36, 76, 26, 12, 5),
      level > 1 && tower(86, 20, 0, 9, byLevel(level, 0, 52, 66), COLORS.stone, banner, banner),
      level > 2 && [
        tower(14, 64, 0, 9, 54, COLORS.stone, banner, banner),
        tower(86, 66, 0, 8, 44, COLORS.stone, banner),
      ],
      flag(14, 39, byLevel(level, 50, 60, 68), banner),
      brazier(27, 86),
      brazier(71, 86),
      folk(82, 90, banner, true),
      level > 1 && folk(16, 92, banner, true),
    ];
  },
  // The house grows from 56 to 74 at level 2, and what hangs on it moves along. The emblem stays
  // in the middle (12 + 28 = 40, then 12 + 37 = 49), and the flag stays at the far end (12 + 56 =
  // 68, then 12 + 74 = 86). The door moves from 8 to 30 because the new wing stands before the
  // first 22 units of that wall. At level 3 the tower carries the banner instead of the flag.
  barracks: (level: number, banner: string): Parts => [
    pave(),
    house(12, 12, byLevel(level, 56, 74), 36, byLevel(level, 18, 24, 34), {
      wall: byLevel(level, COLORS.wood, COLORS.stone),
      make: byLevel(level, 'plank', 'brick'),
      left:
        door(byLevel(level, 8, 30), 13) +
        shield(byLevel(level, 32, 52), 10, banner) +
        shield(byLevel(level, 46, 65), 10, COLORS.blue) +
        (level > 2 ? windows(4, 8, 17, 21, 6, 9) : ''),
      right: windows(2, 8, 16, 9),
    }),
    level > 1 && house(12, 48, 22, 22, 18, { axis: 'y', wall: COLORS.stone, left: door(5, 12, 14) }),
    level > 2 && tower(88, 20, 0, 9, 62, COLORS.stone, null, banner),
    level < 3 && flag(byLevel(level, 68, 86), 30, byLevel(level, 34, 44), banner, 22),
    emblem(byLevel(level, 40, 49), 52, byLevel(level, 30, 38, 48), '#474c62', swords(0, 0, 8)),
    dummy(24, 84),
    level > 1 && dummy(42, 84),
    spears(84, 62),
    guards(level, 60, 90, banner),
  ],
  // The emblem hangs on whatever is foremost: at level 1 that is the main house, which ends at y =
  // 18 + 34 = 52, and from level 2 it is the wing, which ends at 52 + 30 = 82. Its x of 24 is the
  // middle of the wing, 12 + 12. Five windows nearly fill the wall of 70: the last starts at 8 + 4
  // * 13 = 60 and is 6 wide, so a sixth would not fit.
  academy: (level: number, banner: string): Parts => [
    pave(COLORS.sand),
    house(12, 18, 70, 34, byLevel(level, 18, 24, 28), {
      roof: COLORS.purple,
      ridgeShare: 0.6,
      left: windows(byLevel(level, 3, 4, 5), 8, 13, 6, 6, 11),
    }),
    level > 1 && house(12, 52, 24, 30, 18, { axis: 'y', roof: COLORS.purple, left: windows(2, 4, 10, 4, 5, 9) }),
    observatory(66, 62, byLevel(level, 22, 32, 42), byLevel(level, COLORS.slate, COLORS.blue)),
    emblem(24, byLevel(level, 52, 82), byLevel(level, 28, 33), COLORS.cloth, signs.book),
    level > 2 && [tower(86, 22, 0, 7, 52, COLORS.plaster, COLORS.purple, banner), globe(36, 92)],
    folk(50, 92, COLORS.purple),
    level > 1 && folk(92, 78, COLORS.blue),
  ],
  // Takes no banner, since none of its colours depends on the owner. The second row of windows
  // starts at 22 and is 8 or 9 high, so it needs the wall of 34 and would not fit on the 20 of
  // level 1. The table is stacked by hand: legs up to 6, then a top of 2.5, so the balls on it are
  // placed at 8.5. The third barrel lies at height 10, halfway between the other two.
  tavern: (level: number): Parts => [
    pave(),
    house(14, 16, 60, 40, byLevel(level, 20, 34), {
      make: 'timber',
      roof: byLevel(level, COLORS.thatch, COLORS.red),
      left: door(8, 13, 17) + windows(2, 30, 15, 7, 7, 9) + (level > 1 ? windows(3, 10, 18, 22, 6, 8) : ''),
      right: windows(2, 8, 16, 8) + (level > 1 ? windows(2, 8, 16, 22, 6, 8) : ''),
    }),
    level > 2 && house(46, 56, 26, 20, 20, { axis: 'y', make: 'timber', left: windows(2, 5, 10, 7, 6, 9) }),
    chimney(24, 22, byLevel(level, 26, 44), byLevel(level, 20, 22)),
    level > 2 && chimney(56, 20, 46, 18),
    mugSign(20, 82),
    barrel(82, 60),
    barrel(82, 70),
    level > 1 && barrel(82, 65, 10),
    box(40, 84, 6, 22, 8, 2.5, COLORS.wood),
    box(42, 86, 0, 3, 4, 6, COLORS.beam),
    box(57, 86, 0, 3, 4, 6, COLORS.beam),
    ball(47, 88, 8.5, 1.8),
    ball(54, 88, 8.5, 1.8),
    folk(70, 92, COLORS.red),
    level > 1 && folk(34, 90, COLORS.green),
  ],
  // The second hearth comes in two steps. Level 2 has two panes in the wall and a smaller chimney,
  // and level 3 puts a forge at 39 in place of the panes and gives that chimney the measures of
  // the first one: 40, 26 and 13. The zeros are never used, because the condition skips the
  // chimney at level 1. The first chimney's callback returns both smoke and fire for the same
  // spot, with the fire 2 lower.
  smithy: (level: number): Parts => [
    pave('#a8937c'),
    house(14, 14, byLevel(level, 46, 66, 70), 38, byLevel(level, 20, 24, 32), {
      wall: COLORS.dark,
      make: 'brick',
      roof: COLORS.slate,
      left: forge(8) + byLevel(level, '', pane(42, 9) + pane(53, 9), forge(39)),
      right: windows(2, 10, 12, 9),
    }),
    chimney(20, 18, byLevel(level, 28, 32, 40), 26, COLORS.dark, 13, (x, y, z) => [
      smoke(x, y, z, '#7b7078'),
      fire(x, y, z - 2, 0.55),
    ]),
    level > 1 &&
      chimney(60, 18, byLevel(level, 0, 32, 40), byLevel(level, 0, 18, 26), COLORS.dark, byLevel(level, 0, 9, 13)),
    anvil(52, 76),
    worker(36, 80, COLORS.beam),
    barrel(88, 64),
    level > 1 && swordRack(82, 84),
    crate(12, 80, 0, 10),
  ],
  // The second stall moves from 48 to 42 at level 2, which leaves room for the one that level 3
  // adds at 72: 42 + 26 = 68, whereas 48 + 26 = 74 would run into it. The corners are cast to
  // pairs because TypeScript would otherwise infer `number[][]`, and it does not let a plain array
  // be spread into the separate parameters of `flag`. Flags and pennants share the height 46, so
  // that the lines start at the tops of the poles.
  market: (level: number, banner: string): Parts => [
    pave(COLORS.sand),
    stall(10, 12, 26, COLORS.red, ['#e2563c', '#f0b83c', '#7ea04a']),
    stall(byLevel(level, 48, 42), 12, 26, COLORS.blue, ['#f0d9a0', '#c98a4a']),
    level > 1 && stall(10, 52, 26, COLORS.green, ['#7ea04a', '#e2563c']),
    level > 2 && stall(72, 12, 20, COLORS.purple, ['#8d5fa0', '#f0b83c']),
    level > 1 ? fountain(64, 60, level > 2) : cart(50, 62, '#d9803c'),
    crate(46, 84, 0, 10),
    crate(58, 85, 0, 9, COLORS.thatch),
    crate(50, 85, 10, 8),
    sack(78, 90),
    sack(85, 88),
    folk(40, 48, COLORS.green),
    folk(30, 88, COLORS.red),
    level > 1 && [folk(84, 52, COLORS.purple), folk(44, 74, COLORS.blue)],
    level > 2 &&
      (
        [
          [6, 94],
          [94, 6],
          [6, 6],
        ] as [number, number][]
      ).map((corner) => [flag(...corner, 0, banner, 46), pennants([6, 6], corner, 46, banner)]),
  ],
  // The temple is stacked from below: two steps of 4 each, so that walls and pillars start at 8.
  // The front pillars span 60 at each level, because the distance shrinks as the count grows: 3
  // gaps of 20, 4 of 15 or 5 of 12. A new count therefore needs a distance of 60 / (count - 1).
  temple: (level: number): Parts => {
    // The slab lies at `wallHeight + 8` and is 4 thick, so the roof starts at `wallHeight + 12`.
    // The domed roof of level 3 has fixed heights that rest on the last value here: 32 + 12 = 44
    // for the box, 48 for the drum, 55 for the dome and 75 for the ball. If 32 changes, these four
    // must change by the same amount.
    const wallHeight = byLevel(level, 22, 28, 32);
    return [
      pave(COLORS.sand),
      box(10, 12, 0, 80, 66, 4, COLORS.stone),
      box(14, 16, 4, 72, 58, 4, COLORS.plaster),
      box(22, 24, 8, 56, 38, wallHeight, COLORS.plaster, { left: door(21, 14, 20) }),
      pillars(20, 70, 8, byLevel(level, 4, 5, 6), byLevel(level, 20, 15, 12), wallHeight),
      pillars(81, 24, 8, 3, 15.5, wallHeight, 'y'),
      box(15, 18, wallHeight + 8, 70, 56, 4, COLORS.stone, { left: stroke('M2 -2H68', COLORS.gold, 1.2) }),
      level < 3
        ? gable(15, 18, wallHeight + 12, 70, 56, 22, byLevel(level, COLORS.red, COLORS.blue), {
            wall: COLORS.plaster,
            trim: COLORS.plaster,
            gable: `<circle cx="28" cy="-8" r="5.5" fill="${COLORS.gold}" stroke="${COLORS.ink}"/>`,
          })
        : [
            box(24, 24, 44, 52, 44, 4, COLORS.plaster),
            round(50, 46, 48, 21, 21, 7, COLORS.plaster),
            dome(50, 46, 55, 20, COLORS.gold),
            ball(50, 46, 75, 3.4),
          ],
      stairs(36, 78, 28, 13, 6),
      brazier(24, 86),
      brazier(76, 86),
      level > 1 && folk(50, 94, '#f4efe4'),
    ];
  },
  // Rings of seats around the centre 50, 50, with flags along the far side of the rim. The rings
  // and the flags are both worked out from the same radius and height, so a level changes only the
  // values chosen at the start.
  arena: (level: number, banner: string): Parts => {
    // The largest radius, 46, leaves 4 units between the rim and the upper edges of the plot, as
    // the centre is at 50. The innermost ring ends at `radius - 19`, so a radius must stay above
    // 19; the smallest one, 38, leaves an open floor with a radius of 19.
    const wallColor = byLevel(level, COLORS.wood, COLORS.stone),
      height = byLevel(level, 13, 21, 29),
      radius = byLevel(level, 38, 43, 46);
    // Each ring starts where the one outside it ends, so there are no gaps, and it is lower, so
    // the seats descend to the middle. At level 1 the rings reach from 38 to 31, from 31 to 25 and
    // from 25 to 19, with heights of 13, 7.28 and 3.12.
    return [
      pave(COLORS.earth, 0),
      bowl(
        50,
        50,
        [
          [radius, radius - 7, height],
          [radius - 7, radius - 13, height * 0.56],
          [radius - 13, radius - 19, height * 0.24],
        ],
        wallColor,
        banner,
        byLevel(level, 1, 1, 2),
      ),
      range(level + 1).map((i) => {
        // Spreads the flags evenly about 1.25π, which points to negative x and y, the side away
        // from the viewer. Subtracting `level / 2` centres the row, since `i` runs from 0 to
        // `level`. Level 1 gives 1.1π and 1.4π, and level 2 gives 0.95π, 1.25π and 1.55π.
        const angle = Math.PI * (1.25 + (i - level / 2) * 0.3);
        // A distance of `radius - 3` lies within the outermost ring, which is 7 wide, and the base
        // is at `height`, so the pole stands on top of that ring. At level 2 the middle flag has
        // 40 * cos(1.25π) = -28.3 on both axes, so it stands at about 21.7, 21.7 and at height 21.
        // Even places have the banner's colour and odd ones are gold.
        return flag(
          50 + Math.cos(angle) * (radius - 3),
          50 + Math.sin(angle) * (radius - 3),
          height,
          i % 2 ? COLORS.gold : banner,
          20,
        );
      }),
    ];
  },
  'war camp': (level: number, banner: string): Parts => [
    pave(),
    level > 1 && [stakes(6, 6, 88), stakes(6, 8, 84, 'y')],
    pavilion(36, 34, byLevel(level, 16, 18, 21), banner),
    tent(66, 14, 24, 26, 20, COLORS.cloth),
    level > 1 && tent(12, 64, 22, 24, 18, COLORS.cloth),
    cauldron(50, 74),
    log(46, 88, 0, 16, 3),
    folk(42, 90, banner),
    level > 2
      ? catapult(66, 62)
      : [folk(76, 66, banner, true), card(84, 82, 0, 14, shield(-7, 7, banner, 5) + shield(6, 7, COLORS.blue, 5))],
  ],
  'tax office': (level: number, banner: string): Parts => [
    pave(COLORS.sand),
    house(18, 18, byLevel(level, 46, 58, 62), 42, byLevel(level, 24, 30, 38), {
      wall: COLORS.stone,
      make: 'brick',
      roof: byLevel(level, COLORS.slate, COLORS.green),
      ridgeShare: byLevel(level, 0.2, 0.3),
      left:
        door(byLevel(level, 17, 23, 25), 13, 18, COLORS.iron) +
        bars(4) +
        bars(byLevel(level, 35, 46, 50)) +
        (level > 2 ? windows(4, 6, 15, 24, 6, 9) : ''),
      right: bars(14),
    }),
    emblem(byLevel(level, 41, 47, 49), 64, byLevel(level, 36, 42, 50), COLORS.gold, signs.crown),
    level > 2 && [
      tower(86, 24, 0, 9, 52, COLORS.stone, COLORS.green, banner),
      tower(16, 66, 0, 8, 38, COLORS.stone, COLORS.green),
    ],
    chest(50, 78),
    coins(76, 86, byLevel(level, 3, 6, 9)),
    coins(87, 80, byLevel(level, 2, 5, 8)),
    level > 1 && coins(88, 92, 4),
    sack(42, 90, 0, COLORS.cloth),
    folk(30, 84, banner, true),
  ],
  // The second gate reaches from 42 to 64, so it needs the wall of 70 that comes with level 2 and
  // would not fit on 54. The windows end at 26 + 8 = 34, which only the wall of 40 at level 3 can
  // hold. Crates are stacked by giving the upper one the size of the lower one as its height: the
  // crate at 88, 46 and height 10 relies on the one of size 10 that is there from level 2.
  warehouse: (level: number): Parts => [
    pave(),
    house(12, 14, byLevel(level, 54, 70), 44, byLevel(level, 22, 26, 40), {
      wall: COLORS.wood,
      make: 'plank',
      roof: byLevel(level, COLORS.thatch, COLORS.green),
      roofHeight: 26,
      left: gate(12) + (level > 1 ? gate(42) : '') + (level > 2 ? windows(4, 9, 15, 26, 7, 8) : ''),
      right: gate(13, 18, 15),
    }),
    level > 1 && crane(16, 78, 50, COLORS.thatch, 26),
    crate(62, 68, 0, 11),
    crate(75, 68, 0, 11),
    crate(68, 69, 11, 10),
    level > 1 && [crate(88, 46, 0, 10, COLORS.thatch), crate(88, 58, 0, 9)],
    level > 2 && [crate(62, 82, 0, 12, COLORS.thatch), crate(76, 82, 0, 10), crate(88, 46, 10, 9)],
    barrel(50, 84),
    level > 1 ? barrel(42, 90) : [sack(20, 82), sack(28, 82), sack(24, 88)],
    sack(56, 94),
    folk(34, 82, COLORS.green),
  ],
  'legion hall': (level: number, banner: string): Parts => {
    // The cloths beside the door depend on this height at both ends: they hang from `wallHeight -
    // 3` and are `wallHeight - 8` long, so they end 5 above the ground at each level. At level 1
    // that is 23 - 18. The cloths on the right wall have a fixed length of 20 and only move up.
    const wallHeight = byLevel(level, 26, 32, 40);
    // The front is symmetrical about x = 50, the middle of a hall that starts at 14 and is 72
    // wide. On the wall this is 36, the middle of the door (28 + 8). The cloths are 8 wide and
    // mirror each other: 15 to 23 with 49 to 57, and from level 2 also 4 to 12 with 60 to 68.
    // Stairs and statues keep to the same middle.
    return [
      pave(COLORS.sand),
      house(14, 14, 72, 46, wallHeight, {
        wall: COLORS.stone,
        make: 'brick',
        roof: COLORS.purple,
        roofHeight: 28,
        trim: COLORS.gold,
        left:
          door(28, 16, 20) +
          byLevel(level, [15, 49], [4, 15, 49, 60])
            .map((u) => cloth(u, wallHeight - 3, banner, 8, wallHeight - 8))
            .join(''),
        right: cloth(9, wallHeight - 5, banner, 9, 20) + cloth(28, wallHeight - 5, banner, 9, 20),
      }),
      card(50, 62, wallHeight + 2, 30, signs.eagle),
      stairs(38, 60, 24, 12, 5),
      level > 1 && [statue(26, 78, banner), statue(74, 78, banner)],
      level > 2 && [
        tower(14, 58, 0, 8, 54, COLORS.stone, COLORS.purple, banner),
        tower(88, 22, 0, 8, 58, COLORS.stone, COLORS.purple, banner),
      ],
      guards(level, 44, 94, banner),
    ];
  },
  // The field and the buildings grow separately: `rows` sets the field, and the conditions add the
  // mill and replace the low stack by a silo. A lid must start at the height of the body under it,
  // which is 30 for the silo's dome and 5 for the cone on the stack.
  farm: (level: number): Parts => {
    // Sets both the furrows, which are painted on the ground, and the wheat that stands in them.
    // Both use 40 + 9 per row, so these numbers must change together. Each row has 4 plants: `i >>
    // 2` is the row and `i % 4` the place in it, so plant 6 is in row 1 at place 2, at x = 49 and
    // y = 78. Its furrow runs from y = 52 to 92.
    const rows = byLevel(level, 4, 5, 6);
    return [
      pave(
        '#b08d4f',
        2,
        stroke(
          range(rows)
            .map((i) => `M${40 + i * 9} 52v40`)
            .join(''),
          '#7d6238',
          5,
        ),
      ),
      range(rows * 4).map((i) => wheat(40 + (i >> 2) * 9, 56 + (i % 4) * 11)),
      house(12, 12, byLevel(level, 32, 42), 30, byLevel(level, 15, 19), {
        wall: byLevel(level, COLORS.wood, COLORS.red),
        make: 'plank',
        roof: COLORS.thatch,
        roofHeight: 20,
        left: shape('M10 0v-13h14v13Z', COLORS.cloth) + stroke('M10 0l14 -13M10 -13l14 13', COLORS.red, 1.6),
      }),
      level > 1 && mill(74, 24, byLevel(level, 0, 30, 40)),
      level > 2
        ? [round(18, 54, 0, 8, 8, 30, COLORS.red), dome(18, 54, 30, 8, COLORS.slate)]
        : [round(20, 54, 0, 7, 6, 5, COLORS.thatch), cone(20, 54, 5, 3, 9, COLORS.thatch)],
      scarecrow(24, 74),
      fence(4, 97, 92),
      level > 2 && sack(32, 86),
    ];
  },
  'lumber camp': (level: number): Parts => [
    pave('#a89460'),
    tree(12, 12, 1.15),
    tree(26, 8, 1.05),
    tree(9, 28, 0.95),
    level < 3 && tree(40, 10, 0.85),
    house(46, 12, 42, 30, byLevel(level, 15, 19, 22), {
      wall: COLORS.wood,
      make: 'plank',
      roof: byLevel(level, COLORS.thatch, COLORS.green),
      left: door(6, 11, 14) + (level > 1 ? pane(26, 6) : ''),
    }),
    level > 2 && chimney(74, 16, 26, 18),
    logs(12, 50, level + 2, 26, 'y', 4.6),
    saw(52, 66),
    level > 1 && logs(60, 84, 2, 24, 'x', 3.6),
    level > 2 && range(4).map((i) => box(62, 46, i * 3, 26, 10, 2.6, i % 2 ? COLORS.thatch : '#e0bd84')),
    worker(50, 94, COLORS.red),
  ],
  // The cuts form steps towards the viewer: each starts where the last one ends (36 + 14 = 50, 50
  // + 12 = 62) and is lower, such as 37, 25 and 13 at level 3. The order of the stone blocks
  // matters, because `slice` keeps the first `level + 2`: the third lies at height 9 on the first
  // two, so it must come after them. Level 1 shows three blocks and level 3 all five. Entries
  // without a third number lie on the ground.
  quarry: (level: number): Parts => [
    pave('#b7a88f'),
    rock(30, 26, 31, byLevel(level, 38, 48, 58)),
    rock(66, 18, 19, byLevel(level, 20, 27, 34), '#b6ab98'),
    rock(15, 58, 14, byLevel(level, 16, 22, 28), '#b6ab98'),
    cut(26, 36, byLevel(level, 30, 40, 48), 14, byLevel(level, 19, 27, 37)),
    cut(26, 50, byLevel(level, 20, 26, 34), 12, byLevel(level, 10, 17, 25)),
    level > 1 && cut(26, 62, byLevel(level, 0, 14, 20), 11, byLevel(level, 0, 8, 13)),
    crane(80, 56, byLevel(level, 44, 52, 58), '#f0e6cd', -18),
    [
      [54, 76],
      [66, 78],
      [60, 77, 9],
      [44, 84],
      [78, 80],
    ]
      .slice(0, level + 2)
      .map(([x, y, z = 0]) => box(x, y, z, 11, 10, 9, '#f0e6cd')),
    level > 2 && cart(58, 64, '#f0e6cd'),
    worker(26, 88, COLORS.blue, 'pick'),
  ],
  'iron mine': (level: number): Parts => [
    pave('#9d8a76'),
    rock(40, 28, 34, byLevel(level, 38, 46, 54), '#8d8078'),
    rock(72, 24, 20, byLevel(level, 24, 30, 36), '#9a8d83'),
    rock(14, 46, 13, 18, '#9a8d83'),
    mine(28, 54, '#c8663f'),
    level > 1 && winch(66, 40),
    level > 2 &&
      house(66, 68, 26, 18, 14, { wall: COLORS.wood, make: 'plank', roof: COLORS.slate, left: windows(2, 6, 9, 4) }),
    [
      [16, 72],
      [20, 84],
      [10, 82],
    ]
      .slice(0, level)
      .map(([x, y]) => rock(x, y, 7, 9, '#b5583a')),
    worker(74, 95, COLORS.thatch, 'pick'),
  ],
  'festival ground': (level: number, banner: string): Parts => [
    pave(COLORS.sand),
    pavilion(50, 40, byLevel(level, 16, 19, 22), banner, COLORS.gold),
    stall(8, 62, 24, COLORS.purple, ['#f0d9a0', '#e2563c']),
    level > 1 && stall(68, 66, 24, COLORS.green, ['#f0b83c', '#8d5fa0']),
    level > 1 && tent(10, 14, 20, 20, 17, COLORS.cloth),
    level > 2 && tent(74, 12, 20, 20, 17, banner),
    barrel(42, 72),
    level > 1 && barrel(50, 74),
    folk(36, 84, COLORS.purple),
    folk(46, 88, COLORS.green),
    level > 1 && folk(58, 84, COLORS.blue),
    (
      [
        [6, 94],
        [94, 6],
        [6, 6],
      ] as [number, number][]
    ).map(([x, y]) => [flag(x, y, 0, banner, 46), pennants([6, 6], [x, y], 46, banner)]),
  ],
  // The first house gets its upper windows only at level 3, as they end at 17 + 7 = 24 and the
  // wall is 17 high before and 26 then. Its chimney rises with the wall, at 24, 28 and 36. The
  // second house names thatch twice because `byLevel` goes by position: without the repeated
  // value, blue would already appear at level 2. The fence is there only at level 1, before the
  // third house is built.
  houses: (level: number, banner: string): Parts => [
    pave(),
    house(12, 12, 34, 28, byLevel(level, 15, 17, 26), {
      make: 'timber',
      roof: byLevel(level, COLORS.thatch, COLORS.red),
      left: door(6, 10, 13) + windows(2, 20, 8, 5, 5, 7) + (level > 2 ? windows(3, 5, 10, 17, 5, 7) : ''),
    }),
    house(58, 16, 28, 26, byLevel(level, 13, 16, 18), {
      make: byLevel(level, 'plank', 'timber'),
      wall: byLevel(level, COLORS.wood, COLORS.plaster),
      roof: byLevel(level, COLORS.thatch, COLORS.thatch, COLORS.blue),
      left: door(5, 10, 12) + pane(19, 5, 5, 7),
      axis: 'y',
    }),
    level > 1 &&
      house(16, 58, 30, 24, 16, { make: 'timber', roof: COLORS.green, left: door(16, 10, 12) + pane(6, 5, 5, 7) }),
    chimney(18, 16, byLevel(level, 24, 28, 36), 14),
    level > 2 && chimney(80, 20, 28, 14),
    round(68, 66, 0, 7, 7, 7, COLORS.stone, { top: COLORS.water }),
    level > 1 && tree(90, 60, 0.8),
    bush(54, 90, 0.9),
    level < 2 && fence(10, 90, 34),
    folk(58, 80, COLORS.red),
    level > 1 && folk(80, 84, banner),
    level > 2 && folk(48, 62, COLORS.purple),
  ],
  'silver works': (level: number, banner: string): Parts => mineWithSmelter(level, banner, '#d5dde6', '#8b8f9c'),
  'gold works': (level: number, banner: string): Parts => mineWithSmelter(level, banner, COLORS.gold, '#a48f74'),
  'building site': (): Parts => [
    pave('#c2a673'),
    box(20, 20, 0, 56, 40, 10, COLORS.stone, {
      make: 'brick',
      top: `<rect x="5" y="5" width="46" height="30" fill="#7b6552" stroke="${COLORS.ink}"/>`,
    }),
    box(20, 20, 10, 56, 5, 20, COLORS.stone, { make: 'brick' }),
    box(20, 25, 10, 5, 35, 14, COLORS.stone, { make: 'brick' }),
    box(71, 25, 10, 5, 18, 9, COLORS.stone),
    scaffold(18, 62, 60, 0, 34),
    crane(88, 46, 54, COLORS.stone, -24),
    range(4).map((i) => box(22, 76, i * 2.4, 30, 9, 2.2, i % 2 ? '#e0bd84' : COLORS.thatch)),
    [
      [62, 80, 0],
      [72, 80, 0],
      [67, 80, 6],
    ].map(([x, y, z]) => box(x, y, z, 8, 7, 6, COLORS.stone)),
    worker(38, 70, COLORS.red),
    folk(58, 94, COLORS.gold),
    fence(4, 97, 30),
  ],
  'free plot': (): Parts => [
    pave(
      COLORS.earth,
      4,
      `<path d="M14 14H86V86H14Z" fill="none" stroke="${COLORS.cloth}" stroke-width="2" stroke-dasharray="6 4"/>`,
    ),
    [
      [12, 12],
      [88, 12],
      [12, 88],
      [88, 88],
    ].map(([x, y]) => flag(x, y, 0, COLORS.gold, 15)),
    sign(50, 52, shape('M-17 -14h34v24h-34Z', COLORS.wood, 1.6) + signs.hammer, 26),
    bush(22, 70, 0.7),
    rock(76, 74, 4, 4),
  ],
  'locked plot': (): Parts => [
    pave('#8b8a5c', 3),
    [
      [18, 20, 1.1],
      [36, 12, 0.9],
      [80, 16, 1.15],
      [88, 40, 0.9],
      [14, 48, 0.95],
    ].map(([x, y, size]) => tree(x, y, size, tone(COLORS.leaf, 0.86))),
    rock(60, 26, 12, 16),
    rock(72, 36, 8, 9),
    [
      [26, 76, 1],
      [84, 74, 0.9],
      [46, 92, 0.8],
    ].map(([x, y, size]) => bush(x, y, size, tone(COLORS.leaf, 0.86))),
    sign(54, 64, signs.lock, 24),
  ],
};
