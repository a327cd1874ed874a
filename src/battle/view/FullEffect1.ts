import { timer } from '../../engine/Timers';
import { BattleFormula } from '../sim/BattleFormula';
import type { BattleEffectPlay } from './BattleEffectPlay';
import { SpecialEffPlay } from './SpecialEffPlay';

const FLIGHT_PIXELS = 2000;
const RING_MS = 3100;
/** Directions of a ring's projectiles, relative to the first one. Two of them fly in the same direction. */
const ANGLES_FROM_FIRST = [0, 45, 135, 270, 90, 315, 225, 180, 180];

/**
 * Rings of projectiles that fly away from the caster. Each entry of `paramsPlay` describes one ring: angle of its first
 * projectile, delay in ms, speed in pixels per second.
 */
export class FullEffect1 extends SpecialEffPlay {
  private ringsLeft = 0;

  protected begin(): void {
    this.ringsLeft = this.paramsPlay.length;
    this.paramsPlay.forEach((_, i) => {
      const [angle, delay, speed] = this.fields(i);
      timer.once(delay, this, this.fire, [angle, speed], false);
    });
  }

  /** Fires one ring: projectiles in all directions, the first at `firstAngle`. */
  private fire(firstAngle: number, speed: number): void {
    const { x, y } = this.unit;
    const flightMs = Math.ceil((FLIGHT_PIXELS / speed) * 1000);
    const ring: BattleEffectPlay[] = [];
    const [projectileEffect] = this.paramsEff;
    for (const fromFirst of ANGLES_FROM_FIRST) {
      const angle = (firstAngle + fromFirst) % 360;
      const [toX, toY] = BattleFormula.getPointByAngleDis([x, y], angle, FLIGHT_PIXELS);
      const projectile = this.piece(projectileEffect, x, y, toX, toY, flightMs, angle);
      if (projectile) ring.push(projectile);
    }
    // `false` keeps the timers of the other rings.
    timer.once(RING_MS, this, this.clearRing, [ring], false);
  }

  private clearRing(ring: BattleEffectPlay[]): void {
    for (const piece of ring) this.release(piece);
    if (--this.ringsLeft === 0) this.complete();
  }
}
