import { type Spot } from './Vector2f';

// Rectangles around shapes. Two shapes cannot meet if their boxes do not, which is tested much faster.

export interface Box {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

export const boxesMeet = (a: Box, b: Box): boolean =>
  a.left <= b.right && a.right >= b.left && a.top <= b.bottom && a.bottom >= b.top;

export const boxContains = ({ left, right, top, bottom }: Box, { x, y }: Spot): boolean =>
  x >= left && x <= right && y >= top && y <= bottom;

/** The smallest box that contains all points. */
export function boxOf(points: readonly Spot[]): Box {
  const box = { left: Infinity, right: -Infinity, top: Infinity, bottom: -Infinity };
  for (const { x, y } of points) {
    if (x < box.left) box.left = x;
    if (x > box.right) box.right = x;
    if (y < box.top) box.top = y;
    if (y > box.bottom) box.bottom = y;
  }
  return box;
}
