import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig as Data } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { BuildData } from '../../home/BuildData';
import { CharData } from '../../player/CharData';
import { HBuffLogic } from '../../player/HBuffLogic';
import { isTruce } from '../../worldmap/isTruce';
import { BagData } from '../BagData';
import { BagLogic, type ItemUse } from '../BagLogic';
import { itemRow } from '../itemRow';
import { UsePage } from './bagRecords';
import { isBuildAutoCreateItem } from '../automaticBuilding';

const LEVEL_TOO_LOW_TEXT = 105559;

/** Value of `funid`: boxes with fixed rewards and several choices. */
const SEVERAL_CHOICES_BOX = Data.ITEM_USE_FUNID_5;
/** Values of `funid`: items that call a monster of a chosen level, or the strongest that the player can face. */
const MONSTER_CALL = Data.ITEM_USE_FUNID_110;
const STRONGEST_MONSTER_CALL = Data.ITEM_USE_FUNID_114;
/** Value of `funid`: items that exchange souls, which unlock and improve heroes and troop types. */
const SOUL_EXCHANGE = Data.ITEM_USE_FUNID_15;
/** Values of `funid`: items that strengthen the player, all members of his legion, or all players who are online. */
const OWN_BUFF = Data.ITEM_USE_FUNID_111;
const LEGION_BUFF = Data.ITEM_USE_FUNID_113;
const REALM_BUFF = Data.ITEM_USE_FUNID_115;
/** Values of `funid`: boxes from which the player chooses one reward. */
const CHOICE_BOXES: readonly number[] = [Data.ITEM_USE_FUNID_3, Data.ITEM_USE_FUNID_13, Data.ITEM_USE_FUNID_14];

/** Text with its values that tells the player why he cannot use an item now; null if he can. */
function reasonNotToUse({ funid, useLv, data }: RowOf<'Item'>): [text: TextId, ...values: unknown[]] | null {
  if (CharData.lv < useLv) return [LEVEL_TOO_LOW_TEXT, useLv];
  if (funid === LEGION_BUFF && !ManageBasis.classes.LegionData.isHaveLegion()) return [Text.NO_LEGION];
  const isSharedBuff = funid === LEGION_BUFF || funid === REALM_BUFF;
  if (isSharedBuff && isForCityWars(data) && isTruce()) return [Text.NOT_IN_TRUCE];
  const isBuff = isSharedBuff || funid === OWN_BUFF;
  if (isBuff && !HBuffLogic.canUseBuffItem(data)) return [Text.STRONGER_EFFECT];
  return null;
}

const isForCityWars = (buff: string): boolean =>
  Number(TemplateReader.getTemplateById('HBuff', buff)?.functionID) === FunctionManageIdx.CITY_WAR_BUFF;

/** Items for automatic building go to `BuildData`, which first checks whether anything is left to build. */
export function sendUse(use: ItemUse): void {
  if (isBuildAutoCreateItem(use.itemID)) BuildData.onUseItemMB(use);
  else BagLogic.sendUseItem(use);
}

/**
 * Uses an item, or opens the window for its kind. `onLeave` is called when the item opens a panel of another feature.
 */
export function useItem(itemID: number, onLeave: () => void): void {
  const item = itemRow(itemID);
  if (!item) return;
  const refusal = reasonNotToUse(item);
  if (refusal) {
    prompt(...refusal);
    return;
  }
  // The item is used in the panel of another feature.
  if (item.panel) {
    openPanel(item.panel as PanelManageIdx, { jumpItemID: itemID });
    onLeave();
    return;
  }
  const isOpened = openSpecialWindow(itemID, item);
  if (isOpened) return;
  if (BagData.inst.getItemNum(itemID) === 1) sendUse({ itemID, itemNum: 1 });
  else openPanel(PanelManageIdx.BAG_USE_WND, { itemID });
}

/** Opens the window for items that need a choice of the player. Returns false for all other items. */
function openSpecialWindow(itemID: number, { type, funid }: RowOf<'Item'>): boolean {
  // A box with several choices opens its window whatever the type of its item is.
  if (funid === SEVERAL_CHOICES_BOX) {
    openPanel(PanelManageIdx.BAG_USE_SELECTMORE_WND, { itemID });
    return true;
  }
  const isUsable = type === Data.ITEM_TYPE_USE;
  if (!isUsable) return false;
  if (CHOICE_BOXES.includes(funid)) openPanel(PanelManageIdx.BAG_USE_SELECT_WND, { itemID });
  else if (funid === MONSTER_CALL) openPanel(PanelManageIdx.BAG_USE_WND, { itemID, operType: UsePage.level });
  else if (funid === STRONGEST_MONSTER_CALL) openPanel(PanelManageIdx.BAG_USE_WND, { itemID, operType: UsePage.once });
  else if (funid === SOUL_EXCHANGE) openPanel(PanelManageIdx.BAG_ITEM_EXCHANGE, { itemID });
  else return false;
  return true;
}
