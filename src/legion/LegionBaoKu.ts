import { askWhenDue } from '../core/askWhenDue';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import type { GoodsCell } from '../shop/goodsCell';
import { NewGoods } from '../shop/NewGoods';
import type { ShopItemData } from '../shop/ShopItemData';
import { ShopLogic } from '../shop/ShopLogic';
import { ShopUtil } from '../shop/ShopUtil';
import { QF_Window } from '../ui/framework/QF_Window';
import { LegionData } from './LegionData';

const TREASURES_TAB = 0;
const LEGION_TAB = 1;
const NEW_TREASURES_TEXT = 105682;

/** The legion's shops, which only members can use. */
export class LegionBaoKu extends QF_Window<'Legion/com_shoptab4'> {
  private goods: ShopItemData[] = [];
  /** Time when the shop offers other goods; 0 when its goods never change. */
  private nextChange = 0;
  private readonly newTreasures = new NewGoods(NEW_TREASURES_TEXT);

  constructor() {
    super('Legion/com_shoptab4');
    const { view } = this;
    const draw = (index: number, cell: GoodsCell) => ShopUtil.inst.setShopItem(this.goods[index], cell, this.shopType);
    view.getChild('lst_buy').setRenderer(this, draw);
    view.getChild('list_item').setVirtual();
    view.getChild('list_item').setRenderer(this, draw);
    view.getChild('btn_a').onClick(this, () => {
      guideDone();
      this.openTab(TREASURES_TAB);
    });
    view.getChild('btn_b').onClick(this, () => this.openTab(LEGION_TAB));
  }

  private get shopType(): number {
    return this.view.getController('c_tab').selectedIndex === TREASURES_TAB
      ? D.SHOP_TYPE_TREASURE
      : D.SHOP_TYPE_FACTION;
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.newTreasures.reset();
    this.openTab(TREASURES_TAB);
    GameEventManager.on(GameEventType.SHOP_UPDATE, this, this.update);
    GameEventManager.on(GameEventType.LEGION_GET_INFO, this, this.update);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.updateTime);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  override onHide(): void {
    super.onHide();
    guideDone();
  }

  private openTab(tab: number): void {
    this.view.setPage('c_tab', tab);
    this.view.getChild('btn_a').selected = tab === TREASURES_TAB;
    this.view.getChild('btn_b').selected = tab === LEGION_TAB;
    this.update();
  }

  update(): void {
    const { view } = this;
    const isTreasure = this.shopType === D.SHOP_TYPE_TREASURE;
    const { aryItem, tab, cycle } = ShopLogic.getShopData(this.shopType, true);
    ShopUtil.inst.setHeroNeedItem();
    this.goods = aryItem
      .filter(({ temShop }) =>
        isTreasure ? temShop.tab === tab : temShop.factionShowLv <= LegionData.inst.legionLevel,
      )
      .sort((a, b) => ShopUtil.inst.onSortShopFaction(a, b));
    view.getChild('btn_b').visible = ShopLogic.getShopData(D.SHOP_TYPE_FACTION).aryItem.length > 0;
    this.nextChange = isTreasure ? cycle : 0;
    this.newTreasures.update(this.nextChange);
    view.getChild(isTreasure ? 'lst_buy' : 'list_item').numItems = this.goods.length;
    this.updateTime();
  }

  private updateTime(): void {
    const type = TemplateReader.getTemplateById(TemplateReader.SHOP_TYPE, this.shopType);
    const now = CharData.time;
    if (type && type.refresh > 0 && now >= ShopLogic.inst.m_nextResetTime) ShopLogic.onResetRefresh();
    const secondsLeft = Math.max(0, Math.ceil(this.nextChange - now));
    this.view.getChild('text_des').text =
      this.nextChange && type ? ComFunConfig.formate(type.des, ComFunConfig.getTimesText(secondsLeft)) : '';
    if (this.nextChange && !secondsLeft)
      askWhenDue(Proto.API.ProtoShop_ShopGetShopInfoReq, () => ShopLogic.sendGetShopInfoByType(this.shopType));
  }
}
