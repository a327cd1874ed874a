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

/** Distance between the numbers of two consecutive names. A prime number, so that no name repeats. */
const STRIDE = 7919;

/** The name of a computer player, by his index: a beginning, a middle and an ending. No two players have the same. */
export function nameOf(index: number): string {
  const textsOfParts = parts();
  const nameCount = textsOfParts.reduce((count, texts) => count * texts.length, 1);
  // Consecutive players get names that are far apart and look random.
  let nameNumber = (index * STRIDE) % nameCount;
  const name = textsOfParts.map((texts) => {
    // The remainder chooses the text of this part, the quotient those of the next parts.
    const text = texts[nameNumber % texts.length];
    nameNumber = Math.floor(nameNumber / texts.length);
    return text;
  });
  return name.join('');
}
