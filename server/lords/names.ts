import { table } from '../core/tables';

/**
 * Endings of computer players' names. The names that new players are offered never end like this, so no computer player
 * has one of them.
 */
const ENDINGS =
  'bald brand dane fred gast gund hard helm hild lind lof mar mund rad red rik run stan sten thea vald wald ward wulf zan'.split(
    ' ',
  );

const parts = () => {
  const rows = [...table('RANDOM_NAME').values()];
  return [rows.map((row) => row.nameSec1), rows.map((row) => row.nameSec2), ENDINGS].map((part) =>
    part.filter(Boolean),
  );
};

/**
 * Number by which a computer player's index is multiplied: consecutive players get names that look random, and no name
 * repeats.
 */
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
