import { explain } from '../core/explain';
import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { WriteTo } from '../social/mailRecords';
import { Page } from '../ui/framework/Page';
import { CityData } from '../worldmap/CityData';
import { LegionData } from './LegionData';
import { LegionLogic } from './LegionLogic';
import { LegionMissionBlock } from './LegionMissionBlock';
import { toDynasty, updateDynasty } from './throneWarBlock';
import { IN_WINDOW } from './legionNames';
import { Job } from './postRules';
import { drawAffair, openAffair, AFFAIR_COUNT } from './affairTabs';
import { showCities } from './citiesBlock';

const READY_TEXT = 601490;
const NO_OTHER_MEMBERS_TEXT = 915;
const DOMINION_LEFT_TEXT = 9900179;
/** Opens the rankings on the legions with the most cities. */
const RANKING_BY_CITIES = { tab: 2, idx: 3 };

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

/**
 * Overview of the legion: its name and level, its cities, its missions, the throne war, and buttons to its common
 * activities. `update` redraws all blocks after each event that can change them, and `updateTime` the waiting times
 * each second.
 */
export class LegionInterior extends Page<'Legion/LegionInterior'> {
  private readonly missions = new LegionMissionBlock(this.view.getChild('com_task'));

  constructor() {
    super('Legion/LegionInterior');
    const { view } = this;
    const actions = {
      btn_flag: () => openPanel(P.LEGION_INTERIOR_FLAG),
      btn_notice: () => openPanel(P.LEGION_INTERIOR_NOTICE),
      btn_call: LegionLogic.sendResetRecruit,
      btn_mail: writeToAll,
      btn_find: () => GameEventManager.event(E.LEGION_MAP_JUMP, LegionData.inst.m_nMainCityID),
      btn_see_rank: () => openPanel(P.TOTAL_RANK, RANKING_BY_CITIES),
      btn_level_help: () => openPanel(P.LEGION_UP_LEVEL),
      btn_dynasty: () => toDynasty(view, this),
      btn_rule_help: () => this.explainDominion(),
      btn_help: () => explain(Text.KING_WAR_HELP, view.getChild('btn_help')),
    } as const;
    for (const [button, action] of Object.entries(actions))
      view.getChild(button as keyof typeof actions).onClick(this, action);

    const affairs = view.getChild('lst_tab');
    affairs.setRenderer(this, drawAffair);
    affairs.on('clickitem', this, (item: UiOf<'Legion/affair_tab'>) => openAffair(affairs.children.indexOf(item)));
  }

  /** Says how much dominion the legion has left for further cities. */
  private explainDominion(): void {
    const dominionLeft = CityData.getMaxDominateNum() - CityData.getDominateNum();
    openPanel(P.COMMON_DESCRIPTIONWINDOW, {
      str: TemplateReader.getLanguageById2(DOMINION_LEFT_TEXT, dominionLeft),
      button: this.view.getChild('btn_rule_help'),
    });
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
    view.getChild('lst_tab').numItems = AFFAIR_COUNT;
    view.getChild('text_notice').text = inst.m_strNotice;
    const mayWriteNotice = inst.factionJudge('memo');
    view.getChild('gp_notice_btn').visible = mayWriteNotice;
    view.getChild('btn_mail').visible = inst.factionJudge('mail');

    this.showNameAndMembers();
    this.showLevel();
    showCities(view);
    this.missions.updateMissionList();
    this.updateTime();
  }

  /** Shows the legion's flag, name and rank, its leader, and how many members it has and may have. */
  private showNameAndMembers(): void {
    const { view } = this;
    const { inst } = LegionData;
    const leader = inst.m_aryMember.find(({ m_nJob }) => m_nJob === Job.LEADER);
    const mostMembers = inst.levelRow?.max ?? 0;
    const flag = view.getChild('btn_flag');
    const mayChangeFlag = inst.factionJudge('flag');
    flag.touchable = mayChangeFlag;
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

  /** Called every second: the page shows waiting times. */
  private updateTime(): void {
    const { view } = this;
    const { inst } = LegionData;
    // Requests the legion's data if it may declare another war by now.
    LegionLogic.reloadDeclarations();
    this.missions.updateTimes();
    // Shows the war for the throne.
    updateDynasty(view);

    // When officers can send a recruitment message to the world chat again.
    const secondsToWait = inst.legionRecruitTime - CharData.time;
    const mayRecruit = inst.factionJudge('worldInvite');
    view.getChild('btn_call').visible = view.getChild('text_call_time').visible = mayRecruit;
    view.getChild('btn_call').enabled = secondsToWait <= 0;
    view.getChild('text_call_time').text =
      secondsToWait > 0 ? ComFunConfig.frameTimeFM(secondsToWait) : TemplateReader.getLanguageById(READY_TEXT);
  }
}

function writeToAll(): void {
  if (LegionData.inst.m_aryMember.length <= 1) prompt(NO_OTHER_MEMBERS_TEXT);
  else openPanel(P.MAIL_WRITE_WND, { type: WriteTo.LEGION });
}
