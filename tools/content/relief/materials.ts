import type { Colour } from './relief';

/** How a material takes light. `shadow` is the colour towards which it darkens. */
export interface Material {
  shadow: Colour;
  depth: number;
  shine: number;
  /** The higher, the smaller and sharper the shine. */
  polish: number;
}
const CLOTH: Material = { shadow: [70, 26, 62], depth: 0.95, shine: 0.08, polish: 16 };
export const SKIN: Material = { shadow: [70, 26, 62], depth: 0.7, shine: 0.06, polish: 16 };
const GOLD: Material = { shadow: [120, 52, 20], depth: 1.1, shine: 0.8, polish: 44 };
const STEEL: Material = { shadow: [50, 54, 96], depth: 1.1, shine: 0.6, polish: 44 };

/** The material of a pixel by its colour. Bright yellow is gold, and bright cool grey is steel. */
export function materialOf(red: number, green: number, blue: number): Material {
  const brightest = Math.max(red, green, blue);
  const saturation = brightest ? 1 - Math.min(red, green, blue) / brightest : 0;
  const isYellow = red >= green && green > blue && green > red * 0.66;
  if (saturation > 0.35 && isYellow && brightest > 150) return GOLD;
  return saturation < 0.16 && blue > red && brightest > 120 ? STEEL : CLOTH;
}
