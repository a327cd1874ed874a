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

const CONFIRM_TEXT = 110323;
const COUNTS = [1, 10];
const ROWS = [
  { slot: 'btn_slot1', cost: 'com_cost1', full: 'com_costno1', buy: 'btn_buy1' },
  { slot: 'btn_slot2', cost: 'com_cost2', full: 'com_costno2', buy: 'btn_buy2' },
] as const;

/** Window that sells the items for draws in packs of 1 and 10. */
export class PubShop extends QF_Window<'Pub/com_shop'> {
  private m_nTab = PubTab.Senior;

  constructor() {
    super('Pub/com_shop');
    for (const [row, { buy }] of ROWS.entries()) this.view.getChild(buy).onClick(this, () => this.onClickBuy(row));
  }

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

  /**
   * Gold price of the pack in this row. Items that the player already has do not lower the price. With `discount`
   * false, the lower price of the day's first item is not applied.
   */
  private priceOf(row: number, discount = true): number {
    return PubLogic.inst.getExchangeItemNeedValue(this.m_nTab, row, discount, 0);
  }

  update(): void {
    const { view, m_nTab: tab } = this;
    const { inst } = PubLogic;
    view.setPage('c_hero', tab === PubTab.Senior ? 0 : 1);
    view.setPage('c_first', inst.m_data.getSeniorOneDiscountValue(tab, 1) > 0);
    for (const [row, { slot, cost, full }] of ROWS.entries()) {
      ComSlot.setComSlot(view.getChild(slot), this.packOf(row));
      for (const [name, price] of [
        [cost, this.priceOf(row)],
        [full, this.priceOf(row, false)],
      ] as const) {
        const label = view.getChild(name);
        label.icon = ResConfig.getUItemIconUrl(inst.getExchangeItemID(tab, row));
        label.title = `x${price}`;
      }
    }
  }

  private packOf(row: number): string {
    return `${GameDataConfig.COST_TYPE_ITEM}:${PubLogic.inst.getNeedItemID(this.m_nTab, row)}:${COUNTS[row]}`;
  }

  onClickBuy(row: number): void {
    const { inst } = PubLogic;
    const tab = this.m_nTab;
    const token = TemplateReader.getTemplateById(TemplateReader.ITEM, inst.getNeedItemID(tab, row));
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION_HIDEABLE_TODAY,
      popupID: MessageBoxID.PUB_SHOP,
      price: this.priceOf(row),
      about: () => this.priceOf(row),
      content: TemplateReader.getLanguageById(CONFIRM_TEXT, [
        this.priceOf(row),
        inst.getNeedItemValue(tab, row),
        token?.name ?? '',
      ]),
      okHandler: Callback.of(this, () => this.buy(row)),
    });
  }

  private buy(row: number): void {
    const { inst } = PubLogic;
    const price = this.priceOf(row);
    const currency = inst.getExchangeItemID(this.m_nTab, row);
    if (!price) return;
    if (CharData.getResValue(currency) < price)
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: currency, demandNum: price });
    else PubLogic.sendHeroRecruitBuyItem(inst.getMsgTypeByTab(this.m_nTab), COUNTS[row], this.packOf(row));
  }

  /** Shows the bought items flying to the bag. */
  private onBought({ num }: Reply<'ProtoHero_HeroBuyRecruitItemReq'>): void {
    const row = COUNTS.indexOf(num);
    if (row >= 0) flyRewards([this.packOf(row)], () => this.view.getChild(ROWS[row].slot));
  }
}
