import { ComFunConfig } from '../core/ComFunConfig';
import { canPay } from '../core/costs';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { numberSetting } from '../core/numberSetting';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';
import { BagData, ownedCount } from './BagData';
import type { BagItem } from './BagItem';
import { EQUIP_RED_TYPE } from './EQUIP_RED_TYPE';
import { intensifyRowId } from './equipRules';
import { anyGemHasDot } from './gemDots';
import { itemRow } from './itemRow';
import {
  getCurSuitEquip,
  getCurSuitIntensify,
  getNotWearEquipNumByFunid,
  isOpenBySuitId,
  suitIds,
  POSITIONS,
} from './lordSuits';
import { isReadyToMerge } from './bagOrder';

// The red dots of the window with the player's equipment. A suit has eight places, such as the weapon (1) and the helmet
// (2). A place can have two red dots: one for a piece that the player could put on, and one for the next level of the
// place. The first disappears when he has seen the piece, the second until the next day when he has seen the levels.
// Items in the bag have red dots, too, if they can be used or merged.

/** Key in local storage for `seenPieces`. */
export const SEEN_PIECES = 'MAP_IGNORE_EQUIP';
/** Keys in local storage for the time when the player last saw the bag, and the levels of a suit. */
export const BAG_SEEN = 'BAG_RED_EVERYDAY_VIEWTIME';
export const LEVELS_SEEN = 'BAG_RED_INTENSITY';
/** Setting: from this level of a place on, it has no red dot for its next level. */
const NO_DOT_FROM_LEVEL = 930060;

/** Ids of the pieces that are better than the worn one and that the player has already seen, by suit and place. */
export const seenPieces: { bySuit: Record<number, Record<number, number[]>> } = { bySuit: {} };

/** Whether a part of the player's equipment has a red dot: all of it, a suit, or a place of a suit. */
export function partHasDot(part: EQUIP_RED_TYPE, suit = 0, position = 0): boolean {
  switch (part) {
    case EQUIP_RED_TYPE.RED_EQUIP_ENTER:
      // Fragments that can be merged, usable items, place levels that can rise, or a suit with a red dot.
      return canMergeAnyItem() || anyUsableItemHasDot() || anyLevelHasDot() || suitIds().some((id) => suitHasDot(id));
    case EQUIP_RED_TYPE.RED_EQUIP_TAB:
      return suitHasDot(suit);
    case EQUIP_RED_TYPE.RED_POS:
      return placeHasDot(suit, position);
    default:
      return false;
  }
}

export function suitHasDot(suit: number): boolean {
  return isOpenBySuitId(suit) && (POSITIONS.some((position) => placeHasDot(suit, position)) || anyGemHasDot(suit));
}

// Pieces to put on

/**
 * Whether a place of a suit has a red dot: it is empty and can be filled, or there is a better piece that the player
 * has not seen.
 */
export function placeHasDot(suit: number, position: number): boolean {
  if (!isOpenBySuitId(suit)) return false;
  const worn = getCurSuitEquip(suit, position);
  return worn ? hasUnseenBetterPiece(worn.itemID, suit, position) : getNotWearEquipNumByFunid(position) > 0;
}

export function hasUnseenBetterPiece(wornId: number, suit: number, position: number): boolean {
  const seen = seenPieces.bySuit[suit]?.[position] ?? [];
  return betterPieces(wornId, position).some((item) => !seen.includes(item.itemID));
}

/** Marks the pieces that are better than the one worn in this place as seen, so that they no longer cause a red dot. */
export function markBetterPiecesSeen(suit: number, position: number): void {
  const seen = ((seenPieces.bySuit[suit] ??= {})[position] ??= []);
  const worn = getCurSuitEquip(suit, position);
  for (const { itemID } of worn ? betterPieces(worn.itemID, position) : [])
    if (!seen.includes(itemID)) seen.push(itemID);
  ComFunConfig.SaveLocalUserData(SEEN_PIECES, seenPieces.bySuit);
  GameEventManager.event(GameEventType.BAG_EQUIP_RED_UPDATE);
}

/** Pieces that the player owns for this place and that have a higher quality than the worn one. */
function betterPieces(wornId: number, position: number): BagItem[] {
  const worn = itemRow(wornId);
  if (!worn) return [];
  return BagData.inst
    .getEquipArrayByPos(position)
    .filter(({ temItem }) => Number(temItem?.quality ?? 0) > worn.quality);
}

// Levels of the places

/**
 * Whether the player can pay for the next level of a place of a suit, such as that of the helmet. The place must hold a
 * piece. Without `force`, the result is false if he has seen the levels of this suit today.
 */
export function levelHasDot(suit: number, position: number, force = false): boolean {
  if (!getCurSuitEquip(suit, position)) return false;
  const isSeen = !force && seenToday(LEVELS_SEEN + suit);
  if (isSeen) return false;
  if (!FunctionManage.inst.IsOpen(FunctionManageIdx.EQUIP_INTENSIFY)) return false;
  const level = getCurSuitIntensify(suit, position);
  if (level >= numberSetting(NO_DOT_FROM_LEVEL)) return false;
  const nextLevel = TemplateReader.getTemplateById(TemplateReader.EQUIPPOSITION, intensifyRowId(suit, level + 1));
  return canPay(nextLevel?.cost);
}

/** Whether the level of any place of `suit` can be raised. Without `suit`, checks all suits. */
export function anyLevelHasDot(suit = 0, force = false): boolean {
  return (suit ? [suit] : suitIds()).some((id) => POSITIONS.some((position) => levelHasDot(id, position, force)));
}

// Items in the bag

/** Whether an item has a red dot because the player can use it. The dots show until he has seen the bag on that day. */
export function usableItemHasDot(itemId: number): boolean {
  const row = itemRow(itemId);
  const isUsable = Number(row?.type) === GameDataConfig.ITEM_TYPE_USE;
  const isTrader = Number(row?.funid) === GameDataConfig.ITEM_USE_FUNID_15;
  const canUse = isUsable && !isTrader && CharData.lv >= Number(row?.useLv) && ownedCount(itemId) > 0;
  return canUse && !CharData.m_isViewBagDlg && !seenToday(BAG_SEEN);
}

/** Whether any item can be used. Fragments to merge are left out, because `canMergeAnyItem` checks them. */
export function anyUsableItemHasDot(): boolean {
  return BagData.inst
    .getItemArrayByItemType(GameDataConfig.ITEM_TYPE_USE)
    .some(({ itemID, temItem }) => temItem?.funid !== GameDataConfig.ITEM_USE_FUNID_108 && usableItemHasDot(itemID));
}

export function canMergeItem(itemId: number): boolean {
  const row = itemRow(itemId);
  return isReadyToMerge(row, ownedCount(itemId));
}

export function canMergeAnyItem(): boolean {
  return BagData.inst.getItemArrayByBagType(BagData.BAG_TYPE_CONSUME).some((item) => canMergeItem(item.itemID));
}

/** `key`: one of the keys in local storage above. */
function seenToday(key: string): boolean {
  const time = Number(GameLocalStorage.getItem(key) ?? 0);
  return time > 0 && TimeUtil.isSameDay(time, CharData.time);
}
