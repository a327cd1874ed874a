import { num } from '../core/num';
import type { Messages } from '../generated/proto/messages';

// Types of the legion's data in the client, and functions that create them from messages. Those of crusades are in
// `crusadeRecords.ts`, those of the race between legions and of the ranking for city wars in `raceRecords.ts`.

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

/** Converts items of a message to reward texts such as "type:id:count". */
export const rewardTexts = (items: readonly { type: number; id: number; num: number }[]): string[] =>
  items.map(({ type, id, num: count }) => `${type}:${id}:${count}`);
