import { type Container, Graphics } from 'pixi.js';
import { GameConfig } from '../core/GameConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SysGameConfig } from '../core/SysGameConfig';
import { Callback } from '../engine/Callback';
import { Ease } from '../engine/Ease';
import type { PointerInfo } from '../engine/Input';
import { loader } from '../engine/Loader';
import { stage } from '../engine/Stage';
import { timer } from '../engine/Timers';
import { Tween } from '../engine/Tween';
import { UiComponent } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { ComponentBasis } from '../ui/framework/ComponentBasis';
import { MapDrag } from '../ui/framework/MapDrag';
import { areaRow } from './elements/elementRows';
import { ElementNodes } from './elements/ElementNodes';
import { cellAt, cellCentre, cellOfText, type Point, type Rect, TILE_HEIGHT, TILE_WIDTH } from './grid';
import type { MarchingClass } from './marches/MarchingClass';
import { MarchStatus } from './rules';
import { RMap_LeftUI } from './hud/RMap_LeftUI';
import { RMap_UpUI } from './hud/RMap_UpUI';
import { MapMarks } from './MapMarks';
import { type MapFile, MapPicture } from './ground/MapPicture';
import { MapPress } from './taps/MapPress';
import { openMarchWindow } from './marches/openMarchWindow';
import { type NavFile, NavMesh } from './nav/NavMesh';
import { loadMonsterAni } from './elements/loadMonsterAni';
import { RMap_AmbushAreaLayer } from './RMap_AmbushAreaLayer';
import { GIVE_UP_MODE, RMap_OccupiedAreaLayer, SHOW_MODE } from './plots/RMap_OccupiedAreaLayer';
import { RMap_PlotLongPress } from './plots/RMap_PlotLongPress';
import { RMap_QuickReturn } from './marches/RMap_QuickReturn';
import { RMap_ResTeamUILayer } from './RMap_ResTeamUILayer';
import { RMap_TeamLayer } from './marches/RMap_TeamLayer';
import { ResouMapData } from './ResouMapData';
import { ResouMapLogic } from './ResouMapLogic';
import type { TiledResInt } from './shownMap';
import { TeamMoveData } from './marches/TeamMoveData';
import { type MapTile } from './ground/tilePictures';
import { AREA, MONSTER, RESOURCE } from './elements/elementTypes';

// A field map is a grid of cells that the player scrolls, zooms and taps. On the cells are elements (resources,
// monsters, start areas), and marches, teams of heroes, move over them. The treasure map and the maps of the king war
// are subclasses.
//
// Whenever the view has moved, `MapUpData` updates everything that depends on it. In each frame, `MapTimeUpLoop` moves
// the marches and keeps the followed one in view. A tap on a cell (`MapOnClick`) opens the window of the cell. Other
// classes move the view by `MapJumpTo…`.

interface MapFiles {
  map: string;
  navigation: string;
  /** Folder with the pictures of the painted ground. */
  land: string;
}

const JUMP_MS = 300;
const FRAMES_BEFORE_MESH = 3;
/** Change of the zoom factor for each step of the mouse wheel. */
const WHEEL_ZOOM_STEP = 0.06;
const SCROLL_PIXELS_PER_MS = 3;
/** Frames between two updates of the labels that change with time. */
const FRAMES_PER_LABEL_UPDATE = 18;
/** A window that closed less than this many seconds ago was closed by the current tap; see `hasTapClosedWindow`. */
const SECONDS_AFTER_CLOSING = 0.5;
/** If the march to follow has not been received yet: milliseconds between two tries, and number of tries. */
const MS_BETWEEN_TRIES = 200;
const MAX_TRIES = 50;
/**
 * Number of cells that are drawn beyond each edge of the view. The lower edge needs more, because tall pictures from
 * below reach up into the view.
 */
const MARGIN = { left: 3, top: 3, right: 3, bottom: 14 };
/** Marches are also drawn within this many map pixels around the view. */
const MARCH_MARGIN = 180;
/** Speed in pixels a second from which a followed march is too fast for the player to see the cells that it passes. */
const RUSHING_SPEED = 500;

/** A field map: a grid of cells that the player scrolls, zooms and taps. Pictures exist only near the view. */
export class MapBasis extends ComponentBasis implements TiledResInt {
  protected static _inst: MapBasis | null = null;
  /** The cell to jump to as soon as a map opens. */
  static JumpToPos: Point | null = null;
  static MarchingJumpUId = '';
  private static MarchingJumpIsAcc = false;

  static get inst(): MapBasis | null {
    return MapBasis._inst;
  }

  /**
   * The cells in view. This object is never replaced, so that a postponed request reads the view at the time when it is
   * sent.
   */
  readonly CurrScreenRect: Rect = { x: 0, y: 0, width: 0, height: 0 };
  MoveOffSeleteItem = false;
  MarchingFollowTeam: { readonly HeroUIdsStr: string } | null = null;
  readonly OccupiedAreaLayer: RMap_OccupiedAreaLayer | null = null;
  readonly AmbushAreaLayer = new RMap_AmbushAreaLayer();
  readonly ShowUILayer = new ComponentBasis();
  readonly MarchLayer = new RMap_TeamLayer(this.ShowUILayer);
  readonly m_PlotLongPress = new RMap_PlotLongPress();
  private readonly m_RScaleNode = this.addChild(new UiComponent());
  private readonly m_ResourceMap = this.m_RScaleNode.addChild(new UiComponent());
  private readonly picture: MapPicture;
  private readonly elements = new ElementNodes();
  private readonly marks = new MapMarks();
  /** Layer below all elements, in which the treasure map shades areas with treasures. */
  protected readonly SafetyMarkingLayer = new UiComponent();
  private readonly debugLayer = new Graphics();
  private readonly dragging = new MapDrag(
    this.m_ResourceMap,
    () => this.MapUpData(),
    () => RMap_LeftUI.inst?.slide.MapMoveEnd(this.MapType),
  );
  private readonly press = new MapPress(this, this.dragging);
  private SeleteIlluminatePos: (Point & { withArrow: boolean }) | null = null;
  /**
   * Whether the view follows a march that is faster than `RUSHING_SPEED`. The cells that the march passes are not
   * requested until it slows down.
   */
  private isRushing = false;
  private isStageResizing = false;
  private zoom = ResouMapData.ScaleDef || 1;
  private frames = 0;
  /** Server time of the last press on the map. */
  private pressedAt = 0;

  constructor(
    public MapType: number,
    files: MapFiles,
  ) {
    super();
    MapBasis._inst = this;
    ResouMapData.TiledResInt = this;

    const mapFile = loader.get(files.map) as MapFile;
    const { width: columns, height: rows, tilewidth, tileheight, tilesets } = mapFile;
    ResouMapData.setMapSize({ columns, rows }, tilewidth, tileheight);
    ResouMapData.setTextureMap(tilesets, { Hall: loader.get('res/resouMap/Hall.json') });
    this.m_ResourceMap.setSize(columns * TILE_WIDTH, (rows * TILE_HEIGHT) / 2);
    this.m_ResourceMap.opaque = true;

    const isKingWar = MapType > 0;
    this.picture = new MapPicture(mapFile, files.land, isKingWar);
    // Only on the treasure map can servers take plots.
    if (!isKingWar) this.OccupiedAreaLayer = new RMap_OccupiedAreaLayer();
    this.ShowUILayer.touchable = this.SafetyMarkingLayer.touchable = false;
    this.stackLayers();
    this.setNoMoveNode(files.navigation);

    this.m_ResourceMap.on('down', this, this.mouseDown);
    this.m_ResourceMap.on('wheel', this, this.wheel);
    this.m_ResourceMap.onClick(this, () => this.MapOnClick());
    stage.on('resize', this, this.fitStage);
    const { RMAP_OCCUPIED_UPDATA, RMAP_HUNTWILDLV_UPDATA } = GameEventType;
    for (const event of [RMAP_OCCUPIED_UPDATA, RMAP_HUNTWILDLV_UPDATA] as const)
      GameEventManager.on(event, this, this.MapResUpData);
  }

  /** Adds all layers to the map. Later layers cover earlier ones. Some maps lack some of the layers. */
  private stackLayers(): void {
    const { elements, marks, picture, OccupiedAreaLayer: plots, ShowUILayer: notices } = this;
    const { m_SeleteIlluminate: lightOnSelectedCell, m_SeleteIlluminate1: arrowAboveSelectedCell } = marks;
    const layers = [
      ...[...picture.groundLayers, this.debugLayer].map(pictureLayer),
      // Marks on the ground
      ...[this.SafetyMarkingLayer, plots, this.AmbushAreaLayer, lightOnSelectedCell],
      // Elements, and the marches that pass in front of them
      ...[elements.layers[RESOURCE], elements.layers[MONSTER], plots?.times, this.MarchLayer],
      // What covers marches
      picture.tallObjects && pictureLayer(picture.tallObjects),
      elements.layers[AREA],
      picture.MapIgnoreLayer && pictureLayer(picture.MapIgnoreLayer),
      RMap_ResTeamUILayer.inst,
      picture.fog && pictureLayer(picture.fog),
      // Marks on top
      ...[this.m_PlotLongPress, arrowAboveSelectedCell, marks.m_NoMoveCom, notices],
    ];
    for (const layer of layers) if (layer) this.m_ResourceMap.addChild(layer);
  }

  /** Reads the blocked cells and creates the navigation mesh. Both are kept for the next visit. */
  private setNoMoveNode(url: string): void {
    const navFile = loader.get(url) as NavFile | null;
    const { NavMesh: meshes, NoMoveNode: blockedCells } = ResouMapData;
    if (!navFile) return;
    if (!blockedCells.has(this.MapType)) blockedCells.set(this.MapType, new Set(navFile.NoMoveNode.map(Number)));
    this.AmbushAreaLayer.NoMoveNode = blockedCells.get(this.MapType)!;
    // Creating the mesh takes long, so the map is drawn first.
    timer.frameOnce(FRAMES_BEFORE_MESH, this, () => {
      if (!meshes.has(this.MapType)) meshes.set(this.MapType, new NavMesh(navFile));
      if (SysGameConfig.MAP_SHOW_DEBUG_INFO) this.MapShowDebugInfo();
    });
  }

  /** Route over the displayed map; null without a route, or before the navigation mesh exists. */
  NavMeshFindPath(start: Point, end: Point): readonly Point[] | null {
    return ResouMapData.NavMesh.get(this.MapType)?.findPath(start, end) ?? null;
  }

  /** Draws the obstacles of the map, for debugging. */
  private MapShowDebugInfo(): void {
    const mesh = ResouMapData.NavMesh.get(this.MapType);
    if (!(mesh instanceof NavMesh)) return;
    for (const { points, expansionEdges } of mesh.NoMovePolygons) {
      this.debugLayer.poly([...points]).fill({ color: '#f4a29f', alpha: 0.7 });
      this.debugLayer.poly(expansionEdges.map(({ start }) => start)).fill({ color: '#f4a29f', alpha: 0.4 });
    }
  }

  showWay(start: Point, end: Point): void {
    const way = this.NavMeshFindPath(start, end);
    if (way) this.debugLayer.poly([...way], false).stroke({ color: '#ffff00', width: 3, alpha: 0.5 });
  }

  /** Draws the map for the first time and starts what runs while it is open. */
  override onDisplay(): boolean {
    ResouMapData.inst.initArea();
    this.resize();
    timer.frameLoop(1, this, this.MapTimeUpLoop);
    loadMonsterAni(this, this.MapType);
    // The scene also moves the view when it opens. `followJump` must run after that, because the last jump decides what
    // is in view.
    timer.callLater(this, this.followJump);
    return true;
  }

  /** Jumps to the cell or march that was requested while no map was open. */
  private followJump(): void {
    const { JumpToPos: cell, MarchingJumpUId: march, MarchingJumpIsAcc: speedsUp } = MapBasis;
    MapBasis.JumpToPos = null;
    MapBasis.MarchingJumpUId = '';
    MapBasis.MarchingJumpIsAcc = false;
    if (cell) MapBasis.MapJumpToCoordinatePoint(cell.x, cell.y);
    if (march) MapBasis.MapJumpToMarching(march, speedsUp);
  }

  // Position and size of the view

  private get fit(): number {
    return Math.min(stage.width / GameConfig.width, stage.height / GameConfig.height);
  }

  /** Size of the whole map in map pixels. */
  get contentSize(): { width: number; height: number } {
    return this.m_ResourceMap;
  }

  /** The visible part of the map in map pixels. */
  get shownPart(): Rect {
    const scale = this.fit * this.zoom;
    return {
      x: -this.m_ResourceMap.x,
      y: -this.m_ResourceMap.y,
      width: stage.width / scale,
      height: stage.height / scale,
    };
  }

  globalToMapLocal(x: number, y: number): Point {
    const scale = this.fit * this.zoom;
    return { x: x / scale - this.m_ResourceMap.x, y: y / scale - this.m_ResourceMap.y };
  }

  /** Converts a point of the map into stage pixels. */
  mapToStage({ x, y }: Point): Point {
    const scale = this.fit * this.zoom;
    return { x: (x + this.m_ResourceMap.x) * scale, y: (y + this.m_ResourceMap.y) * scale };
  }

  /** Adapts the map to the zoom factor and to the size of the stage. The upper left corner of the view stays in place. */
  resize(): void {
    // `fit` follows the size of the stage. The player changes `zoom` with two fingers.
    this.setScale(this.fit, this.fit);
    this.m_RScaleNode.setScale(this.zoom, this.zoom);
    const { x, y, width, height } = this.shownPart;
    // How far the map can be moved to the left and upwards. 0 if it is smaller than the view.
    const hiddenWidth = Math.max(0, this.m_ResourceMap.width - width);
    const hiddenHeight = Math.max(0, this.m_ResourceMap.height - height);
    this.dragging.region = { x: -hiddenWidth, y: -hiddenHeight, width: hiddenWidth, height: hiddenHeight };
    this.scrollTo(x, y);
    this.MapUpData();
    // During the tutorial the start area stays in view.
    if (SysGameConfig.GUIDE_ONGOING) RMap_QuickReturn.shown?.Guidelines(false);
  }

  /**
   * Adapts the map to a new size of the stage. Unlike a move of the map, this keeps the window of the selected cell
   * open.
   */
  private fitStage(): void {
    this.isStageResizing = true;
    this.resize();
    this.isStageResizing = false;
  }

  /** Moves the upper left corner of the view to a point of the map. The view never leaves the map. */
  private scrollTo(x: number, y: number): void {
    const offset = this.dragging.clamp(-x, -y);
    this.m_ResourceMap.setXY(offset.x, offset.y);
  }

  /** Zooms in or out. The part of the map at the stage point `around` stays at that point. */
  zoomBy(step: number, around: Point): void {
    const before = this.globalToMapLocal(around.x, around.y);
    this.zoom = Math.min(ResouMapData.ScaleMax, Math.max(ResouMapData.ScaleMin, this.zoom + step));
    const after = this.globalToMapLocal(around.x, around.y);
    // Another point of the map is at `around` now: move the map until the previous one is there again.
    const { m_ResourceMap: map } = this;
    map.setXY(after.x - before.x + map.x, after.y - before.y + map.y);
    this.resize();
  }

  private wheel({ wheelDelta, stageX, stageY }: PointerInfo): void {
    this.zoomBy(-Math.sign(wheelDelta) * WHEEL_ZOOM_STEP, { x: stageX, y: stageY });
  }

  /** Called when the view has moved: updates everything that depends on the visible part of the map. */
  MapUpData(): void {
    const view = this.shownPart;
    this.picture.show(view);
    // The interface shows the coordinates of the cell in the middle and an arrow to the start area. It slides away while
    // the player moves the map.
    RMap_UpUI.inst?.setShowPos();
    RMap_LeftUI.inst?.slide.MapMove(this.MapType, view.x, view.y, !this.dragging.isMoving);
    RMap_QuickReturn.shown?.setShowRect();

    const cells = cellsOf(view);
    // The rest only depends on the cells in view, which stay the same during small moves.
    if (isSameRect(cells, this.CurrScreenRect)) return;
    Object.assign(this.CurrScreenRect, cells);
    this.AmbushAreaLayer.setShowRect(cells);
    this.OccupiedAreaLayer?.setShowRect(cells);
    this.picture.showCells(cells);
    // Only a move of the map closes the window of the selected cell, not a new size of the stage.
    if (!this.isStageResizing) this.deselectCell();
    // The cells that a very fast march passes are not requested.
    if (!this.isRushing) this.getQingHuangTreasureInfo();
    this.MapResUpData();
  }

  /** Closes the window of the selected cell. The mark of the cell disappears if `MoveOffSeleteItem` is set. */
  private deselectCell(): void {
    if (this.MoveOffSeleteItem) {
      this.MoveOffSeleteItem = false;
      this.ShowSeleteIlluminate(null);
    }
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.RMAP_FIELD_INFO);
  }

  getQingHuangTreasureInfo(): void {
    ResouMapLogic.sendGetQingHuangTreasureInfo(this.CurrScreenRect);
  }

  MapResUpData(): void {
    this.elements.update(this.CurrScreenRect, CharData.time);
    this.makeRoomOnGround();
  }

  /** Hides the fields and trees where elements and the tents of teams stand. */
  private makeRoomOnGround(): void {
    const marches = [...ResouMapData.getMarchingData().values()];
    const tents = marches.filter((march) => march.IsShow && march.getMarchIsStationed()).map(({ CurrPos }) => CurrPos);
    this.picture.makeRoomFor([...this.elements.centres, ...tents]);
  }

  MapMarchingUpData(heroUids: string): void {
    this.MarchLayer.MapMarchingUpData(heroUids);
  }

  /** Draws the routes again after all marches have been received. */
  createMatching(): void {
    ResouMapData.IsCreateMatchingLoop = false;
    this.MarchLayer.TeamRouteLayer.MapMarchingUpData();
  }

  /**
   * The tile of a cell in a layer of the map file. Tiles of layer 0 are not drawn; they only store the kind of ground.
   */
  getXYZtoImgID(x: number, y: number, layer = 0): MapTile {
    return this.picture.tileAt(x, y, layer);
  }

  getResNode(x: number, y: number): object | null {
    return this.elements.at(x, y);
  }

  /** Runs every frame: moves marches and clouds, and keeps the followed march in view. */
  MapTimeUpLoop(): void {
    const now = CharData.time;
    const marchesInView = this.MarchLayer.MapTimeUpLoop(now, withMarchMargin(this.shownPart));
    if (this.frames++ % FRAMES_PER_LABEL_UPDATE === 0) {
      this.elements.tick(now);
      // A team may have pitched its tent, or left.
      this.makeRoomOnGround();
      // Tall objects become transparent where they cover a march.
      this.picture.tallObjects?.UpData(marchesInView);
      // Marches explore the map around them.
      if (this.picture.fog) ResouMapData.MarchingCloudDispelUpData();
    }
    this.picture.MapIgnoreLayer?.drift(this.shownPart);
    this.FollowTeamUpData();
  }

  /** Hides marches, elements and labels while the player chooses plots to give up. */
  setAbandonOccupied(on: boolean): void {
    const layersAbovePlots = [
      this.MarchLayer,
      this.ShowUILayer,
      this.AmbushAreaLayer,
      RMap_ResTeamUILayer.inst,
      this.elements.layers[RESOURCE],
      this.elements.layers[MONSTER],
    ];
    for (const layer of layersAbovePlots) layer.visible = !on;
    this.OccupiedAreaLayer?.setType(on ? GIVE_UP_MODE : SHOW_MODE);
  }

  // Presses and taps on the map

  /** Called when a finger goes down on the map. The view then follows the finger, no longer a march. */
  private mouseDown(info: PointerInfo): void {
    this.pressedAt = CharData.time;
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.RMAP_MARCHING_ACCELERATE);
    this.MarchingFollowTeam = null;
    Tween.clearAll(this.m_ResourceMap);
    this.press.down(info);
  }

  private get isGivingUpPlots(): boolean {
    return this.OccupiedAreaLayer?.type === GIVE_UP_MODE;
  }

  /** Called when a single finger goes down on the map. */
  startPress({ x, y }: Point): void {
    const pressPoint = this.globalToMapLocal(x, y);
    const cell = cellAt(pressPoint.x, pressPoint.y);
    const isBlocked = ResouMapData.getNoMoveNodeByXY(cell.x, cell.y);
    const isInFog = ResouMapData.getCloudDispelByPosXY(pressPoint.x, pressPoint.y);
    if (isBlocked || isInFog) ManageBasis.PanelManage.hidePanel(PanelManageIdx.RMAP_FIELD_INFO);
    // If the finger stays on the cell, `m_PlotLongPress` requests the details of the cell.
    else if (!this.isGivingUpPlots) this.m_PlotLongPress.setVisible(true, cell.x, cell.y);
  }

  endPress(): void {
    this.m_PlotLongPress.setVisible(false);
  }

  get MouseIsMove(): boolean {
    return this.press.isMove;
  }

  set MouseIsMove(value: boolean) {
    this.press.isMove = value;
  }

  /** Called when the player taps the map. `cell`: the tapped cell, by default the one under the finger. */
  MapOnClick(cell?: Point): void {
    if (!this.doesTapSelectCell()) return;
    const tapPoint = this.globalToMapLocal(stage.input.last.x, stage.input.last.y);
    const { x, y } = cell ?? cellAt(tapPoint.x, tapPoint.y);
    if (ResouMapData.getNoMoveNodeByXY(x, y)) this.ShowNoMove(x, y);
    else if (this.isGivingUpPlots) this.OccupiedAreaLayer!.Click(x, y);
    // Opens the window of the cell, in which the player can send a team there.
    else ResouMapLogic.MarchingTeamMove(new TeamMoveData({ aimsX: x, aimsY: y }));
  }

  /**
   * Whether the current tap selects a cell. It does not if the finger has moved the map or was held on a cell, or if the
   * tap closes a window.
   */
  private doesTapSelectCell(): boolean {
    const { PanelManage } = ManageBasis;
    const isTap = !this.MouseIsMove && !this.m_PlotLongPress.isVis;
    if (!isTap || PanelManage.IsPanelShow(PanelManageIdx.RMAP_FIELD_INFO) || this.hasTapClosedWindow()) return false;
    const isChoosingOrder = PanelManage.IsPanelShow(PanelManageIdx.RMAP_MARCHING_FOLLOW_INFO);
    const isDraggingMarch = PanelManage.IsPanelShow(PanelManageIdx.RMAP_DRAG_HINT);
    return !isChoosingOrder && !isDraggingMarch;
  }

  /**
   * Whether the current tap has closed the window of a cell or of a march. Such a tap must not also select a cell.
   */
  private hasTapClosedWindow(): boolean {
    for (const id of [PanelManageIdx.RMAP_FIELD_INFO, PanelManageIdx.RMAP_MARCHING_FOLLOW_INFO]) {
      const panel = ManageBasis.PanelManage.getPanelById(id, false);
      if (!panel || !this.isWithinTap(panel.hideTime)) continue;
      // Only this tap is ignored, not the next one.
      panel.hideTime = 0;
      return true;
    }
    return false;
  }

  /** Whether `time` is after the finger went down, and not long ago. */
  private isWithinTap(time: number): boolean {
    return time >= this.pressedAt && CharData.time - time < SECONDS_AFTER_CLOSING;
  }

  ShowNoMove(x: number, y: number): void {
    this.marks.showNoMarch(x, y);
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.RMAP_FIELD_INFO);
  }

  /**
   * Selects the cell (`x`, `y`) and marks it. If `x` is null, no cell is selected any more. If `x` is 'UpData', the same
   * cell stays selected, but its mark is drawn again, because the element on the cell may have changed.
   */
  ShowSeleteIlluminate(x: number | 'UpData' | null, y = 0, withArrow = false): void {
    if (x === null) this.SeleteIlluminatePos = null;
    else if (x !== 'UpData') {
      const isBlocked = ResouMapData.getNoMoveNodeByXY(x, y);
      this.SeleteIlluminatePos = isBlocked ? null : { x, y, withArrow };
    }
    this.drawSelection();
  }

  /** Marks the selected cell, or highlights the monster on it. Without a selected cell, removes the mark. */
  private drawSelection(): void {
    const { SeleteIlluminatePos: selectedCell } = this;
    const isMonster = this.elements.selectMonster(selectedCell);
    if (selectedCell) this.marks.select(selectedCell.x, selectedCell.y, isMonster, selectedCell.withArrow);
    else this.marks.hide();
  }

  // Moving the view to an area, a cell or a march

  /** Moves the view to a start area. Returns false if there is no map or no such area. */
  static MapJumpToArea(areaId: number): boolean {
    const { inst } = MapBasis;
    const row = inst && areaRow(areaId, inst.MapType);
    if (!row) return false;
    const { x, y } = cellOfText(row.place);
    MapBasis.MapJumpToCoordinatePoint(x, y);
    return true;
  }

  /** Moves the view to a cell; with `tween`, smoothly. If no map is open yet, the next map opens at this cell. */
  static MapJumpToCoordinatePoint(x: number, y: number, tween = false): void {
    const place = cellCentre(x, y);
    if (MapBasis.inst) MapBasis.inst.MapJumpToPixelPoint(place.x, place.y, tween);
    else MapBasis.JumpToPos = { x, y };
  }

  /**
   * Moves the centre of the view to a point of the map; with `tween`, smoothly in `time` milliseconds. Then calls
   * `done`. The view stops following a march.
   */
  MapJumpToPixelPoint(x: number, y: number, tween = false, done: (() => void) | null = null, time = JUMP_MS): void {
    cancelWaitingJump();
    this.MarchingFollowTeam = null;
    this.dragging.stop();
    Tween.clearAll(this.m_ResourceMap);
    const { width, height } = this.shownPart;
    // Position of the map in the view. The view never leaves the map.
    const { x: left, y: top } = this.dragging.clamp(width / 2 - x, height / 2 - y);
    const finishJump = () => {
      this.MapUpData();
      RMap_LeftUI.inst?.slide.MapMoveEnd(this.MapType);
      done?.();
    };
    if (!tween) {
      this.m_ResourceMap.setXY(left, top);
      finishJump();
      return;
    }
    const move = Tween.to(this.m_ResourceMap, { x: left, y: top }, time, Ease.linear, Callback.of(this, finishJump));
    move.onUpdate = () => this.MapUpData();
  }

  /** Moves the view by a distance in map pixels. */
  MapMove(x: number, y: number): void {
    this.MarchingFollowTeam = null;
    const part = this.shownPart;
    this.scrollTo(part.x + x, part.y + y);
    this.MapUpData();
  }

  /**
   * Follows a march. While no map is open or the march has not been received, tries again later. `speedsUp`: also opens
   * the options for speeding up the march.
   */
  static MapJumpToMarching(heroUids: string, speedsUp = false, tries = MAX_TRIES): void {
    // Only the last requested jump is tried again.
    timer.clear(MapBasis, MapBasis.MapJumpToMarching);
    const { inst } = MapBasis;
    if (!inst) {
      MapBasis.jumpWhenMapOpens(heroUids, speedsUp);
      return;
    }
    cancelWaitingJump();
    const isReceived = !!ResouMapData.getMarchingDataByUid(heroUids);
    if (isReceived) inst.MapMarchingJumpScrollEnd(heroUids, speedsUp);
    else if (tries > 0)
      timer.once(MS_BETWEEN_TRIES, MapBasis, MapBasis.MapJumpToMarching, [heroUids, speedsUp, tries - 1]);
  }

  /** Stores a jump for `followJump`, which the next map calls when it opens. */
  private static jumpWhenMapOpens(heroUids: string, speedsUp: boolean): void {
    MapBasis.MarchingJumpUId = heroUids;
    MapBasis.MarchingJumpIsAcc = speedsUp;
  }

  /** Moves the view to a march and follows it. The view glides to a march in view, and jumps to others. */
  MapMarchingJump(heroUids: string): void {
    const { IsGetAllMRInfo: areMarchesOnTheirWay } = ResouMapLogic;
    if (areMarchesOnTheirWay) {
      // The jump waits until all marches have been received.
      ResouMapLogic.GetAllInMRheroUids = heroUids;
      return;
    }
    cancelWaitingJump();
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.RMAP_MARCHING_ACCELERATE);
    const march = ResouMapData.getMarchingDataByUid(heroUids);
    if (!march) return;
    if (this.canGlideTo(march)) this.glideTo(march);
    else this.MapMarchingJumpScrollEnd(heroUids);
  }

  /** Whether a march is in view and not yet in its centre. */
  private canGlideTo(march: MarchingClass): boolean {
    const { x, y } = this.mapToStage(march.OffsetPoint);
    const isInView = x >= 0 && y >= 0 && x <= stage.width && y <= stage.height;
    const isCentred = this.distanceFromCentre(march) <= 1;
    const isFollowed = this.MarchingFollowTeam?.HeroUIdsStr === march.heroUIdsStr;
    return isInView && !isCentred && !isFollowed;
  }

  /** Distance of a march from the centre of the stage, in stage pixels. */
  private distanceFromCentre(march: MarchingClass): number {
    const { x, y } = this.mapToStage(march.OffsetPoint);
    return Math.hypot(x - stage.width / 2, y - stage.height / 2);
  }

  /** Moves the view smoothly to a march, and then follows it. */
  private glideTo(march: MarchingClass): void {
    const glideMs = this.distanceFromCentre(march) / SCROLL_PIXELS_PER_MS;
    // A moving march continues while the view glides: the view goes to the point where they meet.
    const meetingPoint = positionIn(glideMs, march);
    const followMarch = () => this.MapMarchingJumpScrollEnd(march.heroUIdsStr);
    this.MapJumpToPixelPoint(meetingPoint.x, meetingPoint.y, true, followMarch, glideMs);
  }

  /**
   * Called when the view has reached a march: follows the march and opens a window for it. `speedsUp`: also opens the
   * options for speeding up the march.
   */
  private MapMarchingJumpScrollEnd(HeroUIdsStr: string, speedsUp = false): void {
    this.MouseIsMove = false;
    this.MarchingFollowTeam = { HeroUIdsStr };
    this.FollowTeamUpData();
    const march = ResouMapData.getMarchingDataByUid(HeroUIdsStr);
    if (march) openMarchWindow(march, speedsUp);
  }

  /** Keeps the followed march in the centre of the view, until the march has ended. */
  FollowTeamUpData(): void {
    const march = this.MarchingFollowTeam && ResouMapData.getMarchingDataByUid(this.MarchingFollowTeam.HeroUIdsStr);
    // While the view follows a very fast march, the cells that it passes are not loaded.
    this.loadCellsAfterRush(march);
    if (!march || march.status === MarchStatus.ENDED) {
      this.MarchingFollowTeam = null;
      return;
    }
    const { width, height } = this.shownPart;
    this.dragging.stop();
    const { x, y } = march.OffsetPoint;
    this.scrollTo(x - width / 2, y - height / 2);
    this.MapUpData();
  }

  /** The cells that a rushing march passes are not requested. When the march slows down or ends, requests those in view. */
  private loadCellsAfterRush(followedMarch: MarchingClass | null): void {
    const wasRushing = this.isRushing;
    this.isRushing = !!followedMarch && followedMarch.speed > RUSHING_SPEED;
    if (wasRushing && !this.isRushing) this.getQingHuangTreasureInfo();
  }

  /** Closes the map. Its size and pictures are reset, so that the data code no longer uses it. */
  override onDestroy(): void {
    super.onDestroy();
    GameEventManager.offAllCaller(this);
    this.press.stop();
    this.marks.end();
    Tween.clearAll(this.m_ResourceMap);
    for (const layer of [
      this.OccupiedAreaLayer,
      this.AmbushAreaLayer,
      this.MarchLayer,
      this.m_PlotLongPress,
      RMap_ResTeamUILayer.inst,
    ])
      layer?.dispose();
    this.picture.destroy();
    ResouMapData.TextureMapDispose();
    ResouMapData.setMapSize();
    MapBasis._inst = ResouMapData.TiledResInt = null;
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.RMAP_MARCHING_PANEL);
  }
}

/** Puts an object of the renderer into a layer that ignores taps. */
function pictureLayer(node: Container): UiComponent {
  const layer = new UiComponent();
  layer.touchable = false;
  layer.node.addChild(node);
  return layer;
}

/** A jump to a march can wait for the list of marches. Any other jump cancels it. */
function cancelWaitingJump(): void {
  ResouMapLogic.GetAllInMRheroUids = '';
}

/** Adds to a part of the map the space around it in which marches are drawn too. */
function withMarchMargin({ x, y, width, height }: Rect): Rect {
  return {
    x: x - MARCH_MARGIN,
    y: y - MARCH_MARGIN / 2,
    width: width + 2 * MARCH_MARGIN,
    // Most of the space is below, because the figures of a march stand above its position.
    height: height + 2 * MARCH_MARGIN,
  };
}

/** Where a march will be after some milliseconds. */
function positionIn(milliseconds: number, march: MarchingClass): Point {
  if (!march.getMarchIsOperational()) return march.OffsetPoint;
  // `getMatchingCurrPos` expects when the march departed from the first point. With a departure in the past, it returns a
  // position that the march has not reached yet.
  const departure = CharData.time - milliseconds / 1000;
  return ResouMapData.getMatchingCurrPos(march.CurrPos, march.EndPos, departure, march.speed);
}

/** Returns the cells in a part of the map, and the cells around them up to `MARGIN`. */
function cellsOf(part: Rect): Rect {
  const rowHeight = TILE_HEIGHT / 2;
  const left = Math.max(0, Math.floor(part.x / TILE_WIDTH) - MARGIN.left);
  const top = Math.max(0, Math.floor(part.y / rowHeight) - MARGIN.top);
  const right = Math.min(ResouMapData.MapSizewidth, Math.ceil((part.x + part.width) / TILE_WIDTH) + MARGIN.right);
  const bottom = Math.min(ResouMapData.MapSizeheight, Math.ceil((part.y + part.height) / rowHeight) + MARGIN.bottom);
  return { x: left, y: top, width: right - left, height: bottom - top };
}

const isSameRect = (a: Rect, b: Rect): boolean =>
  a.x === b.x && a.y === b.y && a.width === b.width && a.height === b.height;
