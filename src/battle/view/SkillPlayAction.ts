import type { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import { report } from '../../engine/report';
import { BattleConfig } from '../sim/BattleConfig';
import { BattleFormula } from '../sim/BattleFormula';
import type { BattleSkActionData } from '../sim/BattleSkActionData';
import { BattleSkillConfig } from '../sim/BattleSkillConfig';
import type { BattleSkillData } from '../sim/BattleSkillData';
import { BattleTemplate } from '../sim/BattleTemplate';
import type { BattleUnitData } from '../sim/BattleUnitData';
import type { SkillProcData } from '../sim/SkillProcData';
import { AttackType, type BattleAniBase } from './BattleAniBase';
import { BattleEffectPlay } from './BattleEffectPlay';
import type { BattleEvents } from './BattleEvents';
import type { BattleStage } from './BattleStage';
import type { BattleUI } from './BattleUI';
import { BattleViewLogic } from './BattleViewLogic';
import { scaledMs } from './scaledMs';
import type { EffectCaster, SpecialEffPlay, SpecialParams } from './SpecialEffPlay';
import { effectClassOf, placesOf } from './screenEffects';

const SKILL_TYPE_WITHOUT_ATTACK = 4;
const PIXELS_AHEAD = 100;
/** Last argument of `timer.once`: the function is also called for the attacks and places that are already waiting. */
const KEEP_OTHER_TIMERS = false;

/**
 * Shows what a caster does when he casts a skill. A cast can have several attacks: `init` calls `atk` for each of them.
 * What the cast does to its targets is shown later, by `SkillPlayEffAction`.
 *
 * Each attack moves the caster and can have three effects: one at his weapon (`releff`), one that appears among the
 * targets (`fulleff`), and one that moves over the whole field (`confulleff`).
 */
export class SkillPlayAction {
  playCtrl: BattleEvents | null = null;
  stage!: BattleStage;
  ui: BattleUI | null = null;
  skill!: BattleSkillData;
  /** The skill's timing row: when its attacks begin, and where its full-screen effects appear. */
  skActionData: BattleSkActionData | null = null;
  /** The caster, and its figure. Weapons and kings have no figure on the field. */
  atkData!: BattleUnitData;
  atkUnit: BattleAniBase | null = null;
  /** The cast, with its hits (`actionArr`) and their targets. */
  skillProc: SkillProcData | null = null;
  /** Called when the moving effect has ended. Without such an effect, it is not called. */
  endHandler: Callback | null = null;
  /** The moving effect, such as a charge over the field. */
  _fullEff: SpecialEffPlay | null = null;

  /** Prepares this instance for a cast and shows it. */
  init(
    playCtrl: BattleEvents,
    stage: BattleStage,
    ui: BattleUI | null,
    skill: BattleSkillData,
    atkData: BattleUnitData,
    skillProc: SkillProcData,
    endHandler: Callback | null = null,
  ): this {
    this.playCtrl = playCtrl;
    this.stage = stage;
    this.ui = ui;
    this.skill = skill;
    this.skActionData = skill.skActionData ?? null;
    this.atkData = atkData;
    this.atkUnit = stage.getUnitByData(atkData);
    this.skillProc = skillProc;
    skillProc.actionArr ??= [];
    this.endHandler = endHandler;
    this.playBegin();
    return this;
  }

  playBegin(): void {
    this.doAtkAction();
  }

  /** Shows all attacks. The timing row has an entry for each, with the delay of the effect at the caster's weapon. */
  doAtkAction(): void {
    const { skActionData } = this;
    if (!skActionData || this.skill.type === SKILL_TYPE_WITHOUT_ATTACK) return;
    for (const entry of skActionData.atkCfgArr) {
      const weaponDelay = Array.isArray(entry) ? entry[0] : entry;
      this.atk(this.atkUnit, Number(weaponDelay));
    }
  }

  /** Shows one attack. Weapons and kings have no figure on the field (`caster` is null), only the other effects. */
  atk(caster: BattleAniBase | null, weaponDelay: number): void {
    const targets = this.skillProc!.actionArr.flatMap((hit) => hit.target ?? []);
    const figures = targets.map((target) => this.stage.getUnitByIndex(target.index));
    if (caster?.data) this.moveCaster(caster, figures, weaponDelay);
    this.scheduleEffectAmongTargets(targets);
    this.startMovingEffect(caster, figures.filter(isOnField));
  }

  /** Turns the caster to a target and plays his attack. The effect at his weapon follows `weaponDelay` ms later. */
  private moveCaster(caster: BattleAniBase, targets: (BattleAniBase | null)[], weaponDelay: number): void {
    const { when, judge, releff: weaponEffect } = this.skill;
    // A target is null if its figure has been removed from the field.
    const firstTarget = targets.find(isOnField);
    // Only close-combat units turn. Skills at the start of the battle are no attacks.
    const isCloseCombat = caster.data!.atkRange === BattleConfig.ATK_RANGE_SHORT;
    const isAttack = when !== BattleSkillConfig.WHEN_ONSTART;
    if (firstTarget && isAttack && isCloseCombat && firstTarget.index !== caster.index)
      caster.dir = BattleFormula.calcAtkDir(caster.x, caster.y, firstTarget.x, firstTarget.y);

    const isPowerSkill = judge === 'power';
    caster.doatk(isPowerSkill ? AttackType.POWER_SKILL : AttackType.NORMAL);

    if (BattleTemplate.isNull(weaponEffect)) return;
    const direction = caster.dir ?? 0;
    // The caster looks at the first target, but the effect at his weapon points to the last one.
    const lastTarget = targets.at(-1) ?? null;
    const delay = scaledMs(weaponDelay);
    timer.once(delay, this, this.playAtkEffect, [weaponEffect, caster, direction, lastTarget], KEEP_OTHER_TIMERS);
  }

  /** Shows the skill's effect (`fulleff`) in the middle of all targets, or at several places around it. */
  private scheduleEffectAmongTargets(targets: BattleUnitData[]): void {
    const { skill, skActionData } = this;
    const screenEffect = skActionData?.screenCfgObj;
    const hasNoEffect = BattleTemplate.isNull(skill.fulleff) || !screenEffect;
    if (hasNoEffect || !targets.length) return;
    // Converts the targets' places on the map to places on the screen.
    const middleX = mean(targets.map((target) => BattleViewLogic.getX(target.x)));
    const middleY = mean(targets.map((target) => BattleViewLogic.getY(target.y)));
    // The effect is drawn for attackers, and mirrored for defenders.
    const mirroring = this.atkData.isAtt ? 1 : -1;
    const delayMs = Number(screenEffect.time) || 0;
    for (const [offsetX, offsetY, additionalMs] of placesOf(skActionData)) {
      const [x, y] = [middleX + offsetX, middleY + offsetY];
      const waitMs = scaledMs(delayMs + additionalMs);
      timer.once(waitMs, this, this.doFullScreenAction, [skill.fulleff, x, y, mirroring], KEEP_OTHER_TIMERS);
    }
  }

  /** Starts the skill's moving effect (`confulleff`), such as a charge over the field, if it has one. */
  private startMovingEffect(caster: BattleAniBase | null, targets: BattleAniBase[]): void {
    const { skActionData, stage } = this;
    const { confulleff: effectIds } = this.skill;
    const placesAndTimes = skActionData?.screenCfg2Arr;
    const hasNoEffect = BattleTemplate.isNull(effectIds) || !placesAndTimes;
    if (hasNoEffect) return;
    // One class for each kind of movement.
    const effectClass = effectClassOf(skActionData);
    if (!effectClass) return;
    // Weapons and kings have no figure on the field.
    const unit: EffectCaster = caster ?? { x: 0, y: 0, dir: 0, data: this.atkData };
    const layer = stage.specialEffLayer.node;
    const params: SpecialParams = [placesAndTimes, String(effectIds)];
    this._fullEff = effectClass.play(this.playCtrl, layer, params, unit, targets, this.endHandler);
  }

  /** Shows the effect at the caster's weapon, towards the target. Without a target, it points ahead of the caster. */
  playAtkEffect(effectId: number | string, caster: BattleAniBase, dir: number, target: BattleAniBase | null): void {
    if (!caster.data) {
      report('playAtkEffect atkUnit 或者 data为空');
      return;
    }
    const [x, y] = target
      ? [target.x, target.y]
      : BattleFormula.getPointByAngleDis([caster.x, caster.y], BattleFormula.calAngleByDir(dir), PIXELS_AHEAD);
    BattleEffectPlay.playAtkEffect(effectId, this.stage.effPair, caster, x, y);
  }

  /** Shows the effect among the targets at one of its places. */
  doFullScreenAction(effectId: number | string, x: number, y: number, mirror = 1): void {
    const layer = this.stage.specialEffLayer.node;
    const effect = BattleEffectPlay.playEffect(effectId, [layer, layer], x, y, 0);
    if (!effect) return;
    effect.scale.x *= mirror;
    if (effect.tempData.etype === BattleEffectPlay.ETYPE_FULL_XY) effect.scale.y *= mirror;
  }

  cleanTime(): void {
    timer.clearAll(this);
  }

  /** Ends what is still being shown of this cast. */
  clean(): void {
    this._fullEff?.recover(true);
    this._fullEff = null;
    this.cleanTime();
    this.playCtrl = null;
    this.ui = null;
    this.atkUnit = null;
    this.skillProc = null;
    this.endHandler = null;
  }
}

const isOnField = (figure: BattleAniBase | null): figure is BattleAniBase => figure !== null;

const mean = (values: number[]): number => Math.round(values.reduce((sum, value) => sum + value, 0) / values.length);
