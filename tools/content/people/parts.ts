import { INK } from '../draw/ink';

/** The colours of a person's clothes and weapons, by part. */
export interface Colours {
  team: string;
  trim: string;
  metal: string;
  steel: string;
  paint: string;
  hat: string;
  fur: string;
  spots?: boolean;
}

export type Part = (colours: Colours) => string;

/** A filled shape. The group around it sets the outline. */
export const part = (path: string, colour: string): string => `<path d="${path}" fill="${colour}"/>`;
/** Shade or light, without an outline. */
export const tint = (path: string, opacity = 0.2, colour = '#000'): string =>
  `<path d="${path}" fill="${colour}" opacity="${opacity}" stroke="none"/>`;
export const line = (path: string, colour = INK, width = 10): string =>
  `<path d="${path}" fill="none" stroke="${colour}" stroke-width="${width}"/>`;
/** Moves a drawing, turns it clockwise by an angle in degrees, and scales it. */
export const at = (x: number, y: number, angle: number, body: string, scale = 1): string =>
  `<g transform="translate(${x} ${y}) rotate(${angle}) scale(${scale})">${body}</g>`;
/** Fur, wool or curls: a ball at each point, with one outline around all of them. */
export const fluff = (radius: number, colour: string, ...points: [number, number][]): string =>
  [1, 0]
    .map((ink) =>
      points
        .map(
          ([x, y]) =>
            `<circle cx="${x}" cy="${y}" r="${radius + ink * radius * 0.2}" fill="${ink ? INK : colour}" stroke="none"/>`,
        )
        .join(''),
    )
    .join('');
/** A small cut gem. `r` is half its width. */
export const gem = (x: number, y: number, colour = '#57b8e8', r = 24): string =>
  part(`M${x} ${y - r * 1.3} L${x + r} ${y} L${x} ${y + r * 1.3} L${x - r} ${y}Z`, colour) +
  tint(`M${x} ${y - r * 0.9} L${x - r * 0.6} ${y} H${x}Z`, 0.7, '#fff');
