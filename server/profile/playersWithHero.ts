import { heroInfosOf, legionMark } from '../battle/contestants';
import { attributesOf, LEVEL } from '../player/attributes';
import { portraitOf } from '../player/frames';
import { on } from '../core/handlers';
import type { GameServer } from '../core/GameServer';
import { profileOf } from '../player/profile';
import { POWER_RANKING } from '../core/Standings';
import { existingPlayer } from '../core/Player';
import { teamPower, heroesByPower } from '../heroes/heroPower';
import { MAX_SHOWN } from './otherPlayers';

// Who has a certain hero: the strongest players with this hero in their best team.

const MAX_PLAYERS = 10;
/** Number of the strongest players among whom a hero is searched for. */
const PLAYERS_SEARCHED = 100;

/** Result of `playersWith` for all heroes, and when it was computed, in server seconds. */
const playersByHero = new WeakMap<GameServer, { time: number; uids: Map<number, number[]> }>();
const SECONDS_KEPT = 300;

/**
 * Uids of the strongest players who have this hero in their best team. Finding them takes long, so it is done for all
 * heroes together and kept for five minutes.
 */
function playersWith(server: GameServer, heroId: number): number[] {
  const kept = playersByHero.get(server);
  if (kept && Math.abs(server.now - kept.time) <= SECONDS_KEPT) return kept.uids.get(heroId) ?? [];
  const uids = new Map<number, number[]>();
  for (const { uid } of server.standings.top(POWER_RANKING, PLAYERS_SEARCHED)) {
    const bestTeam = heroesByPower(existingPlayer(server, uid)).slice(0, MAX_SHOWN);
    for (const { hero } of bestTeam) uids.set(hero.id, [...(uids.get(hero.id) ?? []), uid]);
  }
  playersByHero.set(server, { time: server.now, uids });
  return uids.get(heroId) ?? [];
}

/** The strongest players who have this hero in their best team, with those teams. */
on('ProtoCampaign_CampaignGetArenaHeroReq', ({ defId }, { server, now }) => {
  const userList = [];
  for (const uid of playersWith(server, defId)) {
    const other = existingPlayer(server, uid);
    const best = heroesByPower(other).slice(0, MAX_SHOWN);
    if (!best.some(({ hero }) => hero.id === defId)) continue;
    userList.push({
      playerUid: uid,
      name: profileOf(other).name,
      level: attributesOf(other)[LEVEL],
      power: teamPower(other, best),
      headFrame: portraitOf(other, now),
      ...legionMark(server, other),
      heroInfo: heroInfosOf(best.map(({ hero }) => hero)),
    });
    if (userList.length === MAX_PLAYERS) break;
  }
  return { userList };
});
