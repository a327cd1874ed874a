import { getActRankLog } from '../../activity/rankings/rankingRequests';
import { explain } from '../../core/explain';
import { ActivityLogic } from '../../activity/ActivityLogic';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import { timer } from '../../engine/Timers';
import { CharData } from '../../player/CharData';
import { ChatLogic } from '../../social/ChatLogic';
import { ChatTypeInterface } from '../../social/ChatTypeInterface';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { LimitArenaBerth } from './LimitArenaBerth';
import { LimitArenaMap } from './LimitArenaMap';
import { RANK_ROWS, type RankItem, drawRankRow } from './limitArenaRanking';
import type { FightPoints } from './limitArenaRecords';
import { LimitArenaReward } from './LimitArenaReward';
import { ArenaStatus, getLeitaiIdByStr, BERTHS } from './limitArenaRules';
import { LimitArenaTeams } from './LimitArenaTeams';
import { LimitTimeArenaData } from './LimitTimeArenaData';
import { LimitTimeArenaLogic } from './LimitTimeArenaLogic';
import { numberedName } from '../../core/numberedName';

const ACTIVITY_ID = 141;
/** Id of the activity plan whose last winners are shown while no contest is announced. */
const DEFAULT_PLAN = 166;
const HELP_TEXT = 9900248;
const STARTS_IN_TEXT = 110315;
const ENDS_IN_TEXT = 110316;
const CLOSED_TEXT = 110319;

/**
 * Main window of the contest for the three berths (positions to take and hold): the berths with their holders, the
 * teams on their way there (`LimitArenaMap`), the player's three teams (`LimitArenaTeams`), a small ranking, and the
 * next reward (`LimitArenaReward`). The berths have the letters A, B and C; some names call them "target" or "Leitai".
 */
export class LimitTimeArenaMain extends QF_Dialog<'AcEvent/Leitaimain'> {
  private readonly teams: LimitArenaTeams;
  private readonly map: LimitArenaMap;
  private readonly reward: LimitArenaReward;
  private readonly berths: LimitArenaBerth[];
  private readonly chat = new ManageBasis.classes.ChatSimple(this.view);

  constructor() {
    super('AcEvent/Leitaimain');
    const { view } = this;
    this.map = new LimitArenaMap(view.getChild('com_leitaibg'));
    this.teams = new LimitArenaTeams(view);
    this.reward = new LimitArenaReward(view, () => this.teams.deselect());
    view.getChild('lst_rankph').setRenderer(this, this.rankRender);
    view.getChild('btn_reward').onClick(this, this.openPaihang);
    view.getChild('com_dialog').onClick(this, () => this.teams.deselect());
    this.berths = BERTHS.map((target, i) => {
      const berth = new LimitArenaBerth(view.getChild(numberedName('com_leitai', i + 1)), i);
      berth.view.getChild('img_touch').onClick(this, this.openTargetInfo, [target]);
      return berth;
    });
  }

  private get contest(): LimitTimeArenaData {
    return LimitTimeArenaData.inst;
  }

  override onClickHelp(): void {
    this.teams.deselect();
    explain(HELP_TEXT, this.m_btnHelp);
  }

  /** Shows the berths (positions to take and hold) and the player's teams, and requests their latest state. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.teams.reset();
    this.listen();
    timer.frameLoop(1, this, this.moveTeams);
    for (const berth of this.berths) berth.reset();
    this.chat.onDisplay();
    this.showChatMessage();
    this.requestWinners();
    this.update();
    LimitTimeArenaLogic.reloadInfo();
    return true;
  }

  /** Keeps the window up to date while it is open. */
  private listen(): void {
    const on = (types: E[], method: () => void) => types.forEach((type) => GameEventManager.on(type, this, method));
    on([E.ACT_LIMIT_ARENA_INFO_UPDATE], this.requestWinners);
    const teamsAndBerths = [
      E.ACT_LIMIT_ARENA_INFO_UPDATE,
      E.ACT_LIMIT_ARENA_TEAM_UPDATE,
      E.ACT_LIMIT_ARENA_TARGE_UPDATE,
    ];
    const ownResults = [
      E.ACT_LIMIT_ARENA_MYPOINT_UPDATE,
      E.ACT_LIMIT_ARENA_MYREWARD_UPDATE,
      E.ACT_LIMIT_ARENA_RANK_UPDATE,
    ];
    on([...teamsAndBerths, ...ownResults], this.update);
    on([E.SCENE_CHANGE_COMPLETE], this.SceneChange);
    on([E.EVENT_PUBLIC_TIMER_1S], this.timeUpdate);
    on([E.CHAT_UPDATE, E.CHAT_TYPE_UPDATE], this.showChatMessage);
    // The server has sent the winners of the last contest, who stand at the berths until the next one.
    const storeWinners = (planId: number) => {
      const isThisContest = planId === this.plan;
      if (isThisContest) LimitTimeArenaLogic.refLastTarget(planId);
    };
    GameEventManager.on(E.ACTIVITY_RANKLOG, this, storeWinners);

    // An animation shows when a team sets out, when a fight brings points, and when a berth has a new holder.
    const {
      ACT_LIMIT_ARENA_BERTH_SHOW: TEAM_SETS_OUT,
      ACT_LIMIT_ARENA_TARGE_POINTUP: POINTS_GAINED,
      ACT_LIMIT_ARENA_TARGE_SHOW: NEW_HOLDER,
    } = E;
    // Berths (positions to take and hold) are named by letters.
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

  /** Requests the winners of the last contest, who stand at the berths until the next one. */
  private requestWinners(): void {
    if (this.contest.m_status === ArenaStatus.CLOSED) getActRankLog(this.plan);
  }

  /** Draws the window after a change: the reward, the ranking, and what `timeUpdate` also draws every second. */
  private update(): void {
    this.reward.updateMyreward();
    this.view.getChild('lst_rankph').numItems = RANK_ROWS;
    this.timeUpdate();
  }

  /** Updates the countdown, the player's teams and the berths. Called every second. */
  private timeUpdate(): void {
    this.view.getChild('text_time').text = this.countdownText();
    this.teams.update();
    for (const berth of this.berths) this.updateTarget(berth);
  }

  /**
   * Updates a berth, and the button that sends a team there. The player cannot attack the berth that he holds himself.
   */
  private updateTarget(berth: LimitArenaBerth): void {
    berth.show();
    berth.timeUpdate();
    const isOwn = this.contest.m_targetList.get(berth.target)?.playerUid === CharData.playerUid;
    const attackButtons = this.view.getChild('com_choose');
    attackButtons.getChild(`btn_Leitai${berth.target}`).enabled = !isOwn;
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

  /** Shows the newest message of the world chat over its author, if he holds a berth. */
  private showChatMessage(): void {
    const line = ChatLogic.m_data.m_mapClientData.get(ChatTypeInterface.CHAT_TYPE_WORLD)?.at(-1);
    for (const berth of this.berths) berth.receiveMessage(line);
  }

  /** Shows the holder of a berth and the attacks on him. */
  private openTargetInfo(target: string): void {
    this.teams.deselect();
    if (this.contest.m_status === ArenaStatus.RUNNING) LimitTimeArenaLogic.sendGetTargetInfoInfo(target);
    else openPanel(P.LIMIT_TIME_ARENA_DETAIL);
  }

  // Ranking

  private rankRender(index: number, row: RankItem): void {
    drawRankRow(row, index);
    row.offClick(this, this.openPaihang).onClick(this, this.openPaihang);
  }

  /** Opens the ranking. Its reply opens the window while the contest is running. */
  private openPaihang(): void {
    this.teams.deselect();
    if (this.contest.m_status === ArenaStatus.RUNNING) LimitTimeArenaLogic.sendLimitArenaRank();
    else openPanel(P.LIMIT_TIME_ARENA_RANK);
  }
}
