import { smooth } from './noise';
import type { Terrain } from './terrain';
import { type Palette, SEASONS, type Season } from './palettes';

// Regions of a land can have another season. Near their borders, the colours of both seasons are mixed.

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
export function colorsByRegion(
  terrain: Terrain,
  palette: Palette,
): (x: number, y: number, isWater: boolean) => Palette {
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
