/*
 * Draws buttons, tabs, progress bars, badges and round grounds as SVG strings. All of them are
 * built once, when the module loads, and end up in one table by name. Buttons and medallions stack
 * their shapes from back to front, so the order in which the strings are joined is the order of
 * painting. Tabs, badges, the close button and the ground of a bar reuse the box of the frames,
 * and differ only in size, colours and options.
 */
import { box } from './frames';
import { GILDED, gradient, inset, type Skin, type Stop } from './skin';

/** The colours of a button: its face from top to bottom, its edge, the rim of metal around it, and what is engraved. */
interface ButtonColors {
  /**
   * Placed at 0, 0.5 and 1 of the gradient, so the middle colour sits halfway down the face.
   */
  face: [top: string, middle: string, bottom: string];
  /** The side of the plate, which is visible below its face. */
  side: string;
  /**
   * Painted as a stroke 1.6 wide whose centre lies 0.8 inside the face, so its outer side ends
   * exactly at the face's outline.
   */
  rim: [top: string, bottom: string];
  /** Light on the upper half of the face. */
  gloss: number;
}

/**
 * Each key gives two skins, so "gold" becomes both "gold" and the pressed "gold_on". Renaming a
 * key renames both.
 */
const BUTTONS: Record<string, ButtonColors> = {
  gold: { face: ['#fbe3a6', '#e5bb62', '#c48f38'], side: '#7d531a', rim: ['#fff3cc', '#d3a04a'], gloss: 0.22 },
  blue: { face: ['#6484b0', '#466490', '#334d73'], side: '#1a2a44', rim: ['#b2cdf0', '#5879a6'], gloss: 0.1 },
  red: { face: ['#d9705a', '#b04632', '#8a2d20'], side: '#4d130d', rim: ['#ffbfa8', '#c05a42'], gloss: 0.12 },
  green: { face: ['#78c29f', '#4b976f', '#347253'], side: '#173d2a', rim: ['#c2efd8', '#5fa583'], gloss: 0.12 },
  plain: { face: ['#474c5c', '#343a4a', '#262b38'], side: '#0f121a', rim: ['#a98f66', '#63522f'], gloss: 0.05 },
};

/** A plate that stands out from its ground. A pressed one lies lower, in the shade. */
function button({ face, side, rim, gloss }: ButtonColors, isPressed = false): Skin {
  // Both states share this size, so swapping one for the other moves nothing around the button.
  const [width, height] = [44, 50];
  // The side plate stays at 6 to 48.5 in both states. A raised face covers 1.5 to 45.5 and leaves
  // 3 units of the side visible; a pressed one covers 3 to 48 and leaves half a unit.
  const top = isPressed ? 3 : 1.5;
  const faceHeight = height - (isPressed ? 5 : 6);
  // Shrinks the face evenly by the distance on all four sides. A distance of 0.8 gives x 2.3 and
  // width 39.4. The corner is passed separately and has to shrink along with it.
  const plate = (distance: number, corner: number, paint: string) =>
    `<rect x="${1.5 + distance}" y="${top + distance}" width="${width - 3 - 2 * distance}" height="${faceHeight - 2 * distance}" rx="${corner}" ${paint}/>`;
  // The shade of a pressed button comes last, so it darkens the rim and the gloss as well as the
  // face. The grid leaves 18 of 44 units across and 21 of 50 down to stretch, clear of the rounded
  // corners.
  return {
    width,
    height,
    grid: [13, 14, 13, 15],
    svg:
      `<defs>${gradient(
        'face',
        face.map((color, i): Stop => [i / 2, color]),
      )}${gradient(
        'rim',
        rim.map((color, i): Stop => [i, color]),
      )}</defs>` +
      inset(width, height, 0, 9, 'fill="#0d0906" fill-opacity=".85"') +
      `<rect x="1.5" y="6" width="${width - 3}" height="${height - 7.5}" rx="7.5" fill="${side}"/>` +
      plate(0, 7.5, 'fill="url(#face)"') +
      `<path d="M4 ${top + faceHeight * 0.46}V${top + 9}Q4 ${top + 2.5} 10 ${top + 2.5}H${width - 10}Q${width - 4} ${top + 2.5} ${width - 4} ${top + 9}V${top + faceHeight * 0.46}Z" fill="#fff" opacity="${gloss}"/>` +
      plate(0.8, 7, 'fill="none" stroke="url(#rim)" stroke-width="1.6"') +
      plate(3.6, 4.6, `fill="none" stroke="${side}" stroke-opacity=".3"`) +
      (isPressed ? plate(0, 7.5, 'fill="#2a1200" fill-opacity=".22"') : ''),
  };
}

/** A coloured bar with a bright line in its upper half, as the filling of a progress bar. */
const filling = (top: string, bottom: string, edge: string): Skin => ({
  width: 20,
  height: 12,
  grid: [5, 5, 5, 5],
  svg: `<defs>${gradient('fill', [
    [0, top],
    [1, bottom],
  ])}</defs>${inset(20, 12, 0.4, 4.5, `fill="url(#fill)" stroke="${edge}" stroke-width=".8"`)}<path d="M5 3.4H15" stroke="#fff" stroke-opacity=".5" stroke-width="1.6" stroke-linecap="round"/>`,
});

/** A disc in a ring of gold, with a fine groove between them. */
function medallion(size: number, face: Stop[]): Skin {
  const middle = size / 2;
  // A stroke is centred on its radius. The gold one, 4 wide at middle - 3.4, therefore covers
  // middle - 5.4 to middle - 1.4, and the dark groove begins at its inner side.
  const ring = (radius: number, paint: string) => `<circle cx="${middle}" cy="${middle}" r="${radius}" ${paint}/>`;
  return {
    width: size,
    height: size,
    svg:
      `<defs>${gradient('face', face)}${gradient('gold', GILDED, 'diagonal')}</defs>` +
      ring(middle - 0.3, 'fill="#0d0906" fill-opacity=".85"') +
      ring(middle - 3.4, 'fill="url(#face)" stroke="url(#gold)" stroke-width="4"') +
      ring(middle - 1.9, 'fill="none" stroke="#fff0c4" stroke-width=".8" stroke-opacity=".7"') +
      ring(middle - 6, 'fill="none" stroke="#0d0906" stroke-width="1.5" stroke-opacity=".7"') +
      ring(middle - 8, 'fill="none" stroke="#e3b25c" stroke-width=".8" stroke-opacity=".55"') +
      `<path d="M${middle * 0.42} ${middle * 0.62}Q${middle} ${middle * 0.1} ${middle * 1.58} ${middle * 0.62}Q${middle} ${middle * 0.42} ${middle * 0.42} ${middle * 0.62}Z" fill="#fff" opacity=".13"/>`,
  };
}

const GOLD_FACE: Stop[] = [
  [0, '#f3d28a'],
  [0.5, '#d6a64e'],
  [1, '#a9772e'],
];

/**
 * Stops are fractions of the disc, so the same list serves the medallions of 60 and of 160.
 */
const DARK_RED_FACE: Stop[] = [
  [0, '#7a1f26'],
  [0.55, '#4d111a'],
  [1, '#2b070e'],
];

/**
 * Twice the border must stay below the width and the height. The box would default to corner + 4,
 * which is 10 for the ground of a bar and too much for its height of 16; 7 leaves 2 to stretch.
 * Badges would get 14.5, too much for their width of 28, hence 11.
 */
export const CONTROLS: Record<string, Skin> = {
  ...Object.fromEntries(
    Object.entries(BUTTONS).flatMap(([name, colors]) => [
      [name, button(colors)],
      [`${name}_on`, button(colors, true)],
    ]),
  ),
  tab_off: box(
    40,
    44,
    7,
    [
      [0, '#2b2620'],
      [1, '#181512'],
    ],
    { shine: 0.1 },
  ),
  tab_on: box(40, 44, 7, GOLD_FACE, {
    edgeWidth: 1.6,
    shine: 0.6,
    edge: [
      [0, '#fff3cc'],
      [1, '#d3a04a'],
    ],
  }),
  close: box(
    40,
    40,
    8,
    [
      [0, '#b0483a'],
      [0.5, '#8a2d22'],
      [1, '#5f1a15'],
    ],
    { edgeWidth: 1.8, edge: GILDED, shine: 0.35 },
  ),
  bar_ground: box(
    24,
    16,
    6,
    [
      [0, '#060608'],
      [1, '#15161c'],
    ],
    { border: 7, shine: 0, edgeWidth: 1 },
  ),
  fill_gold: filling('#f0c26a', '#a06c22', '#ffe2a4'),
  fill_green: filling('#8fdd9c', '#3f9a58', '#c8f2cf'),
  fill_red: filling('#f08b74', '#b03c28', '#ffc4b6'),
  fill_blue: filling('#a6cdf6', '#4b7fbe', '#d8eafd'),
  medallion: medallion(88, [
    [0, '#3d4a68'],
    [0.55, '#222c42'],
    [1, '#121826'],
  ]),
  medallion_red: medallion(104, [
    [0, '#e06a50'],
    [0.5, '#a63526'],
    [1, '#5f1712'],
  ]),
  /** Ground of the number and of the emblem in a ranking, dark enough for bright gold. */
  medallion_dark_red: medallion(60, DARK_RED_FACE),
  medallion_dark_red_large: medallion(160, DARK_RED_FACE),
  round: medallion(48, [
    [0, '#fff3d4'],
    [1, '#d9ba7c'],
  ]),
  badge: box(28, 24, 10.5, GOLD_FACE, {
    border: 11,
    edge: [
      [0, '#fff0c0'],
      [1, '#b07a30'],
    ],
    shine: 0.5,
  }),
  badge_red: box(
    28,
    24,
    10.5,
    [
      [0, '#e0614a'],
      [1, '#9c2f1e'],
    ],
    {
      border: 11,
      edge: [
        [0, '#ffc4b0'],
        [1, '#c25a44'],
      ],
      shine: 0.3,
    },
  ),
};
