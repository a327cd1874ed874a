import { Setting } from '../../src/core/settings';
import { expRateOf } from '../../src/player/rules';
import { resetsOf } from '../cities/counterattack';
import { WORLD_LEVEL } from '../player/attributes';
import { gameDay } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { everySecond } from '../core/seconds';
import { LEVEL_RANKING } from '../core/Standings';
import { numberSetting, table } from '../core/tables';
import { computerPlayersReady } from './presence';

// The level of the world, which follows the leading players, and the level of the server, which rises with the
// counterattacks of the NPC legion. Players below them get more experience.

/** The level of a new world. */
const FIRST_LEVEL = 20;
const LEADERS_SETTING = 105005;

interface Growth {
  day: number;
  /** The days on which the level rose, with the new level; the newest is last. */
  rises: [day: number, level: number][];
}

const first = (): Growth => ({ day: -1, rises: [[0, FIRST_LEVEL]] });

/** Raises the world's level to the average level of the leading players. The level of the world never falls. */
function updateGrowth(server: GameServer): Growth {
  const levels = server.standings.top(LEVEL_RANKING, numberSetting(LEADERS_SETTING)).map(({ score }) => score[0]);
  const level = Math.floor(levels.reduce((sum, levelOfLeader) => sum + levelOfLeader, 0) / levels.length);
  const growth = server.world.slice('worldLevel', first);
  growth.day = gameDay(server.now);
  const [, levelBefore] = growth.rises.at(-1)!;
  if (level > levelBefore) {
    growth.rises.push([growth.day, level]);
    server.pushToAll('ProtoPlayer_PlayerSyncLocalAttrReq', { attrs: { [WORLD_LEVEL]: level } });
  }
  // The first request of the day may run within `read`, where changes are not saved automatically.
  server.world.save();
  return growth;
}

/** The level of the world now or at an earlier time. The first call of each new day brings it up to date. */
export function worldLevel(server: GameServer, at = server.now): number {
  const savedGrowth = server.world.look('worldLevel', first);
  const isUpToDate = savedGrowth.day === gameDay(server.now);
  const { rises } = isUpToDate || !computerPlayersReady(server) ? savedGrowth : updateGrowth(server);
  return (rises.findLast(([day]) => day <= gameDay(at)) ?? rises[0])[1];
}

everySecond((server) => void worldLevel(server));

const BEHIND_THE_WORLD = 1;
const BY_RESETS = 2;

/**
 * The level of the server. It rises each time all cities have fallen to the NPC legion in its counterattack, and with
 * it the experience that every player gets.
 */
export function levelOfServer(clock: Pick<GameServer, 'now' | 'openedAt'>) {
  const levels = [...table('WORLD_EXP_RATE').values()].filter(({ type }) => type === BY_RESETS);
  return levels[Math.min(resetsOf(clock), levels.length - 1)];
}

/** The additional experience of a player, in ten-thousandths. */
export function experienceBonus(server: GameServer, level: number): number {
  const rates = [...table('WORLD_EXP_RATE').values()];
  const behind = expRateOf(rates, BEHIND_THE_WORLD, worldLevel(server) - level, level);
  return levelOfServer(server).rate + (level >= numberSetting(Setting.BONUSES_FROM_LEVEL) ? (behind?.rate ?? 0) : 0);
}
