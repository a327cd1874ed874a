import { Setting } from '../../src/core/settings';
import { everyCity, isAtWar } from './cities';
import { changeAttack, isResetShown } from './counterattack';
import { framesOf } from '../player/frames';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { profileOf } from '../player/profile';
import { rankScores } from '../core/ranked';
import { numberSetting } from '../core/tables';
import { watchedCity } from './warReports';

// Ranking of the players who defend cities against NPC armies, by the groups that they have defeated. In a city that is
// attacked, players see its own defenders; elsewhere, those of all cities.

/** Groups that each player has defeated in all cities. During the counterattack its earlier rounds count too. */
function killsByDefender(server: GameServer): Record<string, number> {
  const sums: Record<string, number> = isResetShown(server) ? { ...changeAttack(server).kills } : {};
  for (const { army } of everyCity(server))
    for (const [uid, kills] of Object.entries(army?.defenders ?? {})) sums[uid] = (sums[uid] ?? 0) + kills;
  return sums;
}

on('ProtoCityWar_CityWarAtkNpcRankReq', (_request, { server, player }) => {
  const city = watchedCity(server, player);
  const here = city && isAtWar(city) ? city.army : undefined;
  const ranking = rankScores(here?.defenders ?? killsByDefender(server), here?.since).flatMap(([uid, kills]) => {
    const other = server.playerByUid(uid);
    if (!other) return [];
    const { name, icon } = profileOf(other);
    const worn = framesOf(other, server.now).worn;
    return [{ playerUid: BigInt(uid), playerName: name, icon: `${icon}:${worn}`, killNum: kills }];
  });
  const place = ranking.findIndex(({ playerUid }) => Number(playerUid) === player.uid);
  return {
    rank: ranking.slice(0, numberSetting(Setting.DEFENDERS_SHOWN)),
    selfRank: ranking[place],
    ranking: place + 1,
  };
});
