import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { stage } from '../engine/Stage';
import type { UiObject } from '../engine/ui/UiObject';
import { UiPackage } from '../engine/ui/UiPackage';
import { PropertySLogic } from '../player/PropertySLogic';
import { Page } from '../ui/framework/Page';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import { BuildCell } from './city/BuildCell';
import { BuildData } from './BuildData';
import { BuildingBursts } from './city/BuildingBursts';
import { hasRedDot } from './city/buildingDots';
import { ManorLogic } from './ManorLogic';
import { SpeedUpHint } from './SpeedUpHint';
import { TechLogic } from './tech/TechLogic';
import { BuildingId } from './BuildingId';
import { getLegionJobAttr } from '../player/officeBonuses';

const HARVEST_SOUND = 140;
const POST_BONUS_TEXT = 702306;

/** The sign above a building. Only the first that applies is shown. */
function signOf(land: BuildCell): string {
  if (land.isLockBuild) return BuildState.STATE_LOCK;
  if (land.upgradeEndTime > 0) return BuildState.STATE_UPLEVEL;
  return land.isHarvest() ? BuildState.STATE_HARVEST : BuildState.STATE_NULL;
}

/**
 * The sign above a building of the city: progress of construction, a harvest that is ready, or a lock.
 *
 * `update` draws the sign after each change of the building. The city map calls `timeUpdate` every second and
 * `frameUpdate` in every frame, for what changes with time.
 */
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
  private readonly hint: SpeedUpHint;
  private readonly bursts = new BuildingBursts(this.view);

  constructor(readonly m_buildLandID: number) {
    super('Home/Build');
    this.name = `NAME_BUILD_STATE_${m_buildLandID}`;
    this.hint = new SpeedUpHint(this.comUplevelBar, m_buildLandID);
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
    this.bursts.remove();
    this.hint.forget();
  }

  getState(): string {
    return this.m_strStatePage;
  }

  private get isUnderConstruction(): boolean {
    return this.m_strStatePage === BuildState.STATE_UPLEVEL;
  }

  /** Whether the building is neither locked nor under construction. */
  private get isInUse(): boolean {
    return [BuildState.STATE_NULL, BuildState.STATE_HARVEST].includes(this.m_strStatePage);
  }

  /** Shows the sign that the building needs now, at its place on the map. */
  update(): void {
    const { land } = this;
    if (!land) return;
    this.setXY(land.x + land.stateX, land.y + land.stateY);
    this.m_strStatePage = signOf(land);
    this.view.setPage('c_state', BuildState.PAGES.indexOf(this.m_strStatePage));
    const { outType: producedResource } = land;
    if (producedResource) this.m_barHarvestBar.icon = ResConfig.getMainInterfaceRes(producedResource);
    this.updateRedDot();
    this.hint.updateGuideWeak(land.level, this.isUnderConstruction);
    this.showWork(land);
    this.frameUpdate();
  }

  /** Updates what changes with time: the sign for a harvest, and what the building is doing. */
  timeUpdate(): void {
    const { land } = this;
    if (!land) return;
    if (this.hasOutdatedSign(land)) this.update();
    else this.showWork(land);
  }

  /** Whether a harvest has become ready or has been collected since the sign was drawn. */
  private hasOutdatedSign(land: BuildCell): boolean {
    const hasHarvestSign = this.m_strStatePage === BuildState.STATE_HARVEST;
    return this.isInUse && land.isHarvest() !== hasHarvestSign;
  }

  /** Shows how far construction, production or research have come, or that the building is idle. */
  private showWork(land: BuildCell): void {
    const { isUnderConstruction } = this;
    // Near the end of a construction, the button to complete it for free replaces the one to speed it up.
    const isFreeToComplete = isUnderConstruction && land.isUplevelFree();
    this.m_btnUpLevelFree.visible = isFreeToComplete;
    this.comUplevelBar.setPage('isFree', isFreeToComplete);
    const isHarvestReady = this.m_strStatePage === BuildState.STATE_HARVEST;
    if (isHarvestReady) this.showStore(land);
    // While the academy itself is under construction, only that is shown.
    if (this.isAcademy) this.showResearch(!isUnderConstruction && TechLogic.isTechUplevel());
    this.showIdlenessOrTime(land);
  }

  /** Shows on the harvest sign how full the store of the building is. */
  private showStore(land: BuildCell): void {
    const bar = this.m_barHarvestBar.getChild('bar_store');
    bar.max = BuildCell.BUILD_HARVEST_MAX_TIME;
    bar.value = Math.min(land.getProduceTime(), bar.max);
    this.m_barHarvestBar.setPage('full', bar.value >= bar.max);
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

  /** Shows that the player leaves the building unused, otherwise how long he must wait for the next harvest. */
  private showIdlenessOrTime(land: BuildCell): void {
    const isIdle = this.isInUse && this.isIdle(land);
    this.m_mcSleep.visible = isIdle;
    // The waiting time is shown where otherwise a sign or the ring of buttons is.
    const hasSign = this.m_strStatePage !== BuildState.STATE_NULL;
    const hasRoomForTime = !hasSign && !isIdle && !this.isRingOpen;
    const secondsUntilHarvest = hasRoomForTime ? land.getShowHarvestTime() : 0;
    this.view.getChild('text_time').text = secondsUntilHarvest > 0 ? ComFunConfig.frameTime(secondsUntilHarvest) : '';
  }

  /**
   * Whether the player leaves the building unused: the academy has a free queue and a research that could start, or a
   * resource building has never started production.
   */
  private isIdle(land: BuildCell): boolean {
    if (this.isAcademy) return BuildData.instance.hasIdleTechQueue && TechLogic.isUpgradeable();
    return land.outType !== 0 && land.level > 0 && !land.lastResHarvestTime;
  }

  /** Moves the progress bar of a construction. */
  frameUpdate(): void {
    const { land } = this;
    if (!land || !this.isUnderConstruction) return;
    this.m_barUplevel.max = land.upgradeMaxTime;
    this.m_barUplevel.value = land.getUpgradeCurTime(false);
    this.m_barUplevel.text = ComFunConfig.frameTime(land.getUpgradeNeedTime());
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
      // The percentage that the player's office in the legion adds to the harvest.
      this.showPostBonus();
      this.bursts.playHarvest(resource, seconds);
    }
    this.update();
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
    this.bursts.playProsperity(this.m_buildLandID);
  }

  eventBuildUpLevel(): void {
    this.bursts.playOnce('ani_build', 'name_uplevel_ani');
  }

  playRemoveAni(): void {
    this.bursts.playOnce('ani_remove', 'NAME_ANI_REMOVE');
  }
}
