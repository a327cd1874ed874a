/** Number of fights that the player's teams win if the team with more power always wins. */
const won = (own: readonly number[], enemy: readonly number[]) => own.filter((power, i) => power > enemy[i]).length;

function* orders(list: readonly number[]): Generator<number[]> {
  if (list.length < 2) yield [...list];
  for (const [i, first] of list.entries())
    if (list.length > 1) for (const rest of orders(list.filter((_, j) => j !== i))) yield [first, ...rest];
}

/** Whether the same teams would win more fights in another order. */
export function hasBetterOrder(own: readonly number[], enemy: readonly number[]): boolean {
  const now = won(own, enemy);
  for (const order of orders(own)) if (won(order, enemy) > now) return true;
  return false;
}
