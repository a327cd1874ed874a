import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { num } from '../core/num';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import { CharData } from '../player/CharData';
import { areaRow, type AreaRow } from './elementRows';
import { areaCells, cellKey, cellOfKey, cellOfText } from './grid';
import { AREA, type ElementRecord, ManResClass } from './ManResClass';
import { field, shownVariant, storeOf } from './shownMap';
import { Family, shownFamily } from './sides';
import { ElementType } from './rules';

/** Elements by map variant (0 treasure map, 1 to 4 king war) and cell. */
export const MapResPos = new Map<number, Map<number, ManResClass>>();
/**
 * Special elements of the treasure map by kind and cell. Kinds 1 and 2: temporary treasures (`BaseTreasureClass`); 3:
 * summoned monsters; 4: chests.
 */
export const SpecialMapResPos = new Map<number, Map<number, ManResClass>>();
/** Cells of the start areas by map variant. Their key is the id of the area followed by the number of the cell. */
export const AreaInfo = new Map<number, Map<string, ManResClass>>();

const REDRAW_DELAY_MS = 20;
/**
 * Records whose battles are still being shown, by map variant and cell. Each is applied when its battle ends, unless a
 * newer record without a battle arrives before.
 */
const pending = new Map<string, Set<ElementRecord>>();
const timers = {};

export const getMapResData = (variant = shownVariant()): Map<number, ManResClass> =>
  storeOf(MapResPos, variant, () => new Map());

export function getMapResDataToXY(x: number, y: number, variant = shownVariant()): ManResClass | null {
  return MapResPos.get(variant)?.get(cellKey(x, y)) ?? null;
}

const recordKey = ({ destinationCoordinateInfo: cell }: ElementRecord): number => cellKey(cell?.X ?? 0, cell?.Y ?? 0);

const pendingKey = (record: ElementRecord, variant: number): string => `${variant}:${recordKey(record)}`;

const isRemoved = (record: ElementRecord): boolean =>
  (record.elementType ?? 0) < 0 ||
  !(
    record.playerUid ||
    record.difPlayerUids?.length ||
    record.elementType ||
    record.resourceId ||
    record.wildMonsterHPRate ||
    record.destinationStatus ||
    record.wildMonsterRefreshTime
  );

/** Updates elements from records of the server. The result of a battle is applied after the battle has been shown. */
export function setResouMapData(records: readonly ElementRecord[], variant = 0, treasureKind = 0): false | void {
  if (!field.isEntered) return false;
  const [first] = records;
  if (records.length === 1 && num(first.battleTime) > 0) {
    applyAfterBattle(first, variant);
    return;
  }
  for (const record of records) pending.delete(pendingKey(record, variant));
  applyRecords(records, variant, treasureKind);
}

function applyRecords(records: readonly ElementRecord[], variant: number, treasureKind = 0): void {
  const { x, y, width, height } = field.map?.CurrScreenRect ?? { x: 0, y: 0, width: 0, height: 0 };
  let isSeen = false;
  for (const record of records) {
    const cell = cellOfKey(recordKey(record));
    isSeen ||= cell.x >= x && cell.x < x + width && cell.y >= y && cell.y < y + height;
    applyRecord(record, variant, treasureKind);
  }
  if (isSeen || SysGameConfig.GUIDE_ONGOING) redraw();
}

export function redraw(): void {
  field.map?.MapResUpData();
  field.map?.ShowSeleteIlluminate('UpData');
}

function applyAfterBattle(record: ElementRecord, variant: number): void {
  const place = pendingKey(record, variant);
  const element = getMapResData(variant).get(recordKey(record));
  if (element) element.IsAtk = true;
  storeOf(pending, place, () => new Set()).add(record);
  const applyResult = () => {
    const waiting = [...(pending.get(place) ?? [])];
    // The results of battles that were received earlier are older, even if these battles last longer: apply them first.
    const due = waiting.slice(0, waiting.indexOf(record) + 1);
    for (const one of due) pending.get(place)!.delete(one);
    if (due.length)
      applyRecords(
        due.map((one) => ({ ...one, battleTime: 0n })),
        variant,
      );
  };
  timer.once(num(record.battleTime) - CharData.time * 1000, timers, applyResult, [], false);
}

function applyRecord(record: ElementRecord, variant: number, treasureKind: number): void {
  const key = recordKey(record);
  const elements = getMapResData(variant);
  const existing = elements.get(key);
  if (isRemoved(record)) {
    if (existing?.type !== AREA) elements.delete(key);
    if (!variant) for (const special of SpecialMapResPos.values()) special.delete(key);
    return;
  }
  const element = existing ?? new ManResClass();
  elements.set(key, element);
  if (treasureKind) {
    storeOf(SpecialMapResPos, treasureKind, () => new Map()).set(key, element);
    element.TreasureType = treasureKind;
  }
  element.init(record, variant);
  if (element.ResTM?.type === ElementType.WAR_GRAIL) GameEventManager.event(GameEventType.HMAP_GRAIL_UPDATE);
  const secondsAway = element.wildMonsterRefreshTime - CharData.time;
  if (secondsAway > 0) timer.once(secondsAway * 1000 + REDRAW_DELAY_MS, timers, redraw, [], false);
}

/**
 * Removes the elements of a map before they are requested again. Start areas stay, because they come from the tables
 * and not from the server.
 */
export function ResouMapClearData(variant: number): void {
  const elements = getMapResData(variant);
  for (const [key, element] of elements) if (element.type !== AREA) elements.delete(key);
  for (const place of pending.keys()) if (place.startsWith(`${variant}:`)) pending.delete(place);
}

export interface BlockArea {
  XLeft: number;
  YLeft: number;
  XRight: number;
  YRight: number;
}

/**
 * Returns a filter for the cells that the reply for a block describes. Special elements are not in that reply, because
 * they have their own request.
 */
export function cellsOfBlock(area: BlockArea, variant: number): (key: number) => boolean {
  const special = variant ? [] : [...SpecialMapResPos.values()];
  return (key) => {
    const { x, y } = cellOfKey(key);
    const isInside = x >= area.XLeft && x <= area.XRight && y >= area.YLeft && y <= area.YRight;
    return isInside && !special.some((cells) => cells.has(key));
  };
}

/**
 * Removes elements that no longer exist. `records` lists all elements on the cells for which `isCovered` returns true.
 * Returns whether any element was removed.
 */
export function removeUnlisted(
  records: readonly ElementRecord[],
  variant: number,
  isCovered: (key: number) => boolean,
): boolean {
  const listed = new Set(records.map(recordKey));
  const elements = getMapResData(variant);
  const gone = [...elements].filter(([key, { type }]) => type !== AREA && !listed.has(key) && isCovered(key));
  for (const [key] of gone) {
    elements.delete(key);
    pending.delete(`${variant}:${key}`);
  }
  if (gone.length) redraw();
  return gone.length > 0;
}

export function clearElements(): void {
  timer.clearAll(timers);
  for (const store of [MapResPos, SpecialMapResPos, AreaInfo, pending]) store.clear();
}

/** Creates the start areas of the current map family, unless they exist already. All maps of a family share them. */
export function initArea(): void {
  if (!field.map) return;
  const family = shownFamily();
  if (family === Family.TREASURE) {
    addAreas([0], TemplateReader.getTemplateArray(TemplateReader.HLMAPAREA));
  } else {
    const rows = TemplateReader.getTemplateArray(TemplateReader.HLMAPFACTIONKINGAREA).filter(
      ({ type }) => type === family,
    );
    addAreas(family === Family.FOUR_SERVERS ? [3, 4] : [1, 2], rows);
  }
}

function addAreas(variants: readonly number[], rows: readonly { id: number; place: string }[]): void {
  if (AreaInfo.has(variants[0])) return;
  const cells = new Map(rows.flatMap(({ id }) => addArea(areaRow(id, variants[0])!)));
  for (const variant of variants) {
    AreaInfo.set(variant, cells);
    for (const cell of cells.values()) getMapResData(variant).set(cellKey(cell.point.x, cell.point.y), cell);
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
  return TemplateReader.getTemplateArray(TemplateReader.HLMAPAREA).find(({ area }) => {
    const [left, top, width, height] = area.split(':').map(Number);
    return x >= left && x <= left + width && y >= top && y <= top + height;
  });
}
