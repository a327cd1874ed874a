import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { Text } from '../../src/core/texts';
import { type Run, rowsOf } from '../activities/schedule';
import { type Deeds, onActivity } from '../activities/state';
import { countSince } from '../activities/steps';
import type { Context } from '../core/Context';
import { need } from '../core/Refusal';
import { countUpTo } from '../core/daily';
import { Deed } from '../tasks/deeds';
import { byId, paidSinceStart } from './offerRecords';

// Goods for points, which players get for paying money and spending gold.

const POINTS_PER_MONEY = 10;

/** Points that the player can still spend. Each piece of gold that he has spent is one point. */
function pointsLeft(context: Context, run: Run, deeds: Deeds): number {
  const forMoney = paidSinceStart(context, run, deeds) * POINTS_PER_MONEY;
  const forGold = countSince(context, run, deeds, Deed.SPENT);
  return forMoney + forGold - (deeds.counters.used ?? 0);
}

const LIMIT_PER_GOODS = 5;

onActivity(ACTIVITY_TAB.ACTIVITY_POINTS_SHOP, {
  show: (context, run, deeds) => ({
    rows: byId(
      [...rowsOf(run, 'PointsShop').values()].map(({ id }) => [
        id,
        { leftnum: LIMIT_PER_GOODS - (deeds.taken[id] ?? 0) },
      ]),
    ),
    counters: { value: Math.max(pointsLeft(context, run, deeds), 0) },
  }),
  claim(context, run, deeds, id) {
    const goods = rowsOf(run, 'PointsShop').get(String(id));
    // `countUpTo` also counts this purchase.
    need(goods && countUpTo(deeds.taken, id, LIMIT_PER_GOODS), Text.SOLD_OUT);
    need(pointsLeft(context, run, deeds) >= goods.cost, Text.NOT_ENOUGH);
    deeds.counters.used = (deeds.counters.used ?? 0) + goods.cost;
    return { row: id, reward: goods.rewards };
  },
});
