import type { ImageData } from '@napi-rs/canvas';
import { type Material, materialOf, SKIN } from './materials';
import { surfaceOf } from './surface';

// Gives flat drawings volume. `surfaceOf` turns the drawing into a surface with heights, and `giveVolume` lights each pixel by
// the direction in which its part of the surface looks.

export type Colour = readonly [red: number, green: number, blue: number];

/** The height of figures and items in the units of `Relief.scale`. */
export const DRAWING_HEIGHT = 100;

export interface Relief {
  /** Pixels per unit of a drawing that is `DRAWING_HEIGHT` units high. */
  scale: number;
  /** The colour of skin. Faces are one round form: the lines in them are no edges. */
  skin?: Colour;
}

/** The same relief for a drawing that is enlarged by `factor`. */
export const scaled = (relief: Relief, factor: number): Relief => ({ ...relief, scale: relief.scale * factor });

/** The red, green and blue of a colour such as "#e9bd92". */
export const colourOf = (hex: string): Colour => [1, 3, 5].map((at) => parseInt(hex.slice(at, at + 2), 16)) as never;

/** The direction to the light: from the upper left, in front of the picture. The length is 1. */
const LIGHT = [-0.5, -0.66, 0.56] as const;
/** The direction halfway between the light and the viewer, in which polished surfaces shine. */
const SHINE = [-0.283, -0.374, 0.883] as const;

const WARM_LIGHT: Colour = [255, 246, 220];
const LIGHT_FROM_BEHIND: Colour = [255, 216, 150];

/**
 * Gives a flat drawing volume: light on the upper left of each round form, shade on the lower right, and shine on gold and
 * steel.
 */
export function giveVolume(picture: ImageData, relief: Relief): void {
  const { data, width, height } = picture;
  const { heights, toEmpty, isEmpty, isInk, isSkin } = surfaceOf(picture, relief);
  for (let y = 1; y < height - 1; y++) {
    for (let x = 1; x < width - 1; x++) {
      const i = y * width + x;
      if (isEmpty[i]) continue;
      const slopeX = (heights[i + 1] - heights[i - 1]) / 2;
      const slopeY = (heights[i + width] - heights[i - width]) / 2;
      const direction = directionOf(slopeX, slopeY);
      const at = i * 4;
      if (isInk[i]) tint(data, at, WARM_LIGHT, Math.min(0.45, Math.max(0, brightnessOf(direction)) * 0.25));
      else {
        const material = isSkin[i] ? SKIN : materialOf(data[at], data[at + 1], data[at + 2]);
        const isNearOutline = toEmpty[i] < 4 * relief.scale;
        lightPixel(data, at, direction, material, isNearOutline);
      }
    }
  }
}

/** The direction in which a part of the surface looks. The length is 1. */
type Direction = readonly [toRight: number, toBottom: number, towardsViewer: number];

function directionOf(slopeX: number, slopeY: number): Direction {
  const towardsViewer = 1 / Math.hypot(slopeX, slopeY, 1);
  return [-slopeX * towardsViewer, -slopeY * towardsViewer, towardsViewer];
}

/** Above 0 in the light and below 0 in the shade. Flat surfaces have 0, so that they keep their colour. */
const brightnessOf = ([toRight, toBottom, towardsViewer]: Direction): number =>
  toRight * LIGHT[0] + toBottom * LIGHT[1] + (towardsViewer - 1) * LIGHT[2];

/** Lights or shades the pixel at index `at`. At the right outline, a second light shines from behind. */
function lightPixel(
  data: Uint8ClampedArray,
  at: number,
  direction: Direction,
  material: Material,
  isNearOutline: boolean,
): void {
  const [toRight, toBottom, towardsViewer] = direction;
  const brightness = brightnessOf(direction);
  if (brightness < 0) darken(data, at, material.shadow, Math.min(0.8, -brightness * material.depth));
  else tint(data, at, WARM_LIGHT, Math.min(0.45, brightness * 0.5));

  const facesShine = toRight * SHINE[0] + toBottom * SHINE[1] + towardsViewer * SHINE[2];
  tint(data, at, [255, 255, 255], Math.max(0, facesShine) ** material.polish * material.shine);

  const facesRight = toRight * 0.85 + toBottom * 0.2 - 0.5;
  if (isNearOutline && facesRight > 0) tint(data, at, LIGHT_FROM_BEHIND, facesRight * 0.75);
}

/** Mixes the pixel at index `at` with a colour. */
function tint(data: Uint8ClampedArray, at: number, colour: Colour, share: number): void {
  for (let channel = 0; channel < 3; channel++) data[at + channel] += (colour[channel] - data[at + channel]) * share;
}

/** Puts the pixel at index `at` into the shade, where colours become deeper instead of grey. */
function darken(data: Uint8ClampedArray, at: number, shadow: Colour, share: number): void {
  for (let channel = 0; channel < 3; channel++) {
    const value = data[at + channel];
    const deepValue = value * (0.26 + (0.3 * value) / 255) + shadow[channel] * 0.25;
    data[at + channel] = value + (deepValue - value) * share;
  }
}
