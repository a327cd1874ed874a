/*
 * Draws the temple's artifacts as strings of SVG markup for a field of 96 by 96 units. Strings
 * joined with a plus are painted in that order, so the glow must come first and small details
 * last. The drawings take no options and share no state; icons.ts merges them with the other
 * groups and picks one by its key.
 */
import {
  withMirrorImage,
  box,
  cutGem,
  disc,
  glow,
  line,
  lit,
  MATERIALS as M,
  rod,
  solid,
  circlePoints,
  star,
  tint,
  turn,
} from './shapes';
import { sign } from './signs';

/** The artifacts of the temple, each in front of a light of its own. */
export const artifacts = {
  bell: () =>
    glow(48, 50, 47, '#7fe0b8') +
    rod('M48 4V14', M.gold, 5) +
    solid('M34 14H62C70 26 68 52 82 74H14C28 52 26 26 34 14Z', '#4fb48e', 9) +
    line('M27 40H69M23 56H73', 3, M.gold) +
    solid(box(10, 72, 76, 10, 4), M.gold, 4) +
    solid(disc(48, 88, 7), M.gold, 3),
  crown: () =>
    glow(48, 50, 47, '#a8d877') +
    withMirrorImage(solid('M10 74L2 30L24 48L30 14L48 42V74Z', '#8a6236', 7)) +
    withMirrorImage(solid('M22 40C8 34 6 20 10 10C22 14 28 26 28 38Z', M.green, 4, 3)) +
    solid(box(8, 70, 80, 16, 4), M.wood, 5) +
    cutGem(circlePoints(48, 60, 12, 6), '#2fae6a'),
  disc: () =>
    glow(48, 48, 48, '#ffd257') +
    solid(star(48, 48, 46, 16, 0.78), M.gold, 7) +
    solid(disc(48, 48, 28), lit(M.gold, 0.3), 6, 3) +
    sign('eye', 48, 48, 1.5, '#a8641c'),
  chalice: () =>
    glow(48, 46, 47, '#a9bcd2') +
    withMirrorImage(rod('M20 30C-2 30 4 54 26 52', M.iron, 5)) +
    solid('M18 14H78C78 48 66 58 48 58S18 48 18 14Z', M.iron, 9) +
    solid(disc(48, 15, 30, 9), '#a3263c', 4, 3) +
    solid('M42 56H54L58 80H38Z', M.iron, 4) +
    solid(box(24, 78, 48, 12, 5), M.gold, 4) +
    cutGem(circlePoints(48, 38, 9, 8), M.blue),
  // The needle's halves turn together by 25 degrees, while the four marks are one small bar
  // repeated at quarter turns. Joining with an empty string keeps commas out of the markup.
  compass: () =>
    glow(48, 48, 48, '#8fb8ff') +
    solid(disc(48, 48, 42), M.gold, 8) +
    solid(disc(48, 48, 32), '#24365e', 0, 3) +
    turn(25, solid('M48 18L56 48H40Z', M.red, 4, 3) + solid('M48 78L40 48H56Z', M.silver, 4, 3)) +
    solid(disc(48, 48, 6), M.gold, 3, 3) +
    [0, 90, 180, 270].map((a) => turn(a, tint('M46 18h4v6h-4Z', '#fff6dc'))).join(''),
};
