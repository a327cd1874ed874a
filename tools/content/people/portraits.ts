import type { Drawing } from '../atlas';
import { colourOf } from '../relief/relief';
import { homeland } from './homeland';
import { lookOf, type Look } from './looks';
import { person } from './person';

/** Enlarges a square part of a drawing to a picture with the side length `size`. `shown` is the side of that part. */
const zoomTo = (body: string, size: number, left: number, top: number, shown: number): string =>
  `<g transform="scale(${size / shown}) translate(${-left} ${-top})">${body}</g>`;

/** Parts of a portrait are larger than those of a small figure by this factor. */
const LARGER_PARTS = 6;
/** How light gives volume to a person that is drawn with `scale` pixels per unit. */
const reliefOf = ({ skin }: Look, scale: number) => ({ scale: scale * LARGER_PARTS, skin: colourOf(`#${skin}`) });

/** The face in front of the land of the hero's realm, for slots, lists and portraits of players. */
export function headOf(id: number, size = 128, look = lookOf(id)): Drawing {
  const shown = 316;
  const zoom = (body: string) => zoomTo(body, size, 42, -58, shown);
  return {
    name: '',
    width: size,
    height: size,
    body: zoom(person(look)),
    relief: reliefOf(look, size / shown),
    behind: zoom(homeland(look)),
  };
}

/** The face of a hero in a round golden frame. */
export function roundHeadOf(id: number, size = 128): Drawing {
  const head = headOf(id, size);
  const radius = size / 2;
  const circle = (distanceFromEdge: number, more = '') =>
    `<circle cx="${radius}" cy="${radius}" r="${radius - distanceFromEdge}"${more}/>`;
  const frame = circle(4, ' fill="none" stroke="#dcb264" stroke-width="4"');
  const cutRound = (body = '') => `<clipPath id="round">${circle(3)}</clipPath><g clip-path="url(#round)">${body}</g>`;
  return { ...head, body: cutRound(head.body) + frame, behind: cutRound(head.behind) };
}

/** The person without a background. The lower edge of the picture cuts the body off. The picture is higher than it is wide. */
export function figureOf(id: number, width = 400): Drawing {
  const scale = width / 400;
  const look = lookOf(id);
  return {
    name: '',
    width,
    height: Math.round(572 * scale),
    body: `<g transform="scale(${scale}) translate(0 92)">${person(look)}</g>`,
    relief: reliefOf(look, scale),
  };
}
