import type { TableRows } from '../../core/TableRows';

type Row = TableRows['FactionRaceReward'];

/** The pages of a goal's row. */
export enum Goal {
  READY,
  TAKEN,
  /** Of the next race. */
  COMING,
  AHEAD,
}

export interface RaceGoal {
  row: Row;
  /** Among the goals of its race, from 0. */
  place: number;
  state: Goal;
}

const ORDER = [Goal.READY, Goal.COMING, Goal.AHEAD, Goal.TAKEN];

/** What can be claimed first, then what is ahead, then what is done. Without a race that runs they are still to come. */
export function raceGoals(
  rows: readonly Row[],
  race: { m_nScore: number; m_aryGiftState: readonly number[] } | null,
): RaceGoal[] {
  const stateOf = ({ score }: Row, place: number) =>
    !race ? Goal.COMING : race.m_aryGiftState[place] ? Goal.TAKEN : race.m_nScore >= score ? Goal.READY : Goal.AHEAD;
  return rows
    .map((row, place) => ({ row, place, state: stateOf(row, place) }))
    .sort((a, b) => ORDER.indexOf(a.state) - ORDER.indexOf(b.state) || a.row.step - b.row.step);
}
