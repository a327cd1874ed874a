import type { Point } from '../grid';

export const distanceBetween = (a: Point, b: Point): number => Math.hypot(b.x - a.x, b.y - a.y);

/** Lengths of the segments between successive points of a route. */
export const segmentLengths = (way: readonly Point[]): number[] =>
  way.slice(1).map((point, i) => distanceBetween(way[i], point));

export const wayLength = (way: readonly Point[]): number =>
  segmentLengths(way).reduce((sum, length) => sum + length, 0);

/**
 * The point `distance` pixels from `from` towards `to`, but never beyond `to`. With a negative distance, the point is
 * behind `from`.
 */
export function pointTowards(from: Point, to: Point, distance: number): Point {
  const length = distanceBetween(from, to);
  if (!length || length < distance) return { x: to.x, y: to.y };
  const part = distance / length;
  return { x: from.x + (to.x - from.x) * part, y: from.y + (to.y - from.y) * part };
}

/** Position of a search along a route: index of the current segment, and length of all segments before it. */
interface Cursor {
  IgnoredIdx: number;
  IgnoredDistances: number;
}

/**
 * Moves the cursor to the segment that contains a distance from the start. Returns the distance within that segment.
 */
export function advanceCursor(lengths: readonly number[], distance: number, cursor: Cursor): number {
  if (distance < cursor.IgnoredDistances) {
    cursor.IgnoredIdx = 0;
    cursor.IgnoredDistances = 0;
  }
  while (cursor.IgnoredIdx < lengths.length && lengths[cursor.IgnoredIdx] < distance - cursor.IgnoredDistances)
    cursor.IgnoredDistances += lengths[cursor.IgnoredIdx++];
  return distance - cursor.IgnoredDistances;
}

/**
 * The point at a distance along a route, or its end if the route is shorter. A march passes its own `cursor`: the search
 * then continues where the last one has ended.
 */
export function pointAlong(
  way: readonly Point[],
  distance: number,
  lengths = segmentLengths(way),
  cursor: Cursor = { IgnoredIdx: 0, IgnoredDistances: 0 },
): Point {
  const distanceInSegment = advanceCursor(lengths, distance, cursor);
  // `advanceCursor` has moved the cursor to this segment.
  const { IgnoredIdx: segment } = cursor;
  const isAfterEnd = segment >= way.length - 1;
  if (isAfterEnd) {
    const { x, y } = way[way.length - 1];
    return { x, y };
  }
  return pointTowards(way[segment], way[segment + 1], distanceInSegment);
}

/** Angle in degrees: 0 points right, 90 down. */
export function direction(from: Point, to: Point): number {
  const degrees = (Math.atan2(to.y - from.y, to.x - from.x) * 180) / Math.PI;
  return degrees < 0 ? degrees + 360 : degrees;
}

/** The state from which the server and the client calculate how far a march has come. */
export interface Progress {
  speed: number;
  /** Server time in seconds at which `marchDistance` was reached. */
  changeTime: number;
  marchDistance: number;
}

export const distanceTravelled = ({ speed, changeTime, marchDistance }: Progress, time: number): number =>
  speed * (time - changeTime) + marchDistance;
