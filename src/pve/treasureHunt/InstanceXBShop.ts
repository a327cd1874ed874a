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

type Goods = RowOf<typeof TemplateReader.SHOP_EX>;

/** Shops that are open to the player for a limited time. */
export class InstanceXBShop extends QF_Window<'FuBen/com_xunbao_shop'> {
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

  override onDisplay(record: ComPublicData | null = null): boolean {
    TriggerShopLogic.inst.updateList();
    if (!shops().length) return false;
    super.onDisplay(record);
    this.sid = record?.tab || this.sid;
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

  private refresh(): void {
    const open = shops();
    const shop = this.shop ?? open[0];
    if (!shop) {
      this.closeWithPopups();
      return;
    }
    this.sid = shop.sid;
    const tabs = this.view.getChild('lst_shopname');
    tabs.numItems = open.length;
    tabs.selectedIndex = open.indexOf(shop);
    tabs.visible = open.length > 1;
    // Sorts only when the shop changes. If bought goods moved away at once, the next tap would buy what has taken their
    // place.
    if (this.listedShop !== shop.sid) {
      const order = ({ id, sort }: Goods) => (shop.isBought(id) ? 10_000 : 0) + sort;
      this.goods = shop.goods.sort((a, b) => order(a) - order(b));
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

  private openTab(tab: UiComponent): void {
    this.sid = shops()[this.view.getChild('lst_shopname').itemIndexOf(tab)]?.sid ?? this.sid;
    this.refresh();
    if (this.goods.length) this.view.getChild('lst_shop').scrollToView(0);
  }

  private drawGoods(index: number, item: UiOf<'FuBen/com_xunbao_shop.lst_shop_item'>): void {
    const row = this.goods[index];
    const sold = itemRow(row.item.split(':')[1]);
    const name = item.getChild('text_name');
    item.setPage('c_btn', this.shop?.isBought(row.id) ? 1 : 0);
    name.text = sold?.name ?? '';
    name.color = ComFunConfig.getColorOfQuality(sold?.quality ?? 1);
    ComSlot.setComSlot(item.getChild('com_icon'), row.item);
    item.getChild('lod_cost').url = ResConfig.getUItemIconUrl(row.cost.split(':')[1]);
    item.getChild('text_discount').text = String(costCount(row.price));
    item.getChild('text_cost').text = String(costCount(row.cost));
    const button = item.getChild('btn_ok');
    button.offAll(this);
    button.onClick(this, this.buy, [row]);
  }

  private buy({ id, item, cost }: Goods): void {
    if (!this.shop?.getRemainingTime()) {
      prompt(CLOSED_TEXT);
      return;
    }
    const { sid } = this;
    const send = () => TriggerShopLogic.sendTimeShopBuy(sid, id);
    const [, resource] = cost.split(':').map(Number);
    const [, sold] = item.split(':');
    if (resource !== GameDataConfig.RESOURCE_ID_GOLD) {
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
        itemRow(sold)?.name,
      ),
    });
  }
}

const shops = () => [...TriggerShopLogic.inst.m_MapShop.values()];
