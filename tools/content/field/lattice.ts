import type { Spot } from '../land/lines';

/** Side of the squares from which ground and obstacles are made, in pixels of the map. */
export const SQUARE = 256;
/** Distance from an obstacle, in pixels, below which nothing can stand. */
const CLEARANCE = 40;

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
}
