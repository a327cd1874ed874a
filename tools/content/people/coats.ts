/*
 * Draws clothing for the upper body as strings of SVG, painted in the order in which they are
 * joined. A coat begins with `cape` and the narrow `trunk`, or with `trunk` or `wide` alone, and
 * then gets its pattern and shoulders. A `collar`, where there is one, comes last to cover the
 * edges at the neck. `both` turns x into 400 - x, so its argument draws just the left half;
 * slanting sashes stay outside of it.
 */
import { GOLD, INK, SILK, times } from '../draw/ink';
import { fluff, line, part, type Part, tint } from './parts';

/** A drawing of the left side of the body, together with its mirror image. */
const both = (half: string) => half + `<g transform="translate(400 0) scale(-1 1)">${half}</g>`,
  trunk = 'M98 490 C102 384 130 330 152 302 Q200 342 248 302 C270 330 298 384 302 490Z',
  wide = 'M14 490 C24 366 92 308 150 290 Q200 332 250 290 C308 308 376 366 386 490Z';
/**
 * In the middle the collar reaches from y = 325 to 353, so it hides the top of a seam that starts
 * at 336 or 340.
 */
const collar = (colour: string) => part('M144 298 Q200 352 256 298 L264 322 Q200 384 136 322Z', colour),
  cape: Part = (colours) => part('M2 490 C10 380 40 318 120 298 L280 298 C360 318 390 380 398 490Z', colours.team);
/**
 * Each row is nine relative arcs of 20, so it is 180 wide. Odd rows move right by half an arc: row
 * 0 starts at x = 108, row 1 at 108 - 1.5 + 10 = 116.5.
 */
const scales = (colour: string, rows = 6) =>
  times(rows, (row) =>
    line(`M${108 - row * 1.5 + (row % 2) * 10} ${346 + row * 22} ${'q10 18 20 0 '.repeat(9)}`, colour, 2.5),
  );
/** Coats for a body of 400 x 480, with the neck at 200,300. */
export const coats: Record<string, Part> = {
  plate: (colours) =>
    cape(colours) +
    part(trunk, colours.metal) +
    line('M200 336 V490', INK, 3) +
    both(
      part('M34 452 C20 352 78 300 150 292 C150 348 110 402 34 452Z', colours.metal) +
        tint('M52 400 C60 350 90 318 130 306 C100 330 76 362 70 404Z', 0.5, '#fff') +
        line('M42 420 C66 366 108 336 148 328', INK, 3),
    ) +
    collar(colours.trim),
  scale: (colours) =>
    cape(colours) +
    part(trunk, colours.metal) +
    scales(INK) +
    both(
      part('M40 456 C30 360 84 306 152 296 L150 350 C128 392 86 430 40 456Z', colours.team) +
        line('M52 436 C86 412 120 380 140 346', colours.trim, 5),
    ) +
    collar(colours.trim),
  // The two lists belong together: a row of n arcs, each 16 wide, must start at 200 - 8n to be
  // centred. Row 0 has 14 arcs and runs from 88 to 312.
  mail: (colours) =>
    part(wide, colours.metal) +
    times(6, (row) =>
      line(
        `M${[88, 72, 56, 56, 40, 40][row]} ${338 + row * 17} ${'q8 12 16 0 '.repeat([14, 16, 18, 18, 20, 20][row])}`,
        INK,
        1.8,
      ),
    ) +
    part('M130 308 Q200 372 270 308 L290 490 H110Z', colours.team) +
    part('M200 346 L226 372 L200 398 L174 372Z', colours.trim),
  leather: (colours) =>
    cape(colours) +
    part(trunk, '#9a6a42') +
    line('M124 330 L290 470', INK, 18) +
    line('M124 330 L290 470', colours.trim, 10) +
    both(
      part('M46 460 C40 370 92 312 152 298 L148 356 C120 400 84 436 46 460Z', '#7a5233') +
        line('M60 430 C74 390 106 360 146 346', INK, 3),
    ) +
    collar('#c9b28a'),
  // The points of the fur are not symmetrical, so they are listed for both sides. The clasp
  // follows the fur in order to lie on top of it.
  fur: (colours) =>
    cape(colours) +
    part(trunk, '#7a5233') +
    line('M146 350 L256 480 M254 350 L144 480', INK, 15) +
    line('M146 350 L256 480 M254 350 L144 480', colours.trim, 8) +
    fluff(
      24,
      colours.fur,
      [52, 390],
      [80, 360],
      [112, 336],
      [146, 322],
      [180, 332],
      [210, 338],
      [240, 330],
      [274, 328],
      [306, 342],
      [334, 368],
      [354, 398],
      [40, 422],
      [364, 430],
    ) +
    `<circle cx="200" cy="352" r="17" fill="${GOLD}"/><circle cx="200" cy="352" r="7" fill="${colours.team}"/>`,
  // The bands are 23 apart and the strokes between them 20 long: in row 0 they run from y = 360 to
  // 380, between the bands at 358 and 381.
  lamellar: (colours) =>
    part(trunk, colours.team) +
    times(
      6,
      (row) =>
        line(`M${112 - row} ${358 + row * 23} H${288 + row}`, colours.trim, 5) +
        line(
          times(8, (i) => `M${120 + i * 23 + (row % 2) * 9} ${360 + row * 23} v20 `),
          INK,
          2,
        ),
    ) +
    both(
      part('M20 470 C12 380 60 312 150 294 L148 340 L112 470Z', colours.team) +
        times(5, (row) =>
          line(`M${50 - row * 6} ${350 + row * 26} L${140 - row * 6} ${352 + row * 27}`, colours.trim, 6),
        ),
    ) +
    collar(SILK),
  cuirass: (colours) =>
    cape(colours) +
    part(trunk, colours.metal) +
    line('M130 400 Q165 424 198 398 Q232 424 270 400 M200 396 V490', INK, 3) +
    both(times(4, (i) => part(`M${36 + i * 26} ${418 - i * 30} l32 -34 l18 46 l-30 44Z`, colours.trim))) +
    part('M132 318 L160 298 L300 440 L296 478Z', colours.team),
  robe: (colours) =>
    part(wide, colours.team) +
    part('M150 294 L186 490 H214 L250 294 Q200 344 150 294Z', SILK) +
    line('M200 340 V490', INK, 3) +
    both(line('M60 400 C70 440 70 470 66 490', INK, 3)) +
    collar(colours.trim),
  silk: (colours) =>
    part(wide, colours.team) +
    part('M150 290 L242 430 L216 452 L126 306Z', colours.trim) +
    part('M250 290 L150 452 L178 474 L274 306Z', colours.trim) +
    both(line('M74 380 C88 420 88 460 82 490', INK, 3)),
  coat: (colours) =>
    part(wide, colours.team) +
    part('M136 262 L118 330 L196 420 L200 350Z M264 262 L282 330 L204 420 L200 350Z', colours.trim) +
    both(
      times(3, (i) => `<circle cx="172" cy="${430 + i * 24}" r="6" fill="${GOLD}"/>`) +
        part('M24 420 C40 350 74 322 104 310 L118 338 C80 360 60 400 52 440Z', GOLD),
    ),
  // The widest ring, with i = 2, comes first, since each narrower one overlaps its upper edge. The
  // small beads lie on the widest ring; their list of heights needs one entry for each of the
  // seven.
  beads: (colours) =>
    part(wide, colours.team) +
    (
      [
        [2, GOLD],
        [1, colours.trim],
        [0, GOLD],
      ] as const
    )
      .map(([i, k]) =>
        part(
          `M${146 - i * 22} ${296 + i * 5} Q200 ${352 + i * 52} ${254 + i * 22} ${296 + i * 5} L${262 + i * 22} ${316 + i * 6} Q200 ${396 + i * 52} ${138 - i * 22} ${316 + i * 6}Z`,
          k,
        ),
      )
      .join('') +
    times(
      7,
      (i) =>
        `<circle cx="${120 + i * 27}" cy="${[352, 378, 394, 400, 394, 378, 352][i]}" r="6" fill="#c8402f" stroke="none"/>`,
    ),
  sash: (colours) =>
    part(wide, SILK) +
    part('M70 330 L134 298 L330 490 H210Z', colours.team) +
    line('M84 334 L240 490', colours.trim, 6) +
    collar(colours.trim),
  monk: (colours) =>
    part(wide, '#d98a3a') +
    part('M60 340 L140 298 L320 490 H130Z', colours.team) +
    times(
      9,
      (i) =>
        `<circle cx="${118 + i * 20.5}" cy="${[330, 358, 378, 392, 396, 392, 378, 358, 330][i]}" r="12" fill="#6b3f24"/>`,
    ),
};
