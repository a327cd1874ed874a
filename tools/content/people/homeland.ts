/*
 * Draws the backdrop behind a portrait: a sky, a disc of light, and a silhouette laid over both as
 * a faint shadow.
 */
import { GLORY, type Look, NIGHT } from './looks';
import { part, tint } from './parts';

/**
 * Twelve wedges of 15 degrees, one every 30, fan out from the centre of the light; the first spans
 * 0 to 15 degrees.
 */
const RAYS = Array.from({ length: 12 }, (_, i) => {
  const [from, to] = [i / 6, (i + 0.5) / 6].map((turn) => turn * Math.PI);
  const at = (angle: number) => `${Math.round(200 + 420 * Math.cos(angle))} ${Math.round(130 + 420 * Math.sin(angle))}`;
  return `M200 130 L${at(from)} L${at(to)}Z`;
}).join('');

/** Backgrounds of portraits, by realm. `hills` is an SVG path. */
const LANDS: Record<number, [sky: string, light: string, hills: string]> = {
  1: ['#7fb0a6', '#a9d0c2', 'M0 330 q30 -40 60 0 t60 0 t60 0 t60 0 t60 0 t60 0 t60 0 t60 0 V480 H0Z'],
  2: ['#8298bd', '#b4c5dd', 'M0 330 L60 230 L110 300 L180 200 L250 310 L320 220 L400 320 V480 H0Z'],
  3: ['#d9a95f', '#f2d391', 'M0 300 C90 230 150 330 230 290 C300 250 350 270 400 240 V480 H0Z'],
  [NIGHT]: ['#2f2a55', '#8f86d6', 'M0 320 L70 250 L120 300 L200 230 L270 300 L340 240 L400 300 V480 H0Z'],
  [GLORY]: ['#c8452f', '#ffe08a', RAYS],
};

/** The background of a hero: the land of his realm. */
export function homeland({ land, realm }: Look): string {
  // `land` overrides the realm, and a number without an entry falls back to land 2.
  const [sky, light, hills] = LANDS[land ?? realm] ?? LANDS[2];
  return (
    part('M-50 -100 H450 V500 H-50Z', sky) + `<circle cx="200" cy="130" r="150" fill="${light}"/>` + tint(hills, 0.14)
  );
}
