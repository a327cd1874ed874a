/*
 * Combines the look of a set with the layout of a piece. A set supplies colours, outlines and a
 * few other choices, while the functions by place fix the positions and the painting order. The
 * wrapper at the end finds the set by name, so in words such as "helmet dragon" the second word
 * chooses the look. A new set must fit the positions that these layouts share.
 */
import {
  at,
  withMirrorImage,
  box,
  cutGem,
  dim,
  disc,
  INK,
  line,
  lit,
  MATERIALS as M,
  poly,
  rod,
  solid,
  circlePoints,
  star,
  tint,
  turn,
} from './shapes';
import { sign } from './signs';

interface Make {
  metal: string;
  cloth: string;
  trim: string;
  stone: string;
  /**
   * Counts the corners of the stones in brooch, ring and amulet, and also the points of the ring's
   * setting, so stone and setting match.
   */
  facets: number;
  sign: string;
  /**
   * Drawn upright; the weapon turns it together with the grip. Its tip may lie above zero, as
   * legion's does at y -8.
   */
  blade: string;
  guard: string;
  /**
   * Returns finished markup instead of a path, so a set can combine several shapes and colours. It
   * receives the set itself to read them from.
   */
  crest: (make: Make) => string;
  brow: string;
  /**
   * Open strokes for `line`, so these paths need not be closed.
   */
  plates: string;
  /**
   * Must surround (48, 54), where the belt puts its sign. A box from (28, 32) of 40 by 44 has
   * exactly that centre.
   */
  buckle: string;
  cuff: string;
  /**
   * Must leave room for a stone of radius 13 at (48, 66).
   */
  pendant: string;
  collar: string;
}
// Sets of equipment. Each set has its own colours and outlines for the nine pieces that a player wears.
export const MAKES: Record<string, Make> = {
  legion: {
    metal: M.silver,
    cloth: M.red,
    trim: M.gold,
    stone: M.red,
    facets: 8,
    sign: 'sun',
    blade: 'M36 60V12L48-8L60 12V60Z',
    guard: box(29, 56, 38, 10),
    crest: (make: Make) =>
      solid('M12 40C8 12 26 3 48 3S88 12 84 40L70 36C70 24 62 20 48 20S26 24 26 36Z', make.cloth) +
      withMirrorImage(line('M38 6L40 18M24 12L31 22', 2.5)),
    brow: 'M18 44Q48 34 78 44V54Q48 44 18 54Z',
    plates: 'M48 24V66M28 44Q38 50 48 44Q58 50 68 44',
    buckle: box(28, 32, 40, 44, 5),
    cuff: 'M27 8H57V24H27Z',
    pendant: disc(48, 66, 24),
    collar: 'M30 10Q48 22 66 10L72 24Q48 40 24 24Z',
  },
  dragon: {
    metal: M.teal,
    cloth: '#3a5796',
    trim: M.gold,
    stone: M.green,
    facets: 6,
    sign: 'eye',
    blade: 'M39 60C42 42 32 22 28-4C54 0 70 28 60 60Z',
    guard: disc(48, 60, 17, 7),
    crest: (make: Make) =>
      withMirrorImage(solid('M30 34C14 32 4 18 8 0C16 12 30 14 42 22Z', make.trim)) +
      solid('M38 24L48 2L58 24Z', make.trim),
    brow: 'M18 44L48 34L78 44V54L48 46L18 54Z',
    plates:
      'M24 34q6 7 12 0q6 7 12 0q6 7 12 0q6 7 12 0M24 46q6 7 12 0q6 7 12 0q6 7 12 0q6 7 12 0M28 58q6 7 10 0q6 7 10 0q6 7 10 0q6 7 10 0',
    buckle: poly(circlePoints(48, 54, 26, 6)),
    cuff: 'M27 2L42 12L57 2V26L42 34L27 26Z',
    pendant: star(48, 66, 28, 6, 0.7),
    collar: 'M16 6L48 20L80 6L74 28L48 38L22 28Z',
  },
  steppe: {
    metal: M.bronze,
    cloth: M.purple,
    trim: M.bone,
    stone: '#5cc4e8',
    facets: 4,
    sign: 'moon',
    blade: 'M43 60V32H34L26 42C16 24 22 4 34-6L42 4H54L62-6C74 4 80 24 70 42L62 32H53V60Z',
    guard: box(39, 54, 18, 12),
    // The plume is not mirrored like the other crests' parts: it streams to the right, and the
    // spike painted after it covers its root.
    crest: (make: Make) =>
      solid('M46 16C42-4 70-6 82 10C92 22 92 38 86 46C82 30 68 20 54 24Z', make.cloth) +
      solid('M40 26L48 4L56 26Z', make.trim),
    brow: box(13, 41, 70, 15, 7),
    plates: 'M30 22L66 58M66 22L30 58',
    buckle: disc(48, 54, 23),
    cuff: box(23, 6, 38, 17, 8),
    pendant: 'M48 38L66 58L58 92L48 82L38 92L30 58Z',
    collar: 'M26 12Q48 0 70 12Q80 28 66 36Q48 44 30 36Q16 28 26 12Z',
  },
};
const boot = (make: Make) =>
  solid('M30 12H54V52L76 62Q84 68 82 80H30Z', make.cloth) +
  solid(box(29, 77, 54, 8, 2), M.bark, 3) +
  solid(make.cuff, make.trim, 4) +
  line('M34 44H52M34 54H56', 3, make.metal);
/**
 * The position is a parameter because armour and cloak wear it at different heights. The stone's
 * radius of 8 leaves a metal rim inside the disc of 12.
 */
const brooch = (x: number, y: number, make: Make) =>
  solid(disc(x, y, 12), make.metal, 4) + cutGem(circlePoints(x, y, 8, make.facets), make.stone);
const finger = (x: number, y: number, make: Make) => solid(box(x, y, 11, 36, 5), make.metal, 3, 3.5);
/**
 * The keys become the first words that select a drawing, so renaming one breaks the choices that
 * use it.
 */
const drawingByPlace: Record<string, (make: Make) => string> = {
  weapon: (make: Make) =>
    turn(
      45,
      solid(make.blade, lit(make.metal, 0.25), 6) +
        line('M48 14V52', 3, dim(make.metal)) +
        solid(make.guard, make.trim, 4) +
        solid(box(42, 65, 12, 20), make.cloth, 4) +
        solid(disc(48, 89, 8), make.trim, 4),
    ),
  // The dark area comes first and shows through the gap that the shell leaves below y 62. The
  // crest also precedes the shell, which hides its lower edge.
  helmet: (make: Make) =>
    tint('M28 50H68V86H28Z', INK) +
    make.crest(make) +
    solid('M18 48C18 26 32 18 48 18S78 26 78 48V78L62 92L58 62Q48 66 38 62L34 92L18 78Z', make.metal) +
    solid(make.brow, make.trim, 4) +
    solid('M44 44H52L51 74L48 78L45 74Z', make.trim, 3, 3),
  armour: (make: Make) =>
    solid('M24 62H72L78 90H18Z', make.cloth) +
    line('M34 66L31 88M48 66V88M62 66L65 88', 3) +
    solid('M30 10Q48 26 66 10L76 16L74 66Q48 74 22 66L20 16Z', make.metal) +
    line(make.plates, 2.5) +
    withMirrorImage(solid('M30 10C14 8 4 20 6 38L22 42Q24 24 34 16Z', make.trim)) +
    brooch(48, 40, make),
  belt: (make: Make) =>
    solid('M2 32Q48 50 94 32V62Q48 82 2 62Z', make.cloth) +
    line('M8 41Q48 57 88 41M8 58Q48 75 88 58', 3, make.trim) +
    solid(make.buckle, make.trim) +
    sign(make.sign, 48, 54, 1, dim(make.cloth)),
  // The second copy stands 20 to the right and 10 lower, and is painted last so that it appears in
  // front.
  boots: (make: Make) => at(-12, -6, 1, boot(make)) + at(8, 4, 1, boot(make)),
  // The fingers come before the palm, whose box from y 34 hides their lower ends. All have the
  // same length, so their different tops make the hand look natural: one starting at y 6 ends at
  // 42, still behind the palm.
  gloves: (make: Make) =>
    turn(
      12,
      solid('M18 40q-10 4-4 12L30 72L38 58Z', make.metal) +
        finger(28, 12, make) +
        finger(38, 6, make) +
        finger(48, 8, make) +
        finger(58, 15, make) +
        solid(box(28, 34, 41, 32, 7), make.metal) +
        solid('M26 62H70L78 92H18Z', make.cloth) +
        solid('M25 62H71L73 71H23Z', make.trim, 3) +
        sign(make.sign, 48, 49, 0.75, make.trim),
    ),
  // The band is the outline of a disc drawn as a thick rod, which leaves its middle open.
  ring: (make: Make) =>
    rod(disc(48, 62, 24), make.metal, 9) +
    solid(star(48, 27, 26, make.facets, 0.8), make.trim) +
    cutGem(circlePoints(48, 27, 17, make.facets), make.stone),
  amulet: (make: Make) =>
    rod('M12 6C16 38 34 46 48 46C62 46 80 38 84 6', make.trim, 4) +
    solid(make.pendant, make.trim) +
    cutGem(circlePoints(48, 66, 13, make.facets), make.stone),
  cloak: (make: Make) =>
    solid(
      'M34 12Q48 22 62 12C72 32 88 58 90 82Q80 92 68 84Q58 94 48 85Q38 94 28 84Q16 92 6 82C8 58 24 32 34 12Z',
      make.cloth,
    ) +
    line('M36 34L28 82M60 34L68 82M48 40V84', 3) +
    solid(make.collar, make.trim, 5) +
    brooch(48, 28, make),
};
/**
 * The set is looked up when a piece is drawn, with legion if no word follows. An unknown name
 * gives undefined, and the drawing then throws when it reads a colour.
 */
export const equipment = Object.fromEntries(
  Object.entries(drawingByPlace).map(([place, draw]) => [place, (make = 'legion') => draw(MAKES[make])]),
);
