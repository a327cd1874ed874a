import { num } from '../core/num';
import type { Messages } from '../generated/proto/messages';

// Types of the legion's data in the client, and functions that create them from messages.

export interface LegionBarracksArmyMemberData {
  m_nHeroID: number;
  m_nHeroLv: number;
  m_nHeroStar: number;
  m_nHeroRank: number;
  m_nArmyID: number;
  m_nArmyLv: number;
  m_nArmyStar: number;
  potential: number;
}

/** A troop group that waits in the barracks. */
export interface LegionBarracksArmyData {
  m_nArmyUID: number;
  m_nPlayerUID: number;
  m_strPlayerHead: string;
  m_nPlayerName: string;
  m_nPlayerLv: number;
  m_nMaxPower: number;
  m_aryMember: LegionBarracksArmyMemberData[];
}

/** An army in the barracks as the server has sent it. */
export function barracksArmy(info: Messages['ProtoFaction.BarracksArmyInfo']): LegionBarracksArmyData {
  return {
    m_nArmyUID: info.armyUid,
    m_nPlayerUID: num(info.playerUid),
    m_strPlayerHead: info.titleStr,
    m_nPlayerName: info.playerName,
    m_nPlayerLv: info.playerLv,
    m_nMaxPower: num(info.maxPower),
    m_aryMember: info.infos.map((hero) => ({
      m_nHeroID: hero.heroDefId,
      m_nHeroLv: hero.heroLv,
      m_nHeroStar: hero.heroStar,
      m_nHeroRank: hero.heroRank,
      m_nArmyID: hero.armyDefId,
      m_nArmyLv: hero.armyLv,
      m_nArmyStar: hero.armyStar,
      potential: hero.heroQuality,
    })),
  };
}

/** A player who has applied to the legion. */
export interface LegionApplyData {
  m_nUID: number;
  m_strName: string;
  m_strHead: string;
  m_nLv: number;
  m_nPower: number;
}

export function createLegionApplyListData(info: Messages['ProtoFaction.FactionApplyMessage']): LegionApplyData {
  return {
    m_nUID: num(info.playerUid),
    m_strName: info.playerName,
    m_strHead: info.titleStr,
    m_nLv: info.playerLv,
    m_nPower: num(info.playerMaxPower),
  };
}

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

/** A mission that the legion must complete before it can reach the next level. */
export interface LegionMission_GetLvItem {
  id: number;
  /** How much the legion has reached of the mission's goal. */
  reachNum: number;
  /** 1 when the mission is done. */
  state: number;
}

export interface LegionMission_PrestigeRankItem {
  /** Flag of the legion. */
  head: string;
  name: string;
  prestige: number;
  funcUid: number;
}

export interface LegionMission_PrestigeRank {
  aryItem: LegionMission_PrestigeRankItem[];
  selfData: string;
  refreshTime: number;
  settlementTime: number;
}

/** A member's post at some time, kept to find out whether it has changed. */
export interface LegionJobInfosData {
  uid: number;
  jobType: number;
  jobTitle: number;
  jobSite: number;
}

type Wire<
  Name extends 'CrusadeCityInfo' | 'ResponseCrusadeInfo' | 'CrusadeCityBattleInfo' | 'CrusadeCityBattleResultInfo',
> = Messages[`ProtoFactionCrusadeCity.${Name}`];
/** The record `T` with `number` in place of `bigint`. */
type Plain<T> = { [Key in keyof T]: T[Key] extends bigint ? number : T[Key] };

/** Converts the 64-bit numbers of a message to ordinary ones. */
function plain<T extends object>(info: T): Plain<T> {
  return Object.fromEntries(
    Object.entries(info).map(([key, value]) => [key, typeof value === 'bigint' ? num(value) : value]),
  ) as Plain<T>;
}

export type CrusadeInfo = Plain<Wire<'CrusadeCityInfo'>>;
export const crusade = (info: Wire<'CrusadeCityInfo'>): CrusadeInfo => plain(info);

/** Details of a crusade (planned attack on a city). */
export interface CrusadeDetail {
  crusadeCityInfos: CrusadeInfo | null;
  responseCrusadeInfo: Plain<Wire<'ResponseCrusadeInfo'>>[];
  crusadeCityBattleInfo: Plain<Wire<'CrusadeCityBattleInfo'>>[];
  crusadeCityBattleResultInfo: Plain<Wire<'CrusadeCityBattleResultInfo'>>[];
}

/**
 * Details of a crusade as the server has sent them. The latest answers and battles come first, and the members who have
 * defeated the most armies.
 */
export function crusadeDetail(info: Messages['ProtoFactionCrusadeCity.CrusadeGetDetailResp']): CrusadeDetail {
  return {
    crusadeCityInfos: info.crusadeCityInfos ? crusade(info.crusadeCityInfos) : null,
    responseCrusadeInfo: info.responseCrusadeInfo.map(plain).sort((a, b) => b.responseTime - a.responseTime),
    crusadeCityBattleInfo: info.crusadeCityBattleInfo.map(plain).sort((a, b) => b.battleTime - a.battleTime),
    crusadeCityBattleResultInfo: info.crusadeCityBattleResultInfo
      .map(plain)
      .sort((a, b) => b.killArmyNum - a.killArmyNum || b.reviveTimes - a.reviveTimes),
  };
}

/** Converts items of a message to reward texts such as "type:id:count". */
export const rewardTexts = (items: readonly { type: number; id: number; num: number }[]): string[] =>
  items.map(({ type, id, num: count }) => `${type}:${id}:${count}`);
