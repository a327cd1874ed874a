import { FunctionManage } from '../core/FunctionManage';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { Requests } from '../core/Requests';
import { splitList } from '../core/splitList';
import { TaskStatus } from '../core/TaskStatus';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { CityWarAndBattleData } from './CityWarAndBattleData';
import { killRows, KILL_TASKS, type KillRow, takenIds } from './killTasks';
import { KillKind } from './KillKind';
import { experienceIn } from './taskRules';

const { API } = Proto;

/**
 * The enemy soldiers that the player has killed today, in city wars and on the field map, and the rewards for them. The
 * server sends the new number after each fight. `KILL_TASKS` has the goals of both kinds.
 */
export const dailyKills = new CityWarAndBattleData();

export function sendCityWarorBattleInfo(): void {
  Requests.send(API.ProtoMission_MissionUpdateDayMissReq);
}

/** Receives the number of enemies that the player has killed today, and reports reached goals to the analytics. */
export function recvCityWarorBattleInfo(reply: Reply<'ProtoMission_MissionUpdateDayMissReq'>): void {
  const killsBefore = {
    [KillKind.CITY_WAR]: killsToday(KillKind.CITY_WAR),
    [KillKind.FIELD_MAP]: killsToday(KillKind.FIELD_MAP),
  };
  dailyKills.init(reply.dayMiss);
  GameEventManager.event(GameEventType.TASK_UPDATE);
  GameEventManager.eventMsg(API.ProtoMission_MissionUpdateDayMissReq, reply);
  // After a fight, the server sends the new kills of one kind.
  const kindWithNewKills = [KillKind.CITY_WAR, KillKind.FIELD_MAP].find((kind) => killsToday(kind) > killsBefore[kind]);
  if (kindWithNewKills) reportReachedGoals(kindWithNewKills, killsBefore[kindWithNewKills]);
}

function reportReachedGoals(kind: KillKind, killsBefore: number): void {
  for (const goal of killRows(kind)) {
    const isNewlyReached = goal.num > killsBefore && goal.num <= killsToday(kind);
    if (isNewlyReached && isWithinLevel(goal))
      ManageBasis.DataStatistics.TaskUpload(KILL_TASKS[kind].event, goal.id, TaskStatus.COMPLETED);
  }
}

/** Sets the kills to 0 when a new day begins. */
export function resetCityWarBattleInfo(): void {
  dailyKills.init();
  GameEventManager.event(GameEventType.TASK_UPDATE);
  GameEventManager.eventMsg(API.ProtoMission_MissionUpdateDayMissReq);
}

export function sendCityWarorBattleRank(type: KillKind): void {
  Requests.send(API.ProtoMission_MissionGetDayMissRankReq, { type }, { once: type });
}

export function recvCityWarorBattleRank(reply: Reply<'ProtoMission_MissionGetDayMissRankReq'>): void {
  dailyKills.initRank(reply.dayMiss);
  dailyKills.upDate(reply);
}

export function sendCityorBattleReward(type: KillKind, index: number): void {
  Requests.send(API.ProtoMission_MissionGetDayMissRewardReq, { type, index }, { once: `${type}:${index}` });
}

/** The player has claimed the reward of a goal for kills. */
export function recvCityorBattleReward(reply: Reply<'ProtoMission_MissionGetDayMissRewardReq'>): void {
  dailyKills.add(reply);
  const { event } = KILL_TASKS[reply.type as KillKind];
  ManageBasis.DataStatistics.TaskUpload(event, reply.index, TaskStatus.CLAIMED);
  GameEventManager.event(GameEventType.TASK_UPDATE);
  GameEventManager.eventMsg(API.ProtoMission_MissionGetDayMissRewardReq, reply);
}

export function isShowRedDot_CityWar(): boolean {
  return hasKillReward(KillKind.CITY_WAR);
}

export function isShowRedDot_BattleFiled(): boolean {
  return hasKillReward(KillKind.FIELD_MAP);
}

/** Whether the player can still reach a reward for kills today. `kind`: 0 in city wars, 1 on the field map. */
export function getCityOrBattleFiled(kind = 0): boolean {
  const killKind = kind === 0 ? KillKind.CITY_WAR : KillKind.FIELD_MAP;
  const isUnlocked = FunctionManage.inst.IsOpen(KILL_TASKS[killKind].gate);
  return isUnlocked && unclaimedKillGoals(killKind).some(({ num }) => num > killsToday(killKind));
}

export function getTaskCityExp(): number {
  return killExperience(unclaimedKillGoals(KillKind.CITY_WAR));
}

export function getMaxTaskCityExp(): number {
  return killExperience(killRows(KillKind.CITY_WAR));
}

const isWithinLevel = (goal: KillRow) => goal.lv <= CharData.lv;

const killsToday = (kind: KillKind) => dailyKills[KILL_TASKS[kind].score];

/** Goals for kills, reached or not, whose rewards the player can still get today. */
function unclaimedKillGoals(kind: KillKind): KillRow[] {
  const claimedIds = takenIds(dailyKills[KILL_TASKS[kind].taken]);
  return killRows(kind).filter((goal) => isWithinLevel(goal) && !claimedIds.includes(goal.id));
}

function hasKillReward(kind: KillKind): boolean {
  const isUnlocked = FunctionManage.inst.IsOpen(KILL_TASKS[kind].gate);
  return isUnlocked && unclaimedKillGoals(kind).some(({ num }) => num <= killsToday(kind));
}

/** Counts only the first reward of each goal, because experience always comes first. */
const killExperience = (goals: readonly KillRow[]) =>
  experienceIn(
    goals.flatMap(({ reward }) => splitList(reward).slice(0, 1)),
    CharData.getAddPer(),
  );
