import { existsSync, readFileSync } from 'node:fs';
import { PLACES } from './scenes';
import { HEIGHT, type Mood, setStage } from './stage';

const BY_ADDRESS = 'content/art/places.json';

const gradientStop = (at: number, color: string, opacity: number) =>
  `<stop offset="${at}" stop-color="${color}" stop-opacity="${opacity}"/>`;

/**
 * The gradients that shade a drawing: `round` for round bodies, `ray` for sunbeams, `sun` for light from the upper left,
 * `calm` for the pale middle and `edge` for the dark edges.
 */
const gradients = (mood: Mood): string =>
  `<defs><linearGradient id="round">${gradientStop(0, '#fff', 0.16)}${gradientStop(0.4, '#fff', 0)}${gradientStop(0.62, '#000', 0.1)}${gradientStop(1, '#000', 0.42)}</linearGradient>` +
  `<linearGradient id="ray" x2="1" y2="1">${gradientStop(0, '#fff3d0', 1)}${gradientStop(1, '#fff3d0', 0.15)}</linearGradient>` +
  `<radialGradient id="calm" cx=".5" cy=".55" r=".5">${gradientStop(0, mood.haze, 0.34)}${gradientStop(0.5, mood.haze, 0.2)}${gradientStop(1, mood.haze, 0)}</radialGradient>` +
  `<linearGradient id="sun" x2="1" y2="1">${gradientStop(0, '#ffe8c0', 0.16)}${gradientStop(0.45, '#ffe8c0', 0)}${gradientStop(1, mood.ink, 0.3)}</linearGradient>` +
  `<radialGradient id="edge" r=".62">${gradientStop(0.45, mood.ink, 0)}${gradientStop(1, mood.ink, 0.55)}</radialGradient></defs>`;

/** Covers the whole picture, which is wider than the stage. */
const cover = (fill: string): string => `<rect x="-200" width="1734" height="${HEIGHT}" fill="${fill}"/>`;
const PALE_MIDDLE = '<rect x="67" y="60" width="1200" height="660" fill="url(#calm)"/>';
const DARK_EDGES = '<rect x="-200" y="-20" width="1734" height="790" fill="url(#edge)"/>';

/**
 * Draws a background from `PLACES`, such as the tavern, as SVG. Its middle is pale, so that windows in front of it are
 * easy to read, and its edges are dark. The same name always gives the same picture.
 */
export function drawPlace(name: string): string {
  const { draw, ...colorsAndView } = PLACES[name];
  const mood: Mood = { eye: 1.9, far: 26, ...colorsAndView };
  // A number that depends on the name, so that each place has its own random details.
  const seed = [...name].reduce((sum, letter) => sum * 31 + letter.charCodeAt(0), 7) % 99991;
  // All functions that draw use the mood and the random numbers of the stage.
  setStage(mood, seed);
  return [gradients(mood), cover(mood.haze), ...draw(), PALE_MIDDLE, cover('url(#sun)'), DARK_EDGES].join('');
}

/** The key in `PLACES` for a background that has no drawing of its own, by its file or its folder in res/bg. */
export function placeOf(address: string): string {
  const places: Record<string, string> = existsSync(BY_ADDRESS) ? JSON.parse(readFileSync(BY_ADDRESS, 'utf8')) : {};
  return places[address] ?? places[address.split('/')[0]] ?? 'throne';
}
