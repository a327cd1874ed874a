import { Text } from '../../src/core/texts';
import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { type Deed, deedCountsOf, deedsToday } from '../tasks/deeds';
import { addOwed } from '../core/records';
import { need } from '../core/Refusal';
import type { Row } from '../core/tables';
import { isRunning, rowsOf, type Run } from './schedule';
import { CLAIMABLE, type RunProgress, type Kind, rewardStatus } from './state';
import type { TableRows } from '../../src/core/TableRows';

// Activities that consist of steps: goals with a reward each. Many activities have the same rules, see `Steps`.

interface Steps<T extends keyof TableRows> {
  /** Name of a table with the same columns as the activity's own table, from which the rows are read. */
  table: T;
  /** Which of the activity's tables contains the rows, counted from 0. */
  at?: number;
  goal(row: Row<T>, run: Run): number;
  /** The player's progress towards that goal. */
  count(context: Context, run: Run, runProgress: RunProgress, row: Row<T>): number;
  /** Reward of a row, if it is not simply its column `rewards`. */
  pays?(row: Row<T>): string;
  /** Progress and claims are reset every day. */
  isDaily?: boolean;
  /** An unclaimed reward is lost on the next day. Without this option it is mailed. */
  isLostNextDay?: boolean;
  /** Clients also receive progress beyond the goal. */
  sendsExcess?: boolean;
}

/** A goal of the player, with the reward for it. */
type Step<T extends keyof TableRows> = Row<T> & { id: number; rewards: string };

/**
 * Rules for activities with a list of steps. A step is a row of the table: a goal, and a reward that the player can
 * claim once, or once a day. `runProgress` is what he has done in one `run` of the activity.
 */
export function steps<T extends keyof TableRows>(rules: Steps<T>) {
  /** The player's progress towards each goal, and whether he can claim its reward, by the step's id. */
  const stepStates = (context: Context, run: Run, runProgress: RunProgress) => {
    // On a new day, daily steps begin again, and unclaimed rewards of the last day are mailed.
    if (rules.isDaily) renewDaily(context, run, runProgress, () => settleLastDay(rules, run, runProgress));

    const states = stepsOf(rules, run).map((step) => {
      const goal = rules.goal(step, run);
      const progress = currentProgress(rules, context, run, runProgress, step);
      const shownProgress = rules.sendsExcess ? progress : Math.min(progress, goal);
      const status = rewardStatus(!!runProgress.taken[step.id], progress >= goal);
      return [step.id, { proc: String(shownProgress), totalproc: String(goal), status }] as const;
    });
    return Object.fromEntries(states);
  };
  return {
    show: (context: Context, run: Run, runProgress: RunProgress) => ({ rows: stepStates(context, run, runProgress) }),
    claim(context, run, runProgress, id) {
      const states = stepStates(context, run, runProgress);
      const step = stepsOf(rules, run).find((candidate) => candidate.id === id);
      need(step && states[id].status === CLAIMABLE, Text.NOT_REACHED);
      runProgress.taken[id] = 1;
      return { row: id, reward: rewardOf(rules, step) };
    },
  } satisfies Kind;
}

const stepsOf = <T extends keyof TableRows>({ table, at }: Steps<T>, run: Run) =>
  [...rowsOf(run, table, at).values()] as Step<T>[];
const rewardOf = <T extends keyof TableRows>({ pays }: Steps<T>, step: Step<T>): string => pays?.(step) ?? step.rewards;
/** Key of the counter that saves the player's progress towards a daily goal. */
const progressKey = ({ id }: { id: number }) => `reached_${id}`;

/** Resets the saved progress of the last day, and returns the rewards that the player could still claim. */
function settleLastDay<T extends keyof TableRows>(
  rules: Steps<T>,
  run: Run,
  { taken, counters }: RunProgress,
): string[] {
  return stepsOf(rules, run).flatMap((step) => {
    const isReached = (counters[progressKey(step)] ?? 0) >= rules.goal(step, run);
    delete counters[progressKey(step)];
    const isOwed = isReached && !taken[step.id] && !rules.isLostNextDay;
    return isOwed ? rewardOf(rules, step) : [];
  });
}

/**
 * The player's progress towards a goal. Saves the progress towards a daily goal whose unclaimed reward is mailed on the
 * next day, see `settleLastDay`.
 */
function currentProgress<T extends keyof TableRows>(
  rules: Steps<T>,
  context: Context,
  run: Run,
  runProgress: RunProgress,
  step: Step<T>,
): number {
  if (!rules.isDaily) return rules.count(context, run, runProgress, step);
  const { counters } = runProgress;
  const savedProgress = counters[progressKey(step)] ?? 0;
  // What the player does after the end of the activity no longer counts.
  const progress = isRunning(run, context.now) ? rules.count(context, run, runProgress, step) : savedProgress;
  const isMailedNextDay = !rules.isLostNextDay;
  if (isMailedNextDay) counters[progressKey(step)] = progress;
  return progress;
}

/**
 * Resets the rows of an activity on a new day. `owed` returns the unclaimed rewards of the last day, which are mailed.
 */
export function renewDaily(context: Context, run: Run, runProgress: RunProgress, owed: () => string[]): void {
  const today = gameDay(context.now);
  const { counters } = runProgress;
  if (counters.today >= today) return;
  const isFirstDay = !counters.today;
  if (!isFirstDay) addOwed(context, { [run.plan.name]: owed() });
  Object.assign(runProgress, { taken: {}, chosen: {} });
  counters.today = today;
}

/** How often the player has done something since the activity began: his total, minus his total at the start. */
export function countSince(context: Context, { start }: Run, { counters }: RunProgress, deed: Deed | number): number {
  const total = deedCountsOf(context.player)[deed] ?? 0;

  // The total at the start is saved, because the total continues to grow.
  const startKey = `before_${deed}`;
  const hasBegun = context.now >= start;
  const isSaved = counters[startKey] !== undefined;
  if (!hasBegun) {
    counters[startKey] = total;
  } else if (!isSaved) {
    // The player first looks at the activity after its start. All that he has done today counts, or nothing if the
    // activity was still closed earlier today.
    const wasClosedToday = gameDay(start - 1) >= gameDay(context.now);
    counters[startKey] = total - (wasClosedToday ? 0 : deedsToday(context, deed));
  }
  return total - counters[startKey];
}
