import type { ImageData } from '@napi-rs/canvas';
import { blurred, distancesTo } from './fields';

// Gives flat drawings volume. `giveVolume` treats each part between two dark lines as if it were round: light on the
// upper left, and shade on the lower right.

type Colour = readonly [red: number, green: number, blue: number];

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

/** Radii of the roundings, in units of the drawing: of details, of limbs and of whole bodies. */
const DETAIL = 5;
const LIMB = 11.5;
const BODY = 32;

/** Colours with a lower brightness, of 255, are ink: the lines between two parts. */
const BRIGHTEST_INK = 46;
const LOWEST_SOLID_ALPHA = 160;

const WARM_LIGHT: Colour = [255, 246, 220];
const LIGHT_FROM_BEHIND: Colour = [255, 216, 150];

/** How a material takes light. `shadow` is the colour towards which it darkens. */
interface Material {
  shadow: Colour;
  depth: number;
  shine: number;
  /** The higher, the smaller and sharper the shine. */
  polish: number;
}
const CLOTH: Material = { shadow: [70, 26, 62], depth: 0.95, shine: 0.08, polish: 16 };
const SKIN: Material = { shadow: [70, 26, 62], depth: 0.7, shine: 0.06, polish: 16 };
const GOLD: Material = { shadow: [120, 52, 20], depth: 1.1, shine: 0.8, polish: 44 };
const STEEL: Material = { shadow: [50, 54, 96], depth: 1.1, shine: 0.6, polish: 44 };

/** Bright yellow is gold, and bright cool grey is steel. */
function materialOf(red: number, green: number, blue: number): Material {
  const brightest = Math.max(red, green, blue);
  const saturation = brightest ? 1 - Math.min(red, green, blue) / brightest : 0;
  const isYellow = red >= green && green > blue && green > red * 0.66;
  if (saturation > 0.35 && isYellow && brightest > 150) return GOLD;
  return saturation < 0.16 && blue > red && brightest > 120 ? STEEL : CLOTH;
}

/** Height of a rounded edge at a distance from the edge. From `radius` on it is flat. */
function rounding(distance: number, radius: number): number {
  const share = Math.min(1, distance / radius);
  return radius * Math.sqrt(share * (2 - share));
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

/**
 * Gives a flat drawing volume, as if each part between two dark lines were round: light on the upper left, shade on the
 * lower right, and shine on gold and steel.
 */
export function giveVolume(picture: ImageData, { scale, skin }: Relief): void {
  const { data, width, height } = picture;
  const { isEmpty, isInk, isSkin } = sortPixels(picture, skin);

  const toSkin = skin && distancesTo(isSkin, width, height);
  const isLineInFace = (i: number) => !isEmpty[i] && !!toSkin && toSkin[i] < 2 * scale;
  const toEdge = distancesTo(
    isInk.map((ink, i) => (ink && !isLineInFace(i) ? 1 : 0)),
    width,
    height,
  );
  const toEmpty = distancesTo(isEmpty, width, height);
  const skinShare = skin && blurred(Float32Array.from(isSkin), width, height, 1.5 * scale);
  const faceShare = (i: number) => (skinShare ? skinShare[i] : 0);
  const details = toEdge.map((distance, i) => rounding(distance, DETAIL * scale) * (1 - 0.75 * faceShare(i)));
  const body = toEmpty.map(
    (distance, i) =>
      rounding(distance, LIMB * scale) * (0.7 - 0.3 * faceShare(i)) + rounding(distance, BODY * scale) * 0.6,
  );
  const softDetails = blurred(details, width, height, 0.68 * scale);
  // Distances have ridges where two edges are equally near. The larger forms must not show them.
  const softBody = blurred(body, width, height, 2 * scale);
  const surface = softDetails.map((detail, i) => detail + softBody[i]);

  for (let y = 1; y < height - 1; y++) {
    for (let x = 1; x < width - 1; x++) {
      const i = y * width + x;
      if (isEmpty[i]) continue;
      const slopeX = (surface[i + 1] - surface[i - 1]) / 2;
      const slopeY = (surface[i + width] - surface[i - width]) / 2;
      // The direction in which the surface looks, with the length 1.
      const towardsViewer = 1 / Math.hypot(slopeX, slopeY, 1);
      const [toRight, toBottom] = [-slopeX * towardsViewer, -slopeY * towardsViewer];
      // Flat surfaces keep their colour.
      const brightness = toRight * LIGHT[0] + toBottom * LIGHT[1] + (towardsViewer - 1) * LIGHT[2];

      const at = i * 4;
      if (isInk[i]) {
        tint(data, at, WARM_LIGHT, Math.min(0.45, Math.max(0, brightness) * 0.25));
        continue;
      }
      const material = isSkin[i] ? SKIN : materialOf(data[at], data[at + 1], data[at + 2]);
      if (brightness < 0) darken(data, at, material.shadow, Math.min(0.8, -brightness * material.depth));
      else tint(data, at, WARM_LIGHT, Math.min(0.45, brightness * 0.5));
      const facesShine = toRight * SHINE[0] + toBottom * SHINE[1] + towardsViewer * SHINE[2];
      tint(data, at, [255, 255, 255], Math.max(0, facesShine) ** material.polish * material.shine);
      const isNearOutline = toEmpty[i] < 4 * scale;
      const facesRight = toRight * 0.85 + toBottom * 0.2 - 0.5;
      if (isNearOutline && facesRight > 0) tint(data, at, LIGHT_FROM_BEHIND, facesRight * 0.75);
    }
  }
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
