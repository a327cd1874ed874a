import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { stage } from '../engine/Stage';
import { timer } from '../engine/Timers';
import { ResouMapData } from './ResouMapData';

/** The chosen team follows a finger over the land, with a preview of its way, and goes where it is let go. */
export class TargetDrag {
  isUnderWay = false;
  /** The choice may change meanwhile: a window opens, or the team leaves the list. */
  private dragged: number | string = 0;

  start(): void {
    this.isUnderWay = true;
    this.dragged = ResouMapData.CurrTeamUid;
    // What ends it is no tap on the land.
    stage.input.cancelClicks();
    timer.frameLoop(1, this, this.TeamDragTimeUp);
    this.TeamDragTimeUp();
    if (!ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.RMAP_DRAG_HINT)) openPanel(PanelManageIdx.RMAP_DRAG_HINT);
  }

  private TeamDragTimeUp(): void {
    if (stage.touches.length > 1) return this.deleteTeamDrag();
    ResouMapData.CurrTeamUid = this.dragged;
    const { x, y } = stage.input.last;
    const place = ResouMapData.TiledResInt?.globalToMapLocal(x, y);
    if (place) GameEventManager.event(GameEventType.RMAP_SIMULATION_ROUTE_UPDATA2, [true, place, true]);
  }

  mousUp(): void {
    if (this.isUnderWay) {
      ResouMapData.CurrTeamUid = this.dragged;
      GameEventManager.event(GameEventType.RMAP_SIMULATION_ROUTE_ATK);
    }
    this.deleteTeamDrag();
  }

  deleteTeamDrag(): void {
    stage.offAllCaller(this);
    timer.clear(this, this.TeamDragTimeUp);
    if (!this.isUnderWay) return;
    GameEventManager.event(GameEventType.RMAP_SIMULATION_ROUTE_UPDATA, [false]);
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.RMAP_DRAG_HINT);
    this.isUnderWay = false;
  }
}
