import type { Container } from 'pixi.js';
import { Callback } from '../../engine/Callback';
import { Pool } from '../../engine/Pool';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import { CharData } from '../../player/CharData';
import type { BattleUnitData } from '../sim/BattleUnitData';
import { BattleEffectPlay, type EffectUnit } from './BattleEffectPlay';
import type { BattleEvents } from './BattleEvents';
import { BattleViewConfig } from './BattleViewConfig';
import { isOnLeft } from './sides';

/**
 * `places` holds times and positions; each effect class defines their meaning. `effects` holds effect ids, separated by
 * ",".
 */
export type SpecialParams = [places: (string | string[])[], effects: string];

/** The caster's animation, or only its data if the caster is not shown on the field. */
export type EffectCaster = EffectUnit & { data?: BattleUnitData | null };

type Layers = readonly [above: Container, below: Container];

/** The corresponding point for the other side of the field. */
export const opposite = (x: number, y: number): [x: number, y: number] => [
  BattleViewConfig.WIDTH - x,
  BattleViewConfig.HEIGHT - y,
];

/**
 * A full-screen effect of a skill, such as a formation of soldiers that shoots. Each subclass (`FullEffect1` …) moves
 * its pictures in another way, beginning in `begin`. Instances are reused: `play` takes one, and the effect ends by
 * itself (`complete`) or by `recover`.
 */
export abstract class SpecialEffPlay {
  playCtrl: BattleEvents | null = null;
  effContainer!: Layers;
  params!: SpecialParams;
  /** Times and positions, and the ids of the effects: the two parts of `params`. */
  paramsPlay: (string | string[])[] = [];
  paramsEff: string[] = [];
  unit!: EffectCaster;
  targetArr: EffectUnit[] = [];
  /** Called when the effect has ended by itself. */
  com_handler: Callback | null = null;
  /** The pictures that are shown now. */
  effList: BattleEffectPlay[] = [];
  /** Whether the caster's side is the attacker, who is on the left unless the player defends (see `onRight`). */
  left = true;
  /** False while the effect is shown. */
  recoverFlag = true;

  /** Starts the effect. Returns null if the player has switched on the simple display (`RMapEasyModel`). */
  static play<T extends SpecialEffPlay>(
    this: new () => T,
    playCtrl: BattleEvents | null,
    container: Container,
    params: SpecialParams,
    unit: EffectCaster,
    targets: EffectUnit[],
    complete: Callback | null = null,
  ): T | null {
    if (Number(CharData.RMapEasyModel) === 1) return null;
    const player = Pool.take(this.name, () => new this());
    player._create(playCtrl, container, params, unit, targets, complete);
    return player;
  }

  /** Prepares this instance for an effect and starts it. */
  _create(
    playCtrl: BattleEvents | null,
    container: Container,
    params: SpecialParams,
    unit: EffectCaster,
    targets: EffectUnit[],
    complete: Callback | null,
  ): void {
    this.playCtrl = playCtrl;
    // Effects have one layer above the units and one below them. This effect uses the same layer for both.
    this.effContainer = [container, container];
    this.params = params;
    const [placesAndTimes, effectIds] = params;
    this.paramsPlay = placesAndTimes;
    this.paramsEff = effectIds.split(',');
    this.unit = unit;
    this.targetArr = targets;
    this.com_handler = complete;
    this.left = !!unit.data?.isAtt;
    this.recoverFlag = false;
    this.begin();
  }

  complete(): void {
    const handler = this.com_handler;
    this.recover();
    handler?.run();
  }

  /** Stops the effect and returns the instance to the pool. Further calls have no effect. */
  recover(_clearTimers = false): void {
    if (this.recoverFlag) return;
    this.recoverFlag = true;
    timer.clearAll(this);
    for (const effect of this.effList) effect.recover();
    this.effList = [];
    this.playCtrl = null;
    this.com_handler = null;
    this.targetArr = [];
    Pool.recover(this.constructor.name, this);
  }

  protected abstract begin(): void;

  /** The numbers in an entry of `paramsPlay`. */
  protected fields(entry: number): number[] {
    return [this.paramsPlay[entry] ?? []].flat().map(Number);
  }

  /** Whether the caster's side is on the right of the screen. */
  protected get onRight(): boolean {
    return !isOnLeft(this.left);
  }

  /** Adds an effect that moves in a straight line and stays visible until `release`. `end` runs when it has arrived. */
  protected piece(
    id: string,
    x: number,
    y: number,
    toX: number,
    toY: number,
    ms: number,
    angle: number,
    end?: (effect: BattleEffectPlay) => void,
  ): BattleEffectPlay | null {
    const effect = BattleEffectPlay.playEffect(id, this.effContainer, x, y, 0, false);
    if (!effect) return null;
    effect.angle = angle;
    this.effList.push(effect);
    Tween.to(
      effect,
      { x: toX, y: toY },
      ms,
      undefined,
      Callback.of(this, () => end?.(effect)),
    );
    return effect;
  }

  protected release(effect: BattleEffectPlay): void {
    effect.recover();
    this.effList = this.effList.filter((other) => other !== effect);
  }
}
