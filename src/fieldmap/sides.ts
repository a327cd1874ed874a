import { LegionData } from '../legion/LegionData';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import { FourServerWarLogic } from '../pvp/FourServerWarLogic';
import { field, shownVariant } from './shownMap';

/** What a map is played as: it chooses requests and tables. */
export enum Family {
  TREASURE,
  KING_WAR,
  SEASON,
  FOUR_SERVERS,
}

const FIRST_OF_FOUR_SERVERS = 3;

export function familyOf(variant: number): Family {
  if (!variant) return Family.TREASURE;
  if (variant >= FIRST_OF_FOUR_SERVERS) return Family.FOUR_SERVERS;
  return CrossServerLogic.inst.isCrossService() ? Family.SEASON : Family.KING_WAR;
}

export const shownFamily = (): Family => (field.map ? familyOf(field.map.MapType) : Family.TREASURE);

/** Whom the player fights for on a map of the king war: his legion, in a season his server. */
export function MyFactionUid(variant = shownVariant()): number {
  return familyOf(variant) > Family.KING_WAR ? CrossServerLogic.inst.getOwnServiceID() : LegionData.inst.legionID;
}

/** What a server flies over the start area from which its players set out. */
export const serverFlag = (family: Family, area: number, server: number): string =>
  family === Family.FOUR_SERVERS
    ? FourServerWarLogic.inst.getServiceFlatInfo((area % 10) - 1, server)
    : CrossServerLogic.inst.getServiceFlatInfo(server);

/** Whether an element, a detail or a line of the event log is of the player's side. */
export function IsSameLegion(factionUid: number): boolean {
  const own = shownFamily() === Family.TREASURE ? LegionData.inst.legionID : MyFactionUid();
  return factionUid > 0 && factionUid === own;
}
