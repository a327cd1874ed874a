import { LegionData } from '../legion/LegionData';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import { FourServerWarLogic } from '../pvp/season/FourServerWarLogic';
import { field, shownVariant } from './shownMap';

/** Kind of a map, which decides its requests and tables. */
export enum Family {
  TREASURE,
  KING_WAR,
  SEASON,
  FOUR_SERVERS,
}

const FIRST_FOUR_SERVERS_VARIANT = 3;

export function familyOf(variant: number): Family {
  if (!variant) return Family.TREASURE;
  if (variant >= FIRST_FOUR_SERVERS_VARIANT) return Family.FOUR_SERVERS;
  return CrossServerLogic.inst.isCrossService() ? Family.SEASON : Family.KING_WAR;
}

export const shownFamily = (): Family => (field.map ? familyOf(field.map.MapType) : Family.TREASURE);

/**
 * Uid of the player's side on a map of the king war: his legion, or in a season (a contest of four servers) his server.
 */
export function MyFactionUid(variant = shownVariant()): number {
  return familyOf(variant) > Family.KING_WAR ? CrossServerLogic.inst.getOwnServiceID() : LegionData.inst.legionID;
}

/** Flag of a server, which is shown above its start area. */
export const serverFlag = (family: Family, area: number, server: number): string =>
  family === Family.FOUR_SERVERS
    ? FourServerWarLogic.inst.getServiceFlatInfo((area % 10) - 1, server)
    : CrossServerLogic.inst.getServiceFlatInfo(server);

/**
 * Whether `factionUid` is the player's legion. In wars between servers it is the id of a server, which is compared with
 * the player's server.
 */
export function IsSameLegion(factionUid: number): boolean {
  const isTreasureMap = shownFamily() === Family.TREASURE;
  const ownLegionOrServer = isTreasureMap ? LegionData.inst.legionID : MyFactionUid();
  return factionUid > 0 && factionUid === ownLegionOrServer;
}
