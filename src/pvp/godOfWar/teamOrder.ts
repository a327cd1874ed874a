/** Number of fights that the player's teams win if the team with more power always wins. */
const victories = (own: readonly number[], enemy: readonly number[]) =>
  own.filter((power, i) => power > enemy[i]).length;

/** All orders in which the teams can fight. */
function* ordersOf(teams: readonly number[]): Generator<number[]> {
  if (teams.length < 2) {
    yield [...teams];
    return;
  }
  for (const [i, first] of teams.entries()) {
    const otherTeams = teams.filter((_, j) => j !== i);
    for (const order of ordersOf(otherTeams)) yield [first, ...order];
  }
}

/** Whether the player's teams would win more fights in another order. Teams are given by their power. */
export function hasBetterOrder(own: readonly number[], enemy: readonly number[]): boolean {
  const victoriesNow = victories(own, enemy);
  for (const order of ordersOf(own)) if (victories(order, enemy) > victoriesNow) return true;
  return false;
}
