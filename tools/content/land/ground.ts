import { clouds, makeNoise, smooth } from './noise';
import type { Terrain } from './terrain';
import type { Color, Palette } from './palettes';
import { LandSamples } from './LandSamples';
import { colorsByRegion } from './regionColors';

// Paints the ground of a land, pixel by pixel: `paintGround` chooses the colour of a place by its height, its moisture and its
// season, and adds light from the upper left.

/** Distances, in pixels, at which a crest can cast a shadow on a point. */
const SHADOW_DISTANCES = [3, 6, 10, 15, 21];

/** The slope of the ground at a pixel, to the right and down. */
type Slope = readonly [x: number, y: number];

/**
 * Paints the ground, one pixel for each `step` units: colours by height and moisture, light from the north-west, and
 * shadows behind crests. Regions with another season have its colours instead of those of `palette`.
 */
export function paintGround(
  terrain: Terrain,
  palette: Palette,
  step = 1,
): { width: number; height: number; data: Uint8ClampedArray } {
  const width = Math.ceil(terrain.width / step);
  const height = Math.ceil(terrain.height / step);
  const margin = SHADOW_DISTANCES[SHADOW_DISTANCES.length - 1] + 1;
  const columns = width + 2 * margin;
  const { heights, moistures } = new LandSamples(terrain, columns, height + 2 * margin, margin, step);
  const grain = makeNoise(terrain.plan.seed + 77);
  const data = new Uint8ClampedArray(width * height * 4);
  const colorsAt = colorsByRegion(terrain, palette);
  const color: Color = [0, 0, 0];

  for (let row = 0, p = 0; row < height; row++) {
    for (let column = 0; column < width; column++, p += 4) {
      const i = (row + margin) * columns + column + margin;
      const heightHere = heights[i];
      const x = terrain.left + column * step;
      const y = terrain.top + row * step;
      const slope: Slope = [
        ((heights[i + 1] - heights[i - 1]) / (2 * step)) * 150,
        ((heights[i + columns] - heights[i - columns]) / (2 * step)) * 150,
      ];
      const isWater = heightHere < 0;
      const colors = colorsAt(x, y, isWater);
      let light: number;
      if (isWater) {
        mixWater(color, colors, -heightHere, grain(x / 40, y / 40));
        light = 1 + 0.03 * clouds(grain, x / 60, y / 18, 2);
      } else {
        mixLand(color, colors, heightHere, moistures[i], Math.hypot(...slope), () => grain(x / 24, y / 24));
        let shadow = 0;
        for (const distance of SHADOW_DISTANCES)
          shadow = Math.max(shadow, heights[i - distance * (columns + 1)] - heightHere - distance * step * 0.0042);
        light = lightOnSlope(slope, shadow);
      }
      light *= 1 + 0.045 * clouds(grain, x / 9, y / 9, 2);
      // Shaded ground gets a little more blue.
      const cool = Math.max(0, 1 - light);
      data[p] = color[0] * light;
      data[p + 1] = color[1] * (light + cool * 0.04);
      data[p + 2] = color[2] * (light + cool * 0.2);
      data[p + 3] = 255;
    }
  }
  return { width, height, data };
}

function mix(color: Color, other: Color, share: number): void {
  for (let channel = 0; channel < 3; channel++) color[channel] += (other[channel] - color[channel]) * share;
}

/** Sets `color` to that of water of this depth. Two lines of foam follow the shore; `noise` makes them uneven. */
function mixWater(color: Color, colors: Palette, depth: number, noise: number): void {
  [color[0], color[1], color[2]] = colors.water;
  mix(color, colors.deep, smooth(0, 0.16, depth));
  const distanceFromFoam = Math.abs(((depth * 55 + 0.35 * noise) % 1) - 0.5);
  if (depth < 0.036)
    mix(color, colors.foam, 0.5 * (1 - smooth(0.1, 0.24, distanceFromFoam)) * (1 - smooth(0.01, 0.036, depth)));
}

/** Sets `color` to that of the land: from the sand of the shore over meadows, woods and hills to rock and snow. */
function mixLand(
  color: Color,
  colors: Palette,
  height: number,
  moisture: number,
  steepness: number,
  noise: () => number,
): void {
  [color[0], color[1], color[2]] = colors.sand;
  mix(color, colors.meadow, smooth(0.012, 0.06, height));
  mix(color, colors.grass, smooth(-0.22, 0.24, moisture) * smooth(0.02, 0.08, height));
  mix(color, colors.wood, smooth(0.14, 0.42, moisture) * 0.75 * smooth(0.05, 0.12, height));
  mix(color, colors.hill, smooth(0.24, 0.36, height) * 0.7);
  const steepRock = smooth(0.55, 1.1, steepness) * smooth(0.16, 0.26, height);
  mix(color, colors.rock, Math.max(smooth(0.38, 0.56, height), steepRock));
  mix(color, colors.high, smooth(0.56, 0.72, height));
  if (colors.snow)
    mix(color, colors.snow, smooth(0.74, 0.84, height + 0.05 * noise()) * (1 - smooth(1.2, 2.2, steepness) * 0.5));
}

/** The light on a slope, 1 on average. `shadow` is by how much a crest rises above the line from here to the light. */
function lightOnSlope([slopeX, slopeY]: Slope, shadow: number): number {
  const length = Math.sqrt(slopeX * slopeX + slopeY * slopeY + 1);
  const lightFromSlope = (0.52 * slopeX + 0.6 * slopeY) / length;
  const light = 1.02 + 0.42 * lightFromSlope - Math.min(0.3, shadow * 3.2);
  return light < 1 ? 0.36 + 0.64 * light : light;
}
