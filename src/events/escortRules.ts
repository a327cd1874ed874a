import { HOUR } from '../core/day';
import { splitList } from '../core/splitList';
import { together } from '../core/together';

// What the server and the client reckon alike about escorts.

export const BEST_CART = 5;
/** A cart of nobody's, that everybody may raid. */
export const SYSTEM_CART = 6;
export const SYSTEM_STAGE = 1001;

/** What a cart brings: each thing once, with its rate, rounded up. */
export function cargo(rewards: readonly string[], rate: number): string {
  return splitList(together(rewards))
    .map((piece) => {
      const [kind, id, count] = piece.split(':');
      // 100 × 1.1 is a little more than 110.
      return `${kind}:${id}:${Math.ceil(Number((Number(count) * rate).toFixed(6)))}`;
    })
    .join(',');
}

export interface Hours {
  startTime: number;
  endTime: number;
}

/** The hours of "12-14,20-22" on the day that begins at that time. */
export function hoursOf(text: string, midnight: number): Hours[] {
  return splitList(text).map((span) => {
    const [from, to] = span.split('-').map(Number);
    return { startTime: midnight + from * HOUR, endTime: midnight + to * HOUR };
  });
}

/** More carts at once bring more each; the last factor holds for all further ones. */
export function rateOf(factors: string, carts: number): number {
  const list = splitList(factors).map(Number);
  return list[Math.min(carts, list.length - 1)] ?? 1;
}
