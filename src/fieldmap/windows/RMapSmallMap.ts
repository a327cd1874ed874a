import { Container, Graphics, Sprite, Texture } from 'pixi.js';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { PalaceData } from '../../court/PalaceData';
import type { PointerInfo } from '../../engine/Input';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { clamp } from '../../engine/clamp';
import { UiComponent, type UiOf } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { CrossServerLogic } from '../../pvp/CrossServerLogic';
import { QF_Window } from '../../ui/framework/QF_Window';
import { drawFog } from '../fogPicture';
import { cellCentre, cellOfKey, type Point, type Rect } from '../grid';
import { MapBasis } from '../MapBasis';
import type { MarchingClass } from '../MarchingClass';
import { packagePicture } from '../pictures';
import { plotColourOf } from '../plotColours';
import { hasPlot, plotsIn, type Rows } from '../plotRows';
import { ResouMapData } from '../ResouMapData';
import { arrowsInView } from '../routeArrows';
import { flagOfArea } from '../warFlags';
import { SmallMap_MarchingTeam } from './SmallMap_MarchingTeam';

// Window with a picture of the whole field map. On the treasure map it shows the start areas, the plots of all servers,
// treasures, chests, and the player's marches. In the king war it shows the sides, the fog, and all marches that the
// player can see.
//
// `onDisplay` draws everything once. Plots, chests and treasures are drawn again when they have changed, the marches in
// each frame. A tap closes the window and moves the view of the map to that place.

const TREASURE_MAP_PICTURE = 'res/bg/resouMap/QFMap.jpg';
const KING_WAR_PICTURE = 'res/bg/resouMap/KingWarMap.jpg';
/** Id of the setting with the colours of plots. After `OWN_COLOUR` follow the colours of the start areas 1, 2, … */
/**
 * Half the size of the marks for chests and castles. Chests keep this distance from the edge of the map, so that their
 * whole mark is visible.
 */
const HALF_MARK_SIZE = 18;
/** Offsets in pixels from the position of a castle: `MARK_Y` to its mark, `NAME_BELOW` and `NAME_ABOVE` to its name. */
const MARK_Y = -14;
const NAME_BELOW = { x: 0, y: 15 };
const NAME_ABOVE = { x: 0, y: -43 };
const keepInside = (place: number, size: number): number => clamp(place, HALF_MARK_SIZE, size - HALF_MARK_SIZE);
/** Pixels between two arrows of a route. */
const ARROW_WIDTH = 17;
/** Kind of the chests in `SpecialMapResPos`. */
const CHESTS = 4;
/** Smallest side of a drawn plot in cells. A plot is drawn larger than its cell, so that a single plot can be seen. */
const MIN_CELLS_DRAWN = 2;
/** Colours of the zones in which plots give different numbers of influence points. Only developers see these zones. */
const ZONE_COLOURS = ['#FFD700', '#FFF68F', '#00FF7F', '#20B2AA', '#0000FF', '#6A5ACD', '#CD5C5C'];
/** A view that contains every arrow of a route. */
const WHOLE_MAP = { x: -1e6, y: -1e6, width: 2e6, height: 2e6 };

/** Cells of the plots that a server holds only for a limited time. */
function temporaryPlotsOf(server: number): Point[] {
  const rows = [...(ResouMapData.OccupyTemporarySpaceInfoMap.get(server) ?? [])];
  // The server holds each plot until `endMs`.
  return rows.flatMap(([y, columns]) =>
    [...columns].filter(([, endMs]) => endMs / 1000 > CharData.time).map(([x]) => ({ x, y })),
  );
}

/** The setting is "colour:width:height,…": first the frame of places without a treasure, then that of a treasure. */
function treasureFrameColour(): string {
  const [, treasureFrame] = TemplateReader.getGameConfig(Setting.TREASURE_FRAMES).split(',');
  return treasureFrame.split(':')[0];
}

/** Number of plots side by side in row `y`, beginning with the one in column `x`. */
function adjacentPlots(rows: Rows, x: number, y: number): number {
  let end = x + 1;
  while (hasPlot(rows, end, y)) end++;
  return end - x;
}

/** Window with the whole field map. A tap moves the view to that place. */
export class RMapSmallMap extends QF_Window<'Resource/RMapSmallMap'> {
  readonly ShowTeamMap = new Map<string, SmallMap_MarchingTeam>();
  readonly HideTeamArr: SmallMap_MarchingTeam[] = [];
  private readonly ShowRouteMap = new Map<string, { route: string; arrows: Container }>();
  private arrow = Texture.EMPTY;
  private readonly picture = this.view.getChild('lod_smallMap');
  private readonly ground = new Graphics();
  private readonly routes = new Container();
  private readonly treasure = new Graphics();
  private readonly places = this.layer();
  private readonly boxes = this.layer();
  private readonly teams = this.layer();

  /** Adds layers above the picture of the map: ground and routes first, then castles, chests and marches. */
  constructor() {
    super('Resource/RMapSmallMap');
    const { view, picture, ground, routes, treasure, places, boxes, teams } = this;
    packagePicture('line_map_yellow', (texture) => (this.arrow = texture));
    const drawings = this.layer();
    drawings.touchable = false;
    drawings.node.addChild(ground, routes, treasure);
    for (const layer of [drawings, places, boxes, teams]) view.addChild(layer);
    const topmost = ['img_treasure', 'img_shengbei', 'icon_XY', 'img_bg'] as const;
    for (const name of topmost) view.addChild(view.getChild(name));
    picture.onClick(this, this.tap);
  }

  private layer(): UiComponent {
    const layer = new UiComponent();
    layer.opaque = false;
    return layer;
  }

  private get isKingWar(): boolean {
    return !!ResouMapData.TiledResInt?.MapType;
  }

  /** Draws the map that the player has open. */
  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    const map = MapBasis.inst;
    if (!map) return false;
    const { view, picture, isKingWar } = this;
    view.setPage('c_area', isKingWar);
    picture.url = isKingWar ? KING_WAR_PICTURE : TREASURE_MAP_PICTURE;
    ResouMapData.ScalingRatioWidth = picture.width / map.contentSize.width;
    ResouMapData.ScalingRatioHeight = picture.height / map.contentSize.height;
    for (const layer of [this.places, this.boxes, this.teams]) layer.setXY(picture.x, picture.y);
    for (const layer of [this.ground, this.routes, this.treasure]) layer.position.set(picture.x, picture.y);
    this.places.removeChildren(0, undefined, true);
    if (isKingWar) this.showFlags();
    else this.showAreas();
    this.drawGround();
    this.showTreasure();
    this.showChests();
    this.listenForChanges();
    timer.frameLoop(1, this, this.showMarches);
    this.showMarches();
    this.showView();
    return true;
  }

  /** Draws the treasure, the chests, and the plots or fog again when they have changed. */
  private listenForChanges(): void {
    const {
      ProtoFactionKingTreasure_FactionKingTreasureOpenFactionKingTreasureReq: TREASURE_OPENED,
      ProtoQinHuangTreasure_TreasureGetSpecialQinHuangTreasureInfoReq: CHESTS,
    } = Proto.API;
    for (const type of [GameEventType.PALACE_TREASURE_UPDATA, GameEventType.PALACE_TREASURE_DELETE])
      GameEventManager.on(type, this, this.showTreasure);
    GameEventManager.onMsg(TREASURE_OPENED, this, this.showTreasure);
    GameEventManager.onMsg(CHESTS, this, this.showChests);
    GameEventManager.on(GameEventType.RMAP_CLOUD_DISPEL_UPDATA, this, this.drawGround);
  }

  /** Converts map pixels to a position on the picture. */
  private placeOf({ x, y }: Point): Point {
    return { x: x * ResouMapData.ScalingRatioWidth, y: y * ResouMapData.ScalingRatioHeight };
  }

  // Castles, plots, fog and chests

  /** Shows the start areas of the treasure map as castles. A tap on a castle moves the map there. */
  private showAreas(): void {
    for (const { id, name, pixelPoint } of ResouMapData.getBirthStatus().values()) {
      const castle = UiPackage.createComponent('Resource/SmallMapBirthObj')!;
      const server = ResouMapData.getServiceIDByAreaId(id);
      castle.setPivot(0.5, 0.5, true);
      // The last digit of the id is the number of the area, from 1.
      castle.setPage('c_xy', (id % 10) - 1);
      castle.getChild('text_name').text = server > 0 ? CrossServerLogic.inst.getServiceName(server) : name;
      const { x, y } = this.placeOf(pixelPoint);
      castle.setXY(x, y);
      castle.onClick(this, () => {
        MapBasis.MapJumpToArea(id);
        this.closeInterface();
      });
      this.places.addChild(castle);
    }
  }

  /** Shows the flags of the sides in the king war at their start areas. */
  private showFlags(): void {
    for (const place of [1, 2, 3, 4] as const) {
      const flag = this.view.getChild(`icon_legion${place}`);
      const url = flagOfArea(place);
      flag.visible = !!url;
      flag.url = url;
    }
  }

  /** Draws the plots of the treasure map, or the fog of the king war. */
  private drawGround(): void {
    const { ground, picture, isKingWar } = this;
    ground.clear();
    if (isKingWar) {
      drawFog(ground, picture.width, picture.height);
      return;
    }
    if (SysGameConfig.MAP_SHOW_DEBUG_INFO) this.drawZones();
    for (const [server, rows] of ResouMapData.OccupySpaceInfoMap) this.drawPlots(server, rows, plotColourOf(server));
  }

  /** Draws the plots of a server, and those that it holds only for a limited time. */
  private drawPlots(server: number, rows: Rows, color: string): void {
    const { ground, picture } = this;
    const cellWidth = picture.width / ResouMapData.MapSizewidth;
    const cellHeight = picture.height / ResouMapData.MapSizeheight;
    const addPlots = (x: number, y: number, columns = 1) =>
      ground.rect(
        x * cellWidth,
        y * cellHeight,
        Math.max(MIN_CELLS_DRAWN, columns) * cellWidth,
        MIN_CELLS_DRAWN * cellHeight,
      );
    // Adjacent plots of a row are drawn together, beginning with the first of them.
    for (const { x, y } of plotsIn(rows)) {
      const isFirst = !hasPlot(rows, x - 1, y);
      if (isFirst) addPlots(x, y, adjacentPlots(rows, x, y));
    }
    for (const { x, y } of temporaryPlotsOf(server)) addPlots(x, y);
    ground.fill({ color, alpha: 0.45 });
  }

  /** Shows developers the zones of the map. A zone is written as rectangles of cells: "x:y:width:height,…". */
  private drawZones(): void {
    TemplateReader.getTemplateArray(TemplateReader.HLMAPRESAREA).forEach(({ area }, i) => {
      const color = ZONE_COLOURS[i];
      if (!color) return;
      for (const rectangle of splitList(area)) {
        const [x, y, width, height] = rectangle.split(':').map(Number);
        this.ground.rect(...this.outlineOf({ x, y, width, height })).fill(color);
      }
    });
  }

  /** Converts a rectangle of cells to position and size on the picture. */
  private outlineOf({ x, y, width, height }: Rect): [x: number, y: number, width: number, height: number] {
    const from = this.placeOf(cellCentre(x, y));
    const to = this.placeOf(cellCentre(x + width, y + height));
    return [from.x, from.y, to.x - from.x, to.y - from.y];
  }

  /** Frames the area of the first treasure that is open or announced, and puts a sign in its middle. */
  private showTreasure(): void {
    const hasTreasure = !this.isKingWar && PalaceData.inst.TreasureOpenNum() > 0;
    const firstTreasure = hasTreasure ? PalaceData.inst.getTreasureByIdx(0, CharData.time) : null;
    const area = firstTreasure?.AreaRect;
    const sign = this.view.getChild('img_treasure');
    sign.visible = !!area;
    this.treasure.clear();
    if (!area) return;
    const middle = this.placeOf(cellCentre(area.x + area.width / 2, Math.round(area.y + area.height / 2)));
    sign.setXY(this.picture.x + middle.x, this.picture.y + middle.y);
    this.treasure.rect(...this.outlineOf(area)).stroke({ color: treasureFrameColour(), width: 2 });
  }

  /** Shows the chests of the treasure map, opened or closed. A tap on a chest moves the map there. */
  private showChests(): void {
    this.boxes.removeChildren(0, undefined, true);
    if (this.isKingWar) return;
    for (const [key, element] of ResouMapData.SpecialMapResPos.get(CHESTS) ?? []) {
      const cell = cellOfKey(key);
      const chest = UiPackage.createComponent('Resource/OccupicedBox')!;
      const { x, y } = this.placeOf(cellCentre(cell.x, cell.y));
      chest.setPivot(0.5, 0.5, true);
      chest.setXY(keepInside(x, this.picture.width), keepInside(y, this.picture.height));
      const isOpened = element.receivePlayerUids.includes(CharData.playerUid);
      chest.setPage('c_state', isOpened);
      chest.onClick(this, () => {
        MapBasis.MapJumpToCoordinatePoint(cell.x, cell.y);
        this.closeInterface();
      });
      this.boxes.addChild(chest);
    }
    this.uncoverNames();
  }

  /**
   * Puts the name of each castle below the castle. If a chest would cover the name there, the name moves above or
   * beside the castle.
   */
  private uncoverNames(): void {
    for (const castle of this.places.children as UiOf<'Resource/SmallMapBirthObj'>[]) {
      const name = castle.getChild('text_name');
      const distance = name.textWidth / 2 + HALF_MARK_SIZE;
      // The name goes towards the middle of the map, where it has room.
      const isInRightHalf = castle.x > this.picture.width / 2;
      const beside = { x: isInRightHalf ? -distance : distance, y: MARK_Y };
      const freeOffset = [NAME_BELOW, NAME_ABOVE, beside].find((offset) => !this.isNameCovered(castle, offset));
      const { x, y } = freeOffset ?? NAME_BELOW;
      name.setXY((castle.width - name.width) / 2 + x, (castle.height - name.height) / 2 + y);
    }
  }

  /** Whether a chest would cover the name of a castle. `x` and `y`: distance of the name from the castle. */
  private isNameCovered(castle: UiOf<'Resource/SmallMapBirthObj'>, { x, y }: Point): boolean {
    const name = castle.getChild('text_name');
    // A chest covers the name if their middles are closer than this in both directions.
    const width = name.textWidth / 2 + HALF_MARK_SIZE;
    const height = name.height / 2 + HALF_MARK_SIZE;
    return this.boxes.children.some(
      (chest) => Math.abs(chest.x - castle.x - x) < width && Math.abs(chest.y - castle.y - y) < height,
    );
  }

  /** Moves the frame around the part of the map that is on the screen. */
  private showView(): void {
    const map = ResouMapData.TiledResInt!;
    const from = this.placeOf(map.globalToMapLocal(0, 0));
    const to = this.placeOf(map.globalToMapLocal(stage.width, stage.height));
    const frame = this.view.getChild('icon_XY');
    frame.setXY(this.picture.x + from.x, this.picture.y + from.y);
    frame.setSize(to.x - from.x, to.y - from.y);
  }

  // Marches and their routes

  /**
   * Moves the marches and their routes. The treasure map shows only the player's marches, the king war all marches that
   * he can see.
   */
  private showMarches(): void {
    const isVisible = (march: MarchingClass) =>
      !march.isUnseen() && !ResouMapData.getCloudDispelByPosXY(march.CurrPos.x, march.CurrPos.y);
    const marches = this.isKingWar
      ? [...ResouMapData.getMarchingData().values()].filter(isVisible)
      : [...ResouMapData.getMyOwnMarchingData()];
    const shownKeys = new Set(marches.map(({ heroUIdsStr }) => heroUIdsStr));
    for (const key of this.ShowTeamMap.keys()) if (!shownKeys.has(key)) this.removeMarch(key);
    for (const march of marches) {
      const team = this.ShowTeamMap.get(march.heroUIdsStr) ?? this.addTeam(march.heroUIdsStr);
      team.setTeamData(march, CharData.time, this.placeOf(march.CurrPos));
      this.showRoute(march);
    }
  }

  /** Adds a figure for the march with the key `march`. */
  private addTeam(march: string): SmallMap_MarchingTeam {
    const team = this.HideTeamArr.pop() ?? new SmallMap_MarchingTeam((key) => this.follow(key));
    this.ShowTeamMap.set(march, team);
    this.teams.addChild(team);
    return team;
  }

  private follow(heroUids: string): void {
    ResouMapData.TiledResInt?.MapMarchingJump(heroUids);
    this.closeInterface();
  }

  /**
   * Draws the route of a moving march of the player. Called every frame, but draws the arrows again only when the route
   * has changed. The route of a march that follows another march changes every frame.
   */
  private showRoute(march: MarchingClass): void {
    const key = march.heroUIdsStr;
    const drawn = this.ShowRouteMap.get(key);
    const way = march.IsMy() && march.getMarchIsOperational() ? march.marchRouteInfos : [];
    const route = way.map(({ x, y }) => `${x},${y}`).join();
    const isUnchanged = (drawn?.route ?? '') === route;
    if (isUnchanged) return;
    drawn?.arrows.destroy({ children: true });
    this.ShowRouteMap.delete(key);
    if (route) this.ShowRouteMap.set(key, { route, arrows: this.drawArrows(way) });
  }

  /** Draws arrows along a way, which is given in map pixels. */
  private drawArrows(way: readonly Point[]): Container {
    const points = way.map((point) => this.placeOf(point));
    const lengths = points.slice(1).map((point, i) => Math.hypot(point.x - points[i].x, point.y - points[i].y));
    const arrows = this.routes.addChild(new Container());
    arrowsInView(points, lengths, 0, WHOLE_MAP, ARROW_WIDTH, (x, y, angle) => {
      const arrow = arrows.addChild(new Sprite({ texture: this.arrow, anchor: 0.5 }));
      arrow.position.set(x, y);
      arrow.rotation = angle;
    });
    return arrows;
  }

  /** Removes a march and its route. Its figure is kept for the next march. */
  private removeMarch(key: string): void {
    const team = this.ShowTeamMap.get(key);
    if (team) {
      team.removeFromParent();
      this.HideTeamArr.push(team);
    }
    this.ShowTeamMap.delete(key);
    this.ShowRouteMap.get(key)?.arrows.destroy({ children: true });
    this.ShowRouteMap.delete(key);
  }

  /** Moves the map to the cell that the player has tapped, and marks this cell until the map moves again. */
  private tap({ stageX, stageY }: PointerInfo): void {
    const { picture } = this;
    const place = picture.stageToLocal(stageX, stageY);
    const cellIndex = (position: number, size: number, cells: number) =>
      clamp(Math.round((position / size) * cells), 0, cells - 1);
    const x = cellIndex(place.x, picture.width, ResouMapData.MapSizewidth);
    const y = cellIndex(place.y, picture.height, ResouMapData.MapSizeheight);
    const map = ResouMapData.TiledResInt;
    this.closeInterface();
    if (!map) return;
    MapBasis.MapJumpToCoordinatePoint(x, y);
    map.MoveOffSeleteItem = true;
    map.ShowSeleteIlluminate(x, y, true);
  }

  override onHide(): void {
    super.onHide();
    for (const key of [...this.ShowTeamMap.keys()]) this.removeMarch(key);
    this.ground.clear();
  }
}
