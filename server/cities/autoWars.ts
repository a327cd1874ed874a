import { AutoState } from '../../src/citywar/AutoState';
import { HeroCityWarState } from '../../src/citywar/HeroCityWarState';
import { HeroState } from '../../src/citywar/HeroState';
import { turnMinutes, yieldShares } from '../../src/citywar/rules';
import { BattleType } from '../../src/core/BattleType';
import { MINUTE } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { Text, type TextId } from '../../src/core/texts';
import { MAX_TEAM_HEROES } from '../../src/core/teamPlaces';
import { battleFood } from '../../src/hero/teams/teamRules';
import { NPC_LEGION, Side } from '../../src/worldmap/cityRules';
import { attributesOf, FOOD, LEVEL } from '../player/attributes';
import type { AutoRun, CityOrders } from './autoOrders';
import { beginRun, endRun, everyRun } from './autoRuns';
import { addJournalEntry, storeOf } from './autoRewards';
import { type City, cityById, cityRow, isAtWar, isSmall, onCity } from './cities';
import type { GameServer } from '../core/GameServer';
import { callHome, changeGroup, arriveHome, type Group, isInBattle } from '../troops/groups';
import { type Legion, legionOf } from '../legion/legions';
import type { Player } from '../core/Player';
import { changePlayer } from '../core/reach';
import { canPay, ITEM, pay, parseRewards } from '../player/rewards';
import { numberSetting, row } from '../core/tables';
import { onAutoDispatch } from './autoDispatch';
import { hasSlot } from './autoSlots';
import { countClearedCities } from '../campaign/campaign';
import type { Context } from '../core/Context';
import { sendGroupToCity } from './cityBattles';
import { hasFallen } from './veterans';
import { isInTruce, sideOf } from './warRules';
import { countWaiting, waitInCity } from './waitingGroups';

// Troop groups with automatic orders for cities: they wait in a city, earn rewards there, and fight when a war begins.
//
// - `plan` checks the player's request, and `startOrders` gives the orders to each group. `goToBestCity` sends the group
//   to the city in which it waits.
// - `runSecond` runs every second for each group. After each turn of some minutes, `endTurn` pays the group, and takes
//   food for the next turn.
// - `joinWar` sends the group into a war of its legion. After the war the group returns to a city.

const MOST_SLOTS = 5;
/**
 * Number of turns in which a group with the basic yield earns as much as a city's full store (`maxRes`). A turn lasts
 * `turnMinutes`.
 */
const TURNS_PER_STORE = 20;
const EARNED_TEXT = 109105;
const NO_FOOD_TEXT = 109109;
const RETURNS_FIRST_TEXT = 109111;
/** Fatigue in percent that a group loses in a turn without war. */
const RECOVERY_PER_TURN = 10;

const minutesPerTurn = () => turnMinutes(numberSetting);
const turnSeconds = () => MINUTE * minutesPerTurn();
const nameOf = ({ id }: City) => cityRow(id).name;
const belongsToLegion = (city: City, legion: Legion | null) => !!legion && city.owner === legion.uid;

// The player gives orders

/** The part of the orders that the player chooses. */
type ChosenOrders = Pick<CityOrders, 'cityIds' | 'fireSet' | 'havePlayerSet' | 'playerMinSet'>;

const chosenOrders = (citySet: Partial<ChosenOrders> | null | undefined): ChosenOrders => ({
  cityIds: citySet?.cityIds ?? [],
  fireSet: citySet?.fireSet ?? 0,
  havePlayerSet: citySet?.havePlayerSet ?? 0,
  playerMinSet: citySet?.playerMinSet ?? 0,
});

/** The part of the orders that changes while the group follows them, as it is at their beginning. */
const NOT_BEGUN = { post: 0, rests: false, tired: 0 };

onAutoDispatch(AutoState.CITY, {
  /**
   * Checks automatic orders for cities: the player needs a slot for each group, a possible city, and food. Returns the
   * function that gives the orders to the groups, or false if something is missing.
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

/** Number of groups to which the player may give automatic orders for cities. */
const slotsOf = (player: Player): number =>
  Array.from({ length: MOST_SLOTS }, (_, slot) => hasSlot(player, slot)).filter(Boolean).length;

/** The food that a group of this player needs for a turn. */
function foodPerTurn(player: Player): number {
  const foodPerHero = row('HEROLV', attributesOf(player)[LEVEL])?.needFood ?? 0;
  return battleFood(BattleType.COMBAT_TYPE_GCZ, MAX_TEAM_HEROES, foodPerHero);
}

/** Takes the food for a group's next turn. Returns false if the player does not have enough. */
function payFood(server: GameServer, player: Player): boolean {
  const cost = `${ITEM}:${FOOD}:${foodPerTurn(player)}`;
  if (!canPay(player, cost)) return false;
  changePlayer(server, player, (context) => pay(context, cost));
  return true;
}

/**
 * Gives orders for cities to a group, or changes those that it has. A group with such orders continues its turn, and
 * keeps its city and its fatigue.
 */
function startOrders({ server, player, now }: Context, group: Group, duration: number, orders: ChosenOrders): void {
  const { auto: current } = group;
  const isNew = !current?.cities;
  if (isNew) payFood(server, player);
  const run = {
    state: AutoState.CITY,
    left: duration,
    most: duration,
    until: current?.until ?? now + turnSeconds(),
    cities: { ...NOT_BEGUN, ...current?.cities, ...orders },
  };
  beginRun(server, player, group, run);

  if (isNew && group.state === HeroState.RMAP) {
    // The group must return from the field map before it can go to a city.
    callHome(server, player, group);
    addJournalEntry(server, player, AutoState.CITY, RETURNS_FIRST_TEXT, [group.name]);
  }
  const isWaiting = group.state === HeroState.CITY_AUTO || group.state === HeroState.NORMAL;
  // Changed orders do not call a group out of a war.
  if (isNew || isWaiting) goToBestCity(server, player, group, run);
  sendOrders(server, player, group);
}

/** Sends the group to its player, after its orders were changed in place. */
const sendOrders = (server: GameServer, player: Player, group: Group) => changeGroup(server, player, group, {});

// The group waits in a city

/**
 * Chooses the city in which the group waits (`post`), and sends it there. Without a possible city the group stays at
 * home until there is one.
 */
function goToBestCity(server: GameServer, player: Player, group: Group, run: AutoRun): void {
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
function possibleCities(
  server: GameServer,
  player: Player,
  { cityIds, havePlayerSet: onlyOwnLegion }: Pick<CityOrders, 'cityIds' | 'havePlayerSet'>,
): City[] {
  const legion = legionOf({ server, player });
  const cities = cityIds.flatMap((id) => cityById(server, id) ?? []);
  return cities.filter((city) => {
    const isFree = city.owner <= NPC_LEGION && isSmall(city);
    const isAllowed = belongsToLegion(city, legion) || (isFree && !onlyOwnLegion);
    return isAllowed && city.id <= countClearedCities(player);
  });
}

// Each second and each turn

/** Runs every second for each group with automatic orders for cities. */
function runSecond(server: GameServer, player: Player, group: Group, run: AutoRun): void {
  if (group.state === HeroState.RMAP) {
    // The first turn begins after the group's return from the field map.
    run.until = server.now + turnSeconds();
    return;
  }
  const wasSentElsewhere = ![HeroState.NORMAL, HeroState.CITY_AUTO, HeroState.CITY_WAR].includes(group.state);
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

  // Several turns are over if the server was stopped.
  const isTurnOver = run.until <= server.now;
  while (run.until <= server.now) if (!endTurn(server, player, group, run)) return;
  if (isTurnOver) sendOrders(server, player, group);

  const isInWar = joinWar(server, player, group, orders);
  // After a war or a defeat the group is at home, and returns to the city in which it waits.
  if (!isInWar && group.state === HeroState.NORMAL && orders.post) goToBestCity(server, player, group, run);
}

function endAndCallHome(server: GameServer, player: Player, group: Group, why: TextId): void {
  endRun(server, player, group, why);
  callHome(server, player, group);
}

/**
 * Ends a turn, the time after which a waiting group is paid, and starts the next one. Returns false when the group's
 * orders have ended.
 */
function endTurn(server: GameServer, player: Player, group: Group, run: AutoRun): boolean {
  const orders = run.cities!;
  const city = cityById(server, orders.post);
  if (city) {
    run.left -= minutesPerTurn();
    // Fighting groups do not recover from their fatigue.
    if (group.state !== HeroState.CITY_WAR) orders.tired = Math.max(0, orders.tired - RECOVERY_PER_TURN);
    const earned = rewardOfTurn(server, player, city);
    addJournalEntry(server, player, AutoState.CITY, EARNED_TEXT, [group.name, nameOf(city)], earned, run.until);
  }
  run.until += turnSeconds();
  // A group that was defeated in this turn may fight again in the next one.
  orders.rests = false;

  const reasonToEnd = endAfterTurn(player, run) || startTurn(server, player, group, run);
  if (!reasonToEnd) return true;
  if (group.state === HeroState.CITY_WAR) {
    // The group first fights to the end of the war. Then `runSecond` calls it home.
    run.over = reasonToEnd;
    sendOrders(server, player, group);
  } else endAndCallHome(server, player, group, reasonToEnd);
  return false;
}

/** What a group earns by waiting in the city for one turn (`turnMinutes`). */
function rewardOfTurn(server: GameServer, player: Player, city: City): string {
  const isOwnLegions = belongsToLegion(city, legionOf({ server, player }));
  const { base, legion, crowd } = yieldShares(isOwnLegions, countWaiting(server, city), numberSetting);
  const shareOfStore = (base + legion + crowd) / 10_000 / TURNS_PER_STORE;
  return parseRewards(cityRow(city.id).maxRes)
    .map(({ type, id, count }) => `${type}:${id}:${Math.max(1, Math.round(count * shareOfStore))}`)
    .join(',');
}

/** Id of the text that says why a group's orders end after this turn; 0 if they continue. */
function endAfterTurn(player: Player, { left }: AutoRun): TextId {
  const mostRewards = numberSetting(Setting.MOST_CITY_REWARDS) * slotsOf(player);
  const isStoreFull = storeOf(player, AutoState.CITY).count >= mostRewards;
  if (left <= 0) return Text.ORDERS_ENDED;
  return isStoreFull ? Text.HOME_WITH_FULL_STORE : 0;
}

/**
 * Chooses the city for a group's next turn, and takes the food for it. Returns the id of the text that says why the
 * group's orders end instead; 0 if they continue.
 */
function startTurn(server: GameServer, player: Player, group: Group, run: AutoRun): TextId {
  if (group.state !== HeroState.CITY_WAR) goToBestCity(server, player, group, run);
  // A group that finds no city stays at home and needs no food.
  const needsFood = run.cities!.post > 0;
  return needsFood && !payFood(server, player) ? NO_FOOD_TEXT : 0;
}

// Wars

/** Sends a waiting group into a war of its legion, if there is one. Returns whether the group is in a war now. */
function joinWar(server: GameServer, player: Player, group: Group, orders: CityOrders): boolean {
  if (group.state === HeroState.CITY_WAR) return true;
  const isReady = !orders.rests && (group.state === HeroState.NORMAL || group.state === HeroState.CITY_AUTO);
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
    const isOpen = legion && city && isAtWar(city) && !isInTruce(server, city) && !hasFallen(city, player, group);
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
