/** What the next one costs after so many: the last price of a list holds for all beyond it. */
export const nextPrice = <Price>(prices: readonly Price[], bought: number): Price =>
  prices[Math.min(bought, prices.length - 1)];
