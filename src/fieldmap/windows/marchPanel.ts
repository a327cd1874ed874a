import { PlayerGroupsData } from '../../citywar/PlayerGroupsData';
import { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { MessageBoxID } from '../../core/MessageBoxID';
import { itemName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { BagData } from '../../items/BagData';
import { CharData } from '../../player/CharData';
import { CrossServerLogic } from '../../pvp/CrossServerLogic';
import { ComSlot } from '../../ui/widgets/ComSlot';
import type { MarchingClass } from '../MarchingClass';
import { ResouMapLogic } from '../ResouMapLogic';
import { MessageBoxKind } from '../../core/MessageBoxKind';

/** Parameters of a window about a march: the key of the march. */
export class MarchPanelData extends ComPublicData {
  heroUIdsStr = '';
}

export class RMapMarchingChangeData extends MarchPanelData {
  /** Id of a stamina pack, or of the banner that protects the march. */
  itemID = 0;
}

const TRUCE_TEXT = Text.TRUCE_HOLDS;
const PROTECTION_TEXT = Text.MARCH_PROTECTION;
const END_PROTECTION_TEXT = Text.MARCH_PROTECTION_GIVE_UP;

/** Coordinates of a cell, such as "(57,210)". */
export const cellText = ({ x, y }: { x: number; y: number }): string => `(${x},${y})`;

/**
 * Offers banners (items that protect a march). If the march is protected already, asks whether to end its protection.
 */
export function changeProtection(march: MarchingClass): void {
  const { heroUIdsStr } = march;
  if (CrossServerLogic.inst.IsCrossTruce()) prompt(TRUCE_TEXT);
  else if (!march.IsProtectiveTime()) openPanel(PanelManageIdx.RMAP_TEAM_PROTECT, { heroUIdsStr });
  else
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      title: TemplateReader.getLanguageById(PROTECTION_TEXT),
      content: TemplateReader.getLanguageById(END_PROTECTION_TEXT),
      popupID: MessageBoxID.RMAP_REMOVE_PROTECTIVE,
      okHandler: Callback.of(null, () => ResouMapLogic.sendRemoveProtectiveCover(heroUIdsStr)),
    });
}

const REWARDS_TAB = 3;

/**
 * Opens the settings for automatic gathering of the march's troop group. If the limit of collected rewards is reached,
 * asks the player to claim them first.
 */
export function setAutoPick(march: MarchingClass): void {
  const group = PlayerGroupsData.inst.getGroupsByUID(march.groupUid);
  const areRewardsFull = PlayerGroupsData.AutoQHRewardMax;
  if (!areRewardsFull) openPanel(PanelManageIdx.FORCE_AUTO_RMap, { groupsArr: group ? [group] : [] });
  else
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      content: TemplateReader.getLanguageById(Text.AUTOMATIC_REWARDS_FULL),
      okHandler: Callback.of(null, () => openPanel(PanelManageIdx.FORCE_MAIN, { tab: REWARDS_TAB })),
    });
}

/** The item and how many the player has, written as "type:id:amount" for an item slot. */
export const slotOf = (item: number): string =>
  `${GameDataConfig.COST_TYPE_ITEM}:${item}:${BagData.inst.getItemNum(item)}`;

export const showItem = (slot: UiComponent, item: number): void => void ComSlot.setComSlot(slot, slotOf(item));

/** Pages of the controllers that show how the player gets an item in a list: from his bag, or for gold. */
export enum Offer {
  USE,
  BUY,
}

interface Purchase {
  /** Id of the title for the question whether to buy the item. */
  title: TextId;
  item: number;
  price: number;
  /** Key of the player's wish not to be asked again; 0 if he is always asked. */
  popupID: number;
  use: () => void;
}

/** Uses an item. If the player has none, offers the same for gold, which the server then takes instead of the item. */
export function useOrBuy({ title, item, price, popupID, use }: Purchase): void {
  const hasItem = BagData.inst.getItemNum(item) > 0;
  if (hasItem) {
    use();
    return;
  }
  // If the player has too little gold, `isShortOfGold` offers to buy some.
  if (CharData.isShortOfGold(price)) return;
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: popupID ? MessageBoxKind.HIDEABLE_QUESTION : MessageBoxKind.QUESTION,
    title: TemplateReader.getLanguageById(title),
    content: TemplateReader.getLanguageById2(Text.ASK_BUY_FOR_GOLD, price, itemName(item)),
    popupID,
    price,
    okHandler: Callback.of(null, use),
  });
}
