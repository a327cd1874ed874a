import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { Text } from '../../src/core/texts';
import { choiceText, claimPack, type Pack, packState, paidRewards, sellPack } from '../activities/packs';
import { rowsOf, type Run } from '../activities/schedule';
import { type RunProgress, onActivity, OPEN } from '../activities/state';
import { addOwed } from '../core/records';
import type { Context } from '../core/Context';
import { nextDay } from '../core/daily';
import { need } from '../core/Refusal';
import { type Row } from '../core/tables';
import { byId } from './offerRecords';

// Packs that are each on sale for a limited time, and small packs of which the player can buy one a day

/** When the sale of a pack begins and ends, in server seconds. */
const saleOf = ({ start }: Run, { time, closetime }: Row<'TimeDirect_1'>) => ({
  begin: start + time,
  end: start + time + closetime,
});

function isOnSale({ now }: Context, run: Run, pack: Row<'TimeDirect_1'>): boolean {
  const { begin, end } = saleOf(run, pack);
  return now >= begin && now < end;
}

/** Mails packs that were paid but not claimed before their sale ended. The page no longer shows them. */
function mailExpiredPacks(context: Context, run: Run, progress: RunProgress): void {
  const isExpired = (pack: Row<'TimeDirect_1'>) =>
    context.now >= saleOf(run, pack).begin && !isOnSale(context, run, pack);
  const expiredPacks = [...rowsOf(run, 'TimeDirect_1').values()].filter(isExpired);
  addOwed(context, { [run.plan.name]: paidRewards(progress, expiredPacks) });
}

const timedPacks: Parameters<typeof onActivity>[1] = {
  /** Shows the packs, and what the player has chosen from their boxes. */
  show(context, run, progress) {
    mailExpiredPacks(context, run, progress);
    return {
      rows: byId([...rowsOf(run, 'TimeDirect_1').values()].map((pack) => [pack.id, packState(progress, pack)])),
      texts: choiceText(progress),
    };
  },
  sell(context, run, progress, product, [id, choices]) {
    const pack = rowsOf(run, 'TimeDirect_1').get(id);
    need(pack && isOnSale(context, run, pack), Text.SOLD_OUT);
    return sellPack(progress, pack, product, choices);
  },
  claim: (_context, run, progress, id) => claimPack(progress, rowsOf(run, 'TimeDirect_1').get(String(id))),
};
onActivity(ACTIVITY_TAB.ACTIVITY_DIRECT_SHOPING_GIFT, timedPacks);
onActivity(ACTIVITY_TAB.ACTIVITY_DIRECT_SHOPING_GIFT2, timedPacks);

// Small purchases: after each one, the next pack is sold from the following day on. The counter `buyId` is the number
// of the pack that is sold now, and `buyTime` the time from which it is sold

const rebatePacks = (run: Run) => [...rowsOf(run, 'Rebate').values()] as Pack[];

/** Offers the next pack if the player has bought the current one on an earlier day. */
function offerNextPack(now: number, run: Run, progress: RunProgress): void {
  const { counters } = progress;
  const packs = rebatePacks(run);
  const current = counters.buyId ?? 1;
  const currentPack = packs[current - 1];
  const isBought = !!currentPack && packState(progress, currentPack).status !== OPEN;
  const isNextDay = now >= counters.buyTime;
  if (isBought && isNextDay && current < packs.length) counters.buyId = current + 1;
}

onActivity(ACTIVITY_TAB.ACTIVITY_RECHARGE_REBATE, {
  /** Shows the packs, the number of the current one, and the time from which it is sold. */
  show({ now }, run, progress) {
    offerNextPack(now, run, progress);
    const { buyId = 1, buyTime = run.start } = progress.counters;
    return {
      rows: byId(rebatePacks(run).map((pack, at) => [at + 1, packState(progress, pack)])),
      counters: { buyId, buyTime: Math.floor(buyTime) },
    };
  },
  /**
   * Sells the current pack. The player can buy one pack a day: from tomorrow on, `offerNextPack` makes the next one the
   * current pack.
   */
  sell({ now }, run, progress, product, [orderedPackId]) {
    const { buyId: packNumber = 1, buyTime: onSaleFrom = 0 } = progress.counters;
    const currentPack = rebatePacks(run)[packNumber - 1];
    need(currentPack?.id === Number(orderedPackId) && now >= onSaleFrom, Text.SOLD_OUT);
    const sale = sellPack(progress, currentPack, product);
    return {
      name: run.plan.name,
      // Runs when the player has paid.
      credit(bought) {
        sale.credit(bought);
        progress.counters.buyTime = nextDay(now);
      },
    };
  },
  claim: (_context, run, progress, id) =>
    claimPack(progress, rowsOf(run, 'Rebate').get(String(id)) as Pack | undefined),
});
