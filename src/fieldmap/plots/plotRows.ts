import { neighbours, type Point, isInArea } from '../grid';

/** Plots as bits, by row. Each number holds 32 columns, the first of them in its lowest bit. */
export type Rows = Map<number, number[]>;

export const COLUMNS_PER_WORD = 32;

export const hasPlot = (rows: Rows, x: number, y: number): boolean =>
  x >= 0 && ((rows.get(y)?.[Math.floor(x / COLUMNS_PER_WORD)] ?? 0) >>> (x % COLUMNS_PER_WORD)) % 2 === 1;

/** Adds a plot to `rows`, or removes it if `isSet` is false. */
export function setPlot(rows: Rows, x: number, y: number, isSet: boolean): void {
  const words = rows.get(y) ?? [];
  rows.set(y, words);
  const i = Math.floor(x / COLUMNS_PER_WORD);
  while (words.length <= i) words.push(0);
  const bit = 1 << (x % COLUMNS_PER_WORD);
  // `>>> 0` makes the number positive again: bit operations return negative numbers if the highest bit is set.
  words[i] = (isSet ? words[i] | bit : words[i] & ~bit) >>> 0;
}

/** Cache of `countBits`: number of set bits, by the number that contains them. The same numbers occur in many rows. */
export const OccupiedNumMap = new Map<number, number>();

/** Number of set bits. */
export function countBits(word: number): number {
  const cachedCount = OccupiedNumMap.get(word);
  if (cachedCount !== undefined) return cachedCount;
  let count = 0;
  // `bits & (bits - 1)` removes the lowest set bit.
  for (let bits = word | 0; bits; bits &= bits - 1) count++;
  OccupiedNumMap.set(word, count);
  return count;
}

/** Lists all plots. Only set bits are visited, because most plots of a map belong to nobody. */
export function* plotsIn(rows: Rows): Generator<Point> {
  for (const [y, words] of rows)
    for (let i = 0; i < words.length; i++)
      // `bits & (bits - 1)` removes the lowest set bit.
      for (let bits = words[i] | 0; bits; bits &= bits - 1) {
        const lowestBit = bits & -bits;
        yield { x: i * COLUMNS_PER_WORD + 31 - Math.clz32(lowestBit), y };
      }
}

/** Adds to `reached` all cells that are connected to `from` through cells that `isOwn` accepts. */
export function addConnected(from: Point, reached: Rows, isOwn: (x: number, y: number) => boolean): Rows {
  // Cells whose neighbours have not been checked yet.
  const unchecked = [from];
  for (let cell = unchecked.pop(); cell; cell = unchecked.pop()) {
    for (const { x, y } of neighbours(cell.x, cell.y)) {
      if (x < 0 || hasPlot(reached, x, y) || !isOwn(x, y)) continue;
      setPlot(reached, x, y, true);
      unchecked.push({ x, y });
    }
  }
  return reached;
}

/**
 * Influence points that a plot gives to its server. The first zone that contains the plot decides. `area`: rectangles of
 * cells, separated by commas. `code`: "zone:influence".
 */
export function zoneValue(x: number, y: number, zones: readonly { area: string; code: string }[]): number {
  const zone = zones.find(({ area }) => area.split(',').some((rectangle) => isInArea(x, y, rectangle)));
  return Number(zone?.code.split(':')[1] ?? 0);
}
