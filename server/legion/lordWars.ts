import { HOUR } from '../../src/core/day';
import { CityState, NPC_LEGION, Side } from '../../src/worldmap/cityRules';
import { attributesOf, POWER } from '../player/attributes';
import { type City, cityById, everyCity, isNormal } from '../cities/cities';
import { beginWar, handOver } from '../cities/cityWars';
import { onCity } from '../cities/cityOwners';
import type { GameServer } from '../core/GameServer';
import { everyLegion, leaderOf, type Legion, legionByUid, legionOf, levelRow } from './legions';
import { addHabit } from '../lords/lords';
import { isComputerPlayer } from '../core/uids';
import { everySecond } from '../core/seconds';
import { row } from '../core/tables';
import { existingPlayer } from '../core/Player';
import { hasRoadTo, hasRoomFor, sideOf } from '../cities/warRules';
import { sendLegionInfo } from './legion';
import { useDeclaration, mayDeclare } from '../cities/declarations';

// Legions of computer players take part in city wars: they get their first cities when they are founded, and attack
// others later.

/**
 * First cities of the computer players' legions, in the order in which these are founded. Cities for new players stay
 * free.
 */
const FIRST_CITIES = [[5], [8], [6, 21], [13], [9], [7, 20], [22], [14], [10, 15], [12], [23], [11]];
/** Chance that a legion of computer players attacks a city, in each quarter of a day. */
const CHANCE_TO_ATTACK = 0.35;
/**
 * Chance that a legion of computer players may attack a certain city of a player's legion. Small, so that players have
 * days to win back a lost city.
 */
const CHANCE_TO_ATTACK_PLAYERS = 0.08;
/** Chance that a computer player fights in a war of his legion. */
const CHANCE_TO_JOIN = 0.6;
const MOST_ON_A_SIDE = 8;

/** Gives the legions of computer players their first cities, one legion after the other. */
everySecond((server) => {
  const progress = server.world.slice('lordCities', () => ({ settled: 0 }));
  if (progress.settled === FIRST_CITIES.length) return;
  const legionsOfComputerPlayers = everyLegion(server).filter((one) => isComputerPlayer(leaderOf(one)));
  const legion = legionsOfComputerPlayers[progress.settled];
  if (!legion) return;
  for (const id of FIRST_CITIES[progress.settled++]) {
    const city = cityById(server, id);
    if (!city || city.owner) continue;
    // The legion's level may be too low to hold this city: raise it until the legion has room for the city.
    while (!hasRoomFor(server, legion, city)) {
      const nextLevel = row('FACTION_LV', legion.level + 1);
      if (!nextLevel) break;
      legion.level = nextLevel.lv;
      legion.exp = nextLevel.exp;
    }
    handOver(server, city, legion.uid);
  }
  sendLegionInfo(server, legion);
});

const isLedByComputerPlayer = (server: GameServer, uid: number) => {
  const legion = legionByUid(server, uid);
  return !!legion && isComputerPlayer(leaderOf(legion));
};

/** A computer player who leads a legion attacks a random city. */
addHabit(6 * HOUR, (computerPlayer, { server, random }) => {
  const legion = legionOf({ server, player: computerPlayer });
  if (!legion || leaderOf(legion) !== computerPlayer.uid || random() > CHANCE_TO_ATTACK) return;
  const targets = everyCity(server).filter(
    (city) =>
      isNormal(city.id) &&
      city.owner !== legion.uid &&
      !city.army &&
      hasRoomFor(server, legion, city) &&
      hasRoadTo(server, legion, city) &&
      (mayDeclare(server, legion, city) || sideOf(server, legion, city) === Side.ATTACK) &&
      (city.owner <= NPC_LEGION || isLedByComputerPlayer(server, city.owner) || random() < CHANCE_TO_ATTACK_PLAYERS),
  );
  const target = targets[Math.floor(random() * targets.length)];
  if (!target) return;
  if (mayDeclare(server, legion, target)) useDeclaration(server, legion, target);
  // Small cities are attacked without a declaration.
  else if (target.state === CityState.PEACE) beginWar(server, target, legion.uid);
});

/** Adds some of the legion's computer players to one side of a war. A player may lead their legion. */
function joinSide(server: GameServer, city: City, legion: Legion | null, side: Side): void {
  if (!legion) return;
  const computerPlayers = Object.keys(legion.members).map(Number).filter(isComputerPlayer);
  const most = Math.min(MOST_ON_A_SIDE, levelRow(legion).max);
  const fighters = computerPlayers.filter(() => Math.random() < CHANCE_TO_JOIN).slice(0, most);
  for (const uid of fighters)
    city.troops.push({ player: uid, group: 0, side, power: attributesOf(existingPlayer(server, uid))[POWER] });
}

onCity({
  began(server, city) {
    joinSide(server, city, legionByUid(server, city.attacker), Side.ATTACK);
    joinSide(server, city, legionByUid(server, city.owner), Side.DEFENCE);
  },
});
