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

/** Shop for expedition coins: goods that a refresh replaces, and one featured hero. */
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

  private update(): void {
    const { view } = this;
    view.getChild('list_items').numItems = this.goods.length;
    const [featured] = ShopLogic.getShopData(SHOP_TYPE_YXYZ_NOBLE).aryItem;
    const hero = view.getChild('com_hero');
    hero.visible = !!featured;
    if (featured) {
      ComSlot.setComSlot(hero.getChild('com_item'), featured.temShop.item);
      const id = String(itemRow(featured.temShop.item.split(':')[1])?.data).split(':')[0];
      ComFunConfig.createHeroSpineAni(hero.getChild('com_heromask'), null, id);
      this.showPrice(hero.getChild('com_cost'), hero.getChild('btn_buy'), featured, false);
    }
    const isFree = ShopLogic.getShopData(SHOP_TYPE_YXYZ_NORMAL).refreshFreeNum > 0;
    const { costItemID, costItemValue } = ShopLogic.getRefreshPrice(SHOP_TYPE_YXYZ_NORMAL);
    view.setPage('c_cost', isFree ? 0 : 1);
    const price = view.getChild('com_cost');
    price.icon = ResConfig.getUItemIconUrl(costItemID);
    price.title = inColour(String(costItemValue), costItemID, costItemValue);
  }

  private onRenderShop(index: number, row: UiOf<'FuBen/YZShop.list_items_item'>): void {
    const goods = this.goods[index];
    const item = itemRow(goods.temShop.item.split(':')[1]);
    ComSlot.setComSlot(row.getChild('com_slot'), goods.temShop.item);
    const name = row.getChild('text_name');
    name.text = item?.name ?? '';
    name.color = ComFunConfig.getColorOfQuality(item?.quality ?? 1);
    row.getChild('text_desc').text = item?.desc ?? '';
    this.showPrice(row.getChild('com_cost'), row.getChild('btn_buy'), goods, true);
  }

  private showPrice(
    label: { icon: string; title: string },
    button: UiButton,
    goods: ShopItemData,
    isChanging: boolean,
  ) {
    const coin = costItem(goods.temShop);
    const count = costOf(goods.temShop);
    // For goods that a refresh replaces and that have no purchase limit, the server sends whether they are sold out.
    const isLeft =
      isChanging && !limitOf(goods.temShop, goods)
        ? goods.status !== 1
        : purchasesLeft(goods.temShop, goods, false) > 0;
    label.icon = ResConfig.getUItemIconUrl(coin);
    label.title = inColour(ComFunConfig.frameValue2(count), coin, count);
    button.title = TemplateReader.getLanguageById(isLeft ? Text.FOR_SALE : Text.SOLD_OUT);
    button.enabled = isLeft;
    button.offAll(this);
    button.onClick(this, () => {
      if (CharData.getResValue(coin) < count)
        openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: coin, demandNum: count });
      else
        ShopLogic.sendShopBuyShopItemReq({
          shopId: goods.shopId,
          shopType: goods.temShop.type,
          buyTimes: 1,
          flowerCard: 0,
        });
    });
  }

  private onClickRefresh(): void {
    const isFree = ShopLogic.getShopData(SHOP_TYPE_YXYZ_NORMAL).refreshFreeNum > 0;
    const { costItemID, costItemValue } = ShopLogic.getRefreshPrice(SHOP_TYPE_YXYZ_NORMAL);
    if (isFree || CharData.getResValue(costItemID) >= costItemValue)
      ShopLogic.sendShopRefreshShopReq({ shopType: SHOP_TYPE_YXYZ_NORMAL });
    else prompt(Text.NOT_ENOUGH_OF, itemRow(costItemID)?.name);
  }
}

/** Colours a price by whether the player can pay it. */
function inColour(price: string, coin: number, count: number): string {
  const isEnough = CharData.getResValue(coin) >= count;
  return ComFunConfig.frameColor(price, isEnough ? AFFORDABLE_COLOUR : GameDataConfig.RGB_C_JINGSHIHONGColor);
}
