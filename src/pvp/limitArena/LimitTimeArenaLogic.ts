import { ActivityLogic } from '../../activity/ActivityLogic';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { num } from '../../core/num';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Requests } from '../../core/Requests';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import type { Messages } from '../../generated/proto/messages';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import { mayOpenPanel, opensPanel } from '../../ui/framework/panelRequests';
import { readHeroes, type FightPoints, readAttack } from './limitArenaRecords';
import { ArenaStatus } from './limitArenaRules';
import { LimitTimeArenaData } from './LimitTimeArenaData';

const { API } = Proto;
const NEW_BERTH_TEXT = 110320;
const WHOLE_RANKING = 1;

/**
 * Requests of the contest for the three berths (positions that a team can take and hold), and their replies.
 * `LimitTimeArenaData` keeps what arrives.
 *
 * Some requests open a window when their reply arrives: they have `opensPanel()` as context, and the function that
 * receives the reply asks `mayOpenPanel()`. The same replies also arrive without a request, or only to update an open
 * window.
 */
export class LimitTimeArenaLogic {
  private static get data(): LimitTimeArenaData {
    return LimitTimeArenaData.inst;
  }

  /** Requests the state of the contest. With `opens`, the reply opens its main window. */
  static sendLimitArenaInfo(opens = true): void {
    if (FunctionManage.inst.IsOpen(FunctionManageIdx.ACTIVITY) && ManageBasis.GameSocket.canSend())
      Requests.send(API.ProtoActivity_ActArenaGetInfoReq, {}, { context: opens && opensPanel() });
  }

  /** Updates the state of the contest for windows that are already open. */
  static reloadInfo(): void {
    LimitTimeArenaLogic.sendLimitArenaInfo(false);
  }

  static recvLimitArenaInfo(reply: Reply<'ProtoActivity_ActArenaGetInfoReq'>): void {
    LimitTimeArenaLogic.data.init(reply);
    if (mayOpenPanel() && !ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.LIMIT_TIME_ARENA_MAIN))
      openPanel(PanelManageIdx.LIMIT_TIME_ARENA_MAIN);
    GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_INFO_UPDATE);
  }

  /** Requests the whole ranking. With `opens`, the reply opens its window. */
  static sendLimitArenaRank(opens = true): void {
    Requests.send(API.ProtoActivity_ActArenaGetRankReq, {}, { context: opens && opensPanel() });
  }

  /** Updates the ranking for its window, which is already open. */
  static reloadRank(): void {
    LimitTimeArenaLogic.sendLimitArenaRank(false);
  }

  /** Receives the whole ranking, or the leaders, which the server sends to all players every few seconds. */
  static recvRank({ rankList, myRank, point, type }: Reply<'ProtoActivity_ActArenaGetRankReq'>): void {
    const { data } = LimitTimeArenaLogic;
    data.m_rank = myRank;
    data.m_rankPower = point;
    const hasOnlyLeaders = type !== WHOLE_RANKING;
    // The ranking window lists all places, so it needs the whole ranking.
    const isRankingOpen = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.LIMIT_TIME_ARENA_RANK);
    // A reply must not cause another request.
    const isReply = Requests.answered !== undefined;
    if (hasOnlyLeaders && isRankingOpen && !isReply) {
      LimitTimeArenaLogic.reloadRank();
      return;
    }
    if (hasOnlyLeaders) data.refreshSimRank(rankList);
    else data.initRank(rankList);
    // Only a request from a button opens the window. Other replies just update the ranking.
    if (mayOpenPanel()) openPanel(PanelManageIdx.LIMIT_TIME_ARENA_RANK);
    GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_RANK_UPDATE);
  }

  /** Saves the heroes of one of the player's teams; teams count from 1. */
  static sendGetTeamInfo(teamId: number, teamStr: string): void {
    Requests.send(API.ProtoActivity_ActArenaTeamUpReq, { teamId, teamStr }, { once: teamId });
  }

  /** Sends a team to a berth. `unStay` is 1 if it must leave another berth for that. */
  static sendGetArenaOnAtkUp(teamId: number, target: string, unStay = 0): void {
    Requests.send(API.ProtoActivity_ActArenaOnAtkUpReq, { teamId, target, unStay }, { once: teamId });
  }

  /** Gives up the berth that the player holds. */
  static sendGiveUpTargetUp(target: string): void {
    Requests.send(API.ProtoActivity_ActArenaGiveUpTargetReq, { teamId: 0, target }, { once: true });
  }

  /** Receives the new state of a team, as a reply or a push. */
  static recvTeam({ myGroupC }: Pick<Reply<'ProtoActivity_ActArenaTeamUpReq'>, 'myGroupC'>): void {
    if (myGroupC) LimitTimeArenaLogic.data.initGroup(myGroupC);
    GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_TEAM_UPDATE);
  }

  /** Requests the holder of a berth and the reports of the attacks on him. */
  static sendGetTargetInfoInfo(target: string, { opensWindow = true } = {}): void {
    Requests.send(API.ProtoActivity_ActArenaTargetInfoReq, { target }, { context: opensWindow && opensPanel() });
  }

  /** Receives the holder of a berth, his heroes, and the reports of the attacks on him. */
  static recvGetTargetInfoInfo(reply: Reply<'ProtoActivity_ActArenaTargetInfoReq'>): void {
    const { actArenaTargetC: berth, logList: reports, teamDetailStr } = reply;
    if (!berth) return;
    const { data } = LimitTimeArenaLogic;
    data.initTargetInfo(berth);
    data.details.set(berth.target, { m_battlerReport: reports, m_heroInfo: readHeroes(teamDetailStr) });
    if (mayOpenPanel()) openPanel(PanelManageIdx.LIMIT_TIME_ARENA_DETAIL, { param: berth.target });
    else GameEventManager.eventMsg(API.ProtoActivity_ActArenaTargetInfoReq);
  }

  static sendGetSelfAward(awardId: number): void {
    Requests.send(API.ProtoActivity_ActArenaGetSelfAwardReq, { awardId }, { once: awardId });
  }

  /** Shows the reward that the player has claimed for his points. */
  static recvGetSelfAward({ awardId, selfAwards }: Reply<'ProtoActivity_ActArenaGetSelfAwardReq'>): void {
    LimitTimeArenaLogic.data.m_pointArr = selfAwards;
    const award = TemplateReader.getTemplateById(TemplateReader.DYNASTY_AWARD, awardId);
    if (award) openPanel(PanelManageIdx.COMMON_OBTAIN_DIALOG, { item: splitList(award.rewards) });
    GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_MYREWARD_UPDATE);
  }

  // Messages that the server sends without a request

  static recvGetMyPointUp({ point }: Reply<'ProtoActivity_ActArenaMyPointUpReq'>): void {
    LimitTimeArenaLogic.data.m_point = point;
    GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_MYPOINT_UPDATE);
  }

  /** A team has set out for a berth (a position to take and hold), or a berth has been attacked or left. */
  static recvGetTargetOrGroupUp(reply: Reply<'ProtoActivity_ActArenaTargetUpReq'>): void {
    const { atkGroupList: teams, actArenaTargetC: berth } = reply;
    for (const team of teams) {
      LimitTimeArenaLogic.data.initBattleTeam(team);
      // The berth, the point where the team starts, and the time of its arrival.
      const [, startingPoint] = team.infos;
      // The main window plays an animation where the team starts.
      if (startingPoint && team.playerUid)
        GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_BERTH_SHOW, startingPoint);
    }
    if (berth?.target) LimitTimeArenaLogic.updateBerth(berth);
  }

  /** Stores who holds a berth (a position to hold) now. Announces the points of an attack on it, and a new holder. */
  private static updateBerth(berth: Messages['ProtoActivity.ActArenaTargetC']): void {
    const { data } = LimitTimeArenaLogic;
    const { target, info: attack, winCount: wins } = berth;
    const holder = num(berth.playerUid);
    if (attack) {
      const points: FightPoints = { ...readAttack(attack), wins };
      const { aPlayerId: attacker, aPoint, fPlayerId: defender, fPoint } = points;
      // Both sides can gain points by a fight.
      const hasGain = (!!attacker && aPoint > 0) || (!!defender && fPoint > 0);
      if (hasGain) GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_TARGE_POINTUP, points);
      const wasRepelled = holder > 0 && holder !== attacker;
      const hasPlayerWon = attacker === CharData.playerUid && !wasRepelled;
      const heldBerth = [...data.m_targetList.values()].some(({ playerUid }) => playerUid === CharData.playerUid);
      // A player can hold only one berth, so he has lost the one that the client still knows as his.
      if (hasPlayerWon && heldBerth) prompt(NEW_BERTH_TEXT);
    }
    // Read before `initTargetInfo`, which stores the new holder.
    const previousHolder = data.m_targetList.get(target)?.playerUid ?? 0;
    data.initTargetInfo(berth);
    const hasNewHolder = holder > 0 && holder !== previousHolder;
    if (hasNewHolder) GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_TARGE_SHOW, target);
    GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_TARGE_UPDATE);
  }

  /** The contest is being prepared, has started or has ended. Deletes results that no longer count. */
  static recvArenaStateUp({ status }: Reply<'ProtoActivity_ActArenaStateUpReq'>): void {
    const { data } = LimitTimeArenaLogic;
    data.m_status = status;
    if (status !== ArenaStatus.RUNNING) data.m_rankData.clear();
    // The player keeps his place until the next contest is prepared.
    if (status === ArenaStatus.PREPARING) data.m_rank = 0;
    // Points and claimed rewards count only until the end of the contest.
    if (status === ArenaStatus.CLOSED) {
      data.m_point = data.m_rankPower = 0;
      data.m_pointArr = [];
    }
    const isMainWindowShown = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.LIMIT_TIME_ARENA_MAIN);
    if (isMainWindowShown) LimitTimeArenaLogic.reloadInfo();
    GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_INFO_UPDATE);
  }

  /** Stores the winners of the last contest, which the server has sent as a ranking of the activity. */
  static refLastTarget(planId: number): void {
    LimitTimeArenaLogic.data.initLastTargetInfo(ActivityLogic.rankLog.get(planId) ?? '');
    GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_TEAM_UPDATE);
  }
}
