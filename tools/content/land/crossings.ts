import type { Spot } from './lines';

/** How far along a straight way another one crosses it, from 0 to below 1. Null if they do not cross. */
function shareAtCrossing([fromX, fromY]: Spot, [toX, toY]: Spot, otherFrom: Spot, otherTo: Spot): number | null {
  const [dx, dy] = [toX - fromX, toY - fromY];
  const [otherDx, otherDy] = [otherTo[0] - otherFrom[0], otherTo[1] - otherFrom[1]];
  const [gapX, gapY] = [otherFrom[0] - fromX, otherFrom[1] - fromY];
  const cross = dx * otherDy - dy * otherDx;
  const areParallel = !cross;
  if (areParallel) return null;
  const share = (gapX * otherDy - gapY * otherDx) / cross;
  const otherShare = (gapX * dy - gapY * dx) / cross;
  const isOnBoth = share >= 0 && share < 1 && otherShare >= 0 && otherShare < 1;
  return isOnBoth ? share : null;
}

/** The points where two lines cross, with the direction of the first line there. */
export function crossings(line: Spot[], other: Spot[]): { x: number; y: number; angle: number }[] {
  const points: { x: number; y: number; angle: number }[] = [];
  for (let i = 0; i + 1 < line.length; i++) {
    const [from, to] = [line[i], line[i + 1]];
    const dx = to[0] - from[0];
    const dy = to[1] - from[1];
    for (let k = 0; k + 1 < other.length; k++) {
      const share = shareAtCrossing(from, to, other[k], other[k + 1]);
      if (share !== null) points.push({ x: from[0] + dx * share, y: from[1] + dy * share, angle: Math.atan2(dy, dx) });
    }
  }
  return points;
}
