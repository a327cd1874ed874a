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
  private ringOpen = false;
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

  private get isAcademy(): boolean {
    return this.m_buildLandID === BuildingId.ACADEMY;
  }

  override onDisplay(): boolean {
    this.update();
    return true;
  }

  override onHide(): void {
    this.ringOpen = false;
    this.setHarvestFlicker(false);
    this.m_comHarvestAni?.dispose();
    this.m_comBoomAni?.dispose();
    this.m_comHarvestAni = this.m_comBoomAni = null;
    GuideWeak.inst.removeWeakGuid(GUIDE_WEAK_TYPE.BUILD_UPLEVEL, this.m_buildLandID);
  }

  getState(): string {
    return this.m_strStatePage;
  }

  update(): void {
    const { land } = this;
    if (!land) return;
    this.setXY(land.x + land.stateX, land.y + land.stateY);
    this.m_strStatePage = land.isLockBuild
      ? BuildState.STATE_LOCK
      : land.upgradeEndTime > 0
        ? BuildState.STATE_UPLEVEL
        : land.isHarvest()
          ? BuildState.STATE_HARVEST
          : BuildState.STATE_NULL;
    this.view.setPage('c_state', BuildState.PAGES.indexOf(this.m_strStatePage));
    if (land.outType) this.m_barHarvestBar.icon = ResConfig.getMainInterfaceRes(land.outType);
    this.updateRedDot();
    this.updateGuideWeak();
    this.timeUpdate();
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

  timeUpdate(): void {
    const { land } = this;
    if (!land) return;
    const page = this.m_strStatePage;
    const isRipe = page === BuildState.STATE_HARVEST;
    if ((isRipe || page === BuildState.STATE_NULL) && land.isHarvest() !== isRipe) {
      this.update();
      return;
    }
    const free = page === BuildState.STATE_UPLEVEL && land.isUplevelFree();
    this.m_btnUpLevelFree.visible = free;
    this.comUplevelBar.setPage('isFree', free);
    if (page === BuildState.STATE_HARVEST) {
      const store = this.m_barHarvestBar.getChild('bar_store');
      store.max = BuildCell.BUILD_HARVEST_MAX_TIME;
      store.value = Math.min(land.getProduceTime(), store.max);
      this.m_barHarvestBar.setPage('full', store.value >= store.max);
    }
    const idle = page !== BuildState.STATE_UPLEVEL && page !== BuildState.STATE_LOCK && this.isIdle(land);
    this.m_mcSleep.visible = idle;
    if (this.isAcademy) this.showResearch(page !== BuildState.STATE_UPLEVEL && TechLogic.isTechUplevel());
    const wait = idle || this.ringOpen ? 0 : land.getShowHarvestTime();
    this.view.getChild('text_time').text =
      wait > 0 && page === BuildState.STATE_NULL ? ComFunConfig.frameTime(wait) : '';
  }

  /**
   * Whether the player leaves the building unused: the academy has a free queue and a research that could start, or a
   * resource building has never started production.
   */
  private isIdle(land: BuildCell): boolean {
    if (this.isAcademy) return BuildData.getTechQueUseNum() && TechLogic.isUpgradeable();
    return land.outType !== 0 && land.level > 0 && !land.lastResHarvestTime;
  }

  private showResearch(shown: boolean): void {
    if (shown && !this.m_mcTechUpLevelIng) {
      const clip = UiPackage.create('UIAni', 'ani_tech');
      if (!clip) return;
      clip.name = 'name_tech_ani';
      clip.touchable = false;
      clip.node.blendMode = 'add';
      clip.setXY((this.view.width - clip.width) / 2, this.view.height - clip.height);
      this.m_mcTechUpLevelIng = this.view.addChildAt(clip, 0);
    }
    if (this.m_mcTechUpLevelIng) this.m_mcTechUpLevelIng.visible = shown;
  }

  frameUpdate(): void {
    if (this.m_strStatePage !== BuildState.STATE_UPLEVEL) return;
    const { land } = this;
    if (!land) return;
    this.m_barUplevel.max = land.upgradeMaxTime;
    this.m_barUplevel.value = land.getUpgradeCurTime(false);
    this.m_barUplevel.text = ComFunConfig.frameTime(land.getUpgradeNeedTime());
  }

  setRing(open: boolean): void {
    if (open === this.ringOpen) return;
    this.ringOpen = open;
    this.timeUpdate();
  }

  eventLockTip({ landID, unlockLevel }: { landID: number; unlockLevel: number }): void {
    const isHere = landID === this.m_buildLandID;
    this.m_btnLock.setPage('c_tips', isHere);
    if (isHere)
      this.m_btnLock.getChild('com_tips').getChild('text_lock').text = TemplateReader.getLanguageById2(
        Text.BUILDING_LEVEL,
        unlockLevel,
      );
  }

  /** Shows new players a hint on the speed-up button. */
  private updateGuideWeak(): void {
    const hints = GuideWeak.inst;
    const hint = [GUIDE_WEAK_TYPE.BUILD_UPLEVEL, this.m_buildLandID] as const;
    hints.removeWeakGuid(...hint);
    const { land } = this;
    if (land && land.level <= HINT_TO_LEVEL && this.m_strStatePage === BuildState.STATE_UPLEVEL)
      hints.addWeakGuid(...hint);
    if (!hints.isWeakGuid(...hint)) {
      this.m_mcWeak?.dispose();
      this.m_mcWeak = null;
    } else if (!this.m_mcWeak) {
      const circle = UiPackage.create('UIAni', 'ani_cicle');
      if (!circle) return;
      circle.touchable = false;
      circle.setPivot(0.5, 0.5, true);
      circle.setScale(HINT_SIZE, HINT_SIZE);
      const { x, y, width, height } = this.m_btnUplevelCD;
      circle.setXY(x + width / 2, y + height / 2);
      this.m_mcWeak = this.comUplevelBar.addChildAt(circle, 0);
    }
  }

  // Buttons above the building

  private onClickBuild(): void {
    GameEventManager.event(E.BUILD_CLICK, this.m_buildLandID);
  }

  onClickBuildCD(): void {
    openPanel(P.BUILD_UPLEVEL_CD_WND, { landID: this.m_buildLandID });
  }

  onClickBuildFree(): void {
    ManorLogic.sendManorCDBuildReq({ landID: this.m_buildLandID });
  }

  onClickHarvest(): void {
    QF_SoundManager.playOtherSound(HARVEST_SOUND);
    ManorLogic.sendManorAcqSilverFoodAndResourcesReq({ landID: this.m_buildLandID });
  }

  setHarvestFlicker(on: boolean): void {
    if (on === this.isHarvestFlicker()) return;
    this.view.setPage('c_harvestAni', on);
    if (on) {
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

  /** Harvested resources jump out of the building and fly to the resource bar. */
  eventBuildHarvest(seconds: number): void {
    const kind = this.land?.outType;
    if (kind && !ManageBasis.PanelManage.IsNoMainUIShow()) {
      this.visible = true;
      this.showPostBonus();
      const burst = (this.m_comHarvestAni ??= this.makeBurst('name_harvest'));
      this.playBurst(
        burst,
        'lod_getres',
        burstOf(seconds),
        (piece) => new PoolHarvestController().setData(`PoolHarvestController_${kind}`, kind, piece),
        (piece) => ((piece as UiLoader).url = harvestClip(kind)),
      );
    }
    this.update();
  }

  /** Shows the percentage that the player's office (official post) in the legion adds to the harvest. */
  private showPostBonus(): void {
    const object = PropertySLogic.getPropentySobjectByBuildID(this.land!.id);
    const bonus = PropertySLogic.getLegionJobAttr(D.PROPENTY_S_TYPE_M + object + D.PROPERTY_VALUE_TYPE_PERCENTAGE);
    if (bonus <= 0) return;
    this.view.getChild('text_add').text = TemplateReader.getLanguageById2(POST_BONUS_TEXT, `${bonus / 100}%`);
    this.view.getTransition('t0').play();
  }

  eventBoomUpdate(): void {
    if (ManageBasis.PanelManage.IsNoMainUIShow()) return;
    this.visible = true;
    const burst = (this.m_comBoomAni ??= this.makeBurst('name_levelup'));
    this.playBurst(burst, 'lod_star', 't_fly', (piece) =>
      new PoolBoomController().setData(`PoolBoomController_${this.m_buildLandID}`, piece),
    );
  }

  private makeBurst(name: string): UiComponent<'Home/com_harvest'> {
    const burst = UiPackage.createComponent('Home/com_harvest')!;
    burst.name = name;
    burst.touchable = false;
    burst.setXY(this.view.width / 2, this.view.height);
    return this.view.addChild(burst);
  }

  /**
   * Plays the animation in which pictures of a resource, or stars, jump out of the building. At its end, calls
   * `takeOff` for each visible picture, which then flies on from its last position.
   */
  private playBurst(
    burst: UiComponent<'Home/com_harvest'>,
    kind: string,
    stage: 't_12h' | 't_4h' | 't_1h' | 't_5min' | 't_fly',
    takeOff: (piece: UiObject) => void,
    prepare?: (piece: UiObject) => void,
  ): void {
    const pieces = burst.children.filter(({ name }) => name.includes(kind));
    for (const piece of pieces) {
      piece.alpha = 0;
      prepare?.(piece);
    }
    const end = () => {
      for (const piece of pieces) {
        if (piece.alpha > 0) takeOff(piece);
        piece.alpha = 0;
      }
    };
    burst.getTransition(stage).play(Callback.of(this, end));
  }

  eventBuildUpLevel(): void {
    this.playOnce('ani_build', 'name_uplevel_ani');
  }

  playRemoveAni(): void {
    this.playOnce('ani_remove', 'NAME_ANI_REMOVE');
  }

  private playOnce(clipName: string, name: string): void {
    const clip = UiPackage.create('UIAni', clipName) as UiMovieClip | null;
    if (!clip) return;
    clip.name = name;
    clip.touchable = false;
    clip.setPivot(0.5, 0.5, true);
    clip.setXY(this.view.width / 2, this.view.height);
    clip.setPlaySettings(
      0,
      -1,
      1,
      -1,
      Callback.of(null, () => clip.dispose()),
    );
    this.view.addChild(clip);
  }
}
