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
import type { BattlePlayControler } from './BattlePlayControler';
import type { BattleStage } from './BattleStage';
import type { BattleUI } from './BattleUI';
import { BattleViewLogic } from './BattleViewLogic';
import { FullEffect1 } from './FullEffect1';
import { FullEffect2 } from './FullEffect2';
import { FullEffect3 } from './FullEffect3';
import { FullEffect4 } from './FullEffect4';
import { FullEffect5 } from './FullEffect5';
import { FullEffect6 } from './FullEffect6';
import { scaledMs } from './scaledMs';
import type { EffectCaster, SpecialEffPlay } from './SpecialEffPlay';

const SKILL_TYPE_WITHOUT_ATTACK = 4;
const PIXELS_AHEAD = 100;
/** Classes of full-screen effects by the id of the skill's timing row divided by 100. */
const FULL_SCREEN_EFFECTS: Record<number, (new () => SpecialEffPlay) & Pick<typeof SpecialEffPlay, 'play'>> = {
  8: FullEffect1,
  9: FullEffect3,
  10: FullEffect2,
  11: FullEffect4,
  12: FullEffect5,
  13: FullEffect6,
};

/**
 * Shows the attack of one cast: the caster's direction and movement, the effect at his weapon and full-screen effects.
 */
export class SkillPlayAction {
  playCtrl: BattlePlayControler | null = null;
  stage!: BattleStage;
  ui: BattleUI | null = null;
  skill!: BattleSkillData;
  skActionData: BattleSkActionData | null = null;
  atkData!: BattleUnitData;
  atkUnit: BattleAniBase | null = null;
  skillProc: SkillProcData | null = null;
  endHandler: Callback | null = null;
  _fullEff: SpecialEffPlay | null = null;

  init(
    playCtrl: BattlePlayControler,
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

  doAtkAction(): void {
    const { skActionData } = this;
    if (!skActionData || this.skill.type === SKILL_TYPE_WITHOUT_ATTACK) return;
    for (const entry of skActionData.atkCfgArr) {
      const [delay, second] = Array.isArray(entry) ? entry : [entry, 0];
      this.atk(this.atkUnit, Number(delay), Number(second));
    }
  }

  atk(caster: BattleAniBase | null, releaseDelay: number, _second: number): void {
    const { skill, stage } = this;
    const hits = this.skillProc!.actionArr.filter((hit) => hit.target);
    const views = hits.map((hit) => stage.getUnitByIndex(hit.target.index));
    const targets = views.filter((view): view is BattleAniBase => view !== null);
    const last = views.at(-1) ?? null;
    if (caster?.data) {
      const [first] = targets;
      if (
        first &&
        skill.when !== BattleSkillConfig.WHEN_ONSTART &&
        caster.data.atkRange === BattleConfig.ATK_RANGE_SHORT &&
        first.index !== caster.index
      ) {
        caster.dir = BattleFormula.calcAtkDir(caster.x, caster.y, first.x, first.y);
      }
      caster.doatk(skill.judge === 'power' ? AttackType.POWER_SKILL : AttackType.NORMAL);
      if (!BattleTemplate.isNull(skill.releff)) {
        timer.once(
          scaledMs(releaseDelay),
          this,
          this.playAtkEffect,
          [skill.releff, caster, caster.dir ?? 0, last],
          false,
        );
      }
    }
    this.fullScreen(hits.map((hit) => hit.target));
    this.specialPlayer(caster, targets);
  }

  private fullScreen(targets: BattleUnitData[]): void {
    const { skill, skActionData } = this;
    const config = skActionData?.screenCfgObj;
    if (BattleTemplate.isNull(skill.fulleff) || !config || !targets.length) return;
    const mean = (values: number[]) => Math.round(values.reduce((sum, value) => sum + value, 0) / values.length);
    const x = mean(targets.map((target) => BattleViewLogic.getX(target.x)));
    const y = mean(targets.map((target) => BattleViewLogic.getY(target.y)));
    const mirror = this.atkData.isAtt ? 1 : -1;
    const delay = Number(config.time) || 0;
    const places = skActionData.screenCfg2Arr?.length ? skActionData.screenCfg2Arr : [['0', '0', '0']];
    for (const place of places) {
      const [dx, dy, more] = [place].flat().map(Number);
      timer.once(
        scaledMs(delay + (more || 0)),
        this,
        this.doFullScreenAction,
        [skill.fulleff, x + (dx || 0), y + (dy || 0), mirror],
        false,
      );
    }
  }

  private specialPlayer(caster: BattleAniBase | null, targets: BattleAniBase[]): void {
    const { skill, skActionData, stage } = this;
    const places = skActionData?.screenCfg2Arr;
    if (BattleTemplate.isNull(skill.confulleff) || !places) return;
    const player = FULL_SCREEN_EFFECTS[Math.floor(skActionData.id / 100)];
    const unit: EffectCaster = caster ?? { x: 0, y: 0, dir: 0, data: this.atkData };
    if (player)
      this._fullEff = player.play(
        this.playCtrl,
        stage.specialEffLayer.node,
        [places, String(skill.confulleff)],
        unit,
        targets,
        this.endHandler,
      );
  }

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
