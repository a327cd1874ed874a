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
import type { FightPoints } from './limitArenaRecords';
import { ArenaStatus, getLeitaiIdByStr, BERTHS, TEAMS, TeamStatus } from './limitArenaRules';
import { RewardState } from './limitArenaRewards';
import { LimitTimeArenaData } from './LimitTimeArenaData';
import { LimitTimeArenaLogic } from './LimitTimeArenaLogic';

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
const POINTS_TEXT: TextId = 105140;
/** Rows of the small ranking: the headings, the three leaders, and the player himself. */
const HEADING_ROW = 0;
const OWN_ROW = 4;
/** Value of `m_curTeam` if no team is selected. */
const NO_TEAM = 0;
/** Tab of the ranking window with the rewards for points. */
const REWARDS_TAB = 1;
const OWN_COLOUR = '#54FFA0';
const OTHER_COLOUR = '#CDEBF2';

/** Pages of the controller `c_tab` of a row in the small ranking. */
enum RankRow {
  HEADING,
  LIGHT,
  DARK,
}

type TeamItem = UiOf<'AcEvent/Leitaimain.lst_team_item'>;
type RankItem = UiOf<'AcEvent/Leitaimain.lst_rankph_item'>;

/**
 * Main window of the contest: three berths (positions to take and hold), the teams on their way there, and the player's
 * three teams.
 */
export class LimitTimeArenaMain extends QF_Dialog<'AcEvent/Leitaimain'> {
  /** Number of the selected team, from 1 on. */
  private m_curTeam = NO_TEAM;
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
    view.getChild('com_dialog').onClick(this, () => this.selectTeam(NO_TEAM));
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
    this.selectTeam(NO_TEAM);
    explain(HELP_TEXT, this.m_btnHelp);
  }

  /** Shows the berths (positions to take and hold) and the player's teams, and requests their latest state. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.selectTeam(NO_TEAM);
    // Shows the hint on how to send a team.
    this.m_flagBat = false;
    this.listen();
    timer.frameLoop(1, this, this.moveTeams);
    for (const berth of this.berths) berth.reset();
    this.chat.onDisplay();
    this.showChatMessage();
    this.updateAll();
    LimitTimeArenaLogic.reloadInfo();
    return true;
  }

  /** Keeps the window up to date while it is open. */
  private listen(): void {
    const on = (types: E[], method: () => void) => types.forEach((type) => GameEventManager.on(type, this, method));
    on([E.ACT_LIMIT_ARENA_INFO_UPDATE], this.updateAll);
    on([E.ACT_LIMIT_ARENA_TEAM_UPDATE, E.ACT_LIMIT_ARENA_MYPOINT_UPDATE], this.update);
    on([E.SCENE_CHANGE_COMPLETE], this.SceneChange);
    on([E.ACT_LIMIT_ARENA_MYREWARD_UPDATE, E.ACT_LIMIT_ARENA_TARGE_UPDATE, E.ACT_LIMIT_ARENA_RANK_UPDATE], this.update);
    on([E.EVENT_PUBLIC_TIMER_1S], this.timeUpdate);
    on([E.CHAT_UPDATE, E.CHAT_TYPE_UPDATE], this.showChatMessage);
    // The winners of the last contest have arrived.
    GameEventManager.on(E.ACTIVITY_RANKLOG, this, (planId: number) => {
      if (planId === this.plan) LimitTimeArenaLogic.refLastTarget(planId);
    });
    this.followFights();
  }

  /** Plays an animation when a team sets out, when a fight brings points, and when a berth has a new holder. */
  private followFights(): void {
    const {
      ACT_LIMIT_ARENA_BERTH_SHOW: TEAM_SETS_OUT,
      ACT_LIMIT_ARENA_TARGE_POINTUP: POINTS_GAINED,
      ACT_LIMIT_ARENA_TARGE_SHOW: NEW_HOLDER,
    } = E;
    // The berths have the letters A, B and C.
    const berthOf = (letter: string): LimitArenaBerth | undefined => this.berths[getLeitaiIdByStr(letter)];
    GameEventManager.on(TEAM_SETS_OUT, this, (from: string) => this.map.showBerthAni(from));
    GameEventManager.on(POINTS_GAINED, this, (points: FightPoints) => berthOf(points.target)?.showPointFly(points));
    GameEventManager.on(NEW_HOLDER, this, (letter: string) => berthOf(letter)?.showHuanjiangAni());
  }

  override socketReconnect(): void {
    LimitTimeArenaLogic.reloadInfo();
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

  /** Moves the teams that walk to the berths, and shows where a fight takes place. Called every frame. */
  private moveTeams(): void {
    const berthsWithFights = this.map.AtkHeroTimeUP();
    for (const { view, target } of this.berths) {
      const clash = view.getChild('ani_battle');
      const isFight = berthsWithFights.has(target);
      if (clash.visible === isFight) continue;
      clash.visible = isFight;
      clash.rewind();
    }
  }

  /** The change of scene may have removed the pictures of all figures: loads them again. */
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
    this.view.getChild('lst_rankph').numItems = OWN_ROW + 1;
    this.timeUpdate();
  }

  /** Updates the countdown, the player's teams and the berths. Called every second. */
  private timeUpdate(): void {
    this.view.getChild('text_time').text = this.countdownText();
    this.view.getChild('lst_team').numItems = TEAMS;
    this.updateTarget();
    for (const berth of this.berths) berth.timeUpdate();
  }

  /** How long it takes until the contest starts or ends. */
  private countdownText(): string {
    const startTime = this.activity?.startTime ?? 0;
    const endTime = this.activity?.endTime ?? 0;
    const now = CharData.time;
    const countdown = (text: TextId, time: number) =>
      TemplateReader.getLanguageById2(text, ComFunConfig.frameTime(Math.ceil(time - now)));
    if (startTime > now) return countdown(STARTS_IN_TEXT, startTime);
    if (endTime > now) return countdown(ENDS_IN_TEXT, endTime);
    return TemplateReader.getLanguageById(CLOSED_TEXT);
  }

  /** Updates the berths. The player cannot send a team to the berth that he holds himself. */
  private updateTarget(): void {
    const berthButtons = this.view.getChild('com_choose');
    for (const berth of this.berths) {
      berth.show();
      const isOwn = this.contest.m_targetList.get(berth.target)?.playerUid === CharData.playerUid;
      berthButtons.getChild(`btn_Leitai${berth.target}` as 'btn_LeitaiA').enabled = !isOwn;
    }
  }

  /** Shows the newest message of the world chat over its author, if he holds a berth. */
  private showChatMessage(): void {
    const line = ChatLogic.m_data.m_mapClientData.get(ChatTypeInterface.CHAT_TYPE_WORLD)?.at(-1);
    for (const berth of this.berths) berth.receiveMessage(line);
  }

  // Teams

  /** Draws one of the player's teams, with its first hero and what it is doing. */
  private teamRender(index: number, item: TeamItem): void {
    const team = this.contest.MapHero[index];
    const status = this.contest.getStatusTypeByLimitTimeArena(team);
    const isRunning = this.contest.m_status === ArenaStatus.RUNNING;
    item.name = `team_${index + 1}`;
    item.setPage('c_lst', isRunning ? status : NOT_RUNNING_PAGE);
    item.getChild('text_team').text = teamName(index);
    item.getChild('text_lst').text = TemplateReader.getLanguageById(STATUS_TEXTS[status]);
    item.getChild('text_time').text = team ? `${this.contest.restLeft(team)} s` : '';
    // The tips explain how to send a team, so no team shows them after the player has sent one.
    const { m_flagBat: hasSentAnyTeam } = this;
    item.getChild('gp_tips').alpha = hasSentAnyTeam ? 0 : 1;
    showFirstHero(item, team?.heros ?? []);
    item.getChild('btn_click').offAll(this);
    item.getChild('btn_click').onClick(this, this.onClickTeam, [index + 1]);
  }

  /** Selects a team, and lets the player choose the berth to which it goes. Teams count from 1. */
  private selectTeam(team: number): void {
    this.m_curTeam = team;
    this.view.getChild('com_choose').visible = team !== NO_TEAM;
    if (team !== NO_TEAM) this.view.getChild('com_choose').getTransition('ani_btn').play();
  }

  /**
   * Selects a team that can go to a berth (position to take and hold). A second tap removes the selection. For other
   * teams, says why they cannot go, or lets the player choose their heroes.
   */
  private onClickTeam(team: number): void {
    if (this.contest.m_status === ArenaStatus.CLOSED) {
      this.selectTeam(NO_TEAM);
      prompt(NOT_RUNNING_TEXT);
      return;
    }
    const status = this.statusOf(team);
    const canGo = status === TeamStatus.READY || status === TeamStatus.STATIONED;
    const isSecondTap = this.m_curTeam === team;
    this.selectTeam(canGo && !isSecondTap ? team : NO_TEAM);
    if (status === TeamStatus.EMPTY) this.openTeam();
    else if (status === TeamStatus.RESTING) prompt(Text.TEAM_RESTS);
  }

  private statusOf(team: number): TeamStatus {
    return this.contest.getStatusTypeByLimitTimeArena(this.contest.MapHero[team - 1]);
  }

  /** Sends the selected team to a berth (position to take and hold). A team that holds another one leaves it. */
  private onClickBattle(target: string): void {
    const team = this.m_curTeam;
    const status = this.statusOf(team);
    this.selectTeam(NO_TEAM);
    if (this.contest.m_status !== ArenaStatus.RUNNING) prompt(NOT_RUNNING_TEXT);
    else if (status === TeamStatus.EMPTY) this.openTeam();
    else if (status === TeamStatus.RESTING) prompt(Text.TEAM_RESTS);
    else {
      const leavesBerth = status === TeamStatus.STATIONED;
      // Hides the hint on how to send a team.
      this.m_flagBat = true;
      LimitTimeArenaLogic.sendGetArenaOnAtkUp(team, target, leavesBerth ? 1 : 0);
    }
  }

  /** Opens the window in which the player sets up his teams. He can do that as soon as the contest is being prepared. */
  private openTeam(): void {
    this.selectTeam(NO_TEAM);
    if (this.contest.m_status === ArenaStatus.CLOSED) prompt(NOT_RUNNING_TEXT);
    else openPanel(P.LIMIT_TIME_ARENA_TEAM, { param: BattleType.COMBAT_TYPE_LIMIT_ARENA });
  }

  /** Shows the holder of a berth and the attacks on him. */
  private openTargetInfo(target: string): void {
    this.selectTeam(NO_TEAM);
    if (this.contest.m_status === ArenaStatus.RUNNING) LimitTimeArenaLogic.sendGetTargetInfoInfo(target);
    else openPanel(P.LIMIT_TIME_ARENA_DETAIL);
  }

  // Ranking and rewards

  /** Draws a row of the small ranking: the headings, the three leaders, or the player himself. */
  private rankRender(index: number, item: RankItem): void {
    item.setPage('c_tab', backgroundOf(index));
    item.offClick(this, this.openPaihang).onClick(this, this.openPaihang);
    if (index === HEADING_ROW) {
      const headings = [Text.RANK, Text.NAME, POINTS_TEXT].map((text) => TemplateReader.getLanguageById(text));
      fillRankRow(item, headings);
    } else if (index === OWN_ROW) {
      const ownPlace = TemplateReader.getLanguageById2(Text.MY_PLACE, this.contest.m_rank || '--');
      fillRankRow(item, ['', ownPlace, String(this.contest.m_point)]);
    } else {
      const { name, power: points, playerUid } = this.contest.getRankData(index);
      const color = playerUid === CharData.playerUid ? OWN_COLOUR : OTHER_COLOUR;
      fillRankRow(item, [String(index), name, points ? ComFunConfig.frameValue2(points) : '--'], color);
    }
  }

  /** Opens the ranking. Its reply opens the window while the contest is running. */
  private openPaihang(): void {
    this.selectTeam(NO_TEAM);
    if (this.contest.m_status === ArenaStatus.RUNNING) LimitTimeArenaLogic.sendLimitArenaRank();
    else openPanel(P.LIMIT_TIME_ARENA_RANK);
  }

  /** Shows the next reward for the player's points, and how many points he needs for it. */
  private updateMyreward(): void {
    const reward = this.contest.getCanGetPiontReward();
    const box = this.view.getChild('com_mission');
    this.view.getChild('btn_reward').showRedPoint(this.contest.getRedLimitTimeArenaRank());
    box.visible = !!reward && reward.state !== RewardState.TAKEN;
    if (!reward) return;
    const [firstItem = ''] = splitList(reward.row.rewards);
    // "type:item:count"
    const [, , count] = firstItem.split(':');
    const showsCount = false;
    ComSlot.setComSlot(box.getChild('slot_place').getChild('com_slot_hero'), firstItem, showsCount).setOnClick(false);
    box.getChild('text_num2').text = count ? `×${count}` : '';
    box.setPage('c_finish', reward.state === RewardState.READY);
    const progress = ComFunConfig.frameColorCurrAndNeed2(this.contest.m_point, reward.row.integral);
    box.getChild('text_title').text = TemplateReader.getLanguageById2(Text.POINTS_SO_FAR, progress);
  }

  /** Claims the next reward for points. If the player has too few, shows him all rewards. */
  private claim(): void {
    const reward = this.contest.getCanGetPiontReward();
    this.selectTeam(NO_TEAM);
    if (reward?.state === RewardState.READY) LimitTimeArenaLogic.sendGetSelfAward(reward.row.id);
    else openPanel(P.LIMIT_TIME_ARENA_RANK, { tab: REWARDS_TAB });
  }
}

/** Shows the portrait of a team's first hero on the background of his quality. */
function showFirstHero(item: TeamItem, heroUids: readonly string[]): void {
  const firstUid = heroUids.find((uid) => Number(uid) > 0) ?? 0;
  const hero = HeroData.getHeroByUid(Number(firstUid));
  item.getChild('loader_content').url = hero ? ResConfig.getHeroHeadUrl(hero.id) : '';
  item.getChild('lod_quality').visible = !!hero;
  if (hero) ComFunConfig.getzZICON(item.getChild('lod_quality'), hero.potential);
  item.getChild('lod_bg').url = ComSlot.ICON_BG[(hero?.potential ?? 0) + 1];
}

function backgroundOf(index: number): RankRow {
  if (index === HEADING_ROW) return RankRow.HEADING;
  return index % 2 ? RankRow.LIGHT : RankRow.DARK;
}

function fillRankRow(item: RankItem, [rank, name, points]: string[], color = OTHER_COLOUR): void {
  Object.assign(item.getChild('text_rank'), { text: rank, color });
  Object.assign(item.getChild('text_name'), { text: name, color });
  Object.assign(item.getChild('text_num'), { text: points, color });
}
