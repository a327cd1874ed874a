import { BattleConfig } from '../battle/sim/BattleConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { currentGuideStep, guideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { Requests } from '../core/Requests';
import { SysGameConfig } from '../core/SysGameConfig';
import { TaskStatus } from '../core/TaskStatus';
import { TemplateReader } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import { UserUploadDataType } from '../platform/UserUploadDataType';
import { Proto, type Reply } from '../proto/Proto';
import {
  recvBattleInfo,
  sendGetRecommendReward,
  recvGetRecommendReward,
  sendGetTopFivePowerReward,
  recvGetTopFivePowerReward,
} from './lineupRewards';
import {
  type GuideMissionRow,
  type GuideMission,
  MissionState,
  IDS_PER_CHAPTER,
  kindOf,
  isFinal,
  missionRow,
  isChapter,
  sortMission,
} from './missionRows';

const { API } = Proto;
/** Kind of the mission that asks the player to watch a battle at double speed. */
const DOUBLE_SPEED_KIND = 75;
/** Name of the main missions in the analytics. */
export const ANALYTICS_TYPE = '主线任务';

/** Where the player has claimed a mission. Only this place animates its rewards. */
export enum ClaimedIn {
  MISSION_BAR,
  WINDOW,
}

/**
 * The main missions, which lead the player through the game one chapter at a time. The id of a mission says its
 * chapter: 3004 is mission 4 of chapter 3. Number 0 is the chapter itself, whose row has the big award for the whole
 * chapter, and 999 is the last mission.
 *
 * The client requests the missions of the current chapter after the login. The server sends them again whenever one of
 * them changes. Each time, `recvGetMissionInfo` replaces `m_data`, and sends an event to the mission bar and the
 * windows. The last mission of a chapter is unlocked when all others are claimed. Its claim opens the next chapter.
 */
export class GuideMissionLogic {
  /**
   * `infos` contains the missions of the current chapter in the order of their display, and `map` the same missions by
   * id. `aryStage` contains the chapters whose big award has been claimed.
   */
  static m_data: { infos: GuideMission[]; map: Map<number, GuideMission>; aryStage: number[] } = {
    infos: [],
    map: new Map(),
    aryStage: [],
  };
  /** Table rows of the chapters with a big award, which `GuideMissionRewards` shows. The last chapter comes first. */
  static arySatage: GuideMissionRow[] | null = null;
  /** Id of the mission that was claimed last. */
  static getRewardsId = 0;
  static getRewardsType = ClaimedIn.MISSION_BAR;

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

  /** The number that the player sees. The last mission of the chapter gets the number after all others. */
  static numberInChapter(id: number): number {
    return isFinal(id) ? GuideMissionLogic.ordinaryMissions.length + 1 : id % IDS_PER_CHAPTER;
  }

  /** The row of the current chapter itself; undefined while the missions are requested. */
  static get currentChapter(): GuideMissionRow | undefined {
    return missionRow(GuideMissionLogic.m_data.infos[0]?.defId);
  }

  /** Missions of the current chapter, without its last one. */
  static get ordinaryMissions(): GuideMission[] {
    return GuideMissionLogic.m_data.infos.filter(({ defId }) => !isChapter(defId) && !isFinal(defId));
  }

  static get isFinalUnlocked(): boolean {
    return GuideMissionLogic.ordinaryMissions.every(({ state }) => state === MissionState.CLAIMED);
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

  /** Requests the missions of the current chapter after the login. */
  static sendGetMissionInfo(): void {
    GuideMissionLogic.m_data.infos = [];
    Requests.send(API.ProtoMission_MissionGetGuideMissionInfoReq);
    GuideMissionLogic.arySatage ??= TemplateReader.getTemplateArray(TemplateReader.GUIDEMISSION)
      .filter((row) => row.bigAward)
      .sort((a, b) => b.id - a.id);
  }

  /**
   * Sorts the missions of the current chapter for display. The chapter itself comes first and its last mission last.
   * Between them come claimable, open and claimed missions.
   */
  static recvGetMissionInfo(reply: Reply<'ProtoMission_MissionGetGuideMissionInfoReq'>): void {
    const missions = [...reply.infos].sort(sortMission);
    const chapter = missions.filter(({ defId }) => isChapter(defId));
    const finalMission = missions.filter(({ defId }) => isFinal(defId));
    const ordinary = missions.filter((mission) => !chapter.includes(mission) && !finalMission.includes(mission));
    const inState = (wanted: MissionState) => ordinary.filter(({ state }) => state === wanted);
    const { OPEN, CLAIMABLE, CLAIMED } = MissionState;
    const chaptersWithClaimedAward = reply.stage.split(',').map(Number);
    GuideMissionLogic.m_data = {
      infos: [...chapter, ...inState(CLAIMABLE), ...inState(OPEN), ...inState(CLAIMED), ...finalMission],
      map: new Map(missions.map((mission) => [mission.defId, mission])),
      // An empty text results in chapter 0.
      aryStage: chaptersWithClaimedAward.filter((number) => number > 0),
    };
    // If several replies arrive in one frame, the missions are redrawn only once.
    timer.frameOnce(1, GuideMissionLogic, GuideMissionLogic.notifyUpdate);
    // A mission may ask for double speed, which the player has perhaps set before.
    GuideMissionLogic.check2Speed();
  }

  private static notifyUpdate(): void {
    GameEventManager.eventMsg(API.ProtoMission_MissionGetGuideMissionInfoReq);
  }

  /** Claims the reward of a mission. Returns false if no request was sent. */
  static sendGetRewards(request: { defId: number }): boolean {
    const row = missionRow(request.defId);
    ManageBasis.SdkProcess.UserUploadData(UserUploadDataType.MAIN_TASK, `<${row?.gp}> - ${row?.describe}`);
    // `once` ignores repeated taps. `context` names the mission when the reply arrives.
    const isSent = Requests.send(API.ProtoMission_MissionGetGuideMissionRewardReq, request, {
      guide: currentGuideStep(),
      once: request.defId,
      context: request.defId,
    });
    if (isSent) GuideMissionLogic.getRewardsId = request.defId;
    return isSent;
  }

  /** The player has claimed a mission or the big award of a chapter. After some missions, a tutorial lesson starts. */
  static recvGetRewards({ rewardStr }: Reply<'ProtoMission_MissionGetGuideMissionRewardReq'>): void {
    // Two quick claims get two replies. `Requests.answered` is the mission of this reply.
    const claimedId = Number(Requests.answered ?? GuideMissionLogic.getRewardsId);
    // The windows that show the rewards read this id.
    GuideMissionLogic.getRewardsId = claimedId;
    const row = missionRow(claimedId);
    const isBigAward = isChapter(claimedId);
    const { aryStage: chaptersWithClaimedAward } = GuideMissionLogic.m_data;
    if (row && isBigAward) chaptersWithClaimedAward.push(row.gp);
    GameEventManager.eventMsg(API.ProtoMission_MissionGetGuideMissionRewardReq, rewardStr);
    // During the tutorial, the claim ends a step, and no other lesson starts.
    const lesson = row?.guideid ?? 0;
    const hasLesson = lesson > 0 && !!TemplateReader.getTemplateById(TemplateReader.GUIDE, lesson);
    if (SysGameConfig.GUIDE_ONGOING) guideDone();
    else if (hasLesson) GameEventManager.event(GameEventType.GUIDE_OPEN, lesson);
    ManageBasis.DataStatistics.TaskUpload(ANALYTICS_TYPE, String(claimedId), TaskStatus.CLAIMED);
  }

  /**
   * A mission asks the player to watch battles at double speed. Only the client knows the speed, so the client reports
   * it to the server.
   */
  static check2Speed(): void {
    const isDoubleSpeed = BattleConfig.PLAY_SPEED_NOW >= 2;
    if (!isDoubleSpeed) return;
    const speedMission = GuideMissionLogic.m_data.infos.find(
      ({ defId, state }) => state === MissionState.OPEN && kindOf(missionRow(defId)) === DOUBLE_SPEED_KIND,
    );
    // Report each mission only once: the server replies with all missions, which runs this function again.
    if (!speedMission || GuideMissionLogic.speedReportedFor.has(speedMission.defId)) return;
    GuideMissionLogic.speedReportedFor.add(speedMission.defId);
    GuideMissionLogic.sendMissionState(DOUBLE_SPEED_KIND);
  }

  static sendMissionState(id: number): void {
    Requests.send(API.ProtoMission_MissionSetGuideMissionStateReq, { id });
  }

  // Recommended line-ups: see `lineupRewards.ts`

  static readonly recvBattleInfo = recvBattleInfo;
  static readonly sendGetRecommendReward = sendGetRecommendReward;
  static readonly recvGetRecommendReward = recvGetRecommendReward;
  static readonly sendGetTopFivePowerReward = sendGetTopFivePowerReward;
  static readonly recvGetTopFivePowerReward = recvGetTopFivePowerReward;
}
