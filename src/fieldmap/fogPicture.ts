import type { Graphics } from 'pixi.js';
import { cloud, CloudMaxSize } from './fog';

const BITS_PER_WORD = 32;

/** The parts of a row that are still in the fog, as ranges of columns. */
function spansOfRow(words: readonly number[] | undefined, columns: number): [from: number, to: number][] {
  const spans: [number, number][] = [];
  for (let column = 0; column < columns; column++) {
    if (((words?.[Math.floor(column / BITS_PER_WORD)] ?? 0) >>> (column % BITS_PER_WORD)) % 2) continue;
    const last = spans.at(-1);
    if (last?.[1] === column) last[1]++;
    else spans.push([column, column + 1]);
  }
  return spans;
}

/** Draws the remaining fog over a small picture of the map. */
export function drawFog(picture: Graphics, width: number, height: number, alpha = 0.82): void {
  const last = CloudMaxSize();
  const columns = last.x + 1;
  const rows = last.y + 1;
  const cellWidth = width / columns;
  const cellHeight = height / rows;
  picture.clear();
  for (let row = 0; row < rows; row++)
    for (const [from, to] of spansOfRow(cloud.CloudDispelData[row], columns))
      picture.rect(from * cellWidth, row * cellHeight, (to - from) * cellWidth, cellHeight);
  picture.fill({ color: '#0a0d12', alpha });
}
