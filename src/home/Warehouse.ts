import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { timer } from '../engine/Timers';
import { Tween } from '../engine/Tween';
import type { UiOf } from '../engine/ui/UiComponent';
import { BagLogic } from '../items/BagLogic';
import { itemRow } from '../items/itemRow';
import { bonusPercent } from '../player/bonusSources';
import { CharData } from '../player/CharData';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { keepOffers } from './keepOffers';
import type { WarehouseData } from './panelRecords';
import { canAfford, drawPack, type PackOffer, packsOf, PacksPage } from './resourcePacks';
import { type Stock, stocks, fullText, PRODUCTION } from './stocks';

const YOUR_PACKS_TEXT = 702038;
const SECOND_MS = 1000;
/** For each resource, the name of the bonus on its production. */
const BONUS_TEXTS: Record<number, TextId> = {
  [D.RESOURCE_ID_SILVER]: 702152,
  [D.RESOURCE_ID_FOOD]: 702153,
  [D.RESOURCE_ID_MU]: 702154,
  [D.RESOURCE_ID_SHI]: 702155,
  [D.RESOURCE_ID_TIE]: 702156,
  [D.RESOURCE_ID_MI_YIN]: 702301,
  [D.RESOURCE_ID_SI_JIN]: 702302,
};
/** End of the keys in `PropertySLogic` for bonuses in per cent, for example on the production of a resource. */
const PERCENT = D.PROPERTY_VALUE_TYPE_PERCENTAGE;

/**
 * Dialog with the stock and the production of each resource, and with the packs (items) that contain it. The player
 * chooses a resource in the list, and `update` shows everything about it.
 */
export class Warehouse extends QF_Dialog<'Warehouse/Warehouse'> {
  private stocks: Stock[] = [];
  /** Packs with the chosen resource that the player owns or can buy now. */
  private offers: PackOffer[] = [];
  /** Displayed packs. Used-up packs keep their row, so that a repeated tap buys nothing. */
  private rows: PackOffer[] = [];

  constructor() {
    super('Warehouse/Warehouse');
    const { view, use, buy } = this;
    view.getChild('list_res').setRenderer(this, this.drawStock);
    view.getChild('list_res').on('clickitem', this, () => {
      this.rows = [];
      this.update();
      view.getChild('list_item').scrollPane?.scrollTop();
    });
    view.getChild('list_item').setRenderer(this, (index, row) => {
      const offer = this.rows[index];
      const isAvailable = this.offers.includes(offer);
      drawPack(row as UiOf<'Home/pack_row'>, offer, { isAvailable, owner: this, use, buy });
    });
    view.getChild('btn_use_all').onClick(this, this.onUseAll);
    view.getChild('btn_add').onClick(this, this.onBonus);
    view.getChild('text_des').text = TemplateReader.getLanguageById(YOUR_PACKS_TEXT);
  }

  /** The resource that the player has chosen in the list. */
  private get stock(): Stock {
    return this.stocks[this.view.getChild('list_res').selectedIndex] ?? this.stocks[0];
  }

  /** Opens the warehouse with the resource of `record`. Does not open for resources that it does not hold. */
  override onDisplay(record: WarehouseData | null = null): boolean {
    this.stocks = stocks();
    const chosen = this.stocks.findIndex(({ id }) => id === Number(record?.resID));
    if (chosen < 0) return false;
    super.onDisplay(record);
    this.view.setPage('c_scope', CrossServerLogic.inst.isCrossService());
    const list = this.view.getChild('list_res');
    list.numItems = this.stocks.length;
    list.selectedIndex = chosen;
    this.rows = [];
    this.update();
    GameEventManager.on(E.PROPERTYS_LOGIC_UPDATE, this, this.refresh);
    timer.loop(SECOND_MS, this, this.updateBar, [{ isAnimated: true }]);
    return true;
  }

  protected override belongingsChanged(): void {
    this.refresh();
  }

  private refresh(): void {
    this.stocks = stocks();
    this.view.getChild('list_res').numItems = this.stocks.length;
    this.update();
  }

  private drawStock(index: number, row: UiOf<'Warehouse/Warehouse.list_res_item'>): void {
    const { id, hourlyProduction } = this.stocks[index];
    row.icon = ResConfig.getMainInterfaceRes(id);
    row.getChild('text_name').text = itemRow(id)?.name ?? '';
    row.getChild('text_value').text =
      `${ComFunConfig.frameValue(hourlyProduction)}/${TemplateReader.getLanguageById(Text.HOUR)}`;
  }

  /** Shows the stock of the chosen resource, the bonus on its production, and the packs that contain it. */
  update(): void {
    const { view, stock } = this;
    this.offers = packsOf(stock.id);
    this.rows = keepOffers(this.rows, this.offers);
    view.getChild('list_item').numItems = this.rows.length;
    view.setPage('c_type', this.rows.length ? PacksPage.PACKS : PacksPage.NO_PACKS);
    view.getChild('btn_use_all').enabled = this.offers.some(({ owned }) => owned > 0);
    const bonus = bonusPercent(PRODUCTION + PERCENT, this.bonusKey);
    view.getChild('btn_add').title = `${TemplateReader.getLanguageById(BONUS_TEXTS[stock.id])}: ${bonus}%`;
    this.updateBar();
  }

  /** Key of the bonus on the production of the chosen resource. */
  private get bonusKey(): string {
    return PRODUCTION + D.changeItemIDToObject(this.stock.id) + PERCENT;
  }

  /** Shows how full the warehouse is with the chosen resource. Every second the bar moves to the new amount. */
  private updateBar({ isAnimated = false } = {}): void {
    const { view } = this;
    const { id, capacity } = this.stock;
    const amount = CharData.getResValue(id);
    const bar = view.getChild('com_bar');
    bar.max = capacity;
    Tween.clearAll(bar);
    if (isAnimated) Tween.to(bar, { value: amount }, SECOND_MS);
    else bar.value = amount;
    view.getChild('text_res_value').text = `${ComFunConfig.frameValue2(amount)}/${ComFunConfig.frameValue2(capacity)}`;
    view.getChild('text_bar_des').text = fullText(this.stock, amount);
  }

  /** Lists where the bonus on the production of the chosen resource comes from. */
  private onBonus(): void {
    openPanel(P.COMMON_PROPERTY_S_INFO, {
      type: PRODUCTION + PERCENT,
      object: this.bonusKey,
      strTitle: TemplateReader.getLanguageById(BONUS_TEXTS[this.stock.id]),
    });
  }

  private readonly use = ({ itemID }: PackOffer): void => {
    openPanel(P.BAG_USE_WND, { itemID });
  };

  /** Buys a pack and uses it at once. */
  private readonly buy = (offer: PackOffer): void => {
    const { itemID, shopID } = offer;
    if (canAfford(offer)) BagLogic.sendUseItem({ itemID, itemNum: 0, buyNum: 1, shopID });
  };

  private onUseAll(): void {
    const aryItems = this.offers
      .filter(({ owned }) => owned > 0)
      .map(({ itemID, owned, shopID }) => ({ itemID, itemNum: owned, shopID }));
    if (aryItems.length) BagLogic.sendUseItemEx({ aryItems });
  }
}
