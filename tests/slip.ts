import type { PointData } from 'pixi.js';

const LEAST = 1;
const MOST = 4;
const SHORTEST = 60;
const LONGEST = 160;

/** No finger holds quite still: how many pixels of the screen it slips in a tap, and how many milliseconds it stays down. */
export function slip(random: () => number): PointData & { held: number } {
  const way = 2 * Math.PI * random();
  const far = LEAST + (MOST - LEAST) * random();
  return { x: far * Math.cos(way), y: far * Math.sin(way), held: SHORTEST + (LONGEST - SHORTEST) * random() };
}
