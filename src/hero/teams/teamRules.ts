import { BattleType } from '../../core/BattleType';
import { MIN_TEAM_HEROES, MAX_TEAM_HEROES } from '../../core/teamPlaces';

const ANY_NUMBER = -1;
const FED_BATTLES: readonly number[] = [BattleType.COMBAT_TYPE_GCZ, BattleType.COMBAT_TYPE_YXZ];

/** How many heroes a team may have, by `num` of its battle type. */
export function teamSize(num: number): { min: number; max: number } {
  return { min: num === ANY_NUMBER ? MIN_TEAM_HEROES : num, max: MAX_TEAM_HEROES };
}

/** Teams are saved by battle type; the five teams against city officers have a number each. */
export function battleTypeOf(savedAs: number): number {
  return savedAs >= BattleType.COMBAT_TYPE_OFFICER_1 && savedAs <= BattleType.COMBAT_TYPE_OFFICER_5
    ? BattleType.COMBAT_TYPE_OFFICER
    : savedAs;
}

/** The army food that a battle costs; how much a hero takes follows the player's level. */
export function battleFood(battleType: number, heroes: number, perHero: number): number {
  return FED_BATTLES.includes(battleType) ? heroes * perHero : 0;
}
