import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { MessageBoxID } from '../core/MessageBoxID';
import { itemName } from '../core/names';
import { num } from '../core/num';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { stage } from '../engine/Stage';
import { BagData } from '../items/BagData';
import { BagLogic, type ItemUse } from '../items/BagLogic';
import { CharData } from '../player/CharData';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import { BuildCell, type ManorRecord } from './city/BuildCell';
import { decodeLevel, effectGains, effectTexts } from './city/buildingEffects';
import { type BuildCondition, conditionsOf, obstacleOf } from './conditions';
import {
  range,
  ConditionKind,
  WITHOUT_LEVELS,
  landOf,
  LIMIT_COLUMNS,
  buildingsFor,
  type Candidate,
  compareCandidates,
  isSeasonPlace,
  MOST_AUTOMATIC,
  Obstacle,
} from './rules';
import { MessageBoxKind } from '../core/MessageBoxKind';
import { BuildingId } from './BuildingId';
import { forgetGains, showGains } from './city/floatTexts';
import { FIRST_RESEARCH_SLOT, NO_RESEARCH } from './tech/techRules';
import { getBuildAutoCreateItems } from '../items/automaticBuilding';
import { columnText } from '../core/columnText';

const LEVEL_UP_SOUND = 131;
const NEEDS_BUILDING_TEXT = 703034;
/** Distance in pixels from the lower edge of the screen to the texts about a new level. */
const TIP_HEIGHT = 285;
/** Higher than every level of a building. */
const NO_LEVEL_LIMIT = 99999;
const NO_ROOM_TEXT = 713066;
const NOTHING_TO_BUILD_TEXT = 713068;
const ASK_TO_BUY_TEXT = 1106129;
/** State of automatic building when every building has its highest level. */
const ALL_BUILT = -1;
/** Second argument of functions about conditions: those for the first level, without which a building is locked. */
export const FIRST_LEVEL = true;
/** For each obstacle, the state of automatic building that other features know. */
const STATES: Record<Obstacle, number> = {
  [Obstacle.NONE]: 0,
  [Obstacle.RESOURCES]: ConditionKind.RESOURCE,
  [Obstacle.BUILDING]: ConditionKind.BUILDING,
  [Obstacle.PLAYER_LEVEL]: ConditionKind.PLAYER_LEVEL,
  [Obstacle.TOP_LEVEL]: ALL_BUILT,
};
/**
 * End of a link to a building: "harvest" for one that can be harvested, "lowest" for the one with the lowest level, or
 * the level that it must not have reached yet.
 */
type Filter = number | 'lowest' | 'harvest' | undefined;

/**
 * The player's city: its plots with their buildings, the queues, and the conditions for the next levels. Each plot has
 * a number, its land id. An empty plot is stored like a building (`BuildingId.FREE_PLOT`), and so is one that the great
 * hall opens next (`CLOSED_PLOT`).
 *
 * `initData` stores all plots, and `updateData` one that has changed. A new level of the great hall opens plots
 * (`unlockLand`), and a new level of any building can unlock others (`updateBuildLock`). Events let the map and open
 * windows draw what has changed.
 */
export class BuildData {
  private static _instance: BuildData | null = null;
  /** Server time in seconds until which buildings are built automatically; 0 when that is over. */
  static m_nAutoCreateEndTime = 0;
  /** What was built automatically: "plot:building:obstacle:level before:level after,…". */
  static m_strAutoCreateLog = '';
  /** Ids of the items of the city skins that the player owns. */
  static actSkinArray: number[] = [];

  /** Plots by land id. */
  m_aryLandData: BuildCell[] = [];
  /** Number of open queues for construction. */
  m_totalManorLineNum = 1;
  /** Number of open queues for research. */
  m_totaltechLineNum = 1;
  /** Number of the city skin, from 1. */
  m_nSkinID = 1;
  /**
   * Whether the player has paid to speed up the running construction. If so, the map shows the next building to upgrade
   * when the construction has ended.
   */
  clickDoCd = false;

  static get instance(): BuildData {
    return (BuildData._instance ??= new BuildData());
  }

  receiveLogin(): void {}

  /** Forgets the player's city when he logs out. */
  clearData(): void {
    this.m_aryLandData = [];
    this.m_totalManorLineNum = 1;
    this.m_totaltechLineNum = 1;
    this.m_nSkinID = 1;
    this.clickDoCd = false;
    forgetGains();
    BuildData.m_nAutoCreateEndTime = 0;
    BuildData.m_strAutoCreateLog = '';
  }

  // Storing data from the server

  /** Stores all plots from the server, at login and whenever the city is loaded again. */
  initData(records: readonly ManorRecord[]): void {
    const previousLands = this.m_aryLandData;
    const isReload = previousLands.length > 0;
    this.m_aryLandData = [];
    this.placeFixedBuildings(previousLands);
    for (const record of records) {
      if (!record.buildId) continue;
      const known = previousLands[record.manorId];
      known?.update(record);
      this.m_aryLandData[record.manorId] = known ?? BuildCell.createByMsg(record, this.m_nSkinID);
    }
    this.unlockLand();
    this.updateBuildLock();
    if (!isReload) return;
    // The city may be on the screen: draw its buildings and queues again.
    for (const land of this.getLandList()) GameEventManager.event(E.BUILD_UPDATE, { landID: land.landID });
    GameEventManager.event(E.REFRESH_BUILD_QUEUE);
  }

  /** Places buildings without levels, such as the tavern. Every player has them, so the server does not send them. */
  private placeFixedBuildings(previousLands: readonly BuildCell[]): void {
    const fixedBuildings = TemplateReader.getTemplateArray(TemplateReader.BUILD).filter(isFixedBuilding);
    const places = TemplateReader.getTemplateArray(TemplateReader.BUILD_MAP_CONFIG);
    for (const { id } of fixedBuildings) {
      const land = landOf(places.find(({ bid }) => bid === id)?.id ?? 0);
      const hasPlaceOnMap = land > 0;
      if (!hasPlaceOnMap) continue;
      const previous = previousLands[land];
      const isUnchanged = previous?.id === id;
      this.m_aryLandData[land] = isUnchanged ? previous : BuildCell.create(id, land, this.m_nSkinID);
    }
  }

  /** Stores a plot that has changed on the server. Announces a new level with a sound and with what it brings. */
  updateData(record: ManorRecord): void {
    const landID = record.manorId;
    const isEmptyPlot = !record.buildId;
    if (isEmptyPlot) return this.removeBuild(landID);
    const land = this.m_aryLandData[landID];
    if (!land) return this.addBuilding(record);
    const previousLevel = land.level;
    land.update(record);
    if (land.level > previousLevel) {
      this.showNewLevel(land, num(record.addProsperity));
      return;
    }
    this.unlockLand();
    this.updateBuildLock();
    GameEventManager.event(E.BUILD_UPDATE, { landID });
  }

  /**
   * Announces a new level and what it opens. `gainedProsperity` is 0 for a building that stands in place of a
   * demolished one: the player still has the prosperity of that one.
   */
  private showNewLevel(land: BuildCell, gainedProsperity: number): void {
    QF_SoundManager.playOtherSound(LEVEL_UP_SOUND);
    // Adds the plots that `showNextStep` can move the view to.
    this.unlockLand();
    this.showNextStep(land);
    this.updateBuildLock();
    this.popUplevelTip(land.id, land.level - 1, gainedProsperity);

    // The map, open windows and the taxes take over the new level.
    const { landID } = land;
    GameEventManager.event(E.BUILD_UPLEVEL, { landID });
    if (land.id === BuildingId.TAX_OFFICE) ManageBasis.classes.TaxesLogic.sendGetInfo();
    GameEventManager.event(E.BUILD_UPDATE, { landID });
    const isProsperityOpen = FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_BOOM);
    if (isProsperityOpen && gainedProsperity) GameEventManager.event(E.BOOM_UPDATE, { landID });
  }

  /**
   * After an upgrade of the great hall, moves the view to the first plot that the new level opens. After a paid
   * speed-up of another building, moves the view to the next building to upgrade.
   */
  private showNextStep(land: BuildCell): void {
    // The view must not move during a tutorial, or while a panel other than the speed-up window is open.
    const { PanelManage } = ManageBasis;
    const isSpeedUpOpen = PanelManage.IsPanelShow(PanelManageIdx.BUILD_UPLEVEL_CD_WND);
    const canMoveView = !SysGameConfig.GUIDE_ONGOING && (isSpeedUpOpen || !PanelManage.IsNoMainUIShow());

    if (land.id === BuildingId.GREAT_HALL) {
      // `unlock` lists the plots that a level opens: "26,27".
      const firstOpened = Number((hallRow(land.level)?.unlock ?? '').split(',')[0]);
      const isOnMap = firstOpened > 0 && !!this.m_aryLandData[firstOpened];
      if (canMoveView && isOnMap) GameEventManager.event(E.BUILD_SEE_BUILD_LAND, firstOpened);
      return;
    }
    const { clickDoCd: wasSpedUp } = this;
    if (wasSpedUp && canMoveView) GameEventManager.event(E.BUILD_QUEUE_GOTO_BUILD);
    this.clickDoCd = false;
  }

  /** Adds a building on a plot that the client did not know. */
  private addBuilding(record: ManorRecord): void {
    const isProsperityOpen = FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_BOOM);
    const land = BuildCell.createByMsg(record, this.m_nSkinID);
    const { landID } = land;
    this.m_aryLandData[landID] = land;
    GameEventManager.event(E.BUILD_UPLEVEL, { landID });
    GameEventManager.event(E.BUILD_LAND_UNLOCK, land);
    this.unlockLand();
    if (isProsperityOpen) GameEventManager.event(E.BOOM_UPDATE, { landID });
  }

  /** Leaves an empty plot where a building has been demolished. */
  removeBuild(landID: number): void {
    const land = this.m_aryLandData[landID];
    if (!land) return;
    const empty = BuildCell.create(BuildingId.FREE_PLOT, landID, this.m_nSkinID);
    this.m_aryLandData[landID] = empty;
    GameEventManager.event(E.BUILD_REMOVE, { landID });
  }

  // Opening plots and buildings

  /**
   * Adds the plots that the great hall has opened. Also adds, as closed, those that it opens next, so that the player
   * sees which level he needs.
   */
  unlockLand(): void {
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_LAND)) return;
    const { hallLevel } = this;
    for (const { id, landID, nUnlockLevel: opensAtLevel } of this.getLandList())
      if (id === BuildingId.CLOSED_PLOT && hallLevel >= opensAtLevel) this.addPlot(landID, BuildingId.FREE_PLOT);

    for (const { lv: opensAtLevel, unlock } of hallRows()) {
      const plots = splitList(unlock).map(Number);
      const isClosed = opensAtLevel > hallLevel;
      for (const plot of plots) {
        if (this.m_aryLandData[plot]) continue;
        if (isClosed) this.addPlot(plot, BuildingId.CLOSED_PLOT, opensAtLevel);
        else this.addPlot(plot, BuildingId.FREE_PLOT);
      }
      // Only the next plots to open are shown as closed. Those of later levels stay hidden.
      const hasAddedClosedPlots = isClosed && plots.length > 0;
      if (hasAddedClosedPlots) return;
    }
  }

  private addPlot(landID: number, kind: number, opensAtLevel = 0): void {
    const plot = BuildCell.create(kind, landID, this.m_nSkinID);
    plot.nUnlockLevel = opensAtLevel;
    this.m_aryLandData[landID] = plot;
    GameEventManager.event(E.BUILD_LAND_UNLOCK, plot);
  }

  /**
   * Locks or unlocks buildings. A building is locked until the player meets the conditions for its first level.
   * Resources do not count here.
   */
  updateBuildLock(): void {
    let hasChanged = false;
    for (const land of this.getLandList()) {
      const isLocked = !BuildData.isLevelupNotcontainRes(land.landID, FIRST_LEVEL);
      if (isLocked === land.isLockBuild) continue;
      land.isLockBuild = isLocked;
      hasChanged = true;
      GameEventManager.event(E.BUILD_UPDATE, { landID: land.landID });
    }
    if (hasChanged) GameEventManager.event(E.BUILD_UNLOCK_UPDATE);
  }

  // Finding plots and buildings

  get hallLevel(): number {
    return this.getBuildInfoByLandID()?.level ?? 0;
  }

  getLandList(): BuildCell[] {
    return this.m_aryLandData.filter(Boolean);
  }

  getBuildInfoByLandID(landID: number = BuildingId.GREAT_HALL): BuildCell | undefined {
    return this.m_aryLandData[landID];
  }

  /** The building with this id. If there are several, returns the one with the highest level. */
  static getBuildInfoByBuildID(buildId: number): BuildCell | undefined {
    return BuildData.instance.getMAXLevelBuildInfoByBuildID(NO_LEVEL_LIMIT, buildId);
  }

  getBuildInfoByBuildID(buildId: number): BuildCell | undefined {
    return BuildData.getBuildInfoByBuildID(buildId);
  }

  getBuildArrayByBuildID(buildId: number): BuildCell[] {
    return this.getLandList().filter((land) => land.id === buildId);
  }

  getMinLevelBuildInfoByBuildID(buildId: number): BuildCell | undefined {
    return bestOf(this.getBuildArrayByBuildID(buildId), isLower);
  }

  getMAXLevelBuildInfoByBuildID(_level: number, buildId: number): BuildCell | undefined {
    return bestOf(this.getBuildArrayByBuildID(buildId), isHigher);
  }

  getBuildByBuildID(buildId: number, filter?: Filter | string): BuildCell | undefined {
    return this.choose((land) => land.id === buildId, filter);
  }

  /** Finds the building that has `value` in the column `key` of the table of buildings. */
  getBuildByBuildKey(key: string, value: number | string, filter?: Filter | string): BuildCell | undefined {
    return this.choose(({ temBuild }) => columnText(temBuild, key) === String(value), filter);
  }

  getBuildByBuildType(type: number, filter?: Filter | string): BuildCell | undefined {
    return this.getBuildByBuildKey('type', type, filter);
  }

  /**
   * Finds the building that a link leads to: the one with the highest level, unless `filter` is "lowest", "harvest"
   * (only buildings that can be harvested) or a number (only buildings below this level). If the player has none,
   * returns a plot where he can build it, or will be able to.
   */
  private choose(isWanted: (land: BuildCell) => boolean, filter?: Filter | string): BuildCell | undefined {
    const levelLimit = levelLimitOf(filter);
    const buildings = this.getLandList().filter((land) => isWanted(land) && land.level < levelLimit);
    if (filter === 'harvest') {
      const readyBuildings = buildings.filter((land) => land.isHarvest());
      return bestOf(readyBuildings, isHigher);
    }
    return bestOf(buildings, filter === 'lowest' ? isLower : isHigher) ?? this.firstPlot;
  }

  /** The first free plot or, if there is none, the first closed one. */
  private get firstPlot(): BuildCell | undefined {
    const [freePlot] = this.getBuildArrayByBuildID(BuildingId.FREE_PLOT);
    return freePlot ?? this.getBuildArrayByBuildID(BuildingId.CLOSED_PLOT)[0];
  }

  // Building queues. They are computed from the plots, so that they are correct in every scene.

  /** The plot on which each of the two building queues is working; undefined for an idle queue. */
  getBuildQueue(): (number | undefined)[] {
    return [1, 2].map(
      (queue) => this.getLandList().find((land) => land.buildQueueIdx === queue && land.upgradeEndTime)?.landID,
    );
  }

  /** Whether each building queue is open and idle. */
  get m_buildQueAry(): boolean[] {
    return this.getBuildQueue().map((land, queue) => land === undefined && queue < this.m_totalManorLineNum);
  }

  /** Whether each research queue is open and idle. */
  get m_techQueAry(): boolean[] {
    return [0, 1].map(
      (queue) => queue < this.m_totaltechLineNum && !ManageBasis.classes.TechLogic.isQueueBusy(queue + 1),
    );
  }

  get m_buildIDNow(): number {
    return this.getBuildQueue()[0] ?? 0;
  }

  /** Id of the technology in the first research queue; 0 if that queue is idle. */
  get m_techIDNow(): number {
    const tech = ManageBasis.classes.TechLogic.data.getTechQueueIdx()[FIRST_RESEARCH_SLOT];
    return tech === NO_RESEARCH ? 0 : tech.techID;
  }

  get hasIdleBuildQueue(): boolean {
    return this.m_buildQueAry.some(Boolean);
  }

  get hasIdleTechQueue(): boolean {
    return this.m_techQueAry.some(Boolean);
  }

  /** Whether a research queue is idle. */
  static getTechQueUseNum(): boolean {
    return BuildData.instance.hasIdleTechQueue;
  }

  isHarvest(): boolean {
    return this.getLandList().some((land) => land.isHarvest());
  }

  // Conditions for the next level of a building

  static getBuildUpLevelNeedItemEx(landID: number, buildId: number, level: number): BuildCondition[] {
    return conditionsOf(landID, buildId, level, (id) => BuildData.getBuildInfoByBuildID(id)?.level ?? 0);
  }

  /** Conditions for the next level of a building. `unlock`: those for its first level instead. */
  static getBuildUpLevelNeedItem(landID: number, unlock = false): BuildCondition[] {
    const land = BuildData.instance.m_aryLandData[landID];
    return land ? BuildData.getBuildUpLevelNeedItemEx(landID, land.id, unlock ? 1 : land.level + 1) : [];
  }

  /**
   * Whether the player has everything for the next level of a building, apart from resources. `unlock`: for its first
   * level instead, which buildings without levels do not need.
   */
  static isLevelupNotcontainRes(landID: number, unlock = false): boolean {
    const land = BuildData.instance.m_aryLandData[landID];
    if (!land) return false;
    const hasLevel = !!TemplateReader.getBuildLevelById(land.id, unlock ? 1 : land.level + 1);
    if (!hasLevel) return unlock;
    return BuildData.getBuildUpLevelNeedItem(landID, unlock).every(
      ({ ok, type }) => ok || type === ConditionKind.RESOURCE,
    );
  }

  /** Whether the next level of a building could be built now. */
  static isLevelup(landID: number): boolean {
    return BuildData.isLevelupNotcontainRes(landID) && BuildData.getBuildUpLevelNeedItem(landID).every(({ ok }) => ok);
  }

  /** Whether a building is open. With `showsReason`, tells the player what a locked building needs. */
  static isUnLock(landID: number, showsReason = false): boolean {
    const land = BuildData.instance.m_aryLandData[landID];
    if (!land) return false;
    if (showsReason && land.isLockBuild) BuildData.showMissingConditions(land);
    return !land.isLockBuild;
  }

  /** Tells the player which building or which player level a locked building needs. */
  private static showMissingConditions({ landID, name }: BuildCell): void {
    for (const { ok, type, need_value, buildName } of BuildData.getBuildUpLevelNeedItem(landID, FIRST_LEVEL)) {
      if (ok) continue;
      if (type === ConditionKind.BUILDING) prompt(NEEDS_BUILDING_TEXT, buildName, need_value);
      else if (type === ConditionKind.PLAYER_LEVEL)
        openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, {
          itemID: D.RESOURCE_ID_EXP,
          memo: TemplateReader.getLanguageById2(Text.LEVEL_UNLOCKS, need_value, name),
        });
    }
  }

  isAllMaxLevel(): boolean {
    return !this.getLandList().some(
      (land) => !land.isPlot && TemplateReader.getBuildLevelById(land.id, land.level + 1),
    );
  }

  // Allowed and existing numbers of resource buildings

  /**
   * Number of resource buildings of a kind that the great hall allows. `isTopLevel`: that its highest level will allow;
   * otherwise its present one.
   */
  static getBuildCreateValue(buildId: number, isTopLevel = false): number {
    const hallLevel = isTopLevel ? hallRows().at(-1) : hallRow(BuildData.instance.hallLevel);
    const column = LIMIT_COLUMNS[buildId];
    return column && hallLevel ? hallLevel[column] : 0;
  }

  /** Number of buildings of a kind that the player has. */
  static getBuildValue(buildId: number): number {
    return BuildData.instance.getBuildArrayByBuildID(buildId).length;
  }

  /**
   * The building on a plot. For an empty plot, the first building that the player may still build there. If there is
   * none, returns the id of the plot.
   */
  static changeKongDiID(landID: number): number {
    const land = BuildData.instance.m_aryLandData[landID];
    if (land?.id !== BuildingId.FREE_PLOT) return land?.id ?? 0;
    const isSeason = isSeasonPlace(land.place) && !!ManageBasis.CrossServerLogic?.isCrossService();
    const seasonBuildings = isSeason ? buildingsFor(land.place, isSeason) : [];
    const usualBuildings = buildingsFor(land.place, false);
    const isAllowed = (id: number) => BuildData.getBuildValue(id) < BuildData.getBuildCreateValue(id);
    return [...seasonBuildings, ...usualBuildings].find(isAllowed) ?? land.id;
  }

  /**
   * Leads the player to a building below `level`: a resource building or, if there is none and `mode` is "all", another
   * one. If all have this level, leads to an empty plot. `suffix`: number of the button to highlight.
   */
  static turnToMInBuild(level = 1, suffix?: string | number, mode = 'res'): void {
    const otherBuilding = () => (mode === 'all' ? BuildData.otherBuildingBelow(level) : undefined);
    const land = BuildData.resourceBuildingBelow(level) ?? otherBuilding() ?? BuildData.instance.firstPlot;
    if (!land) return;
    // "5_2" means button 2 of the building on plot 5.
    const target = suffix === undefined ? land.landID : `${land.landID}_${suffix}`;
    GameEventManager.event(E.BUILD_OPEN, target);
  }

  private static resourceBuildingBelow(level: number): BuildCell | undefined {
    return range(BuildingId.FARM, BuildingId.IRON_MINE)
      .map((id) => BuildData.instance.getMinLevelBuildInfoByBuildID(id))
      .find((land) => land && land.level < level);
  }

  /** The first building below `level` that produces no resources and that the player can upgrade. */
  private static otherBuildingBelow(level: number): BuildCell | undefined {
    return range(BuildingId.GREAT_HALL, BuildingId.WAR_CAMP)
      .map((id) => BuildData.getBuildInfoByBuildID(id))
      .find((land) => land && land.level < level && !land.isLockBuild && land.canBeUpgraded);
  }

  // Effects of a building level

  static readonly getEffectString = effectTexts;
  static readonly decodeBuildLevelTemplateParam = decodeLevel;

  /** Shows the gains of a new level as floating text. `before`: the previous level. */
  popUplevelTip(buildId: number, before: number, prosperity = 0): void {
    const gains = effectGains(buildId, before + 1);
    if (prosperity > 0) gains.push(TemplateReader.getLanguageById2(Text.PROSPERITY_GAINED, prosperity));
    showGains(gains, { x: stage.width / 2, y: stage.height - TIP_HEIGHT });
  }

  // City skins. Messages identify a skin by the id of its item.

  /** Items of the city skins, in the order of the skins' numbers. */
  static getSkinIndexFromItem(): RowOf<'Item'>[] {
    return TemplateReader.getTemplateArray(TemplateReader.ITEM).filter((row) => row.type === D.ITEM_TYPE_CITY_LOOK);
  }

  /** Whether the player owns the skin. Every player owns the first one. */
  static isActiveSkin(index: number): boolean {
    return !index || BuildData.actSkinArray.includes(BuildData.getSkinIndexFromItem()[index]?.id);
  }

  /** Number of the skin that belongs to an item, from 1. Unknown items stand for the first skin. */
  static transID(itemID: number): number {
    const index = BuildData.getSkinIndexFromItem().findIndex(({ id }) => id === itemID);
    return Math.max(index, 0) + 1;
  }

  /** Changes the city skin. Each skin has its own positions for the plots. */
  wearSkin(itemID: number): void {
    this.m_nSkinID = BuildData.transID(itemID);
    for (const land of this.getLandList()) {
      land.m_nSkinID = this.m_nSkinID;
      land.updateBuildSkin();
    }
  }

  // Automatic building

  static getAutoCreateEndTime(): number {
    return BuildData.m_nAutoCreateEndTime;
  }

  static get isAutoCreating(): boolean {
    return BuildData.m_nAutoCreateEndTime > CharData.time;
  }

  static readonly sortBuildList = compareCandidates;

  /**
   * Free plots and buildings that are not under construction, the best choice for the next construction first
   * (`compareCandidates`). `excludedBuildId`: kind of building to leave out.
   */
  static getAutoCreateList(excludedBuildId = 0): (Candidate & { cell: BuildCell })[] {
    return BuildData.instance
      .getLandList()
      .filter((land) => land.id !== excludedBuildId && canBeChosen(land))
      .map((cell) => ({
        cell,
        // A locked building needs the conditions for its first level.
        obstacle: obstacleOf(BuildData.getBuildUpLevelNeedItem(cell.landID, cell.isLockBuild)),
        level: cell.level,
        build: cell.id,
        land: cell.landID,
      }))
      .sort(BuildData.sortBuildList);
  }

  /**
   * The next building for automatic construction, which only upgrades and leaves free plots to the player. `state`:
   * kind of the condition that prevents the upgrade; 0 if nothing prevents it; -1 if everything is built.
   */
  static getAutoCreateBuildState(): { state: number; landID: number } {
    const [best] = BuildData.getAutoCreateList(BuildingId.FREE_PLOT);
    return { state: best ? STATES[best.obstacle] : ALL_BUILT, landID: best?.land ?? 0 };
  }

  static isHaveAutoCreateItem(): boolean {
    return getBuildAutoCreateItems().some((item) => BagData.inst.getItemNum(Number(item)) > 0);
  }

  /** Whether automatic building has ended and the player has not seen its results yet. */
  isHaveAutoCreateResult(): boolean {
    return GameLocalStorage.getItem(SysGameConfig.GAME_STORAGE_POP_VIEW_BUILD_AUTO_CREATE_RESULT) === '1';
  }

  /**
   * Uses items that prolong automatic building. With `shopID`, the player buys the item, which he must confirm first.
   * Only the use of owned items is limited.
   */
  static onUseItemMB(use: ItemUse): void {
    const { itemID, itemNum, shopID } = use;
    const item = TemplateReader.getTemplateById(TemplateReader.ITEM, itemID);
    const isLimited = !shopID;
    if (isLimited && exceedsAutomaticTime(Number(item?.data) * itemNum)) prompt(NO_ROOM_TEXT);
    else if (BuildData.instance.isAllMaxLevel()) prompt(NOTHING_TO_BUILD_TEXT);
    else if (shopID) BuildData.askToBuy(shopID, item?.name, () => BagLogic.sendUseItem(use));
    else BagLogic.sendUseItem(use);
  }

  /** Asks the player whether to buy an item of the shop. The column `cost` has the form "type:currency:price". */
  private static askToBuy(shopID: number, name: string | undefined, buy: () => void): void {
    const [, currency, price] = String(TemplateReader.getTemplateById(TemplateReader.SHOP, shopID)?.cost).split(':');
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION_HIDEABLE_TODAY,
      popupID: MessageBoxID.BUY_BUILD_AUTO_CREATE_ITEM,
      price: Number(price),
      content: TemplateReader.getLanguageById2(ASK_TO_BUY_TEXT, `${price} ${itemName(currency)}`, name),
      okHandler: Callback.of(null, buy),
    });
  }
}

/** Whether every player has this building from the start. These are the buildings without levels, except shelters. */
function isFixedBuilding({ subfun, type }: RowOf<typeof TemplateReader.BUILD>): boolean {
  const isShelter = type >= D.BUILD_TYPE_SHELTER;
  return subfun === WITHOUT_LEVELS && !isShelter;
}

/** Whether something could be built on a plot next, if the player meets the conditions. */
function canBeChosen({ id, upgradeEndTime, temBuild }: BuildCell): boolean {
  if (id === BuildingId.FREE_PLOT) return true;
  const isUnderConstruction = !!upgradeEndTime;
  const hasLevels = (temBuild?.subfun ?? WITHOUT_LEVELS) !== WITHOUT_LEVELS;
  return hasLevels && !isUnderConstruction;
}

/**
 * Whether automatic building has too much time left for another item, or the items give too much at once. The sum of
 * both times may exceed the limit.
 */
function exceedsAutomaticTime(addedSeconds: number): boolean {
  const mostSeconds = numberSetting(MOST_AUTOMATIC);
  const secondsLeft = BuildData.m_nAutoCreateEndTime - CharData.time;
  return secondsLeft > mostSeconds || addedSeconds > mostSeconds;
}

/** The level that a building must not have reached yet, if the filter is a number, such as "5". */
function levelLimitOf(filter?: Filter | string): number {
  const isLevel = filter !== '' && !Number.isNaN(Number(filter));
  return isLevel ? Number(filter) : NO_LEVEL_LIMIT;
}

const hallRows = () => TemplateReader.getTemplateArray(TemplateReader.BUILD_NUM);
const hallRow = (level: number) => hallRows().find((row) => row.lv === level);

const isLower = (a: BuildCell, b: BuildCell) => a.level < b.level;
const isHigher = (a: BuildCell, b: BuildCell) => a.level > b.level;

/** The best of several buildings; the first one if several are equal. */
function bestOf(lands: BuildCell[], isBetter: typeof isLower): BuildCell | undefined {
  return lands.reduce<BuildCell | undefined>((best, land) => (!best || isBetter(land, best) ? land : best), undefined);
}
