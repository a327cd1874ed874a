import { Graphics } from 'pixi.js';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { UiComponent } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { cellCentre, cellOfText, type Point, type Rect } from '../../fieldmap/grid';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { KINGS_TREASURE, TreasureStage } from '../BaseTreasureClass';
import { PalaceData } from '../PalaceData';
import type { PalaceTreasureSmallMapData } from './records';

const { API } = Proto;
const PICTURE = 'res/bg/resouMap/QFMap.jpg';
/** Size of the field map in pixels. Every second row of cells is shifted by half a cell. */
const MAP_PIXELS = { width: (128 - 0.5) * 256, height: ((576 - 1) * 128) / 2 };
const TREASURES_PAGE = 2;
const INK = '#3a2512';
const PAPER = '#f6e6c0';
const CROSS_RED = '#a8321f';
/** Half the width of the cross on a place where the treasure can be. */
const CROSS_SIZE = 8;

/**
 * Frames around ordinary places and around the current one. The setting has them as "colour:width:height,…", with the
 * size in cells of the field map.
 */
function frameStyles(): { color: string; width: number; height: number }[] {
  return splitList(TemplateReader.getGameConfig(Setting.TREASURE_FRAMES)).map((frame) => {
    const [color, width, height] = frame.split(':');
    return { color, width: Number(width), height: Number(height) };
  });
}

/** Map of the places where the treasure can be, with its current place highlighted. */
export class PalaceTreasureSmallMap extends QF_Window<'Resource/RMapSmallMap'> {
  private readonly frames = new Graphics();
  private readonly picture = this.view.getChild('lod_smallMap');

  constructor() {
    super('Resource/RMapSmallMap');
    const { view, picture, frames } = this;
    picture.url = PICTURE;
    view.setPage('c_area', TREASURES_PAGE);
    const drawn = new UiComponent();
    drawn.opaque = drawn.touchable = false;
    drawn.node.addChild(frames);
    view.addChild(drawn);
    for (const { id, name, place } of TemplateReader.getTemplateArray(TemplateReader.HLMAPAREA)) {
      const area = UiPackage.createComponent('Resource/SmallMapBirthObj')!;
      area.setPivot(0.5, 0.5, true);
      area.setPage('c_xy', (id % 10) - 1);
      area.getChild('text_name').text = `${name} `;
      const { x, y } = this.positionOf(cellOfText(place));
      area.setXY(x, y);
      view.addChild(area);
    }
    view.addChild(view.getChild('img_treasure'));
    for (const name of ['img_shengbei', 'icon_XY'] as const) view.getChild(name).visible = false;
  }

  private positionOf({ x, y }: Point): Point {
    const { picture } = this;
    const pixel = cellCentre(x, y);
    return {
      x: picture.x + (pixel.x * picture.width) / MAP_PIXELS.width,
      y: picture.y + (pixel.y * picture.height) / MAP_PIXELS.height,
    };
  }

  /** Shows the map until the treasure is over. The window does not open again when the player goes back to it. */
  override onDisplay(record: PalaceTreasureSmallMapData): boolean {
    if (record.isBack()) return false;
    super.onDisplay(record);
    this.draw(record);
    for (const type of [E.PALACE_TREASURE_UPDATA, E.PALACE_TREASURE_DELETE])
      GameEventManager.on(type, this, () => this.closeIfOver());
    for (const code of [
      API.ProtoFactionKingTreasure_FactionKingTreasureRefreshTreasureAreaReq,
      API.ProtoFactionKingTreasure_FactionKingTreasureOpenFactionKingTreasureReq,
    ])
      GameEventManager.onMsg(code, this, () => this.closeIfOver());
    return true;
  }

  /** Draws a frame around each place where the treasure can be, and puts its icon on the current place. */
  private draw({ AllArea, CurrArea }: PalaceTreasureSmallMapData): void {
    const [ordinaryFrame, currentFrame = ordinaryFrame] = frameStyles();
    const treasureIcon = this.view.getChild('img_treasure');
    treasureIcon.visible = false;
    this.frames.clear();
    for (const place of splitList(AllArea)) {
      const cell = cellOfText(place);
      const isCurrent = place === CurrArea;
      const { color, width, height } = isCurrent ? currentFrame : ordinaryFrame;
      const topLeft = this.positionOf({ x: cell.x - width / 2, y: cell.y - height / 2 });
      const bottomRight = this.positionOf({ x: cell.x + width / 2, y: cell.y + height / 2 });
      const middle = this.positionOf(cell);
      drawPlace(
        this.frames,
        { ...topLeft, width: bottomRight.x - topLeft.x, height: bottomRight.y - topLeft.y },
        color,
      );
      if (!isCurrent) {
        drawCross(this.frames, middle);
        continue;
      }
      treasureIcon.setXY(middle.x, middle.y);
      treasureIcon.visible = true;
    }
  }

  private closeIfOver(): void {
    if (PalaceData.inst.TreasureState(KINGS_TREASURE) === TreasureStage.OVER) this.closeInterface();
  }
}

/** Marks an area of the map: a rounded outline with a soft shadow. */
function drawPlace(graphics: Graphics, { x, y, width, height }: Rect, color: string): void {
  const outline = () => graphics.roundRect(x, y, width, height, height / 2);
  outline().fill({ color, alpha: 0.2 });
  for (const shadowWidth of [12, 9, 6]) outline().stroke({ color: INK, width: shadowWidth, alpha: 0.16 });
  outline().stroke({ color, width: 2 });
}

/** Marks a place where the treasure can be. */
function drawCross(graphics: Graphics, { x, y }: Point): void {
  const cross = () =>
    graphics
      .moveTo(x - CROSS_SIZE, y - CROSS_SIZE)
      .lineTo(x + CROSS_SIZE, y + CROSS_SIZE)
      .moveTo(x + CROSS_SIZE, y - CROSS_SIZE)
      .lineTo(x - CROSS_SIZE, y + CROSS_SIZE);
  cross().stroke({ color: PAPER, width: 8, cap: 'round' });
  cross().stroke({ color: CROSS_RED, width: 4.5, cap: 'round' });
}
