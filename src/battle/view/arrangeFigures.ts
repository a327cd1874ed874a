import { clamp } from '../../engine/clamp';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleAniBase } from './BattleAniBase';
import { BattleViewConfig } from './BattleViewConfig';
import { makeRoom } from './makeRoom';

// Where the figures of the units stand on the screen: so that all heroes are visible (`makeRoom`), and so that the
// armies fill the battlefield. For this, all positions are moved and stretched (`BattleViewConfig.CAMERA`).

/** After this number of steps, `arrangeFigures` hardly moves the figures any more. */
const SETTLING_STEPS = 150;

/** Share of the remaining change of `CAMERA` that is made in each step, so that the display moves smoothly. */
const ADJUSTMENT_PER_STEP = 0.03;
/**
 * Share of the field that the armies should fill, and the largest factors by which the display is stretched to reach
 * this share.
 */
const FILLED_SHARE = { x: 0.78, y: 0.46 };
const MAX_STRETCH = { x: 1.9, y: 1.7 };

/**
 * Moves heroes apart who stand at the same place, and adapts the display so that the armies fill the field. Called in
 * each step of the battle. The figures take their new positions the next time that they are placed.
 */
export function arrangeFigures(all: readonly BattleAniBase[]): void {
  const figures = all.filter((ani) => ani.alive);
  const isHero = (ani: BattleAniBase) => ani.data!.type === BattleConfig.UNIT_TYPE_HERO;
  makeRoom(
    figures.filter(isHero),
    figures.filter((ani) => !isHero(ani)),
  );
  // Only the main soldier of a group counts.
  fillField(figures.filter((ani) => ani.data!.armyMain));
}

/** Moves all figures to their places at once, so that no hero hides another one when the battle begins. */
export function settleFigures(all: readonly BattleAniBase[]): void {
  for (let step = 0; step < SETTLING_STEPS; step++) {
    for (const ani of all) ani.pos(ani.data!.x, ani.data!.y);
    arrangeFigures(all);
  }
}

/** Undoes what `fillField` has changed for the last armies. Called before each wave. */
export function resetCamera(): void {
  Object.assign(BattleViewConfig.CAMERA, { x: 0, y: 0, wide: 1, high: BattleViewConfig.FLATTENING });
}

/**
 * Moves and stretches the display so that the armies are in the middle of the field and fill it. Called in each step of
 * the battle, and each time it makes only a small part of the change.
 */
export function fillField(fighters: readonly BattleAniBase[]): void {
  if (fighters.length < 2) return;
  const { WIDTH, HEIGHT, SPREAD_X, FEET, CAMERA } = BattleViewConfig;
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
  adjust('y', 'high', HEIGHT, (FEET.top + FEET.bottom) / 2);
}

/** The stretch with which armies would fill the field that have the size `armySize` with the current stretch. */
function stretchToFill(axis: 'x' | 'y', armySize: number, currentStretch: number, fieldSize: number): number {
  const least = axis === 'y' ? BattleViewConfig.FLATTENING : 1;
  const stretch = (currentStretch * fieldSize * FILLED_SHARE[axis]) / armySize;
  return least * clamp(stretch, 1, MAX_STRETCH[axis]);
}
