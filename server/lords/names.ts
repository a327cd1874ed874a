import { table } from '../core/tables';

/** The parts that players' names are drawn from, too. */
const parts = () =>
  (['nameSec1', 'nameSec2', 'nameSecM3'] as const).map((part) =>
    [...table('RANDOM_NAME').values()].map((row) => row[part]).filter(Boolean),
  );

/** Steps through all names in an order that looks like none, so that no two lords share one. */
const STRIDE = 7919;

export function nameOf(index: number): string {
  const all = parts();
  let rest = (index * STRIDE) % all.reduce((count, part) => count * part.length, 1);
  return all
    .map((part) => {
      const text = part[rest % part.length];
      rest = Math.floor(rest / part.length);
      return text;
    })
    .join('');
}
