import { splitList } from '../../src/core/splitList';
import type { Player } from '../core/Player';
import { row } from '../core/tables';

// The god beasts of a player. `godBeasts` has the requests.

/** A player's beasts. All of them share their tier and the levels of their skills. */
interface Beasts {
  active: number[];
  ridden: number;
  /** The tier, and the experience towards the next tier. */
  step: number;
  exp: number;
  skills: number[];
  stars: Record<string, number>;
}

export const beastsOf = (player: Player): Beasts =>
  player.slice('beasts', () => ({ active: [], ridden: 0, step: 0, exp: 0, skills: [], stars: {} }));

export const beastSkills = (id: number): number[] =>
  splitList((row('HORSE', id)?.sk ?? '').split(':')[1], '|').map(Number);
