// The colours of the land in each season.

export type Color = [red: number, green: number, blue: number];

/** The colours of a land, from deep water to the summits. */
export interface Palette {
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
