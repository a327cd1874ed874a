import { CAPS } from '../../src/hero/troops/troopRules';
import type { Player } from '../core/Player';
import { row, table } from '../core/tables';
import { type Troop } from './troops';

// Refinement changes the values and skills of a troop type at random (`refinementRequests`). The more a player refines,
// the higher his refinement level, and the larger the changes that are possible.

const EXPERIENCE_PER_ITEM = 10;

/** Refined values. Without refinement a value is a tenth of its maximum. */
export function refinedValues({ id, refined }: Troop): number[] {
  return CAPS.map((cap, i) => refined[i] || Math.ceil(Number(row('ARMY', id)?.[cap]) / 10));
}

/** Refinement level, shared by all troop types of a player. */
export function refinementOf(player: Player): { level: number; exp: number } {
  return player.slice('refinement', () => ({ level: 1, exp: 0 }));
}

/** Adds refinement experience for the items that a refinement has used. */
export function addRefinementExperience(player: Player, items: number): void {
  const refinement = refinementOf(player);
  refinement.exp += items * EXPERIENCE_PER_ITEM;
  const neededExp = () => Number(row('ARMYREFRESH', refinement.level)?.exp);
  while (refinement.level < table('ARMYREFRESH').size && refinement.exp >= neededExp()) {
    refinement.exp -= neededExp();
    refinement.level++;
  }
}
