import { explain } from '../core/explain';
import { ActivityLogic } from '../activity/ActivityLogic';
import { BattleType } from '../core/BattleType';
import { ComFunConfig } from '../core/ComFunConfig';
import type { ComPublicData } from '../core/ComPublicData';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import { HeroData } from '../hero/heroes/HeroData';
import { CharData } from '../player/CharData';
import { ChatLogic } from '../social/ChatLogic';
import { ChatTypeInterface } from '../social/ChatTypeInterface';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { ComSlot } from '../ui/widgets/ComSlot';
import { teamName } from '../ui/widgets/teamName';
import { LimitArenaBerth } from './LimitArenaBerth';
import { LimitArenaMap } from './LimitArenaMap';
import { ArenaStatus, getLeitaiIdByStr, BERTHS, TEAMS, TeamStatus } from './limitArenaRules';
import { LimitTimeArenaData, RewardState } from './LimitTimeArenaData';
import { type FightPoints, LimitTimeArenaLogic } from './LimitTimeArenaLogic';

const ACTIVITY_ID = 141;
/** Id of the activity plan whose last winners are shown while no contest is announced. */
const DEFAULT_PLAN = 166;
const HELP_TEXT = 9900248;
const NOT_RUNNING_TEXT = 110318;
const STARTS_IN_TEXT = 110315;
const ENDS_IN_TEXT = 110316;
const CLOSED_TEXT = 110319;
const STATUS_TEXTS: readonly TextId[] = [110287, 110288, 110289, 110290, 110305];
const NOT_RUNNING_PAGE = 5;
const SHOWN_PLACES = 3;
const OWN_COLOUR = '#54FFA0';
const OTHER_COLOUR = '#CDEBF2';

/**
 * Main window of the contest: three berths (positions to take and hold), the teams on their way there, and the player's
 * three teams.
 */
export class LimitTimeArenaMain extends QF_Dialog<'AcEvent/Leitaimain'> {
  private m_curTeam = 0;
  /** The player has sent a team since the window opened, so the hint on how to do that is hidden. */
  private m_flagBat = false;
  private readonly map: LimitArenaMap;
  private readonly berths: LimitArenaBerth[];
  private readonly chat = new ManageBasis.classes.ChatSimple(this.view);

  constructor() {
    super('AcEvent/Leitaimain');
    const { view } = this;
    this.map = new LimitArenaMap(view.getChild('com_leitaibg'));
    view.getChild('lst_team').setRenderer(this, this.teamRender);
    view.getChild('lst_rankph').setRenderer(this, this.rankRender);
    view.getChild('btn_team').onClick(this, this.openTeam);
    view.getChild('btn_reward').onClick(this, this.openPaihang);
    view.getChild('com_mission').onClick(this, this.claim);
    view.getChild('com_dialog').onClick(this, () => this.selectTeam(0));
    this.berths = BERTHS.map((target, i) => {
      const berth = new LimitArenaBerth(view.getChild(`com_leitai${i + 1}` as 'com_leitai1'), i);
      view.getChild('com_choose').getChild(`btn_Leitai${target}`).onClick(this, this.onClickBattle, [target]);
      berth.view.getChild('img_touch').onClick(this, this.openTargetInfo, [target]);
      return berth;
    });
  }

  private get contest(): LimitTimeArenaData {
    return LimitTimeArenaData.inst;
  }

  override onClickHelp(): void {
    this.selectTeam(0);
    explain(HELP_TEXT, this.m_btnHelp);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.selectTeam(0);
    this.m_flagBat = false;
    const on = (types: E[], method: () => void) => types.forEach((type) => GameEventManager.on(type, this, method));
    on([E.ACT_LIMIT_ARENA_INFO_UPDATE], this.updateAll);
    on([E.ACT_LIMIT_ARENA_TEAM_UPDATE, E.ACT_LIMIT_ARENA_MYPOINT_UPDATE], this.update);
    on([E.SCENE_CHANGE_COMPLETE], this.SceneChange);
    on([E.ACT_LIMIT_ARENA_MYREWARD_UPDATE, E.ACT_LIMIT_ARENA_TARGE_UPDATE, E.ACT_LIMIT_ARENA_RANK_UPDATE], this.update);
    on([E.EVENT_PUBLIC_TIMER_1S], this.timeUpdate);
    on([E.CHAT_UPDATE, E.CHAT_TYPE_UPDATE], this.showChatMessage);
    GameEventManager.on(E.ACT_LIMIT_ARENA_TARGE_POINTUP, this, (points: FightPoints) =>
      this.berths[getLeitaiIdByStr(points.target)]?.showPointFly(points),
    );
    GameEventManager.on(E.ACT_LIMIT_ARENA_TARGE_SHOW, this, (target: string) =>
      this.berths[getLeitaiIdByStr(target)]?.showHuanjiangAni(),
    );
    GameEventManager.on(E.ACT_LIMIT_ARENA_BERTH_SHOW, this, (from: string) => this.map.showBerthAni(from));
    GameEventManager.on(E.ACTIVITY_RANKLOG, this, (planId: number) => {
      if (planId === this.plan) LimitTimeArenaLogic.refLastTarget(planId);
    });
    timer.frameLoop(1, this, this.moveTeams);
    for (const berth of this.berths) berth.reset();
    this.chat.onDisplay();
    this.showChatMessage();
    this.updateAll();
    LimitTimeArenaLogic.sendLimitArenaInfo(false);
    return true;
  }

  override socketReconnect(): void {
    LimitTimeArenaLogic.sendLimitArenaInfo(false);
  }

  override onHide(): void {
    super.onHide();
    this.map.clear();
    this.chat.onHide();
  }

  private get activity() {
    return ActivityLogic.inst.getDataByDefineID(ACTIVITY_ID);
  }

  private get plan(): number {
    return this.activity?.planId ?? DEFAULT_PLAN;
  }

  private moveTeams(): void {
    const fights = this.map.AtkHeroTimeUP();
    for (const { view, target } of this.berths) {
      const clash = view.getChild('ani_battle');
      if (clash.visible !== fights.has(target)) clash.visible = clash.playing = fights.has(target);
    }
  }

  private SceneChange(): void {
    this.map.clear();
    for (const berth of this.berths) berth.reloadFigure();
  }

  /** Draws the whole window. After the contest, also requests the winners. */
  private updateAll(): void {
    if (this.contest.m_status === ArenaStatus.CLOSED) ActivityLogic.getActRankLog(this.plan);
    this.update();
  }

  private update(): void {
    this.updateTarget();
    this.updateMyreward();
    this.view.getChild('lst_team').numItems = TEAMS;
    this.view.getChild('lst_rankph').numItems = SHOWN_PLACES + 2;
    this.timeUpdate();
  }

  private timeUpdate(): void {
    const { activity } = this;
    const now = CharData.time;
    const countdownTo = (time: number) => ComFunConfig.frameTime(Math.ceil(time - now));
    this.view.getChild('text_time').text =
      activity && activity.startTime > now
        ? TemplateReader.getLanguageById2(STARTS_IN_TEXT, countdownTo(activity.startTime))
        : activity && activity.endTime > now
          ? TemplateReader.getLanguageById2(ENDS_IN_TEXT, countdownTo(activity.endTime))
          : TemplateReader.getLanguageById(CLOSED_TEXT);
    this.view.getChild('lst_team').numItems = TEAMS;
    this.updateTarget();
    for (const berth of this.berths) berth.timeUpdate();
  }

  private updateTarget(): void {
    const choice = this.view.getChild('com_choose');
    for (const berth of this.berths) {
      berth.show();
      const isOwn = this.contest.m_targetList.get(berth.target)?.playerUid === CharData.playerUid;
      choice.getChild(`btn_Leitai${berth.target}` as 'btn_LeitaiA').enabled = !isOwn;
    }
  }

  /** Shows the newest message of the world chat over its author, if he holds a berth. */
  private showChatMessage(): void {
    const line = ChatLogic.m_data.m_mapClientData.get(ChatTypeInterface.CHAT_TYPE_WORLD)?.at(-1);
    for (const berth of this.berths) berth.receiveMessage(line);
  }

  // Teams

  private teamRender(index: number, item: UiOf<'AcEvent/Leitaimain.lst_team_item'>): void {
    const team = this.contest.MapHero[index];
    const status = this.contest.getStatusTypeByLimitTimeArena(team);
    const firstHero = HeroData.getHeroByUid(Number(team?.heros.find((uid) => Number(uid) > 0) ?? 0));
    item.name = `team_${index + 1}`;
    item.setPage('c_lst', this.contest.m_status === ArenaStatus.RUNNING ? status : NOT_RUNNING_PAGE);
    item.getChild('text_team').text = teamName(index);
    item.getChild('loader_content').url = firstHero ? ResConfig.getHeroHeadUrl(firstHero.id) : '';
    item.getChild('lod_quality').visible = !!firstHero;
    if (firstHero) ComFunConfig.getzZICON(item.getChild('lod_quality'), firstHero.potential);
    item.getChild('gp_tips').alpha = this.m_flagBat ? 0 : 1;
    item.getChild('lod_bg').url = ComSlot.ICON_BG[(firstHero?.potential ?? 0) + 1];
    item.getChild('text_lst').text = TemplateReader.getLanguageById(STATUS_TEXTS[status]);
    item.getChild('text_time').text = team ? `${this.contest.restLeft(team)} s` : '';
    item.getChild('btn_click').offAll(this);
    item.getChild('btn_click').onClick(this, this.onClickTeam, [index + 1]);
  }

  private selectTeam(team: number): void {
    this.m_curTeam = team;
    this.view.getChild('com_choose').visible = team > 0;
    if (team) this.view.getChild('com_choose').getTransition('ani_btn').play();
  }

  private onClickTeam(team: number): void {
    const status = this.contest.getStatusTypeByLimitTimeArena(this.contest.MapHero[team - 1]);
    const isReady = status === TeamStatus.READY || status === TeamStatus.STATIONED;
    if (this.contest.m_status === ArenaStatus.CLOSED) prompt(NOT_RUNNING_TEXT);
    else if (status === TeamStatus.EMPTY) this.openTeam();
    else if (status === TeamStatus.RESTING) prompt(Text.TEAM_RESTS);
    this.selectTeam(isReady && this.m_curTeam !== team && this.contest.m_status !== ArenaStatus.CLOSED ? team : 0);
  }

  private onClickBattle(target: string): void {
    const team = this.m_curTeam;
    const status = this.contest.getStatusTypeByLimitTimeArena(this.contest.MapHero[team - 1]);
    this.selectTeam(0);
    if (this.contest.m_status !== ArenaStatus.RUNNING) prompt(NOT_RUNNING_TEXT);
    else if (status === TeamStatus.EMPTY) this.openTeam();
    else if (status === TeamStatus.RESTING) prompt(Text.TEAM_RESTS);
    else {
      this.m_flagBat = true;
      LimitTimeArenaLogic.sendGetArenaOnAtkUp(team, target, status === TeamStatus.STATIONED ? 1 : 0);
    }
  }

  private openTeam(): void {
    this.selectTeam(0);
    if (this.contest.m_status === ArenaStatus.CLOSED) prompt(NOT_RUNNING_TEXT);
    else openPanel(P.LIMIT_TIME_ARENA_TEAM, { param: BattleType.COMBAT_TYPE_LIMIT_ARENA });
  }

  private openTargetInfo(target: string): void {
    this.selectTeam(0);
    if (this.contest.m_status === ArenaStatus.RUNNING) LimitTimeArenaLogic.sendGetTargetInfoInfo(target);
    else openPanel(P.LIMIT_TIME_ARENA_DETAIL);
  }

  // Ranking and rewards

  private rankRender(index: number, item: UiOf<'AcEvent/Leitaimain.lst_rankph_item'>): void {
    const texts = (rank: string, name: string, points: string, color = OTHER_COLOUR) => {
      for (const [child, text] of [
        ['text_rank', rank],
        ['text_name', name],
        ['text_num', points],
      ] as const)
        Object.assign(item.getChild(child), { text, color });
    };
    item.setPage('c_tab', index ? 2 - (index % 2) : 0);
    item.offClick(this, this.openPaihang).onClick(this, this.openPaihang);
    if (!index)
      texts(
        TemplateReader.getLanguageById(Text.RANK),
        TemplateReader.getLanguageById(Text.NAME),
        TemplateReader.getLanguageById(105140),
      );
    else if (index > SHOWN_PLACES) {
      const own = this.contest.m_rank || '--';
      texts('', TemplateReader.getLanguageById2(Text.MY_PLACE, own), String(this.contest.m_point));
    } else {
      const { name, power, playerUid } = this.contest.getRankData(index);
      const points = power ? ComFunConfig.frameValue2(power) : '--';
      texts(String(index), name, points, playerUid === CharData.playerUid ? OWN_COLOUR : OTHER_COLOUR);
    }
  }

  private openPaihang(): void {
    this.selectTeam(0);
    if (this.contest.m_status === ArenaStatus.RUNNING) LimitTimeArenaLogic.sendLimitArenaRank();
    else openPanel(P.LIMIT_TIME_ARENA_RANK);
  }

  private updateMyreward(): void {
    const reward = this.contest.getCanGetPiontReward();
    const box = this.view.getChild('com_mission');
    this.view.getChild('btn_reward').showRedPoint(this.contest.getRedLimitTimeArenaRank());
    box.visible = !!reward && reward.state !== RewardState.TAKEN;
    if (!reward) return;
    const [first = ''] = splitList(reward.row.rewards);
    const [, , count] = first.split(':');
    ComSlot.setComSlot(box.getChild('slot_place').getChild('com_slot_hero'), first, false).setOnClick(false);
    box.getChild('text_num2').text = count ? `×${count}` : '';
    box.setPage('c_finish', reward.state === RewardState.READY);
    box.getChild('text_title').text = TemplateReader.getLanguageById2(
      Text.POINTS_SO_FAR,
      ComFunConfig.frameColorCurrAndNeed2(this.contest.m_point, reward.row.integral),
    );
  }

  private claim(): void {
    const reward = this.contest.getCanGetPiontReward();
    this.selectTeam(0);
    if (reward?.state === RewardState.READY) LimitTimeArenaLogic.sendGetSelfAward(reward.row.id);
    else openPanel(P.LIMIT_TIME_ARENA_RANK, { tab: 1 });
  }
}
