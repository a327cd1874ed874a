import { sendShopBuyShopItemReq } from '../../shop/recharge/purchases';
import { Text } from '../../core/texts';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiButton } from '../../engine/ui/UiButton';
import { itemRow } from '../../items/itemRow';
import { CharData } from '../../player/CharData';
import { costItem, costOf, type ShopItemData } from '../../shop/ShopItemData';
import { ShopLogic } from '../../shop/ShopLogic';
import { limitOf, purchasesLeft } from '../../shop/shopRules';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';

const AFFORDABLE_COLOUR = '#80B7BC';
const { SHOP_TYPE_YXYZ_NORMAL, SHOP_TYPE_YXYZ_NOBLE } = ShopLogic;
/** Value of `status` for goods that are sold out until the next refresh. */
const SOLD_OUT = 1;

/**
 * Shop for the coins that the player wins on the expedition. It has some goods, which a refresh replaces by others, and
 * the item of one featured hero. Both are shops of their own (`ShopLogic`), which this window shows together.
 */
export class InstanceYXYZShop extends QF_Window<'FuBen/YZShop'> {
  constructor() {
    super('FuBen/YZShop');
    const { view } = this;
    const list = view.getChild('list_items');
    list.setVirtual();
    list.setRenderer(this, this.onRenderShop);
    view.getChild('btn_fresh').onClick(this, this.onClickRefresh);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.update();
    GameEventManager.on(GameEventType.SHOP_UPDATE, this, this.update);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  private get goods(): ShopItemData[] {
    return ShopLogic.getShopData(SHOP_TYPE_YXYZ_NORMAL).aryItem;
  }

  /** Shows the goods, the featured hero, and the price for replacing the goods. */
  private update(): void {
    const { view } = this;
    view.getChild('list_items').numItems = this.goods.length;
    this.showFeaturedHero();

    const { isFree, coin, count } = refreshPrice();
    view.setPage('c_cost', !isFree);
    const price = view.getChild('com_cost');
    price.icon = ResConfig.getUItemIconUrl(coin);
    price.title = inColour(String(count), coin, count);
  }

  /** Shows the hero whose item is on sale, with its price. The item names him in `data`, as "hero:…". */
  private showFeaturedHero(): void {
    const [featured] = ShopLogic.getShopData(SHOP_TYPE_YXYZ_NOBLE).aryItem;
    const place = this.view.getChild('com_hero');
    place.visible = !!featured;
    if (!featured) return;
    const { item } = featured.temShop;
    ComSlot.setComSlot(place.getChild('com_item'), item);
    const [heroId] = String(itemRow(item.split(':')[1])?.data).split(':');
    ComFunConfig.createHeroSpineAni(place.getChild('com_heromask'), null, heroId);
    this.showPrice(place.getChild('com_cost'), place.getChild('btn_buy'), featured);
  }

  /** Draws goods that the next refresh will replace. */
  private onRenderShop(index: number, row: UiOf<'FuBen/YZShop.list_items_item'>): void {
    const goods = this.goods[index];
    const item = itemRow(goods.temShop.item.split(':')[1]);
    ComSlot.setComSlot(row.getChild('com_slot'), goods.temShop.item);
    const name = row.getChild('text_name');
    name.text = item?.name ?? '';
    name.color = ComFunConfig.getColorOfQuality(item?.quality ?? 1);
    row.getChild('text_desc').text = item?.desc ?? '';
    this.showPrice(row.getChild('com_cost'), row.getChild('btn_buy'), goods, { isRefreshed: true });
  }

  /**
   * Draws the price of goods and the button to buy them. `isRefreshed`: a refresh replaces these goods. Until then, the
   * server can declare them sold out.
   */
  private showPrice(
    label: { icon: string; title: string },
    button: UiButton,
    goods: ShopItemData,
    { isRefreshed = false } = {},
  ) {
    const coin = costItem(goods.temShop);
    const count = costOf(goods.temShop);
    const isOnSale = canBuy(goods, isRefreshed);
    label.icon = ResConfig.getUItemIconUrl(coin);
    // Red if the player cannot pay the price.
    label.title = inColour(ComFunConfig.frameValue2(count), coin, count);
    button.title = TemplateReader.getLanguageById(isOnSale ? Text.FOR_SALE : Text.SOLD_OUT);
    button.enabled = isOnSale;
    button.offAll(this);
    button.onClick(this, () => buy(goods, coin, count));
  }

  /** Replaces the goods by new ones, which may cost coins. */
  private onClickRefresh(): void {
    const { isFree, coin, count } = refreshPrice();
    if (isFree || CharData.getResValue(coin) >= count)
      ShopLogic.sendShopRefreshShopReq({ shopType: SHOP_TYPE_YXYZ_NORMAL });
    else prompt(Text.NOT_ENOUGH_OF, itemRow(coin)?.name);
  }
}

/** Number and kind of the coins for replacing the goods. A few refreshes a day are free. */
function refreshPrice(): { isFree: boolean; coin: number; count: number } {
  const { costItemID: coin, costItemValue: count } = ShopLogic.getRefreshPrice(SHOP_TYPE_YXYZ_NORMAL);
  return { isFree: ShopLogic.getShopData(SHOP_TYPE_YXYZ_NORMAL).refreshFreeNum > 0, coin, count };
}

/** Whether goods are not sold out. `isRefreshed`: a refresh replaces them. */
function canBuy(goods: ShopItemData, isRefreshed: boolean): boolean {
  const hasPurchaseLimit = !!limitOf(goods.temShop, goods);
  // The server sends for refreshed goods without a purchase limit whether they are sold out.
  if (isRefreshed && !hasPurchaseLimit) return goods.status !== SOLD_OUT;
  const hasRefreshes = false;
  return purchasesLeft(goods.temShop, goods, hasRefreshes) > 0;
}

/** Buys goods. If the player lacks coins, shows where to get them. */
function buy({ shopId, temShop }: ShopItemData, coin: number, count: number): void {
  if (CharData.getResValue(coin) < count)
    openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: coin, demandNum: count });
  else sendShopBuyShopItemReq({ shopId, shopType: temShop.type, buyTimes: 1, flowerCard: 0 });
}

/** Colours a price by whether the player can pay it. */
function inColour(price: string, coin: number, count: number): string {
  const isEnough = CharData.getResValue(coin) >= count;
  return ComFunConfig.frameColor(price, isEnough ? AFFORDABLE_COLOUR : GameDataConfig.RGB_C_JINGSHIHONGColor);
}
