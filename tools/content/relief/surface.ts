import type { ImageData } from '@napi-rs/canvas';
import { blurred, distancesTo } from './fields';
import type { Colour, Relief } from './relief';

// Computes a surface over a flat drawing. Each part between two dark lines is a round form, highest in its middle. These small
// forms lie on larger ones: limbs and the whole body, which are highest where the outline is far away.

/** Radii of the roundings, in units of the drawing: of details, of limbs and of whole bodies. */
const DETAIL = 5;
const LIMB = 11.5;
const BODY = 32;

/** Colours with a lower brightness, of 255, are ink: the lines between two parts. */
const BRIGHTEST_INK = 46;
const LOWEST_SOLID_ALPHA = 160;

/** What `surfaceOf` has found out about each pixel of a drawing. */
export interface Surface {
  /** Height in pixels towards the viewer. */
  heights: Float32Array;
  /** Distance in pixels from the nearest empty pixel. */
  toEmpty: Float32Array;
  isEmpty: Uint8Array;
  /** Whether the pixel is a dark line, or empty. */
  isInk: Uint8Array;
  isSkin: Uint8Array;
}

export function surfaceOf(picture: ImageData, { scale, skin }: Relief): Surface {
  const { width, height } = picture;
  const { isEmpty, isInk, isSkin } = sortPixels(picture, skin);

  // Lines in a face are no edges, because a face is one round form.
  const toSkin = skin && distancesTo(isSkin, width, height);
  const isLineInFace = (i: number) => !isEmpty[i] && !!toSkin && toSkin[i] < 2 * scale;
  const toEdge = distancesTo(
    isInk.map((ink, i) => (ink && !isLineInFace(i) ? 1 : 0)),
    width,
    height,
  );
  const toEmpty = distancesTo(isEmpty, width, height);

  // Faces are flatter than other parts.
  const skinShare = skin && blurred(Float32Array.from(isSkin), width, height, 1.5 * scale);
  const faceShare = (i: number) => (skinShare ? skinShare[i] : 0);
  const details = toEdge.map((distance, i) => rounding(distance, DETAIL * scale) * (1 - 0.75 * faceShare(i)));
  const body = toEmpty.map(
    (distance, i) =>
      rounding(distance, LIMB * scale) * (0.7 - 0.3 * faceShare(i)) + rounding(distance, BODY * scale) * 0.6,
  );

  // Distances have ridges where two edges are equally near. The larger forms must not show them.
  const softDetails = blurred(details, width, height, 0.68 * scale);
  const softBody = blurred(body, width, height, 2 * scale);
  return { heights: softDetails.map((detail, i) => detail + softBody[i]), toEmpty, isEmpty, isInk, isSkin };
}

/** Which pixels are empty, ink (or empty), and skin: 1 or 0 each. */
function sortPixels({ data, width, height }: ImageData, skin?: Colour) {
  const size = width * height;
  const [isEmpty, isInk, isSkin] = [new Uint8Array(size), new Uint8Array(size), new Uint8Array(size)];
  for (let i = 0, at = 0; i < size; i++, at += 4) {
    const [red, green, blue] = [data[at], data[at + 1], data[at + 2]];
    if (data[at + 3] < LOWEST_SOLID_ALPHA) isEmpty[i] = isInk[i] = 1;
    else if (0.3 * red + 0.59 * green + 0.11 * blue < BRIGHTEST_INK) isInk[i] = 1;
    else if (skin && Math.abs(red - skin[0]) + Math.abs(green - skin[1]) + Math.abs(blue - skin[2]) < 30) isSkin[i] = 1;
  }
  return { isEmpty, isInk, isSkin };
}

/** Height of a rounded edge at a distance from the edge. From `radius` on it is flat. */
function rounding(distance: number, radius: number): number {
  const share = Math.min(1, distance / radius);
  return radius * Math.sqrt(share * (2 - share));
}
