import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { SceneType } from '../../core/SceneType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import { UiComponent } from '../../engine/ui/UiComponent';
import { UiLoader } from '../../engine/ui/UiLoader';
import type { UiObject } from '../../engine/ui/UiObject';
import { UiPackage } from '../../engine/ui/UiPackage';
import { layer } from '../../ui/framework/layer';
import { Build } from '../Build';
import type { BuildCell } from './BuildCell';
import { BuildData, FIRST_LEVEL } from '../BuildData';
import { BuildFunWindow } from '../BuildFunWindow';
import { BuildState } from '../BuildState';
import { onRedDotChange } from './buildingDots';
import { isCityCovered } from './cityCover';
import { CityView, MOST_ZOOM } from './CityView';
import { HomeScenery } from './HomeScenery';
import { NamePlates, QUARTER } from './NamePlates';
import { BuildingId } from '../BuildingId';
import { ConditionKind, WITHOUT_LEVELS } from '../rules';

/** Id of the setting with the map point that the city shows first. */
const FIRST_PLACE = 701023;
const NO_FREE_PLOT_TEXT = 703037;
/** Value used instead of a plot, where there is none. */
const NONE = -1;
const FADE_MS = 1000;

/**
 * The city with what stands on its map. Each plot has a building (`Build`), the signs above it (`BuildState`) and a
 * plate with its name (`NamePlates`). `initBuildUI` draws a plot, and again after each change of it. A tap on a
 * building may open a ring of buttons around it (`BuildFunWindow`).
 */
export class HomeMap extends CityView {
  static readonly NAME_BUILD_FUN_LAYER = 'name_BuildFunLayer';

  private readonly m_comBgLayer = layer('name_bg_layer');
  readonly buildings = layer('name_buildings');
  /** Layers of the name plates, one for each quarter of the map. Each is cached as a texture. */
  private readonly m_comBuildNameLayer = [0, 1, 2, 3].map((quarter) => layer(`name_BuildNameLayer${quarter}`));
  private readonly states = layer('name_states');
  private readonly BgImg: UiLoader[] = [];
  readonly m_mapBuildObj = new Map<number, Build>();
  private readonly m_mapBuildStateObj = new Map<number, BuildState>();
  private readonly names = new NamePlates(this.m_comBuildNameLayer);
  m_comBuildFunWindow: BuildFunWindow | null = null;
  m_nBuildFunLandID = NONE;
  private m_objKDAni: UiComponent<'Home/Button'> | null = null;
  private readonly scenery = new HomeScenery(this);
  private m_nShowEffectLV = 0;
  /** Skin that the map is built for; 0 while the map is empty. */
  private skin = 0;

  constructor() {
    super();
    for (const part of [this.m_comBgLayer, this.buildings, ...this.m_comBuildNameLayer, this.states])
      this.m_homeMap.addChild(part);
    // The signs above the buildings (`states`) have a separate render group, so that their changes do not make the
    // renderer rebuild the main interface.
    this.states.node.enableRenderGroup();
    this.m_comBgLayer.setSize(HomeMap.HOME_WIDTH, HomeMap.HOME_HEIGHT);
    this.m_comBgLayer.opaque = true;
    GameEventManager.on(E.SCENE_CHANGE_COMPLETE, this, this.eventSceneChangeComplete);
  }

  // Showing the city

  /** Shows the city. The map is kept while the player is elsewhere, so only what has changed is created. */
  override onDisplay(record = null): boolean {
    super.onDisplay(record);
    // Another skin has other positions, so the map is built anew.
    const { m_nSkinID: skin } = BuildData.instance;
    if (this.skin !== skin) this.tearDown();
    const isNewMap = !this.skin;
    this.scenery.scheduleLayers(isNewMap);
    this.skin = skin;

    this.showGround();
    const lands = BuildData.instance.getLandList();
    this.dropOtherPlots(new Set(lands.map(({ landID }) => landID)));
    for (const land of lands) this.initBuildUI(land);
    // The hammer over the first empty plot, and the groves where there is no plot yet.
    this.updateBuildKD();
    this.scenery.updateShowUI();

    this.listen();
    stage.on('resize', this, this.resize);
    this.resize();
    const [x, y] = TemplateReader.getGameConfig(FIRST_PLACE).split(',').map(Number);
    if (y !== undefined) this.setMapPos({ x, y, time: 0 });
    this.updateBuildLockTip();
    this.updateShowEffect();
    BuildData.instance.unlockLand();
    GameEventManager.event(E.BUILD_QUEUE);
    return true;
  }

  /** Keeps the map up to date while it is shown. */
  private listen(): void {
    const on = (type: E, method: (...args: never[]) => void) => GameEventManager.on(type, this, method, []);
    on(E.BUILD_OPEN_BUILD_UPLEVEL, this.eventOpenBuildUplevelDlg);
    on(E.BUILD_UPDATE, this.eventBuildUpdate);
    on(E.BUILD_LAND_UNLOCK, this.eventLandUnlock);
    on(E.BUILD_REMOVE, this.eventBuildRemove);

    // Other features open a building, or move the map to one.
    on(E.BUILD_OPEN, this.eventBuildOpen);
    on(E.BUILD_OPEN_FLASH, this.eventBuildOpen);
    on(E.BUILD_SEE_BUILD, this.eventSeeBuild);
    on(E.BUILD_SEE_BUILD_NOTIME, this.eventSeeBuildNoTime);
    on(E.BUILD_SEE_BUILD_OPEN, this.eventSeeBuildOpen);
    on(E.BUILD_SEE_BUILD_LAND, this.eventSeeBuildLand);
    on(E.BUILD_OPEN_MENU, this.eventBuildOpenMenu);
    on(E.BUILD_CLOSE_MENU, this.eventBuildCloseMenu);
    on(E.BUILD_SEE_HARVEST, this.eventBuildHarvest);

    // A building shows what has happened to it by an animation or a sign.
    on(E.BUILD_HARVEST, this.onHarvested);
    on(E.BUILD_UPLEVEL, this.onLevelUp);
    on(E.BOOM_UPDATE, this.onProsperity);
    on(E.TECH_UPDATE, this.updateAcademy);
    on(E.TECH_QUEUE, this.updateAcademy);
    on(E.BUILD_CLICK, this.onClicked);
    on(E.BUILD_LOCK_TIP, this.onLockTip);

    // The hammer over an empty plot is hidden during the tutorial, and animations while a panel covers the city.
    on(E.GUIDE_OVER, this.updateBuildKD);
    on(E.PANEL_SHOW_SUCCESS, this.updateShowEffect);
    on(E.PANEL_HIDE_SUCCESS, this.updateShowEffect);
    // In the tutorial, a hero runs through the city.
    on(E.HOME_MAP_PLAY_GUIDE_ANI, () => this.scenery.createGuideSoliderAni());
    on(E.HOME_MAP_PLAY_GUIDE_ANI_DESTROY, () => this.scenery.destroyGuideSoliderAni());

    on(E.PLAYER_ATTR_UPDATE_SPECIFY, this.eventPlayerAttrUpdate);
    on(E.EVENT_PUBLIC_TIMER_1S, this.everySecond);
    onRedDotChange(this, this.dotsChanged);
    timer.frameLoop(2, this, this.frameUpdate);
  }

  override onHide(): void {
    this.m_comBuildFunWindow?.onHide();
    super.onHide();
    this.scenery.stop();
    for (const node of [...this.m_mapBuildObj.values(), ...this.m_mapBuildStateObj.values()]) node.onHide();
  }

  /** Another player may log in after the login scene. */
  private eventSceneChangeComplete(): void {
    if (ManageBasis.SceneManage.CurrSceneID === SceneType.LOGIN) this.tearDown();
  }

  /**
   * Removes everything from the map, so that it can be built again: another skin has other positions, and another
   * player has other buildings.
   */
  private tearDown(): void {
    if (!this.skin) return;
    this.skin = 0;
    this.scenery.clear();
    this.dropOtherPlots(new Set());
    for (const picture of this.BgImg) picture.url = '';
  }

  /** Shows the pictures of the ground, one in each quarter of the map. */
  private showGround(): void {
    for (let quarter = 0; quarter < 4; quarter++) {
      const picture = (this.BgImg[quarter] ??= this.m_comBgLayer.addChild(new UiLoader()));
      picture.fill = 'stretch';
      // Overlaps the next picture by a pixel, so that no gap can be seen between them.
      picture.setSize(QUARTER + 1, QUARTER + 1);
      picture.setXY((quarter % 2) * QUARTER, Math.floor(quarter / 2) * QUARTER);
      picture.touchable = false;
      picture.url = ResConfig.getHomeBgUrl(BuildData.instance.m_nSkinID, quarter + 1);
    }
  }

  // Buildings on the plots

  /** Removes all plots except `landIDs`: another player may have logged in since the map was last shown. */
  private dropOtherPlots(landIDs: Set<number>): void {
    for (const nodes of [this.m_mapBuildObj, this.m_mapBuildStateObj, this.names.m_mapBuildName]) {
      for (const [landID, node] of nodes) {
        if (landIDs.has(landID)) continue;
        node.dispose();
        nodes.delete(landID);
      }
    }
  }

  /** Draws a plot: its building, the signs above it, and its name. */
  private initBuildUI(land: BuildCell): void {
    const { landID } = land;
    let signs = this.m_mapBuildStateObj.get(landID);
    if (!signs) {
      signs = this.states.addChild(new BuildState(landID));
      this.m_mapBuildStateObj.set(landID, signs);
    }
    let building = this.m_mapBuildObj.get(landID);
    if (!building) {
      building = this.buildings.addChild(new Build(landID, signs));
      this.m_mapBuildObj.set(landID, building);
    }
    signs.onDisplay();
    building.onDisplay();
    // Buildings further down the map cover those behind them.
    building.sortingOrder = land.y;
    this.names.updateBuildName(land, signs, (event) => this.m_mapBuildObj.get(landID)?.onClickBuild(landID, event));
  }

  /** Shows a hopping hammer over the first empty plot. */
  private updateBuildKD(): void {
    const plot = BuildData.getBuildInfoByBuildID(BuildingId.FREE_PLOT);
    const isShown = !!plot && !SysGameConfig.GUIDE_ONGOING;
    if (isShown) this.m_objKDAni ??= this.createHammer();
    const hammer = this.m_objKDAni;
    if (!hammer) return;
    hammer.visible = isShown;
    if (!isShown) return;
    hammer.setXY(plot.x, plot.y);
    const hop = hammer.getTransition('t2');
    if (!hop.playing) hop.repeat();
  }

  private createHammer(): UiComponent<'Home/Button'> {
    const hammer = UiPackage.createComponent('Home/Button')!;
    hammer.name = 'name_kong_id_ani';
    hammer.touchable = false;
    hammer.getChild('inner').getChild('icon').url = 'ui://Home/icon_remind';
    return this.states.addChildAt(hammer, 0);
  }

  /** Finds the locked building that opens at the lowest player level. Its lock says at which one. */
  private updateBuildLockTip(): void {
    let next = { landID: NONE, unlockLevel: Infinity };
    for (const [landID, signs] of [...this.m_mapBuildStateObj].sort(([a], [b]) => a - b)) {
      if (signs.getState() !== BuildState.STATE_LOCK) continue;
      const unlockLevel = missingPlayerLevel(landID);
      if (unlockLevel < next.unlockLevel) next = { landID, unlockLevel };
    }
    GameEventManager.event(E.BUILD_LOCK_TIP, next.landID === NONE ? { landID: NONE, unlockLevel: NONE } : next);
  }

  /** Called when a building has changed, for example when its construction has started or ended. */
  private eventBuildUpdate({ landID }: { landID: number }): void {
    const land = BuildData.instance.getBuildInfoByLandID(landID);
    if (!land) return;
    this.initBuildUI(land);
    this.updateBuildKD();
    this.updateAcademy();
    // The new level may be a condition for the next upgrade of other buildings, so update these too.
    this.eventPlayerAttrUpdate();
  }

  /** Lets a grove fade out, and then the building on its plot fade in. */
  private replaceGrove(grove: UiObject, building: Build): void {
    building.alpha = 0;
    const removeGrove = Callback.of(this, () => Object.assign(grove, { visible: false, alpha: 1 }));
    Tween.to(grove, { alpha: 0 }, FADE_MS, undefined, removeGrove);
    const untilGroveIsGone = FADE_MS;
    Tween.to(building, { alpha: 1 }, FADE_MS, undefined, undefined, untilGroveIsGone);
  }

  /** Called when a plot has opened or has got its first building. The grove that stood there fades out first. */
  private eventLandUnlock(land: BuildCell): void {
    this.initBuildUI(land);
    this.updateBuildKD();
    this.updateMapVisible();
    const building = this.m_mapBuildObj.get(land.landID)!;
    const grove = this.scenery.grove(land.landID);
    const isGroveStanding = !!grove?.visible && grove.alpha >= 1;
    if (isGroveStanding) {
      this.replaceGrove(grove, building);
      return;
    }
    // Ends the fading that an earlier change of the plot may have started.
    if (grove) grove.visible = false;
    const isEmptyPlot = land.id === BuildingId.FREE_PLOT;
    if (isEmptyPlot) building.onPlayTX();
  }

  private eventBuildRemove({ landID }: { landID: number }): void {
    this.eventBuildUpdate({ landID });
    this.m_mapBuildStateObj.get(landID)?.playRemoveAni();
  }

  private onHarvested({ landID, time }: { landID: string; time: string }): void {
    this.m_mapBuildStateObj.get(Number(landID))?.eventBuildHarvest(Number(time) || 0);
  }

  private onLevelUp({ landID }: { landID: number }): void {
    this.m_mapBuildStateObj.get(landID)?.eventBuildUpLevel();
  }

  private onProsperity(changed?: { landID: number }): void {
    if (changed) this.m_mapBuildStateObj.get(changed.landID)?.eventBoomUpdate();
  }

  /** Shows at the academy whether a research runs. Several events in a frame cause only one update. */
  private updateAcademy(): void {
    timer.callLater(this, this.updateAcademyNow);
  }

  private updateAcademyNow(): void {
    this.m_mapBuildStateObj.get(BuildingId.ACADEMY)?.timeUpdate();
  }

  /** Several events in a frame cause only one update of the red dots. */
  private dotsChanged(): void {
    timer.callLater(this, this.updateDots);
  }

  private updateDots(): void {
    for (const state of this.m_mapBuildStateObj.values()) state.updateRedDot();
  }

  private onLockTip(tip: { landID: number; unlockLevel: number }): void {
    for (const state of this.m_mapBuildStateObj.values()) state.eventLockTip(tip);
  }

  private onClicked(landID: number): void {
    this.m_mapBuildObj.get(landID)?.onClickBuild(landID);
  }

  private eventPlayerAttrUpdate(): void {
    timer.callLater(this, this.updateArrows);
  }

  private updateArrows(): void {
    for (const node of this.m_mapBuildObj.values()) node.updateLevelupTip();
  }

  private everySecond(): void {
    for (const state of this.m_mapBuildStateObj.values()) {
      state.timeUpdate();
      // Some free offers, for example free hero recruitments, become available at a certain time without an event, so
      // check the red dot every second.
      state.updateRedDot();
    }
  }

  private frameUpdate(): void {
    for (const state of this.m_mapBuildStateObj.values()) state.frameUpdate();
    this.scenery.frameUpdate();
  }

  /** The building with this id on the map, or null if the city is not loaded or has no such building. */
  static getBuildObject(buildId: number): Build | null {
    const map = ManageBasis.PanelManage.getPanelById(P.HOME_MAP, false);
    const land = BuildData.getBuildInfoByBuildID(buildId);
    return (land && map?.m_mapBuildObj.get(land.landID)) ?? null;
  }

  isHarvestFlicker(): boolean {
    return [...this.m_mapBuildStateObj.values()].some((state) => state.isHarvestFlicker());
  }

  // What the view shows

  protected override resize(): void {
    // The name plates must be sharp at the highest zoom, too.
    const resolution = stage.scale * numberSetting(MOST_ZOOM);
    for (const names of this.m_comBuildNameLayer) names.node.cacheAsTexture({ resolution });
    super.resize();
  }

  private lookAt(land: BuildCell): number {
    return this.lookAtPoint(land.x, land.y);
  }

  /**
   * Notifies the main interface that the view has moved. The buttons on the right are hidden while they would cover
   * buildings in the east of the city.
   */
  private checkRightVisible(): void {
    GameEventManager.event(E.HOME_MAP_VIEW_CHANGE);
  }

  /** Hides buildings, ground and scenery outside the visible part of the map. Called when the map moves. */
  override updateMapVisible(): void {
    this.checkRightVisible();
    const { zoom } = this;
    const view = {
      x: -this.m_homeMap.x / zoom,
      y: -this.m_homeMap.y / zoom,
      width: stage.width / zoom,
      height: stage.height / zoom,
    };
    for (const landID of this.m_mapBuildObj.keys()) this.updatePlotVisible(landID, view);
    for (const picture of this.BgImg) picture.visible = meets(picture, view);
    for (const sceneryLayer of this.scenery.moving)
      for (const part of sceneryLayer?.children ?? []) if (part.item) part.visible = meets(part, view);
  }

  /**
   * Hides a building with its signs and its name while it is outside the visible part of the map, `view`. Its signs are
   * also hidden while a panel covers the city. Its name is also hidden while the building is locked, and while the ring
   * of buttons covers the name.
   */
  private updatePlotVisible(landID: number, view: Rect): void {
    const building = this.m_mapBuildObj.get(landID)!;
    const signs = this.m_mapBuildStateObj.get(landID);
    const plate = this.names.m_mapBuildName.get(landID);
    building.visible = meets(building.getRect(), view);
    const isCityCovered = this.m_nShowEffectLV > 0;
    if (signs) signs.visible = building.visible && !isCityCovered;
    const isRingOpen = landID === this.m_nBuildFunLandID;
    const isLocked = signs?.getState() === BuildState.STATE_LOCK;
    if (plate) plate.visible = building.visible && !isRingOpen && !isLocked;
  }

  /** Hides signs and animations while a panel covers the city. */
  private updateShowEffect(): void {
    const coverLevel = isCityCovered() ? 1 : 0;
    if (coverLevel === this.m_nShowEffectLV) return;
    this.m_nShowEffectLV = coverLevel;
    for (const sceneryLayer of this.scenery.moving) if (sceneryLayer) sceneryLayer.visible = !coverLevel;
    this.updateMapVisible();
  }

  // Ring of buttons around the selected building

  getBuildFunWindow(): BuildFunWindow | null {
    return this.m_comBuildFunWindow;
  }

  /**
   * Moves the view to a building and then opens its ring of buttons, in which the button `flash` flickers. On an empty
   * plot, opens the list of buildings instead, with `targetBuildID` highlighted.
   */
  createBuildFunLayer(land: BuildCell, _unused: unknown = 0, flash = '', targetBuildID = 0): void {
    this.lookAtAndOpen(land, { flash, targetBuildID });
  }

  /** See `createBuildFunLayer`. */
  private lookAtAndOpen(land: BuildCell, { flash = '', targetBuildID = 0 }): void {
    const msUntilInView = this.lookAt(land);
    GameEventManager.event(E.BUILD_DELAY_OPEN_MENU, land.landID);
    timer.once(msUntilInView, this, this.openBuilding, [land, flash, targetBuildID]);
  }

  /** Opens the ring of buttons around a building, or the list of buildings for an empty plot. */
  private openBuilding(land: BuildCell, flash: string, targetBuildID: number): void {
    if (land.id === BuildingId.CLOSED_PLOT) return;
    if (land.id === BuildingId.FREE_PLOT) {
      openPanel(P.BUILD_CREATE_LIST_WND, { data: land, targetBuildID });
      return;
    }
    const ring = (this.m_comBuildFunWindow ??= Object.assign(new BuildFunWindow(), {
      name: HomeMap.NAME_BUILD_FUN_LAYER,
    }));
    // Every tap on the map schedules `closeUnlessMoved`, which closes an open ring. This tap opens it, so cancel that.
    timer.clear(ring, closeUnlessMoved);
    this.m_homeMap.addChild(ring);
    ring.setXY(land.x, land.y);
    ring.setBuildFlash(flash);
    ring.show(land);
  }

  protected override onReleased(): void {
    this.onDestroyBuildFunLayer();
  }

  /** Closes the ring of buttons after a tap. Waits until it is clear whether the same tap opens another one. */
  private onDestroyBuildFunLayer(): void {
    const ring = this.m_comBuildFunWindow;
    if (ring?.visible && ring.land) timer.callLater(ring, closeUnlessMoved, [ring, ring.land]);
  }

  private eventBuildOpenMenu(landID: number): void {
    this.markRing(landID);
  }

  private eventBuildCloseMenu(): void {
    this.markRing(NONE);
  }

  /** Highlights the building whose ring of buttons is open, and hides what the ring covers. */
  private markRing(openLandID: number): void {
    this.m_nBuildFunLandID = openLandID;
    for (const [landID, building] of this.m_mapBuildObj) building.highlight(landID === openLandID);
    for (const [landID, signs] of this.m_mapBuildStateObj) signs.setRing(landID === openLandID);
    this.updateMapVisible();
  }

  // Events that move the view to a building

  /**
   * Shows a building and opens its ring of buttons. `target`: a land id, optionally followed by "_" and the number of
   * the button to highlight.
   */
  private eventBuildOpen(target: number | string): void {
    const [landID, button] = String(target).split('_');
    this.eventSeeBuildOpen(Number(landID), button && `btn_fun${button}`);
  }

  /**
   * Moves the view to a building. `open`: also opens its ring of buttons, in which the button `flash` flickers.
   * `harvest`: highlights the sign of its harvest. `targetBuildID`: building to highlight in the list that opens for an
   * empty plot.
   */
  private eventSeeBuildOpen(landID: number, flash = '', open = true, harvest = false, targetBuildID = 0): void {
    const land = BuildData.instance.getBuildInfoByLandID(landID);
    if (!land) return;
    const hasRing = land.temBuild?.subfun !== WITHOUT_LEVELS;
    if (open && hasRing) this.lookAtAndOpen(land, { flash, targetBuildID });
    else this.lookAt(land);
    if (harvest) this.highlightHarvest(landID);
  }

  private highlightHarvest(landID: number): void {
    const signs = this.m_mapBuildStateObj.get(landID);
    // Starts later, because the end of the tap that leads here would stop the highlight at once.
    if (signs) timer.callLater(signs, signs.setHarvestFlicker, [true]);
  }

  private eventSeeBuild(buildId: number): void {
    const land = BuildData.getBuildInfoByBuildID(buildId);
    if (land) this.lookAt(land);
  }

  /** Moves the view to a building at once, without an animation. */
  private eventSeeBuildNoTime(buildId: number): void {
    const land = BuildData.getBuildInfoByBuildID(buildId);
    if (land) this.lookAtPoint(land.x, land.y, 0);
  }

  private eventSeeBuildLand(landID: number): void {
    const land = BuildData.instance.getBuildInfoByLandID(landID);
    if (land) this.lookAt(land);
  }

  /**
   * Shows the player where he can harvest. If nothing is ready, shows a building that produces resources or, if he has
   * none, a plot where he can build one.
   */
  private eventBuildHarvest(): void {
    const lands = BuildData.instance.getLandList();
    const land =
      lands.find((building) => building.isHarvest()) ??
      lands.find(({ id }) => isResourceBuilding(id)) ??
      lands.find(({ id }) => id === BuildingId.FREE_PLOT);
    if (!land) return;
    const [opensRing, highlightsHarvest] = [false, land.isHarvest()];
    this.eventSeeBuildOpen(land.landID, '', opensRing, highlightsHarvest);
    this.m_mapBuildObj.get(land.landID)?.promptFullStore();
  }

  /**
   * Leads the player to the upgrade of a building that he needs. If he has none, lets him build it on an empty plot.
   */
  private eventOpenBuildUplevelDlg(buildId: number): void {
    const land = BuildData.getBuildInfoByBuildID(buildId);
    if (land) {
      const msUntilInView = this.lookAt(land);
      timer.once(msUntilInView, this, () => openPanel(P.BUILD_UPLEVEL_DLG, { id: land.id, landID: land.landID }));
      return;
    }
    // Only resource buildings can stand on an empty plot.
    if (!isResourceBuilding(buildId)) return;
    const emptyPlot = BuildData.getBuildInfoByBuildID(BuildingId.FREE_PLOT);
    if (emptyPlot) this.lookAtAndOpen(emptyPlot, { targetBuildID: buildId });
    else prompt(NO_FREE_PLOT_TEXT);
  }
}

/** The player level that a locked building still needs; `Infinity` if it needs none. */
function missingPlayerLevel(landID: number): number {
  const missing = BuildData.getBuildUpLevelNeedItem(landID, FIRST_LEVEL).filter(
    ({ type, ok }) => type === ConditionKind.PLAYER_LEVEL && !ok,
  );
  return Math.min(...missing.map(({ need_value }) => need_value));
}

/** Closes the ring of buttons, unless the same tap has closed the ring already or opened it for another building. */
function closeUnlessMoved(ring: BuildFunWindow, land: BuildCell): void {
  if (ring.land === land) ring.onHide();
}

const isResourceBuilding = (id: number) => id >= BuildingId.FARM && id <= BuildingId.IRON_MINE;

interface Rect {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Whether two areas overlap. */
const meets = (a: Rect, b: Rect) =>
  a.x < b.x + b.width && a.x + a.width > b.x && a.y < b.y + b.height && a.y + a.height > b.y;
