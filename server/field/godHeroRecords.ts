import { byScore, Legends, PLACES_SHOWN } from '../../src/events/godHeroRules';
import { cellOfKey } from '../../src/fieldmap/grid';
import { listOfCoffers } from './coffers';
import { OWN_REALM, REALMS } from './realms';
import { type Hunt, huntsOf } from './legends';
import type { GameServer } from '../core/GameServer';
import { on, onLogin } from '../core/handlers';
import { membershipOf } from '../legion/legions';
import { profileOf } from '../player/profile';
import { isSeasonOn as isSeason } from '../core/season';
import { RIVALS } from '../core/rivals';
import { existingRow } from '../core/tables';

// What clients receive about the hunts for legendary heroes: the heroes on the map, and the rankings of the players and
// of the servers. `godHeroes` runs the hunts.

export const HUNT_TYPES = [Legends.MISSION, Legends.WEEKLY] as const;
export type HuntType = (typeof HUNT_TYPES)[number];

/** The heroes of the present wave for clients; an empty list without a hunt. */
export const listOf = (server: GameServer, godHeroType: number) => {
  const { heroes = [], came = 0 } = (huntsOf(server)[godHeroType] as Hunt | undefined) ?? {};
  return {
    godHeroType,
    godHeroInfo: heroes.map(({ element, key, health }) => {
      const { x, y } = cellOfKey(key);
      return {
        elementId: element,
        godHeroName: existingRow('HLMAPELEMENT', element).name,
        godHeroCoordinateStr: `${x}_${y}`,
        godHeroTime: came * 1000,
        godHeroState: Math.ceil(health),
      };
    }),
  };
};

/** The hunters and their scores, the best first. */
export const ranked = (hunt: Hunt | undefined) =>
  Object.entries(hunt?.scores ?? {})
    .map(([uid, score]) => ({ uid: Number(uid), ...score }))
    .sort(byScore);

/**
 * Ranking of the servers: of all four in a season, otherwise only this one. The other servers are simulated: one that is
 * 1.2 times as strong as this server has 1.2 times its score.
 */
export function byServer(server: GameServer, hunt: Hunt | undefined) {
  const hunters = ranked(hunt);
  const ownScore = hunters.reduce((sum, { score }) => sum + score, 0);
  const serverIds = isSeason(server) ? REALMS : [OWN_REALM];
  return serverIds
    .map((serverId) => ({
      serverId,
      name: RIVALS[serverId].name,
      ts: hunters[0]?.ts ?? 0,
      score: Math.floor(ownScore * RIVALS[serverId].strength),
    }))
    .filter(({ score }) => score > 0)
    .sort(byScore);
}

/** Entries of the ranking for clients. */
export const scoreRecords = (server: GameServer, entries: ReturnType<typeof ranked>) => ({
  godHeroRank: entries.flatMap(({ uid, score, ts }) => {
    const player = server.playerByUid(uid);
    if (!player) return [];
    const factionId = membershipOf(player).legion;
    return { playerUid: uid, score, ts, serverId: OWN_REALM, name: profileOf(player).name, factionId };
  }),
});

const topScores = (server: GameServer, type: number) =>
  scoreRecords(server, ranked(huntsOf(server)[type]).slice(0, PLACES_SHOWN));

onLogin((context) => {
  for (const type of HUNT_TYPES)
    if (huntsOf(context.server)[type])
      context.pushAfter('ProtoGodHero_TreasureGodHeroGetIntoReq', listOf(context.server, type));
});
on('ProtoGodHero_TreasureGodHeroGetIntoReq', ({ godHeroType }, { server }) =>
  godHeroType === Legends.BOXES ? listOfCoffers(server) : listOf(server, godHeroType),
);
on('ProtoGodHero_TreasureGodHeroRankReq', ({ godHeroType, server: scope }, { server }) => ({
  godHeroType,
  server: scope,
  ...(scope ? { godHeroRank: byServer(server, huntsOf(server)[godHeroType]) } : topScores(server, godHeroType)),
}));
on('ProtoGodHero_TreasureUpdateGodHeroRankReq', ({ godHeroType }, { server }) => ({
  godHeroType,
  ...topScores(server, godHeroType),
}));
