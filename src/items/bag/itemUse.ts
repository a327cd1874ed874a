import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig as Data } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { BuildData } from '../../home/BuildData';
import { CharData } from '../../player/CharData';
import { HBuffLogic } from '../../player/HBuffLogic';
import { isTruce } from '../../worldmap/isTruce';
import { BagData } from '../BagData';
import { BagLogic, type ItemUse } from '../BagLogic';
import { itemRow } from '../itemRow';
import { UsePage } from './bagRecords';

const LEVEL_TOO_LOW_TEXT = 105559;

const BUFFS: readonly number[] = [Data.ITEM_USE_FUNID_111, Data.ITEM_USE_FUNID_113, Data.ITEM_USE_FUNID_115];
const CHOICES: readonly number[] = [Data.ITEM_USE_FUNID_3, Data.ITEM_USE_FUNID_13, Data.ITEM_USE_FUNID_14];

/** Whether the item cannot be used now. If so, shows the reason. */
function isRefused(item: RowOf<'Item'>): boolean {
  const funid = item.funid;
  if (CharData.lv < item.useLv) prompt(LEVEL_TOO_LOW_TEXT, item.useLv);
  else if (funid === Data.ITEM_USE_FUNID_113 && !ManageBasis.classes.LegionData.isHaveLegion()) prompt(Text.NO_LEGION);
  else if (
    BUFFS.includes(funid) &&
    funid !== Data.ITEM_USE_FUNID_111 &&
    Number(TemplateReader.getTemplateById('HBuff', item.data)?.functionID) === FunctionManageIdx.CITY_WAR_BUFF &&
    isTruce()
  )
    prompt(Text.NOT_IN_TRUCE);
  else if (BUFFS.includes(funid) && !HBuffLogic.canUseBuffItem(item.data)) prompt(Text.STRONGER_EFFECT);
  else return false;
  return true;
}

/** Items for automatic building go to `BuildData`, which first checks whether anything is left to build. */
export function sendUse(use: ItemUse): void {
  if (BagLogic.isBuildAutoCreateItem(use.itemID)) BuildData.onUseItemMB(use);
  else BagLogic.sendUseItem(use);
}

/**
 * Uses an item, or opens the window for its kind. `onLeave` is called when the item opens a panel of another feature.
 */
export function useItem(itemID: number, onLeave: () => void): void {
  const item = itemRow(itemID);
  if (!item || isRefused(item)) return;
  const funid = item.funid;
  const usable = item.type === Data.ITEM_TYPE_USE;
  if (item.panel) {
    openPanel(item.panel as PanelManageIdx, { jumpItemID: itemID });
    onLeave();
  } else if (usable && CHOICES.includes(funid)) openPanel(PanelManageIdx.BAG_USE_SELECT_WND, { itemID });
  else if (usable && funid === Data.ITEM_USE_FUNID_110)
    openPanel(PanelManageIdx.BAG_USE_WND, { itemID, operType: UsePage.level });
  else if (usable && funid === Data.ITEM_USE_FUNID_114)
    openPanel(PanelManageIdx.BAG_USE_WND, { itemID, operType: UsePage.once });
  else if (funid === Data.ITEM_USE_FUNID_5) openPanel(PanelManageIdx.BAG_USE_SELECTMORE_WND, { itemID });
  else if (usable && funid === Data.ITEM_USE_FUNID_15) openPanel(PanelManageIdx.BAG_ITEM_EXCHANGE, { itemID });
  else if (BagData.inst.getItemNum(itemID) === 1) sendUse({ itemID, itemNum: 1 });
  else openPanel(PanelManageIdx.BAG_USE_WND, { itemID });
}
