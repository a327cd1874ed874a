import type { Graphics } from 'pixi.js';
import { cloud, CloudMaxSize } from './fog';

const WORD = 32;

/** What of a row still lies in the cloud, from column to column. */
function spansOfRow(words: readonly number[] | undefined, columns: number): [from: number, to: number][] {
  const spans: [number, number][] = [];
  for (let column = 0; column < columns; column++) {
    if (((words?.[Math.floor(column / WORD)] ?? 0) >>> (column % WORD)) % 2) continue;
    const last = spans.at(-1);
    if (last?.[1] === column) last[1]++;
    else spans.push([column, column + 1]);
  }
  return spans;
}

/** Covers a small picture of the map with what is still in the cloud. */
export function drawFog(picture: Graphics, width: number, height: number, alpha = 0.82): void {
  const most = CloudMaxSize();
  const columns = most.x + 1;
  const rows = most.y + 1;
  const wide = width / columns;
  const high = height / rows;
  picture.clear();
  for (let row = 0; row < rows; row++)
    for (const [from, to] of spansOfRow(cloud.CloudDispelData[row], columns))
      picture.rect(from * wide, row * high, (to - from) * wide, high);
  picture.fill({ color: '#0a0d12', alpha });
}
