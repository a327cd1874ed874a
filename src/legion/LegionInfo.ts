import type { ComPublicData } from '../core/ComPublicData';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import type { Page } from '../ui/framework/Page';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { LegionData } from './LegionData';
import { LegionInfoParam } from './LegionInfoParam';
import { LegionLogic } from './LegionLogic';
import { legionPages, LegionTab } from './legionPages';
import { askToLeave } from './askToLeave';
import { hasTabNews } from './tabNews';
import { isOfficer, openRequestedWindow, showHint, HELP_OF_OFFICERS_TEXT } from './legionHints';

const DONATIONS_TEXT = 601198;
const HELP_TEXT = 9900001;
const HELP_OF_MAP_TEXT = 9900132;
const NORMAL_COLOUR = '#FFF7E7';
const NONE_LEFT_COLOUR = '#ff3615';

const REDRAW_EVENTS = [
  // Redraw every second, since a harvest, a wage or returning heroes may be due.
  E.EVENT_PUBLIC_TIMER_1S,
  E.TASK_UPDATE,
  E.LEGION_INTERIOR_UPDATE,
  E.LEGION_INTERIOR_HELP_UPDATE,
  E.LEGION_INTERIOR_NOTICE_UPDATE,
  E.LEGION_INTERIOR_FLAG_UPDATE,
  E.LEGION_INTERIOR_RENAME_UPDATE,
  E.LEGION_INTERIOR_GIFT,
  E.LEGION_MEMBER,
  E.LEGION_APPLY_LIST_UPDATE,
  E.LEGION_BOSS_STATUS_UP,
  E.LEGION_TASK_UPDATE,
  E.LEGION_HARVEST_UPDATE,
  E.LEGION_JOB_SALARY_UPDATE,
  E.LEGION_MISSION_DAILY_UPDATE,
  E.LEGION_MISSION_PERSON_UPDATE,
  E.LEGION_SKILL_UPDATE,
  E.CITY_SPECIALTY_UPDATE,
  E.LEGION_PRESTIGE_TASK,
];

const PAGE_PLACES = ['com_interior', 'com_map', 'com_member', 'com_task', 'com_skill', 'com_barracks'] as const;
const TAB_ICONS = ['castle', 'treasure-map', 'minions', 'tied-scroll', 'upgrade', 'barracks-tent'] as const;

/**
 * Main window of the player's legion, with one page for each topic. `switchTable` shows a page, and `update` redraws
 * the tabs with their red dots after each event that can change them. When the window has opened, `DisplaySuccess` may
 * show a welcome, a reminder or a hint over it.
 */
export class LegionInfo extends QF_Dialog<'Legion/LegionInfo'> {
  static readonly LEGION_FUN_TYPE_BEGION = LegionTab.AFFAIRS;
  static readonly LEGION_FUN_TYPE_INFO = LegionTab.AFFAIRS;
  static readonly LEGION_FUN_TYPE_MAP = LegionTab.MAP;
  static readonly LEGION_FUN_TYPE_MEMBER = LegionTab.MEMBERS;
  static readonly LEGION_FUN_TYPE_TASK = LegionTab.TASKS;
  static readonly LEGION_FUN_TYPE_SKILL = LegionTab.SKILLS;
  static readonly LEGION_FUN_TYPE_BARRACKS = LegionTab.BARRACKS;
  static readonly FUN_LANGUAGE_ID: readonly TextId[] = [601001, 601002, 601003, 105207, 105052, 601005];

  /** Tab of the open page; -1 while no page is open. */
  private m_nCurTable: LegionTab | -1 = -1;
  /** What was requested when the window opened. `DisplaySuccess` then opens the window in `tabParam`. */
  private m_param: Partial<LegionInfoParam> | null = null;
  private readonly pages = new Map<LegionTab, Page>();
  private readonly tabs = [...legionPages.keys()].sort((a, b) => a - b);

  constructor() {
    super('Legion/LegionInfo');
    const { view } = this;
    const list = view.getChild('lst_fun');
    list.setRenderer(this, this.drawTab);
    list.on('clickitem', this, () => {
      this.showMore(false);
      this.switchTable(this.tabs[list.selectedIndex]);
    });
    const more = view.getChild('com_morefun');
    view.getChild('btn_more').onClick(this, () => this.showMore(view.getChild('btn_more').selected));
    more.onClick(this, () => this.showMore(false));
    more.getChild('btn_list').onClick(this, () => openPanel(P.LEGION_LIST_WND, { isOnlySee: true }));
    more.getChild('btn_exit').onClick(this, askToLeave);
    more.getChild('btn_name').onClick(this, () => openPanel(P.LEGION_INTERIOR_RENAME));
    more.getChild('btn_flag').onClick(this, () => openPanel(P.LEGION_INTERIOR_FLAG));
    more.getChild('btn_journal').onClick(this, () => openPanel(P.LEGION_JOURNAL));
  }

  /** Opens the page that `record` requests, otherwise the page that was shown last. */
  override onDisplay(record: Partial<LegionInfoParam> | null = null): boolean {
    super.onDisplay(record as ComPublicData | null);
    if (!LegionData.isHaveLegion()) {
      prompt(Text.MEMBERS_ONLY);
      return false;
    }
    this.m_param = record;

    // After a return from another window, the old request no longer counts.
    const isReturn = (record as ComPublicData | null)?.isBack();
    const requestedTab = isReturn ? 0 : Number(record?.tab);
    const wantedTab = requestedTab || this.view.getController('c_fun').selectedIndex;
    const tabToOpen = this.tabs.includes(wantedTab) ? wantedTab : LegionTab.AFFAIRS;
    // `switchTable` does nothing for the current page: leave it first, so that it is always opened anew.
    this.leavePage();
    this.switchTable(tabToOpen, record);
    this.requestData();
    this.showMore(false);

    for (const event of REDRAW_EVENTS) GameEventManager.on(event, this, this.updateSoon);
    GameEventManager.onMsg(Proto.API.ProtoFaction_FactionGetPrestigeRewardReq, this, this.updateSoon);
    GameEventManager.on(E.LEGION_MAP_JUMP, this, this.jump);
    GameEventManager.on(E.LEGION_EXIT, this, this.closeWithPopups);
    // Updates the map page and the red dots for the specialties of the legion's cities.
    GameEventManager.event(E.CITY_SPECIALTY_UPDATE);
    return true;
  }

  private requestData(): void {
    if (LegionData.inst.factionJudge('allowjoin')) LegionLogic.sendGetApplyList();
    LegionLogic.sendGetBarracksLimitHero();
    LegionLogic.sendGetMember();
    LegionLogic.sendGetFactionLvMission();
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  protected override onNewDay(): void {
    this.requestData();
  }

  /** Welcomes a new member. Other members get a hint if there is one, otherwise the window that a link has requested. */
  override DisplaySuccess(): void {
    super.DisplaySuccess();
    const needsWelcome = !SysGameConfig.GUIDE_ONGOING && !LegionData.inst.m_nPopJoinTip;
    if (needsWelcome) {
      LegionLogic.sendShowJoinInfo();
      return;
    }
    // Updates the red dots of the legion's tasks.
    LegionLogic.updateTaskRedp();
    const requestedWindow = String(this.m_param?.tabParam ?? '');
    if (!showHint(this.m_nCurTable === LegionTab.AFFAIRS)) openRequestedWindow(requestedWindow);
    // The crusades open even over a hint.
    if (requestedWindow.includes('OpenTF')) openPanel(P.LEGION_TF);
  }

  /** Shows a city on the map page. */
  private jump(city: number): void {
    this.showMore(false);
    this.switchTable(LegionTab.MAP, Object.assign(new LegionInfoParam(), { tabParam: String(city) }));
  }

  /** Shows another page. Each page is created when it is first shown, and then kept. */
  switchTable(tab: LegionTab, record: Partial<LegionInfoParam> | null = null): void {
    const createPage = legionPages.get(tab);
    if (!createPage || tab === this.m_nCurTable) return;
    this.leavePage();
    let page = this.pages.get(tab);
    if (!page) {
      this.pages.set(tab, (page = createPage()));
      this.view.getChild(PAGE_PLACES[tab]).addChild(page);
    }
    this.m_nCurTable = tab;
    this.view.setPage('c_fun', tab);
    this.resize();
    page.onDisplay(record as ComPublicData | null);
    this.update();
  }

  private leavePage(): void {
    this.pages.get(this.m_nCurTable as LegionTab)?.onHide();
    this.m_nCurTable = -1;
  }

  override resize(): void {
    super.resize();
    const tab = this.m_nCurTable;
    // The base constructor calls `resize` before the fields of this class are initialised: `tab` is undefined then.
    if (tab === undefined || tab === -1) return;
    const place = this.view.getChild(PAGE_PLACES[tab]);
    this.pages.get(tab)?.view.setSize(place.width, place.height);
  }

  private updateSoon(): void {
    timer.callLater(this, this.update);
  }

  /** Draws the tabs with their red dots, and enables the buttons that the player's post allows him. */
  update(): void {
    const { inst } = LegionData;
    const more = this.view.getChild('com_morefun');
    const mayEnterText = !CharData.isDisableTextFun();
    more.getChild('btn_name').enabled = mayEnterText && inst.factionJudge('changename');
    more.getChild('btn_flag').enabled = inst.factionJudge('flag');

    const tabs = this.view.getChild('lst_fun');
    tabs.numItems = this.tabs.length;
    tabs.selectedIndex = this.tabs.indexOf(this.m_nCurTable as LegionTab);

    const donationsLeft = LegionData.getSurplusDonateCount();
    this.view.getChild('text_skillTimesAll').text = TemplateReader.getLanguageById2(
      DONATIONS_TEXT,
      donationsLeft ? NORMAL_COLOUR : NONE_LEFT_COLOUR,
      donationsLeft,
      inst.levelRow?.jcount,
    );
  }

  private drawTab(index: number, item: UiOf<'Legion/LegionInfo.lst_fun_item'>): void {
    const tab = this.tabs[index];
    item.name = `tab_${tab}`;
    item.getChild('title').text = TemplateReader.getLanguageById(LegionInfo.FUN_LANGUAGE_ID[tab]);
    item.getChild('icon').url = `ui://Legion/tab_${TAB_ICONS[tab]}`;
    item.showRedPoint(hasTabNews[tab]());
  }

  /** Opens or closes the menu with further buttons. */
  private showMore(isOpen: boolean): void {
    const more = this.view.getChild('com_morefun');
    more.setPage('c_showmore', isOpen);
    more.touchable = isOpen;
    this.view.getChild('btn_more').selected = isOpen;
  }

  override onClickHelp(): void {
    const helpOfLegion = isOfficer() ? HELP_OF_OFFICERS_TEXT : HELP_TEXT;
    openPanel(P.COMMON_DESCRIPTIONWINDOW, {
      LgID: this.m_nCurTable === LegionTab.MAP ? HELP_OF_MAP_TEXT : helpOfLegion,
      button: this.m_btnHelp,
    });
  }

  override onHide(): void {
    super.onHide();
    this.leavePage();
    this.showMore(false);
  }

  override onDestroy(): void {
    super.onDestroy();
    for (const page of this.pages.values()) page.dispose();
    this.pages.clear();
  }
}
