import { sortGoods } from '../shop/goodsOrder';
import { askWhenDue } from '../core/askWhenDue';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import type { TableRows } from '../core/TableRows';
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

/** Pages of the controller `c_tab`. */
enum ShopTab {
  TREASURES,
  /** The shop whose goods depend on the legion's level. */
  LEGION,
}

const NEW_TREASURES_TEXT = 105682;

/** The legion's shops, which only members can use. */
export class LegionBaoKu extends QF_Window<'Legion/com_shoptab4'> {
  private goods: ShopItemData[] = [];
  /** Time when the shop offers other goods; 0 when its goods never change. */
  private nextGoodsAt = 0;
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
      this.openTab(ShopTab.TREASURES);
    });
    view.getChild('btn_b').onClick(this, () => this.openTab(ShopTab.LEGION));
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.newTreasures.reset();
    this.openTab(ShopTab.TREASURES);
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
    // In the tutorial, closing this window ends a step.
    guideDone();
  }

  private openTab(tab: ShopTab): void {
    this.view.setPage('c_tab', tab);
    this.view.getChild('btn_a').selected = tab === ShopTab.TREASURES;
    this.view.getChild('btn_b').selected = tab === ShopTab.LEGION;
    this.update();
  }

  /**
   * Shows the goods of the open tab: treasures, which are replaced from time to time, or the legion's own goods, of
   * which a higher level of the legion unlocks more.
   */
  update(): void {
    const { view } = this;
    const isTreasure = this.shopType === D.SHOP_TYPE_TREASURE;
    // Goods that the player can still buy come first, unless the order below decides otherwise.
    sortGoods(this.shopType);
    // Finds the items that the player's heroes need. Their cells are marked.
    ShopUtil.inst.setHeroNeedItem();
    this.goods = (isTreasure ? currentTreasures() : unlockedGoods()).sort((a, b) =>
      ShopUtil.inst.onSortShopFaction(a, b),
    );
    // The legion's own shop has a tab only if it has goods.
    view.getChild('btn_b').visible = ShopLogic.getShopData(D.SHOP_TYPE_FACTION).aryItem.length > 0;
    this.nextGoodsAt = isTreasure ? ShopLogic.getShopData(this.shopType).cycle : 0;
    // If the shown treasures have been replaced, tells the player so.
    this.newTreasures.notifyOfChange(this.nextGoodsAt);
    view.getChild(isTreasure ? 'lst_buy' : 'list_item').numItems = this.goods.length;
    this.updateTime();
  }

  /** Every second, shows the time until the goods change. When it has passed, requests the new goods. */
  private updateTime(): void {
    const type = TemplateReader.getTemplateById(TemplateReader.SHOP_TYPE, this.shopType);
    const now = CharData.time;
    if (type) renewFreeRefresh(type, now);
    const secondsLeft = Math.max(0, Math.ceil(this.nextGoodsAt - now));
    this.view.getChild('text_des').text =
      this.nextGoodsAt && type ? ComFunConfig.formate(type.des, ComFunConfig.getTimesText(secondsLeft)) : '';
    const areGoodsOver = !!this.nextGoodsAt && !secondsLeft;
    if (areGoodsOver)
      askWhenDue(Proto.API.ProtoShop_ShopGetShopInfoReq, () => ShopLogic.sendGetShopInfoByType(this.shopType));
  }

  private get shopType(): number {
    return this.view.getController('c_tab').selectedIndex === ShopTab.TREASURES
      ? D.SHOP_TYPE_TREASURE
      : D.SHOP_TYPE_FACTION;
  }
}

function currentTreasures(): ShopItemData[] {
  const { aryItem, tab: currentSelection } = ShopLogic.getShopData(D.SHOP_TYPE_TREASURE);
  return aryItem.filter(({ temShop }) => temShop.tab === currentSelection);
}

/** The legion's own goods that its level has unlocked. */
function unlockedGoods(): ShopItemData[] {
  const { aryItem } = ShopLogic.getShopData(D.SHOP_TYPE_FACTION);
  return aryItem.filter(({ temShop }) => temShop.factionShowLv <= LegionData.inst.legionLevel);
}

/** At fixed hours, every shop gets a free refresh again. */
function renewFreeRefresh({ refresh }: TableRows['SHOP_TYPE'], now: number): void {
  if (refresh > 0 && now >= ShopLogic.inst.m_nextResetTime) ShopLogic.onResetRefresh();
}
