import { Text } from '../../core/texts';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { MarchingClass } from '../marches/MarchingClass';
import { type Point, cellAt, cellCentre } from '../grid';
import { RMap_ResTeamUILayer } from '../RMap_ResTeamUILayer';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';
import { TeamMoveData } from '../marches/TeamMoveData';
import { TemplateReader } from '../../core/TemplateReader';
import { UiPackage } from '../../engine/ui/UiPackage';
import { attackableMarchAt, endOfPreview, nameOfCell, standsAt } from './dragTargets';
import { distanceBetween } from '../marches/ways';
import { marchOfTeam } from '../marches/travel';

/** Map pixels from the target of a dragged team up to its name, so that the finger does not cover the name. */
const NAME_DISTANCE = 130;
/** Pages of the controller `c_text`: what is shown about the target of a dragged team. */
enum TargetInfo {
  NAME_AND_INFLUENCE,
  NAME,
}

/**
 * Shows the route of an order before the player gives it. `RMap_TeamRouteLayer` draws the route. Events of the game call:
 * - `SimulaTionRouteUpData2` for the way to a target: again and again while the player drags a team over the map, and once
 *   when he taps a cell.
 * - `SimulaTionRouteAtk` when he releases the dragged team: sends it to the target.
 * - `SimulaTionRouteUpData3` for the way home of his team that gathers on the tapped cell.
 * - `SimulaTionRouteUpData` to end the preview.
 */
export class OrderPreview {
  /** Start and end of the displayed route, in map pixels; null without a preview. */
  SimulaTionRoute: [from: Point, to: Point] | null = null;
  /** The cell to which the dragged team would march. */
  TeamDragPoint: Point | null = null;
  /** Id of the start area from which the team would depart; 0 if it is already on the map. */
  TeamDragBirthIdx = 0;
  /** Key of the march that the dragged team would attack. */
  AtkHeroUids = '';
  /** Label with the name of the target. */
  private readonly m_TeamDragShow = UiPackage.createComponent('Resource/Com_show')!;

  /** `redraw`: draws the route again after it has changed. */
  constructor(private readonly redraw: () => void) {
    this.m_TeamDragShow.visible = false;
    this.m_TeamDragShow.setPivot(0.5, 1, true);
    GameEventManager.on(GameEventType.RMAP_SIMULATION_ROUTE_UPDATA, this, this.SimulaTionRouteUpData);
    GameEventManager.on(GameEventType.RMAP_SIMULATION_ROUTE_UPDATA2, this, this.SimulaTionRouteUpData2);
    GameEventManager.on(GameEventType.RMAP_SIMULATION_ROUTE_UPDATA3, this, this.SimulaTionRouteUpData3);
    GameEventManager.on(GameEventType.RMAP_SIMULATION_ROUTE_ATK, this, this.SimulaTionRouteAtk);
  }

  /**
   * Previews the way of the selected team to a point of the map, or ends the preview if `on` is false. A team that is not
   * on the map departs from the start area. If the player drags the team, a march near the point becomes its target.
   */
  SimulaTionRouteUpData2(on: boolean, target: Point, isDragged: boolean): void {
    if (!on) return this.end();
    const march = marchOfTeam(ResouMapData.CurrTeamUid);
    const startArea = march ? null : ResouMapData.CanStartBirthPoint();
    const start = march?.CurrPos ?? startArea?.pixelPoint;
    if (!start) return;
    const targetMarch = isDragged ? attackableMarchAt(target) : null;
    this.TeamDragBirthIdx = startArea?.id ?? 0;
    this.AtkHeroUids = targetMarch?.heroUIdsStr ?? '';

    if (isDragged) {
      const cell = cellAt(target.x, target.y);
      const isAlreadyThere = !!march && standsAt(march, target);
      const canReachCell = !isAlreadyThere && !ResouMapData.getNoMoveNodeByXY(cell.x, cell.y);
      this.TeamDragPoint = !targetMarch && canReachCell ? cell : null;
      if (targetMarch || canReachCell) this.showTarget(targetMarch, cell);
      else this.hideTarget();
    }
    this.showRoute(start, targetMarch?.CurrPos ?? endOfPreview(target));
  }

  /** The player has released the dragged team: sends it to its target. */
  SimulaTionRouteAtk(): void {
    const { TeamDragPoint: cell, AtkHeroUids: aimsHeroUidStr } = this;
    if (!cell && !aimsHeroUidStr) return;
    const place = cell ? { aimsX: cell.x, aimsY: cell.y } : {};
    const groupUid = ResouMapData.CurrTeamUid;
    ResouMapLogic.MarchingTeamMove(new TeamMoveData({ ...place, groupUid, aimsHeroUidStr, isPrompt: false }));
  }

  /**
   * Previews the way home of the march `heroUids`, which gathers at `target`, or ends the preview if `on` is false. The
   * way leads to the start area of the player's side.
   */
  SimulaTionRouteUpData3(on: boolean, heroUids: string, target: Point): void {
    if (!on) return this.end();
    // A march that returns attacks no other march.
    this.AtkHeroUids = '';
    const startArea = ResouMapData.CanStartBirthPoint();
    if (startArea) {
      // `moveDistance` of a start area is always its distance from the selected target.
      startArea.moveDistance = distanceBetween(startArea.pixelPoint, target);
      this.TeamDragBirthIdx = startArea.id;
      this.showRoute(target, startArea.pixelPoint);
      return;
    }
    // Removes the arrows of another order. This route has none, because the march stands at `target`.
    const march = ResouMapData.getMarchingDataByUid(heroUids);
    if (march) this.showRoute(target, march.CurrPos);
  }

  /** Ends the preview. All events of this kind have `on` false. */
  SimulaTionRouteUpData(on: boolean): void {
    if (!on) this.end();
  }

  private end(): void {
    this.SimulaTionRoute = this.TeamDragPoint = null;
    this.TeamDragBirthIdx = 0;
    this.AtkHeroUids = '';
    this.hideTarget();
    this.redraw();
  }

  private showRoute(from: Point, to: Point): void {
    const whole = ({ x, y }: Point) => ({ x: Math.round(x), y: Math.round(y) });
    this.SimulaTionRoute = [whole(from), whole(to)];
    this.redraw();
  }

  /**
   * Shows the name of what a dragged team would reach: the march `targetMarch`, otherwise the cell `{ x, y }`, which is
   * also marked. On the treasure map also shows the influence points of the cell.
   */
  private showTarget(targetMarch: MarchingClass | null, { x, y }: Point): void {
    const map = ResouMapData.TiledResInt!;
    const info = this.m_TeamDragShow;
    info.getChild('text_ascription').text = targetMarch?.playerName ?? nameOfCell(x, y);
    const isTreasureMap = !map.MapType;
    info.setPage('c_text', isTreasureMap ? TargetInfo.NAME_AND_INFLUENCE : TargetInfo.NAME);
    if (isTreasureMap) {
      const influence = ResouMapData.getResAreaCodeByXY(x, y);
      info.getChild('text_influence').text = TemplateReader.getLanguageById2(Text.INFLUENCE, influence);
    }
    const place = targetMarch?.CurrPos ?? cellCentre(x, y);
    info.setXY(place.x, place.y - NAME_DISTANCE);
    info.visible = true;
    // The elements of the map lie above the routes, but below the labels.
    RMap_ResTeamUILayer.inst.addChild(info);
    if (targetMarch) map.ShowSeleteIlluminate(null);
    else map.ShowSeleteIlluminate(x, y);
  }

  /** Removes the name and the mark of the target. */
  private hideTarget(): void {
    this.m_TeamDragShow.visible = false;
    ResouMapData.TiledResInt?.ShowSeleteIlluminate(null);
  }

  dispose(): void {
    GameEventManager.offAllCaller(this);
    this.m_TeamDragShow.dispose();
  }
}
