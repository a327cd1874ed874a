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
   * Blocks or opens a square wherever two blocked squares touch at a corner only. Returns whether there was such a
   * corner.
   */
  private closeCorners(): boolean {
    let changed = false;
    for (let row = 1; row < this.rows; row++)
      for (let column = 1; column < this.columns; column++) {
        const a = this.at(column - 1, row - 1);
        const b = this.at(column, row - 1);
        const c = this.at(column - 1, row);
        const d = this.at(column, row);
        if (a !== d || b !== c || a === b) continue;
        const open: Spot[] = a
          ? [
              [column, row - 1],
              [column - 1, row],
            ]
          : [
              [column - 1, row - 1],
              [column, row],
            ];
        const shut: Spot[] = a
          ? [
              [column - 1, row - 1],
              [column, row],
            ]
          : [
              [column, row - 1],
              [column - 1, row],
            ];
        const free = open.find(([x, y]) => !this.isKept(x, y));
        if (free) this.set(...free, true);
        else this.set(...shut[0], false);
        changed = true;
      }
    return changed;
  }

  /** Blocks all open squares that cannot be reached from the largest open area. */
  private closePockets(): void {
    const seen = new Int32Array(this.blocked.length);
    let largest = 0;
    let size = 0;
    let mark = 0;
    for (let i = 0; i < seen.length; i++) {
      if (seen[i] || this.blocked[i]) continue;
      seen[i] = ++mark;
      const open = [i];
      for (const square of open)
        for (const next of this.around(square))
          if (!seen[next] && !this.blocked[next]) {
            seen[next] = mark;
            open.push(next);
          }
      if (open.length > size) [largest, size] = [mark, open.length];
    }
    seen.forEach((of, i) => (this.blocked[i] = Number(of !== largest)));
  }

  private around(i: number): number[] {
    const column = i % this.columns;
    return [
      ...(column ? [i - 1] : []),
      ...(column < this.columns - 1 ? [i + 1] : []),
      ...(i >= this.columns ? [i - this.columns] : []),
      ...(i < this.blocked.length - this.columns ? [i + this.columns] : []),
    ];
  }

  /** Whether something can stand at a point of the map, in pixels. */
  canStand(x: number, y: number): boolean {
    for (const dx of [-CLEARANCE, CLEARANCE])
      for (const dy of [-CLEARANCE, CLEARANCE])
        if (this.at(Math.floor((x + dx) / SQUARE), Math.floor((y + dy) / SQUARE))) return false;
    return true;
  }

  /** The borders of all blocked areas, clockwise, with a point only where the direction changes. */
  outlines(): Spot[][] {
    // Each side between a blocked and an open square leads from one corner to the next.
    const next = new Map<string, Spot>();
    for (let y = 0; y < this.rows; y++)
      for (let x = 0; x < this.columns; x++) {
        if (!this.at(x, y)) continue;
        if (!this.at(x, y - 1)) next.set(`${x},${y}`, [x + 1, y]);
        if (!this.at(x + 1, y)) next.set(`${x + 1},${y}`, [x + 1, y + 1]);
        if (!this.at(x, y + 1)) next.set(`${x + 1},${y + 1}`, [x, y + 1]);
        if (!this.at(x - 1, y)) next.set(`${x},${y + 1}`, [x, y]);
      }
    const outlines: Spot[][] = [];
    for (const [first] of next) {
      const ring: Spot[] = [];
      for (let key = first; next.has(key);) {
        const spot = next.get(key)!;
        next.delete(key);
        ring.push(spot);
        key = spot.join(',');
      }
      outlines.push(
        ring
          .filter(([x, y], i) => {
            const before = ring.at(i - 1)!;
            const after = ring[(i + 1) % ring.length];
            return (before[0] === x) !== (after[0] === x) || (before[1] === y) !== (after[1] === y);
          })
          .map(([x, y]) => [x * SQUARE, y * SQUARE]),
      );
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

  /** Joins open squares to rectangles. `owner` holds the index of the rectangle for each square, or -1 if it is blocked. */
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
    const share = (a: number, b: number, from: Spot, to: Spot) => {
      const edge: [Spot, Spot] = [this.edgeEnd(from, to), this.edgeEnd(to, from)];
      shared[a].set(b, edge);
      shared[b].set(a, edge);
    };
    rectangles.forEach(({ left, top, right, bottom }, i) => {
      for (let y = top; y < bottom && right < columns; y++) {
        const other = owner[y * columns + right];
        if (other >= 0 && !shared[i].has(other))
          share(i, other, [right, y], [right, Math.min(bottom, rectangles[other].bottom)]);
      }
      for (let x = left; x < right && bottom < rows; x++) {
        const other = owner[bottom * columns + x];
        if (other >= 0 && !shared[i].has(other))
          share(i, other, [x, bottom], [Math.min(right, rectangles[other].right), bottom]);
      }
    });
    return shared;
  }

  /**
   * One end of a shared edge, in pixels. If this end touches the side of an obstacle, it is moved away from the
   * obstacle.
   */
  private edgeEnd([x, y]: Spot, [otherX, otherY]: Spot): Spot {
    const a = this.at(x - 1, y - 1);
    const b = this.at(x, y - 1);
    const c = this.at(x - 1, y);
    const d = this.at(x, y);
    const alongSide = Number(a) + Number(b) + Number(c) + Number(d) === 2;
    const by = alongSide ? DISTANCE_FROM_CORNER : 0;
    return [x * SQUARE + Math.sign(otherX - x) * by, y * SQUARE + Math.sign(otherY - y) * by];
  }
}
