import { type PeaceStartAreas, start } from './ownStartArea';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import { getBirthStatus } from './startAreas';
import { TREASURE_VARIANT } from './shownMap';
import { AreaInfo, MIDDLE_CELL } from './elementStore';
import { ManResClass } from './ManResClass';

// On the treasure map, each server has a start area, from which the marches of its players depart.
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
