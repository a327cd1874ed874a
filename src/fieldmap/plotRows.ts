import { neighbours, type Point } from './grid';

/** Plots by row: words of 32 columns each, the lowest bit first. */
export type Rows = Map<number, number[]>;

export const COLUMNS = 32;

export const hasPlot = (rows: Rows, x: number, y: number): boolean =>
  x >= 0 && ((rows.get(y)?.[Math.floor(x / COLUMNS)] ?? 0) >>> (x % COLUMNS)) % 2 === 1;

export function setPlot(rows: Rows, x: number, y: number, isSet: boolean): void {
  const words = rows.get(y) ?? [];
  rows.set(y, words);
  const place = Math.floor(x / COLUMNS);
  while (words.length <= place) words.push(0);
  const bit = 1 << (x % COLUMNS);
  words[place] = (isSet ? words[place] | bit : words[place] & ~bit) >>> 0;
}

export function* plotsIn(rows: Rows): Generator<Point> {
  for (const [y, words] of rows)
    for (let i = 0; i < words.length; i++)
      for (let rest = words[i] | 0; rest; rest &= rest - 1) yield { x: i * COLUMNS + 31 - Math.clz32(rest & -rest), y };
}

/** Adds to `reached` all cells that hang together with one through cells of the same owner. */
export function spread(from: Point, reached: Rows, isOwn: (x: number, y: number) => boolean): Rows {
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

/** What a plot is worth: the first zone that holds it says so. */
export function zoneValue(x: number, y: number, zones: readonly { area: string; code: string }[]): number {
  const zone = zones.find(({ area }) =>
    area.split(',').some((rectangle) => {
      const [left, top, width, height] = rectangle.split(':').map(Number);
      return x >= left && x <= left + width && y >= top && y <= top + height;
    }),
  );
  return Number(zone?.code.split(':')[1] ?? 0);
}
