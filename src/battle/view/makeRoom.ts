import type { BattleAniBase } from './BattleAniBase';
import { BattleViewConfig } from './BattleViewConfig';

/** Two heroes closer than this hide each other. */
const WIDE = 130;
const HIGH = 92;
/** Of the way to enough room, in one step of the battle. */
const STEP = 4;
/** What is left of a side step that nobody asks for any more. */
const STAYS = 0.985;

/** Of the way to where everybody should be, in one step of the battle. */
const FOLLOWS = 0.012;
/** The part of the field that the armies should take, and how much further apart they may be shown for it. */
const FILLED = { x: 0.72, y: 0.52 };
const APART = { x: 1.35, y: 1.3 };

/** Keeps the armies in the middle of the field, and makes them fill it. */
export function follow(fighters: readonly BattleAniBase[]): void {
  if (fighters.length < 2) return;
  const { WIDTH, HEIGHT, SPREAD_X, SPREAD_Y, CAMERA } = BattleViewConfig;
  const look = (axis: 'x' | 'y', apart: 'wide' | 'high', size: number, middle: number) => {
    const places = fighters.map((one) => one[axis]);
    const from = Math.min(...places);
    const to = Math.max(...places);
    const wanted = (CAMERA[apart] * size * FILLED[axis]) / (to - from || 1);
    CAMERA[apart] += (Math.max(1, Math.min(APART[axis], wanted)) - CAMERA[apart]) * FOLLOWS;
    CAMERA[axis] += (size * middle - (from + to) / 2) * FOLLOWS;
  };
  look('x', 'wide', WIDTH, SPREAD_X[2]);
  look('y', 'high', HEIGHT, SPREAD_Y[2]);
}

/** Heroes who fight in one spot step aside on the screen, so that all of them are seen. The battle knows nothing of it. */
export function makeRoom(heroes: readonly BattleAniBase[]): void {
  for (const { aside } of heroes) {
    aside.x *= STAYS;
    aside.y *= STAYS;
  }
  for (let i = 0; i < heroes.length; i++) {
    for (let j = i + 1; j < heroes.length; j++) {
      const one = heroes[i];
      const other = heroes[j];
      const x = (other.x - one.x) / WIDE || 0.01;
      const y = (other.y - one.y) / HIGH;
      const distance = Math.hypot(x, y);
      if (distance >= 1) continue;
      const push = (STEP * (1 - distance)) / distance;
      one.aside.x -= x * push;
      one.aside.y -= y * push;
      other.aside.x += x * push;
      other.aside.y += y * push;
    }
  }
}
