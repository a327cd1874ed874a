import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import type { Player } from '../core/Player';
import { row } from '../core/tables';
import { opensWith } from '../player/functions';
import { UIDS_PER_PLAYER, heroesOf } from '../heroes/heroes';

// The troop types of a player. He has each type once, with a level and stars. `refinement`, `troopSupport` (upgrade
// steps on four roots) and `troopSkills` strengthen a type further; `troopAttributes` computes the result.
//
// The uid of a troop type is its owner's uid times 10,000, plus the type's id.

export interface Troop {
  id: number;
  level: number;
  exp: number;
  star: number;
  /** Refined attack, defence, health, hit and critical values; 0 until a value is refined. */
  refined: number[];
  /** Skills in the slots, as changed by refinement. */
  skills?: number[];
  /** Id of the last upgrade step ("site") reached on each of the four support roots, by root. */
  support?: Record<number, number>;
  /** Last awakening step on the current star. */
  wakeSite?: number;
}

export function troopUid(player: Player, id: number): number {
  return player.uid * UIDS_PER_PLAYER + id;
}

export function troopId(player: Player, uid: number): number {
  return uid - player.uid * UIDS_PER_PLAYER;
}

/** Troop types of a player, by id. Those that his heroes lead always belong to him. */
export function troopsOf(player: Player): Record<string, Troop> {
  const addLedTroops = (troops: Record<string, Troop>) => {
    for (const { troop } of Object.values(heroesOf(player))) if (troop && !troops[troop]) newTroop(troops, troop);
    return troops;
  };
  return addLedTroops(player.slice('troops', () => addLedTroops({})));
}

export function newTroop(troops: Record<string, Troop>, id: number): Troop {
  return (troops[id] = { id, level: 1, exp: 0, star: row('ARMY', id)?.initStar ?? 1, refined: [0, 0, 0, 0, 0] });
}

opensWith(
  [
    FunctionManageIdx.HOME_CAMP,
    FunctionManageIdx.HOME_CAMP_LEVEL,
    FunctionManageIdx.HOME_CAMP_UPSTAR,
    FunctionManageIdx.HOME_CAMP_REFREMENT,
    FunctionManageIdx.INSTANCE_HERO_CHAPTER,
  ],
  (player) => Object.values(troopsOf(player)).some(({ level }) => level > 1),
);
