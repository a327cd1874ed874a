import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { Setting } from '../../src/core/settings';
import { Text, type TextId } from '../../src/core/texts';
import { isRunning, rowsOf, type Run, needRunning } from './schedule';
import { type RunProgress, runProgressOf, type Granted, onActivity } from './state';
import { sendActivityChanges } from './activityChanges';
import { gameDay } from '../core/daily';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { numberSetting } from '../core/tables';

// Activity with rewards for the number of days on which the player logs in. Each row of `DayTrack` has a free reward,
// and one for players who have bought the second row of rewards.
//
// A reward is known by a number: ten times the id of its row, plus 1 for the paid one. So 30 and 31 are the rewards of
// row 3. `progress.records` has the numbers of the claimed ones.

const TOO_FEW_DAYS_TEXT: TextId = 110275;

/** On how many days a player must be online to earn the last reward. */
const daysForAllRewards = (run: Run) => Math.max(...[...rowsOf(run, 'DayTrack').values()].map(({ day }) => day));

/** On how many days the player has been online during the activity, including today. */
function countDaysOnline(now: number, { counters }: RunProgress): number {
  const today = gameDay(now);
  const isTodayCounted = counters.today >= today;
  if (!isTodayCounted) Object.assign(counters, { today, days: (counters.days ?? 0) + 1 });
  return counters.days;
}

onActivity(ACTIVITY_TAB.ACTIVITY_LATELOG, {
  show: ({ now }, run, progress) => ({
    counters: {
      proc: isRunning(run, now) ? countDaysOnline(now, progress) : (progress.counters.days ?? 0),
      isBuy: progress.counters.isBuy ?? 0,
    },
  }),
  owed: (_context, run, progress) =>
    openDayRewards(run, progress, progress.counters.days ?? 0).map(({ reward }) => reward),
  /**
   * Sells a second row of rewards, of which the player earns one with each day online. Nothing is sold when too few
   * days are left to earn all of them.
   */
  sell({ now }, run, progress, product) {
    const { counters } = progress;
    const hasBought = !!counters.isBuy;
    need(product.id === numberSetting(Setting.SECOND_LINE_OF_DAYS) && !hasBought, Text.BOUGHT);
    const daysOnline = countDaysOnline(now, progress);
    const daysLeft = gameDay(run.end - 1) - gameDay(now);
    const isTooLate = daysOnline + daysLeft < daysForAllRewards(run);
    return {
      name: run.plan.name,
      // The reason why the sale is refused.
      closed: isTooLate ? TOO_FEW_DAYS_TEXT : undefined,
      // Runs when the player has paid.
      credit: () => (counters.isBuy = 1),
    };
  },
});

/**
 * Rewards that can be claimed. `row` is ten times the id of the table's row, plus 1 for the reward of players who have
 * paid.
 */
const openDayRewards = (run: Run, { counters, records }: RunProgress, days: number): Granted[] =>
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
  const progress = runProgressOf(context.player, run);
  const claimable = openDayRewards(run, progress, countDaysOnline(context.now, progress));
  const granted = claimable.filter(({ row }) => !awardId || awardId === row);
  need(granted.length, Text.NOT_REACHED);
  progress.records.push(...granted.map(({ row }) => row));
  for (const { reward } of granted) give(context, reward);
  sendActivityChanges(context, run, { granted });
});
