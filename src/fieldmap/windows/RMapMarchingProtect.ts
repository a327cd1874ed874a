import { TemplateReader } from '../../core/TemplateReader';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { BagData } from '../../items/BagData';
import { ResConfig } from '../../core/ResConfig';
import { QF_Window } from '../../ui/framework/QF_Window';
import { MarchStatus } from '../MarchingClass';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';
import { type MarchPanelData, showItem, useOrBuy } from './marchPanel';

const BANNER_SHOP_TYPE = 108;
const BUY_PROTECTION_TEXT = 800210;

/** Window with banners that protect a march for a while. */
export class RMapMarchingProtect extends QF_Window<'Resource/Com_protect'> {
  private readonly offers = TemplateReader.getShopByType(BANNER_SHOP_TYPE) ?? [];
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

  protected override belongingsChanged(): void {
    this.redraw();
  }

  private redraw(): void {
    this.view.getChild('list_item').numItems = this.offers.length;
  }

  private watch(): void {
    const march = ResouMapData.getMarchingDataByUid(this.HeroUIdsStr);
    if (!march) this.closeWithPopups();
    else this.view.setPage('c_type', march.status === MarchStatus.AMBUSHES);
  }

  private showOffer(index: number, row: UiOf<'Resource/Com_protect.list_item_item'>): void {
    const { id, item: goods, cost } = this.offers[index];
    const item = Number(goods.split(':')[1]);
    const [, currency, price] = cost.split(':').map(Number);
    const template = TemplateReader.getTemplateById(TemplateReader.ITEM, item);
    row.getChild('text_name').text = template?.name ?? '';
    row.getChild('text_des').text = template?.desc ?? '';
    showItem(row.getChild('com_icon'), item);
    row.getChild('com_cost').icon = ResConfig.getUItemIconUrl(currency);
    row.getChild('com_cost').title = String(price);
    const owned = BagData.inst.getItemNum(item);
    row.setPage('c_type', owned ? 0 : 1);
    const use = () => {
      this.closeInterface();
      if (owned) ResouMapLogic.sendUseProtectiveCoverItem(this.HeroUIdsStr, item);
      else ResouMapLogic.sendUseGoldBuyProtectiveCover(this.HeroUIdsStr, id);
    };
    for (const name of ['btn_OK', 'btn_OK1'] as const) {
      row.getChild(name).offAll(this);
      row.getChild(name).onClick(this, () => useOrBuy({ title: BUY_PROTECTION_TEXT, item, price, popupID: 0, use }));
    }
  }
}
