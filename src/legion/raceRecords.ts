import { num } from '../core/num';
import type { Messages } from '../generated/proto/messages';

// Data of the race between all legions, and of the ranking of players by their victories in city wars.

export interface LegionTaskCityWar {
  m_nCurRewardID: number;
  m_nCurRewardState: number;
  aryRanking: LegionTaskCityWarRanking[];
}

export interface LegionTaskCityWarRanking {
  m_nRank: number;
  m_nPlayerUID: number;
  m_strPlayerName: string;
  m_strFactionName: string;
  m_nKillNum: number;
  m_objAwardItem: { itemType: number; itemID: number; itemValue: number };
}

export interface LegionTaskRaceData {
  m_nRaceID: number;
  m_nStarTime: number;
  m_nEndTime: number;
  m_nScore: number;
  /** State of the reward for each goal of the race; 0 until it has been claimed. */
  m_aryGiftState: number[];
  m_nNoticetRaceID: number;
}

export const raceOf = (info: Messages['ProtoFaction.FactionRaceInfo']): LegionTaskRaceData => ({
  m_nRaceID: info.missionId,
  m_nStarTime: info.startTime,
  m_nEndTime: info.endTime,
  m_nScore: info.factionScore,
  m_aryGiftState: info.giftState,
  m_nNoticetRaceID: info.nextMissionId,
});

export interface LegionTaskRaceRanking {
  m_nUID: number;
  m_strName: string;
  m_strLegionName: string;
  m_nScore: number;
}

export const createLegionTaskRaceRanking = (info: Messages['ProtoFaction.MissionRankInfo']): LegionTaskRaceRanking => ({
  m_nUID: num(info.playerUid),
  m_strName: info.playerName,
  m_strLegionName: info.factionName,
  m_nScore: info.playerScore,
});
