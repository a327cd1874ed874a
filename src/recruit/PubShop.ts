import {
  getNeedItemValue,
  getExchangeItemID,
  getExchangeItemNeedValue,
  getNeedItemID,
  getSeniorOneDiscountValue,
} from './drawCosts';
import type { ComPublicData } from '../core/ComPublicData';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { MessageBoxID } from '../core/MessageBoxID';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { flyRewards } from '../ui/widgets/flyRewards';
import { PubLogic } from './PubLogic';
import { PubTab } from './PubTab';
import { MessageBoxKind } from '../core/MessageBoxKind';
import { itemName } from '../core/names';
import { BuyType } from './BuyType';

const CONFIRM_TEXT = 110323;
/** Number of items in each pack. The index of a pack is also the `BuyType` of the draw that its items pay. */
const ITEMS_IN_PACK = [1, 10];
/** Children of the window for each pack. `fullPrice` shows the price without the discount of the day's first item. */
const PACK_VIEWS = [
  { slot: 'btn_slot1', price: 'com_cost1', fullPrice: 'com_costno1', buy: 'btn_buy1' },
  { slot: 'btn_slot2', price: 'com_cost2', fullPrice: 'com_costno2', buy: 'btn_buy2' },
] as const;

type PriceLabel = (typeof PACK_VIEWS)[number]['price' | 'fullPrice'];

/** Pages of the controller `c_hero`: the pool whose items are sold. */
enum ShownPool {
  SENIOR,
  OTHER,
}

/** Window that sells the items for draws in packs of 1 and 10. */
export class PubShop extends QF_Window<'Pub/com_shop'> {
  /** Pool whose items are sold. */
  private m_nTab = PubTab.Senior;

  constructor() {
    super('Pub/com_shop');
    for (const [pack, { buy }] of PACK_VIEWS.entries())
      this.view.getChild(buy).onClick(this, () => this.onClickBuy(pack));
  }

  /** `record.param` is the pool whose items are sold. */
  override onDisplay(record: ComPublicData | null): boolean {
    super.onDisplay(record);
    this.m_nTab = Number(record?.param ?? PubTab.Senior);
    GameEventManager.on(GameEventType.PUB_UPDATE, this, this.update);
    GameEventManager.onMsg(Proto.API.ProtoHero_HeroBuyRecruitItemReq, this, this.onBought);
    this.update();
    return true;
  }

  /** Updates the prices, because the price of ten items can depend on the VIP level. */
  protected override belongingsChanged(): void {
    this.update();
  }

  /** Gold price of a pack. Items that the player already has do not lower the price. */
  private priceOf(pack: number, { hasFirstDiscount = true } = {}): number {
    const ownedItems = 0;
    return getExchangeItemNeedValue(this.m_nTab, pack, hasFirstDiscount, ownedItems);
  }

  /** Shows both packs with their prices, with and without the discount of the day's first item. */
  update(): void {
    const { view } = this;
    view.setPage('c_hero', this.m_nTab === PubTab.Senior ? ShownPool.SENIOR : ShownPool.OTHER);
    view.setPage('c_first', this.hasFirstDiscount);
    for (const [pack, { slot, price, fullPrice }] of PACK_VIEWS.entries()) {
      ComSlot.setComSlot(view.getChild(slot), this.contentsOf(pack));
      this.showPrice(price, pack, this.priceOf(pack));
      this.showPrice(fullPrice, pack, this.priceOf(pack, { hasFirstDiscount: false }));
    }
  }

  /** Whether the player has not bought the day's first item yet, which has a lower price. */
  private get hasFirstDiscount(): boolean {
    // `BuyType.ONE` would also ask whether the player already has such items.
    return getSeniorOneDiscountValue(this.m_nTab, BuyType.TEN) > 0;
  }

  private showPrice(name: PriceLabel, pack: number, price: number): void {
    const label = this.view.getChild(name);
    label.icon = ResConfig.getUItemIconUrl(getExchangeItemID(this.m_nTab));
    label.title = `x${price}`;
  }

  /** Contents of a pack as "type:id:count". */
  private contentsOf(pack: number): string {
    const item = getNeedItemID(this.m_nTab, pack);
    return `${GameDataConfig.COST_TYPE_ITEM}:${item}:${ITEMS_IN_PACK[pack]}`;
  }

  /** Asks whether to buy a pack. The player can hide the question for the rest of the day. */
  onClickBuy(pack: number): void {
    const tab = this.m_nTab;
    const itemText = itemName(getNeedItemID(tab, pack));
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION_HIDEABLE_TODAY,
      popupID: MessageBoxID.PUB_SHOP,
      price: this.priceOf(pack),
      // The question closes if the price changes.
      about: () => this.priceOf(pack),
      content: TemplateReader.getLanguageById(CONFIRM_TEXT, [
        this.priceOf(pack),
        getNeedItemValue(tab, pack),
        itemText,
      ]),
      okHandler: Callback.of(this, () => this.buyPack(pack)),
    });
  }

  /** Buys a pack, or shows where to get gold if the player cannot pay. */
  private buyPack(pack: number): void {
    const price = this.priceOf(pack);
    const currency = getExchangeItemID(this.m_nTab);
    const isForSale = price > 0;
    if (!isForSale) return;
    if (CharData.getResValue(currency) < price)
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: currency, demandNum: price });
    else
      PubLogic.sendHeroRecruitBuyItem(
        PubLogic.inst.getMsgTypeByTab(this.m_nTab),
        ITEMS_IN_PACK[pack],
        this.contentsOf(pack),
      );
  }

  /** Shows the bought items flying to the main interface. */
  private onBought({ num: count }: Reply<'ProtoHero_HeroBuyRecruitItemReq'>): void {
    const pack = ITEMS_IN_PACK.indexOf(count);
    if (pack >= 0) flyRewards([this.contentsOf(pack)], () => this.view.getChild(PACK_VIEWS[pack].slot));
  }
}
