import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { Text } from '../../src/core/texts';
import { rowsOf, type Run } from '../activities/schedule';
import { CLAIMABLE, type RunProgress, onActivity, rewardStatus, TAKEN } from '../activities/state';
import type { Context } from '../core/Context';
import { TENTHS_PER_UNIT } from './paymentDays';
import { need } from '../core/Refusal';
import { pay, parseRewards } from '../player/rewards';
import { paidSinceStart, byId } from './offerRecords';

// Goods at half price, and reward boxes for the gold that the player has spent on them

/** Money that a player must have paid during the activity before he can claim reward boxes. */
const PAID_FOR_BOXES = 6;
/** Counter of the gold that the player has spent on the goods. */
const GOLD_SPENT = 'spent';

/** The reward boxes, with the player's progress. */
function boxesOf(run: Run, { taken, counters }: RunProgress) {
  const goldSpent = counters[GOLD_SPENT] ?? 0;
  return [...rowsOf(run, 'TimeShopPay_1', 1).values()].map(({ id, rewards, goal }) => {
    const status = rewardStatus(!!taken[id], goldSpent >= goal);
    return { id, rewards, state: { proc: String(goldSpent), totalproc: String(goal), status } };
  });
}

function buyGoods(context: Context, { counters }: RunProgress, price: string): void {
  pay(context, price);
  counters[GOLD_SPENT] = (counters[GOLD_SPENT] ?? 0) + parseRewards(price)[0].count;
}

/**
 * The reward box with this id. Refuses if the player has spent too little gold on the goods, or paid too little money.
 */
function needReachedBox(context: Context, run: Run, progress: RunProgress, id: number) {
  const box = boxesOf(run, progress).find((candidate) => candidate.id === id);
  const isReached = box?.state.status === CLAIMABLE;
  need(isReached && paidSinceStart(context, run, progress) >= PAID_FOR_BOXES, Text.NOT_REACHED);
  return box;
}

onActivity(ACTIVITY_TAB.ACTIVITY_TIME_SHOP, {
  /** Shows the reward boxes, the goods that the player has bought, and how much money he has paid. */
  show(context, run, progress) {
    const boxes = boxesOf(run, progress).map(({ id, state }) => [id, state] as const);
    const goodsIds = [...rowsOf(run, 'TimeShop_1').keys()];
    const boughtGoods = goodsIds.filter((id) => progress.taken[id]).map((id) => [id, { status: TAKEN }] as const);
    return {
      rows: byId([...boxes, ...boughtGoods]),
      counters: { payNum: paidSinceStart(context, run, progress) * TENTHS_PER_UNIT },
    };
  },
  /** Sells goods or gives a reward box, whichever has this id. Each can be had once. */
  claim(context, run, progress, id) {
    need(!progress.taken[id], Text.CLAIMED);
    const goods = rowsOf(run, 'TimeShop_1').get(String(id));
    if (goods) buyGoods(context, progress, goods.price);
    const { rewards } = goods ?? needReachedBox(context, run, progress, id);
    progress.taken[id] = 1;
    return { row: id, reward: rewards };
  },
});
