import { num } from '../core/num';
import type { Messages } from '../generated/proto/messages';

/** A member of the player's legion. */
export class LegionMemberData {
  m_nUID: number;
  m_strName: string;
  m_strHead: string;
  m_nJob: number;
  m_nLevel: number;
  m_nPower: number;
  /** All merit that the member has earned in the legion: his contribution. */
  m_nLegionMoney: number;
  /** 1 when the member is online. */
  m_nState: number;
  m_nLastLoginTime: number;
  m_nMaxCityID: number;
  /** `SeatKind` of the member's seat; `m_nJobSite` is the seat's number from 1. */
  m_nJobType: number;
  m_nJobSite: number;
  m_nLastWeekPrestige: number;
  m_nCurPrestige: number;
  nKXBlueStr: string;
  /** Whether this is a computer player. */
  isLord: boolean;

  constructor(info: Messages['ProtoFaction.FactionMemberMessage']) {
    this.m_nUID = num(info.playerUid);
    this.m_strName = info.playerName;
    this.m_strHead = info.titleStr;
    this.m_nJob = info.playerJob;
    this.m_nLevel = info.playerLv;
    this.m_nPower = num(info.playerMaxPower);
    this.m_nLegionMoney = info.playerContribution;
    this.m_nState = info.loginStatus;
    this.m_nLastLoginTime = info.lastOperationTime;
    this.m_nMaxCityID = info.maxCityId;
    this.m_nJobType = info.playerJobType;
    this.m_nJobSite = info.playerJobSite;
    this.m_nLastWeekPrestige = info.lastWeek;
    this.m_nCurPrestige = info.thisWeek;
    this.nKXBlueStr = info.kxBlue;
    this.isLord = info.isLord;
  }
}
