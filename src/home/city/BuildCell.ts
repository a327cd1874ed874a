import { GameDataConfig as D } from '../../core/GameDataConfig';
import { num } from '../../core/num';
import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { SysGameConfig } from '../../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { report } from '../../engine/report';
import { CharData } from '../../player/CharData';
import { DURATION, PropertySLogic } from '../../player/PropertySLogic';
import type { Reply } from '../../proto/Proto';
import { HARVEST_FROM, placeOf } from '../rules';
import { BuildingId } from '../BuildingId';

export type ManorRecord = NonNullable<Reply<'ProtoManor_ManorGetOneBuildInfoReq'>['playerManor']>;

/** While the tutorial explains how to speed up a construction, the building is so far from a free completion. */
const TUTORIAL_EXTRA_SECONDS = 120;
/** The button of a building that raises its level, in the column `subfun` of the buildings. */
const UPGRADE_BUTTON = '2';

/**
 * A plot of the city with its building. `landID` is the number of the plot and never changes; `id` is the kind of
 * building on it (`BuildingId`). `update` stores what the server sends about the plot. Remaining times and the harvest
 * are computed from that at each call.
 */
export class BuildCell {
  /** Seconds of production after which the store of a building is full. */
  static readonly BUILD_HARVEST_MAX_TIME = 43200;

  // What the server sends (`update`)

  id = 0;
  level = 0;
  /** End of the running construction in server seconds; 0 if none is running. */
  upgradeEndTime = 0;
  /** Number of the building queue that works on this plot, from 1; 0 if none. */
  buildQueueIdx = 0;
  /** Time of the last harvest in server seconds. */
  lastResHarvestTime = 0;
  /** Seconds of production that are added to those since the last harvest. */
  resProduceTime = 0;

  // What follows from that

  /** Duration of the running construction in seconds. */
  upgradeMaxTime = 0;
  /** Whether the player must do something else before he can use the building. `BuildData` updates this. */
  isLockBuild = false;
  /** Great hall level that opens this plot; 0 if the plot is open. */
  nUnlockLevel = 0;
  /** Ids of the heroes who live in this building; 0 for a free place in the building. */
  heroes: readonly number[] = [];

  // The table row of the building (`initPublicData`)

  temBuild: RowOf<'Building'> | undefined;
  name = '';
  model = '';
  pic = '';
  /** Id of the resource that the building produces, or 0. */
  outType = 0;

  // Positions on the map, which depend on the city skin (`updateBuildSkin`)

  m_temMapConfig: RowOf<'MapConfig'> | undefined;
  x = 0;
  y = 0;
  /** Position of the signs above the building, for example for a harvest. */
  stateX = 0;
  stateY = 0;
  /** Position of the name plate. */
  nameX = 0;
  nameY = 0;

  constructor(
    readonly landID: number,
    public m_nSkinID: number,
  ) {}

  static create(buildId: number, landId: number, skin: number): BuildCell {
    const cell = new BuildCell(landId, skin);
    cell.id = buildId;
    cell.initPublicData();
    return cell;
  }

  static createByMsg(record: ManorRecord, skin: number): BuildCell {
    const cell = new BuildCell(record.manorId, skin);
    cell.update(record);
    return cell;
  }

  /** Stores what the server has sent about this plot. */
  update(record: ManorRecord): void {
    this.id = record.buildId;
    this.level = record.level;
    this.upgradeEndTime = num(record.upgradeEndTime);
    this.buildQueueIdx = record.upgradeQueue;
    this.lastResHarvestTime = num(record.foodSilverLastAcqTime);
    this.resProduceTime = num(record.totalProduceTime);
    this.updateMaxTime();
    this.initPublicData();
  }

  /** Computes the duration of the running construction again, because bonuses that shorten it have changed. */
  updateMaxTime(): void {
    if (this.upgradeEndTime) this.upgradeMaxTime = secondsToBuild(this.landID, this.id, this.level);
  }

  /** Copies what the table says about the building on this plot. */
  initPublicData(): void {
    const building = TemplateReader.getTemplateById(TemplateReader.BUILD, this.id);
    this.temBuild = building;
    this.name = building?.name ?? '';
    this.model = building?.model ?? '';
    this.pic = building?.pic ?? '';
    this.outType = building?.otype ?? 0;
    this.updateBuildSkin();
  }

  get place(): number {
    return placeOf(this.m_nSkinID, this.landID);
  }

  /** Places the building, its signs and its name plate on the map. Each city skin has its own positions. */
  updateBuildSkin(): void {
    const position = TemplateReader.getMapConfig(this.place);
    if (!position) {
      report(`no place for land ${this.landID}`);
      return;
    }
    this.m_temMapConfig = position;
    [this.x, this.y] = [position.x, position.y];
    [this.stateX, this.stateY] = [position.sx, position.sy];
    [this.nameX, this.nameY] = [position.nx, position.ny];
  }

  clone(): BuildCell {
    const copy = new BuildCell(this.landID, this.m_nSkinID);
    this.cloneTo(copy);
    return copy;
  }

  /** Copies the building to another plot, which keeps its own number. */
  cloneTo(target: BuildCell): void {
    const { landID: _ownNumber, ...building } = this;
    Object.assign(target, building);
  }

  // Remaining time of the running construction

  /** Seconds until the running construction ends; 0 if nothing is being built. `whole`: rounded up. */
  getUpgradeNeedTime(whole = true): number {
    if (!this.upgradeEndTime) return 0;
    const { GUIDE_UPDATE_BUILD_STOPTIME: isStoppedByTutorial } = SysGameConfig;
    if (isStoppedByTutorial) return secondsShownByTutorial();
    const secondsLeft = Math.max(this.upgradeEndTime - CharData.time, 0);
    return whole ? Math.ceil(secondsLeft) : secondsLeft;
  }

  /** Seconds that the running construction takes from its start to its end; 0 if nothing is being built. */
  getUpgradeMaxTime(): number {
    return this.upgradeEndTime ? this.upgradeMaxTime : 0;
  }

  /** Seconds for which the running construction has lasted. */
  getUpgradeCurTime(whole = true): number {
    return this.upgradeMaxTime - this.getUpgradeNeedTime(whole);
  }

  setUpgradeMaxTime(seconds: number): void {
    this.upgradeMaxTime = seconds;
    this.upgradeEndTime = CharData.time + seconds;
  }

  /** Whether so little time is left that the player can complete the construction free of charge. */
  isUplevelFree(): boolean {
    return this.upgradeEndTime > 0 && this.getUpgradeNeedTime() <= numberSetting(Setting.FREE_BUILDING_SECONDS);
  }

  // Production and harvest

  /** Seconds for which the building has produced since the last harvest. */
  getProduceTime(): number {
    return this.resProduceTime + (this.lastResHarvestTime ? CharData.getCurServerTime() - this.lastResHarvestTime : 0);
  }

  /** Whether the player can harvest now: enough has been produced, and the warehouse has room for it. */
  isHarvest(): boolean {
    return this.isRipe && !isStoreFull(this.outType);
  }

  /** Whether enough has been produced for a harvest, even if the warehouse has no room for it. */
  get isRipe(): boolean {
    return this.outType !== 0 && this.level > 0 && this.getProduceTime() >= numberSetting(HARVEST_FROM);
  }

  /** Seconds until the player can harvest; 0 if he can already, or if the building produces nothing. */
  getShowHarvestTime(): number {
    return this.outType ? Math.max(numberSetting(HARVEST_FROM) - this.getProduceTime(), 0) : 0;
  }

  isProduceFull(): boolean {
    return this.getProduceTime() >= BuildCell.BUILD_HARVEST_MAX_TIME;
  }

  /** Whether no building stands here yet. */
  get isPlot(): boolean {
    return this.id === BuildingId.FREE_PLOT || this.id === BuildingId.CLOSED_PLOT;
  }

  /** Whether this is a kind of building whose level the player can raise. */
  get canBeUpgraded(): boolean {
    return String(this.temBuild?.subfun).split(',').includes(UPGRADE_BUTTON);
  }
}

/** The tutorial first shows a construction that is not free yet, then lets the player complete it free of charge. */
function secondsShownByTutorial(): number {
  const { GUIDE_UPDATE_BUILD_STOPTIME2: isFree } = SysGameConfig;
  const freeSeconds = numberSetting(Setting.FREE_BUILDING_SECONDS);
  return isFree ? freeSeconds : freeSeconds + TUTORIAL_EXTRA_SECONDS;
}

/**
 * Seconds in which the next level of a building is built, with the player's bonuses. `level`: the present one; 0 for a
 * new building.
 */
export function secondsToBuild(landID: number, buildId: number, level: number): number {
  const usualSeconds = TemplateReader.getBuildLevelById(buildId, level + 1)?.time ?? 0;
  return level
    ? PropertySLogic.getBuildAttr(landID, DURATION, usualSeconds)
    : PropertySLogic.getCreateBuildAttr(buildId, DURATION, usualSeconds);
}

/** Whether the player's stock of this resource has reached the capacity of the warehouse. */
export function isStoreFull(resource: number): boolean {
  const capacity = PropertySLogic.inst.getTotalAttr(D.PROPENTY_S_TYPE_S + D.changeItemIDToObject(resource));
  return capacity > 0 && CharData.getResValue(resource) >= capacity;
}
