import { sortGoods } from './goodsOrder';
import { askWhenDue } from '../core/askWhenDue';
import { ComFunConfig } from '../core/ComFunConfig';
import type { ComPublicData } from '../core/ComPublicData';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { numberSetting } from '../core/numberSetting';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiButton } from '../engine/ui/UiButton';
import type { UiObject } from '../engine/ui/UiObject';
import { CampData } from '../hero/troops/CampData';
import { HeroData } from '../hero/heroes/HeroData';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { buyWithOffer } from './recharge/cardPurchase';
import { bestOffer, listedShops, shownGoods } from './shownGoods';
import { acceptsCards, offeredFactor, useCards, usesCards } from './recharge/cardOffer';
import { drawGoods, type GoodsCell } from './goodsCell';
import { type ShopItemData, type ShopTypeRow, soldItem } from './ShopItemData';
import { NewGoods } from './NewGoods';
import { ShopLogic } from './ShopLogic';
import { progressLock } from './shopProgress';

/** Value of the setting `MOST_REFRESHES` without a limit. */
const UNLIMITED = -1;
const REFRESH_TEXT = 105086;
const NEW_GOODS_TEXT = 110073;

/** Pages of the controller "cRefresh". A refresh replaces the goods of a shop. */
enum Refresh {
  FOR_MONEY,
  FREE,
  NONE,
}

/**
 * Window with a tab for each shop that is open to the player. `openShop` shows a newly selected shop, and `update` redraws
 * it after each change. Some shops replace their goods: when the player pays for a refresh or has a free one, or at fixed
 * times (the caravan).
 */
export class Shop extends QF_Dialog<'Shop/Shop'> {
  /** Type of the selected shop. */
  private m_nSelectShopType = 0;
  /** Table rows of the shops that have a tab. */
  private m_aryShopTypeData: ShopTypeRow[] = [];
  /** The goods that the selected shop shows, in their order. */
  private m_aryShop: ShopItemData[] = [];
  /** `shopId` of the offer that the merchant recommends; 0 for none. */
  private recommendedShopId = 0;
  /** Ids of items that the player's heroes need for their training. */
  private m_aryHeroNeedItem: number[] = [];
  private readonly newGoods = new NewGoods(NEW_GOODS_TEXT);

  constructor() {
    super('Shop/Shop');
    const { tabs: tabList, goods: goodsArea } = this;
    tabList.setRenderer(this, this.onRenderTypeItem);
    tabList.on('clickitem', this, () => this.openTab(tabList.selectedIndex));
    goodsArea.getChild('lst_item').setRenderer(this, this.onRenderShopItem);
    goodsArea.getChild('btn_refresh').onClick(this, this.onClickRefresh);
    this.view.getChild('btn_activity').onClick(this, this.onClickSelectPayCard);
  }

  private get tabs() {
    return this.view.getChild('lst_type');
  }

  private get goods() {
    return this.view.getChild('com_shop_item');
  }

  /** Table row of the selected shop. */
  private get shopRow(): ShopTypeRow | undefined {
    return TemplateReader.getTemplateById(TemplateReader.SHOP_TYPE, this.m_nSelectShopType);
  }

  /** Opens the shop whose type is in `record.tab`, otherwise the first shop of the list. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    // Goods that the player's heroes need will be marked.
    this.m_aryHeroNeedItem = HeroData.getActiveHeroNeedItem();
    // The player may have got new free refreshes in the meantime.
    ShopLogic.onResetRefresh();

    this.m_aryShopTypeData = listedShops();
    this.m_nSelectShopType = this.m_aryShopTypeData[0]?.type ?? 0;
    this.tabs.numItems = this.m_aryShopTypeData.length;
    this.tabs.selectedIndex = 0;
    if (record?.tab) this.selectWantedShop(record.tab);
    this.tabs.scrollToView(this.tabs.selectedIndex);
    this.openShop();
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.updateTime);
    GameEventManager.on(GameEventType.SHOP_UPDATE, this, this.update);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  override onHide(): void {
    super.onHide();
    guideDone();
  }

  private selectWantedShop(shopType: number): void {
    const index = this.m_aryShopTypeData.findIndex(({ type }) => type === shopType);
    if (index < 0) {
      prompt(Text.PAGE_NOT_OPEN);
      return;
    }
    this.m_nSelectShopType = shopType;
    this.tabs.selectedIndex = index;
  }

  private openTab(index: number): void {
    this.m_nSelectShopType = this.m_aryShopTypeData[index]?.type ?? 0;
    this.goods.getChild('lst_item').scrollToView(0);
    this.openShop();
  }

  /** Shows the shop that was just selected. */
  private openShop(): void {
    this.newGoods.reset();
    this.recommendedShopId = 0;
    // Moves sold-out goods to the end. `update` does not: goods that sell out while the shop is open keep their place, so
    // that taps hit the right row.
    sortGoods(this.m_nSelectShopType);
    this.update();
  }

  /** Draws the selected shop. Called again when its goods or the player's belongings have changed. */
  update(): void {
    const { view, goods, m_nSelectShopType: shopType, shopRow } = this;
    if (!shopRow) return;
    // Opening a shop removes its red dot, so the tabs are drawn after it.
    ShopLogic.inst.openShopTable(shopType);
    this.tabs.numItems = this.m_aryShopTypeData.length;

    // The switch that uses discount cards, and the number of cards that the player has.
    view.getChild('btn_activity').visible = view.getChild('com_res_20106').visible = acceptsCards(shopType);
    view.getChild('btn_activity').selected = usesCards();

    this.m_aryShop = shownGoods(shopType);
    goods.getChild('lst_item').numItems = this.m_aryShop.length;
    this.showBestOffer();
    goods.getChild('com_empty').visible = !this.m_aryShop.length && this.areGoodsKnown;
    // The caravan's description contains a countdown: `updateTime` writes it.
    if (shopType !== D.SHOP_TYPE_CROSS) goods.getChild('text_des').text = shopRow.des;
    this.showRefresh();

    // The resources with which the player pays in this shop.
    view.setPage('cRes', shopRow.res);
    this.setTitle({ strTitle: shopRow.name });
    this.updateTime();
  }

  /** Whether the server has sent which goods are on sale. The tables have all goods of the caravan, but not today's. */
  private get areGoodsKnown(): boolean {
    const shopType = this.m_nSelectShopType;
    if (shopType === D.SHOP_TYPE_CROSS) return ShopLogic.getShopData(shopType).cycle > 0;
    return ShopLogic.inst.m_mapShopData.has(shopType);
  }

  /** Shows the button for a refresh, which replaces the shop's goods, and its price. */
  private showRefresh(): void {
    const { goods, m_nSelectShopType: shopType } = this;
    const isFree = ShopLogic.getRefreshFree(shopType);
    goods.setPage('cRefresh', this.refreshPage(isFree));
    const { costItemID: currency, costItemValue: price } = ShopLogic.getRefreshPrice(shopType);
    const canPay = CharData.getResValue(currency) >= price;
    const refresh = TemplateReader.getLanguageById(REFRESH_TEXT);
    const button = goods.getChild('btn_refresh');
    button.title = isFree ? TemplateReader.getLanguageById2(Text.FREE_COUNT, refresh) : refresh;
    button.enabled = isFree || canPay;
    const priceLabel = goods.getChild('com_refreshCost');
    priceLabel.icon = ResConfig.getUItemIconUrl(currency);
    priceLabel.title = String(price);
    priceLabel.getChild('title').color = canPay ? D.RGB_C_WHITE : D.RGB_C_RED2;
  }

  private refreshPage(isFree: boolean): Refresh {
    const hasFixedGoods = Number(this.shopRow?.refresh) < 0;
    // The price depends on the number of refreshes: offer no refresh until the server has sent that number.
    const isPriceKnown = ShopLogic.inst.m_mapShopData.has(this.m_nSelectShopType);
    if (hasFixedGoods || !isPriceKnown) return Refresh.NONE;
    return isFree ? Refresh.FREE : Refresh.FOR_MONEY;
  }

  /** Refreshes the shop, unless the player has paid for as many refreshes as he may. A free one is always possible. */
  private onClickRefresh(): void {
    const shopType = this.m_nSelectShopType;
    const most = numberSetting(Setting.MOST_REFRESHES);
    const { refreshNum: paidRefreshes } = ShopLogic.getShopData(shopType);
    const isLimitReached = most !== UNLIMITED && paidRefreshes >= most;
    if (isLimitReached && !ShopLogic.getRefreshFree(shopType)) prompt(Text.NO_REFRESHES_LEFT);
    else ShopLogic.sendShopRefreshShopReq({ shopType });
  }

  private onRenderTypeItem(index: number, tab: UiButton<'Shop/Shop.lst_type_item'>): void {
    const { type, name } = this.m_aryShopTypeData[index];
    tab.title = name;
    const icon = tab.getChild('icon');
    icon.visible = acceptsCards(type);
    icon.url = ResConfig.getUItemIconUrl(D.RESOURCE_ID_PAY_CARD);
    tab.showRedPoint(ShopLogic.isShowRedDot_ByType(type));
  }

  private onRenderShopItem(index: number, cell: GoodsCell): void {
    this.drawItem(cell, this.m_aryShop[index]);
  }

  /**
   * Shows the offer that the merchant recommends. It stays the same until the player selects another shop or the offer
   * is gone: a second tap must not buy something else.
   */
  private showBestOffer(): void {
    const isRecommended = ({ shopId }: ShopItemData) => shopId === this.recommendedShopId;
    const offer = this.m_aryShop.find(isRecommended) ?? bestOffer(this.m_aryShop, this.m_nSelectShopType);
    this.recommendedShopId = offer?.shopId ?? 0;
    const cell = this.goods.getChild('com_merchant').getChild('com_best');
    cell.visible = !!offer;
    if (offer) this.drawItem(cell as unknown as GoodsCell, offer);
  }

  /**
   * Draws goods, and marks those that the player needs: for his heroes or, in the trials' shop, for a new troop type.
   */
  private drawItem(cell: GoodsCell, item: ShopItemData): void {
    const shopType = this.m_nSelectShopType;
    const itemId = soldItem(item.temShop);
    const sellsTroops = shopType === D.SHOP_TYPE_FB_YXSL;
    drawGoods(cell, item, {
      shopType,
      lock: progressLock(shopType, item.temShop),
      factor: usesCards() ? offeredFactor(shopType) : 1,
      isNeeded: sellsTroops ? CampData.inst.getShopItem(itemId) : this.m_aryHeroNeedItem.includes(itemId),
      buy: () => this.onClickBuy(item, cell.getChild('com_slot')),
    });
  }

  private onClickBuy(item: ShopItemData, from: UiObject): void {
    buyWithOffer({ item, shopType: this.m_nSelectShopType, from }, () => this.update());
  }

  private onClickSelectPayCard(): void {
    useCards(this.view.getChild('btn_activity').selected);
    this.update();
  }

  /** Called with each update and every second: does what is due at a certain time. */
  private updateTime(): void {
    const hasFreeRefreshes = Number(this.shopRow?.refresh) > 0;
    const isFreeRefreshDue = hasFreeRefreshes && CharData.getCurServerTime() >= ShopLogic.inst.m_nextResetTime;
    if (isFreeRefreshDue) ShopLogic.onResetRefresh();
    if (this.m_nSelectShopType === D.SHOP_TYPE_CROSS) this.updateCaravan();
  }

  /** Shows the time until the caravan's goods change. Then requests the new ones. */
  private updateCaravan(): void {
    const { m_nSelectShopType: shopType, shopRow } = this;
    const { cycle: changeTime } = ShopLogic.getShopData(shopType);
    // If the goods have changed since the last call, tells the player so.
    this.newGoods.notifyOfChange(changeTime);
    const isSeason = CrossServerLogic.inst.isCrossService();
    const hasCountdown = changeTime > 0 && !isSeason;
    if (!hasCountdown) {
      this.goods.getChild('text_des').text = '';
      return;
    }
    const secondsLeft = Math.max(0, Math.ceil(changeTime - CharData.getCurServerTime()));
    const timeText = ComFunConfig.getTimesText(secondsLeft);
    this.goods.getChild('text_des').text = ComFunConfig.formate(String(shopRow?.des), timeText);
    const haveGoodsChanged = !secondsLeft;
    const requestGoods = () => ShopLogic.sendGetShopInfoByType(shopType);
    if (haveGoodsChanged) askWhenDue(Proto.API.ProtoShop_ShopGetShopInfoReq, requestGoods, shopType);
  }
}
