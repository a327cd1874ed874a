/*
 * Draws money, goods, tavern food, feast items and tokens of time and work. Simple drawings take
 * no options, while others take a colour, an emblem or the name of a variant and look up the
 * variant in a table. Some of the plain ones are also called from loads.ts as the wares in crates
 * and wagons, so they must keep working without arguments. The tables and the ear of grain are
 * made once on loading and are not changed afterwards.
 */
import {
  at,
  withMirrorImage,
  box,
  dim,
  disc,
  glow,
  INK,
  line,
  lit,
  MATERIALS as M,
  petals,
  rod,
  solid,
  star,
  tint,
  turn,
  clipTo,
} from './shapes';
import { coin, cube, sign } from './signs';

/**
 * For each season the colour of the inner disc, the name of its sign and the outline of the gold
 * plate behind them.
 */
const SEASONS: Record<string, [string, string, string]> = {
  spring: [M.pink, 'flower', petals(48, 48, 37, 5)],
  summer: [M.green, 'sun', star(48, 48, 46, 14, 0.8)],
  autumn: [M.orange, 'leaf', box(10, 10, 76, 76, 16)],
  winter: [M.blue, 'flake', star(48, 48, 47, 6, 0.74)],
};
/**
 * Each flask has its open neck at y 20 and its floor at y 90. Keep the neck about 20 wide around x
 * 48, because one cork from x 36 to 60 closes them all.
 */
const FLASKS: Record<string, string> = {
  round: 'M38 20V38C12 46 12 90 48 90S84 46 58 38V20Z',
  tall: 'M38 20V34Q26 38 26 50V90H70V50Q70 38 58 34V20Z',
  cone: 'M39 20V40L12 82Q12 90 20 90H76Q84 90 84 82L57 40V20Z',
};
/**
 * Three pairs of grains on one stalk, from the lowest at y 46 to the highest at y 20. This is a
 * finished string, not a function, since it has no options.
 */
const ear =
  rod('M48 66V40', M.gold, 3) +
  [46, 33, 20].map((y) => withMirrorImage(solid(`M48 ${y}q-18-3-14-18q13 2 14 18Z`, M.gold, 3, 3))).join('');
/**
 * Each key must differ from those of the other groups: icons.ts spreads them into one object,
 * where a later group replaces an equal key of goods.
 */
export const goods = {
  // Icons of money and goods
  gold: () =>
    [0, 1, 2, 3, 4].map((i) => solid(disc(32, 74 - 11 * i, 22, 10), M.gold, 4)).join('') + coin(62, 62, 25, M.gold),
  silver: () =>
    coin(30, 34, 22, M.silver, 'hole') + coin(66, 36, 22, M.silver, 'hole') + coin(48, 65, 24, M.silver, 'hole'),
  // The ear leans 22 degrees around its foot at (48, 92), so it and its mirror image spread from
  // one point. The loaf then covers the stalks.
  food: () =>
    withMirrorImage(turn(22, ear, 48, 92)) +
    solid('M8 70C8 50 30 44 48 44S88 50 88 70Q88 86 74 86H22Q8 86 8 70Z', '#d98d45', 8) +
    line('M30 56L24 66M50 53L44 64M70 56L64 66', 5, M.paper),
  // Each log is a rod with its cut face painted over the near end. The upper log is last in the
  // list so that it lies on the other two.
  wood: () =>
    [
      [24, 70],
      [54, 74],
      [38, 46],
    ]
      .map(
        ([x, y]) =>
          rod(`M${x} ${y}l24-16`, M.bark, 20) + solid(disc(x, y, 15), '#eabf7c', 4) + line(disc(x, y, 7), 2.5, M.bark),
      )
      .join(''),
  stone: () => cube(27, 58, 21, M.stone) + cube(69, 58, 21, M.stone) + cube(48, 34, 23, '#c2beb2'),
  iron: () =>
    solid('M34 56H62L74 84H22Z', M.iron) +
    solid('M4 26H24V20H90V36Q72 40 66 58H32Q30 42 4 26Z', M.iron) +
    solid(box(16, 80, 64, 10), dim(M.iron, 0.2), 4),
  stamina: () => glow(48, 48, 46, '#7be08a') + solid('M58 4L18 54H42L34 92L80 38H55L66 4Z', '#6fdc6b', 7),
  // The name must be a key of SEASONS, or taking the entry apart throws.
  season: (name: string) => {
    const [colour, emblem, outline] = SEASONS[name];
    return solid(outline, M.gold) + solid(disc(48, 48, 27), colour, 5, 3) + sign(emblem, 48, 48, 1.35, '#fff6dc');
  },
  experience: (colour = M.blue) =>
    solid(star(48, 52, 50, 5, 0.56), lit(colour, 0.12), 8) + line('M34 54L48 41L62 54M34 70L48 57L62 70', 7, '#fff6dc'),
  // The arcs span 16 units with a radius of 8, so they are exact half circles. Their sweep flag of
  // 0 bends them inward, which makes the notches in both short ends.
  ticket: (colour: string) =>
    turn(
      -20,
      solid('M6 26H90V40a8 8 0 0 0 0 16V70H6V56a8 8 0 0 0 0-16Z', colour) +
        line('M66 32V66', 3, M.paper) +
        sign('star', 38, 48, 1.1, M.paper),
    ),
  // The back card is turned the other way to show behind the front one. The emblem sits at the
  // centre of the coloured box: 31 + 40 / 2 = 51 and 17 + 62 / 2 = 48.
  card: (colour: string, emblem: string) =>
    turn(-12, solid(box(16, 10, 52, 72, 6), dim(colour))) +
    turn(
      6,
      solid(box(24, 10, 54, 76, 6), M.paper) +
        solid(box(31, 17, 40, 62, 3), colour, 4, 2.5) +
        sign(emblem, 51, 48, 1.2, M.paper),
    ),
  // Icons of food and drinks in the tavern
  wine: () =>
    solid('M20 34V12H38V34Q50 40 50 52V90H8V52Q8 40 20 34Z', '#3f8a52', 8) +
    solid(box(17, 4, 24, 17), M.red, 4) +
    solid(box(8, 56, 42, 22, 1), M.paper, 4, 3) +
    sign('leaf', 29, 67, 0.6, M.red) +
    rod('M70 66V84', M.gold, 5) +
    solid(box(54, 82, 34, 9, 4), M.gold, 4) +
    solid('M50 38H92Q94 70 71 70T50 38Z', M.gold) +
    solid(disc(71, 39, 20, 7), '#a3263c', 3, 3),
  mug: () =>
    rod('M66 42H76Q86 42 86 52V62Q86 72 76 72H66', M.bark, 6) +
    solid('M16 32H70L66 90H20Z', M.wood) +
    line('M34 42V84M52 42V84', 3) +
    line('M19 76H67', 7, M.iron) +
    solid(
      'M12 36Q4 22 18 18Q22 6 36 12Q48 2 58 12Q74 10 74 24Q80 36 68 38Q62 34 58 40Q50 48 46 38Q36 34 30 40Q20 44 12 36Z',
      '#fff8e6',
      4,
    ),
  // Icons for time and work
  hourglass: (colour = M.orange) =>
    solid('M24 14H72C72 40 55 42 55 48S72 56 72 82H24C24 56 41 54 41 48S24 40 24 14Z', M.glass, 5) +
    tint('M31 30H65C62 40 51 42 50 48V64L66 80H30L46 64V48C45 42 34 40 31 30Z', colour) +
    [4, 80].map((y) => solid(box(14, y, 68, 13, 4), M.wood, 4)).join(''),
  // The finished hammer is reduced to 0.9 after its turn, so that handle and head keep their
  // proportions.
  hammer: () =>
    at(
      5,
      7,
      0.9,
      turn(
        42,
        rod('M48 34V94', M.wood, 8) +
          solid('M18 6H70L82 20L70 34H18Z', M.iron, 8) +
          solid(box(38, 3, 20, 34, 3), M.gold, 5),
      ),
    ),
  potion: (kind: string, colour: string) => {
    // Both waves span the whole field from x 0 to 96, so one liquid serves flasks of any shape.
    const outline = FLASKS[kind],
      wave = tint('M0 56Q24 48 48 56T96 56V96H0Z', colour) + tint('M0 80Q48 90 96 66V96H0Z', dim(colour));
    // The liquid is cut to the flask, then the outline is drawn again because the liquid has
    // covered its inner edge. The cork comes last to hide the open neck.
    return (
      solid(outline, M.glass) +
      clipTo(outline, wave) +
      line(outline, 4) +
      tint(disc(36, 66, 4) + disc(50, 74, 3), '#fff', 0.7) +
      solid(box(36, 6, 24, 16, 3), M.wood, 4)
    );
  },
  // Icons for feasts
  flower: (colour: string) =>
    rod('M48 50Q44 72 50 92', M.green, 4) +
    solid('M48 78C30 80 20 70 18 58C34 56 46 64 48 78ZM50 84C52 70 64 62 80 66C76 80 64 88 50 84Z', M.green, 4, 3.5) +
    [0, 72, 144, 216, 288].map((a) => turn(a, solid(disc(48, 18, 14), colour, 5, 3.5), 48, 34)).join('') +
    solid(disc(48, 34, 9), M.gold, 4, 3),
  // The same shape is painted twice, the lighter one 10 higher, so the darker one shows below it
  // as the side of the cake.
  mooncake: () =>
    solid(star(48, 56, 42, 12, 0.9), '#b8692c', 8) +
    solid(star(48, 46, 42, 12, 0.9), '#e2a04c', 5) +
    line(disc(48, 46, 27), 3.5, '#a35c26') +
    sign('flower', 48, 46, 1.5, '#a35c26'),
  lantern: (colour: string) =>
    rod('M48 2V14M48 82V94', M.gold, 3) +
    solid(disc(48, 48, 40, 30), colour, 9) +
    line('M48 18V78M32 20Q14 48 32 76M64 20Q82 48 64 76', 3, M.gold) +
    [12, 74].map((y) => solid(box(30, y, 36, 10), M.gold, 4)).join(''),
  // Discs are path data, so the pips of one colour join into a single path. Flattened radii such
  // as 5 by 3.4 fit them to the slanted faces.
  dice: () =>
    cube(36, 42, 28, M.bone) +
    cube(68, 66, 20, M.red) +
    tint(disc(36, 28, 5, 3.4) + disc(18, 38, 3.5, 5) + disc(26, 54, 3.5, 5), INK) +
    tint(disc(61, 56, 3, 2) + disc(75, 56, 3, 2) + disc(58, 72, 2.6, 4) + disc(78, 72, 2.6, 4), M.paper),
};
