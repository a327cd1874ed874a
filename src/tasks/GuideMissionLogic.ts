import { BattleConfig } from '../battle/sim/BattleConfig';
import { BattleType } from '../core/BattleType';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { currentGuideStep, guideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { Requests } from '../core/Requests';
import { SysGameConfig } from '../core/SysGameConfig';
import { TaskStatus } from '../core/TaskStatus';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import { UserUploadDataType } from '../platform/UserUploadDataType';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';

export type GuideMissionRow = RowOf<'GuideMission'>;
export type GuideMission = Reply<'ProtoMission_MissionGetGuideMissionInfoReq'>['infos'][number];

const { API } = Proto;
const DOUBLE_SPEED_KIND = 75;
export const ANALYTICS_TYPE = '主线任务';

/**
 * Rewards of a recommended line-up: for watching its battle, and for owning all its heroes. The state of a line-up has
 * one bit for each claimed reward.
 */
export enum LineupReward {
  WATCHED = 1,
  COMPLETE = 2,
}

export enum MissionState {
  OPEN,
  CLAIMABLE,
  CLAIMED,
}

/** The id of a mission is 1000 * chapter + number. Number 0 is the chapter itself, number 999 its last mission. */
const IDS_PER_CHAPTER = 1000;
const FINAL_MISSION = 999;

/** How often the player must do what the mission asks for; 0 if this is not counted. */
export const goalOf = (row: GuideMissionRow | undefined): number => Number((row?.param ?? '').split(':')[2]) || 0;

/** The main missions, which lead the player through the game one chapter at a time. */
export class GuideMissionLogic {
  static m_data: { infos: GuideMission[]; map: Map<number, GuideMission>; aryStage: number[] } = {
    infos: [],
    map: new Map(),
    aryStage: [],
  };
  /** Table rows of the chapters with a big award, which `GuideMissionRewards` shows. The last chapter comes first. */
  static arySatage: GuideMissionRow[] | null = null;
  static getRewardsId = 0;
  /** Where the player has claimed: 0 in the main interface, 1 in a window. */
  static getRewardsType = 0;

  /** Last known state of each mission. A change to `CLAIMABLE` shows a banner. */
  static readonly m_MAPState = new Map<number, MissionState>();
  /** Ids of the missions for which the client has already reported to the server that battles run at double speed. */
  private static readonly speedReportedFor = new Set<number>();

  static receiveLogin(): void {}

  static clearData(): void {
    GuideMissionLogic.m_MAPState.clear();
    GuideMissionLogic.speedReportedFor.clear();
    GuideMissionLogic.m_data = { infos: [], map: new Map(), aryStage: [] };
  }

  static getRow(id: number): GuideMissionRow | undefined {
    return TemplateReader.getTemplateById(TemplateReader.GUIDEMISSION, id);
  }

  static isFinal(id: number): boolean {
    return id % IDS_PER_CHAPTER === FINAL_MISSION;
  }

  static getMissionArrInfo(): GuideMission[] {
    return GuideMissionLogic.m_data.infos;
  }

  static getMissionMapInfo(): Map<number, GuideMission> {
    return GuideMissionLogic.m_data.map;
  }

  static getMissionAryStage(): number[] {
    return GuideMissionLogic.m_data.aryStage;
  }

  static sendGetMissionInfo(): void {
    GuideMissionLogic.m_data.infos = [];
    Requests.send(API.ProtoMission_MissionGetGuideMissionInfoReq);
    GuideMissionLogic.arySatage ??= TemplateReader.getTemplateArray(TemplateReader.GUIDEMISSION)
      .filter((row) => row.bigAward)
      .sort((a, b) => b.id - a.id);
  }

  static recvGetMissionInfo(reply: Reply<'ProtoMission_MissionGetGuideMissionInfoReq'>): void {
    const sorted = [...reply.infos].sort(GuideMissionLogic.sortMission);
    const { OPEN, CLAIMABLE, CLAIMED: TAKEN } = MissionState;
    const ordinary = (state: MissionState) =>
      sorted.filter(
        ({ defId, state: own }) => defId % IDS_PER_CHAPTER !== 0 && !GuideMissionLogic.isFinal(defId) && own === state,
      );
    GuideMissionLogic.m_data = {
      infos: [
        ...sorted.filter(({ defId }) => defId % IDS_PER_CHAPTER === 0),
        ...ordinary(CLAIMABLE),
        ...ordinary(OPEN),
        ...ordinary(TAKEN),
        ...sorted.filter(({ defId }) => GuideMissionLogic.isFinal(defId)),
      ],
      map: new Map(sorted.map((mission) => [mission.defId, mission])),
      aryStage: reply.stage
        .split(',')
        .map(Number)
        .filter((chapter) => chapter > 0),
    };
    timer.frameOnce(1, GuideMissionLogic, GuideMissionLogic.notifyUpdate);
    GuideMissionLogic.check2Speed();
  }

  private static notifyUpdate(): void {
    GameEventManager.eventMsg(API.ProtoMission_MissionGetGuideMissionInfoReq);
  }

  static sortMission(this: void, a: GuideMission, b: GuideMission): number {
    const place = ({ defId }: GuideMission) => GuideMissionLogic.getRow(defId)?._temSort_ ?? Infinity;
    return place(a) - place(b) || a.defId - b.defId;
  }

  /** Claims the reward of a mission. Returns false if no request was sent. */
  static sendGetRewards(request: { defId: number }): boolean {
    const row = GuideMissionLogic.getRow(request.defId);
    ManageBasis.SdkProcess.UserUploadData(UserUploadDataType.MAIN_TASK, `<${row?.gp}> - ${row?.describe}`);
    const isSent = Requests.send(API.ProtoMission_MissionGetGuideMissionRewardReq, request, {
      guide: currentGuideStep(),
      once: request.defId,
      context: request.defId,
    });
    if (isSent) GuideMissionLogic.getRewardsId = request.defId;
    return isSent;
  }

  static recvGetRewards({ rewardStr }: Reply<'ProtoMission_MissionGetGuideMissionRewardReq'>): void {
    // Two quick claims get two replies. `Requests.answered` is the mission of this reply.
    const id = (GuideMissionLogic.getRewardsId = Number(Requests.answered ?? GuideMissionLogic.getRewardsId));
    const row = GuideMissionLogic.getRow(id);
    if (row && id % IDS_PER_CHAPTER === 0) GuideMissionLogic.m_data.aryStage.push(row.gp);
    GameEventManager.eventMsg(API.ProtoMission_MissionGetGuideMissionRewardReq, rewardStr);
    const guide = row?.guideid ?? 0;
    if (SysGameConfig.GUIDE_ONGOING) guideDone();
    else if (guide > 0 && TemplateReader.getTemplateById(TemplateReader.GUIDE, guide))
      GameEventManager.event(GameEventType.GUIDE_OPEN, guide);
    ManageBasis.DataStatistics.TaskUpload(ANALYTICS_TYPE, String(id), TaskStatus.CLAIMED);
  }

  /**
   * A mission asks the player to watch battles at double speed. Only the client knows the speed, so the client reports
   * it to the server.
   */
  static check2Speed(): void {
    if (BattleConfig.PLAY_SPEED_NOW < 2) return;
    const waiting = GuideMissionLogic.m_data.infos.find(
      ({ defId, state }) =>
        state === MissionState.OPEN &&
        Number((GuideMissionLogic.getRow(defId)?.param ?? '').split(':')[0]) === DOUBLE_SPEED_KIND,
    );
    // Report each mission only once: the server replies with all missions, which runs this function again.
    if (!waiting || GuideMissionLogic.speedReportedFor.has(waiting.defId)) return;
    GuideMissionLogic.speedReportedFor.add(waiting.defId);
    GuideMissionLogic.sendMissionState(DOUBLE_SPEED_KIND);
  }

  static sendMissionState(id: number): void {
    Requests.send(API.ProtoMission_MissionSetGuideMissionStateReq, { id });
  }

  // Recommended line-ups

  static sendGetTopFivePowerReward(): void {
    Requests.send(API.ProtoMission_MissionGetTopFivePowerRewardReq, {}, { once: true });
  }

  static recvGetTopFivePowerReward(reply: Reply<'ProtoMission_MissionGetTopFivePowerRewardReq'>): void {
    const { LineUp } = CharData;
    if (LineUp) LineUp.rewardId = reply.commendId;
    showRewards(TemplateReader.getTemplateById(TemplateReader.LINEUPRECOMMEND, reply.commendId)?.rewards ?? '');
    GameEventManager.eventMsg(API.ProtoMission_MissionGetTopFivePowerRewardReq, reply);
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE);
  }

  static sendGetRecommendReward(commendId: number, type: number): void {
    Requests.send(API.ProtoMission_MissionGetRecommendRewardReq, { commendId, type }, { once: `${commendId}:${type}` });
  }

  static recvGetRecommendReward(reply: Reply<'ProtoMission_MissionGetRecommendRewardReq'>): void {
    const { commendId, type } = reply;
    const taken = CharData.LineUp?.recommend;
    if (taken && (type === LineupReward.WATCHED || type === LineupReward.COMPLETE))
      taken[commendId] = (taken[commendId] ?? 0) | type;
    const row = TemplateReader.getTemplateById(TemplateReader.LINEUPRECOMMEND, commendId);
    showRewards((type === LineupReward.WATCHED ? row?.rewards2 : row?.rewards) ?? '');
    GameEventManager.eventMsg(API.ProtoMission_MissionGetRecommendRewardReq, reply);
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE);
  }

  static recvBattleInfo(battle: { type: number; instId: number }): void {
    if (battle.type !== BattleType.COMBAT_TYPE_LINEUP) return;
    const { LineUp } = CharData;
    if (LineUp) LineUp.pass[battle.instId] = true;
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE);
    GameEventManager.eventMsg(API.ProtoMission_MissionGetRecommendRewardReq, battle);
  }
}
