/** A drawn background or frame, in stage units. `grid` holds the widths of the borders that are not stretched. */
export interface Skin {
  width: number;
  height: number;
  /** Left, top, right, bottom. */
  grid?: [number, number, number, number];
  /** Pixels per unit. Soft light needs fewer than sharp edges. */
  density?: number;
  svg: string;
}

// Parts of the drawings. Each skin is an SVG of its own, so the ids of its gradients are unique only inside of it.

/** Place in the gradient from 0 to 1, colour, and opacity. */
export type Stop = [at: number, color: string, opacity?: number];

const stopsOf = (stops: Stop[]): string =>
  stops
    .map(([at, color, opacity = 1]) => `<stop offset="${at}" stop-color="${color}" stop-opacity="${opacity}"/>`)
    .join('');

/** A colour that changes from the top to the bottom of a shape, or from its left to its right. */
export const gradient = (id: string, stops: Stop[], direction: 'down' | 'across' | 'diagonal' = 'down'): string => {
  const [x, y] = { down: [0, 1], across: [1, 0], diagonal: [1, 1] }[direction];
  return `<linearGradient id="${id}" x1="0" y1="0" x2="${x}" y2="${y}">${stopsOf(stops)}</linearGradient>`;
};

/** Light that spreads from a point of a shape. `place` holds further attributes, such as `cy=".2"`. */
export const light = (id: string, stops: Stop[], place = ''): string =>
  `<radialGradient id="${id}" ${place}>${stopsOf(stops)}</radialGradient>`;

/** A rounded rectangle at the same distance from all edges of a picture. */
export const inset = (width: number, height: number, distance: number, corner: number, paint: string): string =>
  `<rect x="${distance}" y="${distance}" width="${width - 2 * distance}" height="${height - 2 * distance}" rx="${corner}" ${paint}/>`;

/** Draws something in the upper left corner, and its mirror images in the other corners. */
export const inCorners = (width: number, height: number, body: string): string =>
  [
    'translate(0 0)',
    `translate(${width} 0) scale(-1 1)`,
    `translate(0 ${height}) scale(1 -1)`,
    `translate(${width} ${height}) scale(-1 -1)`,
  ]
    .map((place) => `<g transform="${place}">${body}</g>`)
    .join('');

/** Gold that reflects the light from the upper left. */
export const GILDED: Stop[] = [
  [0, '#ffe9b0'],
  [0.35, '#d9a548'],
  [0.6, '#9c6a26'],
  [1, '#d6a24a'],
];
