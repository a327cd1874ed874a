import type { BattleAniBase } from './BattleAniBase';
import { BattleViewConfig } from './BattleViewConfig';
import { clamp } from '../../engine/clamp';

/** Horizontal and vertical distance in pixels below which two heroes hide each other. */
const HIDING_DISTANCE_X = 130;
const HIDING_DISTANCE_Y = 92;
/** Largest distance in pixels by which a hero is pushed aside in one step. */
const PUSH_PER_STEP = 4;
/** Used for `dx` 0: heroes at exactly the same place would have no direction in which they can be pushed. */
const SMALLEST_DX = 0.01;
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

/** The stretch with which armies would fill the field that have the size `armySize` with the current stretch. */
function stretchToFill(axis: 'x' | 'y', armySize: number, currentStretch: number, fieldSize: number): number {
  const least = axis === 'y' ? BattleViewConfig.FLATTENING : 1;
  const stretch = (currentStretch * fieldSize * FILLED_SHARE[axis]) / armySize;
  return least * clamp(stretch, 1, MAX_STRETCH[axis]);
}

/**
 * Moves and stretches the display so that the armies are in the middle of the field and fill it. Called in each step of
 * the battle, and each time it makes only a small part of the change.
 */
export function fillField(fighters: readonly BattleAniBase[]): void {
  if (fighters.length < 2) return;
  const { WIDTH, HEIGHT, SPREAD_X, SPREAD_Y, CAMERA } = BattleViewConfig;
  const adjust = (axis: 'x' | 'y', stretching: 'wide' | 'high', fieldSize: number, middleOfField: number) => {
    const positions = fighters.map((fighter) => fighter[axis]);
    const first = Math.min(...positions);
    const last = Math.max(...positions);
    const armySize = last - first || 1;
    const currentStretch = CAMERA[stretching];
    const targetStretch = stretchToFill(axis, armySize, currentStretch, fieldSize);
    CAMERA[stretching] += (targetStretch - currentStretch) * ADJUSTMENT_PER_STEP;
    const middleOfArmies = (first + last) / 2;
    CAMERA[axis] += (middleOfField - middleOfArmies) * ADJUSTMENT_PER_STEP;
  };
  adjust('x', 'wide', WIDTH, WIDTH * SPREAD_X.shownMiddle);
  adjust('y', 'high', HEIGHT, HEIGHT * SPREAD_Y.shownMiddle);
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
    for (let j = i + 1; j < heroes.length; j++) pushApart(heroes[i], heroes[j]);
  }
}

/** Moves two heroes a little apart if they hide each other: the nearer they are, the further. */
function pushApart(hero: BattleAniBase, other: BattleAniBase): void {
  // Distances in units of the hiding distance: from 1 on, both heroes are visible.
  const dx = (other.x - hero.x) / HIDING_DISTANCE_X || SMALLEST_DX;
  const dy = (other.y - hero.y) / HIDING_DISTANCE_Y;
  const distance = Math.hypot(dx, dy);
  if (distance >= 1) return;
  const pixels = PUSH_PER_STEP * (1 - distance);
  // `dx` and `dy` together have the length `distance`, and the push shall have the length `pixels`.
  const pushFactor = pixels / distance;
  hero.aside.x -= dx * pushFactor;
  hero.aside.y -= dy * pushFactor;
  other.aside.x += dx * pushFactor;
  other.aside.y += dy * pushFactor;
}
