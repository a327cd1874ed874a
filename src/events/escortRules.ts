import { HOUR } from '../core/day';
import { splitList } from '../core/splitList';
import { mergeRewards } from '../core/mergeRewards';

// Rules of escorts, shared by client and server.

export const BEST_CART = 5;
/** Quality of the smugglers' cart, which belongs to no player and which all players can raid. */
export const SYSTEM_CART = 6;
export const SYSTEM_STAGE = 1001;

/** Rewards of a cart: adds up equal items, multiplies them by `factor` and rounds up. */
export function cargo(rewards: readonly string[], factor: number): string {
  return splitList(mergeRewards(rewards))
    .map((piece) => {
      const [type, id, count] = piece.split(':');
      // Removes rounding errors: 100 × 1.1 is a little more than 110.
      return `${type}:${id}:${Math.ceil(Number((Number(count) * factor).toFixed(6)))}`;
    })
    .join(',');
}

export interface Hours {
  startTime: number;
  endTime: number;
}

/** Start and end times of hours such as "12-14,20-22", on the day that begins at `midnight`. */
export function hoursOf(text: string, midnight: number): Hours[] {
  return splitList(text).map((span) => {
    const [from, to] = span.split('-').map(Number);
    return { startTime: midnight + from * HOUR, endTime: midnight + to * HOUR };
  });
}

/**
 * Factor for the rewards of a cart. The factor grows with the number of carts on the road. The last factor in the list
 * applies to all further carts.
 */
export function rateOf(factors: string, carts: number): number {
  const factorList = splitList(factors).map(Number);
  return factorList[Math.min(carts, factorList.length - 1)] ?? 1;
}
