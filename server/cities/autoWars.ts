import { AutoState } from '../../src/citywar/AutoState';
import { HeroCityWarState } from '../../src/citywar/HeroCityWarState';
import { HeroState } from '../../src/citywar/HeroState';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { Side } from '../../src/worldmap/cityRules';
import { FOOD } from '../player/attributes';
import type { AutoRun, CityOrders } from './autoOrders';
import { beginRun, endRun, everyRun } from './autoRuns';
import { addJournalEntry } from './autoRewards';
import { type City, cityById, isAtWar } from './cities';
import { onCity } from './cityOwners';
import type { GameServer } from '../core/GameServer';
import { callHome, arriveHome, type Group } from '../troops/groups';
import { type Legion, legionOf } from '../legion/legions';
import type { Player } from '../core/Player';
import { canPay, ITEM } from '../player/rewards';
import { numberSetting } from '../core/tables';
import { onAutoDispatch } from './autoDispatch';
import type { Context } from '../core/Context';
import './battleEnds';
import { sendGroupToCity } from './troopMoves';
import { hasFallen } from './veterans';
import { isInTruce, sideOf } from './warRules';
import { goToBestCity, possibleCities } from './waitingCities';
import {
  minutesPerTurn,
  turnSeconds,
  nameOf,
  slotsOf,
  foodPerTurn,
  payFood,
  sendOrders,
  endAndCallHome,
  endTurn,
} from './waitingTurns';

// Troop groups with automatic orders for cities: they wait in a city, earn rewards there, and fight when a war begins.
//
// - `plan` checks the player's request, and `startOrders` gives the orders to each group, which then goes to a city and
//   waits there (`waitingCities`).
// - `runSecond` runs every second for each group. After each turn of some minutes, the group is paid and needs food for
//   the next one (`waitingTurns`).
// - `joinWar` sends the group into a war of its legion. After the war the group returns to a city.
//
// `group.auto` is the automatic run of a group: how long it continues, and when the present turn ends. `run.cities` has
// its orders for cities: which ones the player has chosen, and `post`, the city in which the group waits.

// The player gives orders

/** The part of the orders that the player chooses. */
type ChosenOrders = Pick<CityOrders, 'cityIds' | 'fireSet' | 'havePlayerSet' | 'playerMinSet'>;

const chosenOrders = (citySet: Partial<ChosenOrders> | null | undefined): ChosenOrders => ({
  cityIds: citySet?.cityIds ?? [],
  fireSet: citySet?.fireSet ?? 0,
  havePlayerSet: citySet?.havePlayerSet ?? 0,
  playerMinSet: citySet?.playerMinSet ?? 0,
});

onAutoDispatch(AutoState.CITY, {
  /**
   * Checks automatic orders for cities: the player needs a slot for each group, a possible city, and food. Returns
   * false if something is missing, otherwise the function that gives the orders. It runs when the orders of all groups
   * are checked.
   */
  plan(context, groups, { num: minutes, citySet }, otherGroupCount) {
    const { server, player } = context;
    const orders = chosenOrders(citySet);
    const hasSlots = otherGroupCount + groups.length <= slotsOf(player);
    if (!hasSlots || !possibleCities(server, player, orders).length) return false;

    // Groups that already have such orders have paid for their current turn.
    const newGroups = groups.filter(({ auto }) => auto?.state !== AutoState.CITY);
    // At least 1, even at a level at which turns cost no food.
    const food = Math.max(1, newGroups.length * foodPerTurn(player));
    if (newGroups.length && !canPay(player, `${ITEM}:${FOOD}:${food}`)) return false;

    // Orders last at least one turn.
    const duration = Math.max(minutes, minutesPerTurn());
    return () => {
      for (const group of groups) startOrders(context, group, duration, orders);
    };
  },
  step: runSecond,
  longest: () => [numberSetting(Setting.LONGEST_AUTO_WAR), numberSetting(Setting.LONGER_AUTO_WAR_WITH_CARD)],
});

const RETURNS_FIRST_TEXT = 109111;
/** The part of the orders that changes while the group follows them, as it is at their beginning. */
const NOT_BEGUN = { post: 0, rests: false, tired: 0 };

/**
 * Gives orders for cities to a group, or changes those that it has. A group with such orders continues its turn, and
 * keeps its city and its fatigue.
 */
function startOrders({ server, player, now }: Context, group: Group, duration: number, orders: ChosenOrders): void {
  const { auto: currentRun } = group;
  const isNew = !currentRun?.cities;
  if (isNew) payFood(server, player);
  const run = {
    state: AutoState.CITY,
    left: duration,
    most: duration,
    until: currentRun?.until ?? now + turnSeconds(),
    cities: { ...NOT_BEGUN, ...currentRun?.cities, ...orders },
  };
  beginRun(server, player, group, run);

  if (isNew && group.state === HeroState.RMAP) {
    // The group must return from the field map before it can go to a city.
    callHome(server, player, group);
    addJournalEntry(server, player, AutoState.CITY, RETURNS_FIRST_TEXT, [group.name]);
  }
  const isWaiting = isInCityOrAtHome(group);
  // Changed orders do not call a group out of a war.
  if (isNew || isWaiting) goToBestCity(server, player, group, run);
  sendOrders(server, player, group);
}

/** Whether a group waits in a city (`CITY_AUTO`), or is at home and can go to one (`NORMAL`). */
const isInCityOrAtHome = ({ state }: Group) => state === HeroState.CITY_AUTO || state === HeroState.NORMAL;

// Each second

/** Runs every second for each group with automatic orders for cities. */
function runSecond(server: GameServer, player: Player, group: Group, run: AutoRun): void {
  if (group.state === HeroState.RMAP) {
    // The first turn begins after the group's return from the field map.
    run.until = server.now + turnSeconds();
    return;
  }
  const wasSentElsewhere = !isInCityOrAtHome(group) && group.state !== HeroState.CITY_WAR;
  if (wasSentElsewhere) {
    // An order of the player himself ends the automatic ones.
    endRun(server, player, group);
    return;
  }
  const orders = run.cities!;
  const hasLostInWar = group.state === HeroState.CITY_WAR && group.second === HeroCityWarState.DEAD;
  if (hasLostInWar) {
    // The group returns home, and joins no other war in this turn.
    orders.rests = true;
    arriveHome(server, player, group);
  }

  // Set if the orders have ended during a war. The group fights to the end of it before it returns home.
  const { over: reasonToEnd } = run;
  if (reasonToEnd) {
    if (group.state !== HeroState.CITY_WAR) endAndCallHome(server, player, group, reasonToEnd);
    return;
  }

  // Pays for each turn that is over, and begins the next one. Several are over if the server was stopped. Without food,
  // or after the last turn, `endTurn` ends the orders and returns false.
  const isTurnOver = run.until <= server.now;
  while (run.until <= server.now) if (!endTurn(server, player, group, run)) return;
  if (isTurnOver) sendOrders(server, player, group);

  const isInWar = joinWar(server, player, group, orders);
  // After a war or a defeat the group is at home, and returns to the city in which it waits.
  if (!isInWar && group.state === HeroState.NORMAL && orders.post) goToBestCity(server, player, group, run);
}

// Wars

/** Sends a waiting group into a war of its legion, if there is one. Returns whether the group is in a war now. */
function joinWar(server: GameServer, player: Player, group: Group, orders: CityOrders): boolean {
  if (group.state === HeroState.CITY_WAR) return true;
  const isReady = !orders.rests && isInCityOrAtHome(group);
  const war = isReady ? findWar(server, player, group, orders) : null;
  if (!war) return false;
  // The group waits in this city after the war.
  orders.post = war.city.id;
  sendGroupToCity(server, war.city, war.legion, player, group, war.side);
  const text = war.side === Side.ATTACK ? Text.GROUP_ATTACKS : Text.GROUP_DEFENDS;
  addJournalEntry(server, player, AutoState.CITY, text, [group.name, nameOf(war.city)]);
  return true;
}

/** Finds a war in which the group can fight for its legion, among the cities of its orders. */
function findWar(
  server: GameServer,
  player: Player,
  group: Group,
  { cityIds }: CityOrders,
): { city: City; legion: Legion; side: Side } | null {
  const legion = legionOf({ server, player });
  for (const id of cityIds) {
    const city = cityById(server, id);
    const isFought = city && isAtWar(city) && !isInTruce(server, city);
    // A group that was defeated in this war may not return to it.
    const isOpen = legion && isFought && !hasFallen(city, player, group);
    const side = isOpen ? sideOf(server, legion, city) : Side.NONE;
    if (isOpen && side !== Side.NONE) return { city, legion, side };
  }
  return null;
}

/**
 * Groups with automatic orders join a war as soon as it begins. One second later, a city without guards would already
 * be lost.
 */
onCity({
  began(server) {
    for (const { player, group, run } of everyRun(server))
      if (run.cities && !run.over) joinWar(server, player, group, run.cities);
  },
});
