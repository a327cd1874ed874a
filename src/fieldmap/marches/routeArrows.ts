import type { Point, Rect } from '../grid';
import { LAST_ARROW_OFFSET } from './arrows';

/**
 * Calls `addArrow` for each arrow of a route that is in view and ahead of the march. `way` and `lengths`: the points of
 * the route and the lengths of its segments.
 */
export function arrowsInView(
  way: readonly Point[],
  lengths: readonly number[],
  passedDistance: number,
  view: Rect,
  spacing: number,
  addArrow: (x: number, y: number, angle: number) => void,
): void {
  // Begins with the last segment: arrows are counted from the goal, so that they stay in place while the march moves.
  let distanceToGoal = 0;
  let distanceFromStart = lengths.reduce((sum, length) => sum + length, 0);
  for (let i = lengths.length - 1; i >= 0 && distanceFromStart > passedDistance; i--) {
    const length = lengths[i];
    // The march may already be on this segment.
    const unpassedLength = Math.min(length, distanceFromStart - passedDistance);
    const segment = { start: way[i], end: way[i + 1], length, unpassedLength, distanceToGoal };
    addArrowsOfSegment(segment, view, spacing, addArrow);
    distanceFromStart -= length;
    distanceToGoal += length;
  }
}

interface Segment {
  start: Point;
  end: Point;
  length: number;
  /** Length of the part at the segment's end that the march has not passed yet. */
  unpassedLength: number;
  /** Length of the route after this segment. */
  distanceToGoal: number;
}

/** Adds the arrows of a segment, from its end back to the march. */
function addArrowsOfSegment(
  { start, end, length, unpassedLength, distanceToGoal }: Segment,
  view: Rect,
  spacing: number,
  addArrow: (x: number, y: number, angle: number) => void,
): void {
  const backX = (start.x - end.x) / length;
  const backY = (start.y - end.y) / length;
  const forwardAngle = Math.atan2(-backY, -backX);
  const visiblePart = partInView(end, backX, backY, unpassedLength, view);
  for (const distance of arrowDistances(visiblePart, distanceToGoal, spacing))
    addArrow(end.x + backX * distance, end.y + backY * distance, forwardAngle);
}

/**
 * Distances from the end of a segment at which this part of it has arrows. `lengthAfter`: length of the route after the
 * segment.
 */
function arrowDistances([nearest, farthest]: Part, lengthAfter: number, spacing: number): number[] {
  const distances: number[] = [];
  // The arrow nearest to the end of the route has number 0.
  const distanceToRouteEnd = (arrow: number) => (arrow + LAST_ARROW_OFFSET) * spacing;
  const firstArrow = Math.max(0, Math.ceil((lengthAfter + nearest) / spacing - LAST_ARROW_OFFSET));
  for (let arrow = firstArrow; distanceToRouteEnd(arrow) <= lengthAfter + farthest; arrow++)
    distances.push(distanceToRouteEnd(arrow) - lengthAfter);
  return distances;
}

/** Part of a line: its distances from the start of the line. The part is empty if `first` is greater than `last`. */
type Part = [first: number, last: number];
const EMPTY_PART: Part = [0, -1];

/** The part of a line that is in view. The line begins at `{ x, y }`. `dx` and `dy`: its direction. */
function partInView({ x, y }: Point, dx: number, dy: number, length: number, view: Rect): Part {
  const [firstAcross, lastAcross] = partBetween(x, dx, view.x, view.x + view.width);
  const [firstDown, lastDown] = partBetween(y, dy, view.y, view.y + view.height);
  const first = Math.max(0, firstAcross, firstDown);
  const last = Math.min(length, lastAcross, lastDown);
  return first > last ? EMPTY_PART : [first, last];
}

/**
 * The part of a line between two opposite edges of the view. `start`: x or y of the line's start. `step`: change of this
 * coordinate per pixel of the line.
 */
function partBetween(start: number, step: number, lowEdge: number, highEdge: number): Part {
  const isParallelToEdges = !step;
  if (isParallelToEdges) {
    const isOutside = start < lowEdge || start > highEdge;
    return isOutside ? EMPTY_PART : [-Infinity, Infinity];
  }
  const lowCrossing = (lowEdge - start) / step;
  const highCrossing = (highEdge - start) / step;
  return step > 0 ? [lowCrossing, highCrossing] : [highCrossing, lowCrossing];
}
