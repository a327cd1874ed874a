import { BattleBuffConfig } from './BattleBuffConfig';
import type { BattleBuffData } from './BattleBuffData';
import type { BattleData } from './BattleData';
import type { BattleProcessControler } from './BattleProcessControler';
import type { BattleUnitData } from './BattleUnitData';
import { BuffActionScript } from './BuffActionScript';
import type { BuffPlayData } from './BuffPlayData';
import { deleteBuff } from './buffRemoval';

// What the buffs of a unit do each second, and the end of those whose time is over.

const NOTHING_PLAYED: BuffPlayData[] = [];
let lastPlay: BuffPlayData[] = [];

/** An empty array for the changes of a tick. Most ticks change nothing, so their array is used again to save memory. */
function emptyPlay(): BuffPlayData[] {
  if (lastPlay.length > 0) lastPlay = [];
  return lastPlay;
}

/**
 * Runs the scripts of a unit's buffs, such as the damage of a burning unit, and removes the buffs whose time is over.
 * Called once a second of battle time. Returns the changes to show.
 */
export function refreshBuff(
  controller: BattleProcessControler,
  battle: BattleData,
  unit: BattleUnitData,
): BuffPlayData[] {
  if (unit.buffTotalList.size === 0) return NOTHING_PLAYED;
  const play = emptyPlay();
  // Scripts can add buffs with new keys to the end of the list. These buffs wait for the next tick.
  let keysLeft = unit.buffTotalList.size;
  for (const buffs of unit.buffTotalList.values()) {
    if (keysLeft === 0) break;
    keysLeft -= 1;
    // When a buff is removed, the next one moves to its place and misses this tick. Battle results depend on it.
    for (let i = 0; i < buffs.length; i++) tickBuff(controller, battle, unit, buffs[i], play);
  }
  return play;
}

/** Runs the script of a buff for one second of battle time, and removes the buff when it is used up. */
function tickBuff(
  controller: BattleProcessControler,
  battle: BattleData,
  unit: BattleUnitData,
  buff: BattleBuffData,
  play: BuffPlayData[],
): void {
  const { BUFF_TYPE_COUNT, REMOVE_TYPE_TIME } = BattleBuffConfig;
  if (buff.time > 0) BuffActionScript.doScript(buff.timefunc, controller, battle, unit, buff, play);
  // Buffs of `BUFF_TYPE_COUNT` last for a number of uses instead of seconds. Each use lowers `time`.
  const lastsForSeconds = buff.type !== BUFF_TYPE_COUNT;
  if (lastsForSeconds) buff.time -= 1;
  if (buff.time <= 0) deleteBuff(controller, battle, unit, buff, play, REMOVE_TYPE_TIME, unit);
}
