/*
 * Drives a tabbed window whose pages are created when first opened and then kept for reuse. Tab
 * buttons, the record passed on opening and the `RECHARGE_VIP` event all lead to `openPage`, which
 * hides every created page before it displays the wanted one. The window itself looks after the
 * tabs, the place of the pages and the red dot of the VIP tab.
 */
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { RechargeTab } from '../../core/RechargeTab';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import type { Page } from '../../ui/framework/Page';
import { Card } from './Card';
import { RechargeUI, GoldPage } from './RechargeUI';
import { type RechargeUIData, RechargePage } from './RechargeUIData';
import { Vip } from '../vip/Vip';
import { VipData } from '../vip/VipData';

const POINTS_FOR_MONEY_TEXT = 1003009;
const BACKGROUND = 'rec_recharge_bg';
/**
 * A button's position here is the page number that a tap on it opens, so the order must match
 * `RechargePage`.
 */
const TAB_BUTTONS = ['btn_Gold', 'btn_Card', 'btn_VIP', 'btn_Color'] as const;

/** Functions that create the pages, by page number. */
const pageFactories = new Map<number, () => Page>([
  [RechargePage.GOLD, () => new RechargeUI(GoldPage.FOR_MONEY)],
  [RechargePage.CARDS, () => new Card()],
  [RechargePage.VIP, () => new Vip()],
  [RechargePage.COLOUR_GOLD, () => new RechargeUI(GoldPage.FOR_COLOUR_GOLD)],
]);

/** Window to buy gold and cards (paid subscriptions), and to see the benefits of VIP levels. */
export class Recharge extends QF_Dialog<'Recharge/Recharge'> {
  /**
   * Pages created so far, by page number. Entries are not removed, so each factory runs at most
   * once per window.
   */
  private readonly pages = new Map<number, Page>();
  /**
   * What the window was last opened with. Taps on tabs hand it on to the page, whereas `gotoPage`
   * passes null.
   */
  private record: RechargeUIData | null = null;

  constructor() {
    super('Recharge/Recharge');
    const { view } = this;
    if (this.m_bg) this.m_bg.url = ResConfig.getActivityOpenBg(BACKGROUND);
    view.getChild('text_tips1').text = TemplateReader.getLanguageById2(POINTS_FOR_MONEY_TEXT, 1, 10);
    TAB_BUTTONS.forEach((name, page) => view.getChild(name).onClick(this, () => this.openPage(page, this.record)));
  }

  /** Opens the page that `record` asks for, otherwise the page that sells gold. */
  override onDisplay(record: RechargeUIData | null = null): boolean {
    super.onDisplay(record);
    this.record = record;
    const usesColourGold = CharData.isColorGoldSwitch();
    // The tabs are numbered from 1, the pages from 0.
    const wantedPage = (record?.tab || RechargeTab.GOLD) - 1;
    // Tab 2, for example, gives page 1. A request for the colour gold page falls back to gold
    // while the player's switch for it is off.
    const isMissing = wantedPage === RechargePage.COLOUR_GOLD && !usesColourGold;
    const { view } = this;
    view.getChild('btn_Card').visible = FunctionManage.inst.IsOpen(FunctionManageIdx.RECHARGE_CARD);
    view.setPage('c_czbuy', usesColourGold);
    this.openPage(isMissing ? RechargePage.GOLD : wantedPage, record);
    this.setVipRedPoint();
    GameEventManager.on(GameEventType.VIP_GET_BAG, this, this.setVipRedPoint);
    GameEventManager.onMsg(Proto.API.ProtoPlayer_PlayerVipGiftInfoReq, this, this.setVipRedPoint);
    // The event's argument arrives in `gotoPage` as the page number, counted from 0 and not from 1
    // like `record.tab`.
    GameEventManager.on(GameEventType.RECHARGE_VIP, this, this.gotoPage);
    return true;
  }

  protected override belongingsChanged(): void {
    this.setVipRedPoint();
  }

  /**
   * Also reaches pages that `openPage` has already hidden, so a page's `onHide` must bear repeated
   * calls.
   */
  override onHide(): void {
    super.onHide();
    for (const page of this.pages.values()) page.onHide();
  }

  override resize(): void {
    super.resize();
    // Class fields get their values only after `super()` returns, so `pages` would still be
    // undefined if the base constructor caused a resize.
    this.pages?.forEach((page) => this.placePage(page));
  }

  gotoPage(page: number): void {
    this.openPage(page, null);
  }

  /** Shows a page and hides the others. */
  private openPage(wantedPage: number, record: RechargeUIData | null): void {
    // A number without a factory opens the gold page, which also lets `createPage` rely on finding
    // one.
    const pageNumber = pageFactories.has(wantedPage) ? wantedPage : RechargePage.GOLD;
    this.view.setPage('rechargeType', pageNumber);
    const shownPage = this.pages.get(pageNumber) ?? this.createPage(pageNumber);
    // The wanted page is hidden too, even one just created that was never displayed. `onDisplay`
    // must therefore come after the loop, and opening the current tab again restarts its page.
    for (const page of this.pages.values()) {
      page.onHide();
      page.visible = page === shownPage;
    }
    shownPage.onDisplay(record);
  }

  private createPage(pageNumber: RechargePage): Page {
    const page = pageFactories.get(pageNumber)!();
    this.pages.set(pageNumber, page);
    this.view.addChild(page);
    this.placePage(page);
    return page;
  }

  /**
   * `img_pos` marks the area for pages in the layout. The position goes to the page, but the size
   * to its view.
   */
  private placePage(page: Page): void {
    const { x, y, width, height } = this.view.getChild('img_pos');
    page.setXY(x, y);
    page.view.setSize(width, height);
  }

  private setVipRedPoint(): void {
    this.view.getChild('btn_VIP').showRedPoint(VipData.inst.isShowRedDot());
  }
}
