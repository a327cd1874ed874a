import { clouds, makeNoise, smooth } from './noise';
import type { Terrain } from './terrain';

// Paints the ground of a land, pixel by pixel: `paintGround` chooses the colour of a place by its height, its moisture and its
// season, and adds light from the upper left.

type Color = [red: number, green: number, blue: number];

/** The colours of a land, from deep water to the summits. */
interface Palette {
  deep: Color;
  water: Color;
  foam: Color;
  sand: Color;
  meadow: Color;
  grass: Color;
  wood: Color;
  hill: Color;
  rock: Color;
  high: Color;
  /** Colour of high ground, for maps without drawn peaks. */
  snow?: Color;
}

export const SUMMER: Palette = {
  deep: [62, 104, 124],
  water: [112, 160, 168],
  foam: [214, 226, 212],
  sand: [226, 208, 158],
  meadow: [201, 191, 126],
  grass: [160, 170, 100],
  wood: [118, 140, 82],
  hill: [178, 166, 108],
  rock: [158, 130, 98],
  high: [184, 162, 132],
};

/** Colours for land without drawn trees and peaks. */
export const BARE_LAND: Palette = { ...SUMMER, snow: [242, 238, 226] };

const AUTUMN: Palette = {
  ...SUMMER,
  meadow: [216, 184, 116],
  grass: [196, 160, 88],
  wood: [164, 122, 66],
  hill: [188, 150, 92],
};

const DESERT: Palette = {
  ...SUMMER,
  water: [96, 176, 176],
  sand: [240, 220, 170],
  meadow: [238, 211, 150],
  grass: [225, 200, 134],
  wood: [178, 172, 98],
  hill: [222, 184, 124],
  rock: [196, 142, 98],
  high: [214, 166, 120],
};

const WINTER: Palette = {
  ...SUMMER,
  water: [136, 178, 194],
  foam: [238, 246, 248],
  sand: [214, 220, 222],
  meadow: [234, 238, 240],
  grass: [217, 226, 234],
  wood: [198, 211, 222],
  hill: [228, 233, 237],
  rock: [176, 180, 190],
  high: [232, 236, 240],
};

export const SEASONS = { summer: SUMMER, autumn: AUTUMN, winter: WINTER, desert: DESERT };
export type Season = keyof typeof SEASONS;

/** Half the width of the strip in which the ground changes from one season to another, as a depth in the region. */
const BORDERS: Record<Season, number> = { summer: 0.1, autumn: 0.3, winter: 0.04, desert: 0.16 };
/** The same on water, whose colour changes slowly. */
const BORDER_ON_WATER = 0.4;

/** Number of steps from the colours of one season to those of another. */
const MIXTURES = 32;

/** The palettes from one to another, in equal steps. */
function mixPalettes(from: Palette, to: Palette): Palette[] {
  const names = Object.keys(from) as (keyof Palette)[];
  return Array.from({ length: MIXTURES + 1 }, (_, i) => {
    const mixColor = (name: keyof Palette) =>
      from[name]!.map((value, channel) => value + ((to[name] ?? from[name])![channel] - value) * (i / MIXTURES));
    return Object.fromEntries(names.map((name) => [name, mixColor(name)])) as unknown as Palette;
  });
}

/** Returns a function that finds the colours of a point: those of its region, or else `palette`. */
function colorsByRegion(terrain: Terrain, palette: Palette): (x: number, y: number, isWater: boolean) => Palette {
  const mixtures = Object.fromEntries(
    Object.entries(SEASONS).map(([season, colors]) => [season, mixPalettes(palette, colors)]),
  ) as Record<Season, Palette[]>;
  return (x, y, isWater) => {
    const region = terrain.regionAt(x, y);
    if (!region) return palette;
    const border = isWater ? BORDER_ON_WATER : BORDERS[region.season];
    return mixtures[region.season][Math.round(MIXTURES * smooth(-border, border, region.depth))];
  };
}

/** Distances, in pixels, at which a crest can cast a shadow on a point. */
const SHADOW_DISTANCES = [3, 6, 10, 15, 21];

/**
 * Below this number of units per pixel, only every second pixel is computed and the others are interpolated.
 * Neighbouring pieces fit together if their edges lie on computed pixels.
 */
const FULL_DETAIL_STEP = 4;

/** Height and moisture for each pixel of a picture that begins `margin` pixels outside the terrain, row by row. */
class LandSamples {
  readonly heights: Float32Array;
  readonly moistures: Float32Array;

  constructor(
    private readonly terrain: Terrain,
    private readonly columns: number,
    private readonly rows: number,
    private readonly margin: number,
    /** Units per pixel. */
    private readonly step: number,
  ) {
    this.heights = new Float32Array(columns * rows);
    this.moistures = new Float32Array(columns * rows);
    // Computing a pixel is slow, so detailed pictures get three of four pixels by interpolation.
    const isDetailed = step < FULL_DETAIL_STEP;
    this.computeEvery(isDetailed ? 2 : 1);
    if (!isDetailed) return;
    this.fillGapsInRows();
    this.fillRowsBetween();
  }

  /** Computes every pixel, or with `distance` 2 every second pixel of every second row. */
  private computeEvery(distance: number): void {
    for (let row = 0; row < this.rows; row += distance)
      for (let column = 0; column < this.columns; column += distance) this.compute(column, row);
  }

  /** Fills the missing pixels of the computed rows. The last one of a row may have no pixel after it. */
  private fillGapsInRows(): void {
    for (let row = 0; row < this.rows; row += 2)
      for (let column = 1; column < this.columns; column += 2)
        if (column + 1 < this.columns) this.interpolate(column, row, 1);
        else this.compute(column, row);
  }

  /** Fills the rows between the computed ones. The last row may have no row after it. */
  private fillRowsBetween(): void {
    for (let row = 1; row < this.rows; row += 2)
      for (let column = 0; column < this.columns; column++)
        if (row + 1 < this.rows) this.interpolate(column, row, this.columns);
        else this.compute(column, row);
  }

  private compute(column: number, row: number): void {
    const { terrain, margin, step } = this;
    const i = row * this.columns + column;
    const x = terrain.left + (column - margin) * step;
    const y = terrain.top + (row - margin) * step;
    const { height, moisture } = terrain.at(x, y);
    this.heights[i] = height;
    this.moistures[i] = moisture;
  }

  /** Interpolates a pixel between the one before it and the one after it, `distance` places away in the lists. */
  private interpolate(column: number, row: number, distance: number): void {
    const { heights, moistures } = this;
    const i = row * this.columns + column;
    const [before, after] = [i - distance, i + distance];
    const isAtShore = heights[before] < 0 !== heights[after] < 0;
    if (isAtShore) {
      this.compute(column, row);
      return;
    }
    heights[i] = (heights[before] + heights[after]) / 2;
    moistures[i] = (moistures[before] + moistures[after]) / 2;
  }
}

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
  let red = 0;
  let green = 0;
  let blue = 0;
  const mix = (color: Color, share: number) => {
    red += (color[0] - red) * share;
    green += (color[1] - green) * share;
    blue += (color[2] - blue) * share;
  };
  for (let row = 0, p = 0; row < height; row++) {
    for (let column = 0; column < width; column++, p += 4) {
      const i = (row + margin) * columns + column + margin;
      const heightHere = heights[i];
      const x = terrain.left + column * step;
      const y = terrain.top + row * step;
      const slopeX = ((heights[i + 1] - heights[i - 1]) / (2 * step)) * 150;
      const slopeY = ((heights[i + columns] - heights[i - columns]) / (2 * step)) * 150;
      const colors = colorsAt(x, y, heightHere < 0);
      let light = 1;
      if (heightHere < 0) {
        [red, green, blue] = colors.water;
        mix(colors.deep, smooth(0, 0.16, -heightHere));
        // Two lines of foam follow the shore.
        const distanceFromFoam = Math.abs(((-heightHere * 55 + 0.35 * grain(x / 40, y / 40)) % 1) - 0.5);
        if (-heightHere < 0.036)
          mix(colors.foam, 0.5 * (1 - smooth(0.1, 0.24, distanceFromFoam)) * (1 - smooth(0.01, 0.036, -heightHere)));
        light = 1 + 0.03 * clouds(grain, x / 60, y / 18, 2);
      } else {
        const moistureHere = moistures[i];
        const steepness = Math.hypot(slopeX, slopeY);
        [red, green, blue] = colors.sand;
        mix(colors.meadow, smooth(0.012, 0.06, heightHere));
        mix(colors.grass, smooth(-0.22, 0.24, moistureHere) * smooth(0.02, 0.08, heightHere));
        mix(colors.wood, smooth(0.14, 0.42, moistureHere) * 0.75 * smooth(0.05, 0.12, heightHere));
        mix(colors.hill, smooth(0.24, 0.36, heightHere) * 0.7);
        mix(
          colors.rock,
          Math.max(smooth(0.38, 0.56, heightHere), smooth(0.55, 1.1, steepness) * smooth(0.16, 0.26, heightHere)),
        );
        mix(colors.high, smooth(0.56, 0.72, heightHere));
        if (colors.snow)
          mix(
            colors.snow,
            smooth(0.74, 0.84, heightHere + 0.05 * grain(x / 24, y / 24)) * (1 - smooth(1.2, 2.2, steepness) * 0.5),
          );
        const length = Math.sqrt(slopeX * slopeX + slopeY * slopeY + 1);
        const lightFromSlope = (0.52 * slopeX + 0.6 * slopeY) / length;
        let shadow = 0;
        for (const distance of SHADOW_DISTANCES)
          shadow = Math.max(shadow, heights[i - distance * (columns + 1)] - heightHere - distance * step * 0.0042);
        light = 1.02 + 0.42 * lightFromSlope - Math.min(0.3, shadow * 3.2);
        light = light < 1 ? 0.36 + 0.64 * light : light;
      }
      light *= 1 + 0.045 * clouds(grain, x / 9, y / 9, 2);
      // Shaded ground gets a little more blue.
      const cool = Math.max(0, 1 - light);
      data[p] = red * light;
      data[p + 1] = green * (light + cool * 0.04);
      data[p + 2] = blue * (light + cool * 0.2);
      data[p + 3] = 255;
    }
  }
  return { width, height, data };
}
