import { type Container, Graphics } from 'pixi.js';
import { GameConfig } from '../core/GameConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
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
import { CloudLayer } from './CloudLayer';
import { DriftingClouds } from './DriftingClouds';
import { areaRow } from './elementRows';
import { ElementNodes } from './ElementNodes';
import { GroundLayer } from './GroundLayer';
import { cellAt, cellCentre, cellOfText, type Point, type Rect, TILE_HEIGHT, TILE_WIDTH } from './grid';
import { AREA, MONSTER, RESOURCE } from './ManResClass';
import { MarchStatus } from './MarchingClass';
import { RMap_LeftUI } from './hud/RMap_LeftUI';
import { RMap_UpUI } from './hud/RMap_UpUI';
import { MapMarks } from './MapMarks';
import { MapPress } from './MapPress';
import { type NavFile, NavMesh } from './nav/NavMesh';
import { loadMonsterAni } from './loadMonsterAni';
import { RMap_AmbushAreaLayer } from './RMap_AmbushAreaLayer';
import { RMap_OccupiedAreaLayer } from './RMap_OccupiedAreaLayer';
import { RMap_PlotLongPress } from './RMap_PlotLongPress';
import { RMap_QuickReturn } from './RMap_QuickReturn';
import { RMap_ResTeamUILayer } from './RMap_ResTeamUILayer';
import { RMap_TeamLayer } from './RMap_TeamLayer';
import { ResouMapData } from './ResouMapData';
import { ResouMapLogic } from './ResouMapLogic';
import { BOSS_KEY, MarchKind } from './rules';
import type { TiledResInt } from './shownMap';
import { TeamMoveData } from './TeamMoveData';
import { TileLayer } from './TileLayer';
import { type MapTile, tileOf, type TileSet } from './tilePictures';

interface MapFile {
  width: number;
  height: number;
  tilewidth?: number;
  tileheight?: number;
  layers: { data: number[] }[];
  tilesets: TileSet[];
}

interface MapFiles {
  map: string;
  navigation: string;
  /** Folder with the pictures of the painted ground. */
  land: string;
}

const JUMP_MS = 300;
const SCROLL_PIXELS_PER_MS = 3;
/** Frames between two updates of the labels that change with time. */
const FRAMES_PER_LABEL_UPDATE = 18;
/**
 * A tap that closes a window must not also select a cell. If a window closed less than this many seconds ago, the tap
 * on the map is ignored.
 */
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
  /**
   * Number of layers at the bottom of the map file that are not drawn. They only store the kind of ground of each cell,
   * which the window of a cell names.
   */
  private static readonly MAP_BIG_PICTURE_Z = 1;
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
  private readonly ground: GroundLayer;
  private readonly MapLayerData: MapFile['layers'];
  private readonly MapLayer: TileLayer[];
  private readonly elements = new ElementNodes();
  private readonly marks = new MapMarks();
  private readonly clouds: CloudLayer | null = null;
  private readonly MapIgnoreLayer: DriftingClouds | null = null;
  /** Layer below all elements, in which the treasure map shades areas with treasures. */
  protected readonly SafetyMarkingLayer = new UiComponent();
  private readonly debugLayer = new Graphics();
  private readonly dragging = new MapDrag(
    this.m_ResourceMap,
    () => this.MapUpData(),
    () => RMap_LeftUI.inst?.MapMoveEnd(this.MapType),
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
    const { width: columns, height: rows, tilewidth, tileheight, layers, tilesets } = loader.get(files.map) as MapFile;
    ResouMapData.setMapSize({ columns, rows }, tilewidth, tileheight);
    ResouMapData.setTextureMap(tilesets, { Hall: loader.get('res/resouMap/Hall.json') });
    const pixelWidth = columns * TILE_WIDTH;
    const pixelHeight = (rows * TILE_HEIGHT) / 2;
    this.m_ResourceMap.setSize(pixelWidth, pixelHeight);
    this.m_ResourceMap.opaque = true;
    this.ground = new GroundLayer(files.land, pixelWidth, pixelHeight);
    // Finds the layer of drifting clouds: only its pictures have a speed (`I_speed`).
    const MapIgnoreLayerData = layers.find(
      ({ data }) => ResouMapData.TextureMap.get(tileOf(data.find(Boolean) ?? 0).id)?.I_speed,
    );
    this.MapLayerData = layers.filter((layer) => layer !== MapIgnoreLayerData);
    this.MapLayer = this.MapLayerData.slice(MapBasis.MAP_BIG_PICTURE_Z).map(({ data }) => new TileLayer(data, columns));
    if (MapIgnoreLayerData && !MapType) this.MapIgnoreLayer = new DriftingClouds(MapIgnoreLayerData.data, columns);
    if (MapType) this.clouds = new CloudLayer();
    else this.OccupiedAreaLayer = new RMap_OccupiedAreaLayer();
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

  private stackLayers(): void {
    const { elements, marks } = this;
    const picture = (node: Container): UiComponent => {
      const layer = new UiComponent();
      layer.touchable = false;
      layer.node.addChild(node);
      return layer;
    };
    this.ShowUILayer.touchable = this.SafetyMarkingLayer.touchable = false;
    const top = this.MapLayer.at(-1);
    const layers = [
      picture(this.ground),
      ...this.MapLayer.slice(0, -1).map(picture),
      picture(this.debugLayer),
      this.SafetyMarkingLayer,
      this.OccupiedAreaLayer,
      this.AmbushAreaLayer,
      marks.m_SeleteIlluminate,
      elements.layers[RESOURCE],
      elements.layers[MONSTER],
      this.OccupiedAreaLayer?.times,
      this.MarchLayer,
      top && picture(top),
      elements.layers[AREA],
      this.MapIgnoreLayer && picture(this.MapIgnoreLayer),
      RMap_ResTeamUILayer.inst,
      this.clouds && picture(this.clouds),
      this.m_PlotLongPress,
      marks.m_SeleteIlluminate1,
      marks.m_NoMoveCom,
      this.ShowUILayer,
    ];
    for (const layer of layers) if (layer) this.m_ResourceMap.addChild(layer);
  }

  /** Reads the blocked cells and creates the navigation mesh. Both are kept for the next visit. */
  private setNoMoveNode(url: string): void {
    const land = loader.get(url) as NavFile | null;
    const { NavMesh: meshes, NoMoveNode } = ResouMapData;
    if (!land) return;
    if (!NoMoveNode.has(this.MapType)) NoMoveNode.set(this.MapType, new Set(land.NoMoveNode.map(Number)));
    this.AmbushAreaLayer.NoMoveNode = NoMoveNode.get(this.MapType)!;
    // Creating the mesh takes long, so the map is drawn first.
    timer.frameOnce(3, this, () => {
      if (!meshes.has(this.MapType)) meshes.set(this.MapType, new NavMesh(land));
      if (SysGameConfig.MAP_SHOW_DEBUG_INFO) this.MapShowDebugInfo();
    });
  }

  /** Route over the displayed map; null without a route, or before the navigation mesh exists. */
  NavMeshFindPath(start: Point, end: Point): readonly Point[] | null {
    return ResouMapData.NavMesh.get(this.MapType)?.findPath(start, end) ?? null;
  }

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

  resize(): void {
    this.setScale(this.fit, this.fit);
    this.m_RScaleNode.setScale(this.zoom, this.zoom);
    const { x, y, width, height } = this.shownPart;
    const left = width - this.m_ResourceMap.width;
    const top = height - this.m_ResourceMap.height;
    this.dragging.region = {
      x: Math.min(0, left),
      y: Math.min(0, top),
      width: Math.max(0, -left),
      height: Math.max(0, -top),
    };
    this.scrollTo(x, y);
    this.MapUpData();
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

  private scrollTo(x: number, y: number): void {
    const place = this.dragging.clamp(-x, -y);
    this.m_ResourceMap.setXY(place.x, place.y);
  }

  /** Zooms in or out. The part of the map at the stage point `around` stays at that point. */
  zoomBy(step: number, around: Point): void {
    const before = this.globalToMapLocal(around.x, around.y);
    this.zoom = Math.min(ResouMapData.ScaleMax, Math.max(ResouMapData.ScaleMin, this.zoom + step));
    const after = this.globalToMapLocal(around.x, around.y);
    const { x, y } = this.shownPart;
    this.m_ResourceMap.setXY(after.x - before.x - x, after.y - before.y - y);
    this.resize();
  }

  private wheel({ wheelDelta, stageX, stageY }: PointerInfo): void {
    this.zoomBy(-Math.sign(wheelDelta) * 0.06, { x: stageX, y: stageY });
  }

  /** Updates everything that depends on the visible part of the map. */
  MapUpData(): void {
    const part = this.shownPart;
    this.ground.show(part);
    RMap_UpUI.inst?.setShowPos();
    RMap_LeftUI.inst?.MapMove(this.MapType, part.x, part.y, !this.dragging.isMoving);
    RMap_QuickReturn.shown?.setShowRect();
    const cells = cellsOf(part);
    const cellsInView = this.CurrScreenRect;
    if (
      cells.x === cellsInView.x &&
      cells.y === cellsInView.y &&
      cells.width === cellsInView.width &&
      cells.height === cellsInView.height
    )
      return;
    Object.assign(cellsInView, cells);
    this.AmbushAreaLayer.setShowRect(cells);
    this.OccupiedAreaLayer?.setShowRect(cells);
    for (const layer of this.MapLayer) layer.show(cells);
    if (!this.isStageResizing) this.deselectCell();
    if (!this.isRushing) this.getQingHuangTreasureInfo();
    this.MapResUpData();
  }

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
    return tileOf(this.MapLayerData[layer]?.data[x + ResouMapData.MapSizewidth * y] ?? 0);
  }

  getResNode(x: number, y: number): object | null {
    return this.elements.at(x, y);
  }

  MapTimeUpLoop(): void {
    const now = CharData.time;
    const { x, y, width, height } = this.shownPart;
    const view = {
      x: x - MARCH_MARGIN,
      y: y - MARCH_MARGIN / 2,
      width: width + 2 * MARCH_MARGIN,
      height: height + 2 * MARCH_MARGIN,
    };
    const marches = this.MarchLayer.MapTimeUpLoop(now, view);
    if (this.frames++ % FRAMES_PER_LABEL_UPDATE === 0) {
      this.elements.tick(now);
      this.MapLayer.at(-1)?.UpData(marches);
      if (this.clouds) ResouMapData.MarchingCloudDispelUpData();
    }
    this.MapIgnoreLayer?.drift(this.shownPart);
    this.FollowTeamUpData();
  }

  /** Hides marches, elements and labels while the player chooses plots to give up. */
  setAbandonOccupied(on: boolean): void {
    const others = [
      this.MarchLayer,
      this.ShowUILayer,
      this.AmbushAreaLayer,
      RMap_ResTeamUILayer.inst,
      this.elements.layers[RESOURCE],
      this.elements.layers[MONSTER],
    ];
    for (const layer of others) layer.visible = !on;
    this.OccupiedAreaLayer?.setType(on ? 1 : 0);
  }

  // Presses and taps on the map

  private mouseDown(info: PointerInfo): void {
    this.pressedAt = CharData.time;
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.RMAP_MARCHING_ACCELERATE);
    this.MarchingFollowTeam = null;
    Tween.clearAll(this.m_ResourceMap);
    this.press.down(info);
  }

  /**
   * Called when a finger goes down on the map. If the finger stays on the cell, the details of the cell are requested.
   */
  startPress({ x, y }: Point): void {
    const place = this.globalToMapLocal(x, y);
    const cell = cellAt(place.x, place.y);
    if (ResouMapData.getNoMoveNodeByXY(cell.x, cell.y) || ResouMapData.getCloudDispelByPosXY(place.x, place.y))
      ManageBasis.PanelManage.hidePanel(PanelManageIdx.RMAP_FIELD_INFO);
    else if (this.MarchLayer.visible) this.m_PlotLongPress.setVisible(true, cell.x, cell.y);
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

  /** Handles a tap on a cell, by default the one under the finger. */
  MapOnClick(cell?: Point): void {
    const { PanelManage } = ManageBasis;
    const { RMAP_FIELD_INFO, RMAP_MARCHING_FOLLOW_INFO, RMAP_DRAG_HINT } = PanelManageIdx;
    if (this.MouseIsMove || this.m_PlotLongPress.isVis || PanelManage.IsPanelShow(RMAP_FIELD_INFO)) return;
    for (const id of [RMAP_FIELD_INFO, RMAP_MARCHING_FOLLOW_INFO]) {
      const panel = PanelManage.getPanelById(id, false);
      // Ignore this tap only if it has closed the window. A window that closed before the finger went down does not
      // count.
      if (!panel || panel.hideTime < this.pressedAt || CharData.time - panel.hideTime >= SECONDS_AFTER_CLOSING)
        continue;
      panel.hideTime = 0;
      return;
    }
    if (PanelManage.IsPanelShow(RMAP_MARCHING_FOLLOW_INFO) || PanelManage.IsPanelShow(RMAP_DRAG_HINT)) return;
    const place = this.globalToMapLocal(stage.input.last.x, stage.input.last.y);
    const { x, y } = cell ?? cellAt(place.x, place.y);
    if (ResouMapData.getNoMoveNodeByXY(x, y)) this.ShowNoMove(x, y);
    else if (this.OccupiedAreaLayer?.type === 1) this.OccupiedAreaLayer.Click(x, y);
    else ResouMapLogic.MarchingTeamMove(new TeamMoveData({ aimsX: x, aimsY: y }));
  }

  ShowNoMove(x: number, y: number): void {
    this.marks.showNoMarch(x, y);
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.RMAP_FIELD_INFO);
  }

  /** Marks a cell; null removes the mark. 'UpData' updates the mark after the element on the cell has changed. */
  ShowSeleteIlluminate(x: number | 'UpData' | null, y = 0, withArrow = false): void {
    if (x !== 'UpData')
      this.SeleteIlluminatePos = x === null || ResouMapData.getNoMoveNodeByXY(x, y) ? null : { x, y, withArrow };
    const { SeleteIlluminatePos: chosen } = this;
    const isMonster = this.elements.selectMonster(chosen?.x ?? -1, chosen?.y ?? -1);
    if (chosen) this.marks.select(chosen.x, chosen.y, isMonster, chosen.withArrow);
    else this.marks.hide();
  }

  // Moving the view to an area, a cell or a march

  static MapJumpToArea(areaId: number): boolean {
    const { inst } = MapBasis;
    const row = inst && areaRow(areaId, inst.MapType);
    if (!row) return false;
    const { x, y } = cellOfText(row.place);
    MapBasis.MapJumpToCoordinatePoint(x, y);
    return true;
  }

  static MapJumpToCoordinatePoint(x: number, y: number, tween = false): void {
    const place = cellCentre(x, y);
    if (MapBasis.inst) MapBasis.inst.MapJumpToPixelPoint(place.x, place.y, tween);
    else MapBasis.JumpToPos = { x, y };
  }

  /** Moves the centre of the view to a point of the map. */
  MapJumpToPixelPoint(x: number, y: number, tween = false, done: (() => void) | null = null, time = JUMP_MS): void {
    ResouMapLogic.GetAllInMRheroUids = '';
    this.MarchingFollowTeam = null;
    this.dragging.stop();
    Tween.clearAll(this.m_ResourceMap);
    const { width, height } = this.shownPart;
    const to = this.dragging.clamp(width / 2 - x, height / 2 - y);
    if (!tween) {
      this.m_ResourceMap.setXY(to.x, to.y);
      this.MapUpData();
      RMap_LeftUI.inst?.MapMoveEnd(this.MapType);
      done?.();
      return;
    }
    const end = Callback.of(this, () => {
      this.MapUpData();
      RMap_LeftUI.inst?.MapMoveEnd(this.MapType);
      done?.();
    });
    Tween.to(this.m_ResourceMap, { x: to.x, y: to.y }, time, Ease.linear, end).onUpdate = () => this.MapUpData();
  }

  MapMove(x: number, y: number): void {
    this.MarchingFollowTeam = null;
    const part = this.shownPart;
    this.scrollTo(part.x + x, part.y + y);
    this.MapUpData();
  }

  /** Follows a march. If the march has not been received yet, tries again up to `tries` times. */
  static MapJumpToMarching(heroUids: string, speedsUp = false, tries = MAX_TRIES): void {
    timer.clear(MapBasis, MapBasis.MapJumpToMarching);
    const { inst } = MapBasis;
    if (!inst) {
      MapBasis.MarchingJumpUId = heroUids;
      MapBasis.MarchingJumpIsAcc = speedsUp;
      return;
    }
    ResouMapLogic.GetAllInMRheroUids = '';
    if (!ResouMapData.getMarchingDataByUid(heroUids)) {
      if (tries > 0)
        timer.once(MS_BETWEEN_TRIES, MapBasis, MapBasis.MapJumpToMarching, [heroUids, speedsUp, tries - 1]);
      return;
    }
    inst.MapMarchingJumpScrollEnd(heroUids, speedsUp);
  }

  /** Scrolls to a march and follows it. */
  MapMarchingJump(heroUids: string): void {
    if (ResouMapLogic.IsGetAllMRInfo) {
      ResouMapLogic.GetAllInMRheroUids = heroUids;
      return;
    }
    ResouMapLogic.GetAllInMRheroUids = '';
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.RMAP_MARCHING_ACCELERATE);
    const march = ResouMapData.getMarchingDataByUid(heroUids);
    if (!march) return;
    const { x, y } = this.mapToStage(march.OffsetPoint);
    const distance = Math.hypot(x - stage.width / 2, y - stage.height / 2);
    const isNear = x >= 0 && y >= 0 && x <= stage.width && y <= stage.height && distance > 1;
    if (!isNear || this.MarchingFollowTeam?.HeroUIdsStr === heroUids) {
      this.MapMarchingJumpScrollEnd(heroUids);
      return;
    }
    const time = distance / SCROLL_PIXELS_PER_MS;
    const destination = march.getMarchIsOperational()
      ? ResouMapData.getMatchingCurrPos(march.CurrPos, march.EndPos, CharData.time - time / 1000, march.speed)
      : march.OffsetPoint;
    this.MapJumpToPixelPoint(destination.x, destination.y, true, () => this.MapMarchingJumpScrollEnd(heroUids), time);
  }

  private MapMarchingJumpScrollEnd(HeroUIdsStr: string, speedsUp = false): void {
    this.MouseIsMove = false;
    this.MarchingFollowTeam = { HeroUIdsStr };
    this.FollowTeamUpData();
    const march = ResouMapData.getMarchingDataByUid(HeroUIdsStr);
    if (!march) return;
    const { status, aimsData, marchingType } = march;
    const info = { heroUIdsStr: HeroUIdsStr };
    const isStill = status === MarchStatus.STATIONED || status === MarchStatus.AMBUSHES;
    if (status === MarchStatus.COLLECTS) ResouMapLogic.sendGetCollectResourceInfo(aimsData.point.x, aimsData.point.y);
    else if (
      this.MapType ||
      march.IsMy() ||
      (!isStill && (marchingType === MarchKind.ESCORT || HeroUIdsStr === BOSS_KEY))
    )
      openPanel(
        PanelManageIdx.RMAP_MARCHING_FOLLOW_INFO,
        info,
        speedsUp && !isStill ? Callback.of(null, speedUp) : null,
      );
    else if (isStill) ResouMapLogic.sendGetSpaceInfo(aimsData.point);
    else openPanel(PanelManageIdx.RMAP_MATCHING_INFO, info);
  }

  /** Keeps the followed march in the centre of the view. */
  FollowTeamUpData(): void {
    const march = this.MarchingFollowTeam && ResouMapData.getMarchingDataByUid(this.MarchingFollowTeam.HeroUIdsStr);
    const wasRushing = this.isRushing;
    this.isRushing = !!march && march.speed > RUSHING_SPEED;
    if (wasRushing && !this.isRushing) this.getQingHuangTreasureInfo();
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
    this.ground.destroy();
    this.clouds?.destroy();
    ResouMapData.TextureMapDispose();
    ResouMapData.setMapSize();
    MapBasis._inst = ResouMapData.TiledResInt = null;
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.RMAP_MARCHING_PANEL);
  }
}

/** Opens the speed-up options in the window of the followed march. */
function speedUp(panel: unknown, isOpen: boolean): void {
  if (isOpen) ManageBasis.PanelManage.getPanelById(PanelManageIdx.RMAP_MARCHING_FOLLOW_INFO, false)?.AccelerateCall();
}

/** Returns the cells in a part of the map, and the cells around them up to `MARGIN`. */
function cellsOf(part: Rect): Rect {
  const row = TILE_HEIGHT / 2;
  const left = Math.max(0, Math.floor(part.x / TILE_WIDTH) - MARGIN.left);
  const top = Math.max(0, Math.floor(part.y / row) - MARGIN.top);
  const right = Math.min(ResouMapData.MapSizewidth, Math.ceil((part.x + part.width) / TILE_WIDTH) + MARGIN.right);
  const bottom = Math.min(ResouMapData.MapSizeheight, Math.ceil((part.y + part.height) / row) + MARGIN.bottom);
  return { x: left, y: top, width: right - left, height: bottom - top };
}
