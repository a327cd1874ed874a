import { GameDataConfig as D } from '../core/GameDataConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { ArmyClassData } from '../hero/troops/ArmyClassData';
import { CampData } from '../hero/troops/CampData';
import { BagData } from '../items/BagData';
import { itemRow } from '../items/itemRow';
import { type GoodsCell, TroopState } from './goodsCell';

// The player collects fragments of a troop type to get it, and afterwards to raise its stars. Shops that sell fragments
// show how many he has and needs.

const HIGHEST_STAR_TEXT = 919022;
const COST_IS_ITEM = 3;
/** `islock` of a troop type that the player owns. */
const OWNED = 1;

/** Draws the progress in a row that sells fragments. If the troop type has all its stars, the row cannot be bought. */
export function showTroopProgress(cell: GoodsCell, fragment: number): void {
  const troopId = Number(itemRow(fragment)?.data);
  const needed = fragmentsNeeded(troopId);
  const hasAllStars = needed === null;
  setSoulBar(cell.getChild('bar_progress'), BagData.inst.getItemNum(fragment), needed);
  // Some troop types are called by research, so no number of fragments brings them.
  const hasGoal = needed !== 0;
  cell.getChild('bar_progress').visible = hasGoal;
  cell.setPage('c_bar', hasGoal);
  const ownership = isOwned(CampData.inst.getCamp(troopId)) ? TroopState.OWNED : TroopState.NOT_OWNED;
  cell.setPage('c_have', hasAllStars ? TroopState.COMPLETE : ownership);
  if (!hasAllStars) return;
  cell.getChild('btn_OK').title = TemplateReader.getLanguageById(Text.HIGHEST_STAR);
  cell.getChild('btn_OK').enabled = false;
}

/** Shows the player's fragments and how many he needs. The bar is full if `needed` is null. */
function setSoulBar(bar: { max: number; value: number; text: string }, owned: number, needed: number | null): void {
  bar.max = needed ?? 1;
  bar.value = needed === null ? 1 : owned;
  bar.text = needed === null ? TemplateReader.getLanguageById(HIGHEST_STAR_TEXT) : `${owned}/${needed}`;
}

const isOwned = (troop: ArmyClassData | null | undefined): troop is ArmyClassData => troop?.islock === OWNED;

/**
 * Fragments needed for the next star or, if the player does not own the troop type, to get it. Null if it has all its
 * stars.
 */
function fragmentsNeeded(troopId: number): number | null {
  const troop = CampData.inst.getCamp(troopId);
  if (!isOwned(troop)) return fragmentsToGet(troopId);
  const nextStar = TemplateReader.getTemplateById(TemplateReader.ARMYSTAR, troop.star + 1);
  return nextStar ? CampData.inst.getArmySoulNum(troop, nextStar) : null;
}

/** How many fragments bring a troop type; 0 if the player cannot get it for fragments. */
function fragmentsToGet(troopId: number): number {
  const row = TemplateReader.getTemplateById(TemplateReader.ARMY, troopId);
  const waysToGet = row ? CampData.inst.beActived(row) : [];
  const costInFragments = waysToGet.findLast(({ itemType, itemId }) => itemType === COST_IS_ITEM && isFragment(itemId));
  return costInFragments?.itemNum ?? 0;
}

function isFragment(itemId: number): boolean {
  const row = itemRow(itemId);
  return Number(row?.type) === D.ITEM_TYPE_ARMY_FRAGMENT && Number(row?.funid) === 1;
}
