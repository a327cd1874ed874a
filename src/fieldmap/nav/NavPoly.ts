import { type Box, boxOf } from './box';
import { Line, sameSide } from './Line';
import { type Spot, Vector2f } from './Vector2f';

// The navigation data of a field map consists of polygons: walkable ground, and obstacles such as mountains and rivers.
// Two neighbouring polygons of the ground share an edge, their portal, over which routes lead from one to the other.
//
// Routes keep a distance from obstacles. So each obstacle has a margin around it (`expansionEdges`) that no route may
// enter, and a point beside each of its corners at which routes turn.

/**
 * Distances from obstacles in pixels. `CORNER_DISTANCE`: for the corners of a route. `MIN_DISTANCE`: minimum for its
 * straight parts.
 */
const CORNER_DISTANCE = 20;
const MIN_DISTANCE = 18;

/** A corner of an obstacle (`at`), and the point beside it where routes turn. */
export interface Corner {
  at: Spot;
  beside: Spot;
}

/** A polygon of the map: walkable ground, or an obstacle. */
export class NavPoly {
  readonly edges: Line[];
  readonly rectangleBox: Box;
  /** Average of the corners. */
  readonly centroid: Vector2f;

  /** Adjacent polygons, and the edge shared with each of them. */
  readonly neighbors: NavPoly[] = [];
  readonly portals: Line[] = [];
  /** Distances from this centroid to those of the neighbours. */
  readonly steps: number[] = [];
  /**
   * Distances from the landmarks (polygons at the ends of the map), by which `AStar` estimates the length of a route.
   */
  readonly landmarks: number[] = [];
  /** Obstacles at the borders of this polygon, and their corners. */
  readonly obstacles: Obstacle[] = [];
  readonly corners: Corner[] = [];
  /** Whether `obstacles` and `corners` have been found. */
  isSurveyed = false;

  /**
   * Values of the current search. `g`: length of the shortest known route to this polygon. `h`: minimum length from
   * here to the target. `f`: their sum, the cost by which the search chooses the next polygon.
   */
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

  /**
   * Whether a point is inside. Points on the left and upper border count; those on the other borders belong to the
   * neighbours.
   */
  containsBase(x: number, y: number): boolean {
    const { left, right, top, bottom } = this.rectangleBox;
    if (x < left || x >= right || y < top || y >= bottom) return false;
    // A point is inside if an odd number of edges is to its right, at its height.
    let isInside = false;
    for (const { start, end } of this.edges) {
      const isAtHeight = start.y > y !== end.y > y;
      if (isAtHeight && x < start.x + ((end.x - start.x) * (y - start.y)) / (end.y - start.y)) isInside = !isInside;
    }
    return isInside;
  }

  /** Whether a point is inside or on the border. */
  contains(x: number, y: number): boolean {
    const { left, right, top, bottom } = this.rectangleBox;
    if (x < left || x > right || y < top || y > bottom) return false;
    return this.containsBase(x, y) || this.edges.some((edge) => edge.pointOnSegment(x, y));
  }

  /** Area of the polygon, above 0 if its corners run clockwise on the screen. */
  calcAreaOfPolygon(): number {
    return this.edges.reduce((area, { start, end }) => area + start.x * end.y - end.x * start.y, 0) / 2;
  }

  /**
   * Returns the corners after each edge has been moved by `offset` pixels to the right of its direction, as seen on the
   * screen.
   */
  computeLine(offset: number): Vector2f[] {
    const directions = directionsOf(this.edges);
    return this.points.map(({ x, y }, i) => {
      // Directions of the edges that meet in this corner, and the sine of the angle between them.
      const before = directions.at(i - 1)!;
      const after = directions[i];
      const sine = before.x * after.y - before.y * after.x;
      // Two edges in a straight line do not intersect: their corner stays.
      if (!sine) return new Vector2f(x, y);
      // The point where the two moved edges intersect.
      const factor = offset / sine;
      return new Vector2f(x + (after.x - before.x) * factor, y + (after.y - before.y) * factor);
    });
  }
}

/** Direction of each edge, as a vector of length 1. An edge of length 0 has the direction of the previous one. */
function directionsOf(edges: readonly Line[]): Spot[] {
  const directions: Spot[] = [];
  for (const edge of edges) {
    const length = edge.distance();
    const previous = directions[directions.length - 1] ?? { x: 0, y: 0 };
    directions.push(
      length ? { x: (edge.end.x - edge.start.x) / length, y: (edge.end.y - edge.start.y) / length } : previous,
    );
  }
  return directions;
}

/** The edges of a polygon, by its corners. */
const outline = (points: readonly Spot[]) => points.map((point, i) => Line.of(point, points[(i + 1) % points.length]));

/** An obstacle with the margin around it that routes must not enter. */
export class Obstacle extends NavPoly {
  /** Points beside the corners at which routes turn, one for each corner. */
  readonly expansionSmallPosArr: Vector2f[];
  readonly expansionEdges: Line[];
  readonly expansionBox: Box;

  constructor(id: number, points: readonly Vector2f[]) {
    super(id, points);
    const outwards = this.calcAreaOfPolygon() > 0 ? -1 : 1;
    this.expansionSmallPosArr = this.computeLine(outwards * CORNER_DISTANCE);
    const expansionPosArr = this.computeLine(outwards * MIN_DISTANCE);
    this.expansionEdges = outline(expansionPosArr);
    this.expansionBox = boxOf(expansionPosArr);
  }

  /** The first edge of the margin around the obstacle that a line crosses. */
  isLineIntersectRectangle2(line: Line): Line | undefined {
    if (!line.meets(this.expansionBox)) return undefined;
    // Saves time: an edge with both ends on the same side of the line cannot cross it.
    let sideOfStart = line.PointAtLineLeftRight2(this.expansionEdges[0].start);
    for (const edge of this.expansionEdges) {
      const sideOfEnd = line.PointAtLineLeftRight2(edge.end);
      if (!sameSide(sideOfStart, sideOfEnd) && edge.IsTwoLineSegmentIntersect(line)) return edge;
      // The next edge starts here.
      sideOfStart = sideOfEnd;
    }
    return undefined;
  }
}
