import { BUILDING_TIME, finishNowPrice } from '../../src/home/speedUps';
import { GOLD } from '../player/attributes';
import type { Context } from '../core/Context';
import { countInBag, ITEM, parseRewards, pay } from '../player/rewards';
import { numberSetting } from '../core/tables';

/**
 * Takes the price for completing construction or research at once: the player's resources as far as he has them, and
 * gold for the missing ones and for the time.
 */
export function payToFinishNow(
  context: Context,
  { seconds, cost }: { seconds: number; cost: string },
  kindOfTime = BUILDING_TIME,
): void {
  const costs = parseRewards(cost).map(({ type, id, count }) => {
    const available = Math.min(countInBag(context.player, id), count);
    return { type, id, available, missing: count - available };
  });
  const resources = costs.map(({ type, id, available }) => `${type}:${id}:${available}`);
  const lacks = costs.map(({ id, missing }) => ({ id, count: missing }));
  const gold = finishNowPrice(seconds, lacks, numberSetting, kindOfTime);
  pay(context, [...resources, `${ITEM}:${GOLD}:${gold}`].join(','));
}
