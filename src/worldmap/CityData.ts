import { BattleType } from '../core/BattleType';
import { VipData } from '../shop/vip/VipData';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Setting } from '../core/settings';
import { GameDataConfig } from '../core/GameDataConfig';
import { splitList } from '../core/splitList';
import type { TableRows } from '../core/TableRows';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { Text, type TextId } from '../core/texts';
import { timer } from '../engine/Timers';
import { LegionData } from '../legion/LegionData';
import { CharData } from '../player/CharData';
import { decode } from '../proto/codec';
import type { Messages } from '../generated/proto/messages';
import { CityCellData } from './CityCellData';
import {
  CAPITAL,
  CityState,
  DECLARED_FROM,
  fameOf,
  HIGHEST_GRADE,
  mostCities,
  Truce,
  truceAt,
  WarType,
  TruceMessages,
} from './cityRules';
import { nextArrival } from './npcAttackRules';
import { type IncomeItem, onCityOfficerRenderer } from './offices/officePay';
import { hasUnseenAttack } from '../pvp/offices/officerReports';
import { canRiseInRank } from './offices/officerRank';
import * as offices from './offices/offices';
import { heroHpStrToInfo } from './offices/teams';
import { isPayDue } from './offices/waitingPay';

export type LegionCity = CityCellData;

const TRUCE_RULES_TEXT = 503009;
const TRUCE_NEAR_TEXT = 503010;
const CITY_WARNING = 1;
/** Seconds until the warning light comes on again for the same war, which can last for hours. */
const SECONDS_BETWEEN_WARNINGS = 900;
const NEW_SPECIALTIES_TEXT = 601299;
const MINUTE_MS = 60_000;
const noOfficer = () => decode('ProtoCityPos.PlayerPosInfo', new Uint8Array());

/**
 * The cities that legions fight for, and the offices (players' official posts) in them, as received from the server.
 */
export class CityData {
  /** Grades of cities that a legion can attack only after it has declared war. */
  static readonly CITY_TYPE_3 = 3;
  static readonly CITY_TYPE_4 = 4;
  private static _inst: CityData | null = null;

  static get inst(): CityData {
    return (CityData._inst ??= new CityData());
  }

  /** All cities by id, in ascending order. */
  m_mapCity = new Map<number, CityCellData>();
  /** Whether an NPC army has set out since the player last looked at the NPC attacks. */
  IsDemonArmyRedPoint = false;
  /** State of the attacked city when the player last looked at it, by id of the NPC army. */
  CityAtkRecording = new Map<number, CityState>();
  /** Server time at which the player was last warned of an attack, by city. */
  AttackIsCity = new Map<number, number>();

  receiveLogin(): void {
    timer.loop(MINUTE_MS, this, this.CityResourceNumUpData);
  }

  /** Forgets everything when the player logs out. */
  clearData(): void {
    timer.clearAll(this);
    for (const city of this.m_mapCity.values()) city.stop();
    this.m_mapCity.clear();
    this.AttackIsCity.clear();
    this.CityAtkRecording.clear();
    this.IsDemonArmyRedPoint = false;
    this.bInitInfo = false;
    this.CitySimpleInfos = [];
    this.CityInfos = [];
    this.PlayerPosInfo = noOfficer();
    this.AllPlayerInfoMap.clear();
  }

  /**
   * Stores the list of all cities. `withGroups`: the list also contains the troop groups that wait in the cities for
   * automatic wars.
   */
  init({ citys }: { citys: readonly Messages['ProtoFaction.CityInfo'][] }, withGroups = false): void {
    for (const info of [...citys].sort((a, b) => a.cityId - b.cityId))
      this.updateAndNoteArmy(this.getOrCreateCity(info.cityId), (city) => city.init(info, withGroups));
  }

  update(info: Messages['ProtoFaction.CityInfo']): void {
    this.updateAndNoteArmy(this.getOrCreateCity(info.cityId), (city) => city.update(info));
    GameEventManager.event(GameEventType.CITY_UPDATE, [info.cityId]);
  }

  /** Changes a city. If an NPC army has set out for it, the red dot of the NPC attacks appears. */
  private updateAndNoteArmy(city: CityCellData, change: (city: CityCellData) => void): void {
    const warBefore = city.m_nWarType;
    change(city);
    if (warBefore !== WarType.NPC && city.m_nWarType === WarType.NPC) this.IsDemonArmyRedPoint = true;
  }

  private getOrCreateCity(id: number): CityCellData {
    let city = this.m_mapCity.get(id);
    if (!city) this.m_mapCity.set(id, (city = new CityCellData()));
    return city;
  }

  getCityInfo(cityId: number | string): CityCellData | null {
    return this.m_mapCity.get(Number(cityId)) ?? null;
  }

  getAllCity(): Map<number, CityCellData> {
    return this.m_mapCity;
  }

  /** Recomputes how much stock has regrown in all cities. Returns whether any of it has changed. */
  CityResourceNumUpData(): boolean {
    const now = CharData.time;
    const changedCities = [...this.m_mapCity.values()].filter((city) => city.updateRegrownStock(now));
    if (changedCities.length) GameEventManager.event(GameEventType.CITY_RESOURCE_UPDATE);
    return changedCities.length > 0;
  }

  // Offices: official posts that players hold in cities

  /** Whether the server has sent the offices since the login. */
  bInitInfo = false;
  /** Offices of each city; the city with id 1 has index 0. */
  CitySimpleInfos: Messages['ProtoCityPos.CityPosInfo'][] = [];
  /** Offices with their defending teams, by city. Contains only offices that the player has opened. */
  CityInfos: offices.OfficeState[][] = [];
  PlayerPosInfo: Messages['ProtoCityPos.PlayerPosInfo'] = noOfficer();
  /** Which office each player holds, by player uid. */
  AllPlayerInfoMap = new Map<number, { cityId: number; index: number }>();
  /** Office that `getFreeCityId` has found for the tutorial. */
  GUIDE_freeCity: number | null = null;
  GUIDE_freeIdx: number | null = null;

  static readonly isOfficerFreeTime = (time?: number): boolean => offices.isOfficerFreeTime(time);
  static readonly heroHpStrToInfo = (text: string): Map<number, number> => heroHpStrToInfo(text);
  static readonly onCityOfficerRenderer = (index: number, item: IncomeItem): void => onCityOfficerRenderer(index, item);

  getOfficerInfo(uid: number): offices.Office | null {
    return offices.getOfficerInfo(uid);
  }

  getMyOfficerInfo(): offices.Office | null {
    return offices.getOfficerInfo(CharData.playerUid);
  }

  /** Whether the office is protected, because its holder has taken it only recently. */
  CityOfficerIdxIsBuff(cityId: number, index: number): boolean {
    return !!offices.protectionOf(offices.officeState(cityId, index));
  }

  /** Ids of the player's heroes who have fallen in fights for offices. */
  get CityOfficerDeadHero(): number[] {
    return splitList(this.PlayerPosInfo.deadHeros).map(Number);
  }

  CityOfficer_ISDEAD(heroId: number): boolean {
    return this.CityOfficerDeadHero.includes(heroId);
  }

  /** Price of the next revival of heroes who fell in fights for offices. */
  get CityOfficer_buyTimesCoust(): number {
    const { COMBAT_TYPE_OFFICER } = BattleType;
    // Purchases are counted either in `PlayerPosInfo` or in the list of all purchases.
    const revivalsBought = Math.max(this.PlayerPosInfo.buyTimes, VipData.getBuyCount(COMBAT_TYPE_OFFICER));
    return TemplateReader.getPurchaseCost(COMBAT_TYPE_OFFICER, revivalsBought);
  }

  isShowCollectionRed(time = CharData.time): boolean {
    return isPayDue(time);
  }

  IsShowOfficerReportRedp(): boolean {
    return hasUnseenAttack(this.PlayerPosInfo.batReports, CharData.playerUid);
  }

  isShowCityOfficerLevelRed(): boolean {
    return canRiseInRank();
  }

  /** Finds an office that no player holds, for the tutorial. Returns its city, or null if there is none. */
  getFreeCityId(): number | null {
    const freeOffice = offices.findFreeOffice();
    this.GUIDE_freeCity = freeOffice?.cityId ?? null;
    this.GUIDE_freeIdx = freeOffice?.index ?? null;
    return this.GUIDE_freeCity;
  }

  // Where and when war is possible

  /** Daily truce of the cities. */
  static getTruceState(mode = TruceMessages.NONE): Truce {
    const now = CharData.time;
    const beginHour = numberSetting(Setting.TRUCE_BEGINS);
    const endHour = numberSetting(Setting.TRUCE_ENDS);
    const noticeSeconds = numberSetting(Setting.WAR_NOTICE);
    const truce = truceAt(TimeUtil.getTimeHours(now), TimeUtil.getTimeMinutes(now), beginHour, endHour, noticeSeconds);
    const announcesActive = mode !== TruceMessages.NONE;
    const announcesNear = mode === TruceMessages.ACTIVE_AND_NEAR;
    if (announcesActive && truce === Truce.ACTIVE) prompt(TRUCE_RULES_TEXT, beginHour, endHour);
    if (announcesNear && truce === Truce.NEAR) prompt(TRUCE_NEAR_TEXT, Math.ceil(noticeSeconds / 60));
    return truce;
  }

  getTruceState(mode = TruceMessages.NONE): Truce {
    return CityData.getTruceState(mode);
  }

  /**
   * Whether the city is an ordinary city or a capital. All other cities can only be attacked in crusades: wars that a
   * legion plans for a certain hour.
   */
  static isNormalCity(cityId: number): boolean {
    return (
      (TemplateReader.getTemplateById(TemplateReader.CITY, cityId)?.cityType ?? HIGHEST_GRADE + 1) <= HIGHEST_GRADE
    );
  }

  /** Cities that legions can take; capitals are not among them. */
  static get takeable() {
    return TemplateReader.getTemplateArray(TemplateReader.CITY).filter(({ cityType }) => cityType < CAPITAL);
  }

  /**
   * Whether the player's legion can be called to the city, which marks the city on the map of its members. With
   * `prompts`, a message shows the reason if it cannot.
   */
  static isAllowFire(cityId: number, prompts = false): boolean {
    const city = CityData.inst.getCityInfo(cityId);
    const grade = city?.m_temCity?.cityType ?? 0;
    const needsDeclaration = grade >= DECLARED_FROM && (city?.m_nState ?? 0) < CityState.DECLARED;
    const reasonText = CityData.whyNoRally() || (needsDeclaration ? Text.DECLARE_FIRST : 0);
    if (reasonText && prompts) prompt(reasonText, grade);
    return !reasonText;
  }

  /** Id of the text that says why the player's legion cannot be called to another city now; 0 if it can. */
  static whyNoRally(): TextId {
    if (CityData.inst.getJihuoCityValue() >= numberSetting(Setting.MOST_RALLIED)) return Text.TOO_MANY_RALLIES;
    return LegionData.inst.getSurplusJihuoValue() > 0 ? 0 : Text.NO_RALLIES_LEFT;
  }

  /** Number of cities to which the player's legion is called now. The setting `MOST_RALLIED` limits it. */
  getJihuoCityValue(): number {
    return [...this.m_mapCity.values()].filter((city) => city.isFire()).length;
  }

  /**
   * Whether a road leads to the city from a city of the player's legion, not counting capitals. A legion without cities
   * may start from the cities in `wars`. If there are none either, the legion can attack every city.
   */
  isCityRoute(cityId: number, wars: readonly CityCellData[] = []): boolean {
    if (this.getCityInfo(cityId)?.isMyLegion()) return true;
    const ownCities = CityData.ownCities().filter(({ m_temCity }) => m_temCity?.cityType !== CAPITAL);
    const roadStarts = ownCities.length ? ownCities : wars;
    if (!roadStarts.length) return true;
    const roads = splitList(TemplateReader.getTemplateById(TemplateReader.CITY, cityId)?.route ?? '').map(Number);
    return roadStarts.some(({ m_nCityID }) => roads.includes(m_nCityID));
  }

  /**
   * Other cities that the player's legion attacks or has declared war on. The legion may hold them when the war for
   * `cityId` begins.
   */
  warsBefore(cityId: number): CityCellData[] {
    if (this.getCityInfo(cityId)?.isAttackedByMyLegion()) return [];
    return [...this.m_mapCity.values()].filter(
      (city) => city.isAttackedByMyLegion() && CityData.isNormalCity(city.m_nCityID),
    );
  }

  /** Whether the player's legion holds one end of a road, so that it can attack the other end. */
  isCityConnect(a: number, b: number): boolean {
    const [first, second] = [a, b].map((id) => this.getCityInfo(id));
    return !!first && !!second && (first.isMyLegion() || second.isMyLegion());
  }

  /** Whether the player's legion may hold the city `cityId` in addition to its own cities and those in `wars`. */
  isDominate(cityId: number, wars: readonly CityCellData[] = []): boolean {
    const newCity = TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
    if (!newCity || this.getCityInfo(cityId)?.isMyLegion()) return true;
    const { cityType: grade, dominate: pointsOfCity } = newCity;
    // The level of the legion limits its dominion points, and the number of its cities of each grade.
    const newPoints = wars.reduce((sum, { m_temCity }) => sum + (m_temCity?.dominate ?? 0), pointsOfCity);
    const hasPointsLeft = CityData.getDominateNum() + newPoints <= CityData.getMaxDominateNum();
    if (!hasPointsLeft) return false;
    const warsOfGrade = wars.filter(({ m_temCity }) => m_temCity?.cityType === grade).length;
    const citiesOfGrade = CityData.getHaveCityValue(grade) + warsOfGrade;
    return citiesOfGrade < CityData.getMaxCity(grade, LegionData.inst.legionLevel);
  }

  /**
   * Cities that need the player: his legion is called there, has declared war on them, or may lose them. Only cities
   * whose campaign stages he has won, and that he does not ignore.
   */
  isNoIgnoreFire(): [rallied: CityCellData[], declared: CityCellData[], threatened: CityCellData[]] {
    const rallied: CityCellData[] = [];
    const declared: CityCellData[] = [];
    const threatened: CityCellData[] = [];
    for (const [id, city] of this.m_mapCity) {
      if (city.m_ignoreFire || !ManageBasis.classes.WorldMapData.getCityIsClearance(id)) continue;
      const isBeforeWar = city.m_nState === CityState.DECLARED;
      const hasEnemies = city.m_nState >= CityState.DECLARED;
      const isLegionCalled = city.isFire();
      if (isLegionCalled) rallied.push(city);
      else if (isBeforeWar && city.isAttackedByMyLegion()) declared.push(city);
      else if (hasEnemies && city.isMyLegion()) threatened.push(city);
    }
    return [rallied, declared, threatened];
  }

  /**
   * Turns on a warning light when a city that the player can enter is attacked and belongs to his legion. Returns
   * whether a warning was due.
   */
  CityIsAtt(): boolean {
    if (!LegionData.isHaveLegion()) return false;
    const warnsNow = this.updateWarningTimes(CharData.time);
    const isAnyAttacked = this.AttackIsCity.size > 0;
    if (warnsNow) openPanel(PanelManageIdx.COMMON_WARNEFFECT, { static: CITY_WARNING });
    else if (!isAnyAttacked) CityData.turnOffWarning();
    return warnsNow;
  }

  /** Keeps the time of the last warning for each attacked city. Returns whether a warning is due for one of them. */
  private updateWarningTimes(now: number): boolean {
    const { AttackIsCity: lastWarnings } = this;
    let isAnyDue = false;
    for (const [id, city] of this.m_mapCity) {
      if (!isOwnCityAttacked(id, city)) lastWarnings.delete(id);
      else if (isWarningDue(lastWarnings.get(id), now)) {
        lastWarnings.set(id, now);
        isAnyDue = true;
      }
    }
    return isAnyDue;
  }

  /** Turns off the warning light, unless it now warns of something else. */
  private static turnOffWarning(): void {
    const { PanelManage } = ManageBasis;
    const light = PanelManage.getPanelById(PanelManageIdx.COMMON_WARNEFFECT);
    if (light?.CurrStatic === CITY_WARNING) PanelManage.hidePanel(PanelManageIdx.COMMON_WARNEFFECT);
  }

  static getShowTime(): number {
    return SECONDS_BETWEEN_WARNINGS;
  }

  /** Called when the player no longer has a legion. */
  ExitLegionCityUp(): void {
    for (const city of this.m_mapCity.values()) {
      city.m_nFire = 0;
      city.m_ignoreFire = false;
    }
    this.AttackIsCity.clear();
    GameEventManager.event(GameEventType.CITY_UPDATE_ALL);
  }

  // Cities of legions

  /** Ids of the cities of a grade that a legion holds. Without `legion`, those of the player's legion. */
  static getHaveCity(grade: number, legion = LegionData.inst.m_nID): Map<number, true> {
    const cities = new Map<number, true>();
    if (legion > 0)
      for (const [id, city] of CityData.inst.m_mapCity)
        if (city.m_nLegionID === legion && city.m_temCity?.cityType === grade) cities.set(id, true);
    return cities;
  }

  /** Number of cities of a grade that a legion holds. Without `legion`, counts those of the player's legion. */
  static getHaveCityValue(grade: number, legion?: number): number {
    return CityData.getHaveCity(grade, legion).size;
  }

  private static ownCities(): CityCellData[] {
    return [...CityData.inst.m_mapCity.values()].filter(
      (city) => city.isMyLegion() && CityData.isNormalCity(city.m_nCityID),
    );
  }

  /** Text with the time until the cities get new specialties; empty if there is none. */
  static untilNewSpecialties(): string {
    const { time } = CharData;
    // All cities get new specialties at the same time.
    const city = [...CityData.inst.m_mapCity.values()].findLast((city) => city.m_nSpecialtyItemTime > time);
    return city
      ? TemplateReader.getLanguageById2(NEW_SPECIALTIES_TEXT, TimeUtil.numberToTime(city.m_nSpecialtyItemTime - time))
      : '';
  }

  /** Number of cities that the player's legion holds. Cities that can only be attacked in crusades are not counted. */
  static getLegionCityNum(): number {
    return CityData.ownCities().length;
  }

  /** Id of the fame level that the player's legion has reached by its number of cities; 0 for none. */
  static getFameID(): number {
    return fameOf(TemplateReader.getTemplateArray(TemplateReader.FACTION_FAME), CityData.getLegionCityNum());
  }

  /** Dominion points of all cities that the player's legion holds. */
  static getDominateNum(): number {
    return CityData.ownCities().reduce((sum, { m_temCity }) => sum + (m_temCity?.dominate ?? 0), 0);
  }

  static getMaxDominateNum(): number {
    return LegionData.inst.levelRow?.dominate ?? 0;
  }

  /** Number of cities of a grade that a legion can hold at its level. */
  static getMaxCity(grade: number, level: number): number {
    const row: TableRows['FACTION_LV'] | undefined = TemplateReader.getTemplateById(TemplateReader.FACTION_LV, level);
    return mostCities(row, grade);
  }

  /** Server time in seconds since which the city's bonus has been adding up; 0 if it never has. */
  static bonusSign(cityId: number): number {
    return Number(CharData.comRwdSignMap?.[`cityPass_${cityId}`] ?? 0);
  }

  /** Server time in seconds at which the city's bonus can be collected; 0 if it can be collected for the first time. */
  getNextReceiveRewardTime(cityId: number): number {
    const lastCollected = CityData.bonusSign(cityId);
    const period = TemplateReader.getTemplateById(TemplateReader.CITY, cityId)?.bonuscd ?? 0;
    return lastCollected && lastCollected + period;
  }

  /** Whether the city has a bonus that can be collected now. */
  isReceiveReward(cityId: number): boolean {
    return (
      !!TemplateReader.getTemplateById(TemplateReader.CITY, cityId)?.citybonus &&
      !!ManageBasis.classes.WorldMapData.getCityIsClearance(cityId) &&
      CharData.time >= this.getNextReceiveRewardTime(cityId)
    );
  }

  // NPC attacks

  /** Cities that an NPC army attacks or marches to. `cleared`: only cities whose campaign stages the player has won. */
  static getNpcAtkCityList(cleared = false): number[] {
    return [...CityData.inst.m_mapCity]
      .filter(([id, city]) => city.m_nWarType === WarType.NPC && CityData.isNormalCity(id))
      .filter(([id]) => !cleared || ManageBasis.classes.WorldMapData.getCityIsClearance(id))
      .map(([id]) => id);
  }

  /** Whether an NPC army is fighting for a city. */
  isNpcAtkStart(): boolean {
    return CityData.getNpcAtkCityList().some((id) => this.getCityInfo(id)!.m_nState >= CityState.FOUGHT_FOR);
  }

  /**
   * Server time at which the next NPC army arrives at a city. `round`: start of the next round of the event in which
   * computer players attack the cities.
   */
  static getNpcAtkTime(after = CharData.time, round?: number): number {
    const inSight = CityData.getNpcAtkCityList().map((id) => CityData.inst.getCityInfo(id)!.m_nAtkRemain);
    return nextArrival(after, TimeUtil.getMidNightTime(after), inSight, round);
  }

  /** Whether the strongest NPC army attacks a city or marches to one. */
  getEliteSiege(): boolean {
    const strongest = TemplateReader.getTemplateArray(TemplateReader.CITYATKNPC).at(-1)?.id;
    return CityData.getNpcAtkCityList().some((id) => this.getCityInfo(id)!.m_nAtkNpcId === strongest);
  }

  /** Gold for defeating the NPC armies that the player has not looked at yet. A bubble at their button shows it. */
  BtnIsShowBubble(): number {
    let gold = 0;
    for (const city of CityData.getNpcAtkCityList().map((id) => this.getCityInfo(id)!)) {
      const army = TemplateReader.getTemplateById(TemplateReader.CITYATKNPC, city.m_nAtkNpcId);
      // An attack that the player has looked at counts as new again when the state of the city changes.
      const isSeen = !!army && this.CityAtkRecording.get(army.id) === city.m_nState;
      if (army && !isSeen) gold += army.num * goldIn(army.reward);
    }
    return gold;
  }

  /** Called when the player has looked at the NPC attacks. */
  seeNpcAttacks(): void {
    this.IsDemonArmyRedPoint = false;
    for (const id of CityData.getNpcAtkCityList()) {
      const { m_nAtkNpcId, m_nState } = this.getCityInfo(id)!;
      this.CityAtkRecording.set(m_nAtkNpcId, m_nState);
    }
  }

  ShowDemonArmyRedPoint(): boolean {
    return this.IsDemonArmyRedPoint && CityData.getNpcAtkCityList(true).length > 0;
  }
}

/** During a long attack on a city, the warning is repeated after `getShowTime` seconds. */
function isWarningDue(lastWarning: number | undefined, now: number): boolean {
  return lastWarning === undefined || lastWarning + CityData.getShowTime() < now;
}

/** Whether the city belongs to the player's legion, is attacked, and can be entered by the player. */
const isOwnCityAttacked = (id: number, city: CityCellData): boolean =>
  city.isMyLegion() &&
  ManageBasis.classes.WorldMapData.getCityIsOpen(id) &&
  (city.m_nState === CityState.DECLARED || city.m_nState === CityState.FOUGHT_FOR);

/** Sum of the gold in rewards, which are "type:item:count,…". */
function goldIn(rewards: string): number {
  const entries = splitList(rewards).map((reward) => reward.split(':').map(Number));
  return entries.reduce((sum, [, item, count]) => (item === GameDataConfig.RESOURCE_ID_GOLD ? sum + count : sum), 0);
}
