import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { Text } from '../../src/core/texts';
import { claimPack, packState, sellPack } from '../activities/packs';
import { rowsOf, type Run } from '../activities/schedule';
import { type RunProgress, onActivity, OPEN, TAKEN } from '../activities/state';
import { gameDay, countUpTo } from '../core/daily';
import { need } from '../core/Refusal';
import { pay } from '../player/rewards';

// The shop that is open in the days before a season

const NEVER_RENEWED = -1;

const goodsOf = (run: Run) => [...rowsOf(run, 'CROSSSERVICESHOP').values()];

type Goods = ReturnType<typeof goodsOf>[number];
const isForMoney = ({ rechargeid: product }: Goods): boolean => product > 0;

/** Resets the number of purchases each day, except for goods whose limit holds until the shop closes. */
function renewGoods(run: Run, { taken: bought, counters }: RunProgress, now: number): void {
  const today = gameDay(now);
  if (counters.day >= today) return;
  counters.day = today;
  for (const { id, refresh } of goodsOf(run)) if (refresh !== NEVER_RENEWED) delete bought[id];
}

onActivity(ACTIVITY_TAB.CROSSSERVICE_PREHEAT, {
  /** Shows how many of each good the player can still buy, for items or for money. */
  show({ now }, run, progress) {
    renewGoods(run, progress, now);
    const stateOf = (goods: Goods) => {
      if (isForMoney(goods)) return packState(progress, goods);
      const leftnum = goods.limit - (progress.taken[goods.id] ?? 0);
      return { leftnum, status: leftnum > 0 ? OPEN : TAKEN };
    };
    return { rows: Object.fromEntries(goodsOf(run).map((goods) => [goods.id, stateOf(goods)])) };
  },
  /** Sells a good for items. A good for money has been paid before, see `sell`, and is claimed now. */
  claim(context, run, progress, id) {
    renewGoods(run, progress, context.now);
    const goods = goodsOf(run).find((candidate) => candidate.id === id);
    need(goods, Text.NOT_REACHED);
    if (isForMoney(goods)) return claimPack(progress, goods);
    need(countUpTo(progress.taken, id, goods.limit), Text.SOLD_OUT);
    pay(context, goods.pirce);
    return { row: id, reward: goods.rewards };
  },
  sell(_context, run, progress, product, [id]) {
    const goods = goodsOf(run).find((candidate) => candidate.id === Number(id));
    return sellPack(progress, goods, product);
  },
});
