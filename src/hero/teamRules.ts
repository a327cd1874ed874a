import { BattleType } from '../core/BattleType';

/** Places on the board, and how many heroes may stand there. */
export const PLACES = 6;
export const MOST_HEROES = 5;
export const LEAST_HEROES = 1;

const ANY_NUMBER = -1;

/** How many heroes a team may have, by `num` of its battle type. */
export function teamSize(num: number): { min: number; max: number } {
  return { min: num === ANY_NUMBER ? LEAST_HEROES : num, max: MOST_HEROES };
}

/** Teams are saved by battle type; the five teams against city officers have a number each. */
export function battleTypeOf(savedAs: number): number {
  return savedAs >= BattleType.COMBAT_TYPE_OFFICER_1 && savedAs <= BattleType.COMBAT_TYPE_OFFICER_5 ? BattleType.COMBAT_TYPE_OFFICER : savedAs;
}
