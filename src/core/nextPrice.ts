/** The price of the next purchase after `bought` purchases. The last price of the list applies to all further ones. */
export const nextPrice = <Price>(prices: readonly Price[], bought: number): Price =>
  prices[Math.min(bought, prices.length - 1)];
