import { timer } from '../../engine/Timers';
import { BattleConfig } from '../sim/BattleConfig';
import { BattleSkillConfig } from '../sim/BattleSkillConfig';
import type { BattleSkillData } from '../sim/BattleSkillData';
import { BattleTemplate } from '../sim/BattleTemplate';
import type { BattleUnitData } from '../sim/BattleUnitData';
import { BULLET_FLYING, type SkillPlayData } from '../sim/SkillPlayData';
import type { BattleAniBase } from './BattleAniBase';
import { BattleEffectPlay } from './BattleEffectPlay';
import type { BattleEvents } from './BattleEvents';
import type { BattleStage } from './BattleStage';
import type { BattleUI } from './BattleUI';
import { scaledMs } from './scaledMs';
import type { EffectLayers } from './FigureWithBuffs';

const SOLDIER_BULLET_SCALE = 0.6;

/** Shows one hit: a projectile that is fired, or the numbers, buffs and effects on the target. */
export class SkillPlayEffAction {
  playCtrl: BattleEvents | null = null;
  stage!: BattleStage;
  ui: BattleUI | null = null;
  skill!: BattleSkillData;
  skillPlayData!: SkillPlayData;
  targetUnitDis: BattleAniBase | null = null;
  effContainer!: EffectLayers;

  /** Prepares this instance for a hit and shows it. */
  init(
    playCtrl: BattleEvents,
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

  /** Shows the flight of a projectile that was just fired, or otherwise the effect of the hit on the target. */
  playBegin(): void {
    const { bulletflytime: flightTime, buttlestate: state } = this.skillPlayData;
    const wasJustFired = flightTime > 0 && state === BULLET_FLYING;
    if (wasJustFired) {
      this.showFlight();
      return;
    }
    this.doDmgAction();
    this.doDmgEffAction();
  }

  private showFlight(): void {
    const hasProjectile = !BattleTemplate.isNull(this.skill.bulleteff);
    if (hasProjectile) this.playBulletEffect();
    // The next call of `playBegin` for this hit shows its effect if there is no flight time.
    this.skillPlayData.bulletflytime = 0;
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

  /** Shows what the hit does to the target: lost hit points, buffs and marks. */
  doEffect(hit: SkillPlayData): void {
    const { playCtrl, targetUnitDis: target } = this;
    if (!playCtrl || !target) return;
    playCtrl.playUnitSkillEffect(target, hit);
    for (const change of hit.buffChanges) playCtrl.playBuff(change);
    const addsMarks = hit.action === BattleSkillConfig.ACTION_ADDMARK;
    if (!addsMarks) return;
    const [mark, count] = this.skill.actParamArr;
    playCtrl.playBuffText(target, String(mark), 0, Number(count) * hit.skillAdd);
  }

  /** Plays the skill's effect on the target, and that of the bonus skill that has strengthened the hit. */
  doDmgEffAction(): void {
    const { skill, skillPlayData, targetUnitDis: target } = this;
    if (!target) return;
    const { bonus, dodge, isbullet } = skillPlayData;
    if (skill.skActionData && !BattleTemplate.isNull(skill.eff))
      this.playHitEffect(String(skill.eff), target, isbullet);
    if (bonus && !dodge && !BattleTemplate.isNull(bonus.eff)) this.playHitEffect(String(bonus.eff), target, false);
  }

  playHitEffect(ids: string, target: BattleAniBase, single: boolean): void {
    const attacker = this.stage.getUnitByUnic(this.skillPlayData.organizer.uni_c);
    for (const id of ids.split(',')) {
      const effect = BattleEffectPlay.playHitEff(id, this.effContainer, target, single);
      // Hit effects are drawn for an attack from the left. For an attack from the right they are mirrored.
      if (effect && attacker && attacker.x > target.x) effect.scale.x *= -1;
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
