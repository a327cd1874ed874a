import { Text } from '../../src/core/texts';
import { cellCentre, cellKey, cellOfKey, type Point, TREASURE_MAP } from '../../src/fieldmap/grid';
import { distanceBetween } from '../../src/fieldmap/marches/ways';
import { ElementType } from '../../src/fieldmap/rules';
import { centreOfArea } from './land';
import { COFFERS_TYPE, coffersOn } from './coffers';
import { placeAt } from './March';
import { cellOf, wireCell } from './marchRecord';
import { goalsOn, marchByKey } from './marches';
import { bountyFor, helpsOf, isReservedForOthers, type Quarry } from './quarries';
import { homeOf, OWN_REALM } from './realms';
import { KINGS_TREASURE, chestsOf, BEASTS_TREASURE } from './treasureChests';
import { siteRow, type Site, siteAt, sitesOf } from './sites';
import { dropOf } from './siteDrops';
import { siteRecord } from './siteRecords';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';

// What players see of the sites on the treasure map: those on their screen, the details of one, and the nearest one of
// a kind.

// Sites on the map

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

// Details of the site on a cell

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
    // The monster's quality, and the time at which it was found.
    star: quarry.quality,
    wildMonsterRefreshTime: quarry.since,
  };
}

on('ProtoQinHuangTreasure_TreasureGetSpaceInfoReq', ({ resourceCoordinate }) => ({
  resourceInfo: { destinationCoordinateInfo: resourceCoordinate },
}));

/** The site on a cell. Refuses the request if there is none. */
function needSite(server: GameServer, cell: Point): Site {
  const site = siteAt(server, cell);
  need(site, Text.NO_TARGET);
  return site;
}

// Search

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
        resourceType === ElementType.MONSTER
          ? type === ElementType.MONSTER
          : type === ElementType.RESOURCE && data.includes(`:${resourceType}:`);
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
