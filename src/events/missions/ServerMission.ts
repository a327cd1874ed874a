import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { DynastyLogic } from '../../court/DynastyLogic';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import type { Page } from '../../ui/framework/Page';
import { QF_Window } from '../../ui/framework/QF_Window';
import { NpcCounterattackLogic } from '../NpcCounterattackLogic';
import { ServerMissionLogic } from '../ServerMissionLogic';
import { MISSION_PAGES } from './missionPages';
import { currentMode, firstPage, hasTabNews, Mode, pageIn, tabCount, tabState, tabTitle } from './missionTabs';

// All players of a new server work on missions together, chapter by chapter. This window has a tab for each chapter.
// The chapters end when computer players have taken back all cities, the first reset of the world. From then on, the
// window shows the events that follow.
//
// `updateType` opens the page of a tab. `followMode` notices when the chapters have ended or a season (contest of four
// servers) begins, and opens the pages that belong to this time.

/** Window of the server missions. */
export class ServerMission extends QF_Window<'Rise/Rise_Item'> {
  /** The pages that were opened in this mode, by their number from 1. */
  readonly m_mapActivityExamples = new Map<number, Page>();
  /** The open page. */
  m_comActivity: Page | null = null;
  /** Number of resets of the world (the legions lose their cities) that `followMode` has already noticed. */
  m_nCityResetTimes = 0;
  /** Phase of the server to which the pages belong, for example the chapters or a season. Only `updateType` sets it. */
  private mode: Mode | null = null;
  private readonly tabs = this.view.getChild('lst_tab');
  private readonly place = this.view.getChild('com_rise').getChild('com_rise');

  constructor() {
    super('Rise/Rise_Item');
    this.tabs.setRenderer(this, this.drawTab);
    this.tabs.on('clickitem', this, this.choose);
    this.view.getChild('btn_add_l').onClick(this, () => this.openNeighbourTab(-1));
    this.view.getChild('btn_add_r').onClick(this, () => this.openNeighbourTab(1));
  }

  /** Opens the requested tab (from 0), or the page that needs the player's attention. Not during the tutorial. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    if (SysGameConfig.GUIDE_ONGOING) return false;
    // While this window is open, the player sees a running war for the throne. It need not open by itself to announce it.
    const throneWarStart = DynastyLogic.inst.getStarTime();
    const isThroneWar = throneWarStart <= CharData.time && CharData.time <= DynastyLogic.inst.getEndTime();
    if (isThroneWar) ServerMissionLogic.inst.m_nActivePopDynastyTime = throneWarStart;
    // After another reset of the world, `followMode` shows the new pages.
    this.m_nCityResetTimes = NpcCounterattackLogic.inst.m_sInfo.resetTimes;
    this.view.getTransition('ani_open').play();
    const isTabRequested = !!record && record.tab >= 0;
    // Tabs are counted from 0, pages from 1.
    this.updateType(isTabRequested ? record.tab + 1 : firstPage(currentMode()));
    GameEventManager.on(GameEventType.SERVER_MISSION_UPDATE_CHAPTER, this, this.updateType);
    GameEventManager.on(GameEventType.NPC_COUNTERATTACK_UPDATE, this, this.followMode);
    GameEventManager.on(GameEventType.ACTIVITY_UPDATE, this, this.followMode);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.drawTabs);
    return true;
  }

  /** Opens a page, numbered from 1. Pages are created once and kept until the mode changes. */
  updateType(wanted: number): void {
    const mode = currentMode();
    this.leavePage();
    if (mode !== this.mode) {
      for (const old of this.m_mapActivityExamples.values()) old.dispose();
      this.m_mapActivityExamples.clear();
      this.mode = mode;
    }
    this.tabs.numItems = tabCount(mode);
    const number = pageIn(mode, wanted);
    const page = this.m_mapActivityExamples.get(number) ?? this.createPage(number);
    if (!page) return;
    this.tabs.selectedIndex = number - 1;
    this.tabs.scrollToView(number - 1);
    this.m_comActivity = page;
    page.onDisplay(null);
    this.place.addChild(page);
    this.drawTabs();
  }

  private createPage(number: number): Page | undefined {
    const PageClass = MISSION_PAGES[this.mode!][number - 1];
    if (!PageClass) return undefined;
    // Each chapter has the page with its number. In the other modes, pages do not belong to a chapter.
    const page = new PageClass(this.mode === Mode.CHAPTERS ? number : undefined);
    this.m_mapActivityExamples.set(number, page);
    return page;
  }

  private leavePage(): void {
    this.m_comActivity?.onHide();
    this.m_comActivity?.removeFromParent();
    this.m_comActivity = null;
  }

  /**
   * Opens the shown page anew after a reset of the world (legions lose their cities). When the mode has changed, for
   * example because a season begins, `updateType` also replaces the pages.
   */
  private followMode(): void {
    const { resetTimes } = NpcCounterattackLogic.inst.m_sInfo;
    const isUnchanged = currentMode() === this.mode && resetTimes === this.m_nCityResetTimes;
    if (isUnchanged) return;
    this.m_nCityResetTimes = resetTimes;
    this.updateType(this.tabs.selectedIndex + 1);
  }

  /** Called when the player taps a tab. A tap on the open tab changes nothing. */
  private choose(): void {
    const number = this.tabs.selectedIndex + 1;
    if (this.m_comActivity !== this.m_mapActivityExamples.get(number)) this.updateType(number);
  }

  private openNeighbourTab(step: number): void {
    const next = this.tabs.selectedIndex + step;
    if (next >= 0 && next < this.tabs.numItems) this.updateType(next + 1);
  }

  /** Updates the tabs, which show countdowns, and the arrows to the neighbouring tabs. */
  private drawTabs(): void {
    const { tabs, view } = this;
    tabs.numItems = tabCount(this.mode!);
    view.getChild('btn_add_l').visible = tabs.selectedIndex > 0;
    view.getChild('btn_add_r').visible = tabs.selectedIndex < tabs.numItems - 1;
  }

  /** Shows a tab with its title, the time until it opens, and a red dot for rewards and news. */
  private drawTab(index: number, item: UiOf<'Rise/Rise_Item.lst_tab_item'>): void {
    const mode = this.mode!;
    const page = index + 1;
    const { state, opensAt } = tabState(mode, page);
    item.name = `tab_${page}`;
    item.setPage('c_state', state);
    // The tab has two titles: one is visible while the tab is selected, the other while it is not.
    for (const name of ['title', 'title2'] as const) item.getChild(name).text = tabTitle(mode, page);
    item.getChild('text_time').text = ComFunConfig.frameTime(Math.max(0, Math.floor(opensAt - CharData.time)));
    item.showRedPoint(hasTabNews(mode, page));
  }

  override onHide(): void {
    super.onHide();
    this.leavePage();
  }
}
