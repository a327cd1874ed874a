import type { ListChild } from './PackageFormat';
import { clamp } from '../clamp';
import { LengthDifferences } from './LengthDifferences';

export interface Cell {
  x: number;
  y: number;
}

interface ListSettings {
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
 * Number of items that fit beside each other into `space`. Sizes can be fractions, so items that are together half a
 * unit too long fit as well.
 */
function countThatFits(space: number, itemSize: number, gap: number): number {
  return Math.max(1, Math.floor((space + gap + 0.5) / (itemSize + gap)));
}

/**
 * Calculates the positions of list items without a loop over all of them. Items have the same size.
 * Only in a single row or column may lengths differ; the differences are stored separately.
 */
export class ListLayout {
  /** By how much the length of each item differs from the usual one. */
  private readonly lengthDifferences = new LengthDifferences();

  constructor(readonly settings: ListSettings) {}

  /** Whether the list scrolls sideways. */
  get isHorizontal(): boolean {
    return (
      this.settings.layout === 'row' || this.settings.layout === 'flowVertical' || this.settings.layout === 'pages'
    );
  }

  /** Number of items that lie side by side in one line. The lines of 'flowVertical' run from top to bottom. */
  get itemsPerLine(): number {
    const { layout, columnCount, viewWidth, itemWidth, columnGap } = this.settings;
    if (layout === 'column' || layout === 'row') return 1;
    if (layout === 'flowVertical') return this.itemsPerHeight;
    return columnCount || countThatFits(viewWidth, itemWidth, columnGap);
  }

  /** Number of items that lie below each other in the view. */
  private get itemsPerHeight(): number {
    const { lineCount, viewHeight, itemHeight, lineGap } = this.settings;
    return lineCount || countThatFits(viewHeight, itemHeight, lineGap);
  }

  /** Distance in the direction of scrolling between the beginnings of two neighbouring lines. */
  get lineDistance(): number {
    const s = this.settings;
    return this.isHorizontal ? s.itemWidth + s.columnGap : s.itemHeight + s.lineGap;
  }

  /** Sets the length of an item in a single row or column. Returns whether the length has changed. */
  setLength(index: number, length: number): boolean {
    const settings = this.settings;
    const difference = length - (this.isHorizontal ? settings.itemWidth : settings.itemHeight);
    return this.lengthDifferences.set(index, difference);
  }

  /** Resets all items from index `from` on to the usual length. */
  forgetLengths(from = 0): void {
    this.lengthDifferences.clear(from);
  }

  /** Position of an item's upper left corner in the scrolled content. */
  positionOf(index: number): Cell {
    const { layout, itemWidth, itemHeight, columnGap, lineGap } = this.settings;
    switch (layout) {
      case 'column':
        return { x: 0, y: this.startOfLine(index) };
      case 'row':
        return { x: this.startOfLine(index), y: 0 };
      case 'pages':
        return this.positionOnPages(index);
      case 'flowVertical':
        // Each line runs from top to bottom. The next line is at its right.
        return {
          x: Math.floor(index / this.itemsPerLine) * this.lineDistance,
          y: (index % this.itemsPerLine) * (itemHeight + lineGap),
        };
      case 'flowHorizontal':
      default:
        return {
          x: (index % this.itemsPerLine) * (itemWidth + columnGap),
          y: Math.floor(index / this.itemsPerLine) * this.lineDistance,
        };
    }
  }

  /** Where the `line`-th item of a single row or column begins. */
  private startOfLine(line: number): number {
    return line * this.lineDistance + this.lengthDifferences.sumBefore(line);
  }

  /** Position of an item in the layout 'pages': the pages lie side by side, each with several rows. */
  private positionOnPages(index: number): Cell {
    const { viewWidth, itemWidth, itemHeight, columnGap, lineGap } = this.settings;
    const columns = this.itemsPerLine;
    const perPage = columns * this.itemsPerHeight;
    const page = Math.floor(index / perPage);
    const inPage = index % perPage;
    return {
      x: page * viewWidth + (inPage % columns) * (itemWidth + columnGap),
      y: Math.floor(inPage / columns) * (itemHeight + lineGap),
    };
  }

  /** Size of the scrolled content with `count` items. */
  contentSize(count: number): { width: number; height: number } {
    if (!count) return { width: 0, height: 0 };
    const { layout, itemWidth, itemHeight, columnGap, lineGap } = this.settings;
    if (layout === 'pages') return this.sizeOfPages(count);
    const { isHorizontal } = this;
    const gapBetweenLines = isHorizontal ? columnGap : lineGap;
    const gapInLine = isHorizontal ? lineGap : columnGap;
    const itemBreadth = isHorizontal ? itemHeight : itemWidth;
    const lines = Math.ceil(count / this.itemsPerLine);
    const itemsInLine = Math.min(count, this.itemsPerLine);
    // There is no gap after the last line and after the last item of a line.
    const length = lines * this.lineDistance - gapBetweenLines + this.lengthDifferences.sumBefore(count);
    const breadth = itemsInLine * (itemBreadth + gapInLine) - gapInLine;
    return isHorizontal ? { width: length, height: breadth } : { width: breadth, height: length };
  }

  private sizeOfPages(count: number): { width: number; height: number } {
    const { viewWidth, viewHeight } = this.settings;
    const pages = Math.ceil(count / (this.itemsPerLine * this.itemsPerHeight));
    return { width: pages * viewWidth, height: viewHeight };
  }

  /** First and last of `count` items in view at this scroll position. */
  itemsInView(position: number, count: number): [number, number] {
    if (!count) return [0, -1];
    const { layout, viewWidth, viewHeight } = this.settings;
    if (layout === 'pages') return this.itemsOfPagesInView(position, count);
    const viewLength = this.isHorizontal ? viewWidth : viewHeight;
    const firstLine = this.lineAt(position, count);
    // A line that begins exactly where the view ends is not in view.
    const lastLine = this.lineAt(position + Math.max(viewLength - 0.01, 0), count);
    return [firstLine * this.itemsPerLine, Math.min((lastLine + 1) * this.itemsPerLine, count) - 1];
  }

  /**
   * The first and the last item in view in the layout 'pages'. While the player turns a page, two pages are in view.
   */
  private itemsOfPagesInView(position: number, count: number): [number, number] {
    const { viewWidth } = this.settings;
    const perPage = this.itemsPerLine * this.itemsPerHeight;
    const firstPage = Math.max(0, Math.floor(position / viewWidth));
    const lastPage = Math.floor((position + viewWidth - 1) / viewWidth);
    return [Math.min(firstPage * perPage, count - 1), Math.min((lastPage + 1) * perPage, count) - 1];
  }

  /** Index of the line at a position in the scrolled content, or of the nearest line. */
  private lineAt(position: number, count: number): number {
    const lastLine = Math.ceil(count / this.itemsPerLine) - 1;
    if (this.lengthDifferences.isEmpty) return clamp(Math.floor(position / this.lineDistance), 0, lastLine);
    // Lines have different lengths: search for the last line that begins at or before the position.
    let firstCandidate = 0;
    let lastCandidate = lastLine;
    while (firstCandidate < lastCandidate) {
      const middle = (firstCandidate + lastCandidate + 1) >> 1;
      if (this.startOfLine(middle) <= position) firstCandidate = middle;
      else lastCandidate = middle - 1;
    }
    return firstCandidate;
  }
}
