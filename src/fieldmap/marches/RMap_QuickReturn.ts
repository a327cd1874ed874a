import { ComFunConfig } from '../../core/ComFunConfig';
import { GameConfig } from '../../core/GameConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { UiPackage } from '../../engine/ui/UiPackage';
import { ComponentBasis } from '../../ui/framework/ComponentBasis';
import { areaRow } from '../elements/elementRows';
import { cellCentre, cellOfText, type Point, type Rect } from '../grid';
import { Line } from '../nav/Line';
import { ResouMapData } from '../ResouMapData';
import type { TiledResInt } from '../shownMap';
import { direction, distanceBetween } from './ways';
import { rectsOfInterface, rectsOfTargetWindows } from '../taps/interfaceRects';

// While the player's start area is out of view, an arrow at the edge of the screen points to it and shows the distance.
// A tap on the arrow moves the view there.
//
// The arrow must not cover the interface. `resize` measures where the interface is, whenever a part of it has changed.
// `UpData` turns and places the arrow whenever the view has moved. In each frame, `hideOverWindows` hides the arrow
// where it would cover a window in the middle of the map.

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
  /** Whether the start area is out of view. Set by `UpData`, which shows the arrow only then. */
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
    timer.frameLoop(1, this, this.hideOverWindows);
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

  /** Called by the map when the view has moved. */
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

  /** Shows the arrow and the distance to the start area if that area is out of view. */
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
    this.hideOverWindows();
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

  /** Hides the arrow where it would cover a window in the middle of the map. */
  private hideOverWindows(): void {
    if (!this.isStartOffScreen) return;
    const { view: arrow } = this;
    const radius = (arrow.height / 2) * arrow.scaleY;
    const isCovered = ({ x, y, width, height }: Rect) =>
      arrow.x + radius > x && arrow.x - radius < x + width && arrow.y + radius > y && arrow.y - radius < y + height;
    arrow.visible = !rectsOfTargetWindows().some(isCovered);
  }

  override onDestroy(): void {
    super.onDestroy();
    RMap_QuickReturn.shown = null;
    RMap_QuickReturn.GuidelinesBirthID = 0;
  }
}

const isOffScreen = ({ x, y }: Point): boolean => x < 0 || y < 0 || x > stage.width || y > stage.height;

function edgesOf({ x, y, width, height }: Rect): Line[] {
  const [left, top, right, bottom] = [x, y, x + width, y + height].map(Math.round);
  return [
    [left, top, right, top],
    [left, top, left, bottom],
    [right, bottom, right, top],
    [right, bottom, left, bottom],
  ].map(([x1, y1, x2, y2]) => new Line().setData2(x1, y1, x2, y2));
}
