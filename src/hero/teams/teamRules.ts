import { BattleType } from '../../core/BattleType';
import { MIN_TEAM_HEROES, MAX_TEAM_HEROES } from '../../core/teamPlaces';

/** Value of the column `num` for battle types that allow teams of any size. */
export const ANY_NUMBER = -1;
const FED_BATTLES: readonly number[] = [BattleType.COMBAT_TYPE_GCZ, BattleType.COMBAT_TYPE_YXZ];

/** Allowed number of heroes in a team. `num` is a column in the row of the battle type. */
export function teamSize(num: number): { min: number; max: number } {
  return { min: num === ANY_NUMBER ? MIN_TEAM_HEROES : num, max: MAX_TEAM_HEROES };
}

/** Battle type of a saved team. The five teams against city officers are saved under numbers of their own. */
export function battleTypeOf(savedAs: number): number {
  return savedAs >= BattleType.COMBAT_TYPE_OFFICER_1 && savedAs <= BattleType.COMBAT_TYPE_OFFICER_5
    ? BattleType.COMBAT_TYPE_OFFICER
    : savedAs;
}

/** Number under which a team against city officers is saved. `team` is a number from 0 to 4. */
export function officerTeamId(team: number): number {
  return 1000 * BattleType.COMBAT_TYPE_OFFICER + team + 1;
}

/** Army food that a battle costs. `perHero` depends on the player's level. */
export function battleFood(battleType: number, heroes: number, perHero: number): number {
  return FED_BATTLES.includes(battleType) ? heroes * perHero : 0;
}
