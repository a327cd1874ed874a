/*
 * Runs a window that shows one of up to four pages at a time. Tab taps, the opening record and the
 * VIP event all lead to `open`, which creates a page at its first use, keeps it in `pages` and
 * displays it. Tab taps pass on the record of the latest opening, while the event passes null.
 */
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import type { Page } from '../ui/framework/Page';
import { Card } from './Card';
import { RechargeUI } from './RechargeUI';
import type { RechargeUIData } from './RechargeUIData';
import { Vip } from './Vip';
import { VipData } from './VipData';

const POINTS_FOR_MONEY_TEXT = 1003009;
const BACKGROUND = 'rec_recharge_bg';
const COLOR_GOLD_PAGE = 3;
/**
 * The position of a name is the page number that its tab opens, so the order must match the keys
 * of `rechargePages`.
 */
const TABS = ['btn_Gold', 'btn_Card', 'btn_VIP', 'btn_Color'] as const;

/** Functions that create the pages, by page number. */
const rechargePages = new Map<number, () => Page>([
  [0, () => new RechargeUI(false)],
  [1, () => new Card()],
  [2, () => new Vip()],
  [COLOR_GOLD_PAGE, () => new RechargeUI(true)],
]);

/** Window to buy gold and cards (paid subscriptions), and to see the benefits of VIP levels. */
export class Recharge extends QF_Dialog<'Recharge/Recharge'> {
  private readonly pages = new Map<number, Page>();
  private record: RechargeUIData | null = null;

  constructor() {
    super('Recharge/Recharge');
    const { view } = this;
    if (this.m_bg) this.m_bg.url = ResConfig.getActivityOpenBg(BACKGROUND);
    view.getChild('text_tips1').text = TemplateReader.getLanguageById2(POINTS_FOR_MONEY_TEXT, 1, 10);
    TABS.forEach((name, page) => view.getChild(name).onClick(this, () => this.open(page, this.record)));
  }

  override onDisplay(record: RechargeUIData | null = null): boolean {
    super.onDisplay(record);
    this.record = record;
    const hasColorGold = CharData.isColorGoldSwitch();
    // Tabs in the record count from 1, pages from 0: tab 3 gives page 2, and a missing record or
    // tab 0 gives page 0. Tab 4 gives page 3, which is replaced by 0 below while colour gold is
    // off.
    const page = (record?.tab || 1) - 1;
    const { view } = this;
    view.getChild('btn_Card').visible = FunctionManage.inst.IsOpen(FunctionManageIdx.RECHARGE_CARD);
    view.setPage('c_czbuy', hasColorGold);
    this.open(page === COLOR_GOLD_PAGE && !hasColorGold ? 0 : page, record);
    this.setVipRedPoint();
    GameEventManager.on(GameEventType.VIP_GET_BAG, this, this.setVipRedPoint);
    GameEventManager.onMsg(Proto.API.ProtoPlayer_PlayerVipGiftInfoReq, this, this.setVipRedPoint);
    GameEventManager.on(GameEventType.RECHARGE_VIP, this, this.gotoPage);
    return true;
  }

  protected override belongingsChanged(): void {
    this.setVipRedPoint();
  }

  override onHide(): void {
    super.onHide();
    for (const page of this.pages.values()) page.onHide();
  }

  override resize(): void {
    super.resize();
    // Field initializers run after the base constructor, so `pages` is still undefined if a resize
    // comes from there.
    this.pages?.forEach((page) => this.place(page));
  }

  gotoPage(page: number): void {
    this.open(page, null);
  }

  private open(asked: number, record: RechargeUIData | null): void {
    // An unknown number falls back to page 0, so the lookup of the creating function below finds
    // an entry.
    const index = rechargePages.has(asked) ? asked : 0;
    this.view.setPage('rechargeType', index);
    let shown = this.pages.get(index);
    if (!shown) {
      this.pages.set(index, (shown = rechargePages.get(index)!()));
      this.view.addChild(shown);
      this.place(shown);
    }
    // The page about to be shown is hidden too, so selecting the current tab again takes it
    // through `onHide` and then a fresh `onDisplay`.
    for (const page of this.pages.values()) {
      page.onHide();
      page.visible = page === shown;
    }
    shown.onDisplay(record);
  }

  /**
   * Takes position and size from the placeholder `img_pos`: the page itself is moved, but its
   * inner view is resized.
   */
  private place(page: Page): void {
    const { x, y, width, height } = this.view.getChild('img_pos');
    page.setXY(x, y);
    page.view.setSize(width, height);
  }

  private setVipRedPoint(): void {
    this.view.getChild('btn_VIP').showRedPoint(VipData.inst.isShowRedDot());
  }
}
