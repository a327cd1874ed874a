import { sortGoods } from './goodsOrder';
import type { ComPublicData } from '../core/ComPublicData';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { TemplateReader } from '../core/TemplateReader';
import { QF_Window } from '../ui/framework/QF_Window';
import type { GoodsCell } from './goodsCell';
import type { ShopItemData } from './ShopItemData';
import { ShopLogic } from './ShopLogic';
import { ShopUtil } from './ShopUtil';

const { SHOP_TYPE_ARMY } = GameDataConfig;

/** Window of the troop shop (`SHOP_TYPE_ARMY`). */
export class ArmyShop extends QF_Window<'Pub/Pub_shop'> {
  private m_aryItem: ShopItemData[] = [];

  constructor() {
    super('Pub/Pub_shop');
    const list = this.view.getChild('list_item');
    list.setVirtual();
    list.setRenderer(this, (index: number, cell: GoodsCell) =>
      ShopUtil.inst.setShopItem(this.m_aryItem[index], cell, SHOP_TYPE_ARMY),
    );
  }

  /** Shows the name of the shop and its goods. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const shopName = TemplateReader.getTemplateById(TemplateReader.SHOP_TYPE, SHOP_TYPE_ARMY)?.name ?? '';
    this.setTitle({ strTitle: shopName });
    // Goods are sorted only when the window opens. Later, sold-out goods keep their place, so that taps hit the right
    // row.
    sortGoods(SHOP_TYPE_ARMY);
    this.update();
    GameEventManager.on(GameEventType.SHOP_UPDATE, this, this.update);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  override onHide(): void {
    super.onHide();
    guideDone();
  }

  update(): void {
    ShopUtil.inst.setHeroNeedItem();
    this.m_aryItem = ShopLogic.getShopData(SHOP_TYPE_ARMY).aryItem;
    this.view.getChild('list_item').numItems = this.m_aryItem.length;
  }
}
