import { splitList } from '../../src/core/splitList';
import { CityState, isReached, mostCities, Side, Truce } from '../../src/worldmap/cityRules';
import { NEAR_CITY } from '../../src/worldmap/npcAttackRules';
import { citiesOf, type City, cityRow, isNormal, isProtectedFrom, isSmall } from './cities';
import { countClearedCities } from '../campaign/campaign';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { attributesOf, LEVEL } from '../player/attributes';
import { type Legion, levelRow } from '../legion/legions';
import { truceOf } from './truce';

// Who may fight for a city, and who may hold it.

/** An army of the land that is so near that nobody else attacks. */
export const isArmyNear = (server: GameServer, { army }: City): boolean => !!army && army.at - server.now < NEAR_CITY;

/** The side on which a legion may fight there now. */
export function sideOf(server: GameServer, legion: Legion, city: City): Side {
  // Against an army of the land everybody may help.
  if (city.owner === legion.uid || isArmyNear(server, city)) return Side.DEFENCE;
  if (city.attacker) return city.attacker === legion.uid ? Side.ATTACK : Side.NONE;
  const isFree = city.state === CityState.PEACE && isSmall(city);
  return isFree && !isProtectedFrom(server, city, legion.uid) && truceOf(server) !== Truce.RESTS
    ? Side.ATTACK
    : Side.NONE;
}

/** Nobody marches to a city that rests; crusades go on. */
export const isInTruce = (server: GameServer, { id }: City): boolean => isNormal(id) && truceOf(server) === Truce.RESTS;

/** Whether a legion of that level may hold the city besides its others. */
export function hasRoomFor(server: GameServer, legion: Legion, { id }: City): boolean {
  const grade = cityRow(id).cityType;
  const others = citiesOf(server, legion.uid).filter((city) => city.id !== id && cityRow(city.id).cityType === grade);
  return others.length < mostCities(levelRow(legion), grade);
}

/** Whoever holds nothing may take any city, others only those to which a road of their own leads. */
export function hasRoadTo(server: GameServer, legion: Legion, { id }: City): boolean {
  const held = citiesOf(server, legion.uid).filter((city) => city.id !== id);
  return !held.length || splitList(cityRow(id).route).some((next) => held.some((city) => city.id === Number(next)));
}

/** Whether the player's own campaign leads so far. */
export const hasReached = (player: Player, { id }: City): boolean =>
  isReached(cityRow(id), countClearedCities(player), attributesOf(player)[LEVEL]);

/** A legion goes where one of its members has been. */
export const isKnownTo = (server: GameServer, { members }: Legion, city: City): boolean =>
  Object.keys(members).some((uid) => hasReached(server.playerByUid(Number(uid))!, city));
