import { shade } from '../draw/ink';
import { chance, each, type Flat, nextName, range } from './stage';

// The sky and the mountains on the horizon. Both are drawn directly on the picture, wider than the stage, for wide screens.

const SKY_LEFT = -200;
const SKY_WIDTH = 1734;
const HORIZON = 540;

/** Draws the sky down to the horizon, with `colors` from top to bottom. */
export function sky(...colors: string[]): string {
  const id = nextName();
  return `<linearGradient id="${id}" x2="0" y2="1">${each(colors, (color, i) => `<stop offset="${i / (colors.length - 1)}" stop-color="${color}"/>`)}</linearGradient><rect x="${SKY_LEFT}" width="${SKY_WIDTH}" height="${HORIZON}" fill="url(#${id})"/>`;
}

// Outlines of a mountain: -1 to 1 from its left to its right end, and 0 to 1 from its foot to its peak.

const MOUNTAIN: Flat[] = [
  [-1, 0],
  [-0.45, 0.5],
  [-0.3, 0.58],
  [0, 1],
  [0.25, 0.7],
  [0.5, 0.48],
  [1, 0],
];
const DARK_FLANK: Flat[] = [
  [0, 1],
  [0.25, 0.7],
  [0.5, 0.48],
  [0.8, 0.18],
  [0.46, 0.3],
  [0.36, 0.16],
  [0.2, 0.44],
  [0.08, 0.3],
  [0.1, 0.62],
];
const SNOW_CAP: Flat[] = [
  [0, 1],
  [-0.2, 0.72],
  [-0.1, 0.76],
  [-0.04, 0.66],
  [0.06, 0.76],
  [0.12, 0.7],
  [0.2, 0.76],
];

/** Draws a mountain with a light left and a dark right flank, and with a white top if `snow` is the colour of snow. */
function mountain(x: number, foot: number, halfWidth: number, height: number, color: string, snow?: string): string {
  const draw = (outlinePoints: Flat[], fill: string) => {
    const points = outlinePoints.map(
      ([across, up]) => `${(x + across * halfWidth).toFixed(0)} ${(foot - up * height).toFixed(0)}`,
    );
    return `<path d="M${points.join('L')}Z" fill="${fill}"/>`;
  };
  return draw(MOUNTAIN, color) + draw(DARK_FLANK, shade(color, 0.86)) + (snow ? draw(SNOW_CAP, snow) : '');
}

/**
 * Draws a range of `count` mountains, and the land in front of it up to the horizon. `foot` is the y of their foot in
 * the picture and `height` their greatest height, both in pixels. With `snow`, the colour of the snow, their tops are
 * white.
 */
export function ridge(foot: number, height: number, color: string, count = 7, snow?: string): string {
  // In random order, so that the mountains do not overlap from left to right like scales.
  const drawingOrder = range(0, count + 1)
    .map((i) => ({ i, luck: chance() }))
    .sort((first, second) => first.luck - second.luck);
  const distance = SKY_WIDTH / count;
  const mountains = each(drawingOrder, ({ i }) => {
    const halfWidth = distance * (0.75 + chance() * 0.3);
    const x = SKY_LEFT + distance * (i + (chance() - 0.5) * 0.5);
    return mountain(x, foot, halfWidth, height * (0.55 + chance() * 0.45), color, snow);
  });
  const land = `<rect x="${SKY_LEFT}" y="${foot - 1}" width="${SKY_WIDTH}" height="${HORIZON - foot}" fill="${color}"/>`;
  return mountains + land;
}
