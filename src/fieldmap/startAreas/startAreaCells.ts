import { TemplateReader } from '../../core/TemplateReader';
import { areaRow, type AreaRow } from '../elements/elementRows';
import { areaCells, cellKey, cellOfText, isInArea } from '../grid';
import { ManResClass } from '../elements/ManResClass';
import { field, shownVariant, TREASURE_VARIANT } from '../shownMap';
import { Family, shownFamily } from '../sides';
import { AREA } from '../elements/elementTypes';
import { AreaInfo, getMapResData } from '../elements/elementStore';

// A start area is where the marches of a server or legion begin and end. It covers nine cells of the map, and each of
// them is an element like any other (`ManResClass`). These elements come from the tables, not from the server.

/** Map variants of the king war, also during a season (a contest between several servers). */
const KING_WAR_VARIANTS = [1, 2];
const FOUR_SERVERS_VARIANTS = [3, 4];

/**
 * Creates the start areas of the displayed map, unless they exist already. The maps of the king war share their start
 * areas; the maps of the war of four servers share others.
 */
export function initArea(): void {
  if (!field.map) return;
  const family = shownFamily();
  if (family === Family.TREASURE) {
    addAreas([TREASURE_VARIANT], TemplateReader.getTemplateArray(TemplateReader.HLMAPAREA));
    return;
  }
  const areasOfAllWars = TemplateReader.getTemplateArray(TemplateReader.HLMAPFACTIONKINGAREA);
  const areas = areasOfAllWars.filter(({ type }) => type === family);
  addAreas(family === Family.FOUR_SERVERS ? FOUR_SERVERS_VARIANTS : KING_WAR_VARIANTS, areas);
}

/** Creates the cells of start areas, once for all maps (`variants`) that share these areas. */
function addAreas(variants: readonly number[], areas: readonly { id: number; place: string }[]): void {
  const [firstVariant] = variants;
  const areCreated = AreaInfo.has(firstVariant);
  if (areCreated) return;
  // All these maps get the same objects. `areaRow` finds the same rows for each of them.
  const sharedCells = new Map(areas.flatMap(({ id }) => addArea(areaRow(id, firstVariant)!)));
  for (const variant of variants) {
    AreaInfo.set(variant, sharedCells);
    for (const cell of sharedCells.values()) getMapResData(variant).set(cellKey(cell.point.x, cell.point.y), cell);
  }
}

/** The nine cells of a start area, with their keys in `AreaInfo`. */
export function addArea(row: AreaRow): [string, ManResClass][] {
  return areaCells(cellOfText(row.place), field.rows).map((point, i) => {
    const cell = Object.assign(new ManResClass(), { id: row.id, type: AREA, point, showId: i + 1, ResTM: row });
    return [`${row.id}${cell.showId}`, cell];
  });
}

/** The area of the treasure map that contains a cell. Maps of the king war have no such areas. */
export function JudgePosIsArea(x: number, y: number, variant = shownVariant()): AreaRow | undefined {
  if (variant) return undefined;
  return TemplateReader.getTemplateArray(TemplateReader.HLMAPAREA).find(({ area }) => isInArea(x, y, area));
}
