import { Container } from 'pixi.js';

/** A short effect of an atlas; it goes back to its pool when it has ended. */
export class BattleEffectPlay extends Container {
  effid: number | string = 0;
  inrecover = false;

  static playEffect(
    _effectId: number | string, _parents: readonly Container[], _x: number, _y: number, _height: number, _autoRemove = true, _dir = 0,
  ): BattleEffectPlay | null {
    return null;
  }

  recover(): void {}
}
