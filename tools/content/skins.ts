import { QUALITY } from './palette';
import { MATERIALS } from './skins/materials';
import type { Skin } from './skins/skin';

let gradients = 0;

interface BoxOptions {
  /** Width of the border that keeps its size when the box is stretched. */
  border?: number;
  /** Opacity of a bright line inside the edge. */
  shine?: number;
  shadow?: boolean;
  edgeWidth?: number;
  opacity?: number;
}

/** Pixels around a box for its shadow. */
const SHADOW_WIDTH = 8;

/** Seven transparent rectangles over each other, which look like a soft shadow. */
const softShadow = (width: number, height: number, radius: number): string =>
  Array.from(
    { length: 7 },
    (_, i) =>
      `<rect x="${i + 1}" y="${i + 2}" width="${width - 2 * i - 2}" height="${height - 2 * i - 2}" rx="${radius + 7 - i}" fill="#000" opacity=".07"/>`,
  ).join('');

/** Distances of the line around a box, and of the bright line inside it, from the end of the shadow. */
const EDGE_INSET = 0.5;
const SHINE_INSET = 2;

/** The colours of a box: at its top, at its bottom, and of the line around it. */
type BoxColors = [top: string, bottom: string, edge: string];

const blendDownwards = (id: string, top: string, bottom: string): string =>
  `<defs><linearGradient id="${id}" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="${top}"/><stop offset="1" stop-color="${bottom}"/></linearGradient></defs>`;

/** A rounded rectangle whose colour changes from its top to its bottom, with lines along its edge. */
function box(
  width: number,
  height: number,
  radius: number,
  [top, bottom, edge]: BoxColors,
  options: BoxOptions = {},
): Skin {
  const { border = radius + 4, shine = 0.08, shadow = false, edgeWidth = 1.5, opacity = 1 } = options;
  const blend = `g${gradients++}`;
  /** A rectangle at this distance from all edges of the picture. */
  const rectangle = (distance: number, corner: number, paint: string) =>
    `<rect x="${distance}" y="${distance}" width="${width - 2 * distance}" height="${height - 2 * distance}" rx="${corner}" ${paint}/>`;
  const fillAndEdge = `fill="url(#${blend})" fill-opacity="${opacity}" stroke="${edge}" stroke-width="${edgeWidth}"`;
  const brightLine = `fill="none" stroke="#fff" stroke-opacity="${shine}"`;
  const margin = shadow ? SHADOW_WIDTH : 1;
  const parts = [
    blendDownwards(blend, top, bottom),
    shadow ? softShadow(width, height, radius) : '',
    rectangle(margin + EDGE_INSET, radius, fillAndEdge),
    shine ? rectangle(margin + SHINE_INSET, Math.max(radius - 1.5, 0), brightLine) : '',
  ];
  // Border on all four sides that keeps its size when a window stretches the box. `border` includes the margin of one
  // pixel that a box without a shadow has.
  const fixedBorder = margin - 1 + border;
  return { width, height, grid: [fixedBorder, fixedBorder, fixedBorder, fixedBorder], svg: parts.join('') };
}

/** The frame of an item, in the colour of its quality. */
function slot(quality: number): Skin {
  const color = QUALITY[quality];
  const blend = `<defs><radialGradient id="s" cx=".5" cy=".38" r=".72"><stop offset="0" stop-color="${color}" stop-opacity=".62"/><stop offset="1" stop-color="#141a24" stop-opacity=".2"/></radialGradient></defs>`;
  const darkGround = '<rect x="1" y="1" width="94" height="94" rx="11" fill="#141a24"/>';
  const frame = `<rect x="2" y="2" width="92" height="92" rx="10" fill="url(#s)" stroke="${color}" stroke-width="2.5"/>`;
  const paleLine =
    '<rect x="4.5" y="4.5" width="87" height="87" rx="8" fill="none" stroke="#fff" stroke-opacity=".1"/>';
  return { width: 96, height: 96, grid: [14, 14, 14, 14], svg: blend + darkGround + frame + paleLine };
}

const circle = (size: number, top: string, bottom: string, edge: string, width = 2.5): Skin => ({
  width: size,
  height: size,
  svg:
    `<defs><linearGradient id="c" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="${top}"/><stop offset="1" stop-color="${bottom}"/></linearGradient></defs>` +
    `<circle cx="${size / 2}" cy="${size / 2}" r="${size / 2 - 0.5}" fill="#0b0e13" opacity=".8"/>` +
    `<circle cx="${size / 2}" cy="${size / 2}" r="${size / 2 - width}" fill="url(#c)" stroke="${edge}" stroke-width="${width}"/>`,
});

const star = (fill: string, edge: string): Skin => ({
  width: 24,
  height: 24,
  svg: `<path d="M12 1.8l3.1 6.6 7.1.9-5.2 5 1.3 7.1L12 17.9l-6.3 3.5L7 14.3l-5.2-5 7.1-.9z" fill="${fill}" stroke="${edge}" stroke-width="1.1" stroke-linejoin="round"/>`,
});

/** A small red dot that marks something new without distracting. */
const dot = (size: number): Skin => ({
  width: size,
  height: size,
  svg: `<circle cx="${size / 2}" cy="${size / 2}" r="5.5" fill="#c4503a" stroke="#10151e" stroke-width="2"/>`,
});

const fade = (width: number, height: number, color: string, stops: [number, number][], vertical = false): Skin => ({
  width,
  height,
  svg: `<defs><linearGradient id="f" x1="0" y1="0" x2="${vertical ? 0 : 1}" y2="${vertical ? 1 : 0}">${stops.map(([at, alpha]) => `<stop offset="${at}" stop-color="${color}" stop-opacity="${alpha}"/>`).join('')}</linearGradient></defs><rect width="${width}" height="${height}" fill="url(#f)"/>`,
});

/** The frames and backgrounds of all screens, as items of package Common. */
export const SKINS: Record<string, Skin> = {
  window: box(80, 80, 10, ['#212a39', '#161c26', '#8f6b32'], { shadow: true }),
  popup: box(80, 80, 10, ['#263042', '#1a212d', '#8f6b32'], { shadow: true }),
  head: {
    width: 48,
    height: 48,
    grid: [12, 12, 4, 12],
    svg:
      '<defs><linearGradient id="h" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#35291a"/><stop offset="1" stop-color="#1f1810"/></linearGradient></defs>' +
      '<path d="M0 48 V9 A9 9 0 0 1 9 0 H39 A9 9 0 0 1 48 9 V48Z" fill="url(#h)"/><rect y="47" width="48" height="1" fill="#8f6b32"/>',
  },
  panel: box(40, 40, 9, ['#1d2532', '#161c27', '#33405a']),
  well: box(32, 32, 7, ['#10151e', '#0d1219', '#2b3648'], { shine: 0 }),
  box: box(28, 28, 6, ['#0d1219', '#10151e', '#6b7a94'], { shine: 0 }),
  row: box(32, 32, 7, ['#212a39', '#1a212e', '#303c50'], { shine: 0.04 }),
  row_on: box(32, 32, 7, ['#3a3220', '#2a2418', '#c9974a'], { shine: 0.06 }),
  paper: box(32, 32, 7, ['#f1e6c9', '#dccda6', '#b79a5c'], { shine: 0.3 }),
  glass: box(40, 40, 10, ['#151b26', '#0e131c', '#c9974a'], { opacity: 0.88, shine: 0.05 }),
  shade: box(24, 24, 8, ['#0b0f15', '#0b0f15', '#0b0f15'], { opacity: 0.72, edgeWidth: 0, shine: 0 }),
  pill: box(36, 34, 16.5, ['#141a24', '#0b0f15', '#4a3d26'], { shine: 0.05, border: 16 }),
  gold: box(40, 48, 8, ['#f2d594', '#bf8f3d', '#ffe9b8'], { shine: 0.25 }),
  gold_on: box(40, 48, 8, ['#d4b06a', '#a87a2e', '#e8cf98'], { shine: 0.1 }),
  blue: box(40, 48, 8, ['#4c6589', '#2f435f', '#7f9ac0'], { shine: 0.12 }),
  blue_on: box(40, 48, 8, ['#3c5273', '#26374f', '#6c86aa'], { shine: 0.06 }),
  red: box(40, 48, 8, ['#c25a44', '#8a3022', '#e79a86'], { shine: 0.15 }),
  red_on: box(40, 48, 8, ['#a34834', '#702418', '#c98270'], { shine: 0.08 }),
  green: box(40, 48, 8, ['#5fae8a', '#377a5c', '#a6dcc2'], { shine: 0.15 }),
  green_on: box(40, 48, 8, ['#4d9675', '#2b654b', '#8cc3a8'], { shine: 0.08 }),
  plain: box(40, 44, 8, ['#2a3445', '#1c2431', '#4b5a73'], { shine: 0.08 }),
  plain_on: box(40, 44, 8, ['#202938', '#151c27', '#3b475c'], { shine: 0.04 }),
  tab_off: box(40, 44, 7, ['#161d28', '#0e131b', '#303c50'], { shine: 0.03 }),
  tab_on: box(40, 44, 7, ['#e6c278', '#b78636', '#ffe9b8'], { shine: 0.22 }),
  close: box(40, 40, 8, ['#8a3526', '#5c2015', '#c98a52'], { shine: 0.12 }),
  bar_ground: box(24, 16, 6, ['#080b10', '#10151d', '#4a5468'], { shine: 0, edgeWidth: 1, border: 6 }),
  fill_gold: box(20, 12, 4.5, ['#e3b25c', '#94641f', '#ffe2a4'], { shine: 0, edgeWidth: 0.8, border: 5 }),
  fill_green: box(20, 12, 4.5, ['#8fdd9c', '#3f9a58', '#c8f2cf'], { shine: 0, edgeWidth: 0.8, border: 5 }),
  fill_red: box(20, 12, 4.5, ['#f08b74', '#b03c28', '#ffc4b6'], { shine: 0, edgeWidth: 0.8, border: 5 }),
  fill_blue: box(20, 12, 4.5, ['#a6cdf6', '#4b7fbe', '#d8eafd'], { shine: 0, edgeWidth: 0.8, border: 5 }),
  /** Plates with the names of skills in battles, in the colours of the player's side and of the enemy. */
  plate_blue: box(28, 28, 6, ['#3f7fd6', '#234f9c', '#0d1726'], { edgeWidth: 2.5, shine: 0.35 }),
  plate_red: box(28, 28, 6, ['#d4503c', '#96281a', '#260d0a'], { edgeWidth: 2.5, shine: 0.35 }),
  focus: {
    width: 48,
    height: 48,
    grid: [16, 16, 16, 16],
    svg: '<rect x="2" y="2" width="44" height="44" rx="12" fill="none" stroke="#ffe9b8" stroke-width="3"/>',
  },
  /** Dark, with a transparent rounded rectangle in the middle. */
  hole: {
    width: 64,
    height: 64,
    grid: [28, 28, 28, 28],
    svg: '<path fill-rule="evenodd" fill="#0b0f15" d="M0 0H64V64H0Z M18 4H46A14 14 0 0 1 60 18V46A14 14 0 0 1 46 60H18A14 14 0 0 1 4 46V18A14 14 0 0 1 18 4Z"/>',
  },
  medallion: circle(88, '#2f3d58', '#151d2b', '#dcb264', 3),
  medallion_red: circle(104, '#c9553f', '#6d2115', '#f0cc84', 3.5),
  round: circle(48, '#f7e7c2', '#d9ba7c', '#c28a35', 2),
  badge: box(28, 24, 11.5, ['#d9ab54', '#9c7029', '#ffe4a8'], { shine: 0.2, border: 11 }),
  badge_red: box(28, 24, 11.5, ['#d5523c', '#9c2f1e', '#f2a390'], { shine: 0.15, border: 11 }),
  red_point: dot(18),
  red_mark: dot(14),
  star_on: star('#ffc74d', '#a8690f'),
  star_off: star('#2b3648', '#3d4a61'),
  divider: fade(200, 2, '#e3bb6a', [
    [0, 0],
    [0.5, 0.9],
    [1, 0],
  ]),
  underline: fade(200, 2, '#e3bb6a', [
    [0, 0.9],
    [1, 0],
  ]),
  ribbon: fade(400, 44, '#8a3324', [
    [0, 0],
    [0.2, 0.92],
    [0.8, 0.92],
    [1, 0],
  ]),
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
      `<defs><radialGradient id="y"><stop offset="0" stop-color="#ffe2a0" stop-opacity=".7"/><stop offset="1" stop-color="#ffe2a0" stop-opacity="0"/></radialGradient></defs>` +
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
  ...MATERIALS,
  ...Object.fromEntries(QUALITY.map((_, quality) => [`slot_${quality}`, slot(quality)])),
};
