/*
 * Builds soft lights, fading lines, stars and dots as SVG strings, once, when the module loads.
 * Softness comes from gradients that change in opacity, so whatever lies behind shows through. The
 * ribbon's cloth and its two hems take their stops from one list, which makes them fade at the
 * same places, with the hems at 0.8 of the cloth's opacity. The rays are 14 wedges, one every 25.7
 * degrees and each about 10.3 degrees wide, and their gradient reaches zero at the radius where
 * they end.
 */
import { gradient, type Skin } from './skin';

/**
 * Lit and unlit stars share this outline, so one can replace the other without a shift. The upper
 * tip is at 1.6 and half the stroke adds 0.75, which still fits inside the picture. The shine is a
 * bright facet at the upper left; its default of 0 leaves it invisible, as on the unlit star.
 */
const star = (top: string, bottom: string, edge: string, shine = 0): Skin => ({
  width: 24,
  height: 24,
  svg:
    `<defs>${gradient('star', [
      [0, top],
      [1, bottom],
    ])}</defs>` +
    `<path d="M12 1.6l3.1 6.7 7.2.9-5.3 5 1.4 7.2L12 17.9l-6.4 3.5L7 14.2l-5.3-5 7.2-.9z" fill="url(#star)" stroke="${edge}" stroke-width="1.5" stroke-linejoin="round"/>` +
    `<path d="M12 4.2l-2.2 5.2-4.9.7 3.9 1.9z" fill="#fff" opacity="${shine}"/>`,
});

/** A small red dot that marks something new without distracting. */
const dot = (size: number): Skin => ({
  width: size,
  height: size,
  svg: `<circle cx="${size / 2}" cy="${size / 2}" r="5.5" fill="#c4503a" stroke="#10151e" stroke-width="2"/>`,
});

/**
 * Only the opacity changes along the line, so the colour keeps its hue down to nothing. Stops are
 * pairs of place and opacity, with places as fractions in rising order. The divider, for example,
 * goes from 0 to 0.9 at its middle, so a quarter of the way along, at 50 of 200, it has 0.45. The
 * end point is (1, 0) for a fade from left to right and (0, 1) for one from top to bottom.
 */
const fade = (width: number, height: number, color: string, stops: [number, number][], vertical = false): Skin => ({
  width,
  height,
  svg: `<defs><linearGradient id="f" x1="0" y1="0" x2="${vertical ? 0 : 1}" y2="${vertical ? 1 : 0}">${stops.map(([at, alpha]) => `<stop offset="${at}" stop-color="${color}" stop-opacity="${alpha}"/>`).join('')}</linearGradient></defs><rect width="${width}" height="${height}" fill="url(#f)"/>`,
});

/** Opacity of a ribbon, by place from its left to its right end. */
const RIBBON_ENDS: [at: number, opacity: number][] = [
  [0, 0],
  [0.2, 0.92],
  [0.8, 0.92],
  [1, 0],
];

/** Fading lines and shades, lights, and small signs. */
export const LIGHTS: Record<string, Skin> = {
  red_point: dot(18),
  red_mark: dot(14),
  star_on: star('#ffe07a', '#f0991f', '#6d3c08', 0.6),
  star_off: star('#1d1d24', '#2c2c36', '#4a4436'),
  divider: fade(200, 2, '#e3bb6a', [
    [0, 0],
    [0.5, 0.9],
    [1, 0],
  ]),
  underline: fade(200, 2, '#e3bb6a', [
    [0, 0.9],
    [1, 0],
  ]),
  ribbon: {
    width: 400,
    height: 44,
    svg: `<defs>${gradient(
      'cloth',
      RIBBON_ENDS.map(([at, opacity]) => [at, '#8a2a22', opacity]),
      'across',
    )}${gradient(
      'hem',
      RIBBON_ENDS.map(([at, opacity]) => [at, '#f0c670', opacity * 0.8]),
      'across',
    )}</defs><rect width="400" height="44" fill="url(#cloth)"/><rect width="400" height="1.6" fill="url(#hem)"/><rect y="42.4" width="400" height="1.6" fill="url(#hem)"/>`,
  },
  band: fade(400, 40, '#000000', [
    [0, 0],
    [0.2, 0.6],
    [0.8, 0.6],
    [1, 0],
  ]),
  side: fade(300, 80, '#0b0f15', [
    [0, 0.85],
    [0.5, 0.6],
    [1, 0],
  ]),
  top_shade: fade(
    20,
    100,
    '#0b0f15',
    [
      [0, 0.75],
      [1, 0],
    ],
    true,
  ),
  bottom_shade: fade(
    20,
    100,
    '#0b0f15',
    [
      [0, 0],
      [1, 0.75],
    ],
    true,
  ),
  glow: {
    width: 160,
    height: 160,
    density: 1,
    svg: '<defs><radialGradient id="w"><stop offset="0" stop-color="#ffe2a0" stop-opacity=".85"/><stop offset=".5" stop-color="#f0a94e" stop-opacity=".3"/><stop offset="1" stop-color="#f0a94e" stop-opacity="0"/></radialGradient></defs><circle cx="80" cy="80" r="80" fill="url(#w)"/>',
  },
  rays: {
    width: 320,
    height: 320,
    density: 1,
    svg:
      `<defs><radialGradient id="y" gradientUnits="userSpaceOnUse" cx="160" cy="160" r="160"><stop offset="0" stop-color="#ffe2a0" stop-opacity=".7"/><stop offset="1" stop-color="#ffe2a0" stop-opacity="0"/></radialGradient></defs>` +
      Array.from(
        { length: 14 },
        (_, i) =>
          `<path d="M160 160 L${160 + 160 * Math.cos((i * Math.PI) / 7 - 0.09)} ${160 + 160 * Math.sin((i * Math.PI) / 7 - 0.09)} L${160 + 160 * Math.cos((i * Math.PI) / 7 + 0.09)} ${160 + 160 * Math.sin((i * Math.PI) / 7 + 0.09)}Z" fill="url(#y)"/>`,
      ).join(''),
  },
  shadow: {
    width: 120,
    height: 48,
    density: 1,
    svg: '<defs><radialGradient id="d"><stop offset="0" stop-color="#000" stop-opacity=".55"/><stop offset="1" stop-color="#000" stop-opacity="0"/></radialGradient></defs><ellipse cx="60" cy="24" rx="60" ry="24" fill="url(#d)"/>',
  },
  ring: {
    width: 64,
    height: 64,
    svg: '<circle cx="32" cy="32" r="25" fill="none" stroke="#3b475c" stroke-width="6" opacity=".7"/><path d="M32 7 A25 25 0 0 1 57 32" fill="none" stroke="#ffe0a0" stroke-width="6" stroke-linecap="round"/>',
  },
};
