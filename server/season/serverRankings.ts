import { OWN_REALM, REALMS } from '../field/realms';
import { DAY } from '../../src/core/day';
import type { GameServer } from '../core/GameServer';
import { everyLegion, leaderOf, legionByUid, legionPowers } from '../legion/legions';
import { heroRows } from '../heroes/heroes';
import { nameOf } from '../lords/names';
import { rankScores } from '../core/ranked';
import { existingPlayer, type Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { type Season } from '../core/season';
import { RIVALS } from '../core/rivals';
import { POWER_RANKING } from '../core/Standings';
import { isComputerPlayer } from '../core/uids';
import { originOf, strangerUid } from '../lords/strangers';
import { translate } from '../core/translation';
import { readRivalry } from './rivalry';
import { seededRandom } from './serverWork';

// Rankings of the four servers of a season. Only this server is real. The players and legions of the other three are
// copies of its computer players: each has a uid of his own, from which his name, face and strength follow
// (`strangerBy`). So all rankings and maps show the same person.

/** A place in a ranking of the season. */
export interface Place {
  /** Uid of a player or a legion. */
  uid: number;
  name: string;
  icon: string;
  value: number;
  /** Number of the server to which the player or legion belongs. */
  realm: number;
}

const PLACES_PER_SERVER = 50;

const placeOfPlayer = (server: GameServer, uid: number, value: number): Place => {
  const { name, icon } = profileOf(existingPlayer(server, uid));
  return { uid, name, icon: `${icon}:0`, value, realm: OWN_REALM };
};

const rankingPlaces = (ranking: number) => (server: GameServer) =>
  server.standings
    .top(ranking, PLACES_PER_SERVER)
    .map(({ uid, score }) => placeOfPlayer(server, uid, Math.floor(score[0])));

/** Least and most points that a computer player earns for this server in a day. */
const COMPUTER_PLAYER_POINTS = [60, 260];

/**
 * The players of this server, by the points that they have earned for it. Those of computer players grow evenly through
 * the season.
 */
export function contributors(server: GameServer, season: Season): Place[] {
  const passedDays = (Math.min(server.now, season.end) - season.start) / DAY;
  const [least, most] = COMPUTER_PLAYER_POINTS;
  const pointsPerDay = (uid: number) => least + (most - least) * seededRandom(season.issue, uid);
  const computerPlayers = server.standings
    .top(POWER_RANKING, PLACES_PER_SERVER)
    .filter(({ uid }) => isComputerPlayer(uid))
    .map(({ uid }) => placeOfPlayer(server, uid, Math.floor(passedDays * pointsPerDay(uid))));
  const { points, since } = readRivalry(server, season);
  const players = rankScores(points, since).map(([uid, value]) => placeOfPlayer(server, uid, value));
  return [...players, ...computerPlayers].filter(({ value }) => value > 0).sort((a, b) => b.value - a.value);
}

/** The legions of this server, by their power. */
function legionPlaces(server: GameServer): Place[] {
  const powers = legionPowers(server);
  return everyLegion(server)
    .map(({ uid, name, flag }) => ({ uid, name, icon: flag, value: Math.floor(powers[uid] ?? 0), realm: OWN_REALM }))
    .sort((a, b) => b.value - a.value);
}

const LEGIONS = 4;

/** Strength of a player of another server, as a share of the strength of the computer player whom he copies. */
const strengthShareOf = (uid: number, realm: number): number => RIVALS[realm].strength * (0.85 + seededRandom(uid) / 5);

function faceOf(uid: number): number {
  const faces = heroRows().filter(({ isShow }) => isShow);
  return faces[uid % faces.length].id;
}

/**
 * Copies an entry of a ranking for another server. Name and face follow from the uid, so that all rankings show the
 * same person.
 */
const copiedPlace = (realm: number, model: Place, isLegion: boolean): Place => {
  const uid = strangerUid(realm, model.uid);
  const value = Math.floor(model.value * strengthShareOf(uid, realm));
  if (isLegion) return { ...model, uid, name: translate("{s1}'s Host", nameOf(uid)), value, realm };
  return { uid, name: nameOf(uid), icon: `${faceOf(uid)}:0`, value, realm };
};

/**
 * Name, face, server and strength of a player of another server. `like` is the uid of the computer player whom he
 * copies. Null for all other uids.
 */
export function strangerBy(uid: number) {
  const origin = originOf(uid);
  return origin && { ...origin, name: nameOf(uid), icon: faceOf(uid), share: strengthShareOf(uid, origin.realm) };
}

/**
 * The player whose heroes and troops belong to `uid`. A player of another server has those of the computer player whom
 * he copies.
 */
export const armyOwner = (server: GameServer, uid: number): Player | null =>
  server.playerByUid(uid) ?? server.playerByUid(originOf(uid)?.like ?? 0);

const HERO_POWER = 301;
/** Functions that return the rankings of this server, by the column `ranktype` of `CROSSS_RANK`. */
const BOARDS: Record<number, (server: GameServer, season: Season) => Place[]> = {
  1: rankingPlaces(POWER_RANKING),
  2: contributors,
  3: rankingPlaces(HERO_POWER),
  [LEGIONS]: legionPlaces,
};

/** A ranking of all four servers. The other three are simulated: their places are copies of places of this server. */
export function rankingOfAllServers(server: GameServer, season: Season, type: number): Place[] {
  const ownPlaces = BOARDS[type]?.(server, season) ?? [];
  const isOfLegions = type === LEGIONS;
  // The simulated rankings of other servers have copies of computer players only. A stronger copy of a real player would
  // keep him from ever being first.
  const isOfComputerPlayer = ({ uid }: Place) =>
    isComputerPlayer(isOfLegions ? leaderOf(legionByUid(server, uid)!) : uid);
  const models = ownPlaces.filter(isOfComputerPlayer).slice(0, PLACES_PER_SERVER);
  const otherRealms = REALMS.filter((realm) => realm !== OWN_REALM);
  const copies = otherRealms.flatMap((realm) => models.map((model) => copiedPlace(realm, model, isOfLegions)));
  return [...ownPlaces, ...copies].sort((a, b) => b.value - a.value);
}
