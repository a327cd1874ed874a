import type { BattleAniBase } from './BattleAniBase';
import { BattleViewConfig } from './BattleViewConfig';

/** Horizontal and vertical distance in pixels below which two heroes hide each other. */
const HIDING_DISTANCE_X = 130;
const HIDING_DISTANCE_Y = 92;
/** Largest distance in pixels by which a hero is pushed aside in one step. */
const PUSH_PER_STEP = 4;
/** Share of the displacement that remains after each step, so that heroes return to their real positions. */
const REMAINING_DISPLACEMENT = 0.985;

/** Share of the remaining change of `CAMERA` that is made in each step, so that the display moves smoothly. */
const ADJUSTMENT_PER_STEP = 0.012;
/**
 * Share of the field that the armies should fill, and the largest factors by which the display is stretched to reach
 * this share.
 */
const FILLED_SHARE = { x: 0.72, y: 0.52 };
const MAX_STRETCH = { x: 1.35, y: 1.3 };

/** Moves and stretches the display so that the armies are in the middle of the field and fill it. */
export function fillField(fighters: readonly BattleAniBase[]): void {
  if (fighters.length < 2) return;
  const { WIDTH, HEIGHT, SPREAD_X, SPREAD_Y, CAMERA } = BattleViewConfig;
  const look = (axis: 'x' | 'y', apart: 'wide' | 'high', size: number, middle: number) => {
    const places = fighters.map((one) => one[axis]);
    const from = Math.min(...places);
    const to = Math.max(...places);
    const wanted = (CAMERA[apart] * size * FILLED_SHARE[axis]) / (to - from || 1);
    CAMERA[apart] += (Math.max(1, Math.min(MAX_STRETCH[axis], wanted)) - CAMERA[apart]) * ADJUSTMENT_PER_STEP;
    CAMERA[axis] += (size * middle - (from + to) / 2) * ADJUSTMENT_PER_STEP;
  };
  look('x', 'wide', WIDTH, SPREAD_X[2]);
  look('y', 'high', HEIGHT, SPREAD_Y[2]);
}

/**
 * Moves heroes apart who stand at the same place, so that all are visible. Only the display changes, not the battle.
 */
export function makeRoom(heroes: readonly BattleAniBase[]): void {
  for (const { aside } of heroes) {
    aside.x *= REMAINING_DISPLACEMENT;
    aside.y *= REMAINING_DISPLACEMENT;
  }
  for (let i = 0; i < heroes.length; i++) {
    for (let j = i + 1; j < heroes.length; j++) {
      const hero = heroes[i];
      const other = heroes[j];
      const x = (other.x - hero.x) / HIDING_DISTANCE_X || 0.01;
      const y = (other.y - hero.y) / HIDING_DISTANCE_Y;
      const distance = Math.hypot(x, y);
      if (distance >= 1) continue;
      const push = (PUSH_PER_STEP * (1 - distance)) / distance;
      hero.aside.x -= x * push;
      hero.aside.y -= y * push;
      other.aside.x += x * push;
      other.aside.y += y * push;
    }
  }
}
