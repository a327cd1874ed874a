import { HeroState } from '../../src/citywar/HeroState';
import { NPC_LEGION } from '../../src/worldmap/cityRules';
import type { AutoRun, CityOrders } from './autoOrders';
import { type City, cityById, isSmall } from './cities';
import type { GameServer } from '../core/GameServer';
import { arriveHome, type Group, isInBattle } from '../troops/groups';
import { type Legion, legionOf } from '../legion/legions';
import type { Player } from '../core/Player';
import { countClearedCities } from '../campaign/campaign';
import { countWaiting, waitInCity } from './waitingGroups';

// The city in which a group with automatic orders waits.

export const belongsToLegion = (city: City, legion: Legion | null) => !!legion && city.owner === legion.uid;

/**
 * Chooses the city in which the group waits (`post`), and sends it there. Without a possible city the group stays at
 * home until there is one.
 */
export function goToBestCity(server: GameServer, player: Player, group: Group, run: AutoRun): void {
  const orders = run.cities!;
  if (isInBattle(group)) {
    // The group first fights to the end of the current war, and then waits in that city.
    [orders.post] = group.place;
    return;
  }
  const { post: previousPost } = orders;
  const city = chooseCity(server, player, orders);
  orders.post = city?.id ?? 0;
  const isAlreadyThere = group.state === HeroState.CITY_AUTO && city?.id === previousPost;
  // A group on the field map must first return. Then `runSecond` sends it to its city.
  const isOnFieldMap = group.state === HeroState.RMAP;
  if (isAlreadyThere || isOnFieldMap) return;
  if (city) waitInCity(server, player, group, city);
  else if (group.state !== HeroState.NORMAL) arriveHome(server, player, group);
}

/**
 * Chooses the city in which a group waits; undefined if there is none. The orders may prefer cities to which the legion
 * has called its members, and of these the one with the fewest waiting groups.
 */
function chooseCity(server: GameServer, player: Player, orders: CityOrders): City | undefined {
  const { fireSet: prefersCalled, playerMinSet: prefersEmptiest } = orders;
  const cities = possibleCities(server, player, orders);
  const legion = legionOf({ server, player });
  const calledCities = prefersCalled && legion ? cities.filter(({ called }) => called.includes(legion.uid)) : [];
  const preferred = calledCities.length ? calledCities : cities;
  if (!prefersEmptiest) return preferred[0];
  const withCounts = preferred.map((city) => ({ city, waiting: countWaiting(server, city) }));
  return withCounts.sort((a, b) => a.waiting - b.waiting)[0]?.city;
}

/**
 * The cities of the player's orders in which his groups may wait now. He must have won the city's battles in his
 * campaign, and the city must belong to his legion or be a small one that no player's legion owns.
 */
export function possibleCities(
  server: GameServer,
  player: Player,
  { cityIds, havePlayerSet: onlyOwnLegion }: Pick<CityOrders, 'cityIds' | 'havePlayerSet'>,
): City[] {
  const legion = legionOf({ server, player });
  const cities = cityIds.flatMap((id) => cityById(server, id) ?? []);
  return cities.filter((city) => {
    // The owner 0 is none. Legions of players have higher uids than `NPC_LEGION`.
    const isFree = city.owner <= NPC_LEGION && isSmall(city);
    const isAllowed = belongsToLegion(city, legion) || (isFree && !onlyOwnLegion);
    return isAllowed && city.id <= countClearedCities(player);
  });
}
