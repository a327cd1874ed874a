import type { TableRows } from '../../core/TableRows';

type Row = TableRows['FactionRaceReward'];

/** Pages of the controller "status" of a goal. */
export enum Goal {
  READY,
  TAKEN,
  /** A goal of the next race. */
  COMING,
  AHEAD,
}

export interface RaceGoal {
  row: Row;
  /** Index among the goals of its race. */
  place: number;
  state: Goal;
}

const ORDER = [Goal.READY, Goal.COMING, Goal.AHEAD, Goal.TAKEN];

/**
 * Goals of a race: claimable ones first, then open ones, then claimed ones. With `race` null it is the next race, whose
 * goals are only shown.
 */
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
