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
import { beginRun, endRun, everyRun, addJournalEntry, storeOf } from './autoRuns';
import { type City, cityById, cityRow, isAtWar, isSmall, onCity } from './cities';
import type { GameServer } from '../core/GameServer';
import {
  callHome,
  changeGroup,
  arriveHome,
  type Group,
  isInBattle,
  membersOf,
  onGroupState,
  sendGroup,
} from '../troops/groups';
import { heroesOf } from '../heroes/heroes';
import { type Legion, legionByUid, legionOf } from '../legion/legions';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { changePlayer } from '../core/reach';
import { canPay, ITEM, pay, parseRewards } from '../player/rewards';
import { numberSetting, row } from '../core/tables';
import { hasSlot, onAutoDispatch } from './autoDispatch';
import { countClearedCities } from '../campaign/campaign';
import type { Context } from '../core/Context';
import { sendGroupToCity } from './cityBattles';
import { hasFallen } from './veterans';
import { isInTruce, sideOf } from './warRules';

// Troop groups with automatic orders for cities: they wait in a city, earn rewards there, and fight when a war begins.

const MOST_SLOTS = 5;
/**
 * Number of turns in which a group with the basic yield earns as much as a city's full store (`maxRes`). A turn lasts
 * `turnMinutes`.
 */
const TURNS_PER_STORE = 20;
const EARNED_TEXT = 109105;
const NO_FOOD_TEXT = 109109;
const RETURNS_FIRST_TEXT = 109111;
/** Number of computer players of the owner's legion that are shown waiting in each city. */
const GUESTS_PER_CITY = 4;
/** Fatigue in percent that a group loses in a turn without war. */
const RECOVERY_PER_TURN = 10;

const minutesPerTurn = () => turnMinutes(numberSetting);
const turnSeconds = () => MINUTE * minutesPerTurn();
const nameOf = ({ id }: City) => cityRow(id).name;

// Groups that wait in cities. Every player sees them on the map.

/** Waiting groups as "group|hero|name", by city id and player uid. */
type Posts = Record<string, Record<string, string[]>>;
const posts = (server: GameServer) => server.world.slice('autoPosts', (): Posts => ({}));

/**
 * Sends to all players that a group of `player` now waits in a city (`addIds`: "group|hero|name"), or no longer does
 * (`delIds`: uid of the group).
 */
function sendPostChange(
  server: GameServer,
  player: Player,
  cityId: number,
  change: { addIds?: string[]; delIds?: string[] },
): void {
  server.pushToAll('ProtoCityWar_CityWarBroadAutoChangeReq', {
    citys: { [cityId]: { units: { [player.uid]: change } } },
  });
}

/** Sends a group to wait in a city, where all players see it. */
function waitInCity(server: GameServer, player: Player, group: Group, city: City): void {
  const leader = heroesOf(player)[membersOf(group.heroes)[0]]?.id ?? 0;
  const entry = `${group.uid}|${leader}|${group.name}`;
  sendGroup(server, player, group, { state: HeroState.CITY_AUTO });
  const postsInCity = (posts(server)[city.id] ??= {});
  postsInCity[player.uid] = [...(postsInCity[player.uid] ?? []), entry];
  sendPostChange(server, player, city.id, { addIds: [entry] });
}

onGroupState(HeroState.CITY_AUTO, {
  /** Removes a group that no longer waits in a city from the entries that all players see. */
  leave(group, player, server) {
    for (const [cityId, postsInCity] of Object.entries(posts(server))) {
      // Each entry is "group|hero|name".
      const entries = postsInCity[player.uid] ?? [];
      const otherEntries = entries.filter((entry) => Number(entry.split('|')[0]) !== group.uid);
      const wasHere = otherEntries.length < entries.length;
      if (!wasHere) continue;
      if (otherEntries.length) postsInCity[player.uid] = otherEntries;
      else delete postsInCity[player.uid];
      sendPostChange(server, player, Number(cityId), { delIds: [String(group.uid)] });
    }
  },
  isBusy: ({ auto }) => !!auto?.cities,
});

/**
 * Uids of the computer players that wait in a city of their legion. Each city takes the next ones from the list of
 * members, which starts again after its end.
 */
function guestUids(server: GameServer, { id, owner }: City): number[] {
  const members = Object.keys(legionByUid(server, owner)?.members ?? {}).map(Number);
  const computerPlayers = members.filter(isComputerPlayer);
  const count = Math.min(GUESTS_PER_CITY, computerPlayers.length);
  const first = id * GUESTS_PER_CITY;
  return Array.from({ length: count }, (_, i) => computerPlayers[(first + i) % computerPlayers.length]);
}

/** The computer players that wait in a city, in the same form as `Posts`: one "group|hero|name" by uid. */
function guests(server: GameServer, city: City): Record<string, string[]> {
  const entries = guestUids(server, city).map((uid) => {
    const guest = server.playerByUid(uid)!;
    // `read`: the state of this player does not change, so the server need not save it.
    const [leader] = guest.read(() => Object.values(heroesOf(guest)));
    const { name } = guest.read(() => profileOf(guest));
    // A computer player has no groups: his own uid is in the place of the group's.
    return [uid, [`${uid}|${leader?.id ?? 0}|${name}`]];
  });
  return Object.fromEntries(entries);
}

/** When a city changes hands, computer players of the new owner's legion replace those of the old one. */
onCity({
  changedHands(server, city, before) {
    const leaving = Object.keys(guests(server, { ...city, owner: before })).map((uid) => [uid, { delIds: [uid] }]);
    const arriving = Object.entries(guests(server, city)).map(([uid, addIds]) => [uid, { addIds }]);
    const units = Object.fromEntries([...leaving, ...arriving]);
    server.pushToAll('ProtoCityWar_CityWarBroadAutoChangeReq', { citys: { [city.id]: { units } } });
  },
});

/** All groups that wait in the city as "group|hero|name", by player uid. */
export const waitingIn = (server: GameServer, city: City): Record<string, string[]> => ({
  ...guests(server, city),
  ...posts(server)[city.id],
});

const countWaiting = (server: GameServer, city: City) => Object.values(waitingIn(server, city)).flat().length;

// Choice of the city in which a group waits

const belongsToLegion = (city: City, legion: Legion | null) => !!legion && city.owner === legion.uid;

/**
 * Whether a group may wait in the city: the player has won the city's battles in his campaign, and the city belongs to
 * his legion or is a small one that no player's legion owns.
 */
function isPossible(player: Player, legion: Legion | null, city: City): boolean {
  const isFree = city.owner <= NPC_LEGION && isSmall(city);
  return city.id <= countClearedCities(player) && (belongsToLegion(city, legion) || isFree);
}

/** The cities of the player's orders in which his groups may wait now. */
function possibleCities(
  server: GameServer,
  player: Player,
  { cityIds, havePlayerSet: onlyOwnLegion }: Pick<CityOrders, 'cityIds' | 'havePlayerSet'>,
): City[] {
  const legion = legionOf({ server, player });
  return cityIds
    .flatMap((id) => cityById(server, id) ?? [])
    .filter((city) => isPossible(player, legion, city) && (!onlyOwnLegion || belongsToLegion(city, legion)));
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

// Turns: after each turn in a city a group is paid and needs food

/** The food that a group of this player needs for a turn, as a cost text. */
const foodOf = (player: Player): string => {
  const foodPerHero = row('HEROLV', attributesOf(player)[LEVEL])?.needFood ?? 0;
  return `${ITEM}:${FOOD}:${battleFood(BattleType.COMBAT_TYPE_GCZ, MAX_TEAM_HEROES, foodPerHero)}`;
};

/** Takes the food for a group's next turn. Returns false if the player does not have enough. */
function payFood(server: GameServer, player: Player): boolean {
  const cost = foodOf(player);
  if (!canPay(player, cost)) return false;
  changePlayer(server, player, (context) => pay(context, cost));
  return true;
}

/** Number of groups to which the player may give automatic orders for cities. */
const slotsOf = (player: Player): number =>
  Array.from({ length: MOST_SLOTS }, (_, slot) => hasSlot(player, slot)).filter(Boolean).length;

/** What a group earns by waiting in the city for one turn (`turnMinutes`). */
function rewardOfTurn(server: GameServer, player: Player, city: City): string {
  const isOwnLegions = belongsToLegion(city, legionOf({ server, player }));
  const { base, legion, crowd } = yieldShares(isOwnLegions, countWaiting(server, city), numberSetting);
  const shareOfStore = (base + legion + crowd) / 10_000 / TURNS_PER_STORE;
  return parseRewards(cityRow(city.id).maxRes)
    .map(({ type, id, count }) => `${type}:${id}:${Math.max(1, Math.round(count * shareOfStore))}`)
    .join(',');
}

function endAndCallHome(server: GameServer, player: Player, group: Group, why: TextId): void {
  endRun(server, player, group, why);
  callHome(server, player, group);
}

/** Pays a group for a turn in the city. Fighting groups do not recover from their fatigue. */
function payTurn(server: GameServer, player: Player, group: Group, run: AutoRun, city: City): void {
  const orders = run.cities!;
  run.left -= minutesPerTurn();
  if (group.state !== HeroState.CITY_WAR) orders.tired = Math.max(0, orders.tired - RECOVERY_PER_TURN);
  const earned = rewardOfTurn(server, player, city);
  addJournalEntry(server, player, AutoState.CITY, EARNED_TEXT, [group.name, nameOf(city)], earned, run.until);
}

/**
 * Ends a turn, the time after which a waiting group is paid, and starts the next one. Returns false when the group's
 * orders have ended.
 */
function endTurn(server: GameServer, player: Player, group: Group, run: AutoRun): boolean {
  const orders = run.cities!;
  const city = cityById(server, orders.post);
  if (city) payTurn(server, player, group, run, city);
  run.until += turnSeconds();
  // A group that was defeated in this turn may fight again in the next one.
  orders.rests = false;
  const reasonToEnd = endAfterTurn(player, run) || startTurn(server, player, group, run);
  if (reasonToEnd) endOrders(server, player, group, run, reasonToEnd);
  return !reasonToEnd;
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

/** Ends a group's orders and calls it home. In a war, it first fights to the end. `why`: text for the journal. */
function endOrders(server: GameServer, player: Player, group: Group, run: AutoRun, why: TextId): void {
  if (group.state === HeroState.CITY_WAR) {
    run.over = why;
    sendOrders(server, player, group);
  } else endAndCallHome(server, player, group, why);
}

/** Sends the group to its player, after its orders were changed in place. */
const sendOrders = (server: GameServer, player: Player, group: Group) => changeGroup(server, player, group, {});

/**
 * Chooses the city in which the group waits (`post`), and sends it there. Without a possible city the group stays at home
 * until there is one.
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
  // A group on the field map must first return. Then `followOrders` sends it to its city.
  const isOnFieldMap = group.state === HeroState.RMAP;
  if (!isAlreadyThere && !isOnFieldMap) moveToCity(server, player, group, city);
}

/** Sends a group to wait in a city, or home if there is no possible city. */
function moveToCity(server: GameServer, player: Player, group: Group, city: City | undefined): void {
  if (city) waitInCity(server, player, group, city);
  else if (group.state !== HeroState.NORMAL) arriveHome(server, player, group);
}

/** Ends all turns whose time is over. Returns false when the group's orders have ended. */
function endDueTurns(server: GameServer, player: Player, group: Group, run: AutoRun): boolean {
  const endOfTurn = run.until;
  while (run.until <= server.now) if (!endTurn(server, player, group, run)) return false;
  const hasTurnEnded = run.until > endOfTurn;
  if (hasTurnEnded) sendOrders(server, player, group);
  return true;
}

const hasLostInWar = ({ state, second: warState }: Group) =>
  state === HeroState.CITY_WAR && warState === HeroCityWarState.DEAD;

/** A group that was defeated in a war returns home, and joins no other war in this turn. */
function returnAfterDefeat(server: GameServer, player: Player, group: Group, run: AutoRun): void {
  run.cities!.rests = true;
  arriveHome(server, player, group);
}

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
  if (hasLostInWar(group)) returnAfterDefeat(server, player, group, run);
  // Set if the orders have ended during a war. The group fights to the end of it before it returns home.
  const { over: reasonToEnd } = run;
  if (!reasonToEnd) followOrders(server, player, group, run);
  else if (group.state !== HeroState.CITY_WAR) endAndCallHome(server, player, group, reasonToEnd);
}

/** Lets a group join a war of its legion, or otherwise wait in a city, where it is paid after each turn. */
function followOrders(server: GameServer, player: Player, group: Group, run: AutoRun): void {
  const orders = run.cities!;
  const hasOrders = endDueTurns(server, player, group, run);
  if (!hasOrders) return;
  const isInWar = joinWar(server, player, group, orders);
  // After a war or a defeat the group is at home, and returns to the city in which it waits.
  if (!isInWar && group.state === HeroState.NORMAL && orders.post) goToBestCity(server, player, group, run);
}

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

/** Whether the player has enough food for the first turn of new groups. */
function canFeed(player: Player, groupCount: number): boolean {
  // At least 1, even at a level at which turns cost no food.
  const food = Math.max(1, groupCount * parseRewards(foodOf(player))[0].count);
  return !groupCount || canPay(player, `${ITEM}:${FOOD}:${food}`);
}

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
    if (!canFeed(player, newGroups.length)) return false;
    // Orders last at least one turn.
    const duration = Math.max(minutes, minutesPerTurn());
    return () => {
      for (const group of groups) startOrders(context, group, duration, orders);
    };
  },
  step: runSecond,
  longest: () => [numberSetting(Setting.LONGEST_AUTO_WAR), numberSetting(Setting.LONGER_AUTO_WAR_WITH_CARD)],
});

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

/**
 * Automatic orders for cities with their full duration. If the group already has such orders (`current`), it continues
 * its turn and keeps its city and its fatigue.
 */
const runWith = (orders: ChosenOrders, duration: number, current: Group['auto'], now: number): AutoRun => ({
  state: AutoState.CITY,
  left: duration,
  most: duration,
  until: current?.until ?? now + turnSeconds(),
  cities: { ...NOT_BEGUN, ...current?.cities, ...orders },
});

/** Gives orders for cities to a group, or changes those that it has. */
function startOrders({ server, player, now }: Context, group: Group, duration: number, orders: ChosenOrders): void {
  const isNew = !group.auto?.cities;
  if (isNew) payFood(server, player);
  const run = runWith(orders, duration, group.auto, now);
  beginRun(server, player, group, run);
  if (isNew && group.state === HeroState.RMAP) callBackFromField(server, player, group);
  const isWaiting = group.state === HeroState.CITY_AUTO || group.state === HeroState.NORMAL;
  // Changed orders do not call a group out of a war.
  if (isNew || isWaiting) goToBestCity(server, player, group, run);
  sendOrders(server, player, group);
}

/** Calls a group back from the field map: it must return before it can go to a city. */
function callBackFromField(server: GameServer, player: Player, group: Group): void {
  callHome(server, player, group);
  addJournalEntry(server, player, AutoState.CITY, RETURNS_FIRST_TEXT, [group.name]);
}
