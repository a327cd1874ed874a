import type { PointData } from 'pixi.js';

const SHORTEST_SLIP = 1;
const LONGEST_SLIP = 4;
const SHORTEST_TAP_MS = 60;
const LONGEST_TAP_MS = 160;

/** How far a finger slips during a tap, in pixels of the screen, and for how many milliseconds it stays down. */
export function slip(random: () => number): PointData & { held: number } {
  const direction = 2 * Math.PI * random();
  const distance = SHORTEST_SLIP + (LONGEST_SLIP - SHORTEST_SLIP) * random();
  return {
    x: distance * Math.cos(direction),
    y: distance * Math.sin(direction),
    held: SHORTEST_TAP_MS + (LONGEST_TAP_MS - SHORTEST_TAP_MS) * random(),
  };
}
