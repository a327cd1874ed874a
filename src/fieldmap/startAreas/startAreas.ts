import { start, type PeaceStartAreas } from './ownStartArea';
import { BirthClass } from './BirthClass';
import { areaRow, type AreaRow } from '../elements/elementRows';
import { cellCentre, cellOfText } from '../grid';
import { shownVariant, storeOf, TREASURE_VARIANT } from '../shownMap';
import { MyFactionUid } from '../sides';
import { factionScore } from '../scores';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { AreaInfo, MIDDLE_CELL } from '../elements/elementStore';
import { ManResClass } from '../elements/ManResClass';

// A start area is where the marches of a server or legion begin and end. The tables say where the areas are
// (`setBirthArrStatus`). In the king war, each faction has one: a legion or a server. On the treasure map, each server has one
// (`setPeaceStartAreaInfo`).

/** Start areas by map variant (0 treasure map, 1 to 4 king war) and area id. */
export const BirthStatus = new Map<number, Map<number, BirthClass>>();

export const getBirthStatus = (variant = shownVariant()): Map<number, BirthClass> =>
  storeOf(BirthStatus, variant, () => new Map());

/**
 * Stores the start areas of a map. `variant`: 0 for the treasure map, 1 to 4 for a map of the king war. `factionUid`: in
 * the king war the legion or server that has the area; otherwise 0.
 */
export function setBirthArrStatus(
  areas: readonly { areaId: number; factionUid: number }[],
  variant = TREASURE_VARIANT,
): void {
  const isKingWar = variant !== TREASURE_VARIANT;
  for (const { areaId, factionUid } of areas) {
    const row = areaRow(areaId, variant);
    if (!row) continue;
    const startArea = storeOf(getBirthStatus(variant), areaId, () => new BirthClass());
    startArea.factionUid = factionUid;
    fillFromTable(startArea, row);
    // The ranking of the king war needs to know on which map each faction fights.
    if (isKingWar && factionUid) factionScore(factionUid).groupId = variant;
  }
}

/** Sets what the table contains about a start area: its place, size, name and rules. */
function fillFromTable(startArea: BirthClass, row: AreaRow): void {
  const point = cellOfText(row.place);
  Object.assign(startArea, {
    id: row.id,
    // All start areas are open, whatever the server has sent.
    fogStatus: 2,
    point,
    pixelPoint: cellCentre(point.x, point.y),
    pvp: row.pvp,
    name: row.name,
    birthTM: row,
  });
  if (!row.area) return;
  // "x:y:width:height", with the last cells included.
  const [x, y, width, height] = row.area.split(':').map(Number);
  startArea.rect = { x, y, width: width + 1, height: height + 1 };
  const topLeft = cellCentre(x, y);
  const bottomRight = cellCentre(x + width + 1, y + height + 1);
  startArea.pixelRect = { ...topLeft, width: bottomRight.x - topLeft.x, height: bottomRight.y - topLeft.y };
}

/**
 * The start area from which the player's marches depart: on the treasure map that of his server, in the king war that
 * of his legion or server. Null if there is none.
 */
export function CanStartBirthPoint(variant = shownVariant()): BirthClass | null {
  const areas = getBirthStatus(variant);
  const isTreasureMap = variant === TREASURE_VARIANT;
  if (isTreasureMap) return areas.get(start.PublicAreaID) ?? null;
  const ownFaction = MyFactionUid(variant);
  return [...areas.values()].find(({ factionUid }) => ownFaction > 0 && factionUid === ownFaction) ?? null;
}

// Start areas of the servers on the treasure map.
//
// Two functions return the area of a server: `getAreaByServiceID` its middle cell, and `getAreaIdByServiceID` its number,
// which decides the server's colour. `getServiceIDByAreaId` returns the server of an area.

/**
 * Stores which server has which start area, and finds the area of the player's server. Outside a season (a contest of four
 * servers), only this area is received.
 */
export function setPeaceStartAreaInfo(reply: PeaceStartAreas, variant = TREASURE_VARIANT): void {
  const { peaceStartInfo: areas } = reply;
  const ownServer = CrossServerLogic.inst.getOwnServiceID();
  const ownArea = areas.length === 1 ? areas[0] : areas.find(({ serverId }) => serverId === ownServer);
  start.PublicAreaID = ownArea?.areaId ?? 0;
  start.StartAreaInfo = reply;
  for (const area of getBirthStatus(variant).values()) {
    const isOwn = area.id === start.PublicAreaID;
    // 1 marks the area that all players of this server share.
    area.share = isOwn ? 1 : 0;
  }
}

/** The server that has the start area `areaId`; 0 if no server has it. */
export function getServiceIDByAreaId(areaId: number): number {
  return start.StartAreaInfo?.peaceStartInfo.find((area) => area.areaId === areaId)?.serverId ?? 0;
}

/** Id of the start area that a server has; 0 if it has none. */
export function startAreaIdOf(serverId: number): number {
  const area = start.StartAreaInfo?.peaceStartInfo.find((area) => area.serverId === serverId);
  const isOwnServer = serverId === CrossServerLogic.inst.getOwnServiceID();
  return area?.areaId ?? (isOwnServer ? start.PublicAreaID : 0);
}

/** The middle cell of a server's start area; null if the server has none. */
export function getAreaByServiceID(server: number): ManResClass | null {
  return AreaInfo.get(TREASURE_VARIANT)?.get(`${startAreaIdOf(server)}${MIDDLE_CELL}`) ?? null;
}

/**
 * Number of a server's start area on the map, from 1: the last digit of its id. It decides the server's flag, colour and
 * pictures.
 */
export const getAreaIdByServiceID = (server: number): number => startAreaIdOf(server) % 10;

export function clearStartAreas(): void {
  BirthStatus.clear();
  start.PublicAreaID = 0;
  start.StartAreaInfo = null;
}
