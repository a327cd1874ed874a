import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityWarOrderLogic } from '../activity/warOrder/ActivityWarOrderLogic';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { Requests } from '../core/Requests';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TaskStatus } from '../core/TaskStatus';
import { TemplateReader } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import { LegionData } from '../legion/LegionData';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { CityWarAndBattleData } from './CityWarAndBattleData';
import { KILL_TASKS, KillKind, killRows, type KillRow, takenIds } from './killTasks';
import { CLAIMABLE, TAKEN, TASK_EVENTS, TaskData, type TaskRow } from './TaskData';
import { boxReward, experienceIn, sumRewards } from './taskRules';
import { TaskType } from './TaskType';

const { API } = Proto;
/** Types of daily tasks that need a purchased card (a paid subscription). They are hidden if `NOSHOWPAYFLAG` is set. */
export const PAID_CARDS = [13, 14, 24];
export const WAR_ORDER = 100;
const CHAPTER_TAKEN = 2;

const emptyLists = (): Record<number, TaskData[]> => ({
  [TaskType.Daily]: [],
  [TaskType.Achievement]: [],
  [TaskType.City]: [],
  [TaskType.ServerMission]: [],
});

/** The player's tasks and achievements, and his rewards for today's kills. */
export class TaskLogic {
  static m_mapTask = emptyLists();
  static m_nActiveNum = 0;
  /** Reward boxes that the player has claimed. Each is stored as the number of points that it needs. */
  static m_mapActiveReward = new Set<number>();
  /** Rewards of all boxes, by the player level from which they apply. */
  static m_mapActiveRewardInfo = new Map<number, string[]>();
  static m_mapChapterReward: Record<number, number> = {};
  static m_cityWarorBattleTask = new CityWarAndBattleData();

  static receiveLogin(): void {
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, TaskLogic, TaskLogic.everyDayReset);
  }

  static clearData(): void {
    GameEventManager.off(GameEventType.EVERY_DAY_RESET, TaskLogic, TaskLogic.everyDayReset);
    timer.clear(TaskLogic, TaskLogic.sendGetInfo);
    TaskLogic.m_mapTask = emptyLists();
    TaskLogic.m_nActiveNum = 0;
    TaskLogic.m_mapActiveReward = new Set();
    TaskLogic.m_mapActiveRewardInfo = new Map();
    TaskLogic.m_mapChapterReward = {};
    TaskLogic.m_cityWarorBattleTask = new CityWarAndBattleData();
  }

  private static everyDayReset(): void {
    TaskLogic.sendGetInfo();
    TaskLogic.resetCityWarBattleInfo();
  }

  // Requesting and updating the tasks

  static sendGetInfo(): void {
    timer.clear(TaskLogic, TaskLogic.sendGetInfo);
    Requests.send(API.ProtoMission_MissionGetAllMissionInfoReq);
  }

  /** If a timer still delays the request for the tasks, sends the request now. */
  static sendInitMsg(): void {
    timer.runTimer(TaskLogic, TaskLogic.sendGetInfo);
  }

  static recvGetInfo(reply: Reply<'ProtoMission_MissionGetAllMissionInfoReq'>): void {
    const lists = emptyLists();
    for (const [kind, { missionData }] of Object.entries(reply.allMissionData)) {
      for (const record of Object.values(missionData)) {
        const task = new TaskData(Number(kind));
        if (!task.init(record)) continue;
        const isHidden = SysGameConfig.NOSHOWPAYFLAG && task.nType === TaskType.Daily && isPaidCard(task.temMission);
        if (!isHidden) lists[task.nType].push(task);
      }
    }
    TaskLogic.m_mapTask = lists;
    TaskLogic.m_nActiveNum = reply.activeNum;
    TaskLogic.m_mapActiveReward = new Set(splitList(reply.activeReward).map(Number));
    TaskLogic.m_mapActiveRewardInfo = new Map(
      Object.entries(reply.tempActiveRewards).map(([level, { rewards }]) => [Number(level), rewards]),
    );
    reply.chapterReward.forEach((state, i) => (TaskLogic.m_mapChapterReward[i + 1] = state));
    GameEventManager.event(GameEventType.TASK_UPDATE);
    GameEventManager.eventMsg(API.ProtoMission_MissionGetAllMissionInfoReq, reply);
  }

  static recvUpdate(push: Reply<'ProtoMission_MissionUpdateReq'>): void {
    TaskLogic.addTask(push.type, push);
    GameEventManager.event(GameEventType.TASK_UPDATE);
  }

  static getTaskData(type: TaskType, missionId: number): TaskData | null {
    return TaskLogic.m_mapTask[type]?.find(({ nID }) => nID === missionId) ?? null;
  }

  static addTask(type: number, record: Messages['ProtoMission.MissionData']): void {
    const list = TaskLogic.m_mapTask[type];
    if (!list) return;
    const existing = TaskLogic.getTaskData(type, record.mId);
    if (existing) {
      existing.update(record);
      return;
    }
    const task = new TaskData(type);
    if (task.init(record)) list.push(task);
  }

  /**
   * Marks a claimed task as `TAKEN`. If a page has already shown the task as claimed, or `getall` is 1, removes the
   * task instead.
   */
  static removeTask(type: number, missionId: number, getall = 0): void {
    const task = TaskLogic.getTaskData(type, missionId);
    if (!task) return;
    if (getall === 1 || (task.nStatus === TAKEN && task.nShowRewdrdTime > 0))
      TaskLogic.m_mapTask[type] = TaskLogic.m_mapTask[type].filter((one) => one !== task);
    else if (task.nStatus !== TAKEN) {
      task.nStatus = TAKEN;
      task.nShowRewdrdTime = 0;
    }
  }

  // Claiming rewards

  static sendReward({ type, id, isAll = false }: { type: TaskType; id: number[]; isAll?: boolean }): void {
    Requests.send(
      API.ProtoMission_MissionAcqMissionRewardReq,
      { mtype: type, mId: id, getall: isAll ? 1 : 0 },
      { once: `${type}:${id.join()}` },
    );
  }

  static recvReward({ mtype, mId, getall, activeNum }: Reply<'ProtoMission_MissionAcqMissionRewardReq'>): void {
    if (mtype === TaskType.Achievement && getall === 1) {
      const claimed = TaskLogic.m_mapTask[mtype].filter(({ nID }) => mId.includes(nID));
      showRewards(
        sumRewards(
          claimed
            .flatMap(({ aryBindIds }) => aryBindIds)
            .map((id) => TemplateReader.getTemplateById(TemplateReader.ACHIEVE, id)?.rewards ?? ''),
        ),
      );
    }
    if (mtype === TaskType.Daily) TaskLogic.m_nActiveNum = activeNum;
    for (const id of mId) {
      TaskLogic.removeTask(mtype, id, getall);
      ManageBasis.DataStatistics.TaskUpload(
        TASK_EVENTS[mtype] ?? TASK_EVENTS[TaskType.Achievement],
        id,
        TaskStatus.CLAIMED,
      );
    }
    GameEventManager.event(GameEventType.TASK_UPDATE);
    guideDone();
  }

  static sendActiveReward(activeNum: number): void {
    Requests.send(API.ProtoMission_MissionGetActiveNumRewardReq, { activeNum }, { once: activeNum });
  }

  /** The reply lists all claimed boxes. Only new ones show their rewards. */
  static recvActiveReward({ activeReward }: Reply<'ProtoMission_MissionGetActiveNumRewardReq'>): void {
    for (const threshold of splitList(activeReward).map(Number)) {
      if (TaskLogic.m_mapActiveReward.has(threshold)) continue;
      TaskLogic.m_mapActiveReward.add(threshold);
      showRewards(TaskLogic.getActiveRewardInfo(threshold));
    }
    GameEventManager.event(GameEventType.TASK_UPDATE);
  }

  static getActiveRewardInfo(threshold: number): string {
    const place = TemplateReader.getTemplateArray(TemplateReader.MISSION_BOX).findIndex(
      ({ condition }) => condition === threshold,
    );
    return boxReward(TaskLogic.m_mapActiveRewardInfo, Math.max(0, place), CharData.lv);
  }

  static sendServerMissionReward(type: TaskType.City | TaskType.ServerMission, mId: number): void {
    Requests.send(API.ProtoMission_MissionAcqServerMissionRewardReq, { type, mId }, { once: `${type}:${mId}` });
  }

  static recvServerMissionReward({ type, mId }: Reply<'ProtoMission_MissionAcqServerMissionRewardReq'>): void {
    const row = TemplateReader.getTemplateById(
      type === TaskType.City ? TemplateReader.CITY_REWARDS : TemplateReader.SERVER_MISSION,
      mId,
    );
    showRewards(row?.rewards ?? '');
  }

  static sendChapterReward(chapter: number): void {
    Requests.send(API.ProtoMission_MissionAcqServerMissionChapterRewardReq, { chapter }, { once: chapter });
  }

  static recvChapterReward({ chapter }: Reply<'ProtoMission_MissionAcqServerMissionChapterRewardReq'>): void {
    const template = ActivityLogic.inst.getDataByDefineType(ActivityDefineType.SERVER_MISSION)?.temActivityDefine
      .template;
    const row = template ? TemplateReader.getTemplateById(template as string, chapter) : undefined;
    TaskLogic.m_mapChapterReward[row ? Number(row.type) % 100 : chapter] = CHAPTER_TAKEN;
    GameEventManager.event(GameEventType.TASK_UPDATE);
    showRewards(ActivityLogic.inst.getServerMissionReward(chapter));
  }

  // Today's kills and their rewards

  static sendCityWarorBattleInfo(): void {
    Requests.send(API.ProtoMission_MissionUpdateDayMissReq);
  }

  static recvCityWarorBattleInfo(reply: Reply<'ProtoMission_MissionUpdateDayMissReq'>): void {
    const day = TaskLogic.m_cityWarorBattleTask;
    const before = { citywarScore: day.citywarScore, battlefieldScore: day.battlefieldScore };
    day.init(reply.dayMiss);
    GameEventManager.event(GameEventType.TASK_UPDATE);
    GameEventManager.eventMsg(API.ProtoMission_MissionUpdateDayMissReq, reply);
    const risen = [KillKind.CITY_WAR, KillKind.FIELD_MAP].find(
      (kind) => day[KILL_TASKS[kind].score] > before[KILL_TASKS[kind].score],
    );
    if (!risen) return;
    const { score, event } = KILL_TASKS[risen];
    for (const row of killRows(risen)) {
      if (row.num > before[score] && row.num <= day[score] && isWithinLevel(row))
        ManageBasis.DataStatistics.TaskUpload(event, row.id, TaskStatus.COMPLETED);
    }
  }

  static resetCityWarBattleInfo(): void {
    TaskLogic.m_cityWarorBattleTask.init();
    GameEventManager.event(GameEventType.TASK_UPDATE);
    GameEventManager.eventMsg(API.ProtoMission_MissionUpdateDayMissReq);
  }

  static sendCityWarorBattleRank(type: KillKind): void {
    Requests.send(API.ProtoMission_MissionGetDayMissRankReq, { type }, { once: type });
  }

  static recvCityWarorBattleRank(reply: Reply<'ProtoMission_MissionGetDayMissRankReq'>): void {
    TaskLogic.m_cityWarorBattleTask.initRank(reply.dayMiss);
    TaskLogic.m_cityWarorBattleTask.upDate(reply);
  }

  static sendCityorBattleReward(type: KillKind, index: number): void {
    Requests.send(API.ProtoMission_MissionGetDayMissRewardReq, { type, index }, { once: `${type}:${index}` });
  }

  static recvCityorBattleReward(reply: Reply<'ProtoMission_MissionGetDayMissRewardReq'>): void {
    TaskLogic.m_cityWarorBattleTask.add(reply);
    const kind = KILL_TASKS[reply.type as KillKind];
    if (kind) ManageBasis.DataStatistics.TaskUpload(kind.event, reply.index, TaskStatus.CLAIMED);
    GameEventManager.event(GameEventType.TASK_UPDATE);
    GameEventManager.eventMsg(API.ProtoMission_MissionGetDayMissRewardReq, reply);
  }

  static hadRecve(list: readonly (string | number)[], id: number | string): boolean {
    return list.some((one) => Number(one) === Number(id));
  }

  // Red dots

  static isShowRedDot(): boolean {
    return (
      TaskLogic.isShowRedDot_Daily() ||
      TaskLogic.isShowRedDot_WarOrderTask() ||
      TaskLogic.isShowRedDot_Achievement() ||
      TaskLogic.isShowRedDot_CityWar() ||
      TaskLogic.isShowRedDot_BattleFiled() ||
      TaskLogic.isShowRedDot_WarOrder() ||
      (FunctionManage.inst.IsOpen(FunctionManageIdx.LEGION_MISSION_PERSON) && LegionData.isShowRedDot_MissionPerson(1))
    );
  }

  static isDailyClaimable(): boolean {
    return TaskLogic.m_mapTask[TaskType.Daily].some((task) => task.nStatus === CLAIMABLE && task.isReached);
  }

  static isShowRedDot_Daily(): boolean {
    return (
      TaskLogic.isDailyClaimable() ||
      TemplateReader.getTemplateArray(TemplateReader.MISSION_BOX).some(
        ({ condition }) => condition <= TaskLogic.m_nActiveNum && !TaskLogic.m_mapActiveReward.has(condition),
      )
    );
  }

  static isShowRedDot_WarOrderTask(): boolean {
    const activity = ActivityLogic.inst.getDataByDefineID(WAR_ORDER);
    const table = activity?.getTemplateName().split(',')[1];
    return (
      !!table &&
      [...activity.mapItem].some(
        ([id, { status }]) => status === CLAIMABLE && !!TemplateReader.getTemplateById(table, id),
      )
    );
  }

  /** `kind`: 1 for the player's own achievements, 0 for those of his legion. */
  static isShowRedDot_Achievement(kind = 1): boolean {
    if (kind === 0 && !LegionData.isHaveLegion()) return false;
    return (
      FunctionManage.inst.IsOpen(FunctionManageIdx.TASK_ACHIEVEMENT) &&
      TaskLogic.m_mapTask[TaskType.Achievement].some(
        (task) => task.nStatus === CLAIMABLE && isOfClass(task.temMission, kind) && task.isReached,
      )
    );
  }

  static isShowRedDot_CityWar(): boolean {
    return hasKillReward(KillKind.CITY_WAR, true);
  }

  static isShowRedDot_BattleFiled(): boolean {
    return hasKillReward(KillKind.FIELD_MAP, true);
  }

  /** Whether a war order (levels with free and paid rewards for doing tasks) is running or announced. */
  static hasWarOrder(): boolean {
    return !!ActivityLogic.inst.getDataByDefineID(WAR_ORDER)?.isShow;
  }

  static isShowRedDot_WarOrder(): boolean {
    const activity = ActivityLogic.inst.getDataByDefineID(WAR_ORDER);
    return !!activity && ActivityWarOrderLogic.hasOpenAwards(activity);
  }

  /** Whether the player can still reach a reward for kills today. `kind`: 0 in city wars, 1 on the field map. */
  static getCityOrBattleFiled(kind = 0): boolean {
    return hasKillReward(kind === 0 ? KillKind.CITY_WAR : KillKind.FIELD_MAP, false);
  }

  // Experience that tasks can still give

  static getDailyCurAvailableExp(): number {
    return dailyExperience(
      TaskLogic.m_mapTask[TaskType.Daily].filter((task) => task.isReached).map(({ temMission }) => temMission),
    );
  }

  static getDailyMaxAvailableExp(): number {
    return dailyExperience(
      TemplateReader.getTemplateArray(TemplateReader.MISSION).filter(({ openlv }) =>
        FunctionManage.inst.IsOpenEx(openlv),
      ),
    );
  }

  static getTaskCityExp(): number {
    const taken = takenIds(TaskLogic.m_cityWarorBattleTask.citywarIndex);
    return killExperience(killRows(KillKind.CITY_WAR).filter((row) => isWithinLevel(row) && !taken.includes(row.id)));
  }

  static getMaxTaskCityExp(): number {
    return killExperience(killRows(KillKind.CITY_WAR));
  }

  static isDailyComplete(): boolean {
    return !TaskLogic.m_mapTask[TaskType.Daily].some((task) => task.isReached && !isPaidCard(task.temMission));
  }
}

const isPaidCard = (row: TaskRow) => PAID_CARDS.includes(Number(row.type));
const isWithinLevel = (row: KillRow) => row.lv <= CharData.lv;

/** Achievements with an empty `class` are the player's own. */
export function isOfClass(row: TaskRow, kind: number): boolean {
  return (row.class === undefined || String(row.class) === '' ? 1 : Number(row.class)) === kind;
}

/**
 * Whether there is an unclaimed reward for kills: one that is reached or, with `reached` false, one that is still
 * ahead.
 */
function hasKillReward(kind: KillKind, reached: boolean): boolean {
  const { gate, score, taken } = KILL_TASKS[kind];
  if (!FunctionManage.inst.IsOpen(gate)) return false;
  const day = TaskLogic.m_cityWarorBattleTask;
  const ids = takenIds(day[taken]);
  return killRows(kind).some((row) => row.num <= day[score] === reached && isWithinLevel(row) && !ids.includes(row.id));
}

const withBonus = (experience: number) => experience * (1 + CharData.getAddPer() / 10000);
const dailyExperience = (rows: readonly { rewards: string }[]) =>
  Math.floor(withBonus(experienceIn(rows.flatMap(({ rewards }) => splitList(rewards)))));
const killExperience = (rows: readonly KillRow[]) =>
  withBonus(experienceIn(rows.flatMap(({ reward }) => splitList(reward).slice(0, 1))));
