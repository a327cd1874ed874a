import { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { itemName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { BagData } from '../../items/BagData';
import { CharData } from '../../player/CharData';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { MessageBoxKind } from '../../core/MessageBoxKind';

/** Parameters of a window about a march: the key of the march. */
export class MarchPanelData extends ComPublicData {
  heroUIdsStr = '';
}

export class RMapMarchingChangeData extends MarchPanelData {
  /** Id of a stamina pack, or of the banner that protects the march. */
  itemID = 0;
}

/** Coordinates of a cell, such as "(57,210)". */
export const cellText = ({ x, y }: { x: number; y: number }): string => `(${x},${y})`;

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
