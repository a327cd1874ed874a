import { cellCentre, cellKey } from '../../src/fieldmap/grid';
import { FOOD, SILVER } from '../player/attributes';
import type { GameServer } from '../core/GameServer';
import { groupsOf } from '../troops/groups';
import { parseRewards } from '../player/rewards';
import { Work, countSeasonWork } from '../season/rivalry';
import { sendCoffers } from './coffers';
import { foodRoom } from './foodLimit';
import type { March } from './March';
import { MarchStatus } from '../../src/fieldmap/rules';
import { groupOwner } from './marches';
import { saveMarch, showSpoils, sendSite } from './marchUpdates';
import { changeSite, openersOf, removeSite, type Site, contentsOf } from './sites';
import { dropOf } from './siteDrops';
import { gatheringRateOf } from './marchTeams';
import { addGoods } from './gathering';
import { turnBack, giveUpMarch } from './marchWays';

// Marches gather at sites, and search ruins and coffers.

/** A march begins to gather at the site that it has reached. `storeGathered` ends this. */
export function gather(server: GameServer, march: March, site: Site, now: number): void {
  // The chests of a treasure can be gathered only some time after they have appeared.
  const isOpen = (site.from ?? 0) <= now;
  if (!isOpen) {
    turnBack(server, march, now);
    return;
  }

  // Limited by the load of the march, by the site and, for food, by the player's limit of the day.
  const owner = groupOwner(server, march);
  const isFood = contentsOf(site.id).item === FOOD;
  const mostFood = owner && isFood ? foodRoom(server, owner) : Infinity;
  const amount = Math.min(march.load - carriedResources(march), site.left, mostFood);
  if (amount < 1) {
    turnBack(server, march, now);
    return;
  }

  march.fight = null;
  const group = owner && groupsOf(owner).all[march.group];
  // `march.rate` may still be that of a ruin that a player's team has searched. Computer players search no ruins.
  const unitsPerSecond = group ? gatheringRateOf(owner, group) : march.rate;
  collect(server, march, now, amount / unitsPerSecond, unitsPerSecond);
}

/** Item id. The ids from `SILVER` to `IRON` are those of the resources. */
const IRON = 10006;

/** How much silver, food, wood, stone and iron a march carries. Other goods do not fill its load. */
function carriedResources(march: March): number {
  return parseRewards(march.goods)
    .filter(({ id }) => id >= SILVER && id <= IRON)
    .reduce((sum, { count }) => sum + count, 0);
}

const SEARCH_SECONDS = 20;

/** A march searches the ruin or opens the coffer at its target. Each player can do so once. */
export function search(server: GameServer, march: March, site: Site, now: number): void {
  const { uid } = march.leader;
  const hasSearched = site.opened.includes(uid);
  if (hasSearched) {
    turnBack(server, march, now);
    return;
  }
  const isEmpty = site.opened.length >= openersOf(site);
  if (isEmpty) {
    // `giveUpMarch`, unlike `turnBack`, shows the player that his march has failed, because others were faster.
    giveUpMarch(server, march, now);
    return;
  }

  const key = cellKey(march.target.x, march.target.y);
  const finds = dropOf(site);
  addGoods(march, finds);
  const opened = [...site.opened, uid];
  changeSite(server, key, { opened });
  countSeasonWork(server, uid, Work.TREASURE);
  // Coffers stay until midnight, ruins disappear with their last search.
  if (site.isCoffer) sendCoffers(server);
  else if (opened.length >= openersOf(site)) removeSite(server, key);
  sendSite(server, key);

  // Clients show the search like the gathering of a single unit.
  collect(server, march, now, SEARCH_SECONDS, 1 / SEARCH_SECONDS);
  showSpoils(server, march, finds);
}

/** Lets a march gather or search at its target for `seconds`. Clients show how the gathered units increase meanwhile. */
function collect(server: GameServer, march: March, now: number, seconds: number, unitsPerSecond: number): void {
  const { x, y } = march.target;
  saveMarch(server, march, {
    status: MarchStatus.COLLECTS,
    rate: unitsPerSecond,
    at: cellCentre(x, y),
    way: [],
    since: now,
    until: now + seconds,
  });
}
