import type { Skeleton } from '../engine/Skeleton';

/**
 * Sets the scale and position of a hero's figure. Both come from a table as text "x,y". A missing text means scale 1 or
 * position 0.
 */
export function placeFigure(figure: Skeleton, scale: string | undefined, offset: string | undefined): void {
  const [scaleX = 1, scaleY = scaleX] = scale ? scale.split(',').map(Number) : [];
  const [x = 0, y = 0] = offset ? offset.split(',').map(Number) : [];
  figure.scale.set(scaleX, scaleY);
  figure.position.set(x, y);
}
