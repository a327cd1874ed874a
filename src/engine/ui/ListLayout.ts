import type { ListChild } from './PackageFormat';

export interface Cell {
  x: number;
  y: number;
}

interface ListShape {
  layout: ListChild['layout'];
  lineGap: number;
  columnGap: number;
  /** Number of lines and of columns; 0 = as many as fit. */
  lineCount: number;
  columnCount: number;
  viewWidth: number;
  viewHeight: number;
  /** Size of every item for which `setLength` was not called. */
  itemWidth: number;
  itemHeight: number;
}

/**
 * Calculates the positions of list items without a loop over all of them. Items have the same size.
 * Only in a single row or column may lengths differ; the differences are stored separately.
 */
export class ListLayout {
  /** Ascending indexes of the items with a different length, and for each the sum of all differences up to it. */
  private extraIndex: number[] = [];
  private extraSum: number[] = [];
  private readonly extra = new Map<number, number>();
  private sorted = true;

  constructor(readonly shape: ListShape) {}

  get across(): boolean {
    return this.shape.layout === 'row' || this.shape.layout === 'flowVertical' || this.shape.layout === 'pages';
  }

  /** Number of items that lie side by side in one line. */
  get perLine(): number {
    const s = this.shape;
    if (s.layout === 'column' || s.layout === 'row') return 1;
    if (s.layout === 'flowVertical')
      return s.lineCount || Math.max(1, Math.floor((s.viewHeight + s.lineGap + 0.5) / (s.itemHeight + s.lineGap)));
    return s.columnCount || Math.max(1, Math.floor((s.viewWidth + s.columnGap + 0.5) / (s.itemWidth + s.columnGap)));
  }

  private get linesPerPage(): number {
    const s = this.shape;
    return s.lineCount || Math.max(1, Math.floor((s.viewHeight + s.lineGap + 0.5) / (s.itemHeight + s.lineGap)));
  }

  /** Distance in the direction of scrolling between the beginnings of two neighbouring lines. */
  get step(): number {
    const s = this.shape;
    return this.across ? s.itemWidth + s.columnGap : s.itemHeight + s.lineGap;
  }

  setLength(index: number, length: number): boolean {
    const s = this.shape;
    const extra = length - (this.across ? s.itemWidth : s.itemHeight);
    if ((this.extra.get(index) ?? 0) === extra) return false;
    if (extra) this.extra.set(index, extra);
    else this.extra.delete(index);
    this.sorted = false;
    return true;
  }

  /** Resets all items from index `from` on to the usual length. */
  forgetLengths(from = 0): void {
    if (!from) this.extra.clear();
    else for (const index of this.extra.keys()) if (index >= from) this.extra.delete(index);
    this.sorted = false;
  }

  at(index: number): Cell {
    const s = this.shape;
    switch (s.layout) {
      case 'column':
        return { x: 0, y: index * this.step + this.extraBefore(index) };
      case 'row':
        return { x: index * this.step + this.extraBefore(index), y: 0 };
      case 'flowVertical':
        return {
          x: Math.floor(index / this.perLine) * this.step,
          y: (index % this.perLine) * (s.itemHeight + s.lineGap),
        };
      case 'pages': {
        const columns = this.perLine;
        const perPage = columns * this.linesPerPage;
        const page = Math.floor(index / perPage);
        const inPage = index % perPage;
        return {
          x: page * s.viewWidth + (inPage % columns) * (s.itemWidth + s.columnGap),
          y: Math.floor(inPage / columns) * (s.itemHeight + s.lineGap),
        };
      }
      default:
        return {
          x: (index % this.perLine) * (s.itemWidth + s.columnGap),
          y: Math.floor(index / this.perLine) * this.step,
        };
    }
  }

  contentSize(count: number): { width: number; height: number } {
    const s = this.shape;
    if (!count) return { width: 0, height: 0 };
    if (s.layout === 'pages') {
      return { width: Math.ceil(count / (this.perLine * this.linesPerPage)) * s.viewWidth, height: s.viewHeight };
    }
    const lines = Math.ceil(count / this.perLine);
    const along = lines * this.step - (this.across ? s.columnGap : s.lineGap) + this.extraBefore(count);
    const inLine = Math.min(count, this.perLine);
    const side = this.across
      ? inLine * (s.itemHeight + s.lineGap) - s.lineGap
      : inLine * (s.itemWidth + s.columnGap) - s.columnGap;
    return this.across ? { width: along, height: side } : { width: side, height: along };
  }

  /** First and last item in view at this scroll position. */
  range(position: number, count: number): [number, number] {
    const s = this.shape;
    if (!count) return [0, -1];
    if (s.layout === 'pages') {
      const perPage = this.perLine * this.linesPerPage;
      const page = Math.max(0, Math.floor(position / s.viewWidth));
      const last = Math.floor((position + s.viewWidth - 1) / s.viewWidth);
      return [Math.min(page * perPage, count - 1), Math.min((last + 1) * perPage, count) - 1];
    }
    const view = this.across ? s.viewWidth : s.viewHeight;
    const first = this.lineAt(position, count);
    const last = this.lineAt(position + Math.max(view - 0.01, 0), count);
    return [first * this.perLine, Math.min((last + 1) * this.perLine, count) - 1];
  }

  private lineAt(position: number, count: number): number {
    const lines = Math.ceil(count / this.perLine);
    let line = Math.max(0, Math.min(Math.floor(position / this.step), lines - 1));
    if (!this.extra.size) return line;
    let low = 0;
    let high = lines - 1;
    while (low < high) {
      line = (low + high + 1) >> 1;
      if (line * this.step + this.extraBefore(line) <= position) low = line;
      else high = line - 1;
    }
    return low;
  }

  private extraBefore(index: number): number {
    if (!this.extra.size) return 0;
    if (!this.sorted) {
      this.sorted = true;
      this.extraIndex = [...this.extra.keys()].sort((a, b) => a - b);
      let sum = 0;
      this.extraSum = this.extraIndex.map((key) => (sum += this.extra.get(key)!));
    }
    let low = 0;
    let high = this.extraIndex.length;
    while (low < high) {
      const middle = (low + high) >> 1;
      if (this.extraIndex[middle] < index) low = middle + 1;
      else high = middle;
    }
    return low ? this.extraSum[low - 1] : 0;
  }
}
