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
import { soldItem } from './soldItem';

export interface PackOffer extends Pack {
  shopID: number;
  cost: string;
  /** Whether the pack contains nothing but this resource. Such packs can be used without a look at their contents. */
  isPlain: boolean;
}

/** Pages of the controller "c_type" in windows that list packs. */
export enum PacksPage {
  PACKS,
  NO_PACKS,
}

interface PackActions {
  /** Whether the pack is still offered. A used-up pack keeps its row, but its buttons do nothing. */
  isAvailable: boolean;
  /** Panel that `use` and `buy` belong to. */
  owner: object;
  use: (offer: PackOffer) => void;
  buy: (offer: PackOffer) => void;
}

/**
 * Packs (items) that contain a resource: owned ones first, then those on sale. Packs of food are listed only if the
 * player owns them.
 */
export function packsOf(resource: number): PackOffer[] {
  return ManageBasis.classes.ShopLogic.getShopResBundle(resource)
    .map(({ temShop, shopId }) => {
      const itemID = soldItem(temShop);
      // The column `data` of a pack has the form "kind:resource:amount".
      const [kind, content, amount] = String(itemRow(itemID)?.data).split(':').map(Number);
      // A plain pack contains nothing but this resource.
      const isPlain = kind === D.ITEM_TYPE_USE && content === resource;
      return { itemID, amount, owned: BagData.inst.getItemNum(itemID), shopID: shopId, cost: temShop.cost, isPlain };
    })
    .filter(({ owned }) => owned > 0 || resource !== D.RESOURCE_ID_FOOD)
    .sort((a, b) => Number(!a.owned) - Number(!b.owned) || a.amount - b.amount);
}

/** Shows a pack with a button to use it or, if the player owns none, to buy it. */
export function drawPack(
  row: UiOf<'Home/pack_row'>,
  offer: PackOffer,
  { isAvailable, owner, use, buy }: PackActions,
): void {
  const { itemID, owned, cost } = offer;
  const item = itemRow(itemID);
  row.name = `item_${itemID}`;
  row.setPage('c_button', !owned);
  ComSlot.setComSlot(row.getChild('com_icon'), `${ComSlot.ITEM}:${itemID}:${isAvailable ? owned : 0}`);
  if (item) nameItem(row.getChild('txt_name'), item);
  row.getChild('txt_des').text = item?.desc ?? '';
  showPrice(row.getChild('lab_cost'), cost);
  const prepare = (button: UiButton, title: string, action: PackActions['use']) => {
    button.title = title;
    button.enabled = isAvailable;
    button.offAll(owner);
    button.onClick(owner, () => action(offer));
  };
  prepare(row.getChild('btn_OK'), TemplateReader.getLanguageById(Text.USE), use);
  prepare(row.getChild('btn_OK1'), TemplateReader.getLanguageById(Text.BUY), buy);
}

/** Whether the player can pay the price. If not, shows where to get its currency. */
export function canAfford({ cost }: { cost: string }): boolean {
  const currency = Number(cost.split(':')[1]);
  const price = costCount(cost);
  if (CharData.getResValue(currency) >= price) return true;
  openPanel(P.COMMON_ITEM_ACCESSPOPUP, { itemID: currency, demandNum: price });
  return false;
}
