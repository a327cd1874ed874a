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

  static judgeScript(
    battle: BattleData,
    unit: BattleUnitData,
    trigger: BattleUnitData[] | undefined,
    skill: BattleSkillData,
    ext?: TriggerExt,
  ): boolean {
    if (skill.count === 0 || skill.cd > 0) return false;
    const isNormal = skill.when === When.WHEN_NORMAL;
    if (isNormal && unit.atkTimeCountdown > 0) return false;
    const target = battle.getAtkTarget(unit.uni_c);
    if (skill.object === When.TARGET_ATKTARGET) {
      if (!target) return false;
      if (
        isNormal &&
        !(unit.type === UNIT_TYPE_SOLDIER && unit.inplace) &&
        !SkillJudgeScript.get('atkDis')!(undefined, battle, unit, trigger, target, skill, ext)
      ) {
        return false;
      }
    }
    const judges = skill.judageArr;
    for (let i = 0; i < judges.length; i++) {
      const judge = SkillJudgeScript.get(judges[i]);
      if (!judge || !judge(skill.judgeParamArr[i], battle, unit, trigger, target, skill, ext)) return false;
    }
    return true;
  }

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
    const isNormal = skill.when === When.WHEN_NORMAL;
    if (isNormal) {
      controller.skillTrigger(unit, When.WHEN_ONNATK, [], targets);
      if (unit.armyMain) {
        for (const buff of [...(unit.getBuffByKey(BattleBuffConfig.BUFF_DOCTOR) ?? [])]) {
          const play: BuffPlayData[] = [];
          BuffActionScript.doctor(controller, battle, unit, buff, play);
          controller.playBuff(play);
        }
      }
    } else if (skill.when === When.WHEN_TIME && skill.isPower) controller.skillTrigger(unit, When.WHEN_ONSKATK);
    else controller.skillTrigger(unit, When.WHEN_ONATK);

    skill.mainhurt = 0;
    if (skill.when !== When.WHEN_ONSTART && skill.skActionData && skill.skActionData.atkCfgArr.length > 0) {
      const beat = Math.min(unit.atkframe * BattleConfig.UNIT_PLAY_FRAME_TIME, unit.atkInterval - 100);
      unit.atknomove = beat + (skill.isPower ? POWER_SKILL_MS : 0);
      if (unit.agent) unit.agent.maxSpeed = 0;
    }
    if (isNormal) unit.atkTimeCountdown = unit.atkInterval;
    else if (skill.isPower) unit.atkTimeCountdown = unit.atkInterval + POWER_SKILL_MS;
    skill.timeCount = 0;
    if (skill.cdTime > 0) skill.cd = skill.cdTime;

    if (skill.isPower) unit.ptchange(-unit.mp);
    else if (unit.type === UNIT_TYPE_HERO && skill.main) controller.mpchange(BattleConfig.MoralePerAtk, unit);
  }

  /** Schedules the hits of one skill of a cast. */
  static doSkillPreEff(cast: SkillProcData, selected: BattleUnitData[], skill: BattleSkillData): void {
    const { battleData: battle, unit } = cast;
    const isMount = unit.type === UNIT_TYPE_MOUNT;
    const mountDelay = isMount ? chargeTime(battle, unit, selected) : 0;
    const hasPreAction = !BattleTemplate.isNull(skill.preAction);
    const mode = Number(skill.preParamArr[0]);

    let multiplier = 1;
    let targets = selected;
    if (hasPreAction && mode === 2)
      multiplier = PreActionScript.doScript(skill.preAction, skill.preParamArr, battle, unit) ?? 1;
    if (skill.action === When.ACTION_ADDMARK) {
      multiplier = selected.length;
      targets = [unit];
    }
    const waits = !skill.main && (skill.action === When.ACTION_COPYDMG || skill.action === When.ACTION_CHANGEHP_DMG);
    const timing = skill.skActionData;
    for (const target of targets) {
      const hit = SkillPlayData.create(unit, target, skill);
      hit.skillAdd =
        hasPreAction && mode === 1
          ? (PreActionScript.doScript(skill.preAction, skill.preParamArr, battle, unit, target) ?? 1)
          : multiplier;
      if (isMount) hit.delayTime = BattleConfig.HORSE_HURT_TIME + mountDelay;
      else if (skill.hasProjectile && timing?.bulletCfgArr) {
        hit.isbullet = true;
        hit.delayTime = timing.bulletDelay;
        hit.bulletspd = timing.bulletSpeed;
      } else hit.delayTime = timing?.hitDelay ?? 0;

      const bonus = skill.addSkill;
      if (bonus && target.isHadBuffByKey(String(bonus.objParamArr[0]))) {
        hit.skillAdd += Number(bonus.actParamArr[1]) / SKILL_PERCENT_D;
        hit.bonus = bonus;
      }
      if (waits) (cast.subActionArr ??= []).push(hit);
      else cast.actionArr.push(hit);
    }
  }

  static doMinorSkill(
    controller: BattleProcessControler,
    battle: BattleData,
    unit: BattleUnitData,
    trigger: BattleUnitData[] | undefined,
    skill: BattleSkillData,
    cast: SkillProcData,
  ): void {
    if (skill.isPower || BattleSkillLogic.judgeScript(battle, unit, trigger, skill)) {
      const targets = BattleSkillLogic.skillTargetSelect(cast, battle, skill, unit, battle.getAtkTarget(unit.uni_c));
      if (targets && targets.length > 0) BattleSkillLogic.doSkillPreEff(cast, targets, skill);
    }
    if (skill.nextSkill) BattleSkillLogic.doMinorSkill(controller, battle, unit, trigger, skill.nextSkill, cast);
  }

  static doSkillAfter(_battle: BattleData, unit: BattleUnitData, skill: BattleSkillData): void {
    if (skill.count !== -1) skill.count -= 1;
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
    for (let at = 0; at < targets.length; at++) {
      for (let i = 0; i < skill.obJudgeArr.length; i++) {
        const judge = SkillJudgeScript.get(skill.obJudgeArr[i]);
        if (!judge || judge(skill.obJudgeParamArr[i], battle, unit)) continue;
        targets.splice(at, 1);
        at -= 1;
        if (targets.length === 0) return targets;
      }
    }
    return targets;
  }

  /** Applies one hit: its action, the buffs of both units, and the changes of hit points and morale. */
  static doSkillEff(controller: BattleProcessControler, cast: SkillProcData, hit: SkillPlayData): void {
    const organizer = hit.organizer.mainData;
    const target = hit.target.mainData;
    const reachesDead =
      hit.action === When.ACTION_REBIRTH ||
      hit.action === When.ACTION_CALLTEAMDEAD ||
      hit.action === When.ACTION_CALLHERO;
    if ((!target.alive && !reachesDead) || !cast.unit.armyMain) return;
    const battle = cast.battleData;
    SkillActionScript.doScript(hit.action, controller, cast, hit);

    const prop = hit.prop;
    let hp = prop?.hp ?? 0;
    let mp = prop?.mp ?? 0;
    if (hp < 0) {
      hp = BattleBuffLogic.buffDealWhenAtk(controller, battle, cast, hit, hp);
      if (hit.skill.main) mp += BattleConfig.MoralePerHit;
    }
    hp = BattleBuffLogic.buffDealWhenHpChange(controller, battle, organizer, target, hit.hitBuffPlayArr, hit, hp);
    if (hp !== 0) {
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
    cast.hpchange_before_hitbuff += hit.hurt1;
  }

  /** Activates skills of heroes that need certain soldiers, and skills of soldiers that need a certain hero. */
  static preActiveSkill(battle: BattleData): void {
    for (const unit of battle.mainUnits) {
      for (const skill of unit.skillList) {
        if (skill.active || skill.isactive === '') continue;
        const [who, id] = String(skill.isactive).split(':');
        const partner =
          who === 'myhero' && unit.type === UNIT_TYPE_SOLDIER
            ? unit.bingHero
            : who === 'myarmy' && unit.type === UNIT_TYPE_HERO
              ? unit.bindArmy
              : undefined;
        if (partner && String(partner.defId) === id) skill.active = true;
      }
    }
  }
}

/** Time in ms until a charging mount passes its nearest target. */
function chargeTime(battle: BattleData, mount: BattleUnitData, targets: readonly BattleUnitData[]): number {
  const [dx, dy] = battle.mountOffset;
  const slope = dx === 0 ? undefined : dy / dx;
  let shortest = 1000;
  for (const target of targets) {
    const [x, y] = BattleFormula.getCrossPoint(mount.x, mount.y, slope, target.x, target.y);
    shortest = Math.min(shortest, Math.ceil((BattleFormula.calcDistance(mount.x, mount.y, x, y) / mount.spd) * 1000));
  }
  return shortest;
}
