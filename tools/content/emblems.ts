/*
 * Turns icons of an installed icon set into SVG with a gradient, reading the set once, on first
 * use.
 */
import { readFileSync } from 'node:fs';
import { TONES } from './palette';

type Icons = Record<string, { body: string; width?: number; height?: number }>;

let icons: Icons | null = null;

function loadIcons(): Icons {
  // The path is relative, so the process must run in the folder that holds `node_modules`.
  return (icons ??= JSON.parse(readFileSync('node_modules/@iconify-json/game-icons/icons.json', 'utf8'))
    .icons as Icons);
}

export function hasEmblem(name: string): boolean {
  return name in loadIcons();
}

export function emblemNames(): string[] {
  return Object.keys(loadIcons());
}

/** The SVG content of an emblem in a square of 512, with a gradient from top to bottom. */
export function emblem(name: string, tone: string, id = 'e'): string {
  // A tone missing from `TONES` serves as the colour itself: "#ff0000" gives two equal stops.
  const [top, bottom] = TONES[tone] ?? [tone, tone];
  // Emblems in one document need different ids, or they share a gradient. An unknown name throws
  // here.
  const body = loadIcons()[name].body.replaceAll('currentColor', `url(#${id})`);
  return `<defs><linearGradient id="${id}" x1="0" y1="0" x2="0" y2="512" gradientUnits="userSpaceOnUse"><stop offset="0" stop-color="${top}"/><stop offset="1" stop-color="${bottom}"/></linearGradient></defs>${body}`;
}
