import { BattleBuffConfig } from './BattleBuffConfig';
import type { BattleData } from './BattleData';
import type { BattleProcessControler } from './BattleProcessControler';
import type { BattleSkillData } from './BattleSkillData';
import type { BattleUnitData } from './BattleUnitData';
import { BuffActionScript } from './BuffActionScript';
import { power_share, powerchange, recovercount_deal, suckinghp } from './openRules/scripts';
import { buffsOf, copyOfBuffs } from './buffLists';
import { canRevive } from './buffQueries';
import { shield_overhp_deal } from './shieldScripts';

// What the buffs of a unit do when its hit points or morale have changed, when it dies, casts a skill or summons a
// unit.

/**
 * Called after a unit's hit points have changed. Some of its buffs count the healing that it has received, others
 * heal the unit that has damaged it (`organizer`).
 */
export function buffDealWhenRealHpChange(
  controller: BattleProcessControler,
  battle: BattleData,
  unit: BattleUnitData,
  organizer: BattleUnitData,
  change: number,
): void {
  if (unit.buffTotalList.size === 0) return;
  if (change > 0) {
    countHealing(battle, unit, BattleBuffConfig.BUFF_RECOVERCOUNT, change);
    countHealing(battle, unit, BattleBuffConfig.BUFF_CHANGEHPCOUNT, change);
  } else if (change < 0) {
    for (const buff of copyOfBuffs(unit, BattleBuffConfig.BUFF_SUCKINGHP))
      suckinghp(controller, battle, organizer, buff, change);
  }
}

/** Called after a heal of more than the missing hit points: `shield_overhp` turns the rest into a shield. */
export function buffDealWhenOverHp(
  _controller: BattleProcessControler,
  battle: BattleData,
  unit: BattleUnitData,
  overflow: number,
): void {
  const shields = buffsOf(unit, BattleBuffConfig.BUFF_SHIELD_OVERHP);
  if (shields.length === 1) shield_overhp_deal(battle, unit, shields[0], overflow);
}

/** Adds healing to the unit's buff that counts it. Several buffs with the same key do not count. */
function countHealing(battle: BattleData, unit: BattleUnitData, key: string, healing: number): void {
  const buffs = buffsOf(unit, key);
  if (buffs.length === 1) recovercount_deal(battle, unit, buffs[0], healing);
}

/** Called when a unit has died: a `delayrebirth` buff revives it after some time. */
export function buffDealWhenDie(controller: BattleProcessControler, battle: BattleData, unit: BattleUnitData): void {
  const rebirth = buffsOf(unit, BattleBuffConfig.BUFF_DELAYREBIRTH)[0];
  if (rebirth && canRevive(unit))
    BuffActionScript.doScript(BattleBuffConfig.BUFF_DELAYREBIRTH, controller, battle, unit, rebirth);
}

/**
 * Returns a change of morale after the effects of the unit's buffs. `powerchange` raises or lowers it. `power_share`
 * also gives a share of it to the other heroes of the side.
 */
export function buffDealWhenMpChange(
  _controller: BattleProcessControler,
  battle: BattleData,
  unit: BattleUnitData,
  change: number,
): number {
  if (unit.mainData.buffTotalList.size === 0) return change;
  let morale = change;
  for (const buff of buffsOf(unit, BattleBuffConfig.BUFF_POWERCHANGE)) morale = powerchange(battle, unit, buff, morale);
  for (const buff of buffsOf(unit, BattleBuffConfig.BUFF_POWER_SHARE)) morale = power_share(battle, unit, buff, morale);
  return morale;
}

/** Called when a unit has cast a skill. A `lijie` buff damages the unit at each skill that it casts periodically. */
export function buffDealWhenDoSkill(
  controller: BattleProcessControler,
  battle: BattleData,
  unit: BattleUnitData,
  skill: BattleSkillData,
): void {
  const isPeriodic = skill.judge.includes('everysec');
  if (!isPeriodic) return;
  for (const buff of copyOfBuffs(unit, BattleBuffConfig.BUFF_LIJIE))
    BuffActionScript.doScript(BattleBuffConfig.BUFF_LIJIE, controller, battle, unit, buff);
}

/** Strengthens a unit that has just been summoned by the `str_summon` buffs of its summoner. */
export function buffDealWhenCallHero(
  controller: BattleProcessControler,
  battle: BattleData,
  summoner: BattleUnitData,
  summoned: BattleUnitData,
): void {
  for (const buff of copyOfBuffs(summoner, BattleBuffConfig.BUFF_STR_SUMMON)) {
    BuffActionScript.doScript(BattleBuffConfig.BUFF_STR_SUMMON, controller, battle, summoned, buff);
  }
}
