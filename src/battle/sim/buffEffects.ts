import { BattleBuffConfig } from './BattleBuffConfig';
import type { BattleBuffData } from './BattleBuffData';
import { BattleBuffParams } from './BattleBuffParams';
import type { BattleData } from './BattleData';
import { BattleFormula } from './BattleFormula';
import type { BattleProcessControler } from './BattleProcessControler';
import type { BattleSkillData } from './BattleSkillData';
import { BattleSkillConfig } from './BattleSkillConfig';
import type { BattleUnitData } from './BattleUnitData';
import { BuffActionScript } from './BuffActionScript';
import type { BuffPlayData } from './BuffPlayData';
import { number } from './buffScripts';
import type { SkillPlayData } from './SkillPlayData';
import type { SkillProcData } from './SkillProcData';
import { buffsOf, copyOfBuffs } from './buffLists';
import { deleteBuffByKey } from './buffRemoval';

// What buffs change of a hit or a heal, in the order of its course. `buffSkillAdd` strengthens the skill when it is cast.
// `buffDealAtk` and `buffDealPowerAtk` change the values from which the damage of an attack is computed. When the hit
// lands, `buffDealWhenAtk` applies the attacker's buffs, and `buffDealWhenHpChange` the target's.

const { propchange } = BattleFormula;

/** Defence values of a target for one hit. `buffDealAtk` changes them without changing the unit. */
interface DefenceValues {
  def: number;
  dedmg: number;
  debdmg: number;
}

/** Returns what the caster's `str_skill` buffs add to the damage of this skill: a rate per 10000 and a flat value. */
export function buffSkillAdd(unit: BattleUnitData, skill: BattleSkillData): [rate: number, value: number] {
  let rate = 0;
  let value = 0;
  for (const buff of buffsOf(unit, BattleBuffConfig.BUFF_STR_SKILL)) {
    if (!skill.isNamed(number(buff.params[0]))) continue;
    rate += number(buff.params[1]);
    value += number(buff.params[2]);
  }
  return [rate, value];
}

/**
 * Changes the target's defence for one hit. An `onbuffprop` buff names other buffs, such as `fire`, and changes the
 * defence once for each of them that the target has.
 */
export function buffDealAtk(
  _controller: BattleProcessControler,
  _battle: BattleData,
  target: BattleUnitData,
  values: DefenceValues,
): void {
  for (const buff of buffsOf(target, BattleBuffConfig.BUFF_ONBUFFPROP)) {
    // The parameters are, for example, "fire_ice", "def", and the relative and the absolute change.
    const [otherKeys, valueName, rate, add] = buff.params;
    const name = String(valueName) as keyof DefenceValues;
    if (!(name in values)) continue;
    for (const otherKey of String(otherKeys).split('_')) {
      if (target.isHadBuffByKey(otherKey)) values[name] = propchange(values[name], number(rate), number(add));
    }
  }
}

/** Returns what the unit's buffs add to the damage of its power skill: a rate per 10000 and a flat value. */
export function buffDealPowerAtk(
  _controller: BattleProcessControler,
  _battle: BattleData,
  unit: BattleUnitData,
): [number, number] {
  let rate = 0;
  let value = 0;
  for (const buff of buffsOf(unit, BattleBuffConfig.BUFF_STRPOWERDMG)) {
    rate += number(buff.params[0]);
    value += number(buff.params[1]);
  }
  return [rate, value];
}

/** Returns the damage of a hit after the effects of the attacker's buffs. Damage is negative. */
export function buffDealWhenAtk(
  controller: BattleProcessControler,
  battle: BattleData,
  cast: SkillProcData,
  hit: SkillPlayData,
  change: number,
): number {
  const unit = hit.organizer.mainData;
  if (unit.buffTotalList.size === 0) return change;
  // The scripts compute their effect from `context.hurt`, which is the original damage at first.
  const context = new BattleBuffParams(controller, unit, change, hit.target.mainData, hit, cast, battle);
  let added = 0;
  for (const key of BattleBuffConfig.AtkAddBuffArr)
    for (const buff of buffsOf(unit, key)) added += BuffActionScript.doScriptAtk(buff, context);
  let damage = change + added;
  // Each of these buffs starts from the result of the previous one.
  for (const key of BattleBuffConfig.AtkBuffArr) {
    for (const buff of buffsOf(unit, key)) {
      context.hurt = damage;
      damage += BuffActionScript.doScriptAtk(buff, context);
    }
  }
  return damage;
}

/**
 * Returns the hit point change of a hit after the effects of the target's buffs. Damage is negative: it can be
 * reduced, passed on to other units, absorbed by shields, or prevented altogether.
 */
export function buffDealWhenHpChange(
  controller: BattleProcessControler,
  battle: BattleData,
  attacker: BattleUnitData | undefined,
  target: BattleUnitData,
  play: BuffPlayData[],
  hit: SkillPlayData,
  change: number,
): number {
  if (change > 0) return healAfterBuffs(controller, battle, attacker, target, change);
  const isDamage = change < 0;
  if (!isDamage) return change;
  // The original damage, for buffs that need it later.
  hit.hurt1 = change;
  if (target.buffTotalList.size === 0) {
    if (attacker) runAttackerBuffs(controller, battle, attacker, play, hit, change);
    return change;
  }
  // A hit wakes the target.
  if (target.isHadBuffByKey(BattleBuffConfig.BUFF_SLEEP)) {
    const { BUFF_SLEEP, REMOVE_TYPE_EXE } = BattleBuffConfig;
    play.push(...deleteBuffByKey(controller, battle, target, BUFF_SLEEP, REMOVE_TYPE_EXE, attacker));
  }
  const effectOf = (key: string, buff: BattleBuffData, damage: number) =>
    BuffActionScript.doScriptHpChange(key, controller, battle, target, buff, play, damage, attacker, hit);

  // The effects of these buffs are all computed from the original damage.
  let damageLeft = change;
  for (const key of BattleBuffConfig.HurtAddBuffArr)
    for (const buff of copyOfBuffs(target, key)) damageLeft += effectOf(key, buff, change);

  // The others, and after them the shields, each start from what the previous buffs have left of the damage.
  const reduceDamage = (keys: readonly string[]) => {
    for (const key of keys) {
      if (!(damageLeft < 0)) break;
      for (const buff of copyOfBuffs(target, key)) damageLeft += effectOf(key, buff, damageLeft);
    }
  };
  reduceDamage(BattleBuffConfig.HurtBuffArr);
  if (damageLeft > 0) damageLeft = 0;
  reduceDamage(BattleBuffConfig.ShieldDealBuffArr);
  if (attacker) runAttackerBuffs(controller, battle, attacker, play, hit, damageLeft);

  // Immunity comes last: a hit on an immune target still uses up its shields and counts for the attacker's buffs.
  const { BUFF_NO_DMG } = BattleBuffConfig;
  const immunity = buffsOf(target, BUFF_NO_DMG)[0];
  if (!immunity) return damageLeft;
  BuffActionScript.doScriptHpChange(BUFF_NO_DMG, controller, battle, target, immunity, play, damageLeft, attacker);
  return 0;
}

/**
 * Runs the attacker's buffs that depend on the damage that he deals: `addatk_dmg` raises his attack by it,
 * `changehp_atk` heals him after some of his normal attacks.
 */
function runAttackerBuffs(
  controller: BattleProcessControler,
  battle: BattleData,
  attacker: BattleUnitData,
  play: BuffPlayData[],
  hit: SkillPlayData,
  damage: number,
): void {
  if (attacker.mainData.buffTotalList.size === 0) return;
  const { BUFF_ADDATK_DMG, BUFF_CHANGEHP_ATK } = BattleBuffConfig;
  const attackBuff = buffsOf(attacker, BUFF_ADDATK_DMG)[0];
  if (attackBuff)
    BuffActionScript.doScriptHpChange(
      BUFF_ADDATK_DMG,
      controller,
      battle,
      attacker,
      attackBuff,
      play,
      damage,
      attacker,
    );
  const healBuff = buffsOf(attacker, BUFF_CHANGEHP_ATK)[0];
  const isNormalAttack = hit.skill.when === BattleSkillConfig.WHEN_NORMAL;
  if (healBuff && isNormalAttack) {
    BuffActionScript.doScriptHpChange(
      BUFF_CHANGEHP_ATK,
      controller,
      battle,
      attacker,
      healBuff,
      play,
      damage,
      attacker,
    );
  }
}

/** Returns a heal after the effects of the target's and the healer's buffs. At least 1 hit point remains of it. */
function healAfterBuffs(
  controller: BattleProcessControler,
  battle: BattleData,
  healer: BattleUnitData | undefined,
  target: BattleUnitData,
  change: number,
): number {
  // Every buff computes its effect from the original heal.
  let added = 0;
  if (target.buffTotalList.size > 0) {
    for (const key of BattleBuffConfig.AddHpBuffArr) {
      for (const buff of copyOfBuffs(target, key)) {
        added += BuffActionScript.doScriptHpChange(key, controller, battle, target, buff, undefined, change, healer);
      }
    }
  }
  // `mainData`: a follower has the buffs of its main unit.
  if (healer && healer.mainData.buffTotalList.size > 0) {
    const { BUFF_MYRECOVERCHANGE: key } = BattleBuffConfig;
    for (const buff of copyOfBuffs(healer, key)) {
      added += BuffActionScript.doScriptHpChange(key, controller, battle, target, buff, undefined, change, healer);
    }
  }
  return Math.max(1, change + added);
}
