import type { BattleData } from './sim/BattleData';

/** What a mode offers after a victory. */
interface NextBattle {
  possible(battle: BattleData): boolean;
  start(battle: BattleData, automatic: boolean): void;
}

const offers = new Map<number, NextBattle>();

/** Each mode says by battle type whether there is a next battle, and how to begin it. */
export function offerNextBattle(types: number | number[], offer: NextBattle): void {
  for (const type of [types].flat()) offers.set(type, offer);
}

export const nextBattleOf = (type: number): NextBattle | undefined => offers.get(type);
