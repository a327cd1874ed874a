import { timer } from '../../engine/Timers';
import { BattleConfig } from '../sim/BattleConfig';
import { BattleSkillConfig } from '../sim/BattleSkillConfig';
import type { BattleSkillData } from '../sim/BattleSkillData';
import { BattleTemplate } from '../sim/BattleTemplate';
import type { BattleUnitData } from '../sim/BattleUnitData';
import { BULLET_FLYING, type SkillPlayData } from '../sim/SkillPlayData';
import type { BattleAniBase, EffectLayers } from './BattleAniBase';
import { BattleEffectPlay } from './BattleEffectPlay';
import type { BattlePlayControler } from './BattlePlayControler';
import type { BattleStage } from './BattleStage';
import type { BattleUI } from './BattleUI';
import { scaledMs } from './scaledMs';

const SOLDIER_BULLET_SCALE = 0.6;

/** Shows one hit: a projectile that is fired, or the numbers, buffs and effects on the target. */
export class SkillPlayEffAction {
  playCtrl: BattlePlayControler | null = null;
  stage!: BattleStage;
  ui: BattleUI | null = null;
  skill!: BattleSkillData;
  skillPlayData!: SkillPlayData;
  targetUnitDis: BattleAniBase | null = null;
  effContainer!: EffectLayers;

  init(
    playCtrl: BattlePlayControler,
    stage: BattleStage,
    ui: BattleUI | null,
    _skill: BattleSkillData,
    _organizer: BattleUnitData,
    hit: SkillPlayData,
    layers?: EffectLayers,
  ): this {
    this.playCtrl = playCtrl;
    this.stage = stage;
    this.ui = ui;
    this.skillPlayData = hit;
    this.skill = hit.skill;
    this.targetUnitDis = stage.getUnitByIndex(hit.index);
    this.effContainer = layers ?? stage.effPair;
    this.playBegin();
    return this;
  }

  playBegin(): void {
    const hit = this.skillPlayData;
    if (hit.bulletflytime > 0 && hit.buttlestate === BULLET_FLYING) {
      if (!BattleTemplate.isNull(this.skill.bulleteff)) this.playBulletEffect();
      hit.bulletflytime = 0;
      return;
    }
    this.doDmgAction();
    this.doDmgEffAction();
  }

  playBulletEffect(): void {
    const { organizer, target, bulletflytime } = this.skillPlayData;
    const from = this.stage.getUnitByUnic(organizer.uni_c);
    const to = this.stage.getUnitByUnic(target.uni_c);
    if (!from?.data || !to?.data || !from.alive || !to.data.alive) return;
    const size = organizer.type === BattleConfig.UNIT_TYPE_SOLDIER ? SOLDIER_BULLET_SCALE : 1;
    BattleEffectPlay.playBulletEffect(this.skill.bulleteff, this.effContainer, from, to, scaledMs(bulletflytime), size);
  }

  doDmgAction(): void {
    if (this.targetUnitDis) this.doEffect(this.skillPlayData);
  }

  doEffect(hit: SkillPlayData): void {
    const { playCtrl, targetUnitDis: view } = this;
    if (!playCtrl || !view) return;
    playCtrl.playUnitSkillEffect(view, hit);
    for (const change of hit.buffChanges) playCtrl.playBuff(change);
    if (hit.action !== BattleSkillConfig.ACTION_ADDMARK) return;
    const [key, count] = this.skill.actParamArr;
    playCtrl.playBuffText(view, String(key), 0, Number(count) * hit.skillAdd);
  }

  doDmgEffAction(): void {
    const { skill, skillPlayData, targetUnitDis: view } = this;
    if (!view) return;
    if (skill.skActionData && !BattleTemplate.isNull(skill.eff))
      this.playHitEffect(String(skill.eff), view, skillPlayData.isbullet);
    const { bonus } = skillPlayData;
    if (bonus && !skillPlayData.dodge && !BattleTemplate.isNull(bonus.eff))
      this.playHitEffect(String(bonus.eff), view, false);
  }

  playHitEffect(ids: string, view: BattleAniBase, single: boolean): void {
    const from = this.stage.getUnitByUnic(this.skillPlayData.organizer.uni_c);
    for (const id of ids.split(',')) {
      const effect = BattleEffectPlay.playHitEff(id, this.effContainer, view, single);
      // Hit effects are drawn for an attack from the left. For an attack from the right they are mirrored.
      if (effect && from && from.x > view.x) effect.scale.x *= -1;
    }
  }

  cleanTime(): void {
    timer.clearAll(this);
  }

  clean(): void {
    this.cleanTime();
    this.playCtrl = null;
    this.targetUnitDis = null;
  }
}
