import { BattleBuffConfig } from './BattleBuffConfig';
import { BattleBuffLogic } from './BattleBuffLogic';
import { BattleConfig } from './BattleConfig';
import type { BattleData } from './BattleData';
import { BattleFormula } from './BattleFormula';
import type { BattleProcessControler } from './BattleProcessControler';
import type { BattleSkillData } from './BattleSkillData';
import { BattleSkillConfig } from './BattleSkillConfig';
import { BattleTemplate } from './BattleTemplate';
import type { BattleUnitData } from './BattleUnitData';
import { BuffActionScript } from './BuffActionScript';
import type { BuffPlayData } from './BuffPlayData';
import { SkillJudgeScript } from './openRules/judges';
import { PreActionScript } from './PreActionScript';
import { SkillActionScript } from './SkillActionScript';
import { SkillPlayData } from './SkillPlayData';
import type { SkillProcData } from './SkillProcData';
import { SkillTargetScript } from './SkillTargetScript';
import type { TriggerExt } from './types';

const { UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER, UNIT_TYPE_MOUNT, SKILL_PERCENT_D } = BattleConfig;
const When = BattleSkillConfig;
const UNLIMITED_CASTS = -1;
/** Condition of skills that are cast again and again after a certain time. */
const PERIODICALLY = 'everysec';
/** Actions that revive a dead target or summon a unit at its place. */
const ACTIONS_ON_DEAD_UNITS: readonly string[] = [When.ACTION_REBIRTH, When.ACTION_CALLTEAMDEAD, When.ACTION_CALLHERO];
/** When `preAction` computes the multiplier of a skill's hits: the first parameter of `preParam`. */
enum MultiplierOf {
  EACH_TARGET = 1,
  THE_CAST,
}
/** Time in ms for which a power skill (a skill that needs full morale) keeps its caster busy. */
const POWER_SKILL_MS =
  BattleConfig.POWER_SKILL_BEGIN + BattleConfig.POWER_SKILL_WAIT_END + BattleConfig.POWER_SKILL_END;

/** Decides whether a skill can be cast, and runs a cast from its start to its last hit. */
export class BattleSkillLogic {
  static useSkillJudge(
    battle: BattleData,
    unit: BattleUnitData,
    trigger: BattleUnitData[] | undefined,
    skill: BattleSkillData,
    ext?: TriggerExt,
  ): boolean {
    return skill.active && unit.canAtk(skill) && BattleSkillLogic.judgeScript(battle, unit, trigger, skill, ext);
  }

  /**
   * Whether the skill is ready and all its conditions hold, such as full morale or a chance of 30 percent. `trigger`
   * are the units that have caused the event to which the skill reacts, `ext` are further data of this event.
   */
  static judgeScript(
    battle: BattleData,
    unit: BattleUnitData,
    trigger: BattleUnitData[] | undefined,
    skill: BattleSkillData,
    ext?: TriggerExt,
  ): boolean {
    const wasUsedUp = skill.count === 0;
    if (wasUsedUp || skill.cd > 0) return false;
    const isNormalAttack = skill.when === When.WHEN_NORMAL;
    if (isNormalAttack && unit.atkTimeCountdown > 0) return false;
    const target = battle.getAtkTarget(unit.uni_c);
    const needsTarget = skill.object === When.TARGET_ATKTARGET;
    if (needsTarget && !target) return false;
    if (needsTarget && isNormalAttack && !isInRange(battle, unit, target)) return false;
    const judges = skill.judageArr;
    for (let i = 0; i < judges.length; i++) {
      const judge = SkillJudgeScript.get(judges[i]);
      if (!judge || !judge(skill.judgeParamArr[i], battle, unit, trigger, target, skill, ext)) return false;
    }
    return true;
  }

  /**
   * Casts a skill: chooses its targets, lets the caster begin its attack (`doSkillPre`), schedules the hits of the
   * skill (`doSkillPreEff`) and counts the cast (`doSkillAfter`). Then schedules the hits of its minor skills, and
   * triggers the skills that react to the cast.
   */
  static doMainSkill(
    controller: BattleProcessControler,
    battle: BattleData,
    unit: BattleUnitData,
    trigger: BattleUnitData[] | undefined,
    skill: BattleSkillData,
    cast: SkillProcData,
  ): void {
    const targets = BattleSkillLogic.skillTargetSelect(cast, battle, skill, unit, battle.getAtkTarget(unit.uni_c));
    BattleSkillLogic.doSkillPre(controller, battle, cast, unit, skill, targets);
    if (targets && targets.length > 0) BattleSkillLogic.doSkillPreEff(cast, targets, skill);
    // Minor skills can hit the same targets.
    cast.targetList = targets;
    BattleSkillLogic.doSkillAfter(battle, unit, skill);
    // Attacks of followers (soldiers that are only shown) have no consequences.
    if (!unit.armyMain) return;

    if (skill.nextSkill) BattleSkillLogic.doMinorSkill(controller, battle, unit, trigger, skill.nextSkill, cast);
    if (skill.isPower) triggerPowerEvents(controller, unit);
    BattleBuffLogic.buffDealWhenDoSkill(controller, battle, unit, skill);
    const isPeriodic = skill.hasJudge(PERIODICALLY);
    if (isPeriodic) triggerPeriodicEvent(controller, unit);
  }

  /** Called when a cast begins, for its effects on the caster. */
  static doSkillPre(
    controller: BattleProcessControler,
    battle: BattleData,
    _cast: SkillProcData,
    unit: BattleUnitData,
    skill: BattleSkillData,
    targets: BattleUnitData[] | undefined,
  ): void {
    triggerCastEvents(controller, unit, skill, targets);
    const isNormalAttack = skill.when === When.WHEN_NORMAL;
    const isFollower = !unit.armyMain;
    if (isNormalAttack && !isFollower) runDoctorBuffs(controller, battle, unit);
    // `doSkillEff` adds up the hit point changes of this cast here.
    skill.mainhurt = 0;
    standStillDuringAttack(unit, skill);
    restartWaitingTimes(unit, skill);
    // A power skill uses up all morale. Other skills of heroes give some.
    if (skill.isPower) unit.ptchange(-unit.mp);
    else if (unit.type === UNIT_TYPE_HERO && skill.main) controller.mpchange(BattleConfig.MoralePerAtk, unit);
  }

  /**
   * Schedules the hits of one skill of a cast: one for each target, with its delay and its multiplier. Their action
   * runs only when they land.
   */
  static doSkillPreEff(cast: SkillProcData, selected: BattleUnitData[], skill: BattleSkillData): void {
    const { battleData: battle, unit } = cast;
    const chargeMs = unit.type === UNIT_TYPE_MOUNT ? chargeTime(battle, unit, selected) : 0;
    const multiplierOf = multiplierKind(skill);
    const castMultiplier = multiplierOf === MultiplierOf.THE_CAST ? computeMultiplier(cast, skill) : 1;
    // The caster itself gets the marks that a skill adds: one for each selected target.
    const addsMarks = skill.action === When.ACTION_ADDMARK;
    const targets = addsMarks ? [unit] : selected;
    const hits = dependsOnOtherHits(skill) ? (cast.subActionArr ??= []) : cast.actionArr;
    for (const target of targets) {
      const hit = SkillPlayData.create(unit, target, skill);
      if (multiplierOf === MultiplierOf.EACH_TARGET) hit.skillAdd = computeMultiplier(cast, skill, target);
      else hit.skillAdd = addsMarks ? selected.length : castMultiplier;
      setDelay(hit, chargeMs);
      if (skill.addSkill) addBonus(hit, skill.addSkill);
      hits.push(hit);
    }
  }

  /**
   * Schedules the hits of a minor skill, which belongs to the cast of its main skill, and of the minor skill after it.
   */
  static doMinorSkill(
    controller: BattleProcessControler,
    battle: BattleData,
    unit: BattleUnitData,
    trigger: BattleUnitData[] | undefined,
    skill: BattleSkillData,
    cast: SkillProcData,
  ): void {
    // The condition of a power skill is full morale, but the main skill has already used it up.
    const takesPart = skill.isPower || BattleSkillLogic.judgeScript(battle, unit, trigger, skill);
    if (takesPart) {
      const targets = BattleSkillLogic.skillTargetSelect(cast, battle, skill, unit, battle.getAtkTarget(unit.uni_c));
      if (targets && targets.length > 0) BattleSkillLogic.doSkillPreEff(cast, targets, skill);
    }
    if (skill.nextSkill) BattleSkillLogic.doMinorSkill(controller, battle, unit, trigger, skill.nextSkill, cast);
  }

  static doSkillAfter(_battle: BattleData, unit: BattleUnitData, skill: BattleSkillData): void {
    if (skill.count !== UNLIMITED_CASTS) skill.count -= 1;
    unit.atkNum += 1;
  }

  /** Selects the targets of a skill. Some skills remove them again if a condition (`obJudgeArr`) is false. */
  static skillTargetSelect(
    cast: SkillProcData,
    battle: BattleData,
    skill: BattleSkillData,
    unit: BattleUnitData,
    target: BattleUnitData | undefined,
  ): BattleUnitData[] | undefined {
    const targets = SkillTargetScript.selectTarget(cast, battle, skill, unit, target);
    if (targets && skill.obJudgeArr.length > 0) removeByConditions(targets, battle, unit, skill);
    return targets;
  }

  /**
   * Applies one hit. The skill's action computes the damage or the heal (`hit.prop`), the buffs of both units change
   * it, and then the target's hit points and morale change.
   */
  static doSkillEff(controller: BattleProcessControler, cast: SkillProcData, hit: SkillPlayData): void {
    const isOnlyShown = !cast.unit.armyMain;
    const target = hit.target.mainData;
    if (isOnlyShown || (!target.alive && !ACTIONS_ON_DEAD_UNITS.includes(hit.action))) return;
    SkillActionScript.doScript(hit.action, controller, cast, hit);
    const moraleChange = moraleChangeOf(hit);
    const hpChange = hpChangeAfterBuffs(controller, cast, hit);
    changeHitPoints(controller, cast, hit, hpChange);
    changeMorale(controller, hit, moraleChange);
    addToSums(cast, hit, hpChange);
  }

  /** Activates skills of heroes that need certain soldiers, and skills of soldiers that need a certain hero. */
  static preActiveSkill(battle: BattleData): void {
    for (const unit of battle.mainUnits) {
      for (const skill of unit.skillList) {
        if (skill.active || skill.isactive === '') continue;
        // For example "myarmy:103": the hero needs soldiers with this template id.
        const [neededPartner, neededId] = String(skill.isactive).split(':');
        const needsHero = neededPartner === 'myhero' && unit.type === UNIT_TYPE_SOLDIER;
        const needsSoldiers = neededPartner === 'myarmy' && unit.type === UNIT_TYPE_HERO;
        let partner: BattleUnitData | undefined;
        if (needsHero) partner = unit.bingHero;
        else if (needsSoldiers) partner = unit.bindArmy;
        if (partner && String(partner.defId) === neededId) skill.active = true;
      }
    }
  }
}

/** Whether the target of a normal attack is within range. Soldiers that have stopped here do not check it again. */
function isInRange(battle: BattleData, unit: BattleUnitData, target: BattleUnitData | undefined): boolean {
  const isKnownToBeInRange = unit.type === UNIT_TYPE_SOLDIER && unit.inplace;
  return isKnownToBeInRange || SkillJudgeScript.get('atkDis')!(undefined, battle, unit, undefined, target);
}

/** Triggers the skills that react to a power skill (a skill that needs full morale). */
function triggerPowerEvents(controller: BattleProcessControler, unit: BattleUnitData): void {
  controller.skillTrigger(unit, When.WHEN_ONPOWER);
  controller.skillTriggerUnits(unit.side.aliveUnits, When.WHEN_AFTERTEAMPOWER, unit, unit);
  if (unit.type === UNIT_TYPE_HERO) controller.skillTriggerMore(!unit.isAtt, When.WHEN_ENEMYONPOWER, undefined, unit);
}

/** Triggers the skills of the enemies that react to a periodic skill. */
function triggerPeriodicEvent(controller: BattleProcessControler, unit: BattleUnitData): void {
  controller.skillTriggerMore(!unit.isAtt, When.WHEN_ENEMYONEVERYSEC, undefined, unit);
}

/**
 * Triggers those of the caster's skills that react to its own normal attacks, power skills or other casts. The event of
 * a normal attack also contains its targets.
 */
function triggerCastEvents(
  controller: BattleProcessControler,
  unit: BattleUnitData,
  skill: BattleSkillData,
  targets: BattleUnitData[] | undefined,
): void {
  const isNormalAttack = skill.when === When.WHEN_NORMAL;
  if (isNormalAttack) {
    const noTrigger: BattleUnitData[] = [];
    controller.skillTrigger(unit, When.WHEN_ONNATK, noTrigger, targets);
    return;
  }
  const isPowerSkill = skill.when === When.WHEN_TIME && skill.isPower;
  const event = isPowerSkill ? When.WHEN_ONSKATK : When.WHEN_ONATK;
  controller.skillTrigger(unit, event);
}

/** Each normal attack of a unit with a `doctor` buff heals its allies. */
function runDoctorBuffs(controller: BattleProcessControler, battle: BattleData, unit: BattleUnitData): void {
  for (const buff of [...(unit.getBuffByKey(BattleBuffConfig.BUFF_DOCTOR) ?? [])]) {
    const play: BuffPlayData[] = [];
    BuffActionScript.doctor(controller, battle, unit, buff, play);
    controller.playBuff(play);
  }
}

/** The caster stands still until its attack movement is over. */
function standStillDuringAttack(unit: BattleUnitData, skill: BattleSkillData): void {
  const hasAttackMovement = skill.skActionData && skill.skActionData.atkCfgArr.length > 0;
  if (!hasAttackMovement || skill.when === When.WHEN_ONSTART) return;
  // The movement ends at least 100 ms before the next attack.
  const movementMs = Math.min(unit.atkframe * BattleConfig.UNIT_PLAY_FRAME_TIME, unit.atkInterval - 100);
  unit.atknomove = movementMs + (skill.isPower ? POWER_SKILL_MS : 0);
  if (unit.agent) unit.agent.maxSpeed = 0;
}

/** Restarts the time until the unit's next normal attack, and the time until the next cast of this skill. */
function restartWaitingTimes(unit: BattleUnitData, skill: BattleSkillData): void {
  if (skill.when === When.WHEN_NORMAL) unit.atkTimeCountdown = unit.atkInterval;
  else if (skill.isPower) unit.atkTimeCountdown = unit.atkInterval + POWER_SKILL_MS;
  // `timeCount` is the time since the last cast, `cd` the time until the next one is possible.
  skill.timeCount = 0;
  if (skill.cdTime > 0) skill.cd = skill.cdTime;
}

/** Whether a skill computes a multiplier for the whole cast or for each target. Most skills have none. */
function multiplierKind({ preAction, preParamArr }: BattleSkillData): MultiplierOf | undefined {
  return BattleTemplate.isNull(preAction) ? undefined : Number(preParamArr[0]);
}

/** Computes the multiplier for the hits of a skill, such as 1.25 for five living heroes. */
function computeMultiplier(
  { battleData: battle, unit }: SkillProcData,
  { preAction, preParamArr }: BattleSkillData,
  target?: BattleUnitData,
): number {
  return PreActionScript.doScript(preAction, preParamArr, battle, unit, target) ?? 1;
}

/** Whether a minor skill deals a share of the damage of the cast's other hits. Its own hits then come last. */
function dependsOnOtherHits({ main, action }: BattleSkillData): boolean {
  return !main && (action === When.ACTION_COPYDMG || action === When.ACTION_CHANGEHP_DMG);
}

/** Sets when a hit lands, or when its projectile is fired. The hits of a mount land when it has reached a target. */
function setDelay(hit: SkillPlayData, chargeMs: number): void {
  const { organizer, skill } = hit;
  const timing = skill.skActionData;
  if (organizer.type === UNIT_TYPE_MOUNT) hit.delayTime = BattleConfig.HORSE_HURT_TIME + chargeMs;
  else if (skill.hasProjectile && timing?.bulletCfgArr) {
    hit.isbullet = true;
    hit.delayTime = timing.bulletDelay;
    hit.bulletspd = timing.bulletSpeed;
  } else hit.delayTime = timing?.hitDelay ?? 0;
}

/** A bonus skill strengthens hits on targets that have a certain buff. */
function addBonus(hit: SkillPlayData, bonus: BattleSkillData): void {
  const [neededBuff] = bonus.objParamArr;
  if (!hit.target.isHadBuffByKey(String(neededBuff))) return;
  const [, addedRate] = bonus.actParamArr;
  hit.skillAdd += Number(addedRate) / SKILL_PERCENT_D;
  hit.bonus = bonus;
}

/** Checks the skill's conditions for the caster once for each target. Each false condition removes one target. */
function removeByConditions(
  targets: BattleUnitData[],
  battle: BattleData,
  unit: BattleUnitData,
  skill: BattleSkillData,
): void {
  for (let at = 0; at < targets.length; at++) {
    for (let condition = 0; condition < skill.obJudgeArr.length; condition++) {
      if (isConditionTrue(skill, condition, battle, unit)) continue;
      // Removes the target, and steps back to the one before. A second false condition removes that one too, or the last
      // one if there is none before. Do not correct this: battle results depend on it.
      targets.splice(at, 1);
      at -= 1;
      if (targets.length === 0) return;
    }
  }
}

/** Some conditions are a matter of chance, so each check can have another result. */
function isConditionTrue(skill: BattleSkillData, index: number, battle: BattleData, unit: BattleUnitData): boolean {
  const judge = SkillJudgeScript.get(skill.obJudgeArr[index]);
  return !judge || judge(skill.obJudgeParamArr[index], battle, unit);
}

/** The change of morale that a hit causes: what its action wants, and some for damage by a main skill. */
function moraleChangeOf({ prop, skill }: SkillPlayData): number {
  const isDamage = (prop?.hp ?? 0) < 0;
  const moraleForDamage = isDamage && skill.main ? BattleConfig.MoralePerHit : 0;
  return (prop?.mp ?? 0) + moraleForDamage;
}

/** The change of hit points that a hit causes: what its action wants, after the effects of both units' buffs. */
function hpChangeAfterBuffs(controller: BattleProcessControler, cast: SkillProcData, hit: SkillPlayData): number {
  const { battleData: battle, fallbuffeof: connectSkillFactor } = cast;
  const attacker = hit.organizer.mainData;
  const target = hit.target.mainData;
  let change = hit.prop?.hp ?? 0;
  if (change < 0) change = BattleBuffLogic.buffDealWhenAtk(controller, battle, cast, hit, change);
  change = BattleBuffLogic.buffDealWhenHpChange(controller, battle, attacker, target, hit.hitBuffPlayArr, hit, change);
  return change * connectSkillFactor;
}

/** Changes the target's hit points. The hit keeps the change that was applied, which is shown later. */
function changeHitPoints(
  controller: BattleProcessControler,
  { battleData: battle, skill }: SkillProcData,
  { prop: shownChanges, organizer: attacker, target, action }: SkillPlayData,
  change: number,
): void {
  if (change === 0) {
    const isUsedUpByBuffs = !!shownChanges?.hp;
    if (isUsedUpByBuffs) shownChanges.hp = 0;
    return;
  }
  const applied = controller.hpchange(battle, target.mainData, attacker.mainData, skill, change, action);
  if (shownChanges) shownChanges.hp = applied;
}

/** Changes the target's morale. The hit keeps the change that was applied. */
function changeMorale(controller: BattleProcessControler, { prop, target }: SkillPlayData, change: number): void {
  if (change === 0) return;
  const applied = controller.mpchange(change, target.mainData);
  if (prop) prop.mp = applied;
}

/** Adds a hit to the sums of its cast. The last hits of a cast deal a share of them, and connect skills show them. */
function addToSums(cast: SkillProcData, { skill, hurt1: changeBeforeBuffs }: SkillPlayData, hpChange: number): void {
  if (skill.main) skill.mainhurt += hpChange;
  cast.hpchange += hpChange;
  cast.hpchange_before_hitbuff += changeBeforeBuffs;
}

/** Time in ms until a charging mount passes its nearest target, at most a second. */
function chargeTime(battle: BattleData, mount: BattleUnitData, targets: readonly BattleUnitData[]): number {
  const { mountOffset: chargeDirection } = battle;
  const [right, down] = chargeDirection;
  // A vertical path has no slope.
  const slope = right === 0 ? undefined : down / right;
  let shortestMs = 1000;
  for (const target of targets) {
    // The mount passes a target at the point of its path that is nearest to the target.
    const [passX, passY] = BattleFormula.getCrossPoint(mount.x, mount.y, slope, target.x, target.y);
    const distance = BattleFormula.calcDistance(mount.x, mount.y, passX, passY);
    const chargeMs = Math.ceil((distance / mount.spd) * 1000);
    shortestMs = Math.min(shortestMs, chargeMs);
  }
  return shortestMs;
}
