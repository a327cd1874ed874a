import { ManageBasis } from '../core/ManageBasis';
import { TemplateReader } from '../core/TemplateReader';

const SIDE_CITY = 11;

/** A city of the map of legions. */
export interface LegionCity {
  m_nFireState: number;
  m_nSpecialtyItemID: number;
  m_nSpecialtyItemTime: number;
  /** 0 nothing, 1 protected, 2 a war is declared, 3 and more it is fought for. */
  m_nState: number;
  /** 1 a legion attacks, 2 the land itself. */
  m_nWarType: number;
  /** Uid of the attacking legion. */
  m_strAtkName: string;
  m_nLegionID: number;
  m_cityLevel: number;
  /** Its legion is called to it. */
  isFire: boolean;
  /** 2 where wars are declared first. */
  getCityType(): number;
  isMyLegion(): boolean;
  isPlayerCity(): boolean;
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
  m_mapCity: Map<number, unknown> = new Map();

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
}
