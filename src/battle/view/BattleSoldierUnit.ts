import { Pool } from '../../engine/Pool';
import { timer } from '../../engine/Timers';
import { BattleAniBase } from './BattleAniBase';
import type { EffectLayers } from './FigureWithBuffs';

const POOL_KEY = 'BattleSoldierUnit';
const BAR_VISIBLE_MS = 1000;

/** The animation of one soldier in a group. The group's main soldier passes effects and pauses on to the others. */
export class BattleSoldierUnit extends BattleAniBase {
  override readonly figureSize = 0.9;
  /** Set for the main soldier: all soldiers of the group, the main one first. */
  groupArr: BattleSoldierUnit[] = [];

  static create(): BattleSoldierUnit {
    return Pool.take(POOL_KEY, () => new BattleSoldierUnit());
  }

  override recover(): void {
    this.visible = true;
    this.alpha = 1;
    Pool.recover(POOL_KEY, this);
  }

  /** Soldiers' bars are only visible for a moment after a change. */
  override hpbarUpdate(): void {
    this.showHpBar();
    super.hpbarUpdate();
    timer.once(BAR_VISIBLE_MS, this, this.hideHpBar);
  }

  override buffDis(layers: EffectLayers, effect: string, persistent: boolean, show: boolean): void {
    for (const figure of this.groupArr) if (figure?.alive) figure.buffDisReal(layers, effect, persistent, show);
  }

  override pause(): void {
    super.pause();
    for (const figure of this.groupArr) if (figure && figure !== this && figure.alive) figure.pause();
  }

  override resume(): void {
    super.resume();
    for (const figure of this.groupArr) if (figure && figure !== this && figure.alive) figure.resume();
  }

  override clean(): void {
    super.clean();
    this.groupArr = [];
  }
}
