import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { DAY } from '../../src/core/day';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Setting } from '../../src/core/settings';
import { Text, type TextId } from '../../src/core/texts';
import { isRunning, roundOf, rowsOf, type Run, needRunning, stillRunning } from './schedule';
import { type Deeds, deedsOf, fillText, type Granted, onActivity, OPEN, TAKEN, sendActivityChanges } from './state';
import { countSince, steps } from './steps';
import { gameDay } from '../core/daily';
import { Deed } from '../tasks/deeds';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { give, ITEM, pay, parseRewards, multiplyRewards } from '../player/rewards';
import { numberSetting } from '../core/tables';
import { reachedCount } from '../tasks/guideMissions';

// Rewards for reaching targets. The column `param` of the activity says what is counted: "1:0" is the player's level,
// "7:1" his stars in city 1

const countedBy = ({ define }: Run) => define.param.split(':').map(Number);
/** When the plan's previous run ended, in server seconds. */
const lastEnd = (run: Run) => run.end - roundOf(run);

const targets = steps({
  table: 'TimeMission_1',
  goal: ({ target }) => target,
  count(context, run, deeds) {
    const [kind, city] = countedBy(run);
    return kind in Deed ? countSince(context, run, deeds, kind) : reachedCount(context.player, kind, city);
  },
});

/** Name under which a player's state saves, by plan id, which rewards he has claimed in the last run. */
const PAID_TARGETS = 'paidTargets';
const noPaidTargets = (): Record<number, Deeds['taken']> => ({});

onActivity(ACTIVITY_TAB.ACTIVITY_LIMITED_TIME_TARGET, {
  ...targets,
  claim(context, run, deeds, id) {
    const granted = targets.claim(context, run, deeds, id);
    context.player.slice(PAID_TARGETS, noPaidTargets)[run.plan.id] = { ...deeds.taken };
    return granted;
  },
  /**
   * A level that was reached once stays reached, so a new run has something to offer only to players who joined after
   * the last run. Players who joined on its last day may claim what they had no time for.
   */
  isFor: ({ player }, run) => countedBy(run)[0] in Deed || player.record.created > lastEnd(run) - DAY,
  takenBefore: (player, run) =>
    countedBy(run)[0] in Deed || player.record.created > lastEnd(run)
      ? {}
      : player.look(PAID_TARGETS, noPaidTargets)[run.plan.id],
});

// Rewards for money paid or gold spent while the activity runs

onActivity(
  ACTIVITY_TAB.ACTIVITY_PUBLIC_LIST,
  steps({
    table: 'PayTime_1',
    goal: ({ money }) => money,
    count: (context, run, deeds) => countSince(context, run, deeds, Number(run.define.param)),
  }),
);

// Exchange of items for rewards, with a limit for each offer

onActivity(ACTIVITY_TAB.ACTIVITY_EXCHANGE_LIMITED_TIME, {
  show: (_context, run, { taken }) => ({
    rows: Object.fromEntries(
      [...rowsOf(run, 'TimeExchange_1').values()].map(({ id, limit }) => {
        const leftnum = limit - (taken[id] ?? 0);
        return [id, { leftnum, status: leftnum > 0 ? OPEN : TAKEN }];
      }),
    ),
  }),
});

on('ProtoActivity_ActivityExchangeReq', ({ activityId, id, num }, context) => {
  const run = needRunning(context, activityId, ACTIVITY_TAB.ACTIVITY_EXCHANGE_LIMITED_TIME);
  const offer = rowsOf(run, 'TimeExchange_1').get(String(id));
  const { taken } = deedsOf(context.player, run);
  // Clients leave `num` out when they exchange once.
  const count = num || 1;
  const total = (taken[id] ?? 0) + count;
  need(offer && count <= numberSetting(Setting.MOST_USED_AT_ONCE) && total <= offer.limit, Text.NONE_LEFT_FOR_YOU);
  pay(context, multiplyRewards(offer.cost, count));
  taken[id] = total;
  const granted = { row: id, reward: multiplyRewards(offer.rewards, count) };
  give(context, granted.reward);
  sendActivityChanges(context, run, { granted: [granted] });
});

// Rewards for the number of days on which the player logs in

const TOO_FEW_DAYS_TEXT: TextId = 110275;

/** On how many days a player must be online to earn the last reward. */
const daysForAllRewards = (run: Run) => Math.max(...[...rowsOf(run, 'DayTrack').values()].map(({ day }) => day));

/** On how many days the player has been online during the activity, including today. */
function countDaysOnline(now: number, { counters }: Deeds): number {
  const today = gameDay(now);
  const isTodayCounted = counters.today >= today;
  if (!isTodayCounted) Object.assign(counters, { today, days: (counters.days ?? 0) + 1 });
  return counters.days;
}

onActivity(ACTIVITY_TAB.ACTIVITY_LATELOG, {
  show: ({ now }, run, deeds) => ({
    counters: {
      proc: isRunning(run, now) ? countDaysOnline(now, deeds) : (deeds.counters.days ?? 0),
      isBuy: deeds.counters.isBuy ?? 0,
    },
  }),
  owed: (_context, run, deeds) => openDayRewards(run, deeds, deeds.counters.days ?? 0).map(({ reward }) => reward),
  /**
   * Sells a second row of rewards, of which the player earns one with each day online. Nothing is sold when too few days
   * are left to earn all of them.
   */
  sell({ now }, run, deeds, product) {
    const { counters } = deeds;
    const hasBought = !!counters.isBuy;
    need(product.id === numberSetting(Setting.SECOND_LINE_OF_DAYS) && !hasBought, Text.BOUGHT);
    const daysOnline = countDaysOnline(now, deeds);
    const daysLeft = gameDay(run.end - 1) - gameDay(now);
    const isTooLate = daysOnline + daysLeft < daysForAllRewards(run);
    return {
      name: run.plan.name,
      closed: isTooLate ? TOO_FEW_DAYS_TEXT : undefined,
      credit: () => (counters.isBuy = 1),
    };
  },
});

/**
 * Rewards that can be claimed. `row` is ten times the id of the table's row, plus 1 for the reward of players who have
 * paid.
 */
const openDayRewards = (run: Run, { counters, records }: Deeds, days: number): Granted[] =>
  [...rowsOf(run, 'DayTrack').values()]
    .filter(({ day }) => day <= days)
    .flatMap(({ id, freeRewards, payRewards }) => [
      { row: 10 * id, reward: freeRewards },
      { row: 10 * id + 1, reward: counters.isBuy ? payRewards : '' },
    ])
    .filter(({ row, reward }) => reward && !records.includes(row));

/** `awardId` 0 claims all rewards. */
on('ProtoActivity_ActivityLateLoginRewardReq', ({ activityId, awardId }, context) => {
  const run = needRunning(context, activityId, ACTIVITY_TAB.ACTIVITY_LATELOG);
  const deeds = deedsOf(context.player, run);
  const claimable = openDayRewards(run, deeds, countDaysOnline(context.now, deeds));
  const granted = claimable.filter(({ row }) => !awardId || awardId === row);
  need(granted.length, Text.NOT_REACHED);
  deeds.records.push(...granted.map(({ row }) => row));
  for (const { reward } of granted) give(context, reward);
  sendActivityChanges(context, run, { granted });
});

// Game in which players catch falling coins

const THINGS_PER_GAME = 59;
/** Longest time of a game in seconds, with the countdown and the delay of the final request. */
const LONGEST_GAME_SECONDS = 70;

interface LastGame {
  game: number;
  rewardStr: string;
  /** Start of the event in which the last game was played. */
  start?: number;
  /** How many of each caught thing the event had paid when the game ended. */
  taken?: Deeds['taken'];
}

onActivity(PanelManageIdx.ACTIVITY_HOLIDAY_COINDROP_MENU, {
  show: (_context, run, { taken }) => ({
    rows: Object.fromEntries(
      [...rowsOf(run, 'HolidayCoin').values()].map(({ id, num }) => [
        id,
        { proc: String(taken[id] ?? 0), totalproc: String(num) },
      ]),
    ),
  }),
});

/** Gives the rewards for what the player has caught. `game` is the time at which his game began. */
on('ProtoActivity_ActivityHolidayDropRewardReq', ({ activityId, items, game }, context) => {
  const { server, player, now } = context;
  const lastGame = player.slice<LastGame>('coinGame', () => ({ game: 0, rewardStr: '' }));
  // The client repeats the request because it did not receive the reply.
  if (game && game === lastGame.game) return { rewardStr: lastGame.rewardStr };
  // A game pauses while its page is hidden. So it may have begun long ago, but at most a day.
  const began = Math.max(Math.min(game || now, now - LONGEST_GAME_SECONDS), now - DAY);
  // The event may have ended during the game.
  const run = stillRunning(context, activityId) ?? stillRunning({ server, now: began }, activityId);
  need(run?.define.panelid === PanelManageIdx.ACTIVITY_HOLIDAY_COINDROP_MENU, Text.IS_OVER);
  const isOver = !isRunning(run, now);
  // The player's deeds in an ended event may already have been deleted.
  const taken = isOver ? { ...(lastGame.start === run.start && lastGame.taken) } : deedsOf(player, run).taken;
  const rewardStr = rewardForCatch(run, taken, items);
  Object.assign(lastGame, { game, rewardStr, start: run.start, taken: { ...taken } });
  if (parseRewards(rewardStr).length) give(context, rewardStr);
  if (!isOver) sendActivityChanges(context, run);
  return { rewardStr };
});

/** Reads the things that a player has caught: "id:count,…". Entries that are not valid are left out. */
function caughtThings(run: Run, items: string) {
  return items.split(',').flatMap((entry) => {
    const [id, count] = entry.split(':').map(Number);
    const thing = rowsOf(run, 'HolidayCoin').get(String(id));
    return thing && Number.isInteger(count) ? { id, count, thing } : [];
  });
}

/**
 * Reward for the things that a player has caught in one game. Pays for no more things than fall in a game, and for no
 * more of each thing than the event allows. `taken` counts the paid things of the whole event.
 */
function rewardForCatch(run: Run, taken: Deeds['taken'], items: string): string {
  let mostInGame = THINGS_PER_GAME;
  const rewards: string[] = [];
  for (const { id, count, thing } of caughtThings(run, items)) {
    const { item, num: limitOfEvent, numev: itemsForEach } = thing;
    const paidBefore = taken[id] ?? 0;
    const paidCount = Math.min(count, mostInGame, limitOfEvent - paidBefore);
    if (paidCount <= 0) continue;
    mostInGame -= paidCount;
    taken[id] = paidBefore + paidCount;
    // In some rows, `item` is a placeholder for the activity's own coin.
    rewards.push(`${ITEM}:${fillText(item, run.define.itemid)}:${paidCount * itemsForEach}`);
  }
  return rewards.join(',');
}
