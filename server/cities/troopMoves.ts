import { HeroCityWarState } from '../../src/citywar/HeroCityWarState';
import { HeroState } from '../../src/citywar/HeroState';
import { CityState, Side } from '../../src/worldmap/cityRules';
import { type City, cityById, type CityTroop, everyCity, isAtWar, isSmall } from './cities';
import { beginWar } from './cityWars';
import { sendCity } from './cityRecords';
import type { GameServer } from '../core/GameServer';
import { arriveHome, type Group, groupsOf, onGroupState, sendGroup } from '../troops/groups';
import { type Legion } from '../legion/legions';
import { onMembers } from '../legion/membership';
import type { Player } from '../core/Player';
import { groupPower } from './cityTroops';
import { rememberVeterans, veteranOf } from './veterans';
import { battlefields, nextNumber } from './battlefields';

// Troops enter and leave cities: `joinWar` adds a troop, and the first attack on a small city begins its war.
// `leaveWar` removes a group that its player calls home.

// Troops enter a city

/**
 * Sends a player's group into the war for a city, or into a city of its legion before a war. A group that was in this
 * war before returns in the condition in which it left.
 */
export function sendGroupToCity(
  server: GameServer,
  city: City,
  legion: Legion,
  player: Player,
  group: Group,
  side: Side,
): CityTroop {
  const { revived: revivals, left: strengthShare, worn: fatigue } = veteranOf(city, player, group);
  const fullPower = groupPower(player, group);
  const powerLeft = fullPower * strengthShare;
  const earlierCondition = fatigue && { left: powerLeft, ...fatigue };
  const troop = {
    player: player.uid,
    group: group.uid,
    side,
    power: powerLeft,
    whole: fullPower,
    uid: nextNumber(server),
    ...(earlierCondition && { worn: earlierCondition }),
  };
  sendGroup(server, player, group, { state: HeroState.CITY_WAR, place: [city.id, revivals, side], army: troop.uid });
  joinWar(server, city, legion, troop);
  return troop;
}

/** Adds a troop to the city. The first attack on a small city begins its war. */
export function joinWar(server: GameServer, city: City, legion: Legion, troop: CityTroop): void {
  city.troops.push(troop);
  if (troop.side === Side.ATTACK && city.state === CityState.PEACE) beginWar(server, city, legion.uid, troop.player);
  else sendCity(server, city);
}

// Troops leave a city

onGroupState(HeroState.CITY_WAR, {
  leave: leaveWar,
  isBusy: (group, player, server) => !!cityOf(server, group)?.troops.some(isTroopOf(player, group)),
});

/** Called when a player's group leaves a city, during a war or at peace. */
function leaveWar(group: Group, player: Player, server: GameServer): void {
  const city = cityOf(server, group);
  const troop = city?.troops.find(isTroopOf(player, group));
  if (!city || !troop) return;
  const battlefield = battlefields.get(city);
  const fighter = battlefield?.fighters.find(({ uid }) => uid === troop.uid);
  if (fighter) battlefield!.leave(fighter);
  // If the group returns to this war, it must not have recovered.
  if (isAtWar(city)) rememberVeterans(city, player, group, troop, fighter);
  city.troops = city.troops.filter((one) => one !== troop);

  // The war ends soon if its last attacker has left it without any fight.
  const hasAttackers = city.troops.some(({ side }) => side === Side.ATTACK);
  const isFeint = troop.side === Side.ATTACK && !hasAttackers && !city.fought;
  // War was declared on a larger city, so its war waits for other attackers.
  if (isFeint && isSmall(city) && city.open) city.open = Math.floor(server.now);
  sendCity(server, city);
}

const isTroopOf = (player: Player, group: Group) => (troop: CityTroop) =>
  troop.player === player.uid && troop.group === group.uid;

/** The city that a player's group is in. Format of `place`: city, number of revivals, side. */
const cityOf = (server: GameServer, { place: [cityId] }: Group) => cityById(server, cityId);

/** Groups of a player who leaves his legion stop fighting for it. */
onMembers({
  left(server, _legion, player) {
    for (const city of everyCity(server)) {
      const ownTroops = city.troops.filter((troop) => troop.player === player.uid);
      if (!ownTroops.length) continue;
      for (const { group } of ownTroops) if (group) sendGroupHome(server, player, groupsOf(player).all[group]);
      city.troops = city.troops.filter((troop) => !ownTroops.includes(troop));
      sendCity(server, city);
    }
  },
});

/** Sends a group home without counting it as a retreat from a fight. */
export function sendGroupHome(server: GameServer, player: Player, group: Group): void {
  if (group.second === HeroCityWarState.COMBAT) group.second = HeroCityWarState.NORMAL;
  arriveHome(server, player, group);
}
