/*
 * Draws packed goods, training goods and various tools and tokens. Crates and wagons reuse whole
 * drawings from goods.ts and relics.ts, reduced and placed behind the container, so a change to
 * those pictures shows here too. Lessons choose their form by quality and their sign by troop
 * type. The remaining drawings stand alone and take at most a colour and an emblem.
 */
import { goods } from './goods';
import { relics } from './relics';
import {
  at,
  box,
  dim,
  disc,
  glow,
  grade,
  line,
  lit,
  MATERIALS as M,
  rod,
  solid,
  circlePoints,
  star,
  turn,
} from './shapes';
import { ARMS, seal, sign } from './signs';

/**
 * The entries are functions, so a ware is drawn when a crate or wagon asks for it. A new ware
 * needs an entry here.
 */
const WARES: Record<string, () => string> = {
  coins: () => goods.silver(),
  food: () => goods.food(),
  logs: () => goods.wood(),
  blocks: () => goods.stone(),
  anvil: () => goods.iron(),
  // The four wares from relics need a level for their colour; all use 4.
  ingot: () => relics.ingot(4),
  hide: () => relics.hide(4),
  scale: () => relics.scale(4),
  soul: () => relics.soul(4),
  drum: () => goods.stamina(),
};

/**
 * Covers the field from y 38 down, which leaves the upper part free for the ware behind it.
 */
const crate = (colour: string): string =>
  solid(box(6, 40, 84, 50, 3), colour, 8) +
  line('M10 56H86M10 73H86', 2.5, dim(colour)) +
  [10, 74].map((x) => solid(box(x, 38, 12, 54, 2), lit(colour, 0.2), 3, 3)).join('');
/**
 * Only the horizontal place varies. The axle stays at y 80, and the spokes reach 9 units from it,
 * within the rim of 13.
 */
const wheel = (x: number): string =>
  solid(disc(x, 80, 13), M.wood, 4) +
  solid(disc(x, 80, 4), M.iron, 2, 2.5) +
  line(`M${x - 9} 80H${x + 9}M${x} 71V89`, 2);

/** Training goods for a troop type, by quality: practice plate, drill, manual, creed and relic. */
const LESSONS: ((arm: string, colour: string) => string)[] = [
  (arm, colour) =>
    solid(disc(48, 48, 40), M.wood) + solid(disc(48, 48, 28), colour, 5, 3) + sign(arm, 48, 48, 1.4, M.paper),
  (arm, colour) =>
    solid(box(16, 12, 64, 74, 3), M.paper, 7) +
    [12, 86].map((y) => rod(`M12 ${y}H84`, M.wood, 7)).join('') +
    sign(arm, 48, 48, 1.6, dim(colour, 0.2)),
  (arm, colour) =>
    turn(
      -8,
      solid(box(20, 12, 62, 78, 4), M.paper) +
        solid(box(14, 5, 62, 76, 5), colour, 6) +
        solid(box(14, 5, 13, 76, 4), dim(colour), 4),
    ) + sign(arm, 53, 40, 1.4, M.paper),
  (arm, colour) =>
    solid('M14 90V30C14-4 82-4 82 30V90Z', M.stone, 8) +
    sign(arm, 48, 42, 1.6, dim(colour, 0.1)) +
    line('M28 70H68M34 80H62', 3.5, dim(M.stone)),
  (arm, colour) =>
    glow(48, 48, 46, colour) +
    solid(star(48, 48, 44, 10, 0.82), M.gold) +
    solid(disc(48, 48, 26), colour, 6, 3) +
    sign(arm, 48, 48, 1.35, '#fff6dc'),
];

/**
 * Crate and wagon call the ware at once, so a word that is not in WARES throws.
 */
export const loads = {
  /** A crate of cheap wares. A sealed crate holds more. */
  crate: (ware: string, sealed = '') =>
    at(16, -8, 0.68, WARES[ware]()) + crate(sealed ? M.red : M.wood) + (sealed ? seal(48, 65, 15, M.gold) : ''),
  // The ware comes first, then the body that hides its foot, and then the wheels. They stand at x
  // 26 and 70, each 22 from the middle.
  wagon: (ware: string) =>
    at(17, -10, 0.68, WARES[ware]()) +
    solid('M4 46H92L84 72H12Z', M.wood, 7) +
    line('M8 58H88', 2.5, dim(M.wood)) +
    wheel(26) +
    wheel(70),
  // Troop types count from 1 and qualities from 2: "lesson 1 2" takes the first sign and the first
  // form. With five forms the highest quality is 6; one outside 2 to 6 finds no function and
  // throws.
  lesson: (arm: number, quality: number) => LESSONS[quality - 2](ARMS[arm - 1], grade(quality)),
  // The cross is added outside the turn, so it stays upright on the slanted roll.
  bandage: (colour = M.paper) =>
    turn(
      -18,
      solid(box(12, 26, 64, 44, 8), colour, 7) +
        solid(disc(76, 48, 12, 22), lit(colour, 0.5), 4) +
        line('M28 30V66', 2.5),
    ) + sign('cross', 46, 50, 1.2, M.red),
  case: (colour = M.leather) =>
    rod('M34 30V18H62V30', colour, 6) +
    solid(box(8, 28, 80, 58, 6), colour, 8) +
    line('M10 46H86', 3) +
    solid(disc(48, 62, 17), M.paper, 4, 3) +
    sign('cross', 48, 62, 1.1, M.red),
  // Blade and handle are turned as one string around (40, 40), which keeps them joined.
  whetstone: () =>
    solid('M10 66L26 48H88L76 66V80H10Z', M.stone, 7) +
    line('M10 66H76L88 48', 2.5) +
    turn(-24, solid('M14 34H72L84 40L72 46H14Z', M.silver, 4) + solid(box(0, 33, 18, 14, 4), M.wood, 4), 40, 40),
  sundial: () =>
    solid('M30 64H66L74 92H22Z', M.stone, 7) +
    solid(disc(48, 56, 42, 18), lit(M.stone, 0.2), 5) +
    line('M48 56L18 52M48 56L30 68M48 56L66 69M48 56L79 52', 3) +
    solid('M48 56L50 14L70 56Z', M.gold, 4),
  // The falling stream comes before the glass, which covers its end. The water starts at y 66,
  // below the rim at 50, so the vessel looks partly full.
  clock: () =>
    solid(box(30, 4, 36, 28, 5), M.teal, 6) +
    line('M48 34V52', 6, '#8fd0ee') +
    solid('M16 50H80L72 90H24Z', M.glass, 6) +
    solid('M19 66H77L72 90H24Z', '#4f9fd6', 5, 3),
  rune: (colour: string, emblem: string) =>
    glow(48, 48, 46, colour) +
    solid(star(48, 48, 42, 8, 0.8), '#6d7482', 8) +
    sign(emblem, 48, 48, 1.8, lit(colour, 0.5)),
  voucher: (colour: string, emblem: string) =>
    solid(box(6, 24, 84, 48, 4), M.paper, 6) +
    line(box(13, 31, 70, 34, 2), 2.5, colour) +
    solid(disc(48, 48, 14), colour, 4, 3) +
    sign(emblem, 48, 48, 0.8, M.paper),
  frame: (colour: string, emblem: string) =>
    solid(star(48, 48, 46, 12, 0.88), M.gold) +
    solid(disc(48, 48, 31), '#2f3f66', 0, 3.5) +
    sign(emblem, 48, 48, 1.7, colour),
  // The holes need points rather than a path, because each becomes a circle element of its own.
  // Rounding to one decimal keeps the markup short.
  horseshoe: (colour = M.iron) =>
    solid('M20 86C-2 30 20 6 48 6S98 30 76 86L58 82C74 40 66 24 48 24S22 40 38 82Z', colour, 7) +
    circlePoints(48, 46, 32, 6, 0, -150)
      .slice(0, 5)
      .map(([x, y]) => `<circle cx="${x.toFixed(1)}" cy="${y.toFixed(1)}" r="3" fill="${dim(colour, 0.7)}"/>`)
      .join(''),
};
