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
import { HeroData } from '../hero/heroes/HeroData';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import { Marked } from '../player/Marked';
import type { Reply } from '../proto/Proto';
import { AutoState } from './AutoState';
import { HeroCityWarState } from './HeroCityWarState';
import { HeroState } from './HeroState';
import { PlayerGroupsItemData } from './PlayerGroupsItemData';
import { hasFallenIn, revivalLimit } from './revivals';
import { isTruce } from '../worldmap/isTruce';

type LogLine = Messages['ProtoGroups.AutoGroupLog'];

const HEROES_PER_GROUP = 5;
const CITY_SLOTS = 5;
const MAP_SLOTS = 4;
/** Values of `GUIDE_GROUP_FAKE_DATA`, by which the tutorial replaces the player's groups. */
const SHOW_NO_GROUP = 1;
const SHOW_MADE_UP_GROUP = 2;
const CITY_LESSONS = [2001, 2501, 4301, 4401, 3401, 3501];
const MAP_LESSONS = [2101, 2601];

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
    PlayerGroupsData.IsShowCAutoLog = PlayerGroupsData.IsShowRAutoLog = true;
    PlayerGroupsData.inst.mapGroups = new Map();
    GameEventManager.off(GameEventType.FORCEMAINOPENSUCCESS, PlayerGroupsData, PlayerGroupsData.openGuide);
  }

  /**
   * Stores all groups of the player. The server sends them again when the field map reopens, so existing group objects,
   * claim times and the read state of the journals are kept.
   */
  setAllGroups(reply: Reply<'ProtoGroups_GroupsGetAllGroupsReq'>): void {
    const previousGroups = this.mapGroups;
    this.mapGroups = new Map();
    for (const wire of Object.values(reply.playerGroups)) this.put(wire, previousGroups.get(wire.uid));
    PlayerGroupsData.AutoCWRewardArr = splitList(reply.rewards);
    PlayerGroupsData.AutoQHRewardArr = splitList(reply.qHRewardStr);
    PlayerGroupsData.AutoQHExpectedRewardArr = splitList(reply.qHExpectedRewardStr);
    PlayerGroupsData.rewardStr = reply.rewards;
    PlayerGroupsData.qHRewardStr = reply.qHRewardStr;
    PlayerGroupsData.AutoCWRewardNum = reply.cityAwardNum;
    PlayerGroupsData.AutoQHRewardNum = reply.qhAwardNum;
    PlayerGroupsData.AutoCWLog = [...reply.autoGroupCityLog];
    PlayerGroupsData.AutoQHLog = [...reply.autoGroupQHLog];
  }

  /** Updates the existing object of a group instead of replacing it, because open windows refer to this object. */
  put(
    wire: Messages['ProtoGroups.PlayerGroups'],
    group = this.mapGroups.get(wire.uid) ?? new PlayerGroupsItemData(),
  ): PlayerGroupsItemData {
    group.init(wire);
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

  getGroupsArray(): PlayerGroupsItemData[] {
    if (SysGameConfig.GUIDE_GROUP_FAKE_DATA === SHOW_NO_GROUP) return [];
    if (SysGameConfig.GUIDE_GROUP_FAKE_DATA !== SHOW_MADE_UP_GROUP) return this.allGroups;
    const group = new PlayerGroupsItemData();
    group.initFalseData();
    return [group];
  }

  getGroupsByUID(uid: number | string): PlayerGroupsItemData | null {
    return this.visibleGroups.find((group) => group.nUID === Number(uid)) ?? null;
  }

  /** The group to which a hero belongs. */
  getGroups(heroId: number | string): PlayerGroupsItemData | null {
    return this.visibleGroups.find((group) => group.aryValidHeroID.includes(Number(heroId))) ?? null;
  }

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

  getAutoGroupsArr(autoState: AutoState, withIdle = false): PlayerGroupsItemData[] {
    const alsoIdle = withIdle && autoState === AutoState.CITY;
    return this.allGroups.filter(
      ({ autoInfo }) => autoInfo.autoState === autoState || (alsoIdle && autoInfo.autoState === AutoState.CITY_IDLE),
    );
  }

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
    const { most } = revivalLimit(BattleType.COMBAT_TYPE_GCZ);
    return this.allGroups.filter((group) => hasFallenIn(group, Number(cityId)) && group.getRebirthValue() < most)
      .length;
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

  getAutoMaxNum(autoState: AutoState): number {
    const isOpen = (id: number) => FunctionManage.inst.IsOpen(id);
    if (autoState === AutoState.CITY) {
      return Array.from(
        { length: CITY_SLOTS },
        (_, i) =>
          isOpen(FunctionManageIdx.TROOPS_AUTO_CW_SLOT + i) ||
          CharData.checkComRwdSign(`autoGroupUnLock_${i}`, Marked.EVER),
      ).filter(Boolean).length;
    }
    let slots = 0;
    if (autoState === AutoState.RMAP)
      while (slots < MAP_SLOTS && isOpen(FunctionManageIdx.TROOPS_AUTO_QH_SLOT + slots)) slots++;
    return slots;
  }

  getIsAutoMax(autoState: AutoState): boolean {
    return this.getAutoGroupsArr(autoState).length >= this.getAutoMaxNum(autoState);
  }

  static get AutoCWRewardMax(): boolean {
    return (
      PlayerGroupsData.AutoCWRewardNum >=
      numberSetting(Setting.MOST_CITY_REWARDS) * PlayerGroupsData.inst.getAutoMaxNum(AutoState.CITY)
    );
  }

  static get AutoQHRewardMax(): boolean {
    return (
      PlayerGroupsData.AutoQHRewardNum >=
      numberSetting(Setting.MOST_FIELD_REWARDS) *
        ManageBasis.PropertySLogic.getTotalAttr(GameDataConfig.PROPENTY_S_TYPE_UNIT)
    );
  }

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
    return (
      this.getIdleGroupsArray().some((group) => group.autoInfo.autoState === AutoState.NORMAL) ||
      HeroData.getHeroNum() - HEROES_PER_GROUP * this.getGroupsArray().length >= HEROES_PER_GROUP
    );
  }

  get AutoCWIdle(): boolean {
    if (isTruce() || !ManageBasis.TaskLogic?.getCityOrBattleFiled(0)) return false;
    if (CharData.armyFood < HeroData.getCombatNeedFood(HEROES_PER_GROUP, BattleType.COMBAT_TYPE_GCZ)) return false;
    return PlayerGroupsData.isAutoCWOpen() && !this.getAutoGroupsArr(AutoState.CITY).length && this.hasIdleTroops;
  }

  get AutoQHIdle(): boolean {
    return (
      !!ManageBasis.TaskLogic?.getCityOrBattleFiled(1) &&
      PlayerGroupsData.isAutoQHOpen() &&
      !this.getRMapGroupsArray().length &&
      this.hasIdleTroops
    );
  }

  get AutoIdle(): boolean {
    return this.AutoCWIdle || this.AutoQHIdle;
  }

  // Journals of the automatic dispatches

  /** Page of the open journal window: 0 city war, 1 field map; -1 if the window is closed. */
  private static get openJournalPage(): number {
    const { PanelManage } = ManageBasis;
    if (!PanelManage?.IsPanelShow(PanelManageIdx.FORCE_AUTO_LOG)) return -1;
    return (
      PanelManage.getPanelById(PanelManageIdx.FORCE_AUTO_LOG)?.m_comBase.findController('c_type')?.selectedIndex ?? -1
    );
  }

  static get IsShowCAutoLog(): boolean {
    return PlayerGroupsData.unreadJournals.city;
  }

  static set IsShowCAutoLog(value: boolean) {
    PlayerGroupsData.unreadJournals.city = value && PlayerGroupsData.openJournalPage !== 0;
  }

  static get IsShowRAutoLog(): boolean {
    return PlayerGroupsData.unreadJournals.map;
  }

  static set IsShowRAutoLog(value: boolean) {
    PlayerGroupsData.unreadJournals.map = value && PlayerGroupsData.openJournalPage !== 1;
  }

  static AuToLogSort(a: LogLine, b: LogLine): number {
    return b.changeTime - a.changeTime;
  }

  // Tutorial lessons about the automatic dispatches

  static readonly getEndStep = lessonEnd;

  /** Whether the tutorial lesson on an automatic dispatch is due. With `start`, also starts it. */
  static checkGuide(functionId: number, start = true): boolean {
    const cities = functionId === FunctionManageIdx.TROOPS_AUTO_CW;
    const lessons = cities ? CITY_LESSONS : MAP_LESSONS;
    const { inst } = PlayerGroupsData;
    if (!FunctionManage.inst.IsOpen(functionId) || !TemplateReader.getTemplateById(TemplateReader.GUIDE, lessons[0]))
      return false;
    if (CharData.lv > (cities ? 35 : 50) || inst.getAutoGroupsArr(cities ? AutoState.CITY : AutoState.RMAP).length)
      return false;
    if (lessons.some((lesson) => CharData.GuideDone.includes(String(PlayerGroupsData.getEndStep(lesson)))))
      return false;
    if (!start) return true;
    const [toSend, toForm] = !cities ? [2101, 2601] : PlayerGroupsData.haveGJCity() ? [2001, 2501] : [4401, 4301];
    const lesson = inst.getGroupsArray().length ? toSend : toForm;
    const { PanelManage } = ManageBasis;
    if (PanelManage.IsPanelShow(PanelManageIdx.FORCE_MAIN)) {
      GameEventManager.event(GameEventType.GUIDE_OPEN, lesson);
      return true;
    }
    PanelManage.hidePanel(PanelManageIdx.FORCE_AUTO_CITY);
    PanelManage.hidePanel(PanelManageIdx.CITY_WAR_DLG);
    PlayerGroupsData.guideStep = lesson;
    GameEventManager.on(GameEventType.FORCEMAINOPENSUCCESS, PlayerGroupsData, PlayerGroupsData.openGuide);
    PanelManage.showPanel(PanelManageIdx.FORCE_MAIN);
    return true;
  }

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
      const city = ManageBasis.classes.WorldMapData.getCityIsClearance(id)
        ? ManageBasis.CityData.getCityInfo(id)
        : null;
      if (city && (city.isMyLegion() || !city.isPlayerCity())) return true;
    }
    return false;
  }

  /**
   * Whether the player has cleared a city (won all its campaign battles) that his legion does not hold and none of his
   * groups defends.
   */
  static isCityShow(): boolean {
    const guarded = PlayerGroupsData.inst.getDefenseCityIdMap();
    for (
      let id = 1;
      id <= SysGameConfig.WORLD_MAP_CITY_MAX_NUMBER && ManageBasis.classes.WorldMapData.getCityIsClearance(id);
      id++
    ) {
      if (!ManageBasis.CityData.getCityInfo(id)?.isMyLegion() && !guarded.has(id)) return true;
    }
    return false;
  }
}
