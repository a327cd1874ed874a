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
import { hasFallen, sendGroupToCity } from './cityBattles';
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

const turnSeconds = () => MINUTE * turnMinutes(numberSetting);
const nameOf = ({ id }: City) => cityRow(id).name;

// Groups that wait in cities. Every player sees them on the map.

/** Waiting groups as "group|hero|name", by city id and player uid. */
type Posts = Record<string, Record<string, string[]>>;
const posts = (server: GameServer) => server.world.slice('autoPosts', (): Posts => ({}));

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

function waitInCity(server: GameServer, player: Player, group: Group, city: City): void {
  const leader = heroesOf(player)[membersOf(group.heroes)[0]]?.id ?? 0;
  const entry = `${group.uid}|${leader}|${group.name}`;
  sendGroup(server, player, group, { state: HeroState.CITY_AUTO });
  const here = (posts(server)[city.id] ??= {});
  here[player.uid] = [...(here[player.uid] ?? []), entry];
  sendPostChange(server, player, city.id, { addIds: [entry] });
}

onGroupState(HeroState.CITY_AUTO, {
  leave(group, player, server) {
    for (const [cityId, here] of Object.entries(posts(server))) {
      const entries = here[player.uid] ?? [];
      const others = entries.filter((entry) => Number(entry.split('|')[0]) !== group.uid);
      if (others.length === entries.length) continue;
      if (others.length) here[player.uid] = others;
      else delete here[player.uid];
      sendPostChange(server, player, Number(cityId), { delIds: [String(group.uid)] });
    }
  },
  isBusy: ({ auto }) => !!auto?.cities,
});

/** Computer players of the owner's legion that wait in the city, in the same form as `Posts`. */
function guests(server: GameServer, { id, owner }: City): Record<string, string[]> {
  const computerPlayers = Object.keys(legionByUid(server, owner)?.members ?? {})
    .map(Number)
    .filter(isComputerPlayer);
  const first = (id * GUESTS_PER_CITY) % Math.max(1, computerPlayers.length);
  return Object.fromEntries(
    [...computerPlayers, ...computerPlayers]
      .slice(first, first + Math.min(GUESTS_PER_CITY, computerPlayers.length))
      .map((uid) => {
        const guest = server.playerByUid(uid)!;
        const [leader] = guest.read(() => Object.values(heroesOf(guest)));
        return [uid, [`${uid}|${leader?.id ?? 0}|${guest.read(() => profileOf(guest)).name}`]];
      }),
  );
}

/** When a city changes hands, computer players of the new owner's legion replace those of the old one. */
onCity({
  changedHands(server, city, before) {
    const gone = Object.keys(guests(server, { ...city, owner: before })).map((uid) => [uid, { delIds: [uid] }]);
    const come = Object.entries(guests(server, city)).map(([uid, addIds]) => [uid, { addIds }]);
    const units = Object.fromEntries([...gone, ...come]);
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

function possibleCities(
  server: GameServer,
  player: Player,
  { cityIds, havePlayerSet }: Pick<CityOrders, 'cityIds' | 'havePlayerSet'>,
): City[] {
  const legion = legionOf({ server, player });
  return cityIds
    .flatMap((id) => cityById(server, id) ?? [])
    .filter((city) => isPossible(player, legion, city) && (!havePlayerSet || belongsToLegion(city, legion)));
}

function chooseCity(server: GameServer, player: Player, orders: CityOrders): City | undefined {
  const goals = possibleCities(server, player, orders);
  const legion = legionOf({ server, player });
  const called = orders.fireSet && legion ? goals.filter((city) => city.called.includes(legion.uid)) : [];
  const best = called.length ? called : goals;
  return orders.playerMinSet
    ? best.map((city) => ({ city, there: countWaiting(server, city) })).sort((a, b) => a.there - b.there)[0]?.city
    : best[0];
}

/**
 * Finds a war in which the group can fight for its legion. This runs every second for each group, so the search itself
 * only reads the world; reading for changes would make the server save all cities.
 */
function findWar(
  server: GameServer,
  player: Player,
  group: Group,
  { cityIds }: CityOrders,
): { city: City; legion: Legion; side: Side } | null {
  const sideIn = (id: number): Side => {
    const legion = legionOf({ server, player });
    const city = cityById(server, id);
    const isOpen = legion && city && isAtWar(city) && !isInTruce(server, city) && !hasFallen(city, player, group);
    return isOpen ? sideOf(server, legion, city) : Side.NONE;
  };
  const id = server.world.read(() => cityIds.find(sideIn));
  if (!id) return null;
  const [city, legion] = [cityById(server, id)!, legionOf({ server, player })!];
  return { city, legion, side: sideOf(server, legion, city) };
}

// Turns: after each turn in a city a group is paid and needs food

const foodOf = (player: Player): string =>
  `${ITEM}:${FOOD}:${battleFood(BattleType.COMBAT_TYPE_GCZ, MAX_TEAM_HEROES, row('HEROLV', attributesOf(player)[LEVEL])?.needFood ?? 0)}`;

function payFood(server: GameServer, player: Player): boolean {
  const cost = foodOf(player);
  if (!canPay(player, cost)) return false;
  changePlayer(server, player, (context) => pay(context, cost));
  return true;
}

const slotsOf = (player: Player): number =>
  Array.from({ length: MOST_SLOTS }, (_, place) => hasSlot(player, place)).filter(Boolean).length;

/** What a group earns by waiting in the city for one turn (`turnMinutes`). */
function rewardOfTurn(server: GameServer, player: Player, city: City): string {
  const {
    base,
    legion,
    crowd: part,
  } = yieldShares(belongsToLegion(city, legionOf({ server, player })), countWaiting(server, city), numberSetting);
  const share = (base + legion + part) / 10_000 / TURNS_PER_STORE;
  return parseRewards(cityRow(city.id).maxRes)
    .map(({ type, id, count }) => `${type}:${id}:${Math.max(1, Math.round(count * share))}`)
    .join(',');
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
    run.left -= turnMinutes(numberSetting);
    if (group.state !== HeroState.CITY_WAR) orders.tired = Math.max(0, orders.tired - RECOVERY_PER_TURN);
    const earned = rewardOfTurn(server, player, city);
    addJournalEntry(server, player, AutoState.CITY, EARNED_TEXT, [group.name, nameOf(city)], earned, run.until);
  }
  run.until += turnSeconds();
  orders.rests = false;
  const isFull = storeOf(player, AutoState.CITY).count >= numberSetting(Setting.MOST_CITY_REWARDS) * slotsOf(player);
  let reason: TextId = run.left <= 0 ? Text.ORDERS_ENDED : isFull ? Text.HOME_WITH_FULL_STORE : 0;
  if (!reason) {
    if (group.state !== HeroState.CITY_WAR) takePost(server, player, group, run);
    reason = orders.post && !payFood(server, player) ? NO_FOOD_TEXT : 0;
  }
  if (reason && group.state === HeroState.CITY_WAR) {
    run.over = reason;
    changeGroup(server, player, group, {});
  } else if (reason) endAndCallHome(server, player, group, reason);
  return !reason;
}

/** Sends the group to wait in the best city. Without a possible city the group stays at home until there is one. */
function takePost(server: GameServer, player: Player, group: Group, run: AutoRun): void {
  const orders = run.cities!;
  if (isInBattle(group)) {
    // The group first fights to the end of the current war, and then waits in that city.
    [orders.post] = group.place;
    return;
  }
  const city = chooseCity(server, player, orders);
  const isThere = group.state === HeroState.CITY_AUTO && city?.id === orders.post;
  orders.post = city?.id ?? 0;
  // A group on the field map must return home before it can wait in a city: do nothing yet.
  if (isThere || group.state === HeroState.RMAP) return;
  if (city) waitInCity(server, player, group, city);
  else if (group.state !== HeroState.NORMAL) arriveHome(server, player, group);
}

/** Runs every second for each group with automatic orders for cities. */
function runSecond(server: GameServer, player: Player, group: Group, run: AutoRun): void {
  const orders = run.cities!;
  if (group.state === HeroState.RMAP) {
    run.until = server.now + turnSeconds();
    return;
  }
  if (![HeroState.NORMAL, HeroState.CITY_AUTO, HeroState.CITY_WAR].includes(group.state)) {
    // The player has sent the group elsewhere, which ends its automatic orders.
    endRun(server, player, group);
    return;
  }
  if (group.state === HeroState.CITY_WAR && group.second === HeroCityWarState.DEAD) {
    orders.rests = true;
    arriveHome(server, player, group);
  }
  if (run.over) {
    if (group.state !== HeroState.CITY_WAR) endAndCallHome(server, player, group, run.over);
    return;
  }
  const { until } = run;
  while (run.until <= server.now) if (!endTurn(server, player, group, run)) return;
  // When a turn has ended, sends the group's remaining minutes and its fatigue to the player.
  if (run.until > until) changeGroup(server, player, group, {});
  if (!joinWar(server, player, group, orders) && group.state === HeroState.NORMAL && orders.post)
    takePost(server, player, group, run);
}

function joinWar(server: GameServer, player: Player, group: Group, orders: CityOrders): boolean {
  if (group.state === HeroState.CITY_WAR) return true;
  const isReady = !orders.rests && (group.state === HeroState.NORMAL || group.state === HeroState.CITY_AUTO);
  const war = isReady ? findWar(server, player, group, orders) : null;
  if (!war) return false;
  orders.post = war.city.id;
  sendGroupToCity(server, war.city, war.legion, player, group, war.side);
  addJournalEntry(server, player, AutoState.CITY, war.side === Side.ATTACK ? Text.GROUP_ATTACKS : Text.GROUP_DEFENDS, [
    group.name,
    nameOf(war.city),
  ]);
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

onAutoDispatch(AutoState.CITY, {
  plan(context, groups, { num, citySet }, otherGroups) {
    const { server, player, now } = context;
    const orders = {
      cityIds: citySet?.cityIds ?? [],
      fireSet: citySet?.fireSet ?? 0,
      havePlayerSet: citySet?.havePlayerSet ?? 0,
      playerMinSet: citySet?.playerMinSet ?? 0,
    };
    const fresh = groups.filter(({ auto }) => auto?.state !== AutoState.CITY);
    const isFed = canPay(
      player,
      `${ITEM}:${FOOD}:${Math.max(1, fresh.length * parseRewards(foodOf(player))[0].count)}`,
    );
    const isPossibleNow =
      otherGroups + groups.length <= slotsOf(player) && possibleCities(server, player, orders).length > 0;
    if (!isPossibleNow || (fresh.length && !isFed)) return false;
    const duration = Math.max(num, turnMinutes(numberSetting));
    return () => {
      for (const group of groups) {
        const before = group.auto?.cities;
        if (!before) payFood(server, player);
        const run: AutoRun = {
          state: AutoState.CITY,
          left: duration,
          most: duration,
          until: group.auto?.until ?? now + turnSeconds(),
          cities: { post: 0, rests: false, tired: 0, ...before, ...orders },
        };
        beginRun(server, player, group, run);
        if (group.state === HeroState.RMAP && !before) {
          callHome(server, player, group);
          addJournalEntry(server, player, AutoState.CITY, RETURNS_FIRST_TEXT, [group.name]);
        }
        if (!before || group.state === HeroState.CITY_AUTO || group.state === HeroState.NORMAL)
          takePost(server, player, group, run);
        changeGroup(server, player, group, {});
      }
    };
  },
  step: runSecond,
  longest: () => [numberSetting(Setting.LONGEST_AUTO_WAR), numberSetting(Setting.LONGER_AUTO_WAR_WITH_CARD)],
});
