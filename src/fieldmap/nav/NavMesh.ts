import { AStar } from './AStar';
import { Channel } from './Channel';
import { Line } from './Line';
import { NavPoly, Obstacle } from './NavPoly';
import { boxesMeet, boxContains } from './box';
import { distance, type Spot, Vector2f } from './Vector2f';

/** Navigation file of a map. A point is written "x,y"; lists of points are joined by "|". */
export interface NavFile {
  /** Blocked cells, by `cellKey`. */
  NoMoveNode: number[];
  /** Cells of bridges, on which the server places no elements. */
  Bridges?: number[];
  NoNavPolygonsPos: string[];
  NavPolygonsInfo: { id: number; posS: string; neighborsIdS: string; portalsPosS: string }[];
}

/** Side in map pixels of the squares in `navPolygonXYMap`, by which the polygon at a point is found quickly. */
const MapProportion = 512;
const KEY_FACTOR = 1000;

/** Reads the corners of a polygon: "x,y|x,y|…". */
const pointsOf = (text: string) =>
  text.split('|').map((point) => {
    const [x, y] = point.split(',').map(Number);
    return new Vector2f(x, y);
  });

/** The edges that successive polygons share. */
const edgesBetween = (chain: readonly NavPoly[]): Line[] =>
  chain.slice(1).map((next, i) => chain[i].portals[chain[i].neighbors.indexOf(next)]);

/** Finds routes over the walkable polygons of a map and around its obstacles. */
export class NavMesh {
  readonly NoMovePolygons: readonly Obstacle[];
  readonly navPolygons: readonly NavPoly[];
  private readonly navPolygonXYMap = new Map<number, NavPoly[]>();
  readonly search = new AStar();
  private readonly channel = new Channel();

  constructor(file: NavFile) {
    this.NoMovePolygons = file.NoNavPolygonsPos.map((text, id) => new Obstacle(id, pointsOf(text)));
    this.navPolygons = file.NavPolygonsInfo.map(({ id, posS }) => new NavPoly(id, pointsOf(posS)));
    this.calculateNeighbors(file.NavPolygonsInfo);
    this.search.measureLandmarks(this.navPolygons);
    for (const poly of this.navPolygons) this.addToSquares(poly);
  }

  /** Connects each polygon to its neighbours. The file lists their ids, and the shared edges as "x,y,x,y|…". */
  private calculateNeighbors(infos: NavFile['NavPolygonsInfo']): void {
    const navPolygonsMap = new Map(this.navPolygons.map((poly) => [poly.id, poly]));
    infos.forEach(({ neighborsIdS, portalsPosS }, i) => {
      const poly = this.navPolygons[i];
      const sharedEdges = portalsPosS.split('|');
      neighborsIdS.split(',').forEach((id, k) => {
        const neighbor = navPolygonsMap.get(Number(id));
        if (!id || !neighbor) return;
        const [x1, y1, x2, y2] = sharedEdges[k].split(',').map(Number);
        poly.neighbors.push(neighbor);
        poly.steps.push(distance(neighbor.centroid, poly.centroid));
        poly.portals.push(new Line().setData2(x1, y1, x2, y2));
      });
    });
  }

  /** Adds a polygon to all squares that it may touch. */
  private addToSquares(poly: NavPoly): void {
    const { left, right, top, bottom } = poly.rectangleBox;
    for (let x = Math.floor(left / MapProportion); x <= right / MapProportion; x++)
      for (let y = Math.floor(top / MapProportion); y <= bottom / MapProportion; y++) {
        const key = x * KEY_FACTOR + y;
        const square = this.navPolygonXYMap.get(key);
        if (square) square.push(poly);
        else this.navPolygonXYMap.set(key, [poly]);
      }
  }

  /**
   * Finds the obstacles beside a polygon when a route first crosses it. Doing this for all polygons in advance would
   * take seconds.
   */
  private storeObstaclesOf(poly: NavPoly): void {
    if (poly.isSurveyed) return;
    poly.isSurveyed = true;
    const { left, right, top, bottom } = poly.rectangleBox;
    const surroundings = { left: left - 1, right: right + 1, top: top - 1, bottom: bottom + 1 };
    for (const obstacle of this.NoMovePolygons) {
      if (!boxesMeet(obstacle.rectangleBox, surroundings)) continue;
      poly.obstacles.push(obstacle);
      // Routes turn at these points, one beside each corner of the obstacle.
      const { expansionSmallPosArr: turningPoints } = obstacle;
      obstacle.points.forEach((corner, i) => {
        if (boxContains(surroundings, corner)) poly.corners.push({ at: corner, beside: turningPoints[i] });
      });
    }
  }

  /** The polygon at a point, or undefined if the point is not walkable. */
  getNavByPoint({ x, y }: Spot): NavPoly | undefined {
    return this.navPolygonXYMap
      .get(Math.floor(x / MapProportion) * KEY_FACTOR + Math.floor(y / MapProportion))
      ?.find((poly) => poly.contains(x, y));
  }

  /** Route around all obstacles, including both ends; null if there is no route. */
  findPath(start: Spot, end: Spot): Spot[] | null {
    const from = this.getNavByPoint(start);
    const to = this.getNavByPoint(end);
    if (!from || !to) return null;
    const isInOnePolygon = from === to || from.contains(end.x, end.y);
    if (isInOnePolygon) return [new Vector2f(start.x, start.y), new Vector2f(end.x, end.y)];
    const polygonsOnWay = this.search.search(from, to, start);
    if (!polygonsOnWay.length) return null;
    return this.shortestRoute(start, end, [from, ...polygonsOnWay]);
  }

  /** The shortest route from start to end through these neighbouring polygons, around the obstacles beside them. */
  private shortestRoute(start: Spot, end: Spot, polygons: readonly NavPoly[]): Spot[] {
    for (const polygon of polygons) this.storeObstaclesOf(polygon);
    // The route passes its start, the edge between each two polygons, and its end.
    const portals = [Line.of(start, start), ...edgesBetween(polygons), Line.of(end, end)];
    return this.channel.stringPull(portals, polygons, this.NoMovePolygons);
  }

  /** Whether a straight line comes too close to an obstacle. */
  LineIsNoMovePoly1(line: Line): boolean {
    return this.NoMovePolygons.some((obstacle) => obstacle.isLineIntersectRectangle2(line));
  }
}
