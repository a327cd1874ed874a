import type { Point } from './drawing';

/** The side to which the joint of a hanging limb bends, such as a knee or an elbow. */
export enum Bend {
  AHEAD = -1,
  BACK = 1,
}

/**
 * An arm or leg of two equally long bones. Returns its start, its joint and its end, which is as near to `wantedEnd` as
 * the bones reach.
 */
export function reach(start: Point, wantedEnd: Point, boneLength: number, bend: Bend): [Point, Point, Point] {
  const [x, y] = start;
  const [wantedX, wantedY] = wantedEnd;
  const angle = Math.atan2(wantedY - y, wantedX - x);
  // Even a stretched limb stays slightly bent.
  const longestReach = 2 * boneLength - 0.01;
  const distance = Math.min(Math.hypot(wantedX - x, wantedY - y), longestReach);
  // The first bone and half of the distance are two sides of a right triangle.
  const angleBetween = Math.acos(distance / 2 / boneLength);
  const boneAngle = angle + bend * angleBetween;
  return [
    start,
    [x + boneLength * Math.cos(boneAngle), y + boneLength * Math.sin(boneAngle)],
    [x + distance * Math.cos(angle), y + distance * Math.sin(angle)],
  ];
}
