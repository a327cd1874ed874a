import type { Graphics } from 'pixi.js';
import { lastFogCell, isExplored } from './fogCells';

/** The parts of a row that are still in the fog, as ranges of columns. The column `to` is no longer in the range. */
function foggyRanges(row: number, columns: number): [from: number, to: number][] {
  const ranges: [from: number, to: number][] = [];
  for (let column = 0; column < columns; column++) {
    if (isExplored(column, row)) continue;
    const last = ranges.at(-1);
    const continuesLast = last?.[1] === column;
    if (continuesLast) last[1]++;
    else ranges.push([column, column + 1]);
  }
  return ranges;
}

/** Draws the remaining fog over a small picture of the map. */
export function drawFog(picture: Graphics, width: number, height: number, alpha = 0.82): void {
  const last = lastFogCell();
  const columns = last.x + 1;
  const rows = last.y + 1;
  const cellWidth = width / columns;
  const cellHeight = height / rows;
  picture.clear();
  for (let row = 0; row < rows; row++)
    for (const [from, to] of foggyRanges(row, columns))
      picture.rect(from * cellWidth, row * cellHeight, (to - from) * cellWidth, cellHeight);
  picture.fill({ color: '#0a0d12', alpha });
}
