import type { Drawing } from '../atlas';
import { homeland, lookOf, person } from './person';

/** Enlarges a square part of a drawing to a picture with the side length `size`. `shown` is the side of that part. */
const zoomTo = (body: string, size: number, left: number, top: number, shown: number): string =>
  `<g transform="scale(${size / shown}) translate(${-left} ${-top})">${body}</g>`;

/** The face in front of the land of the hero's realm, for slots, lists and portraits of players. */
export function headOf(id: number, size = 128, look = lookOf(id)): Drawing {
  return { name: '', width: size, height: size, body: zoomTo(homeland(look) + person(look), size, 42, -58, 316) };
}

/** The face of a hero in a round golden frame. */
export function roundHeadOf(id: number, size = 128): Drawing {
  const { body } = headOf(id, size);
  const radius = size / 2;
  const circle = (distanceFromEdge: number, more = '') =>
    `<circle cx="${radius}" cy="${radius}" r="${radius - distanceFromEdge}"${more}/>`;
  const frame = circle(4, ' fill="none" stroke="#dcb264" stroke-width="4"');
  return {
    name: '',
    width: size,
    height: size,
    body: `<clipPath id="round">${circle(3)}</clipPath><g clip-path="url(#round)">${body}</g>${frame}`,
  };
}

/** The person without a background. The lower edge of the picture cuts the body off. The picture is higher than it is wide. */
export function figureOf(id: number, width = 400): Drawing {
  const scale = width / 400;
  return {
    name: '',
    width,
    height: Math.round(572 * scale),
    body: `<g transform="scale(${scale}) translate(0 92)">${person(lookOf(id))}</g>`,
  };
}
