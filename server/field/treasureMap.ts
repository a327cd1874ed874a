import { HeroState } from '../../src/citywar/HeroState';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { cellCentre, cellKey, cellOfKey, cellOfText, type Point, TREASURE_MAP } from '../../src/fieldmap/grid';
import { BOSS_KEY, OCCUPY_PLOT_ORDER } from '../../src/fieldmap/rules';
import { distanceBetween } from '../../src/fieldmap/ways';
import { SystemConfigurationDefineType } from '../../src/player/SystemConfigurationDefineType';
import { endRun } from '../cities/autoRuns';
import type { Context } from '../core/Context';
import { canStand, centreOfArea, isPeaceful, isPeacefulPixel, placeOfArea, TREASURE } from './land';
import { sendAlarms } from './alarms';
import { type Order, orderMarch } from './marchOrders';
import { hasten, payFor } from './helps';
import { COFFERS_TYPE, coffersOn } from './coffers';
import { eventLog } from './log';
import './others';
import { Errand, type March, Next, placeAt, Status } from './March';
import { cellOf } from './marchRecord';
import {
  goalsOn,
  holderOf,
  keeperOf,
  unwatchField,
  watchedMap,
  marchByKey,
  marchesOf,
  recordOf,
  saveMarch,
  sendUpdates,
  sendSite,
  watchField,
  encodedMarchList,
} from './marches';
import { usePotion } from './potions';
import { bountyFor, helpsOf, isReservedForOthers, type Quarry } from './quarries';
import { homeOf, OWN_REALM, REALMS } from './realms';
import { rulerOf } from './rulers';
import { KINGS_TREASURE, chestsOf, BEASTS_TREASURE } from './treasureChests';
import { dropOf, SiteKind, siteKindOf, refillSites, siteRow, type Site, siteAt, siteRecord, sitesOf } from './sites';
import { runDueSteps } from './marchSteps';
import { endMarch } from './landSteps';
import { areEnemies, springAmbushes } from './encounters';
import { meetingOf, turnBack } from './marchWays';
import { storeGathered } from './gathering';
import { keyOf, newMarch } from './marchTeams';
import { payForPlots } from './plotPrizes';
import { canTake, giveUpPlots, freeExpiredPlots, plotFlags } from './plots';
import { plotsTakenBy, plotsOf } from './plotRecords';
import { mapIndex, warOf } from './warState';
import { isOpen } from '../player/functions';
import type { Messages } from '../../src/generated/proto/messages';
import type { GameServer } from '../core/GameServer';
import { arriveHome, type Group, groupOf, onGroupState } from '../troops/groups';
import { afterEachAnswer, on } from '../core/handlers';
import type { Player } from '../core/Player';
import { isPreferenceOn } from '../player/preferences';
import { need } from '../core/Refusal';
import { canPay, ITEM, pay, parseRewards } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { numberSetting, row, table } from '../core/tables';
import { onInvitation } from '../social/chatRequests';

// Requests for the treasure map: what players see there, and the orders that they give to their marches.
// `marchSteps.ts` has the course of a march.

const COVERS_NO_ATTACK_TEXT = 800302;

// The map's work of each second, and requests for sites and start areas

const wireCell = ({ x, y }: Point) => ({ X: x, Y: y });

everySecond((server) => {
  for (const key of refillSites(server, () => goalsOn(server))) sendSite(server, key);
  runDueSteps(server, TREASURE);
  freeExpiredPlots(server);
  payForPlots(server);
  springAmbushes(server, isPeacefulPixel);
  sendAlarms(server, TREASURE);
  sendUpdates(server);
});
afterEachAnswer(({ server }) => sendUpdates(server));

on('ProtoQinHuangTreasure_TreasureGetPeaceStartAreaInfoReq', () => ({
  peaceStartInfo: REALMS.map((serverId) => ({ areaId: homeOf(serverId), serverId })),
}));

on('ProtoQinHuangTreasure_TreasureGetStartAreaDetailInfoReq', ({ areaId }, { server }) => {
  const serverId = REALMS.find((realm) => homeOf(realm) === areaId);
  need(serverId, Text.NO_TARGET);
  return { areaId, serverId, ...rulerOf(server, serverId) };
});

/** The sites on the part of the map that the player sees. */
on('ProtoQinHuangTreasure_TreasureGetQinHuangTreasureInfoReq', ({ screenCoordinate }, { server }) => {
  need(screenCoordinate);
  const { XLeft, XRight, YLeft, YRight } = screenCoordinate;
  const sites = sitesOf(server);
  const destinationInfo = [];
  // The client sends the corners of its screen, so cells outside the map are left out.
  for (let x = Math.max(0, XLeft); x <= Math.min(XRight, TREASURE_MAP.columns); x++)
    for (let y = Math.max(0, YLeft); y <= Math.min(YRight, TREASURE_MAP.rows); y++) {
      const site = sites[cellKey(x, y)];
      if (site) destinationInfo.push(siteRecord(cellKey(x, y), site));
    }
  return { destinationInfo };
});

/** Value of `treasureType` in messages that contain monsters summoned by the player. */
const CALLED_MONSTERS_TYPE = 3;

/**
 * The monsters that a player has summoned. The one summoned last comes first, because clients lead the player to it.
 */
function monstersCalledBy(server: GameServer, { uid }: Player): [string, Site][] {
  return Object.entries(sitesOf(server))
    .filter(([, { called }]) => called?.by === uid)
    .sort(([, a], [, b]) => (b.called!.at ?? 0) - (a.called!.at ?? 0));
}

/** Treasures, summoned monsters and coffers. All are sent: clients keep the old list of a type that is missing. */
on('ProtoQinHuangTreasure_TreasureGetSpecialQinHuangTreasureInfoReq', (_request, { server, player }) => {
  const sitesByType: [number, (readonly [number | string, Site])[]][] = [
    [KINGS_TREASURE, chestsOf(server, KINGS_TREASURE)],
    [BEASTS_TREASURE, chestsOf(server, BEASTS_TREASURE)],
    [CALLED_MONSTERS_TYPE, monstersCalledBy(server, player)],
    [COFFERS_TYPE, coffersOn(server)],
  ];
  return {
    specialQinHuangTreasureInfo: sitesByType.map(([treasureType, sites]) => ({
      treasureType,
      destinationInfo: sites.map(([key, site]) => siteRecord(key, site)),
    })),
  };
});

// Details of the site on a cell

/** The site on a cell. Refuses the request if there is none. */
function needSite(server: GameServer, cell: Point): Site {
  const site = siteAt(server, cell);
  need(site, Text.NO_TARGET);
  return site;
}

on('ProtoQinHuangTreasure_TreasureGetCollectResourceInfoReq', ({ resourceCoordinate }, { server }) => {
  const cell = cellOf(resourceCoordinate);
  const site = needSite(server, cell);
  return {
    resourceInfo: {
      destinationCoordinateInfo: wireCell(cell),
      resourceId: site.id,
      remainderResource: Math.ceil(site.left),
      dropItem: dropOf(site),
      receivePlayerUids: site.opened,
    },
  };
});

on('ProtoQinHuangTreasure_TreasureGetWildMonsterInfoReq', ({ wildMonsterCoordinate }, { server, player, now }) => {
  const cell = cellOf(wildMonsterCoordinate);
  const site = needSite(server, cell);
  const { elementType, name, npcLv, leader, power, wildMonsterHPRate } = siteRecord(cellKey(cell.x, cell.y), site);
  return {
    resourceInfo: {
      destinationCoordinateInfo: wireCell(cell),
      resourceId: site.id,
      dropItem: site.quarry ? bountyFor(player, site.quarry, now) : dropOf(site),
      elementType,
      name,
      npcLv,
      leader,
      power,
      wildMonsterHPRate,
      ...(site.quarry && quarryDetails(server, site.quarry)),
    },
  };
});

/** What the details of a monster contain in addition if a player has tracked it down. */
function quarryDetails(server: GameServer, quarry: Quarry) {
  return {
    index: quarry.slot,
    playerUid: quarry.finder,
    playerName: quarry.finderName,
    factionUid: quarry.legion,
    difPlayerUids: quarry.helpers,
    factionHelpNum: quarry.helpers.length,
    // How often the finder's legion may fight a master in all.
    totalHelpNum: helpsOf(server.playerByUid(quarry.finder)),
    star: quarry.quality,
    wildMonsterRefreshTime: quarry.since,
  };
}

on('ProtoQinHuangTreasure_TreasureGetSpaceInfoReq', ({ resourceCoordinate }) => ({
  resourceInfo: { destinationCoordinateInfo: resourceCoordinate },
}));

/**
 * The nearest site of a kind to which no march goes, seen from a team or from home. `requestNum` rises with each
 * repetition of the request, which returns the next site.
 */
on(
  'ProtoQinHuangTreasure_TreasureExploreQinHuangTreasureReq',
  ({ resourceType, resourceLv, requestNum, ownHeroIdsStr }, { server, player, now }) => {
    const march = marchByKey(server, ownHeroIdsStr);
    const from = march ? placeAt(march, now) : centreOfArea(homeOf(OWN_REALM));
    const isWanted = (site: Site) => {
      const { type, lv, data } = siteRow(site);
      // For resources, `resourceType` is the item that they contain.
      const isOfType =
        resourceType === SiteKind.MONSTER
          ? type === SiteKind.MONSTER
          : type === SiteKind.RESOURCE && data.includes(`:${resourceType}:`);
      return isOfType && lv === resourceLv && !isReservedForOthers(player.uid, site, now);
    };

    const nearestFirst = Object.entries(sitesOf(server))
      .filter(([, site]) => isWanted(site))
      .map(([key, site]) => {
        const { x, y } = cellOfKey(Number(key));
        return { key, site, distance: distanceBetween(from, cellCentre(x, y)) };
      })
      .sort((a, b) => a.distance - b.distance);

    const marchGoals = goalsOn(server);
    const free = nearestFirst.filter(({ key }) => !marchGoals.has(Number(key)));
    const choice = free.length ? free : nearestFirst;
    const match = choice[Math.max(requestNum - 1, 0) % Math.max(choice.length, 1)];
    return match ? { endCoordinateInfo: siteRecord(match.key, match.site) } : {};
  },
);

// Marches of the player, and his orders to them

/** All marches on the map. From now on the player receives their updates. */
on('ProtoQinHuangTreasure_TreasureGetAllMarchRouteInfoReq', (_request, { server, player }) => {
  watchField(player, TREASURE);
  return encodedMarchList(server, TREASURE);
});

on('ProtoQinHuangTreasure_TreasureGetPlayerMarchRouteInfoReq', (_request, { server, player }) => {
  const beast = marchByKey(server, BOSS_KEY);
  return {
    marchRouteInfos: [...marchesOf(server, player), ...(beast ? [beast] : [])].map((march) => recordOf(server, march)),
  };
});

on('ProtoQinHuangTreasure_TreasureExitQinHuangTreasureReq', (_request, { player }) => unwatchField(player));

/** The march of a troop group. Undefined if the group is not on the map. */
const marchOfGroup = (server: GameServer, player: Player, group: Group): March | undefined => {
  const march = marchByKey(server, keyOf(group));
  return march?.leader.uid === player.uid && march.group === group.uid ? march : undefined;
};

onGroupState(HeroState.RMAP, {
  leave(group, player, server) {
    const march = marchOfGroup(server, player, group);
    if (!march) return;
    storeGathered(server, march, server.now);
    endMarch(server, march);
  },
  /** Whether the group cannot take new orders: it is on the map, and not an automatic group that stands on a cell. */
  isBusy(group, player, server) {
    const march = marchOfGroup(server, player, group);
    return !!march && !(group.auto && [Status.STATIONED, Status.AMBUSHES].includes(march.status));
  },
  startReturn(group, player, server) {
    const march = marchOfGroup(server, player, group);
    if (!march) arriveHome(server, player, group);
    else if (march.status === Status.FIGHTS) saveMarch(server, march, { next: Next.GO_HOME });
    else if (march.status !== Status.RETURNS) turnBack(server, march, server.now);
  },
});

type Seen = Messages['ProtoQinHuangTreasure.SeenTarget'];

/** The player's march with this key. Refuses the request if it is not his, or an escort: those take no orders. */
function needOwnMarch(server: GameServer, player: Player, key: string): March {
  const march = marchByKey(server, key);
  need(march && march.leader.uid === player.uid && !march.cart, Text.NO_TARGET);
  return march;
}

/** Carries out an order of the player. The group is then no longer automatic. */
function orderByHand(context: Context, order: Order): void {
  orderMarch(context, order);
  endRun(context.server, context.player, groupOf(context.player, order.groupUid));
}

/** Whether the player's settings say that marches take free plots, and he can take this one. */
function wantsPlot({ server, player }: Context, cell: Point): boolean {
  return (
    isPreferenceOn(player, SystemConfigurationDefineType.defaultQHType) &&
    isOpen(player, FunctionManageIdx.RMAP_OCCUPIED) &&
    !siteAt(server, cell) &&
    !holderOf(server, cell) &&
    canTake(server, OWN_REALM, cell) &&
    canPay(player, plotFlags())
  );
}

/** Refuses the order if the cell has changed since the client showed it. Players do not see ambushes of enemies. */
function needAsSeen(server: GameServer, cell: Point, { resourceId: siteSeen, heroIdsStr: marchSeen }: Seen): void {
  const site = siteAt(server, cell);
  const holder = keeperOf(server, cell, OWN_REALM);
  const isHidden = holder?.status === Status.AMBUSHES && holder.leader.server !== OWN_REALM;
  const visibleMarch = isHidden ? '' : (holder?.key ?? '');
  need((site?.id ?? 0) === siteSeen && visibleMarch === marchSeen, Text.HAS_CHANGED);
}

/** The player sends a group to a cell or after another march. */
on('ProtoQinHuangTreasure_TreasureCollectOrHuntReq', (request, context) => {
  const { groupUid, destinationCoordinateInfo, otherHeroIdsStr: pursued, status, collectOrHuntType, seen } = request;
  const cell = cellOf(destinationCoordinateInfo);
  if (seen && !pursued) needAsSeen(context.server, cell, seen);
  // An order to the own start area is a recall.
  const home = placeOfArea(homeOf(OWN_REALM));
  const isHome = !pursued && cell.x === home.x && cell.y === home.y;
  const march = marchByKey(context.server, keyOf(groupOf(context.player, groupUid)));
  if (march && isHome) {
    recall(context, march);
    return;
  }
  // Without an explicit order the player's settings decide.
  const takesPlot = collectOrHuntType ? collectOrHuntType === OCCUPY_PLOT_ORDER : !pursued && wantsPlot(context, cell);
  const otherErrand = status === Errand.AMBUSH ? Errand.AMBUSH : Errand.GO;
  orderByHand(context, { groupUid, cell, errand: takesPlot ? Errand.OCCUPY : otherErrand, follows: pursued });
});

/** The player sends a group to a monster that a player has tracked down. */
on('ProtoQinHuangTreasure_TreasureHuntMonsterReq', (request, context) => {
  const { groupUid, index, destinationCoordinateInfo, collectOrHuntType } = request;
  const cell = cellOf(destinationCoordinateInfo);
  need(siteAt(context.server, cell)?.quarry?.slot === index, Text.NO_TARGET);
  orderByHand(context, { groupUid, cell, errand: collectOrHuntType === OCCUPY_PLOT_ORDER ? Errand.OCCUPY : Errand.GO });
});

/** Whether a group can reach a moving march before that march arrives at its target. */
on('ProtoQinHuangTreasure_TreasureCheckMarchRouteReq', ({ groupUid, otherHeroUidStr }, { server, player, now }) => {
  const group = groupOf(player, groupUid);
  const march = marchByKey(server, keyOf(group)) ?? newMarch(player, group, placeOfArea(homeOf(OWN_REALM)), now);
  const other = marchByKey(server, otherHeroUidStr);
  need(other, Text.NO_TARGET);
  const meeting = meetingOf(march, other, now);
  return { follow: !!meeting && meeting.time < other.until };
});

function recall({ server, now }: Pick<Context, 'server' | 'now'>, march: March): void {
  need(march.status !== Status.FIGHTS, Text.TEAM_FIGHTS);
  if (march.status !== Status.RETURNS) turnBack(server, march, now);
}

on('ProtoQinHuangTreasure_TreasureRecallMarchReq', ({ heroIdsStr }, context) =>
  recall(context, needOwnMarch(context.server, context.player, heroIdsStr)),
);

on('ProtoQinHuangTreasure_TreasureAmbushReq', ({ heroIdsStr }, { server, player }) => {
  const march = needOwnMarch(server, player, heroIdsStr);
  need(march.status === Status.STATIONED && !siteAt(server, march.target), Text.NO_TARGET);
  need(!isPeaceful(march.target), Text.PEACEFUL_START_AREA);
  saveMarch(server, march, { status: Status.AMBUSHES, errand: Errand.AMBUSH, coverUntil: 0 });
});

on('ProtoQinHuangTreasure_TreasureRemoveAmbushReq', ({ heroIdsStr }, { server, player }) => {
  const march = needOwnMarch(server, player, heroIdsStr);
  need(march.status === Status.AMBUSHES, Text.NO_TARGET);
  saveMarch(server, march, { status: Status.STATIONED, errand: Errand.GO });
});

// Items that players use on their marches

/** Value of `type` in the table `SHOP` for covers, which protect a march from attacks. */
const COVERS_SHOP = 108;

on('ProtoQinHuangTreasure_TreasureSpeedMarchingReq', ({ heroIdsStr, shopId }, context) =>
  hasten(context, needOwnMarch(context.server, context.player, heroIdsStr), shopId),
);

/** Protects a march from attacks, in addition to the time for which it already is protected. */
function protect({ server, player, now }: Context, key: string, seconds: number): void {
  const march = needOwnMarch(server, player, key);
  const target = march.follows ? marchByKey(server, march.follows) : holderOf(server, march.target);
  const isAttacking = march.status === Status.MOVES && !!target && areEnemies(march, target);
  need(!isAttacking, COVERS_NO_ATTACK_TEXT);
  saveMarch(server, march, {
    coverUntil: Math.max(march.coverUntil, now) + seconds,
    // Clients mark a protected march on the map, so it cannot stay in ambush.
    ...(march.status === Status.AMBUSHES && { status: Status.STATIONED, errand: Errand.GO }),
  });
}

on('ProtoQinHuangTreasure_TreasureBuyProtectiveCoverReq', ({ heroIdsStr, shopId }, context) => {
  needOwnMarch(context.server, context.player, heroIdsStr);
  protect(context, heroIdsStr, payFor(context, shopId, COVERS_SHOP));
});

on('ProtoQinHuangTreasure_TreasureUseProtectiveCoverReq', ({ heroIdsStr, itemId }, context) => {
  needOwnMarch(context.server, context.player, heroIdsStr);
  need(
    [...table('SHOP').values()].some(({ type, item }) => type === COVERS_SHOP && parseRewards(item)[0].id === itemId),
  );
  pay(context, `${ITEM}:${itemId}:1`);
  protect(context, heroIdsStr, Number(row('ITEM', itemId)!.data));
});

on('ProtoQinHuangTreasure_TreasureRemoveProtectiveCoverReq', ({ heroIdsStr }, { server, player }) => {
  saveMarch(server, needOwnMarch(server, player, heroIdsStr), { coverUntil: 0 });
});

on('ProtoQinHuangTreasure_TreasureUseBloodBottleReq', ({ heroIdsStr, itemId }, context) => {
  const march = needOwnMarch(context.server, context.player, heroIdsStr);
  need(march.status !== Status.FIGHTS);
  usePotion(context, march, itemId);
  saveMarch(context.server, march);
});

// Plots of the realms and of the player

on('ProtoQinHuangTreasure_TreasureGetTreasureOccupySpaceInfoReq', (_request, { server }) => ({
  treasureOccupySpaceInfo: REALMS.map((realm) => plotsOf(server, realm)),
}));

on('ProtoQinHuangTreasure_TreasureGetPlayerOccupySpaceInfoReq', (_request, { server, player }) => ({
  treasureOccupySpaceInfo: [plotsTakenBy(server, OWN_REALM, player.uid)],
}));

on('ProtoQinHuangTreasure_TreasureGiveUpTreasureOccupySpaceReq', ({ coordinateInfo }, { server, player }) => {
  need(giveUpPlots(server, OWN_REALM, player.uid, coordinateInfo.map(cellOf)), Text.PLOT_NOT_TAKEN);
  return { coordinateInfo, serverId: OWN_REALM };
});

// Chat messages that link to a place on a field map

const PLACE_LINE = 2;
const HUNT_LINE = 11;

/** Returns the text of a chat message with a link to a place, such as "[12,34] Farm Lv.3". */
for (const line of [PLACE_LINE, HUNT_LINE])
  onInvitation(line, ({ server, player }, value) => {
    const cell = cellOfText(value, ',');
    const place = `${cell.x},${cell.y}`;
    need(isOpen(player, FunctionManageIdx.RMAP), Text.NOT_OPEN);
    const map = watchedMap(player);
    const isOnWarMap = map !== TREASURE && value === `${place},${mapIndex(server, map)}`;
    if (isOnWarMap) {
      need(canStand(cell, map), Text.NO_TARGET);
      return [`[${place}] ${warThing(server, cell, map)?.name ?? ''}`.trim()];
    }
    need(value === place && canStand(cell), Text.NO_TARGET);
    const site = siteAt(server, cell);
    const isMonster = !!site && siteKindOf(site) === SiteKind.MONSTER;
    need(line === PLACE_LINE || isMonster, Text.NO_TARGET);
    return [site ? `[${value}] ${siteName(site)}` : `[${value}]`];
  });

/** The table row of the monster or other thing on a cell of a king war map. */
const warThing = (server: GameServer, { x, y }: Point, map: number) =>
  row('HLMAPFACTIONKINGELEMENT', warOf(server, map).things[cellKey(x, y)]?.id ?? 0);

function siteName(site: Site): string {
  const { name, lv } = siteRow(site);
  return site.quarry ? `${site.quarry.name} Lv.${site.quarry.level}` : `${name} Lv.${lv}`;
}

// The player's bookmarks, and the log of fights

/** A place that the player has marked on a field map. */
interface Bookmark {
  /** Row in `HLMAPELEMENT` of the site on the cell; 0 for none, and on a king war map. */
  site: number;
  time: number;
  /** Name and picture of the bookmarked thing; only for bookmarks on a king war map. */
  name?: string;
  leader?: number;
}

const bookmarksOf = (player: Player) => player.slice('fieldBookmarks', () => ({}) as Record<string, Bookmark>);

const bookmarkList = (player: Player) => ({
  collectionInfo: Object.entries(bookmarksOf(player))
    .sort(([, a], [, b]) => b.time - a.time)
    .map(([key, { site, time, ...thing }]) => {
      const { name, leader } = row('HLMAPELEMENT', site) ?? thing;
      return {
        resourceId: site,
        destinationCoordinateInfo: wireCell(cellOfKey(Number(key))),
        collectionTime: Math.round(time * 1000),
        name,
        leader,
      };
    }),
});

on('ProtoQinHuangTreasure_TreasureQueryCollectionInfoReq', (_request, { player }) => bookmarkList(player));

/** Adds a bookmark for a cell of the map that the player has open. */
on('ProtoQinHuangTreasure_TreasureCollectionReq', ({ coordinateInfo }, { server, player, now }) => {
  const cell = cellOf(coordinateInfo);
  const bookmarks = bookmarksOf(player);
  need(Object.keys(bookmarks).length < numberSetting(Setting.MOST_COLLECTIONS), Text.BOOKMARKS_FULL);
  const map = watchedMap(player);
  need(canStand(cell, map), Text.NO_TARGET);
  const isWarMap = map !== TREASURE;
  const thing = isWarMap ? warThing(server, cell, map) : undefined;
  const site = isWarMap ? 0 : (siteAt(server, cell)?.id ?? 0);
  bookmarks[cellKey(cell.x, cell.y)] = { site, time: now, name: thing?.name, leader: thing?.leader };
  return bookmarkList(player);
});

on('ProtoQinHuangTreasure_TreasureDeleteCollectionInfoReq', ({ coordinateInfo }, { player }) => {
  const { x, y } = cellOf(coordinateInfo);
  delete bookmarksOf(player)[cellKey(x, y)];
  return bookmarkList(player);
});

on('ProtoQinHuangTreasure_TreasureGetEventLogReq', (_request, { server }) => ({ eventLog: eventLog(server) }));
