import { HOUR } from '../../src/core/day';
import { CityState, NPC_LEGION, Side } from '../../src/worldmap/cityRules';
import { attributesOf, POWER } from '../player/attributes';
import { beginWar, type City, cityById, everyCity, handOver, isNormal, onCity } from '../cities/cities';
import type { GameServer } from '../core/GameServer';
import { everyLegion, leaderOf, type Legion, legionByUid, legionOf, levelRow } from './legions';
import { addHabit } from '../lords/lords';
import { isComputerPlayer } from '../core/uids';
import { everySecond } from '../core/seconds';
import { row } from '../core/tables';
import { hasRoadTo, hasRoomFor, sideOf } from '../cities/warRules';
import { sendLegionInfo } from './legion';
import { useDeclaration, mayDeclare } from '../cities/territory';

/**
 * First cities of the computer players' legions, in the order in which these are founded. Cities for new players stay
 * free.
 */
const FIRST_CITIES = [[5], [8], [6, 21], [13], [9], [7, 20], [22], [14], [10, 15], [12], [23], [11]];
const CHANCE_TO_ATTACK = 0.35;
/**
 * Chance that a legion of computer players may attack a certain city of a player's legion. Small, so that players have
 * days to win back a lost city.
 */
const CHANCE_TO_ATTACK_PLAYERS = 0.08;
const CHANCE_TO_JOIN = 0.6;
const MOST_ON_A_SIDE = 8;

everySecond((server) => {
  const progress = server.world.slice('lordCities', () => ({ settled: 0 }));
  if (progress.settled === FIRST_CITIES.length) return;
  const legion = everyLegion(server).filter((one) => isComputerPlayer(leaderOf(one)))[progress.settled];
  if (!legion) return;
  for (const id of FIRST_CITIES[progress.settled++]) {
    const city = cityById(server, id);
    if (!city || city.owner) continue;
    // The legion's level may be too low to hold this city: raise it until the legion has room for the city.
    while (!hasRoomFor(server, legion, city)) {
      const next = row('FACTION_LV', legion.level + 1);
      if (!next) break;
      legion.level = next.lv;
      legion.exp = next.exp;
    }
    handOver(server, city, legion.uid);
  }
  sendLegionInfo(server, legion);
});

const isLedByComputerPlayer = (server: GameServer, uid: number) => {
  const legion = legionByUid(server, uid);
  return !!legion && isComputerPlayer(leaderOf(legion));
};

addHabit(6 * HOUR, (computerPlayer, { server, random }) => {
  const legion = legionOf({ server, player: computerPlayer });
  if (!legion || leaderOf(legion) !== computerPlayer.uid || random() > CHANCE_TO_ATTACK) return;
  const goals = everyCity(server).filter(
    (city) =>
      isNormal(city.id) &&
      city.owner !== legion.uid &&
      !city.army &&
      hasRoomFor(server, legion, city) &&
      hasRoadTo(server, legion, city) &&
      (mayDeclare(server, legion, city) || sideOf(server, legion, city) === Side.ATTACK) &&
      (city.owner <= NPC_LEGION || isLedByComputerPlayer(server, city.owner) || random() < CHANCE_TO_ATTACK_PLAYERS),
  );
  const goal = goals[Math.floor(random() * goals.length)];
  if (!goal) return;
  if (mayDeclare(server, legion, goal)) useDeclaration(server, legion, goal);
  else if (goal.state === CityState.PEACE) beginWar(server, goal, legion.uid);
});

/** Computer players fight for their legion, even if a player leads it. */
function joinSide(server: GameServer, city: City, legion: Legion | null, side: Side): void {
  if (!legion) return;
  const computerPlayers = Object.keys(legion.members).map(Number).filter(isComputerPlayer);
  const most = Math.min(MOST_ON_A_SIDE, levelRow(legion).max);
  for (const uid of computerPlayers.filter(() => Math.random() < CHANCE_TO_JOIN).slice(0, most))
    city.troops.push({ player: uid, group: 0, side, power: attributesOf(server.playerByUid(uid)!)[POWER] });
}

onCity({
  began(server, city) {
    joinSide(server, city, legionByUid(server, city.attacker), Side.ATTACK);
    joinSide(server, city, legionByUid(server, city.owner), Side.DEFENCE);
  },
});
