import type { Container } from 'pixi.js';
import { TemplateReader } from '../../core/TemplateReader';
import { BattleBuffConfig } from '../sim/BattleBuffConfig';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleData } from '../sim/BattleData';
import { BattleSkillConfig } from '../sim/BattleSkillConfig';
import type { BattleUnitData } from '../sim/BattleUnitData';
import type { BuffPlayData } from '../sim/BuffPlayData';
import type { SkillPlayData } from '../sim/SkillPlayData';
import { type BattleAniBase, DieState } from './BattleAniBase';
import { BattleBuffText } from './BattleBuffText';
import { BattleEffectPlay } from './BattleEffectPlay';
import type { BattleStage } from './BattleStage';
import { BattleText } from './BattleText';
import { BattleTextPlay } from './BattleTextPlay';
import type { BattleUI } from './BattleUI';
import { numberKindOf, playBuffNumbers, textScale } from './unitNumbers';

const { UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER, UNIT_TYPE_MOUNT } = BattleConfig;

/**
 * Shows what happens to single units in a battle: hits, buffs, death and revival.
 *
 * The battle is ahead of what the player sees. A figure (`ani`) has two states for that: `ani.data.alive` is whether the
 * unit lives in the battle, and `ani.alive` whether it is shown alive. `playDie` shows a death as soon as they differ.
 */
export class UnitEvents {
  stage!: BattleStage;
  ui!: BattleUI;
  data: BattleData | null = null;

  /**
   * Shows on the target what a hit has done to it: "dodged" or a flash of its shield, the change of its hit points, and
   * its death.
   */
  playUnitSkillEffect(ani: BattleAniBase | null, hit: SkillPlayData, textLayer: Container | null = null): void {
    if (!ani?.data) return;
    const layer = textLayer ?? this.stage.textLayer.node;
    const { dodge, crit, prop, action } = hit;
    const showText = (kind: number, scale: number) =>
      BattleTextPlay.play(this.stage, layer, ani, BattleTextPlay.getSkillText(kind, crit, prop, scale));
    const isAttack = action === BattleSkillConfig.ACTION_ATK;
    if (dodge) showText(BattleText.TEXT_NUM_DODGE, 1);
    // Makes the shield visible for a moment, if the unit has one.
    else if (isAttack) ani.shiledHit(this.stage.effPair);
    // Shows the remaining hit points of both sides.
    this.ui.refresh();
    // Damage by a mount looks different in the bar.
    const isFromMount = hit.organizer?.type === UNIT_TYPE_MOUNT;
    ani.hpbarUpdate(action, isFromMount);
    if (prop?.hp) showText(numberKindOf(hit, prop.hp, ani.data), textScale(ani.data));
    // Only if the hit has killed the unit.
    this.playDie(ani);
  }

  /** Shows that a unit has got or lost a buff, or that a buff takes effect, such as poison that costs hit points. */
  playBuff(change: BuffPlayData): void {
    this.ui.refresh();
    const ani = this.stage.getUnitByIndex(change.index);
    const unit = ani?.data;
    if (!ani || !unit) return;
    // `prop` has the hit points that the buff has cost or given.
    const { buff, action, prop } = change;
    ani.hpbarUpdate();
    if (prop) playBuffNumbers(this.stage, ani, buff.key, prop);
    // Only if the buff has killed the unit.
    this.playDie(ani);
    if (unit.alive) adaptMovement(ani, unit, change);
    const isAdded = action === BattleBuffConfig.BUFF_PLAY_ADD;
    if (isAdded && !this.hasHeroSameBuff(unit, buff.key)) this.playBuffText(ani, buff.key, buff.isHarm);
    this.changeBuffEffect(ani, change);
  }

  /** Adds the effect of a new buff to a unit, or removes that of a lost one. */
  private changeBuffEffect(ani: BattleAniBase, { buff, action }: BuffPlayData): void {
    // The buff `turnso` has no effect, but changes the unit's look.
    const changesLook = !!buff.eff || buff.key === BattleBuffConfig.BUFF_TURNSO;
    if (!changesLook || action === BattleBuffConfig.BUFF_PLAY_EFFECT) return;
    if (action === BattleBuffConfig.BUFF_PLAY_ADD) this.stage.addBuff(ani, buff);
    else this.stage.delBuff(ani, buff);
  }

  /** Soldiers usually get the same buffs as their hero: the name of the buff is then shown only over the hero. */
  private hasHeroSameBuff({ type, isAtt, place }: BattleUnitData, key: string): boolean {
    return type === UNIT_TYPE_SOLDIER && !!this.data?.getUnitByPlace(isAtt, place, UNIT_TYPE_HERO)?.isHadBuffByKey(key);
  }

  playBuffText(ani: BattleAniBase, key: string, isHarm: number | boolean, count = 1): void {
    const [row] = TemplateReader.getTemplateArray(TemplateReader.BATTLE_WORDS, { name: key });
    if (row) BattleBuffText.play(this.stage.midLayer, row, isHarm, count, ani);
  }

  // Death and revival. Soldiers of a group have one `index` and share their hit points: the fewer hit points are left,
  // the fewer soldiers stand.

  /** Called when the battle reports that a unit has died. */
  playDieByIndex(index: string): void {
    this.ui.refresh();
    const ani = this.stage.getUnitByIndex(index);
    // The battle calls this method in every step for each dead unit, but the death is shown only once.
    if (!ani || ani.dieState !== DieState.NONE) return;
    ani.hpbarUpdate();
    this.playDie(ani);
  }

  /**
   * Shows the death of a unit that has died in the battle but is still shown alive. In a group of soldiers, as many fall
   * as the group has lost; if it was healed, some get up again.
   */
  playDie(ani: BattleAniBase): void {
    const unit = ani.data;
    if (!unit) return;
    if (unit.type === UNIT_TYPE_SOLDIER) {
      for (const soldier of this.stage.getSolidersUnitByIndex(ani.index)) {
        if (!soldier?.data || soldier.alive === soldier.data.alive) continue;
        if (soldier.alive) this.showDeath(soldier);
        else soldier.dorevive();
      }
      return;
    }
    // Null if the unit has already left the field.
    const figure = this.stage.getUnitByIndex(ani.index);
    if (figure?.alive && !figure.data?.alive) this.showDeath(figure);
  }

  private showDeath(ani: BattleAniBase): void {
    const unit = ani.data!;
    const effect = unit.isSummon ? BattleConfig.EFF_SUMMON_DIE : BattleConfig.EFF_FALL;
    BattleEffectPlay.playEffect(effect, this.stage.effPair, ani.x, ani.y, unit.height);
    ani.dodie();
  }

  /** Shows that a unit has been revived. In a group of soldiers, only those who live again get up. */
  playRevive(unit: BattleUnitData): void {
    const ani = this.stage.getUnitByIndex(unit.index);
    if (!ani) return;
    if (unit.type === UNIT_TYPE_SOLDIER) {
      for (const figure of this.stage.getSolidersUnitByIndex(unit.index))
        if (figure && !figure.alive && figure.data?.alive) figure.dorevive();
    } else ani.dorevive();
    this.ui.refresh();
    ani.hpbarUpdate();
    BattleEffectPlay.playEffect(BattleConfig.EFF_REVIVE, this.stage.effPair, ani.x, ani.y, unit.height);
  }
}

/**
 * Adapts a unit's movement to a buff that it has got or lost. A stunned or sleeping unit stands still, a frozen one
 * does not move at all, and some buffs interrupt the preparation of a power skill.
 */
function adaptMovement(ani: BattleAniBase, unit: BattleUnitData, { buff, action }: BuffPlayData): void {
  const { BUFF_PLAY_ADD, BUFF_PLAY_DEL, BUFF_SLEEP, BUFF_YUN, BUFF_ICE } = BattleBuffConfig;
  const stunsUnit = buff.key === BUFF_SLEEP || buff.key === BUFF_YUN;
  const freezesUnit = buff.key === BUFF_ICE;
  if (action === BUFF_PLAY_ADD) {
    if (stunsUnit) ani.behavior = BattleConfig.UNIT_BEHAVIOR_STAND;
    if (freezesUnit) ani.pause();
  }
  // The unit may have another buff of this kind, so that it is still frozen.
  if (action === BUFF_PLAY_DEL && freezesUnit && !unit.isHadBuffByKey(BUFF_ICE)) ani.resume();
  const interruptsPowerSkill = buff.interrupt === 1;
  if (interruptsPowerSkill) ani.stopPower();
}
