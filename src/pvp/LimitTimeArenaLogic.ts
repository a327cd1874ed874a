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
import { isWished, panelWish } from '../ui/framework/panelWish';
import { ArenaStatus, LimitTimeArenaData } from './LimitTimeArenaData';

const { API } = Proto;
const NEW_BERTH = 110320;
const WHOLE_RANKING = 1;

/** Points that both sides of a fight have gained. */
export interface FightPoints {
  target: string;
  attacker: number;
  attackerPoints: number;
  defender: number;
  defenderPoints: number;
}

/** Asks the server about the contest for the three berths. */
export class LimitTimeArenaLogic {
  private static get data(): LimitTimeArenaData {
    return LimitTimeArenaData.inst;
  }

  static sendLimitArenaInfo(opens = true): void {
    if (FunctionManage.inst.IsOpen(FunctionManageIdx.ACTIVITY) && ManageBasis.GameSocket.isConnected())
      Requests.send(API.ProtoActivity_ActArenaGetInfoReq, {}, { context: opens && panelWish() });
  }

  static recvLimitArenaInfo(reply: Reply<'ProtoActivity_ActArenaGetInfoReq'>): void {
    LimitTimeArenaLogic.data.init(reply);
    if (isWished() && !ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.LIMIT_TIME_ARENA_MAIN))
      openPanel(PanelManageIdx.LIMIT_TIME_ARENA_MAIN);
    GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_INFO_UPDATE);
  }

  static sendLimitArenaRank(opens = true): void {
    Requests.send(API.ProtoActivity_ActArenaGetRankReq, {}, { context: opens && panelWish() });
  }

  static recvRank({ rankList, myRank, point, type }: Reply<'ProtoActivity_ActArenaGetRankReq'>): void {
    const { data } = LimitTimeArenaLogic;
    if (type === WHOLE_RANKING) data.takeRanks(rankList);
    Object.assign(data, { rank: myRank, point });
    if (isWished()) openPanel(PanelManageIdx.LIMIT_TIME_ARENA_RANK);
    GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_RANK_UPDATE);
  }

  static sendGetTeamInfo(teamId: number, teamStr: string): void {
    Requests.send(API.ProtoActivity_ActArenaTeamUpReq, { teamId, teamStr }, { once: teamId });
  }

  static sendGetArenaOnAtkUp(teamId: number, target: string, unStay = 0): void {
    Requests.send(API.ProtoActivity_ActArenaOnAtkUpReq, { teamId, target, unStay }, { once: teamId });
  }

  static sendGiveUpTargetUp(target: string): void {
    Requests.send(API.ProtoActivity_ActArenaGiveUpTargetReq, { teamId: 0, target }, { once: true });
  }

  /** A team has changed, asked for or not. */
  static recvTeam({ myGroupC }: Pick<Reply<'ProtoActivity_ActArenaTeamUpReq'>, 'myGroupC'>): void {
    if (myGroupC) LimitTimeArenaLogic.data.takeTeam(myGroupC);
    GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_TEAM_UPDATE);
  }

  static sendGetTargetInfoInfo(target: string): void {
    Requests.send(API.ProtoActivity_ActArenaTargetInfoReq, { target }, { context: panelWish() });
  }

  static recvGetTargetInfoInfo(reply: Reply<'ProtoActivity_ActArenaTargetInfoReq'>): void {
    const { actArenaTargetC: target, logList, teamDetailStr } = reply;
    if (!target) return;
    const { data } = LimitTimeArenaLogic;
    data.takeTarget(target);
    const heroes = splitList(teamDetailStr, ';').map((hero) => {
      const [id, level, star, , heroQuality] = hero.split(',').map(Number);
      return { id, level, star, soldierId: 0, heroQuality };
    });
    data.details.set(target.target, { log: logList, heroes });
    if (isWished()) openPanel(PanelManageIdx.LIMIT_TIME_ARENA_DETAIL, { param: target.target });
  }

  static sendGetSelfAward(awardId: number): void {
    Requests.send(API.ProtoActivity_ActArenaGetSelfAwardReq, { awardId }, { once: awardId });
  }

  static recvGetSelfAward({ awardId, selfAwards }: Reply<'ProtoActivity_ActArenaGetSelfAwardReq'>): void {
    LimitTimeArenaLogic.data.claimed = selfAwards;
    const award = TemplateReader.getTemplateById(TemplateReader.DYNASTY_AWARD, awardId);
    if (award) openPanel(PanelManageIdx.COMMON_OBTAIN_DIALOG, { item: splitList(award.rewards) });
    GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_MYREWARD_UPDATE);
  }

  // What the server tells unasked

  static recvGetMyPointUp({ point }: Reply<'ProtoActivity_ActArenaMyPointUpReq'>): void {
    LimitTimeArenaLogic.data.point = point;
    GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_MYPOINT_UPDATE);
  }

  static recvGetTargetOrGroupUp(reply: Reply<'ProtoActivity_ActArenaTargetUpReq'>): void {
    const { data } = LimitTimeArenaLogic;
    for (const team of reply.atkGroupList) {
      data.takeWalker(team);
      GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_BERTH_SHOW, team.infos[1] ?? '');
    }
    const target = reply.actArenaTargetC;
    if (!target?.target) return;
    if (target.info) LimitTimeArenaLogic.tellPoints(target.info, num(target.playerUid));
    const before = data.targets.get(target.target)?.playerUid ?? 0;
    data.takeTarget(target);
    const holder = num(target.playerUid);
    if (holder && holder !== before) GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_TARGE_SHOW, target.target);
    GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_TARGE_UPDATE);
  }

  private static tellPoints(info: string, holder: number): void {
    const [target, ...values] = info.split(',');
    const [attacker, attackerPoints, defender, defenderPoints] = values.map(Number);
    const points: FightPoints = { target, attacker, attackerPoints, defender, defenderPoints };
    GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_TARGE_POINTUP, points);
    const own = CharData.playerUid;
    const held = [...LimitTimeArenaLogic.data.targets.values()].some(({ playerUid }) => playerUid === own);
    if (attacker === own && holder === own && held) prompt(NEW_BERTH);
  }

  static recvArenaStateUp({ status }: Reply<'ProtoActivity_ActArenaStateUpReq'>): void {
    const { data } = LimitTimeArenaLogic;
    data.status = status;
    if (status !== ArenaStatus.RUNNING) data.rankData.clear();
    if (status === ArenaStatus.CLOSED) Object.assign(data, { point: 0, claimed: [] });
    if (ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.LIMIT_TIME_ARENA_MAIN))
      LimitTimeArenaLogic.sendLimitArenaInfo(false);
    GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_INFO_UPDATE);
  }

  static refLastTarget(planId: number): void {
    LimitTimeArenaLogic.data.takeLastWinners(ActivityLogic.rankLog.get(planId) ?? '');
    GameEventManager.event(GameEventType.ACT_LIMIT_ARENA_TEAM_UPDATE);
  }
}
