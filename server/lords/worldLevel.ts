import { Setting } from '../../src/core/settings';
import { expRateOf } from '../../src/player/rules';
import { resetsOf } from '../cities/counterattack';
import type { GameServer } from '../core/GameServer';
import { numberSetting, table } from '../core/tables';

/** What the whole server has grown to; rewards rise with it. */
export const WORLD_LEVEL = 20;

const BEHIND_THE_WORLD = 1;
const BY_RESETS = 2;

/** It rises each time the world was thrown back, and with it the experience of all. */
export function levelOfServer(clock: Pick<GameServer, 'now' | 'openedAt'>) {
  const levels = [...table('WORLD_EXP_RATE').values()].filter(({ type }) => type === BY_RESETS);
  return levels[Math.min(resetsOf(clock), levels.length - 1)];
}

/** What a player gains more, in ten-thousandths. */
export function experienceBonus(clock: Pick<GameServer, 'now' | 'openedAt'>, level: number): number {
  const rates = [...table('WORLD_EXP_RATE').values()];
  const behind = expRateOf(rates, BEHIND_THE_WORLD, WORLD_LEVEL - level, level);
  return levelOfServer(clock).rate + (level >= numberSetting(Setting.BONUSES_FROM_LEVEL) ? (behind?.rate ?? 0) : 0);
}
