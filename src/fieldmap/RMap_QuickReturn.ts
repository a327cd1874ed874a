import { ComFunConfig } from '../core/ComFunConfig';
import { GameConfig } from '../core/GameConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Setting } from '../core/settings';
import { stage } from '../engine/Stage';
import { timer } from '../engine/Timers';
import { UiPackage } from '../engine/ui/UiPackage';
import { ComponentBasis } from '../ui/framework/ComponentBasis';
import { areaRow } from './elementRows';
import { cellCentre, cellOfText, type Point, type Rect } from './grid';
import { rectOf } from './hud/RMap_LeftUI';
import { Line } from './nav/Line';
import { ResouMapData } from './ResouMapData';
import type { TiledResInt } from './shownMap';
import { direction, distanceBetween } from './ways';

// While the player's start area is out of view, an arrow at the edge of the screen points to it and shows the distance.
// A tap on the arrow moves the view there.
//
// The arrow must not cover the interface. `resize` measures where the interface is, whenever a part of it has changed.
// `UpData` turns and places the arrow whenever the view has moved. In each frame, `hideAboveTarget` hides the arrow
// where it would cover a window in the middle of the map.

/** Groups of the main interface that the arrow to the start area must not cover. */
const HUD = [
  'com_player_head',
  'gro_chat',
  'gro_rmap_up',
  'gro_menu_down',
  'gro_rmap_right_up',
  'gro_mission',
  'gro_rmap_left',
  'lst_mission',
  'lst_Condition',
];
/**
 * Panels at the edges of the maps that the arrow to the start area must not cover. If a row names parts of its panel,
 * only these parts count.
 */
const PANELS: [panel: PanelManageIdx, ...parts: string[]][] = [
  [PanelManageIdx.RMAP_MARCHING_PANEL, 'lod_bg', 'list'],
  [PanelManageIdx.MAIN_RESSHOW, 'com_res'],
  [PanelManageIdx.HMAP_MISSION],
  [PanelManageIdx.HMAP_UPUI],
  [PanelManageIdx.RMAP_SHOW_EXPLORE, 'img_window'],
];
/**
 * Parts of panels in the middle of the map. They belong to an element that the player has found, or to a march that he
 * follows. The arrow to the start area is hidden where it would cover them.
 */
const TARGET_PARTS: typeof PANELS = [
  [PanelManageIdx.RMAP_SHOW_EXPLORE, 'btn_ShowRes'],
  [PanelManageIdx.RMAP_MARCHING_FOLLOW_INFO, 'btn_target', 'text_status', 'gp_buttons'],
];
/** Distance from the arrow to the edge of the screen or of a panel, as a multiple of the arrow's height. */
const BEFORE_EDGE = 0.8;
const MS_UNTIL_SECOND_MEASURE = 1000;

/** Arrow that points to the start area while that area is out of view. */
export class RMap_QuickReturn extends ComponentBasis<'Resource/RMapGuide'> {
  static shown: RMap_QuickReturn | null = null;
  /** The start area to which the arrow points, and its middle in map pixels. */
  private static _GuidelinesBirthID = 0;
  private static _GuidelinesBirthPos: Point | null = null;

  /** Edges of the interface, which the arrow must not cover. */
  private AvoidUILineArr: Line[] = [];
  /** Edges of the screen. */
  private LineArr: Line[] = [];
  private isStartOffScreen = false;

  constructor(private readonly map: TiledResInt & { readonly shownPart: Rect; mapToStage(place: Point): Point }) {
    super();
    RMap_QuickReturn.shown = this;
    this.opaque = false;
    this.m_comBase = UiPackage.createComponent('Resource/RMapGuide')!;
    this.m_comBase.setPivot(0.5, 0.5, true);
    this.addChild(this.m_comBase);
    this.view.visible = false;
    this.view
      .getChild('com_guide')
      .getChild('btn_backstart')
      .onClick(this, () => this.Guidelines());
    GameEventManager.on(GameEventType.RMAP_CHANGE_UI, this, this.resize);
    stage.on('resize', this, this.resize);
    this.resize();
    timer.once(MS_UNTIL_SECOND_MEASURE, this, this.resize, [true]);
    timer.frameLoop(1, this, this.hideAboveTarget);
  }

  static get GuidelinesBirthID(): number {
    return RMap_QuickReturn._GuidelinesBirthID;
  }

  /** Sets the start area to which the arrow points. */
  static set GuidelinesBirthID(areaId: number | string) {
    const row = areaRow(Number(areaId), ResouMapData.TiledResInt?.MapType ?? 0);
    const cell = row ? cellOfText(row.place) : null;
    RMap_QuickReturn._GuidelinesBirthID = Number(areaId);
    RMap_QuickReturn._GuidelinesBirthPos = cell && cellCentre(cell.x, cell.y);
    RMap_QuickReturn.shown?.UpData();
  }

  /** Moves the view to the start area. */
  Guidelines(tween = true): void {
    const { _GuidelinesBirthPos: startArea } = RMap_QuickReturn;
    if (startArea) this.map.MapJumpToPixelPoint(startArea.x, startArea.y, tween);
  }

  setShowRect(): void {
    this.UpData();
  }

  /**
   * Measures where the interface leaves room for the arrow. By default this happens in the next frame, because panels
   * that have just changed get their new size only then.
   */
  resize(now = false): void {
    if (!now) {
      timer.frameOnce(1, this, this.resize, [true]);
      return;
    }
    const scale = Math.min(stage.width / GameConfig.width, stage.height / GameConfig.height);
    this.view.setScale(scale, scale);
    const uiRectArr = rectsOfInterface();
    // Parts of the interface slide off the screen while the player moves the map.
    const isOnScreen = ({ x, width }: Rect) => x + width >= 0 && x <= stage.width;
    this.AvoidUILineArr = uiRectArr.filter(isOnScreen).flatMap(edgesOf);
    this.LineArr = edgesOf({ x: 0, y: 0, width: stage.width, height: stage.height });
    this.UpData();
  }

  /** Called when the view has moved: shows the arrow and the distance to the start area if that area is out of view. */
  UpData(): void {
    const { _GuidelinesBirthPos: startArea } = RMap_QuickReturn;
    const target = startArea && this.map.mapToStage(startArea);
    this.isStartOffScreen = !!target && isOffScreen(target);
    this.view.visible = this.isStartOffScreen;
    if (!startArea || !target || !this.isStartOffScreen) return;
    const currPos = { x: stage.width / 2, y: stage.height / 2 };
    const rotation = direction(currPos, target);
    const arrow = this.view.getChild('com_guide');
    arrow.rotation = rotation;
    // The castle on the arrow stays upright.
    arrow.getChild('btn_backstart').rotation = -rotation;

    const { x, y, width, height } = this.map.shownPart;
    const viewCentre = { x: x + width / 2, y: y + height / 2 };
    const metres = distanceBetween(viewCentre, startArea) * numberSetting(Setting.METRES_PER_PIXEL);
    this.view.getChild('text_km').text = ComFunConfig.frameValueKM(metres);
    // The distance is above an arrow that points down (0° to 180°), otherwise below the arrow.
    const pointsDown = rotation <= 180;
    this.view.setPage('c_Text', pointsDown);

    // The arrow moves from the centre of the screen towards the start area, until it is next to the interface.
    const edge = this.firstEdgeBetween(currPos, target);
    if (!edge) return;
    const distance = Math.hypot(edge.x - currPos.x, edge.y - currPos.y);
    const margin = BEFORE_EDGE * this.view.height * this.view.scaleY;
    const partOfWay = Math.max(0, distance - margin) / distance;
    this.view.setXY(currPos.x + (edge.x - currPos.x) * partOfWay, currPos.y + (edge.y - currPos.y) * partOfWay);
    this.hideAboveTarget();
  }

  /**
   * The first point on the straight way to `target` where the interface begins. Where no part of the interface is in the
   * way, the point at the edge of the screen.
   */
  private firstEdgeBetween(centre: Point, target: Point): Point | undefined {
    const { AvoidUILineArr: interfaceEdges, LineArr: screenEdges } = this;
    const CurrLine = Line.of(centre, target);
    const crossings = (edges: readonly Line[]) =>
      edges.filter((edge) => edge.IsTwoLineSegmentIntersect(CurrLine)).map((edge) => CurrLine.Inter(edge));
    const distanceTo = (point: Point) => Math.hypot(point.x - centre.x, point.y - centre.y);
    // While parts of the interface slide in or out, some of their edges are beside the screen.
    const atInterface = crossings(interfaceEdges).filter(({ x }) => x >= 0 && x <= stage.width);
    const points = atInterface.length ? atInterface : crossings(screenEdges);
    const [nearestPoint] = points.sort((a, b) => distanceTo(a) - distanceTo(b));
    return nearestPoint;
  }

  /** Hides the arrow where it would cover a window in the middle of the map (`TARGET_PARTS`). */
  private hideAboveTarget(): void {
    if (!this.isStartOffScreen) return;
    const { view: arrow } = this;
    const radius = (arrow.height / 2) * arrow.scaleY;
    const isCovered = ({ x, y, width, height }: Rect) =>
      arrow.x + radius > x && arrow.x - radius < x + width && arrow.y + radius > y && arrow.y - radius < y + height;
    arrow.visible = !TARGET_PARTS.flatMap(rectsOfPanel).some(isCovered);
  }

  override onDestroy(): void {
    super.onDestroy();
    RMap_QuickReturn.shown = null;
    RMap_QuickReturn.GuidelinesBirthID = 0;
  }
}

/** Stage rectangles of the main interface and of the panels that the arrow must not cover. */
function rectsOfInterface(): Rect[] {
  const hasMainInterface = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.MAIN_INTERFACE);
  const rectOfGroup = (group: string) => ManageBasis.classes.MainInterface.getRect(group) ?? [];
  return [...(hasMainInterface ? HUD.flatMap(rectOfGroup) : []), ...PANELS.flatMap(rectsOfPanel)];
}

const isOffScreen = ({ x, y }: Point): boolean => x < 0 || y < 0 || x > stage.width || y > stage.height;

/** Stage rectangles of a panel or of its named parts; none while the panel is closed. */
function rectsOfPanel([id, ...parts]: (typeof PANELS)[number]): Rect[] {
  const { PanelManage } = ManageBasis;
  if (!PanelManage.IsPanelShow(id)) return [];
  if (id === PanelManageIdx.HMAP_UPUI) return PanelManage.getPanelById(id)!.getRect();
  const { view } = PanelManage.getPanelById(id)!;
  return parts.length ? parts.flatMap((part) => rectOf(part, view.getChild(part))) : rectOf('', view);
}

function edgesOf({ x, y, width, height }: Rect): Line[] {
  const [left, top, right, bottom] = [x, y, x + width, y + height].map(Math.round);
  return [
    [left, top, right, top],
    [left, top, left, bottom],
    [right, bottom, right, top],
    [right, bottom, left, bottom],
  ].map(([x1, y1, x2, y2]) => new Line().setData2(x1, y1, x2, y2));
}
