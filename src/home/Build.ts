import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { itemName } from '../core/names';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { PointerInfo } from '../engine/Input';
import { timer } from '../engine/Timers';
import type { UiComponent } from '../engine/ui/UiComponent';
import type { UiLoader } from '../engine/ui/UiLoader';
import type { UiObject } from '../engine/ui/UiObject';
import { UiPackage } from '../engine/ui/UiPackage';
import { ComponentBasis } from '../ui/framework/ComponentBasis';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import type { BuildCell } from './city/BuildCell';
import { BuildData } from './BuildData';
import { showDust } from './city/buildingDust';
import { BuildState } from './BuildState';
import { openPanelOf } from './openBuilding';
import { isSeasonPlace } from './rules';
import { BuildingId } from './BuildingId';

/** Scale of a building relative to its picture. With a larger scale, buildings would cover the streets. */
const SIZE = 1.1;
/** Building levels from which a building is drawn larger. */
const LARGER_FROM = [4, 8];
const BUILDING_SITE = 0;

/**
 * A building on the city map. `update` draws it after each change of its plot. A tap calls `onClickBuild`, which
 * completes an upgrade, opens the building's panel, harvests, or opens its ring of buttons.
 */
export class Build extends ComponentBasis {
  /** Package and name of the component that is shown, such as "BuildSkin1/Build_3". */
  private shownComponent = '';
  /** False while the map is dragged, so that the end of a drag does not open a building. */
  private m_bTouchEnabled = true;
  /** Whether the picture flickers, because the ring of buttons is open. */
  private m_isFlicker = false;

  constructor(
    readonly m_buildLandID: number,
    private readonly m_comBuildState: BuildState,
  ) {
    super();
    this.name = `NAME_BUILD_${m_buildLandID}`;
    this.setScale(SIZE, SIZE);
  }

  private get land(): BuildCell | undefined {
    return BuildData.instance.getBuildInfoByLandID(this.m_buildLandID);
  }

  override onDisplay(): boolean {
    GameEventManager.on(E.BUILD_TOUCH_ENABLED, this, this.enableTouch);
    this.update();
    return true;
  }

  override onHide(): void {
    this.stopListening();
    this.highlight(false);
  }

  private enableTouch(isEnabled: boolean): void {
    this.m_bTouchEnabled = isEnabled;
  }

  // Appearance of the building

  /** Draws the building with its present level. While its next level is being built, dust rises from it. */
  update(): void {
    const { land } = this;
    if (!land) return;
    this.eventBuildSkin(land);
    const { view } = this;
    const isUnderConstruction = land.upgradeEndTime > 0;
    view.setPage('c_lock', land.isLockBuild);
    view.setPage('c_state', isUnderConstruction);
    if (land.id === BuildingId.GREAT_HALL) {
      const sign = view.findChild('lod_uplevel') as UiLoader;
      sign.url = isUnderConstruction ? ResConfig.getHomeBuildUplelvelUrl(BuildData.instance.m_nSkinID) : '';
    }
    showDust(view, isUnderConstruction);
    timer.callLater(this, this.updateLevelupTip);
  }

  /** Shows the building at its place on the map, with the picture that it has in the present city skin. */
  private eventBuildSkin(land: BuildCell): void {
    land.updateBuildSkin();
    const skin = BuildData.instance.m_nSkinID;
    // A newer server may send buildings that this client has no picture for: draw an empty plot.
    const hasPicture = UiPackage.get(`BuildSkin${skin}`)?.getItem(`Build_${land.id}`);
    const building = hasPicture ? land.id : BuildingId.FREE_PLOT;
    const component = `BuildSkin${skin}/Build_${building}`;
    if (component !== this.shownComponent) this.createView(component, land);
    const picture = this.view.findChild('lod_icon') as UiLoader;
    picture.url = ResConfig.getHomeBuildBlackUrl(skin, ...this.pictureOf(land, building));
    this.setXY(land.x, land.y);
  }

  /** Replaces the building's view. `component` has the form "package/name". */
  private createView(component: string, land: BuildCell): void {
    this.shownComponent = component;
    this.view?.dispose();
    const [skinPackage, name] = component.split('/');
    const view = UiPackage.create(skinPackage, name) as UiComponent;
    this.m_comBase = view;
    view.setPage('c_scope', isSeasonPlace(land.place));
    const isDecoration = Number(land.temBuild?.type) === D.BUILD_TYPE_SHELTER;
    view.touchable = !isDecoration;
    view.onClick(this, (event: PointerInfo) => this.onClickBuild(this.m_buildLandID, event));
    this.addChild(view);
  }

  /**
   * Returns the building to draw and the number of its picture, from 1. The picture becomes larger with the level of
   * the building, or with that of the great hall if the building has no levels.
   */
  private pictureOf(land: BuildCell, building: number): [building: number, picture: number] {
    const hasLevels = !!TemplateReader.getBuildLevelById(building, 1);
    const isFirstLevelInWork = hasLevels && !land.level && land.upgradeEndTime > 0;
    if (isFirstLevelInWork) return [BUILDING_SITE, 0];
    const level = hasLevels ? land.level : BuildData.instance.hallLevel;
    return [building, 1 + LARGER_FROM.filter((from) => level >= from).length];
  }

  /** Area that the building covers, in map coordinates. */
  getRect(): { x: number; y: number; width: number; height: number } {
    const { pivotX, pivotY } = this.view;
    const width = this.view.width * SIZE;
    const height = this.view.height * SIZE;
    return { x: this.x - width * pivotX, y: this.y - height * pivotY, width, height };
  }

  onPlayTX(): void {
    this.view.findTransition('t0')?.play();
  }

  /** Whether the building has an arrow, because its next level can be built now. Plots have none. */
  isLevelupTip(): boolean {
    const { land } = this;
    if (!land || land.isPlot) return false;
    const effects = TemplateReader.getBuildLevelById(land.id, land.level)?.param ?? '';
    const hasEffects = !['', '0'].includes(effects);
    return hasEffects && BuildData.isLevelup(land.landID);
  }

  /** Shows or hides the arrow. Buildings that are locked or under construction have no arrow. */
  updateLevelupTip(): void {
    const sign = this.m_comBuildState.getState();
    const canHaveArrow = sign === BuildState.STATE_NULL || sign === BuildState.STATE_HARVEST;
    this.m_comBuildState.view.getChild('com_up').visible = canHaveArrow && this.isLevelupTip();
  }

  /** Lets the picture flicker while the ring of buttons around the building is open. */
  highlight(isRingOpen: boolean): void {
    if (isRingOpen === this.m_isFlicker) return;
    this.m_isFlicker = isRingOpen;
    const picture = this.view?.findChild('lod_icon') as UiObject | null;
    if (isRingOpen && picture) this.setComFlicker(picture);
    else this.closeComFlicker();
  }

  // Taps on the building

  /**
   * Called when the player taps the building, its name or its signs. Completes an upgrade whose remaining time is free.
   * Otherwise opens what the building is for.
   */
  onClickBuild(landID: number, event: PointerInfo | null = null): void {
    const { land } = this;
    if (landID !== this.m_buildLandID || !land) return;
    // The tutorial can press a building even while taps on buildings are disabled.
    const isPressedByTutorial = (this.data as { isForce?: boolean } | undefined)?.isForce;
    if (!isPressedByTutorial && !this.m_bTouchEnabled) return;
    event?.stop();
    const showsReason = true;
    if (!BuildData.isUnLock(landID, showsReason)) return;
    QF_SoundManager.playBuildSound(land.id);
    const isUnderConstruction = this.m_comBuildState.getState() === BuildState.STATE_UPLEVEL;
    if (isUnderConstruction && land.isUplevelFree()) {
      this.m_comBuildState.onClickBuildFree();
      return;
    }
    // Some buildings open a panel, such as the tavern. A tutorial can choose what the panel shows first.
    const hasPanel = openPanelOf(land, (name) => this.takeGuideValue(name));
    if (!hasPanel) this.harvestOrOpenRing(land);
  }

  /** Harvests what the building has produced. If there is nothing to harvest, opens its ring of buttons. */
  private harvestOrOpenRing(land: BuildCell): void {
    const { temBuild } = land;
    // Shelters only decorate the city.
    const hasUse = !!temBuild && Number(temBuild.type) !== D.BUILD_TYPE_SHELTER;
    if (!hasUse) return;
    if (!land.isHarvest()) {
      // The warehouse may be the reason why the player cannot harvest.
      this.promptFullStore();
      GameEventManager.event(E.BUILD_OPEN, land.landID);
      return;
    }
    guideDone();
    this.m_comBuildState.onClickHarvest();
  }

  /** Shows a prompt if there is a harvest, but no room for it in the warehouse. */
  promptFullStore(): void {
    const { land } = this;
    if (land?.isRipe && !land.isHarvest()) prompt(Text.STORES_FULL, itemName(land.outType));
  }

  /** Returns and clears a value that a tutorial has set on this building for the panel that the building opens. */
  private takeGuideValue(name: string): Record<string, unknown> {
    const values = this as Record<string, unknown>;
    const value = values[name];
    values[name] = undefined;
    return value === undefined ? {} : { [name]: value };
  }
}
