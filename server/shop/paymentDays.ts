import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Text } from '../../src/core/texts';
import { isRunning, rowsOf, type Run } from '../activities/schedule';
import { CLAIMABLE, type RunProgress, type Kind, onActivity, OPEN, rewardStatus, TAKEN } from '../activities/state';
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
function payRows(run: Run): { dayRows: PayRow[]; prizeRows: PayRow[] } {
  const rows = [...rowsOf(run, 'PayContinuity_1').values()];
  return {
    dayRows: rows.filter(({ type }) => type === DAY_ROW),
    prizeRows: rows.filter(({ type }) => type !== DAY_ROW),
  };
}

/** Money that the player has paid today. Payments before and after the activity do not count. */
const paidOnDay = (context: Context, run: Run): number =>
  isRunning(run, context.now) ? deedsToday(context, Deed.PAID) : 0;

/**
 * Brings the progress up to date whenever the activity is shown or a reward is claimed. On a new day, the player gets
 * the unclaimed rewards of earlier days by mail. When he has paid enough on that day, the next row is reached, at most
 * one a day. The counter `reached` is the number of reached rows, and `reachedOn` the game day on which the last one
 * was reached.
 */
function updateProgress(context: Context, run: Run, runProgress: RunProgress, rewardOf: RewardOfRow): void {
  const { counters } = runProgress;
  // Older versions stored the number of the shown row as `day`. That row was itself reached if `reachedOn` is set.
  counters.reached ??= (counters.day ?? 1) - (counters.reachedOn ? 0 : 1);
  counters.reachedOn ??= 0;

  const today = gameDay(context.now);
  const isReachedToday = today <= counters.reachedOn;
  if (isReachedToday || !isRunning(run, context.now)) return;
  addOwed(context, { [run.plan.name]: takeUnclaimed(run, runProgress, rewardOf) });
  const nextRow = payRows(run).dayRows[counters.reached];
  const isOutOfReach = !nextRow || paidOnDay(context, run) < goalOf(nextRow);
  if (isOutOfReach) return;
  counters.reached++;
  counters.reachedOn = today;
}

/**
 * The row that the player sees, with his progress. A reached row stays until the next day. Then the next row is shown,
 * or the last one if there is none.
 */
function shownRow(context: Context, run: Run, { counters, taken }: RunProgress) {
  const { dayRows } = payRows(run);
  const { reached: reachedRows, reachedOn: dayOfLastRow } = counters;
  const isReachedToday = dayOfLastRow >= gameDay(context.now);
  const lastReachedRow = dayRows[reachedRows - 1];
  const nextRow = dayRows[reachedRows];
  if (isReachedToday || !nextRow) {
    const goal = goalOf(lastReachedRow);
    return { row: lastReachedRow, progress: goal, goal, status: taken[lastReachedRow.id] ? TAKEN : CLAIMABLE };
  }
  const goal = goalOf(nextRow);
  return { row: nextRow, progress: Math.min(paidOnDay(context, run), goal), goal, status: OPEN };
}

type RewardOfRow = (run: Run, row: PayRow) => string;

/** Marks the reached rows as claimed, and returns the rewards that the player had not claimed. */
function takeUnclaimed(run: Run, { counters, taken }: RunProgress, rewardOf: RewardOfRow): string[] {
  const unclaimed = payRows(run).dayRows.filter(({ id }, at) => at < counters.reached && !taken[id]);
  for (const { id } of unclaimed) taken[id] = 1;
  return unclaimed.map((row) => rewardOf(run, row));
}

/**
 * Rules for activities that reward days with payments: each day on which the player pays enough reaches the next row.
 * Clients receive amounts of money times `sentPerUnit`.
 */
function payingDays(sentPerUnit: number, rewardOf: RewardOfRow) {
  const sentAmount = (amount: number) => String(amount * sentPerUnit);
  return {
    /** Shows one row: that of today, or the next one. */
    show(context, run, runProgress) {
      updateProgress(context, run, runProgress, rewardOf);
      const { row, progress, goal, status } = shownRow(context, run, runProgress);
      return { rows: { [row.id]: { proc: sentAmount(progress), totalproc: sentAmount(goal), status } } };
    },
    /** Gives the reward of the row that is shown. */
    claim(context, run, runProgress, id) {
      updateProgress(context, run, runProgress, rewardOf);
      const { row, status } = shownRow(context, run, runProgress);
      need(id === row.id && status === CLAIMABLE, Text.NOT_REACHED);
      runProgress.taken[id] = 1;
      return { row: id, reward: rewardOf(run, row) };
    },
    /** Rewards that the player has not claimed when the activity ends. */
    owed: (_context, run, runProgress) => takeUnclaimed(run, runProgress, rewardOf),
  } satisfies Kind;
}

const rewardOfDay: RewardOfRow = (_run, { rewards }) => rewards;
const paidDays = payingDays(TENTHS_PER_UNIT, rewardOfDay);

const prizeStatus = ({ counters, taken }: RunProgress, { id, target: neededDays }: PayRow) =>
  rewardStatus(!!taken[id], counters.reached >= Number(neededDays));

/** Prizes for several days can be claimed until the activity ends. */
onActivity(ACTIVITY_TAB.ACTIVITY_CONTINUE_RECHARGE, {
  ...paidDays,
  /** Shows the current day and the prizes. */
  show(context, run, runProgress) {
    const { rows } = paidDays.show(context, run, runProgress);
    const prizes = payRows(run).prizeRows.map((prize) => [prize.id, { status: prizeStatus(runProgress, prize) }]);
    return { rows: { ...rows, ...Object.fromEntries(prizes) } };
  },
  claim(context, run, runProgress, id) {
    const prize = payRows(run).prizeRows.find((candidate) => candidate.id === id);
    if (!prize) return paidDays.claim(context, run, runProgress, id);
    updateProgress(context, run, runProgress, rewardOfDay);
    need(prizeStatus(runProgress, prize) === CLAIMABLE, Text.NOT_REACHED);
    runProgress.taken[id] = 1;
    return { row: id, reward: prize.rewards };
  },
});

/** The last day also brings the prize of the whole activity. */
const everyDayPayments = payingDays(WHOLE_UNITS, (run, row) => {
  const { dayRows, prizeRows } = payRows(run);
  const isLastDay = row === dayRows.at(-1);
  const rows = isLastDay ? [row, ...prizeRows] : [row];
  return mergeRewards(rows.map(({ rewards }) => rewards));
});

/** Panels that show the activity with daily payments: a dialog, and a window of its own when servers are merged. */
export const EVERY_DAY_PANELS: readonly number[] = [
  ACTIVITY_TAB.ACTIVITY_PAY_EVERYDAY,
  PanelManageIdx.ACTIVITY_PAY_EVERYDAY_DIALOG,
];
for (const panel of EVERY_DAY_PANELS) onActivity(panel, everyDayPayments);
