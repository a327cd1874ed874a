interface Point {
  x: number;
  y: number;
}

export function distance(a: Point, b: Point): number {
  return getPointLength(a.x, a.y, b.x, b.y);
}

export function getPointLength(x1: number, y1: number, x2: number, y2: number): number {
  return Math.hypot(x2 - x1, y2 - y1);
}

/** Twice the signed area of the triangle. */
export function triarea2(a: Point, b: Point, c: Point): number {
  return (c.x - a.x) * (b.y - a.y) - (b.x - a.x) * (c.y - a.y);
}

/** Whether the line from `a` to `b` and the one from `c` to `d` have a common point. */
export function IsTwoLineIntersect(a: Point, b: Point, c: Point, d: Point): boolean {
  const boxesApart =
    Math.max(a.x, b.x) < Math.min(c.x, d.x) ||
    Math.max(c.x, d.x) < Math.min(a.x, b.x) ||
    Math.max(a.y, b.y) < Math.min(c.y, d.y) ||
    Math.max(c.y, d.y) < Math.min(a.y, b.y);
  if (boxesApart) return false;
  // The ends of each line lie on different sides of the other one: `triarea2` is positive on one side and negative on
  // the other.
  return triarea2(a, b, c) * triarea2(a, b, d) <= 0 && triarea2(c, d, a) * triarea2(c, d, b) <= 0;
}

/** Whether at least one point of the line from `a` to `b` lies in the rectangle. */
export function isLineIntersectRectangle(
  a: Point,
  b: Point,
  rect: { x: number; y: number; width: number; height: number },
): boolean {
  const right = rect.x + rect.width;
  const bottom = rect.y + rect.height;
  const inside = (p: Point) => p.x >= rect.x && p.x < right && p.y >= rect.y && p.y < bottom;
  if (inside(a) && inside(b)) return true;
  const corners = [
    { x: rect.x, y: rect.y },
    { x: right, y: rect.y },
    { x: right, y: bottom },
    { x: rect.x, y: bottom },
  ];
  return corners.some((corner, i) => IsTwoLineIntersect(a, b, corner, corners[(i + 1) % 4]));
}
