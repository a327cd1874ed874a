import { LegionData } from '../legion/LegionData';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import { ResouMapData } from './ResouMapData';
import { Family } from './sides';

interface WarSide {
  color: string;
  flag: string;
}

/** The colour and flag of a legion or server in the king war on the screen. */
export function sideOf(factionUid: number): WarSide | null {
  if (ResouMapData.inst.getMapType() <= Family.KING_WAR) {
    const legion = LegionData.getLegionSimpleInfo(factionUid);
    return legion?.flag ? { color: legion.color, flag: legion.flag } : null;
  }
  return CrossServerLogic.inst.ServerFlagMap.get(String(factionUid)) ?? null;
}

/** The flag of whoever starts from one of the four corners; "" for none. */
export function flagOfArea(place: number): string {
  const area = [...ResouMapData.getBirthStatus().values()].find(({ id }) => id % 100 === place);
  const side = area?.factionUid ? sideOf(area.factionUid) : null;
  return side ? `ui://Common/${side.flag}` : '';
}
