import { costCount } from '../core/costs';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiButton } from '../engine/ui/UiButton';
import type { UiOf } from '../engine/ui/UiComponent';
import { BagData } from '../items/BagData';
import { itemRow } from '../items/itemRow';
import { nameItem } from '../items/names';
import { CharData } from '../player/CharData';
import { ComSlot } from '../ui/widgets/ComSlot';
import { showPrice } from '../ui/widgets/costLine';
import type { Pack } from './packChoice';

export interface PackOffer extends Pack {
  shopID: number;
  cost: string;
  /** Whether the pack contains nothing but this resource. Such packs can be used without a look at their contents. */
  isPlain: boolean;
}

/**
 * Packs (items) that contain a resource: owned ones first, then those on sale. Packs of food are listed only if the
 * player owns them.
 */
export function packsOf(resource: number): PackOffer[] {
  return ManageBasis.classes.ShopLogic.getShopResBundle(resource)
    .map(({ temShop, shopId }) => {
      const itemID = Number(temShop.item.split(':')[1]);
      const [kind, id, amount] = String(itemRow(itemID)?.data).split(':').map(Number);
      const isPlain = kind === D.ITEM_TYPE_USE && id === resource;
      return { itemID, amount, owned: BagData.inst.getItemNum(itemID), shopID: shopId, cost: temShop.cost, isPlain };
    })
    .filter(({ owned }) => owned > 0 || resource !== D.RESOURCE_ID_FOOD)
    .sort((a, b) => Number(!a.owned) - Number(!b.owned) || a.amount - b.amount);
}

export function drawPack(
  row: UiOf<'Home/pack_row'>,
  offer: PackOffer,
  isAvailable: boolean,
  owner: object,
  use: (offer: PackOffer) => void,
  buy: (offer: PackOffer) => void,
): void {
  const { itemID, owned, cost } = offer;
  const item = itemRow(itemID);
  row.name = `item_${itemID}`;
  row.setPage('c_button', owned ? 0 : 1);
  ComSlot.setComSlot(row.getChild('com_icon'), `${ComSlot.ITEM}:${itemID}:${isAvailable ? owned : 0}`);
  if (item) nameItem(row.getChild('txt_name'), item);
  row.getChild('txt_des').text = item?.desc ?? '';
  showPrice(row.getChild('lab_cost'), cost);
  const press = (button: UiButton, title: string, then: (one: PackOffer) => void) => {
    button.title = title;
    button.enabled = isAvailable;
    button.offAll(owner);
    button.onClick(owner, () => then(offer));
  };
  press(row.getChild('btn_OK'), TemplateReader.getLanguageById(Text.USE), use);
  press(row.getChild('btn_OK1'), TemplateReader.getLanguageById(Text.BUY), buy);
}

/** Whether the player can pay the price. If not, shows where to get its currency. */
export function canAfford({ cost }: { cost: string }): boolean {
  const currency = Number(cost.split(':')[1]);
  const price = costCount(cost);
  if (CharData.getResValue(currency) >= price) return true;
  openPanel(P.COMMON_ITEM_ACCESSPOPUP, { itemID: currency, demandNum: price });
  return false;
}
