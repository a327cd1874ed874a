import { neighbours, type Point } from './grid';

/** Plots as bits, by row. Each number holds 32 columns, the first of them in its lowest bit. */
export type Rows = Map<number, number[]>;

export const COLUMNS_PER_WORD = 32;

export const hasPlot = (rows: Rows, x: number, y: number): boolean =>
  x >= 0 && ((rows.get(y)?.[Math.floor(x / COLUMNS_PER_WORD)] ?? 0) >>> (x % COLUMNS_PER_WORD)) % 2 === 1;

export function setPlot(rows: Rows, x: number, y: number, isSet: boolean): void {
  const words = rows.get(y) ?? [];
  rows.set(y, words);
  const place = Math.floor(x / COLUMNS_PER_WORD);
  while (words.length <= place) words.push(0);
  const bit = 1 << (x % COLUMNS_PER_WORD);
  words[place] = (isSet ? words[place] | bit : words[place] & ~bit) >>> 0;
}

export function* plotsIn(rows: Rows): Generator<Point> {
  for (const [y, words] of rows)
    for (let i = 0; i < words.length; i++)
      for (let rest = words[i] | 0; rest; rest &= rest - 1)
        yield { x: i * COLUMNS_PER_WORD + 31 - Math.clz32(rest & -rest), y };
}

/** Adds to `reached` all cells that are connected to `from` through cells that `isOwn` accepts. */
export function addConnected(from: Point, reached: Rows, isOwn: (x: number, y: number) => boolean): Rows {
  const open = [from];
  for (let cell = open.pop(); cell; cell = open.pop()) {
    for (const next of neighbours(cell.x, cell.y)) {
      if (next.x < 0 || hasPlot(reached, next.x, next.y) || !isOwn(next.x, next.y)) continue;
      setPlot(reached, next.x, next.y, true);
      open.push(next);
    }
  }
  return reached;
}

/** Influence points that a plot gives to its server. The first zone that contains the plot decides. */
export function zoneValue(x: number, y: number, zones: readonly { area: string; code: string }[]): number {
  const zone = zones.find(({ area }) =>
    area.split(',').some((rectangle) => {
      const [left, top, width, height] = rectangle.split(':').map(Number);
      return x >= left && x <= left + width && y >= top && y <= top + height;
    }),
  );
  return Number(zone?.code.split(':')[1] ?? 0);
}
