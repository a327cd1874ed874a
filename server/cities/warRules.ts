import { splitList } from '../../src/core/splitList';
import { CityState, isReached, mostCities, Side, Truce } from '../../src/worldmap/cityRules';
import { SECONDS_NEAR_CITY } from '../../src/worldmap/npcAttackRules';
import { citiesOf, type City, cityRow, isNormal, isSmall } from './cities';
import { isProtectedFrom } from './cityRecords';
import { countClearedCities } from '../campaign/campaign';
import type { GameServer } from '../core/GameServer';
import { existingPlayer, type Player } from '../core/Player';
import { attributesOf, LEVEL } from '../player/attributes';
import { type Legion, levelRow } from '../legion/legions';
import { truceOf } from './truce';

// Rules for attacking, defending and holding cities.

/** Whether an NPC army is about to arrive. No legion may attack the city then. */
export const isArmyNear = (server: GameServer, { army }: City): boolean =>
  !!army && army.at - server.now < SECONDS_NEAR_CITY;

/** The side on which the legion may fight for the city now. */
export function sideOf(server: GameServer, legion: Legion, city: City): Side {
  // Every legion may defend a city against an NPC army.
  if (city.owner === legion.uid || isArmyNear(server, city)) return Side.DEFENCE;
  const isAttacked = city.attacker > 0;
  if (isAttacked) return city.attacker === legion.uid ? Side.ATTACK : Side.NONE;
  // Only small cities can be attacked without a declaration of war.
  const isOpen = city.state === CityState.PEACE && isSmall(city) && !isProtectedFrom(server, city, legion.uid);
  return isOpen && truceOf(server) !== Truce.ACTIVE ? Side.ATTACK : Side.NONE;
}

/** Whether a truce forbids attacks on the city. Crusades continue during a truce. */
export const isInTruce = (server: GameServer, { id }: City): boolean =>
  isNormal(id) && truceOf(server) === Truce.ACTIVE;

/** Whether the legion's level allows it to hold this city in addition to its other cities of the same grade. */
export function hasRoomFor(server: GameServer, legion: Legion, { id }: City): boolean {
  const gradeOf = (city: number) => cityRow(city).cityType;
  const others = citiesOf(server, legion.uid).filter((city) => city.id !== id && gradeOf(city.id) === gradeOf(id));
  return others.length < mostCities(levelRow(legion), gradeOf(id));
}

/**
 * Whether the legion can reach the city. A legion without cities may take any city; all other legions need a road from
 * one of their cities.
 */
export function hasRoadTo(server: GameServer, legion: Legion, { id }: City): boolean {
  const otherCityIds = citiesOf(server, legion.uid).flatMap((city) => (city.id === id ? [] : [city.id]));
  const neighbourIds = splitList(cityRow(id).route).map(Number);
  return !otherCityIds.length || neighbourIds.some((neighbour) => otherCityIds.includes(neighbour));
}

/** Whether the player's campaign has reached the city. */
export const hasReached = (player: Player, { id }: City): boolean =>
  isReached(cityRow(id), countClearedCities(player), attributesOf(player)[LEVEL]);

/** Whether the campaign of at least one member has reached the city. */
export const isKnownTo = (server: GameServer, { members }: Legion, city: City): boolean =>
  Object.keys(members).some((uid) => hasReached(existingPlayer(server, Number(uid)), city));
