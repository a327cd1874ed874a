import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { num } from '../core/num';
import { Requests } from '../core/Requests';
import { TemplateReader } from '../core/TemplateReader';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { LegionData } from './LegionData';
import { rewardTexts } from './legionRecords';
import { createLegionTaskRaceRanking, raceOf } from './raceRecords';

// Requests for the race between all legions, and for the ranking of players by their victories in city wars.

const { API } = Proto;
const E = GameEventType;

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
