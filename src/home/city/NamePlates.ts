import type { PointerInfo } from '../../engine/Input';
import { UiComponent, type UiOf } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import type { BuildCell } from './BuildCell';
import { BuildState } from '../BuildState';
import { BuildingId } from '../BuildingId';

/** Width and height of each of the four pictures of the ground, and of a quarter of the map. */
export const QUARTER = 2048;
/** Value of `type` in the table of buildings for plots without a building, which have no name plate. */
const TYPE_WITHOUT_PLATE = 1000;
/** Pixels on the left and the right of a name on its plate. */
const PLATE_EDGE = 14;

/** Pages of the controller "c_level" on a name plate. */
enum PlateLevel {
  SHOWN,
  HIDDEN,
}

type Plate = UiOf<'Home/Com_BuildingName'>;

/**
 * Plates with the names and levels of the buildings on the city map. Each quarter of the map has a layer for its
 * plates, which is cached as a texture.
 */
export class NamePlates {
  /** Plates by the numbers of their plots. */
  readonly m_mapBuildName = new Map<number, Plate>();

  constructor(private readonly layers: readonly UiComponent[]) {}

  /** Draws the plate with the building's name and level. Plots without a building have none. */
  updateBuildName(land: BuildCell, signs: BuildState, tap: (event: PointerInfo) => void): void {
    const { landID } = land;
    const hasPlate = !!land.temBuild && Number(land.temBuild.type) !== TYPE_WITHOUT_PLATE;
    if (!hasPlate) {
      this.m_mapBuildName.get(landID)?.dispose();
      this.m_mapBuildName.delete(landID);
      return;
    }
    const plate = this.m_mapBuildName.get(landID) ?? this.createPlate(landID, tap);
    plate.setXY(land.x + land.nameX, land.y + land.nameY);
    const layer = this.layers[quarterOf(plate)];
    if (plate.parent !== layer) layer.addChild(plate);
    plate.setPage('c_type', land.id === BuildingId.TAVERN);

    // The plate becomes as wide as the name. The red dot is at the end of the plate.
    const text = plate.getChild('text_name');
    text.text = land.name;
    const ground = plate.getChild('img_plate');
    ground.width = text.textWidth + 2 * PLATE_EDGE;
    ground.x = (plate.width - ground.width) / 2;
    // The middle of the red dot lies on the plate, so that the plate receives taps on the dot.
    signs.placeRedDot(plate.x + (ground.width - PLATE_EDGE) / 2, plate.y);

    plate.getChild('text_level').text = String(land.level);
    const hasLevel = land.level > 0 && !land.isLockBuild && land.canBeUpgraded;
    plate.setPage('c_level', hasLevel ? PlateLevel.SHOWN : PlateLevel.HIDDEN);
  }

  private createPlate(landID: number, tap: (event: PointerInfo) => void): Plate {
    const plate = UiPackage.createComponent('Home/Com_BuildingName')!;
    plate.name = 'name_BuildName';
    plate.getChild('img_plate').onClick(this, tap);
    this.m_mapBuildName.set(landID, plate);
    return plate;
  }
}

/** The quarter of the map in which a plate ends. Quarters are numbered from 0, row by row. */
function quarterOf({ x, y, width, height }: Plate): number {
  const isRight = x + width >= QUARTER;
  const isBelow = y + height >= QUARTER;
  return Number(isRight) + 2 * Number(isBelow);
}
