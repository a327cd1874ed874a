import { getServerMissionReward } from '../activity/festivals';
import { ActivityLogic } from '../activity/ActivityLogic';
import { tablesOf } from '../activity/activityRows';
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
import {
  dailyKills,
  resetCityWarBattleInfo,
  isShowRedDot_CityWar,
  isShowRedDot_BattleFiled,
  getCityOrBattleFiled,
  getTaskCityExp,
} from './dailyKills';
import { CLAIMABLE, TAKEN, TASK_EVENTS, TaskData, type TaskRow, AchievementOf } from './TaskData';
import { boxReward, experienceIn, sumRewards } from './taskRules';
import { TaskType } from './TaskType';

const { API } = Proto;
/** Types of daily tasks that need a purchased card (a paid subscription). They are hidden if `NOSHOWPAYFLAG` is set. */
export const PAID_CARDS = [13, 14, 24];
/** `defineID` of the war order: an activity with levels of free and paid rewards, which the player reaches by tasks. */
export const WAR_ORDER = 100;
/** State of a claimed chapter reward in `m_mapChapterReward`. */
const CHAPTER_TAKEN = 2;

const emptyLists = (): Record<number, TaskData[]> => ({
  [TaskType.Daily]: [],
  [TaskType.Achievement]: [],
  [TaskType.City]: [],
  [TaskType.ServerMission]: [],
});

/**
 * The player's tasks and achievements. Daily tasks also give points, which open reward boxes.
 *
 * The client requests all tasks some time after the login. Later the server sends each task whose progress has changed.
 * A claimed task is first marked, so that its page can animate the rewards, and then removed (`removeTask`).
 */
export class TaskLogic {
  static m_mapTask = emptyLists();
  /** Points that the player has earned with daily tasks today. They open the reward boxes. */
  static m_nActiveNum = 0;
  /** Reward boxes that the player has claimed. Each is stored as the number of points that it needs. */
  static m_mapActiveReward = new Set<number>();
  /** Rewards of all boxes, by the player level from which they apply. */
  static m_mapActiveRewardInfo = new Map<number, string[]>();
  /** States of the rewards for the chapters of server missions, by the chapter's number from 1. */
  static m_mapChapterReward: Record<number, number> = {};

  static receiveLogin(): void {
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, TaskLogic, TaskLogic.everyDayReset);
  }

  /** Forgets everything when the player logs out. */
  static clearData(): void {
    GameEventManager.off(GameEventType.EVERY_DAY_RESET, TaskLogic, TaskLogic.everyDayReset);
    timer.clear(TaskLogic, TaskLogic.sendGetInfo);
    TaskLogic.m_mapTask = emptyLists();
    TaskLogic.m_nActiveNum = 0;
    TaskLogic.m_mapActiveReward = new Set();
    TaskLogic.m_mapActiveRewardInfo = new Map();
    TaskLogic.m_mapChapterReward = {};
    Object.assign(dailyKills, new CityWarAndBattleData());
  }

  private static everyDayReset(): void {
    TaskLogic.sendGetInfo();
    resetCityWarBattleInfo();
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

  /** Replaces all tasks of the player, and the states of the reward boxes and chapter rewards. */
  static recvGetInfo(reply: Reply<'ProtoMission_MissionGetAllMissionInfoReq'>): void {
    const lists = emptyLists();
    for (const [kind, { missionData }] of Object.entries(reply.allMissionData)) {
      for (const record of Object.values(missionData)) {
        const task = new TaskData(Number(kind));
        const hasRow = task.init(record);
        if (!hasRow) continue;
        // Some host pages must not offer payments. Tasks that need a purchase are hidden there.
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
    reply.chapterReward.forEach((state, chapterIndex) => (TaskLogic.m_mapChapterReward[chapterIndex + 1] = state));
    GameEventManager.event(GameEventType.TASK_UPDATE);
    GameEventManager.eventMsg(API.ProtoMission_MissionGetAllMissionInfoReq, reply);
  }

  /** The server sends each task whose progress has changed. */
  static recvUpdate(push: Reply<'ProtoMission_MissionUpdateReq'>): void {
    TaskLogic.addTask(push.type, push);
    GameEventManager.event(GameEventType.TASK_UPDATE);
  }

  static getTaskData(type: TaskType, missionId: number): TaskData | null {
    return TaskLogic.m_mapTask[type]?.find(({ nID }) => nID === missionId) ?? null;
  }

  /** Updates a task, or adds it if it is new, such as the next achievement after a claimed one. */
  static addTask(type: number, record: Messages['ProtoMission.MissionData']): void {
    const tasksOfType = TaskLogic.m_mapTask[type];
    if (!tasksOfType) return;
    const knownTask = TaskLogic.getTaskData(type, record.mId);
    if (knownTask) {
      knownTask.update(record);
      return;
    }
    const newTask = new TaskData(type);
    const hasRow = newTask.init(record);
    if (hasRow) tasksOfType.push(newTask);
  }

  /**
   * Called when the player claims a task: only marks it as claimed, so that a page can animate its rewards. Called
   * again after that animation: removes the task. Tasks claimed together (`getall` 1) have no animation, and are
   * removed at once.
   */
  static removeTask(type: number, missionId: number, getall = 0): void {
    const task = TaskLogic.getTaskData(type, missionId);
    if (!task) return;
    const areClaimedTogether = getall === 1;
    const isMarked = task.nStatus === TAKEN;
    // The page sets `nShowRewdrdTime` when it animates the rewards.
    const wasAnimated = isMarked && task.nShowRewdrdTime > 0;
    if (areClaimedTogether || wasAnimated)
      TaskLogic.m_mapTask[type] = TaskLogic.m_mapTask[type].filter((other) => other !== task);
    else if (!isMarked) {
      task.nStatus = TAKEN;
      task.nShowRewdrdTime = 0;
    }
  }

  // Claiming rewards

  /** Claims tasks. With `isAll`, each achievement is claimed together with its `aryBindIds`. */
  static sendReward({ type, id, isAll = false }: { type: TaskType; id: number[]; isAll?: boolean }): void {
    Requests.send(
      API.ProtoMission_MissionAcqMissionRewardReq,
      { mtype: type, mId: id, getall: isAll ? 1 : 0 },
      { once: `${type}:${id.join()}` },
    );
  }

  /** The server has accepted the claim of daily tasks or achievements. */
  static recvReward(reply: Reply<'ProtoMission_MissionAcqMissionRewardReq'>): void {
    // `getall` is 1 if the player has claimed several achievements together.
    const { mtype, mId: claimedIds, getall, activeNum: dailyPoints } = reply;
    if (mtype === TaskType.Achievement && getall === 1) TaskLogic.showAchievementRewards(claimedIds);
    if (mtype === TaskType.Daily) TaskLogic.m_nActiveNum = dailyPoints;
    for (const id of claimedIds) {
      TaskLogic.removeTask(mtype, id, getall);
      ManageBasis.DataStatistics.TaskUpload(TASK_EVENTS[mtype], id, TaskStatus.CLAIMED);
    }
    GameEventManager.event(GameEventType.TASK_UPDATE);
    guideDone();
  }

  /** Shows the rewards of achievements that were claimed together in one window, added up. */
  private static showAchievementRewards(claimedIds: readonly number[]): void {
    const rewards = TaskLogic.m_mapTask[TaskType.Achievement]
      .filter(({ nID }) => claimedIds.includes(nID))
      .flatMap(({ aryBindIds }) => aryBindIds)
      .map((id) => TemplateReader.getTemplateById(TemplateReader.ACHIEVE, id)?.rewards ?? '');
    showRewards(sumRewards(rewards));
  }

  /** Claims the reward box that needs `activeNum` points. */
  static sendActiveReward(activeNum: number): void {
    Requests.send(API.ProtoMission_MissionGetActiveNumRewardReq, { activeNum }, { once: activeNum });
  }

  /** The reply lists all claimed boxes. Only new ones show their rewards. */
  static recvActiveReward({ activeReward }: Reply<'ProtoMission_MissionGetActiveNumRewardReq'>): void {
    for (const neededPoints of splitList(activeReward).map(Number)) {
      if (TaskLogic.m_mapActiveReward.has(neededPoints)) continue;
      TaskLogic.m_mapActiveReward.add(neededPoints);
      showRewards(TaskLogic.getActiveRewardInfo(neededPoints));
    }
    GameEventManager.event(GameEventType.TASK_UPDATE);
  }

  /** The rewards of the box that needs this number of points. */
  static getActiveRewardInfo(neededPoints: number): string {
    const boxes = TemplateReader.getTemplateArray(TemplateReader.MISSION_BOX);
    const boxIndex = boxes.findIndex(({ condition }) => condition === neededPoints);
    // Points that no box needs mean the first box.
    return boxReward(TaskLogic.m_mapActiveRewardInfo, Math.max(boxIndex, 0), CharData.lv);
  }

  static sendServerMissionReward(type: TaskType.City | TaskType.ServerMission, mId: number): void {
    Requests.send(API.ProtoMission_MissionAcqServerMissionRewardReq, { type, mId }, { once: `${type}:${mId}` });
  }

  static recvServerMissionReward({ type, mId }: Reply<'ProtoMission_MissionAcqServerMissionRewardReq'>): void {
    const table = type === TaskType.City ? TemplateReader.CITY_REWARDS : TemplateReader.SERVER_MISSION;
    showRewards(TemplateReader.getTemplateById(table, mId)?.rewards ?? '');
  }

  static sendChapterReward(chapter: number): void {
    Requests.send(API.ProtoMission_MissionAcqServerMissionChapterRewardReq, { chapter }, { once: chapter });
  }

  /** The player has claimed the reward of a chapter of server missions. */
  static recvChapterReward({ chapter }: Reply<'ProtoMission_MissionAcqServerMissionChapterRewardReq'>): void {
    const activity = ActivityLogic.inst.getDataByDefineType(ActivityDefineType.SERVER_MISSION);
    const chapterTable = activity?.temActivityDefine.template as string | undefined;
    const row = chapterTable ? TemplateReader.getTemplateById(chapterTable, chapter) : undefined;
    // The column `type` has the number of the chapter as its last two digits: 103 for chapter 3.
    const chapterNumber = row ? Number(row.type) % 100 : chapter;
    TaskLogic.m_mapChapterReward[chapterNumber] = CHAPTER_TAKEN;
    GameEventManager.event(GameEventType.TASK_UPDATE);
    showRewards(getServerMissionReward(chapter));
  }

  /** Whether the list of claimed rewards contains this one. */
  static hadRecve(claimedIds: readonly (string | number)[], id: number | string): boolean {
    return claimedIds.some((claimedId) => Number(claimedId) === Number(id));
  }

  // Red dots

  /** Whether the player can claim something in the task dialog. */
  static isShowRedDot(): boolean {
    return (
      TaskLogic.isShowRedDot_Daily() ||
      TaskLogic.isShowRedDot_WarOrderTask() ||
      TaskLogic.isShowRedDot_Achievement() ||
      isShowRedDot_CityWar() ||
      isShowRedDot_BattleFiled() ||
      TaskLogic.isShowRedDot_WarOrder() ||
      (FunctionManage.inst.IsOpen(FunctionManageIdx.LEGION_MISSION_PERSON) && LegionData.isShowRedDot_MissionPerson())
    );
  }

  static isDailyClaimable(): boolean {
    return TaskLogic.m_mapTask[TaskType.Daily].some((task) => task.nStatus === CLAIMABLE && task.isReached);
  }

  /** Whether the player can claim a daily task, or a reward box for the points of daily tasks. */
  static isShowRedDot_Daily(): boolean {
    return (
      TaskLogic.isDailyClaimable() ||
      TemplateReader.getTemplateArray(TemplateReader.MISSION_BOX).some(
        ({ condition }) => condition <= TaskLogic.m_nActiveNum && !TaskLogic.m_mapActiveReward.has(condition),
      )
    );
  }

  /** Whether the player can claim a task of the war order. */
  static isShowRedDot_WarOrderTask(): boolean {
    const warOrder = ActivityLogic.inst.getDataByDefineID(WAR_ORDER);
    if (!warOrder) return false;
    const [, taskTable] = tablesOf(warOrder);
    if (!taskTable) return false;
    const isListed = (taskId: number) => !!TemplateReader.getTemplateById(taskTable, taskId);
    return [...warOrder.mapItem].some(([taskId, { status }]) => status === CLAIMABLE && isListed(taskId));
  }

  /** Whether the player can claim an achievement: one of his own, or one for his legion. */
  static isShowRedDot_Achievement(kind = AchievementOf.PLAYER): boolean {
    if (kind === AchievementOf.LEGION && !LegionData.isHaveLegion()) return false;
    return (
      FunctionManage.inst.IsOpen(FunctionManageIdx.TASK_ACHIEVEMENT) &&
      TaskLogic.m_mapTask[TaskType.Achievement].some(
        (task) => task.nStatus === CLAIMABLE && isOfClass(task.temMission, kind) && task.isReached,
      )
    );
  }

  /** Whether a war order is running or announced. */
  static hasWarOrder(): boolean {
    return !!ActivityLogic.inst.getDataByDefineID(WAR_ORDER)?.isShow;
  }

  /** Whether the player can claim the rewards of a war order level. */
  static isShowRedDot_WarOrder(): boolean {
    const warOrder = ActivityLogic.inst.getDataByDefineID(WAR_ORDER);
    return !!warOrder && ActivityWarOrderLogic.hasOpenAwards(warOrder);
  }

  // Experience that tasks can still give

  /** Experience that the player can still get with daily tasks today. */
  static getDailyCurAvailableExp(): number {
    const openTasks = TaskLogic.m_mapTask[TaskType.Daily].filter((task) => task.isReached);
    return dailyExperience(openTasks.map(({ temMission }) => temMission));
  }

  /** Experience that he can get with daily tasks on a whole day. */
  static getDailyMaxAvailableExp(): number {
    const unlockedTasks = TemplateReader.getTemplateArray(TemplateReader.MISSION).filter(({ openlv }) =>
      FunctionManage.inst.IsOpenEx(openlv),
    );
    return dailyExperience(unlockedTasks);
  }

  /** Whether the player has claimed all daily tasks, except those that need a purchase. */
  static isDailyComplete(): boolean {
    return !TaskLogic.m_mapTask[TaskType.Daily].some((task) => task.isReached && !isPaidCard(task.temMission));
  }

  // Today's kills: see `dailyKills.ts`. Other features ask for them here.

  static readonly m_cityWarorBattleTask = dailyKills;
  static readonly getCityOrBattleFiled = getCityOrBattleFiled;
  static readonly getTaskCityExp = getTaskCityExp;
}

const isPaidCard = (row: TaskRow) => PAID_CARDS.includes(Number(row.type));

/** Achievements with an empty `class` are the player's own. */
export function isOfClass(achievement: TaskRow, kind: AchievementOf): boolean {
  const hasClass = achievement.class !== undefined && String(achievement.class) !== '';
  return kind === (hasClass ? Number(achievement.class) : AchievementOf.PLAYER);
}

function dailyExperience(tasks: readonly { rewards: string }[]): number {
  const rewards = tasks.flatMap((task) => splitList(task.rewards));
  return Math.floor(experienceIn(rewards, CharData.getAddPer()));
}
