import type { PointData } from 'pixi.js';
import { BattleConfig } from '../battle/sim/BattleConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameConfig } from '../core/GameConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { cityName } from '../core/names';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { SceneType } from '../core/SceneType';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { Ease } from '../engine/Ease';
import type { PointerInfo } from '../engine/Input';
import { slipOf } from '../engine/slipOf';
import { stage } from '../engine/Stage';
import { timer } from '../engine/Timers';
import { Tween } from '../engine/Tween';
import { UiComponent } from '../engine/ui/UiComponent';
import type { UiMovieClip } from '../engine/ui/UiMovieClip';
import type { UiObject } from '../engine/ui/UiObject';
import { UiPackage } from '../engine/ui/UiPackage';
import type { Rect as Area } from '../fieldmap/grid';
import { CharData } from '../player/CharData';
import { ComponentBasis } from '../ui/framework/ComponentBasis';
import { MapDrag } from '../ui/framework/MapDrag';
import { isTruce } from './isTruce';
import { MapTiles, type Rect } from './MapTiles';
import { WMap_City } from './WMap_City';
import type { CityRow } from './WMapCityClass';
import { WMapCitySelectData } from './WMapCitySelectData';
import { WorldMapData } from './WorldMapData';
import { rowsFrom } from './rules';

const SCALE_SETTING = 105029;
const RESET_MESSAGE_SETTING = 915043;
const NO_CITY_LEFT_TEXT = 501060;
/** Pixels beyond the edges of the screen in which cities and tiles are already created. */
const MARGIN = 120;
/** Number of city nodes that always exist, visible or not. They are reused while the player drags the map. */
const READY_NODES = 6;
const PIXELS_PER_MS = 2.5;
const LONGEST_MOVE_MS = 700;
/** A press that moves farther than this, in pixels of the page, is a drag. */
const CLICK_TOLERANCE = 10;
/** Distance from the middle of the screen, in pixels of the map, within which a city counts as already shown. */
const NEAR_PIXELS = 50;
/** City in the middle of the screen when the player has won the whole campaign. */
const CENTRE_CITY = 11;
/** Side cities have the ids 1001, 1002, … and 2001, 2002, …. */
const SIDE_CITY_GROUPS = [1000, 2000];
const MOST_CITIES_IN_GROUP = 99;
const NO_CITY = -1;
const FIRST_CITY = 1;
/** Cities that demons take back in a world event, in this order. */
const RESET_CITIES = [1, 2, 3, 4, 5, 9];
const MS_BETWEEN_RESETS = 900;
const MS_BETWEEN_CITY_UPDATES = 300;
const MS_BETWEEN_OPENING_CHECKS = 500;
/** Clouds drift this far while they disappear. */
const CLOUD_DRIFT_PIXELS = 200;
const CLOUD_DRIFT_MS = 1000;
/** Animation in which a new city appears. */
const OPENING = { scale: 0.75, centre: { x: 482.56, y: 442.68 }, msUntilCityAppears: 250 };
/** Groups of the main interface that can cover the names of cities. */
const BUTTON_GROUPS = ['com_player_head', 'gro_menu_up', 'gro_menu_down'];

/** Cities beside the campaign. Each opens when the player has cleared the city before it. */
function sideCities(): CityRow[] {
  return SIDE_CITY_GROUPS.flatMap((group) =>
    rowsFrom(group + 1, (id) => TemplateReader.getTemplateById(TemplateReader.CITY, id)).slice(0, MOST_CITIES_IN_GROUP),
  );
}

/** Map of cities that the player can drag. Only the tiles and cities near the screen exist. */
export class WorldMap extends ComponentBasis {
  static inst: WorldMap | null = null;
  /** Index in `WorldMapData.PreCityData` of the last city whose opening animation was shown. */
  static OpenCityIDX: number | undefined;
  /** Index in `WorldMapData.PreCityData` of the last city whose tribute (reward for clearing cities) was shown. */
  static OpenCityIDX2: number | undefined;
  /** Id of the city that the player has chosen, or `NO_CITY`. */
  static CurrSelectCityID = NO_CITY;
  /** City to which the map moves as soon as it can. */
  static JumpToCity: number | undefined;
  /** Whether the menu of `JumpToCity` opens. */
  static JumpToSelect = false;
  static JumpToCityAnim = true;
  /** True while the map moves to a city. */
  static IsMoveToCity = false;
  /** True from the end of `RecoverCity` to the next press on the map. */
  static RecoverAniShow = false;
  /** Upper left corner of the part of the map that the player can reach. */
  static DragPos: PointData = { x: 0, y: 0 };
  /** All positions that `m_WorldDragMap` can have. */
  static DragRegion = { x: 0, y: 0, width: 0, height: 0 };
  /** Hidden city nodes, to be reused. */
  static readonly CityHideArr: WMap_City[] = [];
  /** Point of the screen where the current press began. */
  static mMapIsMoveP: PointData = { x: 0, y: 0 };

  /** Visible city nodes by city id. */
  readonly CityShowMap = new Map<number, WMap_City>();
  /** Ids of cities that are shown even if they are off the screen or not open yet. */
  SpecialCityID = new Set<number>();
  CurrShowRect: Rect = { left: 0, top: 0, right: 0, bottom: 0 };
  /** True while an animation is running, in which the player cannot choose a city. */
  MapSpecialEffects = false;
  readonly CurrCityResrtArr = RESET_CITIES;
  /** Index in `RESET_CITIES` of the city over which flames were shown last; -1 before the first. */
  CurrCityResrtNum = -1;
  SelectCityNode: WMap_City | null = null;
  readonly m_WorldDragMap = new UiComponent();
  readonly m_WorldMap = WorldMapData.WMapCom;
  private readonly tiles = new MapTiles(this.m_WorldMap);
  private m_CityOpenAin: UiMovieClip | null = null;
  private readonly dragging = new MapDrag(this.m_WorldDragMap, () => this.UpDataAllCityMove(true));
  private lastVisibleSize: { width: number; height: number } | null = null;
  /** Areas of the screen that buttons of the main interface cover. */
  private buttonAreas: Area[] = [];

  // Methods that other game features call

  /**
   * Moves the map to a city, and with `select` also opens its menu or its stages. If the map is not visible yet, this
   * happens when the player enters it.
   */
  static MapMoveToCity(cityId: number, select = false, animate = true, hidePanels = false): void {
    if (hidePanels) ManageBasis.PanelManage.hideAllNoMainUI();
    const map = WorldMap.inst;
    // While an animation is running, the city is only stored. `followJump` moves the map after the animation.
    if (!map || map.MapSpecialEffects) {
      WorldMap.JumpToCity = cityId;
      WorldMap.JumpToSelect = select;
      WorldMap.JumpToCityAnim = animate;
    } else if (select) map.SelectCity(cityId, animate);
    else map.MoveToCity(cityId);
  }

  /** Opens the next city of the campaign. If the map is not visible, its opening animation is skipped for good. */
  static unLockCity(animate = true): void {
    if (!WorldMap.inst) WorldMap.markAsShown(WorldMapData.getMaxCityPid());
    else if (!ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.MAP_PEOPLERTRIBUTE)) WorldMap.inst.unLockCity(animate);
  }

  /** Whether the player has reached a new city of the campaign that the map has not opened yet. */
  static get hasCityToOpen(): boolean {
    return (WorldMap.OpenCityIDX ?? 0) < WorldMapData.getMaxCityPid();
  }

  /** Whether the map is opening the next city, or will open it as soon as no window covers the map. */
  static get isOpeningCity(): boolean {
    const hasNextCity = WorldMapData.getMaxCityPid() < WorldMapData.PreCityData.length;
    return !!WorldMap.inst && hasNextCity && WorldMap.hasCityToOpen;
  }

  /** Notes that the opening and the tribute of each city up to this index of `PreCityData` were shown. */
  private static markAsShown(place: number): void {
    WorldMap.OpenCityIDX = place;
    WorldMap.OpenCityIDX2 = place;
  }

  /** Enters the world map, and opens the hero stages of the last cleared city. */
  static openMaxHeroFighting(): void {
    const reloadsMap = false;
    ManageBasis.SceneManage.changeScene(
      SceneType.WMAP,
      reloadsMap,
      Callback.of(null, () => {
        const cityId = WorldMapData.getMaxCityClearanceId();
        if (!cityId) {
          console.debug('no city is cleared yet');
          return;
        }
        const map = WorldMap.inst;
        // The animation of a new city moves the map itself.
        const isAnimated = map?.MapSpecialEffects;
        if (!isAnimated) map?.MoveToCity(cityId, false);
        openPanel(PanelManageIdx.MAP_HEROFIGHTING, { cityId });
      }),
    );
  }

  /** Forgets everything when the player logs out. */
  static clearData(): void {
    WorldMap.CurrSelectCityID = NO_CITY;
    WorldMap.OpenCityIDX = undefined;
    WorldMap.OpenCityIDX2 = undefined;
    WorldMap.JumpToCity = undefined;
    WorldMap.JumpToSelect = false;
    WorldMap.JumpToCityAnim = true;
    WMap_City.Attack_City_ID.clear();
    WMap_City.Attack_City_ID2.clear();
  }

  constructor() {
    super();
    WorldMap.inst = this;
    this.name = 'WorldMap';
    this.opaque = false;
    WorldMapData.inst.MapMove = false;
    this.m_WorldDragMap.name = 'WDragMap';
    this.m_WorldDragMap.opaque = false;
    // The component is reused at each visit of the map.
    this.m_WorldMap.offAll();
    this.m_WorldDragMap.addChild(this.m_WorldMap);
    this.addChild(this.m_WorldDragMap);
    this.listenToPresses();
    stage.on('resize', this, this.resize);
    if (WorldMap.OpenCityIDX === undefined) WorldMap.markAsShown(WorldMapData.getMaxCityPid());
    WorldMap.CurrSelectCityID = this.allCleared
      ? CENTRE_CITY
      : (WorldMapData.getPreCityData(WorldMap.OpenCityIDX!)?.id ?? NO_CITY);
  }

  /** Shows the map when the player enters it: at the city that was requested before, or else at the current one. */
  override onDisplay(): boolean {
    this.resize();
    timer.loop(MS_BETWEEN_CITY_UPDATES, this, this.UpDataAllCityType);
    this.UpDataAllCityType();
    timer.frameOnce(1, this, this.UpDataAllCityMove);
    this.setCloudVisible(true);
    if (WorldMap.JumpToCity === undefined) this.centreCity(WorldMap.CurrSelectCityID);
    else this.followJump();
    // Shows the gifts of a city that the player has cleared since his last visit.
    this.ShowCityOpenAni();
    // Opens the next city of the campaign when no window covers the map.
    GameEventManager.on(GameEventType.SCENE_JUMP_ANIMATION_HIDE, this, this.waitToOpen);
    GameEventManager.on(GameEventType.CITY_LV_UPDATE, this, this.showLevelChange);
    GameEventManager.on(GameEventType.CITY_OFFICER_GRACE, this, this.UpDataAllCityGrace);
    return true;
  }

  /** Moves to the city that was requested while the map could not move. */
  private followJump(): void {
    const { JumpToCity: city, JumpToSelect: select, JumpToCityAnim: animate } = WorldMap;
    if (city === undefined) return;
    WorldMap.JumpToCity = undefined;
    WorldMap.JumpToSelect = false;
    WorldMap.JumpToCityAnim = true;
    if (select) this.SelectCity(city, animate);
    else this.centreCity(city);
  }

  /** Shows a city without an animation. Its surroundings appear a frame later, when the map is on the stage. */
  private centreCity(cityId: number): void {
    const isAnimated = false;
    const updatesNow = false;
    this.MoveToCity(cityId, isAnimated, null, updatesNow);
  }

  private get allCleared(): boolean {
    return WorldMapData.getMaxCityClearancePid() >= SysGameConfig.WORLD_MAP_CITY_MAX_NUMBER;
  }

  // Position and size of the map

  private get mapScale(): number {
    return (
      Math.min(stage.width / GameConfig.width, stage.height / GameConfig.height) * (numberSetting(SCALE_SETTING) || 1)
    );
  }

  /** Size of the visible part of the map, in its own pixels. */
  private get visibleSize(): { width: number; height: number } {
    return { width: stage.width / this.mapScale, height: stage.height / this.mapScale };
  }

  /** Scales the map to the screen, and limits it to the part that the player can reach with his progress. */
  resize(): void {
    const scale = this.mapScale;
    this.setScale(scale, scale);
    this.limitTo(reachablePart());
    this.keepCentre(this.visibleSize);
    this.UpDataAllCityMove();
  }

  /** Cuts the map to a part of it, outside which the player cannot drag it. */
  private limitTo({ x, y, width, height }: Area): void {
    WorldMap.DragPos = { x, y };
    const allowedPositions = this.positionsFor(width, height);
    this.dragging.region = allowedPositions;
    WorldMap.DragRegion = allowedPositions;
    // Moves the upper left corner of the part to the origin.
    this.m_WorldMap.findChild('back')?.setXY(-x, -y);
    WorldMapData.WMapCloudCom?.setXY(-x, -y);
    this.m_WorldMap.setSize(width, height);
  }

  /** The player can drag a map of this size to the left and up, as far as it is larger than the screen. */
  private positionsFor(mapWidth: number, mapHeight: number): Area {
    const screen = this.visibleSize;
    const hiddenWidth = Math.max(0, mapWidth - screen.width);
    const hiddenHeight = Math.max(0, mapHeight - screen.height);
    // `0 - hiddenWidth` avoids -0, which `-hiddenWidth` can be.
    return { x: 0 - hiddenWidth, y: 0 - hiddenHeight, width: hiddenWidth, height: hiddenHeight };
  }

  /** Moves the map so that its centre stays the same when the size of the screen changes. */
  private keepCentre(newSize: { width: number; height: number }): void {
    const oldSize = this.lastVisibleSize ?? newSize;
    this.lastVisibleSize = newSize;
    const place = this.dragging.clamp(
      this.m_WorldDragMap.x + (newSize.width - oldSize.width) / 2,
      this.m_WorldDragMap.y + (newSize.height - oldSize.height) / 2,
    );
    this.m_WorldDragMap.setXY(place.x, place.y);
  }

  /** Visible part of the map in its own pixels, with a margin in pixels of the screen on each side. */
  private shownRect(margin: number): Rect {
    const { x: left, y: top } = this.mapPointAt(-margin, -margin);
    const { x: right, y: bottom } = this.mapPointAt(stage.width + margin, stage.height + margin);
    return { left, top, right, bottom };
  }

  /** The point of the map that lies at this point of the screen. */
  private mapPointAt(screenX: number, screenY: number): PointData {
    const { DragPos: partStart } = WorldMap;
    const { x, y } = this.m_WorldDragMap;
    return { x: partStart.x - x + screenX / this.mapScale, y: partStart.y - y + screenY / this.mapScale };
  }

  /** Shows the cities and tiles near the screen, and removes all others. Called whenever the map has moved. */
  UpDataAllCityMove(dragged = false): void {
    this.CurrShowRect = this.shownRect(MARGIN);
    const hasNewCity = this.updateNodes();
    // `UpDataAllCityType` draws the new cities, and also hides names below buttons.
    if (hasNewCity) this.UpDataAllCityType();
    else this.hideNamesBelowButtons();
    this.tiles.show(this.shownRect(0), WorldMap.DragPos);
    // Restarts the time after which a hand points to the missions of an idle player.
    if (dragged && CharData) CharData.m_nWorldNoOperTime = 0;
    GameEventManager.event(GameEventType.WORLDMAP_MOVE2);
  }

  /** Creates, moves and removes the nodes of all cities. Returns whether a city has come into view. */
  private updateNodes(): boolean {
    while (WorldMap.CityHideArr.length + this.CityShowMap.size < READY_NODES)
      WorldMap.CityHideArr.push(this.makeNode());
    let hasNewCity = false;
    for (let id = 1; id <= SysGameConfig.WORLD_MAP_CITY_MAX_NUMBER; id++)
      if (this.updateNode(id, hasOpened(id))) hasNewCity = true;
    for (const { id, preCity: cityBefore } of sideCities())
      if (this.updateNode(id, WorldMapData.getCityIsClearance(cityBefore))) hasNewCity = true;
    return hasNewCity;
  }

  /** Places the node of a city that is open and near the screen, and removes any other. Returns whether it is new. */
  private updateNode(cityId: number, isOpen: boolean): boolean {
    const { x, y } = WorldMapData.getCityPos(cityId);
    const { left, right, top, bottom } = this.CurrShowRect;
    const isNear = x >= left && x <= right && y >= top && y <= bottom;
    // `SpecialCityID`: cities that an animation or the tutorial shows, even under clouds or off the screen.
    const isShown = this.SpecialCityID.has(cityId) || (isOpen && isNear);
    const existingNode = this.CityShowMap.get(cityId);
    if (!isShown) {
      if (existingNode) this.release(cityId, existingNode);
      return false;
    }
    const node = existingNode ?? this.takeNode(cityId);
    node.setXY(x - WorldMap.DragPos.x, y - WorldMap.DragPos.y);
    if (!existingNode) node.onDisplay();
    return !existingNode;
  }

  /** Reuses a hidden node for a city that comes into view. */
  private takeNode(cityId: number): WMap_City {
    const node = WorldMap.CityHideArr.pop() ?? this.makeNode();
    node.visible = true;
    node.WMapSelectCityHan = (id) => {
      // The player has chosen a city himself, so the button that a link wanted to highlight is obsolete.
      WMapCitySelectData.WMapComFlash = '';
      this.SelectCity(id);
    };
    WorldMapData.WMapCityCom.addChild(node);
    node.initCity(cityId);
    this.CityShowMap.set(cityId, node);
    return node;
  }

  private makeNode(): WMap_City {
    const node = new WMap_City();
    WorldMapData.WMapCityCom.addChild(node);
    node.onHide();
    node.visible = false;
    return node;
  }

  private release(cityId: number, node: WMap_City): void {
    node.onHide();
    node.visible = false;
    WorldMap.CityHideArr.push(node);
    this.CityShowMap.delete(cityId);
  }

  // Redrawing the state of the cities

  /** Updates owner, warnings and rewards of the visible cities, several times a second. */
  UpDataAllCityType(): void {
    const gate = FunctionManage.inst;
    const state = {
      legionOpen: gate.IsOpen(FunctionManageIdx.LEGION),
      cityWarOpen: gate.IsOpen(FunctionManageIdx.MAP_CITY_FIGHTING),
      heroFightOpen: gate.IsOpen(FunctionManageIdx.WMAP_HEROFIGHTING),
      cleared: WorldMapData.getMaxCityClearancePid(),
      isAnimated: this.MapSpecialEffects,
      selected: WorldMap.CurrSelectCityID,
      time: CharData.time,
      recovered: WorldMap.RecoverAniShow,
      truce: isTruce(),
      seasonOpen: !!ManageBasis.CrossServerLogic?.isCrossService(),
    };
    for (const node of this.CityShowMap.values()) node.UpDataCity(state);

    // Names of cities do not show through the buttons of the interface.
    this.buttonAreas = this.findButtonAreas();
    this.hideNamesBelowButtons();
    // The open menu of a city shows its state too.
    const { PanelManage } = ManageBasis;
    if (PanelManage.IsPanelShow(PanelManageIdx.MAP_CITYOPERATIONG))
      PanelManage.getPanelById(PanelManageIdx.MAP_CITYOPERATIONG)?.UpData();
  }

  private hideNamesBelowButtons(): void {
    for (const node of this.CityShowMap.values()) node.hideNameBelow(this.buttonAreas);
  }

  private findButtonAreas(): Area[] {
    if (!ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.MAIN_INTERFACE)) return [];
    return BUTTON_GROUPS.flatMap((group) => ManageBasis.classes.MainInterface.getRect(group) ?? []);
  }

  /** Called when other cities pay their officers more. */
  UpDataAllCityGrace(): void {
    for (const node of this.CityShowMap.values()) node.VarietyItem();
  }

  /** Plays an effect over a city that has lost levels. */
  private showLevelChange(cityId: number): void {
    const node = this.CityShowMap.get(cityId);
    const { playEffect } = ManageBasis.classes.BattleEffectPlay;
    // The last argument plays the effect even in the simple display, which skips other effects.
    if (node) playEffect(BattleConfig.EFF_CITY_SINKS, [this.m_WorldMap.node], node.x, node.y, 0, true, 0, null, false);
  }

  // Moving the map to a city

  /** Position of the map at which the city is in the middle of the screen, or as near to it as the edges allow. */
  private mapPositionFor(cityId: number): PointData | null {
    if (!TemplateReader.getTemplateById(TemplateReader.CITY, cityId)) return null;
    const place = WorldMapData.getCityPos(cityId);
    const { width, height } = this.visibleSize;
    return this.dragging.clamp(width / 2 - (place.x - WorldMap.DragPos.x), height / 2 - (place.y - WorldMap.DragPos.y));
  }

  /**
   * Moves the map so that a city is in the middle of the screen, and then runs `onArrival`. Without an animation, cities
   * and tiles appear at once. `updatesNow` is false if the map is not on the stage yet: they appear a frame later.
   */
  MoveToCity(cityId: number, animate = true, onArrival: (() => void) | null = null, updatesNow = true): void {
    const target = this.mapPositionFor(cityId);
    if (!target) return;
    const map = this.m_WorldDragMap;
    this.dragging.stop();
    this.stopMoveToCity();
    if (!animate) {
      map.setXY(target.x, target.y);
      if (updatesNow) this.UpDataAllCityMove(true);
      else timer.frameOnce(1, this, this.UpDataAllCityMove, [true]);
      onArrival?.();
      return;
    }
    this.slideTo(target, onArrival);
  }

  /** Moves the map to a position in an animation, and then runs `onArrival`. */
  private slideTo(target: PointData, onArrival: (() => void) | null): void {
    const map = this.m_WorldDragMap;
    WorldMap.IsMoveToCity = true;
    const distance = Math.hypot(target.x - map.x, target.y - map.y);
    const tween = Tween.to(
      map,
      { x: target.x, y: target.y },
      Math.min(distance / PIXELS_PER_MS, LONGEST_MOVE_MS),
      Ease.linear,
      Callback.of(this, () => {
        onArrival?.();
        WorldMap.IsMoveToCity = false;
      }),
    );
    tween.onUpdate = () => this.UpDataAllCityMove(true);
  }

  UpMoveToCity(): void {
    WorldMap.MapMoveToCity(WorldMapData.getMaxCityId());
  }

  /** Whether the map is already at a position, or nearly. */
  private isNear(position: PointData): boolean {
    const { x, y } = this.m_WorldDragMap;
    return Math.abs(position.x - x) < NEAR_PIXELS && Math.abs(position.y - y) < NEAR_PIXELS;
  }

  /**
   * Called for a tap on the button to the next city of the campaign: moves the map there. If the map is already there,
   * the city's stages open, or a window with ways to reach the level that the city needs.
   */
  RecoverCity(): void {
    if (WorldMapData.inst.MapMove || this.MapSpecialEffects) return;
    const nextCity = WorldMapData.PreCityData[WorldMapData.getMaxCityPid()];
    if (!nextCity) {
      prompt(NO_CITY_LEFT_TEXT);
      return;
    }
    closeTutorialMask();
    const { id, openlv: neededLevel } = nextCity;
    const isLevelTooLow = CharData.lv < neededLevel;
    const target = this.mapPositionFor(id);
    if (!target) return;
    const isThere = this.isNear(target);
    if (isThere && isLevelTooLow) {
      this.showLevelSources(nextCity);
      return;
    }
    if (isThere) this.ShowCityUi(id);
    // The city is chosen on arrival. Even a map that is nearly there may have a few pixels to go.
    const isAnimated = true;
    this.MoveToCity(id, isAnimated, () => this.chooseNextCity(nextCity, isLevelTooLow));
  }

  /** Marks the next city as chosen when the map has arrived there. */
  private chooseNextCity({ id, openlv: neededLevel, name }: CityRow, isLevelTooLow: boolean): void {
    WorldMap.CurrSelectCityID = id;
    WorldMap.RecoverAniShow = true;
    this.UpDataAllCityMove();
    if (isLevelTooLow) prompt(Text.LEVEL_UNLOCKS_CITY, neededLevel, name);
  }

  /** Opens a window with ways to gain experience, because the player's level is too low for a city. */
  private showLevelSources(city: CityRow): void {
    openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, {
      itemID: GameDataConfig.RESOURCE_ID_EXP,
      memo: TemplateReader.getLanguageById(Text.LEVEL_UNLOCKS, [city.openlv, city.name]),
    });
  }

  // Dragging the map

  private listenToPresses(): void {
    this.m_WorldMap.on('down', this, this.startDragging);
    stage.on('up', this, this.endDragging);
  }

  /** Called when the player presses the map. */
  private startDragging(info: PointerInfo): void {
    const hasSecondFinger = stage.touches.length > 1;
    if (hasSecondFinger) {
      // Two fingers do not move the map: `MapDrag.start` only stops it then.
      this.dragging.start(info);
      return;
    }
    this.stopMoveToCity();
    // The player may now leave the city to which `RecoverCity` has moved the map.
    WorldMap.RecoverAniShow = false;
    this.dragging.start(info);
    this.measureMovementFrom(info);
    // A press on the map closes the open menus of the main interface.
    GameEventManager.event(GameEventType.MIANINTERFACE_ONCLICK_OTHER_HIDE_MOVE_GROUP);
  }

  /** From now on, `noteMovement` checks how far the finger has moved from this point. */
  private measureMovementFrom({ stageX, stageY }: PointerInfo): void {
    WorldMap.mMapIsMoveP = { x: stageX, y: stageY };
    stage.on('move', this, this.noteMovement);
  }

  private stopMoveToCity(): void {
    Tween.clearAll(this.m_WorldDragMap);
    WorldMap.IsMoveToCity = false;
  }

  /** Notes that a press has become a drag, so that its end does not choose a city. A second finger stops the drag. */
  private noteMovement(info: PointerInfo): void {
    const hasSecondFinger = stage.touches.length > 1;
    if (hasSecondFinger) {
      this.dragging.stop();
      return;
    }
    const { mMapIsMoveP: pressedAt } = WorldMap;
    const isStillClick = slipOf(pressedAt, info) <= CLICK_TOLERANCE;
    if (WorldMapData.inst.MapMove || isStillClick) return;
    WorldMapData.inst.MapMove = true;
    GameEventManager.event(GameEventType.WORLDMAP_MOVE);
  }

  /** Ends the drag a frame later, so that the click at its end chooses no city. */
  private endDragging(): void {
    stage.off('move', this, this.noteMovement);
    timer.frameOnce(1, this, this.endMove);
  }

  private endMove(): void {
    WorldMapData.inst.MapMove = false;
  }

  /** Turns the player's input on the map off during animations, and on again. */
  setMapEvent(enable: boolean): void {
    if (WorldMap.inst !== this) return;
    this.dragging.stop();
    this.m_WorldMap.off('down', this, this.startDragging);
    stage.off('up', this, this.endDragging);
    stage.off('move', this, this.noteMovement);
    this.touchable = enable;
    if (enable) this.listenToPresses();
  }

  // Choosing a city

  /** Moves the map to a city that the player has chosen, and then opens its menu or its stages. */
  SelectCity(cityId: number, animate = true): void {
    if (WorldMapData.inst.MapMove || this.MapSpecialEffects) return;
    closeTutorialMask();
    const city = TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
    if (!city) return;
    // The player may always return to a city in which he has won a stage.
    const hasWonStage = (WorldMapData.WCityDataS.get(cityId)?.commStarAll ?? 0) > 0;
    const isLevelTooLow = !hasWonStage && CharData.lv < city.openlv;
    if (isLevelTooLow) this.showLevelSources(city);
    this.MoveToCity(cityId, animate, isLevelTooLow ? null : () => this.ShowCityUi(cityId));
    WorldMap.CurrSelectCityID = cityId;
  }

  /** Opens the menu of a city whose campaign stages are all won, or else the window with these stages. */
  ShowCityUi(cityId: number): void {
    if (this.MapSpecialEffects) return;
    this.SelectCityNode = this.CityShowMap.get(cityId) ?? null;
    // Button to which a link leads the player. If this button is in the window with the stages, he needs no menu.
    const linkedButton = WMapCitySelectData.WMapComFlash;
    const hasMenu = WorldMapData.allStagesWon(cityId) && !leadsToStages(linkedButton, cityId);
    if (hasMenu) openPanel(PanelManageIdx.MAP_CITYOPERATIONG, { cityID: cityId, cityObj: this.SelectCityNode });
    else this.showStages(cityId, linkedButton);
    guideDone();
  }

  /** Opens the window with the campaign stages of a city, where a button may blink. */
  private showStages(cityId: number, buttonToHighlight: string): void {
    // The city's hero can be fought only when all stages of the city are won, so no button blinks before.
    const isCleared = WorldMapData.getCityIsClearance(cityId);
    openPanel(PanelManageIdx.MAP_CITYHEROUI, { CityID: cityId, flash: isCleared ? buttonToHighlight : '' });
    WMapCitySelectData.WMapComFlash = '';
    if (buttonToHighlight === 'btn_hero' && !isCleared) prompt(Text.CLEAR_STAGE_FIRST, cityName(cityId));
  }

  // Animations of the map

  /** Covers the cities that are not open yet with clouds. With `show` false, hides all clouds. */
  setCloudVisible(show: boolean): void {
    const clouds = WorldMapData.WMapCloudCom;
    if (!clouds) return;
    for (const city of WorldMapData.PreCityData) {
      const cloud = city.cloud && clouds.findChild(city.cloud);
      if (!cloud) continue;
      cloud.visible = show && !hasOpened(city.id);
      if (show) cloud.alpha = 1;
    }
  }

  /** Shows the gifts of the last cleared city, if the player has cleared it since his last visit of the map. */
  private ShowCityOpenAni(): void {
    const clearedCities = WorldMapData.getMaxCityPid();
    const citiesWithShownGifts = WorldMap.OpenCityIDX2 ?? 0;
    if (clearedCities <= citiesWithShownGifts) return;
    WorldMap.OpenCityIDX2 = clearedCities;
    const lastCity = Number(WorldMapData.getPreCityData(clearedCities - 1)?.id);
    const lastStage = WorldMapData.getCityFBTM(lastCity).at(-1);
    openPanel(PanelManageIdx.MAP_PEOPLERTRIBUTE, { city: lastCity, fbid: lastStage?.id ?? 0 });
  }

  /** Called when the player has entered the map. */
  private waitToOpen(): void {
    this.openNextCityWhenFree();
    timer.loop(MS_BETWEEN_OPENING_CHECKS, this, this.openNextCityWhenFree);
  }

  /** Opens the next city as soon as no window covers the map. */
  private openNextCityWhenFree(): void {
    const { PanelManage } = ManageBasis;
    const isWindowLoading = PanelManage.AddPackagePid.size > 0;
    if (this.MapSpecialEffects || PanelManage.IsNoMainUIShow() || isWindowLoading) return;
    if (WorldMap.isOpeningCity) this.unLockCity();
  }

  /** Opens the next city of the campaign: the map moves there, its clouds part, and the city appears. */
  unLockCity(animate = true): void {
    const nextPlace = WorldMapData.getMaxCityPid();
    const city = WorldMapData.PreCityData[nextPlace];
    if (!city) {
      console.debug('every city is open');
      return;
    }
    const isAlreadyOpen = !WorldMap.hasCityToOpen;
    if (isAlreadyOpen) return;
    this.createNodeUnderClouds(city.id);
    WorldMap.CurrSelectCityID = NO_CITY;
    if (animate) this.playCityOpening(city);
    else this.endOpening(nextPlace);
  }

  /** Moves the map to a new city, whose clouds then part. The city itself is hidden until then. */
  private playCityOpening(city: CityRow): void {
    this.lockForAnimation();
    this.hideUntilCloudsPart(city.id);
    const isAnimated = true;
    this.MoveToCity(city.id, isAnimated, () => this.partClouds(city));
  }

  /** Hides a city that is opening. `cloudAniOk` shows it again. */
  private hideUntilCloudsPart(cityId: number): void {
    const node = this.CityShowMap.get(cityId);
    if (!node) return;
    node.visible = false;
    node.onHide();
  }

  /** Creates the node of a city that is not open yet. */
  private createNodeUnderClouds(cityId: number): void {
    this.SpecialCityID = new Set([cityId]);
    this.UpDataAllCityMove();
  }

  /** Keeps the player from using the map until an animation has ended. */
  private lockForAnimation(): void {
    this.MapSpecialEffects = true;
    this.setMapEvent(false);
  }

  /**
   * Removes the clouds over a city that opens, and then shows the city. Some clouds have an animation of their own
   * ("ani1" for the cloud "city1"). All others drift away.
   */
  private partClouds(city: CityRow): void {
    const hasLeftMap = WorldMap.inst !== this;
    if (hasLeftMap) return;
    const clouds = WorldMapData.WMapCloudCom;
    const name = city.cloud ?? '';
    const showCity = Callback.of(this, this.cloudAniOk);
    const cloud = clouds && name ? clouds.findChild(name) : null;
    const parting = clouds && name.includes('city') ? clouds.findTransition(name.replace('city', 'ani')) : null;
    if (parting) parting.play(showCity);
    else if (cloud) this.driftAway(cloud, showCity);
    else showCity.run();
  }

  /** Lets a cloud move to the left and fade, and then runs `onEnd`. */
  private driftAway(cloud: UiObject, onEnd: Callback): void {
    const { x } = cloud;
    const end = () => {
      // The clouds are reused when another player logs in.
      cloud.x = x;
      onEnd.run();
    };
    Tween.to(cloud, { x: x - CLOUD_DRIFT_PIXELS, alpha: 0 }, CLOUD_DRIFT_MS, Ease.linear, Callback.of(this, end));
  }

  /** Shows a new city when its clouds have parted. */
  private cloudAniOk(): void {
    const hasLeftMap = WorldMap.inst !== this;
    if (hasLeftMap) return;
    const placeOfNewCity = WorldMapData.getMaxCityPid();
    const newCity = WorldMapData.getPreCityData(placeOfNewCity);
    const node = this.CityShowMap.get(Number(newCity?.id));
    if (!node) {
      this.endOpening(placeOfNewCity);
      return;
    }
    this.playOpening(node);
    timer.once(OPENING.msUntilCityAppears, this, () => {
      node.visible = true;
      node.onDisplay();
      this.endOpening(placeOfNewCity);
    });
  }

  /** Plays the animation in which a new city appears. */
  private playOpening({ x, y }: WMap_City): void {
    this.m_CityOpenAin ??= UiPackage.create('UIAni', 'ani_cityOpen') as UiMovieClip | null;
    const opening = this.m_CityOpenAin;
    if (!opening) return;
    const { scale, centre } = OPENING;
    opening.setScale(scale, scale);
    opening.setXY(x - centre.x * opening.scaleX, y - centre.y * opening.scaleY);
    opening.touchable = false;
    this.m_WorldMap.addChild(opening);
    opening.playOnce(Callback.of(this, () => this.setMapEvent(true)));
  }

  /** Marks a city as open; `place` is its index in `WorldMapData.PreCityData`. */
  private endOpening(place: number): void {
    WorldMap.markAsShown(place);
    this.SpecialCityID.clear();
    const wasAnimated = this.MapSpecialEffects;
    this.MapSpecialEffects = false;
    this.UpDataAllCityMove();
    if (wasAnimated) this.unlockAfterOpening();
  }

  /** Lets the player use the map again after the animation of a new city. */
  private unlockAfterOpening(): void {
    this.setMapEvent(true);
    GameEventManager.event(GameEventType.SHOW_CITY_COMPELETED);
    // During the animation, a link may have asked for another city.
    this.followJump();
  }

  /** Animation of the world event in which demons take back the first cities: one city after the other burns. */
  WMapCityReset(): void {
    this.MoveToCity(FIRST_CITY, false);
    this.lockForAnimation();
    this.startFlames();
    this.showBurningPictures();
  }

  /** Lets flames appear over one of `RESET_CITIES` after the other. */
  private startFlames(): void {
    this.CurrCityResrtNum = -1;
    this.burnNextCity();
    // `burnNextCity` ends this timer after the last city.
    timer.loop(MS_BETWEEN_RESETS, this, this.burnNextCity);
  }

  /** Shows the pictures of burning cities for all `RESET_CITIES` at once. */
  private showBurningPictures(): void {
    WMap_City.Attack_City_ID3 = new Set(RESET_CITIES);
    this.UpDataAllCityType();
  }

  /** Shows flames over the next city of `RESET_CITIES`. */
  private burnNextCity(): void {
    const previousCity = RESET_CITIES[this.CurrCityResrtNum];
    this.CurrCityResrtNum++;
    // The talk of the world event begins one step after the flames over this city.
    if (previousCity === numberSetting(RESET_MESSAGE_SETTING)) this.beginResetTalk();
    const nextCity = RESET_CITIES[this.CurrCityResrtNum];
    if (nextCity) this.CityShowMap.get(nextCity)?.ShowDevilAni();
    else timer.clear(this, this.burnNextCity);
  }

  private beginResetTalk(): void {
    openPanel(PanelManageIdx.MAIN_INTERFACE);
    GameEventManager.event(GameEventType.WORLDMAP_CITY_RESET);
  }

  /** Ends the animation of the world event, and makes the map usable again. */
  WMapCityResetEnd(): void {
    WMap_City.Attack_City_ID3 = null;
    this.MapSpecialEffects = false;
    this.setMapEvent(true);
    for (const id of RESET_CITIES) this.CityShowMap.get(id)?.HideDevilAni();
    this.followJump();
  }

  /** Shows burning cities in the tutorial. */
  setOnFire(cities: readonly number[]): void {
    this.burn(cities, WMap_City.Attack_City_ID);
  }

  /** Shows burning cities in the tutorial, even those that are not open yet, and hides all clouds. */
  setOnFireWithoutClouds(cities: readonly number[]): void {
    this.SpecialCityID = new Set(cities);
    this.setCloudVisible(false);
    this.burn(cities, WMap_City.Attack_City_ID2);
  }

  private burn(cities: readonly number[], burningCities: Set<number>): void {
    burningCities.clear();
    for (const id of cities) burningCities.add(id);
    const restartsIdleTime = true;
    this.UpDataAllCityMove(restartsIdleTime);
  }

  /** Ends what `setOnFire` and `setOnFireWithoutClouds` have shown. */
  clearFire(): void {
    WMap_City.Attack_City_ID.clear();
    WMap_City.Attack_City_ID2.clear();
    this.setCloudVisible(true);
    this.SpecialCityID.clear();
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.COMMON_WARNEFFECT);
  }

  // Removing the map

  /** Removes the map when the player leaves it. */
  override onDestroy(): void {
    super.onDestroy();
    this.dragging.stop();
    this.hideCities();
    this.tiles.dispose();
    this.m_CityOpenAin?.dispose();
    this.m_CityOpenAin = null;
    // The next visit reuses this component.
    this.m_WorldMap.offAll();
    this.m_WorldMap.removeFromParent();
    // An interrupted animation of a new city does not start again at the next visit.
    const { MapSpecialEffects: isOpeningCity } = this;
    if (isOpeningCity) WorldMap.markAsShown(WorldMapData.getMaxCityPid());
    for (const target of [this, this.m_WorldMap, this.m_WorldDragMap]) {
      Tween.clearAll(target);
      timer.clearAll(target);
    }
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.MAP_CITYHEROUI);
    WorldMap.IsMoveToCity = false;
    WMap_City.Attack_City_ID3 = null;
    WorldMap.inst = null;
  }

  /** Takes all cities off the map. Their nodes stay in `CityHideArr`, and the next visit reuses them. */
  private hideCities(): void {
    for (const [id, node] of this.CityShowMap) this.release(id, node);
    for (const node of WorldMap.CityHideArr) node.onDestroy();
  }
}

/** During the tutorial, closes the mask that has asked the player to use the map. */
function closeTutorialMask(): void {
  if (SysGameConfig.GUIDE_ONGOING) GameEventManager.event(GameEventType.GUIDE_PLAYANIMATION);
}

/** Part of the map that the player can reach with his progress in the campaign, in pixels of the map. */
function reachablePart(): Area {
  const nextCity = WorldMapData.getPreCityData(WorldMapData.getMaxCityPid());
  // `postion` is "x,y,width,height".
  const [x = 0, y = 0, width = WorldMapData.WMapWidth, height = WorldMapData.WMapHeight] = splitList(
    nextCity?.postion,
  ).map(Number);
  return { x, y, width, height };
}

/** Whether a city of the campaign exists and its clouds have parted. */
function hasOpened(cityId: number): boolean {
  const exists = !!TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
  return exists && WorldMapData.getCityIDToPreId(cityId) <= (WorldMap.OpenCityIDX ?? 0);
}

/**
 * Whether a link that names this button skips the menu of the city and opens its campaign stages. While the player can
 * still win stars there, the button to the city's hero is in that window and not in the menu.
 */
function leadsToStages(button: string, cityId: number): boolean {
  const hasStarsLeft = !WorldMapData.WCityDataS.get(cityId)?.isMaxStar();
  return hasStarsLeft && (button === 'btn_chapter' || button === 'btn_hero');
}
