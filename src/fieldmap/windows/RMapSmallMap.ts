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
import { UiComponent, type UiOf } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { CrossServerLogic } from '../../pvp/CrossServerLogic';
import { QF_Window } from '../../ui/framework/QF_Window';
import { drawFog } from '../fogPicture';
import { cellCentre, cellOfKey, type Point } from '../grid';
import { MapBasis } from '../MapBasis';
import type { MarchingClass } from '../MarchingClass';
import { packagePicture } from '../pictures';
import { hasPlot, plotsIn } from '../plotRows';
import { ResouMapData } from '../ResouMapData';
import { arrowsInView } from '../routeArrows';
import { flagOfArea } from '../warFlags';
import { SmallMap_MarchingTeam } from './SmallMap_MarchingTeam';

const { API } = Proto;
const PICTURES = ['res/bg/resouMap/QFMap.jpg', 'res/bg/resouMap/KingWarMap.jpg'] as const;
const COLOURS_SETTING = 801056;
/**
 * Half the size of the marks for chests and castles. Chests keep this distance from the edge of the map, so that their
 * whole mark is visible.
 */
const HALF_MARK_SIZE = 18;
/** Offsets in pixels from the position of a castle: `MARK_Y` to its mark, `NAME_BELOW` and `NAME_ABOVE` to its name. */
const MARK_Y = -14;
const NAME_BELOW = { x: 0, y: 15 };
const NAME_ABOVE = { x: 0, y: -43 };
const keepInside = (place: number, size: number): number =>
  Math.min(Math.max(place, HALF_MARK_SIZE), size - HALF_MARK_SIZE);
/** Pixels between two arrows of a route. */
const ARROW_WIDTH = 17;
/** Kind of the chests in `SpecialMapResPos`. */
const CHESTS = 4;
const MIN_PLOT_SIZE = 2;
/** Colours of the zones in which plots give different numbers of influence points. Only developers see these zones. */
const ZONE_COLOURS = ['#FFD700', '#FFF68F', '#00FF7F', '#20B2AA', '#0000FF', '#6A5ACD', '#CD5C5C'];
const UNLIMITED = { x: -1e6, y: -1e6, width: 2e6, height: 2e6 };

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

  constructor() {
    super('Resource/RMapSmallMap');
    const { view, picture, ground, routes, treasure, places, boxes, teams } = this;
    packagePicture('line_map_yellow', (texture) => (this.arrow = texture));
    const drawn = this.layer();
    drawn.touchable = false;
    drawn.node.addChild(ground, routes, treasure);
    for (const layer of [drawn, places, boxes, teams]) view.addChild(layer);
    for (const name of ['img_treasure', 'img_shengbei', 'icon_XY', 'img_bg'] as const)
      view.addChild(view.getChild(name));
    picture.onClick(this, this.tap);
  }

  private layer(): UiComponent {
    const layer = new UiComponent();
    layer.opaque = false;
    return layer;
  }

  private get variant(): number {
    return ResouMapData.TiledResInt?.MapType ?? 0;
  }

  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    const map = MapBasis.inst;
    if (!map) return false;
    const { view, picture, variant } = this;
    view.setPage('c_area', variant ? 1 : 0);
    picture.url = PICTURES[variant ? 1 : 0];
    ResouMapData.ScalingRatioWidth = picture.width / map.contentSize.width;
    ResouMapData.ScalingRatioHeight = picture.height / map.contentSize.height;
    for (const layer of [this.places, this.boxes, this.teams]) layer.setXY(picture.x, picture.y);
    for (const layer of [this.ground, this.routes, this.treasure]) layer.position.set(picture.x, picture.y);
    this.places.removeChildren(0, undefined, true);
    if (variant) this.showFlags();
    else this.showAreas();
    this.drawGround();
    this.showTreasure();
    this.showChests();
    for (const type of [GameEventType.PALACE_TREASURE_UPDATA, GameEventType.PALACE_TREASURE_DELETE])
      GameEventManager.on(type, this, this.showTreasure);
    GameEventManager.onMsg(
      API.ProtoFactionKingTreasure_FactionKingTreasureOpenFactionKingTreasureReq,
      this,
      this.showTreasure,
    );
    GameEventManager.onMsg(API.ProtoQinHuangTreasure_TreasureGetSpecialQinHuangTreasureInfoReq, this, this.showChests);
    GameEventManager.on(GameEventType.RMAP_CLOUD_DISPEL_UPDATA, this, this.drawGround);
    timer.frameLoop(1, this, this.showMarches);
    this.showMarches();
    this.showView();
    return true;
  }

  private placeOf({ x, y }: Point): Point {
    return { x: x * ResouMapData.ScalingRatioWidth, y: y * ResouMapData.ScalingRatioHeight };
  }

  // Castles, plots, fog and chests

  private showAreas(): void {
    for (const { id, name, pixelPoint } of ResouMapData.getBirthStatus().values()) {
      const area = UiPackage.createComponent('Resource/SmallMapBirthObj')!;
      const server = ResouMapData.getServiceIDByAreaId(id);
      area.setPivot(0.5, 0.5, true);
      area.setPage('c_xy', (id % 10) - 1);
      area.getChild('text_name').text = server > 0 ? CrossServerLogic.inst.getServiceName(server) : name;
      const { x, y } = this.placeOf(pixelPoint);
      area.setXY(x, y);
      area.onClick(this, () => {
        MapBasis.MapJumpToArea(id);
        this.closeInterface();
      });
      this.places.addChild(area);
    }
  }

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
    const { ground, picture, variant } = this;
    ground.clear();
    if (variant) {
      drawFog(ground, picture.width, picture.height);
      return;
    }
    if (SysGameConfig.MAP_SHOW_DEBUG_INFO) this.drawZones();
    const colours = TemplateReader.getGameConfig(COLOURS_SETTING).split(',');
    const ownServer = CrossServerLogic.inst.getOwnServiceID();
    const cellWidth = picture.width / ResouMapData.MapSizewidth;
    const cellHeight = picture.height / ResouMapData.MapSizeheight;
    for (const [server, rows] of ResouMapData.OccupySpaceInfoMap) {
      const color = colours[server === ownServer ? 0 : ResouMapData.getAreaIdByServiceID(server)];
      // A plot is drawn larger than its cell, so that a single plot can be seen.
      const draw = ({ x, y }: Point, columns = MIN_PLOT_SIZE) =>
        ground.rect(
          x * cellWidth,
          y * cellHeight,
          Math.max(MIN_PLOT_SIZE, columns) * cellWidth,
          MIN_PLOT_SIZE * cellHeight,
        );
      for (const { x, y } of plotsIn(rows)) {
        if (hasPlot(rows, x - 1, y)) continue;
        let end = x + 1;
        while (hasPlot(rows, end, y)) end++;
        draw({ x, y }, end - x);
      }
      for (const [y, columns] of ResouMapData.OccupyTemporarySpaceInfoMap.get(server) ?? [])
        for (const [x, end] of columns) if (end / 1000 > CharData.time) draw({ x, y });
      ground.fill({ color: color || '#ffffff', alpha: 0.45 });
    }
  }

  private drawZones(): void {
    TemplateReader.getTemplateArray(TemplateReader.HLMAPRESAREA).forEach(({ area }, i) => {
      if (!ZONE_COLOURS[i]) return;
      for (const rectangle of splitList(area)) {
        const [x, y, width, height] = rectangle.split(':').map(Number);
        const from = this.placeOf(cellCentre(x, y));
        const to = this.placeOf(cellCentre(x + width, y + height));
        this.ground.rect(from.x, from.y, to.x - from.x, to.y - from.y).fill(ZONE_COLOURS[i]);
      }
    });
  }

  private showTreasure(): void {
    const open = PalaceData.inst.TreasureOpenNum();
    const sign = this.view.getChild('img_treasure');
    const area = !this.variant && open ? PalaceData.inst.getTreasureByIdx(0, CharData.time)?.AreaRect : null;
    sign.visible = !!area;
    this.treasure.clear();
    if (area) {
      const { x, y } = this.placeOf(cellCentre(area.x + area.width / 2, Math.round(area.y + area.height / 2)));
      const from = this.placeOf(cellCentre(area.x, area.y));
      const to = this.placeOf(cellCentre(area.x + area.width, area.y + area.height));
      const [, [color]] = TemplateReader.getGameConfig(Setting.TREASURE_FRAMES)
        .split(',')
        .map((frame) => frame.split(':'));
      sign.setXY(this.picture.x + x, this.picture.y + y);
      this.treasure.rect(from.x, from.y, to.x - from.x, to.y - from.y).stroke({ color, width: 2 });
    }
  }

  private showChests(): void {
    this.boxes.removeChildren(0, undefined, true);
    if (this.variant) return;
    for (const [key, element] of ResouMapData.SpecialMapResPos.get(CHESTS) ?? []) {
      const cell = cellOfKey(key);
      const box = UiPackage.createComponent('Resource/OccupicedBox')!;
      const { x, y } = this.placeOf(cellCentre(cell.x, cell.y));
      box.setPivot(0.5, 0.5, true);
      box.setXY(keepInside(x, this.picture.width), keepInside(y, this.picture.height));
      box.setPage('c_state', element.receivePlayerUids.includes(CharData.playerUid));
      box.onClick(this, () => {
        MapBasis.MapJumpToCoordinatePoint(cell.x, cell.y);
        this.closeInterface();
      });
      this.boxes.addChild(box);
    }
    this.uncoverNames();
  }

  /**
   * Puts the name of each castle below the castle. If a chest would cover the name there, the name moves above or
   * beside the castle.
   */
  private uncoverNames(): void {
    for (const area of this.places.children as UiOf<'Resource/SmallMapBirthObj'>[]) {
      const name = area.getChild('text_name');
      const room = { x: name.textWidth / 2 + HALF_MARK_SIZE, y: name.height / 2 + HALF_MARK_SIZE };
      const isFree = ({ x, y }: Point) =>
        this.boxes.children.every(
          (box) => Math.abs(box.x - area.x - x) >= room.x || Math.abs(box.y - area.y - y) >= room.y,
        );
      const beside = { x: area.x > this.picture.width / 2 ? -room.x : room.x, y: MARK_Y };
      const place = [NAME_BELOW, NAME_ABOVE, beside].find(isFree) ?? NAME_BELOW;
      name.setXY((area.width - name.width) / 2 + place.x, (area.height - name.height) / 2 + place.y);
    }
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

  private showMarches(): void {
    const marches = this.variant
      ? [...ResouMapData.getMarchingData().values()].filter(
          (march) => !march.isUnseen() && !ResouMapData.getCloudDispelByPosXY(march.CurrPos.x, march.CurrPos.y),
        )
      : [...ResouMapData.getMyOwnMarchingData()];
    const shown = new Set(marches.map(({ heroUIdsStr }) => heroUIdsStr));
    for (const key of this.ShowTeamMap.keys()) if (!shown.has(key)) this.removeMarch(key);
    for (const march of marches) {
      let team = this.ShowTeamMap.get(march.heroUIdsStr);
      if (!team) {
        team = this.HideTeamArr.pop() ?? new SmallMap_MarchingTeam((key) => this.follow(key));
        this.ShowTeamMap.set(march.heroUIdsStr, team);
        this.teams.addChild(team);
      }
      team.setTeamData(march, CharData.time, this.placeOf(march.CurrPos));
      this.showRoute(march);
    }
  }

  private follow(heroUids: string): void {
    ResouMapData.TiledResInt?.MapMarchingJump(heroUids);
    this.closeInterface();
  }

  private showRoute(march: MarchingClass): void {
    const key = march.heroUIdsStr;
    const existing = this.ShowRouteMap.get(key);
    const way = march.IsMy() && march.getMarchIsOperational() ? march.marchRouteInfos : [];
    // Draws the arrows again only when the route has changed. The route of a march that follows another march changes
    // every frame.
    const route = way.map(({ x, y }) => `${x},${y}`).join();
    if ((existing?.route ?? '') === route) return;
    existing?.arrows.destroy({ children: true });
    this.ShowRouteMap.delete(key);
    if (!route) return;
    const points = way.map((point) => this.placeOf(point));
    const lengths = points.slice(1).map((point, i) => Math.hypot(point.x - points[i].x, point.y - points[i].y));
    const arrows = this.routes.addChild(new Container());
    arrowsInView(points, lengths, 0, UNLIMITED, ARROW_WIDTH, (x, y, angle) => {
      const arrow = arrows.addChild(new Sprite({ texture: this.arrow, anchor: 0.5 }));
      arrow.position.set(x, y);
      arrow.rotation = angle;
    });
    this.ShowRouteMap.set(key, { route, arrows });
  }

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

  private tap({ stageX, stageY }: PointerInfo): void {
    const { picture } = this;
    const { x, y } = picture.stageToLocal(stageX, stageY);
    const cellIndex = (at: number, size: number, cells: number) =>
      Math.max(0, Math.min(cells - 1, Math.round((at / size) * cells)));
    const cell = {
      x: cellIndex(x, picture.width, ResouMapData.MapSizewidth),
      y: cellIndex(y, picture.height, ResouMapData.MapSizeheight),
    };
    const map = ResouMapData.TiledResInt;
    this.closeInterface();
    if (!map) return;
    MapBasis.MapJumpToCoordinatePoint(cell.x, cell.y);
    map.MoveOffSeleteItem = true;
    map.ShowSeleteIlluminate(cell.x, cell.y, true);
  }

  override onHide(): void {
    super.onHide();
    for (const key of [...this.ShowTeamMap.keys()]) this.removeMarch(key);
    this.ground.clear();
  }
}
