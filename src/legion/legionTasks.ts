import type { PointData } from 'pixi.js';
import { PrestigeReward } from './rules';
import { GameDataConfig } from '../core/GameDataConfig';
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
import { LegionMission_Daily } from './LegionMission_Daily';
import { LegionMission_Person } from './LegionMission_Person';
import { createLegionTaskRaceRanking, raceOf, rewardTexts } from './legionRecords';

const { API } = Proto;
const E = GameEventType;
const HEROES_SENT_TEXT = 601700;
const BOX_CLAIMED = 1;
const MS_BETWEEN_REWARDS = 20;
/** Name under which missions are reported to the statistics. */
const MISSION_REPORT_NAME = '军团任务';

// Requests and replies for the missions of the legion and of the player

export function sendDailyMission(): void {
  Requests.send(API.ProtoFaction_FactionDailyMissionReq);
}

/** Lets the legion's overview redraw its missions. */
export function recvDailyMission(): void {
  GameEventManager.event(E.LEGION_MISSION_UPDATE);
}

export function sendGetDailyMissionReward(cityId: number): void {
  Requests.send(API.ProtoFaction_FactionGetDailyMissionRewardReq, { cityId }, { once: cityId });
}

export function sendGetFactionMission(): void {
  Requests.send(API.ProtoFaction_FactionGetFactionMissionReq);
}

export function recvGetFactionMission(reply: Reply<'ProtoFaction_FactionGetFactionMissionReq'>): void {
  LegionData.inst.m_pLegionMission_Daily = LegionMission_Daily.of(reply.factionMissions, reply.thisRoundPrestige);
  GameEventManager.event(E.LEGION_MISSION_DAILY_UPDATE);
}

export function sendGetPublicMission(): void {
  Requests.send(API.ProtoFaction_FactionGetPublicMissionReq);
}

export function recvGetPublicMission(reply: Reply<'ProtoFaction_FactionGetPublicMissionReq'>): void {
  LegionData.inst.publicMissions = reply.factionMissions;
  GameEventManager.eventMsg(API.ProtoFaction_FactionGetPublicMissionReq, reply);
}

/** The king doubles the reward of a mission for all legions. */
export function sendDoubleReward(id: number): void {
  Requests.send(API.ProtoFaction_FactionDoubleRewardReq, { id }, { once: id });
}

export function recvDoubleReward(reply: Reply<'ProtoFaction_FactionDoubleRewardReq'>): void {
  GameEventManager.eventMsg(API.ProtoFaction_FactionDoubleRewardReq, reply);
}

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
  const { lv, time } = CharData;
  const missionsPerDay = TemplateReader.getTemplateById(TemplateReader.USERLV, lv)?.factionMissionNum ?? 0;
  if (completeValue < missionsPerDay) return 1;
  const haveHeroesReturned = aryItem.some(({ aryHeroID, finishTime }) => aryHeroID.length > 0 && finishTime <= time);
  return haveHeroesReturned ? 2 : 0;
}

export function sendGetPrestigeInfo(): void {
  Requests.send(API.ProtoFaction_FactionGetPrestigeInfoReq);
}

export function recvGetPrestigeInfo(reply: Reply<'ProtoFaction_FactionGetPrestigeInfoReq'>): void {
  LegionData.inst.m_pLegionMission_Prestige.init(reply);
  GameEventManager.eventMsg(API.ProtoFaction_FactionGetPrestigeInfoReq);
  GameEventManager.event(E.LEGION_PRESTIGE_TASK);
}

export function sendGetPrestigeReward(id: number): void {
  Requests.send(API.ProtoFaction_FactionGetPrestigeRewardReq, { id }, { once: id });
}

export function recvGetPrestigeReward({ id, reward }: Reply<'ProtoFaction_FactionGetPrestigeRewardReq'>): void {
  LegionData.inst.m_pLegionMission_Prestige.strState += `,${id}`;
  showRewards(reward);
  GameEventManager.eventMsg(API.ProtoFaction_FactionGetPrestigeRewardReq);
  GameEventManager.event(E.LEGION_PRESTIGE_TASK);
}

export function sendGetPrestigeRank(): void {
  Requests.send(API.ProtoFaction_FactionGetPerstigeRankReq);
}

/** Takes over the ranking of the legions by prestige. */
export function recvGetPrestigeRank(reply: Reply<'ProtoFaction_FactionGetPerstigeRankReq'>): void {
  LegionData.inst.m_pLegionMission_PrestigeRank = {
    aryItem: reply.ranks.map(({ icon, name, prestige, factionUid }) => ({
      head: icon,
      name,
      prestige,
      funcUid: factionUid,
    })),
    selfData: reply.myRankInfo,
    refreshTime: reply.refreshTime,
    settlementTime: reply.settlementTime,
  };
  GameEventManager.eventMsg(API.ProtoFaction_FactionGetPerstigeRankReq);
}

// The race between legions and the ranking of city wars

export function sendTaskGetCityWar(): void {
  Requests.send(API.ProtoFaction_FactionTaskGetCityWarReq);
}

/** Takes over the ranking of players by the armies that they have defeated in city wars. */
export function recvTaskGetCityWar({ info, state }: Reply<'ProtoFaction_FactionTaskGetCityWarReq'>): void {
  LegionData.inst.m_sLegionTaskCityWar = {
    m_nCurRewardID: state?.giftId ?? 0,
    m_nCurRewardState: state?.giftState ?? 0,
    aryRanking: info.map(({ rank, playerUid, playerName, factionName, killNum }) => ({
      m_nRank: rank,
      m_nPlayerUID: num(playerUid),
      m_strPlayerName: playerName,
      m_strFactionName: factionName,
      m_nKillNum: killNum,
      m_objAwardItem: awardOf(rank),
    })),
  };
  GameEventManager.event(E.LEGION_TASK_UPDATE);
}

/** The reward for a rank in the ranking of city wars. The table has it as "type:item:count". */
function awardOf(rank: number) {
  const award = TemplateReader.getRankAward(GameDataConfig.RANK_AWARD_TYPE_18, rank);
  const [itemType, itemID, itemValue] = award.split(':').map(Number);
  return { itemType, itemID, itemValue };
}

/** Shows the player's reward for the ranking of city wars, and takes over its new state. */
export function recvTaskReceiveCityWarReward({
  state,
  items,
}: Reply<'ProtoFaction_FactionTaskCityWarRewardReq'>): void {
  const { m_sLegionTaskCityWar: task } = LegionData.inst;
  if (state) {
    task.m_nCurRewardID = state.giftId;
    task.m_nCurRewardState = state.giftState;
  }
  showRewards(rewardTexts(items));
  GameEventManager.event(E.LEGION_TASK_UPDATE);
}

export function sendTaskGetRaceRank(): void {
  Requests.send(API.ProtoFaction_FactionTaskGetRaceRankReq);
}

/** Takes over the race between the legions, with the ranking of the members who have contributed to it. */
export function recvTaskGetRaceRank(reply: Reply<'ProtoFaction_FactionTaskGetRaceRankReq'>): void {
  const { info, rank, score, race } = reply;
  const { inst } = LegionData;
  Object.assign(inst, {
    m_nLegionTaskRaceOwnRanking: rank,
    m_nLegionTaskRaceOwnScore: score,
    m_aryLegionTaskRaceRanking: info.map(createLegionTaskRaceRanking),
  });
  if (race) inst.m_sLegionTaskRace = raceOf(race);
  GameEventManager.event(E.LEGION_TASK_UPDATE);
}

/** Claims a reward of the race; `site` counts from 1. */
export function sendTaskReceiveRaceReward(site: number): void {
  Requests.send(API.ProtoFaction_FactionTaskRaceRewardReq, { site }, { once: site });
}

export function recvTaskReceiveRaceReward({ state, items }: Reply<'ProtoFaction_FactionTaskRaceRewardReq'>): void {
  const race = LegionData.inst.getLegionTaskRace();
  if (race) race.m_aryGiftState = state;
  showRewards(rewardTexts(items));
  GameEventManager.event(E.LEGION_TASK_UPDATE);
}

// Requests and replies for the wheel of fortune

export function sendGetCityWarZPInfo(): void {
  Requests.send(API.ProtoFaction_FactionTurntableInfoReq);
}

export function recvGetCityWarZPInfo({ turntableMap }: Reply<'ProtoFaction_FactionTurntableInfoReq'>): void {
  LegionData.inst.m_mapLegionBoxLeftNum = { ...LegionData.inst.m_mapLegionBoxLeftNum, ...turntableMap };
  GameEventManager.event(E.LEGION_ZP_UPDATE);
}

export function sendGetCityWarZPGetReward(draws: 1 | 10): boolean {
  return Requests.send(API.ProtoFaction_FactionTurntableAwardsReq, { num: draws }, { once: true });
}

/** The open wheel shows what the player has won after it has stopped. If it is closed, the rewards appear at once. */
export function recvGetCityWarZPGetReward(reply: Reply<'ProtoFaction_FactionTurntableAwardsReq'>): void {
  LegionData.inst.m_mapLegionBoxLeftNum = { ...LegionData.inst.m_mapLegionBoxLeftNum, ...reply.turntableMap };
  const isWheelOpen = GameEventManager.eventMsg(API.ProtoFaction_FactionTurntableAwardsReq, reply);
  if (!isWheelOpen) showRewards(reply.turntableAwards);
  GameEventManager.event(E.LEGION_ZP_UPDATE);
}
