import { Container, Graphics } from 'pixi.js';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { Setting } from '../../core/settings';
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
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { QF_Window } from '../../ui/framework/QF_Window';
import { SmallMapFog } from '../fog/SmallMapFog';
import { cellCentre, cellOfKey, type Point } from '../grid';
import { MapBasis } from '../MapBasis';
import { ResouMapData } from '../ResouMapData';
import { flagOfArea } from '../warFlags';
import { SmallMapMarches } from './SmallMapMarches';
import { drawPlots, drawZones } from './smallMapPlots';
import { outlineOf, placeOf } from './smallMapPlaces';

// Window with a picture of the whole field map. On the treasure map it shows the start areas, the plots of all servers,
// treasures, chests, and the player's marches. In the king war it shows the sides, the fog, and all marches that the
// player can see.
//
// `onDisplay` draws everything once. Plots, chests and treasures are drawn again when they have changed, the marches in
// each frame. A tap closes the window and moves the view of the map to that place.

const TREASURE_MAP_PICTURE = 'res/bg/resouMap/QFMap.jpg';
const KING_WAR_PICTURE = 'res/bg/resouMap/KingWarMap.jpg';
/**
 * Half the size of the marks for chests and castles. Chests keep this distance from the edge of the map, so that their
 * whole mark is visible.
 */
const HALF_MARK_SIZE = 18;
/** Offsets in pixels from the position of a castle: `MARK_Y` to its mark, `NAME_BELOW` and `NAME_ABOVE` to its name. */
const MARK_Y = -14;
const NAME_BELOW = { x: 0, y: 15 };
const NAME_ABOVE = { x: 0, y: -43 };
/** Least distance between the middle of a castle's mark and that of a chest or of a team leader's portrait. */
const DISTANCE_FROM_CASTLE = 38;
/** Offset from the position of a march to the middle of its leader's portrait. */
const PORTRAIT_Y = -38;
const keepInside = (place: number, size: number): number => clamp(place, HALF_MARK_SIZE, size - HALF_MARK_SIZE);
/** Kind of the chests in `SpecialMapResPos`. */
const CHESTS = 4;

/** The setting is "colour:width:height,…": first the frame of places without a treasure, then that of a treasure. */
function treasureFrameColour(): string {
  const [, treasureFrame] = TemplateReader.getGameConfig(Setting.TREASURE_FRAMES).split(',');
  return treasureFrame.split(':')[0];
}

/** Window with the whole field map. A tap moves the view to that place. */
export class RMapSmallMap extends QF_Window<'Resource/RMapSmallMap'> {
  /** Picture of the map. The layers below have its position, and their contents are placed by `placeOf`. */
  private readonly picture = this.view.getChild('lod_smallMap');
  private readonly ground = new Graphics();
  private readonly fog = new SmallMapFog();
  private readonly routes = new Container();
  private readonly treasure = new Graphics();
  private readonly castles = newLayer();
  private readonly chests = newLayer();
  private readonly marchMarks = newLayer();
  private readonly marches = new SmallMapMarches(this.marchMarks, this.routes, {
    follow: (march) => this.follow(march),
    placeFor: ({ x, y }) => {
      const portrait = this.besideCastles({ x, y: y + PORTRAIT_Y });
      return { x: portrait.x, y: portrait.y - PORTRAIT_Y };
    },
  });

  /** Adds layers above the picture of the map: ground and routes first, then castles, chests and marches. */
  constructor() {
    super('Resource/RMapSmallMap');
    const { view, picture, ground, fog, routes, treasure, castles, chests, marchMarks } = this;
    const drawings = newLayer();
    drawings.touchable = false;
    drawings.node.addChild(ground, fog, routes, treasure);
    view.addChild(drawings);
    // The fog must not cover the flags of the sides.
    for (const place of [1, 2, 3, 4] as const) view.addChild(view.getChild(`icon_legion${place}`));
    for (const layer of [castles, chests, marchMarks]) view.addChild(layer);
    const topmost = ['img_treasure', 'img_shengbei', 'icon_XY', 'img_bg'] as const;
    for (const name of topmost) view.addChild(view.getChild(name));
    picture.onClick(this, this.tap);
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
    // Set before anything is drawn, because `placeOf` uses them to convert map pixels to positions on the picture.
    ResouMapData.ScalingRatioWidth = picture.width / map.contentSize.width;
    ResouMapData.ScalingRatioHeight = picture.height / map.contentSize.height;
    for (const layer of [this.castles, this.chests, this.marchMarks]) layer.setXY(picture.x, picture.y);
    for (const layer of [this.ground, this.fog, this.routes, this.treasure]) layer.position.set(picture.x, picture.y);
    this.castles.removeChildren(0, undefined, true);
    if (isKingWar) this.showFlags();
    else this.showAreas();
    this.drawGround();
    this.showTreasure();
    this.showChests();
    this.listenForChanges();
    timer.frameLoop(1, this, this.updateMarches);
    this.updateMarches();
    this.showView();
    return true;
  }

  /** Draws the treasure, the chests, and the plots or fog again when they have changed. */
  private listenForChanges(): void {
    const {
      ProtoFactionKingTreasure_FactionKingTreasureOpenFactionKingTreasureReq: TREASURE_OPENED,
      ProtoQinHuangTreasure_TreasureGetSpecialQinHuangTreasureInfoReq: SPECIAL_ELEMENTS,
    } = Proto.API;
    for (const type of [GameEventType.PALACE_TREASURE_UPDATA, GameEventType.PALACE_TREASURE_DELETE])
      GameEventManager.on(type, this, this.showTreasure);
    GameEventManager.onMsg(TREASURE_OPENED, this, this.showTreasure);
    GameEventManager.onMsg(SPECIAL_ELEMENTS, this, this.showChests);
    GameEventManager.on(GameEventType.RMAP_CLOUD_DISPEL_UPDATA, this, this.drawGround);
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
      const { x, y } = placeOf(pixelPoint);
      castle.setXY(x, y);
      castle.onClick(this, () => {
        MapBasis.MapJumpToArea(id);
        this.closeInterface();
      });
      this.castles.addChild(castle);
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
    const { ground, fog, picture, isKingWar } = this;
    ground.clear();
    fog.visible = isKingWar;
    if (isKingWar) {
      fog.draw(picture.width, picture.height);
      return;
    }
    if (SysGameConfig.MAP_SHOW_DEBUG_INFO) drawZones(ground);
    for (const [server, rows] of ResouMapData.OccupySpaceInfoMap) drawPlots(ground, picture, server, rows);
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
    const middle = placeOf(cellCentre(area.x + area.width / 2, Math.round(area.y + area.height / 2)));
    sign.setXY(this.picture.x + middle.x, this.picture.y + middle.y);
    this.treasure.rect(...outlineOf(area)).stroke({ color: treasureFrameColour(), width: 2 });
  }

  /** Shows the chests of the treasure map, opened or closed. A tap on a chest moves the map there. */
  private showChests(): void {
    this.chests.removeChildren(0, undefined, true);
    if (this.isKingWar) return;
    for (const [key, element] of ResouMapData.SpecialMapResPos.get(CHESTS) ?? []) {
      const cell = cellOfKey(key);
      const chest = UiPackage.createComponent('Resource/OccupicedBox')!;
      const { x, y } = this.besideCastles(placeOf(cellCentre(cell.x, cell.y)));
      chest.setPivot(0.5, 0.5, true);
      chest.setXY(keepInside(x, this.picture.width), keepInside(y, this.picture.height));
      const isOpened = element.receivePlayerUids.includes(CharData.playerUid);
      chest.setPage('c_state', isOpened);
      chest.onClick(this, () => {
        MapBasis.MapJumpToCoordinatePoint(cell.x, cell.y);
        this.closeInterface();
      });
      this.chests.addChild(chest);
    }
    this.uncoverNames();
  }

  /** The nearest place at which a mark does not cover the mark of a castle. */
  private besideCastles(place: Point): Point {
    for (const castle of this.castles.children) {
      const [dx, dy] = [place.x - castle.x, place.y - castle.y - MARK_Y];
      const distance = Math.hypot(dx, dy);
      if (!distance || distance >= DISTANCE_FROM_CASTLE) continue;
      const growth = DISTANCE_FROM_CASTLE / distance;
      return { x: castle.x + dx * growth, y: castle.y + MARK_Y + dy * growth };
    }
    return place;
  }

  /**
   * Puts the name of each castle below the castle. If a chest would cover the name there, the name moves above or
   * beside the castle.
   */
  private uncoverNames(): void {
    for (const castle of this.castles.children as UiOf<'Resource/SmallMapBirthObj'>[]) {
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
    return this.chests.children.some(
      (chest) => Math.abs(chest.x - castle.x - x) < width && Math.abs(chest.y - castle.y - y) < height,
    );
  }

  /** Moves the frame around the part of the map that is on the screen. */
  private showView(): void {
    const map = ResouMapData.TiledResInt!;
    const from = placeOf(map.globalToMapLocal(0, 0));
    const to = placeOf(map.globalToMapLocal(stage.width, stage.height));
    const frame = this.view.getChild('icon_XY');
    frame.setXY(this.picture.x + from.x, this.picture.y + from.y);
    frame.setSize(to.x - from.x, to.y - from.y);
  }

  private updateMarches(): void {
    this.marches.update();
  }

  /** Called when the player taps a march: the view of the map follows it. */
  private follow(heroUids: string): void {
    ResouMapData.TiledResInt?.MapMarchingJump(heroUids);
    this.closeInterface();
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
    // Removes the mark when the map moves again.
    map.MoveOffSeleteItem = true;
    const withArrow = true;
    map.ShowSeleteIlluminate(x, y, withArrow);
  }

  override onHide(): void {
    super.onHide();
    this.marches.clear();
    this.ground.clear();
  }
}

function newLayer(): UiComponent {
  const layer = new UiComponent();
  layer.opaque = false;
  return layer;
}
