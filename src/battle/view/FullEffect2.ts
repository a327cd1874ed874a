import { timer } from '../../engine/Timers';
import { BattleFormula } from '../sim/BattleFormula';
import { BattleEffectPlay } from './BattleEffectPlay';
import { SpecialEffPlay } from './SpecialEffPlay';

const FLY_MS = 3000;
const END_MS = 3100;
const between = (low: number, high: number) => low + Math.random() * (high - low);

/**
 * Projectiles that land at random points near the caster. Each entry of `paramsPlay` is one burst: number of
 * projectiles, delay in ms.
 */
export class FullEffect2 extends SpecialEffPlay {
  protected begin(): void {
    const bursts = this.paramsPlay.map((_, i) => this.fields(i));
    timer.once(Math.max(0, ...bursts.map(([, delay]) => delay || 0)) + END_MS, this, this.complete);
    for (const [count, delay] of bursts) timer.once(delay, this, this.burst, [count], false);
  }

  private burst(count: number): void {
    for (let i = 0; i < count; i++) this.throwOne();
  }

  /** Throws a projectile to a random point. Where it lands, up to two further effects appear. */
  private throwOne(): void {
    const [projectileEffect, ...landingEffects] = this.paramsEff;
    // The projectile begins up to 100 pixels left of the caster and above him, and flies down the screen.
    const x = this.unit.x + between(-100, 0);
    const y = this.unit.y + between(-100, 0);
    // In degrees: 90 is straight down.
    const angle = between(45, 135);
    const distance = between(0, 500);
    const [toX, toY] = BattleFormula.getPointByAngleDis([x, y], angle, distance);
    this.piece(projectileEffect, x, y, toX, toY, FLY_MS, angle, (projectile) => {
      this.release(projectile);
      for (const id of landingEffects.slice(0, 2)) BattleEffectPlay.playEffect(id, this.effContainer, toX, toY, 0);
    });
  }
}
