import { Text } from '../../src/core/texts';
import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { type Deed, deedCountsOf, deedsToday } from '../tasks/deeds';
import { addOwed } from '../core/records';
import { need } from '../core/Refusal';
import type { Row } from '../core/tables';
import { isRunning, rowsOf, type Run } from './schedule';
import { CLAIMABLE, type Deeds, type Kind, OPEN, TAKEN } from './state';
import type { TableRows } from '../../src/core/TableRows';

interface Steps<T extends keyof TableRows> {
  /** Name of a table with the same columns as the activity's own table, from which the rows are read. */
  table: T;
  /** Which of the activity's tables contains the rows, counted from 0. */
  at?: number;
  goal(row: Row<T>, run: Run): number;
  /** The player's progress towards that goal. */
  count(context: Context, run: Run, deeds: Deeds, row: Row<T>): number;
  /** Reward of a row, if it is not simply its column `rewards`. */
  pays?(row: Row<T>): string;
  /** Progress and claims are reset every day. */
  isDaily?: boolean;
  /** A reward that is not claimed on its day is lost. */
  lapses?: boolean;
  /** Clients also receive progress beyond the goal. */
  sendsExcess?: boolean;
}

/** Rules for activities with a list of goals. Each row of the table has a goal, and its reward can be claimed once. */
export function steps<T extends keyof TableRows>({
  table,
  at = 0,
  goal,
  count,
  pays,
  isDaily = false,
  lapses = false,
  sendsExcess = false,
}: Steps<T>) {
  type Step = Row<T> & { id: number; rewards: string };
  const stepRows = (run: Run) => [...rowsOf(run, table, at).values()] as Step[];
  const show = (context: Context, run: Run, deeds: Deeds) => {
    const { counters } = deeds;
    const reachedKey = ({ id }: Step) => `reached_${id}`;
    if (isDaily)
      renewDaily(context, run, deeds, () =>
        stepRows(run).flatMap((row) => {
          const isOpen = !lapses && !deeds.taken[row.id] && (counters[reachedKey(row)] ?? 0) >= goal(row, run);
          delete counters[reachedKey(row)];
          return isOpen ? (pays?.(row) ?? row.rewards) : [];
        }),
      );
    const rows = stepRows(run).map((row) => {
      const wanted = goal(row, run);
      // Deeds of a day count only while the activity runs. Before and after it, use the saved progress.
      const reached =
        isDaily && !isRunning(run, context.now) ? (counters[reachedKey(row)] ?? 0) : count(context, run, deeds, row);
      // Save the progress, so that unclaimed rewards can be mailed. Rewards that lapse don't need it, and saving online
      // time would change the player's state with every reply.
      if (isDaily && !lapses) counters[reachedKey(row)] = reached;
      const status = deeds.taken[row.id] ? TAKEN : reached >= wanted ? CLAIMABLE : OPEN;
      return [
        row.id,
        { proc: String(sendsExcess ? reached : Math.min(reached, wanted)), totalproc: String(wanted), status },
      ] as const;
    });
    return { rows: Object.fromEntries(rows) };
  };
  return {
    show,
    claim(context, run, deeds, id) {
      need(show(context, run, deeds).rows[id]?.status === CLAIMABLE, Text.NOT_REACHED);
      deeds.taken[id] = 1;
      const row = stepRows(run).find((one) => one.id === id)!;
      return { row: id, reward: pays?.(row) ?? row.rewards };
    },
  } satisfies Kind;
}

/**
 * Resets the rows of an activity on a new day. `owed` returns the unclaimed rewards of the last day, which are mailed.
 */
export function renewDaily(context: Context, run: Run, deeds: Deeds, owed: () => string[]): void {
  const today = gameDay(context.now);
  const { counters } = deeds;
  if (counters.today >= today) return;
  if (counters.today) addOwed(context, { [run.plan.name]: owed() });
  Object.assign(deeds, { taken: {}, chosen: {} });
  counters.today = today;
}

/** How often the player has done something since the activity began. */
export function countSince(context: Context, { start }: Run, { counters }: Deeds, deed: Deed | number): number {
  const { player, now } = context;
  const ever = deedCountsOf(player)[deed] ?? 0;
  const before = `before_${deed}`;
  if (now < start) counters[before] = ever;
  // The player may open the activity for the first time after he has already done this deed today. These deeds count,
  // unless the activity began in the middle of this day.
  else counters[before] ??= ever - (gameDay(start - 1) < gameDay(now) ? deedsToday(context, deed) : 0);
  return ever - counters[before];
}
