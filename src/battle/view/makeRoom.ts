import type { BattleAniBase } from './BattleAniBase';

/** Two heroes closer than this hide each other. */
const WIDE = 130;
const HIGH = 92;
/** Of the way to enough room, in one step of the battle. */
const STEP = 4;
/** What is left of a side step that nobody asks for any more. */
const STAYS = 0.985;

/** Heroes who fight in one spot step aside on the screen, so that all of them are seen. The battle knows nothing of it. */
export function makeRoom(heroes: readonly BattleAniBase[]): void {
  for (const { aside } of heroes) {
    aside.x *= STAYS;
    aside.y *= STAYS;
  }
  for (let i = 0; i < heroes.length; i++) {
    for (let j = i + 1; j < heroes.length; j++) {
      const [one, other] = [heroes[i], heroes[j]];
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
