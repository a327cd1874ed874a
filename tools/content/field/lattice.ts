import type { Area, Spot } from '../land/lines';

/** Side of the squares from which ground and obstacles are made, in pixels of the map. */
export const SQUARE = 256;
/** Largest width and height, in squares, of an open rectangle. */
const MOST_JOINED = 4;
/**
 * Neighbouring open rectangles share an edge. If an end of this edge touches the side of an obstacle, it is moved away
 * by this number of pixels.
 */
const DISTANCE_FROM_CORNER = 24;
/** Distance from an obstacle, in pixels, below which nothing can stand. */
const CLEARANCE = 40;

/** The corners at which a border turns. */
function turningPoints(corners: Spot[]): Spot[] {
  return corners.filter(([x, y], i) => {
    const before = corners.at(i - 1)!;
    const after = corners[(i + 1) % corners.length];
    return (before[0] === x) !== (after[0] === x) || (before[1] === y) !== (after[1] === y);
  });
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
   * Blocks or opens a square wherever two blocked squares touch at a corner only, since `outlines` needs corners through
   * which only one border passes. Returns whether there was such a corner.
   */
  private closeCorners(): boolean {
    let changed = false;
    for (let row = 1; row < this.rows; row++)
      for (let column = 1; column < this.columns; column++) {
        const upperLeft = this.at(column - 1, row - 1);
        const upperRight = this.at(column, row - 1);
        const lowerLeft = this.at(column - 1, row);
        const lowerRight = this.at(column, row);
        const touchAtCornerOnly = upperLeft === lowerRight && upperRight === lowerLeft && upperLeft !== upperRight;
        if (!touchAtCornerOnly) continue;
        const falling: Spot[] = [
          [column - 1, row - 1],
          [column, row],
        ];
        const rising: Spot[] = [
          [column, row - 1],
          [column - 1, row],
        ];
        const [blockedPair, openPair] = upperLeft ? [falling, rising] : [rising, falling];
        // Block one of the open squares. If a road or a building needs both, open a blocked one instead.
        const squareToBlock = openPair.find(([x, y]) => !this.isKept(x, y));
        if (squareToBlock) this.set(...squareToBlock, true);
        else this.set(...blockedPair[0], false);
        changed = true;
      }
    return changed;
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

  /** The borders of all blocked areas, clockwise, with a point only where the direction changes. */
  outlines(): Spot[][] {
    // Each side between a blocked and an open square leads from one corner to the next. Keys are corners, as "x,y".
    const nextCorner = new Map<string, Spot>();
    for (let y = 0; y < this.rows; y++)
      for (let x = 0; x < this.columns; x++) {
        if (!this.at(x, y)) continue;
        if (!this.at(x, y - 1)) nextCorner.set(`${x},${y}`, [x + 1, y]);
        if (!this.at(x + 1, y)) nextCorner.set(`${x + 1},${y}`, [x + 1, y + 1]);
        if (!this.at(x, y + 1)) nextCorner.set(`${x + 1},${y + 1}`, [x, y + 1]);
        if (!this.at(x - 1, y)) nextCorner.set(`${x},${y + 1}`, [x, y]);
      }
    const outlines: Spot[][] = [];
    for (const [firstKey] of nextCorner) {
      const corners: Spot[] = [];
      for (let key = firstKey; nextCorner.has(key);) {
        const spot = nextCorner.get(key)!;
        nextCorner.delete(key);
        corners.push(spot);
        key = spot.join(',');
      }
      outlines.push(turningPoints(corners).map(([x, y]) => [x * SQUARE, y * SQUARE]));
    }
    return outlines;
  }

  /** The open land as rectangles, with the edges that each one shares with its neighbours. */
  openRectangles(): { corners: Spot[]; shared: Map<number, [Spot, Spot]> }[] {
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
   * Joins open squares to rectangles: each grows to the right as far as possible, then down. `owner` holds the index of
   * the rectangle for each square, or -1 if it is blocked.
   */
  private joinSquares(): { rectangles: Area[]; owner: Int32Array } {
    const { columns, rows } = this;
    const owner = new Int32Array(columns * rows).fill(-1);
    const isFree = (x: number, y: number) => x < columns && y < rows && !this.at(x, y) && owner[y * columns + x] < 0;
    const rectangles: Area[] = [];
    for (let top = 0; top < rows; top++)
      for (let left = 0; left < columns; left++) {
        if (!isFree(left, top)) continue;
        let right = left + 1;
        let bottom = top + 1;
        while (right < left + MOST_JOINED && isFree(right, top)) right++;
        const isRowFree = () => {
          for (let x = left; x < right; x++) if (!isFree(x, bottom)) return false;
          return true;
        };
        while (bottom < top + MOST_JOINED && isRowFree()) bottom++;
        for (let y = top; y < bottom; y++) owner.fill(rectangles.length, y * columns + left, y * columns + right);
        rectangles.push({ left, top, right, bottom });
      }
    return { rectangles, owner };
  }

  /** For each rectangle, the edge that it shares with each neighbour. */
  private sharedEdges(rectangles: Area[], owner: Int32Array): Map<number, [Spot, Spot]>[] {
    const { columns, rows } = this;
    const shared = rectangles.map(() => new Map<number, [Spot, Spot]>());
    const addEdge = (a: number, b: number, from: Spot, to: Spot) => {
      const edge: [Spot, Spot] = [this.edgeEnd(from, to), this.edgeEnd(to, from)];
      shared[a].set(b, edge);
      shared[b].set(a, edge);
    };
    rectangles.forEach(({ left, top, right, bottom }, i) => {
      // Neighbours at the right side, then those at the lower side.
      for (let y = top; y < bottom && right < columns; y++) {
        const other = owner[y * columns + right];
        if (other >= 0 && !shared[i].has(other))
          addEdge(i, other, [right, y], [right, Math.min(bottom, rectangles[other].bottom)]);
      }
      for (let x = left; x < right && bottom < rows; x++) {
        const other = owner[bottom * columns + x];
        if (other >= 0 && !shared[i].has(other))
          addEdge(i, other, [x, bottom], [Math.min(right, rectangles[other].right), bottom]);
      }
    });
    return shared;
  }

  /**
   * One end of a shared edge, in pixels. If this end touches the side of an obstacle, it is moved away from the
   * obstacle.
   */
  private edgeEnd([x, y]: Spot, [otherX, otherY]: Spot): Spot {
    const upperLeft = this.at(x - 1, y - 1);
    const upperRight = this.at(x, y - 1);
    const lowerLeft = this.at(x - 1, y);
    const lowerRight = this.at(x, y);
    // With two blocked squares around it, the point lies on a straight side.
    const alongSide = Number(upperLeft) + Number(upperRight) + Number(lowerLeft) + Number(lowerRight) === 2;
    const shift = alongSide ? DISTANCE_FROM_CORNER : 0;
    return [x * SQUARE + Math.sign(otherX - x) * shift, y * SQUARE + Math.sign(otherY - y) * shift];
  }
}
