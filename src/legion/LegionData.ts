export interface CrusadeInfo {
  crusadeCityUid: number;
  cityId: number;
  startTime: number;
  battleEndTime: number;
  responseStatus: number;
}

export class LegionData {
  private static _inst: LegionData | null = null;

  static get inst(): LegionData {
    return (LegionData._inst ??= new LegionData());
  }

  legionID = 0;
  m_nID = 0;
  ownJob = 0;
  /** How offices are given: 1 by the members' own right. */
  m_nJobGetType = 2;
  m_nLevel = 0;
  m_aryTF: CrusadeInfo[] = [];
  m_aryMember: { m_nUID: number; m_strName: string }[] = [];
  /** Every legion that the server has told of, by uid. */
  AllLegionSimpleInfo: Record<string, { serverId: number }> = {};

  receiveLogin(): void {}

  clearData(): void {}

  static isHaveLegion(): boolean {
    return false;
  }

  getLegionSimpleInfo(_legionId: number): null {
    return null;
  }

  /** Mails to the whole legion that the player may still send. */
  getSurplusMailCount(): number {
    return 0;
  }

  /** Whoever sends troops to attack a city is asked whether to call the legion there too. */
  static isAutoFire(): boolean {
    return false;
  }

  getSurplusJihuoValue(): number {
    return 0;
  }

  getMaxJihuoValue(): number {
    return 0;
  }

  isTFCityWar(): boolean {
    return false;
  }

  getTfAwardState(_cityId: number): number {
    return 0;
  }

  getTFMaxEndTime(_startTime: number): number {
    return 0;
  }

  isNeedPopJoinLegion(): boolean {
    return false;
  }

  isZhuanpanShowRedDot(): boolean {
    return false;
  }

  isMissionShowRedDot(): boolean {
    return false;
  }

  isShowRedDot_MissionPerson(_kind = 1): boolean {
    return false;
  }

  isGiftShowRedDot(): boolean {
    return false;
  }

  getLegionTaskRace(): { m_nRaceID: number } | null {
    return null;
  }

  /** How much legion experience the day still brings. */
  m_nDaySurplusExp = Infinity;
  m_nLegionMyMarkFlag = false;
  /** The day's missions for the player alone. */
  m_pLegionMission_Person = { completeValue: 0 };
}
