/*
 * Lists the shop goods of one type for a single march, to be used from the bag or bought.
 * `onDisplay` stores the key of the march, fills the list and starts `watch`, which keeps the page
 * in step with the march and closes the window once it is gone. A tap on a row goes through
 * `useOrBuy`, which is handed a command that closes the window and sends the request for that
 * march.
 */
import { TemplateReader } from '../../core/TemplateReader';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { BagData } from '../../items/BagData';
import { ResConfig } from '../../core/ResConfig';
import { QF_Window } from '../../ui/framework/QF_Window';
import { MarchStatus } from '../rules';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';
import { type MarchPanelData, showItem, useOrBuy, Offer } from './marchPanel';

const BANNER_SHOP_TYPE = 108;
const BUY_PROTECTION_TEXT = 800210;

/** Window with banners that protect a march for a while. */
export class RMapMarchingProtect extends QF_Window<'Resource/Com_protect'> {
  /**
   * Without shop entries of this type the list stays empty.
   */
  private readonly banners = TemplateReader.getShopByType(BANNER_SHOP_TYPE) ?? [];
  HeroUIdsStr = '';

  constructor() {
    super('Resource/Com_protect', { maskAlpha: 0 });
    this.view.getChild('list_item').setRenderer(this, this.showOffer);
  }

  override onDisplay(record: MarchPanelData | null = null): boolean {
    super.onDisplay(record);
    this.HeroUIdsStr = record?.heroUIdsStr ?? '';
    this.redraw();
    this.watch();
    timer.loop(500, this, this.watch);
    return true;
  }

  /**
   * Whether a row offers use or purchase depends on the number owned, so the rows are drawn again.
   */
  protected override belongingsChanged(): void {
    this.redraw();
  }

  private redraw(): void {
    this.view.getChild('list_item').numItems = this.banners.length;
  }

  /** Updates whether the march is in ambush. Closes the window if the march is gone. */
  private watch(): void {
    const march = ResouMapData.getMarchingDataByUid(this.HeroUIdsStr);
    if (!march) this.closeWithPopups();
    else this.view.setPage('c_type', march.status === MarchStatus.AMBUSHES);
  }

  /** Draws a banner. If the player has none, he can buy and use it at once. */
  private showOffer(index: number, row: UiOf<'Resource/Com_protect.list_item_item'>): void {
    const { id, item: goods, cost } = this.banners[index];
    // Goods are "type:id:amount", costs "type:currency:price".
    const item = Number(goods.split(':')[1]);
    // A cost of "1:2:50" gives currency 2 and price 50; the first part is skipped.
    const [, currency, price] = cost.split(':').map(Number);
    const template = TemplateReader.getTemplateById(TemplateReader.ITEM, item);
    row.getChild('text_name').text = template?.name ?? '';
    row.getChild('text_des').text = template?.desc ?? '';
    showItem(row.getChild('com_icon'), item);
    row.getChild('com_cost').icon = ResConfig.getUItemIconUrl(currency);
    row.getChild('com_cost').title = String(price);
    const hasItem = BagData.inst.getItemNum(item) > 0;
    row.setPage('c_type', hasItem ? Offer.USE : Offer.BUY);
    // `hasItem` keeps its value from when the row was drawn. Use sends the id of the item,
    // purchase the id of the shop entry.
    const protect = () => {
      this.closeInterface();
      if (hasItem) ResouMapLogic.sendUseProtectiveCoverItem(this.HeroUIdsStr, item);
      else ResouMapLogic.sendUseGoldBuyProtectiveCover(this.HeroUIdsStr, id);
    };
    // Rows are drawn repeatedly, so the old handler is removed first; otherwise one tap would run
    // several.
    for (const button of [row.getChild('btn_OK'), row.getChild('btn_OK1')]) {
      button.offAll(this);
      button.onClick(this, () => useOrBuy({ title: BUY_PROTECTION_TEXT, item, price, popupID: 0, use: protect }));
    }
  }
}
