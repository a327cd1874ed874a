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
import { getRedStongBySuit } from './gemDots';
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

export const SEEN_PIECES = 'MAP_IGNORE_EQUIP';
/** Setting: from this level of a place on, it has no red dot for its next level. */
const NO_DOT_FROM_LEVEL = 930060;

const quality = (item: BagItem) => item.temItem?.quality ?? 0;

/** Keys in local storage for the time when the player last saw the bag, and the levels of a suit. */
export const BAG_SEEN = 'BAG_RED_EVERYDAY_VIEWTIME';
export const LEVELS_SEEN = 'BAG_RED_INTENSITY';

/** Ids of the pieces that are better than the worn one and that the player has already seen, by suit and place. */
export const ignored: { pieces: Record<number, Record<number, number[]>> } = { pieces: {} };

/** Whether a part of the player's equipment has a red dot: all of it, a suit, or a place of a suit. */
export function getRedByRedType(part: EQUIP_RED_TYPE, suit = 0, position = 0): boolean {
  switch (part) {
    case EQUIP_RED_TYPE.RED_EQUIP_ENTER:
      // Fragments that can be merged, usable items, place levels that can rise, or a suit with a red dot.
      return haveCanMerge() || haveCanUse() || haveCanIntensify() || suitIds().some((id) => getRedTabBySuitId(id));
    case EQUIP_RED_TYPE.RED_EQUIP_TAB:
      return getRedTabBySuitId(suit);
    case EQUIP_RED_TYPE.RED_POS:
      return getRedSuit(suit, position);
    default:
      return false;
  }
}

export function getRedTabBySuitId(suit: number): boolean {
  return isOpenBySuitId(suit) && (POSITIONS.some((position) => getRedSuit(suit, position)) || getRedStongBySuit(suit));
}

/**
 * Whether a place of a suit has a red dot: it is empty and can be filled, or there is a better piece that the player
 * has not seen.
 */
export function getRedSuit(suit: number, position: number): boolean {
  if (!isOpenBySuitId(suit)) return false;
  const worn = getCurSuitEquip(suit, position);
  return worn ? isCanSetEquip(worn.itemID, suit, position) : getNotWearEquipNumByFunid(position) > 0;
}

export function isCanSetEquip(wornId: number, suit: number, position: number): boolean {
  const seen = ignored.pieces[suit]?.[position] ?? [];
  return betterPieces(wornId, position).some((item) => !seen.includes(item.itemID));
}

/** Marks the pieces that are better than the one worn in this place as seen, so that they no longer cause a red dot. */
export function setRedPIgnored(suit: number, position: number): void {
  const seen = ((ignored.pieces[suit] ??= {})[position] ??= []);
  const worn = getCurSuitEquip(suit, position);
  for (const { itemID } of worn ? betterPieces(worn.itemID, position) : [])
    if (!seen.includes(itemID)) seen.push(itemID);
  ComFunConfig.SaveLocalUserData(SEEN_PIECES, ignored.pieces);
  GameEventManager.event(GameEventType.BAG_EQUIP_RED_UPDATE);
}

/** Whether an item has a red dot because the player can use it. The dots show until he has seen the bag on that day. */
export function checkCanUse(itemId: number): boolean {
  const row = itemRow(itemId);
  const isUsable = Number(row?.type) === GameDataConfig.ITEM_TYPE_USE;
  const isTrader = Number(row?.funid) === GameDataConfig.ITEM_USE_FUNID_15;
  if (CharData.m_isViewBagDlg || !isUsable || isTrader) return false;
  return CharData.lv >= Number(row?.useLv) && !seenToday(BAG_SEEN) && ownedCount(itemId) > 0;
}

export function checkCanMerge(itemId: number): boolean {
  const row = itemRow(itemId);
  return isReadyToMerge(row, ownedCount(itemId));
}

/** Whether any item can be used. Fragments to merge are left out, because `haveCanMerge` checks them. */
export function haveCanUse(): boolean {
  return BagData.inst
    .getItemArrayByItemType(GameDataConfig.ITEM_TYPE_USE)
    .some(({ itemID, temItem }) => temItem?.funid !== GameDataConfig.ITEM_USE_FUNID_108 && checkCanUse(itemID));
}

export function haveCanMerge(): boolean {
  return BagData.inst.getItemArrayByBagType(BagData.BAG_TYPE_CONSUME).some((item) => checkCanMerge(item.itemID));
}

/**
 * Whether the player can pay for the next level of a place of a suit, such as that of the helmet. The place must hold a
 * piece. Without `force`, the result is false if he has seen the levels of this suit today.
 */
export function isIntensityRedp(suit: number, position: number, force = false): boolean {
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
export function haveCanIntensify(suit = 0, force = false): boolean {
  return (suit ? [suit] : suitIds()).some((id) => POSITIONS.some((position) => isIntensityRedp(id, position, force)));
}

function betterPieces(wornId: number, position: number): BagItem[] {
  const worn = itemRow(wornId);
  return worn ? BagData.inst.getEquipArrayByPos(position).filter((item) => quality(item) > worn.quality) : [];
}

function seenToday(key: string): boolean {
  const time = Number(GameLocalStorage.getItem(key) ?? 0);
  return time > 0 && TimeUtil.isSameDay(time, CharData.time);
}
