import type { PointData } from 'pixi.js';
import { GameConfig } from '../core/GameConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { Ease } from '../engine/Ease';
import type { PointerInfo } from '../engine/Input';
import { slipOf } from '../engine/slipOf';
import { stage } from '../engine/Stage';
import { timer } from '../engine/Timers';
import { Tween } from '../engine/Tween';
import { UiComponent } from '../engine/ui/UiComponent';
import type { Rect as Area } from '../fieldmap/grid';
import { CharData } from '../player/CharData';
import { ComponentBasis } from '../ui/framework/ComponentBasis';
import { MapDrag } from '../ui/framework/MapDrag';
import { MapTiles, type Rect } from './MapTiles';
import { WMap_City } from './WMap_City';
import { WorldMapData } from './WorldMapData';

/** Pixels beyond the edges of the screen in which cities and tiles are already created. */
const MARGIN = 120;
/** Number of city nodes that always exist, visible or not. They are reused while the player drags the map. */
const READY_NODES = 6;
const SCALE_SETTING = 105029;
const PIXELS_PER_MS = 2.5;
const LONGEST_MOVE_MS = 700;
/** A press that moves farther than this, in pixels of the page, is a drag. */
const CLICK_TOLERANCE = 10;
/** Distance from the middle of the screen, in pixels of the map, within which a city counts as already shown. */
const NEAR_PIXELS = 50;
/** Groups of the main interface that can cover the names of cities. */
const BUTTON_GROUPS = ['com_player_head', 'gro_menu_up', 'gro_menu_down'];

/**
 * Map of cities that the player can drag. Only the tiles and cities near the screen exist. `WorldMap` decides which
 * cities are open, and what they show.
 */
export abstract class CityMap extends ComponentBasis {
  /** Upper left corner of the part of the map that the player can reach. */
  static DragPos: PointData = { x: 0, y: 0 };
  /** All positions that `m_WorldDragMap` can have. */
  static DragRegion = { x: 0, y: 0, width: 0, height: 0 };
  /** True while the map moves to a city. */
  static IsMoveToCity = false;
  /** Hidden city nodes, to be reused. */
  static readonly CityHideArr: WMap_City[] = [];
  /** Point of the screen where the current press began. */
  static mMapIsMoveP: PointData = { x: 0, y: 0 };

  /** Visible city nodes by city id. */
  readonly CityShowMap = new Map<number, WMap_City>();
  /** Ids of cities that are shown even if they are off the screen or not open yet. */
  SpecialCityID = new Set<number>();
  CurrShowRect: Rect = { left: 0, top: 0, right: 0, bottom: 0 };
  readonly m_WorldDragMap = new UiComponent();
  readonly m_WorldMap = WorldMapData.WMapCom;
  private readonly tiles = new MapTiles(this.m_WorldMap);
  private readonly dragging = new MapDrag(this.m_WorldDragMap, () => this.UpDataAllCityMove(true));
  private lastVisibleSize: { width: number; height: number } | null = null;
  /** Areas of the screen that buttons of the main interface cover. */
  private buttonAreas: Area[] = [];

  constructor() {
    super();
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
  }

  /** All cities, and whether the player can already see them. */
  protected abstract cities(): { id: number; isOpen: boolean }[];

  /** Updates what the visible cities show. */
  abstract UpDataAllCityType(): void;

  /** Called when the player taps a city. */
  protected abstract cityTapped(cityId: number): void;

  /** Called when the player presses the map with one finger. */
  protected abstract mapPressed(): void;

  /** Removes the map when the player leaves it. */
  override onDestroy(): void {
    super.onDestroy();
    this.dragging.stop();
    this.hideCities();
    this.tiles.dispose();
    // The next visit reuses this component.
    this.m_WorldMap.offAll();
    this.m_WorldMap.removeFromParent();
    for (const target of [this, this.m_WorldMap, this.m_WorldDragMap]) {
      Tween.clearAll(target);
      timer.clearAll(target);
    }
    CityMap.IsMoveToCity = false;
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
    CityMap.DragPos = { x, y };
    const allowedPositions = this.positionsFor(width, height);
    this.dragging.region = allowedPositions;
    CityMap.DragRegion = allowedPositions;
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
    const { DragPos: partStart } = CityMap;
    const { x, y } = this.m_WorldDragMap;
    return { x: partStart.x - x + screenX / this.mapScale, y: partStart.y - y + screenY / this.mapScale };
  }

  // Cities near the screen

  /** Shows the cities and tiles near the screen, and removes all others. Called whenever the map has moved. */
  UpDataAllCityMove(dragged = false): void {
    this.CurrShowRect = this.shownRect(MARGIN);
    const hasNewCity = this.updateNodes();
    // `UpDataAllCityType` draws the new cities, and also hides names below buttons.
    if (hasNewCity) this.UpDataAllCityType();
    else this.hideNamesBelowButtons();
    this.tiles.show(this.shownRect(0), CityMap.DragPos);
    // Restarts the time after which a hand points to the missions of an idle player.
    if (dragged && CharData) CharData.m_nWorldNoOperTime = 0;
    GameEventManager.event(GameEventType.WORLDMAP_MOVE2);
  }

  /** Creates, moves and removes the nodes of all cities. Returns whether a city has come into view. */
  private updateNodes(): boolean {
    while (CityMap.CityHideArr.length + this.CityShowMap.size < READY_NODES) CityMap.CityHideArr.push(this.makeNode());
    let hasNewCity = false;
    for (const { id, isOpen } of this.cities()) if (this.updateNode(id, isOpen)) hasNewCity = true;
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
    node.setXY(x - CityMap.DragPos.x, y - CityMap.DragPos.y);
    if (!existingNode) node.onDisplay();
    return !existingNode;
  }

  /** Reuses a hidden node for a city that comes into view. */
  private takeNode(cityId: number): WMap_City {
    const node = CityMap.CityHideArr.pop() ?? this.makeNode();
    node.visible = true;
    node.WMapSelectCityHan = (id) => this.cityTapped(id);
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
    CityMap.CityHideArr.push(node);
    this.CityShowMap.delete(cityId);
  }

  /** Takes all cities off the map. Their nodes stay in `CityHideArr`, and the next visit reuses them. */
  private hideCities(): void {
    for (const [id, node] of this.CityShowMap) this.release(id, node);
    for (const node of CityMap.CityHideArr) node.onDestroy();
  }

  /** Finds the buttons of the main interface, which may have changed, and hides the names of cities below them. */
  protected updateButtonAreas(): void {
    this.buttonAreas = findButtonAreas();
    this.hideNamesBelowButtons();
  }

  private hideNamesBelowButtons(): void {
    for (const node of this.CityShowMap.values()) node.hideNameBelow(this.buttonAreas);
  }

  // Moving the map to a city

  /** Position of the map at which the city is in the middle of the screen, or as near to it as the edges allow. */
  protected mapPositionFor(cityId: number): PointData | null {
    if (!TemplateReader.getTemplateById(TemplateReader.CITY, cityId)) return null;
    const place = WorldMapData.getCityPos(cityId);
    const { width, height } = this.visibleSize;
    return this.dragging.clamp(width / 2 - (place.x - CityMap.DragPos.x), height / 2 - (place.y - CityMap.DragPos.y));
  }

  /** Whether the map is already at a position, or nearly. */
  protected isNear(position: PointData): boolean {
    const { x, y } = this.m_WorldDragMap;
    return Math.abs(position.x - x) < NEAR_PIXELS && Math.abs(position.y - y) < NEAR_PIXELS;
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
    CityMap.IsMoveToCity = true;
    const distance = Math.hypot(target.x - map.x, target.y - map.y);
    const tween = Tween.to(
      map,
      { x: target.x, y: target.y },
      Math.min(distance / PIXELS_PER_MS, LONGEST_MOVE_MS),
      Ease.linear,
      Callback.of(this, () => {
        onArrival?.();
        CityMap.IsMoveToCity = false;
      }),
    );
    tween.onUpdate = () => this.UpDataAllCityMove(true);
  }

  private stopMoveToCity(): void {
    Tween.clearAll(this.m_WorldDragMap);
    CityMap.IsMoveToCity = false;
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
    this.dragging.start(info);
    this.measureMovementFrom(info);
    this.mapPressed();
  }

  /** From now on, `noteMovement` checks how far the finger has moved from this point. */
  private measureMovementFrom({ stageX, stageY }: PointerInfo): void {
    CityMap.mMapIsMoveP = { x: stageX, y: stageY };
    stage.on('move', this, this.noteMovement);
  }

  /** Notes that a press has become a drag, so that its end does not choose a city. A second finger stops the drag. */
  private noteMovement(info: PointerInfo): void {
    const hasSecondFinger = stage.touches.length > 1;
    if (hasSecondFinger) {
      this.dragging.stop();
      return;
    }
    const { mMapIsMoveP: pressedAt } = CityMap;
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
    this.dragging.stop();
    this.m_WorldMap.off('down', this, this.startDragging);
    stage.off('up', this, this.endDragging);
    stage.off('move', this, this.noteMovement);
    this.touchable = enable;
    if (enable) this.listenToPresses();
  }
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

function findButtonAreas(): Area[] {
  if (!ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.MAIN_INTERFACE)) return [];
  return BUTTON_GROUPS.flatMap((group) => ManageBasis.classes.MainInterface.getRect(group) ?? []);
}
