/*
 * Builds the player's city from `BuildData` and keeps it current while the panel is shown.
 * `onDisplay` creates or refreshes the nodes of each plot and subscribes to game events, whose
 * handlers then update single plots. Building, state and name plate are found through three maps
 * with the land ID as key. Dragging, pinching and programmed moves all change the position or
 * scale of `m_homeMap` within `dragging.region`, and then `updateMapVisible` decides what is
 * drawn. The region is set by `setMouseScale`, so `resize` has to run before the view is first
 * positioned.
 */
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { SceneType } from '../core/SceneType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { Ease } from '../engine/Ease';
import type { PointerInfo } from '../engine/Input';
import { slipOf } from '../engine/slipOf';
import { stage } from '../engine/Stage';
import { timer } from '../engine/Timers';
import { Tween } from '../engine/Tween';
import { UiComponent, type UiOf } from '../engine/ui/UiComponent';
import { UiLoader } from '../engine/ui/UiLoader';
import { UiPackage } from '../engine/ui/UiPackage';
import { ComponentBasis } from '../ui/framework/ComponentBasis';
import { layer } from '../ui/framework/layer';
import { MapDrag } from '../ui/framework/MapDrag';
import { Build } from './Build';
import type { BuildCell } from './BuildCell';
import { BuildData } from './BuildData';
import { BuildFunWindow } from './BuildFunWindow';
import { BuildState } from './BuildState';
import { onRedDotChange } from './buildingDots';
import { HomeScenery } from './HomeScenery';
import { BuildingId } from './BuildingId';
import { ConditionKind } from './rules';

/**
 * Side of one ground picture. Two by two of them cover the 4096 units of the map, so this is also
 * the line that divides the quarters of the name layers.
 */
const TILE = 2048;
/**
 * Key of a game setting with the text "x,y": the upper left corner of the view when the city is
 * shown.
 */
const FIRST_PLACE = 701023;
const LEAST_ZOOM = 701026;
const MOST_ZOOM = 701027;
/** Pixels that a finger must move to start a drag. */
const DRAG_FROM = 5;
const NO_FREE_PLOT_TEXT = 703037;
/**
 * A building whose template has this type gets no name plate, just like a plot without a template.
 */
const TYPE_WITHOUT_PLATE = 1000;
/**
 * Zoom added for each unit that two fingers move apart: 100 units further apart add 0.1.
 */
const ZOOM_PER_UNIT = 0.001;
/**
 * Stands for "no plot" in `m_nBuildFunLandID` and in the lock tip. It must not equal a real land
 * ID, because `markRing` compares it with each of them.
 */
const NONE = -1;
/**
 * Space left and right of the name on its plate.
 */
const PLATE_EDGE = 14;
const FADE_MS = 1000;

type Plate = UiOf<'Home/Com_BuildingName'>;

/** City map that can be dragged and zoomed. Each plot has a building, its state and its name. */
export class HomeMap extends ComponentBasis {
  static readonly HOME_WIDTH = 4096;
  static readonly HOME_HEIGHT = 4096;
  static readonly NAME_BUILD_FUN_LAYER = 'name_BuildFunLayer';

  /**
   * Holds everything that moves with the city. Field initializers run from top to bottom, so this
   * must stay above `dragging`, which takes it as an argument.
   */
  readonly m_homeMap = new UiComponent();
  private readonly m_comBgLayer = layer('name_bg_layer');
  readonly buildings = layer('name_buildings');
  /** Layers of the name plates, one for each quarter of the map. Each is cached as a texture. */
  private readonly m_comBuildNameLayer = [0, 1, 2, 3].map((quarter) => layer(`name_BuildNameLayer${quarter}`));
  private readonly states = layer('name_states');
  private readonly BgImg: UiLoader[] = [];
  /**
   * Buildings by land ID. `initBuildUI` fills this and `m_mapBuildStateObj` together, while
   * `m_mapBuildName` lacks the plots that have no plate.
   */
  readonly m_mapBuildObj = new Map<number, Build>();
  private readonly m_mapBuildStateObj = new Map<number, BuildState>();
  private readonly m_mapBuildName = new Map<number, Plate>();
  m_comBuildFunWindow: BuildFunWindow | null = null;
  /**
   * Plot whose ring of buttons is open, or `NONE`. Its name plate stays hidden meanwhile.
   */
  m_nBuildFunLandID = NONE;
  /**
   * Where the finger went down or where the last movement was reported; null after the finger is
   * lifted.
   */
  private m_touchDownPoint: { x: number; y: number } | null = null;
  /**
   * Distance between the two fingers at the last pinch step, so that each step adds just the
   * difference.
   */
  private lastDistance = 0;
  private m_objKDAni: UiComponent<'Home/Button'> | null = null;
  private readonly scenery = new HomeScenery(this);
  /**
   * 1 while a panel covers the city, otherwise 0.
   */
  private m_nShowEffectLV = 0;
  /** Skin that the map is built for; 0 while the map is empty. */
  private skin = 0;
  private readonly dragging = new MapDrag(this.m_homeMap, () => this.eventScroll());

  constructor() {
    super();
    this.m_homeMap.name = 'homeMap';
    this.m_homeMap.setSize(HomeMap.HOME_WIDTH, HomeMap.HOME_HEIGHT);
    this.addChild(this.m_homeMap);
    // The order of adding is the order of drawing: ground at the bottom, then buildings, names and
    // signs.
    for (const part of [this.m_comBgLayer, this.buildings, ...this.m_comBuildNameLayer, this.states])
      this.m_homeMap.addChild(part);
    // The signs above the buildings (`states`) have a separate render group, so that their changes do not make the
    // renderer rebuild the main interface.
    this.states.node.enableRenderGroup();
    this.m_comBgLayer.setSize(HomeMap.HOME_WIDTH, HomeMap.HOME_HEIGHT);
    this.m_comBgLayer.opaque = true;
    this.m_homeMap.on('down', this, this.onMapClickDown);
    this.m_comBase = this.m_homeMap;
    GameEventManager.on(E.SCENE_CHANGE_COMPLETE, this, this.eventSceneChangeComplete);
  }

  // Showing the city

  override onDisplay(record = null): boolean {
    super.onDisplay(record);
    const { m_nSkinID } = BuildData.instance;
    // After a first start or a return to the login scene `skin` is 0, and `tearDown` returns at
    // once because there is nothing to remove.
    if (this.skin !== m_nSkinID) this.tearDown();
    // Must run before `skin` is set in the next step: 0 here tells the scenery that the map is
    // being built anew and not just shown again.
    this.scenery.scheduleLayers(!this.skin);
    this.skin = m_nSkinID;
    this.showGround();
    const lands = BuildData.instance.getLandList();
    this.dropOtherPlots(new Set(lands.map(({ landID }) => landID)));
    for (const land of lands) this.initBuildUI(land);
    this.updateBuildKD();
    this.scenery.updateShowUI();
    this.listen();
    stage.on('resize', this, this.resize);
    // Sets the zoom limits and the drag region. `setMapPos` below clamps against that region, so
    // it must come later.
    this.resize();
    // "1200,900" gives x = 1200 and y = 900. Without a comma `y` is undefined and the view stays
    // where it is.
    const [x, y] = TemplateReader.getGameConfig(FIRST_PLACE).split(',').map(Number);
    if (y !== undefined) this.setMapPos({ x, y, time: 0 });
    // Needs the states from `initBuildUI` and the subscriptions from `listen`, because its result
    // reaches the states through the BUILD_LOCK_TIP event.
    this.updateBuildLockTip();
    this.updateShowEffect();
    BuildData.instance.unlockLand();
    GameEventManager.event(E.BUILD_QUEUE);
    return true;
  }

  private listen(): void {
    // Registers each handler with this map as its `this`, so methods can be passed without binding
    // them.
    const on = (type: E, method: (...args: never[]) => void) => GameEventManager.on(type, this, method, []);
    on(E.BUILD_OPEN_BUILD_UPLEVEL, this.eventOpenBuildUplevelDlg);
    on(E.BUILD_UPDATE, this.eventBuildUpdate);
    on(E.BUILD_LAND_UNLOCK, this.eventLandUnlock);
    on(E.BUILD_REMOVE, this.eventBuildRemove);
    on(E.BUILD_OPEN, this.eventBuildOpen);
    on(E.BUILD_OPEN_FLASH, this.eventBuildOpen);
    on(E.BUILD_SEE_BUILD, this.eventSeeBuild);
    on(E.BUILD_SEE_BUILD_NOTIME, this.eventSeeBuildNoTime);
    on(E.BUILD_SEE_BUILD_OPEN, this.eventSeeBuildOpen);
    on(E.BUILD_SEE_BUILD_LAND, this.eventSeeBuildLand);
    on(E.BUILD_OPEN_MENU, this.eventBuildOpenMenu);
    on(E.BUILD_CLOSE_MENU, this.eventBuildCloseMenu);
    on(E.BUILD_SEE_HARVEST, this.eventBuildHarvest);
    on(E.BUILD_HARVEST, this.onHarvested);
    on(E.BUILD_UPLEVEL, this.onLevelUp);
    on(E.BOOM_UPDATE, this.onProsperity);
    on(E.TECH_UPDATE, this.updateAcademy);
    on(E.TECH_QUEUE, this.updateAcademy);
    on(E.BUILD_CLICK, this.onClicked);
    on(E.BUILD_LOCK_TIP, this.onLockTip);
    on(E.GUIDE_OVER, this.updateBuildKD);
    on(E.PANEL_SHOW_SUCCESS, this.updateShowEffect);
    on(E.PANEL_HIDE_SUCCESS, this.updateShowEffect);
    on(E.HOME_MAP_PLAY_GUIDE_ANI, () => this.scenery.createGuideSoliderAni());
    on(E.HOME_MAP_PLAY_GUIDE_ANI_DESTROY, () => this.scenery.destroyGuideSoliderAni());
    on(E.PLAYER_ATTR_UPDATE_SPECIFY, this.eventPlayerAttrUpdate);
    on(E.EVENT_PUBLIC_TIMER_1S, this.everySecond);
    onRedDotChange(this, this.dotsChanged);
    timer.frameLoop(2, this, this.frameUpdate);
  }

  /**
   * Ends gestures, tweens and animations but keeps the nodes, so that the next `onDisplay` with
   * the same skin can reuse them.
   */
  override onHide(): void {
    this.m_comBuildFunWindow?.onHide();
    super.onHide();
    this.dragging.stop();
    this.onTestMouseUP();
    this.scenery.stop();
    Tween.clearAll(this.m_homeMap);
    for (const node of [...this.m_mapBuildObj.values(), ...this.m_mapBuildStateObj.values()]) node.onHide();
  }

  /**
   * Clearing on the login scene sets `skin` to 0, so the next player's city is built anew even if
   * it has the same skin.
   */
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
    // The empty set spares no plot, so every building, state and plate is disposed of.
    this.dropOtherPlots(new Set());
    // The loaders themselves stay in `BgImg`; `showGround` gives them a new picture later.
    for (const picture of this.BgImg) picture.url = '';
  }

  private showGround(): void {
    for (let part = 0; part < 4; part++) {
      const picture = (this.BgImg[part] ??= this.m_comBgLayer.addChild(new UiLoader()));
      picture.fill = 'stretch';
      // One unit larger than the tile, so neighbours overlap and no gap shows between them at
      // fractional zooms.
      picture.setSize(TILE + 1, TILE + 1);
      // Part 0 is the upper left, part 3 the lower right: 3 % 2 = 1 and floor(3 / 2) = 1 give
      // (2048, 2048). The picture numbers in the URL start at 1.
      picture.setXY((part % 2) * TILE, Math.floor(part / 2) * TILE);
      picture.touchable = false;
      picture.url = ResConfig.getHomeBgUrl(BuildData.instance.m_nSkinID, part + 1);
    }
  }

  // Buildings on the plots

  /** Removes all plots except `landIDs`: another player may have logged in since the map was last shown. */
  private dropOtherPlots(landIDs: Set<number>): void {
    for (const nodes of [this.m_mapBuildObj, this.m_mapBuildStateObj, this.m_mapBuildName]) {
      // Deleting the current entry of a Map inside `for...of` does not make the loop skip others.
      for (const [landID, node] of nodes) {
        if (landIDs.has(landID)) continue;
        node.dispose();
        nodes.delete(landID);
      }
    }
  }

  /**
   * Creates the nodes of a plot on the first call and refreshes them on later ones, so it serves
   * both the first display and each update event.
   */
  private initBuildUI(land: BuildCell): void {
    const { landID } = land;
    let state = this.m_mapBuildStateObj.get(landID);
    if (!state) {
      state = this.states.addChild(new BuildState(landID));
      this.m_mapBuildStateObj.set(landID, state);
    }
    // The building receives its state in the constructor, so the state has to exist first.
    let node = this.m_mapBuildObj.get(landID);
    if (!node) {
      node = this.buildings.addChild(new Build(landID, state));
      this.m_mapBuildObj.set(landID, node);
    }
    state.onDisplay();
    node.onDisplay();
    // Buildings further down the map cover those behind them.
    node.sortingOrder = land.y;
    this.updateBuildName(land);
  }

  /**
   * Creates, updates or removes the plate of a plot. The state of the plot must already be in
   * `m_mapBuildStateObj`, because the red dot is placed through it.
   */
  private updateBuildName(land: BuildCell): void {
    let plate = this.m_mapBuildName.get(land.landID);
    if (!land.temBuild || Number(land.temBuild.type) === TYPE_WITHOUT_PLATE) {
      // Deleting the entry as well lets a later building on this plot get a new plate instead of
      // the disposed one.
      plate?.dispose();
      this.m_mapBuildName.delete(land.landID);
      return;
    }
    if (!plate) {
      plate = UiPackage.createComponent('Home/Com_BuildingName')!;
      plate.name = 'name_BuildName';
      plate
        .getChild('img_plate')
        .onClick(this, (event: PointerInfo) => this.m_mapBuildObj.get(land.landID)?.onClickBuild(land.landID, event));
      this.m_mapBuildName.set(land.landID, plate);
    }
    plate.setXY(land.x + land.nameX, land.y + land.nameY);
    // The right and lower edges decide, so a plate that crosses a middle line counts to the right
    // or below. With x = 1900, width 200 and y = 2500 the sum is 1 + 2 = 3, the lower right
    // quarter.
    const quarter = Number(plate.x + plate.width >= TILE) + 2 * Number(plate.y + plate.height >= TILE);
    if (plate.parent !== this.m_comBuildNameLayer[quarter]) this.m_comBuildNameLayer[quarter].addChild(plate);
    plate.setPage('c_type', land.id === BuildingId.TAVERN);
    const name = plate.getChild('text_name');
    name.text = land.name;
    const ground = plate.getChild('img_plate');
    // The text must be set before this, since its width is measured here. A name 92 wide gives 92
    // + 2 * 14 = 120, and on a plate 200 wide the ground then starts at x = 40.
    ground.width = name.textWidth + 2 * PLATE_EDGE;
    ground.x = (plate.width - ground.width) / 2;
    // The middle of the red dot lies on the plate, so that the plate receives taps on the dot.
    this.m_mapBuildStateObj.get(land.landID)!.placeRedDot(plate.x + (ground.width - PLATE_EDGE) / 2, plate.y);
    plate.getChild('text_level').text = String(land.level);
    // `subfun` is a list separated by commas and is compared entry by entry: "1,2,5" contains "2",
    // but "12" does not.
    const raisable = land.level > 0 && !land.isLockBuild && String(land.temBuild.subfun).split(',').includes('2');
    plate.setPage('c_level', raisable ? 0 : 1);
  }

  /** Shows a hopping hammer over the first empty plot. */
  private updateBuildKD(): void {
    // Called again whenever plots change. The mark is created when it is first needed and
    // afterwards just moved, shown or hidden.
    const plot = BuildData.getBuildInfoByBuildID(BuildingId.FREE_PLOT);
    const shown = !!plot && !SysGameConfig.GUIDE_ONGOING;
    if (shown && !this.m_objKDAni) {
      const mark = UiPackage.createComponent('Home/Button')!;
      mark.name = 'name_kong_id_ani';
      mark.touchable = false;
      mark.getChild('inner').getChild('icon').url = 'ui://Home/icon_remind';
      // Index 0 puts the mark beneath the signs of the buildings.
      this.states.addChildAt(mark, 0);
      this.m_objKDAni = mark;
    }
    const mark = this.m_objKDAni;
    if (!mark) return;
    mark.visible = shown;
    if (!shown) return;
    mark.setXY(plot.x, plot.y);
    const hop = mark.getTransition('t2');
    // Starting it only when it is at rest keeps repeated updates from making the hammer jump back
    // to the start of its hop.
    if (!hop.playing) hop.play(undefined, -1);
  }

  /**
   * Finds the locked plot that needs the lowest player level and announces it, so that each state
   * can tell whether the tip belongs to it.
   */
  private updateBuildLockTip(): void {
    let best = { landID: NONE, unlockLevel: Infinity };
    // Sorting by land ID makes ties predictable: if plots 5 and 9 both need level 12, the strict
    // `<` below keeps plot 5.
    for (const [landID, state] of [...this.m_mapBuildStateObj].sort(([a], [b]) => a - b)) {
      if (state.getState() !== BuildState.STATE_LOCK) continue;
      for (const { type, ok, need_value } of BuildData.getBuildUpLevelNeedItem(landID, true)) {
        if (type === ConditionKind.PLAYER_LEVEL && !ok && need_value < best.unlockLevel)
          best = { landID, unlockLevel: need_value };
      }
    }
    // Without a candidate both fields are `NONE`, so `Infinity` does not reach the listeners.
    GameEventManager.event(E.BUILD_LOCK_TIP, best.landID === NONE ? { landID: NONE, unlockLevel: NONE } : best);
  }

  /**
   * The event carries just an ID; the current data is read from `BuildData`. An unknown ID is
   * ignored.
   */
  private eventBuildUpdate({ landID }: { landID: number }): void {
    const land = BuildData.instance.getBuildInfoByLandID(landID);
    if (!land) return;
    this.initBuildUI(land);
    this.updateBuildKD();
    this.updateAcademy();
    // The new level may be a condition for the next upgrade of other buildings, so update these too.
    this.eventPlayerAttrUpdate();
  }

  private eventLandUnlock(land: BuildCell): void {
    this.initBuildUI(land);
    this.updateBuildKD();
    this.updateMapVisible();
    const node = this.m_mapBuildObj.get(land.landID)!;
    const grove = this.scenery.grove(land.landID);
    // A grove with full opacity fades out before the building appears. One that is already fading
    // is hidden at once instead of starting a second fade.
    if (grove?.visible && grove.alpha === 1) {
      node.alpha = 0;
      // The opacity is set back to 1 together with hiding, so the grove is ready to be shown and
      // faded again.
      const cleared = Callback.of(this, () => Object.assign(grove, { visible: false, alpha: 1 }));
      Tween.to(grove, { alpha: 0 }, FADE_MS, undefined, cleared);
      // The last argument delays the building by the duration of the grove's fade, so the two
      // follow each other and take 2000 ms together.
      Tween.to(node, { alpha: 1 }, FADE_MS, undefined, undefined, FADE_MS);
      return;
    }
    if (grove) grove.visible = false;
    // Reached only when no fade was started.
    if (land.id === BuildingId.FREE_PLOT) node.onPlayTX();
  }

  private eventBuildRemove({ landID }: { landID: number }): void {
    // Brings the plot up to date first, so the removal animation plays over its new content.
    this.eventBuildUpdate({ landID });
    this.m_mapBuildStateObj.get(landID)?.playRemoveAni();
  }

  /**
   * Both values arrive as text. The maps have numeric keys, so the ID must be converted, and a
   * time that is not a number becomes 0.
   */
  private onHarvested({ landID, time }: { landID: string; time: string }): void {
    this.m_mapBuildStateObj.get(Number(landID))?.eventBuildHarvest(Number(time) || 0);
  }

  private onLevelUp({ landID }: { landID: number }): void {
    this.m_mapBuildStateObj.get(landID)?.eventBuildUpLevel();
  }

  /**
   * The event may come without a plot; then there is no state to update.
   */
  private onProsperity(changed?: { landID: number }): void {
    if (changed) this.m_mapBuildStateObj.get(changed.landID)?.eventBoomUpdate();
  }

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

  /**
   * An upgrade calls this through `eventBuildUpdate`, and attribute events call it too. Waiting
   * with `callLater` turns several calls in a frame into one pass over all buildings.
   */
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

  /**
   * Lets other code find a building by its building ID rather than its land ID. Returns null if
   * the player has no such building or the map has no node for it.
   */
  static getBuildObject(buildId: number): Build | null {
    const map = ManageBasis.PanelManage.getPanelById(P.HOME_MAP, false);
    const land = BuildData.getBuildInfoByBuildID(buildId);
    return (land && map?.m_mapBuildObj.get(land.landID)) ?? null;
  }

  isHarvestFlicker(): boolean {
    return [...this.m_mapBuildStateObj.values()].some((state) => state.isHarvestFlicker());
  }

  // Position and zoom

  private get zoom(): number {
    // `setMouseScale` gives both axes the same scale, so one of them is enough.
    return this.m_homeMap.scaleX;
  }

  private resize(): void {
    const map = this.m_homeMap;
    // Keep the middle of the map in the middle of the screen.
    map.setXY(map.x + (stage.width - this.width) / 2, map.y + (stage.height - this.height) / 2);
    // Must follow the shift above, which needs the old size: from width 1000 to 1200 the map moves
    // by 100.
    this.setSize(stage.width, stage.height);
    // The name plates must be sharp at the highest zoom, too.
    const resolution = stage.scale * numberSetting(MOST_ZOOM);
    for (const names of this.m_comBuildNameLayer) names.node.cacheAsTexture({ resolution });
    // The zoom asked for is the present one, but a new screen size changes the limits, so this
    // recalculates them, the drag region and the position.
    this.setMouseScale(this.zoom, stage.width / 2, stage.height / 2);
  }

  /** Zooms around the stage point (`atX`, `atY`). The zoom is limited so that the map always fills the screen. */
  private setMouseScale(wanted: number, atX: number, atY: number): void {
    // Smallest zoom at which the map covers the screen. For 1920 by 1080 it is max(1920 / 4096,
    // 1080 / 4096), about 0.469.
    const fit = Math.max(stage.width / HomeMap.HOME_WIDTH, stage.height / HomeMap.HOME_HEIGHT, 0.1);
    const least = numberSetting(LEAST_ZOOM);
    const most = numberSetting(MOST_ZOOM);
    const map = this.m_homeMap;
    // Must be read before `setScale`, because the getter returns the live scale and the position
    // below needs the old one.
    const before = this.zoom;
    // The lower limits are applied last and win over the upper one: with `most` 1.2 and `fit` 1.5
    // the result is 1.5, so the screen stays filled.
    const zoom = Math.max(Math.min(wanted, most), least, fit);
    map.setScale(zoom, zoom);
    const width = HomeMap.HOME_WIDTH * zoom;
    const height = HomeMap.HOME_HEIGHT * zoom;
    // Range allowed for the position of the map. At zoom 1 on a screen 1920 wide, x runs from 1920
    // - 4096 = -2176 to 0, so neither edge comes inside the screen.
    this.dragging.region = {
      x: stage.width - width,
      y: stage.height - height,
      width: width - stage.width,
      height: height - stage.height,
    };
    // Keeps the map point under (`atX`, `atY`) in place. With map.x = -1000, atX = 500 and a zoom
    // from 1 to 1.1, that point is 1500 and the new x is 500 - 1500 * 1.1 = -1150, before
    // clamping.
    const place = this.dragging.clamp(atX - ((atX - map.x) / before) * zoom, atY - ((atY - map.y) / before) * zoom);
    map.setXY(place.x, place.y);
    this.updateMapVisible();
  }

  /** Moves the view. `x` and `y` are the map coordinates of its upper left corner. */
  setMapPos({ x, y, time = 0 }: { x: number; y: number; time?: number }): void {
    // The map moves against the view: a corner at (1000, 500) with zoom 0.5 puts the map at (-500,
    // -250).
    const place = this.dragging.clamp(-x * this.zoom, -y * this.zoom);
    this.dragging.stop();
    Tween.clearAll(this.m_homeMap);
    if (!time) {
      this.m_homeMap.setXY(place.x, place.y);
      this.updateMapVisible();
      return;
    }
    // Visibility is updated during the move as well as at its end; otherwise buildings that come
    // into view would stay hidden until the tween has finished.
    Tween.to(this.m_homeMap, { ...place }, time, Ease.quadOut, Callback.of(this, this.updateMapVisible)).onUpdate =
      () => this.updateMapVisible();
  }

  /**
   * Moves the view until the map point (`atX`, `atY`) is in the middle of the screen. Returns the duration in
   * milliseconds; 0 if the view is already there.
   */
  lookAtPoint(atX: number, atY: number, ms = SysGameConfig.HOME_MAP_MOVE_TIME): number {
    // Half a screen in map units is subtracted to get the corner. For atX = 2000, a screen 1000
    // wide and zoom 0.5, x is 2000 - 1000 = 1000.
    const x = atX - stage.width / this.zoom / 2;
    const y = atY - stage.height / this.zoom / 2;
    const place = this.dragging.clamp(-x * this.zoom, -y * this.zoom);
    // Compares with the clamped target, so a point near the edge that cannot be centred counts as
    // reached. Callers use the result as a delay and then need not wait for a move that does not
    // happen.
    const time = Math.hypot(place.x - this.m_homeMap.x, place.y - this.m_homeMap.y) > 1 ? ms : 0;
    this.setMapPos({ x, y, time });
    return time;
  }

  private lookAt(land: BuildCell): number {
    return this.lookAtPoint(land.x, land.y);
  }

  /**
   * Distance in map units from the right edge of the view to the right edge of the map. With zoom
   * 1, map.x = -1096 and a screen 1000 wide it is 4096 - 2096 = 2000; at the far right it is 0.
   */
  getMapRightBorder(): number {
    return HomeMap.HOME_WIDTH + (this.m_homeMap.x - stage.width) / this.zoom;
  }

  /**
   * Notifies the main interface that the view has moved. The buttons on the right are hidden while they would cover
   * buildings in the east of the city.
   */
  private checkRightVisible(): void {
    GameEventManager.event(E.HOME_MAP_VIEW_CHANGE);
  }

  /**
   * Hides what lies outside the view. It has to run after each change of position, zoom, open ring
   * or covering panel, since all of these enter into the result.
   */
  updateMapVisible(): void {
    this.checkRightVisible();
    const { zoom } = this;
    // The screen expressed in map coordinates, so that it can be compared directly with the
    // rectangles of buildings and pictures.
    const view = {
      x: -this.m_homeMap.x / zoom,
      y: -this.m_homeMap.y / zoom,
      width: stage.width / zoom,
      height: stage.height / zoom,
    };
    for (const [landID, node] of this.m_mapBuildObj) {
      node.visible = meets(node.getRect(), view);
      // Signs also disappear under a covering panel. A plate disappears while its ring is open or
      // its plot is locked, even though the building itself stays visible.
      const state = this.m_mapBuildStateObj.get(landID);
      if (state) state.visible = node.visible && !this.m_nShowEffectLV;
      const plate = this.m_mapBuildName.get(landID);
      if (plate)
        plate.visible =
          node.visible && landID !== this.m_nBuildFunLandID && state?.getState() !== BuildState.STATE_LOCK;
    }
    for (const picture of this.BgImg) picture.visible = meets(picture, view);
    for (const part of this.scenery.moving)
      for (const thing of part?.children ?? []) if (thing.item) thing.visible = meets(thing, view);
  }

  /** Hides signs and animations while a panel covers the city. */
  private updateShowEffect(): void {
    const level = HomeScenery.isCovered() ? 1 : 0;
    if (level === this.m_nShowEffectLV) return;
    // Stored before `updateMapVisible`, which reads it to show or hide the signs.
    this.m_nShowEffectLV = level;
    for (const part of this.scenery.moving) if (part) part.visible = !level;
    this.updateMapVisible();
  }

  private eventScroll(): void {
    this.updateMapVisible();
    GameEventManager.event(E.HOME_MAP_SCROLL);
  }

  // Taps and gestures

  private onMapClickDown(info: PointerInfo): void {
    // Removes the listeners of an earlier pinch before this touch sets up its own gesture.
    this.onTestMouseUP();
    // A finger on the map takes over from a programmed move that is still running.
    Tween.clearAll(this.m_homeMap);
    GameEventManager.event(E.BUILD_TOUCH_ENABLED, true);
    GameEventManager.event(E.MIANINTERFACE_ONCLICK_OTHER_HIDE_MOVE_GROUP);
    // With a second finger the drag gives way to a pinch. Three or more fingers start neither.
    if (stage.touches.length > 1) {
      this.dragging.stop();
      if (stage.touches.length !== 2) return;
      this.lastDistance = distance();
      stage.on('move', this, this.onTestMouseMove);
      stage.on('up', this, this.onTestMouseUP);
      return;
    }
    this.m_touchDownPoint = { x: info.stageX, y: info.stageY };
    this.dragging.start(info);
    stage.on('move', this, this.onMapClickMove);
    stage.on('up', this, this.onMapClickUP);
  }

  private onMapClickMove(info: PointerInfo): void {
    const from = this.m_touchDownPoint;
    // Small slips of the finger are ignored, so a tap on a building is still treated as a tap.
    if (!from || slipOf(from, info) < DRAG_FROM) return;
    // Measuring starts again from here, so the next report needs a further slip of the same size.
    this.m_touchDownPoint = { x: info.stageX, y: info.stageY };
    this.sendMapMoved();
  }

  /**
   * The end of a touch on the map also closes an open ring, but with a delay, because the same
   * touch may be about to open one.
   */
  private onMapClickUP(): void {
    this.m_touchDownPoint = null;
    stage.off('move', this, this.onMapClickMove);
    stage.off('up', this, this.onMapClickUP);
    this.onDestroyBuildFunLayer();
  }

  private onTestMouseMove(): void {
    if (stage.touches.length !== 2) return;
    const now = distance();
    const [a, b] = stage.touches;
    // Fingers that go from 200 to 260 units apart add 0.06 to the zoom, around the point midway
    // between them.
    this.setMouseScale(this.zoom + ZOOM_PER_UNIT * (now - this.lastDistance), (a.x + b.x) / 2, (a.y + b.y) / 2);
    // Updated even when the zoom has reached a limit, so moving the fingers back takes effect at
    // once.
    this.lastDistance = now;
    this.sendMapMoved();
  }

  private sendMapMoved(): void {
    GameEventManager.event(E.BUILD_TOUCH_ENABLED, false);
    GameEventManager.event(E.HOME_MAP_MOVE, true);
  }

  private onTestMouseUP(): void {
    stage.off('move', this, this.onTestMouseMove);
    stage.off('up', this, this.onTestMouseUP);
  }

  // Ring of buttons around the selected building

  getBuildFunWindow(): BuildFunWindow | null {
    return this.m_comBuildFunWindow;
  }

  /**
   * Moves the view to the plot and opens its ring or building list when the move is over. The
   * delay is 0 if the plot is already in place.
   */
  createBuildFunLayer(land: BuildCell, _unused: unknown = 0, flash = '', targetBuildID = 0): void {
    const time = this.lookAt(land);
    GameEventManager.event(E.BUILD_DELAY_OPEN_MENU, land.landID);
    timer.once(time, this, this.openBuilding, [land, flash, targetBuildID]);
  }

  private openBuilding(land: BuildCell, flash: string, targetBuildID: number): void {
    // Such a plot has nothing to open, although the view has moved to it.
    if (land.id === BuildingId.CLOSED_PLOT) return;
    if (land.id === BuildingId.FREE_PLOT) {
      openPanel(P.BUILD_CREATE_LIST_WND, { data: land, targetBuildID });
      return;
    }
    // Created on first use and then kept for all plots; `show` fills it for the given one.
    const ring = (this.m_comBuildFunWindow ??= Object.assign(new BuildFunWindow(), {
      name: HomeMap.NAME_BUILD_FUN_LAYER,
    }));
    // The tap that opens the ring is also a tap on the map, which has scheduled `closeUnlessMoved` for the ring: cancel
    // that.
    timer.clear(ring, closeUnlessMoved);
    // As a child of the map the ring scrolls and zooms with the city, and it can be placed with
    // the map coordinates of the plot.
    this.m_homeMap.addChild(ring);
    ring.setXY(land.x, land.y);
    ring.setBuildFlash(flash);
    ring.show(land);
  }

  private onDestroyBuildFunLayer(): void {
    // Passes the land that the ring has now, so the delayed call can tell whether it was opened
    // elsewhere in between. The ring is also the caller of the timer, which `openBuilding` needs
    // to cancel it.
    if (this.m_comBuildFunWindow?.visible && this.m_comBuildFunWindow.land)
      timer.callLater(this.m_comBuildFunWindow, closeUnlessMoved, [
        this.m_comBuildFunWindow,
        this.m_comBuildFunWindow.land,
      ]);
  }

  private eventBuildOpenMenu(landID: number): void {
    this.markRing(landID);
  }

  private eventBuildCloseMenu(): void {
    this.markRing(NONE);
  }

  private markRing(landID: number): void {
    // Must be set before `updateMapVisible`, which hides the plate of this plot. `NONE` matches no
    // plot, so the same loops remove every mark.
    this.m_nBuildFunLandID = landID;
    for (const [id, node] of this.m_mapBuildObj) node.highlight(id === landID);
    for (const [id, state] of this.m_mapBuildStateObj) state.setRing(id === landID);
    this.updateMapVisible();
  }

  // Events that move the view to a building

  /**
   * Shows a building and opens its ring of buttons. `target`: a land id, optionally followed by "_" and the number of
   * the button to highlight.
   */
  private eventBuildOpen(target: number | string): void {
    // "12_3" selects plot 12 and button "btn_fun3". For a plain 12, `button` is undefined and
    // `flash` falls back to its default.
    const [landID, button] = String(target).split('_');
    this.eventSeeBuildOpen(Number(landID), button && `btn_fun${button}`);
  }

  private eventSeeBuildOpen(landID: number, flash = '', open = true, harvest = false, targetBuildID = 0): void {
    const land = BuildData.instance.getBuildInfoByLandID(landID);
    if (!land) return;
    // A building whose `subfun` is "0" is just moved into view. A plot without a template does not
    // match this and goes on to `createBuildFunLayer`.
    if (!open || land.temBuild?.subfun === '0') this.lookAt(land);
    else this.createBuildFunLayer(land, 0, flash, targetBuildID);
    // Start the highlight later, because the end of the tap that caused this event would stop the highlight at once.
    const state = this.m_mapBuildStateObj.get(landID);
    if (harvest && state) timer.callLater(state, state.setHarvestFlicker, [true]);
  }

  private eventSeeBuild(buildId: number): void {
    const land = BuildData.getBuildInfoByBuildID(buildId);
    if (land) this.lookAt(land);
  }

  private eventSeeBuildNoTime(buildId: number): void {
    const land = BuildData.getBuildInfoByBuildID(buildId);
    // A duration of 0 makes the view jump instead of glide.
    if (land) this.lookAtPoint(land.x, land.y, 0);
  }

  private eventSeeBuildLand(landID: number): void {
    const land = BuildData.instance.getBuildInfoByLandID(landID);
    if (land) this.lookAt(land);
  }

  private eventBuildHarvest(): void {
    const lands = BuildData.instance.getLandList();
    // Prefers a plot that can be harvested now, then any resource building, then a free plot where
    // one could be built.
    const land =
      lands.find((one) => one.isHarvest()) ??
      lands.find(({ id }) => id >= BuildingId.FARM && id <= BuildingId.IRON_MINE) ??
      lands.find(({ id }) => id === BuildingId.FREE_PLOT);
    if (!land) return;
    // Moves the view without opening the ring. The highlight appears only if there is something to
    // harvest.
    this.eventSeeBuildOpen(land.landID, '', false, land.isHarvest());
    this.m_mapBuildObj.get(land.landID)?.promptFullStore();
  }

  private eventOpenBuildUplevelDlg(buildId: number): void {
    const land = BuildData.getBuildInfoByBuildID(buildId);
    if (land) {
      // `lookAt` starts the move at once and returns its duration, so the dialog opens when the
      // building has come into view.
      timer.once(this.lookAt(land), this, () => openPanel(P.BUILD_UPLEVEL_DLG, { id: land.id, landID: land.landID }));
    } else if (buildId >= BuildingId.FARM && buildId <= BuildingId.IRON_MINE) {
      // The player does not have this resource building yet, so the list of buildings opens for a
      // free plot, with the wanted one passed as its target.
      const empty = BuildData.getBuildInfoByBuildID(BuildingId.FREE_PLOT);
      if (empty) this.createBuildFunLayer(empty, 0, '', buildId);
      else prompt(NO_FREE_PLOT_TEXT);
    }
  }
}

/** Closes the ring of buttons, unless the same tap has closed the ring already or opened it for another building. */
function closeUnlessMoved(ring: BuildFunWindow, land: BuildCell): void {
  if (ring.land === land) ring.onHide();
}

/**
 * Needs at least two touches, otherwise `b` is undefined and this throws. Both callers check for
 * exactly two first.
 */
function distance(): number {
  const [a, b] = stage.touches;
  return Math.hypot(a.x - b.x, a.y - b.y);
}

interface Rect {
  x: number;
  y: number;
  width: number;
  height: number;
}

/**
 * Tells whether two rectangles overlap. Shared edges do not count: a building from x = 900 to 1000
 * is outside a view that starts at 1000.
 */
const meets = (a: Rect, b: Rect) =>
  a.x < b.x + b.width && a.x + a.width > b.x && a.y < b.y + b.height && a.y + a.height > b.y;
