import { nextPrice } from './nextPrice';

/** What several further ones cost together. */
export function purchaseCost(prices: readonly number[], bought: number, count = 1): number {
  let sum = 0;
  for (let n = bought; n < bought + count; n++) sum += nextPrice(prices, n) ?? 0;
  return sum;
}
