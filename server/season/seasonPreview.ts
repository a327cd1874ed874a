import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { Text } from '../../src/core/texts';
import { claimPack, packState, sellPack } from '../activities/packs';
import { rowsOf, type Run } from '../activities/schedule';
import { type Deeds, onActivity, OPEN, TAKEN } from '../activities/state';
import { gameDay, countUpTo } from '../core/daily';
import { need } from '../core/Refusal';
import { pay } from '../player/rewards';

// The shop that is open in the days before a season

const NEVER_RENEWED = -1;

const goodsOf = (run: Run) => [...rowsOf(run, 'CROSSSERVICESHOP').values()];

/** Resets the number of purchases each day, except for goods whose limit holds until the shop closes. */
function renewGoods(run: Run, { taken, counters }: Deeds, now: number): void {
  const today = gameDay(now);
  if (counters.day >= today) return;
  counters.day = today;
  for (const { id, refresh } of goodsOf(run)) if (refresh !== NEVER_RENEWED) delete taken[id];
}

onActivity(ACTIVITY_TAB.CROSSSERVICE_PREHEAT, {
  show({ now }, run, deeds) {
    renewGoods(run, deeds, now);
    const stateOf = (goods: ReturnType<typeof goodsOf>[number]) => {
      if (goods.rechargeid > 0) return packState(deeds, goods);
      const leftnum = goods.limit - (deeds.taken[goods.id] ?? 0);
      return { leftnum, status: leftnum > 0 ? OPEN : TAKEN };
    };
    return { rows: Object.fromEntries(goodsOf(run).map((goods) => [goods.id, stateOf(goods)])) };
  },
  claim(context, run, deeds, id) {
    renewGoods(run, deeds, context.now);
    const goods = goodsOf(run).find((one) => one.id === id);
    need(goods, Text.NOT_REACHED);
    if (goods.rechargeid > 0) return claimPack(deeds, goods);
    need(countUpTo(deeds.taken, id, goods.limit), Text.SOLD_OUT);
    pay(context, goods.pirce);
    return { row: id, reward: goods.rewards };
  },
  sell: (_context, run, deeds, product, [id]) =>
    sellPack(
      deeds,
      goodsOf(run).find((one) => one.id === Number(id)),
      product,
    ),
});
