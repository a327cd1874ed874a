import { type Part, project } from './slant';

// The order in which the parts of a building are drawn: what hides a part comes after it.

interface Placed {
  part: Part;
  /** The box around the part in space. */
  space: Bounds;
  /** The rectangle around the part in the picture. */
  picture: Bounds;
}

/** Lowest and highest coordinate on each axis. */
interface Bounds {
  low: number[];
  high: number[];
}

function boundsOf(points: number[][], margin = 0): Bounds {
  const valuesByAxis = points[0].map((_, axis) => points.map((point) => point[axis]));
  return {
    low: valuesByAxis.map((values) => Math.min(...values) - margin),
    high: valuesByAxis.map((values) => Math.max(...values) + margin),
  };
}

/** Room for drawings that reach over the corners of a thin part, such as the arms of a person. */
const MARGIN_OF_THIN_PARTS = 9;

/** The room that a part takes up in space and in the picture, which decide what it hides. */
function placePart(part: Part): Placed {
  const pointsInPicture = part.points.map((point) => project(...point));
  return {
    part,
    space: boundsOf(part.points),
    picture: boundsOf(pointsInPicture, part.thin ? MARGIN_OF_THIN_PARTS : 0),
  };
}

/** How far `front` begins in front of the end of `back`. Negative if the two overlap on all axes. */
const leadOf = ({ space: front }: Placed, { space: back }: Placed) =>
  Math.max(...back.high.map((backEnd, axis) => front.low[axis] - backEnd));
const overlapInPicture = ({ picture: a }: Placed, { picture: b }: Placed) =>
  a.low.every((low, axis) => low < b.high[axis] && b.low[axis] < a.high[axis]);
/** Whether `front` hides a part of `back`. If they overlap in space, the one that leads more is in front. */
const hides = (front: Placed, back: Placed) =>
  overlapInPicture(front, back) && leadOf(back, front) < 0 && leadOf(front, back) > leadOf(back, front);

/** The parts in the order in which they are drawn, from back to front. */
export function sortByDepth(parts: Part[]): Part[] {
  const placedParts = parts.map(placePart);
  const nearness = ({ space: { low } }: Placed) => low[0] + low[1] + low[2];
  const fromFarToNear = [...placedParts].sort((a, b) => nearness(a) - nearness(b));
  const visited = new Set<Placed>();
  const order: Part[] = [];
  /** Adds a part to the order, but first all parts of which it hides something. */
  const add = (front: Placed): void => {
    if (visited.has(front)) return;
    visited.add(front);
    for (const back of placedParts) if (hides(front, back)) add(back);
    order.push(front.part);
  };
  fromFarToNear.forEach(add);
  return order;
}
