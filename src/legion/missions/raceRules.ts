import type { TableRows } from '../../core/TableRows';

type Row = TableRows['FactionRaceReward'];

/** State of a goal in the race between legions. The goal's UI controller "status" shows the layout with this number. */
export enum Goal {
  CLAIMABLE,
  CLAIMED,
  /** A goal of the next race. */
  NEXT_RACE,
  NOT_REACHED,
}

export interface RaceGoal {
  row: Row;
  /** Index among the goals of its race. */
  place: number;
  state: Goal;
}

const ORDER = [Goal.CLAIMABLE, Goal.NEXT_RACE, Goal.NOT_REACHED, Goal.CLAIMED];

/**
 * Goals of a race: claimable ones first, then open ones, then claimed ones. Without `race`, the goals are those of the
 * next race and can only be looked at.
 */
export function raceGoals(
  rows: readonly Row[],
  race: { m_nScore: number; m_aryGiftState: readonly number[] } | null,
): RaceGoal[] {
  const stateOf = ({ score }: Row, place: number) =>
    !race
      ? Goal.NEXT_RACE
      : race.m_aryGiftState[place]
        ? Goal.CLAIMED
        : race.m_nScore >= score
          ? Goal.CLAIMABLE
          : Goal.NOT_REACHED;
  return rows
    .map((row, place) => ({ row, place, state: stateOf(row, place) }))
    .sort((a, b) => ORDER.indexOf(a.state) - ORDER.indexOf(b.state) || a.row.step - b.row.step);
}
