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
/**
 * The packs of items, one for each size of a draw (`draw`), with their children of the window. `fullPrice` shows the
 * price without the discount of the day's first item.
 */
const PACKS = [
  { draw: BuyType.ONE, count: 1, slot: 'btn_slot1', price: 'com_cost1', fullPrice: 'com_costno1', buy: 'btn_buy1' },
  { draw: BuyType.TEN, count: 10, slot: 'btn_slot2', price: 'com_cost2', fullPrice: 'com_costno2', buy: 'btn_buy2' },
] as const;
type Pack = (typeof PACKS)[number];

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
    for (const pack of PACKS) this.view.getChild(pack.buy).onClick(this, () => this.onClickBuy(pack));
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

  /** Shows both packs with their prices, with and without the discount of the day's first item. */
  update(): void {
    const { view } = this;
    view.setPage('c_hero', this.m_nTab === PubTab.Senior ? ShownPool.SENIOR : ShownPool.OTHER);
    // `BuyType.TEN`: for a single draw, the discount would also depend on the items that the player has.
    const discountedItems = getSeniorOneDiscountValue(this.m_nTab, BuyType.TEN);
    view.setPage('c_first', discountedItems > 0);
    for (const pack of PACKS) {
      ComSlot.setComSlot(view.getChild(pack.slot), this.contentsOf(pack));
      this.showPrice(pack.price, this.priceOf(pack));
      this.showPrice(pack.fullPrice, this.priceOf(pack, { withDiscount: false }));
    }
  }

  /**
   * Gold price of a pack, whatever items the player already has. The discount of the day's first item is included while
   * the player can still get it.
   */
  private priceOf({ draw }: Pack, { withDiscount = true } = {}): number {
    const ownedItems = 0;
    return getExchangeItemNeedValue(this.m_nTab, draw, withDiscount, ownedItems);
  }

  private showPrice(name: Pack['price' | 'fullPrice'], price: number): void {
    const label = this.view.getChild(name);
    label.icon = ResConfig.getUItemIconUrl(getExchangeItemID(this.m_nTab));
    label.title = `x${price}`;
  }

  /** Contents of a pack as "type:id:count". */
  private contentsOf({ draw, count }: Pack): string {
    const item = getNeedItemID(this.m_nTab, draw);
    return `${GameDataConfig.COST_TYPE_ITEM}:${item}:${count}`;
  }

  /** Asks whether to buy a pack. The player can hide the question for the rest of the day. */
  onClickBuy(pack: Pack): void {
    const itemText = itemName(getNeedItemID(this.m_nTab, pack.draw));
    const itemCount = getNeedItemValue(this.m_nTab, pack.draw);
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION_HIDEABLE_TODAY,
      popupID: MessageBoxID.PUB_SHOP,
      price: this.priceOf(pack),
      // The question closes if the price changes.
      about: () => this.priceOf(pack),
      content: TemplateReader.getLanguageById(CONFIRM_TEXT, [this.priceOf(pack), itemCount, itemText]),
      okHandler: Callback.of(this, () => this.buyPack(pack)),
    });
  }

  /** Buys a pack, or shows where to get gold if the player cannot pay. */
  private buyPack(pack: Pack): void {
    const price = this.priceOf(pack);
    const currency = getExchangeItemID(this.m_nTab);
    const isForSale = price > 0;
    if (!isForSale) return;
    if (CharData.getResValue(currency) < price)
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: currency, demandNum: price });
    else PubLogic.sendHeroRecruitBuyItem(PubLogic.inst.getMsgTypeByTab(this.m_nTab), pack.count, this.contentsOf(pack));
  }

  /** Shows the bought items flying to the main interface. */
  private onBought({ num: count }: Reply<'ProtoHero_HeroBuyRecruitItemReq'>): void {
    const pack = PACKS.find((row) => row.count === count);
    if (pack) flyRewards([this.contentsOf(pack)], () => this.view.getChild(pack.slot));
  }
}
