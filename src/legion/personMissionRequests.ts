import type { PointData } from 'pixi.js';
import { PrestigeReward } from './rules';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { splitList } from '../core/splitList';
import { TaskStatus } from '../core/TaskStatus';
import { TemplateReader } from '../core/TemplateReader';
import type { UiObject } from '../engine/ui/UiObject';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { canFly, flyRewardsFrom } from '../ui/widgets/flyRewards';
import { showRewards } from '../ui/widgets/showRewards';
import { LegionData } from './LegionData';
import { LegionMission_Person } from './LegionMission_Person';
import { missionsPerDay } from './personMissions';

// Requests for the player's own missions in the legion, for which he sends heroes away.

const { API } = Proto;
const E = GameEventType;

const HEROES_SENT_TEXT = 601700;
const BOX_CLAIMED = 1;
const MS_BETWEEN_REWARDS = 20;
/** Name under which missions are reported to the statistics. */
const MISSION_REPORT_NAME = '军团任务';

export function sendGetPersonMissionInfo(): void {
  Requests.send(API.ProtoFaction_FactionGetPersonMissionInfoReq);
}

export function recvGetPersonMissionInfo(reply: Reply<'ProtoFaction_FactionGetPersonMissionInfoReq'>): void {
  LegionData.inst.m_pLegionMission_Person = LegionMission_Person.of(reply);
  GameEventManager.event(E.LEGION_MISSION_PERSON_UPDATE);
}

export function sendRefreshPersonMission(): void {
  Requests.send(API.ProtoFaction_FactionRefreshPersonMissionReq, null, { once: true });
}

/** Sends heroes on a mission. */
export function sendDispatcherMission(id: number, heroUid: string): void {
  Requests.send(API.ProtoFaction_FactionDispatchMissionReq, { id, heroUid }, { once: id });
}

/** Called when heroes have left for a mission. */
export function recvDispatcherMission(sent: Reply<'ProtoFaction_FactionDispatchMissionReq'>): void {
  const { id: missionId, heroUid, finishTime } = sent;
  const { m_pLegionMission_Person: missions } = LegionData.inst;
  const mission = missions.aryItem.find(({ id }) => id === missionId);
  if (!mission) return;
  mission.finishTime = num(finishTime);
  missions.sendHeroes(mission, heroUid);
  missions.onSort();
  GameEventManager.event(E.LEGION_MISSION_PERSON_UPDATE);
  prompt(HEROES_SENT_TEXT);
  reportMission(missionId, TaskStatus.ACCEPTED);
}

/** Reports the state of a personal mission to the statistics. */
export function reportMission(id: number, status: TaskStatus): void {
  ManageBasis.DataStatistics.TaskUpload(MISSION_REPORT_NAME, String(id), status);
}

/** Where the player has claimed the reward of each mission, as points on the stage. */
const claimedAt = new Map<number, PointData>();

/**
 * Claims the reward of a mission. With `type` 1, the player pays gold to finish it at once. The rewards fly from the
 * control `from` to the main interface.
 */
export function sendGetPersonReward(id: number, type: number, from: UiObject): void {
  claimedAt.set(id, from.localToStage(from.width / 2, from.height / 2));
  Requests.send(API.ProtoFaction_FactionGetPersonRewardReq, { id, type }, { once: id });
}

export function recvGetPersonReward({ id, rewardStr }: Reply<'ProtoFaction_FactionGetPersonRewardReq'>): void {
  reportMission(id, TaskStatus.CLAIMED);
  const start = claimedAt.get(id);
  claimedAt.delete(id);
  const rewards = splitList(rewardStr);
  if (start && canFly(rewards)) flyRewardsFrom(start, rewards, MS_BETWEEN_REWARDS);
  else showRewards(rewardStr);
}

export function sendGetPersonWeekReward(weekId: number): void {
  Requests.send(API.ProtoFaction_FactionGetPersonWeekRewardReq, { weekId }, { once: weekId });
}

/** Marks a weekly reward box as claimed and shows its rewards. */
export function recvGetPersonWeekReward({ weekId: boxId }: Reply<'ProtoFaction_FactionGetPersonWeekRewardReq'>): void {
  const boxes = TemplateReader.getTemplateArray(TemplateReader.FACTION_PRESTIGE_REWARD).filter(
    ({ type }) => type === PrestigeReward.WEEKLY_BOX,
  );
  const index = boxes.findIndex(({ id }) => id === boxId);
  if (index < 0) return;
  LegionData.inst.m_pLegionMission_Person.aryState[index] = BOX_CLAIMED;
  showRewards(boxes[index].rewards);
  GameEventManager.event(E.LEGION_MISSION_PERSON_UPDATE);
}

/** State of the red dot for the player's missions: 0 none, 1 missions left today, 2 heroes have returned. */
export function isMissionPersonRedDot(): 0 | 1 | 2 {
  if (!LegionData.isHaveLegion()) return 0;
  const { completeValue, aryItem } = LegionData.inst.m_pLegionMission_Person;
  const { time } = CharData;
  if (completeValue < missionsPerDay()) return 1;
  const haveHeroesReturned = aryItem.some(({ aryHeroID, finishTime }) => aryHeroID.length > 0 && finishTime <= time);
  return haveHeroesReturned ? 2 : 0;
}
