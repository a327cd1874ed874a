import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import type { PointerInfo } from '../engine/Input';
import { slipOf } from '../engine/slipOf';
import { stage } from '../engine/Stage';
import { UiConfig } from '../engine/ui/UiConfig';
import { type MapDrag, TAP_SLIP } from '../ui/framework/MapDrag';
import type { Point } from './grid';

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

  down(info: PointerInfo): void {
    GameEventManager.event(GameEventType.MIANINTERFACE_ONCLICK_OTHER_HIDE_MOVE_GROUP);
    const place = { x: info.stageX, y: info.stageY };
    if (info.touches.length < 2) this.pressPoints.clear();
    this.pressPoints.set(info.pointerId, place);
    stage.on('move', this, this.mouseMove);
    stage.on('up', this, this.MapNoMove);
    if (info.touches.length > 1) {
      this.isMove = true;
      this.dragging.stop();
      this.spread = this.firstSpread = apart(info.touches);
      ManageBasis.PanelManage.hidePanel(PanelManageIdx.RMAP_FIELD_INFO);
      this.map.endPress();
      return;
    }
    this.isMove = false;
    this.dragging.start(info);
    this.map.startPress(place);
  }

  private mouseMove(info: PointerInfo): void {
    if (info.touches.length === 2 && this.spread) {
      const [a, b] = info.touches;
      const spread = apart(info.touches);
      this.map.zoomBy((spread - this.spread) * ZOOM_STEP, { x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 });
      this.spread = spread;
      if (Math.abs(spread - this.firstSpread) >= UiConfig.dragDistance * stage.pixel) stage.input.cancelClicks();
      return;
    }
    const from = this.pressPoints.get(info.pointerId);
    const way = from ? slipOf(from, info) : 0;
    if (way <= TAP_SLIP) return;
    this.isMove = true;
    // The finger that remains after a zoom does not drag the map, so `MapDrag` does not cancel its click: cancel it
    // here.
    if (way >= UiConfig.dragDistance) stage.input.cancelClicks();
    this.map.endPress();
  }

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
