/*
 * Builds landscapes as strings of SVG markup, without a root element. `landscape` picks colors and
 * a sun, then stacks the shapes of `ridge` from the farthest to the nearest. All its random
 * numbers come from one generator, so an added or moved call of `random` changes everything drawn
 * after it. `passing` mirrors one such landscape.
 */
import { seeded } from '../../../src/core/seeded';
import { emblem } from '../emblems';

type Point = [number, number];

/**
 * Spreads the stops evenly from top to bottom: three colors land at 0, 0.5 and 1. Needs at least
 * two colors, since one would divide by zero.
 */
const fade = (id: string, ...colors: string[]) =>
  `<linearGradient id="${id}" x2="0" y2="1">${colors.map((color, i) => `<stop offset="${i / (colors.length - 1)}" stop-color="${color}"/>`).join('')}</linearGradient>`;

const SKIES = [
  ['#8fb4cc', '#c9d8d6', '#e8d9b4'],
  ['#29324a', '#6d5b6b', '#d99a62'],
  ['#1a2136', '#34456a', '#7f93b0'],
  ['#6f9fbf', '#a9c6d0', '#dfe3cf'],
  ['#3c3350', '#8a5a5e', '#e3a86c'],
];
/**
 * From the farthest ridge to the nearest. `landscape` fades each color into the next, so every row
 * needs four.
 */
const LANDS = [
  ['#7c8ea3', '#5d7f76', '#5c7f4a', '#3d5a33'],
  ['#5b5670', '#4c5550', '#4a5a38', '#27331f'],
  ['#38486a', '#2f4660', '#2b4450', '#16252d'],
  ['#8e8a78', '#8a8a5a', '#7d7f45', '#55592e'],
];

function ridge(
  width: number,
  height: number,
  base: number,
  rough: number,
  steps: number,
  random: () => number,
  sharp: boolean,
): string {
  // Odd points are peaks, even ones valleys. With `rough` 40 and `random` from 0 to 1, peaks rise
  // 22 to 40 above `base`, valleys 5.5 to 10.
  const points: Point[] = Array.from({ length: steps + 1 }, (_, i) => [
    (i / steps) * width,
    base - (i % 2 ? rough : rough * 0.25) * (0.55 + random() * 0.45),
  ]);
  // Soft ridges use the points as controls and end each curve halfway to the next point, which
  // avoids corners. After `slice(1)`, `points[i]` is the point before `[x, y]`.
  const line = sharp
    ? points.map(([x, y]) => `L${x.toFixed(0)} ${y.toFixed(0)}`).join('')
    : points
        .slice(1)
        .map(
          ([x, y], i) =>
            `Q${points[i][0].toFixed(0)} ${points[i][1].toFixed(0)} ${((points[i][0] + x) / 2).toFixed(0)} ${((points[i][1] + y) / 2).toFixed(0)}`,
        )
        .join('') + `L${width} ${points[steps][1].toFixed(0)}`;
  return `M0 ${height}L0 ${points[0][1].toFixed(0)}${line}V${height}Z`;
}

/** Sky, mountains, hills and an emblem that stands in them: covers between scenes, backgrounds of events. */
export function landscape(width: number, height: number, seed: number, sign?: string): string {
  const random = seeded(seed);
  const sky = SKIES[Math.floor(random() * SKIES.length)];
  const land = LANDS[Math.floor(random() * LANDS.length)];
  const sun: Point = [width * (0.2 + random() * 0.6), height * (0.16 + random() * 0.2)];
  // Later shapes cover earlier ones, so the emblem stands before the mountains and behind the
  // hills.
  return (
    `<defs>${fade('sky', ...sky)}${land.map((color, i) => fade(`l${i}`, color, i < 3 ? land[i + 1] : '#141d17')).join('')}` +
    '<radialGradient id="sun"><stop offset="0" stop-color="#fff3d2"/><stop offset=".25" stop-color="#ffe3a6" stop-opacity=".8"/><stop offset="1" stop-color="#ffd08a" stop-opacity="0"/></radialGradient>' +
    '<radialGradient id="edge" cx=".5" cy=".45" r=".75"><stop offset=".5" stop-color="#000" stop-opacity="0"/><stop offset="1" stop-color="#05070b" stop-opacity=".7"/></radialGradient></defs>' +
    `<rect width="${width}" height="${height}" fill="url(#sky)"/><circle cx="${sun[0]}" cy="${sun[1]}" r="${height * 0.3}" fill="url(#sun)"/>` +
    `<path d="${ridge(width, height, height * 0.56, height * 0.3, 11, random, true)}" fill="url(#l0)"/><path d="${ridge(width, height, height * 0.62, height * 0.18, 9, random, true)}" fill="url(#l1)"/>` +
    (sign
      ? `<g transform="translate(${width / 2 - height * 0.26} ${height * 0.17}) scale(${(height * 0.52) / 512})"><g opacity=".4" transform="translate(0 14)">${emblem(sign, '#0b0f15', 'sh')}</g>${emblem(sign, 'gold', 'si')}</g>`
      : '') +
    `<path d="${ridge(width, height, height * 0.74, height * 0.12, 6, random, false)}" fill="url(#l2)"/><path d="${ridge(width, height, height * 0.9, height * 0.12, 5, random, false)}" fill="url(#l3)"/>` +
    `<rect width="${width}" height="${height}" fill="url(#edge)"/>`
  );
}

/** A landscape that goes on at its sides, for grounds that pass by. */
export function passing(width: number, height: number, seed: number): string {
  // The dark edge must stay the last element, or this pattern misses it and a shadow shows at the
  // seam.
  const half = landscape(width / 2, height, seed).replace(/<rect[^>]*url\(#edge\)"\/>$/, '');
  // The mirror maps x to `width - x`, so both outer sides show the same column and copies join
  // without a break.
  return `<g id="half">${half}</g><use href="#half" transform="translate(${width}) scale(-1 1)"/>`;
}
