import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { ResouMapData } from '../ResouMapData';

/** Drags the selected team over the map: previews its route, and sends it to the point where the finger is released. */
export class TargetDrag {
  isDragging = false;
  /** The dragged team. `CurrTeamUid` may change meanwhile, for example when a window opens. */
  private draggedTeam: number | string = 0;

  start(): void {
    this.isDragging = true;
    this.draggedTeam = ResouMapData.CurrTeamUid;
    // The end of the drag must not count as a tap on the map.
    stage.input.cancelClicks();
    timer.frameLoop(1, this, this.TeamDragTimeUp);
    this.TeamDragTimeUp();
    if (!ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.RMAP_DRAG_HINT)) openPanel(PanelManageIdx.RMAP_DRAG_HINT);
  }

  /** Called in each frame of the drag: previews the route to the point under the finger. */
  private TeamDragTimeUp(): void {
    const isZooming = stage.touches.length > 1;
    if (isZooming) return this.deleteTeamDrag();
    ResouMapData.CurrTeamUid = this.draggedTeam;
    const { x, y } = stage.input.last;
    const place = ResouMapData.TiledResInt?.globalToMapLocal(x, y);
    if (place) GameEventManager.event(GameEventType.RMAP_SIMULATION_ROUTE_UPDATA2, [true, place, true]);
  }

  /** The player releases the finger: sends the team. */
  mousUp(): void {
    if (this.isDragging) {
      ResouMapData.CurrTeamUid = this.draggedTeam;
      GameEventManager.event(GameEventType.RMAP_SIMULATION_ROUTE_ATK);
    }
    this.deleteTeamDrag();
  }

  /** Ends the drag without an order. */
  deleteTeamDrag(): void {
    stage.offAllCaller(this);
    timer.clear(this, this.TeamDragTimeUp);
    if (!this.isDragging) return;
    GameEventManager.event(GameEventType.RMAP_SIMULATION_ROUTE_UPDATA, [false]);
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.RMAP_DRAG_HINT);
    this.isDragging = false;
  }
}
