import { shade } from '../draw/ink';
import { boards, box, each, ground, mood, range, side, tiles, wall } from './stage';

/** An empty room, seen from its open front. Lengths are in metres. */
interface Room {
  /** Half the width of the room. */
  half: number;
  high: number;
  /** Distance of the back wall from the viewer. */
  deep: number;
  floor: string;
  walls: string;
  roof?: string;
  /** Whether the floor has planks instead of flagstones. */
  wood?: boolean;
  /** Share of the stones in the walls that are clearly visible. */
  visibleShare?: number;
}

/** Draws the floor, the back wall, both side walls and, with `roof`, the ceiling of a room. */
export const room = ({ half: w, high: h, deep: d, floor, walls, roof, wood, visibleShare }: Room) =>
  (wood
    ? tiles(boards(0), [2.2 * mood.eye, d, 3], [-w, w, 0.5], floor, { visibleShare: 0.5 })
    : tiles(ground(0), [-w, w, 1.2], [2.2 * mood.eye, d, 1.2], floor, { visibleShare: 0.35, rowShift: 0 })) +
  tiles(wall(d), [-w, w, 1], [0, h, 0.5], shade(walls, 0.92), { visibleShare: visibleShare ?? 0.16, contrast: 0.05 }) +
  tiles(side(-w), [4, d, 1.1], [0, h, 0.55], shade(walls, 0.68), { visibleShare }) +
  tiles(side(w), [4, d, 1.1], [0, h, 0.55], shade(walls, 1.04), { visibleShare }) +
  (roof ? tiles(boards(h), [3, d, 3], [-w, w, 0.6], shade(roof, 0.6)) : '');
/** Draws beams across a ceiling, from the back to the front. `distance` is in metres. */
export const beams = (halfWidth: number, ceiling: number, depth: number, color: string, distance = 2.4) =>
  each(range(5.4, depth, distance).reverse(), (z) =>
    box(-halfWidth, ceiling - 0.35, z, 2 * halfWidth, 0.35, 0.35, color),
  );
