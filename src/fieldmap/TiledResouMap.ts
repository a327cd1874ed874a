import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ResConfig } from '../core/ResConfig';
import { PalaceData } from '../court/PalaceData';
import { UiLoader } from '../engine/ui/UiLoader';
import { Proto } from '../proto/Proto';
import { cellCentre, type Rect, TILE_HEIGHT, TILE_WIDTH } from './grid';
import { MapBasis } from './MapBasis';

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
      let shade = this.m_TAreaObjMap.get(id);
      if (!treasure || !PalaceData.inst.TreasureState2(id)) {
        shade?.dispose();
        this.m_TAreaObjMap.delete(id);
        continue;
      }
      if (!shade) this.m_TAreaObjMap.set(id, (shade = this.SafetyMarkingLayer.addChild(new UiLoader())));
      const { x, y, width, height } = shadeOf(treasure.AreaRect);
      shade.fill = 'stretch';
      shade.setXY(x, y);
      shade.setSize(width, height);
      shade.url = ResConfig.getResouSpace('img_treasure_shadow');
    }
  }
}

/** The map pixels of a rectangle of cells, including the halves of cells that stick out at the sides. */
function shadeOf({ x, y, width, height }: Rect): Rect {
  const right = x + width;
  const bottom = y + height;
  const from = { x: cellCentre(x, y % 2 ? y + 1 : y).x, y: cellCentre(x, y).y };
  const to = { x: cellCentre(right, bottom % 2 ? bottom : bottom + 1).x, y: cellCentre(right, bottom).y };
  const sides = 0.3 * TILE_WIDTH;
  const ends = 0.4 * TILE_HEIGHT;
  return { x: from.x - sides, y: from.y - ends, width: to.x - from.x + 2 * sides, height: to.y - from.y + 2 * ends };
}
