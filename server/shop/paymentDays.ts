import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Text } from '../../src/core/texts';
import { isRunning, rowsOf, type Run } from '../activities/schedule';
import { CLAIMABLE, type Deeds, type Kind, onActivity, OPEN, rewardStatus, TAKEN } from '../activities/state';
import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { addOwed } from '../core/records';
import { need } from '../core/Refusal';
import type { Row } from '../core/tables';
import { mergeRewards } from '../player/rewards';
import { Deed, deedsToday } from '../tasks/deeds';

// Activities that reward days on which the player pays enough money. The table has a row for each of these days, in
// their order: one day with enough payments reaches the next row, and a player who pays nothing for a while stays where
// he is. Further rows are prizes for a number of days. `payingDays` has the rules that both activities share.

/** Factors for amounts of money that are sent to clients: some pages expect whole units, others tenths of a unit. */
const WHOLE_UNITS = 1;
export const TENTHS_PER_UNIT = 10;

type PayRow = Row<'PayContinuity_1'>;

/** Money that a day requires. The table has it only in the text that players read. */
const goalOf = ({ target }: PayRow) => Number(/\d+/.exec(target)?.[0]);

/** Value of the column `type` in rows for single days. */
const DAY_ROW = 1;

/** Splits the table into rows for single days and prizes for several days. */
function payRows(run: Run): { days: PayRow[]; prizes: PayRow[] } {
  const rows = [...rowsOf(run, 'PayContinuity_1').values()];
  return { days: rows.filter(({ type }) => type === DAY_ROW), prizes: rows.filter(({ type }) => type !== DAY_ROW) };
}

/** Money that the player has paid today. Payments before and after the activity do not count. */
const paidOnDay = (context: Context, run: Run): number =>
  isRunning(run, context.now) ? deedsToday(context, Deed.PAID) : 0;

/**
 * Brings the progress up to date: the next row is reached if the player has paid enough today, at most one row a day.
 * Until then, rewards of earlier days that he has not claimed are mailed. The counter `reached` is the number of reached
 * rows, and `reachedOn` the game day on which the last one was reached.
 */
function updateReachedRows(context: Context, run: Run, deeds: Deeds, rewardOf: RewardOfDay): void {
  const { counters } = deeds;
  // Older versions stored the number of the shown row as `day`. That row was itself reached if `reachedOn` is set.
  counters.reached ??= (counters.day ?? 1) - (counters.reachedOn ? 0 : 1);
  counters.reachedOn ??= 0;

  const today = gameDay(context.now);
  const isReachedToday = today <= counters.reachedOn;
  if (isReachedToday || !isRunning(run, context.now)) return;
  addOwed(context, { [run.plan.name]: claimReached(run, deeds, rewardOf) });
  const nextRow = payRows(run).days[counters.reached];
  const isOutOfReach = !nextRow || paidOnDay(context, run) < goalOf(nextRow);
  if (isOutOfReach) return;
  counters.reached++;
  counters.reachedOn = today;
}

/**
 * The row that the player sees, with his progress. A reached row stays until the next day. Then the next row is shown,
 * or the last one if there is none.
 */
function shownDay(context: Context, run: Run, { counters, taken }: Deeds) {
  const { days } = payRows(run);
  const { reached: reachedRows, reachedOn: dayOfLastRow } = counters;
  const isReachedToday = dayOfLastRow >= gameDay(context.now);
  const lastReachedRow = days[reachedRows - 1];
  const nextRow = days[reachedRows];
  if (isReachedToday || !nextRow) {
    const goal = goalOf(lastReachedRow);
    return { day: lastReachedRow, progress: goal, goal, status: taken[lastReachedRow.id] ? TAKEN : CLAIMABLE };
  }
  const goal = goalOf(nextRow);
  return { day: nextRow, progress: Math.min(paidOnDay(context, run), goal), goal, status: OPEN };
}

type RewardOfDay = (run: Run, day: PayRow) => string;

/** Marks the reached rows as claimed, and returns the rewards that the player had not claimed. */
function claimReached(run: Run, { counters, taken }: Deeds, rewardOf: RewardOfDay): string[] {
  const unclaimed = payRows(run).days.filter(({ id }, at) => at < counters.reached && !taken[id]);
  for (const { id } of unclaimed) taken[id] = 1;
  return unclaimed.map((day) => rewardOf(run, day));
}

/**
 * Rules for activities that reward days with payments: each day on which the player pays enough reaches the next row.
 * Clients receive amounts of money times `sentPerUnit`.
 */
function payingDays(sentPerUnit: number, rewardOf: RewardOfDay) {
  const sentAmount = (amount: number) => String(amount * sentPerUnit);
  return {
    /** Shows the row of the current day. */
    show(context, run, deeds) {
      updateReachedRows(context, run, deeds, rewardOf);
      const { day, progress, goal, status } = shownDay(context, run, deeds);
      return { rows: { [day.id]: { proc: sentAmount(progress), totalproc: sentAmount(goal), status } } };
    },
    /** Gives the reward of the current day. */
    claim(context, run, deeds, id) {
      updateReachedRows(context, run, deeds, rewardOf);
      const { day, status } = shownDay(context, run, deeds);
      need(id === day.id && status === CLAIMABLE, Text.NOT_REACHED);
      deeds.taken[id] = 1;
      return { row: id, reward: rewardOf(run, day) };
    },
    /** Rewards that the player has not claimed when the activity ends. */
    owed: (_context, run, deeds) => claimReached(run, deeds, rewardOf),
  } satisfies Kind;
}

const paidDays = payingDays(TENTHS_PER_UNIT, (_run, { rewards }) => rewards);

/** Prizes for several days can be claimed until the activity ends. */
onActivity(ACTIVITY_TAB.ACTIVITY_CONTINUE_RECHARGE, {
  ...paidDays,
  /** Shows the current day and the prizes. */
  show(context, run, deeds) {
    const { rows } = paidDays.show(context, run, deeds);
    const prizes = payRows(run).prizes.map(({ id, target: neededDays }) => {
      const status = rewardStatus(!!deeds.taken[id], deeds.counters.reached >= Number(neededDays));
      return [id, { status }] as const;
    });
    return { rows: { ...rows, ...Object.fromEntries(prizes) } };
  },
  claim(context, run, deeds, id) {
    const prize = payRows(run).prizes.find((candidate) => candidate.id === id);
    if (!prize) return paidDays.claim(context, run, deeds, id);
    need(this.show(context, run, deeds).rows![id].status === CLAIMABLE, Text.NOT_REACHED);
    deeds.taken[id] = 1;
    return { row: id, reward: prize.rewards };
  },
});

/** The last day also brings the prize of the whole activity. */
const everyDayPayments = payingDays(WHOLE_UNITS, (run, day) => {
  const { days, prizes } = payRows(run);
  const isLastDay = day === days.at(-1);
  const rows = isLastDay ? [day, ...prizes] : [day];
  return mergeRewards(rows.map(({ rewards }) => rewards));
});

/** Panels that show the activity with daily payments: a dialog, and a window of its own when servers are merged. */
export const EVERY_DAY_PANELS: readonly number[] = [
  ACTIVITY_TAB.ACTIVITY_PAY_EVERYDAY,
  PanelManageIdx.ACTIVITY_PAY_EVERYDAY_DIALOG,
];
for (const panel of EVERY_DAY_PANELS) onActivity(panel, everyDayPayments);
