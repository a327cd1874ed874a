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
import { beginRun, endRun, setExpectedRewards, autoGroupsOf, sendStores } from '../cities/autoRuns';
import { foodRoom } from './foodLimit';
import { hasResearched } from '../home/city';
import { placeOfArea } from './land';
import { Errand } from './March';
import { goalsOn, marchByKey } from './marches';
import { isOpenToAll } from './quarries';
import { homeOf, OWN_REALM } from './realms';
import { dropOf, Kind, siteKindOf, siteRow, siteAt, sitesOf } from './sites';
import { HUNTED_LEVEL } from './marchSteps';
import { keyOf, teamsAllowed } from './marchTeams';
import { allOrNothing } from '../core/atOnce';
import type { GameServer } from '../core/GameServer';
import { callHome, changeGroup, type Group, groupOf, isInBattle } from '../troops/groups';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { changePlayer } from '../core/reach';
import { need, Refusal } from '../core/Refusal';
import { countInBag, parseRewards, mergeRewards } from '../player/rewards';
import { numberSetting } from '../core/tables';
import { onAutoDispatch } from '../cities/autoDispatch';
import { orderMarch } from './treasureMap';

// Automatic groups on the field map: they gather and hunt, one march after the other.

/** Seconds until a group that has found no target searches again. */
const SECONDS_TO_NEXT_SEARCH = 60;
/** The value of a setting in which the player has chosen nothing. */
const NONE = '-1';

const highest = (levels: string) => (levels === NONE ? 0 : Number(levels.split(':').at(-1)) || 0);

/**
 * The three best sites (resources, monsters or ruins) that the orders allow and to which no march goes: monsters first,
 * then by level, then by distance.
 */
function findGoals(server: GameServer, player: Player, orders: FieldOrders): Point[] {
  const mayBringFood = foodRoom(server, player) > 0;
  const wanted = splitList(orders.resourceStr)
    .map(Number)
    .filter((item) => item !== FOOD || mayBringFood);
  const hasStamina = staminaOf(player, server.now) >= numberSetting(Setting.MONSTER_STAMINA);
  const hunts = hasStamina ? Math.min(highest(orders.monsterLvStr), countInBag(player, HUNTED_LEVEL) + 1) : 0;
  const gathers = highest(orders.resourceLvStr);
  const goals = goalsOn(server);
  const home = placeOfArea(homeOf(OWN_REALM));
  const from = cellCentre(home.x, home.y);
  return Object.entries(sitesOf(server))
    .flatMap(([key, site]) => {
      const { lv, data, tid } = siteRow(site);
      const kind = siteKindOf(site);
      const isWanted =
        kind === Kind.MONSTER
          ? lv <= hunts
          : kind === Kind.RESOURCE &&
            lv <= gathers &&
            wanted.includes(Number(data.split(':')[1])) &&
            hasResearched(player, tid);
      const cell = cellOfKey(Number(key));
      if (!isWanted || !isOpenToAll(player.uid, site, server.now) || goals.has(Number(key))) return [];
      return { cell, lv, hunts: Number(kind === Kind.MONSTER), way: distanceBetween(from, cellCentre(cell.x, cell.y)) };
    })
    .sort((a, b) => b.hunts - a.hunts || b.lv - a.lv || a.way - b.way)
    .slice(0, 3)
    .map(({ cell }) => cell);
}

/** Sends the group to the first site that it can reach. Returns false if there is none. */
function setOut(server: GameServer, player: Player, group: Group, run: AutoRun): boolean {
  const orders = run.field!;
  for (const cell of findGoals(server, player, orders)) {
    const site = siteAt(server, cell)!;
    try {
      allOrNothing(() =>
        changePlayer(server, player, (own) => orderMarch(own, { groupUid: group.uid, cell, errand: Errand.GO })),
      );
    } catch (error) {
      if (error instanceof Refusal) continue;
      throw error;
    }
    orders.isOut = true;
    orders.goal = [cell.x, cell.y];
    const second = siteKindOf(site) === Kind.MONSTER ? HeroCityWarState.RMAP_Hunting : HeroCityWarState.RMAP_Collection;
    changeGroup(server, player, group, { second });
    run.left--;
    run.until = server.now + 1;
    // Clients show the rewards that all marches together are expected to bring: send them again with the new march.
    sendStores(server, player);
    return true;
  }
  return false;
}

function step(server: GameServer, player: Player, group: Group, run: AutoRun): void {
  if (run.until > server.now) return;
  if (group.state === HeroState.RMAP) {
    // `changeGroup` makes the client show the march's destination, for which it must already know the march. Therefore
    // this message follows one second after the march.
    if (run.until) changeGroup(server, player, group, {});
    run.until = 0;
    return;
  }
  if (group.state !== HeroState.NORMAL) {
    // The player has sent the group elsewhere, so it is no longer automatic.
    endRun(server, player, group);
    return;
  }
  if (!setOut(server, player, group, run)) run.until = server.now + SECONDS_TO_NEXT_SEARCH;
}

onAutoDispatch(AutoState.RMAP, {
  plan({ server, player, now }, groups, { num, qhSet }, others) {
    need(!groups.some(isInBattle), Text.TEAM_FIGHTS);
    const hasWork =
      qhSet && (qhSet.monsterLvStr !== NONE || (qhSet.resourceLvStr !== NONE && qhSet.resourceStr !== NONE));
    if (!hasWork || others + groups.length > teamsAllowed(player)) return false;
    const { resourceStr, resourceLvStr, monsterLvStr, failContinue } = qhSet;
    return () => {
      for (const group of groups) {
        if (group.state !== HeroState.RMAP) callHome(server, player, group);
        const isOut = group.auto?.field?.isOut ?? false;
        const field = {
          resourceStr,
          resourceLvStr,
          monsterLvStr,
          failContinue,
          isOut,
          goal: group.auto?.field?.goal ?? [0, 0],
        };
        beginRun(server, player, group, { state: AutoState.RMAP, left: num, most: num, until: now, field });
      }
    };
  },
  step,
  longest: () => [numberSetting(Setting.LONGEST_AUTO_MARCH), numberSetting(Setting.LONGER_AUTO_MARCH_WITH_CARD)],
});

/** Recalls groups from the field map, including those that the player has sent himself. */
on('ProtoGroups_GroupsRecallQHMarchReq', ({ groupUids }, { server, player }) => {
  for (const group of groupUids.map((uid) => groupOf(player, uid))) {
    endRun(server, player, group);
    if (group.state === HeroState.RMAP) callHome(server, player, group);
  }
});

setExpectedRewards((server, player) =>
  mergeRewards(
    autoGroupsOf(player, AutoState.RMAP).flatMap((group) => {
      const march = marchByKey(server, keyOf(group));
      const site = march && siteAt(server, march.target);
      if (!march || !site) return march?.goods || [];
      if (siteKindOf(site) !== Kind.RESOURCE) return dropOf(site);
      const [{ type, id }] = parseRewards(siteRow(site).data);
      return `${type}:${id}:${Math.max(1, Math.floor(Math.min(march.load, site.left)))}`;
    }),
  ),
);
