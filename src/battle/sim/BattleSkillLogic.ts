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

  /** Whether the skill is ready and all its conditions hold, such as full morale or a chance of 30 percent. */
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
    if (skill.object === When.TARGET_ATKTARGET) {
      if (!target) return false;
      // Soldiers that have stopped to attack do not check their distance from the target again.
      const isKnownToBeInRange = unit.type === UNIT_TYPE_SOLDIER && unit.inplace;
      if (isNormalAttack && !isKnownToBeInRange) {
        const isInRange = SkillJudgeScript.get('atkDis')!(undefined, battle, unit, trigger, target, skill, ext);
        if (!isInRange) return false;
      }
    }
    const judges = skill.judageArr;
    for (let i = 0; i < judges.length; i++) {
      const judge = SkillJudgeScript.get(judges[i]);
      if (!judge || !judge(skill.judgeParamArr[i], battle, unit, trigger, target, skill, ext)) return false;
    }
    return true;
  }

  /**
   * Casts a skill: chooses its targets, schedules its hits and those of its minor skills, and triggers the skills of
   * other units that react to the cast.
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
    cast.targetList = targets;
    BattleSkillLogic.doSkillAfter(battle, unit, skill);
    // Attacks of followers (soldiers that are only shown) have no consequences.
    if (!unit.armyMain) return;

    if (skill.nextSkill) BattleSkillLogic.doMinorSkill(controller, battle, unit, trigger, skill.nextSkill, cast);
    if (skill.isPower) {
      controller.skillTrigger(unit, When.WHEN_ONPOWER);
      controller.skillTriggerUnits(unit.side.aliveUnits, When.WHEN_AFTERTEAMPOWER, unit, unit);
      if (unit.type === UNIT_TYPE_HERO)
        controller.skillTriggerMore(!unit.isAtt, When.WHEN_ENEMYONPOWER, undefined, unit);
    }
    BattleBuffLogic.buffDealWhenDoSkill(controller, battle, unit, skill);
    if (skill.hasJudge('everysec'))
      controller.skillTriggerMore(!unit.isAtt, When.WHEN_ENEMYONEVERYSEC, undefined, unit);
  }

  /**
   * Called when a cast begins. Triggers events for the caster, stops his movement, restarts the waiting times of his
   * attack and of the skill, and changes his morale.
   */
  static doSkillPre(
    controller: BattleProcessControler,
    battle: BattleData,
    _cast: SkillProcData,
    unit: BattleUnitData,
    skill: BattleSkillData,
    targets: BattleUnitData[] | undefined,
  ): void {
    const isNormalAttack = skill.when === When.WHEN_NORMAL;
    if (isNormalAttack) {
      controller.skillTrigger(unit, When.WHEN_ONNATK, [], targets);
      // With a `doctor` buff, each normal attack of the unit heals its allies.
      if (unit.armyMain) {
        for (const buff of [...(unit.getBuffByKey(BattleBuffConfig.BUFF_DOCTOR) ?? [])]) {
          const play: BuffPlayData[] = [];
          BuffActionScript.doctor(controller, battle, unit, buff, play);
          controller.playBuff(play);
        }
      }
    } else if (skill.when === When.WHEN_TIME && skill.isPower) controller.skillTrigger(unit, When.WHEN_ONSKATK);
    else controller.skillTrigger(unit, When.WHEN_ONATK);

    // `doSkillEff` adds up the hit point changes of this cast here.
    skill.mainhurt = 0;
    // The caster stands still until its attack movement is over.
    const hasAttackMovement = skill.skActionData && skill.skActionData.atkCfgArr.length > 0;
    if (skill.when !== When.WHEN_ONSTART && hasAttackMovement) {
      const movementTime = Math.min(unit.atkframe * BattleConfig.UNIT_PLAY_FRAME_TIME, unit.atkInterval - 100);
      unit.atknomove = movementTime + (skill.isPower ? POWER_SKILL_MS : 0);
      if (unit.agent) unit.agent.maxSpeed = 0;
    }
    if (isNormalAttack) unit.atkTimeCountdown = unit.atkInterval;
    else if (skill.isPower) unit.atkTimeCountdown = unit.atkInterval + POWER_SKILL_MS;
    // `timeCount` is the time since the last cast, `cd` the time until the next one is possible.
    skill.timeCount = 0;
    if (skill.cdTime > 0) skill.cd = skill.cdTime;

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
    const isMount = unit.type === UNIT_TYPE_MOUNT;
    const mountDelay = isMount ? chargeTime(battle, unit, selected) : 0;
    const hasPreAction = !BattleTemplate.isNull(skill.preAction);
    const multiplierOf = Number(skill.preParamArr[0]);
    const hasOneMultiplier = hasPreAction && multiplierOf === MultiplierOf.THE_CAST;
    const hasMultiplierPerTarget = hasPreAction && multiplierOf === MultiplierOf.EACH_TARGET;

    let multiplier = 1;
    let targets = selected;
    if (hasOneMultiplier) multiplier = PreActionScript.doScript(skill.preAction, skill.preParamArr, battle, unit) ?? 1;
    // The caster itself gets marks, for each target.
    if (skill.action === When.ACTION_ADDMARK) {
      multiplier = selected.length;
      targets = [unit];
    }
    // These actions of minor skills deal a share of the damage of the other hits, so they come last.
    const isLast = !skill.main && (skill.action === When.ACTION_COPYDMG || skill.action === When.ACTION_CHANGEHP_DMG);
    const timing = skill.skActionData;
    for (const target of targets) {
      const hit = SkillPlayData.create(unit, target, skill);
      hit.skillAdd = hasMultiplierPerTarget
        ? (PreActionScript.doScript(skill.preAction, skill.preParamArr, battle, unit, target) ?? 1)
        : multiplier;
      if (isMount) hit.delayTime = BattleConfig.HORSE_HURT_TIME + mountDelay;
      else if (skill.hasProjectile && timing?.bulletCfgArr) {
        hit.isbullet = true;
        hit.delayTime = timing.bulletDelay;
        hit.bulletspd = timing.bulletSpeed;
      } else hit.delayTime = timing?.hitDelay ?? 0;

      // A bonus skill strengthens hits on targets that have the buff in its `objParamArr`. The second parameter of its
      // action is what it adds to the multiplier, per 10000.
      const bonus = skill.addSkill;
      if (bonus && target.isHadBuffByKey(String(bonus.objParamArr[0]))) {
        hit.skillAdd += Number(bonus.actParamArr[1]) / SKILL_PERCENT_D;
        hit.bonus = bonus;
      }
      if (isLast) (cast.subActionArr ??= []).push(hit);
      else cast.actionArr.push(hit);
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
    // The main skill has already emptied the morale that the condition of a power skill would ask for.
    if (skill.isPower || BattleSkillLogic.judgeScript(battle, unit, trigger, skill)) {
      const targets = BattleSkillLogic.skillTargetSelect(cast, battle, skill, unit, battle.getAtkTarget(unit.uni_c));
      if (targets && targets.length > 0) BattleSkillLogic.doSkillPreEff(cast, targets, skill);
    }
    if (skill.nextSkill) BattleSkillLogic.doMinorSkill(controller, battle, unit, trigger, skill.nextSkill, cast);
  }

  static doSkillAfter(_battle: BattleData, unit: BattleUnitData, skill: BattleSkillData): void {
    if (skill.count !== UNLIMITED_CASTS) skill.count -= 1;
    unit.atkNum += 1;
  }

  /**
   * Selects targets and filters them by the conditions in `obJudgeArr`. These conditions check the caster, not the
   * targets: a condition that is false removes all targets.
   */
  static skillTargetSelect(
    cast: SkillProcData,
    battle: BattleData,
    skill: BattleSkillData,
    unit: BattleUnitData,
    target: BattleUnitData | undefined,
  ): BattleUnitData[] | undefined {
    const targets = SkillTargetScript.selectTarget(cast, battle, skill, unit, target);
    if (!targets || targets.length === 0 || skill.obJudgeArr.length === 0) return targets;
    // A condition such as `byrate` uses up a random number, so it is checked again for each target.
    for (let at = 0; at < targets.length; at++) {
      for (let i = 0; i < skill.obJudgeArr.length; i++) {
        const judge = SkillJudgeScript.get(skill.obJudgeArr[i]);
        if (!judge || judge(skill.obJudgeParamArr[i], battle, unit)) continue;
        targets.splice(at, 1);
        // The next target has moved to this place. All conditions are checked for it, too.
        at -= 1;
        if (targets.length === 0) return targets;
      }
    }
    return targets;
  }

  /**
   * Applies one hit. The skill's action computes the damage or the heal (`hit.prop`), the buffs of both units change
   * it, and then the target's hit points and morale change.
   */
  static doSkillEff(controller: BattleProcessControler, cast: SkillProcData, hit: SkillPlayData): void {
    const organizer = hit.organizer.mainData;
    const target = hit.target.mainData;
    const canHaveDeadTarget =
      hit.action === When.ACTION_REBIRTH ||
      hit.action === When.ACTION_CALLTEAMDEAD ||
      hit.action === When.ACTION_CALLHERO;
    const isOnlyShown = !cast.unit.armyMain;
    if ((!target.alive && !canHaveDeadTarget) || isOnlyShown) return;
    const battle = cast.battleData;
    SkillActionScript.doScript(hit.action, controller, cast, hit);

    const prop = hit.prop;
    let hp = prop?.hp ?? 0;
    let mp = prop?.mp ?? 0;
    if (hp < 0) {
      hp = BattleBuffLogic.buffDealWhenAtk(controller, battle, cast, hit, hp);
      // The target gets morale for each hit, but not for those of minor skills.
      if (hit.skill.main) mp += BattleConfig.MoralePerHit;
    }
    hp = BattleBuffLogic.buffDealWhenHpChange(controller, battle, organizer, target, hit.hitBuffPlayArr, hit, hp);
    if (hp !== 0) {
      // Above 1 for connect skills (reactions to a buff on an enemy) of heroes with the highest quality, otherwise 1.
      hp *= cast.fallbuffeof;
      const applied = controller.hpchange(battle, target, organizer, cast.skill, hp, hit.action);
      if (prop) prop.hp = applied;
    } else if (prop?.hp) prop.hp = 0;
    if (mp !== 0) {
      const applied = controller.mpchange(mp, target);
      if (prop) prop.mp = applied;
    }
    if (hit.skill.main) hit.skill.mainhurt += hp;
    cast.hpchange += hp;
    // `hurt1` is the damage before the target's buffs have reduced it.
    cast.hpchange_before_hitbuff += hit.hurt1;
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

/** Time in ms until a charging mount passes its nearest target, at most a second. */
function chargeTime(battle: BattleData, mount: BattleUnitData, targets: readonly BattleUnitData[]): number {
  const [chargeX, chargeY] = battle.mountOffset;
  const slope = chargeX === 0 ? undefined : chargeY / chargeX;
  let shortest = 1000;
  for (const target of targets) {
    const [passX, passY] = BattleFormula.getCrossPoint(mount.x, mount.y, slope, target.x, target.y);
    shortest = Math.min(
      shortest,
      Math.ceil((BattleFormula.calcDistance(mount.x, mount.y, passX, passY) / mount.spd) * 1000),
    );
  }
  return shortest;
}
