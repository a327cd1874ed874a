/*
 * Sends the requests of the contest and handles replies and pushes: each handler stores the
 * message in `LimitTimeArenaData` first and then raises an event, so that listening windows read
 * the new state. The requests for the contest, the ranking and a berth take `opens`, which decides
 * whether their reply may open a window or just refreshes what is shown. Pushes go through the
 * same store, some of them through the same handlers as replies. The class has no state of its
 * own.
 */
import { ActivityLogic } from '../activity/ActivityLogic';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { mayOpenPanel, opensPanel } from '../ui/framework/panelRequests';
import { LimitTimeArenaData } from './LimitTimeArenaData';
import { ArenaStatus } from './limitArenaRules';

const { API } = Proto;
const NEW_BERTH_TEXT = 110320;
/**
 * `type` of a ranking message that replaces the stored ranking; with other types, just the places
 * it contains are overwritten.
 */
const WHOLE_RANKING = 1;

/** Points that attacker (`a…`) and defender (`f…`) have gained in a fight. */
export interface FightPoints {
  target: string;
  aPlayerId: number;
  aPoint: number;
  fPlayerId: number;
  fPoint: number;
  /** The holder's victories in a row after this fight. */
  wins: number;
}

/** Requests of the contest for the three berths (positions that a team can take and hold), and their replies. */
export class LimitTimeArenaLogic {
  /**
   * Fetched on each use, because `clearData` discards the instance and the next access creates a
   * new one.
   */
  private static get data(): LimitTimeArenaData {
    return LimitTimeArenaData.inst;
  }

  /**
   * Does nothing while the activities are not open to the player or the socket cannot send. Pass
   * false for `opens` to reload the data without bringing up the main window.
   */
  static sendLimitArenaInfo(opens = true): void {
    if (FunctionManage.inst.IsOpen(FunctionManageIdx.ACTIVITY) && ManageBasis.GameSocket.canSend())
      Requests.send(API.ProtoActivity_ActArenaGetInfoReq, {}, { context: opens && opensPanel() });
  }

  static recvLimitArenaInfo(reply: Reply<'ProtoActivity_ActArenaGetInfoReq'>): void {
    LimitTimeArenaLogic.data.init(reply);
    if (mayOpenPanel() && !ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.LIMIT_TIME_ARENA_MAIN))
      openPanel(PanelManageIdx.LIMIT_TIME_ARENA_MAIN);
    GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_INFO_UPDATE);
  }

  static sendLimitArenaRank(opens = true): void {
    Requests.send(API.ProtoActivity_ActArenaGetRankReq, {}, { context: opens && opensPanel() });
  }

  static recvRank({ rankList, myRank, point, type }: Reply<'ProtoActivity_ActArenaGetRankReq'>): void {
    const { data } = LimitTimeArenaLogic;
    // Stored before the early return below, so the player's own place and points are current even
    // when the list in the message is dropped. `m_point`, on which the rewards depend, is left
    // alone.
    data.m_rank = myRank;
    data.m_rankPower = point;
    // `Requests.answered` is undefined when the message answers no request. The reply to the
    // request sent below therefore does not count as a push and cannot cause another request.
    const isPush = Requests.answered === undefined && type !== WHOLE_RANKING;
    if (isPush && ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.LIMIT_TIME_ARENA_RANK)) {
      // A push contains only the leaders: request the whole ranking if the player is looking at it.
      LimitTimeArenaLogic.sendLimitArenaRank(false);
      // No event here: the reply with the whole ranking raises it.
      return;
    }
    if (type === WHOLE_RANKING) data.initRank(rankList);
    else data.refreshSimRank(rankList);
    if (mayOpenPanel()) openPanel(PanelManageIdx.LIMIT_TIME_ARENA_RANK);
    GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_RANK_UPDATE);
  }

  static sendGetTeamInfo(teamId: number, teamStr: string): void {
    Requests.send(API.ProtoActivity_ActArenaTeamUpReq, { teamId, teamStr }, { once: teamId });
  }

  static sendGetArenaOnAtkUp(teamId: number, target: string, unStay = 0): void {
    Requests.send(API.ProtoActivity_ActArenaOnAtkUpReq, { teamId, target, unStay }, { once: teamId });
  }

  static sendGiveUpTargetUp(target: string): void {
    // Teams are numbered from 1 in messages, so 0 names none of them; the berth alone says what is
    // given up.
    Requests.send(API.ProtoActivity_ActArenaGiveUpTargetReq, { teamId: 0, target }, { once: true });
  }

  /** Receives the new state of a team, as a reply or a push. */
  static recvTeam({ myGroupC }: Pick<Reply<'ProtoActivity_ActArenaTeamUpReq'>, 'myGroupC'>): void {
    // The event is raised even if the message contains no team.
    if (myGroupC) LimitTimeArenaLogic.data.initGroup(myGroupC);
    GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_TEAM_UPDATE);
  }

  static sendGetTargetInfoInfo(target: string, opens = true): void {
    Requests.send(API.ProtoActivity_ActArenaTargetInfoReq, { target }, { context: opens && opensPanel() });
  }

  static recvGetTargetInfoInfo(reply: Reply<'ProtoActivity_ActArenaTargetInfoReq'>): void {
    const { actArenaTargetC: target, logList, teamDetailStr } = reply;
    if (!target) return;
    const { data } = LimitTimeArenaLogic;
    data.initTargetInfo(target);
    // Each hero is "id,level,star,rank,quality", with ";" between heroes. Entries without a
    // positive id are dropped: "12,80,5,3,4;0,0,0,0,0" gives one hero.
    const heroes = splitList(teamDetailStr, ';')
      .map((hero) => {
        const [id, level, star, rank, heroQuality] = hero.split(',').map(Number);
        return { id, level, star, rank, heroQuality };
      })
      .filter(({ id }) => id > 0);
    data.details.set(target.target, { m_battlerReport: logList, m_heroInfo: heroes });
    // The details must be stored by now, as both ways lead to a window that reads them. A window
    // that is being opened updates itself, so the message event is needed just for one that is
    // already open.
    if (mayOpenPanel()) openPanel(PanelManageIdx.LIMIT_TIME_ARENA_DETAIL, { param: target.target });
    else GameEventManager.eventMsg(API.ProtoActivity_ActArenaTargetInfoReq);
  }

  static sendGetSelfAward(awardId: number): void {
    Requests.send(API.ProtoActivity_ActArenaGetSelfAwardReq, { awardId }, { once: awardId });
  }

  static recvGetSelfAward({ awardId, selfAwards }: Reply<'ProtoActivity_ActArenaGetSelfAwardReq'>): void {
    // The reply lists all claimed rewards, so the list is replaced, not extended. An award missing
    // from the table skips the dialog, but the event is still raised.
    LimitTimeArenaLogic.data.m_pointArr = selfAwards;
    const award = TemplateReader.getTemplateById(TemplateReader.DYNASTY_AWARD, awardId);
    if (award) openPanel(PanelManageIdx.COMMON_OBTAIN_DIALOG, { item: splitList(award.rewards) });
    GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_MYREWARD_UPDATE);
  }

  // Messages that the server sends without a request

  static recvGetMyPointUp({ point }: Reply<'ProtoActivity_ActArenaMyPointUpReq'>): void {
    // `m_rankPower` keeps the points of the last ranking, so the two can differ until the next one
    // arrives.
    LimitTimeArenaLogic.data.m_point = point;
    GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_MYPOINT_UPDATE);
  }

  static recvGetTargetOrGroupUp(reply: Reply<'ProtoActivity_ActArenaTargetUpReq'>): void {
    const { data } = LimitTimeArenaLogic;
    for (const team of reply.atkGroupList) {
      data.initBattleTeam(team);
      // The second entry is the berth or other place from which the team set out. It is passed
      // with the event; a team without one raises none.
      const [, from] = team.infos;
      if (from && team.playerUid) GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_BERTH_SHOW, from);
    }
    const target = reply.actArenaTargetC;
    if (!target?.target) return;
    // Must come before `initTargetInfo`: `announcePoints` checks which berths the player held
    // before this fight. Afterwards, a berth he has just won would already count.
    if (target.info) LimitTimeArenaLogic.announcePoints(target.info, num(target.playerUid), target.winCount);
    // Also read before the entry is replaced, as it is compared with the new holder below.
    const before = data.m_targetList.get(target.target)?.playerUid ?? 0;
    data.initTargetInfo(target);
    const holder = num(target.playerUid);
    // Raised for a change of holder only. From 0 to 1001 it is raised; if 1001 defends the berth
    // or leaves it free, just the update event follows.
    if (holder && holder !== before) GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_TARGE_SHOW, target.target);
    GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_TARGE_UPDATE);
  }

  /**
   * `info` is "target,attacker,points,defender,points": "B,1001,30,1002,0" gives attacker 1001 his
   * 30 points and defender 1002 none. The event is raised if at least one side has gained points.
   */
  private static announcePoints(info: string, holder: number, wins: number): void {
    const [target, ...values] = info.split(',');
    const [aPlayerId, aPoint, fPlayerId, fPoint] = values.map(Number);
    const points: FightPoints = { target, aPlayerId, aPoint, fPlayerId, fPoint, wins };
    if ((aPlayerId && aPoint > 0) || (fPlayerId && fPoint > 0))
      GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_TARGE_POINTUP, points);
    const own = CharData.playerUid;
    const holdsBerth = [...LimitTimeArenaLogic.data.m_targetList.values()].some(({ playerUid }) => playerUid === own);
    // Shown to the attacker if he already held a berth and this one is now his or free. A player
    // who takes his first berth does not see it.
    if (aPlayerId === own && (!holder || holder === own) && holdsBerth) prompt(NEW_BERTH_TEXT);
  }

  static recvArenaStateUp({ status }: Reply<'ProtoActivity_ActArenaStateUpReq'>): void {
    const { data } = LimitTimeArenaLogic;
    data.m_status = status;
    // Outside a running contest the ranking is emptied, which makes room for the last winners that
    // `initLastTargetInfo` enters. The player's place is reset only for the preparation, while his
    // points and claimed rewards go when the contest closes.
    if (status !== ArenaStatus.RUNNING) data.m_rankData.clear();
    if (status === ArenaStatus.PREPARING) data.m_rank = 0;
    if (status === ArenaStatus.CLOSED) {
      data.m_point = data.m_rankPower = 0;
      data.m_pointArr = [];
    }
    // An open main window needs the berths and teams too, which this message does not contain. The
    // event below is raised at once, and again when the reply arrives.
    if (ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.LIMIT_TIME_ARENA_MAIN))
      LimitTimeArenaLogic.sendLimitArenaInfo(false);
    GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_INFO_UPDATE);
  }

  /**
   * Takes the last winners from the activity's ranking log. The winners stored before are dropped
   * even if the plan has no log.
   */
  static refLastTarget(planId: number): void {
    LimitTimeArenaLogic.data.initLastTargetInfo(ActivityLogic.rankLog.get(planId) ?? '');
    GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_TEAM_UPDATE);
  }
}
