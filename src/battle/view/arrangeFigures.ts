import { BattleConfig } from '../sim/BattleConfig';
import type { BattleAniBase } from './BattleAniBase';
import { fillField } from './camera';
import { makeRoom } from './makeRoom';

/** After this number of steps, `arrangeFigures` hardly moves the figures any more. */
const SETTLING_STEPS = 150;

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
