import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ResConfig } from '../../core/ResConfig';
import { PalaceData } from '../../court/PalaceData';
import { UiLoader } from '../../engine/ui/UiLoader';
import { Proto } from '../../proto/Proto';
import { cellCentre, type Rect, TILE_HEIGHT, TILE_WIDTH } from '../grid';
import { MapBasis } from '../MapBasis';
import { storeOf } from '../shownMap';

const EVEN_ROW = 0;
const ODD_ROW = 1;

/** The treasure map, which all players of a server share. */
export class TiledResouMap extends MapBasis {
  private readonly m_TAreaObjMap = new Map<number, UiLoader>();

  constructor() {
    super(0, {
      map: 'res/resouMap/TiledMapData.json',
      navigation: 'res/resouMap/NavMeshData.json',
      land: 'treasure',
    });
    this.TreasureArea();
    const { ProtoFactionKingTreasure_FactionKingTreasureOpenFactionKingTreasureReq: opened } = Proto.API;
    GameEventManager.onMsg(opened, this, this.TreasureArea);
    GameEventManager.on(GameEventType.PALACE_TREASURE_UPDATA, this, this.TreasureArea);
    GameEventManager.on(GameEventType.PALACE_TREASURE_DELETE, this, this.TreasureArea);
  }

  /** Shades the areas of the map in which temporary treasures (`BaseTreasureClass`) have appeared. */
  TreasureArea(): void {
    const { TreasureInfoMap } = PalaceData.inst;
    for (const id of [...this.m_TAreaObjMap.keys(), ...TreasureInfoMap.keys()]) {
      const treasure = TreasureInfoMap.get(id);
      const hasAppeared = !!treasure && PalaceData.inst.TreasureState2(id);
      if (hasAppeared) {
        this.showShade(id, shadeOf(treasure.AreaRect));
      } else {
        this.m_TAreaObjMap.get(id)?.dispose();
        this.m_TAreaObjMap.delete(id);
      }
    }
  }

  private showShade(treasureId: number, { x, y, width, height }: Rect): void {
    const shade = storeOf(this.m_TAreaObjMap, treasureId, () => this.SafetyMarkingLayer.addChild(new UiLoader()));
    shade.fill = 'stretch';
    shade.setXY(x, y);
    shade.setSize(width, height);
    shade.url = ResConfig.getResouSpace('img_treasure_shadow');
  }
}

/**
 * The part of the map, in pixels, that is shaded for an area of cells. `width` and `height` are the steps from the first
 * to the last cell: 0 for a single cell.
 */
function shadeOf({ x: firstColumn, y: firstRow, width, height }: Rect): Rect {
  const lastColumn = firstColumn + width;
  const lastRow = firstRow + height;
  // Odd rows are shifted to the right by half a cell: the leftmost centre is in an even row, the rightmost in an odd one.
  const left = cellCentre(firstColumn, EVEN_ROW).x;
  const right = cellCentre(lastColumn, ODD_ROW).x;
  const top = cellCentre(firstColumn, firstRow).y;
  const bottom = cellCentre(lastColumn, lastRow).y;
  // From the centres of the outer cells to the edges of the shade.
  const marginX = 0.3 * TILE_WIDTH;
  const marginY = 0.4 * TILE_HEIGHT;
  return {
    x: left - marginX,
    y: top - marginY,
    width: right - left + 2 * marginX,
    height: bottom - top + 2 * marginY,
  };
}
