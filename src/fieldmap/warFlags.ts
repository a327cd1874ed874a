import { LegionData } from '../legion/LegionData';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import { ResouMapData } from './ResouMapData';
import { Family } from './sides';

interface WarSide {
  color: string;
  flag: string;
}

/** Colour and flag of a legion or server on the displayed king war map. */
export function sideOf(factionUid: number): WarSide | null {
  const isWarOfLegions = ResouMapData.inst.getMapType() <= Family.KING_WAR;
  if (isWarOfLegions) {
    const legion = LegionData.getLegionSimpleInfo(factionUid);
    return legion?.flag ? { color: legion.color, flag: legion.flag } : null;
  }
  return CrossServerLogic.inst.ServerFlagMap.get(String(factionUid)) ?? null;
}

/**
 * Name of a castle's picture. In the king war, its roofs have the colour of the side that holds it; such a picture is named
 * like "birth_1_f8da48".
 */
export const castleIn = (color: string | undefined, castle: string): string =>
  castle && color ? `${castle}_${color.slice(1).toLowerCase()}` : castle;

/** Flag of the side that starts from one of the four corners; "" if the corner is free. */
export function flagOfArea(corner: number): string {
  // The last two digits of an area's id are the number of its corner.
  const area = [...ResouMapData.getBirthStatus().values()].find(({ id }) => id % 100 === corner);
  const side = area?.factionUid ? sideOf(area.factionUid) : null;
  return side ? `ui://Common/${side.flag}` : '';
}
