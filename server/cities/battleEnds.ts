import { HeroCityWarState } from '../../src/citywar/HeroCityWarState';
import { HeroState } from '../../src/citywar/HeroState';
import { Party } from '../../src/citywar/war/lineRules';
import { NPC_LEGION, Side } from '../../src/worldmap/cityRules';
import { type City, cityRow, type CityTroop, isNormal } from './cities';
import { changeOwner, onCity } from './cityOwners';
import type { GameServer } from '../core/GameServer';
import { changeGroup } from '../troops/groups';
import { type Legion, legionByUid, membershipOf } from '../legion/legions';
import { isDefeated, ownerOf } from './cityTroops';
import { sendLegionInfo } from '../legion/legion';
import { hasRoadTo, hasRoomFor } from './warRules';
import { forgetWatchers, sendWarReport, sendToWatchers } from './warReports';
import { restoreStrength } from './cityDuels';
import { linesOf, removeBattlefield } from './battlefields';
import { sendGroupHome } from './troopMoves';
import { hasNewHolder } from './cityProtection';

// What happens to the troops and the battlefield of a city when a war for it begins or ends.

const NO_OWNER = 0;

onCity({
  /** Players who came to help against an NPC army have no part in a war between legions: their groups return home. */
  began(server, city) {
    if (!city.attacker) return;
    for (const troop of [...city.troops]) {
      const { player, group } = ownerOf(server, troop);
      const isHelper = troop.side === Side.DEFENCE && !!player && membershipOf(player).legion !== city.owner;
      if (isHelper && group?.state === HeroState.CITY_WAR) sendGroupHome(server, player, group);
    }
  },
  cleared(server, city) {
    sendTroopsHome(server, city);
    removeBattlefield(city);
  },
  /** Reports the result of a war, and decides whether the new owner can hold the city and which groups stay in it. */
  ended(server, city, { attacker, previousOwner, won: haveAttackersWon, taken }) {
    const lines = linesOf(server, city);
    lines.endDuels();
    removeBattlefield(city);

    const conqueror = taken ? legionByUid(server, attacker) : null;
    const isCrusade = !isNormal(city.id);
    // A legion can keep a city only if it has room for the city and a road to it. The goals of crusades need neither.
    const canKeep = (legion: Legion) =>
      isCrusade || (hasRoomFor(server, legion, city) && hasRoadTo(server, legion, city));
    if (conqueror && !canKeep(conqueror)) changeOwner(server, city, NO_OWNER);

    // After a crusade the result names no owner. An NPC army that wins does not take the city, but the result names the
    // NPC legion.
    const owner = isCrusade ? NO_OWNER : city.owner;
    const isNpcVictory = haveAttackersWon && !attacker;
    const [atkCostNum, defCostNum] = lines.lost;
    sendToWatchers(server, city, 'ProtoCityWar_CityWarBroadWarEndReq', {
      result: Number(haveAttackersWon),
      atkCostNum,
      atkLeftNum: lines.fightersOf(Party.ATTACK).length,
      defCostNum,
      defLeftNum: lines.fightersOf(Party.DEFENCE).length,
      occupyId: isNpcVictory ? NPC_LEGION : owner,
    });
    forgetWatchers(server, city);
    sendWarReport(server, city);

    // Only an owner who has kept the city needs troops there: a new one is protected.
    if (hasNewHolder(server, city, previousOwner)) sendTroopsHome(server, city);
    else keepGarrison(server, city);
    // Each conquest makes the next attack harder, also if the conqueror had to give up the city.
    if (conqueror && !isCrusade) city.level = Math.min(cityRow(city.id).cityLvMax, city.level + 1);
    for (const uid of [attacker, previousOwner]) {
      const legion = legionByUid(server, uid);
      if (legion) sendLegionInfo(server, legion);
    }
  },
});

/**
 * After a war that has not changed the owner: keeps the undefeated groups of the owner's legion in the city and restores
 * their strength. All others return home.
 */
function keepGarrison(server: GameServer, city: City): void {
  // Without this check, players without a legion would count as members of the owner if the city has none.
  const isOwnedByLegion = !!legionByUid(server, city.owner);
  const garrison = isOwnedByLegion ? city.troops.filter((troop) => mayStay(server, city, troop)) : [];
  const others = city.troops.filter((troop) => !garrison.includes(troop));
  sendTroopsHome(server, city, others);
  for (const troop of garrison) {
    const { player, group } = ownerOf(server, troop);
    restoreStrength(troop, player!, group!);
    troop.side = Side.DEFENCE;
    // Format of `place`: city, number of revivals, side.
    const place = [city.id, 0, Side.DEFENCE];
    changeGroup(server, player!, group!, { second: HeroCityWarState.NORMAL, place, wounds: {} });
  }
}

/** Whether a troop may stay in the city after a war: an undefeated group of the owner's legion. */
function mayStay(server: GameServer, city: City, troop: CityTroop): boolean {
  const { player, group } = ownerOf(server, troop);
  const isOfOwner = !!player && membershipOf(player).legion === city.owner;
  if (!isOfOwner || !group || isDefeated(server, troop)) return false;
  // Automatic orders send their group back if necessary. `goesHome`: the player has cancelled them during the fight.
  return !group.auto && !group.goesHome;
}

/** Sends players' groups home from the city, all of them or only those in `troops`. */
function sendTroopsHome(server: GameServer, city: City, troops = city.troops): void {
  const ofGroups = troops.filter((troop) => troop.group);
  for (const troop of ofGroups) {
    const { player, group } = ownerOf(server, troop);
    if (group?.state === HeroState.CITY_WAR) sendGroupHome(server, player!, group);
    city.troops = city.troops.filter((one) => one !== troop);
  }
}
