/*
 * Draws papers and books, marks of honour, and chests and packs. The options select a colour, an
 * emblem or a rank, and rank changes the parts of a badge or chest as well as its colours. Two
 * small tables serve the books and the chests. Emblems usually go through `sign`, but some
 * drawings take the raw path from SIGNS to stroke or fill it themselves.
 */
import {
  at,
  withMirrorImage,
  box,
  dim,
  disc,
  grade,
  INK,
  line,
  lit,
  MATERIALS as M,
  rod,
  solid,
  star,
  tint,
  turn,
} from './shapes';
import { coin, seal, sign, SIGNS } from './signs';

/**
 * The cover colour and the sign on the book of each realm.
 */
const REALMS: Record<string, [string, string]> = {
  west: [M.blue, 'cross'],
  east: [M.red, 'moon'],
  south: [M.orange, 'sun'],
  north: [M.teal, 'flake'],
};
/**
 * Body colour and metal of the fittings for chests of grade 1 to 4, in that order.
 */
const CHESTS: [string, string][] = [
  [M.wood, M.iron],
  [M.blue, M.silver],
  [M.purple, M.gold],
  [M.red, M.gold],
];
export const honours = {
  // Icons of letters, books and maps
  letter: (colour = M.wax) =>
    turn(
      -8,
      solid(box(6, 22, 84, 56, 4), M.paper) +
        line('M10 74L38 50M86 74L58 50', 2.5) +
        solid('M8 24H88L48 58Z', lit(M.paper, 0.5), 4) +
        seal(48, 54, 15, colour),
    ),
  // The knobs start at x -4. That still shows, because drawItem moves the field by 4 inside a
  // square of 104.
  scroll: (colour: string) =>
    turn(
      -38,
      withMirrorImage(solid(box(-4, 36, 16, 24, 4), M.wood, 4)) +
        solid(box(6, 29, 84, 38, 6), M.paper, 9) +
        solid(box(36, 27, 24, 42, 3), colour) +
        seal(48, 48, 12, M.gold),
    ),
  writ: (colour: string) =>
    solid(box(18, 14, 60, 68, 2), M.paper) +
    line('M30 32H66M30 42H66M30 52H52', 3.5, '#a58a5c') +
    [14, 82].map((y) => rod(`M14 ${y}H82`, M.wood, 7)).join('') +
    seal(62, 62, 13, colour),
  // The pages are painted first and reach beyond the cover, to x 82 against 76 and y 90 against
  // 80. That strip is what makes the book look thick.
  book: (realm: string) => {
    const [colour, emblem] = REALMS[realm];
    return turn(
      -8,
      solid(box(20, 14, 62, 76, 4), M.paper) +
        line('M24 84H78', 2) +
        solid(box(14, 6, 62, 74, 5), colour, 6) +
        solid(box(14, 6, 14, 74, 4), dim(colour, 0.2), 4) +
        sign(emblem, 52, 43, 1.3, M.gold) +
        tint('M62 10H72V20ZM62 76H72V66Z', M.gold),
    );
  },
  // The emblem must be a key of SIGNS, since its path is drawn here as thin white lines. The rod
  // comes last to hide the sheet's right edge at x 74 as a rolled end.
  blueprint: (emblem = 'sword') =>
    at(
      -7,
      -7,
      1.14,
      solid('M14 16H74V82H14Z', '#3a73b8') +
        line('M28 20V78M44 20V78M60 20V78M18 32H70M18 48H70M18 64H70', 1.5, '#86b4e4') +
        at(44, 48, 1.75, line(SIGNS[emblem], 2, '#fff')) +
        rod('M78 14V84', '#4b86cc', 11),
    ),
  map: () =>
    solid('M6 22L34 12L62 22L90 12V74L62 86L34 74L6 86Z', M.paper) +
    tint('M34 12L62 22V86L34 74Z', '#c9a566', 0.5) +
    line('M34 14V74M62 22V84', 2.5) +
    line('M16 70Q26 48 42 58T56 40', 4, '#8a6236') +
    line('M66 30L80 44M80 30L66 44', 7, M.red),
  // Icons of medals and other honours
  medal: (metal: string, colour: string) =>
    withMirrorImage(solid('M18 4H40L56 44L42 52Z', colour)) +
    solid(star(48, 62, 30, 10, 0.86), metal) +
    solid(disc(48, 62, 18), lit(metal, 0.2), 4, 2.5) +
    sign('star', 48, 62, 0.95, dim(metal, 0.55)),
  // Level 1 gives an iron rim and one chevron, level 2 a gold rim and two, level 3 three. From
  // level 4 wings are added, painted first so that the shield covers their inner ends. Higher
  // levels keep three chevrons, because `slice` stops at the end of the list.
  badge: (level: number) =>
    (level > 3
      ? withMirrorImage(solid('M30 28L2 14Q0 44 12 58L30 70Z', M.gold, 5) + line('M6 34L24 42M10 48L26 55', 2.5))
      : '') +
    solid('M48 4L80 16V48C80 70 62 84 48 92C34 84 16 70 16 48V16Z', level > 1 ? M.gold : M.iron) +
    solid('M48 16L69 24V48C69 62 58 72 48 78C38 72 27 62 27 48V24Z', grade(level), 5, 3) +
    [62, 49, 36]
      .slice(0, level)
      .map((y) => line(`M36 ${y}L48 ${y - 10}L60 ${y}`, 5, M.paper))
      .join(''),
  // This key does not hide the imported `seal` that the letter, scroll and writ call, because an
  // object's keys are not variables.
  seal: (colour = M.teal) =>
    solid('M34 52C22 40 24 8 48 8S74 40 62 52Z', colour) +
    solid(box(16, 48, 64, 32, 4), colour, 7) +
    line('M24 64H72', 3, M.gold) +
    solid(box(16, 78, 64, 12, 3), M.wax, 4) +
    sign('eye', 48, 28, 0.8, M.gold),
  // One leaf is repeated at 0, -30, -60, -90 and -120 degrees around the centre, and the mirror
  // image completes the wreath.
  laurel: () =>
    withMirrorImage(
      [0, 1, 2, 3, 4]
        .map((i) => turn(-i * 30, solid('M48 92C34 94 24 86 22 76C36 72 46 80 48 92Z', M.green, 4, 3.5), 48, 48))
        .join(''),
    ) + at(48, 46, 1.7, solid(SIGNS.star, M.gold, 3, 2)),
  // Icons of chests and packs
  chest: (grade: number) => {
    // `grade` is the parameter here and hides the imported colour function. Grades count from 1,
    // so grade 1 reads entry 0; one outside 1 to 4 has no entry and throws. The straps start near
    // the top of a closed lid, but at the rim, y 46, for grade 4, whose lid stands open.
    const [colour, metal] = CHESTS[grade - 1],
      strapTop = [26, 18, 18, 46][grade - 1];
    // Added for grade 4 alone. The coins reach down to y 56 and the box painted later starts at
    // 46, so they seem to lie inside.
    const coins = coin(26, 42, 14, M.gold) + coin(48, 34, 14, M.gold) + coin(70, 42, 14, M.gold);
    // Grade 1 has a flat lid, 2 and 3 a domed one, and 4 a raised lid in a darker colour.
    const lid =
      grade === 1
        ? solid('M10 26H86V46H10Z', colour)
        : grade < 4
          ? solid('M8 46V34Q10 16 28 16H68Q86 16 88 34V46Z', colour)
          : solid('M14 44L6 16Q48-8 90 16L82 44Z', dim(colour, 0.3)) + coins;
    // The lid must come before the box and the lock after the rim line, which it crosses. Grade 3
    // also gets a small crown on its lid.
    return (
      lid +
      solid(box(10, 46, 76, 42, 4), colour, 7) +
      [20, 68].map((x) => solid(`M${x} ${strapTop}h8V88h-8Z`, metal, 3, 3)).join('') +
      line('M10 46H86', 4) +
      (grade === 3 ? solid('M34 20L29 5L40 12L48 2L56 12L67 5L62 20Z', M.gold, 4) : '') +
      solid(box(38, 40, 20, 22, 4), metal, 4) +
      tint(disc(48, 49, 3.5) + 'M46 50H50V57H46Z', INK)
    );
  },
  /** An empty chest with an open lid. */
  open: (colour = M.wood) =>
    solid('M14 44L6 16Q48-8 90 16L82 44Z', dim(colour, 0.5)) +
    solid(disc(48, 44, 34, 7), '#2a2130', 0, 3) +
    solid(box(10, 46, 76, 42, 4), colour, 7) +
    [20, 68].map((x) => solid(`M${x} 46h8V88h-8Z`, M.iron, 3, 3)).join('') +
    line('M10 46H86', 4),
  // The trim colours both the cord and the coin, so the emblem's coin matches the bag.
  bag: (colour: string, emblem: string, trim = M.gold) =>
    solid('M32 32C4 48 4 90 28 90H68C92 90 92 48 64 32Z', colour, 9) +
    solid('M28 8Q38 16 48 8Q58 16 68 8L62 32H34Z', colour) +
    rod('M33 33H63', trim, 4) +
    coin(48, 64, 18, trim, emblem),
  gift: (colour: string, ribbon: string) =>
    solid(box(14, 44, 68, 46, 3), colour, 8) +
    solid(box(8, 30, 80, 18, 3), colour, 4) +
    solid('M41 30H55V90H41Z', ribbon, 4, 3) +
    withMirrorImage(solid('M48 30C20 34 14 12 26 8C38 6 46 18 48 30Z', ribbon, 4)),
  // The small disc is painted last to cover the joint of ring and shaft at y 42.
  key: (colour: string) =>
    at(
      -5,
      -5,
      1.1,
      turn(
        45,
        rod('M48 42V88M48 84H64M48 70H60', colour, 7) +
          rod(disc(48, 22, 16), colour, 8) +
          solid(disc(48, 42, 8), colour, 4),
      ),
    ),
};
