import { ComFunConfig } from '../core/ComFunConfig';
import type { ComPublicData } from '../core/ComPublicData';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Setting } from '../core/settings';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { TimeUtil } from '../core/TimeUtil';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import type { Page } from '../ui/framework/Page';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { LegionBossData } from './LegionBossData';
import { LegionData, LegionUpgrade } from './LegionData';
import { LegionInfoParam } from './LegionInfoParam';
import { LegionLogic } from './LegionLogic';
import { legionPages, LegionTab } from './legionPages';
import type { LegionSkillData } from './LegionSkillData';
import { MessageBoxKind } from '../core/MessageBoxKind';
import { AchievementOf } from '../tasks/TaskData';

const DONATIONS_TEXT = 601198;
const KING_STAYS_TEXT = 601653;
const CRUSADE_RUNS_TEXT = 943;
const LAST_LEAVES_TEXT = 601047;
const LEAVE_TEXT = 601046;
const HELP_TEXT = 9900001;
const HELP_OF_OFFICERS_TEXT = 9900123;
const HELP_OF_MAP_TEXT = 9900132;
const DAILY_REMINDER_EVENT = 607001;
/** State of a city in a daily mission. */
const CITY_TAKEN = 1;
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

  private m_nCurTable: LegionTab | -1 = -1;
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
    more.getChild('btn_exit').onClick(this, this.leave);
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

    // The page that `record` requests, otherwise the page that was shown last. After a return from another window, the
    // old request no longer counts.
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

  // Popups after the window has opened

  /** Welcomes a new member. Other members get a hint if there is one, otherwise the window that a link has requested. */
  override DisplaySuccess(): void {
    super.DisplaySuccess();
    const needsWelcome = !SysGameConfig.GUIDE_ONGOING && !LegionData.inst.m_nPopJoinTip;
    if (needsWelcome) {
      LegionLogic.sendShowJoinInfo();
      return;
    }
    LegionLogic.updateTaskRedp();
    const requestedWindow = String(this.m_param?.tabParam ?? '');
    if (!this.showHint()) openRequestedWindow(requestedWindow);
    // The crusades open even over a hint.
    if (requestedWindow.includes('OpenTF')) openPanel(P.LEGION_TF);
  }

  /** Shows at most one hint. Returns whether there was one. */
  private showHint(): boolean {
    const isOverview = this.m_nCurTable === LegionTab.AFFAIRS;
    return (
      (isOverview && this.remindOfMissions()) || LegionLogic.popRecruitTip() || (isOverview && this.explainRecruits())
    );
  }

  /** Shows a reminder once a day, as long as no city of a daily mission has been taken. */
  private remindOfMissions(): boolean {
    const { aryTaskPublic: missions } = LegionData.inst.m_pLegionMission_Daily;
    // The missions arrive some seconds after login. Until then the reminder cannot be shown.
    if (!missions.length) return false;
    // A player in the tutorial gets his first reminder on the next day.
    if (!isFirstCheckToday() || SysGameConfig.GUIDE_ONGOING) return false;
    const isCityTaken = missions.some(({ aryCity }) => aryCity.some(([, state]) => state === CITY_TAKEN));
    return !isCityTaken && openPanel(P.ACTIVITY_OPENING, { ActivityNowID: DAILY_REMINDER_EVENT });
  }

  /** Explains once to leaders and deputies how a legion grows. */
  private explainRecruits(): boolean {
    const key = SysGameConfig.GAME_STORAGE_LEGION_POPUP_HELP;
    if (SysGameConfig.GUIDE_ONGOING || GameLocalStorage.getItem(key) || !isOfficer()) return false;
    GameLocalStorage.setItem(key, 'ok');
    return openPanel(P.COMMON_DESCRIPTIONWINDOW, {
      LgID: HELP_OF_OFFICERS_TEXT,
      handler: Callback.of(null, LegionLogic.popRecruitTip),
    });
  }

  // Switching between the pages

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
    more.getChild('btn_name').enabled = !CharData.isDisableTextFun() && inst.factionJudge('changename');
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
    item.showRedPoint(RED_DOTS[tab]());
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

  /**
   * Asks the player whether to leave the legion, or says why he cannot leave now. The leader must first hand over his
   * post. If he is the last member, the legion is dissolved, which is impossible for the king's legion and before the
   * end of a crusade.
   */
  private leave(): void {
    const { inst } = LegionData;
    const now = CharData.time;
    const secondsToWait = inst.m_nJoinFactionTime + numberSetting(Setting.LEAST_LEGION_MEMBERSHIP) - now;
    const isLeader = inst.ownJob === LegionData.LEGION_JOB_1;
    const isLastMember = isLeader && inst.m_aryMember.length === 1;
    const hasCrusade = inst.m_aryTF?.some(({ startTime }) => now < LegionData.getTFMaxEndTime(startTime));
    const mustHandOver = isLeader && !isLastMember;

    if (secondsToWait > 0) prompt(Text.LEAVE_LATER, ComFunConfig.frameTime(secondsToWait));
    else if (mustHandOver)
      openPanel(P.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.NOTICE,
        content: TemplateReader.getLanguageById(Text.HAND_OVER_FIRST),
      });
    else if (isLastMember && LegionData.isKing()) prompt(KING_STAYS_TEXT);
    else if (isLastMember && hasCrusade) prompt(CRUSADE_RUNS_TEXT);
    else
      openPanel(P.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        // The question also says how long the player must then wait before he can join another legion.
        content: TemplateReader.getLanguageById2(
          isLastMember ? LAST_LEAVES_TEXT : LEAVE_TEXT,
          LegionData.getExitLegionCDText(),
        ),
        okHandler: Callback.of(null, LegionLogic.sendExit),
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

/** Opens the skills or the levy if a link has requested them (see `LegionInfoParam`). */
function openRequestedWindow(request: string): void {
  if (request === 'OpenSkillLevelup') {
    const canRise = ({ m_nID, m_nLevel, m_nState }: LegionSkillData) => {
      const takesDonations = m_nState === 1;
      return takesDonations && !!TemplateReader.getLegionLevelById(m_nID, m_nLevel + 1);
    };
    const skillToRaise = LegionData.inst.m_aryLegionSkill.find(canRise);
    if (skillToRaise) openPanel(P.LEGION_SKILL_LEVELUP, { skillID: skillToRaise.m_nID });
  }
  // In "OpenMapHarvest_7", the window gets the "7".
  if (request.includes('OpenMapHarvest')) openPanel(P.LEGION_MAP_HARVEST, { param: request.split('_')[1] ?? '' });
}

/** Whether `remindOfMissions` looks at the missions for the first time today. */
function isFirstCheckToday(): boolean {
  const key = SysGameConfig.GAME_STORAGE_LEGION_POPUP_TASK_TIME;
  const { time: now } = CharData;
  const lastCheck = Number(GameLocalStorage.getItem(key));
  GameLocalStorage.setItem(key, Math.floor(now));
  return !TimeUtil.isSameDay(lastCheck, now);
}

const isOfficer = () => LegionData.inst.ownJob <= LegionData.LEGION_JOB_2;

const RED_DOTS: Record<LegionTab, () => boolean> = {
  [LegionTab.AFFAIRS]: () =>
    LegionData.isHelpShowRedDot() ||
    LegionData.isGiftShowRedDot() ||
    LegionData.isLegionUpExpMullDot() !== LegionUpgrade.NOT_YET,
  [LegionTab.MAP]: () => LegionLogic.isHarvestShowRedDot(),
  [LegionTab.MEMBERS]: () => LegionData.isApplyListShowRedDot() || LegionData.isMemberShowRedDot(),
  [LegionTab.TASKS]: () =>
    LegionBossData.IsShowRedPoint() ||
    LegionData.isTaskRaceShowRedDot() ||
    LegionData.isMissionShowRedDot() ||
    ManageBasis.TaskLogic.isShowRedDot_Achievement(AchievementOf.LEGION),
  [LegionTab.SKILLS]: () => LegionData.isSkillShowRedDot(),
  [LegionTab.BARRACKS]: () => false,
};
