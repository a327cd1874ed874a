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

/** Order of the list of goals. */
const ORDER = [Goal.CLAIMABLE, Goal.NEXT_RACE, Goal.NOT_REACHED, Goal.CLAIMED];

interface RaceProgress {
  m_nScore: number;
  /** State of each goal, by its position: 0 until the reward has been claimed. */
  m_aryGiftState: readonly number[];
}

function stateOf({ score: neededScore }: Row, place: number, race: RaceProgress | null): Goal {
  if (!race) return Goal.NEXT_RACE;
  if (race.m_aryGiftState[place]) return Goal.CLAIMED;
  return race.m_nScore >= neededScore ? Goal.CLAIMABLE : Goal.NOT_REACHED;
}

/**
 * Goals of a race: claimable ones first, then open ones, then claimed ones. Without `race`, the goals are those of the
 * next race and can only be looked at.
 */
export function raceGoals(rows: readonly Row[], race: RaceProgress | null): RaceGoal[] {
  return rows
    .map((row, place) => ({ row, place, state: stateOf(row, place, race) }))
    .sort((a, b) => ORDER.indexOf(a.state) - ORDER.indexOf(b.state) || a.row.step - b.row.step);
}
