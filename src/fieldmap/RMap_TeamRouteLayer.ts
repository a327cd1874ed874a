import { Text } from '../core/texts';
import { Container } from 'pixi.js';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { UiPackage } from '../engine/ui/UiPackage';
import { CharData } from '../player/CharData';
import { ComponentBasis } from '../ui/framework/ComponentBasis';
import { cellAt, cellCentre, type Point, type Rect } from './grid';
import { attackableMarchAt, endOfPreview, nameOfCell, standsAt } from './dragTargets';
import { DrawnRoute, type MarchingClass } from './MarchingClass';
import { RMap_ResTeamUILayer } from './RMap_ResTeamUILayer';
import { ResouMapData } from './ResouMapData';
import { ResouMapLogic } from './ResouMapLogic';
import { Look, RouteArrowLayer } from './RouteArrowLayer';
import { TeamMoveData } from './TeamMoveData';
import { marchOfTeam } from './travel';
import { distanceBetween, distanceTravelled } from './ways';

// Draws the routes of all moving marches as lines of arrows. Their colour tells whose march it is, and whether it
// threatens the player. `ArrowUpData` lays the arrows out several times a second.
//
// This layer also previews the route of an order. While the player drags a team over the map, `SimulaTionRouteUpData2`
// shows again and again how the team would go to the point under the finger, and remembers the target. When he releases
// the team, `SimulaTionRouteAtk` sends it there. `SimulaTionRouteUpData3` previews the way home of a team that gathers.
// `SimulaTionRouteUpData` ends each preview.

/** Arrows are laid out again after this many frames, or when the view leaves the area filled with arrows. */
const FRAMES_PER_LAYOUT = 12;
/** Map pixels around the view that are filled with arrows. */
const ARROW_MARGIN = 320;
/** Map pixels from the target of a dragged team up to its name, so that the finger does not cover the name. */
const NAME_DISTANCE = 130;
const INFLUENCE_TEXT = Text.INFLUENCE;
/** Pages of the controller `c_text`: what is shown about the target of a dragged team. */
enum TargetInfo {
  NAME_AND_INFLUENCE,
  NAME,
}

/** Layer with the routes of marches, and the preview of an order. */
export class RMap_TeamRouteLayer extends ComponentBasis {
  static inst: RMap_TeamRouteLayer | null = null;

  /** Start and end of the previewed route, in map pixels; null without a preview. */
  SimulaTionRoute: [from: Point, to: Point] | null = null;
  /** The cell to which the dragged team would march. */
  TeamDragPoint: Point | null = null;
  /** Id of the start area from which the team would depart; 0 if it is already on the map. */
  TeamDragBirthIdx = 0;
  /** Key of the march that the dragged team would attack. */
  AtkHeroUids = '';
  private readonly arrows = new RouteArrowLayer(this.node as Container);
  /** Frames since the last layout of the arrows. */
  private frames = 0;
  /** The part of the map that is filled with arrows. */
  private RectPixel: Rect = { x: 0, y: 0, width: 0, height: 0 };
  private readonly m_TeamDragShow = UiPackage.createComponent('Resource/Com_show')!;

  constructor() {
    super();
    RMap_TeamRouteLayer.inst = this;
    this.touchable = false;
    this.node.enableRenderGroup();
    this.m_TeamDragShow.visible = false;
    this.m_TeamDragShow.setPivot(0.5, 1, true);
    GameEventManager.on(GameEventType.RMAP_SIMULATION_ROUTE_UPDATA, this, this.SimulaTionRouteUpData);
    GameEventManager.on(GameEventType.RMAP_SIMULATION_ROUTE_UPDATA2, this, this.SimulaTionRouteUpData2);
    GameEventManager.on(GameEventType.RMAP_SIMULATION_ROUTE_UPDATA3, this, this.SimulaTionRouteUpData3);
    GameEventManager.on(GameEventType.RMAP_SIMULATION_ROUTE_ATK, this, this.SimulaTionRouteAtk);
  }

  /** Lays out the arrows again in the next frame. */
  MapMarchingUpData(): void {
    this.frames = FRAMES_PER_LAYOUT;
  }

  /**
   * Called in each frame. Lays out the arrows when the view shows a new area, and from time to time because the marches
   * have moved on.
   */
  MapTimeUpLoop(now: number, view: Rect): void {
    this.frames++;
    const isLayoutDue = this.frames >= FRAMES_PER_LAYOUT;
    const showsNewArea = !isWithin(view, this.RectPixel);
    if (!isLayoutDue && !showsNewArea) return;
    this.frames = 0;
    // Arrows around the view too, so that small moves of the view need no new layout.
    this.RectPixel = {
      x: view.x - ARROW_MARGIN,
      y: view.y - ARROW_MARGIN,
      width: view.width + 2 * ARROW_MARGIN,
      height: view.height + 2 * ARROW_MARGIN,
    };
    this.ArrowUpData(now);
  }

  /** Draws arrows along the routes of all moving marches and along the preview. */
  private ArrowUpData(now: number): void {
    this.arrows.begin(this.RectPixel);
    for (const march of ResouMapData.getMarchingMoveData()) {
      const isHiddenByTutorial = SysGameConfig.GUIDE_ONGOING && !march.IsMy();
      const isBeatenInKingWar = !!march.MapType && !march.HpPer;
      if (isHiddenByTutorial || isBeatenInKingWar) continue;
      const { way, lengths, passedDistance } = drawnRouteOf(march, now);
      if (way.length > 1) this.arrows.add(way, lengths, passedDistance, getMarchingType(march));
    }
    const { SimulaTionRoute: preview } = this;
    if (preview) this.arrows.add(preview, [distanceBetween(...preview)], 0, Look.PREVIEW);
    this.arrows.end();
  }

  // Preview of the route for an order

  /**
   * Previews the route of the selected team to a point of the map, or ends the preview if `on` is false. A team that is
   * not on the map starts at the start area. If the player drags the team, a march near the point becomes its target.
   */
  SimulaTionRouteUpData2(on: boolean, target: Point, isDragged: boolean): void {
    if (!on) return this.SimulaTionRouteUpData(false);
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
      else {
        this.m_TeamDragShow.visible = false;
        ResouMapData.TiledResInt!.ShowSeleteIlluminate(null);
      }
    }
    this.preview(start, targetMarch?.CurrPos ?? endOfPreview(target));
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
      info.getChild('text_influence').text = TemplateReader.getLanguageById2(INFLUENCE_TEXT, influence);
    }
    const place = targetMarch?.CurrPos ?? cellCentre(x, y);
    info.setXY(place.x, place.y - NAME_DISTANCE);
    info.visible = true;
    // The elements of the map lie above the routes, but below the labels.
    RMap_ResTeamUILayer.inst.addChild(info);
    // Marks the cell, or removes the mark.
    if (targetMarch) map.ShowSeleteIlluminate(null);
    else map.ShowSeleteIlluminate(x, y);
  }

  /** Previews the return route of a march that gathers at `target`: to the start area of the player's side. */
  SimulaTionRouteUpData3(on: boolean, heroUids: string, target: Point): void {
    if (!on) return this.SimulaTionRouteUpData(false);
    // A march that returns attacks no other march.
    this.AtkHeroUids = '';
    const startArea = ResouMapData.CanStartBirthPoint();
    if (startArea) {
      startArea.moveDistance = distanceBetween(startArea.pixelPoint, target);
      this.TeamDragBirthIdx = startArea.id;
      this.preview(target, startArea.pixelPoint);
      return;
    }
    // Removes the arrows of another order. This route has none, because the march stands at `target`.
    const march = ResouMapData.getMarchingDataByUid(heroUids);
    if (march) this.preview(target, march.CurrPos);
  }

  private preview(from: Point, to: Point): void {
    const whole = ({ x, y }: Point) => ({ x: Math.round(x), y: Math.round(y) });
    this.SimulaTionRoute = [whole(from), whole(to)];
    this.frames = FRAMES_PER_LAYOUT;
  }

  /** The player has released the dragged team: sends it to its target. */
  SimulaTionRouteAtk(): void {
    const { TeamDragPoint: cell, AtkHeroUids: aimsHeroUidStr } = this;
    if (!cell && !aimsHeroUidStr) return;
    const place = cell ? { aimsX: cell.x, aimsY: cell.y } : {};
    const groupUid = ResouMapData.CurrTeamUid;
    ResouMapLogic.MarchingTeamMove(new TeamMoveData({ ...place, groupUid, aimsHeroUidStr, isPrompt: false }));
  }

  /** Ends the preview if `on` is false. */
  SimulaTionRouteUpData(on: boolean): void {
    if (on) return;
    this.SimulaTionRoute = this.TeamDragPoint = null;
    this.TeamDragBirthIdx = 0;
    this.AtkHeroUids = '';
    this.m_TeamDragShow.visible = false;
    this.frames = FRAMES_PER_LAYOUT;
    ResouMapData.TiledResInt?.ShowSeleteIlluminate(null);
  }

  override onDestroy(): void {
    super.onDestroy();
    this.m_TeamDragShow.dispose();
    RMap_TeamRouteLayer.inst = null;
  }
}

const isWithin = (inner: Rect, outer: Rect): boolean =>
  inner.x >= outer.x &&
  inner.y >= outer.y &&
  inner.x + inner.width <= outer.x + outer.width &&
  inner.y + inner.height <= outer.y + outer.height;

/**
 * The route that is drawn for a march, the lengths of its segments, and how much of it the march has covered. A march that
 * follows an escort (a cart with goods) has a straight line to the escort instead of its route.
 */
function drawnRouteOf(march: MarchingClass, now: number) {
  const isLineToEscort = march.marchRoute === DrawnRoute.SECOND;
  // The line always begins at the march, so the march has covered nothing of it.
  if (isLineToEscort) return { way: march.marchRouteInfos2, lengths: march.marchRouteDistances2, passedDistance: 0 };
  return {
    way: march.marchRouteInfos,
    lengths: march.marchRouteDistances,
    passedDistance: distanceTravelled(march, now),
  };
}

/** The colour of a march's route. A march that follows the player or threatens his side always has the hostile colour. */
function getMarchingType(march: MarchingClass): Look {
  const followsPlayer = march.followPlayerUid === CharData.playerUid;
  if (followsPlayer || threatensUs(march)) return Look.HOSTILE;
  if (march.IsMy()) return Look.OWN;
  return march.IsSameLegion() ? Look.ALLIED : Look.OTHER;
}

/**
 * Whether a march of another side heads for a cell that the player or his side holds, and players can fight each other
 * there.
 */
function threatensUs(march: MarchingClass): boolean {
  if (!march.getMarchIsOperational() || march.IsSameLegionOrMy()) return false;
  const { point } = march.aimsData;
  if (!ResouMapData.getMarchingStation(point)?.IsSameLegionOrMy()) return false;
  return ResouMapData.JudgePosIsArea(point.x, point.y)?.pvp !== 0;
}
