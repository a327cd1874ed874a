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

/** Elements by map and cell. */
export const MapResPos = new Map<number, Map<number, ManResClass>>();
/** Those of the treasure map that are of a special kind: 1, 2 treasures of the palace, 3 called monsters, 4 others. */
export const SpecialMapResPos = new Map<number, Map<number, ManResClass>>();
/** The cells of the start areas by map, each by area id and number. */
export const AreaInfo = new Map<number, Map<string, ManResClass>>();

const GRAIL = 7;
const REDRAW = 20;
/** Records whose battles are still shown, by map and cell. A newer record without a battle takes their place. */
const pending = new Map<string, Set<ElementRecord>>();
const timers = {};

export const getMapResData = (variant = shownVariant()): Map<number, ManResClass> =>
  storeOf(MapResPos, variant, () => new Map());

export function getMapResDataToXY(x: number, y: number, variant = shownVariant()): ManResClass | null {
  return MapResPos.get(variant)?.get(cellKey(x, y)) ?? null;
}

const keyOf = ({ destinationCoordinateInfo: cell }: ElementRecord): number => cellKey(cell?.X ?? 0, cell?.Y ?? 0);

const placeOf = (record: ElementRecord, variant: number): string => `${variant}:${keyOf(record)}`;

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

/** Takes what the server says about cells. The end of a battle waits until the battle has been shown. */
export function setResouMapData(records: readonly ElementRecord[], variant = 0, treasureKind = 0): false | void {
  if (!field.isEntered) return false;
  const [first] = records;
  if (records.length === 1 && num(first.battleTime) > 0) {
    wait(first, variant);
    return;
  }
  for (const record of records) pending.delete(placeOf(record, variant));
  take(records, variant, treasureKind);
}

function take(records: readonly ElementRecord[], variant: number, treasureKind = 0): void {
  const { x, y, width, height } = field.map?.CurrScreenRect ?? { x: 0, y: 0, width: 0, height: 0 };
  let isSeen = false;
  for (const record of records) {
    const cell = cellOfKey(keyOf(record));
    isSeen ||= cell.x >= x && cell.x < x + width && cell.y >= y && cell.y < y + height;
    apply(record, variant, treasureKind);
  }
  if (isSeen || SysGameConfig.GUIDE_ONGOING) redraw();
}

export function redraw(): void {
  field.map?.MapResUpData();
  field.map?.ShowSeleteIlluminate('UpData');
}

function wait(record: ElementRecord, variant: number): void {
  const place = placeOf(record, variant);
  const element = getMapResData(variant).get(keyOf(record));
  if (element) element.IsAtk = true;
  storeOf(pending, place, () => new Set()).add(record);
  const end = () => {
    const all = [...(pending.get(place) ?? [])];
    // Those told before it are older news, however long their battles last.
    const told = all.slice(0, all.indexOf(record) + 1);
    for (const one of told) pending.get(place)!.delete(one);
    if (told.length)
      take(
        told.map((one) => ({ ...one, battleTime: 0n })),
        variant,
      );
  };
  timer.once(num(record.battleTime) - CharData.time * 1000, timers, end, [], false);
}

function apply(record: ElementRecord, variant: number, treasureKind: number): void {
  const key = keyOf(record);
  const elements = getMapResData(variant);
  const known = elements.get(key);
  if (isRemoved(record)) {
    if (known?.type !== AREA) elements.delete(key);
    if (!variant) for (const special of SpecialMapResPos.values()) special.delete(key);
    return;
  }
  const element = known ?? new ManResClass();
  elements.set(key, element);
  if (treasureKind) {
    storeOf(SpecialMapResPos, treasureKind, () => new Map()).set(key, element);
    element.TreasureType = treasureKind;
  }
  element.init(record, variant);
  if (element.ResTM?.type === GRAIL) GameEventManager.event(GameEventType.HMAP_GRAIL_UPDATE);
  const away = element.wildMonsterRefreshTime - CharData.time;
  if (away > 0) timer.once(away * 1000 + REDRAW, timers, redraw, [], false);
}

/** What a fresh answer will bring again. Start areas stay. */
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

/** The cells of which a part of the map tells; what is of a special kind is told by itself. */
export function cellsOfBlock(area: BlockArea, variant: number): (key: number) => boolean {
  const special = variant ? [] : [...SpecialMapResPos.values()];
  return (key) => {
    const { x, y } = cellOfKey(key);
    const isInside = x >= area.XLeft && x <= area.XRight && y >= area.YLeft && y <= area.YRight;
    return isInside && !special.some((cells) => cells.has(key));
  };
}

/** The records are all that stands on those cells. Whatever else is known there has gone unheard; true when there was any. */
export function dropOthers(
  records: readonly ElementRecord[],
  variant: number,
  isMeant: (key: number) => boolean,
): boolean {
  const told = new Set(records.map(keyOf));
  const elements = getMapResData(variant);
  const gone = [...elements].filter(([key, { type }]) => type !== AREA && !told.has(key) && isMeant(key));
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

/** The start areas of the family that is played, made once. Maps of one family share them. */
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

/** The nine cells around the place of an area, each with its number. */
export function addArea(row: AreaRow): [string, ManResClass][] {
  return areaCells(cellOfText(row.place), field.rows).map((point, i) => {
    const cell = Object.assign(new ManResClass(), { id: row.id, type: AREA, point, showId: i + 1, ResTM: row });
    return [`${row.id}${cell.showId}`, cell];
  });
}

/** The area of the treasure map in which a cell lies; the king war is fought everywhere. */
export function JudgePosIsArea(x: number, y: number, variant = shownVariant()): AreaRow | undefined {
  if (variant) return undefined;
  return TemplateReader.getTemplateArray(TemplateReader.HLMAPAREA).find(({ area }) => {
    const [left, top, width, height] = area.split(':').map(Number);
    return x >= left && x <= left + width && y >= top && y <= top + height;
  });
}
