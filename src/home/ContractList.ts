import { GameDataConfig as D } from '../core/GameDataConfig';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiList } from '../engine/ui/UiList';
import { BagData } from '../items/BagData';
import { itemRow } from '../items/itemRow';
import { nameItem } from '../items/names';
import { ComSlot } from '../ui/widgets/ComSlot';
import { showPrice } from '../ui/widgets/costLine';
import { BuildData } from './BuildData';
import { canAfford } from './resourcePacks';
import { soldItem } from './soldItem';
import { getBuildAutoCreateItems } from '../items/automaticBuilding';

/** In an entry for `ComSlot`, instead of a count. */
const NO_COUNT = -1;

/**
 * Second page of the window about automatic building: the contracts, items that prolong it. A tap uses a contract, and
 * first buys it if the player owns none.
 */
export class ContractList {
  private readonly contracts = getBuildAutoCreateItems().map(Number);

  constructor(private readonly list: UiList<UiOf<'Common/Win_automatic_results.list_item_use_item'>>) {
    list.setRenderer(this, this.drawContract);
  }

  update(): void {
    this.list.numItems = this.contracts.length;
  }

  /** Shows a contract with the number that the player owns, or with its price if he owns none. */
  private drawContract(index: number, row: UiOf<'Common/Win_automatic_results.list_item_use_item'>): void {
    const itemID = this.contracts[index];
    const owned = BagData.inst.getItemNum(itemID);
    row.name = `item_${itemID}`;
    row.setPage('c_bg', index % 2);
    row.setPage('c_num', !owned);
    ComSlot.setComSlot(row.getChild('com_item'), `${ComSlot.ITEM}:${itemID}:${NO_COUNT}`);
    nameItem(row.getChild('n3'), itemRow(itemID)!);
    row.getChild('n4').text = TemplateReader.getLanguageById2(Text.IN_STOCK, owned);
    showPrice(row.getChild('com_cost'), offerOf(itemID).cost);
    row.offAll(this);
    row.onClick(this, this.useContract, [itemID]);
  }

  /** Uses a contract. If the player owns several, he first chooses how many. If he owns none, he buys and uses one. */
  private useContract(itemID: number): void {
    const owned = BagData.inst.getItemNum(itemID);
    const { id: shopID, cost } = offerOf(itemID);
    if (owned > 1) openPanel(P.BAG_USE_WND, { itemID });
    else if (owned) BuildData.onUseItemMB({ itemID, itemNum: 1 });
    else if (canAfford({ cost })) BuildData.onUseItemMB({ itemID, itemNum: 0, buyNum: 1, shopID });
  }
}

/** The shop's offer of a contract. */
function offerOf(itemID: number) {
  const offers = TemplateReader.getShopByType(D.SHOP_TYPE_BUILD_AUTO_CREATE) ?? [];
  return offers.find((offer) => soldItem(offer) === itemID)!;
}
