import { table } from '../core/tables';

/** No name that new players are offered ends with one of these, so all offered names are free. */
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

/** Step from one name to the next. The names seem to be in random order, and no two computer players get the same. */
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
