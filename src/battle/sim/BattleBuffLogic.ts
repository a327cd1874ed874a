import { BattleBuffConfig } from './BattleBuffConfig';
import { BattleBuffData } from './BattleBuffData';
import { BattleBuffParams } from './BattleBuffParams';
import { BattleConfig } from './BattleConfig';
import type { BattleData } from './BattleData';
import { BattleFormula } from './BattleFormula';
import { BattleLog } from './BattleLog';
import type { BattleProcessControler } from './BattleProcessControler';
import type { BattleSkillData } from './BattleSkillData';
import { BattleSkillConfig } from './BattleSkillConfig';
import { BattleTemplate } from './BattleTemplate';
import type { BattleUnitData } from './BattleUnitData';
import { BuffActionScript } from './BuffActionScript';
import { BuffPlayData } from './BuffPlayData';
import { number, whole } from './buffScripts';
import {
  hprate_nocrit,
  norecover_tag,
  offsetbuff,
  power_share,
  powerchange,
  recovercount_deal,
  suckinghp,
} from './openRules/scripts';
import { shield_overhp_deal } from './shieldScripts';
import type { SkillPlayData } from './SkillPlayData';
import type { SkillProcData } from './SkillProcData';
import { ReviveState } from './states';
import type { TableRow, TriggerExt } from './types';

const { propchange } = BattleFormula;
/** Value of `isremove` in the buff table: skills that remove buffs do not remove this one. */
const SAFE_FROM_SKILLS = 2;
/** Value used instead of a number of buffs to remove: removes all of them. */
const REMOVE_ALL = 99;
/** Value used instead of the keys that a `nobuf` buff refuses: refuses every new buff. */
const ALL_KEYS = '-1';
const NO_BUFFS: readonly BattleBuffData[] = [];
const NOTHING_PLAYED: BuffPlayData[] = [];
let lastPlay: BuffPlayData[] = [];

/** An empty array for the changes of a tick. Most ticks change nothing, so their array is used again to save memory. */
function emptyPlay(): BuffPlayData[] {
  if (lastPlay.length > 0) lastPlay = [];
  return lastPlay;
}

const buffsOf = (unit: BattleUnitData, key: string): readonly BattleBuffData[] => unit.getBuffByKey(key) ?? NO_BUFFS;

/** Copies the unit's buffs of this key: scripts may add or remove buffs while a loop runs over the copy. */
function copyOfBuffs(unit: BattleUnitData, key: string): readonly BattleBuffData[] {
  const buffs = buffsOf(unit, key);
  return buffs.length > 0 ? [...buffs] : NO_BUFFS;
}

/** Defence values of a target for one hit. `buffDealAtk` changes them without changing the unit. */
interface DefenceValues {
  def: number;
  dedmg: number;
  debdmg: number;
}

/**
 * The rules of buffs: adding, stacking, ticking and removing them, and their effects on hits, heals, morale, deaths,
 * casts and summons. The skills that react to an event run at once and may change the buff lists before the rule
 * continues.
 */
export class BattleBuffLogic {
  // Adding buffs

  /**
   * Adds a buff to the target. `args` are the buff's key, its time and its parameters. Returns the changes to show
   * (also added to `playList`), or undefined if the target does not get the buff.
   */
  static addBuff(
    controller: BattleProcessControler,
    battle: BattleData,
    skill: BattleSkillData | undefined,
    organizer: BattleUnitData,
    target: BattleUnitData,
    valueRate: number,
    args: readonly (string | number)[],
    ext?: TriggerExt,
    playList?: BuffPlayData[],
  ): BuffPlayData[] | undefined {
    const templateKey = String(args[0]).split('-')[0];
    const template = BattleTemplate.getBuffTempData(templateKey);
    if (!template || !BattleBuffLogic.addBuffJudge(organizer, target, templateKey, template)) return undefined;
    if (isLevelTooHigh(organizer, target, templateKey, args)) return undefined;

    const buff = new BattleBuffData();
    buff.initData(String(args[0]), template, args, ext);
    target.buffCount += 1;
    buff.index = target.buffCount;
    buff.organizer = organizer;
    buff.skill = skill;
    buff.valueAddRate = valueRate;
    strengthenNewBuff(buff, target);

    const transfer = buffsOf(target, BattleBuffConfig.BUFF_TRANSBUFF)[0];
    const holder = transfer && transbuff(transfer, buff) ? transfer.organizer : target;
    controller.skillTrigger(holder, BattleSkillConfig.WHEN_ONBUFF, undefined, { key: templateKey });

    const play = playList ?? [];
    makeRoomFor(controller, battle, holder, buff, play);
    const stackSize = holder.addBuff(buff)?.length ?? 0;
    if (BattleLog.OPEN)
      BattleLog.log(BattleLog.LOG_INFO, BattleLog.TYPE_BUFF_LOGIC, [
        'add',
        buff.name,
        buff.key,
        holder.name,
        buff.time,
      ]);
    if (turnIntoNextBuff(controller, battle, holder, buff, stackSize, play)) return play;
    if (castMarkSkill(controller, battle, holder, buff, stackSize, play)) return play;

    play.push(BuffPlayData.create(holder.index, BattleBuffConfig.BUFF_PLAY_ADD, buff));
    BuffActionScript.doScript(buff.addfunc, controller, battle, holder, buff, play);
    controller.skillTriggerMore(!holder.isAtt, BattleSkillConfig.WHEN_ENEMYINBUFF, undefined, holder, buff);
    controller.skillTriggerMore(holder.isAtt, BattleSkillConfig.WHEN_TEAMINBUFF, holder, holder, buff);
    if (!BattleTemplate.isNull(buff.onbuffobject)) controller.addFallBuff(holder, buff);
    return play;
  }

  /**
   * Whether the target can get a buff with this key. Bosses get no buffs from their enemies. A frozen unit (`ice`) gets
   * no buffs at all. Other buffs of the target keep certain kinds of buffs away.
   */
  static addBuffJudge(
    organizer: BattleUnitData,
    target: BattleUnitData,
    key: string,
    template: TableRow<'Buff'>,
  ): boolean {
    const isDeadForGood = !target.alive && target.reviveState === ReviveState.NONE;
    if (isDeadForGood) return false;
    const isEnemy = organizer.isAtt !== target.isAtt;
    if (isEnemy && target.profession === BattleConfig.PRO_BOSS) return false;
    if (target.isHadBuffByKey(BattleBuffConfig.BUFF_ICE)) return false;
    if (refusesKey(target, key)) return false;
    const isControlBuff = BattleBuffConfig.CONTROL_BUFF.includes(key);
    if (isControlBuff && resistsControl(target)) return false;
    const isShield = template.handletime === 'shield';
    if (isShield && target.isHadBuffByKey(BattleBuffConfig.BUFF_BAN_SHIELD)) return false;
    // Called last, because each of these buffs can prevent only a number of buffs, and counts them.
    return buffsOf(target, BattleBuffConfig.BUFF_OFFSETBUFF).every((buff) => offsetbuff(target, buff, key));
  }

  // Removing buffs

  /**
   * Removes a buff, ends its effect, and casts the skills that react to lost buffs. `cause` is one of the
   * `REMOVE_TYPE_…` constants. `remover` is the unit whose skill or hit has removed the buff.
   */
  static deleteBuff(
    controller: BattleProcessControler,
    battle: BattleData,
    holder: BattleUnitData,
    buff: BattleBuffData,
    play: BuffPlayData[],
    cause: number,
    remover?: BattleUnitData,
  ): void {
    const { REMOVE_TYPE_TIME, REMOVE_TYPE_ACTION, BUFF_CHANGEHPCOUNT } = BattleBuffConfig;
    const isProtected = cause === REMOVE_TYPE_ACTION && Number(buff.isremove) === SAFE_FROM_SKILLS;
    if (isProtected) return;
    holder.delBuff(buff);
    if (BattleLog.OPEN)
      BattleLog.log(BattleLog.LOG_INFO, BattleLog.TYPE_BUFF_LOGIC, ['remove', buff.name, buff.key, holder.name, cause]);
    const hasRunOut = cause === REMOVE_TYPE_TIME;
    // `changehpcount` heals its holder at its end, but only if its time has run out.
    const isHealLost = buff.key === BUFF_CHANGEHPCOUNT && !hasRunOut;
    if (!isHealLost) BuffActionScript.doScript(buff.delfunc, controller, battle, holder, buff, play);
    play.push(BuffPlayData.create(holder.index, BattleBuffConfig.BUFF_PLAY_DEL, buff));
    letUnitsReact(controller, battle, holder, buff, cause, remover);
  }

  /** Removes all buffs with this key from a unit. Returns the changes to show. */
  static deleteBuffByKey(
    controller: BattleProcessControler,
    battle: BattleData,
    holder: BattleUnitData,
    key: string,
    cause: number,
    remover?: BattleUnitData,
  ): BuffPlayData[] {
    const play: BuffPlayData[] = [];
    for (const buff of copyOfBuffs(holder, key))
      BattleBuffLogic.deleteBuff(controller, battle, holder, buff, play, cause, remover);
    return play;
  }

  /**
   * A skill removes up to `count` buffs from a unit, or all of them for `REMOVE_ALL`. `effect` is `BUFF_EFFECT_GOOD`,
   * `BUFF_EFFECT_BAD` or `BUFF_EFFECT_ALL`. `keys` contains the keys of the buffs, or is "all". Returns the changes to
   * show.
   */
  static actionRemoveBuff(
    controller: BattleProcessControler,
    battle: BattleData,
    holder: BattleUnitData,
    effect: number,
    keys: string | string[],
    count: number,
    remover: BattleUnitData,
    cause: number,
  ): BuffPlayData[] {
    const play: BuffPlayData[] = [];
    // All buffs are chosen before the first one is removed: a removal can cast skills that change the lists.
    for (const buff of chooseBuffs(holder, effect, keys, count))
      BattleBuffLogic.deleteBuff(controller, battle, holder, buff, play, cause, remover);
    return play;
  }

  /**
   * Runs the scripts of a unit's buffs, such as the damage of a burning unit, and removes the buffs whose time is over.
   * Called once a second of battle time. Returns the changes to show.
   */
  static refreshBuff(controller: BattleProcessControler, battle: BattleData, unit: BattleUnitData): BuffPlayData[] {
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

  // Effects of buffs on hits and heals

  /** Returns what the unit's `str_skill` buffs add to the damage of this skill: a rate per 10000 and a flat value. */
  static buffSkillAdd(unit: BattleUnitData, skill: BattleSkillData): [rate: number, value: number] {
    let rate = 0;
    let value = 0;
    for (const buff of buffsOf(unit, BattleBuffConfig.BUFF_STR_SKILL)) {
      if (!skill.isNamed(number(buff.params[0]))) continue;
      rate += number(buff.params[1]);
      value += number(buff.params[2]);
    }
    return [rate, value];
  }

  static mustDodgeJudge(unit: BattleUnitData): boolean {
    return useUpOne(unit, BattleBuffConfig.BUFF_MUSTDODGE);
  }

  /** Whether a buff makes every hit of this skill critical. */
  static mustCritJudge(unit: BattleUnitData, skill: BattleSkillData): boolean {
    if (skill.when === BattleSkillConfig.WHEN_FALLBUFF) return unit.isHadBuffByKey(BattleBuffConfig.BUFF_MUSTCRITLX);
    return skill.when === BattleSkillConfig.WHEN_NORMAL && unit.isHadBuffByKey(BattleBuffConfig.BUFF_MUSTCRITNORMAL);
  }

  static mustNoCritJudge(unit: BattleUnitData, _skill: BattleSkillData): boolean {
    return (
      unit.isHadBuffByKey(BattleBuffConfig.BUFF_NOCRIT) ||
      buffsOf(unit, BattleBuffConfig.BUFF_HPRATE_NOCRIT).some((buff) => hprate_nocrit(buff, unit))
    );
  }

  /**
   * Changes the target's defence for one hit. An `onbuffprop` buff names other buffs, such as `fire`, and changes the
   * defence once for each of them that the target has.
   */
  static buffDealAtk(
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
  static buffDealPowerAtk(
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
  static buffDealWhenAtk(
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
  static buffDealWhenHpChange(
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
    hit.hurt1 = change;
    if (target.buffTotalList.size === 0) {
      if (attacker) runAttackerBuffs(controller, battle, attacker, play, hit, change);
      return change;
    }
    // A hit wakes the target.
    if (target.isHadBuffByKey(BattleBuffConfig.BUFF_SLEEP)) {
      const { BUFF_SLEEP, REMOVE_TYPE_EXE } = BattleBuffConfig;
      play.push(...BattleBuffLogic.deleteBuffByKey(controller, battle, target, BUFF_SLEEP, REMOVE_TYPE_EXE, attacker));
    }
    const run = (key: string, buff: BattleBuffData, hurt: number) =>
      BuffActionScript.doScriptHpChange(key, controller, battle, target, buff, play, hurt, attacker, hit);

    // First the buffs that all compute their effect from the original damage, then those that each start from the rest
    // that the previous buffs have left, and last the shields.
    let hurt = change;
    for (const key of BattleBuffConfig.HurtAddBuffArr)
      for (const buff of copyOfBuffs(target, key)) hurt += run(key, buff, change);
    for (const key of BattleBuffConfig.HurtBuffArr) {
      if (!(hurt < 0)) break;
      for (const buff of copyOfBuffs(target, key)) hurt += run(key, buff, hurt);
    }
    if (hurt > 0) hurt = 0;
    for (const key of BattleBuffConfig.ShieldDealBuffArr) {
      if (!(hurt < 0)) break;
      for (const buff of copyOfBuffs(target, key)) hurt += run(key, buff, hurt);
    }
    if (attacker) runAttackerBuffs(controller, battle, attacker, play, hit, hurt);
    const immune = buffsOf(target, BattleBuffConfig.BUFF_NO_DMG)[0];
    if (immune) {
      BuffActionScript.doScriptHpChange(
        BattleBuffConfig.BUFF_NO_DMG,
        controller,
        battle,
        target,
        immune,
        play,
        hurt,
        attacker,
      );
      return 0;
    }
    return hurt;
  }

  /**
   * Called after a unit's hit points have changed. Some of its buffs count the healing that it has received, others
   * heal the unit that has damaged it (`organizer`).
   */
  static buffDealWhenRealHpChange(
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
  static buffDealWhenOverHp(
    _controller: BattleProcessControler,
    battle: BattleData,
    unit: BattleUnitData,
    overflow: number,
  ): void {
    const shields = buffsOf(unit, BattleBuffConfig.BUFF_SHIELD_OVERHP);
    if (shields.length === 1) shield_overhp_deal(battle, unit, shields[0], overflow);
  }

  // Effects of buffs on deaths, morale, casts and summons

  /** Called when a unit has died: a `delayrebirth` buff revives it after some time. */
  static buffDealWhenDie(controller: BattleProcessControler, battle: BattleData, unit: BattleUnitData): void {
    const rebirth = buffsOf(unit, BattleBuffConfig.BUFF_DELAYREBIRTH)[0];
    if (rebirth && BattleBuffLogic.canRevive(unit))
      BuffActionScript.doScript(BattleBuffConfig.BUFF_DELAYREBIRTH, controller, battle, unit, rebirth);
  }

  /**
   * Returns a change of morale after the effects of the unit's buffs. `powerchange` raises or lowers it. `power_share`
   * also gives a share of it to the other heroes of the side.
   */
  static buffDealWhenMpChange(
    _controller: BattleProcessControler,
    battle: BattleData,
    unit: BattleUnitData,
    change: number,
  ): number {
    if (unit.mainData.buffTotalList.size === 0) return change;
    let morale = change;
    for (const buff of buffsOf(unit, BattleBuffConfig.BUFF_POWERCHANGE))
      morale = powerchange(battle, unit, buff, morale);
    for (const buff of buffsOf(unit, BattleBuffConfig.BUFF_POWER_SHARE))
      morale = power_share(battle, unit, buff, morale);
    return morale;
  }

  /** Called when a unit has cast a skill. A `lijie` buff damages the unit at each skill that it casts periodically. */
  static buffDealWhenDoSkill(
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
  static buffDealWhenCallHero(
    controller: BattleProcessControler,
    battle: BattleData,
    summoner: BattleUnitData,
    summoned: BattleUnitData,
  ): void {
    for (const buff of copyOfBuffs(summoner, BattleBuffConfig.BUFF_STR_SUMMON)) {
      BuffActionScript.doScript(BattleBuffConfig.BUFF_STR_SUMMON, controller, battle, summoned, buff);
    }
  }

  // Queries: what a unit's buffs allow, and which buffs it has

  /** Whether no buff of the unit forbids this skill. */
  static useSkillJudge(unit: BattleUnitData, skill: BattleSkillData): boolean {
    if (skill.isPower && unit.buff_no_p_skill.length > 0) return false;
    const { when } = skill;
    if (when === BattleSkillConfig.WHEN_TIME || when === BattleSkillConfig.WHEN_NORMAL)
      return unit.buff_no_n_skill.length === 0;
    return when !== BattleSkillConfig.WHEN_FALLBUFF || unit.buff_no_fallbuff_skill.length === 0;
  }

  static moveJudge(unit: BattleUnitData): boolean {
    return unit.buff_no_move.length === 0;
  }

  static dirChangeJudge(unit: BattleUnitData): boolean {
    return !unit.isHadBuffByKeyArr([BattleBuffConfig.BUFF_YUN, BattleBuffConfig.BUFF_ICE, BattleBuffConfig.BUFF_SLEEP]);
  }

  static addMpJudge(unit: BattleUnitData): boolean {
    if (unit.buffTotalList.size === 0) return true;
    return !unit.isHadBuffByKey(BattleBuffConfig.BUFF_NOPOWER) && !unit.isHadBuffByKey(BattleBuffConfig.BUFF_ABSORB);
  }

  static nocontrolJudge(unit: BattleUnitData): boolean {
    return useUpOne(unit, BattleBuffConfig.BUFF_NO_CONTROL_NUM);
  }

  static canRevive(unit: BattleUnitData): boolean {
    return (
      !unit.isForbiddenReviveBuff() &&
      !buffsOf(unit, BattleBuffConfig.BUFF_NORECOVER_TAG).some((buff) => norecover_tag(unit, buff))
    );
  }

  static noReliveJudge(unit: BattleUnitData): boolean {
    return unit.isForbiddenReviveBuff();
  }

  static noDmgJudge(unit: BattleUnitData): boolean {
    return unit.isHadBuffByKey(BattleBuffConfig.BUFF_NO_DMG);
  }

  static isHadBuff(unit: BattleUnitData, harm: number): boolean {
    for (const buffs of unit.getBuffTotalList().values()) {
      if (buffs.some((buff) => harm === BattleBuffConfig.BUFF_EFFECT_ALL || buff.isHarm === harm)) return true;
    }
    return false;
  }

  static getBuffByGroup(unit: BattleUnitData, group: string | number): BattleBuffData | undefined {
    return unit.buffListByGid.get(String(group));
  }

  static getBuffTotalNum(battle: BattleData, key: string): number {
    return BattleBuffLogic.getBuffTotalNumBySide(battle.mainUnits, key);
  }

  static getBuffTotalNumBySide(units: readonly BattleUnitData[] | undefined, key: string): number {
    let count = 0;
    for (const unit of units ?? []) count += buffsOf(unit, key).length;
    return count;
  }
}

/**
 * Casts the skills that react to a lost buff: first those of the holder, then those of the unit that has taken the buff
 * from him, then those of his enemies. Last, some heroes leap at an enemy when the mirage that has protected them fades.
 */
function letUnitsReact(
  controller: BattleProcessControler,
  battle: BattleData,
  holder: BattleUnitData,
  buff: BattleBuffData,
  cause: number,
  remover: BattleUnitData | undefined,
): void {
  const { REMOVE_TYPE_ACTION, REMOVE_TYPE_SHILD_ATK, BUFF_SHIELD_FLASHMOVE } = BattleBuffConfig;
  controller.skillTrigger(holder, BattleSkillConfig.WHEN_SELFOUTBUFF, holder, buff);
  const isRemovedBySkill = cause === REMOVE_TYPE_ACTION;
  const isShieldBrokenByHit = cause === REMOVE_TYPE_SHILD_ATK;
  const isTakenByUnit = isRemovedBySkill || isShieldBrokenByHit;
  if (isTakenByUnit) controller.skillTrigger(remover, BattleSkillConfig.WHEN_ATKTARGETLOSTBUFF, holder, buff);
  letEnemiesReact(controller, battle, holder, buff, isRemovedBySkill);
  const isMirage = buff.key === BUFF_SHIELD_FLASHMOVE;
  if (isMirage) controller.skillTrigger(holder, BattleSkillConfig.WHEN_ONSHIELD_FLASHBACK, holder, buff);
}

/**
 * Casts the skills with which the holder's enemies react to a buff that he has lost. Some react only if a skill has
 * removed it (`WHEN_ENEMYISREMOVE`). Heroes also have skills that react to every loss (`WHEN_OUTBUFF`).
 */
function letEnemiesReact(
  controller: BattleProcessControler,
  battle: BattleData,
  holder: BattleUnitData,
  buff: BattleBuffData,
  isRemovedBySkill: boolean,
): void {
  const { WHEN_OUTBUFF, WHEN_ENEMYISREMOVE } = BattleSkillConfig;
  const enemies = battle.getBaseData(!holder.isAtt);
  // Most sides have no such skills: skips the loop over their units.
  if (!enemies.skillKinds.has(WHEN_OUTBUFF) && !enemies.skillKinds.has(WHEN_ENEMYISREMOVE)) return;
  for (const enemy of enemies.aliveUnits) {
    // A reaction of another unit may have killed this one.
    if (!enemy.alive) continue;
    if (isRemovedBySkill) controller.skillTrigger(enemy, WHEN_ENEMYISREMOVE, holder, buff);
    const isHero = enemy.type === BattleConfig.UNIT_TYPE_HERO;
    if (isHero) controller.skillTrigger(enemy, WHEN_OUTBUFF, holder, buff);
  }
}

/** The first `count` buffs of a unit with the right effect and key, or all of them for `REMOVE_ALL`. */
function chooseBuffs(
  holder: BattleUnitData,
  wantedEffect: number,
  keys: string | string[],
  count: number,
): BattleBuffData[] {
  const chosen: BattleBuffData[] = [];
  const choosesAll = count >= REMOVE_ALL;
  for (const [key, buffs] of holder.getBuffTotalList()) {
    const hasRightKey = keys === 'all' || keys.includes(key);
    if (!hasRightKey) continue;
    for (const buff of buffs) {
      const { isHarm: effect } = buff;
      const hasRightEffect = wantedEffect === BattleBuffConfig.BUFF_EFFECT_ALL || effect === wantedEffect;
      if (!hasRightEffect) continue;
      chosen.push(buff);
      if (!choosesAll && chosen.length >= count) return chosen;
    }
  }
  return chosen;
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
  if (buff.time <= 0) BattleBuffLogic.deleteBuff(controller, battle, unit, buff, play, REMOVE_TYPE_TIME, unit);
}

/**
 * Whether the target's level is too high for the buff. Only `nopower` and `norecover` have such a limit: their first
 * parameter is the greatest distance to the caster's level.
 */
function isLevelTooHigh(
  organizer: BattleUnitData,
  target: BattleUnitData,
  key: string,
  args: readonly (string | number)[],
): boolean {
  if (key !== BattleBuffConfig.BUFF_NOPOWER && key !== BattleBuffConfig.BUFF_NORECOVER) return false;
  return target.lv - organizer.lv > Number.parseInt(String(args[2]), 10);
}

/** Raises the parameters and the time of a new buff by buffs of its caster and its target. */
function strengthenNewBuff(buff: BattleBuffData, target: BattleUnitData): void {
  for (const strengthening of buffsOf(buff.organizer, BattleBuffConfig.BUFF_STR_BUFF)) strbuff(strengthening, buff);
  for (const strengthening of buffsOf(target, BattleBuffConfig.BUFF_STRBUFF_ONBUFF))
    strbuff_onbuff(strengthening, buff);
  buff.time += Math.floor(propchange(buff.time, buff.timeAddRate, buff.timeAdd));
}

/**
 * Removes the buff that a new buff replaces: the buff of the same group, or, if the holder already has `max` buffs with
 * this key, the oldest of them.
 */
function makeRoomFor(
  controller: BattleProcessControler,
  battle: BattleData,
  holder: BattleUnitData,
  buff: BattleBuffData,
  play: BuffPlayData[],
): void {
  const { BUFF_OVER, REMOVE_TYPE_COVER, REMOVE_TYPE_MAXLEVEL } = BattleBuffConfig;
  const { organizer } = buff;
  const isOnlyOneOfItsGroup = Number(buff.func) === BUFF_OVER;
  if (isOnlyOneOfItsGroup) {
    const replaced = BattleBuffLogic.getBuffByGroup(holder, buff.group);
    if (replaced) BattleBuffLogic.deleteBuff(controller, battle, holder, replaced, play, REMOVE_TYPE_COVER, organizer);
    return;
  }
  const stack = buffsOf(holder, buff.key);
  const isFull = buff.max > 0 && stack.length >= buff.max;
  if (isFull) BattleBuffLogic.deleteBuff(controller, battle, holder, stack[0], play, REMOVE_TYPE_MAXLEVEL, organizer);
}

/**
 * Replaces a number of equal buffs by a stronger one: a unit that has been chilled three times is frozen. The buff
 * table says how many buffs are needed (`count` in `turnfunc`) and what replaces them (`turnbuff`). Returns whether
 * there were enough.
 */
function turnIntoNextBuff(
  controller: BattleProcessControler,
  battle: BattleData,
  holder: BattleUnitData,
  buff: BattleBuffData,
  stackSize: number,
  play: BuffPlayData[],
): boolean {
  const hasEnough = buff.turnfuncMap && Number(buff.turnfuncMap.count) <= stackSize;
  if (!hasEnough) return false;
  const { organizer, skill, key } = buff;
  const { REMOVE_TYPE_TURN } = BattleBuffConfig;
  play.push(...BattleBuffLogic.deleteBuffByKey(controller, battle, holder, key, REMOVE_TYPE_TURN, organizer));
  const strongerBuff = buff.turnbuffArr?.[0];
  if (strongerBuff) {
    // The entry is, for example, "ice" and its time of two seconds. Some buffs have no time.
    const keyAndTime = [strongerBuff].flat();
    const valueRate = 1;
    BattleBuffLogic.addBuff(controller, battle, skill, organizer, holder, valueRate, keyAndTime, undefined, play);
  }
  return true;
}

/**
 * Some skills mark their target with `markadd` buffs. When a unit has collected enough marks, all of them are removed,
 * and the unit that has set the last mark casts another skill on it. Returns whether this has happened.
 */
function castMarkSkill(
  controller: BattleProcessControler,
  battle: BattleData,
  holder: BattleUnitData,
  buff: BattleBuffData,
  collectedMarks: number,
  play: BuffPlayData[],
): boolean {
  const { BUFF_MARKADD, REMOVE_TYPE_TURN } = BattleBuffConfig;
  const isMark = buff.tempkey === BUFF_MARKADD;
  if (!isMark) return false;
  const { organizer, key, params } = buff;
  const [neededMarks, skillId] = params;
  if (collectedMarks < number(neededMarks)) return false;
  play.push(...BattleBuffLogic.deleteBuffByKey(controller, battle, holder, key, REMOVE_TYPE_TURN, organizer));
  const skill = organizer.getSkillById(number(skillId));
  if (skill) controller.skillTriggerOne(organizer, skill, [holder]);
  return true;
}

/** Strengthens a new buff if its key is in the first parameter of `strengthening`, "key|key". */
function strbuff(strengthening: BattleBuffData, buff: BattleBuffData): void {
  const keys = String(strengthening.params[0]).split('|');
  if (keys.includes(buff.key)) raiseParameter(strengthening, buff);
}

/** Strengthens a new buff if its key is the first parameter of `strengthening`. */
function strbuff_onbuff(strengthening: BattleBuffData, buff: BattleBuffData): void {
  if (String(strengthening.params[0]) === buff.key) raiseParameter(strengthening, buff);
}

/** Raises one parameter of a new buff. `strengthening` has the number of this parameter, from 1, and how it changes. */
function raiseParameter(strengthening: BattleBuffData, buff: BattleBuffData): void {
  const [, numberOfParameter, rate, add] = strengthening.params;
  const index = whole(numberOfParameter) - 1;
  if (index in buff.params) buff.params[index] = propchange(number(buff.params[index]), number(rate), number(add));
}

/**
 * Whether a new buff moves from its target to the unit that protects the target with a `transbuff` buff. The parameters
 * of `transbuff` say which buffs it takes over: good or bad ones or both, and their key or "all". The unit that has
 * cast the new buff must still be alive.
 */
function transbuff(transfer: BattleBuffData, buff: BattleBuffData): boolean {
  const canMove = String(buff.iscopy) !== '0';
  if (!canMove) return false;
  const [harm, key] = transfer.params;
  const takesHarm = whole(harm) === BattleBuffConfig.BUFF_EFFECT_ALL || whole(harm) === buff.isHarm;
  const takesKey = key === 'all' || key === buff.key;
  return takesHarm && takesKey && buff.organizer.alive;
}

/** Whether a buff of the target keeps buffs with this key away: "key|key", or all of them. */
function refusesKey(target: BattleUnitData, key: string): boolean {
  for (const refusal of buffsOf(target, BattleBuffConfig.BUFF_NOBUF)) {
    const refusedKeys = String(refusal.params[0]);
    if (refusedKeys === ALL_KEYS || refusedKeys.split('|').includes(key)) return true;
  }
  return false;
}

/**
 * Whether the target cannot be stunned, silenced or the like. Some buffs resist only a number of times, of which this
 * uses up one.
 */
const resistsControl = (target: BattleUnitData): boolean =>
  target.isHadBuffByKey(BattleBuffConfig.BUFF_NO_CONTROL) || BattleBuffLogic.nocontrolJudge(target);

/** Adds healing to the unit's buff that counts it. Several buffs with the same key do not count. */
function countHealing(battle: BattleData, unit: BattleUnitData, key: string, healing: number): void {
  const buffs = buffsOf(unit, key);
  if (buffs.length === 1) recovercount_deal(battle, unit, buffs[0], healing);
}

/** Uses up one use of the unit's buffs with this key. Returns false if no use is left. */
function useUpOne(unit: BattleUnitData, key: string): boolean {
  for (const buff of buffsOf(unit, key)) {
    if (buff.time > 0) {
      buff.time -= 1;
      return true;
    }
  }
  return false;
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
  hurt: number,
): void {
  if (attacker.mainData.buffTotalList.size === 0) return;
  const { BUFF_ADDATK_DMG, BUFF_CHANGEHP_ATK } = BattleBuffConfig;
  const attackBuff = buffsOf(attacker, BUFF_ADDATK_DMG)[0];
  if (attackBuff)
    BuffActionScript.doScriptHpChange(BUFF_ADDATK_DMG, controller, battle, attacker, attackBuff, play, hurt, attacker);
  const healBuff = buffsOf(attacker, BUFF_CHANGEHP_ATK)[0];
  const isNormalAttack = hit.skill.when === BattleSkillConfig.WHEN_NORMAL;
  if (healBuff && isNormalAttack) {
    BuffActionScript.doScriptHpChange(BUFF_CHANGEHP_ATK, controller, battle, attacker, healBuff, play, hurt, attacker);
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
