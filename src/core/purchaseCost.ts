/** The gold for further purchases of a day; the last price of the list holds for all beyond it. */
export function purchaseCost(prices: string, bought: number, count = 1): number {
  const list = prices.split(',').map(Number);
  let sum = 0;
  for (let i = 0; i < count; i++) sum += list[Math.min(Math.max(bought + i, 0), list.length - 1)] || 0;
  return sum;
}
