import type { Area, Spot } from '../land/lines';

/** Side of the squares from which ground and obstacles are made, in pixels of the map. */
export const SQUARE = 256;
/** Largest width and height, in squares, of an open rectangle. */
const MOST_JOINED = 4;
/** Pixels between the side of an obstacle and the end of an edge that two open rectangles share. */
const DISTANCE_FROM_SIDE = 24;
/** Used instead of the index of an open rectangle for squares that belong to none. */
const NO_RECTANGLE = -1;
/** Distance from an obstacle, in pixels, below which nothing can stand. */
const CLEARANCE = 40;

/** Open land between obstacles, in pixels. `shared` has the edge to each neighbour, by the index of the neighbour. */
export interface OpenRectangle {
  corners: Spot[];
  shared: Map<number, [Spot, Spot]>;
}

/** The corners at which a border turns. */
function turningPoints(corners: Spot[]): Spot[] {
  return corners.filter(([x, y], i) => {
    const before = corners.at(i - 1)!;
    const after = corners[(i + 1) % corners.length];
    return (before[0] === x) !== (after[0] === x) || (before[1] === y) !== (after[1] === y);
  });
}

/** Follows a border from a corner ("x,y") until it is closed. Returns its corners, and removes them from `nextCorner`. */
function takeBorder(nextCorner: Map<string, Spot>, firstCorner: string): Spot[] {
  const corners: Spot[] = [];
  for (let key = firstCorner; nextCorner.has(key);) {
    const corner = nextCorner.get(key)!;
    nextCorner.delete(key);
    corners.push(corner);
    key = corner.join(',');
  }
  return corners;
}

/**
 * The squares of a map, each of them blocked or open. Two blocked squares never touch at a corner only, and all open
 * squares are connected.
 */
export class Lattice {
  readonly blocked: Uint8Array;

  constructor(
    readonly columns: number,
    readonly rows: number,
    isBlocked: (column: number, row: number) => boolean,
    /** Whether a square must stay open, because a road, a bridge or a site is there. */
    private readonly isKept: (column: number, row: number) => boolean,
  ) {
    this.blocked = new Uint8Array(columns * rows);
    for (let row = 0; row < rows; row++)
      for (let column = 0; column < columns; column++)
        this.blocked[row * columns + column] = Number(!isKept(column, row) && isBlocked(column, row));
    while (this.closeCorners());
    this.closePockets();
  }

  /** Whether a square is blocked. Squares outside the map are open. */
  at = (column: number, row: number): boolean =>
    column >= 0 &&
    row >= 0 &&
    column < this.columns &&
    row < this.rows &&
    this.blocked[row * this.columns + column] === 1;

  private set(column: number, row: number, blocked: boolean): void {
    this.blocked[row * this.columns + column] = Number(blocked);
  }

  /**
   * Changes a square wherever two blocked squares touch at a corner only, since `outlines` needs corners through which
   * only one border passes. Returns whether there was such a corner.
   */
  private closeCorners(): boolean {
    let changed = false;
    for (let row = 1; row < this.rows; row++)
      for (let column = 1; column < this.columns; column++) {
        const touching = this.touchingSquares(column, row);
        if (!touching) continue;
        this.closeCorner(touching.blocked, touching.open);
        changed = true;
      }
    return changed;
  }

  /**
   * The squares around the upper left corner of a square, if two of them are blocked and touch only at this corner. The
   * two others are open.
   */
  private touchingSquares(column: number, row: number): { blocked: Spot[]; open: Spot[] } | undefined {
    const upperLeft: Spot = [column - 1, row - 1];
    const upperRight: Spot = [column, row - 1];
    const lowerLeft: Spot = [column - 1, row];
    const lowerRight: Spot = [column, row];
    const isBlocked = (squares: Spot[]) => squares.every((square) => this.at(...square));
    const isOpen = (squares: Spot[]) => !squares.some((square) => this.at(...square));
    const fallingDiagonal = [upperLeft, lowerRight];
    const risingDiagonal = [upperRight, lowerLeft];
    if (isBlocked(fallingDiagonal) && isOpen(risingDiagonal)) return { blocked: fallingDiagonal, open: risingDiagonal };
    if (isBlocked(risingDiagonal) && isOpen(fallingDiagonal)) return { blocked: risingDiagonal, open: fallingDiagonal };
    return undefined;
  }

  /** Blocks one of two open squares. If a road or a building needs both, opens one of the two blocked squares instead. */
  private closeCorner(blockedPair: Spot[], openPair: Spot[]): void {
    const squareToBlock = openPair.find(([x, y]) => !this.isKept(x, y));
    if (squareToBlock) this.set(...squareToBlock, true);
    else this.set(...blockedPair[0], false);
  }

  /** Blocks all open squares that cannot be reached from the largest open area. */
  private closePockets(): void {
    const areaOf = new Int32Array(this.blocked.length);
    let largest = 0;
    let largestSize = 0;
    let area = 0;
    for (let i = 0; i < areaOf.length; i++) {
      if (areaOf[i] || this.blocked[i]) continue;
      area++;
      const size = this.markArea(i, area, areaOf);
      if (size > largestSize) [largest, largestSize] = [area, size];
    }
    areaOf.forEach((squareArea, i) => (this.blocked[i] = Number(squareArea !== largest)));
  }

  /** Writes the number `area` to all open squares that are connected with the square `start`. Returns how many these are. */
  private markArea(start: number, area: number, areaOf: Int32Array): number {
    areaOf[start] = area;
    // The list grows while the loop runs: each square adds its open neighbours.
    const squares = [start];
    for (const square of squares)
      for (const next of this.around(square))
        if (!areaOf[next] && !this.blocked[next]) {
          areaOf[next] = area;
          squares.push(next);
        }
    return squares.length;
  }

  /** The squares beside, above and below a square. All are indexes into `blocked`. */
  private around(square: number): number[] {
    const column = square % this.columns;
    return [
      ...(column ? [square - 1] : []),
      ...(column < this.columns - 1 ? [square + 1] : []),
      ...(square >= this.columns ? [square - this.columns] : []),
      ...(square < this.blocked.length - this.columns ? [square + this.columns] : []),
    ];
  }

  /** Whether something can stand at a point of the map, in pixels. */
  canStand(x: number, y: number): boolean {
    for (const shiftX of [-CLEARANCE, CLEARANCE])
      for (const shiftY of [-CLEARANCE, CLEARANCE])
        if (this.at(Math.floor((x + shiftX) / SQUARE), Math.floor((y + shiftY) / SQUARE))) return false;
    return true;
  }

  /**
   * Each corner of a border between blocked and open squares, as "x,y", with the next corner of this border. Borders run
   * clockwise around blocked areas. `closeCorners` has made sure that only one of them passes through a corner.
   */
  private borderSteps(): Map<string, Spot> {
    const nextCorner = new Map<string, Spot>();
    for (let y = 0; y < this.rows; y++)
      for (let x = 0; x < this.columns; x++) {
        if (!this.at(x, y)) continue;
        const [left, top, right, bottom] = [x, y, x + 1, y + 1];
        const [isOpenAbove, isOpenBelow] = [!this.at(x, y - 1), !this.at(x, y + 1)];
        const [isOpenAtLeft, isOpenAtRight] = [!this.at(x - 1, y), !this.at(x + 1, y)];
        if (isOpenAbove) nextCorner.set(`${left},${top}`, [right, top]);
        if (isOpenAtRight) nextCorner.set(`${right},${top}`, [right, bottom]);
        if (isOpenBelow) nextCorner.set(`${right},${bottom}`, [left, bottom]);
        if (isOpenAtLeft) nextCorner.set(`${left},${bottom}`, [left, top]);
      }
    return nextCorner;
  }

  /** The borders of all blocked areas, clockwise, with a point only where the direction changes. */
  outlines(): Spot[][] {
    const nextCorner = this.borderSteps();
    const outlines: Spot[][] = [];
    // `takeBorder` removes the corners of a border, so that each border is followed only once.
    for (const [firstCorner] of nextCorner) {
      const corners = takeBorder(nextCorner, firstCorner);
      outlines.push(turningPoints(corners).map(([x, y]) => [x * SQUARE, y * SQUARE]));
    }
    return outlines;
  }

  /** The open land as rectangles, with the edges that each one shares with its neighbours. */
  openRectangles(): OpenRectangle[] {
    const { rectangles, owner } = this.joinSquares();
    const shared = this.sharedEdges(rectangles, owner);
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
  private joinSquares(): { rectangles: Area[]; owner: Int32Array } {
    const { columns, rows } = this;
    const owner = new Int32Array(columns * rows).fill(NO_RECTANGLE);
    const isFree = (x: number, y: number) =>
      x < columns && y < rows && !this.at(x, y) && owner[y * columns + x] === NO_RECTANGLE;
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
  private sharedEdges(rectangles: Area[], owner: Int32Array): Map<number, [Spot, Spot]>[] {
    const edges = rectangles.map(() => new Map<number, [Spot, Spot]>());
    const rectangleAt = (x: number, y: number) =>
      x < this.columns && y < this.rows ? owner[y * this.columns + x] : NO_RECTANGLE;
    const isNewNeighbour = (rectangle: number, neighbour: number) =>
      neighbour !== NO_RECTANGLE && !edges[rectangle].has(neighbour);
    const addEdge = (rectangle: number, neighbour: number, from: Spot, to: Spot) => {
      const edge: [Spot, Spot] = [this.awayFromObstacle(from, to), this.awayFromObstacle(to, from)];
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
  private awayFromObstacle([x, y]: Spot, [otherX, otherY]: Spot): Spot {
    const squaresAround: Spot[] = [
      [x - 1, y - 1],
      [x, y - 1],
      [x - 1, y],
      [x, y],
    ];
    const blockedSquares = squaresAround.filter((square) => this.at(...square)).length;
    // `closeCorners` has made sure that two blocked squares are side by side. One or three are a corner of the obstacle.
    const isAtStraightSide = blockedSquares === 2;
    const shift = isAtStraightSide ? DISTANCE_FROM_SIDE : 0;
    return [x * SQUARE + Math.sign(otherX - x) * shift, y * SQUARE + Math.sign(otherY - y) * shift];
  }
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
