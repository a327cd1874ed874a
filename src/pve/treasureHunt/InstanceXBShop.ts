import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { costCount } from '../../core/costs';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { MessageBoxID } from '../../core/MessageBoxID';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { itemRow } from '../../items/itemRow';
import type { ShopTimeItem } from '../../shop/ShopTimeItem';
import { TriggerShopLogic } from '../../shop/TriggerShopLogic';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const CLOSED_TEXT = 915008;
/** Higher than `sort` in all rows of the table. */
const LAST = 10_000;

type Goods = RowOf<typeof TemplateReader.SHOP_EX>;

/**
 * Small shops that the server opens for one player for a limited time, for example when he meets a merchant in the
 * ruins. Each open shop has a tab. `refresh` lists the goods of the selected one; bought goods stay at their place.
 */
export class InstanceXBShop extends QF_Window<'FuBen/com_xunbao_shop'> {
  /** Id of the selected shop. */
  private sid = 0;
  private goods: Goods[] = [];
  /** Id of the shop whose goods are in the list. */
  private listedShop = 0;

  constructor() {
    super('FuBen/com_xunbao_shop');
    const { view } = this;
    view.getChild('lst_shopname').setRenderer(this, this.drawTab);
    view.getChild('lst_shopname').on('clickitem', this, this.openTab);
    view.getChild('lst_shop').setRenderer(this, this.drawGoods);
  }

  /** Opens only while the player has a shop. `tab` is the id of the shop to select. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    TriggerShopLogic.inst.updateList();
    if (!shops().length) return false;
    super.onDisplay(record);
    this.sid = record?.tab || this.sid;
    // Makes `refresh` sort the goods again.
    this.listedShop = 0;
    this.refresh();
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.showTime);
    GameEventManager.on(GameEventType.INSTANCE_XB_SHOP_BUY, this, this.refresh);
    GameEventManager.on(GameEventType.INSTANCE_XB_SHOP_DELETE, this, this.refresh);
    return true;
  }

  override onHide(): void {
    super.onHide();
    GameEventManager.event(GameEventType.COMMON_XIANSHI_SHOP_PANEL_CLOSE);
  }

  private get shop(): ShopTimeItem | undefined {
    return TriggerShopLogic.inst.m_MapShop.get(this.sid);
  }

  /** Redraws the tabs and the goods. If the selected shop has closed, shows another one. */
  private refresh(): void {
    const openShops = shops();
    const shop = this.shop ?? openShops[0];
    if (!shop) {
      this.closeWithPopups();
      return;
    }
    this.sid = shop.sid;
    const tabs = this.view.getChild('lst_shopname');
    tabs.numItems = openShops.length;
    tabs.selectedIndex = openShops.indexOf(shop);
    tabs.visible = openShops.length > 1;

    // Sorts only when the shop changes. If bought goods moved away at once, the next tap would buy what has taken their
    // place.
    if (this.listedShop !== shop.sid) {
      // In the order of the table. Those that the player has bought come last.
      const orderOf = ({ id, sort }: Goods) => (shop.isBought(id) ? LAST : 0) + sort;
      this.goods = shop.goods.sort((a, b) => orderOf(a) - orderOf(b));
      this.listedShop = shop.sid;
    }
    this.view.getChild('lst_shop').numItems = this.goods.length;
    this.showTime();
  }

  private showTime(): void {
    this.view.getChild('text_desc').text = ComFunConfig.frameTime(this.shop?.getRemainingTime() ?? 0);
  }

  private drawTab(index: number, tab: UiOf<'FuBen/com_xunbao_shop.lst_shopname_item'>): void {
    tab.getChild('title').text =
      TemplateReader.getTemplateById(TemplateReader.SHOP_TYPE_EX, shops()[index].group)?.name ?? '';
  }

  /** Shows the goods of the tapped shop from the top. */
  private openTab(tab: UiComponent): void {
    this.sid = shops()[this.view.getChild('lst_shopname').itemIndexOf(tab)]?.sid ?? this.sid;
    this.refresh();
    if (this.goods.length) this.view.getChild('lst_shop').scrollToView(0);
  }

  /** Draws an item on sale with its price, and the full price that it would cost elsewhere. */
  private drawGoods(index: number, row: UiOf<'FuBen/com_xunbao_shop.lst_shop_item'>): void {
    const goods = this.goods[index];
    const { id, item, cost, price: fullPrice } = goods;
    const itemOnSale = itemRow(idIn(item));
    const name = row.getChild('text_name');
    const isBought = !!this.shop?.isBought(id);
    row.setPage('c_btn', isBought);
    name.text = itemOnSale?.name ?? '';
    name.color = ComFunConfig.getColorOfQuality(itemOnSale?.quality ?? 1);
    ComSlot.setComSlot(row.getChild('com_icon'), item);
    row.getChild('lod_cost').url = ResConfig.getUItemIconUrl(idIn(cost));
    row.getChild('text_discount').text = String(costCount(fullPrice));
    row.getChild('text_cost').text = String(costCount(cost));

    const button = row.getChild('btn_ok');
    button.offAll(this);
    button.onClick(this, this.buy, [goods]);
  }

  /** Buys an item. If it costs gold, the player is asked first. */
  private buy({ id, item, cost }: Goods): void {
    if (!this.shop?.getRemainingTime()) {
      prompt(CLOSED_TEXT);
      return;
    }
    const { sid } = this;
    const send = () => TriggerShopLogic.sendTimeShopBuy(sid, id);
    const costsGold = Number(idIn(cost)) === GameDataConfig.RESOURCE_ID_GOLD;
    if (!costsGold) {
      send();
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID: MessageBoxID.SHOP_USE_GOLD,
      price: costCount(cost),
      okHandler: Callback.of(null, send),
      content: TemplateReader.getLanguageById2(
        Text.SPEND_GOLD_ON,
        costCount(cost),
        costCount(item),
        itemRow(idIn(item))?.name,
      ),
    });
  }
}

/** Id of the item or resource in a text such as "3:10001:60" (type, id and amount). */
const idIn = (text: string): string => text.split(':')[1];

const shops = () => [...TriggerShopLogic.inst.m_MapShop.values()];
