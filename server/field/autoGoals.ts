import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { cellCentre, cellOfKey, type Point } from '../../src/fieldmap/grid';
import { distanceBetween } from '../../src/fieldmap/marches/ways';
import { ElementType } from '../../src/fieldmap/rules';
import { FOOD, staminaOf } from '../player/attributes';
import type { FieldOrders } from '../cities/autoOrders';
import { foodRoom } from './foodLimit';
import { hasResearched } from '../home/city';
import { goalsOn } from './marches';
import { isOpenToAll } from './quarries';
import { homeOf, OWN_REALM } from './realms';
import { siteKindOf, siteRow, sitesOf, type Site, contentsOf } from './sites';
import { HUNTED_LEVEL } from './monsterFights';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { countInBag } from '../player/rewards';
import { numberSetting } from '../core/tables';
import { centreOfArea } from './land';

// Chooses the sites to which a player's automatic groups march. His orders say which resources they gather, up to which
// level, and which monsters they hunt.

/** The value of an order in which the player has chosen nothing. */
export const NONE = '-1';

/** How many sites a group tries to reach before it waits for the next search. */
const SITES_TO_TRY = 3;

/**
 * The best sites that the orders allow and to which no march goes: monsters first, then by level, then by distance from
 * home.
 */
export function findGoals(server: GameServer, player: Player, orders: FieldOrders): Point[] {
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
        isMonster: Number(siteKindOf(site) === ElementType.MONSTER),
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
    if (kind === ElementType.MONSTER) return level <= highestMonster;
    return (
      kind === ElementType.RESOURCE &&
      level <= highestResource &&
      wantedResources.includes(contentsOf(site.id).item) &&
      hasResearched(player, research)
    );
  };
}

/** Highest level in an order "lowest:highest"; 0 if the player has not given this order. */
const highestLevel = (levels: string) => (levels === NONE ? 0 : Number(levels.split(':').at(-1)) || 0);
