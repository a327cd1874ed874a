import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import type { PointerInfo } from '../engine/Input';
import { slipOf } from '../engine/slipOf';
import { stage } from '../engine/Stage';
import { UiConfig } from '../engine/ui/UiConfig';
import { type MapDrag, TAP } from '../ui/framework/MapDrag';
import type { Point } from './grid';

const ZOOM_STEP = 0.001;

interface Map {
  startPress(point: Point): void;
  endPress(): void;
  zoomBy(step: number, around: Point): void;
}

/** Fingers on a field map: one drags it, two scale it, and one that hardly moves taps. */
export class MapPress {
  /** The map was moved since the press: what ends it is no tap. */
  isMove = false;
  /** Where each finger on the map went down. Others press buttons over it. */
  private readonly from = new Map<number, Point>();
  /** Between two fingers, 0 while there are none. */
  private spread = 0;
  /** The same when the second one came. */
  private firstSpread = 0;

  constructor(
    private readonly map: Map,
    private readonly dragging: MapDrag,
  ) {}

  down(info: PointerInfo): void {
    GameEventManager.event(GameEventType.MIANINTERFACE_ONCLICK_OTHER_HIDE_MOVE_GROUP);
    const place = { x: info.stageX, y: info.stageY };
    if (info.touches.length < 2) this.from.clear();
    this.from.set(info.pointerId, place);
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
    const from = this.from.get(info.pointerId);
    const way = from ? slipOf(from, info) : 0;
    if (way <= TAP) return;
    this.isMove = true;
    // A drag does so itself; the finger that stays after two of them drags nothing.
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
