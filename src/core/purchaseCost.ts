import { nextPrice } from './nextPrice';

/** The total price of the next `count` purchases after `bought` purchases. */
export function purchaseCost(prices: readonly number[], bought: number, count = 1): number {
  let sum = 0;
  for (let n = bought; n < bought + count; n++) sum += nextPrice(prices, n) ?? 0;
  return sum;
}
