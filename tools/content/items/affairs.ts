/*
 * Builds the icons as SVG text from a few basic shapes. Helpers such as `disc` and `box` give only
 * the text of a path; `solid`, `tint`, `line` and `rod` turn paths into painted shapes, which each
 * icon joins from back to front. Most coordinates lie between 0 and 96 with the middle at 48, and
 * symmetrical parts are given for one side and mirrored. Many icons take a colour for their most
 * striking part and have a default for it. The small functions before `affairs` draw parts that
 * several icons share.
 */
import {
  withMirrorImage,
  box,
  cutGem,
  dim,
  disc,
  glow,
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

/**
 * An upright sword around the middle line at 48. The guard starts at 62 and covers the foot of the
 * blade at 66. `colour` paints only the grip.
 */
const blade = (colour: string): string =>
  solid('M41 66V12L48-2L55 12V66Z', lit(M.silver, 0.3), 5) +
  line('M48 14V58', 2.5, dim(M.silver)) +
  solid(box(28, 62, 40, 10, 4), M.gold, 4) +
  solid(box(42, 72, 12, 16, 3), colour, 4) +
  solid(disc(48, 91, 7), M.gold, 3);
/**
 * The coloured block is painted last and hides the place where the head, which starts at 52, meets
 * the shaft.
 */
const axe = (colour: string): string =>
  rod('M48 6V96', M.wood, 7) +
  solid('M52 8C70-4 88 8 92 26C88 42 72 46 52 36Z', M.silver, 6) +
  solid(box(40, 8, 16, 28, 3), colour, 4);
/**
 * Tilts one upright weapon and adds its mirror image, so a single drawing serves for both arms.
 */
const crossed = (arm: string): string => withMirrorImage(turn(42, arm));
/** The outline of a wall with three battlements, from `x` on. */
const keep = (x: number, width: number, top: number, foot: number): string => {
  // Of the five equal steps, the odd ones are teeth at `top` and the even ones gaps 9 lower. For
  // `x` 22, `width` 52 and `top` 22, the path goes up to 22, right to 32.4, down to 31, right to
  // 42.8, and so on to 74. An even number of steps would end in a gap.
  const teeth = [1, 2, 3, 4, 5].map((i) => `V${i % 2 ? top : top + 9}H${x + (i * width) / 5}`);
  // The last tooth ends at the right edge, so the path only has to go down to `foot`, and Z closes
  // it along the ground.
  return `M${x} ${foot}${teeth.join('')}V${foot}Z`;
};
/**
 * `x` and `y` give the foot of the pole; the flag flies to the right, up to 22 away.
 */
const pennant = (x: number, y: number, colour: string): string =>
  rod(`M${x} ${y}V${y - 20}`, M.wood, 3) + solid(`M${x} ${y - 22}L${x + 22} ${y - 15}L${x} ${y - 8}Z`, colour, 3, 3);
/**
 * `x` and `y` give the middle of the head. The shoulders come first and the hair last, so that
 * each covers the edge of the part before it.
 */
const bust = (x: number, y: number, colour: string): string =>
  solid(`M${x - 22} ${y + 46}C${x - 22} ${y + 14} ${x + 22} ${y + 14} ${x + 22} ${y + 46}Z`, colour, 5) +
  solid(disc(x, y, 15), '#e8b88c', 5) +
  solid(
    `M${x - 16} ${y}C${x - 18} ${y - 24} ${x + 18} ${y - 24} ${x + 16} ${y}Q${x} ${y - 9} ${x - 16} ${y}Z`,
    M.gold,
    4,
    3.5,
  );

/**
 * Icons for the features of the game, such as wars and feasts. The game shows them at 40 pixels, so they have few
 * shapes and strong colours.
 */
export const affairs = {
  // Icons for war
  swords: (colour = M.red) => crossed(blade(colour)),
  axes: (colour = M.red) => crossed(axe(colour)),
  // Has no defaults: the caller chooses the field's colour and the name of a sign, as `trophy`
  // does with 'star'.
  shield: (colour: string, emblem: string) =>
    solid('M8 12Q48-2 88 12V44C88 70 68 86 48 95C28 86 8 70 8 44Z', M.gold) +
    solid('M19 21Q48 11 77 21V44C77 62 62 75 48 82C34 75 19 62 19 44Z', colour, 6, 3) +
    sign(emblem, 48, 46, 1.7, '#fff6dc'),
  // The rings are full discs, each painted over the middle of a larger one, so they must stay in
  // order of size.
  target: () =>
    solid(disc(46, 50, 44), M.paper, 8) +
    solid(disc(46, 50, 31), M.red, 0, 3) +
    solid(disc(46, 50, 18), M.paper, 0, 3) +
    tint(disc(46, 50, 7), M.red) +
    rod('M48 48L84 12', M.wood, 5) +
    solid('M74 20L78 2L94 0L96 16L80 22Z', M.blue, 3, 3),
  // Without a colour there is no crown: the last term is then an empty string. Its brackets are
  // needed, because && binds more weakly than + and would otherwise drop the skull from the
  // result.
  skull: (colour = '') =>
    solid('M12 46C12 18 28 10 48 10S84 18 84 46C84 60 78 66 70 70V88H26V70C18 66 12 60 12 46Z', M.bone, 8) +
    withMirrorImage(tint(disc(33, 48, 10, 11), INK)) +
    tint('M48 56L54 68H42Z', INK) +
    line('M40 76V88M48 76V88M56 76V88', 3) +
    (colour && solid('M22 24L16-2L34 10L48-4L62 10L80-2L74 24Z', colour, 4)),
  flame: () =>
    solid(
      'M50 2C58 22 84 34 84 62C84 82 68 94 48 94S12 82 12 62C12 46 22 40 26 24C34 30 38 34 38 42C48 32 50 18 50 2Z',
      '#f0702a',
      8,
    ) + solid('M50 40C54 52 66 56 66 70C66 82 58 88 48 88S30 82 30 70C30 60 40 56 50 40Z', '#ffd75a', 0, 3),
  // Icons for places
  tower: (colour = M.red) =>
    pennant(48, 24, colour) +
    solid(keep(22, 52, 22, 46), lit(M.stone, 0.2), 6) +
    solid('M28 46H68L72 92H24Z', M.stone, 8) +
    tint('M40 92V76Q48 66 56 76V92ZM44 52H52V64H44Z', INK),
  // The wall from 28 to 68 is painted before the towers, which overlap it by 6 on both sides and
  // hide its ends.
  castle: (colour = M.blue) =>
    pennant(16, 30, colour) +
    pennant(70, 30, colour) +
    solid(keep(28, 40, 44, 90), M.stone, 5) +
    solid(keep(4, 30, 28, 90), lit(M.stone, 0.25), 6) +
    solid(keep(62, 30, 28, 90), lit(M.stone, 0.25), 6) +
    tint('M38 90V74Q48 60 58 74V90Z', INK),
  temple: () =>
    [14, 36, 58].map((x) => solid(box(x, 38, 14, 40, 2), M.bone, 5, 3.5)).join('') +
    solid(box(72, 38, 12, 40, 2), M.bone, 5, 3.5) +
    solid('M2 38L48 6L94 38Z', M.red, 7) +
    solid(disc(48, 27, 7), M.gold, 3, 3) +
    solid(box(4, 76, 88, 14, 3), M.stone, 5),
  // The arch is repeated without its closing Z, so that its rim gets a line but the ground does
  // not.
  gate: () =>
    solid('M6 92V44C6-6 90-6 90 44V92Z', M.stone, 8) +
    tint('M24 92V48C24 20 72 20 72 48V92Z', '#251d2e') +
    line('M24 92V48C24 20 72 20 72 48V92', 4) +
    line('M36 32V78M48 27V78M60 32V78M26 48H70M26 64H70', 5, M.gold),
  hills: () =>
    solid('M4 80L38 14L58 46L68 34L94 80Z', '#8b8f9c', 8) +
    solid('M27 36L38 14L50 34L42 42L36 34Z', '#fff', 3, 3) +
    solid('M0 92C8 62 36 62 48 78C60 62 88 66 96 92Z', M.green, 7),
  // Each stripe of the awning is 18 wide at the top and 22 at the bottom, and shares its edges
  // with its neighbours: the second runs from 30 to 48 above and from 26 to 48 below. The counter
  // is painted after the goods and hides their lower parts.
  stall: () =>
    solid(box(14, 40, 68, 48, 3), M.wood, 7) +
    tint(box(22, 48, 52, 20, 2), '#3a2433') +
    [30, 48, 66].map((x, i) => solid(disc(x, 64, 8), [M.orange, M.green, M.red][i], 3, 3)).join('') +
    solid(box(8, 68, 80, 10, 3), lit(M.wood, 0.3), 3, 3.5) +
    [0, 1, 2, 3]
      .map((i) =>
        solid(
          `M${4 + 22 * i} 40L${12 + 18 * i} 8H${30 + 18 * i}L${26 + 22 * i} 40Q${15 + 22 * i} 54 ${4 + 22 * i} 40Z`,
          i % 2 ? M.paper : M.red,
          4,
          3.5,
        ),
      )
      .join(''),
  // Icons for people
  friends: () => bust(22, 32, M.green) + bust(74, 32, M.red) + bust(48, 44, M.blue),
  throne: () =>
    solid('M22 70V16Q48-8 74 16V70Z', M.gold, 6) +
    solid('M32 64V24Q48 8 64 24V64Z', M.red, 5, 3) +
    solid(box(14, 56, 68, 18, 5), M.red, 5) +
    withMirrorImage(solid(box(10, 46, 14, 46, 4), M.gold, 4)) +
    cutGem(circlePoints(48, 10, 9, 6), M.blue),
  table: () =>
    withMirrorImage(rod('M28 56L18 90', M.bark, 7)) +
    solid(disc(48, 46, 46, 25), M.wood, 8) +
    line(disc(48, 44, 34, 17), 3, M.gold) +
    solid('M30 42L50 34L66 44L46 54Z', M.paper, 4, 3) +
    line('M40 44L48 41M46 49L58 43', 2.5, M.red),
  // Icons for honours
  star: (colour = M.gold) =>
    solid(star(48, 53, 50, 5, 0.52), colour, 9) + tint(star(44, 48, 20, 5, 0.52), '#fff', 0.35),
  diadem: (colour = M.red) =>
    solid('M10 74L2 24L27 44L48 8L69 44L94 24L86 74Z', M.gold, 8) +
    [
      [4, 22],
      [48, 9],
      [92, 22],
    ]
      .map(([x, y]) => solid(disc(x, y, 7), colour, 3, 3))
      .join('') +
    solid(box(9, 70, 78, 17, 4), colour, 5) +
    cutGem(circlePoints(48, 56, 11, 6), M.blue),
  trophy: (colour = M.gold) =>
    withMirrorImage(rod('M24 20C2 18 2 50 32 52', colour, 6)) +
    solid('M20 8H76C76 42 66 58 48 58S20 42 20 8Z', colour, 9) +
    solid('M42 56H54L58 76H38Z', colour, 4) +
    solid(box(24, 74, 48, 16, 3), M.bark, 5) +
    sign('star', 48, 30, 1.1, '#fff6dc'),
  // All steps stand on 92 and differ only in their tops. The gold one comes last and overlaps both
  // others by 4.
  podium: () =>
    solid(box(4, 62, 32, 30, 2), M.silver, 5) +
    solid(box(60, 70, 32, 22, 2), M.bronze, 5) +
    solid(box(32, 44, 32, 48, 2), M.gold, 6) +
    solid(star(48, 22, 21, 5, 0.5), M.red, 5),
  // Icons for trade and dates
  gavel: () =>
    turn(
      -38,
      rod('M48 40V100', M.wood, 8) +
        solid(box(16, 8, 64, 34, 4), M.wood, 8) +
        withMirrorImage(solid(box(12, 5, 14, 40, 3), M.gold, 4)),
      48,
      40,
    ) + solid(box(2, 78, 50, 14, 4), M.red, 5),
  // One day is marked by the sum of its coordinates: only 42 and 68 make 110. If the rows or
  // columns move, this number must change too.
  calendar: (colour = M.red) =>
    solid(box(8, 14, 80, 78, 6), M.paper, 7) +
    solid(box(8, 14, 80, 26, 6), colour, 5) +
    withMirrorImage(rod('M28 6V22', M.iron, 6)) +
    [52, 68]
      .map((y) => [20, 42, 64].map((x) => tint(box(x, y, 13, 10, 2), y + x === 110 ? colour : '#b49a68')).join(''))
      .join(''),
  // The pale line runs beyond the end of the feather, down to 76, and so forms the tip of the pen.
  quill: () =>
    solid('M12 22H70V90H4Q14 86 12 74Z', M.paper, 7) +
    line('M24 40H54M24 54H48M24 68H54', 4, '#a58a5c') +
    solid('M92 0C60 4 46 30 42 58L50 60C78 54 94 32 92 0Z', M.blue, 6) +
    line('M84 12L36 76', 3.5, '#fff6dc'),
  // Icons for luck and feasts
  clover: () =>
    rod('M50 54Q50 80 66 92', M.green, 5) +
    [45, 135, 225, 315]
      .map((a) =>
        turn(a, solid('M48 46C24 42 18 18 32 8C40 2 48 8 48 14C48 8 56 2 64 8C78 18 72 42 48 46Z', M.green, 5), 48, 46),
      )
      .join(''),
  popper: () =>
    solid('M4 92L28 34L62 68Z', M.purple, 7) +
    line('M20 54L42 76M14 70L26 82', 5, M.gold) +
    solid(star(76, 22, 15, 5, 0.5), M.gold, 3, 3) +
    solid(disc(48, 14, 7), M.red, 3, 3) +
    solid(disc(86, 56, 7), M.teal, 3, 3) +
    line('M44 36Q58 32 56 18M60 50Q74 48 88 38', 5, M.pink),
  // The spots are joined into one path and take a tone of `colour`, so they suit every egg.
  egg: (colour = M.teal) =>
    glow(48, 50, 48, colour) +
    solid('M48 4C70 4 84 40 84 60C84 82 68 94 48 94S12 82 12 60C12 40 26 4 48 4Z', colour, 9) +
    tint(disc(34, 40, 7) + disc(60, 56, 9) + disc(38, 72, 6) + disc(56, 24, 5), lit(colour, 0.55)),
  sun: () => solid(star(48, 48, 49, 12, 0.72), M.orange, 5) + solid(disc(48, 48, 27), M.gold, 6, 3),
  bubble: (colour = M.blue) =>
    solid('M8 12H88V66H50L28 90V66H8Z', colour, 7) + tint([26, 48, 70].map((x) => disc(x, 39, 6)).join(''), '#fff6dc'),
  // The gears are nearer to each other than their radii together, so the silver one, painted
  // later, covers some teeth of the gold one.
  gears: () =>
    solid(star(38, 40, 38, 9, 0.76), M.gold, 6) +
    solid(disc(38, 40, 12), '#2a2130', 0, 3) +
    solid(star(74, 74, 22, 8, 0.72), M.silver, 5) +
    tint(disc(74, 74, 6), INK),
  // Drawn lying flat and then tilted. All sections have their middle at height 47, and each
  // overlaps the one before it, so no gaps appear.
  spyglass: () =>
    turn(
      -38,
      solid(box(-6, 34, 34, 26, 4), M.bronze, 5) +
        solid(box(26, 30, 34, 34, 4), M.red, 6) +
        solid(box(58, 25, 38, 44, 5), M.gold, 7) +
        solid(box(88, 22, 12, 50, 4), M.bronze, 4),
    ),
  // Each field is a triangle of two neighbouring points and the hub; the remainder by 8 joins the
  // last point to the first. The start at -112.5 is half a field away from -90, so that a whole
  // field, not a border, lies under the pointer.
  wheel: () =>
    solid(disc(48, 48, 46), M.gold, 6) +
    circlePoints(48, 48, 37, 8, 0, -112.5)
      .map((p, i, all) =>
        solid(poly([p, all[(i + 1) % 8], [48, 48]]), [M.red, M.paper, M.blue, M.paper][i % 4], 0, 2.5),
      )
      .join('') +
    solid(disc(48, 48, 11), M.gold, 4, 3) +
    solid('M38-2H58L48 20Z', M.red, 4, 3),
};
