import { PER_OFFER } from '../../src/activity/rowRules';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { holidayOf } from './holiday';
import { choiceText, claimPack, packState, sellPack } from './packs';
import { rowsOf, type Run } from './schedule';
import { signDays } from './signDays';
import { dayOfRun, startOfGameDay } from '../../src/core/day';
import { CLAIMABLE, type Deeds, fillText, onActivity, OPEN, TAKEN } from './state';
import type { Context } from '../core/Context';
import { dailyCountsOf, gameDay, countUpTo } from '../core/daily';
import { Deed, onDeed } from '../tasks/deeds';
import { need } from '../core/Refusal';
import { give, pay, multiplyRewards, mergeRewards } from '../player/rewards';
import { numberSetting, type Row } from '../core/tables';

// The parts of a festival: signing in, coins for deeds, goods for these coins, packs that change every day, and a
// memory game

const withCoin = (text: unknown, run: Run) => fillText(String(text), run.define.itemid);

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
function usedOf({ id, refresh }: Row<'HolidayChange_1'>, now: number, { taken, counters }: Deeds): number {
  const wasUsedToday = counters[`day_${id}`] >= gameDay(now);
  return refresh === RESET_DAILY && !wasUsedToday ? 0 : (taken[id] ?? 0);
}

onActivity(PanelManageIdx.ACTIVITY_HOLIDAY_CHANGE, {
  show: ({ now }, run, deeds) => ({
    rows: Object.fromEntries(
      [...rowsOf(run, 'HolidayChange_1').values()].map((offer) => {
        const leftnum = offer.limit - usedOf(offer, now, deeds);
        return [offer.id, { leftnum, totalproc: String(offer.limit), status: leftnum > 0 ? OPEN : TAKEN }];
      }),
    ),
  }),
  /**
   * Exchanges coins for the goods of an offer, one or several times at once. `award` is the id of the offer times
   * `PER_OFFER`, plus the number of exchanges.
   */
  claim(context, run, deeds, award) {
    const id = Math.floor(award / PER_OFFER);
    const count = award % PER_OFFER;
    const offer = rowsOf(run, 'HolidayChange_1').get(String(id));
    need(offer && count > 0, Text.SOLD_OUT);
    const total = usedOf(offer, context.now, deeds) + count;
    need(count <= numberSetting(Setting.MOST_USED_AT_ONCE) && total <= offer.limit, Text.NONE_LEFT_FOR_YOU);
    pay(context, multiplyRewards(withCoin(offer.cost, run), count));
    deeds.taken[id] = total;
    // Some offers have a daily limit (see `usedOf`).
    deeds.counters[`day_${id}`] = gameDay(context.now);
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
  show: (_context, run, deeds) => ({
    rows: Object.fromEntries(packs(run).map((pack) => [pack.id, packState(deeds, pack)])),
    texts: choiceText(deeds),
  }),
  /** Gives a pack that costs gold or nothing, or one that was already paid for with money. */
  claim(context, run, deeds, id) {
    const pack = needPack(context, run, id);
    if (pack.rechargeid) return claimPack(deeds, pack);
    need(countUpTo(deeds.taken, id, pack.limit), Text.SOLD_OUT);
    if (pack.cost) pay(context, pack.cost);
    return { row: id, reward: pack.rewards };
  },
  sell: (context, run, deeds, product, [id, choices]) =>
    sellPack(deeds, needPack(context, run, Number(id)), product, choices),
});

// Memory game: the player turns over cards to find pairs. Each day has another row of `HolidayCard`, with its own cards
// and two prizes: one for finding all pairs, and another one for doing so in few turns. Each prize is paid once a day

/** What a client claims when the player has found all pairs: he needed few turns for it, or many. */
const WON_IN_FEW_TURNS = 100;
const WON_IN_MANY_TURNS = 101;

/** Cards and prizes of the day on which the client received them. */
function boardOf(run: Run, { counters }: Deeds) {
  const boards = [...rowsOf(run, 'HolidayCard').values()];
  // Before the activity begins, players see the cards of its first day.
  return boards[(dayOfRun(run.start, startOfGameDay(counters.day)) - 1) % boards.length];
}

onActivity(PanelManageIdx.ACTIVITY_HOLIDAY_GAME_CARD, {
  isGame: true,
  /** The counters `every` and `perfect` are 1 if the player has won the first or second prize today. */
  show({ now }, run, deeds) {
    const today = gameDay(now);
    const isNewDay = !(deeds.counters.day >= today);
    if (isNewDay) Object.assign(deeds.counters, { day: today, every: 0, perfect: 0, games: 0 });
    const tempId = boardOf(run, deeds).id;
    const { day, every, perfect, games } = deeds.counters;
    // Clients deal new cards when one of these values has changed. `refTime` changes with each game.
    return { counters: { tempId, every, perfect, refTime: 100 * day + games } };
  },
  /**
   * Pays the prizes when the player has found all pairs: one for any victory, another one for a victory in few turns.
   * He can play again, but gets each prize only once a day.
   */
  claim(_context, run, deeds, result) {
    const { counters } = deeds;
    // `show` sets `day` when the client receives its cards.
    const hasReceivedCards = !!counters.day;
    need([WON_IN_FEW_TURNS, WON_IN_MANY_TURNS].includes(result) && hasReceivedCards);
    const { rewards: prize, rewards1: prizeForFewTurns } = boardOf(run, deeds);
    const prizes = [onceADay(counters, 'every', prize)];
    if (result === WON_IN_FEW_TURNS) prizes.push(onceADay(counters, 'perfect', prizeForFewTurns));
    counters.games++;
    return { row: result, reward: withCoin(mergeRewards(prizes), run) };
  },
});

/** Returns a prize, or '' if the player has already won it today. The counter `wonKey` remembers that. */
function onceADay(counters: Deeds['counters'], wonKey: 'every' | 'perfect', prize: string): string {
  const isAlreadyWon = !!counters[wonKey];
  counters[wonKey] = 1;
  return isAlreadyWon ? '' : prize;
}
