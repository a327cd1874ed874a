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
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import { DynastyLogic } from '../court/DynastyLogic';
import { MinisterLogic } from '../court/MinisterLogic';
import { NpcCounterattackLogic } from '../events/NpcCounterattackLogic';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { Page } from '../ui/framework/Page';
import { CityData } from '../worldmap/CityData';
import { LegionData, LegionUpgrade } from './LegionData';
import { LegionLogic } from './LegionLogic';
import { type LegionMission_DailyItem, MissionKind } from './LegionMission_Daily';
import type { LegionMission_PersonItem } from './LegionMission_Person';
import { fillMarkedRewards, PERFECT_MARK, PERFECT_OWN_MARK } from './markedRewards';
import { earnsPerfect } from './personMissions';

const TAB_TITLES: readonly TextId[] = [601211, 601212, 601213, 601214, 601788];
const LEVEL_TAB = 2;
const GIFTS_TAB = 3;
const CRUSADE_TAB = 4;
const MISSIONS_OPEN_TEXT = 601858;
const LEVEL_UP_TEXT = 601859;
const CITIES_AND_RANK_TEXT = 601689;
const NO_MAIN_CITY_TEXT = 601553;
const READY_TEXT = 601490;
const NO_OTHER_MEMBERS_TEXT = 915;
const CITY_TEXTS = [601264, 601265, 601266, 601266] as const;
const CITY_FIELDS = ['text_city1', 'text_city2', 'text_city3', 'text_city4'] as const;
const QUOTA_COLUMNS = ['city1num', 'city2num', 'city3num', 'city4num'] as const;
const DOMINION_LEFT_TEXT = 9900179;
const PRESTIGE_TEXT = 601650;
const MISSION_TABS = [601603, 601604] as const;
const NEXT_PUBLIC_TEXT = 601626;
const NEXT_PRIVATE_TEXT = 601625;
const LEFT_TODAY_TEXT = 601723;
const { WAR_STARTS_IN: STARTS_IN, WAR_ENDS_IN: ENDS_IN } = Text;
const LAST_RESULT_TEXT = 601425;
const UNRANKED_TEXT = 601427;
const OPENS_AT_TEXT = 601540;
const PERSONAL_TASKS_TYPE = 4;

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

/** Overview of the legion, with buttons to its common activities. */
export class LegionInterior extends Page<'Legion/LegionInterior'> {
  private daily: LegionMission_DailyItem[] = [];
  private personal: LegionMission_PersonItem[] = [];
  private readonly missionBlock = this.view.getChild('com_task');

  constructor() {
    super('Legion/LegionInterior');
    const { view, missionBlock: block } = this;
    const press = {
      btn_flag: () => openPanel(P.LEGION_INTERIOR_FLAG),
      btn_notice: () => openPanel(P.LEGION_INTERIOR_NOTICE),
      btn_call: LegionLogic.sendResetRecruit,
      btn_mail: writeToAll,
      btn_find: () => GameEventManager.event(E.LEGION_MAP_JUMP, LegionData.inst.m_nMainCityID),
      btn_see_rank: () => openPanel(P.TOTAL_RANK, { tab: 2, idx: 3 }),
      btn_level_help: () => openPanel(P.LEGION_UP_LEVEL),
      btn_dynasty: () => this.toDynasty(),
    } as const;
    for (const [name, action] of Object.entries(press)) view.getChild(name as keyof typeof press).onClick(this, action);
    view.getChild('btn_rule_help').onClick(this, () =>
      openPanel(P.COMMON_DESCRIPTIONWINDOW, {
        str: TemplateReader.getLanguageById2(
          DOMINION_LEFT_TEXT,
          CityData.getMaxDominateNum() - CityData.getDominateNum(),
        ),
        button: view.getChild('btn_rule_help'),
      }),
    );
    view.getChild('btn_help').onClick(this, () => explain(Text.KING_WAR_HELP, view.getChild('btn_help')));
    const tabs = view.getChild('lst_tab');
    tabs.setRenderer(this, this.drawTab);
    tabs.on('clickitem', this, (item: UiOf<'Legion/affair_tab'>) => this.openTab(tabs.children.indexOf(item)));
    const kinds = block.getChild('lst_tab');
    kinds.setRenderer(this, (index: number, item: UiOf<'Legion/mission_block.lst_tab_item'>) => {
      item.getChild('title').text = TemplateReader.getLanguageById(MISSION_TABS[index]);
    });
    kinds.numItems = MISSION_TABS.length;
    kinds.selectedIndex = 0;
    kinds.on('clickitem', this, () => {
      this.updateMissionList();
      if (block.getChild('lis_task').numItems) block.getChild('lis_task').scrollToView(0);
    });
    const missions = block.getChild('lis_task');
    missions.setVirtual();
    missions.itemProvider = () => `ui://Legion/${this.isPersonal ? 'com_task_infor2' : 'com_task_infor'}`;
    missions.setRenderer(this, this.drawMission);
    block
      .getChild('btn_next2')
      .onClick(this, () =>
        this.isPersonal
          ? openPanel(P.TASK_DLG, { taskType: PERSONAL_TASKS_TYPE })
          : openPanel(P.LEGION_MISSION, { tab: 0 }),
      );
  }

  override onDisplay(): boolean {
    super.onDisplay();
    const { view } = this;
    const writes = !CharData.isDisableTextFun();
    view.getChild('btn_notice').enabled = view.getChild('btn_mail').enabled = writes;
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

  update(): void {
    const { view } = this;
    const { inst } = LegionData;
    const level = inst.levelRow;
    view.getChild('btn_see_rank').visible = FunctionManage.inst.IsOpen(FunctionManageIdx.ALL_RANK);
    view.getChild('lst_tab').numItems = TAB_TITLES.length;
    view.getChild('btn_flag').touchable = inst.factionJudge('flag');
    LegionLogic.updateLeginFlag(view.getChild('btn_flag'), inst.m_strFlagInfo, false, inst.m_nID);
    view.getChild('text_name').text = ComFunConfig.getFormatName(inst.legionFlagName, inst.legionName);
    view.getChild('btn_mail').visible = inst.factionJudge('mail');
    view.getChild('gp_notice_btn').visible = inst.factionJudge('memo');
    view.getChild('text_rank_infor').text = rankByCities();
    view.getChild('text_legion_name').text = inst.m_aryMember.find(({ m_nJob }) => m_nJob === 1)?.m_strName ?? '';
    view.getChild('text_member_number').text = ComFunConfig.frameColorCurrAndMax(
      inst.m_aryMember.length,
      level?.max ?? 0,
    );
    view.getChild('text_level').text = TemplateReader.getLanguageById(Text.LEVEL_WORD) + inst.legionLevel;
    view.getChild('text_rank').text = String(inst.m_nLegionRank);
    view.setPage('c_max', inst.nextLevel ? 0 : 1);
    const bar = view.getChild('bar_exc');
    bar.max = inst.nextLevel?.exp ?? 100;
    bar.value = inst.nextLevel ? inst.legionExp : 100;
    bar.text = `${bar.value}/${bar.max}`;
    QUOTA_COLUMNS.forEach((quota, i) => {
      view.getChild(CITY_FIELDS[i]).text = TemplateReader.getLanguageById2(
        CITY_TEXTS[i],
        CityData.getHaveCityValue(i + 1),
        level?.[quota],
      );
    });
    view.getChild('text_rule_num').text = ComFunConfig.frameColorCurrAndMax(
      CityData.getDominateNum(),
      CityData.getMaxDominateNum(),
    );
    const mainCity = TemplateReader.getTemplateById(TemplateReader.CITY, inst.m_nMainCityID);
    view.setPage('main', mainCity ? 1 : 0);
    view.getChild('btn_find').visible = !!mainCity;
    view.getChild('text_main_city').text = mainCity?.name ?? TemplateReader.getLanguageById(NO_MAIN_CITY_TEXT);
    view.getChild('text_notice').text = inst.m_strNotice;
    const missions = inst.m_aryLegionMissionGetLv ?? [];
    view.getChild('text_level_num').text = `${missions.filter(({ state }) => state > 0).length}/${missions.length}`;
    this.updateMissionList();
    this.updateTime();
  }

  // Tabs of the common activities

  private drawTab(index: number, item: UiOf<'Legion/affair_tab'>): void {
    const upgrade = index === LEVEL_TAB ? LegionData.isLegionUpExpMullDot() : 0;
    const crusade = index === CRUSADE_TAB ? LegionLogic.getTFShowBubbleState() : 0;
    item.name = `affair_${index}`;
    item.setPage('cState', index);
    item.getChild('title').text = TemplateReader.getLanguageById(TAB_TITLES[index]);
    item.setPage('c_bubble', upgrade ? 2 : 0);
    item.getChild('title1').text = TemplateReader.getLanguageById(
      upgrade === LegionUpgrade.MISSIONS_OPEN ? MISSIONS_OPEN_TEXT : LEVEL_UP_TEXT,
    );
    item.setPage('c_crusade', crusade);
    item.showRedPoint(
      (index === 0 && LegionData.isHelpShowRedDot()) ||
        (index === GIFTS_TAB && LegionData.isGiftShowRedDot()) ||
        (index === CRUSADE_TAB && !crusade && LegionLogic.isTFShowRedDot()),
    );
  }

  private openTab(index: number): void {
    const found = { cityID: 0 };
    if (index === 0) openPanel(P.LEGION_INTERIOR_HELP);
    else if (index === 1) openPanel(P.LEGION_BAOKU, { tab: 1 });
    else if (index === LEVEL_TAB) openPanel(P.LEGION_UP_LEVEL);
    else if (index === GIFTS_TAB) openPanel(P.LEGION_INTERIOR_GIFT);
    else openPanel(P.LEGION_TF, LegionLogic.getTFShowBubbleState(found) ? { tab: found.cityID } : {});
  }

  // Missions of the legion and of the player

  private get isPersonal(): boolean {
    return this.missionBlock.getController('c_tab').selectedIndex === 1;
  }

  private updateMissionList(): void {
    const { missionBlock: block, isPersonal } = this;
    const { m_pLegionMission_Daily, m_pLegionMission_Person, m_pLegionMission_Prestige } = LegionData.inst;
    const { aryItem, completeValue } = m_pLegionMission_Person;
    const missionsPerDay = TemplateReader.getTemplateById(TemplateReader.USERLV, CharData.lv)?.factionMissionNum ?? 0;
    const away = aryItem.filter(({ aryHeroID }) => aryHeroID.length).reverse();
    this.daily = m_pLegionMission_Daily.getSortTask();
    this.personal = [...away, ...aryItem.filter(({ aryHeroID }) => !aryHeroID.length)];
    const isBack = away.some(({ finishTime }) => finishTime <= CharData.time);
    block.setPage('c_over', isPersonal && completeValue >= missionsPerDay && !away.length);
    block.getChild('btn_next2').showRedPoint(isPersonal && isBack);
    block.getChild('text_stage').text = TemplateReader.getLanguageById(MISSION_TABS[isPersonal ? 1 : 0]);
    block.getChild('text_num').text = TemplateReader.getLanguageById2(
      PRESTIGE_TEXT,
      m_pLegionMission_Prestige.prestige,
    );
    block.getChild('text_time').text = TemplateReader.getLanguageById2(
      LEFT_TODAY_TEXT,
      Math.max(0, missionsPerDay - completeValue),
      missionsPerDay,
    );
    const count = isPersonal ? this.personal.length : this.daily.length;
    block.getChild('lis_task').numItems = count;
    block.getChild('text_none').visible = !count && block.getController('c_over').selectedIndex === 0;
  }

  private drawMission(index: number, item: DailyRow | PersonRow): void {
    if (this.isPersonal) this.drawPersonal(this.personal[index], item as PersonRow);
    else this.drawDaily(this.daily[index], item as DailyRow);
  }

  private drawDaily(mission: LegionMission_DailyItem, item: DailyRow): void {
    const { settlementTime, type, name, aryCity, perfectReward: perfect } = mission;
    const now = CharData.time;
    item.setPage('c_state', settlementTime ? 0 : 1);
    const city = cityName(aryCity[0]?.[0]);
    const done = aryCity.filter(([, state]) => state === 1).length;
    const title = type === MissionKind.PUBLIC ? name : TemplateReader.getLanguageById2(Text.HOLD, city);
    item.getChild('text_name').text = settlementTime
      ? title + (aryCity.length ? ` (${ComFunConfig.frameColorCurrAndNeed(done, aryCity.length)})` : '')
      : TemplateReader.getLanguageById2(type === MissionKind.PUBLIC ? NEXT_PUBLIC_TEXT : NEXT_PRIVATE_TEXT, '');
    const until = (text: TextId, time: number) =>
      TemplateReader.getLanguageById2(text, ComFunConfig.frameTime(Math.max(0, time - now)));
    item.getChild('text_missiontime1').text = until(Text.MISSIONS_END_IN, settlementTime);
    item.getChild('text_missiontime2').text = until(Text.MISSION_OPENS_IN, mission.refreshTime);
    fillMarkedRewards(item.getChild('list_rewards'), mission.getReward(), {
      perfect,
      mark: PERFECT_MARK,
    });
  }

  private drawPersonal(mission: LegionMission_PersonItem, item: PersonRow): void {
    const { row } = mission;
    const now = CharData.time;
    const { aryHeroID, finishTime } = mission;
    item.setPage('c_state', !aryHeroID.length ? 0 : now >= finishTime ? 2 : 1);
    item.getChild('text_name').text = row.name;
    item.getChild('text_name').color = ResConfig.getTxtQulityColor(row.quality);
    item.getChild('text_finishtime').text = TemplateReader.getLanguageById2(
      Text.BACK_IN,
      ComFunConfig.frameTime(Math.max(0, finishTime - now)),
    );
    const perfect = earnsPerfect(mission) ? row.rewards_perfect : '';
    const rewards = [perfect, row.rewards].filter(Boolean).join(',');
    fillMarkedRewards(item.getChild('list_rewards'), rewards, { perfect, mark: PERFECT_OWN_MARK });
  }

  // Waiting times, updated every second

  private updateTime(): void {
    const { view } = this;
    const { inst } = LegionData;
    const now = CharData.time;
    LegionLogic.reloadDeclarations();
    const secondsToWait = inst.legionRecruitTime - now;
    const calls = inst.factionJudge('worldInvite');
    view.getChild('btn_call').visible = view.getChild('text_call_time').visible = calls;
    view.getChild('btn_call').enabled = secondsToWait <= 0;
    view.getChild('text_call_time').text =
      secondsToWait > 0 ? ComFunConfig.frameTimeFM(secondsToWait) : TemplateReader.getLanguageById(READY_TEXT);
    if (this.missionBlock.getChild('lis_task').numItems) this.missionBlock.getChild('lis_task').refreshVirtualList();
    this.updateDynasty();
  }

  private updateDynasty(): void {
    const { view } = this;
    const { inst } = DynastyLogic;
    const function_ = FunctionManageIdx.DYNASTY_HEGMONY;
    const isReached = FunctionManage.inst.IsOpen(function_);
    const inSeason = ManageBasis.CrossServerLogic.isCrossService();
    const isDelayed = NpcCounterattackLogic.inst.isBeforeThrone();
    const isOpen = isReached && !inSeason && !isDelayed;
    view.setPage('state', isOpen ? 0 : 1);
    view.getChild('btn_dynasty').visible = isOpen;
    view.getChild('text_dy_locked').text = isReached
      ? TemplateReader.getLanguageById(inSeason ? Text.NOT_IN_SEASON : Text.AFTER_COUNTERATTACK)
      : TemplateReader.getLanguageById2(OPENS_AT_TEXT, FunctionManage.inst.getOpenLV(function_));
    if (!isOpen) return;
    const now = CharData.time;
    const button = view.getChild('btn_dynasty');
    if (ManageBasis.ActivityLogic?.getDataByDefineType(ActivityDefineType.DYNASTY) && now < inst.getEndTime()) {
      const start = inst.getStarTime();
      const secondsLeft = Math.ceil((now < start ? start : inst.getEndTime()) - now);
      view.setPage('Dynasty', 0);
      view.getChild('text_dy_time').text = TemplateReader.getLanguageById2(
        now < start ? STARTS_IN : ENDS_IN,
        ComFunConfig.frameTime(secondsLeft),
      );
      button.title = TemplateReader.getLanguageById(Text.DYNASTY);
      return;
    }
    const rank = inst.m_data.getLastRank(LegionData.inst.legionID);
    view.setPage('Dynasty', inst.m_data.aryLastGroup.length ? 1 : 2);
    view.getChild('text_dy_num').text = rank ? String(rank) : TemplateReader.getLanguageById(UNRANKED_TEXT);
    view.getChild('text_fy_name').text = MinisterLogic.inst.getMinisterDataByMinisterID(1)?.playerName ?? '';
    button.title = TemplateReader.getLanguageById(rank ? LAST_RESULT_TEXT : Text.DYNASTY);
  }

  private toDynasty(): void {
    const rank = DynastyLogic.inst.m_data.getLastRank(LegionData.inst.legionID);
    if (this.view.getController('Dynasty').selectedIndex === 1 && rank)
      openPanel(P.HMAP_SHOW_SCOREDETAIL, { showType: 1 });
    else ManageBasis.PanelManage.Jump(`-1:${P.AC_EVENT}`, 'tab:3,close:1,reopen:0', this);
  }
}

function writeToAll(): void {
  if (LegionData.inst.m_aryMember.length <= 1) prompt(NO_OTHER_MEMBERS_TEXT);
  else openPanel(P.MAIL_WRITE_WND, { type: 2 });
}

/** Number of the legion's cities, and its rank by that number. */
function rankByCities(): string {
  const holders = LegionLogic.getLegionCityInfo();
  const at = holders.findIndex(({ legionID }) => legionID === LegionData.inst.legionID);
  return TemplateReader.getLanguageById2(CITIES_AND_RANK_TEXT, at < 0 ? 0 : holders[at].value, at < 0 ? '--' : at + 1);
}
