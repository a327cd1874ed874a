import { rankScores } from '../core/ranked';
import { Setting } from '../../src/core/settings';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { heroesInTeam } from '../battle/contestants';
import { attributesOf, LEVEL } from '../player/attributes';
import type { GameServer } from '../core/GameServer';
import { legionOf } from '../legion/legions';
import { existingPlayer, type Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { numberSetting } from '../core/tables';
import { powerOf } from '../heroes/heroPower';
import { RINGS, type Walker, contestOf, healthOf } from './ringContest';

// The contest for the rings as clients show it: the rings with their holders, the teams on their way, and the ranking.

/**
 * A ring for clients, with the team that holds it. After an attack `attackText` describes it as "ring,attacker,his
 * points,holder,his points".
 */
export function ringRecord(
  server: GameServer,
  ring: string,
  attackText = '',
): Init<Messages['ProtoActivity.ActArenaTargetC']> {
  const holder = contestOf(server).berths[ring];
  const player = holder && server.playerByUid(holder.uid);
  if (!player) return { target: ring, info: attackText };
  const heroes = heroesInTeam(player, holder.heroes);
  const legion = legionOf({ server, player });
  return {
    target: ring,
    info: attackText,
    playerUid: player.uid,
    teamId: holder.team,
    name: profileOf(player).name,
    heroTid: heroes[0]?.id ?? profileOf(player).icon,
    hps: heroes.map(({ uid, id }) => `${id},${healthOf(holder, uid)}`).join(';'),
    winTime: Math.floor(holder.since * 1000),
    winCount: holder.wins,
    easyWins: holder.easyWins ?? 0,
    gs: powerOf(player, heroes),
    lv: attributesOf(player)[LEVEL],
    factionPre: legion?.tag ?? '',
    factionName: legion?.name ?? '',
  };
}

export const sendRing = (server: GameServer, ring: string, attackText = '') =>
  server.pushToAll('ProtoActivity_ActArenaTargetUpReq', { actArenaTargetC: ringRecord(server, ring, attackText) });

export const walkerRecord = (server: GameServer, walker: Walker): Init<Messages['ProtoActivity.ActArenaAtkGroupC']> => {
  const player = existingPlayer(server, walker.uid);
  return {
    playerUid: walker.uid,
    teamId: walker.team,
    heroTid: heroesInTeam(player, walker.heroes)[0]?.id ?? profileOf(player).icon,
    state: 1,
    infos: [walker.target, walker.from, String(Math.floor(walker.end * 1000))],
  };
};

// Ranking

export function ranking(server: GameServer) {
  const { points, since } = contestOf(server);
  return rankScores(points, since);
}

export const placeOf = (server: GameServer, player: Player) =>
  ranking(server).findIndex(([uid]) => uid === player.uid) + 1;

/** The first `count` places of the ranking, for clients. */
export function rankRecords(
  server: GameServer,
  count = numberSetting(Setting.LIMIT_ARENA_ROWS),
): Init<Messages['ProtoActivity.ActArenaRankC']>[] {
  return ranking(server)
    .slice(0, count)
    .map(([playerUid, point], i) => ({
      rank: i + 1,
      point,
      name: profileOf(existingPlayer(server, playerUid)).name,
      playerUid,
    }));
}

/** Kinds of rankings that are sent to clients. */
export const WHOLE_RANKING = 1;
const LEADERS = 2;

/** Sends the leaders to all players, and to each his own place and points. */
export function sendRanks(server: GameServer): void {
  const leaders = rankRecords(server, RINGS.length);
  const { points } = contestOf(server);
  const places = new Map(ranking(server).map(([uid], i) => [uid, i + 1]));
  for (const connection of server.everyone) {
    const uid = connection.player?.uid ?? 0;
    server.pushTo([connection], 'ProtoActivity_ActArenaGetRankReq', {
      rankList: leaders,
      myRank: places.get(uid) ?? 0,
      point: points[uid] ?? 0,
      type: LEADERS,
    });
  }
}
