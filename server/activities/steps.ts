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
  /** Whose columns the rows have; which table it is says the activity. */
  table: T;
  /** Which of its tables, from 0. */
  at?: number;
  goal(row: Row<T>, run: Run): number;
  /** How far the player is towards that goal. */
  count(context: Context, run: Run, deeds: Deeds, row: Row<T>): number;
  /** What a row pays, where it is not just its rewards. */
  pays?(row: Row<T>): string;
  /** Begins anew each day. */
  isDaily?: boolean;
  /** What is not claimed on its day is gone. */
  lapses?: boolean;
  /** Its page tells also what goes beyond a goal. */
  tellsAll?: boolean;
}

/** Activities that move by what the player does: each row has a goal and pays once. */
export function steps<T extends keyof TableRows>({
  table,
  at = 0,
  goal,
  count,
  pays,
  isDaily = false,
  lapses = false,
  tellsAll = false,
}: Steps<T>) {
  type Step = Row<T> & { id: number; rewards: string };
  const all = (run: Run) => [...rowsOf(run, table, at).values()] as Step[];
  const show = (context: Context, run: Run, deeds: Deeds) => {
    const { counters } = deeds;
    const reachedKey = ({ id }: Step) => `reached_${id}`;
    if (isDaily)
      renewDaily(context, run, deeds, () =>
        all(run).flatMap((row) => {
          const isOpen = !lapses && !deeds.taken[row.id] && (counters[reachedKey(row)] ?? 0) >= goal(row, run);
          delete counters[reachedKey(row)];
          return isOpen ? (pays?.(row) ?? row.rewards) : [];
        }),
      );
    const rows = all(run).map((row) => {
      const wanted = goal(row, run);
      // What is done on a day before or after it does not count.
      const reached =
        isDaily && !isRunning(run, context.now) ? (counters[reachedKey(row)] ?? 0) : count(context, run, deeds, row);
      // What lapses is never paid later: while only time passes there is nothing to save.
      if (isDaily && !lapses) counters[reachedKey(row)] = reached;
      const status = deeds.taken[row.id] ? TAKEN : reached >= wanted ? CLAIMABLE : OPEN;
      return [
        row.id,
        { proc: String(tellsAll ? reached : Math.min(reached, wanted)), totalproc: String(wanted), status },
      ] as const;
    });
    return { rows: Object.fromEntries(rows) };
  };
  return {
    show,
    claim(context, run, deeds, id) {
      need(show(context, run, deeds).rows[id]?.status === CLAIMABLE, Text.NOT_REACHED);
      deeds.taken[id] = 1;
      const row = all(run).find((one) => one.id === id)!;
      return { row: id, reward: pays?.(row) ?? row.rewards };
    },
  } satisfies Kind;
}

/** On a new day nothing of the activity is taken yet. Before that `owed` gives what the last one still holds. */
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
  // Whoever comes has done that, and perhaps more, before he looks at it.
  else counters[before] ??= ever - (gameDay(start - 1) < gameDay(now) ? deedsToday(context, deed) : 0);
  return ever - counters[before];
}
