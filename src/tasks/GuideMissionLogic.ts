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
const DOUBLE_SPEED = 75;
const FIRST_WATCH = 1;
export const ANALYTICS_TYPE = '主线任务';

export enum MissionState {
  OPEN,
  CLAIMABLE,
  CLAIMED,
}

/** Chapters have a row of their own, number 0, and a last mission, number 999. */
const CHAPTER = 1000;
const FINAL = 999;

/** How often something is to be done; 0 where that is not counted. */
export const goalOf = (row: GuideMissionRow | undefined): number => Number((row?.param ?? '').split(':')[2]) || 0;

/** The missions that lead through the game, a chapter at a time. */
export class GuideMissionLogic {
  static m_data: { infos: GuideMission[]; map: Map<number, GuideMission>; aryStage: number[] } = {
    infos: [],
    map: new Map(),
    aryStage: [],
  };
  /** Chapters with a big award, the last first. */
  static arySatage: GuideMissionRow[] | null = null;
  static getRewardsId = 0;
  /** Who has claimed: 0 the strip of the main interface, 1 a window. */
  static getRewardsType = 0;

  /** What the player has been shown of each mission. */
  static readonly m_MAPState = new Map<number, MissionState>();
  /** Missions whose server has been told of double speed. */
  private static readonly toldOfSpeed = new Set<number>();

  static receiveLogin(): void {}

  static clearData(): void {
    GuideMissionLogic.m_MAPState.clear();
    GuideMissionLogic.toldOfSpeed.clear();
    GuideMissionLogic.m_data = { infos: [], map: new Map(), aryStage: [] };
  }

  static getRow(id: number): GuideMissionRow | undefined {
    return TemplateReader.getTemplateById(TemplateReader.GUIDEMISSION, id);
  }

  static isFinal(id: number): boolean {
    return id % CHAPTER === FINAL;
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
        ({ defId, state: own }) => defId % CHAPTER !== 0 && !GuideMissionLogic.isFinal(defId) && own === state,
      );
    GuideMissionLogic.m_data = {
      infos: [
        ...sorted.filter(({ defId }) => defId % CHAPTER === 0),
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
    timer.frameOnce(1, GuideMissionLogic, GuideMissionLogic.tell);
    GuideMissionLogic.check2Speed();
  }

  private static tell(): void {
    GameEventManager.eventMsg(API.ProtoMission_MissionGetGuideMissionInfoReq);
  }

  static sortMission(this: void, a: GuideMission, b: GuideMission): number {
    const place = ({ defId }: GuideMission) => GuideMissionLogic.getRow(defId)?._temSort_ ?? Infinity;
    return place(a) - place(b) || a.defId - b.defId;
  }

  /** False when it was not sent. */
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
    // Two quick claims are answered one after the other.
    const id = (GuideMissionLogic.getRewardsId = Number(Requests.answered ?? GuideMissionLogic.getRewardsId));
    const row = GuideMissionLogic.getRow(id);
    if (row && id % CHAPTER === 0) GuideMissionLogic.m_data.aryStage.push(row.gp);
    GameEventManager.eventMsg(API.ProtoMission_MissionGetGuideMissionRewardReq, rewardStr);
    const guide = row?.guideid ?? 0;
    if (SysGameConfig.GUIDE_ONGOING) guideDone();
    else if (guide > 0 && TemplateReader.getTemplateById(TemplateReader.GUIDE, guide))
      GameEventManager.event(GameEventType.GUIDE_OPEN, guide);
    ManageBasis.DataStatistics.TaskUpload(ANALYTICS_TYPE, String(id), TaskStatus.CLAIMED);
  }

  /** Playing battles at double speed is a mission itself. */
  static check2Speed(): void {
    if (BattleConfig.PLAY_SPEED_NOW < 2) return;
    const waiting = GuideMissionLogic.m_data.infos.find(
      ({ defId, state }) =>
        state === MissionState.OPEN &&
        Number((GuideMissionLogic.getRow(defId)?.param ?? '').split(':')[0]) === DOUBLE_SPEED,
    );
    // The server answers with all missions, which leads here again.
    if (!waiting || GuideMissionLogic.toldOfSpeed.has(waiting.defId)) return;
    GuideMissionLogic.toldOfSpeed.add(waiting.defId);
    GuideMissionLogic.sendMissionState(DOUBLE_SPEED);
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
    if (taken && (type === 1 || type === 2)) taken[commendId] = (taken[commendId] ?? 0) | type;
    const row = TemplateReader.getTemplateById(TemplateReader.LINEUPRECOMMEND, commendId);
    showRewards((type === FIRST_WATCH ? row?.rewards2 : row?.rewards) ?? '');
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
