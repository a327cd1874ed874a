import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { numberSetting } from '../core/numberSetting';
import { prompt } from '../core/prompt';
import { SceneType } from '../core/SceneType';
import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import type { TableRows } from '../core/TableRows';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { timer } from '../engine/Timers';
import { clamp } from '../engine/clamp';
import { LegionData } from '../legion/LegionData';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import { bookedHours, CAPITAL, CitySize, CityState, DECLARED_FROM, hasRoom, hourStart, WarType } from './cityRules';
import { SECONDS_NEAR_CITY } from './npcAttackRules';

type CityInfo = Messages['ProtoFaction.CityInfo'];

const LEVELS_LOST_TEXT = 503079;
const SECONDS_BEFORE_WARNING = 180;
const PERCENT_MAX = 100;

/**
 * Liberation of a city after a reset of the world (legions lose their cities) or by a crusade (war that a legion plans
 * for a certain hour): who held the city last, who has freed it, and who has claimed the reward.
 */
export class CityReset {
  nKillPlayerUid = 0;
  strKillPlayerName = '';
  strKillPlayerHeadInfo = '';
  nLastFactionUid = 0;
  nKillFactionUid = 0;
  mapRewardUids = new Set<number>();

  constructor(info?: Messages['ProtoFaction.CityReset']) {
    if (!info) return;
    this.nKillPlayerUid = num(info.killPlayerUid);
    this.strKillPlayerName = info.killName;
    this.strKillPlayerHeadInfo = info.icon;
    this.nLastFactionUid = info.lastFactionUid;
    this.nKillFactionUid = info.killFactionUid;
    this.mapRewardUids = new Set(info.rewardUids.map(num));
  }

  isLiberate(): boolean {
    return this.nKillFactionUid > 0 || this.nKillPlayerUid > 0;
  }
}

/** Total count of all goods in "type:id:count,…". */
const amountOf = (goods: string) => splitList(goods).reduce((sum, good) => sum + (Number(good.split(':')[2]) || 0), 0);
/** Uid of the troop group in an entry for automatic wars: "group|hero|name". */
const groupOf = (entry: string): number => Number(entry.split('|')[0]);

/** Whether the player's legion can plan a crusade (war at a booked hour) for a city, or the reason why not. */
export enum CrusadePlan {
  POSSIBLE = 1,
  /** The player has not won the campaign stages of the city before this one. */
  CITY_BEFORE = 100,
  LEGION_LEVEL = 200,
  /** The legion has already planned a crusade for this city. */
  PLANNED = 250,
  HOUR_OVER = 300,
  ALL_TAKEN = 301,
  /** Some hours are free, but no gap between the bookings is long enough. */
  NO_ROOM = 302,
}

/** Whether the bookings leave room for another crusade. */
enum Room {
  FREE = 1,
  ALL_TAKEN = 100,
  /** Some hours are free, but no gap between the bookings is long enough. */
  GAPS_TOO_SHORT = 101,
}

/** Value used instead of a day or an hour: all that can be booked. */
const ANY = -1;
const HOURS_PER_DAY = 24;

/**
 * State of a city that legions fight for: its owner, its war, its stock of goods, and the crusades against it (wars
 * that legions plan for a certain hour).
 *
 * `init` stores the record that the server sends after each change. Without a message, a timer ends the protection of
 * the city (`timeUpdateState`), and its stock grows again (`updateRegrownStock`).
 */
export class CityCellData {
  m_nCityID = 0;
  /** Table row of the city. */
  m_temCity: TableRows['CITY'] | undefined;
  /** Owner of the city: 0 for none, `NPC_LEGION`, or the uid of a players' legion. */
  m_nLegionID = 0;
  m_cityLevel = 0;
  /** Number of defenders that the city itself has left. */
  m_defNum = 0;
  /** Bonuses of the city, by name. */
  m_propertySMap: Record<string, number> = {};

  // War for the city

  m_nState: CityState = CityState.PEACE;
  /** Server time in seconds at which `m_nState` ends. */
  m_nStateParam = 0;
  m_nWarType: WarType = WarType.NONE;
  /** Uid of the attacking legion, or name of the NPC army. */
  m_strAtkName = '';
  /** The NPC army: id of the hero whose picture shows it, id of its table row, and server time of its arrival. */
  m_nAtkIcon = 0;
  m_nAtkNpcId = 0;
  m_nAtkRemain = 0;
  /** The player's side in the war: 0 none, 1 attacks, 2 defends. */
  m_nMyType = 0;
  /** 1 if the player's legion is called to this city, and how many of its troop groups are here. */
  m_nFire = 0;
  m_nFireArmyValue = 0;
  /**
   * True while the player ignores this city, although his legion is called there or a war is fought for it. Reset when
   * the call or the war ends.
   */
  m_ignoreFire = false;
  /** The legion that lost the city when it was last freed, and the player and legion that freed it. */
  m_rest = new CityReset();

  // Goods of the city

  /** The specialty, an item for the owners: its id, its count, and the server time of the next specialty. */
  m_nSpecialtyItemID = 0;
  m_nSpecialtyItemValue = 0;
  m_nSpecialtyItemTime = 0;
  /** Table row of the specialty. */
  m_temItem: TableRows['ITEM'] | undefined;
  /** Server time in seconds at which goods were last taken from the city's stock. 0: the stock is full. */
  m_giveUpTime = 0;
  /** Stock at that time: "type:id:count,…". */
  m_resourceNums = '';
  /** Goods that have regrown since `m_giveUpTime`. */
  m_resourceaAddNums = '';

  // What legions and players have planned here

  /** Hours that are booked for crusades against this city: start in server seconds, with the legion's uid. */
  m_mapTFInfo = new Map<number, number>();
  /** Troop groups that wait here for automatic wars, by player uid: "group|hero|name". */
  m_PlayerAutoMap = new Map<number, string[]>();

  /**
   * Stores the city's record from the server. `withGroups`: the record also contains the groups that wait for automatic
   * wars, as only the list of all cities does.
   */
  init(info: CityInfo, withGroups = false): void {
    // The player's choice to use skills without confirmation counts until the war is over. A truce sets a war back to
    // `DECLARED`, but the war continues afterwards, so the choice is kept.
    const isWarOver = this.m_nState >= CityState.DECLARED && info.cityStatus < CityState.DECLARED;
    if (isWarOver) this.forgetSkillChoice();

    this.m_temCity = TemplateReader.getTemplateById(TemplateReader.CITY, info.cityId);
    // The owner of some cities also owns an area of the field map, from which teams start.
    const hasNewOwner = this.m_nLegionID !== info.factionId;
    const startArea = this.m_temCity?.hldoor;
    if (hasNewOwner && startArea && ManageBasis.SceneManage.CurrSceneID === SceneType.RMAP)
      timer.callLater(CityCellData, ManageBasis.classes.ResouMapLogic.sendGetStartAreaInfo);
    if (this.m_cityLevel > info.cityLevel) {
      prompt(LEVELS_LOST_TEXT, this.m_temCity?.name, this.m_cityLevel - info.cityLevel);
      GameEventManager.event(GameEventType.CITY_LV_UPDATE, [info.cityId]);
    }

    const hasNewStock = this.m_giveUpTime !== info.giveUpTime || this.m_resourceNums !== info.resourceNums;
    this.m_nCityID = info.cityId;
    this.m_nState = info.cityStatus;
    this.m_nStateParam = info.endTime;
    this.m_nSpecialtyItemID = info.itemId;
    this.m_nSpecialtyItemValue = info.itemNum;
    this.m_nSpecialtyItemTime = info.itemNextDrawTime;
    this.m_nLegionID = info.factionId;
    const wasCalled = this.isFire();
    this.m_nFire = info.fire;
    this.m_nFireArmyValue = info.armyNum;
    this.m_defNum = info.defNum;
    this.m_cityLevel = info.cityLevel;
    this.m_propertySMap = info.propertySMap;
    this.m_giveUpTime = info.giveUpTime;
    this.m_resourceNums = info.resourceNums;
    // Runs only once, when all cities of the message have been stored.
    if (hasNewStock) timer.callLater(CityCellData, CityCellData.eveResouceUpData);

    this.m_rest = new CityReset(info.cityReset);
    // The player has ignored only this call or war, not the next one.
    const isQuiet = !this.isFire() && this.m_nState < CityState.DECLARED;
    if (isQuiet || this.isFire() !== wasCalled) this.m_ignoreFire = false;
    this.m_nMyType = info.myType;

    // Legions never fight for capitals.
    const canBeTaken = this.m_temCity?.cityType !== CAPITAL;
    if (canBeTaken) {
      this.m_nWarType = info.warType;
      this.m_nAtkRemain = info.atkRemain;
      this.m_strAtkName = info.atkName;
      this.m_nAtkIcon = info.atkIcon;
      this.m_nAtkNpcId = info.atkNpcId;
    }

    this.m_temItem = info.itemId ? TemplateReader.getTemplateById(TemplateReader.ITEM, info.itemId) : undefined;
    this.scheduleEndOfProtection();
    this.m_mapTFInfo = bookedHours(readJson(info.crusadeTimeStr), numberSetting(Setting.CRUSADE_SECONDS));
    if (withGroups)
      this.m_PlayerAutoMap = new Map(
        Object.entries(readJson<string[]>(info.autoPlayerStr)).map(([uid, entries]) => [Number(uid), entries]),
      );
  }

  /** Stores a later change of the city. */
  update(info: CityInfo): void {
    const hasNewSpecialty = this.m_nSpecialtyItemID !== info.itemId || this.m_nSpecialtyItemValue !== info.itemNum;
    if (hasNewSpecialty) GameEventManager.event(GameEventType.CITY_SPECIALTY_UPDATE);
    this.init(info);
  }

  /** Forgets that the player uses skills without confirmation. This choice counts for one war only. */
  private forgetSkillChoice(): void {
    const key = SysGameConfig.GAME_STORAGE_CITY_WAR_SKILL_INFO;
    GameLocalStorage.setJSON(key, { ...GameLocalStorage.getJSON<object>(key), [this.m_nCityID]: 0 });
  }

  /** The server sends nothing when the protection ends, so a timer changes the state. */
  private scheduleEndOfProtection(): void {
    timer.clear(this, this.timeUpdateState);
    if (this.m_nState !== CityState.PROTECTED) return;
    const secondsLeft = this.m_nStateParam - CharData.time;
    if (secondsLeft <= 0) this.m_nState = CityState.PEACE;
    else timer.once(secondsLeft * 1000, this, this.timeUpdateState);
  }

  /** Ends the protection from attacks. */
  timeUpdateState(): void {
    this.m_nState = CityState.PEACE;
    GameEventManager.event(GameEventType.CITY_UPDATE, [this.m_nCityID]);
  }

  stop(): void {
    timer.clear(this, this.timeUpdateState);
  }

  /**
   * Adds and removes troop groups that wait here for automatic wars. `units`: changes by player uid, with the new
   * entries ("group|hero|name") and the uids of the groups that leave.
   */
  setAutoChange({ units }: { units: Record<string, { addIds: string[]; delIds: (string | number)[] }> }): void {
    for (const [player, { addIds: newEntries, delIds }] of Object.entries(units)) {
      const playerUid = Number(player);
      const leavingGroups = new Set(delIds.map(Number));
      const previousEntries = this.m_PlayerAutoMap.get(playerUid) ?? [];
      const staying = previousEntries.filter((entry) => !leavingGroups.has(groupOf(entry)));
      const entries = [...new Set([...staying, ...newEntries])];
      if (entries.length) this.m_PlayerAutoMap.set(playerUid, entries);
      else this.m_PlayerAutoMap.delete(playerUid);
    }
  }

  /** Stores only who fights for the city, when that was requested for a single city. */
  initWarState(war: {
    state: number;
    warType: number;
    atkName: string;
    atkIcon: number;
    atkNpcId: number;
    atkRemain: number;
  }): void {
    this.m_nState = war.state;
    this.m_nWarType = war.warType;
    this.m_strAtkName = war.atkName;
    this.m_nAtkIcon = war.atkIcon;
    this.m_nAtkNpcId = war.atkNpcId;
    this.m_nAtkRemain = war.atkRemain;
  }

  setWarInfo({ status, defNum, cityLevel }: { status: number; defNum: number; cityLevel: number }): void {
    const hasChanged = this.m_nState !== status || this.m_defNum !== defNum || this.m_cityLevel !== cityLevel;
    this.m_nState = status;
    this.m_defNum = defNum;
    this.m_cityLevel = cityLevel;
    if (hasChanged) GameEventManager.event(GameEventType.CITY_UPDATE, [this.m_nCityID]);
  }

  /** Recomputes the stock of all cities. The event is sent even if nothing has regrown, because a stock was taken. */
  static eveResouceUpData(): void {
    if (!ManageBasis.CityData.CityResourceNumUpData()) GameEventManager.event(GameEventType.CITY_RESOURCE_UPDATE);
  }

  // Owner and size of the city

  isEmptyCity(): boolean {
    return this.m_nLegionID <= 0;
  }

  isNpcCity(): boolean {
    return this.m_nLegionID === SysGameConfig.NPC_LEGION_UID;
  }

  isPlayerCity(): boolean {
    return !this.isEmptyCity() && !this.isNpcCity();
  }

  /** Whose colours pictures of the city show: those of the player's legion, of another one, or of none. */
  get look(): 'own' | 'enemy' | 'neutral' {
    if (this.isMyLegion()) return 'own';
    return this.isPlayerCity() ? 'enemy' : 'neutral';
  }

  isMyLegion(): boolean {
    return LegionData.isHaveLegion() && LegionData.inst.m_nID === this.m_nLegionID;
  }

  getCityType(): CitySize {
    return (this.m_temCity?.cityType ?? 0) < DECLARED_FROM ? CitySize.SMALL : CitySize.LARGE;
  }

  // State of the war

  isProtection(time = CharData.time): boolean {
    return this.m_nState === CityState.PROTECTED && this.m_nStateParam > time;
  }

  /**
   * Whether an NPC army attacks the city or arrives soon: within three minutes, or with `byConfig` within the time of
   * the setting `NPC_ATTACK_NOTICE`.
   */
  isDemonArmy(time = CharData.time, byConfig = false): boolean {
    if (this.m_nWarType !== WarType.NPC) return false;
    const noticeSeconds = byConfig ? numberSetting(Setting.NPC_ATTACK_NOTICE) : SECONDS_BEFORE_WARNING;
    if (this.m_nState === CityState.FOUGHT_FOR) return this.m_nAtkRemain < time;
    return this.m_nState === CityState.PEACE && this.m_nAtkRemain - time < noticeSeconds;
  }

  /**
   * Whether an NPC army fights for the city, or is so near that no legion can attack it. All players can then help to
   * defend it.
   */
  isAttackedByLand(): boolean {
    return this.m_nWarType === WarType.NPC && this.m_nAtkRemain - CharData.time < SECONDS_NEAR_CITY;
  }

  /** Whether the player's legion is called to this city. */
  isFire(): boolean {
    return this.m_nFire === 1;
  }

  /** Whether the player's legion has to defend this city now. */
  isAttack(): boolean {
    return this.m_nState === CityState.FOUGHT_FOR && this.isMyLegion();
  }

  /** Whether the player's legion has declared this war or is attacking the city. */
  isAttackedByMyLegion(): boolean {
    return (
      this.m_nState >= CityState.DECLARED &&
      LegionData.isHaveLegion() &&
      this.m_strAtkName === String(LegionData.inst.m_nID)
    );
  }

  // Stock of goods

  resourceMaxNum(): number {
    return amountOf(this.m_temCity?.maxRes ?? '');
  }

  resourceNum(): number {
    return Math.min(this.resourceMaxNum(), amountOf(this.m_resourceNums) + amountOf(this.m_resourceaAddNums));
  }

  /** Stock of each good that the city can hold: "type:id:count,…". */
  get stock(): string {
    const stored = [...splitList(this.m_resourceNums), ...splitList(this.m_resourceaAddNums)].map((good) =>
      good.split(':'),
    );
    const storedCountOf = (good: string) =>
      stored.reduce((sum, [, id, count]) => sum + (id === good ? Number(count) : 0), 0);
    return splitList(this.m_temCity?.maxRes)
      .map((good) => good.split(':'))
      .map(([type, id, capacity]) => `${type}:${id}:${Math.floor(Math.min(Number(capacity), storedCountOf(id)))}`)
      .join();
  }

  /** Stock in percent; never 0 while anything is left. */
  resourcePercentageValue(): number {
    const capacity = this.resourceMaxNum();
    const percent = capacity ? (this.resourceNum() * 100) / capacity : 0;
    return percent < 1 ? Math.ceil(percent) : Math.floor(percent);
  }

  resourcePercentage(): string {
    return `${this.resourcePercentageValue()}%`;
  }

  /**
   * Calculates how much stock has regrown since goods were last taken: one percent of the city's capacity in each
   * period. Returns whether the amount has changed.
   */
  updateRegrownStock(time: number): boolean {
    const { m_giveUpTime: lastTaken } = this;
    const { zsReTime: secondsPerPercent = 0 } = this.m_temCity ?? {};
    const regrows = lastTaken && secondsPerPercent;
    const periods = regrows ? Math.floor((time - lastTaken) / secondsPerPercent) : 0;
    const percent = clamp(periods, 0, PERCENT_MAX);
    const regrown = percent ? this.partOfCapacity(percent) : '';
    const hasChanged = regrown !== this.m_resourceaAddNums;
    this.m_resourceaAddNums = regrown;
    return hasChanged;
  }

  /** The given percentage of each good that the city can hold: "type:id:count,…". */
  private partOfCapacity(percent: number): string {
    return splitList(this.m_temCity?.maxRes)
      .map((good) => good.split(':'))
      .map(([type, id, count]) => `${type}:${id}:${(Number(count) / PERCENT_MAX) * percent}`)
      .join(',');
  }

  // Hours of crusades

  /** Server time in seconds at which an hour begins. `day`: 0 for today, 1 for tomorrow. */
  private hourOf(day: number, hour: number): number {
    return hourStart(TimeUtil.getMidNightTime(CharData.time), day, hour);
  }

  /** Whether a crusade that begins at `start` overlaps no other. */
  isAllowCombatTime(start: number): boolean {
    return hasRoom(this.m_mapTFInfo, start, numberSetting(Setting.CRUSADE_SECONDS));
  }

  /** Whether a crusade can be booked for the hour. `day`: 0 for today, 1 for tomorrow. */
  getTFTimeState(day = ANY, hour = ANY): Room {
    const days = day < 0 ? [0, 1] : [day];
    const hours = hour < 0 ? Array.from({ length: HOURS_PER_DAY }, (_, i) => i) : [hour];
    const freeHours = days
      .flatMap((eachDay) => hours.map((eachHour) => this.hourOf(eachDay, eachHour)))
      .filter((start) => !this.m_mapTFInfo.has(start));
    if (!freeHours.length) return Room.ALL_TAKEN;
    return freeHours.some((start) => this.isAllowCombatTime(start)) ? Room.FREE : Room.GAPS_TOO_SHORT;
  }

  /**
   * Whether the player's legion can plan a crusade against this city. `day`: 0 for today, 1 for
   * tomorrow. Without a day or an hour, any of them will do.
   */
  getTFState(day = ANY, hour = ANY): CrusadePlan {
    const { preCity: cityBefore = 0, factionlv: neededLevel = 0 } = this.m_temCity ?? {};
    const isCityBeforeCleared = ManageBasis.classes.WorldMapData.getCityIsClearance(cityBefore);
    if (!isCityBeforeCleared) return CrusadePlan.CITY_BEFORE;
    if (LegionData.inst.legionLevel < neededLevel) return CrusadePlan.LEGION_LEVEL;
    const isPlannedAlready = this.getTFStarTime() > 0;
    if (isPlannedAlready) return CrusadePlan.PLANNED;
    const isHourOver = day === 0 && hour >= 0 && hour <= TimeUtil.getTimeHours(CharData.time);
    if (isHourOver) return CrusadePlan.HOUR_OVER;
    const roomForCrusade = this.getTFTimeState(day, hour);
    if (roomForCrusade === Room.ALL_TAKEN) return CrusadePlan.ALL_TAKEN;
    if (roomForCrusade === Room.GAPS_TOO_SHORT) return CrusadePlan.NO_ROOM;
    return CrusadePlan.POSSIBLE;
  }

  /** Start of the crusade of the player's legion against this city, in server seconds; 0 for none. */
  getTFStarTime(): number {
    const ownHours = [...this.m_mapTFInfo].filter(([, legion]) => legion === LegionData.inst.m_nID && legion > 0);
    return ownHours.length ? Math.min(...ownHours.map(([start]) => start)) : 0;
  }

  /** Uid of the legion that has booked an hour for a crusade; 0 for none. */
  getTFLegionID(day: number, hour: number): number {
    return this.m_mapTFInfo.get(this.hourOf(day, hour)) ?? 0;
  }

  /** Start of the first crusade against this city, in server seconds; 0 for none. */
  getRecentTFTIme(withPast = true): number {
    const now = CharData.time;
    const starts = [...this.m_mapTFInfo.keys()].filter((start) => withPast || start > now);
    return starts.length ? Math.min(...starts) : 0;
  }

  getRecentTFLegionID(withPast = true): number | undefined {
    return this.m_mapTFInfo.get(this.getRecentTFTIme(withPast));
  }

  // Troop groups that wait here for automatic wars

  getMyLegionAutoGropsNum(): number {
    return this.isMyLegion() ? [...this.m_PlayerAutoMap.values()].flat().length : 0;
  }

  getMyAutoGropsNum(): string[] | undefined {
    return this.m_PlayerAutoMap.get(CharData.playerUid);
  }

  getMyAutoGropsNumber(): number {
    return this.getMyAutoGropsNum()?.length ?? 0;
  }
}

/** Parses a JSON object. Returns {} for anything else. */
function readJson<T = number>(text: string): Record<string, T> {
  try {
    const value: unknown = JSON.parse(text || '{}');
    return value && typeof value === 'object' ? (value as Record<string, T>) : {};
  } catch {
    return {};
  }
}
