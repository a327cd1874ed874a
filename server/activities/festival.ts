import { PER_OFFER } from '../../src/activity/rowRules';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { holidayOf } from './holiday';
import { choiceText, claimPack, packState, sellPack } from './packs';
import { rowsOf, type Run } from './schedule';
import { signDays } from './signDays';
import { CLAIMABLE, type RunProgress, fillText, onActivity, OPEN, TAKEN } from './state';
import type { Context } from '../core/Context';
import { dailyCountsOf, gameDay, countUpTo } from '../core/daily';
import { Deed, onDeed } from '../tasks/deeds';
import { need } from '../core/Refusal';
import { give, pay, multiplyRewards } from '../player/rewards';
import { numberSetting, type Row } from '../core/tables';

// The parts of a festival, each with a page of its own: signing in, coins for deeds, goods for these coins, and packs
// that change every day. `memoryGame` has the last part. `withCoin` puts the festival's own coin into the texts of its
// tables: "3:{s1}:5" becomes "3:20950:5".

export const withCoin = (text: unknown, run: Run) => fillText(String(text), run.define.itemid);

onActivity(PanelManageIdx.ACTIVITY_HOLIDAY_SIGN, signDays(Setting.MISSED_FESTIVAL_DAY_PRICE));

// Coins for deeds, with a limit per day. The id of a row is the number of its deed

const COINS_A_DAY = 10;
const keyOf = (deed: number) => `festival_${deed}`;

onActivity(PanelManageIdx.ACTIVITY_HOLIDAY_WELFARE, {
  show({ player, now }, run) {
    const today = dailyCountsOf(player, now);
    const rows = [...rowsOf(run, 'HolidayWelfare_1').keys()].map((deed) => {
      const count = today[keyOf(Number(deed))] ?? 0;
      const status = count < COINS_A_DAY ? OPEN : CLAIMABLE;
      return [deed, { proc: String(count), totalproc: String(COINS_A_DAY), status }];
    });
    return { rows: Object.fromEntries(rows) };
  },
});

/** Gives the coins for a deed that the player has just done, if the festival is running. */
function giveCoins(context: Context, deed: Deed): void {
  const run = holidayOf(context);
  const coinsForDeed = run && rowsOf(run, 'HolidayWelfare_1').get(String(deed));
  const today = dailyCountsOf(context.player, context.now);
  const count = today[keyOf(deed)] ?? 0;
  if (!coinsForDeed || count >= COINS_A_DAY) return;
  today[keyOf(deed)] = count + 1;
  give(context, coinsForDeed.top);
}
for (const deed of [Deed.BATTLE_WON, Deed.HARVESTED, Deed.HERO_RECRUITED, Deed.SWEPT, Deed.HERO_TRAINED])
  onDeed(deed, (context) => giveCoins(context, deed));

// Exchange of coins for goods

const RESET_DAILY = 1;

/** How much of an offer's limit is used. Some limits are reset every day. */
function usedOf({ id, refresh }: Row<'HolidayChange_1'>, now: number, { taken, counters }: RunProgress): number {
  const wasUsedToday = counters[`day_${id}`] >= gameDay(now);
  return refresh === RESET_DAILY && !wasUsedToday ? 0 : (taken[id] ?? 0);
}

onActivity(PanelManageIdx.ACTIVITY_HOLIDAY_CHANGE, {
  show: ({ now }, run, progress) => ({
    rows: Object.fromEntries(
      [...rowsOf(run, 'HolidayChange_1').values()].map((offer) => {
        const leftnum = offer.limit - usedOf(offer, now, progress);
        return [offer.id, { leftnum, totalproc: String(offer.limit), status: leftnum > 0 ? OPEN : TAKEN }];
      }),
    ),
  }),
  /**
   * Exchanges coins for the goods of an offer, one or several times at once. `award` is the id of the offer times
   * `PER_OFFER`, plus the number of exchanges.
   */
  claim(context, run, progress, award) {
    const id = Math.floor(award / PER_OFFER);
    const count = award % PER_OFFER;
    const offer = rowsOf(run, 'HolidayChange_1').get(String(id));
    need(offer && count > 0, Text.SOLD_OUT);
    const total = usedOf(offer, context.now, progress) + count;
    need(count <= numberSetting(Setting.MOST_USED_AT_ONCE) && total <= offer.limit, Text.NONE_LEFT_FOR_YOU);
    pay(context, multiplyRewards(withCoin(offer.cost, run), count));
    progress.taken[id] = total;
    // Some offers have a daily limit (see `usedOf`).
    progress.counters[`day_${id}`] = gameDay(context.now);
    return { row: id, reward: multiplyRewards(offer.rewards, count) };
  },
});

// Shop with new packs every day

const packs = (run: Run) =>
  [...rowsOf(run, 'HolidayShop_1').values()].map((pack) => ({
    ...pack,
    rechargeid: pack.rechargeid || 0,
    rewards: withCoin(pack.rewards, run),
    limit: pack.time,
    title: pack.desc,
  }));

/**
 * Returns a pack that is already on sale. `open` is the number of seconds from the start of the festival to its sale.
 */
function needPack({ now }: Context, run: Run, id: number) {
  const pack = packs(run).find((candidate) => candidate.id === id);
  need(pack && now >= run.start + pack.open, Text.NOT_REACHED);
  return pack;
}

onActivity(PanelManageIdx.ACTIVITY_HOLIDAY_SHOP, {
  show: (_context, run, progress) => ({
    rows: Object.fromEntries(packs(run).map((pack) => [pack.id, packState(progress, pack)])),
    texts: choiceText(progress),
  }),
  /** Gives a pack that costs gold or nothing, or one that was already paid for with money. */
  claim(context, run, progress, id) {
    const pack = needPack(context, run, id);
    if (pack.rechargeid) return claimPack(progress, pack);
    need(countUpTo(progress.taken, id, pack.limit), Text.SOLD_OUT);
    if (pack.cost) pay(context, pack.cost);
    return { row: id, reward: pack.rewards };
  },
  sell: (context, run, progress, product, [id, choices]) =>
    sellPack(progress, needPack(context, run, Number(id)), product, choices),
});
