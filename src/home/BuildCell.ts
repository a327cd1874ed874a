import { GameDataConfig as D } from '../core/GameDataConfig';
import { num } from '../core/num';
import { numberSetting } from '../core/numberSetting';
import { Setting } from '../core/settings';
import { SysGameConfig } from '../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { report } from '../engine/report';
import { CharData } from '../player/CharData';
import { PropertySLogic } from '../player/PropertySLogic';
import type { Reply } from '../proto/Proto';
import { HARVEST_FROM, placeOf } from './rules';
import { BuildingId } from './BuildingId';

export type ManorRecord = NonNullable<Reply<'ProtoManor_ManorGetOneBuildInfoReq'>['playerManor']>;

const TUTORIAL_EXTRA_SECONDS = 120;

/** Whether the player's stock of this resource has reached the capacity of the warehouse. */
export function isStoreFull(resource: number): boolean {
  const capacity = PropertySLogic.inst.getTotalAttr(D.PROPENTY_S_TYPE_S + D.changeItemIDToObject(resource));
  return capacity > 0 && CharData.getResValue(resource) >= capacity;
}

/** A plot of the city with its building. */
export class BuildCell {
  /** Seconds of production after which the store of a building is full. */
  static readonly BUILD_HARVEST_MAX_TIME = 43200;

  id = 0;
  level = 0;
  /** End of the running construction in server seconds; 0 if none is running. */
  upgradeEndTime = 0;
  upgradeMaxTime = 0;
  /** Number of the building queue that works on this plot, from 1; 0 if none. */
  buildQueueIdx = 0;
  lastResHarvestTime = 0;
  resProduceTime = 0;
  isLockBuild = false;
  name = '';
  model = '';
  pic = '';
  temBuild: RowOf<'Building'> | undefined;
  /** Id of the resource that the building produces, or 0. */
  outType = 0;
  x = 0;
  y = 0;
  stateX = 0;
  stateY = 0;
  nameX = 0;
  nameY = 0;
  m_temMapConfig: RowOf<'MapConfig'> | undefined;
  /** Great hall level that opens this plot; 0 if the plot is open. */
  nUnlockLevel = 0;
  /** Ids of the heroes who live in this building; 0 for a free place in the building. */
  heroes: readonly number[] = [];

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

  updateMaxTime(): void {
    if (this.upgradeEndTime) this.upgradeMaxTime = this.nextDuration;
  }

  /** Seconds that the next level takes, including the player's bonuses. */
  get nextDuration(): number {
    const time = TemplateReader.getBuildLevelById(this.id, this.level + 1)?.time ?? 0;
    return this.level
      ? PropertySLogic.getBuildAttr(this.landID, 0, time)
      : PropertySLogic.getCreateBuildAttr(this.id, 0, time);
  }

  initPublicData(): void {
    const row = TemplateReader.getTemplateById(TemplateReader.BUILD, this.id);
    this.temBuild = row;
    this.name = row?.name ?? '';
    this.model = row?.model ?? '';
    this.pic = row?.pic ?? '';
    this.outType = row?.otype ?? 0;
    this.updateBuildSkin();
  }

  get place(): number {
    return placeOf(this.m_nSkinID, this.landID);
  }

  updateBuildSkin(): void {
    const place = TemplateReader.getMapConfig(this.place);
    if (!place) {
      report(`no place for land ${this.landID}`);
      return;
    }
    this.m_temMapConfig = place;
    [this.x, this.y] = [place.x, place.y];
    [this.stateX, this.stateY] = [place.sx, place.sy];
    [this.nameX, this.nameY] = [place.nx, place.ny];
  }

  clone(): BuildCell {
    const copy = new BuildCell(this.landID, this.m_nSkinID);
    this.cloneTo(copy);
    return copy;
  }

  cloneTo(target: BuildCell): void {
    const { landID: _own, ...rest } = this;
    Object.assign(target, rest);
  }

  // Remaining time of the running construction

  getUpgradeNeedTime(whole = true): number {
    if (!this.upgradeEndTime) return 0;
    if (SysGameConfig.GUIDE_UPDATE_BUILD_STOPTIME)
      return (
        numberSetting(Setting.FREE_BUILDING_SECONDS) +
        (SysGameConfig.GUIDE_UPDATE_BUILD_STOPTIME2 ? 0 : TUTORIAL_EXTRA_SECONDS)
      );
    const secondsLeft = Math.max(this.upgradeEndTime - CharData.time, 0);
    return whole ? Math.ceil(secondsLeft) : secondsLeft;
  }

  getUpgradeMaxTime(): number {
    return this.upgradeEndTime ? this.upgradeMaxTime : 0;
  }

  getUpgradeCurTime(whole = true): number {
    return this.upgradeMaxTime - this.getUpgradeNeedTime(whole);
  }

  setUpgradeMaxTime(seconds: number): void {
    this.upgradeMaxTime = seconds;
    this.upgradeEndTime = CharData.time + seconds;
  }

  isUplevelFree(): boolean {
    return this.upgradeEndTime > 0 && this.getUpgradeNeedTime() <= numberSetting(Setting.FREE_BUILDING_SECONDS);
  }

  // Production and harvest

  getProduceTime(): number {
    return this.resProduceTime + (this.lastResHarvestTime ? CharData.getCurServerTime() - this.lastResHarvestTime : 0);
  }

  isHarvest(): boolean {
    return this.isRipe && !isStoreFull(this.outType);
  }

  /** Whether enough has been produced for a harvest, even if the warehouse has no room for it. */
  get isRipe(): boolean {
    return this.outType !== 0 && this.level > 0 && this.getProduceTime() >= numberSetting(HARVEST_FROM);
  }

  getShowHarvestTime(): number {
    return this.outType ? Math.max(numberSetting(HARVEST_FROM) - this.getProduceTime(), 0) : 0;
  }

  isProduceFull(): boolean {
    return this.getProduceTime() >= BuildCell.BUILD_HARVEST_MAX_TIME;
  }

  get isPlot(): boolean {
    return this.id === BuildingId.FREE_PLOT || this.id === BuildingId.CLOSED_PLOT;
  }
}
