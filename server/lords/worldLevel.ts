import { Setting } from '../../src/core/settings';
import { expRateOf } from '../../src/player/rules';
import { resetsOf } from '../cities/counterattack';
import { WORLD_LEVEL } from '../player/attributes';
import { gameDay } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { everySecond } from '../core/seconds';
import type { DeepReadonly } from '../core/Slices';
import { LEVEL_RANKING } from '../core/Standings';
import { numberSetting, table } from '../core/tables';
import { computerPlayersReady } from './presence';

/** What a new world begins with. */
const FIRST_LEVEL = 20;
const LEADERS = 105005;

interface Growth {
  day: number;
  /** Since which day it has had which level, the newest last. */
  rises: [day: number, level: number][];
}

const first = (): Growth => ({ day: -1, rises: [[0, FIRST_LEVEL]] });

/** It follows the lords who have come furthest, changes only with the day and never falls. */
function growthOf(server: GameServer): DeepReadonly<Growth> {
  const known = server.world.look('worldLevel', first);
  const day = gameDay(server.now);
  if (known.day === day || !computerPlayersReady(server)) return known;
  const leaders = server.standings.top(LEVEL_RANKING, numberSetting(LEADERS)).map(({ score }) => score[0]);
  const level = Math.floor(leaders.reduce((sum, one) => sum + one, 0) / leaders.length);
  const own = server.world.slice('worldLevel', first);
  own.day = day;
  if (level > own.rises.at(-1)![1]) {
    own.rises.push([day, level]);
    server.pushToAll('ProtoPlayer_PlayerSyncLocalAttrReq', { attrs: { [WORLD_LEVEL]: level } });
  }
  // The first to ask today may be within `read`, where changes are not saved by themselves.
  server.world.save();
  return own;
}

/** What the whole world has grown to, or had at a time: enemies and rewards rise with it. */
export function worldLevel(server: GameServer, at = server.now): number {
  const { rises } = growthOf(server);
  return (rises.findLast(([day]) => day <= gameDay(at)) ?? rises[0])[1];
}

everySecond((server) => void worldLevel(server));

const BEHIND_THE_WORLD = 1;
const BY_RESETS = 2;

/** It rises each time the world was thrown back, and with it the experience of all. */
export function levelOfServer(clock: Pick<GameServer, 'now' | 'openedAt'>) {
  const levels = [...table('WORLD_EXP_RATE').values()].filter(({ type }) => type === BY_RESETS);
  return levels[Math.min(resetsOf(clock), levels.length - 1)];
}

/** What a player gains more, in ten-thousandths. */
export function experienceBonus(server: GameServer, level: number): number {
  const rates = [...table('WORLD_EXP_RATE').values()];
  const behind = expRateOf(rates, BEHIND_THE_WORLD, worldLevel(server) - level, level);
  return levelOfServer(server).rate + (level >= numberSetting(Setting.BONUSES_FROM_LEVEL) ? (behind?.rate ?? 0) : 0);
}
