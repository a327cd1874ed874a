import type { BattleData } from './sim/BattleData';

/** The next battle that a game mode offers after a victory. */
interface NextBattle {
  possible(battle: BattleData): boolean;
  start(battle: BattleData, automatic: boolean): void;
}

const offers = new Map<number, NextBattle>();

/** Game modes register here whether a next battle of a type is possible, and how to start it. */
export function offerNextBattle(types: number | number[], offer: NextBattle): void {
  for (const type of [types].flat()) offers.set(type, offer);
}

export const nextBattleOf = (type: number): NextBattle | undefined => offers.get(type);
