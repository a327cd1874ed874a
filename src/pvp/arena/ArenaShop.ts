import { sendShopBuyShopItemReq } from '../../shop/recharge/purchases';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { keepRows } from '../../core/keepRows';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { BagData } from '../../items/BagData';
import { itemRow } from '../../items/itemRow';
import { CharData } from '../../player/CharData';
import { ShopBuyWndData } from '../../shop/ShopBuyWndData';
import { costItem, costOf, type ShopItemData } from '../../shop/ShopItemData';
import { limitOf, type Limit } from '../../shop/shopRules';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { ArenaData } from './ArenaData';
import {
  getWitchShop,
  getAllShop,
  getStageShop,
  getPMShop,
  ArenaShopKind,
  ArenaShopTab,
  isReached,
} from './arenaGoods';
import { stagePicture } from './stages';
import { STAGES } from './arenaRules';

const COINS = GameDataConfig.RESOURCE_ID_LONG_BI;
const LEFT_TODAY_TEXT = 105126;
const NEEDS_PLACE_TEXT = 702081;
const LIMIT_TEXT = 702168;
const BOUGHT_TEXT = 702169;

/** Page of `c_style` for records without a look. */
const DEFAULT_LOOK = 1;

/** Pages of `c_state`: whether the player can buy a good. */
enum WareState {
  LOCKED,
  OPEN,
  SOLD,
}

/**
 * Shops for arena coins. The normal shop is open to everybody. In the rank shop each item is unlocked by an arena place
 * and can be bought once.
 */
export class ArenaShop extends QF_Window<'Arena/shop'> {
  private isRankShop = false;
  /** The stage (league) whose goods the rank shop lists. */
  private selectedStage = 1;
  private wares: ShopItemData[] = [];

  constructor() {
    super('Arena/shop');
    const { view } = this;
    view.getChild('lst_rewards').setRenderer(this, this.drawWare);
    for (const stage of STAGES)
      view.getChild(`btn_grade${stage}`).onClick(this, () => {
        this.selectedStage = stage;
        this.showWares();
      });
    view.getChild('Com_value').onClick(this, () =>
      openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, {
        str: [ComSlot.ITEM, COINS, BagData.inst.getItemNum(COINS)].join(':'),
      }),
    );
  }

  /**
   * Shows the rank shop, with the goods of the player's own stage (league) selected, or the shop for coins.
   * `record.param` is the look of the window.
   */
  override onDisplay(record: ComPublicData): boolean {
    super.onDisplay(record);
    const { view } = this;
    const { tab, param: look } = record;
    const ownStage = getWitchShop();
    this.isRankShop = tab === ArenaShopTab.RANKS;
    this.selectedStage = ownStage;
    view.setPage('c_change', this.isRankShop);
    view.setPage('c_style', look === '' ? DEFAULT_LOOK : Number(look));
    view.setPage('c_grade', ownStage);
    view.getChild('text_paiming').text = ArenaData.transRank(ArenaData.BestRank);
    view.getChild('lod_grade').url = stagePicture(ownStage);
    GameEventManager.on(GameEventType.SHOP_UPDATE, this, this.updateWares);
    this.showWares();
    // The player has seen the goods, so the shop needs no red dot until the next login.
    ArenaData.showShopRed = false;
    return true;
  }

  override DisplaySuccess(): void {
    super.DisplaySuccess();
    // Updates the red dots in the home city.
    GameEventManager.event(GameEventType.ARENA_SHOP_CLOSE);
  }

  protected override belongingsChanged(): void {
    this.updateWares();
  }

  /** Goods of the open shop. The rank shop offers those of the selected stage (league), available ones first. */
  private get offeredWares(): ShopItemData[] {
    if (!this.isRankShop) return getAllShop(ArenaShopKind.COINS);
    const waresOfStage = getStageShop(getAllShop(ArenaShopKind.RANKS), this.selectedStage);
    return getPMShop(waresOfStage);
  }

  /** Lists the goods from the top. */
  private showWares(): void {
    this.drawWares(this.offeredWares);
    this.view.getChild('lst_rewards').scrollToView(0);
  }

  /**
   * Updates the goods after a purchase. Bought goods stay at their places until the list is shown anew, so that the
   * next tap does not hit another one.
   */
  private updateWares(): void {
    this.drawWares(keepRows(this.wares, this.offeredWares, ({ shopId }) => shopId));
  }

  /** Shows the goods and the player's coins. */
  private drawWares(wares: ShopItemData[]): void {
    const { view } = this;
    this.wares = wares;
    const purse = view.getChild('Com_value');
    purse.icon = ResConfig.getUItemIconUrl(COINS);
    purse.title = String(CharData.getResValue(COINS));
    view.getChild('lst_rewards').numItems = wares.length;
  }

  /** Shows a good with its price, the place that it needs, and how often the player can still buy it. */
  private drawWare(index: number, card: UiOf<'Arena/ware'>): void {
    const ware = this.wares[index];
    const { temShop: row } = ware;
    const limit = limitOf(row, ware);
    const price = costOf(row);
    const isUnlocked = !this.isRankShop || isReached(ware);
    const isSold = limit?.left === 0;

    card.name = `ware_${row.id}`;
    ComSlot.setComSlot(card.getChild('lod_item'), row.item).setOnClick(true);
    card.getChild('text_name').text = itemRow(row.item.split(':')[1])?.name ?? '';
    card.getChild('text_require').visible = this.isRankShop;
    card.getChild('text_require').text = TemplateReader.getLanguageById2(NEEDS_PLACE_TEXT, row.params);
    card.getChild('Cost_res').icon = ResConfig.getUItemIconUrl(costItem(row));
    card.getChild('Cost_res').title = String(price);
    card.getChild('text_buyTime').visible = !!limit;
    card.getChild('text_buyTime').text = limit ? this.limitText(limit) : '';

    // Goods of the other shop can be bought again the next day, so they keep their button.
    const isGone = this.isRankShop && isSold;
    const openState = isUnlocked ? WareState.OPEN : WareState.LOCKED;
    card.setPage('c_state', isGone ? WareState.SOLD : openState);

    const button = card.getChild('btn_buy');
    button.enabled = isUnlocked && !isSold;
    button.offAll(this);
    button.onClick(this, () => this.buy(ware, price, { hasLimit: !!limit }));
  }

  /** Goods of the rank shop are limited for ever, those of the other shop are limited per day. */
  private limitText({ most, left }: Limit): string {
    if (!this.isRankShop) return TemplateReader.getLanguageById2(LEFT_TODAY_TEXT, left);
    const isSold = left === 0;
    return isSold ? TemplateReader.getLanguageById(BOUGHT_TEXT) : TemplateReader.getLanguageById2(LIMIT_TEXT, most);
  }

  /** Buys one piece, or opens a window where the player chooses the number. */
  private buy(ware: ShopItemData, price: number, { hasLimit }: { hasLimit: boolean }): void {
    const coins = CharData.getResValue(COINS);
    if (price > coins) {
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: COINS, demandNum: price });
      return;
    }
    const affordable = Math.floor(coins / price);
    const isSoldOnlyOnce = this.isRankShop;
    if (isSoldOnlyOnce) buyOne(ware);
    else if (hasLimit) {
      // The window also shows how many pieces are left, so it opens even for a single piece. These numbers say how many
      // the player has bought.
      const { buyNum, historyTimes, weekTimes } = ware;
      chooseCount(ware, { buyNum, historyTimes, weekTimes });
    } else if (affordable < 2) buyOne(ware);
    else chooseCount(ware, { buyNum: 1, maxNum: affordable });
  }
}

function buyOne({ shopId, temShop }: ShopItemData): void {
  sendShopBuyShopItemReq({ shopType: temShop.type, shopId, buyTimes: 1, flowerCard: 0 });
}

function chooseCount({ shopId, temShop }: ShopItemData, counts: Partial<ShopBuyWndData>): void {
  openPanel(PanelManageIdx.SHOP_BUY_WND, { shopId, shopType: temShop.type, ...counts });
}
