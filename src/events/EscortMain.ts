/*
 * Shows one window with three tabs, each backed by its own page, and marks tabs where the player
 * has something to do. Opening it picks a tab, shows that tab's page and requests fresh data.
 * Replies stored in `EscortData` and a timer then redraw the tabs, whose red dots are computed
 * from that data on each drawing.
 */
import type { ComPublicData } from '../core/ComPublicData';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { prompt } from '../core/prompt';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import type { Page } from '../ui/framework/Page';
import { QF_Window } from '../ui/framework/QF_Window';
import { Escort_KFrequency } from './Escort_KFrequency';
import { Escort_KLog } from './Escort_KLog';
import { Escort_MyInfo } from './Escort_MyInfo';
import { EscortData } from './EscortData';
import { EscortLogic } from './EscortLogic';

const { API } = Proto;
/**
 * The order matters: `drawTab` and `showTab` look up entries by list index, and callers pass that
 * index plus 1 as `tab`. Pages are built through `make`, so none exists until its tab is first
 * shown.
 */
const TABS = [
  { text: 1128013, make: () => new Escort_MyInfo(), hasNews: () => EscortData.inst.isShowEscortRedDot() },
  { text: 1128014, make: () => new Escort_KFrequency(), hasNews: () => EscortData.inst.isShowPlunderRedDot() },
  { text: 1128015, make: () => new Escort_KLog(), hasNews: () => false },
] as const;

/** Window with the player's carts, the carts that he can raid, and the log of all raids. */
export class EscortMain extends QF_Window<'AcEvent/Com_expressmain'> {
  /**
   * Pages already made, by tab index from 0.
   */
  private readonly pages = new Map<number, Page>();
  private readonly tabs = this.view.getChild('list_tap');

  constructor() {
    super('AcEvent/Com_expressmain');
    this.tabs.setRenderer(this, this.drawTab);
    this.tabs.on('clickitem', this, this.showTab);
  }

  /** Opens the tab that `record` names (from 1), or the one that was open last. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    // Leaves before any handler is registered or request is sent.
    if (!CharData.RMapStatus) {
      prompt(Text.MAP_CLOSED);
      return false;
    }
    super.onDisplay(record);
    this.tabs.numItems = TABS.length;
    const hasOpenTab = this.tabs.selectedIndex >= 0;
    // For example, `tab` 2 selects index 1, the raids. Without a positive `tab`, the earlier
    // selection stays, or index 0 if there is none.
    if (record && record.tab > 0) this.tabs.selectedIndex = record.tab - 1;
    else if (!hasOpenTab) this.tabs.selectedIndex = 0;
    this.showTab();
    for (const code of [
      API.ProtoEscort_EscortGetBaseEscortInfoReq,
      API.ProtoEscort_EscortReceiveEscortAwardReq,
      API.ProtoEscort_EscortGetAllEscortMarchRouteInfoReq,
      API.ProtoEscort_EscortReceiveEscortLvAwardReq,
    ])
      GameEventManager.onMsg(code, this, this.updateRedDots);
    // A cart becomes ready to unload just by time passing, without a reply, so the dots are also
    // checked every second.
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.updateRedDots);
    EscortLogic.sendGetEventLog();
    EscortLogic.sendGetAllEscortMarchRouteInfo();
    return true;
  }

  private updateRedDots(): void {
    this.tabs.numItems = TABS.length;
  }

  private drawTab(index: number, item: UiOf<'AcEvent/Com_expressmain.list_tap_item'>): void {
    const { text, hasNews } = TABS[index];
    item.getChild('title').text = TemplateReader.getLanguageById(text);
    item.showRedPoint(hasNews());
  }

  /** Shows the page of the selected tab. */
  private showTab(): void {
    const index = this.tabs.selectedIndex;
    if (index < 0) return;
    const page = this.pages.get(index) ?? TABS[index].make();
    this.pages.set(index, page);
    // Hides the other pages first, so that only the selected one stays displayed.
    for (const other of this.pages.values()) if (other !== page) other.onHide();
    page.onDisplay();
    this.view.getChild('lod_express').component = page;
    // The window opens with the same data when the player returns from a battle: it must show this tab again.
    if (this.panelData) (this.panelData as ComPublicData).tab = index + 1;
    this.resize();
  }

  override onHide(): void {
    super.onHide();
    EscortLogic.sendPlayerExistTemple();
    // The other pages were already hidden by `showTab`.
    this.pages.get(this.tabs.selectedIndex)?.onHide();
  }
}
