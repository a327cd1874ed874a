/*
 * Turns small drawing functions into the ground, crops, hedges, animals and people of the farmland
 * pictures. Each entry of `FARMLAND` builds its parts only when it is called, mostly by laying a
 * `strip` as ground and putting crops, hedges and figures on it. Uneven spots come from `chance`,
 * fed with indices and positions, so the helpers here share no state. `countryPictures.ts` paints
 * the entries, and `countryside.ts` picks them by name and order.
 */
import { COLORS, tone } from '../draw/colors';
import { fruitTree, haystack, sheep, tuft } from '../buildings/countryside';
import { card, chance, drawOnWall, type Part, type Parts, range } from '../buildings/slant';
import { type Axis, box } from '../buildings/solids';
import { bush, cart, fence, folk } from '../buildings/things';
import { scarecrow } from '../buildings/trades';
import { stroke } from '../buildings/walls';

// What peasants have made of the land around the cities: fields, meadows and orchards of 200 by 200 units, which is two
// cells of the map in each direction.

const WHEAT = '#d9b95c';
const STUBBLE = '#cdbb78';
const PLOUGHED = '#a98b5c';
const GREEN_CORN = '#93a850';
const MEADOW = '#a3b35c';

/** A strip of ground with an uneven edge, and with furrows along `x`. */
function strip(x: number, y: number, width: number, depth: number, color: string, furrow = 7): Part {
  // The position is part of the seed, so strips in different places usually get different edges.
  // With `chance` between 0 and 1, the result lies between -2.5 and 2.5.
  const bend = (seed: number) => (chance(seed + x * 3 + y) - 0.5) * 5;
  const [right, bottom] = [x + width, y + depth];
  // Starts at the upper left and runs clockwise. The short curves round each corner by 3 units,
  // and the long ones have their control point moved by `bend`, which shifts the middle of a side
  // by half that amount.
  const edge =
    `M${x + 3} ${y}Q${x + width / 2} ${y + bend(1)} ${right - 3} ${y}Q${right} ${y} ${right} ${y + 3}` +
    `Q${right + bend(2)} ${y + depth / 2} ${right} ${bottom - 3}Q${right} ${bottom} ${right - 3} ${bottom}` +
    `Q${x + width / 2} ${bottom + bend(3)} ${x + 3} ${bottom}Q${x} ${bottom} ${x} ${bottom - 3}` +
    `Q${x + bend(4)} ${y + depth / 2} ${x} ${y + 3}Q${x} ${y} ${x + 3} ${y}Z`;
  // Subtracting 3 keeps the last furrow inside the edge: a depth of 56 with furrows of 8 gives 6
  // lines, from 6.4 to 46.4 below `y`.
  const furrows = range(Math.floor((depth - 3) / furrow)).map((i) => {
    const middle = y + (i + 0.8) * furrow;
    return `M${x + 5 + 4 * chance(i)} ${middle}Q${x + width / 2} ${middle + bend(i + 5) * 0.5} ${right - 5 - 4 * chance(i + 9)} ${middle}`;
  });
  // The paths already contain `x` and `y`, so the origin stays at 0,0,0. The furrows are drawn
  // twice, dark and then light and a little higher, which makes them look like ridges.
  return {
    flat: true,
    points: [],
    svg: drawOnWall(
      'top',
      [0, 0, 0],
      `<path d="${edge}" fill="${color}" stroke="${tone(color, 0.66)}" stroke-width="1.5"/>` +
        stroke(furrows.join(''), tone(color, 0.84), furrow * 0.34) +
        `<g transform="translate(0 ${-furrow * 0.3})">${stroke(furrows.join(''), tone(color, 1.14), furrow * 0.2)}</g>`,
    ),
  };
}

/** Standing corn: a low block with ears along its rows. */
function corn(x: number, y: number, width: number, depth: number, color = WHEAT): Part {
  // Strokes 4 units apart rise 4 to 7 units from the foot of a side, so they do not pass the top
  // of the block, which is 7 high.
  const stalks = (length: number) =>
    stroke(
      range(Math.floor(length / 4))
        .map((i) => `M${i * 4 + 2} 0v${-4 - 3 * chance(i + x)}`)
        .join(''),
      tone(color, 0.74),
      1.1,
    );
  // Unlike in `strip`, these positions count from the corner of the block, because `box` gets `x`
  // and `y` itself.
  const rows = range(Math.floor(depth / 6)).flatMap((row) =>
    range(Math.floor(width / 7)).map((i) => {
      const [u, v] = [i * 7 + 3 + 3 * chance(i * 7 + row), row * 6 + 3 + 2 * chance(i + row * 5)];
      return `M${u.toFixed(1)} ${v.toFixed(1)}l2.6 1`;
    }),
  );
  return box(x, y, 0, width, depth, 7, color, {
    smooth: true,
    left: stalks(width),
    right: stalks(depth),
    top:
      stroke(rows.join(''), tone(color, 0.8), 1.5) +
      `<g transform="translate(-1 -1.6)">${stroke(rows.join(''), tone(color, 1.3), 1.2)}</g>`,
  });
}

/** A row of bushes along `axis`. */
const hedge = (x: number, y: number, length: number, axis: Axis): Parts =>
  range(Math.round(length / 13)).map((i) => {
    // Bushes stand about 13 units apart, each shifted a little: a length of 90 gives 7 of them,
    // the last 84 to 88 units along.
    const along = i * 13 + 6 + 4 * chance(i + x + y);
    const color = ['#6d8a43', '#7a944b', '#5f7f41'][i % 3];
    return bush(
      ...((axis === 'x' ? [x + along, y] : [x, y + along]) as [number, number]),
      0.8 + 0.35 * chance(i * 3 + y),
      color,
    );
  });

/** Sheaves that lean against each other. */
const sheaf = (x: number, y: number): Part =>
  card(
    x,
    y,
    0,
    12,
    `<ellipse cx="3" rx="7" ry="2.4" fill="${COLORS.shade}" opacity=".25"/>` +
      `<path d="M-5 0L-1.5 -7L-4 -12H4L1.5 -7L5 0Z" fill="#e2bf5c" stroke="${COLORS.ink}" stroke-width="1"/>` +
      stroke('M-2 -7H2', '#8a6324', 1.6) +
      stroke('M1 -1L0 -6M3 -1L1 -6', '#b98f3a', 0.9),
  );

const cabbage = (x: number, y: number): Part =>
  card(
    x,
    y,
    0,
    7,
    `<ellipse cx="2" rx="6" ry="2.4" fill="${COLORS.shade}" opacity=".22"/>` +
      `<circle cy="-3" r="4.6" fill="#8fae5a" stroke="${tone(COLORS.leaf, 0.6)}" stroke-width=".9"/>` +
      '<circle cx="-.8" cy="-3.8" r="2.3" fill="#b3c97c"/>',
  );

/**
 * The order matters: `COUNTRY` starts with these entries, and a tile number is the first one plus
 * the index there, so a new entry shifts all later tiles. `placeFields` adds 3 per row and 1 per
 * column, modulo the seven kinds, so the same field returns one column and two rows further on.
 */
export const FARMLAND: Record<string, () => Parts> = {
  harvest: () => [
    strip(12, 12, 176, 176, STUBBLE),
    corn(18, 18, 164, 62),
    [sheaf(40, 108), sheaf(70, 102), sheaf(104, 110), sheaf(136, 102), sheaf(52, 140), sheaf(30, 168)],
    cart(104, 140, COLORS.thatch),
    [folk(92, 132, COLORS.red), folk(76, 92, COLORS.blue)],
    hedge(6, 8, 180, 'x'),
    hedge(6, 20, 60, 'y'),
  ],
  strips: () => [
    strip(12, 12, 176, 56, PLOUGHED, 8),
    strip(12, 72, 176, 52, GREEN_CORN, 9),
    strip(12, 128, 176, 60, tone(PLOUGHED, 1.15), 8),
    corn(16, 76, 80, 42, '#a9b653'),
    hedge(194, 14, 176, 'y'),
    hedge(8, 8, 90, 'x'),
    folk(126, 160, COLORS.green),
  ],
  corn: () => [
    strip(12, 12, 176, 176, tone(STUBBLE, 0.94)),
    corn(18, 18, 78, 164),
    corn(106, 18, 76, 90, '#cfb457'),
    strip(104, 116, 82, 70, GREEN_CORN, 8),
    hedge(8, 196, 90, 'x'),
    hedge(8, 8, 180, 'x'),
  ],
  orchard: () => [
    strip(10, 10, 180, 180, MEADOW, 16),
    // Two trees are missing.
    range(12).map(
      (i) =>
        i % 8 !== 6 &&
        fruitTree(
          32 + (i % 4) * 43 + 8 * chance(i),
          28 + Math.floor(i / 4) * 56 + 8 * chance(i + 20),
          1.25 + chance(i) * 0.4,
          '#cf6a4a',
        ),
    ),
    fence(8, 192, 176),
    fence(192, 8, 184, 'y'),
    folk(100, 160, COLORS.blue),
  ],
  // The lower fence ends at 138, which leaves an opening up to the right fence at 192.
  pasture: () => [
    strip(10, 10, 180, 180, MEADOW, 26),
    [fence(8, 8, 184), fence(8, 8, 184, 'y'), fence(8, 192, 130), fence(192, 8, 184, 'y')],
    [sheep(60, 70), sheep(92, 60, true), sheep(120, 110), sheep(66, 130, true), sheep(146, 70), sheep(104, 150)],
    bush(30, 40, 1.2),
    [tuft(40, 110), tuft(130, 40, '#f4d35e'), tuft(160, 140), tuft(90, 100)],
  ],
  // The furrow distance of 17 equals that of the cabbage rows, so both must change together. The
  // condition leaves gaps at 9, 26 and 43.
  garden: () => [
    strip(12, 12, 100, 176, tone(PLOUGHED, 1.1), 17),
    strip(118, 12, 70, 176, GREEN_CORN, 11),
    range(50).map((i) => i % 17 !== 9 && cabbage(24 + (i % 5) * 19, 23 + Math.floor(i / 5) * 17)),
    scarecrow(150, 70),
    [folk(108, 120, COLORS.red), folk(140, 150, COLORS.green)],
    hedge(8, 8, 180, 'x'),
    fence(8, 192, 176),
  ],
  hay: () => [
    strip(10, 10, 180, 180, '#b9bd68', 12),
    [haystack(50, 50, 15), haystack(120, 44, 13), haystack(46, 128, 13)],
    cart(110, 120, COLORS.thatch),
    folk(94, 118, COLORS.red),
    hedge(8, 8, 180, 'x'),
  ],
};
