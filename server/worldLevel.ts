import { resetsOf } from './counterattack';
import type { GameServer } from './GameServer';
import { table } from './tables';

/** What the whole server has grown to; rewards rise with it. */
export const WORLD_LEVEL = 20;

const BY_RESETS = 2;

/** It rises each time the world was thrown back, and with it the experience of all. */
export function levelOfServer(clock: Pick<GameServer, 'now' | 'openedAt'>) {
  const levels = [...table('WORLD_EXP_RATE').values()].filter(({ type }) => type === BY_RESETS);
  return levels[Math.min(resetsOf(clock), levels.length - 1)];
}
