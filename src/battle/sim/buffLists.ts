import type { BattleBuffData } from './BattleBuffData';
import type { BattleUnitData } from './BattleUnitData';

// The buffs of a unit with a certain key, such as "fire".

const NO_BUFFS: readonly BattleBuffData[] = [];

export const buffsOf = (unit: BattleUnitData, key: string): readonly BattleBuffData[] =>
  unit.getBuffByKey(key) ?? NO_BUFFS;

/** Copies the unit's buffs of this key: scripts may add or remove buffs while a loop runs over the copy. */
export function copyOfBuffs(unit: BattleUnitData, key: string): readonly BattleBuffData[] {
  const buffs = buffsOf(unit, key);
  return buffs.length > 0 ? [...buffs] : NO_BUFFS;
}

/** Uses up one use of the unit's buffs with this key. Returns false if no use is left. */
export function useUpOne(unit: BattleUnitData, key: string): boolean {
  for (const buff of buffsOf(unit, key)) {
    if (buff.time > 0) {
      buff.time -= 1;
      return true;
    }
  }
  return false;
}
