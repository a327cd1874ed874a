import type { PointData } from 'pixi.js';
import type { BattleAniBase } from './BattleAniBase';
import { BattleViewLogic } from './BattleViewLogic';
import { clamp } from '../../engine/clamp';

/**
 * Horizontal and vertical distance in pixels below which two heroes of a side, or their health bars, hide each other.
 */
const HERO_ROOM = { x: 180, y: 158 };
/** Heroes of different sides stand further apart, so that their soldiers have room between them. */
const ENEMY_ROOM = { x: 250, y: 158 };
/** The same for the feet of a soldier and the middle of a hero. */
const SOLDIER_ROOM = { x: 100, y: 84 };
/** The same for two soldiers. */
const RANK_ROOM = { x: 42, y: 26 };
/** Height of a hero's middle above his feet. */
const HERO_MIDDLE = 40;
/** Largest distance in pixels by which a figure is pushed aside in one step. */
const PUSH_PER_STEP = 10;
/** Horizontal distance in pixels from which one of two opponents clearly stands left of the other. */
const CLEAR_ORDER = 20;
/** How much stronger figures are pushed sideways than up or down. */
const SIDEWAYS = 2.5;
const NO_PUSH = { x: 0, y: 0 };
/** Used for `dx` 0: figures at exactly the same place would have no direction in which they can be pushed. */
const SMALLEST_DX = 0.01;
/** Share of the displacement that remains after each step, so that heroes return to their real positions. */
const REMAINING_DISPLACEMENT = 0.985;

/**
 * Moves figures apart that stand at the same place, and soldiers away from heroes, so that all heroes are visible. Only
 * the display changes, not the battle.
 */
export function makeRoom(heroes: readonly BattleAniBase[], soldiers: readonly BattleAniBase[]): void {
  for (const { aside } of [...heroes, ...soldiers]) {
    aside.x *= REMAINING_DISPLACEMENT;
    aside.y *= REMAINING_DISPLACEMENT;
  }
  pushApart(heroes, (one, other) => (areEnemies(one, other) ? ENEMY_ROOM : HERO_ROOM));
  pushApart(soldiers, () => RANK_ROOM);
  for (const { aside, x, y } of soldiers) {
    for (const hero of heroes) {
      const heroMiddle = { x: hero.x, y: hero.y - HERO_MIDDLE * hero.baseScale };
      const push = pushFrom(heroMiddle, { x, y }, SOLDIER_ROOM, hero.baseScale);
      aside.x += push.x;
      aside.y += push.y;
    }
  }
}

const areEnemies = (one: BattleAniBase, other: BattleAniBase): boolean => one.data!.isAtt !== other.data!.isAtt;

/** Moves figures of the same kind away from each other. `roomOf` returns the room that two of them need. */
function pushApart(
  figures: readonly BattleAniBase[],
  roomOf: (one: BattleAniBase, other: BattleAniBase) => PointData,
): void {
  for (let i = 0; i < figures.length; i++) {
    for (let j = i + 1; j < figures.length; j++) {
      // Leaders are shown larger.
      const size = Math.max(figures[i].baseScale, figures[j].baseScale);
      const push = pushFrom(figures[i], figures[j], roomOf(figures[i], figures[j]), size);
      if (push === NO_PUSH) continue;
      const { y } = push;
      // Opponents face each other, so none may be pushed past the other.
      const x = areEnemies(figures[i], figures[j]) ? Math.abs(push.x) * orderOf(figures[i], figures[j]) : push.x;
      figures[j].aside.x += x;
      figures[j].aside.y += y;
      figures[i].aside.x -= x;
      figures[i].aside.y -= y;
    }
  }
}

/** From -1 to 1: whether `other` is left or right of `one` in the battle, where figures are not moved apart. */
function orderOf(one: BattleAniBase, other: BattleAniBase): number {
  const distance = BattleViewLogic.getX(other.data!.x) - BattleViewLogic.getX(one.data!.x);
  return clamp(distance / CLEAR_ORDER, -1, 1);
}

/** The push that a figure gets away from another one in this step. The more they hide each other, the longer it is. */
function pushFrom(other: PointData, figure: PointData, room: PointData, size: number): PointData {
  const [pixelsAside, pixelsBelow] = [figure.x - other.x, figure.y - other.y];
  // Most figures are far from each other, so the cheapest check comes first.
  if (Math.abs(pixelsBelow) >= room.y * size || Math.abs(pixelsAside) >= room.x * size) return NO_PUSH;
  // Distances in units of the room that they need: from 1 on, both are visible.
  const dx = pixelsAside / (room.x * size) || SMALLEST_DX;
  const dy = pixelsBelow / (room.y * size);
  if (dx * dx + dy * dy >= 1) return NO_PUSH;
  const pixels = PUSH_PER_STEP * (1 - Math.hypot(dx, dy));
  // The field is wider than high, so figures rather move sideways.
  const sideways = SIDEWAYS * dx;
  const length = Math.hypot(sideways, dy);
  return { x: (sideways * pixels) / length, y: (dy * pixels) / length };
}
