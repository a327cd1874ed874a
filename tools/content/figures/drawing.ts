import { INK } from '../draw/ink';

export { GOLD, INK, shade, stroke, times, tone, turn, WOOD } from '../draw/ink';

export type Point = [x: number, y: number];

export const move = (x: number, y: number, body: string, scale = 1): string =>
  `<g transform="translate(${x.toFixed(1)} ${y.toFixed(1)}) scale(${scale})">${body}</g>`;
/** An SVG path through the points. */
export const path = (points: readonly (readonly number[])[]): string =>
  `M${points.map((point) => point.map((value) => value.toFixed(1)).join(' ')).join('L')}`;

/** Widths of outlines. Thick ones keep small figures readable; in large pictures they would look coarse. */
export enum Outline {
  SMALL_FIGURE = 4.4,
  LARGE_FIGURE = 2.8,
}
/** The width of all outlines that are drawn at this moment. */
export let outline: number = Outline.SMALL_FIGURE;

/** Details that only large pictures show. In small ones they would be noise. */
export const fine = (drawing: string): string => (outline === Outline.LARGE_FIGURE ? drawing : '');

/** Calls `draw`, whose drawing gets outlines of the given width. */
export function withOutline<T>(width: Outline, draw: () => T): T {
  const usual = outline;
  outline = width;
  try {
    return draw();
  } finally {
    outline = usual;
  }
}

/**
 * With a width, the path is a thick line, such as a limb. Without one, it is a filled shape. `join` draws one outline
 * around all pieces.
 */
export type Piece = readonly [path: string, colour: string, width?: number];
export const join = (...pieces: (Piece | false | undefined)[]): string =>
  [outline, 0]
    .map((ink) =>
      pieces
        .map((piece) => {
          if (!piece) return '';
          const [d, colour, width = 0] = piece;
          const shown = ink ? INK : colour;
          return `<path d="${d}" fill="${width ? 'none' : shown}" stroke="${shown}" stroke-width="${width + ink}" stroke-linejoin="round" stroke-linecap="round"/>`;
        })
        .join(''),
    )
    .join('');
/** A filled shape with an outline. */
export const part = (d: string, colour: string): string => join([d, colour]);
