import type { Skeleton } from '../engine/Skeleton';

/** Places and scales a hero's figure as the tables set it, with texts "x,y". */
export function placeFigure(figure: Skeleton, scale: string | undefined, offset: string | undefined): void {
  const [scaleX = 1, scaleY = scaleX] = scale ? scale.split(',').map(Number) : [];
  const [x = 0, y = 0] = offset ? offset.split(',').map(Number) : [];
  figure.scale.set(scaleX, scaleY);
  figure.position.set(x, y);
}
