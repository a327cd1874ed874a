import { askWhenDue } from '../core/askWhenDue';
import { ComFunConfig } from '../core/ComFunConfig';
import type { ComPublicData } from '../core/ComPublicData';
import { GameConfig } from '../core/GameConfig';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import type { UiButton } from '../engine/ui/UiButton';
import type { UiObject } from '../engine/ui/UiObject';
import { CampData } from '../hero/troops/CampData';
import { HeroData } from '../hero/heroes/HeroData';
import { BagData } from '../items/BagData';
import { itemRow } from '../items/itemRow';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { buyGoods } from './buying';
import { offeredFactor, useCards, usesCards } from './cardOffer';
import { drawGoods, type GoodsCell } from './goodsCell';
import { costItem, costOf, type ShopItemData, type ShopTypeRow, soldItem } from './ShopItemData';
import { NewGoods } from './NewGoods';
import { ShopLogic } from './ShopLogic';
import { progressLock } from './shopProgress';
import { MessageBoxKind } from '../core/MessageBoxKind';

const LISTED: readonly number[] = [
  D.SHOP_TYPE_JI_SHI,
  D.SHOP_TYPE_FB_YXSL,
  D.SHOP_TYPE_FB_DW,
  D.SHOP_TYPE_FB_GWLR,
  D.SHOP_TYPE_GEM,
  D.SHOP_TYPE_CROSS,
  D.SHOP_TYPE_SSMJ,
  D.SHOP_TYPE_ZSXY,
  D.SHOP_TYPE_TOWER,
  D.SHOP_TYPE_GODOFWAR,
  D.SHOP_TYPE_XB,
  D.SHOP_TYPE_OFFICER,
  D.SHOP_TYPE_PHANTOM,
];
const REFRESH_TEXT = 105086;
const NEW_GOODS_TEXT = 110073;
const USE_A_CARD_TEXT = 601323;

/** Pages of the controller "cRefresh", which shows the price of a refresh. */
const REFRESH_HAS_PRICE = 0;
const REFRESH_IS_FREE = 1;
const NO_REFRESH = 2;

const bySort = (a: ShopItemData, b: ShopItemData) => a.temShop.sort - b.temShop.sort;

/** Window with a tab for each shop in `LISTED` that is open to the player. */
export class Shop extends QF_Dialog<'Shop/Shop'> {
  private m_nSelectShopType = 0;
  private m_aryShopTypeData: ShopTypeRow[] = [];
  private m_aryShop: ShopItemData[] = [];
  private m_aryHeroNeedItem: number[] = [];
  private readonly newGoods = new NewGoods(NEW_GOODS_TEXT);

  constructor() {
    super('Shop/Shop');
    const { tabs, goods } = this;
    tabs.setRenderer(this, this.onRenderTypeItem);
    tabs.on('clickitem', this, () => this.select(tabs.selectedIndex));
    goods.getChild('lst_item').setRenderer(this, this.onRenderShopItem);
    goods.getChild('btn_refresh').onClick(this, this.onClickRefresh);
    this.view.getChild('btn_activity').onClick(this, this.onClickSelectPayCard);
  }

  private get tabs() {
    return this.view.getChild('lst_type');
  }

  private get goods() {
    return this.view.getChild('com_shop_item');
  }

  private get type(): ShopTypeRow | undefined {
    return TemplateReader.getTemplateById(TemplateReader.SHOP_TYPE, this.m_nSelectShopType);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.m_aryHeroNeedItem = HeroData.getActiveHeroNeedItem();
    ShopLogic.onResetRefresh();
    this.m_aryShopTypeData = TemplateReader.getTemplateArray(TemplateReader.SHOP_TYPE)
      .filter(isListed)
      .sort((a, b) => a.sort - b.sort);
    this.m_nSelectShopType = this.m_aryShopTypeData[0]?.type ?? 0;
    this.newGoods.reset();
    this.tabs.numItems = this.m_aryShopTypeData.length;
    this.tabs.selectedIndex = 0;
    if (record?.tab) this.selectAsked(record.tab);
    this.tabs.scrollToView(this.tabs.selectedIndex);
    this.open();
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

  private selectAsked(shopType: number): void {
    const index = this.m_aryShopTypeData.findIndex(({ type }) => type === shopType);
    if (index < 0) {
      prompt(Text.PAGE_NOT_OPEN);
      return;
    }
    this.m_nSelectShopType = shopType;
    this.tabs.selectedIndex = index;
  }

  private select(index: number): void {
    this.m_nSelectShopType = this.m_aryShopTypeData[index]?.type ?? 0;
    this.newGoods.reset();
    this.goods.getChild('lst_item').scrollToView(0);
    this.open();
  }

  /**
   * Sorts the goods when a shop is selected, but not on later updates. Goods that sell out while the shop is open keep
   * their place, so that taps hit the right row.
   */
  private open(): void {
    ShopLogic.getShopData(this.m_nSelectShopType, true);
    this.update();
  }

  update(): void {
    const { view, goods, m_nSelectShopType: shopType, type } = this;
    if (!type) return;
    ShopLogic.inst.openShopTable(shopType);
    this.tabs.numItems = this.m_aryShopTypeData.length;
    const isCovered = offeredFactor(shopType) !== 1;
    view.getChild('btn_activity').visible = view.getChild('com_res_20106').visible = isCovered;
    view.getChild('btn_activity').selected = usesCards();
    this.m_aryShop = this.listed();
    goods.getChild('lst_item').numItems = this.m_aryShop.length;
    goods.getChild('com_empty').visible = !this.m_aryShop.length && this.areGoodsKnown;
    goods.getChild('text_des').text = type.des;
    this.showRefresh();
    view.setPage('cRes', type.res);
    this.setTitle({ strTitle: type.name });
    this.updateTime();
  }

  /** Whether the server has sent which goods are on sale. The tables have all goods of the caravan, but not today's. */
  private get areGoodsKnown(): boolean {
    const shopType = this.m_nSelectShopType;
    if (shopType === D.SHOP_TYPE_CROSS) return ShopLogic.getShopData(shopType).cycle > 0;
    return ShopLogic.inst.m_mapShopData.has(shopType);
  }

  private listed(): ShopItemData[] {
    const shopType = this.m_nSelectShopType;
    const { aryItem, tab } = ShopLogic.getShopData(shopType);
    const rows = aryItem.filter(
      (item) =>
        item.temShop.userLv <= CharData.lv &&
        (GameConfig.iosVerify ||
          shopType !== D.SHOP_TYPE_JI_SHI ||
          costItem(item.temShop) !== D.RESOURCE_ID_COLOR_GOLD),
    );
    if (shopType === D.SHOP_TYPE_GODOFWAR) return rows;
    return (shopType === D.SHOP_TYPE_CROSS ? rows.filter(({ temShop }) => temShop.tab === tab) : rows).sort(bySort);
  }

  private showRefresh(): void {
    const { goods, m_nSelectShopType: shopType } = this;
    const button = goods.getChild('btn_refresh');
    const refresh = TemplateReader.getLanguageById(REFRESH_TEXT);
    const isFree = ShopLogic.getRefreshFree(shopType);
    // The price depends on the number of refreshes: offer no refresh until the server has sent that number.
    const isKnown = ShopLogic.inst.m_mapShopData.has(shopType);
    const isNever = Number(this.type?.refresh) < 0 || !isKnown;
    goods.setPage('cRefresh', isNever ? NO_REFRESH : isFree ? REFRESH_IS_FREE : REFRESH_HAS_PRICE);
    const { costItemID, costItemValue } = ShopLogic.getRefreshPrice(shopType);
    const canPay = CharData.getResValue(costItemID) >= costItemValue;
    button.title = isFree ? TemplateReader.getLanguageById2(Text.FREE_COUNT, refresh) : refresh;
    button.enabled = isFree || canPay;
    const label = goods.getChild('com_refreshCost');
    label.icon = ResConfig.getUItemIconUrl(costItemID);
    label.title = String(costItemValue);
    label.getChild('title').color = canPay ? D.RGB_C_WHITE : D.RGB_C_RED2;
  }

  private onRenderTypeItem(index: number, tab: UiButton<'Shop/Shop.lst_type_item'>): void {
    const { type, name } = this.m_aryShopTypeData[index];
    tab.title = name;
    const icon = tab.getChild('icon');
    icon.visible = offeredFactor(type) !== 1;
    icon.url = ResConfig.getUItemIconUrl(D.RESOURCE_ID_PAY_CARD);
    tab.showRedPoint(ShopLogic.isShowRedDot_ByType(type));
  }

  private onRenderShopItem(index: number, cell: GoodsCell): void {
    const item = this.m_aryShop[index];
    const shopType = this.m_nSelectShopType;
    const sold = soldItem(item.temShop);
    drawGoods(cell, item, {
      shopType,
      lock: progressLock(shopType, item.temShop),
      factor: usesCards() ? offeredFactor(shopType) : 1,
      isNeeded:
        shopType === D.SHOP_TYPE_FB_YXSL ? CampData.inst.getShopItem(sold) : this.m_aryHeroNeedItem.includes(sold),
      buy: () => this.onClickBuy(item, cell.getChild('com_slot')),
    });
  }

  /** If discount cards would lower the price, reminds the player once before he pays the full price. */
  private onClickBuy(item: ShopItemData, from: UiObject): void {
    const shopType = this.m_nSelectShopType;
    const factor = offeredFactor(shopType);
    const held = BagData.inst.getItemNum(D.RESOURCE_ID_PAY_CARD);
    if (factor === 1) buyGoods({ item, shopType, from });
    else if (!usesCards() && ShopLogic.inst.PayCardTips && held > 0) this.suggestCard(item, from, factor);
    else if (!usesCards()) buyGoods({ item, shopType, from });
    else if (held > 0) buyGoods({ item, shopType, from, cards: { factor, held } });
    else openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: D.RESOURCE_ID_PAY_CARD, demandNum: 1 });
  }

  private suggestCard(item: ShopItemData, from: UiObject, factor: number): void {
    const name = itemRow(costItem(item.temShop))?.name;
    const answer = (accepted: boolean) => {
      ShopLogic.inst.PayCardTips = false;
      if (!accepted) return;
      useCards(true);
      this.update();
      this.onClickBuy(item, from);
    };
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById2(
        USE_A_CARD_TEXT,
        Math.round(10 * factor),
        costOf(item.temShop, 1, factor),
        name,
      ),
      okHandler: Callback.of(null, answer, [true]),
      cancelHandler: Callback.of(null, answer, [false]),
    });
  }

  private onClickRefresh(): void {
    const most = numberSetting(Setting.MOST_REFRESHES);
    const { refreshNum } = ShopLogic.getShopData(this.m_nSelectShopType);
    if (most !== -1 && refreshNum >= most && !ShopLogic.getRefreshFree(this.m_nSelectShopType))
      prompt(Text.NO_REFRESHES_LEFT);
    else ShopLogic.sendShopRefreshShopReq({ shopType: this.m_nSelectShopType });
  }

  private onClickSelectPayCard(): void {
    useCards(this.view.getChild('btn_activity').selected);
    this.update();
  }

  private updateTime(): void {
    const { m_nSelectShopType: shopType, type } = this;
    const now = CharData.getCurServerTime();
    if (Number(type?.refresh) > 0 && now >= ShopLogic.inst.m_nextResetTime) ShopLogic.onResetRefresh();
    if (shopType !== D.SHOP_TYPE_CROSS) return;
    const { cycle } = ShopLogic.getShopData(shopType);
    this.newGoods.update(cycle);
    const left = Math.max(0, Math.ceil(cycle - now));
    const text = this.goods.getChild('text_des');
    text.text =
      !cycle || CrossServerLogic.inst.isCrossService()
        ? ''
        : ComFunConfig.formate(String(type?.des), ComFunConfig.getTimesText(left));
    if (!text.text || left) return;
    const ask = () => ShopLogic.sendGetShopInfoByType(shopType);
    askWhenDue(Proto.API.ProtoShop_ShopGetShopInfoReq, ask, shopType);
  }
}

function isListed({ type, show }: ShopTypeRow): boolean {
  const shopType = type;
  const isKnown = LISTED.includes(shopType) || (shopType === D.SHOP_TYPE_TIME_LIMIT && GameConfig.iosVerify);
  return show === 1 && isKnown && ShopLogic.isFunctionOpen(shopType);
}
