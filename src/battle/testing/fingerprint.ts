/*
 * Condenses the state of a battle into a few numbers, so that two runs can be compared without
 * storing all their data. `mix` feeds one number at a time into a running hash, so the order of
 * the values counts.
 */
import type { BattleData } from '../sim/BattleData';

const bits = new Float64Array(1);
const words = new Uint32Array(bits.buffer);

function mix(hash: number, value: number): number {
  // Adding 0 turns -0 into 0, whose bits differ, so that equal numbers hash alike. Both halves of
  // the 64-bit value then enter the hash.
  bits[0] = value + 0;
  hash = Math.imul(hash ^ words[0], 0x01000193);
  hash = Math.imul(hash ^ words[1], 0x01000193);
  return (hash ^ (hash >>> 15)) >>> 0;
}

/** Returns hashes of a battle's state: one for its time and random numbers, and one for each main unit. */
export function fingerprint(battle: BattleData): number[] {
  const prints = [mix(mix(mix(0x811c9dc5, battle.loopcount), battle.randkey), battle.state)];
  for (const unit of battle.mainUnits) {
    let hash = 0x811c9dc5;
    const target = battle.getAtkTarget(unit.uni_c);
    for (const value of [
      unit.hp,
      unit.maxhp,
      unit.mp,
      unit.x,
      unit.y,
      unit.agent?.x ?? 0,
      unit.agent?.y ?? 0,
      unit.atk,
      unit.def,
      unit.shieldhp,
      unit.atkTimeCountdown,
      unit.atknomove,
      unit.timeSkillPre,
      unit.reviveState,
      unit.totaldmg,
      unit.totalAddHpNum,
      target ? battle.mainUnits.indexOf(target) : -1,
    ])
      hash = mix(hash, value);
    for (const buffs of unit.buffTotalList.values())
      for (const buff of buffs) hash = mix(mix(hash, buff.time), buff.value1);
    prints.push(hash);
  }
  return prints;
}
