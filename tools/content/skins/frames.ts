import { gradient, GILDED, inCorners, inset, type Skin, type Stop } from './skin';

/** Old bronze, for the quiet edges of boxes inside a window. */
const BRONZE: Stop[] = [
  [0, '#b48d54'],
  [0.4, '#6f5430'],
  [1, '#4a381f'],
];

/** Pixels around a window for its shadow. */
const SHADOW = 8;

/** Seven transparent rectangles over each other, which look like a soft shadow. */
const softShadow = (width: number, height: number, corner: number): string =>
  Array.from(
    { length: 7 },
    (_, i) =>
      `<rect x="${i + 1}" y="${i + 2}" width="${width - 2 * i - 2}" height="${height - 2 * i - 2}" rx="${corner + 7 - i}" fill="#000" opacity=".07"/>`,
  ).join('');

/** A window's ground with its golden frame. */
function window(face: Stop[]): Skin {
  const size = 96;
  const border = SHADOW + 12;
  const at = (distance: number, corner: number, paint: string) => inset(size, size, SHADOW + distance, corner, paint);
  return {
    width: size,
    height: size,
    grid: [border, border, border, border],
    svg:
      `<defs>${gradient('face', face)}${gradient('gold', GILDED, 'diagonal')}</defs>` +
      softShadow(size, size, 10) +
      at(-0.5, 10, 'fill="#120c07"') +
      at(1, 9, 'fill="url(#face)"') +
      at(1.8, 8.5, 'fill="none" stroke="url(#gold)" stroke-width="2.6"') +
      at(3.8, 7, 'fill="none" stroke="#0b0805" stroke-width="1.4" stroke-opacity=".7"') +
      at(6, 5, 'fill="none" stroke="#d9a548" stroke-opacity=".38"'),
  };
}

/** Golden brackets for the corners of a window, drawn over its title bar. */
function corners(): Skin {
  const size = 80;
  const bracket =
    '<path d="M1 14Q1 1 14 1H37L31 7.5H20Q16 7.5 15.5 11Q15 15.5 11 15.5Q7.5 16 7.5 20V31L1 37Z" fill="url(#gold)" stroke="#1c1007" stroke-width="1.5" stroke-linejoin="round"/>' +
    '<path d="M3.2 30V15Q3.2 3.2 15 3.2H31" fill="none" stroke="#fff3c8" stroke-opacity=".75" stroke-width="1.1"/>' +
    '<circle cx="9.6" cy="9.6" r="3.4" fill="#7d1d1c" stroke="#1c1007" stroke-width="1"/><circle cx="8.7" cy="8.6" r="1.2" fill="#ffb9a0"/>';
  return {
    width: size,
    height: size,
    grid: [38, 38, 38, 38],
    svg: `<defs>${gradient(
      'gold',
      [
        [0, '#ffe7ac'],
        [0.5, '#d39d43'],
        [1, '#8a5a1f'],
      ],
      'diagonal',
    )}</defs>${inCorners(size, size, bracket)}`,
  };
}

/** Brown leather with a light in its middle, for titles. */
const head: Skin = {
  width: 160,
  height: 56,
  grid: [12, 12, 12, 6],
  svg:
    `<defs>${gradient('leather', [
      [0, '#4d3520'],
      [0.3, '#3a2717'],
      [1, '#22160c'],
    ])}${gradient(
      'middle',
      [
        [0.08, '#f0a850', 0],
        [0.5, '#f0a850', 0.2],
        [0.92, '#f0a850', 0],
      ],
      'across',
    )}</defs>` +
    '<path d="M0 56V8A8 8 0 0 1 8 0H152A8 8 0 0 1 160 8V56Z" fill="url(#leather)"/>' +
    '<path d="M0 56V8A8 8 0 0 1 8 0H152A8 8 0 0 1 160 8V56Z" fill="url(#middle)"/>' +
    '<path d="M6 1H154" stroke="#ffe0a8" stroke-opacity=".25"/><rect y="53" width="160" height="3" fill="#0d0804" opacity=".55"/>',
};

/** A jewel between two leaves, for the middle of the line below a title. */
const jewel: Skin = {
  width: 84,
  height: 16,
  svg:
    `<defs>${gradient('gold', GILDED)}</defs>` +
    ['', 'translate(84 0) scale(-1 1)']
      .map(
        (place) =>
          `<path transform="${place}" d="M34 8Q27 1.5 17 5Q11 7 1 8Q11 9 17 11Q27 14.5 34 8Z" fill="url(#gold)" stroke="#1c1007" stroke-width="1.2" stroke-linejoin="round"/>`,
      )
      .join('') +
    '<path d="M42 .8L49.5 8L42 15.2L34.5 8Z" fill="url(#gold)" stroke="#1c1007" stroke-width="1.2"/><path d="M42 4L46.2 8L42 12L37.8 8Z" fill="#b5302a"/><path d="M42 4L37.8 8H42Z" fill="#ff9c86"/>',
};

interface BoxOptions {
  /** Width of the border that keeps its size when the box is stretched. */
  border?: number;
  /** Colours of the edge, from its upper to its lower end. */
  edge?: Stop[];
  edgeWidth?: number;
  /** Opacity of the light on the upper edge. Boxes without it look sunken. */
  shine?: number;
  opacity?: number;
  /** Further elements over the face. */
  more?: string;
}

/** A box with a thin dark outline, an edge of metal, and light on its upper edge. */
export function box(width: number, height: number, corner: number, face: Stop[], options: BoxOptions = {}): Skin {
  const { border = corner + 4, edge = BRONZE, edgeWidth = 1.2, shine = 0.14, opacity = 1, more = '' } = options;
  const at = (distance: number, round: number, paint: string) =>
    inset(width, height, distance, Math.max(round, 0), paint);
  const upperLight = `<path d="M${corner + 1} ${2.6 + edgeWidth / 2}H${width - corner - 1}" stroke="#fff3d8" stroke-opacity="${shine}"/>`;
  const upperShade = `<path d="M${corner - 1} ${2.4 + edgeWidth / 2}H${width - corner + 1}" stroke="#000" stroke-width="2.4" stroke-opacity=".4"/>`;
  return {
    width,
    height,
    grid: [border, border, border, border],
    svg:
      `<defs>${gradient('face', face)}${gradient('edge', edge)}</defs>` +
      at(0.6, corner + 0.5, 'fill="none" stroke="#080604" stroke-opacity=".75" stroke-width="1.2"') +
      at(1.2, corner, `fill="url(#face)" fill-opacity="${opacity}"`) +
      (shine ? upperLight : upperShade) +
      more +
      at(1 + edgeWidth / 2, corner - 0.4, `fill="none" stroke="url(#edge)" stroke-width="${edgeWidth}"`),
  };
}

/** Small golden angles in the corners of a box. */
const angles = (size: number): string =>
  inCorners(
    size,
    size,
    '<path d="M5 12.5V8Q5 5 8 5H12.5" fill="none" stroke="#e3b25c" stroke-opacity=".75" stroke-width="1.4"/>',
  );

const plate = (top: string, bottom: string, edge: string): Skin =>
  box(
    28,
    28,
    6,
    [
      [0, top],
      [1, bottom],
    ],
    { edgeWidth: 2.5, edge: [[0, edge]], shine: 0.35 },
  );

export const FRAMES: Record<string, Skin> = {
  window: window([
    [0.1, '#353a4c'],
    [0.45, '#1f2536'],
    [0.9, '#141925'],
  ]),
  popup: window([
    [0.1, '#3d4155'],
    [0.45, '#252b3e'],
    [0.9, '#181d2b'],
  ]),
  window_corners: corners(),
  head,
  jewel,
  panel: box(
    56,
    56,
    7,
    [
      [0, '#2a3043'],
      [0.5, '#1d2232'],
      [1, '#161a26'],
    ],
    { opacity: 0.95, border: 15, more: angles(56) },
  ),
  well: box(
    32,
    32,
    6,
    [
      [0, '#08080b'],
      [1, '#14141b'],
    ],
    {
      opacity: 0.78,
      shine: 0,
      edgeWidth: 1,
      edge: [
        [0, '#2a241c'],
        [1, '#6b5535'],
      ],
    },
  ),
  row: box(
    32,
    40,
    6,
    [
      [0, '#333a50'],
      [0.5, '#262c3f'],
      [1, '#1c2130'],
    ],
    {
      edgeWidth: 1,
      edge: [
        [0, '#5f5138'],
        [1, '#3d3527'],
      ],
    },
  ),
  row_on: box(
    32,
    40,
    6,
    [
      [0, '#55431f'],
      [0.5, '#3d2f18'],
      [1, '#2a2010'],
    ],
    { edgeWidth: 1.8, edge: GILDED, shine: 0.25 },
  ),
  /** The first place of a ranking: red like velvet, without ornaments that the rewards would cover. */
  row_first: box(
    32,
    40,
    6,
    [
      [0, '#7a222c'],
      [0.5, '#5a1621'],
      [1, '#3c0d17'],
    ],
    { edgeWidth: 1.8, edge: GILDED, shine: 0.25 },
  ),
  /** The square of a check box. */
  box: box(
    28,
    28,
    6,
    [
      [0, '#0d0e13'],
      [1, '#171a22'],
    ],
    { shine: 0, edge: GILDED },
  ),
  paper: box(
    40,
    40,
    6,
    [
      [0, '#f7ecd0'],
      [0.6, '#ecdfbd'],
      [1, '#d9c89c'],
    ],
    {
      shine: 0.9,
      edge: [
        [0, '#c9ab6c'],
        [1, '#8f6f3a'],
      ],
      more: inset(40, 40, 4.5, 3.5, 'fill="none" stroke="#a5844a" stroke-opacity=".45"'),
    },
  ),
  glass: box(
    40,
    40,
    9,
    [
      [0, '#1c1e28'],
      [1, '#0f1118'],
    ],
    { opacity: 0.84, edgeWidth: 1.4, edge: GILDED, shine: 0.2 },
  ),
  pill: box(
    36,
    34,
    15.5,
    [
      [0, '#1d1c1e'],
      [1, '#0c0b0d'],
    ],
    { border: 16, shine: 0.1 },
  ),
  /** Plates with the names of skills in battles, in the colours of the player's side and of the enemy. */
  plate_blue: plate('#4a8be4', '#234f9c', '#0d1726'),
  plate_red: plate('#df5a45', '#96281a', '#260d0a'),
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
  shade: {
    width: 24,
    height: 24,
    grid: [12, 12, 12, 12],
    svg: '<rect x="1" y="1" width="22" height="22" rx="8" fill="#0b0a0c" fill-opacity=".7"/>',
  },
};
