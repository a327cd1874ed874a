import { Graphics } from 'pixi.js';
import { TemplateReader } from '../../core/TemplateReader';
import type { PointerInfo } from '../../engine/Input';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { SmallMapFog } from '../fog/SmallMapFog';
import type { Point } from '../grid';
import { MarchingClass } from '../marches/MarchingClass';
import { MarchStatus } from '../rules';
import { RMap_TeamRouteLayer } from '../marches/RMap_TeamRouteLayer';
import { ResouMapData } from '../ResouMapData';
import { flagOfArea, sideOf } from '../warFlags';

// The small map shows the whole map of a king war: the flags of the sides at their start areas, the marches, the fog
// over unexplored parts, and a frame around the part that is on the screen. `MarchingPosUPData` draws it in each frame.
//
// While the player's finger is on the small map, the large map follows it (`press`, `jump`, `endPress`). `fog.ts` calls
// the last methods when a part of the map has been explored.

const CIRCLE_SETTING = 802027;
const OWN_COLOUR = '#F8DA48';
const ALLY_STAR_COLOUR = '#6fb4f2';
const ENEMY_STAR_COLOUR = '#e2583e';
const MIN_FRAME_SIZE = 16;

/** Small map of the king war, in the upper part of the interface. */
export class WarSmallMap {
  private readonly marches = new Graphics();
  private readonly fog = new SmallMapFog();
  /** Set when cells have been explored, cleared when `ShowDispelGraphics` draws the fog. */
  private isFogOutdated = true;

  constructor(private readonly view: UiOf<'Resource/HMapUpUI.com_SmallMap'>) {
    view.getChild('com_map').getChild('icon_Cloud').node.addChild(this.fog);
    view.getChild('icon_myMarching').node.addChild(this.marches);
    view.on('down', this, this.press);
  }

  /** Shows the map of the current war, and keeps it up to date from now on. */
  show(): void {
    this.isFogOutdated = true;
    this.SetSMapLocation();
    timer.frameLoop(1, this, this.MarchingPosUPData);
  }

  hide(): void {
    this.stop();
    this.marches.clear();
  }

  stop(): void {
    timer.clearAll(this);
    stage.offAllCaller(this);
  }

  /**
   * Draws the small map every frame: the fog if it has changed, the frame around the visible part (`UpData`), the marches,
   * and the route that the player is choosing.
   */
  MarchingPosUPData(): void {
    if (this.isFogOutdated) this.ShowDispelGraphics();
    this.UpData();
    // Radius of the point that shows a march. The setting is a list, of which only the first number is used.
    const CircleSize = Number(TemplateReader.getGameConfig(CIRCLE_SETTING).split(',')[0]) || 2;
    this.marches.clear();
    for (const march of ResouMapData.getMarchingData().values())
      if (isVisible(march)) this.drawMarch(march, CircleSize);
    const previewedRoute = RMap_TeamRouteLayer.inst?.order.SimulaTionRoute;
    if (previewedRoute) this.drawWay(previewedRoute[0], previewedRoute[1], '#f4f1e6');
  }

  /** Shows the flags of the sides at their start areas. */
  SetSMapLocation(): void {
    for (const place of [1, 2, 3, 4] as const) {
      const flag = this.view.getChild(`icon_legion${place}`);
      const url = flagOfArea(place);
      flag.visible = !!url;
      flag.url = url;
    }
  }

  /**
   * Draws a march as a circle, or as a star if it has defeated many marches. The player's moving marches have a line to
   * their target.
   */
  private drawMarch(march: MarchingClass, radius: number): void {
    const isOwn = march.IsMy();
    const color = isOwn ? OWN_COLOUR : sideOf(march.factionUid)?.color || '#ffffff';
    const [x, y] = this.placeOf(march.CurrPos);
    if (isOwn && march.getMarchIsOperational()) this.drawWay(march.CurrPos, march.EndPos, color, 0.8);
    const hasDefeatedMany = march.killMarchNum >= ResouMapData.killMarchStandard;
    if (hasDefeatedMany) this.marches.star(x, y, 5, radius + 4).fill(starColourOf(march));
    else this.marches.circle(x, y, radius + 0.5).fill(color);
  }

  private drawWay(from: Point, to: Point, color: string, alpha = 1): void {
    this.marches
      .moveTo(...this.placeOf(from))
      .lineTo(...this.placeOf(to))
      .stroke({ color, width: 1.5, alpha });
  }

  /** Moves the frame around the part of the map that is on the screen. */
  private UpData(): void {
    const map = ResouMapData.TiledResInt;
    if (!map) return;
    const { TileScaleX, TileScaleY } = this;
    const upperLeft = map.globalToMapLocal(0, 0);
    const lowerRight = map.globalToMapLocal(stage.width, stage.height);
    const frame = this.view.getChild('icon_XY');
    frame.setXY(upperLeft.x / TileScaleX, upperLeft.y / TileScaleY);
    frame.setSize(
      Math.max(MIN_FRAME_SIZE, (lowerRight.x - upperLeft.x) / TileScaleX),
      Math.max(MIN_FRAME_SIZE, (lowerRight.y - upperLeft.y) / TileScaleY),
    );
  }

  private press(info: PointerInfo): void {
    this.jump(info);
    stage.on('move', this, this.jump);
    stage.on('up', this, this.endPress);
  }

  /** Moves the map to the point under the finger, until the finger leaves the small map. */
  private jump({ stageX, stageY }: PointerInfo): void {
    const { view, TileScaleX, TileScaleY } = this;
    const { x, y } = view.stageToLocal(stageX, stageY);
    const isOutside = x < 0 || y < 0 || x > view.width || y > view.height;
    if (isOutside) this.endPress();
    else ResouMapData.TiledResInt?.MapJumpToPixelPoint(x * TileScaleX, y * TileScaleY, false);
  }

  private endPress(): void {
    stage.off('move', this, this.jump);
    stage.off('up', this, this.endPress);
  }

  /** Converts map pixels to a position on the small map. */
  private placeOf({ x, y }: Point): [x: number, y: number] {
    return [x / this.TileScaleX, y / this.TileScaleY];
  }

  /** Map pixels per pixel of the small map. */
  private get TileScaleX(): number {
    return (ResouMapData.MapSizewidth * ResouMapData.Tilewidth) / this.view.width;
  }

  private get TileScaleY(): number {
    return (ResouMapData.MapSizeheight * ResouMapData.Tileheight) / 2 / this.view.height;
  }

  // Fog on the small map: `fog.ts` stores the explored cells and calls these methods. The first three only mark the fog as
  // outdated, whichever cells have changed, because `SmallMapFog` always draws all of it.

  CloudMaskUpData(): void {
    this.isFogOutdated = true;
  }

  DispelUpData1(_column: number, _row: number, _redraw = true): void {
    this.isFogOutdated = true;
  }

  DispelUpData2(_first: number, _last: number, _row: number, _redraw = true): void {
    this.isFogOutdated = true;
  }

  /** Draws the fog over the unexplored cells. */
  ShowDispelGraphics(): void {
    this.isFogOutdated = false;
    this.fog.draw(this.view.width, this.view.height);
  }
}

/** Whether a march is on the small map. Fog hides marches, and an ambush hides a march from the other sides. */
function isVisible(march: MarchingClass): boolean {
  const isHidden = march.status === MarchStatus.AMBUSHES && !march.IsSameLegionOrMy();
  if (march.status === MarchStatus.ENDED || isHidden) return false;
  return !ResouMapData.getCloudDispelByPosXY(march.CurrPos.x, march.CurrPos.y);
}

function starColourOf(march: MarchingClass): string {
  if (march.IsMy()) return OWN_COLOUR;
  return march.IsSameLegionOrMy() ? ALLY_STAR_COLOUR : ENEMY_STAR_COLOUR;
}
