import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import { Proto } from '../proto/Proto';
import type { Page } from '../ui/framework/Page';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { AutoState } from './AutoState';
import { CityWarLogic } from './CityWarLogic';
import { forcePages, forceTabs } from './forcePages';
import type { MainForceParam } from './MainForceParam';
import { PlayerGroupsData } from './PlayerGroupsData';

const { API } = Proto;
const { TROOPS_AUTO_CW, TROOPS_AUTO_QH } = FunctionManageIdx;
const IN_BRACKETS_TEXT = 109009;
/**
 * Local storage keys of the hints on the main screen that point out a newly unlocked automatic dispatch. Opening this
 * window removes the hints.
 */
const HINT_KEYS: Partial<Record<FunctionManageIdx, string>> = {
  [TROOPS_AUTO_QH]: 'UNLOCK_FUNCITON_AUTO_BUBBLE_QH',
  [TROOPS_AUTO_CW]: 'UNLOCK_FUNCITON_AUTO_BUBBLE_CW',
};

/**
 * Troop window, in which the player forms troop groups (teams of heroes that are sent as one) and sees where they are. Each
 * unlocked game feature in `forceTabs` has a tab with its own page, which `forcePages` creates.
 *
 * `onDisplay` opens the requested tab, and `DisplaySuccess` starts a tutorial lesson or opens an unread journal. When the
 * player taps a tab, `onClickItem` shows its page. Each page draws itself; this window only updates the tabs.
 */
export class MainForce extends QF_Dialog<'Force/MainForceUI'> {
  /** The tabs of the unlocked features. */
  ListShowTab: typeof forceTabs = [];
  /** Feature of the selected tab. Kept while the window is closed, for a return to it. */
  currType: FunctionManageIdx | 0 = 0;
  /** The page on screen; null while the window is closed. */
  private currSelectPart: Page | null = null;
  /** The pages that have been created. */
  private readonly selectPartIns = new Map<FunctionManageIdx, Page>();
  private readonly m_TabList = this.view.getChild('lst_tab');
  private readonly m_Content = this.view.getChild('lod_content');

  constructor() {
    super('Force/MainForceUI');
    this.m_TabList.setRenderer(this, this.ItemRenderer);
    this.m_TabList.on('clickitem', this, this.onClickItem);
  }

  /** Opens the tab that `record` names. When the player returns to the window, its last tab opens again. */
  override onDisplay(record: MainForceParam | null = null): boolean {
    this.ListShowTab = forceTabs.filter(({ type }) => forcePages.has(type) && FunctionManage.inst.IsOpen(type));
    if (!this.ListShowTab.length) return false;
    super.onDisplay(record);

    GameEventManager.onMsg(API.ProtoCityWar_CityWarGetPlayerDispatchGroupReq, this, this.PlayerDispatchGroup);
    GameEventManager.onMsg(API.ProtoHero_HeroUpdateArmyNumberReq, this, this.askForWars);
    for (const code of [API.ProtoGroups_GroupsReceiveAutoGroupAwardReq, API.ProtoGroups_GroupsUpdateAutoInfoReq])
      GameEventManager.onMsg(code, this, this.UpDataDispatch);
    for (const type of [GameEventType.PLAYERGROUPS_UPDATE, GameEventType.LEGION_MISSION_PERSON_UPDATE])
      GameEventManager.on(type, this, this.UpDataDispatch);

    // `tab` counts from 1.
    const wantedType = record?.isBack() ? this.currType : forceTabs[Number(record?.tab) - 1]?.type;
    const tab = this.ListShowTab.find(({ type }) => type === wantedType) ?? this.ListShowTab[0];
    this.turnTo(tab.type);
    return true;
  }

  /** Called when the window is on screen. */
  override DisplaySuccess(): void {
    super.DisplaySuccess();
    const hasReturned = (this.panelData as MainForceParam | null)?.isBack();
    if (!hasReturned) this.openForceGuide();
    this.showJournal();
    // Removes the hints on the main screen that point out newly unlocked dispatches.
    for (const { type } of this.ListShowTab) {
      const hintKey = HINT_KEYS[type];
      if (!hintKey) continue;
      ComFunConfig.SaveLocalUserData(hintKey, false);
      GameEventManager.event(GameEventType.EVENT_UPDATE_FORCE_BUTTON);
    }
  }

  override onHide(): void {
    super.onHide();
    this.leavePage();
    this.m_TabList.numItems = 0;
  }

  protected override belongingsChanged(): void {
    this.drawTabs();
  }

  private drawTabs(): void {
    this.m_TabList.numItems = this.ListShowTab.length;
    this.m_TabList.selectedIndex = this.ListShowTab.findIndex(({ type }) => type === this.currType);
  }

  ItemRenderer(index: number, item: UiOf<'Force/MainForceUI.lst_tab_item'>): void {
    const { text, count, redDot } = this.ListShowTab[index];
    const groupsOrMissions = count();
    item.getChild('title').text = TemplateReader.getLanguageById(text);
    item.getChild('text_num').text = TemplateReader.getLanguageById(IN_BRACKETS_TEXT, [groupsOrMissions]);
    item.setPage('cState', !!groupsOrMissions);
    item.showRedPoint(redDot());
  }

  /** Called when the player taps a tab. */
  private onClickItem(): void {
    const index = this.m_TabList.selectedIndex;
    this.ShowForceType(this.ListShowTab[index].type);
    // A step of the tutorial asks the player to tap the first tab.
    if (index === 0) guideDone();
  }

  /**
   * Returns the page that belongs to the tab of a game feature. Creates the page at the first call and reuses it later.
   */
  getComByIdx(type: FunctionManageIdx): Page | undefined {
    let page = this.selectPartIns.get(type);
    if (!page) {
      page = forcePages.get(type)?.();
      if (page) this.selectPartIns.set(type, page);
    }
    return page;
  }

  /** Shows the page of a game feature and, unlike `turnTo`, an unread journal that belongs to it. */
  ShowForceType(type: FunctionManageIdx): void {
    this.turnTo(type);
    this.showJournal();
  }

  /** Selects the tab of a game feature and shows its page. A page that is already shown is only redrawn. */
  private turnTo(type: FunctionManageIdx): void {
    const page = this.getComByIdx(type);
    if (!page) return;
    this.currType = type;
    if (page !== this.currSelectPart) {
      this.leavePage();
      this.currSelectPart = page;
      this.m_Content.addChild(page);
      this.resize();
    }
    page.onDisplay();
    this.drawTabs();
  }

  private leavePage(): void {
    this.currSelectPart?.onHide();
    this.currSelectPart?.removeFromParent();
    this.currSelectPart = null;
  }

  /**
   * Opens the journal (log of events) of the automatic dispatch to which the current tab belongs, if the dispatch has ended
   * with rewards and the player has not read the journal yet.
   */
  private showJournal(): void {
    const { IsShowCAutoLog: isCityUnread, IsShowRAutoLog: isFieldUnread } = PlayerGroupsData;
    const isForCities = this.currType === TROOPS_AUTO_CW;
    const isUnread = isForCities ? isCityUnread : this.currType === TROOPS_AUTO_QH && isFieldUnread;
    if (!isUnread || SysGameConfig.GUIDE_ONGOING) return;
    const type = isForCities ? AutoState.CITY : AutoState.RMAP;
    const rewards = isForCities ? PlayerGroupsData.AutoCWRewardArr : PlayerGroupsData.AutoQHRewardArr;
    const hasEnded = !PlayerGroupsData.inst.getAutoGroupsArr(type).length;
    if (hasEnded && rewards.length) openPanel(PanelManageIdx.FORCE_AUTO_LOG, { type });
  }

  /** Starts the tutorial lesson on an automatic dispatch, if one is due. */
  private openForceGuide(): void {
    if (SysGameConfig.GUIDE_ONGOING) return;
    const hasStarted = PlayerGroupsData.checkGuide(TROOPS_AUTO_CW);
    if (!hasStarted) PlayerGroupsData.checkGuide(TROOPS_AUTO_QH);
  }

  /** The number of the player's soldiers has changed: requests which of his groups are in city wars. */
  private askForWars(): void {
    CityWarLogic.getPlayerDispatchGroup();
  }

  /** Called by the reply to `askForWars`. */
  private PlayerDispatchGroup(): void {
    if (this.currType) this.ShowForceType(this.currType);
  }

  private UpDataDispatch(): void {
    timer.callLater(this, this.drawTabs);
  }

  override resize(): void {
    super.resize();
    const page = this.currSelectPart;
    const place = this.m_Content;
    if (page && place) page.view.setSize(place.width, place.height);
  }
}
