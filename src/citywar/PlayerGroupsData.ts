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
import { TemplateReader } from '../core/TemplateReader';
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
import { AutoLesson, CITY_LESSONS_UP_TO_LEVEL, FIELD_LESSONS_UP_TO_LEVEL } from './autoLessons';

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

/** Lessons on the automatic city war. A player who has had one of them gets no other. */
const CITY_LESSONS = [
  AutoLesson.GUARD_CITIES,
  AutoLesson.FORM_GROUP_FOR_CITIES,
  AutoLesson.FORM_GROUP_AND_CLEAR_CITY,
  AutoLesson.CLEAR_ANOTHER_CITY,
  // The table `GUIDE` does not have these two at present.
  3401,
  3501,
];
const FIELD_LESSONS = [AutoLesson.WORK_ON_FIELD_MAP, AutoLesson.FORM_GROUP_FOR_FIELD_MAP];
const CITY_DISPATCH = { state: AutoState.CITY, lessons: CITY_LESSONS, upToLevel: CITY_LESSONS_UP_TO_LEVEL };
const FIELD_DISPATCH = { state: AutoState.RMAP, lessons: FIELD_LESSONS, upToLevel: FIELD_LESSONS_UP_TO_LEVEL };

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

/** The player's troop groups, and the rewards and journals (logs of events) of their automatic dispatches. */
export class PlayerGroupsData {
  private static _inst: PlayerGroupsData | null = null;

  static AutoCWRewardArr: string[] = [];
  static AutoQHRewardArr: string[] = [];
  static AutoQHExpectedRewardArr: string[] = [];
  static AutoCWLog: LogLine[] = [];
  static AutoQHLog: LogLine[] = [];
  static AutoCWRewardNum = 0;
  static AutoQHRewardNum = 0;
  static AutoCWRewardTime = 0;
  static AutoQHRewardTime = 0;
  static rewardStr = '';
  static qHRewardStr = '';
  /** Tutorial step that starts when the troop window has opened. */
  static guideStep = 0;
  private static unreadJournals = { city: true, map: true };

  mapGroups = new Map<number, PlayerGroupsItemData>();

  static get inst(): PlayerGroupsData {
    return (PlayerGroupsData._inst ??= new PlayerGroupsData());
  }

  /**
   * Called when the player returns to the login scene. `AutoCW…` belongs to his automatic city war, `AutoQH…` to his
   * automatic dispatch to the field map.
   */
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

  /**
   * Stores all groups of the player, with the rewards and journals of his automatic city war (`AutoCW…`) and of his
   * automatic dispatch to the field map (`AutoQH…`). The server sends them again when the field map reopens, so
   * existing group objects, claim times and the read state of the journals are kept.
   */
  setAllGroups(reply: Reply<'ProtoGroups_GroupsGetAllGroupsReq'>): void {
    const previousGroups = this.mapGroups;
    this.mapGroups = new Map();
    for (const group of Object.values(reply.playerGroups)) this.put(group, previousGroups.get(group.uid));
    this.setRewards(reply);
    PlayerGroupsData.AutoCWLog = [...reply.autoGroupCityLog];
    PlayerGroupsData.AutoQHLog = [...reply.autoGroupQHLog];
  }

  /** Stores the rewards that the automatic dispatches have collected, and those that the current marches will bring. */
  private setRewards(reply: Reply<'ProtoGroups_GroupsGetAllGroupsReq'>): void {
    const { rewards: cityRewards, qHRewardStr: fieldRewards, qHExpectedRewardStr: expectedRewards } = reply;
    PlayerGroupsData.AutoCWRewardArr = splitList(cityRewards);
    PlayerGroupsData.AutoQHRewardArr = splitList(fieldRewards);
    PlayerGroupsData.AutoQHExpectedRewardArr = splitList(expectedRewards);
    // Later updates are compared with these texts, to find out whether there are new rewards.
    PlayerGroupsData.rewardStr = cityRewards;
    PlayerGroupsData.qHRewardStr = fieldRewards;
    PlayerGroupsData.AutoCWRewardNum = reply.cityAwardNum;
    PlayerGroupsData.AutoQHRewardNum = reply.qhAwardNum;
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
   * Whether the tutorial lesson on an automatic dispatch is due (`functionId`: the one to city wars or to the field
   * map). With `start`, also starts the lesson.
   */
  static checkGuide(functionId: number, start = true): boolean {
    const isForCities = functionId === FunctionManageIdx.TROOPS_AUTO_CW;
    const isDue = FunctionManage.inst.IsOpen(functionId) && needsLesson(isForCities ? CITY_DISPATCH : FIELD_DISPATCH);
    if (isDue && start) PlayerGroupsData.startLesson(isForCities ? cityLesson() : fieldLesson());
    return isDue;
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

/** Lessons are for players up to a certain level who have never had one on this dispatch and have no groups in it. */
function needsLesson({ state, lessons, upToLevel }: typeof CITY_DISPATCH | typeof FIELD_DISPATCH): boolean {
  const hasLessons = !!TemplateReader.getTemplateById(TemplateReader.GUIDE, lessons[0]);
  if (!hasLessons || CharData.lv > upToLevel) return false;
  const hasGroups = PlayerGroupsData.inst.getAutoGroupsArr(state).length > 0;
  const hadLesson = (lesson: number) => CharData.GuideDone.includes(String(PlayerGroupsData.getEndStep(lesson)));
  return !hasGroups && !lessons.some(hadLesson);
}

/** The lesson on the automatic city war that suits the player's groups and cities. */
function cityLesson(): number {
  const hasGroup = PlayerGroupsData.inst.getGroupsArray().length > 0;
  if (PlayerGroupsData.haveGJCity()) return hasGroup ? AutoLesson.GUARD_CITIES : AutoLesson.FORM_GROUP_FOR_CITIES;
  return hasGroup ? AutoLesson.CLEAR_ANOTHER_CITY : AutoLesson.FORM_GROUP_AND_CLEAR_CITY;
}

/** The lesson on the automatic dispatch to the field map. */
function fieldLesson(): number {
  const hasGroup = PlayerGroupsData.inst.getGroupsArray().length > 0;
  return hasGroup ? AutoLesson.WORK_ON_FIELD_MAP : AutoLesson.FORM_GROUP_FOR_FIELD_MAP;
}
