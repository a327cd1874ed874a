/** The common style of people, things and places: dark outlines, flat colours, and one light from the north-west. */
export const INK = '#1d1a1c';
export const GOLD = '#e2b04a';
export const WOOD = '#8a6236';
export const BONE = '#eee2c6';
export const SILK = '#f3ead6';

/** Colours of the two sides of a battle. */
export const SIDES = { blue: '#3f6fb5', red: '#c0483a' };

const channels = (color: string) => [1, 3, 5].map((at) => parseInt(color.slice(at, at + 2), 16));
const hex = (values: number[]) =>
  `#${values
    .map((value) =>
      Math.max(0, Math.min(255, Math.round(value)))
        .toString(16)
        .padStart(2, '0'),
    )
    .join('')}`;

/** Mixes two colours. With `share` 0 the result is the first colour, with 1 the second. */
export function mix(from: string, to: string, share: number): string {
  const other = channels(to);
  return hex(channels(from).map((value, i) => value + (other[i] - value) * share));
}

/** Makes a colour darker (factor below 1) or brighter (above 1). */
export const shade = (color: string, factor: number): string => hex(channels(color).map((value) => value * factor));
/** The colour where light falls on it: warmer and brighter. */
export const lit = (color: string, share = 0.45): string => mix(color, '#fff8e0', share);
/** The colour in the shade: cooler and darker. */
export const dim = (color: string, share = 0.36): string => mix(color, '#1c1838', share);

/** Repeats a drawing. `draw` gets the number of the copy, from 0. */
export const times = (count: number, draw: (i: number) => string): string =>
  Array.from({ length: count }, (_, i) => draw(i)).join('');

// Drawings as SVG elements. A `path` is the data of an SVG path.

/** A filled shape with an outline. */
export const shape = (path: string, color: string, width = 2.2): string =>
  `<path d="${path}" fill="${color}" stroke="${INK}" stroke-width="${width}" stroke-linejoin="round" stroke-linecap="round"/>`;

/** Shade, light or colour without an outline. */
export const tone = (path: string, color = '#000', opacity = 0.2): string =>
  `<path d="${path}" fill="${color}" opacity="${opacity}"/>`;

export const stroke = (path: string, color = INK, width = 1.5, opacity = 1): string =>
  `<path d="${path}" fill="none" stroke="${color}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"${opacity < 1 ? ` opacity="${opacity}"` : ''}/>`;

export const move = (x: number, y: number, body: string, scale = 1): string =>
  `<g transform="translate(${x.toFixed(1)} ${y.toFixed(1)})${scale === 1 ? '' : ` scale(${scale})`}">${body}</g>`;

/** Turns a drawing clockwise around a point, by an angle in degrees. */
export const turn = (angle: number, x: number, y: number, body: string): string =>
  `<g transform="rotate(${angle.toFixed(1)} ${x} ${y})">${body}</g>`;
