import { Pool } from '../../engine/Pool';
import { timer } from '../../engine/Timers';
import { BattleAniBase, type EffectLayers } from './BattleAniBase';

const SIGN = 'BattleSoldierUnit';
const BAR_MS = 1000;

/** One figure of a group of soldiers. The main one speaks for all of them. */
export class BattleSoldierUnit extends BattleAniBase {
  /** On the main figure: all figures of the group, itself first. */
  groupArr: BattleSoldierUnit[] = [];

  static create(): BattleSoldierUnit {
    return Pool.take(SIGN, () => new BattleSoldierUnit());
  }

  override recover(): void {
    this.visible = true;
    this.alpha = 1;
    Pool.recover(SIGN, this);
  }

  /** The bar only shows for a moment. */
  override hpbarUpdate(): void {
    this.showHpBar();
    super.hpbarUpdate();
    timer.once(BAR_MS, this, this.hideHpBar);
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
