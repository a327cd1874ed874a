/*
 * Sells goods for arena coins in two shops that share one window, with c_change telling which one
 * is shown. showWares picks the goods for the current shop and grade, stores them in wares and
 * makes the list draw them; drawWare works out the state of a row and ties its button to buy. Shop
 * updates and changes in the player's belongings run showWares again without moving the rows,
 * while opening the window or tapping a grade starts afresh from the top. Buying either sends a
 * request directly or opens a window for choosing the amount.
 */
import type { ComPublicData } from '../core/ComPublicData';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { keepRows } from '../core/keepRows';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { BagData } from '../items/BagData';
import { itemRow } from '../items/itemRow';
import { CharData } from '../player/CharData';
import { costItem, costOf, type ShopItemData } from '../shop/ShopItemData';
import { ShopLogic } from '../shop/ShopLogic';
import { limitOf } from '../shop/shopRules';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { ArenaData, ArenaShopKind } from './ArenaData';
import { stagePicture } from './stages';

const COINS = GameDataConfig.RESOURCE_ID_LONG_BI;
const STAGES = [1, 2, 3, 4];
const RANK_SHOP = 1;
const LEFT_TODAY_TEXT = 105126;
const NEEDS_PLACE_TEXT = 702081;
const LIMIT_TEXT = 702168;
const BOUGHT_TEXT = 702169;
const LOCKED = 0;
const OPEN = 1;
const SOLD = 2;

/**
 * Shops for arena coins. The normal shop is open to everybody. In the rank shop each item is unlocked by an arena place
 * and can be bought once.
 */
export class ArenaShop extends QF_Window<'Arena/shop'> {
  /**
   * Goods in the order of the rows on screen. drawWare looks them up by index, and keepRows takes
   * this order as the one to preserve.
   */
  private wares: ShopItemData[] = [];

  constructor() {
    super('Arena/shop');
    const { view } = this;
    view.getChild('lst_rewards').setRenderer(this, this.drawWare);
    for (const stage of STAGES)
      view.getChild(`btn_grade${stage}` as 'btn_grade1').onClick(this, () => this.showWares(false));
    // The popup takes type, id and amount joined by colons, the same layout from which drawWare
    // cuts an item's id.
    view.getChild('Com_value').onClick(this, () =>
      openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, {
        str: [ComSlot.ITEM, COINS, BagData.inst.getItemNum(COINS)].join(':'),
      }),
    );
  }

  override onDisplay(record: ComPublicData): boolean {
    super.onDisplay(record);
    const { view } = this;
    // Any tab other than RANK_SHOP opens the normal shop. This page and c_grade below must be set
    // before showWares, which reads both controllers to choose the goods.
    view.setPage('c_change', record.tab === RANK_SHOP ? RANK_SHOP : 0);
    view.setPage('c_style', record.param === '' ? 1 : Number(record.param));
    view.setPage('c_grade', ArenaData.getWitchShop());
    view.getChild('text_paiming').text = ArenaData.transRank(ArenaData.BestRank);
    view.getChild('lod_grade').url = stagePicture(ArenaData.stage);
    GameEventManager.on(GameEventType.SHOP_UPDATE, this, () => this.showWares(true));
    this.showWares(false);
    ArenaData.showShopRed = false;
    return true;
  }

  override DisplaySuccess(): void {
    super.DisplaySuccess();
    GameEventManager.event(GameEventType.ARENA_SHOP_CLOSE);
  }

  protected override belongingsChanged(): void {
    this.showWares(true);
  }

  private get isRankShop(): boolean {
    return this.view.getController('c_change').selectedIndex === RANK_SHOP;
  }

  private showWares(keepsPlace: boolean): void {
    const { view } = this;
    // Index 0 is not a stage, so it falls back to stage 1.
    const stage = view.getController('c_grade').selectedIndex || 1;
    const wares = this.isRankShop
      ? ArenaData.getPMShop(ArenaData.getStageShop(ArenaData.getAllShop(ArenaShopKind.RANKS), stage))
      : ArenaData.getAllShop(ArenaShopKind.COINS);
    // Bought goods move to the end only when the window is opened again. Until then all rows keep their places, so that
    // the next tap does not hit another one.
    this.wares = keepsPlace ? keepRows(this.wares, wares, ({ shopId }) => shopId) : wares;
    const purse = view.getChild('Com_value');
    purse.icon = ResConfig.getUItemIconUrl(COINS);
    purse.title = String(CharData.getResValue(COINS));
    const list = view.getChild('lst_rewards');
    // The count is set after wares has been replaced, because drawing the rows reads from it.
    list.numItems = this.wares.length;
    if (!keepsPlace) list.scrollToView(0);
  }

  private drawWare(index: number, item: UiOf<'Arena/ware'>): void {
    const ware = this.wares[index];
    const { temShop: row } = ware;
    // Undefined when the ware has no purchase limit. In that case isSold below is false and the
    // line about remaining purchases is hidden.
    const limit = limitOf(row, ware);
    const price = costOf(row);
    // Places matter only in the rank shop, so in the normal shop every ware counts as reached.
    const isReached = !this.isRankShop || ArenaData.isReached(ware);
    const isSold = limit?.left === 0;
    item.name = `ware_${row.id}`;
    ComSlot.setComSlot(item.getChild('lod_item'), row.item).setOnClick(true);
    item.getChild('text_name').text = itemRow(row.item.split(':')[1])?.name ?? '';
    item.getChild('text_require').visible = this.isRankShop;
    item.getChild('text_require').text = TemplateReader.getLanguageById2(NEEDS_PLACE_TEXT, row.params);
    item.getChild('Cost_res').icon = ResConfig.getUItemIconUrl(costItem(row));
    item.getChild('Cost_res').title = String(price);
    const times = item.getChild('text_buyTime');
    times.visible = !!limit;
    if (!limit) times.text = '';
    else if (!this.isRankShop) times.text = TemplateReader.getLanguageById2(LEFT_TODAY_TEXT, limit.left);
    else
      times.text = isSold
        ? TemplateReader.getLanguageById(BOUGHT_TEXT)
        : TemplateReader.getLanguageById2(LIMIT_TEXT, limit.most);
    // Sold is tested before reached, and only in the rank shop. A normal ware with 0 purchases
    // left therefore stays on the OPEN page, and only its disabled button stops the purchase.
    item.setPage('c_state', this.isRankShop && isSold ? SOLD : isReached ? OPEN : LOCKED);
    const button = item.getChild('btn_buy');
    button.enabled = isReached && !isSold;
    // Rows are redrawn after each update. Without this, handlers from earlier draws would pile up
    // and one tap could buy several times, or buy a ware that the row no longer shows.
    button.offAll(this);
    button.onClick(this, () => this.buy(ware, price, limit?.left));
  }

  /**
   * Too few coins lead to the popup for getting more and end the purchase there. Otherwise the
   * ware is bought once at once, or the amount window takes over.
   */
  private buy(
    { shopId, temShop, buyNum, historyTimes, weekTimes }: ShopItemData,
    price: number,
    purchasesLeft?: number,
  ): void {
    const coins = CharData.getResValue(COINS);
    if (price > coins) {
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: COINS, demandNum: price });
      return;
    }
    // Whole purchases that the coins cover: 250 coins at a price of 100 give 2.
    const affordable = Math.floor(coins / price);
    // There is no amount to choose in the rank shop, nor for an unlimited ware when the coins
    // cover just one: 150 coins at a price of 100 send the request directly. A limited ware in the
    // normal shop opens the amount window even then, and hands over its purchase counts in place
    // of a maximum worked out from the coins.
    if (this.isRankShop || (purchasesLeft === undefined && affordable < 2))
      ShopLogic.sendShopBuyShopItemReq({ shopType: temShop.type, shopId, buyTimes: 1, flowerCard: 0 });
    else
      openPanel(PanelManageIdx.SHOP_BUY_WND, {
        shopId,
        shopType: temShop.type,
        ...(purchasesLeft === undefined ? { buyNum: 1, maxNum: affordable } : { buyNum, historyTimes, weekTimes }),
      });
  }
}
