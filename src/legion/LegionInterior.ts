import { explain } from '../core/explain';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { cityName } from '../core/names';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { KING } from '../court/powerRules';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import { DynastyLogic } from '../court/DynastyLogic';
import { MinisterLogic } from '../court/MinisterLogic';
import { NpcCounterattackLogic } from '../events/NpcCounterattackLogic';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { WriteTo } from '../social/mailRecords';
import { Page } from '../ui/framework/Page';
import { CityData } from '../worldmap/CityData';
import { LegionData, LegionUpgrade } from './LegionData';
import { LegionLogic } from './LegionLogic';
import { type LegionMission_DailyItem, MissionKind } from './LegionMission_Daily';
import type { LegionMission_PersonItem } from './LegionMission_Person';
import { CrusadeNews } from './crusades';
import { IN_WINDOW } from './legionNames';
import { fillMarkedRewards, PERFECT_MARK, PERFECT_OWN_MARK } from './markedRewards';
import { earnsPerfect } from './personMissions';
import { Job } from './postRules';

/** The common activities, by the position of their buttons. */
enum Affair {
  HELP,
  TREASURY,
  LEVEL_UP,
  GIFTS,
  CRUSADE,
}
const AFFAIR_TITLES: readonly TextId[] = [601211, 601212, 601213, 601214, 601788];
/** Pages of the controller `c_bubble`. */
enum Bubble {
  NONE,
  LEVEL_UP = 2,
}
const MISSIONS_OPEN_TEXT = 601858;
const LEVEL_UP_TEXT = 601859;
const LEGION_SHOP_TAB = 1;

const CITIES_AND_RANK_TEXT = 601689;
const NO_MAIN_CITY_TEXT = 601553;
const READY_TEXT = 601490;
const NO_OTHER_MEMBERS_TEXT = 915;
const DOMINION_LEFT_TEXT = 9900179;
/** Opens the rankings on the legions with the most cities. */
const RANKING_BY_CITIES = { tab: 2, idx: 3 };
/** For each grade of cities: its text, its text field, and the column with the number that the legion may hold. */
const CITY_GRADES = [
  { grade: 1, text: 601264, field: 'text_city1', quota: 'city1num' },
  { grade: 2, text: 601265, field: 'text_city2', quota: 'city2num' },
  { grade: 3, text: 601266, field: 'text_city3', quota: 'city3num' },
  { grade: 4, text: 601266, field: 'text_city4', quota: 'city4num' },
] as const;

enum MissionTab {
  LEGION,
  PERSONAL,
}
const MISSION_TITLES = [601603, 601604] as const;
/** Pages of the controller `c_state` in the row of a legion's mission. */
enum DailyPage {
  RUNNING,
  ANNOUNCED,
}
/** Pages of the controller `c_state` in the row of a personal mission. */
enum PersonalPage {
  NOT_BEGUN,
  UNDER_WAY,
  HEROES_BACK,
}
const PRESTIGE_TEXT = 601650;
const NEXT_PUBLIC_TEXT = 601626;
const NEXT_PRIVATE_TEXT = 601625;
const LEFT_TODAY_TEXT = 601723;
/** Page of the task window with the personal missions. */
const PERSONAL_TASKS_TYPE = 4;

/** Pages of the controller `Dynasty`: what is shown about the throne war. */
enum ThroneWarPage {
  TIME,
  LAST_RESULT,
  NO_RESULT,
}
const LAST_RESULT_TEXT = 601425;
const UNRANKED_TEXT = 601427;
const OPENS_AT_TEXT = 601540;
/** Shows the scores of the previous throne war. */
const LAST_WAR = { showType: 1 };

const REFRESH_EVENTS = [
  E.LEGION_INTERIOR_UPDATE,
  E.LEGION_INTERIOR_HELP_UPDATE,
  E.LEGION_MEMBER,
  E.LEGION_INTERIOR_NOTICE_UPDATE,
  E.LEGION_INTERIOR_FLAG_UPDATE,
  E.LEGION_GET_INFO,
  E.LEGION_INTERIOR_RENAME_UPDATE,
  E.LEGION_INTERIOR_GIFT,
  E.LEGION_LVUP_UPDATE,
  E.LEGION_TF_VIEW_STATE,
  E.DYNASTY_LOGIC_UPDATE,
  E.NPC_COUNTERATTACK_UPDATE,
  E.ACTIVITY_UPDATE,
  E.LEGION_MISSION_UPDATE,
  E.CITY_UPDATE,
  E.LEGION_MISSION_DAILY_UPDATE,
  E.LEGION_MISSION_PERSON_UPDATE,
  E.LEGION_MAIN_CITY_UPDATE,
];

type DailyRow = UiOf<'Legion/com_task_infor'>;
type PersonRow = UiOf<'Legion/com_task_infor2'>;

/**
 * Overview of the legion: its name and level, its cities, its missions, the throne war, and buttons to its common activities.
 * `update` redraws all blocks after each event that can change them, and `updateTime` the waiting times each second.
 */
export class LegionInterior extends Page<'Legion/LegionInterior'> {
  private legionMissions: LegionMission_DailyItem[] = [];
  private personalMissions: LegionMission_PersonItem[] = [];
  private readonly missionBlock = this.view.getChild('com_task');

  constructor() {
    super('Legion/LegionInterior');
    this.wireButtons();
    const affairs = this.view.getChild('lst_tab');
    affairs.setRenderer(this, this.drawTab);
    affairs.on('clickitem', this, (item: UiOf<'Legion/affair_tab'>) => openAffair(affairs.children.indexOf(item)));
    this.wireMissions();
  }

  /** Connects the buttons of the page, once when it is created. */
  private wireButtons(): void {
    const { view } = this;
    const actions = {
      btn_flag: () => openPanel(P.LEGION_INTERIOR_FLAG),
      btn_notice: () => openPanel(P.LEGION_INTERIOR_NOTICE),
      btn_call: LegionLogic.sendResetRecruit,
      btn_mail: writeToAll,
      btn_find: () => GameEventManager.event(E.LEGION_MAP_JUMP, LegionData.inst.m_nMainCityID),
      btn_see_rank: () => openPanel(P.TOTAL_RANK, RANKING_BY_CITIES),
      btn_level_help: () => openPanel(P.LEGION_UP_LEVEL),
      btn_dynasty: () => this.toDynasty(),
      btn_rule_help: () => this.explainDominion(),
      btn_help: () => explain(Text.KING_WAR_HELP, view.getChild('btn_help')),
    } as const;
    for (const [button, action] of Object.entries(actions))
      view.getChild(button as keyof typeof actions).onClick(this, action);
  }

  /** Says how much dominion the legion has left for further cities. */
  private explainDominion(): void {
    const dominionLeft = CityData.getMaxDominateNum() - CityData.getDominateNum();
    openPanel(P.COMMON_DESCRIPTIONWINDOW, {
      str: TemplateReader.getLanguageById2(DOMINION_LEFT_TEXT, dominionLeft),
      button: this.view.getChild('btn_rule_help'),
    });
  }

  /** Prepares the block with the missions. Its two tabs share one list, but have different rows. */
  private wireMissions(): void {
    const { missionBlock } = this;
    const tabs = missionBlock.getChild('lst_tab');
    const missions = missionBlock.getChild('lis_task');
    tabs.setRenderer(this, (tab: number, item: UiOf<'Legion/mission_block.lst_tab_item'>) => {
      item.getChild('title').text = TemplateReader.getLanguageById(MISSION_TITLES[tab]);
    });
    tabs.numItems = MISSION_TITLES.length;
    tabs.selectedIndex = MissionTab.LEGION;
    tabs.on('clickitem', this, () => {
      this.updateMissionList();
      if (missions.numItems) missions.scrollToView(0);
    });
    missions.setVirtual();
    missions.itemProvider = () => `ui://Legion/${this.isPersonal ? 'com_task_infor2' : 'com_task_infor'}`;
    missions.setRenderer(this, this.drawMission);
    missionBlock
      .getChild('btn_next2')
      .onClick(this, () =>
        this.isPersonal
          ? openPanel(P.TASK_DLG, { taskType: PERSONAL_TASKS_TYPE })
          : openPanel(P.LEGION_MISSION, { tab: 0 }),
      );
  }

  /** Shows the page, and redraws it when the legion, its missions or the throne war change. */
  override onDisplay(): boolean {
    super.onDisplay();
    const { view } = this;
    const mayEnterText = !CharData.isDisableTextFun();
    view.getChild('btn_notice').enabled = view.getChild('btn_mail').enabled = mayEnterText;
    this.update();
    for (const event of REFRESH_EVENTS) GameEventManager.on(event, this, this.updateSoon);
    GameEventManager.onMsg(Proto.API.ProtoFaction_FactionGetPrestigeInfoReq, this, this.updateSoon);
    GameEventManager.onMsg(Proto.API.ProtoFaction_FactionGetLvMissionReq, this, this.updateSoon);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.updateTime);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  private updateSoon(): void {
    timer.callLater(this, this.update);
  }

  /** Redraws the whole page. Only officers with the right to do so see the buttons for the notice and for mail. */
  update(): void {
    const { view } = this;
    const { inst } = LegionData;
    view.getChild('btn_see_rank').visible = FunctionManage.inst.IsOpen(FunctionManageIdx.ALL_RANK);
    view.getChild('lst_tab').numItems = AFFAIR_TITLES.length;
    view.getChild('text_notice').text = inst.m_strNotice;
    view.getChild('gp_notice_btn').visible = inst.factionJudge('memo');
    view.getChild('btn_mail').visible = inst.factionJudge('mail');

    this.showNameAndMembers();
    this.showLevel();
    this.showCities();
    this.updateMissionList();
    this.updateTime();
  }

  // The legion and its cities

  /** Shows the legion's flag, name and rank, its leader, and how many members it has and may have. */
  private showNameAndMembers(): void {
    const { view } = this;
    const { inst } = LegionData;
    const leader = inst.m_aryMember.find(({ m_nJob }) => m_nJob === Job.LEADER);
    const mostMembers = inst.levelRow?.max ?? 0;
    const flag = view.getChild('btn_flag');
    flag.touchable = inst.factionJudge('flag');
    LegionLogic.updateLeginFlag(flag, inst.m_strFlagInfo, IN_WINDOW, inst.m_nID);
    view.getChild('text_name').text = ComFunConfig.getFormatName(inst.legionFlagName, inst.legionName);
    view.getChild('text_legion_name').text = leader?.m_strName ?? '';
    view.getChild('text_member_number').text = ComFunConfig.frameColorCurrAndMax(inst.m_aryMember.length, mostMembers);
    view.getChild('text_rank').text = String(inst.m_nLegionRank);
  }

  /** Shows the legion's level, and its experience and completed missions for the next level. */
  private showLevel(): void {
    const { view } = this;
    const { inst } = LegionData;
    const { nextLevel } = inst;
    const missions = inst.m_aryLegionMissionGetLv ?? [];
    const doneMissions = missions.filter(({ state }) => state > 0);
    const isHighestLevel = !nextLevel;
    view.getChild('text_level').text = TemplateReader.getLanguageById(Text.LEVEL_WORD) + inst.legionLevel;
    view.setPage('c_max', isHighestLevel);

    const bar = view.getChild('bar_exc');
    bar.max = nextLevel?.exp ?? 100;
    bar.value = nextLevel ? inst.legionExp : 100;
    bar.text = `${bar.value}/${bar.max}`;
    view.getChild('text_level_num').text = `${doneMissions.length}/${missions.length}`;
  }

  /** Shows how many cities the legion holds and may hold, and its main city. */
  private showCities(): void {
    const { view } = this;
    const { inst } = LegionData;
    const mainCity = TemplateReader.getTemplateById(TemplateReader.CITY, inst.m_nMainCityID);
    view.getChild('text_rank_infor').text = rankByCities();
    for (const { grade, text, field, quota } of CITY_GRADES) {
      const heldCities = CityData.getHaveCityValue(grade);
      view.getChild(field).text = TemplateReader.getLanguageById2(text, heldCities, inst.levelRow?.[quota]);
    }
    view.getChild('text_rule_num').text = ComFunConfig.frameColorCurrAndMax(
      CityData.getDominateNum(),
      CityData.getMaxDominateNum(),
    );

    view.setPage('main', !!mainCity);
    view.getChild('btn_find').visible = !!mainCity;
    view.getChild('text_main_city').text = mainCity?.name ?? TemplateReader.getLanguageById(NO_MAIN_CITY_TEXT);
  }

  // Buttons of the common activities

  /**
   * Draws the button of a common activity. If there is something to do, the button for the legion's level has a bubble
   * with a text, the one for crusades a picture, and the others a red dot.
   */
  private drawTab(affair: Affair, item: UiOf<'Legion/affair_tab'>): void {
    item.name = `affair_${affair}`;
    item.setPage('cState', affair);
    item.getChild('title').text = TemplateReader.getLanguageById(AFFAIR_TITLES[affair]);

    // The bubble says that the legion's level can be raised, or that only missions are missing for that.
    const upgrade = affair === Affair.LEVEL_UP ? LegionData.isLegionUpExpMullDot() : LegionUpgrade.NOT_YET;
    const bubbleText = upgrade === LegionUpgrade.MISSIONS_OPEN ? MISSIONS_OPEN_TEXT : LEVEL_UP_TEXT;
    item.setPage('c_bubble', upgrade === LegionUpgrade.NOT_YET ? Bubble.NONE : Bubble.LEVEL_UP);
    item.getChild('title1').text = TemplateReader.getLanguageById(bubbleText);

    item.setPage('c_crusade', affair === Affair.CRUSADE ? LegionLogic.getTFShowBubbleState() : CrusadeNews.NONE);
    item.showRedPoint(hasRedDot(affair));
  }

  // Missions of the legion and of the player

  private get isPersonal(): boolean {
    return this.missionBlock.getController('c_tab').selectedIndex === MissionTab.PERSONAL;
  }

  /** Lists the missions of the chosen tab: those of the whole legion, or the player's own ones. */
  private updateMissionList(): void {
    const { missionBlock, isPersonal } = this;
    const { m_pLegionMission_Daily: daily, m_pLegionMission_Prestige: prestige } = LegionData.inst;
    this.legionMissions = daily.getSortTask();

    // The player's missions for which he has sent heroes come before those that he can still begin.
    const { aryItem: missions } = LegionData.inst.m_pLegionMission_Person;
    const openMissions = missions.filter(({ aryHeroID }) => !aryHeroID.length);
    // The missions are sorted by the return of their heroes. The last one comes first here.
    const begunMissions = missions.filter(({ aryHeroID }) => aryHeroID.length).reverse();
    this.personalMissions = [...begunMissions, ...openMissions];

    this.drawPersonalTab();
    missionBlock.getChild('text_stage').text = TemplateReader.getLanguageById(
      MISSION_TITLES[isPersonal ? MissionTab.PERSONAL : MissionTab.LEGION],
    );
    missionBlock.getChild('text_num').text = TemplateReader.getLanguageById2(PRESTIGE_TEXT, prestige.prestige);
    const missionCount = isPersonal ? this.personalMissions.length : this.legionMissions.length;
    missionBlock.getChild('lis_task').numItems = missionCount;
    // If the player has done all of today's missions, the page `c_over` already says that.
    missionBlock.getChild('text_none').visible = !missionCount && !(isPersonal && this.isAllDoneToday);
  }

  private get missionsPerDay(): number {
    return TemplateReader.getTemplateById(TemplateReader.USERLV, CharData.lv)?.factionMissionNum ?? 0;
  }

  private get missionsLeft(): number {
    return Math.max(0, this.missionsPerDay - LegionData.inst.m_pLegionMission_Person.completeValue);
  }

  /** Whether the player has begun all of today's missions, and has ended them. */
  private get isAllDoneToday(): boolean {
    return !this.missionsLeft && !this.personalMissions.some(({ aryHeroID }) => aryHeroID.length);
  }

  /** Shows how many missions the player can still begin today, and on their tab whether heroes have returned. */
  private drawPersonalTab(): void {
    const { missionBlock, isPersonal, missionsLeft, missionsPerDay } = this;
    missionBlock.getChild('text_time').text = TemplateReader.getLanguageById2(
      LEFT_TODAY_TEXT,
      missionsLeft,
      missionsPerDay,
    );
    const haveHeroesReturned = this.personalMissions.some(
      ({ aryHeroID, finishTime }) => aryHeroID.length && finishTime <= CharData.time,
    );
    missionBlock.getChild('btn_next2').showRedPoint(isPersonal && haveHeroesReturned);
    missionBlock.setPage('c_over', isPersonal && this.isAllDoneToday);
  }

  private drawMission(index: number, item: DailyRow | PersonRow): void {
    if (this.isPersonal) this.drawPersonal(this.personalMissions[index], item as PersonRow);
    else this.drawDaily(this.legionMissions[index], item as DailyRow);
  }

  /** Draws a mission of the legion, with the time until it ends. An announced one shows when it begins. */
  private drawDaily(mission: LegionMission_DailyItem, item: DailyRow): void {
    const { settlementTime, refreshTime, perfectReward: perfect } = mission;
    const isAnnounced = !settlementTime;
    const timeText = (text: TextId, time: number) =>
      TemplateReader.getLanguageById2(text, ComFunConfig.frameTime(Math.max(0, time - CharData.time)));
    item.setPage('c_state', isAnnounced ? DailyPage.ANNOUNCED : DailyPage.RUNNING);
    item.getChild('text_name').text = isAnnounced ? titleOfAnnounced(mission) : titleOfRunning(mission);
    item.getChild('text_missiontime1').text = timeText(Text.MISSIONS_END_IN, settlementTime);
    item.getChild('text_missiontime2').text = timeText(Text.MISSION_OPENS_IN, refreshTime);
    fillMarkedRewards(item.getChild('list_rewards'), mission.getReward(), { perfect, mark: PERFECT_MARK });
  }

  /** Draws a mission for which the player sends heroes away, with the time until they return. */
  private drawPersonal(mission: LegionMission_PersonItem, item: PersonRow): void {
    const { row, finishTime } = mission;
    item.setPage('c_state', personalPage(mission));
    item.getChild('text_name').text = row.name;
    item.getChild('text_name').color = ResConfig.getTxtQulityColor(row.quality);
    item.getChild('text_finishtime').text = TemplateReader.getLanguageById2(
      Text.BACK_IN,
      ComFunConfig.frameTime(Math.max(0, finishTime - CharData.time)),
    );
    const perfect = earnsPerfect(mission) ? row.rewards_perfect : '';
    const rewards = [perfect, row.rewards].filter(Boolean).join(',');
    fillMarkedRewards(item.getChild('list_rewards'), rewards, { perfect, mark: PERFECT_OWN_MARK });
  }

  // Waiting times, updated every second

  private updateTime(): void {
    LegionLogic.reloadDeclarations();
    this.updateRecruitTime();
    const missions = this.missionBlock.getChild('lis_task');
    // The rows show times.
    if (missions.numItems) missions.refreshVirtualList();
    this.updateDynasty();
  }

  /** Shows when officers can send a recruitment message to the world chat again. */
  private updateRecruitTime(): void {
    const { view } = this;
    const { inst } = LegionData;
    const secondsToWait = inst.legionRecruitTime - CharData.time;
    const mayRecruit = inst.factionJudge('worldInvite');
    view.getChild('btn_call').visible = view.getChild('text_call_time').visible = mayRecruit;
    view.getChild('btn_call').enabled = secondsToWait <= 0;
    view.getChild('text_call_time').text =
      secondsToWait > 0 ? ComFunConfig.frameTimeFM(secondsToWait) : TemplateReader.getLanguageById(READY_TEXT);
  }

  // The throne war, in which legions compete for the dynasty

  /** Shows when the throne war begins or ends, otherwise its last result. If it is not open, shows the reason. */
  private updateDynasty(): void {
    const { view } = this;
    const { inst } = DynastyLogic;
    const isLevelReached = FunctionManage.inst.IsOpen(FunctionManageIdx.DYNASTY_HEGMONY);
    const isSeason = ManageBasis.CrossServerLogic.isCrossService();
    const isLocked = !isLevelReached || isSeason || NpcCounterattackLogic.inst.isBeforeThrone();
    view.setPage('state', isLocked);
    view.getChild('btn_dynasty').visible = !isLocked;
    view.getChild('text_dy_locked').text = reasonForLock(isLevelReached, isSeason);
    if (isLocked) return;

    const isAnnounced = !!ManageBasis.ActivityLogic?.getDataByDefineType(ActivityDefineType.DYNASTY);
    if (isAnnounced && CharData.time < inst.getEndTime()) this.showThroneWarTime();
    else this.showLastThroneWar();
  }

  /** Shows when the throne war begins or, while it is fought, when it ends. */
  private showThroneWarTime(): void {
    const { view } = this;
    const { inst } = DynastyLogic;
    const now = CharData.time;
    const start = inst.getStarTime();
    const hasBegun = now >= start;
    const secondsLeft = Math.ceil((hasBegun ? inst.getEndTime() : start) - now);
    view.setPage('Dynasty', ThroneWarPage.TIME);
    view.getChild('text_dy_time').text = TemplateReader.getLanguageById2(
      hasBegun ? Text.WAR_ENDS_IN : Text.WAR_STARTS_IN,
      ComFunConfig.frameTime(secondsLeft),
    );
    view.getChild('btn_dynasty').title = TemplateReader.getLanguageById(Text.DYNASTY);
  }

  /** Shows the legion's rank in the last throne war, and the king. */
  private showLastThroneWar(): void {
    const { view } = this;
    const { m_data: throneWar } = DynastyLogic.inst;
    const rank = throneWar.getLastRank(LegionData.inst.legionID);
    const king = MinisterLogic.inst.getMinisterDataByMinisterID(KING);
    view.setPage('Dynasty', throneWar.aryLastGroup.length ? ThroneWarPage.LAST_RESULT : ThroneWarPage.NO_RESULT);
    view.getChild('text_dy_num').text = rank ? String(rank) : TemplateReader.getLanguageById(UNRANKED_TEXT);
    view.getChild('text_fy_name').text = king?.playerName ?? '';
    view.getChild('btn_dynasty').title = TemplateReader.getLanguageById(rank ? LAST_RESULT_TEXT : Text.DYNASTY);
  }

  /** Opens the scores of the last throne war if the legion took part and no new one is announced, otherwise its event. */
  private toDynasty(): void {
    const rank = DynastyLogic.inst.m_data.getLastRank(LegionData.inst.legionID);
    const isResultShown = this.view.getController('Dynasty').selectedIndex === ThroneWarPage.LAST_RESULT;
    if (isResultShown && rank) openPanel(P.HMAP_SHOW_SCOREDETAIL, LAST_WAR);
    else ManageBasis.PanelManage.Jump(`-1:${P.AC_EVENT}`, 'tab:3,close:1,reopen:0', this);
  }
}

/** Why there is no throne war for the player now. Without a season, the first attack of the computer players is running. */
function reasonForLock(isLevelReached: boolean, isSeason: boolean): string {
  if (isLevelReached) return TemplateReader.getLanguageById(isSeason ? Text.NOT_IN_SEASON : Text.AFTER_COUNTERATTACK);
  const neededLevel = FunctionManage.inst.getOpenLV(FunctionManageIdx.DYNASTY_HEGMONY);
  return TemplateReader.getLanguageById2(OPENS_AT_TEXT, neededLevel);
}

function writeToAll(): void {
  if (LegionData.inst.m_aryMember.length <= 1) prompt(NO_OTHER_MEMBERS_TEXT);
  else openPanel(P.MAIL_WRITE_WND, { type: WriteTo.LEGION });
}

/** Number of the legion's cities, and its rank by that number. */
function rankByCities(): string {
  const holders = LegionLogic.getLegionCityInfo();
  const index = holders.findIndex(({ legionID }) => legionID === LegionData.inst.legionID);
  if (index < 0) return TemplateReader.getLanguageById2(CITIES_AND_RANK_TEXT, 0, '--');
  return TemplateReader.getLanguageById2(CITIES_AND_RANK_TEXT, holders[index].value, index + 1);
}

function openAffair(affair: Affair): void {
  if (affair === Affair.HELP) openPanel(P.LEGION_INTERIOR_HELP);
  else if (affair === Affair.TREASURY) openPanel(P.LEGION_BAOKU, { tab: LEGION_SHOP_TAB });
  else if (affair === Affair.LEVEL_UP) openPanel(P.LEGION_UP_LEVEL);
  else if (affair === Affair.GIFTS) openPanel(P.LEGION_INTERIOR_GIFT);
  else openCrusades();
}

/** Opens the crusades (planned attacks on cities). If one of them has news, its city is selected. */
function openCrusades(): void {
  // `getTFShowBubbleState` sets the city's id.
  const cityWithNews = { cityID: 0 };
  const hasNews = LegionLogic.getTFShowBubbleState(cityWithNews) > 0;
  openPanel(P.LEGION_TF, hasNews ? { tab: cityWithNews.cityID } : {});
}

/** Whether the button of a common activity has a red dot. News of a crusade have a picture instead. */
function hasRedDot(affair: Affair): boolean {
  if (affair === Affair.HELP) return LegionData.isHelpShowRedDot();
  if (affair === Affair.GIFTS) return LegionData.isGiftShowRedDot();
  return affair === Affair.CRUSADE && !LegionLogic.getTFShowBubbleState() && LegionLogic.isTFShowRedDot();
}

const titleOfAnnounced = ({ type }: LegionMission_DailyItem): string =>
  TemplateReader.getLanguageById2(type === MissionKind.PUBLIC ? NEXT_PUBLIC_TEXT : NEXT_PRIVATE_TEXT, '');

/** Title of a mission of the legion, with the number of its cities for which it is done: "Hold Dover (1/3)". */
function titleOfRunning({ type, name, aryCity }: LegionMission_DailyItem): string {
  const title =
    type === MissionKind.PUBLIC ? name : TemplateReader.getLanguageById2(Text.HOLD, cityName(aryCity[0]?.[0]));
  if (!aryCity.length) return title;
  const doneCities = aryCity.filter(([, state]) => state === 1);
  return `${title} (${ComFunConfig.frameColorCurrAndNeed(doneCities.length, aryCity.length)})`;
}

function personalPage({ aryHeroID, finishTime }: LegionMission_PersonItem): PersonalPage {
  if (!aryHeroID.length) return PersonalPage.NOT_BEGUN;
  return CharData.time >= finishTime ? PersonalPage.HEROES_BACK : PersonalPage.UNDER_WAY;
}
