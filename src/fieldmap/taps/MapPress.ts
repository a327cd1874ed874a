import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import type { PointerInfo } from '../../engine/Input';
import { slipOf } from '../../engine/slipOf';
import { stage } from '../../engine/Stage';
import { UiConfig } from '../../engine/ui/UiConfig';
import { type MapDrag, TAP_SLIP } from '../../ui/framework/MapDrag';
import type { Point } from '../grid';

/** Change of the zoom factor when the distance between two fingers changes by one stage pixel. */
const ZOOM_STEP = 0.001;

interface Map {
  startPress(point: Point): void;
  endPress(): void;
  zoomBy(step: number, around: Point): void;
}

/**
 * Handles fingers on a field map: one finger drags the map, two fingers zoom it, and a finger that hardly moves taps.
 */
export class MapPress {
  /** Whether the map has moved since the press. If so, releasing the finger is not a tap. */
  isMove = false;
  /**
   * Points where fingers went down on the map, by pointer id. Fingers that press buttons above the map are not
   * included.
   */
  private readonly pressPoints = new Map<number, Point>();
  /** Current distance between two fingers on the map; 0 with fewer fingers. */
  private spread = 0;
  /** Distance between the two fingers at the moment when the second finger went down. */
  private firstSpread = 0;

  constructor(
    private readonly map: Map,
    private readonly dragging: MapDrag,
  ) {}

  /** Called when a finger goes down on the map: the first finger drags the map, the second begins a zoom. */
  down(info: PointerInfo): void {
    // A press on the map closes the open menus of the main interface.
    GameEventManager.event(GameEventType.MIANINTERFACE_ONCLICK_OTHER_HIDE_MOVE_GROUP);
    const pressPoint = { x: info.stageX, y: info.stageY };
    const isSecondFinger = info.touches.length > 1;
    if (!isSecondFinger) this.pressPoints.clear();
    this.pressPoints.set(info.pointerId, pressPoint);
    stage.on('move', this, this.mouseMove);
    stage.on('up', this, this.MapNoMove);
    if (isSecondFinger) {
      this.startZoom(info.touches);
      return;
    }
    this.isMove = false;
    this.dragging.start(info);
    this.map.startPress(pressPoint);
  }

  private startZoom(touches: PointerInfo['touches']): void {
    this.isMove = true;
    this.dragging.stop();
    this.spread = this.firstSpread = apart(touches);
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.RMAP_FIELD_INFO);
    this.map.endPress();
  }

  /** Called when a finger moves: two fingers zoom the map. A single finger that moves far enough is no longer a tap. */
  private mouseMove(info: PointerInfo): void {
    const isZooming = info.touches.length === 2 && this.spread > 0;
    if (isZooming) {
      this.zoom(info.touches);
      return;
    }
    const pressPoint = this.pressPoints.get(info.pointerId);
    const distance = pressPoint ? slipOf(pressPoint, info) : 0;
    const mayBeTap = distance <= TAP_SLIP;
    if (mayBeTap) return;
    this.isMove = true;
    // `MapDrag` cancels the click of a finger that drags the map, but not that of the finger that remains after a zoom.
    const isDrag = distance >= UiConfig.dragDistance;
    if (isDrag) stage.input.cancelClicks();
    this.map.endPress();
  }

  /** Zooms by the change of the distance between two fingers, around the point in the middle between them. */
  private zoom(fingers: readonly Point[]): void {
    const [a, b] = fingers;
    const spread = apart(fingers);
    this.map.zoomBy((spread - this.spread) * ZOOM_STEP, { x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 });
    this.spread = spread;
    const isMoreThanTap = Math.abs(spread - this.firstSpread) >= UiConfig.dragDistance * stage.pixel;
    if (isMoreThanTap) stage.input.cancelClicks();
  }

  /** Called when a finger is lifted. */
  private MapNoMove(info: PointerInfo): void {
    if (info.touches.length < 2) this.spread = 0;
    if (!info.touches.length) stage.offAllCaller(this);
  }

  stop(): void {
    stage.offAllCaller(this);
    this.dragging.stop();
  }
}

const apart = ([a, b]: readonly Point[]): number => Math.hypot(a.x - b.x, a.y - b.y);
