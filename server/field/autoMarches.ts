import { AutoState } from '../../src/citywar/AutoState';
import { HeroCityWarState } from '../../src/citywar/HeroCityWarState';
import { HeroState } from '../../src/citywar/HeroState';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { cellCentre, cellOfKey, type Point } from '../../src/fieldmap/grid';
import { distanceBetween } from '../../src/fieldmap/ways';
import { FOOD, staminaOf } from '../player/attributes';
import type { AutoRun, FieldOrders } from '../cities/autoOrders';
import { beginRun, endRun, autoGroupsOf } from '../cities/autoRuns';
import { setExpectedRewards, sendStores } from '../cities/autoRewards';
import { foodRoom } from './foodLimit';
import { hasResearched } from '../home/city';
import { Errand } from './March';
import { goalsOn, marchByKey } from './marches';
import { isOpenToAll } from './quarries';
import { homeOf, OWN_REALM } from './realms';
import { dropOf, SiteKind, siteKindOf, siteRow, siteAt, sitesOf, type Site, contentsOf } from './sites';
import { HUNTED_LEVEL } from './marchSteps';
import { keyOf, teamsAllowed } from './marchTeams';
import { allOrNothing } from '../core/atOnce';
import type { GameServer } from '../core/GameServer';
import { callHome, changeGroup, type Group, groupOf, isInBattle } from '../troops/groups';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { changePlayer } from '../core/reach';
import { need, Refusal } from '../core/Refusal';
import { countInBag, mergeRewards, parseRewards } from '../player/rewards';
import { numberSetting } from '../core/tables';
import { onAutoDispatch } from '../cities/autoDispatch';
import type { Context } from '../core/Context';
import { centreOfArea } from './land';
// Moves the marches on the map each second.
import './treasureMap';
import { orderMarch } from './marchOrders';

// Automatic groups on the field map: they gather and hunt, one march after the other. `plan` gives groups their orders.
// From then on `step` runs every second: a group that is at home sets out to one of the sites that `findGoals` returns.
// When the march is over, `endAutoMarch` keeps its goods, and decides whether the group sets out again.

/** Seconds until a group that has found no target searches again. */
const SECONDS_TO_NEXT_SEARCH = 60;
/** The value of an order in which the player has chosen nothing. */
const NONE = '-1';
/** How many sites a group tries to reach before it waits for the next search. */
const SITES_TO_TRY = 3;

onAutoDispatch(AutoState.RMAP, {
  /**
   * Checks a player's orders for automatic marches. Returns the function that gives them to his groups, or false if
   * they are not possible.
   */
  plan(context, groups, { num: marchCount, qhSet: chosenOrders }, otherGroupCount) {
    need(!groups.some(isInBattle), Text.TEAM_FIGHTS);
    if (!chosenOrders) return false;
    const { resourceStr, resourceLvStr, monsterLvStr } = chosenOrders;
    const hunts = monsterLvStr !== NONE;
    const gathers = resourceStr !== NONE && resourceLvStr !== NONE;
    const hasTooManyTeams = otherGroupCount + groups.length > teamsAllowed(context.player);
    if (!(hunts || gathers) || hasTooManyTeams) return false;
    return () => {
      for (const group of groups) startOrders(context, group, marchCount, chosenOrders);
    };
  },
  step,
  longest: () => [numberSetting(Setting.LONGEST_AUTO_MARCH), numberSetting(Setting.LONGER_AUTO_MARCH_WITH_CARD)],
});

/** Gives orders for a number of automatic marches to a group. A group that is elsewhere is called home first. */
function startOrders(
  { server, player, now }: Context,
  group: Group,
  marchCount: number,
  { resourceStr, resourceLvStr, monsterLvStr, failContinue }: Omit<FieldOrders, 'isOut' | 'goal'>,
): void {
  const isOnMap = group.state === HeroState.RMAP;
  if (!isOnMap) callHome(server, player, group);
  // If the group's earlier orders have started a march, the march continues under the new ones.
  const { isOut = false, goal = [0, 0] } = group.auto?.field ?? {};
  beginRun(server, player, group, {
    state: AutoState.RMAP,
    left: marchCount,
    most: marchCount,
    // The first march starts at once.
    until: now,
    field: { resourceStr, resourceLvStr, monsterLvStr, failContinue, isOut, goal },
  });
}

/** Runs every second for each automatic group. A group that is back home sets out again. */
function step(server: GameServer, player: Player, group: Group, run: AutoRun): void {
  const { until: nextStepAt } = run;
  if (nextStepAt > server.now) return;
  if (group.state === HeroState.RMAP) {
    // Makes the client show the destination, once for each march. `setOut` has set `until` to the time of this message.
    const isDestinationSent = nextStepAt === 0;
    if (!isDestinationSent) changeGroup(server, player, group, {});
    run.until = 0;
    return;
  }
  const isAtHome = group.state === HeroState.NORMAL;
  if (isAtHome) setOut(server, player, group, run);
  // The player has sent the group elsewhere, so it is no longer automatic.
  else endRun(server, player, group);
}

/** Sends the group to the first site that it can reach. If there is none, the group searches again later. */
function setOut(server: GameServer, player: Player, group: Group, run: AutoRun): void {
  const orders = run.field!;
  for (const cell of findGoals(server, player, orders)) {
    const isHunt = siteKindOf(siteAt(server, cell)!) === SiteKind.MONSTER;
    const order = { groupUid: group.uid, cell, errand: Errand.GO };
    const hasSetOut = isAccepted(() => changePlayer(server, player, (context) => orderMarch(context, order)));
    if (!hasSetOut) continue;

    orders.isOut = true;
    orders.goal = [cell.x, cell.y];
    changeGroup(server, player, group, {
      // `second` is the detail of the group's state: what it does on the map.
      second: isHunt ? HeroCityWarState.RMAP_Hunting : HeroCityWarState.RMAP_Collection,
    });
    run.left--;
    // The client can show the destination only when it knows the march: `step` sends it in a second.
    run.until = server.now + 1;
    // Clients show the rewards that all marches together are expected to bring: send them again with the new march.
    sendStores(server, player);
    return;
  }
  run.until = server.now + SECONDS_TO_NEXT_SEARCH;
}

/** Carries out an order. If the order is refused, nothing changes, and the result is false. */
function isAccepted(order: () => void): boolean {
  try {
    allOrNothing(order);
    return true;
  } catch (error) {
    if (error instanceof Refusal) return false;
    throw error;
  }
}

/**
 * The best sites that the orders allow and to which no march goes: monsters first, then by level, then by distance from
 * home.
 */
function findGoals(server: GameServer, player: Player, orders: FieldOrders): Point[] {
  const isAllowed = allowedSites(server, player, orders);
  const takenCells = goalsOn(server);
  const home = centreOfArea(homeOf(OWN_REALM));
  return Object.entries(sitesOf(server))
    .filter(
      ([key, site]) => isAllowed(site) && isOpenToAll(player.uid, site, server.now) && !takenCells.has(Number(key)),
    )
    .map(([key, site]) => {
      const cell = cellOfKey(Number(key));
      return {
        cell,
        isMonster: Number(siteKindOf(site) === SiteKind.MONSTER),
        level: siteRow(site).lv,
        distance: distanceBetween(home, cellCentre(cell.x, cell.y)),
      };
    })
    .sort((a, b) => b.isMonster - a.isMonster || b.level - a.level || a.distance - b.distance)
    .slice(0, SITES_TO_TRY)
    .map(({ cell }) => cell);
}

/** Returns a function that tells whether the player's automatic groups may gather or hunt at a site. */
function allowedSites(server: GameServer, player: Player, orders: FieldOrders): (site: Site) => boolean {
  const mayGatherFood = foodRoom(server, player) > 0;
  const wantedResources = splitList(orders.resourceStr)
    .map(Number)
    .filter((item) => item !== FOOD || mayGatherFood);
  const highestResource = highestLevel(orders.resourceLvStr);
  const hasStamina = staminaOf(player, server.now) >= numberSetting(Setting.MONSTER_STAMINA);
  // A player may hunt monsters one level above the strongest that he has beaten.
  const highestHuntable = countInBag(player, HUNTED_LEVEL) + 1;
  const highestMonster = hasStamina ? Math.min(highestLevel(orders.monsterLvStr), highestHuntable) : 0;

  return (site) => {
    const { lv: level, tid: research } = siteRow(site);
    const kind = siteKindOf(site);
    if (kind === SiteKind.MONSTER) return level <= highestMonster;
    return (
      kind === SiteKind.RESOURCE &&
      level <= highestResource &&
      wantedResources.includes(contentsOf(site.id).item) &&
      hasResearched(player, research)
    );
  };
}

/** Highest level in an order "lowest:highest"; 0 if the player has not given this order. */
const highestLevel = (levels: string) => (levels === NONE ? 0 : Number(levels.split(':').at(-1)) || 0);

/** Recalls groups from the field map, including those that the player has sent himself. */
on('ProtoGroups_GroupsRecallQHMarchReq', ({ groupUids }, { server, player }) => {
  for (const group of groupUids.map((uid) => groupOf(player, uid))) {
    endRun(server, player, group);
    if (group.state === HeroState.RMAP) callHome(server, player, group);
  }
});

/** The goods that an automatic group is expected to bring home from its present march. */
function expectedGoods(server: GameServer, group: Group): string {
  const march = marchByKey(server, keyOf(group));
  const site = march && siteAt(server, march.target);
  if (!site) return march?.goods ?? '';
  if (siteKindOf(site) !== SiteKind.RESOURCE) return dropOf(site);
  const [{ type, id }] = parseRewards(siteRow(site).data);
  const amount = Math.max(1, Math.floor(Math.min(march.load, site.left)));
  return `${type}:${id}:${amount}`;
}

setExpectedRewards((server, player) => {
  const goods = autoGroupsOf(player, AutoState.RMAP).map((group) => expectedGoods(server, group));
  return mergeRewards(goods.filter(Boolean));
});
