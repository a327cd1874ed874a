import { Line, sameSide } from './Line';
import { type Spot, Vector2f } from './Vector2f';

/** How far the corners of a way stand off an obstacle, and how near its straight parts may come. */
const RING = 20;
const CLEARANCE = 18;

export interface Box {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

export const boxesMeet = (a: Box, b: Box): boolean =>
  a.left <= b.right && a.right >= b.left && a.top <= b.bottom && a.bottom >= b.top;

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

const outline = (points: readonly Spot[]) => points.map((point, i) => Line.of(point, points[(i + 1) % points.length]));

/** That of an obstacle, and where ways turn beside it. */
export interface Corner {
  at: Spot;
  beside: Spot;
}

/** A piece of the land: ground to walk on, or an obstacle. */
export class NavPoly {
  readonly edges: Line[];
  readonly rectangleBox: Box;
  /** The average of the corners. */
  readonly centroid: Vector2f;

  /** The ground next to this one, and the edge that is shared with each. */
  readonly neighbors: NavPoly[] = [];
  readonly portals: Line[] = [];
  /** From its middle to that of each neighbour. */
  readonly steps: number[] = [];
  /** How far the landmarks of the search are. */
  readonly landmarks: number[] = [];
  /** What stands at its borders, and the corners of that. */
  readonly obstacles: Obstacle[] = [];
  readonly corners: Corner[] = [];
  /** Whether these two are known. */
  isSurveyed = false;

  /** What a search knows of it. */
  f = 0;
  g = 0;
  h = 0;
  visited = false;
  closed = false;
  parent: NavPoly | null = null;
  heapIndex = 0;

  constructor(
    readonly id: number,
    readonly points: readonly Vector2f[],
  ) {
    this.edges = outline(points);
    this.rectangleBox = boxOf(points);
    const sum = points.reduce(({ x, y }, p) => ({ x: x + p.x, y: y + p.y }), { x: 0, y: 0 });
    this.centroid = new Vector2f(sum.x / points.length, sum.y / points.length);
  }

  /** Its left and upper border belong to it, the others to its neighbours. */
  containsBase(x: number, y: number): boolean {
    const { left, right, top, bottom } = this.rectangleBox;
    if (x < left || x >= right || y < top || y >= bottom) return false;
    let inside = false;
    for (const { start, end } of this.edges)
      if (start.y > y !== end.y > y && x < start.x + ((end.x - start.x) * (y - start.y)) / (end.y - start.y))
        inside = !inside;
    return inside;
  }

  /** Inside or on its border. */
  contains(x: number, y: number): boolean {
    const { left, right, top, bottom } = this.rectangleBox;
    if (x < left || x > right || y < top || y > bottom) return false;
    return this.containsBase(x, y) || this.edges.some((edge) => edge.pointOnSegment(x, y));
  }

  /** Above 0 when its corners run clockwise on the screen. */
  calcAreaOfPolygon(): number {
    return this.edges.reduce((area, { start, end }) => area + start.x * end.y - end.x * start.y, 0) / 2;
  }

  /** Its corners when every edge moves to the right of its direction, as seen on the screen. */
  computeLine(offset: number): Vector2f[] {
    const units: Spot[] = [];
    for (const edge of this.edges) {
      const length = edge.distance();
      const last = units[units.length - 1] ?? { x: 0, y: 0 };
      units.push(length ? { x: (edge.end.x - edge.start.x) / length, y: (edge.end.y - edge.start.y) / length } : last);
    }
    return this.points.map(({ x, y }, i) => {
      const a = units[(i || units.length) - 1];
      const b = units[i];
      const by = offset / (a.x * b.y - a.y * b.x);
      return Number.isFinite(by) ? new Vector2f(x + (b.x - a.x) * by, y + (b.y - a.y) * by) : new Vector2f(x, y);
    });
  }
}

/** An obstacle with the room that ways leave around it. */
export class Obstacle extends NavPoly {
  /** Where ways turn: one point for each corner. */
  readonly expansionSmallPosArr: Vector2f[];
  readonly expansionEdges: Line[];
  readonly expansionBox: Box;

  constructor(id: number, points: readonly Vector2f[]) {
    super(id, points);
    const outwards = this.calcAreaOfPolygon() > 0 ? -1 : 1;
    this.expansionSmallPosArr = this.computeLine(outwards * RING);
    const expansionPosArr = this.computeLine(outwards * CLEARANCE);
    this.expansionEdges = outline(expansionPosArr);
    this.expansionBox = boxOf(expansionPosArr);
  }

  /** The first side of its clearance that the line crosses. */
  isLineIntersectRectangle2(line: Line): Line | undefined {
    if (!line.meets(this.expansionBox)) return undefined;
    let before = line.PointAtLineLeftRight2(this.expansionEdges[0].start);
    for (const edge of this.expansionEdges) {
      const side = line.PointAtLineLeftRight2(edge.end);
      if (!sameSide(before, side) && edge.IsTwoLineSegmentIntersect(line)) return edge;
      before = side;
    }
    return undefined;
  }
}
