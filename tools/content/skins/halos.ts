import type { Drawing } from '../atlas';
import { INK, move, times, turn } from '../draw/ink';
import { GILDED, gradient, light, type Stop } from './skin';

/** Width and height of a halo. Its hero stands before the middle. */
const SIZE = 512;
const MIDDLE = SIZE / 2;
/** Radius of the ring that all ornaments follow. */
const RING = 186;

const ring = (radius: number, width: number, paint: string): string =>
  `<circle cx="${MIDDLE}" cy="${MIDDLE}" r="${radius}" fill="none" stroke="${paint}" stroke-width="${width}"/>`;

/** A disc of light that ends softly at the edge of the picture. */
const disc = (id: string, stops: Stop[]): string =>
  `<defs>${light(id, stops)}</defs><circle cx="${MIDDLE}" cy="${MIDDLE}" r="${MIDDLE}" fill="url(#${id})"/>`;

/** Draws copies around the middle. `draw` gets the number of the copy, and draws it above the middle. */
const around = (count: number, draw: (i: number) => string, from = 0): string =>
  times(count, (i) => turn(from + (i * 360) / count, MIDDLE, MIDDLE, draw(i)));

/** Rays that alternate between long and short ones. */
const rays = (count: number, color: string, opacity: number): string =>
  `<defs>${light(
    'ray',
    [
      [0.25, color, opacity],
      [0.6, color, opacity * 0.6],
      [0.92, color, 0],
    ],
    `gradientUnits="userSpaceOnUse" cx="${MIDDLE}" cy="${MIDDLE}" r="${MIDDLE}"`,
  )}</defs>` +
  around(count, (i) => {
    const half = i % 2 ? 5 : 15;
    const end = i % 2 ? 60 : 0;
    return `<path d="M${MIDDLE} ${MIDDLE}L${MIDDLE - half} ${end + 50}L${MIDDLE} ${end}L${MIDDLE + half} ${end + 50}Z" fill="url(#ray)"/>`;
  });

const GOLD = `<defs>${gradient('gold', GILDED, 'diagonal')}${gradient('leaf', [
  [0, '#fff0bd'],
  [0.45, '#e0ab48'],
  [1, '#98621f'],
])}</defs>`;

/** A gilded shape with a dark outline. */
const gilded = (path: string, width = 2.5, paint = 'url(#leaf)'): string =>
  `<path d="${path}" fill="${paint}" stroke="${INK}" stroke-width="${width}" stroke-linejoin="round"/>`;

/** A ring of metal with a dark outline and a bright line inside. */
const goldRing = (radius: number, width: number): string =>
  ring(radius, width + 5, INK) + ring(radius, width, 'url(#gold)') + ring(radius - width / 5, 1.6, '#fff3c8');

const lozenge = (size: number, color: string): string =>
  gilded(`M0 ${-size * 1.3}L${size} 0L0 ${size * 1.3}L${-size} 0Z`) +
  `<path d="M0 ${-size * 0.75}L${size * 0.55} 0L0 ${size * 0.75}L${-size * 0.55} 0Z" fill="${color}"/>` +
  `<path d="M0 ${-size * 0.75}L${-size * 0.55} 0L0 0Z" fill="#fff" opacity=".5"/>`;

/** Draws something, and its mirror image on the other side of the middle. */
const onBothSides = (body: string): string => `${body}<g transform="translate(${SIZE} 0) scale(-1 1)">${body}</g>`;

/** Two branches of laurel that rise along the ring from its lowest point. */
function laurels(pairs: number): string {
  const leaf = (length: number, lean: number) =>
    `<g transform="rotate(${lean})">${gilded(`M0 0C${length * 0.2} ${-length * 0.34} ${length * 0.7} ${-length * 0.34} ${length} 0C${length * 0.7} ${length * 0.22} ${length * 0.25} ${length * 0.2} 0 0Z`, 2.2)}<path d="M4 0L${length * 0.75} -2" stroke="#7d4d18" stroke-width="1.4"/></g>`;
  const branch = times(pairs, (i) => {
    // Degrees from the lowest point, clockwise.
    const angle = 12 + i * 13.5;
    const length = 50 - i * 1.8;
    return turn(angle, MIDDLE, MIDDLE, move(MIDDLE, MIDDLE + RING, leaf(length, 180 - 34) + leaf(length, 180 + 34)));
  });
  return onBothSides(branch);
}

/** Two wings whose feathers spread from the ring to the upper corners. */
function wings(): string {
  const feather = (length: number, width: number, angle: number, x: number, y: number, paint: string) =>
    `<g transform="translate(${x} ${y}) rotate(${angle})">${gilded(`M0 ${-width * 0.4}C${length * 0.4} ${-width} ${length * 0.85} ${-width * 0.7} ${length} ${width * 0.2}C${length * 0.7} ${width * 0.8} ${length * 0.3} ${width * 0.7} 0 ${width * 0.4}Z`, 2.4, paint)}<path d="M6 0L${length * 0.8} 0" stroke="#7d4d18" stroke-width="1.3" opacity=".7"/></g>`;
  // The lengths reach to the edge of the picture.
  const long = [160, 190, 196, 172, 150, 136, 126, 112]
    .map((length, i) => feather(length, 19, -78 + i * 13, 352 + i * 4, 178 + i * 12, 'url(#leaf)'))
    .join('');
  const short = [96, 118, 122, 114, 104, 92, 78]
    .map((length, i) => feather(length, 16, -72 + i * 14, 350 + i * 4, 186 + i * 12, 'url(#crimson)'))
    .join('');
  return onBothSides(long + short);
}

function crown(): string {
  const band = 'M-42 26H42V40Q0 48 -42 40Z';
  const points = 'M-42 28L-52 -14L-27 6L0 -30L27 6L52 -14L42 28Q0 34 -42 28Z';
  const pearls = [
    [-52, -16],
    [0, -33],
    [52, -16],
  ].map(([x, y]) => `<circle cx="${x}" cy="${y}" r="6" fill="#fff0c4" stroke="${INK}" stroke-width="2.2"/>`);
  return (
    gilded(points, 3) +
    gilded(band, 3) +
    pearls.join('') +
    move(0, 10, lozenge(8, '#d2362c')) +
    [-24, 24].map((x) => `<circle cx="${x}" cy="34" r="3.6" fill="#d2362c"/>`).join('')
  );
}

const spark = (x: number, y: number, size: number): string =>
  `<path d="M${x} ${y - size}Q${x} ${y} ${x + size} ${y}Q${x} ${y} ${x} ${y + size}Q${x} ${y} ${x - size} ${y}Q${x} ${y} ${x} ${y - size}Z" fill="#fff6d8"/>`;

const HALOS: Record<string, string> = {
  A:
    disc('disc', [
      [0, '#f3e6ff', 0.75],
      [0.45, '#b98be0', 0.5],
      [0.72, '#8a56bd', 0.3],
      [1, '#8a56bd', 0],
    ]) + ring(RING, 2, '#e9d6fb" stroke-opacity=".55'),
  S:
    disc('disc', [
      [0, '#fff2cf', 0.85],
      [0.4, '#f3b450', 0.55],
      [0.72, '#d2802a', 0.3],
      [1, '#d2802a', 0],
    ]) +
    rays(24, '#ffe0a0', 0.6) +
    GOLD +
    ring(RING, 5, 'url(#gold)') +
    around(8, () => move(MIDDLE, MIDDLE - RING, lozenge(8, '#fff0c4'))),
  SS:
    disc('disc', [
      [0, '#ffe9c2', 0.9],
      [0.35, '#f08a4c', 0.65],
      [0.7, '#c23a2c', 0.45],
      [1, '#a8281f', 0],
    ]) +
    rays(32, '#ffd890', 0.75) +
    GOLD +
    goldRing(RING, 11) +
    laurels(9) +
    move(MIDDLE, MIDDLE - RING, lozenge(17, '#d2362c')),
  SSS:
    disc('disc', [
      [0, '#fffbe6', 1],
      [0.3, '#ffd36a', 0.85],
      [0.62, '#e0502c', 0.62],
      [0.85, '#b3201f', 0.3],
      [1, '#b3201f', 0],
    ]) +
    rays(40, '#fff0b8', 0.9) +
    GOLD +
    `<defs>${gradient('crimson', [
      [0, '#f07a54'],
      [0.5, '#c2332b'],
      [1, '#7a1520'],
    ])}</defs>` +
    wings() +
    goldRing(RING, 15) +
    around(
      24,
      (i) =>
        `<circle cx="${MIDDLE}" cy="${MIDDLE - RING}" r="${i % 2 ? 2.6 : 4}" fill="${i % 2 ? '#fff3c8' : '#c2332b'}"/>`,
    ) +
    laurels(6) +
    move(MIDDLE, MIDDLE - RING - 18, crown(), 1.15) +
    [
      [96, 70, 14],
      [420, 84, 11],
      [150, 30, 9],
      [366, 28, 13],
      [30, 330, 11],
      [486, 344, 14],
      [70, 420, 9],
      [446, 430, 10],
    ]
      .map(([x, y, size]) => spark(x, y, size))
      .join(''),
};

/** Light and ornaments behind a hero, richer with each rank ("A", "S", "SS", "SSS"). */
export const halo = (rank: string): Drawing => ({ name: '', width: SIZE, height: SIZE, body: HALOS[rank] });
export const HALO_RANKS = Object.keys(HALOS);
