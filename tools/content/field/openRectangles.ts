import type { Area } from '../land/lines';
import { Lattice, SQUARE } from './lattice';
import type { Spot } from '../items/shapes';

// Divides the open land of a map into rectangles, through which teams find their ways.

/** Largest width and height, in squares, of an open rectangle. */
const MOST_JOINED = 4;
/** Pixels between the side of an obstacle and the end of an edge that two open rectangles share. */
const DISTANCE_FROM_SIDE = 24;
/** Used instead of the index of an open rectangle for squares that belong to none. */
const NO_RECTANGLE = -1;

/** Open land between obstacles, in pixels. `shared` has the edge to each neighbour, by the index of the neighbour. */
export interface OpenRectangle {
  corners: Spot[];
  shared: Map<number, [Spot, Spot]>;
}

/** The open land as rectangles, with the edges that each one shares with its neighbours. */
export function openRectangles(lattice: Lattice): OpenRectangle[] {
  const { rectangles, owner } = joinSquares(lattice);
  const shared = sharedEdges(lattice, rectangles, owner);
  return rectangles.map(({ left, top, right, bottom }, i) => ({
    corners: (
      [
        [left, top],
        [right, top],
        [right, bottom],
        [left, bottom],
      ] as Spot[]
    ).map(([x, y]) => [x * SQUARE, y * SQUARE]),
    shared: shared[i],
  }));
}

/**
 * Joins open squares to rectangles. `owner` holds the index of the rectangle for each square, or `NO_RECTANGLE` if the
 * square is blocked.
 */
function joinSquares(lattice: Lattice): { rectangles: Area[]; owner: Int32Array } {
  const { columns, rows } = lattice;
  const owner = new Int32Array(columns * rows).fill(NO_RECTANGLE);
  const isFree = (x: number, y: number) =>
    x < columns && y < rows && !lattice.at(x, y) && owner[y * columns + x] === NO_RECTANGLE;
  const rectangles: Area[] = [];
  for (let top = 0; top < rows; top++)
    for (let left = 0; left < columns; left++) {
      if (!isFree(left, top)) continue;
      const rectangle = growRectangle(left, top, isFree);
      for (let y = top; y < rectangle.bottom; y++)
        owner.fill(rectangles.length, y * columns + left, y * columns + rectangle.right);
      rectangles.push(rectangle);
    }
  return { rectangles, owner };
}

/** The edges that each rectangle shares with its neighbours, by the index of the neighbour. */
function sharedEdges(lattice: Lattice, rectangles: Area[], owner: Int32Array): Map<number, [Spot, Spot]>[] {
  const edges = rectangles.map(() => new Map<number, [Spot, Spot]>());
  const rectangleAt = (x: number, y: number) =>
    x < lattice.columns && y < lattice.rows ? owner[y * lattice.columns + x] : NO_RECTANGLE;
  const isNewNeighbour = (rectangle: number, neighbour: number) =>
    neighbour !== NO_RECTANGLE && !edges[rectangle].has(neighbour);
  const addEdge = (rectangle: number, neighbour: number, from: Spot, to: Spot) => {
    const edge: [Spot, Spot] = [awayFromObstacle(lattice, from, to), awayFromObstacle(lattice, to, from)];
    edges[rectangle].set(neighbour, edge);
    edges[neighbour].set(rectangle, edge);
  };
  // Looks only to the right and down, so that each pair of neighbours is found once. The first square at which two
  // rectangles touch is the beginning of their edge.
  rectangles.forEach(({ left, top, right, bottom }, rectangle) => {
    for (let y = top; y < bottom; y++) {
      const atRight = rectangleAt(right, y);
      if (isNewNeighbour(rectangle, atRight))
        addEdge(rectangle, atRight, [right, y], [right, Math.min(bottom, rectangles[atRight].bottom)]);
    }
    for (let x = left; x < right; x++) {
      const below = rectangleAt(x, bottom);
      if (isNewNeighbour(rectangle, below))
        addEdge(rectangle, below, [x, bottom], [Math.min(right, rectangles[below].right), bottom]);
    }
  });
  return edges;
}

/**
 * An end of the edge between two open rectangles, in pixels. Teams walk through this edge. If it ends at the
 * straight side of an obstacle, its end is moved a little away from the obstacle, towards the other end. Both ends
 * are given as corners of squares.
 */
function awayFromObstacle(lattice: Lattice, [x, y]: Spot, [otherX, otherY]: Spot): Spot {
  const squaresAround: Spot[] = [
    [x - 1, y - 1],
    [x, y - 1],
    [x - 1, y],
    [x, y],
  ];
  const blockedSquares = squaresAround.filter((square) => lattice.at(...square)).length;
  // `closeCorners` has made sure that two blocked squares are side by side. One or three are a corner of the obstacle.
  const isAtStraightSide = blockedSquares === 2;
  const shift = isAtStraightSide ? DISTANCE_FROM_SIDE : 0;
  return [x * SQUARE + Math.sign(otherX - x) * shift, y * SQUARE + Math.sign(otherY - y) * shift];
}

/** A rectangle of free squares that grows from its upper left corner: to the right as far as possible, then down. */
function growRectangle(left: number, top: number, isFree: (x: number, y: number) => boolean): Area {
  let right = left + 1;
  while (right < left + MOST_JOINED && isFree(right, top)) right++;
  const isRowFree = (y: number) => {
    for (let x = left; x < right; x++) if (!isFree(x, y)) return false;
    return true;
  };
  let bottom = top + 1;
  while (bottom < top + MOST_JOINED && isRowFree(bottom)) bottom++;
  return { left, top, right, bottom };
}
