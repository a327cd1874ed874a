import { cellKey } from '../../src/fieldmap/grid';
import { Detail } from '../../src/pvp/season/seasonRules';
import { FOOD } from '../player/attributes';
import type { GameServer } from '../core/GameServer';
import { ITEM, mergeRewards } from '../player/rewards';
import { Work, countSeasonWork } from '../season/rivalry';
import { TREASURE } from './land';
import { countFood } from './foodLimit';
import type { March } from './March';
import { MarchStatus, ElementType } from '../../src/fieldmap/rules';
import { groupOwner } from './marches';
import { sendSite } from './marchUpdates';
import { changeSite, siteKindOf, removeSite, siteRow, siteAt, contentsOf, isKingsChest } from './sites';
import { logFind } from './treasure';

// What marches take from a site. While a march gathers, nothing is stored: `storeGathered` computes the amount from the
// time that has passed.

/** Rounding error of times, in seconds. Without it, `Math.floor` could lose the last unit of a full load. */
const CLOCK_ERROR = 1e-6;

/**
 * Moves what the march has gathered so far from the site to `goods`. Called when the march leaves the site, or when its
 * gathering is interrupted. Does nothing for a march that does not gather.
 */
export function storeGathered(server: GameServer, march: March, now: number): void {
  const { map, status, target, leader } = march;
  const site = map === TREASURE && status === MarchStatus.COLLECTS ? siteAt(server, target) : undefined;
  if (!site || siteKindOf(site) !== ElementType.RESOURCE) return;

  const isLoadFull = now >= march.until;
  const seconds = Math.min(now, march.until) - march.since;
  const unitsGathered = Math.floor((seconds + CLOCK_ERROR) * march.rate);
  // The last part of a unit at the site counts as a whole one.
  const amount = Math.min(unitsGathered, Math.ceil(site.left));
  if (amount <= 0) return;
  march.since = now;
  const { item } = contentsOf(site.id);
  const gathered = `${ITEM}:${item}:${amount}`;
  addGoods(march, gathered);
  const owner = groupOwner(server, march);
  if (owner && item === FOOD) countFood(server, owner, amount);

  // In a season, what players gather counts for their server. A march that is recalled early adds its gathering time,
  // but no full load.
  const loads = isLoadFull ? 1 : 0;
  countSeasonWork(server, leader.uid, Work.GATHERING, loads, {
    [`${Detail.LOADS}_${item}`]: loads,
    [`${Detail.LOADS_OF_LEVEL}_${item}_${siteRow(site).lv}`]: loads,
    [`${Detail.TIME_GATHERING}_${item}`]: Math.floor(seconds),
  });

  const key = cellKey(target.x, target.y);
  const left = site.left - amount;
  if (left < 1) removeSite(server, key);
  else changeSite(server, key, { left });
  sendSite(server, key);

  // All players can read who has taken at least half of what was in one of the king's chests.
  const hasTakenHalf = amount >= Math.floor(left);
  if (isKingsChest(site) && hasTakenHalf) logFind(server, leader.name, gathered);
}

/** Adds rewards to what a march brings home. */
export function addGoods(march: March, goods: string): void {
  march.goods = mergeRewards([march.goods, goods].filter(Boolean));
}
