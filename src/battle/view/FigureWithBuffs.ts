import type { Container } from 'pixi.js';
import { GameAniBase } from '../../ui/framework/GameAniBase';
import type { BattleBuffData } from '../sim/BattleBuffData';
import { BattleBuffConfig } from '../sim/BattleBuffConfig';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleUnitData } from '../sim/BattleUnitData';
import { BattleEffectPlay } from './BattleEffectPlay';

/** The layers for effects: first the one above the units, then the one below them. */
export type EffectLayers = readonly Container[];

const SOLDIER_EFFECT_SCALE = 0.4;
/** Arguments of `buffDis`, which shows or hides an effect. */
const PERSISTENT = true;
const TEMPORARY = false;
const SHOW = true;
const HIDE = false;
/** Argument `autoRemove` of `playEffect` for an effect that stays until its `recover` is called. */
const STAYS = false;
/** Time in ms after which a unit with several buff effects shows the next one: 40 frames. */
const MS_PER_BUFF_EFFECT = 8 * BattleConfig.EFF_PLAY_FRAME_TIME * 5;
const BUFFS_WITHOUT_EFFECT: readonly string[] = [
  BattleBuffConfig.BUFF_SHIELD_BOMB,
  BattleBuffConfig.BUFF_SHIELD_PROTECT,
  BattleBuffConfig.BUFF_REHURT,
];

/**
 * A figure on the battlefield, with the effects of the buffs that its unit has, such as flames around a burning unit.
 *
 * All persistent effects are visible at once. Of the temporary ones, only one is visible, and they take turns. A new one
 * replaces the visible one for good. The stage calls `addBuffNew` and `delBuffNew` when the unit gets and loses a buff,
 * and `changeBuffNew` when `buffEffTime` has run out, for the next temporary effect.
 */
export class FigureWithBuffs extends GameAniBase {
  data: BattleUnitData | null = null;
  baseScale = 1;
  /** Size of the figure compared with its drawing. The rules of the battle only know the size of the drawing. */
  readonly figureSize: number = 1;
  /** Whether the unit is shown alive. The unit's data may be ahead: the unit may have died already. */
  alive = true;

  /** The persistent effects by their names. */
  readonly buffEffAniMap = new Map<string, BattleEffectPlay>();
  /** Names of the temporary effects, which take turns. */
  buffEffArr: string[] = [];
  // The temporary effect that is visible: its position in `buffEffArr`, its name, its animation, and the milliseconds
  // until the next one takes its turn.
  buffEffNow = 0;
  buffEffRes = '';
  buffEffAni: BattleEffectPlay | null = null;
  buffEffTime = 0;

  /** Shows the effect of a new buff. */
  addBuffNew(layers: EffectLayers, buff: BattleBuffData): void {
    // A certain kind of buff shows the unit as another hero and has no effect.
    const isTransformation = this.transform(buff, true);
    if (isTransformation) return;
    const effect = this.effectOf(buff);
    if (!effect) return;

    // A persistent effect joins the visible ones. The buff may have ended before it is shown.
    if (isPersistent(buff)) {
      const isActive = this.data!.isHadBuffByKey(buff.key);
      const isShown = this.buffEffAniMap.has(effect);
      if (isActive && !isShown) this.buffDis(layers, effect, PERSISTENT, SHOW);
      return;
    }

    // A temporary effect replaces the visible one, which no longer takes turns with the others.
    const visibleEffect = this.buffEffRes;
    if (effect === visibleEffect) return;
    this.buffDis(layers, visibleEffect, TEMPORARY, HIDE);
    this.buffEffArr = this.buffEffArr.filter((name) => name !== visibleEffect);
    this.buffEffArr.push(effect);
    this.changeBuffNew(layers, this.buffEffArr.length - 1);
  }

  /** Removes the effect of a buff that has ended, unless another buff of the same kind is still active. */
  delBuffNew(layers: EffectLayers, buff: BattleBuffData): void {
    if (this.transform(buff, false)) return;
    const effect = this.effectOf(buff);
    if (!effect || this.data!.isHadBuffByKey(buff.key)) return;
    if (isPersistent(buff)) {
      if (this.buffEffAniMap.has(effect)) this.buffDis(layers, effect, PERSISTENT, HIDE);
      return;
    }

    // If the temporary effect was the visible one, the first of the remaining ones is shown.
    const position = this.buffEffArr.indexOf(effect);
    if (position >= 0) this.buffEffArr.splice(position, 1);
    const isVisible = effect === this.buffEffRes;
    if (!isVisible) return;
    this.buffEffRes = '';
    this.buffDis(layers, effect, TEMPORARY, HIDE);
    if (this.buffEffArr.length) this.changeBuffNew(layers, 0);
  }

  /**
   * The temporary buff effects of a unit take turns. Shows the one at a position of the list instead of the visible
   * one. After the last one, the first follows again.
   */
  changeBuffNew(layers: EffectLayers, position: number): void {
    this.buffEffTime = MS_PER_BUFF_EFFECT;
    const { buffEffArr: effects, buffEffRes: visibleEffect } = this;
    if (!effects.length) return;
    const nextPosition = position % effects.length;
    const nextEffect = effects[nextPosition];
    if (nextEffect === visibleEffect) return;
    this.buffDis(layers, visibleEffect, TEMPORARY, HIDE);
    this.buffEffNow = nextPosition;
    this.buffEffRes = nextEffect;
    this.buffDis(layers, nextEffect, TEMPORARY, SHOW);
  }

  /** Shows or hides a buff effect. The main soldier of a group overrides this, and does so on all its soldiers. */
  buffDis(layers: EffectLayers, effect: string, persistent: boolean, show: boolean): void {
    this.buffDisReal(layers, effect, persistent, show);
  }

  /** Shows or hides a buff effect on this figure only. */
  buffDisReal(layers: EffectLayers, effect: string, persistent: boolean, show: boolean): void {
    if (!show) {
      if (persistent) {
        this.buffEffAniMap.get(effect)?.recover();
        this.buffEffAniMap.delete(effect);
      } else {
        // Only one temporary effect can be visible, so its name does not matter.
        this.buffEffAni?.recover();
        this.buffEffAni = null;
      }
      return;
    }

    const { data, x, y } = this;
    if (!data) return;
    const animation = BattleEffectPlay.playEffect(effect, layers, x, y, this.effectHeight(data), STAYS, this.dir ?? 0);
    if (!animation) return;
    this.fitToFigure(animation);
    if (persistent) this.buffEffAniMap.set(effect, animation);
    else this.buffEffAni = animation;
  }

  /** Adapts an effect, which is drawn for heroes in their original size. */
  protected fitToFigure(effect: BattleEffectPlay): void {
    const isSoldier = this.data?.type === BattleConfig.UNIT_TYPE_SOLDIER;
    const size = isSoldier ? SOLDIER_EFFECT_SCALE : this.figureSize;
    effect.scale.set(effect.scale.x * size, effect.scale.y * size);
    if (isSoldier) effect.alpha = SOLDIER_EFFECT_SCALE;
  }

  /** The height of the figure, by which an effect is placed above the ground. */
  private effectHeight({ type, height }: BattleUnitData): number {
    const isSoldier = type === BattleConfig.UNIT_TYPE_SOLDIER;
    // `fitToFigure` later reduces the distance from the ground together with the effect.
    const heightBeforeShrinking = isSoldier ? Math.ceil(height / SOLDIER_EFFECT_SCALE) : height;
    return Math.ceil(heightBeforeShrinking * this.baseScale);
  }

  /** The `turnso` buff shows the unit as another hero. Returns whether the buff is such a transformation. */
  private transform(buff: BattleBuffData, begins: boolean): boolean {
    if (buff.key !== BattleBuffConfig.BUFF_TURNSO) return false;
    const otherHero = buff.ext as { defId?: number } | undefined;
    if (otherHero && this.data) this.res = String(begins ? otherHero.defId : this.data.defId);
    return !!otherHero;
  }

  /** Name of the effect that a buff shows on this unit, or "" for none. */
  private effectOf(buff: BattleBuffData): string {
    const effect = String(buff.eff ?? '');
    return effect && this.alive && this.data && !BUFFS_WITHOUT_EFFECT.includes(buff.key) ? effect : '';
  }

  /** Removes all effects of buffs. */
  dropEffects(): void {
    this.buffEffAni?.recover();
    this.buffEffAni = null;
    for (const effect of this.buffEffAniMap.values()) effect.recover();
    this.buffEffAniMap.clear();
    this.buffEffArr = [];
    this.buffEffRes = '';
  }

  /**
   * Moves the persistent buff effects to the figure. Effects with their own pictures for each direction are replaced
   * when the figure has turned.
   */
  protected movePersistentEffects(data: BattleUnitData): void {
    for (const [name, effect] of this.buffEffAniMap) {
      effect.position.set(this.x, this.y);
      const hasDirections = effect.tempData.etype === BattleEffectPlay.ETYPE_8_DIR;
      if (!hasDirections || effect.dir === this.dir) continue;
      const { effid, parentsArr } = effect;
      const dir = this.dir ?? 0;
      const turnedEffect = BattleEffectPlay.playEffect(effid, parentsArr, this.x, this.y, data.height, STAYS, dir);
      effect.recover();
      if (turnedEffect) {
        this.fitToFigure(turnedEffect);
        this.buffEffAniMap.set(name, turnedEffect);
      } else this.buffEffAniMap.delete(name);
    }
  }
}

const isPersistent = (buff: BattleBuffData): boolean => String(buff.effshow) === '-1';
