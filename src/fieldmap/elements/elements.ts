import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { num } from '../../core/num';
import { SysGameConfig } from '../../core/SysGameConfig';
import { timer } from '../../engine/Timers';
import { CharData } from '../../player/CharData';
import { cellKey, cellOfKey, isInRect } from '../grid';
import { type ElementRecord, ManResClass } from './ManResClass';
import { field, storeOf } from '../shownMap';
import { ElementType } from '../rules';
import { AREA } from './elementTypes';
import { AreaInfo, MapResPos, SpecialMapResPos, getMapResData } from './elementStore';

// Keeps the elements of the field maps up to date. An element is what is on a cell: a resource, a monster, a chest, or a
// part of a start area.
//
// The server sends records of elements, which `setResouMapData` receives. It updates the elements at once, with one
// exception: the result of a battle waits until the battle has been shown (`applyResult`). Start areas come from the
// tables instead (`startAreaCells.ts`), so no record can remove them.

/** Delay after a monster's return until the map is drawn again. It makes sure that the return time has passed. */
const REDRAW_DELAY_MS = 20;
/**
 * Records whose battles are still being shown, by map variant and cell. Each is applied when its battle ends, unless a
 * newer record without a battle arrives before.
 */
const waitingResults = new Map<string, Set<ElementRecord>>();
const timers = {};

const recordKey = ({ destinationCoordinateInfo: cell }: ElementRecord): number => cellKey(cell?.X ?? 0, cell?.Y ?? 0);

/** Key of the record's cell in `waitingResults`. */
const waitingKey = (record: ElementRecord, variant: number): string => `${variant}:${recordKey(record)}`;

/**
 * Updates elements from records of the server. The result of a battle is applied after the battle has been shown.
 * `variant`: 0 for the treasure map, 1 to 4 for a map of the king war. `treasureKind`: kind in `SpecialMapResPos`; 0 for
 * ordinary elements. Returns false if no map has been entered since login.
 */
export function setResouMapData(records: readonly ElementRecord[], variant = 0, treasureKind = 0): false | void {
  if (!field.isEntered) return false;
  const [first] = records;
  // The server sends the result of a battle in a message of its own.
  const isBattleResult = records.length === 1 && num(first.battleTime) > 0;
  if (!isBattleResult) {
    // These records are newer than the results that still wait until their battles have been shown.
    for (const record of records) waitingResults.delete(waitingKey(record, variant));
    applyRecords(records, variant, treasureKind);
    return;
  }
  const element = getMapResData(variant).get(recordKey(first));
  if (element) element.IsAtk = true;
  storeOf(waitingResults, waitingKey(first, variant), () => new Set()).add(first);
  // `battleTime` is the end of the battle in server milliseconds.
  const msUntilEnd = num(first.battleTime) - CharData.time * 1000;
  // `false`: the timer does not replace those of other battles.
  timer.once(msUntilEnd, timers, applyResult, [first, variant], false);
}

/**
 * Called when the battle for an element is over: applies its result. Results for this cell that were received earlier
 * are older, so they are applied first, even if their battles are still being shown.
 */
function applyResult(record: ElementRecord, variant: number): void {
  const resultsForCell = waitingResults.get(waitingKey(record, variant));
  // A newer record has replaced this one.
  if (!resultsForCell?.has(record)) return;
  const inOrder = [...resultsForCell];
  const resultsToApply = inOrder.slice(0, inOrder.indexOf(record) + 1);
  for (const result of resultsToApply) resultsForCell.delete(result);
  applyRecords(resultsToApply, variant);
}

/** Updates elements, and draws the map again if one of them is in view. */
function applyRecords(records: readonly ElementRecord[], variant: number, treasureKind = 0): void {
  const cellsInView = field.map?.CurrScreenRect;
  for (const record of records) applyRecord(record, variant, treasureKind);
  const isInView = !!cellsInView && records.some((record) => isInRect(cellOfKey(recordKey(record)), cellsInView));
  if (isInView || SysGameConfig.GUIDE_ONGOING) redraw();
}

/** Updates, adds or removes the element on a cell. `treasureKind`: see `setResouMapData`. */
function applyRecord(record: ElementRecord, variant: number, treasureKind: number): void {
  const key = recordKey(record);
  if (isRemoved(record)) return removeElement(key, variant);
  const element = storeOf(getMapResData(variant), key, () => new ManResClass());
  if (treasureKind > 0) {
    storeOf(SpecialMapResPos, treasureKind, () => new Map()).set(key, element);
    element.TreasureType = treasureKind;
  }
  element.init(record, variant);
  const isGrail = element.ResTM?.type === ElementType.WAR_GRAIL;
  if (isGrail) GameEventManager.event(GameEventType.HMAP_GRAIL_UPDATE);

  // A defeated monster is hidden until it returns, so the map is drawn again at that time. Each monster has its own timer.
  const secondsAway = element.wildMonsterRefreshTime - CharData.time;
  if (secondsAway > 0) timer.once(secondsAway * 1000 + REDRAW_DELAY_MS, timers, redraw, [], false);
}

/** Whether a record says that its cell is empty: the type is negative, or the record has nothing but the cell. */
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

function removeElement(key: number, variant: number): void {
  const elements = getMapResData(variant);
  // Start areas come from the tables and cannot be removed.
  if (elements.get(key)?.type !== AREA) elements.delete(key);
  const isTreasureMap = !variant;
  if (isTreasureMap) for (const specialElements of SpecialMapResPos.values()) specialElements.delete(key);
}

export function redraw(): void {
  field.map?.MapResUpData();
  field.map?.ShowSeleteIlluminate('UpData');
}

/**
 * Removes the elements of a map before they are requested again. Start areas stay, because they come from the tables
 * and not from the server.
 */
export function ResouMapClearData(variant: number): void {
  const elements = getMapResData(variant);
  for (const [key, element] of elements) if (element.type !== AREA) elements.delete(key);
  for (const key of waitingResults.keys()) if (key.startsWith(`${variant}:`)) waitingResults.delete(key);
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
  const listedCells = new Set(records.map(recordKey));
  const elements = getMapResData(variant);
  // The server does not list start areas, because they come from the tables.
  const isGone = (key: number, { type }: ManResClass) => type !== AREA && !listedCells.has(key) && isCovered(key);
  const emptyCells = [...elements].filter(([key, element]) => isGone(key, element)).map(([key]) => key);
  for (const key of emptyCells) {
    elements.delete(key);
    waitingResults.delete(`${variant}:${key}`);
  }
  if (emptyCells.length) redraw();
  return emptyCells.length > 0;
}

export function clearElements(): void {
  timer.clearAll(timers);
  for (const store of [MapResPos, SpecialMapResPos, AreaInfo, waitingResults]) store.clear();
}
