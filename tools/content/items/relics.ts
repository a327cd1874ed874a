/*
 * Draws gems, souls, spirits, war relics and materials. Many drawings take a level and pass it to
 * the imported `grade` to get their colour, so their shape stays the same while the colour shows
 * the rank. Gems differ: their grade adds a setting around a stone whose colour depends on its
 * kind. Tables hold the cuts of the gems and the pictures of the spirits, and loads.ts calls some
 * of the materials as wares.
 */
import {
  at,
  withMirrorImage,
  box,
  cutGem,
  dim,
  disc,
  glow,
  grade,
  INK,
  line,
  lit,
  MATERIALS as M,
  mix,
  poly,
  rod,
  solid,
  type Spot,
  circlePoints,
  star,
  tint,
  turn,
} from './shapes';
import { seal, sign, SIGNS, ARMS } from './signs';

// Gems: the colour and the cut of each kind. The setting grows with the grade.
const GEMS: Record<string, [string | string[], Spot[]]> = {
  ruby: ['#dc2733', circlePoints(0, 0, 30, 6)],
  sapphire: [
    M.blue,
    [
      [0, -36],
      [20, -8],
      [22, 12],
      [10, 27],
      [-10, 27],
      [-22, 12],
      [-20, -8],
    ],
  ],
  emerald: [
    '#2fae6a',
    [
      [-14, -32],
      [14, -32],
      [24, -22],
      [24, 22],
      [14, 32],
      [-14, 32],
      [-24, 22],
      [-24, -22],
    ],
  ],
  topaz: [
    '#f5b52c',
    [
      [-20, -24],
      [20, -24],
      [33, -8],
      [0, 32],
      [-33, -8],
    ],
  ],
  amethyst: [
    M.purple,
    [
      [0, -36],
      [17, -16],
      [17, 16],
      [0, 36],
      [-17, 16],
      [-17, -16],
    ],
  ],
  opal: [['#c4ecec', '#f6bfd6', '#bfe8b8', '#f8dca0'], circlePoints(0, 0, 30, 12)],
};
/**
 * Each entry draws a whole beast on the full field. `spirit` looks them up by name, and beastWords
 * in icons.ts falls back to "spirit dragon", so the dragon's key must stay.
 */
const SPIRITS: Record<string, () => string> = {
  // Spikes, horn and beard come before the head, which covers their roots. Eye and teeth follow
  // it, or they would be hidden.
  dragon: () =>
    glow(48, 48, 47, '#5fc7ff') +
    solid('M74 22L94 24L86 38L97 50L87 58L95 72L84 76L88 90L70 92Z', M.gold, 4) +
    solid('M50 26C52 6 72-2 92 4C80 10 76 20 72 32Z', M.bone, 4) +
    solid('M34 74L26 92L48 78Z', M.gold, 4) +
    solid(
      'M4 46L12 32Q26 36 36 28Q46 16 62 20Q86 28 87 58Q87 80 76 94H42Q54 84 50 74L34 80L12 74L20 66L42 60L12 57Q4 54 4 46Z',
      '#3f8fd8',
      8,
    ) +
    tint('M38 38L56 30L52 42Z', '#fff2a0') +
    tint(disc(13, 44, 3), INK) +
    tint('M18 57L22 65L26 58ZM30 59L33 65L37 60Z', '#fff') +
    line('M62 44Q72 60 66 80', 3),
  phoenix: () =>
    glow(48, 48, 47, '#ffb45e') +
    solid(
      'M62 8C90 14 96 44 80 66C76 84 60 94 44 92C52 84 52 76 46 70C30 66 24 52 30 38C36 20 46 10 62 8Z',
      M.orange,
      8,
    ) +
    solid('M70 20C92 26 98 54 80 74C82 58 78 46 66 38Z', M.red, 5) +
    solid('M30 40L4 48L28 56Z', M.gold, 4) +
    solid('M52 12C46 2 54-4 62 0C58 4 60 8 64 10Z', M.red, 3, 3) +
    tint(disc(44, 36, 4), INK) +
    line('M46 56Q58 62 70 54M44 70Q58 76 72 66', 3),
  // Legs and neck go under the shell, which hides where they begin. One eye is enough, as the
  // mirror image supplies the other.
  tortoise: () =>
    glow(48, 48, 47, '#8fd98a') +
    withMirrorImage(solid('M28 66L8 78L16 88L38 80ZM28 40L10 24L6 36L22 54Z', M.green, 4)) +
    solid('M36 30Q32 2 48 2T60 30Z', M.green, 4) +
    withMirrorImage(tint(disc(43, 12, 2.5), INK)) +
    solid(disc(48, 54, 32), '#a08a52', 8) +
    line('M48 40L60 47V61L48 68L36 61V47ZM48 40V24M60 47L74 40M60 61L74 68M48 68V84M36 61L22 68M36 47L22 40', 3),
};
/**
 * Kept apart from its method because `hide` draws it twice at different sizes.
 */
const HIDE =
  'M36 8Q48 18 60 8L68 22Q82 24 90 12Q97 28 79 40Q75 52 81 64Q97 72 90 88Q76 90 68 78Q56 78 48 93Q40 78 28 78Q20 90 6 88Q-1 72 15 64Q21 52 17 40Q-1 28 6 12Q14 24 28 22Z';
export const relics = {
  // Icons of stones and souls
  gem: (kind: string, grade = 1) => {
    // The cuts are stored around (0, 0), so growing them does not shift the stone; the centre (48,
    // 48) is added afterwards. With factor 1.28 the sapphire's point (20, -8) becomes (73.6,
    // 37.76). As in the chest, the parameter `grade` hides the imported function.
    const [colours, points] = GEMS[kind],
      grown = (factor: number): Spot[] => points.map(([x, y]) => [48 + x * factor, 48 + y * factor]);
    // Up to grade 3 the stone stands alone at 1.16 times its cut. From 4 it shrinks to 0.94 to
    // leave a rim of the setting at 1.28, silver up to 6 and gold from 7. From 9 a gold star lies
    // behind everything. So "gem ruby 5" is a smaller ruby in silver.
    return (
      (grade > 8 ? solid(star(48, 48, 48, 12, 0.74), M.gold) : '') +
      (grade > 3 ? solid(poly(grown(1.28)), grade > 6 ? M.gold : M.silver) : '') +
      cutGem(grown(grade > 3 ? 0.94 : 1.16), colours)
    );
  },
  // The emblem is drawn twice: first as thick lines in the colour of the level, then filled with a
  // pale tint. The part of the lines outside the shape remains as a coloured edge.
  talent: (level: number, emblem = 'sword') =>
    solid('M30 8L64 4L84 34L78 78L48 92L16 80L12 38Z', '#6d7482', 9) +
    line('M30 8L36 22L12 38M36 22L64 4', 2.5) +
    tint(disc(49, 53, 25), grade(level), 0.35) +
    at(49, 53, 1.25, line(SIGNS[emblem], 6, grade(level)) + tint(SIGNS[emblem], '#fff8e0')),
  soul: (level: number) =>
    solid(
      'M44 2C62 14 86 36 86 62C86 82 68 94 48 94S10 82 10 62C10 46 18 38 20 20C30 24 35 31 37 38C47 28 49 16 44 2Z',
      grade(level),
      8,
    ) +
    solid('M28 58C28 44 36 38 48 38S68 44 68 58V76L56 86L53 68H43L40 86L28 76Z', '#fff4d6', 4, 3) +
    tint('M34 57L45 60V66L35 64ZM62 57L51 60V66L61 64Z', INK),
  // The troop type is used directly as an index, so it counts from 0 here, unlike in `lesson` of
  // loads.ts. The two splinters share the main piece's colour so that they read as broken from it.
  fragment: (arm: number, level: number) =>
    solid('M8 14L46 3L70 10L60 26L76 42L60 56L68 72L46 93C22 80 8 64 8 42Z', grade(level), 7) +
    sign(ARMS[arm], 37, 45, 1.45, M.paper) +
    solid('M78 10L92 16L88 34L74 26Z', grade(level), 4, 3.5) +
    solid('M84 50L92 48L86 70L76 64Z', grade(level), 4, 3.5),
  // The factor 0.94 makes the field about 90 wide, and the shift of 3 keeps it centred. An unknown
  // beast throws, because there is no function to call.
  spirit: (beast: string) => at(3, 3, 0.94, SPIRITS[beast]()),
  // Icons of war equipment and relics
  standard: (level: number, arm = 0) =>
    rod('M20 6V92', M.wood, 5) +
    solid('M22 12H86L74 34L86 56H22Z', grade(level), 7) +
    sign(ARMS[arm], 48, 34, 1.15, M.paper) +
    solid(disc(20, 8, 6), M.gold, 3),
  // The pole is painted first, so the cloth hides it down to the middle tip at y 78.
  banner: (colour: string, emblem: string) =>
    rod('M48 4V92', M.wood, 5) +
    rod('M16 14H80', M.gold, 4) +
    solid('M20 16H76V72L62 62L48 78L34 62L20 72Z', colour, 7) +
    sign(emblem, 48, 42, 1.3, M.gold),
  // The skin is centred on the body's upper edge at y 34 and covers it. The sticks lie over the
  // skin, and their red heads are added last to cover the ends.
  drum: (colour: string) =>
    solid('M10 34V66C10 96 86 96 86 66V34Z', colour, 9) +
    line('M12 48L24 82L36 54L48 88L60 54L72 82L84 48', 3.5, M.paper) +
    solid(disc(48, 34, 38, 17), M.bone, 4) +
    rod('M30 34L8 8M62 32L86 6', M.wood, 4) +
    solid(disc(31, 34, 6), M.red, 3) +
    solid(disc(62, 32, 6), M.red, 3),
  // One arrow is drawn around x 48, so subtracting 48 turns the listed places into shifts of -22,
  // 22 and 0. The middle arrow is last and 10 higher, which puts it in front. The bundle is turned
  // as a whole and then reduced to 0.84.
  arrows: (colour = M.red) =>
    at(
      8,
      7,
      0.84,
      turn(
        42,
        [
          [26, 6],
          [70, 6],
          [48, -4],
        ]
          .map(([x, y]) =>
            at(
              x - 48,
              y,
              1,
              rod('M48 16V80', M.wood, 4) +
                solid('M48-2L59 22L48 17L37 22Z', M.silver, 4) +
                solid('M48 66L58 74V94L48 86L38 94V74Z', colour, 4, 3.5),
            ),
          )
          .join(''),
      ),
    ),
  horn: () =>
    solid('M6 24C10 64 44 88 80 70L90 40L74 34C60 56 36 50 22 16Z', M.bone, 7) +
    solid('M70 30L94 38L84 76L66 72Z', M.gold, 5) +
    solid('M34 46L26 66L38 74L46 54Z', M.gold, 4) +
    solid(disc(13, 19, 8), M.gold, 3),
  // The handle starts at y 66, behind the frame, so no gap shows between them.
  mirror: () =>
    rod('M48 66V90', M.gold, 8) +
    solid(star(48, 38, 37, 14, 0.9), M.gold) +
    solid(disc(48, 38, 25), '#8fd0ee', 6, 3) +
    tint('M34 42L52 20L58 22L38 50Z', '#fff', 0.8),
  // The ball covers the top of its stand, and the claws come after the ball so that they seem to
  // grip it.
  orb: (colour: string) =>
    glow(48, 38, 42, colour) +
    solid('M26 62H70L80 90H16Z', M.gold) +
    solid(disc(48, 40, 29), colour, 9) +
    tint(disc(38, 30, 7, 5), '#fff', 0.85) +
    withMirrorImage(solid('M20 42Q22 66 44 68L40 76Q14 74 12 46Z', M.gold, 3, 3)),
  // Horns and crest are painted before the mask, which hides their lower ends. The dark eye shapes
  // follow it and look like holes.
  skin: (colour: string) =>
    withMirrorImage(solid('M44 34C26 30 18 16 24 2C38 6 48 18 50 34Z', colour, 5)) +
    solid('M40 30L48 0L56 30Z', M.gold, 4) +
    solid('M6 34Q48 20 90 34C92 62 74 78 60 72L48 62L36 72C22 78 4 62 6 34Z', M.gold) +
    withMirrorImage(solid('M18 46Q32 38 42 52Q28 62 18 46Z', '#2a2130', 0, 3)) +
    solid(poly(circlePoints(48, 38, 7, 4)), colour, 3, 2.5),
  // Icons of materials. Their colour shows the grade.
  ingot: (level: number) =>
    [
      [6, 86],
      [50, 86],
      [28, 58],
    ]
      .map(
        ([x, y]) =>
          solid(`M${x} ${y}L${x + 8} ${y - 26}H${x + 32}L${x + 40} ${y}Z`, mix(grade(level), M.silver, 0.2), 6) +
          line(`M${x + 14} ${y - 16}H${x + 26}`, 3, '#fff8e0'),
      )
      .join(''),
  // The inner copy is reduced to 0.69 and moved by 15, which keeps the middle in place: 48 * 0.69
  // + 15 is about 48. Only the seal shows the level; the leather keeps its colour.
  hide: (level: number) =>
    solid(HIDE, M.leather, 7) + at(15, 15, 0.69, tint(HIDE, lit(M.leather, 0.3))) + seal(48, 50, 16, grade(level)),
  scale: (level: number) => {
    // The line is a lighter shade of the same colour, so it works as a ridge for every level.
    const one =
      solid('M48 4C74 12 76 46 48 64C20 46 22 12 48 4Z', grade(level), 8) + line('M48 18V48', 3, lit(grade(level)));
    // The same string is used three times. The two lower copies, 20 to each side and 26 down, come
    // later and overlap the upper one.
    return one + at(-20, 26, 1, one) + at(20, 26, 1, one);
  },
  // The index makes the crystals differ: their radii are 12, 11 and 10, and the last argument is
  // 0, 40 and 80, so the three do not look like copies.
  ore: (colour: string) =>
    solid('M8 66L22 36L46 18L72 28L90 62L80 86H20Z', '#6b6672', 9) +
    line('M22 36L44 46L46 18M44 46L38 84M44 46L90 62', 2.5) +
    [
      [30, 62],
      [60, 38],
      [62, 72],
    ]
      .map(([x, y], i) => cutGem(circlePoints(x, y, 12 - i, 5, 0, i * 40), colour))
      .join(''),
  // The roll comes after the hanging cloth and covers its upper edge, so the cloth seems to unwind
  // from it.
  silk: (colour: string) =>
    solid('M26 36H88V82Q80 92 72 82Q64 92 56 82Q48 92 40 82Q33 90 26 82Z', colour, 8) +
    line('M42 50V78M57 50V78M72 50V78', 3, dim(colour)) +
    line('M29 70H85', 4, M.gold) +
    solid(box(8, 12, 80, 36, 16), colour, 9) +
    solid(disc(22, 30, 12, 17), lit(colour, 0.5), 4) +
    line('M22 22Q30 30 22 38Q16 34 20 29', 3),
  // The bone is turned first and mirrored afterwards, which makes the pair cross. Mirroring the
  // upright bone would only lay it on itself.
  bone: () =>
    withMirrorImage(
      turn(
        45,
        solid(
          'M40 24C26 24 26 4 40 8L48 12L56 8C70 4 70 24 56 24V72C70 72 70 92 56 88L48 84L40 88C26 92 26 72 40 72Z',
          M.bone,
          5,
        ),
      ),
    ),
};
