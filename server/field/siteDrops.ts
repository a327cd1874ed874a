import { Setting } from '../../src/core/settings';
import { ElementType } from '../../src/fieldmap/rules';
import { setting } from '../core/tables';
import { FOOD, GOLD } from '../player/attributes';
import { ITEM } from '../player/rewards';
import { type Site, siteRow } from './sites';

// What players get from sites: for beating monsters, searching ruins and gathering.

/** Items that speed up a march: twice or four times as fast. */
export const SPEED_UP = '3:40023:1';
const FAST_SPEED_UP = '3:40024:1';
/** Item with which players pay for a plot (a map cell that a server can own). */
export const FLAG = '3:20175:1';
const STAMINA_PACK = '3:40022:1';
/** Items that give a hero 100 or 500 experience. */
const SMALL_MANUAL = 20077;
const LARGE_MANUAL = 20078;

/** Rewards for beating, searching or gathering a site. */
export function dropOf(site: Site): string {
  if (site.quarry) return site.quarry.drop;
  if (site.legend) return setting(Setting.LEGEND_REWARDS);
  const { type, lv: level, data: dropInTable } = siteRow(site);
  if (type === ElementType.MONSTER) return [dropInTable, ...monsterDrop(level)].join(',');
  return type === ElementType.RUIN ? ruinDrop(level).join(',') : dropInTable;
}

/** Monsters of this level and higher ones give large manuals instead of small ones. */
const LARGE_MANUALS_FROM = 8;

/** Reward for a beaten monster, besides the one in the table. */
function monsterDrop(level: number): string[] {
  const food = `${ITEM}:${FOOD}:${300 * level}`;
  const smallManuals = `${ITEM}:${SMALL_MANUAL}:${1 + Math.ceil(level / 3)}`;
  const largeManuals = `${ITEM}:${LARGE_MANUAL}:${Math.ceil(level / 5)}`;
  return [food, level < LARGE_MANUALS_FROM ? smallManuals : largeManuals, FLAG];
}

/** Ruins of this level and higher ones give the better item for faster marches. */
const FAST_SPEED_UP_FROM = 3;

/** Reward for a searched ruin. */
function ruinDrop(level: number): string[] {
  const gold = `${ITEM}:${GOLD}:${10 * level}`;
  const manuals = `${ITEM}:${LARGE_MANUAL}:${level}`;
  return [gold, manuals, FLAG, level < FAST_SPEED_UP_FROM ? SPEED_UP : FAST_SPEED_UP, STAMINA_PACK];
}
