import { AutoState } from '../../src/citywar/AutoState';
import { HeroCityWarState } from '../../src/citywar/HeroCityWarState';
import { HeroState } from '../../src/citywar/HeroState';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import type { AutoRun, FieldOrders } from '../cities/autoOrders';
import { beginRun, endRun, autoGroupsOf } from '../cities/autoRuns';
import { setExpectedRewards, sendStores } from '../cities/autoRewards';
import { Errand, ElementType } from '../../src/fieldmap/rules';
import { marchByKey } from './marches';
import { siteKindOf, siteRow, siteAt } from './sites';
import { dropOf } from './siteDrops';
import { keyOf, teamsAllowed } from './marchTeams';
import { allOrNothing } from '../core/atOnce';
import type { GameServer } from '../core/GameServer';
import { callHome, changeGroup, type Group, groupOf, isInBattle } from '../troops/groups';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { changePlayer } from '../core/reach';
import { need, Refusal } from '../core/Refusal';
import { mergeRewards, parseRewards } from '../player/rewards';
import { numberSetting } from '../core/tables';
import { onAutoDispatch } from '../cities/autoDispatch';
import type { Context } from '../core/Context';
import { orderMarch } from './marchOrders';
import './treasureMap'; // Moves the marches on the map each second.
import { NONE, findGoals } from './autoGoals';

// Automatic groups on the field map: they gather and hunt, one march after the other. `plan` gives groups their orders.
// From then on `step` runs every second: a group that is at home sets out to one of the sites that `findGoals` returns.
// When the march is over, `landSteps` calls `endAutoMarch`, which keeps its goods and ends the orders after the last
// march.
//
// `run.until` is when `step` next has something to do. At home the group sets out then. On the way, its client receives
// the new destination once; afterwards `until` is 0.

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
    const isDestinationSent = nextStepAt === 0;
    // Sends the group without a change, so that the client shows its destination.
    if (!isDestinationSent) changeGroup(server, player, group, {});
    run.until = 0;
    return;
  }
  const isAtHome = group.state === HeroState.NORMAL;
  if (isAtHome) setOut(server, player, group, run);
  // The player has sent the group elsewhere, so it is no longer automatic.
  else endRun(server, player, group);
}

/** Seconds until a group that has found no target searches again. */
const SECONDS_TO_NEXT_SEARCH = 60;

/** Sends the group to the first site that it can reach. If there is none, the group searches again later. */
function setOut(server: GameServer, player: Player, group: Group, run: AutoRun): void {
  const orders = run.field!;
  for (const cell of findGoals(server, player, orders)) {
    const isHunt = siteKindOf(siteAt(server, cell)!) === ElementType.MONSTER;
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
  if (siteKindOf(site) !== ElementType.RESOURCE) return dropOf(site);
  const [{ type, id }] = parseRewards(siteRow(site).data);
  const amount = Math.max(1, Math.floor(Math.min(march.load, site.left)));
  return `${type}:${id}:${amount}`;
}

setExpectedRewards((server, player) => {
  const goods = autoGroupsOf(player, AutoState.RMAP).map((group) => expectedGoods(server, group));
  return mergeRewards(goods.filter(Boolean));
});
