import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { stage } from '../engine/Stage';
import type { UiComponent } from '../engine/ui/UiComponent';
import type { UiLoader } from '../engine/ui/UiLoader';
import type { UiMovieClip } from '../engine/ui/UiMovieClip';
import type { UiObject } from '../engine/ui/UiObject';
import { UiPackage } from '../engine/ui/UiPackage';
import { PropertySLogic } from '../player/PropertySLogic';
import { GUIDE_WEAK_TYPE } from '../tasks/tutorial/GUIDE_WEAK_TYPE';
import { GuideWeak } from '../tasks/tutorial/GuideWeak';
import { Page } from '../ui/framework/Page';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import { BuildCell } from './BuildCell';
import { BuildData } from './BuildData';
import { hasRedDot } from './buildingDots';
import { ManorLogic } from './ManorLogic';
import { PoolBoomController } from './PoolBoomController';
import { harvestClip, PoolHarvestController } from './PoolHarvestController';
import { TechLogic } from './TechLogic';
import { BuildingId } from './BuildingId';
import { playAndRemove } from './playAndRemove';
import { getLegionJobAttr } from '../player/officeBonuses';

const HARVEST_SOUND = 140;
const POST_BONUS_TEXT = 702306;
/** Highest building level at which the speed-up button of a running upgrade has a hint. */
const HINT_TO_LEVEL = 3;
const HINT_SIZE = 0.8;
/**
 * Harvest animations by minimum seconds of production. After a longer production, more pictures of the resource jump
 * out of the building.
 */
const BURSTS = [
  [43200, 't_12h'],
  [14400, 't_4h'],
  [3600, 't_1h'],
  [0, 't_5min'],
] as const;

const burstOf = (seconds: number): (typeof BURSTS)[number][1] => BURSTS.find(([from]) => seconds >= from)![1];

interface Burst {
  /** Beginning of the names of the pictures that take part. */
  pictures: 'lod_getres' | 'lod_star';
  animation: (typeof BURSTS)[number][1] | 't_fly';
  prepare?: (picture: UiObject) => void;
  flyOn: (picture: UiObject) => void;
}

/** The sign above a building. Only the first that applies is shown. */
function signOf(land: BuildCell): string {
  if (land.isLockBuild) return BuildState.STATE_LOCK;
  if (land.upgradeEndTime > 0) return BuildState.STATE_UPLEVEL;
  return land.isHarvest() ? BuildState.STATE_HARVEST : BuildState.STATE_NULL;
}

/** Signs above a building: progress of construction, a harvest that is ready, or a lock. */
export class BuildState extends Page<'Home/Build'> {
  static readonly STATE_NULL = 'null';
  static readonly STATE_UPLEVEL = 'uplevel';
  static readonly STATE_HARVEST = 'harvest';
  static readonly STATE_LOCK = 'lock';
  private static readonly PAGES = [
    BuildState.STATE_NULL,
    BuildState.STATE_UPLEVEL,
    BuildState.STATE_HARVEST,
    BuildState.STATE_LOCK,
  ];

  m_strStatePage = BuildState.STATE_NULL;
  /** Whether the ring of buttons around the building is open. */
  private isRingOpen = false;
  private readonly comUplevelBar = this.view.getChild('comUplevelBar');
  private readonly m_barUplevel = this.comUplevelBar.getChild('bar_uplevel');
  private readonly m_btnUplevelCD = this.comUplevelBar.getChild('btn_upLevelCD');
  private readonly m_btnUpLevelFree = this.view.getChild('btn_upLevelFree');
  private readonly m_barHarvestBar = this.view.getChild('bar_harvest');
  private readonly m_mcSleep = this.view.getChild('mc_sleep');
  private readonly m_btnLock = this.view.getChild('btn_lock');
  private m_mcTechUpLevelIng: UiObject | null = null;
  private m_mcWeak: UiObject | null = null;
  private m_comHarvestAni: UiComponent<'Home/com_harvest'> | null = null;
  private m_comBoomAni: UiComponent<'Home/com_harvest'> | null = null;

  constructor(readonly m_buildLandID: number) {
    super('Home/Build');
    this.name = `NAME_BUILD_STATE_${m_buildLandID}`;
    this.m_btnUplevelCD.onClick(this, this.onClickBuildCD);
    this.m_btnUpLevelFree.onClick(this, this.onClickBuildFree);
    this.m_barHarvestBar.onClick(this, this.onClickHarvest);
    this.m_btnLock.onClick(this, this.onClickBuild);
    this.view.getChild('com_up').onClick(this, this.onClickBuild);
  }

  private get land(): BuildCell | undefined {
    return BuildData.instance.getBuildInfoByLandID(this.m_buildLandID);
  }

  /** The academy stands on the plot that has its id as number. */
  private get isAcademy(): boolean {
    return this.m_buildLandID === BuildingId.ACADEMY;
  }

  override onDisplay(): boolean {
    this.update();
    return true;
  }

  override onHide(): void {
    this.isRingOpen = false;
    this.setHarvestFlicker(false);
    this.m_comHarvestAni?.dispose();
    this.m_comBoomAni?.dispose();
    this.m_comHarvestAni = this.m_comBoomAni = null;
    GuideWeak.inst.removeWeakGuid(GUIDE_WEAK_TYPE.BUILD_UPLEVEL, this.m_buildLandID);
  }

  getState(): string {
    return this.m_strStatePage;
  }

  /** Shows the sign that the building needs now, at its place on the map. */
  update(): void {
    const { land } = this;
    if (!land) return;
    this.setXY(land.x + land.stateX, land.y + land.stateY);
    this.m_strStatePage = signOf(land);
    this.view.setPage('c_state', BuildState.PAGES.indexOf(this.m_strStatePage));
    if (land.outType) this.m_barHarvestBar.icon = ResConfig.getMainInterfaceRes(land.outType);
    this.updateRedDot();
    this.updateGuideWeak();
    this.showWork(land);
    this.frameUpdate();
  }

  updateRedDot(): void {
    const { land } = this;
    this.view.getChild('img_red').visible = !!land && !land.isLockBuild && hasRedDot(land.id);
  }

  /** Moves the red dot to the end of the building's name. `x` and `y` are map coordinates. */
  placeRedDot(x: number, y: number): void {
    const dot = this.view.getChild('img_red');
    const { width, height, pivotX, pivotY } = this.view;
    dot.setXY(x - this.x + width * pivotX - dot.width / 2, y - this.y + height * pivotY - dot.height / 2);
  }

  /** Updates what changes with time: the sign for a harvest, and what the building is doing. */
  timeUpdate(): void {
    const { land } = this;
    if (!land) return;
    if (this.hasOutdatedSign(land)) this.update();
    else this.showWork(land);
  }

  /** Shows how far construction, production or research have come, or that the building is idle. */
  private showWork(land: BuildCell): void {
    const isUnderConstruction = this.m_strStatePage === BuildState.STATE_UPLEVEL;
    const isHarvestReady = this.m_strStatePage === BuildState.STATE_HARVEST;
    this.showFreeCompletion(isUnderConstruction && land.isUplevelFree());
    if (isHarvestReady) this.showStore(land);
    // While the academy itself is under construction, only that is shown.
    if (this.isAcademy) this.showResearch(!isUnderConstruction && TechLogic.isTechUplevel());
    this.showIdlenessOrTime(land);
  }

  /** Shows that the player leaves the building unused, otherwise how long he must wait for the next harvest. */
  private showIdlenessOrTime(land: BuildCell): void {
    const isIdle = this.isInUse && this.isIdle(land);
    this.m_mcSleep.visible = isIdle;
    // The waiting time is shown where otherwise a sign or the ring of buttons is.
    const hasSign = this.m_strStatePage !== BuildState.STATE_NULL;
    const hasRoomForTime = !hasSign && !isIdle && !this.isRingOpen;
    this.showWaitingTime(hasRoomForTime ? land.getShowHarvestTime() : 0);
  }

  /** Whether a harvest has become ready or has been collected since the sign was drawn. */
  private hasOutdatedSign(land: BuildCell): boolean {
    const hasHarvestSign = this.m_strStatePage === BuildState.STATE_HARVEST;
    return this.isInUse && land.isHarvest() !== hasHarvestSign;
  }

  /** Whether the building is neither locked nor under construction. */
  private get isInUse(): boolean {
    return [BuildState.STATE_NULL, BuildState.STATE_HARVEST].includes(this.m_strStatePage);
  }

  private showWaitingTime(secondsUntilHarvest: number): void {
    this.view.getChild('text_time').text = secondsUntilHarvest > 0 ? ComFunConfig.frameTime(secondsUntilHarvest) : '';
  }

  /** Near the end of a construction, the button to complete it for free replaces the one to speed it up. */
  private showFreeCompletion(isFree: boolean): void {
    this.m_btnUpLevelFree.visible = isFree;
    this.comUplevelBar.setPage('isFree', isFree);
  }

  /** Shows on the harvest sign how full the store of the building is. */
  private showStore(land: BuildCell): void {
    const bar = this.m_barHarvestBar.getChild('bar_store');
    bar.max = BuildCell.BUILD_HARVEST_MAX_TIME;
    bar.value = Math.min(land.getProduceTime(), bar.max);
    this.m_barHarvestBar.setPage('full', bar.value >= bar.max);
  }

  /**
   * Whether the player leaves the building unused: the academy has a free queue and a research that could start, or a
   * resource building has never started production.
   */
  private isIdle(land: BuildCell): boolean {
    if (this.isAcademy) return BuildData.instance.hasIdleTechQueue && TechLogic.isUpgradeable();
    return land.outType !== 0 && land.level > 0 && !land.lastResHarvestTime;
  }

  /** Shows or hides the animation over the academy while a research runs. */
  private showResearch(isRunning: boolean): void {
    if (isRunning && !this.m_mcTechUpLevelIng) {
      const animation = UiPackage.create('UIAni', 'ani_tech');
      if (!animation) return;
      animation.name = 'name_tech_ani';
      animation.touchable = false;
      animation.node.blendMode = 'add';
      animation.setXY((this.view.width - animation.width) / 2, this.view.height - animation.height);
      this.m_mcTechUpLevelIng = this.view.addChildAt(animation, 0);
    }
    if (this.m_mcTechUpLevelIng) this.m_mcTechUpLevelIng.visible = isRunning;
  }

  /** Moves the progress bar of a construction. */
  frameUpdate(): void {
    if (this.m_strStatePage !== BuildState.STATE_UPLEVEL) return;
    const { land } = this;
    if (!land) return;
    this.m_barUplevel.max = land.upgradeMaxTime;
    this.m_barUplevel.value = land.getUpgradeCurTime(false);
    this.m_barUplevel.text = ComFunConfig.frameTime(land.getUpgradeNeedTime());
  }

  /** The waiting time for a harvest is hidden while the ring of buttons covers it. */
  setRing(isOpen: boolean): void {
    if (isOpen === this.isRingOpen) return;
    this.isRingOpen = isOpen;
    this.timeUpdate();
  }

  /**
   * Shows on the lock at which player level the building opens. Only the building that opens next shows that: `landID`
   * is its plot.
   */
  eventLockTip({ landID, unlockLevel }: { landID: number; unlockLevel: number }): void {
    const opensNext = landID === this.m_buildLandID;
    this.m_btnLock.setPage('c_tips', opensNext);
    if (!opensNext) return;
    const tip = this.m_btnLock.getChild('com_tips').getChild('text_lock');
    tip.text = TemplateReader.getLanguageById2(Text.BUILDING_LEVEL, unlockLevel);
  }

  /** Shows a circle on the speed-up button while one of the first levels of the building is under construction. */
  private updateGuideWeak(): void {
    const { land } = this;
    const isUnderConstruction = this.m_strStatePage === BuildState.STATE_UPLEVEL;
    const needsHint = !!land && land.level <= HINT_TO_LEVEL && isUnderConstruction && !SysGameConfig.GUIDE_ONGOING;
    const hint = [GUIDE_WEAK_TYPE.BUILD_UPLEVEL, this.m_buildLandID] as const;
    if (needsHint) {
      GuideWeak.inst.addWeakGuid(...hint);
      this.m_mcWeak ??= this.createHint();
    } else {
      GuideWeak.inst.removeWeakGuid(...hint);
      this.m_mcWeak?.dispose();
      this.m_mcWeak = null;
    }
  }

  /** Adds a circle around the speed-up button. */
  private createHint(): UiObject | null {
    const circle = UiPackage.create('UIAni', 'ani_cicle');
    if (!circle) return null;
    circle.touchable = false;
    circle.setPivot(0.5, 0.5, true);
    circle.setScale(HINT_SIZE, HINT_SIZE);
    const { x, y, width, height } = this.m_btnUplevelCD;
    circle.setXY(x + width / 2, y + height / 2);
    return this.comUplevelBar.addChildAt(circle, 0);
  }

  // Buttons above the building

  private onClickBuild(): void {
    GameEventManager.event(E.BUILD_CLICK, this.m_buildLandID);
  }

  onClickBuildCD(): void {
    openPanel(P.BUILD_UPLEVEL_CD_WND, { landID: this.m_buildLandID });
  }

  /** Completes the construction free of charge. */
  onClickBuildFree(): void {
    ManorLogic.sendManorCDBuildReq({ landID: this.m_buildLandID });
  }

  onClickHarvest(): void {
    QF_SoundManager.playOtherSound(HARVEST_SOUND);
    ManorLogic.sendManorAcqSilverFoodAndResourcesReq({ landID: this.m_buildLandID });
  }

  /** Shows a pulsing circle around the harvest sign, until the player taps the screen or moves the map. */
  setHarvestFlicker(isShown: boolean): void {
    if (isShown === this.isHarvestFlicker()) return;
    this.view.setPage('c_harvestAni', isShown);
    if (isShown) {
      stage.once('up', this, this.endFlicker);
      GameEventManager.on(E.HOME_MAP_MOVE, this, this.endFlicker);
    } else {
      stage.off('up', this, this.endFlicker);
      GameEventManager.off(E.HOME_MAP_MOVE, this, this.endFlicker);
    }
  }

  private endFlicker(): void {
    this.setHarvestFlicker(false);
  }

  isHarvestFlicker(): boolean {
    return this.view.getController('c_harvestAni').selectedIndex === 1;
  }

  // Harvest animations

  /**
   * Called after a harvest. Pictures of the resource jump out of the building and fly to the resource bar. `seconds`:
   * how long the building had produced.
   */
  eventBuildHarvest(seconds: number): void {
    const resource = this.land?.outType;
    const isCityVisible = !ManageBasis.PanelManage.IsNoMainUIShow();
    if (resource && isCityVisible) {
      // The map hides the signs of buildings outside the screen, and this animation is one of their parts.
      this.visible = true;
      this.showPostBonus();
      this.flyToResourceBar(resource, seconds);
    }
    this.update();
  }

  private flyToResourceBar(resource: number, secondsProduced: number): void {
    this.m_comHarvestAni ??= this.makeBurst('name_harvest');
    this.playBurst(this.m_comHarvestAni, {
      pictures: 'lod_getres',
      animation: burstOf(secondsProduced),
      prepare: (picture) => ((picture as UiLoader).url = harvestClip(resource)),
      flyOn: (picture) => new PoolHarvestController().setData(`PoolHarvestController_${resource}`, resource, picture),
    });
  }

  /** Shows the percentage that the player's office (official post) in the legion adds to the harvest. */
  private showPostBonus(): void {
    const resource = PropertySLogic.getPropentySobjectByBuildID(this.land!.id);
    const bonus = getLegionJobAttr(D.PROPENTY_S_TYPE_M + resource + D.PROPERTY_VALUE_TYPE_PERCENTAGE);
    if (bonus <= 0) return;
    this.view.getChild('text_add').text = TemplateReader.getLanguageById2(POST_BONUS_TEXT, `${bonus / 100}%`);
    this.view.getTransition('t0').play();
  }

  /** Called when the building has brought prosperity. Stars jump out of it and fly to the button of prosperity. */
  eventBoomUpdate(): void {
    const isCityVisible = !ManageBasis.PanelManage.IsNoMainUIShow();
    if (!isCityVisible) return;
    // The map hides the signs of buildings outside the screen, and this animation is one of their parts.
    this.visible = true;
    this.m_comBoomAni ??= this.makeBurst('name_levelup');
    this.playBurst(this.m_comBoomAni, {
      pictures: 'lod_star',
      animation: 't_fly',
      flyOn: (picture) => new PoolBoomController().setData(`PoolBoomController_${this.m_buildLandID}`, picture),
    });
  }

  private makeBurst(name: string): UiComponent<'Home/com_harvest'> {
    const burst = UiPackage.createComponent('Home/com_harvest')!;
    burst.name = name;
    burst.touchable = false;
    burst.setXY(this.view.width / 2, this.view.height);
    return this.view.addChild(burst);
  }

  /**
   * Plays the animation in which pictures of a resource, or stars, jump out of the building. At its end, calls `flyOn`
   * for each visible picture, which then flies on from its last position.
   */
  private playBurst(burst: UiComponent<'Home/com_harvest'>, { pictures, animation, prepare, flyOn }: Burst): void {
    const parts = burst.children.filter(({ name }) => name.includes(pictures));
    for (const part of parts) {
      part.alpha = 0;
      prepare?.(part);
    }
    const end = () => {
      for (const part of parts) {
        if (part.alpha > 0) flyOn(part);
        part.alpha = 0;
      }
    };
    burst.getTransition(animation).play(Callback.of(this, end));
  }

  eventBuildUpLevel(): void {
    this.playOnce('ani_build', 'name_uplevel_ani');
  }

  playRemoveAni(): void {
    this.playOnce('ani_remove', 'NAME_ANI_REMOVE');
  }

  /** Plays an animation over the building. `name`: name of the animation on the stage. */
  private playOnce(animation: string, name: string): void {
    const clip = UiPackage.create('UIAni', animation) as UiMovieClip | null;
    if (!clip) return;
    clip.name = name;
    clip.touchable = false;
    clip.setPivot(0.5, 0.5, true);
    clip.setXY(this.view.width / 2, this.view.height);
    playAndRemove(clip);
    this.view.addChild(clip);
  }
}
