import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ResConfig } from '../core/ResConfig';
import { PalaceData } from '../court/PalaceData';
import { UiLoader } from '../engine/ui/UiLoader';
import { Proto } from '../proto/Proto';
import { cellCentre, type Rect, TILE_HEIGHT, TILE_WIDTH } from './grid';
import { MapBasis } from './MapBasis';
import { storeOf } from './shownMap';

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
 * The map pixels of a rectangle of cells. Odd rows are shifted to the right by half a cell, so the left edge is that of
 * an even row and the right edge that of an odd row.
 */
function shadeOf({ x, y, width, height }: Rect): Rect {
  const lastColumn = x + width;
  const lastRow = y + height;
  const isOdd = (row: number) => row % 2 !== 0;
  const left = cellCentre(x, isOdd(y) ? y + 1 : y).x;
  const right = cellCentre(lastColumn, isOdd(lastRow) ? lastRow : lastRow + 1).x;
  const top = cellCentre(x, y).y;
  const bottom = cellCentre(lastColumn, lastRow).y;
  // From the centres of the outer cells to the edges of the shade.
  const sides = 0.3 * TILE_WIDTH;
  const ends = 0.4 * TILE_HEIGHT;
  return { x: left - sides, y: top - ends, width: right - left + 2 * sides, height: bottom - top + 2 * ends };
}
