import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { numberSetting } from '../../core/numberSetting';
import { SysGameConfig } from '../../core/SysGameConfig';
import { Callback } from '../../engine/Callback';
import { clamp } from '../../engine/clamp';
import { Ease } from '../../engine/Ease';
import type { PointerInfo } from '../../engine/Input';
import { slipOf } from '../../engine/slipOf';
import { stage } from '../../engine/Stage';
import { Tween } from '../../engine/Tween';
import { UiComponent } from '../../engine/ui/UiComponent';
import { ComponentBasis } from '../../ui/framework/ComponentBasis';
import { MapDrag } from '../../ui/framework/MapDrag';

/** Ids of settings: the limits of the zoom. */
const LEAST_ZOOM = 701026;
export const MOST_ZOOM = 701027;
/** Pixels that a finger must move to start a drag. */
const DRAG_FROM = 5;
/** Change of the zoom when two fingers move apart by one pixel. */
const ZOOM_PER_UNIT = 0.001;

const MAP_WIDTH = 4096;
const MAP_HEIGHT = 4096;

/**
 * A panel with the map of the city, which is larger than the screen. One finger drags the map, two change the zoom, and
 * `lookAtPoint` moves the view to a place. `HomeMap` adds what stands on the map.
 */
export abstract class CityView extends ComponentBasis {
  static readonly HOME_WIDTH = MAP_WIDTH;
  static readonly HOME_HEIGHT = MAP_HEIGHT;

  readonly m_homeMap = new UiComponent();
  private readonly dragging = new MapDrag(this.m_homeMap, () => this.eventScroll());
  /** Where the dragging finger was when the last movement was noticed; null while no finger drags the map. */
  private m_touchDownPoint: { x: number; y: number } | null = null;
  /** Distance between the two fingers that change the zoom, when it was noticed last. */
  private fingerDistance = 0;

  constructor() {
    super();
    this.m_homeMap.name = 'homeMap';
    this.m_homeMap.setSize(MAP_WIDTH, MAP_HEIGHT);
    this.addChild(this.m_homeMap);
    this.m_homeMap.on('down', this, this.onMapClickDown);
    this.m_comBase = this.m_homeMap;
  }

  /** Called whenever the view has moved. Hides everything outside the screen, which makes drawing faster. */
  abstract updateMapVisible(): void;

  /** Called at the end of a drag, or after a tap on the map. */
  protected abstract onReleased(): void;

  override onHide(): void {
    super.onHide();
    this.dragging.stop();
    this.onTestMouseUP();
    Tween.clearAll(this.m_homeMap);
  }

  // Position and zoom

  protected get zoom(): number {
    return this.m_homeMap.scaleX;
  }

  /** Called when the size of the screen has changed. Keeps the middle of the map in the middle of the screen. */
  protected resize(): void {
    const map = this.m_homeMap;
    map.setXY(map.x + (stage.width - this.width) / 2, map.y + (stage.height - this.height) / 2);
    this.setSize(stage.width, stage.height);
    this.setMouseScale(this.zoom, stage.width / 2, stage.height / 2);
  }

  /** Zooms around the stage point (`atX`, `atY`). The zoom is limited so that the map always fills the screen. */
  private setMouseScale(wanted: number, atX: number, atY: number): void {
    const map = this.m_homeMap;
    const previousZoom = this.zoom;
    const zoom = limitZoom(wanted);
    map.setScale(zoom, zoom);
    this.dragging.region = regionToFillScreen(zoom);
    // The map point under the fingers stays under them, if the region allows that.
    const mapX = (atX - map.x) / previousZoom;
    const mapY = (atY - map.y) / previousZoom;
    const place = this.dragging.clamp(atX - mapX * zoom, atY - mapY * zoom);
    map.setXY(place.x, place.y);
    this.updateMapVisible();
  }

  /**
   * Moves the view. `x` and `y` are the map coordinates of its upper left corner, `time` is the duration in
   * milliseconds.
   */
  setMapPos({ x, y, time: ms = 0 }: { x: number; y: number; time?: number }): void {
    const map = this.m_homeMap;
    const place = this.placeToShow(x, y);
    this.dragging.stop();
    Tween.clearAll(map);
    if (!ms) {
      map.setXY(place.x, place.y);
      this.updateMapVisible();
      return;
    }
    const update = () => this.updateMapVisible();
    Tween.to(map, { ...place }, ms, Ease.quadOut, Callback.of(this, update)).onUpdate = update;
  }

  /**
   * Moves the view until the map point (`atX`, `atY`) is in the middle of the screen. Returns the duration in
   * milliseconds; 0 if the view is already there.
   */
  lookAtPoint(atX: number, atY: number, ms = SysGameConfig.HOME_MAP_MOVE_TIME): number {
    const x = atX - stage.width / this.zoom / 2;
    const y = atY - stage.height / this.zoom / 2;
    const place = this.placeToShow(x, y);
    const isThere = Math.hypot(place.x - this.m_homeMap.x, place.y - this.m_homeMap.y) <= 1;
    const time = isThere ? 0 : ms;
    this.setMapPos({ x, y, time });
    return time;
  }

  /** Where the map must be on the screen, so that the upper left corner of the screen shows the map point (`x`, `y`). */
  private placeToShow(x: number, y: number): { x: number; y: number } {
    return this.dragging.clamp(-x * this.zoom, -y * this.zoom);
  }

  /** Distance in map pixels from the right edge of the screen to the right edge of the map. */
  getMapRightBorder(): number {
    return MAP_WIDTH + (this.m_homeMap.x - stage.width) / this.zoom;
  }

  private eventScroll(): void {
    this.updateMapVisible();
    GameEventManager.event(E.HOME_MAP_SCROLL);
  }

  // Gestures. `onMapClickMove` and `onMapClickUP` follow the finger that drags the map, `onTestMouseMove` and
  // `onTestMouseUP` the two fingers that change the zoom.

  /** Called when a finger or the mouse goes down on the map. One finger drags the map, two change the zoom. */
  private onMapClickDown(info: PointerInfo): void {
    this.endPreviousGesture();
    const fingers = stage.touches.length;
    if (fingers <= 1) {
      this.startDragging(info);
      return;
    }
    this.dragging.stop();
    if (fingers === 2) this.startZooming();
  }

  /** Ends a change of the zoom and a running movement of the view, and closes the menu of scene buttons. */
  private endPreviousGesture(): void {
    this.onTestMouseUP();
    Tween.clearAll(this.m_homeMap);
    // Moving the map disables taps on buildings until the next touch.
    GameEventManager.event(E.BUILD_TOUCH_ENABLED, true);
    GameEventManager.event(E.MIANINTERFACE_ONCLICK_OTHER_HIDE_MOVE_GROUP);
  }

  private startDragging(info: PointerInfo): void {
    this.m_touchDownPoint = { x: info.stageX, y: info.stageY };
    this.dragging.start(info);
    stage.on('move', this, this.onMapClickMove);
    stage.on('up', this, this.onMapClickUP);
  }

  private startZooming(): void {
    this.fingerDistance = distanceOfFingers();
    stage.on('move', this, this.onTestMouseMove);
    stage.on('up', this, this.onTestMouseUP);
  }

  /** `MapDrag` moves the map. Here, a finger that has moved far enough no longer taps on the building below it. */
  private onMapClickMove(info: PointerInfo): void {
    const from = this.m_touchDownPoint;
    if (!from || slipOf(from, info) < DRAG_FROM) return;
    this.m_touchDownPoint = { x: info.stageX, y: info.stageY };
    this.sendMapMoved();
  }

  private onMapClickUP(): void {
    this.m_touchDownPoint = null;
    stage.off('move', this, this.onMapClickMove);
    stage.off('up', this, this.onMapClickUP);
    this.onReleased();
  }

  /** Zooms in or out around the middle between two fingers, as their distance changes. */
  private onTestMouseMove(): void {
    if (stage.touches.length !== 2) return;
    const newDistance = distanceOfFingers();
    const [a, b] = stage.touches;
    const zoom = this.zoom + ZOOM_PER_UNIT * (newDistance - this.fingerDistance);
    this.setMouseScale(zoom, (a.x + b.x) / 2, (a.y + b.y) / 2);
    this.fingerDistance = newDistance;
    this.sendMapMoved();
  }

  /** Disables taps on buildings until the next touch, and reports the movement. */
  private sendMapMoved(): void {
    GameEventManager.event(E.BUILD_TOUCH_ENABLED, false);
    GameEventManager.event(E.HOME_MAP_MOVE, true);
  }

  /** Ends a change of the zoom. */
  private onTestMouseUP(): void {
    stage.off('move', this, this.onTestMouseMove);
    stage.off('up', this, this.onTestMouseUP);
  }
}

/** Where the upper left corner of the map may be on the screen, so that the map always fills the screen. */
function regionToFillScreen(zoom: number) {
  // The part of the map for which the screen has no room.
  const hiddenWidth = MAP_WIDTH * zoom - stage.width;
  const hiddenHeight = MAP_HEIGHT * zoom - stage.height;
  return { x: -hiddenWidth, y: -hiddenHeight, width: hiddenWidth, height: hiddenHeight };
}

/** Limits a zoom to the allowed range. The map must always fill the screen, even if that needs a larger zoom. */
function limitZoom(wanted: number): number {
  const zoomToFillScreen = Math.max(stage.width / MAP_WIDTH, stage.height / MAP_HEIGHT, 0.1);
  return Math.max(clamp(wanted, numberSetting(LEAST_ZOOM), numberSetting(MOST_ZOOM)), zoomToFillScreen);
}

function distanceOfFingers(): number {
  const [a, b] = stage.touches;
  return Math.hypot(a.x - b.x, a.y - b.y);
}
