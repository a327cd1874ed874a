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
import { PropertySLogic } from '../player/PropertySLogic';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { keepOffers } from './keepOffers';
import type { WarehouseData } from './panelRecords';
import { canAfford, drawPack, type PackOffer, packsOf } from './resourcePacks';

const YOUR_PACKS_TEXT = 702038;
const FULL_IN_TEXT = 702039;
const FULL_TEXT = 702040;
const SECOND = 1000;
const SEASON = [D.RESOURCE_ID_MI_YIN, D.RESOURCE_ID_SI_JIN];
const PRODUCTION: Record<number, TextId> = {
  [D.RESOURCE_ID_SILVER]: 702152,
  [D.RESOURCE_ID_FOOD]: 702153,
  [D.RESOURCE_ID_MU]: 702154,
  [D.RESOURCE_ID_SHI]: 702155,
  [D.RESOURCE_ID_TIE]: 702156,
  [D.RESOURCE_ID_MI_YIN]: 702301,
  [D.RESOURCE_ID_SI_JIN]: 702302,
};
const { PROPENTY_S_TYPE_M: PRODUCES, PROPERTY_VALUE_TYPE_PERCENTAGE: PER } = D;

interface Stock {
  id: number;
  capacity: number;
  hourly: number;
}

function stocks(): Stock[] {
  const total = (key: string) => PropertySLogic.inst.getTotalAttr(key);
  const season = CrossServerLogic.inst.isCrossService() ? SEASON : [];
  return [
    D.RESOURCE_ID_SILVER,
    D.RESOURCE_ID_FOOD,
    D.RESOURCE_ID_MU,
    D.RESOURCE_ID_SHI,
    D.RESOURCE_ID_TIE,
    ...season,
  ].map((id) => {
    const object = D.changeItemIDToObject(id);
    return { id, capacity: total(D.PROPENTY_S_TYPE_S + object), hourly: 3600 * total(PRODUCES + object) };
  });
}

/** Dialog with the stock and the production of each resource, and with the packs (items) that contain it. */
export class Warehouse extends QF_Dialog<'Warehouse/Warehouse'> {
  private stocks: Stock[] = [];
  private offers: PackOffer[] = [];
  /** Displayed packs. Used-up packs keep their row, so that a repeated tap buys nothing. */
  private rows: PackOffer[] = [];

  constructor() {
    super('Warehouse/Warehouse');
    const { view } = this;
    view.getChild('list_res').setRenderer(this, this.drawStock);
    view.getChild('list_res').on('clickitem', this, () => {
      this.rows = [];
      this.update();
      view.getChild('list_item').scrollPane?.scrollTop();
    });
    view.getChild('list_item').setRenderer(this, (index, row) => {
      const offer = this.rows[index];
      drawPack(row as UiOf<'Home/pack_row'>, offer, this.offers.includes(offer), this, this.use, this.buy);
    });
    view.getChild('btn_use_all').onClick(this, this.onUseAll);
    view.getChild('btn_add').onClick(this, this.onBonus);
    view.getChild('text_des').text = TemplateReader.getLanguageById(YOUR_PACKS_TEXT);
  }

  private get stock(): Stock {
    return this.stocks[this.view.getChild('list_res').selectedIndex] ?? this.stocks[0];
  }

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
    timer.loop(SECOND, this, this.updateBar, [true]);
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
    const { id, hourly } = this.stocks[index];
    row.icon = ResConfig.getMainInterfaceRes(id);
    row.getChild('text_name').text = itemRow(id)?.name ?? '';
    row.getChild('text_value').text = `${ComFunConfig.frameValue(hourly)}/${TemplateReader.getLanguageById(Text.HOUR)}`;
  }

  update(): void {
    const { view, stock } = this;
    this.offers = packsOf(stock.id);
    this.rows = keepOffers(this.rows, this.offers);
    view.getChild('list_item').numItems = this.rows.length;
    view.setPage('c_type', this.rows.length ? 0 : 1);
    view.getChild('btn_use_all').enabled = this.offers.some(({ owned }) => owned > 0);
    view.getChild('btn_add').title =
      `${TemplateReader.getLanguageById(PRODUCTION[stock.id])}: ${bonusPercent(PRODUCES + PER, this.bonusKey)}%`;
    this.updateBar();
  }

  private get bonusKey(): string {
    return PRODUCES + D.changeItemIDToObject(this.stock.id) + PER;
  }

  private updateBar(animated = false): void {
    const { view } = this;
    const { id, capacity, hourly } = this.stock;
    const amount = CharData.getResValue(id);
    const bar = view.getChild('com_bar');
    bar.max = capacity;
    Tween.clearAll(bar);
    if (animated) Tween.to(bar, { value: amount }, SECOND);
    else bar.value = amount;
    view.getChild('text_res_value').text = `${ComFunConfig.frameValue2(amount)}/${ComFunConfig.frameValue2(capacity)}`;
    view.getChild('text_bar_des').text =
      amount >= capacity
        ? TemplateReader.getLanguageById(FULL_TEXT)
        : hourly > 0
          ? TemplateReader.getLanguageById2(
              FULL_IN_TEXT,
              ComFunConfig.frameTime(Math.ceil(((capacity - amount) * 3600) / hourly)),
            )
          : '--';
  }

  private onBonus(): void {
    openPanel(P.COMMON_PROPERTY_S_INFO, {
      type: PRODUCES + PER,
      object: this.bonusKey,
      strTitle: TemplateReader.getLanguageById(PRODUCTION[this.stock.id]),
    });
  }

  private readonly use = ({ itemID }: PackOffer): void => {
    openPanel(P.BAG_USE_WND, { itemID });
  };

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
