import { BattleType } from '../core/BattleType';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { lessonEnd } from '../core/lessonEnd';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { MAX_TEAM_HEROES } from '../core/teamPlaces';
import { HeroData } from '../hero/heroes/HeroData';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import { Marked } from '../core/Marked';
import type { Reply } from '../proto/Proto';
import { AutoState } from './AutoState';
import { HeroCityWarState } from './HeroCityWarState';
import { HeroState } from './HeroState';
import { PlayerGroupsItemData } from './PlayerGroupsItemData';
import { hasFallenIn, revivalLimit } from './revivals';
import { isTruce } from '../worldmap/isTruce';
import { cityLesson, fieldLesson, needsLesson } from './autoLessons';

type LogLine = Messages['ProtoGroups.AutoGroupLog'];

/** Arguments of `getCityOrBattleFiled`. */
const KILLS_IN_CITY_WARS = 0;
const KILLS_ON_FIELD_MAP = 1;
const CITY_SLOTS = 5;
const MAP_SLOTS = 4;
/** Values of `GUIDE_GROUP_FAKE_DATA`, by which the tutorial replaces the player's groups. */
export enum ShownGroups {
  OWN,
  NONE,
  MADE_UP,
}

/**
 * Whether a slot for a group of the automatic city war is open: the player has reached the required level, or has
 * bought the slot. Slots are numbered from 0.
 */
export const isSlotOpen = (slot: number): boolean =>
  FunctionManage.inst.IsOpen(FunctionManageIdx.TROOPS_AUTO_CW_SLOT + slot) ||
  CharData.checkComRwdSign(`autoGroupUnLock_${slot}`, Marked.EVER);

/** Pages of the controller `c_type` in the journal window. */
export enum JournalPage {
  CITIES,
  FIELD_MAP,
}

/**
 * The player's troop groups, and what the automatic dispatches bring him. Such a dispatch sends its groups out again
 * and again, without the player: to city wars (`CW`), or to the field map (`QH`). The rewards are kept until he claims
 * them, and a journal (log of events) says what the groups have done.
 */
export class PlayerGroupsData {
  private static _inst: PlayerGroupsData | null = null;

  /** Rewards that the player can claim, each as "type:item:count". */
  static AutoCWRewardArr: string[] = [];
  static AutoQHRewardArr: string[] = [];
  /** The same rewards in a single text. Compared with the next message, to find out whether there are new rewards. */
  static rewardStr = '';
  static qHRewardStr = '';
  /** Rewards that the current marches on the field map will bring. */
  static AutoQHExpectedRewardArr: string[] = [];
  /** How often rewards were added since the last claim. After a number of times, the player must claim them first. */
  static AutoCWRewardNum = 0;
  static AutoQHRewardNum = 0;
  /** Server time of the last claim in seconds; 0 for none since the login. */
  static AutoCWRewardTime = 0;
  static AutoQHRewardTime = 0;
  /** Journals of the dispatches. */
  static AutoCWLog: LogLine[] = [];
  static AutoQHLog: LogLine[] = [];
  private static unreadJournals = { city: true, map: true };
  /** Tutorial step that starts when the troop window has opened. */
  static guideStep = 0;

  mapGroups = new Map<number, PlayerGroupsItemData>();

  static get inst(): PlayerGroupsData {
    return (PlayerGroupsData._inst ??= new PlayerGroupsData());
  }

  /** Called when the player returns to the login scene. */
  static clearData(): void {
    PlayerGroupsData.AutoCWRewardArr = [];
    PlayerGroupsData.AutoQHRewardArr = [];
    PlayerGroupsData.AutoQHExpectedRewardArr = [];
    PlayerGroupsData.AutoCWLog = [];
    PlayerGroupsData.AutoQHLog = [];
    PlayerGroupsData.AutoCWRewardNum = 0;
    PlayerGroupsData.AutoQHRewardNum = 0;
    PlayerGroupsData.AutoCWRewardTime = 0;
    PlayerGroupsData.AutoQHRewardTime = 0;
    PlayerGroupsData.rewardStr = '';
    PlayerGroupsData.qHRewardStr = '';
    // After the next login, the journals count as unread.
    PlayerGroupsData.IsShowCAutoLog = PlayerGroupsData.IsShowRAutoLog = true;
    PlayerGroupsData.inst.mapGroups = new Map();
    GameEventManager.off(GameEventType.FORCEMAINOPENSUCCESS, PlayerGroupsData, PlayerGroupsData.openGuide);
  }

  // Storing data from the server

  /**
   * Stores all groups of the player, with the rewards and journals of his automatic dispatches. The server sends them
   * again when the field map reopens, so existing group objects, claim times and the read state of the journals are
   * kept.
   */
  setAllGroups(reply: Reply<'ProtoGroups_GroupsGetAllGroupsReq'>): void {
    const previousGroups = this.mapGroups;
    this.mapGroups = new Map();
    for (const group of Object.values(reply.playerGroups)) this.put(group, previousGroups.get(group.uid));

    const { rewards: cityRewards, qHRewardStr: fieldRewards, qHExpectedRewardStr: expectedRewards } = reply;
    PlayerGroupsData.AutoCWRewardArr = splitList(cityRewards);
    PlayerGroupsData.AutoQHRewardArr = splitList(fieldRewards);
    PlayerGroupsData.AutoQHExpectedRewardArr = splitList(expectedRewards);
    PlayerGroupsData.rewardStr = cityRewards;
    PlayerGroupsData.qHRewardStr = fieldRewards;
    PlayerGroupsData.AutoCWRewardNum = reply.cityAwardNum;
    PlayerGroupsData.AutoQHRewardNum = reply.qhAwardNum;
    PlayerGroupsData.AutoCWLog = [...reply.autoGroupCityLog];
    PlayerGroupsData.AutoQHLog = [...reply.autoGroupQHLog];
  }

  /** Updates the existing object of a group instead of replacing it, because open windows refer to this object. */
  put(
    update: Messages['ProtoGroups.PlayerGroups'],
    group = this.mapGroups.get(update.uid) ?? new PlayerGroupsItemData(),
  ): PlayerGroupsItemData {
    group.init(update);
    this.mapGroups.set(group.nUID, group);
    return group;
  }

  /**
   * Stores changed rewards of the automatic dispatches. An empty text does not remove rewards: only a claim does that
   * (`removeRewards`).
   */
  static updateRewards(push: Reply<'ProtoGroups_GroupsUpdateAutoInfoReq'>): void {
    const { rewards: cityRewards, qHRewardStr: fieldRewards, qHExpectedRewardStr: expectedRewards } = push;
    // New rewards mark the journal of their dispatch as unread.
    if (cityRewards && cityRewards !== PlayerGroupsData.rewardStr) {
      PlayerGroupsData.IsShowCAutoLog = true;
      PlayerGroupsData.rewardStr = cityRewards;
      PlayerGroupsData.AutoCWRewardArr = splitList(cityRewards);
    }
    if (fieldRewards && fieldRewards !== PlayerGroupsData.qHRewardStr) {
      PlayerGroupsData.IsShowRAutoLog = true;
      PlayerGroupsData.qHRewardStr = fieldRewards;
      PlayerGroupsData.AutoQHRewardArr = splitList(fieldRewards);
    }
    PlayerGroupsData.AutoQHExpectedRewardArr = splitList(expectedRewards);

    // A message without rewards to claim does not change the numbers, but expected rewards are enough for the number of
    // the field map.
    const { cityAwardNum: cityCount, qhAwardNum: fieldCount } = push;
    const canClaimAny = !!(cityRewards || fieldRewards);
    const hasExpectedRewards = !!expectedRewards && fieldCount > 0;
    if (canClaimAny) PlayerGroupsData.AutoCWRewardNum = cityCount;
    if (canClaimAny || hasExpectedRewards) PlayerGroupsData.AutoQHRewardNum = fieldCount;
  }

  /** Removes the rewards of an automatic dispatch after the player has claimed them. `type`: an `AutoState`. */
  static removeRewards(type: number): void {
    const { time } = CharData;
    if (type === AutoState.CITY) {
      PlayerGroupsData.AutoCWRewardArr = [];
      PlayerGroupsData.rewardStr = '';
      PlayerGroupsData.AutoCWRewardNum = 0;
      PlayerGroupsData.AutoCWRewardTime = time;
    }
    if (type === AutoState.RMAP) {
      PlayerGroupsData.AutoQHRewardArr = [];
      PlayerGroupsData.qHRewardStr = '';
      PlayerGroupsData.AutoQHRewardNum = 0;
      PlayerGroupsData.AutoQHRewardTime = time;
    }
  }

  // Finding groups. The tutorial can hide the player's groups, or replace them by a made-up group.

  /** All groups, sorted by uid. */
  private get allGroups(): PlayerGroupsItemData[] {
    return [...this.mapGroups.values()].sort((a, b) => a.nUID - b.nUID);
  }

  private get visibleGroups(): PlayerGroupsItemData[] {
    return SysGameConfig.GUIDE_GROUP_FAKE_DATA ? [] : this.allGroups;
  }

  /** Groups for lists. In the tutorial, this is an empty list or the made-up group. */
  getGroupsArray(): PlayerGroupsItemData[] {
    if (SysGameConfig.GUIDE_GROUP_FAKE_DATA === ShownGroups.NONE) return [];
    if (SysGameConfig.GUIDE_GROUP_FAKE_DATA !== ShownGroups.MADE_UP) return this.allGroups;
    const madeUpGroup = new PlayerGroupsItemData();
    madeUpGroup.initFalseData();
    return [madeUpGroup];
  }

  getGroupsByUID(uid: number | string): PlayerGroupsItemData | null {
    return this.visibleGroups.find((group) => group.nUID === Number(uid)) ?? null;
  }

  /** The group to which a hero belongs. */
  getGroups(heroId: number | string): PlayerGroupsItemData | null {
    return this.visibleGroups.find((group) => group.aryValidHeroID.includes(Number(heroId))) ?? null;
  }

  /** Like `getGroups`, but also finds the group that the tutorial makes up. */
  static getisHeroInGroup(heroId: number | string): PlayerGroupsItemData | null {
    return (
      PlayerGroupsData.inst.getGroupsArray().find((group) => group.aryValidHeroID.includes(Number(heroId))) ?? null
    );
  }

  getHeroState(heroId: number | string): HeroState {
    return this.getGroups(heroId)?.nState ?? HeroState.NORMAL;
  }

  getIdleGroupsArray(): PlayerGroupsItemData[] {
    return this.visibleGroups.filter(
      (group) => group.nState === HeroState.NORMAL && group.nStateSecond !== HeroCityWarState.RMAP,
    );
  }

  /** All groups in the automatic city war, also those that have no city at the moment. */
  get cityWarGroups(): PlayerGroupsItemData[] {
    const withIdle = true;
    return this.getAutoGroupsArr(AutoState.CITY, withIdle);
  }

  /** Groups in an automatic dispatch. `withIdle`: also those of the city war that have no city at the moment. */
  getAutoGroupsArr(autoState: AutoState, withIdle = false): PlayerGroupsItemData[] {
    const includesIdle = withIdle && autoState === AutoState.CITY;
    return this.allGroups.filter(
      ({ autoInfo }) =>
        autoInfo.autoState === autoState || (includesIdle && autoInfo.autoState === AutoState.CITY_IDLE),
    );
  }

  /** Groups that are on the field map, set out for it, or are sent there automatically. */
  getRMapGroupsArray(): PlayerGroupsItemData[] {
    return this.allGroups.filter(
      (group) =>
        group.nState === HeroState.RMAP ||
        group.nStateSecond === HeroCityWarState.RMAP ||
        group.autoInfo.autoState === AutoState.RMAP,
    );
  }

  getHMapGroupsArray(): PlayerGroupsItemData[] {
    return this.allGroups.filter((group) => group.nState === HeroState.DYNASTY);
  }

  getDefenseCityIdMap(): Set<number> {
    return new Set(this.allGroups.map((group) => group.getDefenseCityId()).filter(Boolean));
  }

  /** Number of fallen groups in a city that can still be revived. */
  getCityRebirthTeamValue(cityId: number | string): number {
    const { most: mostRevivals } = revivalLimit(BattleType.COMBAT_TYPE_GCZ);
    const fallen = this.allGroups.filter((group) => hasFallenIn(group, Number(cityId)));
    return fallen.filter((group) => group.getRebirthValue() < mostRevivals).length;
  }

  getCityCanHangUp<T>(cities: readonly T[]): T[] {
    return [...cities];
  }

  // State of the automatic dispatches

  static isAutoCWOpen(): boolean {
    return FunctionManage.inst.IsOpen(FunctionManageIdx.TROOPS_AUTO_CW);
  }

  static isAutoQHOpen(): boolean {
    return FunctionManage.inst.IsOpen(FunctionManageIdx.TROOPS_AUTO_QH);
  }

  getGroupsIsAutoING(): boolean {
    return (
      (PlayerGroupsData.isAutoCWOpen() && this.getAutoGroupsArr(AutoState.CITY).length > 0) ||
      (PlayerGroupsData.isAutoQHOpen() && this.getAutoGroupsArr(AutoState.RMAP).length > 0)
    );
  }

  /** Number of groups that the player can have in an automatic dispatch. */
  getAutoMaxNum(autoState: AutoState): number {
    if (autoState === AutoState.CITY) return [...Array(CITY_SLOTS).keys()].filter(isSlotOpen).length;
    if (autoState !== AutoState.RMAP) return 0;
    // These slots open one after the other.
    let openSlots = 0;
    while (openSlots < MAP_SLOTS && FunctionManage.inst.IsOpen(FunctionManageIdx.TROOPS_AUTO_QH_SLOT + openSlots))
      openSlots++;
    return openSlots;
  }

  getIsAutoMax(autoState: AutoState): boolean {
    return this.getAutoGroupsArr(autoState).length >= this.getAutoMaxNum(autoState);
  }

  /** Whether no more rewards of the automatic city war fit: the player must claim them first. */
  static get AutoCWRewardMax(): boolean {
    return (
      PlayerGroupsData.AutoCWRewardNum >=
      numberSetting(Setting.MOST_CITY_REWARDS) * PlayerGroupsData.inst.getAutoMaxNum(AutoState.CITY)
    );
  }

  /** Whether no more rewards from the field map fit: the player must claim them first. */
  static get AutoQHRewardMax(): boolean {
    const teamsOnMap = ManageBasis.PropertySLogic.getTotalAttr(GameDataConfig.PROPENTY_S_TYPE_UNIT);
    return PlayerGroupsData.AutoQHRewardNum >= numberSetting(Setting.MOST_FIELD_REWARDS) * teamsOnMap;
  }

  /** Whether a red dot shows that the player can claim rewards. It stays hidden for some seconds after each claim. */
  get AutoCWRewardRedP(): boolean {
    return (
      PlayerGroupsData.AutoCWRewardArr.length > 0 &&
      CharData.time - PlayerGroupsData.AutoCWRewardTime > numberSetting(Setting.CITY_CLAIM_PAUSE)
    );
  }

  get AutoQHRewardRedP(): boolean {
    return (
      PlayerGroupsData.AutoQHRewardArr.length > 0 &&
      CharData.time - PlayerGroupsData.AutoQHRewardTime > numberSetting(Setting.FIELD_CLAIM_PAUSE)
    );
  }

  /** Whether a group is idle, or enough heroes are left to form a new group. */
  private get hasIdleTroops(): boolean {
    const hasIdleGroup = this.getIdleGroupsArray().some((group) => group.autoInfo.autoState === AutoState.NORMAL);
    const heroesLeft = HeroData.getHeroNum() - MAX_TEAM_HEROES * this.getGroupsArray().length;
    return hasIdleGroup || heroesLeft >= MAX_TEAM_HEROES;
  }

  /**
   * Whether a red dot shows that the player could begin an automatic city war: none runs, and he has troops, food and a
   * reward for kills to reach today.
   */
  get AutoCWIdle(): boolean {
    const hasKillReward = ManageBasis.TaskLogic?.getCityOrBattleFiled(KILLS_IN_CITY_WARS);
    if (isTruce() || !hasKillReward) return false;
    if (CharData.armyFood < HeroData.getCombatNeedFood(MAX_TEAM_HEROES, BattleType.COMBAT_TYPE_GCZ)) return false;
    return PlayerGroupsData.isAutoCWOpen() && !this.getAutoGroupsArr(AutoState.CITY).length && this.hasIdleTroops;
  }

  /** The same for the field map, where troops need no food. */
  get AutoQHIdle(): boolean {
    return (
      !!ManageBasis.TaskLogic?.getCityOrBattleFiled(KILLS_ON_FIELD_MAP) &&
      PlayerGroupsData.isAutoQHOpen() &&
      !this.getRMapGroupsArray().length &&
      this.hasIdleTroops
    );
  }

  get AutoIdle(): boolean {
    return this.AutoCWIdle || this.AutoQHIdle;
  }

  // Journals of the automatic dispatches

  /** The page that the player reads in the journal window; null if the window is closed. */
  private static get openJournalPage(): JournalPage | null {
    const { PanelManage } = ManageBasis;
    if (!PanelManage.IsPanelShow(PanelManageIdx.FORCE_AUTO_LOG)) return null;
    const journal = PanelManage.getPanelById(PanelManageIdx.FORCE_AUTO_LOG);
    return journal?.m_comBase.findController('c_type')?.selectedIndex ?? null;
  }

  /** Whether the journal of the automatic city war has unread entries. */
  static get IsShowCAutoLog(): boolean {
    return PlayerGroupsData.unreadJournals.city;
  }

  static set IsShowCAutoLog(value: boolean) {
    PlayerGroupsData.unreadJournals.city = value && PlayerGroupsData.openJournalPage !== JournalPage.CITIES;
  }

  /** Whether the journal of the automatic dispatch to the field map has unread entries. */
  static get IsShowRAutoLog(): boolean {
    return PlayerGroupsData.unreadJournals.map;
  }

  static set IsShowRAutoLog(value: boolean) {
    PlayerGroupsData.unreadJournals.map = value && PlayerGroupsData.openJournalPage !== JournalPage.FIELD_MAP;
  }

  static AuToLogSort(a: LogLine, b: LogLine): number {
    return b.changeTime - a.changeTime;
  }

  // Tutorial lessons about the automatic dispatches

  static readonly getEndStep = lessonEnd;

  /**
   * Whether a tutorial lesson on an automatic dispatch is due (`functionId`: the one to city wars or to the field map).
   * With `start`, also starts the lesson.
   */
  static checkGuide(functionId: number, start = true): boolean {
    const { inst } = PlayerGroupsData;
    const isForCities = functionId === FunctionManageIdx.TROOPS_AUTO_CW;
    const isRunning = inst.getAutoGroupsArr(isForCities ? AutoState.CITY : AutoState.RMAP).length > 0;
    const isDue = FunctionManage.inst.IsOpen(functionId) && !isRunning && needsLesson(isForCities);
    if (!isDue || !start) return isDue;
    const hasGroup = inst.getGroupsArray().length > 0;
    const lesson = isForCities
      ? cityLesson({ hasGroup, hasCityToGuard: PlayerGroupsData.haveGJCity() })
      : fieldLesson(hasGroup);
    PlayerGroupsData.startLesson(lesson);
    return true;
  }

  /** Starts a lesson in the troop window. Opens the window first if necessary. */
  private static startLesson(lesson: number): void {
    const { PanelManage } = ManageBasis;
    if (PanelManage.IsPanelShow(PanelManageIdx.FORCE_MAIN)) {
      GameEventManager.event(GameEventType.GUIDE_OPEN, lesson);
      return;
    }
    // The lesson takes place in the troop window, not in these windows.
    PanelManage.hidePanel(PanelManageIdx.FORCE_AUTO_CITY);
    PanelManage.hidePanel(PanelManageIdx.CITY_WAR_DLG);
    // `openGuide` starts the lesson when the troop window is on screen.
    PlayerGroupsData.guideStep = lesson;
    GameEventManager.on(GameEventType.FORCEMAINOPENSUCCESS, PlayerGroupsData, PlayerGroupsData.openGuide);
    PanelManage.showPanel(PanelManageIdx.FORCE_MAIN);
  }

  /** Called when the troop window has opened for a lesson. */
  static openGuide(): void {
    GameEventManager.off(GameEventType.FORCEMAINOPENSUCCESS, PlayerGroupsData, PlayerGroupsData.openGuide);
    GameEventManager.event(GameEventType.GUIDE_OPEN, PlayerGroupsData.guideStep);
  }

  /**
   * Whether the player has cleared a city (won all its campaign battles) that belongs to his own legion or to no
   * player's legion.
   */
  static haveGJCity(): boolean {
    for (let id = 1; id <= SysGameConfig.WORLD_MAP_CITY_MAX_NUMBER; id++) {
      const isCleared = ManageBasis.classes.WorldMapData.getCityIsClearance(id);
      const city = isCleared ? ManageBasis.CityData.getCityInfo(id) : null;
      if (city && (city.isMyLegion() || !city.isPlayerCity())) return true;
    }
    return false;
  }

  /**
   * Whether the player has cleared a city (won all its campaign battles) that his legion does not hold and none of his
   * groups defends.
   */
  static isCityShow(): boolean {
    const defendedCities = PlayerGroupsData.inst.getDefenseCityIdMap();
    for (let id = 1; id <= SysGameConfig.WORLD_MAP_CITY_MAX_NUMBER; id++) {
      // The player clears the cities in the order of their ids.
      if (!ManageBasis.classes.WorldMapData.getCityIsClearance(id)) return false;
      if (!ManageBasis.CityData.getCityInfo(id)?.isMyLegion() && !defendedCities.has(id)) return true;
    }
    return false;
  }
}
