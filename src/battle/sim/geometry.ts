import { angleDegrees, compassEighth, cosDegrees, sinDegrees } from './exactMath';

// Distances, directions and points on the battlefield, for the simulation and for units that move on other screens. A
// point is x and y in pixels. Angles are in degrees: 0 points right, 90 down. A direction (`dir`) is one of eight: 0 is
// up, 1 is up and right, and so on clockwise. Client and server must compute the same values, so the order of
// operations must stay.

export function calcDistance(x1: number, y1: number, x2: number, y2: number): number {
  return Math.sqrt((x2 - x1) * (x2 - x1) + (y2 - y1) * (y2 - y1));
}

export function calDisSquare(x1: number, y1: number, x2: number, y2: number): number {
  return (x2 - x1) * (x2 - x1) + (y2 - y1) * (y2 - y1);
}

/** Distance between the edges of two round bodies. */
export function calcDisBetweenHero(x1: number, y1: number, x2: number, y2: number, r1 = 0, r2 = 0): number {
  return calcDistance(x1, y1, x2, y2) - r1 - r2;
}

export function isOverLap(x1: number, y1: number, x2: number, y2: number, r1: number, r2: number): boolean {
  return calDisSquare(x1, y1, x2, y2) < (r1 + r2) * (r1 + r2);
}

/** Whether a target is within the attack range `atkDis`. The range ends at the target's edge. */
export function isInAtkDis(distance: number, atkDis: number, targetRadius: number): boolean {
  return distance <= atkDis + targetRadius;
}

/** The same check for a squared distance, which is faster to compute. */
export function isInAtkDisByPos(squaredDistance: number, atkDis: number, targetRadius: number): boolean {
  return squaredDistance <= (atkDis + targetRadius) * (atkDis + targetRadius);
}

export function calAngle(x1: number, y1: number, x2: number, y2: number): number {
  return angleDegrees(x2 - x1, y2 - y1);
}

/** The direction (`dir`) from the first point to the second one. */
export function calcDir(x1: number, y1: number, x2: number, y2: number): number {
  return compassEighth(x2 - x1, y2 - y1);
}

/** The angle of a direction (`dir`). */
export function calAngleByDir(dir: number): number {
  return dir * 45 - 90;
}

export function calOffsetByAngleDis(angle: number, distance: number): [number, number] {
  return [cosDegrees(angle) * distance, sinDegrees(angle) * distance];
}

export function getPointByAngleDis(point: ArrayLike<number>, angle: number, distance: number): [number, number] {
  return [point[0] + cosDegrees(angle) * distance, point[1] + sinDegrees(angle) * distance];
}

/** The point at this distance from the first point, in the direction of the second one. */
export function getPointByDis(x1: number, y1: number, x2: number, y2: number, distance: number): [number, number] {
  const length = calcDistance(x1, y1, x2, y2);
  if (length === 0) return [x1, y1];
  return [x1 + ((x2 - x1) / length) * distance, y1 + ((y2 - y1) / length) * distance];
}

/** Returns the point that lies `distance` before the target. */
export function calNearestAtkPoint(x1: number, y1: number, x2: number, y2: number, distance: number): [number, number] {
  return getPointByDis(x2, y2, x1, y1, distance);
}

/** The position after a move towards a goal. Returns exactly the goal if it is within reach. */
export function calToWithMoveDis(x: number, y: number, toX: number, toY: number, step: number): [number, number] {
  return calcDistance(x, y, toX, toY) <= step ? [toX, toY] : getPointByDis(x, y, toX, toY, step);
}

/**
 * A unit charges along a line through (x, y). Returns the point of this line nearest to the target (tx, ty). Without
 * a `slope` the line is vertical.
 */
export function getCrossPoint(
  x: number,
  y: number,
  slope: number | undefined,
  tx: number,
  ty: number,
): [number, number] {
  if (slope === undefined) return [x, ty];
  const along = (tx - x + (ty - y) * slope) / (1 + slope * slope);
  return [x + along, y + along * slope];
}

/** Whether (px, py) is in the rectangle of `length` and `width` that begins at (x1, y1) and points towards (x2, y2). */
export function IsPointInRectangle(
  x1: number,
  y1: number,
  x2: number,
  y2: number,
  px: number,
  py: number,
  length: number,
  width: number,
): boolean {
  // The rectangle's middle line goes from (x1, y1) to (farX, farY).
  const [farX, farY] = getPointByDis(x1, y1, x2, y2, length).map(Math.ceil);
  const isVertical = farX === x1;
  const isHorizontal = farY === y1;
  // Battle results depend on two faults. A vertical rectangle contains only the points near its far end.
  if (isVertical) return calcDistance(px, py, farX, farY) < width / 2;
  // A horizontal rectangle contains no points.
  if (isHorizontal) return false;
  const [nearestX, nearestY] = nearestPointOnLine(x1, y1, farX, farY, px, py);
  const isBesideLine = isBetween(nearestX, x1, farX) && isBetween(nearestY, y1, farY);
  return isBesideLine && calcDistance(px, py, nearestX, nearestY) < width / 2;
}

/**
 * The point nearest to (px, py) on the line through two others, which must differ in both coordinates. There, the line
 * meets the perpendicular through (px, py).
 */
function nearestPointOnLine(
  x1: number,
  y1: number,
  x2: number,
  y2: number,
  px: number,
  py: number,
): [x: number, y: number] {
  const slope = (y2 - y1) / (x2 - x1);
  // The line is `y = y1 + slope * (x - x1)`, the perpendicular `y = py - (x - px) / slope`. They meet at this `x`.
  const x = (py - y1 + slope * x1 + px / slope) / (slope + 1 / slope);
  return [x, y1 + slope * (x - x1)];
}

function isBetween(value: number, begin: number, end: number): boolean {
  const extent = Math.abs(end - begin);
  return Math.abs(begin - value) <= extent && Math.abs(end - value) <= extent;
}
