import { ManageBasis } from '../core/ManageBasis';
import { TemplateReader } from '../core/TemplateReader';

const SIDE_CITY = 11;

/** A city of the map of legions. */
export interface LegionCity {
  m_nID: number;
  /** The player's side there: 0 none, 1 attacks, 2 defends. */
  m_nMyType: number;
  m_nFireState: number;
  m_nSpecialtyItemID: number;
  m_nSpecialtyItemTime: number;
  /** 0 nothing, 1 protected, 2 a war is declared, 3 and more it is fought for. */
  m_nState: number;
  /** 1 a legion attacks, 2 the land itself. */
  m_nWarType: number;
  /** Attackers that are left. */
  m_nAtkRemain: number;
  /** Uid of the attacking legion. */
  m_strAtkName: string;
  m_nLegionID: number;
  m_cityLevel: number;
  /** Who freed it last, and whom that has been rewarded. */
  m_rest: { nKillFactionUid: number; mapRewardUids: Set<number> } | null;
  /** Its legion is called to it. */
  isFire: boolean;
  /** 2 where wars are declared first. */
  getCityType(): number;
  isMyLegion(): boolean;
  /** What is left of its stock, in percent. */
  resourcePercentageValue(): number;
  isPlayerCity(): boolean;
  isDemonArmy(now: number, warned?: boolean): boolean;
  isProtection(now: number): boolean;
}

export class CityData {
  private static _inst: CityData | null = null;

  static get inst(): CityData {
    return (CityData._inst ??= new CityData());
  }

  bInitInfo = false;
  /** The player's part in the offices of cities. */
  PlayerPosInfo = { recoverTimes: 0 };
  CityOfficerDeadHero: number[] = [];
  CityOfficer_buyTimesCoust = 0;
  m_mapCity: Map<number, LegionCity> = new Map();

  receiveLogin(): void {}

  clearData(): void {}

  /** By place: the city with id 1 first. */
  CitySimpleInfos: { grace: number }[] = [];

  /** 0 while the cities rest. */
  getTruceState(): number {
    return 1;
  }

  getCityInfo(_cityId: number): LegionCity | null {
    return null;
  }

  /** One that legions can hold, not the goal of a crusade. */
  static isNormalCity(cityId: number): boolean {
    return (TemplateReader.getTemplateById(TemplateReader.CITY, cityId)?.cityType ?? SIDE_CITY) < SIDE_CITY;
  }

  /** The legion may be called to the city. */
  static isAllowFire(_cityId: number, _prompts = false): boolean {
    return false;
  }

  /** From when on the city's bonus adds up, in server seconds; 0 before the first time. */
  static bonusSign(cityId: number): number {
    return Number(ManageBasis.CharData.comRwdSignMap?.[`cityPass_${cityId}`] ?? 0);
  }

  getNextReceiveRewardTime(cityId: number): number {
    const since = CityData.bonusSign(cityId);
    return since && since + (TemplateReader.getTemplateById(TemplateReader.CITY, cityId)?.bonuscd ?? 0);
  }

  /** The city pays a bonus that can be collected now. */
  isReceiveReward(cityId: number): boolean {
    return (
      !!TemplateReader.getTemplateById(TemplateReader.CITY, cityId)?.citybonus &&
      !!ManageBasis.classes.WorldMapData.getCityIsClearance(cityId) &&
      ManageBasis.CharData.time >= this.getNextReceiveRewardTime(cityId)
    );
  }

  isNpcAtkStart(): boolean {
    return false;
  }

  getNpcAtkTime(): number {
    return 0;
  }

  /** Ids of cities: those with a fire mark, those that the legion attacks. */
  isNoIgnoreFire(): [number[], number[]] {
    return [[], []];
  }

  isOfficerFreeTime(): boolean {
    return false;
  }

  getMyOfficerInfo(): null {
    return null;
  }

  getEliteSiege(): null {
    return null;
  }

  ShowDemonArmyRedPoint(): boolean {
    return false;
  }

  isShowCollectionRed(): boolean {
    return false;
  }

  IsShowOfficerReportRedp(): boolean {
    return false;
  }

  isShowCityOfficerLevelRed(): boolean {
    return false;
  }

  CityOfficer_ISDEAD(_heroId: number): boolean {
    return false;
  }

  /** The fame that the player's legion has reached; 0 is none. */
  static getFameID(): number {
    return 0;
  }

  /** Points of the player's legion by the cities that it holds, and the most that it may have. */
  static getDominateNum(): number {
    return 0;
  }

  static getMaxDominateNum(): number {
    return 0;
  }

  /** Cities of the player's legion, those of crusades left out. */
  static getLegionCityNum(): number {
    return 0;
  }

  /** How many cities of a type a legion holds, the player's own without an id. */
  static getHaveCityValue(_type: number, _legion = 0): number {
    return 0;
  }

  getAllCity(): Map<number, LegionCity> {
    return this.m_mapCity;
  }

  /** Looks whether a city of the legion is attacked. */
  CityIsAtt(): boolean {
    return false;
  }

  /** The player has no legion any more. */
  ExitLegionCityUp(): void {}
}
